/*
 * Drives the host's chat from both ends: one test player sends lines as network packets, and the
 * cases check what a second player hears, what the history gives back and which rows stay in the
 * database. A case usually builds a Square, sends with say() and reads with heardBy() for live
 * packets or remembered() for the history. Where bulk or the host's own news is the subject,
 * chat::say, chat::announce or chat::praise is called inside host->perform, which skips the
 * packet. Steps of time are given to turn() and pass(), so limits of minutes or days take no real
 * waiting.
 */
#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/objectCateID.h"
#include "host/chat/Chat.h"
#include "proto/PlayInfoPB.pb.h"

#include <set>

using namespace std::chrono_literals;

namespace {

using tutorial::ChatDataPB;

// One chat packet as the client got it. Refusals come back under the same action as lines that
// were said, so the success byte is kept beside the line to tell them apart.
struct Heard {
    bool isSaid = false;
    ChatDataPB line;
};

struct Square : TestCity {
    // Members are built before the constructor's body runs, so other already exists here and can
    // log in.
    Square() { REQUIRE(other.login() == 0); }

    void say(ChatDataPB line)
    {
        CommandMessage message{CMD_GAME_CHAT, CTS_USER_CHAT_PB};
        // The channel travels twice, as a byte ahead of the message and inside it. Both are taken
        // from the same field, so the two can't disagree.
        message.WriteByte(static_cast<std::uint8_t>(line.chattype()));
        message.WritePb(line);
        player.net().sendCmdP(message);
    }
    // The defaults make a plain country line to nobody; kind goes out as messageid. Nothing waits
    // for an answer here, so a refusal shows up only when the sender's own packets are read with
    // heardBy().
    void say(const std::string& text, int channel = ChatType::COUNTRY_CHAT, PlayerId receiver = 0, int kind = 0)
    {
        ChatDataPB line;
        line.set_chattype(channel);
        line.set_content(text);
        line.set_receiver(receiver);
        line.set_messageid(kind);
        say(line);
    }
    // Gives the host two turns to work through what was sent, then collects the chat packets. The
    // list is cleared just before listen(), so a call reports only what listen() brings in and
    // older lines aren't counted twice.
    std::vector<Heard> heardBy(TestPlayer& who)
    {
        turn();
        turn();
        who.heard.clear();
        who.listen();
        std::vector<Heard> lines;
        // Taken by copy, because the reads below move through the packet and would leave the one
        // in who.heard half read.
        for (CommandMessage message : who.heard)
            if (message.Action() == answerOf(CTS_USER_CHAT_PB)) {
                Heard& heard = lines.emplace_back();
                heard.isSaid = message.ReadByte() == ActionBack::ACTION_BACK_SUCCESS;
                // Read only to get past it; the message begins behind this second byte.
                message.ReadByte();
                message.ReadPb(heard.line);
            }
        return lines;
    }
    // Asks for the history and waits for the answer. The default question brings the lines of the
    // shared channels, CTS_PERSONCHAT_CACHE those of private talk. The byte and the int ahead of
    // the list are skipped.
    std::vector<ChatDataPB> remembered(TestPlayer& who, int question = CTS_CHAT_CACHE_PB)
    {
        who.net().sendCmdP(CommandMessage{CMD_CHAT_MODULE, question});
        CommandMessage message = who.waitFor(answerOf(question));
        message.ReadByte();
        message.ReadInt();
        tutorial::ChatDataListPB list;
        message.ReadPb(list);
        return {list.chatdatalist().begin(), list.chatdatalist().end()};
    }

    // Takes *this as its city, which works because the TestCity base is complete before any member
    // is built.
    TestPlayer other{*this, "bert"};
};

}

// Five lines are sent without a turn between them, so the clock alone can't separate them. The
// moments go into sets, which drop duplicates: two equal ones among the three country lines would
// leave a size of 2.
TEST_CASE("lines of one moment are told apart, now and in memory, and keep to the clock")
{
    Square square;
    for (const char* text : {"one", "two", "three"})
        square.say(text);
    for (const char* text : {"four", "five"})
        square.say(text, ChatType::PERSONAL_CHAT, square.other.id);
    const auto heard = square.heardBy(square.other);
    REQUIRE(heard.size() == 5);
    std::set<std::int64_t> world, own;
    // Country and private lines are gathered apart, since a moment has to be unique only within
    // its own kind here.
    for (const Heard& entry : heard)
        (entry.line.chattype() == ChatType::PERSONAL_CHAT ? own : world).insert(entry.line.moment());
    CHECK(world.size() == 3);
    CHECK(own.size() == 2);
    // A set is ordered, so rbegin and begin are the latest and the earliest moment. Making moments
    // unique mustn't carry them far from each other.
    CHECK(*world.rbegin() - *world.begin() < 1000);
    CHECK(square.remembered(square.other).size() == 3);
    const auto talk = square.remembered(square.other, CTS_PERSONCHAT_CACHE);
    REQUIRE(talk.size() == 2);
    CHECK(talk[0].content() == "four");
    CHECK(talk[1].content() == "five");
}

