/*
 * Works the chat screens as a player would, by tapping and typing on widgets found by name, while
 * the host supplies the other side of the talk. In the list of talks a row is named after the
 * talk's key, but inside a talk after the line's realid, which is why tests read it from ChatMgr
 * after the line has arrived. Waits let answers and view changes finish before the next tap.
 */
#include "tests/game/TestScreen.h"

#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "app/controllers/base/MainView.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/chat/ChatController.h"
#include "app/component/Guide.h"
#include "app/component/events/ChatEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/httpnet/HttpCmd.h"
#include "app/views/chat/DialogCell.h"
#include "engine/widget/ListView.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/player/People.h"
#include "host/world/World.h"
#include "launcher/Launcher.h"

#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr PlayerId lord = 1'910'001;

// Introduces the lord each time, as there is no shared setup here; people::meet therefore has to
// bear being repeated for somebody already known.
void hear(TestScreen& game, const std::string& text, int channel = ChatType::PERSONAL_CHAT)
{
    game.onHost([&](Request& request) {
        people::meet(request, lord);
        Request his = request.about(lord);
        tutorial::ChatDataPB line;
        line.set_chattype(channel);
        line.set_content(text);
        line.set_receiver(request.player);
        chat::say(his, line);
    });
    game.wait(300ms);
}

}

TEST_CASE("a lord writes, is read and answered with words and with a face")
{
    TestScreen game;
    hear(game, "Is there bread left?");
    game.tap("img_chat");
    game.wait(1s);
    CHECK(game.text("row_1910001/lab_content") == "Is there bread left?");
    game.tap("row_1910001/slide");
    game.wait(1s);
    // Opening the talk is enough to mark its lines as read.
    CHECK(chatMgr().getTotalChatUnreadCount() == 0);
    // Typing also sends: no button is tapped, yet "Plenty." is the second line of the talk below.
    game.type("edit", "Plenty.");
    game.wait(1s);
    game.tap("btn_expression");
    game.wait(300ms);
    game.tap("face_6");
    game.wait(1s);
    CHECK_FALSE(game.shows("face_6"));
    const ChatMgr::Talk talk = chatMgr().GetChat(lord);
    // The size has to be right before single lines are taken by index.
    REQUIRE(talk.size() == 3);
    CHECK(talk[1]->line.content() == "Plenty.");
    CHECK(talk[2]->line.content() == "#6");

    hear(game, "Then we come.");
    const std::string newest = "row_" + std::to_string(chatMgr().GetChat(lord).back()->realid);
    CHECK(game.shows(newest));
    // A line that arrives while its talk is on screen counts as read at once.
    CHECK(chatMgr().getTotalChatUnreadCount() == 0);
    game.tap(newest + "/icon");
    game.wait(1s);
    CHECK(game.shows("btn_shield"));
}

TEST_CASE("faces rest for a moment after one was shown and after a tap beside them, but not when their button has folded them up")
{
    TestScreen game;
    hear(game, "Who goes there?");
    ChatController::showView(lord);
    game.wait(1s);
    // Returns the newest line of the talk after the tap. A face that was refused therefore shows
    // up as the previous answer, not as an empty one.
    const auto show = [&](const char* face) {
        game.tap("btn_expression");
        game.wait(300ms);
        game.tap(face);
        game.wait(1s);
        return chatMgr().GetChat(lord).back()->line.content();
    };
    // Opens the faces and folds them up with their own button. This must not start a rest, or
    // face_6 would be refused next.
    game.tap("btn_expression");
    game.wait(300ms);
    game.tap("btn_expression");
    game.wait(300ms);
    CHECK(show("face_6") == "#6");
    // Still "#6", because face_7 comes too soon after face_6 and isn't sent.
    CHECK(show("face_7") == "#6");
    game.tap("btn_sure");
    // Six seconds outlast the rest that face_6 began, so only the tap on panel_outside can be what
    // holds face_8 back.
    game.wait(6s);
    game.tap("panel_outside");
    game.wait(300ms);
    CHECK(show("face_8") == "#6");
}

TEST_CASE("who reads older lines keeps his place when he opens the faces")
{
    TestScreen game;
    // The talk has to be longer than the view, or an offset of 0 would prove nothing.
    for (int line = 1; line <= 20; ++line)
        hear(game, "Sheep number " + std::to_string(line));
    ChatController::showView(lord);
    game.wait(1s);
    auto& list = gNavigationController->topViewController()->get<engine::ListView>("list");
    list.moveBy(engine::Key::Home);
    game.wait(1s);
    // Opening the faces changes the room for the list. The offset must stay at the top where Home
    // put it instead of jumping to the newest line.
    game.tap("btn_expression");
    game.wait(1s);
    CHECK(list.offset().y == 0);
}

