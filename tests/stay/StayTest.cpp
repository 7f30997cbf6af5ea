/*
 * Checks that a game left running shows the same texts as one that has just logged in to the same
 * world. The player is first given a full life, so that midnight and the doings of others have
 * much to change. At three points a Moment makes two copies of the game, and each copy opens the
 * listed screens and widgets and gathers what can be read there. The game itself goes on, and the
 * differences are reported at the end, the latest moment first.
 */
#include "app/config/alliance/AllianceLT.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/task/TaskMgr.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/util/Windows.h"
#include "app/views/main/MainLayer.h"
#include "engine/base/VirtualDay.h"
#include "engine/widget/Label.h"
#include "host/march/Marches.h"
#include "host/task/Deeds.h"
#include "tests/game/Copy.h"
#include "tests/game/TestScreen.h"
#include "tests/screens/FullLife.h"

#include <algorithm>
#include <regex>
#include <set>

using namespace std::chrono_literals;

namespace {

// Each text with the way to it, but for what runs on while one looks or is drawn by lot each time.
void read(const engine::Node& node, std::string path, Lines& lines)
{
    // A clock such as 1:07:30 has moved on by the next reading, and so has "5 min ago". Only the
    // label itself is passed over for that; its children are still read.
    static const std::regex runs{"[0-9]:[0-9][0-9]| ago$"};
    static const std::set<std::string> drawn{
        "city_talk", "lab_vitality", "alliance_recommendation", "hero_battle_lost", "UI_Sleep", "loadingbar_time_queue"};
    // The walk ends at such a node, so nothing beneath it is read either. A node without a name
    // adds nothing to the path, and its children count as those of the nearest named one above.
    if (!node.isVisible() || drawn.contains(node.name()))
        return;
    if (!node.name().empty())
        path += "/" + node.name();
    const auto* const label = dynamic_cast<const engine::Label*>(&node);
    if (label && !label->text().empty() && !std::regex_search(label->text(), runs)) {
        std::string text = label->text();
        std::ranges::replace(text, '\n', ' ');
        lines.insert(path + " \"" + text + '"');
    }
    for (const auto& child : node.children())
        read(*child, path, lines);
}

// All that a player could read in the game at this moment.
Lines readEverything(TestScreen& game)
{
    Lines lines;
    read(*gMainLayer, "", lines);
    for (const std::string& name : screenList().names()) {
        // A screen goes onto the navigation, while a mere widget is put into the current window
        // and held here, so that it can be removed again. The way back to the main screen then
        // clears the rest before the next name.
        engine::NodeRef<> window;
        if (screenList().isScreen(name))
            functionCommon::openListed(name);
        else
            window = functionCommon::addWidgetToCurWindow(screenList().make(name));
        game.wait(400ms);
        // A name may open nothing, and then there is nothing to read.
        if (const engine::Node* const shown = window ? window.get() : gNavigationController->topViewController())
            read(*shown, name, lines);
        if (window)
            window->remove();
        functionCommon::popToMain();
        game.wait(100ms);
    }
    return lines;
}

// What is read there half a minute later.
Lines readLater(TestScreen& game, bool comesAnew)
{
    // Fixed before the login, so both copies read at the same time however long it takes: after a
    // login of 5 seconds, 85 of the 90 are left to wait.
    const auto moment = engine::scheduler().now() + 90s;
    if (comesAnew)
        game.comeAnew();
    Lines errors;
    // Errors become lines like the texts, so one that is met by a single copy is reported as a
    // difference. Those during the login are not counted.
    engine::setErrorHandler([&](const std::string& error) { errors.insert(error); });
    game.wait(moment - engine::scheduler().now());
    Lines lines = readEverything(game);
    lines.merge(errors);
    return lines;
}

// Two copies look at the same world at the same moment, and one of them has logged in again. The game itself goes on.
class Moment {
public:
    // The copies are made here, so the place where a Moment is declared decides which state it
    // compares, not the call of compare.
    Moment(TestScreen& game, std::string when)
        : when_(std::move(when)), stays_([&] { return readLater(game, false); }), comesAnew_([&] { return readLater(game, true); })
    {}

    void compare()
    {
        const Lines ofStayer = stays_.hear();
        const Lines ofNewcomer = comesAnew_.hear();
        // Two empty readings would agree perfectly; this makes sure that the screens were really
        // read.
        CHECK(ofStayer.size() > 1000);
        // Each call finds only what the second reader lacks, so both directions are needed.
        complain(ofStayer, ofNewcomer, "stays");
        complain(ofNewcomer, ofStayer, "comes anew");
    }

private:
    void complain(const Lines& some, const Lines& others, std::string_view who) const
    {
        for (const std::string& line : some)
            if (!others.contains(line))
                FAIL_CHECK(when_ << " only who " << who << " reads " << line);
    }

