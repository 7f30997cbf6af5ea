/*
 * Lets the player turn three peoples through the middle place and go on with the one that stands
 * there. All of it hangs on table: the constructor fills it, a tap or swipe rotates it through
 * turn, and show then redraws city, people and cost for its middle entry. The cards themselves
 * stay where they are and only change their mark. Nothing is ordered here, since choose merely
 * hands a BuildPlan to the next screen.
 */
#include "app/controllers/city/BuildingChooseRaceView.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/city/NewBuildingListViewController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/city/CityMgr.h"
#include "app/models/shop/ShopLogic.h"
#include "app/util/Buildings.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/Condition.h"
#include "app/views/city/scene/CityHost.h"
#include "app/views/march/PlaceView.h"
#include "app/views/widget/ChoiceTile.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/node/Input.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <cmath>

namespace {

const MakerOf<PeopleWish, UIViewController> chosen{[](const PeopleWish& wish) {
    return std::make_unique<BuildingChooseRaceView>(wish.castle, wish.block, wish.host);
}};

constexpr int raceCount = 6;
constexpr int middle = 1;

// The race number is the index, so the order here must follow the values of Race; the same holds
// for peoples below.
constexpr std::array<std::string_view, raceCount> raceNames{
    "troop_humen", "troop_orc", "troop_elve", "troop_college", "troop_dwarve", "troop_undead"};

constexpr std::array<std::string_view, raceCount> peoples{"human", "orc", "elf", "academy", "dwarf", "undead"};  // as their figures are called

std::string cityOf(int race)
{
    return functionCommon::getCityLook({.surFace = race, .cityID = cityMgr().id(), .cityLv = cityMgr().GetBuildCastleLv()});
}

// Takes the first good whose first result is the card and reads its first condition as the price.
// Without a shop or a matching good it gives 0, which showCost turns into an empty text.
std::int64_t priceOfOne(int card)
{
    if (const auto shop = ShopLogic::GetManagerIDByPropID(card))
        for (const ShopRow& good : ShopLT::ShopList(ShopID{*shop}))
            if (good.Result.front().key == card)
                return std::int64_t(good.Cond.front().value);
    return 0;
}

// The castle kinds of the races lie 100 apart: race 0 gives Build_Castle itself, race 2 gives
// Build_Castle + 200.
int castleOf(int race)
{
    return Build_Cate::Build_Castle + 100 * race;
}

} // namespace

// Three of the peoples fill the slots and the player's own is left out. For an Orca player Default
// stands in the middle, between Academy and Fairy; races without a case of their own share the
// last line.
BuildingChooseRaceView::Slots BuildingChooseRaceView::firstSlots(int playersRace)
{
    switch (playersRace) {
    case Race::Default: return {Race::Academy, Race::Orca, Race::Fairy};
    case Race::Orca: return {Race::Academy, Race::Default, Race::Fairy};
    case Race::Fairy: return {Race::Orca, Race::Default, Race::Academy};
    default: return {Race::Orca, Race::Default, Race::Fairy};
    }
}

// Moves each race one place and lets the outermost one come in again at the other end. From {1, 2,
// 3} a turn to the right makes {3, 1, 2}, so the left one becomes the choice; the other way makes
// {2, 3, 1}.
BuildingChooseRaceView::Slots BuildingChooseRaceView::turned(const Slots& slots, bool toTheRight)
{
    const auto& [left, inMiddle, right] = slots;
    return toTheRight ? Slots{right, left, inMiddle} : Slots{inMiddle, right, left};
}

BuildingChooseRaceView::BuildingChooseRaceView(ObjectId castle, int block, CityHost& host) : castle_(castle), block_(block), host_(host)
{
    title = textOf("reconstruction_list");
    addChild(loadLayout("build_race_choose"));
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    table = firstSlots(city ? BuildingLogic::GetRace(*city) : Race::Default);
    for (std::size_t slot = 0; slot < table.size(); ++slot) {
        const int race = table[slot];
        ChoiceTile& card = get("peoples").add<ChoiceTile>(cityOf(race), textOf(raceNames[std::size_t(race)]));
        card.setName("race_card_" + std::to_string(race));
        card.onTap([this, race] {
            // With three slots a race outside the middle is either first or last, so one turn is
            // enough to bring it there.
            if (race != table[middle])
                turn(race == table.front());
        });
        cards_[slot] = &card;
    }

    // A swipe to one side turns to the next on the other.
    constexpr float leastSwipe = 20;
    const auto swipe = [this](const Touch& touch) {
        // A way of 30 across and 10 up counts, while 15 across is too short and 30 across with 40
        // up is no swipe sideways. Right-to-left layouts reverse the direction.
        const Vec2 way = touch.point - touch.start;
        if (std::abs(way.x) > std::abs(way.y) && std::abs(way.x) > leastSwipe)
            turn((way.x > 0) != engine::isRightToLeft());
    };
    get("panel_race_choose").onTouch({.began = [](const Touch&) { return true; }, .ended = swipe});
    get("btn_choose").onTap([this] { choose(); });
}

