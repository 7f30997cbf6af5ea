/*
 * Plays the hero, equipment, jewel and tavern pages through a TestScreen and compares what a page
 * says before a step with what the client's managers or the next page say after it. A case
 * typically sets up heroes or goods inside onHost, waits so that the change arrives, opens a page,
 * taps widgets by name, waits again and checks. That order carries the meaning: promises, prices
 * and old values are read before the tap, because the page moves on afterwards. Windows that news
 * or celebrations put in front are closed before the next tap. The helpers at the top turn the
 * rows of a page into numbers and the player's state into one comparable string.
 */
#include "tests/game/TestScreen.h"
#include "tests/hero/Company.h"

#include "app/component/Guide.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/events/EquipEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/battle/HeroBattleResult.h"
#include "app/controllers/equip/Jewels.h"
#include "app/controllers/equip/Recipes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/GrowthPages.h"
#include "app/controllers/trials/TrialsPVEController.h"
#include "app/controllers/hero/HeroLists.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/controllers/hero/HeroSkillController.h"
#include "app/controllers/hero/WearPage.h"
#include "app/logic/hero/HeroAdditions.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroTexts.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/equip/Equipment.h"

#include <cmath>
#include <cstdlib>
#include <map>

using namespace std::chrono_literals;

namespace {

// Everything that a step could change.
std::string state()
{
    // The serialized records are simply strung together, so two results are equal when heroes and
    // pieces hold the same bytes in the same order. The text says that something changed, not
    // what.
    std::string all;
    for (const HeroItem* const hero : heroMgr().GetSelfHeroItemListByType(HeroLine::Leader))
        all += hero->data().SerializeAsString();
    const auto& equipment = equipCardMgr();
    for (const auto& piece : equipment.pieces())
        all += piece->SerializeAsString();
    // A job counts by its presence, so a step that merely sets the smith to work makes the strings
    // differ even if the piece's own record is still the same. One running job looks like another
    // here.
    return all + (equipment.GetPVPEquipTimeinfp() ? "a piece is worked on" : "");
}

// Reads a number as a page prints it. strtod takes a leading plus and stops at the first character
// that it can't use, so "+3.5%" gives 3.5, "−1,250" gives -1250 and an empty text gives 0.
double number(std::string text)
{
    // This is the typographic minus, which takes several bytes in UTF-8. It therefore has to be
    // compared and cut off as a string, and replaced by the ASCII sign that strtod knows.
    constexpr std::string_view minus = "−";
    std::erase(text, ',');
    const bool isLess = text.starts_with(minus);
    return std::strtod(isLess ? ("-" + text.substr(minus.size())).c_str() : text.c_str(), nullptr);
}

// What a page of growth says of each value, and of what the step would change. Some tell only what is new.
struct Value {
    // The change carries its sign, so a loss is negative and the value to expect after the step is
    // now + change.
    double now = 0, change = 0;
    // Tells an empty label from a printed zero, since both leave 0 in now.
    bool isValue = false;
};
// Reads the rows of the page that is open at this moment, with the printed name as the key. Two
// rows of the same name would leave the later one. Call it before the tap for the promise and once
// more after it for the outcome.
std::map<std::string, Value> valuesOn(TestScreen& game)
{
    std::map<std::string, Value> values;
    for (const auto& row : game.find("facts").children()) {
        const std::string now = row->get<engine::Label>("lab_now").text(), change = row->get<engine::Label>("lab_gain").text();
        values[row->get<engine::Label>("lab_name").text()] = {number(now), number(change), !now.empty()};
    }
    return values;
}

// Leaves whatever pages are open and gives the main view half a second to settle, so that the next
// page starts from the same place.
void close(TestScreen& game)
{
    functionCommon::popToMain();
    game.wait(500ms);
}

} // namespace

TEST_CASE("a hero is found in the roster, looked at on both lines, and given a post")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    game.open("HeroNewListView");
    game.tap("btn_leader");
    game.wait(500ms);
    game.tap("hero_" + std::to_string(first.ObjectID));
    game.wait(500ms);
    // The reference is kept across the waits, and post() at the end has to give the new post
    // through it. The case thus counts on the manager changing this item in place.
    const HeroItem& hero = *heroMgr().GetHeroItemByID(first);
    CHECK(game.text("lab_power") == functionCommon::convertkDecimalStyle(hero.power(HeroLine::Leader)));
    game.tap("btn_pve");
    game.wait(500ms);
    CHECK(game.text("lab_power") == functionCommon::convertkDecimalStyle(hero.power(HeroLine::Trials)));

    game.tap("btn_pvp");
    game.wait(500ms);
    game.tap("btn_pos");
    game.wait(500ms);
    // Picks a post that he does not hold: Civilian if he is Aediles, otherwise Aediles. Asking for
    // the one he has would let the last check pass without any change.
    const int other = hero.post() == City_Position::Aediles ? City_Position::Civilian : City_Position::Aediles;
    game.tap("post_" + std::to_string(other) + "/btn_post");
    game.wait(1s);
    CHECK(hero.post() == other);
}

TEST_CASE("for a post that is taken somebody makes room, if his lord says so")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    // The host fills the post directly, so it is already taken when the client asks for it below.
    game.onHost([&](Request& request) { heroes::appoint(request, first, City_Position::Vindicator); });
    game.wait(1s);
    const auto all = heroMgr().GetSelfHeroItemListByType(HeroLine::Leader);
    // Any leader but the first will do. One star gives the pointer in the list and the other the
    // hero, so the roster must hold at least two.
    const HeroItem& next = **std::ranges::find_if(all, [&](const HeroItem* hero) { return hero->id() != first; });
    heroMgr().SetHeroPosition(next.id(), City_Position::Vindicator);
    game.wait(1s);
    // The request alone is not enough: the question that it raises has to be answered before the
    // two change places. The one who held the post ends as a Civilian.
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(next.post() == City_Position::Vindicator);
    CHECK(heroMgr().GetHeroItemByID(first)->post() == City_Position::Civilian);
}

// Each way to grow, taken as a player does it: what stood beside each value is what it has won or lost.
// On the next page another price lies under the same finger.
static void tapAndPay(TestScreen& game, std::string_view button)
{
    game.tap(button);
    // A step that asks nothing has already run with the first tap. The second tap is made just for
    // those that put a question.
    if (game.shows("btn_sure"))
        game.tap("btn_sure");
}

