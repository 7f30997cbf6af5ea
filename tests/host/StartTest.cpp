/*
 * Talks to the host over the network protocol and checks two promises: the questions of a starting
 * game don't go without an answer, and a player can't make the host store settings without end.
 * The first test sends a whole table of questions before it lets the host run, then searches the
 * messages heard for the answers. The second one sets kinds one after another and reads the list
 * or the error that comes back each time.
 */
#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineSystem.h"
#include "proto/PushDataPB.pb.h"

#include <algorithm>

TEST_CASE("everything that a game asks when it starts is answered")
{
    // Each pair is the command group and the action of a question. They go out without a body, so
    // a handler must cope with a message that holds nothing to read. A question added here needs
    // an answer in the same group, with the action that answerOf gives for it.
    const std::pair<int, int> questions[]{
        {CMD_GAME_GUILD, CTS_GUILD_UPDATE_STEP},
        {CMD_TROOP_MODULE, CTS_TROOP_PRODUCT_DATA},
        {CMD_TROOP_MODULE, CTS_REQUEST_CURE_TROOP_LIST},
        {CMD_EQUIP_CARD, CTS_MERGE_EQUIP_LIST},
        {CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_PLAYERINFO},
        {CMD_ALLIANCE_MODULE, CTS_ALLIANCE_REQUEST_HELP_LIST},
        {CMD_GAME_TASK, CTS_TASK_GET_TASK_LIST},
        {CMD_QUEST_MODULE, CTS_GET_QUESTLIST},
        {CMD_CITY_MODULE, CTS_GET_PROTECT_TROOP},
        {CMD_GAME_INIT, CTS_REQUEST_DAILY_LOGIN_INFO},
        {CMD_GAME_MOREMONEY, CTS_REQUEST_AMMOUNT_RECHARGE},
        {CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA},
        {CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST},
        {CMD_GAME_MAIL, CTS_MAIL_GET_COLLECT_MAIL_LIST},
        {CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_HELP_LIST},
        {CMD_ALLIANCE_MEMBER_MODULE, CTS_ALLIANCE_GIFT_DATA},
        {CMD_ALLIANCE_MODULE, CTS_ALLIANCE_DECLARE_BATTLE_DATA},
        {CMD_CHAT_MODULE, CTS_CHAT_CACHE_PB},
        {CMD_CHAT_MODULE, CTS_PERSONCHAT_CACHE},
        {CMD_GAME_INIT, CTS_SET_COLLECT_SITE_LIST},
        {CMD_GAME_INIT, CTS_GET_ENEMYLIST},
        {CMD_CITY_MODULE, CTS_REQUEST_EMBASSY_LIST},
        {CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST},
        {CMD_ALLIANCE_MODULE, CTS_GET_RESOURCEHELP_LIST},
        {CMD_GAME_TASK, CTS_REQUEST_LIMIT_CHALLENGE},
        {CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_BLESSING_GIFTS_LIST},
        {CMD_HERO_MODULE, CTS_GET_MOONBAY_PRAY_DATALIST},
        {CMD_EVENT_MODULE, CTS_REQUEST_GMNOTICEDATA},
        {CMD_EVENT_MODULE, CTS_REQUEST_MARQUEEDATA},
        {CMD_EVENT_MODULE, CTS_REQUEST_SERVICETIME},
        {CMD_SHOP_MODULE, CTS_GET_GROWPLAN_DATA},
        {CMD_HERO_MODULE, CTS_OTHER_HEORLIST_DATA},
        {CMD_HERO_MODULE, CTS_REQUEST_PVESKILLPOINT_DATA},
        {CMD_ACHIEVEMENT_MODULE, CTS_GET_ACHIEVEMENT_LIST},
        {CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONEDATA},
        {CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEHERO_ZONEDATA},
        {CMD_GAME_ZONEBATTLE, CTS_GET_HEROFORMATIONS},
        {CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_WORLD_SHOP_LIST},
        {CMD_CROSS_SERVER_MODULE, CTS_REQUEST_THIS_SERVER_ID},
        {CMD_CROSS_SERVER_MODULE, CTS_REQUEST_CROSS_SERVER_LIST},
        {CMD_ROULETTE_MODULE, CTS_REQUEST_ROULETTE_LIST},
        {CMD_GAME_TASK, CTS_REQUEST_ALLIANCE_ACTIVENESS_TASK_LIST},
        {CMD_ALLIANCE_MEMBER_MODULE, CTS_REQUEST_WELFARE_DATA},
        {CMD_WORLD_MAP_MODULE, CTS_REQUEST_NEARBY_MONSTER},
        {CMD_WORLD_MAP_MODULE, CTS_REQUEST_NEARBY_RESOURCE},
        {CMD_CHEST_MODULE, CTS_REQUEST_CHEST_DATA},
        {CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_INFO},
        {CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD_DATA},
        {CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_DATA},
        {CMD_EVENT_MODULE, CTS_GET_RAMADAN_DATA},
        {CMD_BUFF_MODULE, CTS_REQUEST_MARCHICON_DATA},
    };
    TestCity city;
    for (const auto& [group, question] : questions)
        city.player.net().sendCmdP(CommandMessage{group, question});
    // Sending alone gets nothing handled: the host works only in a turn, which goes on until there
    // is nothing left to do.
    city.turn();
    city.turn();
    city.player.listen();
    // What was heard includes the messages of the login, and the answers may come in any order, so
    // the whole of it is searched for each question.
    for (const auto& question : questions) {
        CAPTURE(question.second);
        CHECK(std::any_of(city.player.heard.begin(), city.player.heard.end(), [&](const CommandMessage& message) {
            return message.Cmd() == question.first && message.Action() == answerOf(question.second);
        }));
    }
}

TEST_CASE("a player keeps only so many settings, whatever he sends")
{
    TestHost host;
    // The host is declared first so that it is destroyed last: the player takes itself out of the
    // host's list when it goes.
    TestPlayer anna{host, "anna"};
    REQUIRE(anna.login() == 0);
    const auto set = [&](int kind) {
        tutorial::PushDataPB wish;
        wish.set_pushtype(kind);
        return anna.ask<tutorial::PushDataList>(CMD_NOTITY_MODULE, CTS_SET_PUSHDATA, wish);
    };
    CHECK(set(PushType::PushEnemyAttack).pushdatalist_size() == 1);
    for (const int kind : {-1, 1'000'000})
        CHECK(set(kind).err() == ErrDefine::Err_List_Full);
    // Setting a kind that is stored already adds no second entry, and the refused kinds have left
    // none behind.
    CHECK(set(PushType::PushEnemyAttack).pushdatalist_size() == 1);
}
