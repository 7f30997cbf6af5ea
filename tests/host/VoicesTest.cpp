/*
 * Tests what computer-played lords say in chats and on alliance boards, and when. Village sets up
 * a lone player in an alliance at midnight UTC; its wait moves the world on in hourly steps, write
 * lets the player be heard, and lines reads back what lords said from lord_line. The tests then
 * check limits: who answers, at what hours, how often a line returns and when lords fall silent.
 * Two tests of newcomers use a plain TestHost instead, because they look at what is there right
 * after the first login. The rest check the table of lines and the texts themselves.
 */
#include "TestCity.h"

#include "app/config/Table.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/Letters.h"
#include "engine/base/Files.h"
#include "host/chat/Voices.h"
#include "host/city/Prison.h"
#include "host/core/Chance.h"
#include "host/core/Orders.h"
#include "host/core/Production.h"
#include "host/hero/Heroes.h"
#include "host/player/People.h"
#include "host/world/World.h"
#include "proto/AllianceMessageBoardPB.pb.h"
#include "proto/ArmyPB.pb.h"
#include "proto/BuildPB.pb.h"

#include <cstdlib>
#include <ctime>
#include <map>
#include <regex>
#include <set>

#include <nlohmann/json.hpp>

using namespace std::chrono_literals;
using voices::Occasion;

namespace {

// A row of lord_line: which line of the table was said, in which talk, by which lord and when.
struct Line {
    int line;
    std::int64_t talk;
    PlayerId lord;
    HostTime time;
};

// Does what counts as a player's coming without a connection: it notes the time of login and tells
// those who listen for it. This way wait can follow, during which nobody should be online.
void come(TestHost& world, PlayerId who)
{
    world.host->perform(who, [](Request& request) {
        request.db().run("UPDATE player SET lastLogin = ? WHERE id = ?", request.now.count(), request.player);
        for (const PlayerCame* listener : PlayerCame::all())
            listener->tell(request);
    });
}

struct Village : TestCity {
    // The time zone is fixed first, as the tests check hours of the day, and tzset makes the
    // change take effect. The player's number divided and multiplied by playersOfServer gives the
    // first number of his server: were that 1000, player 3007 would give 3000. From it follows the
    // alliance he joins. At the end the clock goes to the next midnight, so wait(3h) in a test
    // means three in the morning.
    Village()
    {
        ::setenv("TZ", "UTC", 1);
        ::tzset();
        chance::repeat(7);
        host->lordsSpeak = true;
        host->perform(player.id, [](Request& request) {
            request.db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, ?, 2509)", request.player,
                             request.player / people::playersOfServer * people::playersOfServer + people::firstAlliance + 1);
        });
        wait(24h - hour());
    }
    // The time since midnight: now without its whole days.
    HostTime hour() const { return host->now() - std::chrono::days{dayOf(host->now())}; }

    // Nobody is online meanwhile, or his line would break.
    void wait(HostTime span)
    {
        // Steps of an hour at most let the host work in between, as if it ran on. Two and a half
        // hours become turns of 1h, 1h and 30min.
        for (; span > 0ms; span -= 1h)
            turn(std::min<HostTime>(span, 1h));
    }
    // Hands the line straight to voices::hear, past the chat itself. Without who it is the
    // village's own player; receiver matters for a personal talk.
    void write(int channel = ChatType::COUNTRY_CHAT, PlayerId receiver = 0, PlayerId who = 0)
    {
        host->perform(who ? who : player.id, [&](Request& request) {
            tutorial::ChatDataPB line;
            line.set_chattype(channel);
            line.set_receiver(receiver);
            voices::hear(request, line);
        });
    }
    // Oldest first. With no occasions given, each line counts. The table holds only the line's
    // number, so its occasion is looked up.
    std::vector<Line> lines(std::set<int> occasions = {})
    {
        std::vector<Line> found;
        for (auto row = host->db().query("SELECT line, talk, lord, second FROM lord_line ORDER BY second"); row.step();)
            if (occasions.empty() || occasions.contains(occasionOf(row.get<int>(0))))
                found.push_back({row.get<int>(0), row.get<std::int64_t>(1), row.get<PlayerId>(2), std::chrono::seconds{row.get<std::int64_t>(3)}});
        return found;
    }

    struct Row {
        int Index, Occasion, Lord;
        static Row read(const TableRow& row) { return {row.integer("Index"), row.integer("Occasion"), row.integer("Lord")}; }
    };
    static const Table<Row>& table()
    {
        static const Table<Row> table{"L_PeopleLine", &Row::Index};
        return table;
    }
    // The line must be in the table, since the result of find is used unchecked.
    static int occasionOf(int line) { return table().find(line)->Occasion; }
};