// Runs a list of steps on one hero in one game. For each it hands out the price, opens the page,
// notes the promise, takes the step and compares the page with the note. What one step changes is
// the starting point of the next.
TEST_CASE("what a page promises is what the step brings")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    const HeroItem& hero = *heroMgr().GetHeroItemByID(first);
    game.onHost([&](Request& request) { heroes::teach(request, *heroes::find(request, first), 1e9); });
    game.wait(1s);
    game.back();  // his new level is celebrated
    // Looked up again at each call, because the steps below change the level, polish and colour of
    // this piece. Get counts from 0 while the pages count slots from 1, so Get(0) is slot 1.
    const auto piece = [&] { return equipCardMgr().followed(hero.slots(HeroLine::Leader).Get(0).object().privateid()); };
    const int trialSkill = HeroLT::GetPveHeroPropertyBase(first.ObjectID)->SkillID[0];
    constexpr int treeSkill = 53040;
    // One step to try. The page and the price are functions so that they run when the step's turn
    // comes: an upgrade that stands in the list several times is priced for the piece as it then
    // is, not as it was when the list was built.
    struct Way {
        std::string name;
        std::function<void()> open;
        std::function<HeroLogic::Cond()> price;
        const char* button = "act_1";
        bool isForGold = false;
    };
    const auto upgrade = Way{"a piece's level", [&] { growthPages::openLeaderPiece(first, 1, 0); },
                             [&] { return HeroLogic::nextLeaderPiece(piece()->equipid().objectid(), piece()->layer()); }, "act_2", true};
    const auto roll = Way{"a polish", [&] { growthPages::openLeaderPiece(first, 1, 2); }, [&] { return HeroLogic::polish(*piece()); }};
    // Uses the page of the roll and its second button, which takes over what the roll has brought.
    // It therefore has to follow a roll in the list. An empty Cond makes the loop hand out nothing
    // for it.
    const auto replace = Way{"another polish", roll.open, [] { return HeroLogic::Cond{}; }, "act_2"};
    const auto rollSkill = Way{"a draw of skills", [&] { growthPages::openSlotSkill(first, 1, HeroLogic::SlotKind::Passive); },
                               [&] { return HeroLogic::reroll(first.ObjectID, 1, HeroLogic::SlotKind::Passive); }};
    // The order matters: each "another" step comes right after the draw or roll that it accepts,
    // and the piece is upgraded both before and after it is polished, so the sums must hold for a
    // polished piece too.
    for (const Way& way : {
             Way{"the rank", [&] { growthPages::openRank(first, growthPages::Layer); }, [&] { return HeroLogic::nextLayer(hero.data()); }},
             Way{"the stars", [&] { growthPages::openRank(first, growthPages::Star); }, [&] { return HeroLogic::nextStar(hero.data()); }},
             Way{"a trial's piece", [&] { growthPages::openTrialPiece(first, 1); },
                 [&] { return HeroLogic::nextPieceLayer(*HeroLT::GetHeroOriEquipId(first.ObjectID, 1), ObjectNewColor::NEW_WHITE); }},
             Way{"a trial's skill", [&] { growthPages::openTrialSkill(first, trialSkill); },
                 [&] { return HeroLogic::nextTrialSkill(hero.data(), trialSkill); }},
             Way{"a tree's skill", [&] { growthPages::openTreeSkill(first, treeSkill); }, [] { return HeroLogic::Cond{}; }},
             rollSkill,
             Way{"another skill", rollSkill.open, replace.price, "act_2"},
             upgrade,
             upgrade,
             upgrade,
             roll,
             replace,
             roll,
             replace,
             upgrade,
             Way{"a piece's colour", [&] { growthPages::openLeaderPiece(first, 1, 1); },
                 [&] { return HeroLogic::nextLeaderColour(piece()->equipid().objectid(), piece()->layer()); }, "act_2", true},
         }) {
        CAPTURE(way.name);
        // Pays for the step in advance, with gold on top for the ways that cost gold. Keys for
        // which isReached is true are left out of the gift, and a step without a price adds
        // nothing but the gold.
        game.onHost([&](Request& request) {
            Goods goods{request};
            goods.change(objectCateID::GOLD, 1e5);
            for (const Pair& pair : way.price().value_or(PairList{}))
                if (!HeroLogic::Means::isReached(pair.key))
                    goods.change(pair.key, pair.value);
        });
        game.wait(1s);
        while (game.shows("close_view"))  // seals are news
            game.back();
        way.open();
        game.wait(500ms);
        const auto promised = valuesOn(game);
        // Pages that set the present beside the future name what comes next. The text stays empty
        // where there is no such side, and the comparison after the step is then skipped.
        const std::string next = game.shows("side_next") ? game.text("side_next/lab_name") + game.text("side_next/lab_text") : "";
        // Stops the case if the button can't be reached, since every comparison below would then
        // be about a step that never took place.
        REQUIRE(game.reachable(way.button));
        const auto gold = [] { return playerMgr().GetGoodsCount(objectCateID::GOLD); };
        // Taken after the gift and before the tap, so the difference further down is what the step
        // itself has cost.
        const auto goldBefore = gold();
        // Has to be read now, for after the step the label may name the price of the following
        // one. A page without this label gives 0.
        const double price = game.shows("way_1/lab_price") ? number(game.text("way_1/lab_price")) : 0;
        tapAndPay(game, way.button);
        game.wait(700ms);  // then the page goes on to what else is marked
        if (way.isForGold)
            CHECK(goldBefore - gold() == price);
        while (game.shows("close_view"))
            game.back();
        // What was announced as next must now stand as the present, name and text alike.
        if (!next.empty())
            CHECK(game.text("side_now/lab_name") + game.text("side_now/lab_text") == next);
        const auto now = valuesOn(game);
        for (const auto& promise : promised) {
            const Value& value = promise.second;
            CAPTURE(promise.first);
            // The old value, the change and the new value are each rounded for display. With one
            // decimal, 12.3 and +1.2 may turn into 13.6, which leaves 0.1 over; the last hundredth
            // is for floating-point error.
            constexpr double rounded = 0.11;
            // A value that has vanished from the page counts as 0, so it passes if the page
            // promised to lose all of it: 4 with a change of -4 gives 0 - 4 + 4 = 0.
            const auto found = now.find(promise.first);
            // Rows that told only what is new have no starting value to reckon from, so they are
            // passed over.
            if (value.isValue)
                CHECK(std::abs((found == now.end() ? 0 : found->second.now) - value.now - value.change) < rounded);
        }
        close(game);
    }
}

// Takes a step on the first tab, turns to the second at once and waits. The page moves on by
// itself some time after a step, and that delayed move must not pull him away from the tab he
// chose.
TEST_CASE("whoever turns to another tab after a step stays on its page")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    const HeroItem& hero = *heroMgr().GetHeroItemByID(first);
    game.onHost([&](Request& request) {
        heroes::teach(request, *heroes::find(request, first), 1e9);
        for (const auto& price :
             {HeroLogic::nextLayer(hero.data()), HeroLogic::nextTrialSkill(hero.data(), HeroLT::GetPveHeroPropertyBase(first.ObjectID)->SkillID[0])})
            for (const Pair& pair : price.value_or(PairList{}))
                if (!HeroLogic::Means::isReached(pair.key))
                    Goods{request}.change(pair.key, pair.value);
    });
    game.wait(1s);
    while (game.shows("close_view"))
        game.back();
    growthPages::openRank(first, growthPages::Layer);
    game.wait(500ms);
    game.tap("act_1");
    game.wait(700ms);
    while (game.shows("close_view"))
        game.back();
    game.tap("btn_2");
    // Noted right after the tap, before any further waiting, so that a later move by the page
    // would show as a different text.
    const std::string page = game.text("side_now/lab_text");
    // Long enough for the move that still hangs over from the step to happen, if it is going to.
    game.wait(3s);
    CHECK(game.text("side_now/lab_text") == page);
}