// Two members share an alliance: one writes 100 lines, the other causes join notices by the
// hundred. The notices have to be held back or dropped without costing the first writer a single
// row.
TEST_CASE("a stranger who comes and goes all day wipes out nobody's talk")
{
    Square square;
    // Written straight into the table, so that no alliance has to be founded first. Without a
    // membership the union channel is refused.
    for (const PlayerId player : {square.player.id, square.other.id})
        square.host->db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, 1, 2509)", player);
    const auto linesOf = [&](const TestPlayer& who) {
        auto row = square.host->db().query("SELECT count(*) FROM chat_line WHERE writer = ? AND aid = 1", who.id);
        row.step();
        return row.get<int>(0);
    };
    const auto come = [&] {
        square.host->perform(square.player.id, [](Request& request) { chat::announce(request, ChatType::UNION_CHAT, ChatCate::Chat_Join); });
    };
    for (int i = 0; i < 100; ++i)
        square.host->perform(square.other.id, [](Request& request) {
            ChatDataPB line;
            line.set_chattype(ChatType::UNION_CHAT);
            line.set_content("Well met.");
            chat::say(request, line);
        });
    // The last check of this case means something only if all 100 lines were stored to begin with.
    REQUIRE(linesOf(square.other) == 100);
    for (int i = 0; i < 100; ++i)
        come();
    CHECK(linesOf(square.player) < 30);  // in a moment
    // 1100 visits three seconds apart make 3300 seconds, or 55 minutes. Spread out like this,
    // notices do get stored, but the total for their writer must stay between 901 and 999.
    for (int i = 0; i < 1100; ++i) {
        square.turn(3s);
        come();
    }
    CHECK(linesOf(square.player) > 900);
    CHECK(linesOf(square.player) < 1000);
    CHECK(linesOf(square.other) == 100);
}

// The sender fills the fields about himself with false values, and the listener must get what the
// host knows instead. The text is cut at its line break, so only "Kneel!" arrives.
TEST_CASE("what a client says about itself counts for nothing")
{
    Square square;
    ChatDataPB line;
    line.set_chattype(ChatType::COUNTRY_CHAT);
    line.set_content("Kneel!\nSecond line");
    line.set_name("The king");
    // The borrowed id belongs to a player who exists and is online, so a mere check for existence
    // wouldn't notice the lie.
    line.set_playerid(square.other.id);
    line.set_viplevel(12);
    line.set_vipactivation(1);
    line.set_throneid(900);
    line.set_allianceid(7);
    line.set_alliancename("Crown");
    line.set_sendtime("2000-01-01 00:00:00");
    square.say(line);
    const auto heard = square.heardBy(square.other);
    REQUIRE(heard.size() == 1);
    const ChatDataPB& told = heard[0].line;
    CHECK(told.playerid() == square.player.id);
    CHECK(told.name() == "Player." + std::to_string(square.player.id));
    CHECK(told.throneid() == 0);
    CHECK(told.viplevel() != 12);
    CHECK(told.allianceid() == 0);
    CHECK(told.alliancename().empty());
    // Dates written as year, month, day sort as text just as they do in time, so a plain string
    // comparison shows that the false date from 2000 is gone.
    CHECK(told.sendtime() > "2000-01-02");
    CHECK(told.content() == "Kneel!");
}

TEST_CASE("players say only what players may say")
{
    Square square;
    struct Row {
        std::string text;
        int channel;
        int kind;
    };
    // "\xC3" opens a two-byte UTF-8 character whose second byte is missing. The last three rows
    // use the open country channel and short texts, so it is their kind that sets them apart from
    // a plain line.
    const Row refused[] = {
        {"", ChatType::COUNTRY_CHAT, 0},
        {"  ", ChatType::COUNTRY_CHAT, 0},
        {std::string(161, 'a'), ChatType::COUNTRY_CHAT, 0},
        {"\xC3", ChatType::COUNTRY_CHAT, 0},
        {"hello", ChatType::UNION_CHAT, 0},           // has no alliance
        {"hello", ChatType::PERSONAL_CHAT, 0},        // to nobody
        {"hello", ChatType::SYSTEM_MESSAGE_CHAT, 0},
        {"hello", ChatType::MARQUEE_CHAT, ChatCate::Chat_Player_Send},
        {"1,2", ChatType::COUNTRY_CHAT, ChatCate::Chat_Throne_Winner},
        {"1", ChatType::COUNTRY_CHAT, ChatCate::Chat_Fireworks},
        {"Home,1,1,1", ChatType::COUNTRY_CHAT, ChatCate::Chat_Share_City},
    };
    for (const Row& row : refused) {
        CAPTURE(row.text);
        CAPTURE(row.kind);
        square.say(row.text, row.channel, 0, row.kind);
        const auto heard = square.heardBy(square.player);
        // A refusal isn't silent: the sender gets exactly one packet back, without the success
        // code.
        REQUIRE(heard.size() == 1);
        CHECK_FALSE(heard[0].isSaid);
    }
    // The other player's packets are read only now, after all rows, so one refused line that
    // slipped through would show here.
    CHECK(square.heardBy(square.other).empty());
}