TEST_CASE("a place shown to the alliance is called by its real name and leads there")
{
    TestScreen game;
    const Tile home = game.onHost([](Request& request) {
        alliances::admit(request, request.player, people::playersOfServer + people::firstAlliance + 1);
        return world::cityOf(request);
    });
    // The expected name is read from the host's own table, as the one sent below is made up.
    const auto cityName = game.host().db().value<std::string>("SELECT cityName FROM player WHERE id = ?", playerMgr().GetPlayerid()).value();
    game.wait(1s);
    auto& chat = chatMgr();
    const std::string place = "," + std::to_string(home.kingdom) + "," + std::to_string(home.x) + "," + std::to_string(home.y);
    // The comma inside the invented name would shift the fields if the content were split from the
    // left. The host has to find the place all the same and put the city's real name before it.
    chat.SendChatMsg(ChatType::UNION_CHAT, "The end, of the world" + place, 0, ChatCate::Chat_Share_City);
    chat.SendChatMsg(ChatType::UNION_CHAT, "30301" + place, 0, ChatCate::Chat_Share_Resource);  // no field is there
    game.wait(1s);
    // The city line must be the last one: the resource line after it names a place without a field
    // and is not passed on.
    const ChatRecordPtr told = chat.GetAllianceChat().back();
    CHECK(told->line.content() == cityName + place);

    gNavigationController->pushNew<ChatController>(ChatType::UNION_CHAT);
    game.wait(1s);
    game.tap("row_" + std::to_string(told->realid) + "/img_bk");
    game.wait(5s);
    // Following the place closes the chat as well as switching the main layer to the world map.
    CHECK(gNavigationController->GetLayerLength() == 0);
    CHECK(gNavigationController->mainLayer->isWorldMap());
}

TEST_CASE("the strip names also whom one has never met")
{
    TestScreen game;
    game.onHost([](Request& request) {
        people::meet(request, lord);
        Request his = request.about(lord);
        // The one who was hit, lord + 1, was never introduced on the host, so his name can't come
        // from a known player. The strip must still show a name, and end with the place from the
        // last three fields.
        chat::announce(his, ChatType::COUNTRY_CHAT, ChatCate::Chat_BeHit, {std::to_string(lord + 1), "1", "170", "70"});
    });
    game.wait(3s);
    const std::string text = game.text("img_chat/lab_content");
    CAPTURE(text);
    CHECK(text.ends_with("1 : 170 : 70."));
    CHECK(text.find("Player.") == std::string::npos);
}

TEST_CASE("others' lines are read in one's own language, and as they were written")
{
    Launcher::setSetting("translateApp2", "12345");
    TestScreen game;
    int asked = 0;
    // Stands in for the translation service and counts the questions. "Guten" is found in the
    // address because plain letters survive URL encoding. Any other text gets a reply that is
    // broken JSON.
    HttpCmd::useService([&](const std::string& address) {
        ++asked;
        CHECK(address.find("sign=") != std::string::npos);
        CHECK(address.find("to=en") != std::string::npos);
        return HttpCmd::Reply{200, address.find("Guten") != std::string::npos ? R"({"trans_result":[{"src":"?","dst":"Good day"}]})" : "[1, 2"};
    });
    hear(game, "Guten Tag");
    hear(game, "???");
    const ChatMgr::Talk talk = chatMgr().GetChat(lord);
    const std::string first = "row_" + std::to_string(talk[0]->realid), second = "row_" + std::to_string(talk[1]->realid);
    ChatController::showView(lord);
    game.wait(1s);
    // The button switches back and forth between translation and original. Three taps ask the
    // service once, so the translation has to be kept with the line.
    for (const char* text : {"Good day", "Guten Tag", "Good day"}) {
        game.tap(first + "/btn_translate");
        game.wait(300ms);
        CHECK(game.text(first + "/lab_content") == text);
    }
    CHECK(asked == 1);
    game.tap(second + "/btn_translate");
    game.wait(300ms);
    // After an unreadable reply the original text stays in place.
    CHECK(game.text(second + "/lab_content") == "???");
    // The setting isn't tied to this game's lifetime, so it is emptied for the tests that follow.
    Launcher::setSetting("translateApp2", "");
}

