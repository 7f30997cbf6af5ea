/*
 * Fills a portrait's cell from a choice and sets each mark both ways, so nothing of earlier data
 * remains.
 */
#include "app/views/player/IconCellLayer.h"

#include "app/config/player/PlayerLT.h"
#include "app/views/widget/ItemIcon.h"

void IconCellLayer::setData(const IconChoice& choice)
{
    auto& icon = get<ItemIcon>("icon");
    icon.setIconName(PlayerLT::GetIcon(choice.icon));
    icon.setGrey(choice.isLocked);
    // A locked portrait gets its tap too; grey is for the eye.
    icon.setTouchEventCallback(choice.tap);
    get("img_lock").setVisible(choice.isLocked);
    get("img_used").setVisible(choice.isUsed);
}
