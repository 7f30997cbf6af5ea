/*
 * Plays the beginnings of a lord through the requests that a client sends, and checks both the
 * answers and what the server holds afterwards. Each test has a TestCity of its own: player.ask
 * sends a request and hands back the decoded answer, while city.owned and city.ask look at the
 * state behind it. Fights take one step more, because their outcome arrives in a message apart
 * from the answer. Within a test the checks build on what the earlier ones changed, so they can't
 * be reordered freely.
 */
#include "TestCity.h"

#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/LoginBonus.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Orders.h"
#include "host/hero/Heroes.h"
#include "host/troop/Troops.h"
#include "proto/ArmyPB.pb.h"
#include "proto/BattleRecord.pb.h"
#include "proto/DailyPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/HeroData.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/PlayInfoPB.pb.h"

#include <array>

using namespace std::chrono_literals;

TEST_CASE("a newcomer's spearmen beat the first two monsters, and the farms may be built")
{
    TestCity city{FirstCity::New};
    CHECK(city.owned(80000) == 200);
    constexpr int guarded = 2003;
    // The same wish is sent twice in this test: it must fail while the first monster stands and
    // succeed once that monster has fallen, with nothing else about the request changed.
    const auto build = [&] {
        tutorial::BuildingDataPB wish;
        wish.mutable_buildingid()->set_objectid(Build_Cate::Build_Farm);
        wish.mutable_mapblock()->mutable_posinfo()->set_x(guarded);
        return city.player.ask<tutorial::BuildingDataPB>(CMD_CITY_MODULE, CTS_CREATE_BUILDING, wish).err();
    };
    // Asks anew at each call, so that a check after a fight sees the present state and not a list
    // from before it.
    const auto monsters = [&] {
        city.player.send(CMD_CITY_MODULE, CTS_GET_CITYMONSTER_DATA, tutorial::CityMonsterListPB{});
        tutorial::CityMonsterListPB list;
        auto answer = city.player.waitFor(answerOf(CTS_GET_CITYMONSTER_DATA));
        answer.ReadPb(list);
        return list;
    };
    CHECK(build() != 0);
    REQUIRE(monsters().citymonster_size() == 6);
    CHECK(monsters().citymonster(0).taglist_size() == 4);

    // No troop rows are added to this army, neither for the first monster nor for the second, so
    // both requests name nothing but the monster.
    tutorial::ArmyPB army;
    army.set_monsterid(31000);
    CHECK(city.player.ask<tutorial::ArmyPB>(CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER, army).err() == 0);
    // Error 0 says that the fight was accepted, not that it was won. The winner and the losses
    // have to be waited for here.
    auto message = city.player.waitFor(STC_SEND_CITYMONSTER_RESULT_BACK);
    tutorial::Mail result;
    message.ReadPb(result);
    CHECK(result.battleresult().win());
    const double fallen = static_cast<double>(result.battleresult().atkarmylist(0).troopdetaillist(0).death());
    CHECK(city.owned(80000) == 200 - fallen);
    // One variable is both question and answer: it goes out with the key from the battle result
    // and is then overwritten by the records that come back.
    tutorial::AllBattleRecordListPB record;
    record.set_recordkey(result.battleresult().battlerecordid());
    record = city.player.ask<tutorial::AllBattleRecordListPB>(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_BATTLERECORD, record);
    REQUIRE(record.battlerecordlistpb_size() == 1);
    CHECK(record.battlerecordlistpb(0).battlerecordlist_size() > 3);
    CHECK(monsters().citymonster(0).win());
    CHECK(build() == 0);

    army.set_monsterid(31001);
    CHECK(city.player.ask<tutorial::ArmyPB>(CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER, army).err() == 0);
    CHECK(monsters().citymonster(1).win());
}

