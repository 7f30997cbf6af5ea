/*
 * Plays a client's chat memory against a host in the same process. Lines come in two ways, said by
 * other lords on the host or sent by the player, and land in talks keyed by the other side. Most
 * cases then leave the game and enter again, comparing what the memory and the host's cached
 * answer together give back. Messages need time to travel, so a step is followed by an advance
 * before its result is checked.
 */
#include "tests/game/TestGame.h"

#include "app/constant/WholeDefineChat.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/chat/VoiceFiles.h"
#include "app/models/httpnet/ServerMgr.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/player/People.h"

#include <doctest/doctest.h>

#include <chrono>
#include <filesystem>
#include <fstream>

using namespace std::chrono_literals;

namespace {

constexpr PlayerId lord = 1'910'001, otherLord = 1'910'002;

// Makes both lords known on the host before either speaks, then fetches the chat cache once, so
// that a test starts with the first answer already in.
struct Talker : TestGame {
    Talker()
    {
        onHost([](Request& request) {
            people::meet(request, lord);
            people::meet(request, otherLord);
        });
        chat().GetChatCache();
        advance(1s);
    }
    static ChatMgr& chat() { return chatMgr(); }

    // Lets the host say a line as if the speaker had sent it: the request is turned to the
    // speaker, while the receiver remains the player of the original request. The 200 ms let the
    // push reach the client.
    void hear(const std::string& text, int channel = ChatType::PERSONAL_CHAT, PlayerId speaker = lord)
    {
        onHost([&](Request& request) {
            Request his = request.about(speaker);
            tutorial::ChatDataPB line;
            line.set_chattype(channel);
            line.set_content(text);
            line.set_receiver(request.player);
            chat::say(his, line);
        });
        advance(200ms);
    }
    // Leaves the game and logs in again, then asks for the cache, as the constructor does. Tests
    // hold a ChatMgr reference across this call, so the manager object has to outlive ShutDown.
    void enterAnew()
    {
        gModuleMgr.getObject<GameTop>().ShutDown();
        advance(1s);
        login();
        chat().GetChatCache();
        advance(2s);
    }
};

// Keeps the order of the talk, so one comparison with a list catches lost, doubled and misplaced
// lines alike.
std::vector<std::string> textsOf(const ChatMgr::Talk& talk)
{
    std::vector<std::string> texts;
    for (const ChatRecordPtr& record : talk)
        texts.push_back(record->line.content());
    return texts;
}

}

TEST_CASE("a talk survives a new entry, and a deleted one stays away")
{
    Talker game;
    game.hear("one");
    game.hear("two");
    game.hear("three", ChatType::PERSONAL_CHAT, otherLord);
    game.chat().SendChatMsg(ChatType::PERSONAL_CHAT, "four", lord);
    game.advance(2s);
    // "three" belongs to the other lord's talk, and the player's own "four" is filed under the
    // lord it was sent to.
    const std::vector<std::string> talk{"one", "two", "four"};
    CHECK(textsOf(game.chat().GetChat(lord)) == talk);
    game.enterAnew();
    CHECK(textsOf(game.chat().GetChat(lord)) == talk);

    // Only this lord's talk goes. The other one keeps its single line, and a later "five" opens
    // the deleted talk anew without bringing back what stood there.
    game.chat().deleteChatListFromUserDefault(lord);
    game.enterAnew();
    CHECK(game.chat().GetChat(lord).empty());
    CHECK(game.chat().GetChat(otherLord).size() == 1);
    game.hear("five");
    CHECK(textsOf(game.chat().GetChat(lord)) == std::vector<std::string>{"five"});
}

TEST_CASE("who has the same number in two worlds has a memory for each")
{
    Talker game;
    auto& chat = game.chat();
    const auto enter = [&](int world) {
        // The player ids stay the same and only the world's number changes. A memory kept by
        // player id alone would show the pin from world 1 in world 2 as well.
        game.onHost([&](Request& request) { request.db().run("UPDATE world_number SET number = ?", world); });
        game.enterAnew();
    };
    enter(1);
    game.hear("At the north gate.");
    chat.setChatTopList(lord);
    game.advance(2s);
    enter(2);
    CHECK_FALSE(chat.getChatIsTop(lord));
    enter(1);
    CHECK(chat.getChatIsTop(lord));
}

TEST_CASE("a line that a restarted host hasn't heard is said again, and one that it has heard isn't")
{
    Talker game;
    auto& chat = game.chat();
    chat.SendChatMsg(ChatType::PERSONAL_CHAT, "Heard.", lord);
    game.advance(1s);
    // The second line is sent while the connection is cut, and the host restarts before it is
    // mended, so it has to be said again later. The first had already arrived and must not appear
    // twice.
    game.cutLine();
    chat.SendChatMsg(ChatType::PERSONAL_CHAT, "Into the void.", lord);
    game.advance(1s);
    game.restartHost();
    game.mendLine();
    game.advance(10s);
    game.enterAnew();
    game.advance(2s);
    CHECK(textsOf(chat.GetChat(lord)) == std::vector<std::string>{"Heard.", "Into the void."});
}

