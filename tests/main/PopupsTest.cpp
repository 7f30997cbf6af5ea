/*
 * Checks which windows open by themselves on the main screen, in what order, and what holds them
 * back. The windows are stubs: Stands puts makers for castle, hero and gained items into the game,
 * and a test builds it before its TestScreen. Events, host calls or changed goods then ask for
 * windows, shownPopup reads which stand on the scene, and close shuts the top one so that the next
 * may come. When a stub goes, it sends the event that the waiting windows depend on.
 */
#include "tests/main/MainScreen.h"

#include "app/component/Guide.h"
#include "app/component/Screens.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/HeroEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/main/MainNews.h"
#include "app/views/WindowView/WindowBase.h"
#include "host/city/Siege.h"
#include "host/hero/Heroes.h"

using namespace std::chrono_literals;

namespace {

// A window of some feature. Closing it tells the game what the true one would tell.
struct Popup final : WindowBase {
    // The base gets name unmoved, because the body still needs it for setName.
    Popup(std::string name, std::function<void()> told = {}) : WindowBase(name), told(std::move(told)) { setName(std::move(name)); }
    void closeWindow() override
    {
        // The window closes first and tells afterwards, so whoever opens the next one on hearing
        // it finds this one closed.
        WindowBase::closeWindow();
        if (told)
            told();
    }
    std::function<void()> told;
};

struct SomethingNew {};
const PopsUp<SomethingNew> vip{[](const SomethingNew&) { return std::make_unique<Popup>("vip"); }};

// More items can be added to a view that already stands, so UpdateData appends to what is shown
// instead of replacing it.
struct Gains final : GainedItemsView {
    explicit Gains(const event_item_notify_show& event) { UpdateData(event.info); }
    void UpdateData(const std::vector<Gain>& more) override { shown.insert(shown.end(), more.begin(), more.end()); }
    // Sent when the node is taken off the scene, so a test that calls remove also reports the
    // close.
    void onCleanup() override { gViewEvent.dispatchEvent(event_item_notify_show_close{}); }
    std::vector<Gain> shown;
};
// Windows of the test in place of the features' own.
struct Stands {
    // Runs inside a test, and so after the registrations at namespace scope, whose order across
    // source files C++ leaves open.
    Stands()
    {
        const MakerOf<CastleUpWish> castle{[](const CastleUpWish& wish) {
            return std::make_unique<Popup>("castle" + std::to_string(wish.level), [] { gViewEvent.dispatchEvent(event_pop_hero_up_back{}); });
        }};
        // Each window uses up one entry of the list of risen heroes. With the list empty the maker
        // returns nullptr and no window opens, so more wishes than entries do no harm.
        const MakerOf<HeroUpWish> hero{[](const HeroUpWish&) -> NodePtr<> {
            if (!heroMgr().RemoveFristHeroUpInfo())
                return nullptr;
            return std::make_unique<Popup>("hero", [] { gViewEvent.dispatchEvent(event_close_hero_up_back{}); });
        }};
        const MakerOf<event_item_notify_show, GainedItemsView> gains{[](const event_item_notify_show& event) {
            return std::make_unique<Gains>(event);
        }};
    }
};

// Names the living Popup windows that are direct children of the scene, each followed by a space.
// Two at once would read "vip hero ", so comparing with "vip " also proves that it stands alone.
// Gains is no Popup and doesn't appear here; tests look for it by type.
std::string shownPopup()
{
    std::string names;
    for (const auto& child : screen().scene()->children())
        if (const auto* popup = dynamic_cast<const Popup*>(child.get()); popup && popup->isAlive())
            names += popup->name() + " ";
    return names;
}

// Shuts the top window by way of the event system, then waits half a second, in which the next
// window may open.
void close(TestScreen& game)
{
    gViewEvent.dispatchSecondLastEvent();
    game.wait(500ms);
}

} // namespace