TEST_CASE("a drawn skill that rises works as strongly as its page promised")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    game.onHost([&](Request& request) {
        // The price comes from the host's own record of the hero. It is dereferenced without a
        // test, so the skill in slot 1 must have a higher step left.
        const auto price = HeroLogic::nextSlotSkill(heroes::find(request, first)->data, 1, HeroLogic::SlotKind::Passive);
        for (const Pair& pair : *price)
            if (!HeroLogic::Means::isReached(pair.key))
                Goods{request}.change(pair.key, pair.value);
    });
    game.wait(1s);
    while (game.shows("close_view"))  // seals are news
        game.back();
    growthPages::openSlotSkill(first, 1, HeroLogic::SlotKind::Passive);
    game.wait(500ms);
    game.tap("btn_2");
    game.wait(500ms);
    // "Infantry attack +3%~4%."
    const auto valueOf = [](const std::string& text) { return number(text.substr(text.find_first_of("0123456789"))); };
    const std::string promise = game.text("side_next/lab_text");
    // For "+3%~4%." the first call reads 3 and the second starts behind the tilde and reads 4.
    // Without a tilde find returns npos, npos + 1 wraps to 0, and the whole text is read again, so
    // both bounds are equal.
    const double least = valueOf(promise), most = valueOf(promise.substr(promise.find('~') + 1));  // or the only one
    // A lower bound of 0 would be met by a skill that does nothing.
    REQUIRE(least > 0);
    game.tap("act_1");
    game.wait(2s);
    const double value = valueOf(game.text("side_now/lab_text"));
    CHECK(value >= least);
    CHECK(value <= most);
}

// Sets two jewels one after the other and measures what the hero feels before and after each. The
// growth is put into words by the same text functions and compared as text, so both sides are
// rounded alike.
TEST_CASE("a jewel gives its wearer what its page promises")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    const HeroItem& hero = *heroMgr().GetHeroItemByID(first);
    // The pointer and the 1 make a range of a single hero, so the sum is the one that applies when
    // he is the one who leads.
    const auto felt = [&](int addition) { return buffMgr().GetAdditionPercentage(addition, {&first, 1}); };
    gNavigationController->pushNew<SettingGemsViewController>(hero.slots(HeroLine::Leader).Get(0).object().privateid());
    game.wait(500ms);
    for (const int jewel : {75000, 75003}) {
        CAPTURE(jewel);
        const int addition = EquipGemLT::GetGemProperty(jewel)->front().key;
        // Measured anew in each round, because the first jewel is still in its socket when the
        // second is set.
        const double before = felt(addition);
        game.tap("row_" + std::to_string(jewel) + "_0");
        game.wait(500ms);
        const std::string socket = jewel == 75000 ? "socket_1" : "socket_2";
        const std::string promise = game.text(socket + "/lab_effect");
        game.tap("btn_1");
        game.wait(1s);
        CHECK(promise == heroTexts::addition(addition) + " +" + heroTexts::share(felt(addition) - before));
        // Moves the choice to the second socket for the next jewel. After the last round it has no
        // bearing on the checks.
        game.tap("socket_2");
        game.wait(500ms);
    }
}

// Swaps the hero's own piece for a forged one, takes that off, and puts the old one back. The
// three parts build on each other: the slot can be emptied only because a forged piece is in it,
// and the old piece is known by the id saved at the start.
TEST_CASE("a piece gives its wearer what the comparison promises, and an empty place can be filled again")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    // The place on the hero counts from 1 as the pages do, so worn() takes one off for Get.
    constexpr int sword = 1000006, hand = 4;
    game.give(sword, 1);
    const HeroItem& hero = *heroMgr().GetHeroItemByID(first);
    const auto worn = [&] { return toObjectId(hero.slots(HeroLine::Leader).Get(hand - 1).object()); };
    // A copy, made while the old piece is still worn, since worn() gives something else from the
    // first swap on.
    const ObjectId before = worn();
    const auto felt = [&](int addition) { return buffMgr().GetAdditionPercentage(addition, {&first, 1}); };
    const PairList properties = *EquipGemLT::GetEquipProperty(sword);
    const int addition = properties.front().key;
    const double own = felt(addition);

    growthPages::openLeaderPiece(first, hand);
    game.wait(500ms);
    CHECK(game.shows("act_1"));  // his own pieces rise
    close(game);
    gNavigationController->pushNew<EquipInfoViewController>(EquipInfoViewController::Param{.heroid = first, .slot = hand});
    game.wait(500ms);
    const auto piece = equipCardMgr().pieces();
    const auto forged = std::ranges::find(piece, sword, [](const auto& each) { return each->equipid().objectid(); });
    REQUIRE(forged != piece.end());
    // The row's name holds both the kind and the private number of the piece, so the forged sword
    // is picked and not another of its kind.
    game.tap("row_" + std::to_string(sword) + "_" + std::to_string((*forged)->equipid().privateid()));
    game.wait(500ms);
    // The page prints per cent and the manager reckons in shares, so "+5%" is read as 5 and
    // becomes 0.05. A missing row gives 0 through operator[], which then has to match the real
    // change.
    const double promise = valuesOn(game)[heroTexts::addition(addition)].change / 100;
    game.tap("btn_1");
    game.wait(1s);
    CHECK(worn().ObjectID == sword);
    // The old piece's part goes away as the new one's comes in, so the promise has to be the net
    // difference and not the sword's full value.
    CHECK(felt(addition) - own == doctest::Approx(promise));

    growthPages::openLeaderPiece(first, hand);  // and forged ones only make room
    game.wait(500ms);
    game.tap("btn_1");
    game.wait(1s);
    // An id without a piece converts to false, which is how an empty place is told here.
    CHECK_FALSE(worn());
    growthPages::openLeaderPiece(first, hand);
    game.wait(500ms);
    game.tap("row_" + std::to_string(before.ObjectID) + "_" + std::to_string(before.PrivateID));
    game.wait(500ms);
    game.tap("btn_1");
    game.wait(1s);
    CHECK(worn() == before);
}