TEST_CASE("with a spoken line goes its file, and nothing else")
{
    const auto folder = engine::writableFolder();
    std::filesystem::create_directories(folder / "voice");
    const auto outside = folder / "diary", spoken = folder / "voice" / "hello.spx";
    std::ofstream{outside} << "mine";
    std::ofstream{spoken} << "hello";
    tutorial::ChatDataPB line;
    line.set_messageid(ChatCate::Chat_Voice);
    // Joined to the voice folder, "../diary" is the file beside it and ".." is the writable folder
    // itself; both must be refused. "hello.spx" lies inside and is removed.
    for (const char* const name : {"../diary", "..", "hello.spx"}) {
        // The content of a spoken line is the file name followed by "_time_" and a number, so the
        // name has to be cut out before it is used as a path.
        line.set_content(std::string{name} + "_time_3");
        forgetVoice(line);
    }
    CHECK_FALSE(std::filesystem::exists(spoken));
    CHECK(std::filesystem::exists(outside));
}

TEST_CASE("in another kingdom nothing is left of the old talk, nor of what was said on the way there")
{
    Talker game;
    game.hear("one");
    serverMgr().SetCurrentServerID(playerMgr().GetKingdom());
    // The forgetting happens at the next start, not now. "on the way" is heard after this call but
    // before that start, and has to vanish with the older line.
    game.chat().forgetAtNextStart();
    game.hear("on the way");
    game.enterAnew();
    CHECK(game.chat().GetChat(lord).empty());
    game.hear("welcome");
    game.advance(2s);
    game.enterAnew();
    CHECK(textsOf(game.chat().GetChat(lord)) == std::vector<std::string>{"welcome"});

    // On the way home the old talk is there again.
    serverMgr().SetCurrentServerID(playerMgr().GetKingdom() + 1);
    game.chat().clearChatListFromUserDefault();
    game.chat().forgetAtNextStart();
    // All three lines return in the order they were said, so moving to another kingdom hides a
    // talk without destroying it.
    game.enterAnew();
    CHECK(textsOf(game.chat().GetChat(lord)) == std::vector<std::string>{"one", "on the way", "welcome"});

    // What was deleted isn't.
    game.chat().deleteChatListFromUserDefault(lord);
    game.chat().forgetAtNextStart();
    // The same forgetting and entering that brought the old lines back a moment ago must not
    // revive a deleted talk.
    game.enterAnew();
    CHECK(game.chat().GetChat(lord).empty());
    game.hear("again");
    CHECK(textsOf(game.chat().GetChat(lord)) == std::vector<std::string>{"again"});
}

TEST_CASE("a line that comes before the answer hides none of those said in the player's absence")
{
    Talker game;
    gModuleMgr.getObject<GameTop>().ShutDown();
    game.advance(1s);
    game.hear("one");
    game.hear("two");
    game.login();
    // This line is pushed to the client before it has asked for the cache. If the newest known
    // line were taken as proof that everything earlier is known too, "one" and "two" would be
    // lost.
    game.hear("three");
    game.chat().GetChatCache();
    game.hear("four");
    game.advance(2s);
    const std::vector<std::string> talk{"one", "two", "three", "four"};
    CHECK(textsOf(game.chat().GetChat(lord)) == talk);
    // Lines from the cache count as unread just like pushed ones. The further entry below checks
    // that merging the two sources doubles nothing.
    CHECK(game.chat().getChatUnreadCountByPlayerID(lord) == 4);
    game.enterAnew();
    CHECK(textsOf(game.chat().GetChat(lord)) == talk);
}

TEST_CASE("what friends say while the player is away waits for him")
{
    Talker game;
    // Alliance lines reach members only, so the player first joins the lord's alliance; admit
    // answers 0 on success.
    game.onHost([](Request& request) { REQUIRE(alliances::admit(request, request.player, alliances::of(request.db(), lord)) == 0); });
    game.advance(1s);
    gModuleMgr.getObject<GameTop>().ShutDown();
    game.advance(1s);
    game.hear("to arms", ChatType::UNION_CHAT);
    game.login();
    game.chat().GetChatCache();
    game.advance(2s);
    // Only the last line is compared, so anything else in the alliance talk doesn't disturb the
    // check.
    CHECK(textsOf(game.chat().GetAllianceChat()).back() == "to arms");
}

TEST_CASE("what one hasn't read yet is still there at the next start, however much it is")
{
    Talker game;
    for (int i = 0; i < 130; ++i)
        game.hear(std::to_string(i));
    game.hear("hello", ChatType::PERSONAL_CHAT, otherLord);
    game.advance(2s);
    game.enterAnew();
    // 130 lines from one lord and 1 from the other make 131: unread lines aren't trimmed, however
    // long the talk.
    CHECK(game.chat().getTotalChatUnreadCount() == 131);
    game.chat().clearUnReadCount(lord);
    game.advance(2s);
    game.enterAnew();
    // Once read, the long talk is cut at the next start, here from 130 lines to 49. The other
    // lord's unread line is untouched by that.
    CHECK(game.chat().GetChat(lord).size() == 49);
    CHECK(game.chat().getChatUnreadCountByPlayerID(otherLord) == 1);
}

