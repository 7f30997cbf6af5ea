/*
 * Checks how a raw chat line turns into speaker, text and face, and how fast somebody may go on
 * talking. The rendering is driven by a table in which kind, channel and content vary while the
 * names stay fixed. The pacing gets its time as an argument, so hours could pass without any
 * waiting. The last case settles which name wins when the line and the player data disagree.
 */
#include "tests/game/TestGame.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineChat.h"
#include "app/logic/chat/ChatPace.h"
#include "app/models/chat/ChatTexts.h"
#include "app/models/player/OtherMgr.h"

#include <doctest/doctest.h>

using namespace chat_cate;

TEST_CASE("each kind of line reads as it should")
{
    TestGame game;
    // One line and what is expected of it. A face of 0 means that the text is not a face, and rows
    // that leave the channel out are said in the kingdom talk.
    struct Row {
        int kind;
        std::string content;
        std::string speaker;
        std::string text;
        int face = 0;
        int channel = ChatType::COUNTRY_CHAT;
    };
    const int system = ChatType::SYSTEM_MESSAGE_CHAT, marquee = ChatType::MARQUEE_CHAT, alliance = ChatType::UNION_CHAT;
    const std::string gem = DescriptionLT::GetName(60001);
    // A face is "#" and a number that fill the whole text: "#12" gives 12 and "#007" gives 7,
    // while "#48", "#0", "#-3" and "look #5" remain plain words. In a red packet only the first
    // comma separates, so "17,Luck, friends" reads "Luck, friends", and an empty rest takes a
    // default text. Content with too few fields, such as "7,5", and unknown kinds give an empty
    // text.
    const Row rows[] = {
        {Chat_Text, "hello", "Anna", "hello"},
        {Chat_Text, "#12", "Anna", "#12", 12},
        {Chat_Text, "#007", "Anna", "#007", 7},
        {Chat_Text, "#48", "Anna", "#48"},
        {Chat_Text, "#0", "Anna", "#0"},
        {Chat_Text, "#-3", "Anna", "#-3"},
        {Chat_Text, "look #5", "Anna", "look #5"},
        {MergeGemstone, "1000000,60001", textOf("chat_system"), textOf("chat_show_merge_gem", {{"pName", "Anna"}, {"itemName", gem}}), 0, system},
        {Chat_Text, "nothing", textOf("chat_system"), "nothing", 0, system},
        {Chat_AppointElite, "1000000", textOf("alliance_message"), textOf("alliance_member_to_elite", {{"pname", "Anna"}}), 0, alliance},
        {Chat_Join, "1000000", textOf("alliance_message"), textOf("text_email_all_join_content", {{"name", "Anna"}}), 0, alliance},
        {Chat_TroopUp, "1000000,40001,1", textOf("chat_system"),
         textOf("chat_troop_unlock", {{"pName", "Anna"}, {"itemName", DescriptionLT::GetName(40001)}}), 0, system},
        {Chat_Recruit_Send, "join us, all of you", "Anna", "Oak: join us, all of you"},
        {Chat_RedPack, "17,Luck, friends", "Anna", "Luck, friends"},
        {Chat_RedPack, "17,", "Anna", textOf("redbag_lab_redbag")},
        {Chat_Add_ResourceHelp, "1000000,350,352", textOf("alliance_message"),
         textOf("alliance_member_need_res", {{"pname", "Anna"}, {"res", DescriptionLT::GetName(350) + ", " + DescriptionLT::GetName(352)}}), 0,
         alliance},
        {Chat_Share_City, "Old Mill,1,20,30", "Anna", textOf("alliance_mess_share_city", {{"pname", "Old Mill"}}), 0, alliance},
        {Chat_SharePVPBattleRecord, "7,1,1,0", "Anna", textOf("chat_share_war_tip2", {{"name", "(Elm) Bert"}})},
        {Chat_SharePVPBattleRecord, "7,0,0,30150", "Anna", textOf("chat_share_war_tip3", {{"name", textOf("throne_title")}})},
        {Chat_SharePVPBattleRecord, "7,5", "Anna", ""},
        {Chat_Throne_Begin, "90", "Anna", textOf("throne_announcement_start", {{"time", "00:01:30"}}), 0, marquee},
        {Chat_Throne_Begin, "0", "Anna", textOf("throne_announcement_open"), 0, marquee},
        {Chat_Hero_UpgradeStar, "1000000,10004,1", "Anna", "", 0, marquee},  // too small a step for news
        {999, "1", "Anna", ""},
    };
    for (const Row& row : rows) {
        CAPTURE(row.kind);
        CAPTURE(row.content);
        tutorial::ChatDataPB line;
        line.set_chattype(row.channel);
        line.set_messageid(row.kind);
        // The percent sign must be gone wherever the name is shown: the table expects "Anna" both
        // as speaker and inside sentences.
        line.set_name("An%na");
        line.set_alliancename("Oak");
        line.set_otherplayername("Bert");
        line.set_otheralliancename("Elm");
        line.set_content(row.content);
        CHECK(ChatTexts::speakerOf(line) == row.speaker);
        CHECK(ChatTexts::contentOf(line) == row.text);
        CHECK(ChatTexts::faceOf(line) == row.face);
    }
}

TEST_CASE("who repeats himself must wait longer and longer")
{
    ChatPace pace;
    std::int64_t now = 1000;
    // Only a text that was let through is reported as said, so refused attempts don't push the
    // next permitted moment further away.
    const auto say = [&](const std::string& text) {
        const ChatPace::Answer answer = pace.ask(text, now);
        if (answer.wait == ChatPace::None)
            pace.said(now);
        return answer;
    };
    // The same text passes at 1000, 1006, 1012 and 1018; the fifth try at 1024 brings a ban of 120
    // seconds.
    for (int i = 0; i < 4; ++i, now += 6)
        CHECK(say("again").wait == ChatPace::None);
    CHECK(say("again").seconds == 120);
    now += 30;
    // At 1054 the ban holds for a different text too.
    CHECK(say("something else").wait == ChatPace::StillBanned);
    now += 90;
    // At 1144 the ban is just over, but the repeated text is still remembered and the next ban
    // doubles to 240.
    CHECK(say("again").seconds == 240);
    now += 240;
    CHECK(say("something else").wait == ChatPace::None);
    now += 3;
    // The last text passed at 1384. At 1387 it is too early for another, and at 1389, five seconds
    // after it, the turn is free again.
    CHECK(say("in haste").wait == ChatPace::Short);
    CHECK_FALSE(pace.takeTurn(now));
    now += 2;
    CHECK(pace.takeTurn(now));
}

TEST_CASE("what somebody said before he took a new name stands under the new one")
{
    TestGame game;
    auto& others = otherMgr();
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::COUNTRY_CHAT);
    line.set_messageid(Chat_Text);
    line.set_playerid(others.GetPlayerData().player->playerid());
    line.set_name("Anna");
    // The line keeps the name it was said under, so the new one can only come from looking up its
    // player id. With id 0 the line's own name stands.
    others.updatePlayerName("Anna of Elm");
    CHECK(ChatTexts::speakerOf(line) == "Anna of Elm");
    line.set_playerid(0);  // the host says it
    CHECK(ChatTexts::speakerOf(line) == "Anna");
}