// Puts on two pieces of one set and measures the same addition each time. The first may bring just
// its own difference. The second must bring its difference and the set's bonus: 0.02 of its own
// and 0.05 from the set would have to give 0.07.
TEST_CASE("the second piece of a set brings the bonus of both besides its own")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    // Takes the set with the lowest level.
    const EquipmentSuitRow& suit = **std::ranges::min_element(EquipGemLT::SuitIDList(), {}, &EquipmentSuitRow::Lv);
    const Result& ofTwo = suit.Property.front();
    // In a set's bonus, key is the number of pieces that it needs, value the addition and rate its
    // size. The sums below hold only if the first bonus is the one for two.
    REQUIRE(ofTwo.key == 2);
    const int addition = static_cast<int>(ofTwo.value);
    const auto felt = [&] { return buffMgr().GetAdditionPercentage(addition, {&first, 1}); };
    // Gives, finds and wears a piece, and returns what the exchange alone changes in this
    // addition. The set's bonus is left out of that number so that the caller can add it where it
    // is due.
    const auto wear = [&](int kind, int slot) {
        game.give(kind, 1);
        game.wait(1s);
        const auto all = equipCardMgr().pieces();
        const auto forged = std::ranges::find(all, kind, [](const auto& each) { return each->equipid().objectid(); });
        REQUIRE(forged != all.end());
        const auto& place = heroMgr().GetHeroItemByID(first)->slots(HeroLine::Leader).Get(slot - 1).object();
        // Has to be reckoned before WearEquip, while the place still holds the old piece.
        // Afterwards the new one would be compared with itself.
        const double change =
            HeroAdditions::ofPiece(**forged, addition) - HeroAdditions::ofPiece(*equipCardMgr().GetEquipInfo(toObjectId(place)), addition);
        equipCardMgr().WearEquip(first, toObjectId((*forged)->equipid()), slot);
        game.wait(1s);
        return change;
    };
    constexpr int helmet = 1, weapon = 4;
    double before = felt();
    const double ofWeapon = wear(suit.EquipID[0], weapon);
    CHECK(felt() - before == doctest::Approx(ofWeapon));
    // Measured again, so the weapon's part does not count twice.
    before = felt();
    const double ofHelmet = wear(suit.EquipID[1], helmet);
    CHECK(felt() - before == doctest::Approx(ofHelmet + ofTwo.rate));
}

// Starts the smith on the piece in slot 1 and then opens the page of slot 2. That page has to name
// the piece being worked on and give the reason for waiting where the way of waiting is offered.
TEST_CASE("while the smith works, every page of a piece says on which, and why another has to wait")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    const auto pieceAt = [&](int slot) { return heroMgr().GetHeroItemByID(first)->slots(HeroLine::Leader).Get(slot - 1).object().objectid(); };
    game.onHost([&](Request& request) {
        Goods{request}.change(objectCateID::SILVER, 1e8);
        // PURPLE is passed as the layer from which the price of the next step is looked up, so it
        // has to fit the piece in slot 1 for the goods to be enough.
        const auto price = HeroLogic::nextLeaderPiece(pieceAt(1), Colors::PURPLE);
        for (const Pair& pair : *price)
            if (!HeroLogic::Means::isReached(pair.key))
                Goods{request}.change(pair.key, pair.value);
    });
    game.wait(1s);
    growthPages::openLeaderPiece(first, 1);
    game.wait(500ms);
    game.tap("act_1");
    game.wait(1s);
    // Without a running job the texts below would have nothing to tell.
    REQUIRE(equipCardMgr().GetPVPEquipTimeinfp());
    growthPages::openLeaderPiece(first, 2);
    game.wait(500ms);
    CHECK(game.tree().find(DescriptionLT::GetName(pieceAt(1))) != std::string::npos);
    CHECK(game.text("way_2/lab_above") == textOf("smith_busy"));
}

// Shows both buttons of the polish page enabled first, then sets the smith to work on the same
// piece and expects both to be off. At the end the request is sent past the button as well, so
// that the host's answer is tried too.
TEST_CASE("a piece that the smith works on is neither polished nor takes its polish")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    const auto piece = [&] { return toObjectId(heroMgr().GetHeroItemByID(first)->slots(HeroLine::Leader).Get(0).object()); };
    game.onHost([&](Request& request) {
        // A copy is changed here, and the new level counts from update on. The prices below are
        // worked out from the changed copy.
        tutorial::EquipPB mended = *equipment::find(request, piece());
        mended.set_lv(30);
        equipment::update(request, mended);
        Goods{request}.change(objectCateID::SILVER, 1e8);
        // The polish stands twice in the list, one for the roll below and one to keep act_1
        // affordable after it. With the upgrade paid for too, a button that goes off later does so
        // because of the smith and not for want of goods.
        for (const auto& price : {HeroLogic::polish(mended), HeroLogic::polish(mended), HeroLogic::nextLeaderPiece(piece().ObjectID, mended.layer())})
            for (const Pair& pair : price.value())
                if (!HeroLogic::Means::isReached(pair.key))
                    Goods{request}.change(pair.key, pair.value);
    });
    game.wait(1s);
    // The cast to a reference throws if the widget is no button, so a wrong name or type fails the
    // case and does not pass as "off".
    const auto isOn = [&](const char* button) { return dynamic_cast<engine::Button&>(game.find(button)).isEnabled(); };
    const auto openPolish = [&] {
        growthPages::openLeaderPiece(first, 1, 2);
        game.wait(500ms);
    };
    openPolish();
    game.tap("act_1");
    game.wait(1s);
    CHECK(isOn("act_1"));
    CHECK(isOn("act_2"));
    growthPages::openLeaderPiece(first, 1);
    game.wait(500ms);
    game.tap("act_1");
    game.wait(1s);
    REQUIRE(equipCardMgr().GetPVPEquipTimeinfp());
    openPolish();
    CHECK_FALSE(isOn("act_1"));
    CHECK_FALSE(isOn("act_2"));
    const double silver = playerMgr().GetGoodsCount(objectCateID::SILVER);
    equipCardMgr().GetRefineEquip(piece());
    game.wait(1s);
    // A fall would mean that the polish was charged. More silver than before is no objection.
    CHECK(playerMgr().GetGoodsCount(objectCateID::SILVER) >= silver);
}

// Sets the stored preferences directly and opens the list again, so the choice has to come from
// what was saved under this player's id. With nothing stored all the sets are shown.
TEST_CASE("each player finds the filters of the sets as he left them")
{
    TestScreen game;
    const std::string player = std::to_string(playerMgr().GetPlayerid());
    constexpr int highest = 70;
    const auto& all = EquipGemLT::SuitIDList();
    const auto high = std::ranges::count_if(all, [](const auto* suit) { return suit->Lv >= highest; });
    // If no set were this high, an empty list would satisfy the check on the level filter.
    REQUIRE(high > 0);
    // The list is closed and opened for each count, because the preferences are changed behind its
    // back.
    const auto shown = [&] {
        close(game);
        game.open("SuitListLayer");
        return dynamic_cast<const engine::ListView&>(game.find("list")).count();
    };
    CHECK(shown() == all.size());
    engine::preferences().set(player + "SuitLvType", int{SelectLVType::selectLV79up});
    CHECK(shown() == static_cast<std::size_t>(high));
    engine::preferences().set(player + "SuitForgeType", int{SelectForgeType::selectForgeType});
    // Both choices are in force now. No set passes the two together, and the page has to say so
    // with a label of its own.
    CHECK(shown() == 0);
    CHECK(game.shows("lab_none"));
}