constexpr int hello = static_cast<int>(Occasion::Hello);

}

TEST_CASE("the first line of a player's day in a talk is answered by a lord, also at night, unless players talk with each other")
{
    Village village;
    village.wait(3h);
    const PlayerId lord = village.player.id / people::playersOfServer * people::playersOfServer + people::firstLord + 5;
    const HostTime written = village.host->now();
    village.write(ChatType::PERSONAL_CHAT, lord);
    // An answer takes its time: nothing after 15 seconds, exactly one line after 95, and that no
    // earlier than 19 seconds after the question.
    village.turn(15s);
    CHECK(village.lines().empty());
    village.turn(80s);
    const auto lines = village.lines();
    REQUIRE(lines.size() == 1);
    CHECK(lines[0].lord == lord);
    CHECK(lines[0].time >= written + 19s);
    // The second line of the same day in this talk stays without an answer.
    village.write(ChatType::PERSONAL_CHAT, lord);
    village.wait(1h);
    CHECK(village.lines().size() == 1);

    village.write();
    village.wait(1h);
    // The answer in the personal talk is counted here too, so two means at least one more from the
    // talk of the kingdom.
    CHECK(village.lines({hello}).size() >= 2);
    const auto before = village.lines().size();
    TestPlayer other{village, "bert"};
    REQUIRE(other.login() == 0);
    village.write(ChatType::UNION_CHAT);
    // Copies the player's entries in talker under Bert's number, so the talk looks as if both had
    // just written there. The talk with the lord is left out. From then on no lord may join in.
    village.host->db().run(
        "INSERT INTO talker (talk, player, second) SELECT talk, ?, second FROM talker WHERE talk > 1000000 AND talk <> ?", other.id, lord);
    village.wait(1h);
    CHECK(village.lines().size() == before);
}

TEST_CASE("whoever stays away finds two evenings and a word about him, each at its own time")
{
    Village village;
    village.player.net().close();
    village.wait(3 * 24h);  // or the war for the throne would take an evening's place
    village.turn(2min);
    come(village, village.player.id);
    // The days below are counted from this one. A line said before he came would show up with a
    // negative number.
    const std::int64_t came = dayOf(village.host->now());
    SUBCASE("the host runs on")
    {
        village.wait(10 * 24h);
    }
    SUBCASE("the host rests")
    {
        // One turn over all ten days, as when the host was switched off. The lines must still bear
        // the same days and hours as in the other case, which goes hour by hour.
        village.turn(10 * 24h);
    }
    std::string days;
    for (const Line& line : village.lines({static_cast<int>(Occasion::Evening), static_cast<int>(Occasion::Away)})) {
        days +=
            std::to_string(dayOf(line.time) - came) + (Village::occasionOf(line.line) == static_cast<int>(Occasion::Away) ? " away, " : " evening, ");
        const HostTime hour = line.time - std::chrono::days{dayOf(line.time)};
        CHECK(hour >= 19h);
        CHECK(hour < 21h + 32min);
    }
    // Lords speak on the evening of the day he came and on the next two; on the third the word
    // about his absence takes the evening's place, and then they are silent.
    CHECK(days == "0 evening, 1 evening, 2 evening, 3 away, ");
}

TEST_CASE("in eight weeks of a lonely player who does everything lords neither chatter nor repeat themselves")
{
    Village village;
    std::set<int> heard;
    std::vector<Line> all;
    HostTime seen{};
    for (int day = 0; day < 56; ++day) {
        village.wait(9h);
        come(village, village.player.id);
        village.write();
        village.write(ChatType::UNION_CHAT);
        village.host->perform(village.player.id, [&](Request& request) {
            // Each occasion comes up every fourth day, shifted by its number: occasion 3 on days
            // 1, 5, 9 and so on. Hello is left out because the written lines above bring it about.
            for (int occasion = 1; occasion <= static_cast<int>(Occasion::Throne); ++occasion)
                if (occasion != hello && (occasion + day) % 4 == 0)
                    voices::speak(request, {static_cast<Occasion>(occasion)});
        });
        village.wait(15h);
        // Lines are collected each day, so the counts don't depend on how long the table keeps
        // them. seen holds the time of the last one taken, so none is taken twice.
        for (const Line& line : village.lines())
            if (line.time > seen)
                all.push_back(line);
        seen = all.empty() ? seen : all.back().time;
    }
    std::map<std::pair<std::int64_t, std::int64_t>, int> inTalk, byLord;
    std::map<int, HostTime> last;
    for (const Line& line : all) {
        heard.insert(Village::occasionOf(line.line));
        // A talk hears six lines a day at most, and a lord says two at most over all talks. A new
        // entry of the map starts at 0, so the first line counts as 1.
        CHECK(++inTalk[{dayOf(line.time), line.talk}] <= 6);
        CHECK(++byLord[{dayOf(line.time), line.lord}] <= 2);
        // Apart from greetings, a line may return only after 30 days. The time is replaced after
        // the check, so each line is measured against its last use.
        if (Village::occasionOf(line.line) != hello && last.contains(line.line))
            CHECK(line.time - last[line.line] >= 30 * 24h);
        last[line.line] = line.time;
    }
    CHECK(heard.size() == 13);  // all but the word about who is away, and the board
}

