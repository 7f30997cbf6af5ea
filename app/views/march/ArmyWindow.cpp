#include "app/views/march/ArmyWindow.h"

#include "app/config/Text.h"
#include "app/util/Windows.h"
#include "app/views/troop/TroopCellLayer.h"
#include "engine/layout/Layout.h"

std::unique_ptr<WindowBase> troopTable(const std::vector<tutorial::ArmyTroopPB>& troops)
{
    auto window = std::make_unique<WindowBase>(textOf("title_troop_detail"), "Large");
    std::vector<TroopCard> cards;
    for (const auto& troop : troops)
        cards.push_back({.troop = troop.troopid(), .level = troop.lv(), .count = troop.count()});
    window->addToWindow(loadLayout("troop_table")).get<engine::ListView>("list").show<TroopCellLayer>(std::move(cards));
    return window;
}

void showTroopTable(const std::vector<tutorial::ArmyTroopPB>& troops)
{
    functionCommon::addWidgetToCurWindow(troopTable(troops));
}