// Follows one recipe from the list to the finished piece. The text of the odds serves as the sign
// that it lies on the anvil: it is there before the work, the same during it, and gone when the
// piece is shown.
TEST_CASE("a recipe lies on the anvil at once, stays there while the smith works, and then the piece is seen")
{
    TestScreen game;
    gatherHeroes(game);
    game.onHost([](Request& request) {
        Goods{request}.change(objectCateID::SILVER, 1e7);
        // The first recipe of the table is used throughout. Its Index names the row to tap and
        // also serves as the id whose name the last window must bear.
        for (const Pair& pair : EquipGemLT::MergeEquip().front().Cond)
            Goods{request}.change(pair.key, pair.value);
    });
    game.wait(1s);
    game.open("CraftController");
    gNavigationController->topViewController()->ownButton.tap();
    game.wait(500ms);
    gNavigationController->pushNew<RecipesBaseController>(EquipCate::Weapon, Craft::Ordinary);
    game.wait(500ms);
    game.tap("row_" + std::to_string(EquipGemLT::MergeEquip().front().Index) + "/btn_craft");
    game.wait(500ms);
    const std::string odds = game.text("lab_odds");
    CHECK_FALSE(odds.empty());
    game.tap("btn_1");
    game.wait(1s);
    REQUIRE(equipCardMgr().crafting().size() == 1);
    CHECK(game.text("lab_odds") == odds);
    // While the smith works the recipe can't be taken off again, so the button for it must be
    // gone.
    CHECK_FALSE(game.shows("btn_clear"));
    // Has to outlast the whole craft, since the next two checks are about its end.
    game.wait(2min);
    CHECK(game.text("lab_odds").empty());
    CHECK(game.text("lab_window_title") == DescriptionLT::GetName(EquipGemLT::MergeEquip().front().Index));
}

// Gives him the piece for one slot, opens its page, notes the power that it names and compares
// that with how much his power for the trials rises.
TEST_CASE("a piece for the trials makes its wearer as much stronger as its page says")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    constexpr int bareSlot = 6;
    game.onHost([&](Request& request) { Goods{request}.change(*HeroLT::GetHeroOriEquipId(first.ObjectID, bareSlot), 1); });
    game.wait(1s);
    growthPages::openTrialPiece(first, bareSlot);
    game.wait(500ms);
    // Read from now and not from change, because on this page the piece's worth stands in the
    // label of the value itself.
    const double promise = valuesOn(game)[DescriptionLT::GetName(objectCateID::POWER)].now;
    REQUIRE(promise > 0);
    const HeroItem& hero = *heroMgr().GetHeroItemByID(first);
    const auto before = hero.power(HeroLine::Trials);
    game.tap("act_1");
    game.wait(1s);
    // Leaves one point of slack for rounding, as the page's figure and the two powers need not be
    // rounded in the same way.
    CHECK(std::abs(double(hero.power(HeroLine::Trials) - before) - promise) <= 1);
}

// The same slot as in the case before, but without the piece. The same button then leads to the
// trials, and the page must list at least one place where the piece is won.
TEST_CASE("who lacks a piece for the trials is led to where it is won")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    constexpr int bareSlot = 6;
    growthPages::openTrialPiece(first, bareSlot);
    game.wait(500ms);
    CHECK_FALSE(game.find("places").children().empty());
    game.tap("act_1");
    game.wait(1s);
    CHECK(dynamic_cast<TrialsPVEController*>(gNavigationController->topViewController()));
}

TEST_CASE("four jewels become the one that was shown")
{
    TestScreen game;
    gatherHeroes(game);
    const auto owned = [](int jewel) { return playerMgr().GetGoodsCount(jewel); };
    constexpr int small = 75000;
    // Dereferenced at once, so the small jewel must be one that can still be combined.
    const int large = *EquipGemLT::GetGemMergeID(small);
    // Both counts are kept, for the player may own some of either already and the checks are about
    // the difference.
    const auto before = owned(small), largeBefore = owned(large);
    game.open("ObjCombineController");
    game.tap("row_" + std::to_string(small) + "_0");
    game.wait(500ms);
    CHECK(game.tree().find(textOf("combine_after", {{"name", DescriptionLT::GetName(large)}})) != std::string::npos);
    game.tap("btn_1");
    game.wait(1s);
    CHECK(owned(small) == before - 4);
    CHECK(owned(large) == largeBefore + 1);
}

// Uses a book in each of the two windows, one for each line of the same hero. The promised text is
// rebuilt afterwards from the levels he really had and has: from 3 to 7 it must read exactly as
// the window did with 3 and 7.
TEST_CASE("a book brings a hero to the level that its window promises")
{
    TestScreen game;
    game.give(objectCateID::GOLD, 1e6);
    const HeroItem& hero = *heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front();
    for (const auto& [window, line] : {std::pair{"HeroPvpExpWindow", HeroLine::Leader}, {"HeroPveExpWindow", HeroLine::Trials}}) {
        game.open(window);
        const std::string promise = game.text("lab_level");
        const int before = hero.lv(line);
        game.tap("btn_use");
        game.wait(2s);
        CHECK(hero.lv(line) > before);
        CHECK(promise == textOf("hero_level_rises", {{"now", before}, {"next", hero.lv(line)}}));
        game.back();  // it is celebrated
    }
}

// Refines the piece in slot 2 and looks at the player's jobs. There must be a single one, of the
// right type, as long as the page said, and the queue has to find it again by its type and id.
TEST_CASE("a refinement is one job with a time of its own, which a speed-up shortens")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    const int worn = heroMgr().GetHeroItemByID(first)->slots(HeroLine::Leader).Get(1).object().privateid();
    const auto piece = equipCardMgr().followed(worn);
    game.onHost([&](Request& request) {
        const auto price = HeroLogic::nextLeaderColour(piece->equipid().objectid(), piece->layer());
        for (const Pair& pair : *price)
            if (!HeroLogic::Means::isReached(pair.key))
                Goods{request}.change(pair.key, pair.value);
    });
    game.wait(1s);
    growthPages::openLeaderPiece(first, 2, 1);
    game.wait(500ms);
    const std::string promisedTime = game.text("way_2/lab_above");
    game.tap("act_1");
    game.wait(1s);
    // Upgrades of level and of layer are both kept in the list, so a refinement that also turned
    // up as a levelling job would make the count 2.
    const auto jobs = [] {
        auto all = QueueLogic::GetAllTimeQueue();
        std::erase_if(all, [](const Queue& queue) {
            return queue.queueType != QueueType::EquipLvUpgradeProQue && queue.queueType != QueueType::EquipLayerUpgradeProQue;
        });
        return all;
    };
    REQUIRE(jobs().size() == 1);
    CHECK(jobs().front().queueType == QueueType::EquipLayerUpgradeProQue);
    const TimeInfoPtr job = jobs().front().timeInfo;
    CHECK(functionCommon::getTimeStringBySeconds(job->interval()) == promisedTime);
    // Both times are read in one expression with no wait between, so they can be compared exactly.
    CHECK(QueueLogic::GetTimeQueue(QueueType::EquipLayerUpgradeProQue, job->timeid())->timeInfo->remaining() == job->remaining());
}