    std::string when_;
    Copy stays_, comesAnew_;
};

// So much that midnight changes something everywhere.
void useUpTheDay(TestScreen& game)
{
    auto& heroes = heroMgr();
    auto& tasks = taskMgr();
    for (const int resource : {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER})
        game.give(resource, 10'000'000);  // full stores stand still
    game.give(objectCateID::GOLD, 100'000);
    game.give(objectCateID::Vitality, -99);
    // So much experience raises the VIP level, and the window that tells of it has to be closed
    // before the rest can go on.
    game.give(objectCateID::VIP_EXP, 50'000);
    game.wait(2s);
    game.tap("vip_up/btn_close");
    // Done twice, so the day's counts are well above zero when midnight comes.
    for (int i = 0; i < 2; ++i) {
        trialsMgr().ReqBuyPVEVitality();
        troopTrialsMgr().getVitality();
        heroes.sendBuyPveSkillPoint();
    }
    heroes.ReqRecruitOnce(1, true);
    // The entry at place 3 of a condition is its amount, and a hundred times that is counted: 300
    // where 3 are asked. The others say what kind of deed it is.
    game.onHost([](Request& request) {
        for (const AllianceActivenessTaskRow& task : AllianceLT::ActivenessTasks())
            deeds::count(request, TaskClass(task.ReachedCond.at(0)), 100 * task.ReachedCond.at(3), task.ReachedCond.at(1), task.ReachedCond.at(2));
    });
    game.wait(5min);
    for (const auto& quest : tasks.quests(objectCateID::ONLINE_TASK).questlist())
        tasks.GetTaskReward(toObjectId(quest.questid()));
    game.wait(1s);
}

// Some of the player's men have left, and stand with the leader of his alliance.
void standWithFriend(TestScreen& game)
{
    // Filled by the first call on the host and sent off by the second. If the troops can't be
    // raised, the REQUIRE ends the test before anything marches.
    Army army;
    game.onHost([&](Request& request) {
        tutorial::ArmyPB wish;
        constexpr int spearman = 80000;
        wish.add_trooplist()->set_troopid(spearman);
        wish.mutable_trooplist(0)->set_count(100);
        REQUIRE(marches::raise(request, wish.trooplist(), army) == 0);
    });
    game.onHost([&](Request& request) {
        const PlayerId leader = alliances::leaderOf(request.db(), alliances::of(request.db(), request.player));
        marches::stay(request, army, world::cityOf(request.about(leader)), Stand::City, leader);
    });
}

// The player has seen his friends and his prisoner. Then they go on with their lives.
void letOthersLive(TestScreen& game)
{
    // The game has to hold the records of these people before they change. Otherwise the copy that
    // stays would fetch them fresh and could show nothing out of date.
    for (const char* const screen : {"AllianceMemberController", "PrisonViewController"})
        game.open(screen);
    functionCommon::popToMain();
    game.onHost([](Request& request) {
        Request leader = request.as(alliances::leaderOf(request.db(), alliances::of(request.db(), request.player)));
        request.db().run("UPDATE player SET name = 'Hedda the Bold' WHERE id = ?", leader.player);
        constexpr int spearman = 80000;
        Goods{leader}.change(spearman, 5000);
        Request enemy = request.as(request.player + 1);
        // Each hero is a copy, so the new name reaches the host's records only through the update.
        for (Hero hero : heroes::all(enemy)) {
            heroes::rename(hero, "Clown");
            heroes::update(enemy, hero);
        }
    });
}

}

TEST_CASE("whoever stays over midnight sees what he would see if he came anew")
{
    // Ten minutes before midnight. The preparations take more than five of them, so the ten waited
    // further down are sure to cross it.
    const engine::VirtualDay eveningOfSunday{-10min};
    TestScreen game;
    // The alliance comes first, because the later steps send troops to its leader and change his
    // life.
    joinAlliance(game);
    fillCells(game);
    useUpTheDay(game);
    standWithFriend(game);
    // Made before the others go on with their lives, so these copies already hold the old records
    // when the changes come.
    Moment evening{game, "in the evening"};
    letOthersLive(game);
    game.wait(10min);
    game.tap("bonus/btn_get");  // greets him on a new day
    game.wait(1s);
    functionCommon::popToMain();
    Moment night{game, "after midnight"};
    game.onHost([](Request& request) { alliances::leave(request, request.player); });
    game.wait(1s);
    Moment{game, "without friends"}.compare();
    night.compare();
    evening.compare();
}