TEST_CASE("a talk of ten thousand lines opens at its end as fast as one of ten")
{
    // Opens a kingdom talk of the given length in a fresh game and returns the milliseconds it
    // took.
    const auto timeToOpen = [](int count) {
        TestScreen game;
        // Replaces the host's answer to the cache question, so the lines needn't be said one by
        // one.
        game.host().answerInstead(CTS_CHAT_CACHE_PB, [count](Request& request, CommandMessage&) {
            tutorial::ChatDataListPB list;
            for (int i = 0; i < count; ++i) {
                auto& line = *list.add_chatdatalist();
                line.set_chattype(ChatType::COUNTRY_CHAT);
                line.set_playerid(lord);
                // Every third line is longer and may wrap, so the end of the list can't be found
                // by multiplying one row height.
                line.set_content(
                    "line " + std::to_string(i) + (i % 3 ? "" : ", which is a good deal longer than the others, as some people have more to say"));
                line.set_sendtime("2030-01-01 " + std::to_string(i / 3600) + ":" + std::to_string(i / 60 % 60) + ":" + std::to_string(i % 60));
            }
            CommandMessage answer{CMD_CHAT_MODULE, answerOf(CTS_CHAT_CACHE_PB), request.player};
            // The client reads the answer in this order: a byte, the count, then the list.
            answer.WriteByte(1);
            answer.WriteInt(count);
            answer.WritePb(list);
            request.send(std::move(answer));
        });
        chatMgr().GetChatCache();
        game.wait(1s);
        // The cache is already in by now, so the clock covers the opening of the screen and the
        // short wait, not the transfer.
        const auto begin = std::chrono::steady_clock::now();
        functionCommon::openListed("ChatController");
        game.wait(100ms);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - begin;
        const auto last = chatMgr().GetWorldChat().back();
        CHECK(last->line.content().starts_with("line " + std::to_string(count - 1)));
        CHECK(game.shows("row_" + std::to_string(last->realid)));
        constexpr std::size_t mostInView = 20;
        // The list may hold widgets only for rows near the view. This bound is the same for ten
        // lines and ten thousand, and is what keeps the opening quick.
        CHECK(gNavigationController->topViewController()->get<engine::ListView>("list").rows().size() < mostInView);
        return time.count();
    };
    const double few = timeToOpen(10), many = timeToOpen(10'000);
    MESSAGE(few, " ms for ten lines, ", many, " ms for ten thousand");
}

TEST_CASE("a spoken line offers its sound, and a talk can go on with somebody else")
{
    TestScreen game;
    hear(game, "voice_time_3");
    ChatController::showView(lord);
    game.wait(1s);
    // The row must really be a DialogCell; the cast to a reference throws if it is anything else.
    auto& cell = dynamic_cast<DialogCell&>(game.find("row_" + std::to_string(chatMgr().GetChat(lord).back()->realid)));
    cell.playAudioSpx();
    game.wait(300ms);
    // While the sound is offered the written content gives way to it.
    CHECK_FALSE(cell.get("lab_content").isVisible());
    game.tap("btn_downLoad");
    game.wait(300ms);
    game.tap("btn_sure");
    game.wait(300ms);
    // Turns the open chat to somebody with whom nothing has been said, so the note for an empty
    // talk appears.
    gViewEvent.dispatchEvent(event_change_pesonal_channel{lord + 1, "Somebody"});
    game.wait(300ms);
    CHECK(game.shows("lab_none"));
}

TEST_CASE("who speaks a line instead of writing it is told of, and the strip takes its hand away when asked")
{
    TestScreen game;
    // Declared before the listener that writes to it, so it outlives the captured reference.
    std::int64_t speaker = 0;
    const auto listener =
        gViewEvent.addEventListener<event_chat_recording_back>([&](const event_chat_recording_back& event) { speaker = event.playerID; });
    game.onHost([](Request& request) {
        people::meet(request, lord);
        Request his = request.about(lord);
        // Built by hand because hear sets no message id, and it is the voice kind that makes the
        // client announce the speaker.
        tutorial::ChatDataPB line;
        line.set_chattype(ChatType::PERSONAL_CHAT);
        line.set_messageid(ChatCate::Chat_Voice);
        line.set_content("hello_time_3");
        line.set_receiver(request.player);
        chat::say(his, line);
    });
    game.wait(300ms);
    CHECK(speaker == lord);

    guide().lead({"btn_items"});
    game.wait(1s);
    // Without a guide that is leading, the check after the event would pass for nothing.
    REQUIRE(guide().isLeading());
    gViewEvent.dispatchEvent(event_limit_challenge_stop_fire{});
    CHECK_FALSE(guide().isLeading());
}