// Opens ten pages twice, once for each button, and takes every step that is on offer. A step that
// leaves the player's state as it was counts as refused. Goods, experience and a fitting post are
// given beforehand so that many steps are open.
TEST_CASE("no page offers a step that the host refuses, and each step can be seen")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    game.onHost([&](Request& request) {
        Goods goods{request};
        goods.change(objectCateID::SILVER, 1e8);
        goods.change(objectCateID::GOLD, 1e6);
        for (const HeroItem* const hero : heroMgr().GetSelfHeroItemListByType(HeroLine::Trials))
            for (const auto& cond : {HeroLogic::nextLayer(hero->data()), HeroLogic::nextStar(hero->data())})
                for (const Pair& pair : cond.value_or(PairList{}))
                    if (!HeroLogic::Means::isReached(pair.key))
                        goods.change(pair.key, pair.value);
        heroes::train(request, *heroes::find(request, first), 1e5);
        // He can call his skill only from its post.
        const int skill = heroes::find(request, first)->data.liveskillsoltdatalist(0).skilldata().skillid();
        // A skill without a list of posts leaves him where he is.
        if (const auto& posts = HeroLT::GetSkillDataPosCond(skill); !posts.empty())
            heroes::appoint(request, first, posts.front());
    });
    game.wait(2s);
    int steps = 0;
    for (const char* const page : {"PveHeroUpgradeLayer", "PveHeroStarLayer", "HeroPveSkillWindow", "PVEEquipUpgradeLayer",
                                   "PubHeroAbilityController", "HeroActivationSkillsTopWindow", "HeroTechPopLayer", "EquipUpgradeViewController",
                                   "NewEquipInfoViewController", "EquipPolishViewController"})
        for (const std::string button : {"act_1", "act_2"}) {
            CAPTURE(page);
            CAPTURE(button);
            game.open(page);
            // To buy skill points or magic asks first.
            const std::string_view name = page;
            const bool asks = (name == "HeroPveSkillWindow" || name == "HeroActivationSkillsTopWindow") && button == "act_2";
            // Missing or disabled buttons are passed over, because the promise is about what a
            // page offers and not about how much it offers.
            if (!asks && game.shows(button) && dynamic_cast<engine::Button&>(game.find(button)).isEnabled()) {
                const std::string before = state();
                tapAndPay(game, button);
                game.wait(2s);
                CHECK(state() != before);
                ++steps;
            }
            // At most three windows are closed, so one that keeps coming back can't hold the case
            // for ever.
            for (int window = 0; window < 3 && game.shows("close_view"); ++window)
                game.back();
            close(game);
        }
    // Of the twenty pairs of page and button two are left out from the start. The lower bound
    // keeps the case from passing when hardly any step was open.
    CHECK(steps >= 8);
}

// Opens the hero's page four times on each line and counts how often the hand appears. Four is
// more than either number expected, so a hand that kept coming back would be noticed.
TEST_CASE("after the lessons a hand leads a newcomer once more to his leader's points and twice to skills of the trials")
{
    TestScreen game({.city = FirstCity::New});
    game.onHost([](Request& request) {
        Hero hero = heroes::all(request).front();
        hero.base().set_pvelv(10);
        heroes::teach(request, hero, 1e5);
    });
    game.wait(3s);
    for (int window = 0; window < 9 && game.shows("close_view"); ++window)
        game.back();
    const ObjectId first = heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front()->id();
    const auto led = [&](HeroLine line) {
        int times = 0;
        for (int opening = 0; opening < 4; ++opening) {
            gNavigationController->pushNew<HeroPage>(line, first);
            game.wait(1s);
            // The bool adds 0 or 1.
            times += guide().isLeading();
            game.tap("btn_return");
            game.wait(30s);
            // The hand of one opening has to be gone before the next, or it would be counted
            // twice.
            REQUIRE_FALSE(guide().isLeading());
        }
        return times;
    };
    CHECK(led(HeroLine::Leader) == 1);
    CHECK(led(HeroLine::Trials) == 2);
}

// Starts him away from his skill's post, lets the button lead him there, and calls the skill with
// a second tap. Then it tries to move him while the skill is alive, which must wait for an answer.
TEST_CASE("a hero's skill is called from the page that shows it, on its post")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    game.onHost([&](Request& request) {
        heroes::train(request, *heroes::find(request, first), 1e5);
        const int skill = heroes::find(request, first)->data.liveskillsoltdatalist(0).skilldata().skillid();
        const auto& posts = HeroLT::GetSkillDataPosCond(skill);
        // Aediles is the starting post unless the skill lists it; in that case he becomes
        // Commander.
        heroes::appoint(request, first,
                        std::ranges::count(posts, int{City_Position::Aediles}) > 0 ? City_Position::Commander : City_Position::Aediles);
    });
    game.wait(1s);
    gNavigationController->pushNew<HeroPage>(HeroLine::Leader, first, 0, HeroPage::Skills);
    game.wait(500ms);
    const HeroItem& hero = *heroMgr().GetHeroItemByID(first);
    const auto posts = HeroLT::GetSkillDataPosCond(hero.liveSkill()->skillid());
    REQUIRE_FALSE(posts.empty());
    for (int window = 0; window < 3 && game.shows("close_view"); ++window)
        game.back();  // his new level is celebrated
    game.tap("btn_call");  // leads to what it lacks
    game.wait(1s);
    game.tap("post_" + std::to_string(posts.front()) + "/btn_post");
    game.wait(1s);
    // Depends on whether the post was free, so the question is answered only if it comes.
    if (game.shows("btn_sure"))
        game.tap("btn_sure");  // somebody makes room for him
    game.wait(1s);
    REQUIRE(hero.post() == posts.front());
    game.tap("btn_call");
    game.wait(1s);
    CHECK(hero.liveSkill()->alive());

    // It needs him there: another post is a question first.
    game.tap("btn_pos");
    game.wait(500ms);
    game.tap("post_0/btn_post");
    game.wait(500ms);
    // The tap alone has moved nobody; he goes after the question is answered.
    CHECK(hero.post() == posts.front());
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(hero.post() == City_Position::Civilian);
}

TEST_CASE("a commander is sent out from his own page, which says when he will be back, and is called back there")
{
    TestScreen game;
    const HeroItem& hero = *heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front();
    game.onHost([&](Request& request) { heroes::appoint(request, hero.id(), City_Position::Commander); });
    game.wait(1s);
    gNavigationController->pushNew<HeroPage>(HeroLine::Leader, hero.id(), 0, HeroPage::Skills);
    game.wait(500ms);
    game.tap("btn_adventure");
    game.wait(2s);
    // The two checks on the button below make sense only once he is really away.
    REQUIRE(hero.state() == HeroState::Expore);
    // The button now shows the time left. Label and expected text are read with no wait between
    // them, so they speak of the same moment.
    CHECK(game.text("btn_adventure") == textOf("hero_back_in", {{"time", functionCommon::getTimeStringBySeconds(hero.adventure()->remaining())}}));
    game.tap("btn_adventure");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(2s);
    CHECK(hero.state() == HeroState::Idle);
}