TEST_CASE("unread is what came after the last look, back to one's own words")
{
    Talker game;
    CHECK(game.chat().getTotalChatUnreadCount() == 0);
    game.hear("one");
    game.hear("two");
    game.hear("hello all", ChatType::COUNTRY_CHAT);
    CHECK(game.chat().getChatUnreadCountByPlayerID(lord) == 2);
    CHECK(game.chat().getChatUnreadCountByPlayerID(ConversationKey::Talk_Kingdom) == 1);
    game.enterAnew();
    // Two private lines and one in the kingdom talk; the counts survive a new entry.
    CHECK(game.chat().getTotalChatUnreadCount() == 3);
    game.chat().clearUnReadCount(lord);
    game.hear("three");
    CHECK(game.chat().getChatUnreadCountByPlayerID(lord) == 1);
    // Answering in a talk counts as reading it: "three" stops being unread although
    // clearUnReadCount isn't called after it.
    game.chat().SendChatMsg(ChatType::PERSONAL_CHAT, "answer", lord);
    game.advance(1s);
    CHECK(game.chat().getChatUnreadCountByPlayerID(lord) == 0);
    game.enterAnew();
    // The one left is the kingdom line, as the answer cleared only the private talk.
    CHECK(game.chat().getTotalChatUnreadCount() == 1);
    game.chat().deleteChatListFromUserDefaultTable({lord});
    game.chat().clearUnReadCount(ConversationKey::Talk_Kingdom);
    CHECK(game.chat().getTotalChatUnreadCount() == 0);
    game.onHost([](Request& request) { chat::announce(request, ChatType::SYSTEM_MESSAGE_CHAT, ChatCate::MergeGemstone, {"60001"}); });
    game.advance(1s);
    CHECK(game.chat().getTotalChatUnreadCount() == 0);  // nobody has to be told of his own deeds
}

TEST_CASE("who is blocked isn't heard, and what he said before is hidden")
{
    Talker game;
    game.hear("before");
    game.hear("before", ChatType::COUNTRY_CHAT);
    commentMgr().AddBlackList(lord);
    game.advance(1s);
    game.hear("after");
    CHECK(game.chat().GetChat(lord).empty());
    CHECK(game.chat().GetWorldChat().empty());
    CHECK(game.chat().getTotalChatUnreadCount() == 0);
    // The row that remains is the kingdom's, which is listed even when there is nothing to read in
    // it; the blocked lord's talk has none.
    CHECK(game.chat().getCreatChatCellList().size() == 1);
    game.chat().SendChatMsg(ChatType::PERSONAL_CHAT, "I still see what I say", lord);
    game.advance(1s);
    CHECK(textsOf(game.chat().GetChat(lord)) == std::vector<std::string>{"I still see what I say"});
    commentMgr().RemoveBlockList(lord);
    game.advance(1s);
    // Unblocking brings back "before", which was merely hidden. "after" was said during the block
    // and was never taken in, so it stays missing.
    CHECK(textsOf(game.chat().GetChat(lord)) == std::vector<std::string>{"before", "I still see what I say"});
}

TEST_CASE("pinned talks come first, then the latest")
{
    Talker game;
    game.hear("one");
    game.hear("two", ChatType::PERSONAL_CHAT, otherLord);
    const auto order = [&] {
        std::vector<std::int64_t> keys;
        for (const ChatRow& row : game.chat().getCreatChatCellList())
            keys.push_back(row.key);
        return keys;
    };
    const std::int64_t kingdom = ConversationKey::Talk_Kingdom;
    // The kingdom row leads though nobody has spoken there. Below it the other lord comes first,
    // having spoken last.
    CHECK(order() == std::vector<std::int64_t>{kingdom, otherLord, lord});
    game.chat().setChatTopList(lord);
    game.advance(2s);
    game.enterAnew();
    // The pin lifts the earlier talk above the later one and survives a new entry; without it the
    // order by time returns.
    CHECK(order() == std::vector<std::int64_t>{kingdom, lord, otherLord});
    game.chat().cancerChatTopList(lord);
    CHECK(order() == std::vector<std::int64_t>{kingdom, otherLord, lord});
}

TEST_CASE("older questions about blocked players see the same list")
{
    Talker game;
    // Blocking goes through ChatMgr here and is checked through CommentMgr too, so both have to
    // work on one list. Each is asked for its list before time passes for the answers.
    game.chat().ShieldSomebody(lord, "Hedda");
    game.chat().ShieldSomebody(otherLord, "Tobin");
    game.chat().RelivevShield(otherLord);
    game.chat().GetShieldList();
    commentMgr().ReqBlackList();
    game.advance(1s);
    CHECK(game.chat().shieldList().size() == 1);
    CHECK(commentMgr().CheckInBlackList(lord));
    CHECK_FALSE(commentMgr().CheckInBlackList(otherLord));
}
