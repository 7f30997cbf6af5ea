#include "app/controllers/city/BuildingChooseRaceView.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/city/NewBuildingListViewController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/views/city/scene/CityHost.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

const MakerOf<PeopleWish, UIViewController> peoples{[](const PeopleWish& wish) {
    return std::make_unique<BuildingChooseRaceView>(wish.castle, wish.block, wish.host);
}};

constexpr int raceCount = 6;
constexpr int middle = 1;

constexpr std::array<std::string_view, raceCount> raceNames{
    "troop_humen", "troop_orc", "troop_elve", "troop_college", "troop_dwarve", "troop_undead"};

int castleOf(int race)
{
    return Build_Cate::Build_Castle + 100 * race;
}

} // namespace

BuildingChooseRaceView::Slots BuildingChooseRaceView::firstSlots(int playersRace)
{
    switch (playersRace) {
    case Race::Default: return {Race::Academy, Race::Orca, Race::Fairy};
    case Race::Orca: return {Race::Academy, Race::Default, Race::Fairy};
    case Race::Fairy: return {Race::Orca, Race::Default, Race::Academy};
    default: return {Race::Orca, Race::Default, Race::Fairy};
    }
}

BuildingChooseRaceView::Slots BuildingChooseRaceView::turned(const Slots& slots, bool toTheRight)
{
    const auto& [left, chosen, right] = slots;
    return toTheRight ? Slots{right, left, chosen} : Slots{chosen, right, left};
}

BuildingChooseRaceView::BuildingChooseRaceView(ObjectId castle, int block, CityHost& host) : castle_(castle), block_(block), host_(host)
{
    title = textOf("reconstruction_list");
    Node& layout = addChild(loadLayout("build_race_choose"));
    layout.settle();
    for (int slot = 0; slot < 3; ++slot)
        places_[slot] = card(slot + 1).position();
    for (int race = 0; race < raceCount; ++race) {
        Node& each = card(race);
        each.get<Image>("img_castle").setPicture(BuildLT::GetModelID(castleOf(race), 1) + "_large");
        each.get<Label>("lab_card_" + std::to_string(race)).setText(textOf(raceNames[race]));
        each.setSwallows(false);  // a swipe may begin on a card
        each.onTap([this, race] {
            if (race != table[middle])
                turn(race == table.front());
        });
    }

    const CityItem* const city = cityMgr().GetCurrentCityItem();
    table = firstSlots(city ? BuildingLogic::GetRace(*city) : Race::Default);
    showCards(true);

    // A swipe to one side turns the cards that way.
    constexpr float leastSwipe = 20;
    const auto swipe = [this](const Touch& touch) {
        const Vec2 way = touch.point - touch.start;
        if (std::abs(way.x) > std::abs(way.y) && std::abs(way.x) > leastSwipe)
            turn(way.x > 0);
    };
    get("panel_race_choose").onTouch({.began = [](const Touch&) { return true; }, .ended = swipe});
    get("btn_choose").onTap([this] { choose(); });
}

Node& BuildingChooseRaceView::card(int race) const
{
    return get("race_card_" + std::to_string(race));
}

void BuildingChooseRaceView::turn(bool toTheRight)
{
    table = turned(table, toTheRight);
    showCards(false);
}

void BuildingChooseRaceView::showCards(bool atOnce)
{
    constexpr float sideScale = 0.85f;
    constexpr float sideOpacity = 0.75f;
    for (int race = 0; race < raceCount; ++race)
        card(race).setVisible(std::ranges::find(table, race) != table.end());
    for (int slot = 0; slot < 3; ++slot) {
        const bool isChosen = slot == middle;
        Node& shown = card(table[slot]);
        shown.setOrder(isChosen ? 2 : 1);
        shown.stopActions();
        const auto time = atOnce ? 0ms : 500ms;
        shown.run(together(moveTo(time, places_[slot]), scaleTo(time, isChosen ? 1 : sideScale), fadeTo(time, isChosen ? 1 : sideOpacity)));
    }
    get<Label>("lab_name").setText(textOf(raceNames[table[middle]]));
    get<Label>("lab_desc").setText(DescriptionLT::GetDes(table[middle]));
    get("lab_cards").setVisible(table[middle] != Race::Default);  // humans build with goods alone
}

void BuildingChooseRaceView::choose()
{
    host_.initNavigationController(
        std::make_unique<NewBuildingListViewController>(BuildPlan{.kind = castleOf(table[middle]), .block = block_, .old = castle_}));
}