TEST_CASE("whoever rises as a leader shows the skill that he has just got, and the way to his points")
{
    TestScreen game;
    const HeroItem& hero = *heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front();
    // He must start without a skill, or the one shown later might not be new.
    REQUIRE(hero.liveSkill() == nullptr);
    game.onHost([&](Request& request) { heroes::teach(request, *heroes::find(request, hero.id()), 1e6); });
    // Leaves time for the rise to arrive and for its window to reach the panel with the skill.
    game.wait(5s);
    REQUIRE(hero.liveSkill() != nullptr);
    CHECK(game.text("panel_more/lab_name") == DescriptionLT::GetName(hero.liveSkill()->skillid()));
    game.tap("btn_look");
    game.wait(1s);
    CHECK(game.shows("tree_" + std::to_string(hero.post())));
}

// Two ways in one case: first from a skill he can't learn yet to the list of books, then from his
// page through a book and the celebration to the tree of his post.
TEST_CASE("a skill for which he has learnt too little leads to the books, and his rise from there back to his points")
{
    constexpr int firstOfWar = 53040;
    TestScreen game;
    const HeroItem& hero = *heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front();
    growthPages::openTreeSkill(hero.id(), firstOfWar);
    game.wait(500ms);
    game.tap("remedy");
    game.wait(500ms);
    CHECK(game.shows("row_127100"));
    functionCommon::popToMain();

    gNavigationController->pushNew<HeroPage>(HeroLine::Leader, hero.id());
    game.wait(500ms);
    constexpr int bookOfKings = 98002;
    game.onHost([](Request& request) { Goods{request}.change(bookOfKings, 1); });
    game.tap("btn_boost");
    game.wait(1s);
    game.tap("row_127103/btn_use");
    game.wait(500ms);
    game.tap("btn_use");
    game.wait(6s);
    game.tap("btn_look");
    game.wait(1s);
    CHECK(game.shows("tree_" + std::to_string(hero.post())));
    // The way to the tree must not leave the pages and windows passed on the way stacked beneath
    // it.
    CHECK(gNavigationController->GetLayerLength() == 1);
}

TEST_CASE("a fallen hero's page says who killed him and when he comes back, and he learns nothing meanwhile")
{
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    game.onHost([&](Request& request) {
        Hero hero = *heroes::find(request, first);
        // The player himself is entered as the killer, so the client has a name to show and the
        // check below can ask for it with an empty id.
        hero.base().set_capturedplayerid(request.player);
        heroes::bury(request, hero);
    });
    game.wait(1s);
    gNavigationController->pushNew<HeroPage>(HeroLine::Leader, first);
    game.wait(500ms);
    const auto killer = otherMgr().GetPlayerData({}).player;
    CHECK(game.text("lab_captured") == textOf("kill_by", {{"name", killer->playername()}}));
    // The waits have taken a little off three full days, hence 2d 23:59. The seconds are left out,
    // as they depend on how long the case has waited.
    CHECK(game.text("lab_back").find("2d 23:59") != std::string::npos);
    game.open("EquipUpgradeViewController");
    for (const char* const button : {"act_1", "act_2"})
        CHECK_FALSE(dynamic_cast<engine::Button&>(game.find(button)).isEnabled());
}

// Lets the client see the hero captured and then idle. The greeting hangs on that change from one
// state to the other, not on being idle.
TEST_CASE("whoever comes home from a foreign prison is greeted, and marked for the next team")
{
    TestScreen game;
    const HeroItem& hero = *heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front();
    const auto become = [&](int state) {
        game.onHost([&](Request& request) {
            Hero changed = *heroes::find(request, hero.id());
            changed.base().set_state(state);
            heroes::update(request, changed);
        });
        // Waiting inside the helper keeps the two states apart, so the client takes in the
        // captivity before it ends.
        game.wait(500ms);
    };
    become(HeroState::BeCaptured);
    become(HeroState::Idle);
    CHECK(game.text("panel_toast/lab_desc") == textOf("hero_freed_desc", {{"name", hero.name()}}));
    game.open("TrialsSelectHeroController");
    game.wait(1s);
    CHECK(game.shows("row_" + std::to_string(hero.GetObjectID()) + "/img_new"));
}

// Sets up posts, a learnt skill and worn pieces, then goes through a run of additions one by one
// and compares the client's sums with the host's, for the city and for a march under the leader.
TEST_CASE("what heroes bring is the same for the player's machine as for the host")
{
    TestScreen game;
    const ObjectId leader = gatherHeroes(game);
    const auto& all = heroMgr().GetSelfHeroItemListByType(HeroLine::Leader);
    heroMgr().SetHeroPosition(all[1]->id(), City_Position::Aediles);
    heroMgr().SetHeroPosition(all[2]->id(), City_Position::Vindicator);
    heroMgr().UpgradeSkill(leader, 53040);
    game.wait(2s);
    const CityItem& city = *cityMgr().GetCurrentCityItem();
    int felt = 0;
    for (int addition = PropertyAdditionID::TrainSpeed; addition <= PropertyAdditionID::MergeEquipSpeed; ++addition) {
        CAPTURE(addition);
        double inCity = 0, inMarch = 0, without = 0;
        game.onHost([&](Request& request) {
            inCity = HostCity{request}.additionPercentage(addition);
            inMarch = additionPercentage(request, addition, {&leader, 1});
            without = additionPercentage(request, addition);
        });
        CHECK(city.additionPercentage(addition) == doctest::Approx(inCity));
        CHECK(buffMgr().GetAdditionPercentage(addition, {&leader, 1}) == doctest::Approx(inMarch));
        // Counts the additions to which the leader makes a difference. Both numbers come from the
        // same function, so they can be compared exactly.
        felt += inMarch != without;
    }
    // Without this, two machines that both reckoned nothing at all would agree and pass.
    CHECK(felt >= 6);  // a piece each
}

TEST_CASE("with enough seals a hero is announced, comes by himself, and is greeted")
{
    TestScreen game;
    constexpr int lady = 10012;
    const int seal = *HeroLT::GetHeroPieceIDbyObjectID(lady);
    const int price = *HeroLT::GetHeroPieceByObjectID(lady);
    // One seal more than the price, so that the count afterwards must be 1. That shows that the
    // price was paid once and no more.
    game.onHost([&](Request& request) { Goods{request}.change(seal, price + 1); });
    game.wait(1s);
    CHECK(game.text("btn_avatar/lab_count") == "1");
    game.open("HeroNewListView");
    functionCommon::openListed("PubNotOwnHeroInfo");
    game.wait(1s);
    game.tap("btn_get");
    game.wait(3s);
    CHECK(heroMgr().ofKind(lady));
    CHECK(playerMgr().GetGoodsCount(seal) == 1);
    CHECK(game.shows("hero_joins"));
    close(game);
    REQUIRE(game.shows("btn_avatar"));
    // With him in the roster nobody is left to announce, so the mark on the button must go.
    CHECK_FALSE(game.shows("btn_avatar/badge"));
}