TEST_CASE("whoever was away is told all that he has missed, also in a lively kingdom")
{
    Square square;
    square.say("seen", ChatType::PERSONAL_CHAT, square.other.id);
    // Puts a second between the line that was heard and the departure, so that the two can be told
    // apart by time.
    square.pass(1s);
    square.other.net().close();
    square.pass(1min);
    square.host->perform(square.player.id, [&](Request& request) {
        ChatDataPB line;
        line.set_content("missed");
        line.set_receiver(square.other.id);
        // 300 lines on each channel, said through chat::say directly. Sent as packets they would
        // run into the flood limit, which lets 24 of 30 through.
        for (const int channel : {ChatType::PERSONAL_CHAT, ChatType::COUNTRY_CHAT})
            for (int i = 0; i < 300; ++i) {
                line.set_chattype(channel);
                chat::say(request, line);
            }
    });
    // 40 days are 3,456,000 seconds. Lines and departures are moved back by the same amount, so
    // their order stays while everything grows old.
    const std::int64_t longAgo = std::chrono::seconds{std::chrono::days{40}}.count();
    square.host->db().run("UPDATE chat_line SET second = second - ?", longAgo);
    square.host->db().run("UPDATE chat_left SET second = second - ?", longAgo);
    REQUIRE(square.other.login() == 0);
    // 300 and not 301: the line that was heard before leaving isn't told again.
    CHECK(square.remembered(square.other, CTS_PERSONCHAT_CACHE).size() == 300);
    CHECK(square.remembered(square.other).size() == 300);
}

// 120 rounds of ten lines make 1200 within six minutes, all to a player who is offline. The bound
// of 1010 leaves room for one round of ten above a thousand.
TEST_CASE("talk to somebody who never comes back has an end")
{
    Square square;
    square.other.net().close();
    for (int i = 0; i < 120; ++i) {
        square.pass(3s);
        square.host->perform(square.player.id, [&](Request& request) {
            ChatDataPB line;
            line.set_chattype(ChatType::PERSONAL_CHAT);
            line.set_content("hello?");
            line.set_receiver(square.other.id);
            for (int n = 0; n < 10; ++n)
                chat::say(request, line);
        });
    }
    // Private lines are found under a room number equal to the receiver's id.
    auto kept = square.host->db().query("SELECT count(*) FROM chat_line WHERE room = ?", square.other.id);
    REQUIRE(kept.step());
    CHECK(kept.get<int>(0) <= 1010);
}

TEST_CASE("who floods the square is silent for two minutes")
{
    Square square;
    for (int i = 0; i < 30; ++i)
        square.say("line " + std::to_string(i));
    CHECK(square.heardBy(square.other).size() == 24);
    square.pass(100s);
    // This refused line must not start the silence anew. It is said after 100 seconds and the next
    // one after 130: two minutes counted from the flood are over by then, two minutes counted from
    // here wouldn't be.
    square.say("still");
    CHECK(square.heardBy(square.other).empty());
    square.pass(30s);
    square.say("again");
    CHECK(square.heardBy(square.other).size() == 1);
}

TEST_CASE("a king is greeted when he comes, not whenever his game says so")
{
    Square square;
    square.host->db().run("INSERT INTO throne_title (kingdom, title, player) VALUES (1, ?, ?)", int{ThroneBuff::Kingdom}, square.player.id);
    // Logs in the given number of times, asks for the player's properties five times per visit,
    // and counts the greetings that the other player got since the last count.
    const auto greetings = [&](int visits) {
        for (int i = 0; i < visits; ++i) {
            REQUIRE(square.player.login() == 0);
            for (int question = 0; question < 5; ++question)
                square.player.ask<tutorial::PlayInfoPB>(CMD_GAME_INIT, CTS_PLAYER_PROPERTY, tutorial::PlayInfoPB{});
        }
        return std::ranges::count_if(square.heardBy(square.other), [](const Heard& heard) {
            return heard.line.messageid() == ChatCate::Chat_Throne_King_Login;
        });
    };
    // Five visits with 25 questions between them bring one greeting. After eleven minutes a visit
    // brings a new one.
    CHECK(greetings(5) == 1);
    square.pass(11min);
    CHECK(greetings(1) == 1);
}