TEST_CASE("windows that open by themselves wait for each other and for the player")
{
    const Stands windows;
    TestScreen game;
    // Three things ask at nearly the same time. They must come one after another: first vip, then
    // the hero, and the gained items once both are closed.
    gViewEvent.dispatchEvent(SomethingNew{});
    game.onHost([](Request& request) { heroes::teach(request, heroes::all(request).front(), 1e6); });
    gViewEvent.dispatchEvent(event_item_notify_show{{{357, 5}}, 1});
    game.wait(1s);
    CHECK(shownPopup() == "vip ");
    close(game);
    CHECK(shownPopup() == "hero ");
    close(game);
    CHECK(shownPopup().empty());
    const auto isGains = [](const NodePtr<>& node) { return dynamic_cast<Gains*>(node.get()) != nullptr; };
    const auto found = std::ranges::find_if(screen().scene()->children(), isGains);
    REQUIRE(found != screen().scene()->children().end());
    CHECK(static_cast<Gains&>(**found).shown.size() == 1);
    (*found)->remove();

    // A screen on top holds the window back, but the wish is kept and granted after the return.
    gNavigationController->pushNew<UIViewController>();
    gViewEvent.dispatchEvent(SomethingNew{});
    game.wait(1s);
    CHECK(shownPopup().empty());
    functionCommon::popToMain();
    // Short enough that vip has not opened yet when the gained items arrive. These go first, and
    // vip follows once their view is removed.
    game.wait(100ms);
    gViewEvent.dispatchEvent(event_item_notify_show{.info = {{objectCateID::GOLD, 5}}});  // what he has fetched there
    game.wait(1s);
    CHECK(shownPopup().empty());
    const auto fetched = std::ranges::find_if(screen().scene()->children(), isGains);
    REQUIRE(fetched != screen().scene()->children().end());
    (*fetched)->remove();
    game.wait(1s);
    CHECK(shownPopup() == "vip ");
}

TEST_CASE("an alarm is read before anything is celebrated")
{
    const Stands windows;
    TestScreen game;
    screens().showToast({.type = InfoType::Alarm, .name = "They come", .screen = "MailController"});
    gViewEvent.dispatchEvent(SomethingNew{});
    // After two seconds the alarm still holds the window back; after six in all it has made way.
    game.wait(2s);
    CHECK(shownPopup().empty());
    game.wait(4s);
    CHECK(shownPopup() == "vip ");
}

TEST_CASE("heroes who rise together are celebrated one by one")
{
    const Stands windows;
    TestScreen game;
    game.onHost([](Request& request) {
        const std::vector<Hero> heroes = heroes::all(request);
        // Three lessons for two heroes give two windows, not three: both rises of the first hero
        // are told in one. The last round, which expects none, proves it.
        for (const Hero& hero : {heroes[0], heroes[1], heroes[0]})
            heroes::teach(request, hero, 1e5);
    });
    for (const char* const shown : {"hero ", "hero ", ""}) {
        game.wait(1s);
        CHECK(shownPopup() == shown);
        close(game);
    }
}

TEST_CASE("a hero who rises twice while the player is away is celebrated once, when he returns")
{
    const Stands windows;
    TestScreen game;
    // From here until event_enter_foreground the player counts as away, and neither rise may open
    // a window.
    gViewEvent.dispatchEvent(event_enter_background{});
    for (const double experience : {1e3, 1e6}) {
        game.onHost([=](Request& request) { heroes::teach(request, heroes::all(request).front(), experience); });
        game.wait(2s);
        CHECK(shownPopup().empty());
    }
    gViewEvent.dispatchEvent(event_enter_foreground{});
    game.wait(1s);
    CHECK(shownPopup() == "hero ");
    close(game);
    game.wait(1s);
    CHECK(shownPopup().empty());
}

TEST_CASE("each new level of the castle is celebrated once")
{
    const Stands windows;
    TestScreen game;
    cityMgr().UpgradeBuilding(game.castle, ProductionMode::PM_Instant);
    game.wait(1s);
    CHECK(shownPopup() == "castle10 ");
    close(game);
    // Reports level 10 again, which the castle has had since the upgrade. A repeated level is no
    // new one, so nothing opens.
    setCastleLevel(game, 10);
    game.wait(1s);
    CHECK(shownPopup().empty());
}

