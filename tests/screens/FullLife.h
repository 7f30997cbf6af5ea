/*
 * Gives a test game something to show on its many screens. Most of it is written on the host's
 * side, partly by its own rules and partly straight into the database. Where the client would not
 * learn of that by itself, it is told to ask again, and a short wait lets the answer arrive. The
 * order in liveFully matters, since later steps build on what earlier ones made.
 */
#pragma once

#include "app/models/base/ModuleMgr.h"
#include "app/views/task/ToDoMgr.h"
#include "tests/alliance/Applicants.h"
#include "tests/hero/Company.h"
#include "tests/mail/Letters.h"
#include "tests/screens/Talks.h"
#include "tests/world/Friends.h"

#include "app/models/chat/CommentMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "host/alliance/Alliances.h"
#include "host/chest/Chests.h"
#include "host/city/Prison.h"
#include "host/event/Calendar.h"
#include "host/hero/Heroes.h"
#include "host/shop/Shops.h"

// A prisoner in the cells and one of his own heroes in the cemetery.
inline void fillCells(TestScreen& game)
{
    game.onHost([](Request& request) {
        // The prisoner needs an owner: first the lord with his castle, then the good that brings
        // him a hero, and only then the capture, which takes the first hero he has.
        Request other = request.as(request.player + 1);
        other.db().run("INSERT INTO player (id, account, zone, name, cityName) VALUES (?, 'maren', 1, 'Lady Maren', 'Marenhold')", other.player);
        other.db().run("INSERT INTO building (player, kind, private, lv, tag) VALUES (?, ?, 1, 9, 1001)", other.player, Build_Cate::Build_Castle);
        Goods{other}.change(10004, 1);
        prison::capture(request, other.player, heroes::all(other).front().id);
        // Takes the last hero, so the player must already have one.
        Hero fallen = heroes::all(request).back();
        heroes::bury(request, fallen);
    });
}

// Friends' lists: what they bring, want and write.
inline void fillFriendsLists(TestScreen& game)
{
    game.onHost([](Request& request) {
        // The player must belong to an alliance by now; its id goes into all that follows.
        const std::int64_t friends = alliances::of(request.db(), request.player);
        constexpr int speedUp = 46200, truce = 121005;
        alliances::present(request, friends, speedUp);
        request.db().run("INSERT INTO alliance_stock (aid, good, count) VALUES (?, ?, 2)", friends, truce);
        request.db().run("INSERT INTO alliance_post (aid, player, content, time) VALUES (?, ?, 'Who has seen my axe?', ?)", friends,
                         alliances::leaderOf(request.db(), friends), request.now.count());
    });
    game.wait(std::chrono::seconds{1});
}

// Somebody who writes into the guest book, and is blocked for it.
inline void meetPeople(TestScreen& game)
{
    game.onHost([](Request& request) {
        const PlayerId other = request.player + 1;
        request.db().run("INSERT INTO comment (player, writer, time, text) VALUES (?, ?, 0, 'What a fine wall you have! Is it for sale?')",
                         request.player, other);
        request.db().run("INSERT INTO blocked (player, other) VALUES (?, ?)", request.player, other);
    });
    // The row was written behind the client's back, so its list has to be fetched.
    commentMgr().ReqBlackList();
    game.wait(std::chrono::seconds{1});
}

// All that the goblin ever sells, and chests to open.
inline void openMarkets(TestScreen& game)
{
    toDoMgr().tipTag = false;  // of them; he would stand before every screen
    // The seasons are opened before the shops are loaded below, so the client finds them there.
    for (const Season season :
         {Season::GoblinWheel, Season::GrowthPlan, Season::GoblinShop, Season::LanternDays, Season::LuckyDraw, Season::Diamonds})
        calendar::openNow(season);
    game.onHost([](Request& request) {
        for (const int shop : {objectCateID::PVPLOST_SHOP_ITEM, objectCateID::HERO_DEATH_SHOP_ITEM, objectCateID::TROOP_DEATH_SHOP_ITEM})
            shops::openRevenge(request, shop);
        // The second argument runs 1, 5, 9 and so on up to 33, so the nine chests come from
        // different wins.
        for (int i = 0; i < 9; ++i)
            chests::afterWin(request, 1 + 4 * i, 0.5, chests::Loser::Player);
        constexpr int holidayBox = 99800, luckyCoins = 99650;
        Goods{request}.gain({{holidayBox, 1}, {holidayBox + 1, 1}, {luckyCoins, 3}});
    });
    // Loads the shops only after the host has changed them.
    shopMgr().InitShop();
    game.wait(std::chrono::seconds{1});
    game.tap("btn_top_close");  // a holiday box shows itself
}

// A life in which every screen has something to show.
inline void liveFully(TestScreen& game)
{
    // Heroes come before the cells, because fillCells buries one of them. Likewise joinFriends
    // comes before fillFriendsLists, which looks up the player's alliance.
    gatherHeroes(game);
    fillCells(game);
    writeLetters(game);
    learnToScout(game, 10);
    meetPeople(game);
    letThemTalk(game);
    joinFriends(game);
    fillFriendsLists(game);
    askFriends(game);
    openMarkets(game);
    leadFriends(game);
}