TEST_CASE("with the ninth player lords fall silent")
{
    Village village;
    // Eight guests and the village's own player make nine. The vector keeps them until the end of
    // the test.
    std::vector<std::unique_ptr<TestPlayer>> others;
    for (int i = 0; i < 8; ++i)
        REQUIRE(others.emplace_back(std::make_unique<TestPlayer>(village, "guest" + std::to_string(i)))->login() == 0);
    come(village, village.player.id);
    const auto before = village.lines().size();
    village.write();
    village.wait(24h);
    CHECK(village.lines().size() == before);
}

TEST_CASE("there is a line for each occasion, by lords who exist")
{
    std::set<int> shared;
    for (const auto& row : Village::table().rows()) {
        CHECK(row.Lord >= 0);
        CHECK(row.Lord <= 12);
        // Lord 0 marks a line that belongs to no single lord. Such lines must cover as many
        // occasions as the number of Plundered, so that a lord without words of his own for one of
        // these still has something to say.
        if (row.Lord == 0)
            shared.insert(row.Occasion);
    }
    CHECK(shared.size() == static_cast<std::size_t>(Occasion::Plundered));
}

TEST_CASE("a newcomer finds four notes on a board of lords, and one more after each week")
{
    ::setenv("TZ", "UTC", 1);
    ::tzset();
    TestHost world;
    world.host->lordsSpeak = true;
    TestPlayer player{world, "anna"};
    REQUIRE(player.login() == 0);
    const std::int64_t home = player.id / people::playersOfServer * people::playersOfServer + people::firstAlliance + 1;
    const auto notes = [&](std::int64_t alliance) {
        tutorial::AllianceMessageBoardPB wish;
        wish.set_allianceid(alliance);
        // More than the four expected, so that a surplus would be noticed.
        wish.set_size(10);
        const auto page = player.ask<tutorial::AllianceMessageBoardPB>(CMD_ALLIANCE_MODULE, CTS_LOAD_ALLIANCE_MESSAGE_BOARD, wish);
        return std::vector<tutorial::BoardMessagePB>{page.messagelist().begin(), page.messagelist().end()};
    };
    for (int i = 0; i < people::alliances; ++i) {
        const auto found = notes(home + i);
        REQUIRE(found.size() == 4);
        std::set<std::string> texts;
        // One second less than two days, so that the newest note may be exactly two days old. Each
        // further note must be older than the one before, and the last at most 19 days.
        std::int64_t newer = 2 * 24 * 3600 - 1;
        for (const auto& note : found) {
            texts.insert(note.words().key());
            CHECK(note.playername() != "");
            CHECK(note.interval() > newer);
            newer = note.interval();
        }
        CHECK(newer <= 19 * 24 * 3600);
        // The four notes of a board must have four different texts.
        CHECK(texts.size() == found.size());
    }

    world.host->perform(player.id, [=](Request& request) {
        request.db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, ?, 2509)", request.player, home);
    });
    // He comes once every 24 hours, the first time at once. Two weeks add two notes to the four of
    // his own alliance's board, which makes six.
    for (int hours = 0; hours < 14 * 24; ++hours) {
        if (hours % 24 == 0)
            come(world, player.id);
        world.turn(1h);
    }
    auto row = world.host->db().query("SELECT count(*) FROM alliance_post WHERE aid = ?", home);
    REQUIRE(row.step());
    CHECK(row.get<int>(0) == 6);
}

TEST_CASE("a newcomer finds the kingdom's talk of four evenings, and the next one nothing more")
{
    ::setenv("TZ", "UTC", 1);
    ::tzset();
    TestHost world;
    world.host->lordsSpeak = true;
    TestPlayer player{world, "anna"}, next{world, "bert"};
    REQUIRE(player.login() == 0);
    const std::int64_t today = dayOf(world.host->now());
    // Checks each line of the kingdom's talk for a name, words and a rising time, and returns how
    // many days ago they were said. The room is the number of the server.
    const auto days = [&] {
        std::set<std::int64_t> found;
        std::int64_t last = 0;
        int lines = 0;
        for (auto row = world.host->db().query("SELECT line FROM chat_line WHERE room = ? ORDER BY id", player.id / people::playersOfServer);
             row.step(); ++lines) {
            tutorial::ChatDataPB line;
            line.ParseFromString(row.get<std::string>(0));
            CHECK(line.name() != "");
            CHECK(line.has_words());
            CHECK(line.moment() > last);
            last = line.moment();
            found.insert(today - dayOf(HostTime{last}));
        }
        CHECK(lines <= 6);
        return found;
    };
    CHECK(days() == std::set<std::int64_t>{1, 2, 3, 4});
    REQUIRE(next.login() == 0);
    // The second player's login must add nothing: neither another day nor more than the six lines
    // allowed.
    CHECK(days() == std::set<std::int64_t>{1, 2, 3, 4});
}

