#include "app/views/player/ChangeNameWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/ShopGoods.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/bag/ItemUse.h"
#include "engine/layout/Layout.h"

namespace {

constexpr int longestName = 16;

const ListedScreens windows{[](ScreenList& list) { list.add<ChangeNameWindow>("ChangeNameWindow"); }};
const ItemUse forPlayer{SpecialItem::PLAYER_CHANGE_NAME, {}, [] {
    functionCommon::addWidgetToCurWindow(std::make_unique<ChangeNameWindow>());
}};
const ItemUse forCity{SpecialItem::CITY_CHANGE_NAME, {}, [] {
    functionCommon::addWidgetToCurWindow(std::make_unique<ChangeNameWindow>(gModuleMgr.sharedMgr<CityMgr>().id()));
}};

}

ChangeNameWindow::ChangeNameWindow(std::optional<ObjectId> city) : WindowBase(textOf("title_change_name")), city_(city)
{
    Node& layout = addToWindow(loadLayout("ying_xiong_gai_ming"));
    bindNodes(layout, {{"field_name", field_name}});
    const int item = city_ ? SpecialItem::CITY_CHANGE_NAME : SpecialItem::PLAYER_CHANGE_NAME;
    layout.get<Label>("lab_cost").setText(textOf("tip_rename_hero", {{"name", DescriptionLT::GetName(item)}}));
    field_name->setMaxLength(longestName);
    field_name->setPlaceholder(textOf("textfield_input_name"));
    field_name->setFilter(functionCommon::ReplaceSpecialCharacters);
    auto& button = layout.get<Button>("btn_confirm");
    button.setTitle(textOf("btn_change_name"));
    button.onTap([this] { confirm(); });
    fitTo(layout.height());
}

void ChangeNameWindow::confirm()
{
    const auto refuse = [](std::string_view why) {
        ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf(why)});
    };
    const std::string written = field_name->text();
    if (written.find_first_not_of(' ') == std::string::npos)
        return refuse("content_nil");
    const auto city = city_;
    closeWindow();
    const auto name = functionCommon::trimStr(written);
    if (PlayerLT::CheckLeachKeyWord(name.text).found)
        refuse("reenter_because_of_shielded");
    else if (!name.acceptable)
        refuse("content_wrong_style");
    else if (city)
        gModuleMgr.sharedMgr<CityMgr>().ChangeCityName(*city, name.text);
    else
        gModuleMgr.sharedMgr<PlayerMgr>().ChangeName(name.text);
}