TEST_CASE("against a monster of the city fight those who were chosen, under their leaders, and nobody else is at risk")
{
    TestCity city{FirstCity::New};
    // These 60 aren't sent into the accepted fight. They are there to show that troops left at
    // home lose nobody.
    city.give(80001, 60);
    const std::vector<Hero> heroes = city.ask([](Request& request) { return heroes::all(request); });
    REQUIRE(heroes.size() == 3);
    // Every row gets the same leader, so an army with two kinds of troops asks one hero to lead
    // twice.
    const auto attack = [&](std::vector<std::pair<int, std::int64_t>> soldiers, ObjectId leader) {
        tutorial::ArmyPB army;
        army.set_monsterid(31000);
        for (const auto& [troop, count] : soldiers) {
            auto& row = *army.add_trooplist();
            row.set_troopid(troop);
            row.set_count(count);
            setObjectId(row.mutable_heroid(), leader);
        }
        return city.player.ask<tutorial::ArmyPB>(CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER, army).err();
    };
    const ObjectId leader = heroes.front().id;
    // The city has 200 spearmen, so 201 is the smallest number that must be refused.
    CHECK(attack({{80000, 201}}, leader) == ErrDefine::Err_NoEnough_Troop);
    CHECK(attack({{80000, 100}, {80001, 10}}, leader) == ErrDefine::Err_HeroIsNotIdle);  // he can't lead both
    // A hero id that the player doesn't have is answered like a hero who is busy.
    CHECK(attack({{80000, 100}}, {10000, 999'999}) == ErrDefine::Err_HeroIsNotIdle);

    REQUIRE(attack({{80000, 150}}, leader) == 0);
    auto message = city.player.waitFor(STC_SEND_CITYMONSTER_RESULT_BACK);
    tutorial::Mail mail;
    message.ReadPb(mail);
    // This and spearmen below are references into mail, which therefore has to live until the last
    // check.
    const auto& result = mail.battleresult();
    CHECK(result.win());
    REQUIRE(result.atkarmylist(0).troopdetaillist_size() == 1);
    const auto& spearmen = result.atkarmylist(0).troopdetaillist(0);
    // Survivors, wounded and dead must add up to the 150 that were sent. Only the dead leave the
    // city's count: with 10 dead and 20 wounded, 190 of the 200 would still be owned.
    CHECK(spearmen.count() + spearmen.wounded() + spearmen.death() == 150);
    CHECK(toObjectId(spearmen.heroid()) == leader);
    CHECK(city.owned(80000) == 200 - double(spearmen.death()));
    CHECK(city.owned(80001) == 60);
    CHECK(city.ask([&](Request& request) { return heroes::find(request, leader)->state(); }) == HeroState::Idle);
}

TEST_CASE("before there is a hospital, a fight that is lost against a city's monster still costs a man")
{
    TestCity city{FirstCity::New};
    tutorial::ArmyPB army;
    army.set_monsterid(31000);
    auto& row = *army.add_trooplist();
    row.set_troopid(80000);
    row.set_count(2);
    // Two spearmen lose each time and exactly one of them dies, so the city goes from 200 to 199,
    // 198 and 197. Each round waits for its own result before it counts, and the army message can
    // be sent again unchanged.
    for (int fights = 1; fights <= 3; ++fights) {
        REQUIRE(city.player.ask<tutorial::ArmyPB>(CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER, army).err() == 0);
        auto message = city.player.waitFor(STC_SEND_CITYMONSTER_RESULT_BACK);
        tutorial::Mail mail;
        message.ReadPb(mail);
        CHECK_FALSE(mail.battleresult().win());
        CHECK(mail.battleresult().atkarmylist(0).troopdetaillist(0).death() == 1);
        CHECK(city.owned(80000) == 200 - fights);
    }
}

TEST_CASE("with the gift of the seventh login the promised troops join")
{
    TestCity city{FirstCity::New};
    const auto isKnown = [&] { return city.ask([](Request& request) { return troops::level(request, LoginBonus::troop); }) == 1; };
    tutorial::DailyLoginInfoPB gift;
    gift.set_id(DailyLoginCate::DailyLogin_Bonus);
    // The troop must be unknown before every check-in, the last one included. So it can't come
    // early, and the check after the loop finds it only when the final gift has been given.
    for (int day = 1; day <= LoginBonus::days; ++day) {
        CHECK_FALSE(isKnown());
        CHECK(city.ask([&](Request& request) { return orders::give(request, CMD_GAME_INIT, CTS_DAILY_LOGIN_CHECK_IN, gift); }) == 0);
        // A day has to go by between two check-ins, since each of them stands for another day's
        // login.
        city.turn(24h);
    }
    CHECK(isKnown());
}

TEST_CASE("heroes come with the first city, and take its posts")
{
    TestCity city{FirstCity::New};
    tutorial::HeroDetailListPB wish;
    wish.set_playerid(city.player.id);
    const auto mine = city.player.ask<tutorial::HeroDetailListPB>(CMD_HERO_MODULE, CTS_OTHER_HEORLIST_DATA, wish);
    // The lists are a snapshot from before any appointment. Later lines take just the hero ids
    // from it, which stay the same when posts change.
    REQUIRE(mine.herolist_size() == 3);
    REQUIRE(mine.heropostlist_size() == 3);
    CHECK(mine.heropostlist(2).position() == City_Position::Commander);
    CHECK(mine.herolist(1).herodata().baseproperty().lv() == 1);
    CHECK(mine.herolist(1).equipdata_size() == 6);

    const auto appoint = [&](int hero, int position) {
        tutorial::HeroPostPB post;
        *post.mutable_heroid() = mine.herolist(hero).heroid();
        post.set_position(position);
        return city.player.ask<tutorial::HeroPostPB>(CMD_CITY_MODULE, CTS_SET_CITY_POSITION, post).err();
    };
    // Hero 1 holds the post, so hero 2 is refused. Once hero 1 moves to another post the old one
    // is free again, and hero 2 gets it with the very request that failed before.
    CHECK(appoint(1, City_Position::Aediles) == 0);
    CHECK(appoint(2, City_Position::Aediles) != 0);
    CHECK(appoint(1, City_Position::Civilian) == 0);
    CHECK(appoint(2, City_Position::Aediles) == 0);
    // Looks at the server's own list, because an answer of 0 wouldn't show that the former holder
    // is still on the post.
    CHECK(city.ask([](Request& request) { return HostCity{request}.heroesOn(City_Position::Aediles).size(); }) == 1);

    // Levels 1 and 2 take 10,000 and 20,000; each brings a skill point.
    city.give(objectCateID::HERO_EXP, 31'000);
    // Takes a copy of the hero, so that he can be examined after the request is over.
    const Hero master = city.ask([&](Request& request) { return *heroes::find(request, toObjectId(mine.herolist(2).heroid())); });
    CHECK(master.lv() == 3);
    // Experience counts from the start of the present level: 31,000 - 10,000 - 20,000 leaves 1,000
    // at level 3.
    CHECK(master.base().exp() == 1000);
    CHECK(master.data.skilllist().skillpoint() == 2);
}

TEST_CASE("names and pictures that no screen offers are refused")
{
    TestCity city;
    // The test calls rename 10 + 5 + 2 = 17 times, so 20 cards suffice even if every call took
    // one, and no refusal can come from a lack of cards.
    city.give(SpecialItem::PLAYER_CHANGE_NAME, 20);
    const auto rename = [&](const std::string& name) {
        tutorial::NamePB wish;
        wish.set_namestr(name);
        return city.player.ask<tutorial::NamePB>(CMD_GAME_INIT, CTS_PLAYER_NAME_CHANGE, wish).err();
    };
    // Among these are blanks, a no-break space, a line break, invisible and direction-changing
    // characters, half a UTF-8 sequence and 46 characters in a row. All of them get the same
    // error, whatever is wrong with them.
    for (const char* name : {"", "  ", "Anna\u00A0Lee", "two\nlines", "Anna\u200B", "\u202Eanna", "\xC3", "Player.1", "idiot",
                             "0123456789012345678901234567890123456789012345"})
        CHECK(rename(name) == ErrDefine::Err_Name_Length);
    // "Player." with a number is refused above for a number that isn't the lord's, and allowed
    // here with his own id. With a word behind the dot it is an ordinary name.
    for (const std::string& name : {std::string{"Anna"}, std::string{"\u0633\u0644\u0645\u0649"}, std::string{"\u5B89\u5A1C"},
                                    "Player." + std::to_string(city.player.id), std::string{"Player.One"}})
        CHECK(rename(name) == 0);
    const double cards = city.owned(SpecialItem::PLAYER_CHANGE_NAME);
    CHECK(rename("Player.One") == 0);
    CHECK_MESSAGE(city.owned(SpecialItem::PLAYER_CHANGE_NAME) == cards, "the name that he has costs nothing");
    CHECK(rename("  Player  One ") == 0);
    for (const int server : {1, 2}) {  // letters come from everywhere
        TestPlayer bert{city, "bert" + std::to_string(server), server};
        REQUIRE(bert.login() == 0);
        // These differ from the lord's new name only in case and in spaces, and still count as
        // taken, for a player of either server.
        for (const char* name : {"player one", " Player One", "Player  One "}) {
            tutorial::NamePB same;
            same.set_namestr(name);
            CHECK(bert.ask<tutorial::NamePB>(CMD_GAME_INIT, CTS_PLAYER_NAME_CHANGE, same).err() == ErrDefine::Err_Name_Taken);
        }
    }

    const auto show = [&](int picture) {
        tutorial::AvatarPB wish;
        wish.set_avatarid(picture);
        return city.player.ask<tutorial::AvatarPB>(CMD_GAME_INIT, CTS_SET_PLAYER_ICON, wish).err();
    };
    // This picture is also an object that can be owned. It is refused until the lord has it,
    // unlike picture 3, which needs nothing.
    constexpr int won = 7001;
    CHECK(show(3) == 0);
    CHECK(show(999) != 0);
    CHECK(show(won) != 0);
    city.give(won, 1);
    CHECK(show(won) == 0);
}

TEST_CASE("what is still locked lets nobody in")
{
    TestCity city{FirstCity::New};
    const auto places = city.ask([](Request& request) {
        const HostCity own{request};
        // The embassy of a new city already has level 1 but room for 0 men, so its level alone
        // doesn't tell whether it is open.
        return std::array{BuildingLogic::GetBuildingLevel(own, Build_Cate::Build_Embassy),
                          BuildingLogic::GetMarchSize(own, Build_Cate::Build_Embassy), BuildingLogic::GetOpenLevel(own, Build_Cate::Build_WarHalls)};
    });
    CHECK(places == std::array{1, 0, 0});
}