TEST_CASE("no lord says more than a bubble holds, whatever people are called")
{
    constexpr std::size_t longest = 160;
    for (const char* language : {"en_us", "arab", "zh_cn", "cht"}) {
        const auto texts = nlohmann::json::parse(engine::readFile(engine::projectFile("data/text") / language / "voices.json"));
        for (const auto& text : texts) {
            static const std::regex place{"\\{\\w+\\}"};
            // Each name in braces is filled with 24 wide letters, as a long name would. "{a}
            // greets {b}" becomes 24 + 8 + 24 = 56 long.
            const std::string said = std::regex_replace(text.get<std::string>(), place, std::string(24, 'W'));
            INFO(said);
            CHECK(lettersOf(said).value().size() <= longest);
        }
    }
}

TEST_CASE("lords speak of what happens: a castle, a victory, an attack, a hero's way home, a war")
{
    Village village;
    village.wait(10h);
    TestPlayer bert{village, "bert"};
    REQUIRE(bert.login() == 0);
    const PlayerId anna = village.player.id;
    // Brings the buildings that stand to a level and leaves those at 0 alone. Resources, gold and
    // troops are given in plenty, so that no order below fails for want of them.
    const auto castle = [&](int level, PlayerId who) {
        village.host->perform(who, [&](Request& request) {
            request.db().run("UPDATE building SET lv = ? WHERE player = ? AND lv > 0", level, request.player);
            for (const int resource : production::resources())
                production::add(request, resource, 1e7);
            Goods{request}.change(objectCateID::GOLD, 100'000);
            Goods{request}.change(82000, 30'000);
            request.db().run("DELETE FROM buff WHERE player = ?", request.player);  // the peace of newcomers
        });
    };
    // Gives lords half an hour to speak. It finds any line of the occasion since the village
    // began, so each occasion is asked about right after its own event.
    const auto hasHeard = [&](Occasion occasion) {
        village.wait(30min);
        return !village.lines({static_cast<int>(occasion)}).empty();
    };
    // Sends 10,000 of the 30,000 troops to battle, so others stay at home. Returns 0 if the order
    // was taken.
    const auto march = [&](PlayerId from, const Tile& target) {
        return village.ask(from, [&](Request& request) {
            tutorial::ArmyPB wish;
            *wish.mutable_targetpos() = target.point();
            wish.set_cate(BattleQueue_Cate::BattleQueue_Battle);
            wish.add_trooplist()->set_troopid(82000);
            wish.mutable_trooplist(0)->set_count(10'000);
            return orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish);
        });
    };
    const auto cityOf = [&](PlayerId who) { return village.ask(who, [](Request& request) { return world::cityOf(request); }); };
    castle(9, anna);
    castle(20, bert.id);

    // Anna's castle stands at 9, and building at once takes it to 10 without a wait.
    tutorial::BuildingDataPB wish;
    setObjectId(wish.mutable_buildingid(), {Build_Cate::Build_Castle, 1});
    wish.set_productionmode(ProductionMode::PM_Instant);
    REQUIRE(village.ask([&](Request& request) { return orders::give(request, CMD_CITY_MODULE, CTS_UPGRADE_BUILDING, wish); }) == 0);
    CHECK(hasHeard(Occasion::Castle));

    REQUIRE(march(anna, cityOf(anna / people::playersOfServer * people::playersOfServer + people::firstLord + 24)) == 0);
    CHECK(hasHeard(Occasion::Fame));
    village.wait(8h);  // the beaten lord wants back what was taken
    CHECK(hasHeard(Occasion::Attacked));

    // Bert takes the last of Anna's heroes prisoner directly, without a battle. After 26 hours the
    // hero is free again, and that is what lords speak of.
    const ObjectId hero = village.ask([](Request& request) { return heroes::all(request).back().id; });
    village.ask(bert.id, [&](Request& request) { return prison::capture(request, anna, hero); });
    village.wait(26h);
    CHECK(hasHeard(Occasion::Home));

    // Seven days reach the next war for the throne, whatever day of the week the test began on.
    village.wait(7 * 24h);
    CHECK(hasHeard(Occasion::Throne));
}
