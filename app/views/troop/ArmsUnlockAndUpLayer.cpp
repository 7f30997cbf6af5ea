/*
 * Tells that a kind of troops can be opened or raised, on a layout borrowed from the main city's
 * rise. The news decides between the two cases for the heading, the levels, the button's title and
 * what the button does. Closing removes the layer and sends an event; the button opens the
 * training window and sends none from here.
 */
#include "app/views/troop/ArmsUnlockAndUpLayer.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/Windows.h"
#include "app/views/troop/TroopTrainLayer.h"
#include "app/views/widget/People.h"
#include "app/views/widget/RewardCells.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"

using namespace std::chrono_literals;

namespace {

const MakerOf<TroopNewsWish> maker{[](const TroopNewsWish& news) { return std::make_unique<ArmsUnlockAndUpLayer>(news); }};
const ListedScreens armsUnlockAndUp{[](ScreenList& list) {
    list.add<ArmsUnlockAndUpLayer>("ArmsUnlockAndUpLayer", [] {
        // Sample news for the list. The name may stay empty because an unlock puts the state into
        // the heading instead.
        return std::make_unique<ArmsUnlockAndUpLayer>(TroopNewsWish{
            .isUnlock = true,
            .troop = 83000,
            .icon = DescriptionLT::GetIcon(83000),
            .name = {},
            .state = textOf("troop_can_unlock"),
            .lines = {{DescriptionLT::GetIcon(83000), DescriptionLT::GetName(83000)}}});
    });
}};

constexpr std::int64_t fewToBeginWith = 5;

}

ArmsUnlockAndUpLayer::ArmsUnlockAndUpLayer(const TroopNewsWish& news) : troop_(news.troop), isUnlock_(news.isUnlock)
{
    Node& layout = addChild(loadLayout("main_city_up"));
    layout.get("img_head").setVisible(false);
    constexpr Vec2 beforeBanner{300, 222};
    auto& soldier = layout.get("img_all_back").add<People>();
    soldier.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    // The figure is chosen by the troop's number, written as text.
    soldier.show({{.figure = std::to_string(news.troop), .foot = beforeBanner, .scale = 2.2f}});
    layout.get<Label>("lab_level").setText(news.isUnlock ? news.state : news.name);
    // The level before the rise: at 3 the line shows 3 and 4. An unlock leaves it empty.
    const int level = barracksMgr().getTroopLv(news.troop);
    layout.get<Label>("lab_des").setText(
        news.isUnlock ? "" : textOf("prison_lv", {{"lv", level}}) + "  \u203A  " + textOf("prison_lv", {{"lv", level + 1}}));
    layout.get<Label>("lab_reward").setText(textOf("mail_title_get"));
    std::vector<MainCityUpCell::Data> lines;
    for (const auto& line : news.lines)
        lines.push_back({.rType = LevelUpType::HERO_LEVEL_UP, .name = line.name, .icon = line.icon});
    layout.get<ListView>("list").show<MainCityUpCell>(std::move(lines));
    auto& list = layout.get<ListView>("list");
    for (const std::string_view button : {"btn_previous", "btn_next"}) {
        const bool isNext = button == "btn_next";
        layout.get(button).setVisible(list.count() > 1);
        // Jumps to the last or the first row, not by one. The list may be captured by reference,
        // as it stands in the same layout as the buttons.
        layout.get(button).onTap([&list, isNext] { list.scrollToRow(isNext ? list.count() - 1 : 0, 200ms); });
    }
    layout.get("close_view").onTap([this] { btnCloseCheck(); });
    layout.get<Button>("btn_get").setTitle(textOf(news.isUnlock ? "open" : "btn_title_study_skill"));
    layout.get("btn_get").onTap([this] { btnGetCallBack(); });
}

void ArmsUnlockAndUpLayer::btnCloseCheck()
{
    remove();
    // Sent after the removal, and it needs no member of this layer.
    gViewEvent.dispatchEvent(event_close_troop_unlock_and_update{});
}

// The training window tells the end of both. Whoever could learn something is led on to where he does.
void ArmsUnlockAndUpLayer::btnGetCallBack()
{
    // The members are read before remove(). An unlock passes a number to begin with; a rise passes
    // none and opens the upgrade instead.
    auto& training = openWindow<TroopTrainLayer>(troop_, isUnlock_ ? std::optional{fewToBeginWith} : std::nullopt);
    if (!isUnlock_)
        training.openUpgrade();
    remove();
}