// The way out is looked for twice: after one second it must not be there yet, and after three it
// stands beside the greeting. Nobody can therefore leave before the hero is seen.
TEST_CASE("a hero who was won in the trials is greeted before anybody goes home")
{
    TestScreen game;
    constexpr int newcomer = 10017;
    game.onHost([&](Request& request) { Goods{request, SystemCate::PVEHeroZoneSys}.change(newcomer, 1); });
    game.wait(1s);
    tutorial::PVEBattlePB end;
    end.set_zoneid(340035);
    end.set_iswin(true);
    end.add_rewardlist()->set_key(newcomer);
    openWindow<HeroBattleResult>(end, std::vector<tutorial::HeroDetailPB>{}, [](const auto&) {});
    game.wait(1s);
    CHECK_FALSE(game.shows("trial_end/btn_out"));
    game.wait(2s);
    CHECK(game.shows("hero_joins"));
    CHECK(game.text("hero_joins/lab_text") == textOf("trials_pve_new_hero"));
    CHECK(game.shows("trial_end/btn_out"));
}

TEST_CASE("a leader's tree opens branch by branch, and holds what works on its post")
{
    // Needs no game: it checks the tables alone, that each skill hangs in the tree of the post
    // where it works.
    for (const SkillTree& tree : skillTrees())
        for (const int skill : tree.skills)
            CHECK(HeroLT::GetHeroSkillCate(skill, 1) == tree.post);
    TestScreen game;
    const ObjectId first = gatherHeroes(game);
    game.open("CommanderTechViewController");
    CHECK_FALSE(game.shows("panel_tech_1/img_tech_lock"));
    CHECK(game.shows("panel_tech_2/img_tech_lock"));
    heroMgr().UpgradeSkill(first, 53040);
    game.wait(1s);
    CHECK(game.text("panel_tech_1/lab_tech_progress") == "1/5");
    // One point in the first branch is enough to open the second.
    CHECK_FALSE(game.shows("panel_tech_2/img_tech_lock"));
}

TEST_CASE("the smith's work is shown to whoever waits in the city, and once")
{
    TestScreen game;
    // The event is sent without any job behind it, so the case is about showing the result and not
    // about the work.
    gViewEvent.dispatchEvent(event_upgrade_pvpequip_back{{1001000, 1}, {1001000, 1}, Colors::WHITE, Colors::GREEN});
    game.wait(2s);
    CHECK(game.shows("panel_change"));
    game.tap("close_view");
    game.wait(1s);
    CHECK_FALSE(game.shows("panel_change"));
}

TEST_CASE("a jewel goes into a piece, and the free way out breaks it")
{
    TestScreen game;
    gatherHeroes(game);
    game.open("SettingGemsViewController");
    const auto owned = [] { return playerMgr().GetGoodsCount(75000); };
    // Kept for both checks: setting the jewel takes one, and breaking it out must not give that
    // one back.
    const auto before = owned();
    REQUIRE(before > 0);
    game.tap("row_75000_0");
    game.wait(500ms);
    game.tap("btn_1");
    game.wait(1s);
    CHECK(owned() == before - 1);
    game.tap("btn_1");  // now it leads out
    game.wait(500ms);
    game.tap("way_1/btn");
    game.wait(500ms);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(owned() == before - 1);
    // Goes through all the pieces and not just the one used, so a jewel left anywhere would be
    // found. This holds as long as the heroes start with empty sockets.
    for (const auto& piece : equipCardMgr().pieces())
        for (const auto& hole : piece->gemslot())
            CHECK(hole.gemid() == 0);
}

// Opens the choice twice and taps the same commander. With nobody chosen the tap chooses him; with
// him chosen already it gives him up, and the answer is an empty id.
TEST_CASE("a leader is chosen for a march, or left at home")
{
    TestScreen game;
    gatherHeroes(game);
    std::vector<ObjectId> chosen;
    // The Listener is held for the whole case, since an answer comes after each of the two taps.
    // The number given to the page must come back with it unchanged.
    const engine::Listener answers = gViewEvent.addEventListener<event_march_army_select_hero>([&](const event_march_army_select_hero& event) {
        CHECK(event.troopId == 7);
        chosen.push_back(event.heroID);
    });
    const HeroMgr::Heroes free = heroMgr().GetHeroListByState(HeroState::Idle);
    const auto commander = std::ranges::find(free, int{City_Position::Commander}, &HeroItem::post);
    REQUIRE(commander != free.end());
    const std::string row = "row_" + std::to_string((*commander)->GetObjectID());
    // Only commanders are shown, as the player left it.
    engine::preferences().set(std::to_string(playerMgr().GetPlayerid()) + "MarchHeroPositionType", int{City_Position::Commander});
    gNavigationController->pushNew<HeroSelectMarchLayer>(std::nullopt, std::vector<ObjectId>{}, 7);
    game.wait(500ms);
    game.tap(row + "/btn_task");
    game.wait(500ms);
    gNavigationController->pushNew<HeroSelectMarchLayer>((*commander)->id(), std::vector<ObjectId>{}, 7);
    game.wait(500ms);
    game.tap(row + "/btn_task");
    game.wait(500ms);
    CHECK(chosen == std::vector<ObjectId>{(*commander)->id(), {}});
}

// Gives a leader a name that is easy to search for in the whole tree of widgets, and then takes
// his post away. The page stays open during that, so it has to drop him by itself.
TEST_CASE("whoever loses his post leads nobody, under whatever name he was chosen")
{
    TestScreen game;
    game.give(102026, 1);
    game.open("CityWallDefendController");
    const auto leaders = BattleLogic::GetCurCityIdleHeroList();
    REQUIRE_FALSE(leaders.empty());
    heroMgr().NameHero(leaders.front(), "Bramble");
    game.wait(1s);
    // The page is opened afresh, so that it shows the new name.
    functionCommon::popToMain();
    game.open("CityWallDefendController");
    CHECK(game.tree().find("Bramble") != std::string::npos);
    heroMgr().SetHeroPosition(leaders.front(), City_Position::Civilian);
    game.wait(1s);
    CHECK(game.tree().find("Bramble") == std::string::npos);
}

TEST_CASE("the tavern offers its rounds, and shows who came")
{
    TestScreen game;
    game.open("PubController");
    game.wait(1s);
    const auto free = heroMgr().GetFreeRecruitNum();
    REQUIRE(free > 0);
    // Measured before the tap, so that the place of the button can be compared once the round is
    // over.
    const Vec2 finger = game.find("offer_3/btn").worldBox().middle();
    game.tap("offer_3/btn");
    game.wait(2s);
    // The tap must have used up exactly one free round.
    CHECK(heroMgr().tavern()->free() == free - 1);
    CHECK(game.find("offer_3/btn").worldBox().middle() == finger);  // a second tap there must not spend gold
    close(game);
}