TEST_CASE("a castle that rises during the first lessons is celebrated after them")
{
    // Answers for any lesson with the one flag areOver, so the test decides when the lessons end.
    struct Lessons final : Guide {
        bool GuideIsFinish(int) const override { return areOver; }
        bool areOver = false;
    } lessons;
    const Stands windows;
    TestScreen game;
    useGuide(&lessons);
    cityMgr().UpgradeBuilding(game.castle, ProductionMode::PM_Instant);
    game.wait(1s);
    CHECK(shownPopup().empty());
    // No event tells of this change. The game has to notice by itself, within the second that
    // follows, that the lessons are over.
    lessons.areOver = true;
    game.wait(1s);
    CHECK(shownPopup() == "castle10 ");
    close(game);
    // lessons is a local of this test, so the game must let go of the pointer before it ends.
    useGuide(nullptr);
}

TEST_CASE("a reward of the castle that waits greets the player, once")
{
    const Stands windows;
    TestScreen game;
    cityMgr().UpgradeBuilding(game.castle, ProductionMode::PM_Instant);
    game.wait(1s);
    close(game);
    // The window was closed, but the reward was not fetched, so a new entry greets with it again.
    // After that neither the login data nor a refresh may bring it back during the same stay.
    enterMainScene(game);
    game.wait(5s);
    CHECK(shownPopup() == "castle10 ");
    close(game);
    gViewEvent.dispatchEvent(event_dailylogindata_success{});
    mainNews().refresh(MainPart::CastleReward);
    game.wait(500ms);
    CHECK(shownPopup().empty());
}

TEST_CASE("without prosperity the player is warned of it alone, once each time, and pays nothing by that")
{
    const Stands windows;
    TestScreen game;
    const auto& player = playerMgr();
    const auto prosperity = double(player.GetGoodsCount(objectCateID::CITY_BOOM));
    const auto isWarned = [&game] { return game.tree().find(textOf("cityWall_destroy")) != std::string::npos; };
    // Takes all prosperity away. The castle reward is refreshed while the warning is due, and
    // still no second window may join it.
    game.give(objectCateID::CITY_BOOM, -prosperity);
    mainNews().refresh(MainPart::CastleReward);
    game.wait(1s);
    CHECK(isWarned());
    CHECK(shownPopup().empty());
    const auto gold = player.GetGoodsCount(objectCateID::GOLD);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(game.shows("btn_get_all"));  // the page that names the price
    CHECK(player.GetGoodsCount(objectCateID::GOLD) == gold);

    functionCommon::popToMain();
    // Goods change while prosperity stays at 0, which must not warn again. Only a rise above 0 and
    // a new fall do, and the last gift takes the warning away without a tap.
    game.give(objectCateID::GOLD, 1);
    game.wait(1s);
    CHECK_FALSE(isWarned());
    game.give(objectCateID::CITY_BOOM, prosperity);
    game.give(objectCateID::CITY_BOOM, -prosperity);
    game.wait(1s);
    CHECK(isWarned());
    game.give(objectCateID::CITY_BOOM, prosperity);
    game.wait(1s);
    CHECK_FALSE(isWarned());
}

TEST_CASE("whoever plays while his people leave the ruins reads it at once, and not again")
{
    const Stands windows;
    TestScreen game;
    const auto isTold = [&game] { return game.tree().find(textOf("exile_tip")) != std::string::npos; };
    // Calls the host's listeners for a ruined city directly, so no siege has to be fought for it.
    game.onHost([](Request& request) {
        for (const CityRuined* listener : CityRuined::all())
            listener->tell(request);
    });
    game.wait(1s);
    CHECK(isTold());
    game.tap("btn_sure");
    enterMainScene(game);
    game.wait(5s);
    CHECK_FALSE(isTold());
}
