#include "app/models/base/ModuleMgr.h"
#include "app/views/task/ToDoMgr.h"
#include "tests/alliance/Applicants.h"
#include "tests/game/TestScreen.h"
#include "tests/hero/Company.h"
#include "tests/mail/Letters.h"
#include "tests/screens/Complaints.h"
#include "tests/screens/Talks.h"
#include "tests/world/Friends.h"

#include "app/models/chat/CommentMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/Windows.h"
#include "engine/App.h"
#include "host/alliance/Alliances.h"
#include "host/chest/Chests.h"
#include "host/city/Prison.h"
#include "host/event/Calendar.h"
#include "host/hero/Heroes.h"
#include "host/shop/Shops.h"

#include <cstdlib>
#include <set>
#include <sstream>

using namespace std::chrono_literals;

namespace {

constexpr engine::Size displays[]{{640, 960}, {640, 1136}, {640, 1400}};

std::string setting(const char* name)
{
    const char* const value = std::getenv(name);
    return value ? value : "";
}

// REALM_SCREEN=BagController,MailNewController looks at these alone.
std::vector<std::string> namesToOpen()
{
    std::vector<std::string> names;
    std::istringstream only(setting("REALM_SCREEN"));
    for (std::string name; std::getline(only, name, ',');)
        names.push_back(name);
    return names.empty() ? screenList().names() : names;
}

// REALM_PICTURES=FOLDER keeps a picture of everything that was looked at.
void takePicture(engine::App& app, const std::string& name)
{
    const std::string folder = setting("REALM_PICTURES");
    if (folder.empty())
        return;
    std::filesystem::create_directories(folder);
    const int height = int(engine::screen().size().height);
    app.savePicture(std::filesystem::path(folder) / (name + "-" + locale() + "-" + std::to_string(height) + ".png"));
}

// Opens it, looks, and closes it again.
std::set<std::string> look(TestScreen& game, engine::App& app, const std::string& name)
{
    std::set<std::string> complaints;
    try {
        engine::NodeRef<> window;
        if (screenList().isScreen(name))
            functionCommon::openListed(name);
        else
            window = engine::NodeRef<>(functionCommon::addWidgetToCurWindow(screenList().make(name)));
        game.wait(3s);
        complaints = complaintsNow();
        takePicture(app, name);
        if (window)
            window->remove();
    } catch (const std::exception& error) {
        complaints.insert(error.what());
    }
    functionCommon::popToMain();
    game.wait(500ms);
    return complaints;
}

// A prisoner in the cells and one of his own heroes in the cemetery.
void fillCells(TestScreen& game)
{
    game.onHost([](Request& request) {
        Request other = request.as(request.player + 1);
        other.db().run("INSERT INTO player (id, account, zone, name, cityName) VALUES (?, 'maren', 1, 'Lady Maren', 'Marenhold')", other.player);
        other.db().run("INSERT INTO building (player, kind, private, lv, tag) VALUES (?, ?, 1, 9, 1001)", other.player, Build_Cate::Build_Castle);
        Goods{other}.change(10004, 1);
        prison::capture(request, other.player, heroes::all(other).front().id);
        Hero fallen = heroes::all(request).back();
        heroes::bury(request, fallen);
    });
}

// What friends bring, want and write.
void fillFriendsLists(TestScreen& game)
{
    game.onHost([](Request& request) {
        const std::int64_t friends = alliances::of(request.db(), request.player);
        constexpr int speedUp = 46200, truce = 121005;
        alliances::present(request, friends, speedUp);
        request.db().run("INSERT INTO alliance_stock (aid, good, count) VALUES (?, ?, 2)", friends, truce);
        request.db().run("INSERT INTO alliance_post (aid, player, content, time) VALUES (?, ?, 'Who has seen my axe?', ?)", friends,
                         alliances::leaderOf(request.db(), friends), request.now.count());
    });
    game.wait(1s);
}

// Somebody who writes into the guest book, and is blocked for it.
void meetPeople(TestScreen& game)
{
    game.onHost([](Request& request) {
        const PlayerId other = request.player + 1;
        request.db().run("INSERT INTO comment (player, writer, time, text) VALUES (?, ?, 0, 'What a fine wall you have! Is it for sale?')", request.player, other);
        request.db().run("INSERT INTO blocked (player, other) VALUES (?, ?)", request.player, other);
    });
    gModuleMgr.sharedMgr<CommentMgr>().ReqBlackList();
    game.wait(1s);
}

// All that the goblin ever sells, and chests to open.
void openMarkets(TestScreen& game)
{
    gModuleMgr.sharedMgr<ToDoMgr>().tipTag = false;  // of them; he would stand before every screen
    for (const Season season : {Season::GoblinWheel, Season::GrowthPlan, Season::GoblinShop, Season::LanternDays, Season::LuckyDraw, Season::Diamonds})
        calendar::openNow(season);
    game.onHost([](Request& request) {
        for (const int shop : {objectCateID::PVPLOST_SHOP_ITEM, objectCateID::HERO_DEATH_SHOP_ITEM, objectCateID::TROOP_DEATH_SHOP_ITEM})
            shops::openRevenge(request, shop);
        for (int i = 0; i < 9; ++i)
            chests::afterWin(request, 1 + 4 * i, 0.5, true);
        constexpr int holidayBox = 99800, luckyCoins = 99650;
        Goods{request}.gain({{holidayBox, 1}, {holidayBox + 1, 1}, {luckyCoins, 3}});
    });
    gModuleMgr.sharedMgr<ShopMgr>().InitShop();
    game.wait(1s);
    game.tap("btn_top_close");  // a holiday box shows itself
}

void lookAtAll(LanguageType language)
{
    engine::App app(engine::App::Display::None, "Realm");  // its letters and pictures have their real sizes
    TestScreen game({.language = language});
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
    for (const engine::Size display : displays) {
        engine::screen().resize(display);
        game.wait(1s);
        const std::set<std::string> atHome = complaintsNow();
        takePicture(app, "MainScreen");
        for (const std::string& complaint : atHome)
            FAIL_CHECK("main screen, ", locale(), ", ", display.height, ": ", complaint);
        for (const std::string& name : namesToOpen())
            for (const std::string& complaint : look(game, app, name))
                if (!atHome.contains(complaint))
                    FAIL_CHECK(name, ", ", locale(), ", ", display.height, ": ", complaint);
    }
}

}

TEST_CASE("every screen and window shows all its texts and pictures on every display")
{
    lookAtAll(LanguageType::ENGLISH);
}

TEST_CASE("every screen does so in Arabic" * doctest::skip())
{
    lookAtAll(LanguageType::ARABIC);
}

TEST_CASE("every screen does so in Chinese" * doctest::skip())
{
    lookAtAll(LanguageType::CHINESE);
}

TEST_CASE("every screen does so in traditional Chinese" * doctest::skip())
{
    lookAtAll(LanguageType::TraditionalChinese);
}