TEST_CASE("a private line reaches two people and waits for who is away")
{
    Square square;
    TestPlayer third{square, "carl"};
    REQUIRE(third.login() == 0);
    square.say("between us", ChatType::PERSONAL_CHAT, square.other.id);
    CHECK(square.heardBy(square.other).size() == 1);
    CHECK(square.heardBy(third).empty());
    CHECK(square.remembered(third).empty());
    const auto talk = square.remembered(square.player, CTS_PERSONCHAT_CACHE);
    REQUIRE(talk.size() == 1);
    // The sender gave only the receiver's id, so the name was filled in by the host. This is also
    // the writer's own history: he finds his line there as the receiver does.
    CHECK(talk[0].receivername() == "Player." + std::to_string(square.other.id));
}

TEST_CASE("the herald takes one horn for one cry")
{
    Square square;
    const auto cry = [&](const std::string& text, int good) {
        ChatDataPB wish;
        wish.set_content(text);
        // actionback has two uses: in the request it names the good to pay with, in the answer it
        // carries the error code. With 0 a horn is taken, with 120021 gold.
        wish.set_actionback(good);
        return square.player.ask<ChatDataPB>(CMD_EVENT_MODULE, CTS_REQUEST_SENDMARQUEE, wish).actionback();
    };
    // Giving the negative of what is owned brings the number of horns to exactly zero.
    square.give(GoodsID::MarqueeHorn, -square.owned(GoodsID::MarqueeHorn));
    CHECK(cry("Hear me", 0) == ErrDefine::Err_Not_Enough);
    square.give(GoodsID::MarqueeHorn, 2);
    CHECK(cry("", 0) == ErrDefine::Err_Text_Length);
    CHECK(cry("Hear me", 0) == ErrDefine::Err_None);
    // Two horns were given and two cries tried; the refused empty one cost nothing, so one is
    // left.
    CHECK(square.owned(GoodsID::MarqueeHorn) == 1);
    square.give(objectCateID::GOLD, 1000);
    const double gold = square.owned(objectCateID::GOLD);
    CHECK(cry("Hear me again", 120021) == ErrDefine::Err_None);
    CHECK(square.owned(objectCateID::GOLD) < gold);
    CHECK(square.owned(GoodsID::MarqueeHorn) == 1);
    // Only the two granted cries reach the square. Unlike the marquee news in the next case, they
    // are also kept in the history.
    CHECK(square.heardBy(square.other).size() == 2);
    CHECK(square.remembered(square.other).size() == 2);
}

// Both pieces of news are heard live, but only one of the two comes back from the history.
TEST_CASE("news of the marquee aren't told anew to who comes later")
{
    Square square;
    square.host->perform(square.player.id, [](Request& request) {
        chat::announce(request, ChatType::MARQUEE_CHAT, ChatCate::Chat_Hero_Recruit, {"10004"});
        chat::announce(request, ChatType::SYSTEM_MESSAGE_CHAT, ChatCate::OpenGem, {"42001"});
    });
    const auto heard = square.heardBy(square.other);
    REQUIRE(heard.size() == 2);
    // announce() puts the player's id in front of the arguments it was given, separated by a
    // comma.
    CHECK(heard[0].line.content() == std::to_string(square.player.id) + ",10004");
    CHECK(square.remembered(square.other).size() == 1);
}

TEST_CASE("a world that makes up for a week of rest keeps the news of that week's marquee to itself")
{
    Square square;
    const auto told = [&](HostTime ago) {
        return square.ask([&](Request& request) {
            // A turn set in the past is built by hand on the same host and database. Its messages
            // are counted directly, so nothing has to be delivered.
            Turn turn{request.host(), request.db(), request.now - ago};
            Request then{turn, request.player};
            chat::announce(then, ChatType::MARQUEE_CHAT, ChatCate::Chat_Hero_Recruit, {"10004"});
            return turn.messages.size();
        });
    };
    // The announcement at the present time is the control: it shows that zero messages a week back
    // come from the age and not from the call.
    CHECK(told(0s) > 0);
    CHECK(told(7 * 24h) == 0);
}

// Of three gems only 76501 is worth telling; with the troop's rise that makes two lines. The gem
// was praised without a count, yet the text ends in 1.
TEST_CASE("people hear of rare things only")
{
    Square square;
    square.host->perform(square.player.id, [](Request& request) {
        for (const int gem : {75001, 76001, 76501})
            chat::praise(request, ChatCate::MergeGemstone, gem);
        chat::praise(request, ChatCate::Chat_TroopUp, 40001, 1);
    });
    const auto heard = square.heardBy(square.other);
    REQUIRE(heard.size() == 2);
    CHECK(heard[0].line.content() == std::to_string(square.player.id) + ",76501,1");
}
