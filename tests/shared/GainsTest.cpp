/*
 * Pushes the host's messages about gained and used things and checks where they are told: in the
 * window, in a line below, or nowhere. Gained builds and sends one message, Window listens for the
 * event that would open the window, and SeenScreens collects the lines as toasts. The source
 * decides between them: quests, chests and the wheel open the window, while source 0 gives a line.
 */
#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/bag/ItemCenter.h"
#include "tests/game/TestGame.h"
#include "tests/login/SeenScreens.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

constexpr int box = 100031;

// The host's word that something was gained or used.
class Gained {
public:
    Gained& add(int object, std::int64_t count, int source, int instance = 1)
    {
        auto& item = *push_.add_item();
        item.mutable_objectid()->set_objectid(object);
        // Ids below 1000 get private id 0, others the instance; box 100031 gets 1 by default.
        item.mutable_objectid()->set_privateid(object < 1000 ? 0 : instance);
        item.set_count(count);
        item.set_sourcetype(source);
        return *this;
    }
    void send(TestGame& game)
    {
        game.server.push(CMD_STORE_HOUSE, STC_USE_OR_ADD_OBJECT_BACK, push_);
        game.advance(100ms);
    }

private:
    tutorial::StoreHouseMsg push_;
};

// What the window of gained things would show.
struct Window {
    std::vector<Gain> gains;
    // The handler captures this, so a Window must stay where it was made. Each event replaces the
    // gains, and a test clears them to see whether another one comes.
    engine::Listener listener = gViewEvent.addEventListener<event_item_notify_show>([this](const auto& event) { gains = event.info; });
};

std::int64_t owned(int object)
{
    return playerMgr().GetGoodsCount(object);
}

} // namespace

TEST_CASE("a reward opens the window of gained things, anything else a line below")
{
    SeenScreens screens;
    TestGame game;
    Window window;

    Gained{}.add(objectCateID::GOLD, 100, SystemCate::QuestSys).send(game);
    REQUIRE(window.gains.size() == 1);
    CHECK(window.gains[0].count == 100);
    CHECK(screens.toasts.empty());

    window.gains.clear();
    Gained{}.add(box, 2, 0).send(game);
    CHECK(window.gains.empty());
    REQUIRE(screens.toasts.size() == 1);
    CHECK(screens.toasts[0].gains[0].objectid == box);

    // Both at once: only the window.
    screens.toasts.clear();
    Gained{}.add(box, 1, 0).add(objectCateID::GOLD, 7, SystemCate::ChestSys).send(game);
    // Two things came, but the window lists one, and no line tells of the other.
    CHECK(window.gains.size() == 1);
    CHECK(screens.toasts.empty());

    // What is used is gone without a word.
    window.gains.clear();
    const std::int64_t before = owned(box);
    // The source is the one that opened the window above, so it is the negative count that keeps
    // it shut.
    Gained{}.add(box, -1, SystemCate::QuestSys).send(game);
    CHECK(owned(box) == before - 1);
    CHECK(window.gains.empty());
}

TEST_CASE("a wheel that still turns keeps its prizes to itself")
{
    SeenScreens screens;
    TestGame game;
    Window window;
    const std::int64_t before = owned(box);

    // Each hold is ended on its own, and the gains wait for the last one. Ending the first shows
    // nothing; ending the second shows what both messages brought, as one list of two.
    engine::Listener turning = itemCenter().holdGains();
    engine::Listener opening = itemCenter().holdGains();
    Gained{}.add(box, 3, SystemCate::WheelSys).send(game);
    Gained{}.add(objectCateID::GOLD, 5, SystemCate::WheelSys).send(game);
    // A hold delays only the telling: the goods are already in the bag.
    CHECK(owned(box) == before + 3);
    turning.end();
    CHECK(window.gains.empty());
    opening.end();
    CHECK(window.gains.size() == 2);

    window.gains.clear();
    Gained{}.add(box, 1, SystemCate::WheelSys).send(game);
    CHECK(window.gains.size() == 1);
}

TEST_CASE("the tavern deals out even numbers in pairs, and only to the player who paid")
{
    SeenScreens screens;
    TestGame game;
    auto& center = itemCenter();
    const auto recruit = [&] {
        Gained{}.add(box, 4, SystemCate::RecruitSys).add(box, 3, SystemCate::RecruitSys).add(box, -1, SystemCate::RecruitSys).send(game);
    };
    recruit();
    std::vector<std::int64_t> counts;
    for (const Gain& gain : center.getPubRewardList())
        counts.push_back(gain.count);
    // The 4 is dealt out as 2 and 2, the odd 3 stays whole, and the -1 is left out.
    CHECK(counts == std::vector<std::int64_t>{2, 2, 3});
    // Reading the list empties it, so a caller has to keep what it got.
    CHECK(center.getPubRewardList().empty());

    // Filled again and left unread, so that there is something the next player could wrongly get.
    recruit();
    gModuleMgr.getObject<GameTop>().ShutDown();
    game.advance(1s);
    game.login("berta");
    CHECK(center.getPubRewardList().empty());
}

TEST_CASE("VIP experience is told with the levels it brought")
{
    SeenScreens screens;
    TestGame game;
    Gained{}.add(objectCateID::VIP_EXP, 50, 0).send(game);
    REQUIRE(screens.toasts.size() == 1);
    CHECK(screens.toasts[0].type == InfoType::VIP_EXP);
    CHECK(screens.toasts[0].value == 50);

    screens.toasts.clear();
    Gained{}.add(objectCateID::VIP_EXP, -50, 0).send(game);
    CHECK(screens.toasts.empty());
}