void BuildingChooseRaceView::viewDidLoad()
{
    keep(screen().resized().connect([this] { show(); }));
    // Reads the middle when the news comes, not when the listener is added, so the cost belongs to
    // the race then chosen.
    keep(itemCenter().NOTICED.connect([this](ObjectId) { showCost(table[middle]); }));
    show();
}

void BuildingChooseRaceView::turn(bool toTheRight)
{
    table = turned(table, toTheRight);
    show();
}

void BuildingChooseRaceView::show()
{
    const int race = table[middle];
    for (ChoiceTile* const card : cards_)
        card->setChosen(card->name() == "race_card_" + std::to_string(race));
    get<Label>("lab_name").setText(textOf(raceNames[std::size_t(race)]));
    get<Label>("lab_desc").setText(DescriptionLT::GetDes(race));
    get("lab_cards").setVisible(race != Race::Default);  // humans build with goods alone
    showCity(race);
    showPeople(race);
    showCost(race);
}

void BuildingChooseRaceView::showCity(int race)
{
    constexpr float cityScale = 2.2f;
    showPlace(get("panel_land"), {});
    Node& city = get("panel_city");
    city.removeChildren();
    standOn(city, {.picture = cityOf(race)}, cityScale);
}

// Three of those who would live there.
void BuildingChooseRaceView::showPeople(int race)
{
    struct Place {
        std::string_view kind;
        float x, y;
    };
    Node& people = get("panel_people");
    people.removeChildren();
    const std::string name{peoples[std::size_t(race)]};
    for (const Place& place :
         {Place{"_ranged", -130, 105}, Place{"_cavalry", 130, 105}, Place{race == Race::Academy ? "_mage" : "_heavy_infantry", 0, 85}}) {
        auto& figure = people.add<Figure>(name + std::string{place.kind});
        figure.setScale(2);
        // Offsets count from the middle of the panel: at a width of 600 the figures stand at 170,
        // 430 and 300, and the one on the right looks left, towards the others.
        figure.setPosition({people.width() / 2 + place.x, place.y});
        figure.lookLeft(place.x > 0);
        figure.play("stand");
    }
}

// The cards that it takes, what one of them costs, and how many more soldiers march for it.
void BuildingChooseRaceView::showCost(int race)
{
    const BuildingItem* const castle = ownCity().GetBuilding(castle_);
    const int lv = castle ? castle->lv() : 1;
    // Both sizes are taken at the castle's present level, so the difference comes from the race
    // alone and may be negative or 0.
    const int more = BuildLT::GetMarchSize(castleOf(race), lv) - BuildLT::GetMarchSize(castle_.ObjectID, lv);
    auto& gain = get<Label>("lab_gain");
    gain.setVisible(more != 0);
    gain.setText(valueText(textOf("text_moreinfo_castle_armycount"), (more > 0 ? "+" : "") + functionCommon::convertkDecimalStyle(more)));
    applyStyle(gain, more > 0 ? "label.enough" : "label.missing");

    const std::vector<Condition> conditions = conditionsOf(planFor(race).check());
    // Only the first condition that names a prop is shown here; without one the panel is hidden
    // and its old texts stay unseen.
    const auto cards = std::ranges::find_if(conditions, [](const Condition& condition) { return specialID::PropsID.contains(condition.id); });
    get("panel_cards").setVisible(cards != conditions.end());
    if (cards == conditions.end())
        return;
    get<Image>("img_card").setPicture(DescriptionLT::GetIcon(cards->id));
    auto& owned = get<Label>("lab_owned");
    owned.setText(
        valueText(nameOf(*cards), functionCommon::convertkDecimalStyle(cards->current) + " / " + functionCommon::convertkDecimalStyle(cards->need)));
    applyStyle(owned, cards->isMet() ? "label.enough" : "label.missing");
    const std::int64_t price = priceOfOne(cards->id);
    get<Label>("lab_price").setText(price > 0 ? textOf("race_card_price", {{"price", DescriptionLT::GetCount(objectCateID::GOLD, price)}}) : "");
}

BuildPlan BuildingChooseRaceView::planFor(int race) const
{
    // The same plan feeds the cost shown here and the screen that follows, so both speak of the
    // same job.
    return {.kind = castleOf(race), .block = block_, .old = castle_};
}

void BuildingChooseRaceView::choose()
{
    host_.initNavigationController(std::make_unique<NewBuildingListViewController>(planFor(table[middle])));
}
