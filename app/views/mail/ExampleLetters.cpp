/*
 * Builds sample letters from fixed values, one function for each kind of letter, for screens that
 * need something to show. Each public function starts with letter(), which sets the kind and the
 * status, and then fills in what belongs to that kind; fill(), point(), addArmy() and addSide() do
 * the repeated work inside the protobuf messages. A new letter is made on each call, so a caller
 * may change its own without touching another's. Apart from warning(), which reads the player's
 * current city, the contents don't depend on the state of the game.
 */
#include "app/views/mail/ExampleLetters.h"

#include "app/constant/ObjectId.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityItem.h"
#include "app/models/city/CityMgr.h"

#include <initializer_list>
#include <utility>

namespace {

using Pairs = std::initializer_list<std::pair<int, std::int64_t>>;

// battle() and scouted() both show these amounts, so a change here alters both letters.
constexpr Pairs plunder{
    {objectCateID::FOOD, 148'200},
    {objectCateID::WOOD, 96'400},
    {objectCateID::STONE, 31'050},
    {objectCateID::ORE, 12'900},
    {objectCateID::SILVER, 8'400}};
constexpr int firstHero = 10002;

// Letters start out as read and with their attachment dealt with. A function that needs another
// state has to set it after this call, as gift() does.
MailPtr letter(int kind)
{
    auto made = std::make_shared<tutorial::Mail>();
    made->set_messagetype(kind);
    made->set_mailstatus(MailStatus::READ_MAIL);
    made->set_attachmentstatus(AttachmentStatus::PROCESSOR);
    made->set_sendtime("2026-12-31 18:20:00");
    return made;
}

// Appends to the list without clearing it or looking for equal keys: a key given twice makes two
// entries. The order of the pairs is kept.
void fill(google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>& list, Pairs pairs)
{
    for (const auto& [key, value] : pairs) {
        auto& entry = *list.Add();
        entry.set_key(key);
        entry.set_value(value);
    }
}

// The kingdom is 1 for all sample places, so they differ in x and y alone.
tutorial::MapPointPB point(int x, int y)
{
    tutorial::MapPointPB place;
    place.set_kingdom(1);
    place.set_x(x);
    place.set_y(y);
    return place;
}

// There must be at least one pair in troops, because the hero is put on the first row afterwards.
// The id of the army stays unset, so heroName() in MailArmyLayer.cpp finds no player and takes the
// hero's general name.
void addArmy(tutorial::MailArmyPB& army, const std::string& name, Pairs troops, int hero)
{
    army.set_name(name);
    army.set_exp(2'400);
    for (const auto& [troop, count] : troops) {
        auto& row = *army.add_troopdetaillist();
        row.set_troopid(troop);
        row.set_trooplv(4);
        row.set_count(count);
        // Losses follow from the count by whole division, rounded down: 8'400 gives 280 dead and
        // 700 wounded, 1'000 gives 33 and 83. The count itself isn't lowered by them.
        row.set_death(count / 30);
        row.set_wounded(count / 12);
    }
    // Only this row gets a hero. The others keep an object id of 0, which isLed() in
    // MailArmyLayer.cpp reads as nobody leading them.
    auto& led = *army.mutable_troopdetaillist(0);
    setObjectId(led.mutable_heroid(), ObjectId{hero, 1});
    led.set_herolv(24);
    // Buffs are shares of 1: 0.125 is shown as 12.50%. The defence buff isn't set and so shows as
    // 0.00%.
    led.mutable_troopbuff()->set_atkbuff(0.125);
    led.mutable_troopbuff()->set_hpbuff(0.05);
}

void addSide(tutorial::MailBattleSidePB& side, const std::string& name, const std::string& city, std::int64_t power, int hero,
             const tutorial::MapPointPB& place)
{
    side.set_name(name);
    side.set_cityname(city);
    side.set_power(power);
    setObjectId(side.mutable_heroid(), ObjectId{hero, 1});
    *side.mutable_pos() = place;
}

}

// The battle's place and the defender's are the same point, while the attacker has his city
// elsewhere.
MailPtr exampleLetters::battle()
{
    const MailPtr made = letter(MessageType::MAIL_BATTLE_RESULT);
    auto& battle = *made->mutable_battleresult();
    battle.set_win(true);
    battle.set_battlerecordid("example");
    *battle.mutable_pos() = point(212, 87);
    addSide(*battle.mutable_atkinfo(), "Aldric", "Hollowford", 41'870, firstHero, point(208, 91));
    addSide(*battle.mutable_definfo(), "Gorm Ironjaw", "Blackmarsh", 26'314, 10003, point(212, 87));
    // The sample of MailArmyDetailsWin takes attacking army 0 of this letter, so at least one has
    // to be added here.
    addArmy(*battle.add_atkarmylist(), "Aldric", {{80000, 8'400}, {81000, 6'200}, {80002, 2'240}}, firstHero);
    addArmy(*battle.add_defarmylist(), "Gorm Ironjaw", {{83000, 1'640}, {83001, 1'000}}, 10003);
    fill(*battle.mutable_resourcelist(), plunder);
    fill(*battle.mutable_buildlist(), {{21000, 1}});
    return made;
}

MailPtr exampleLetters::gift()
{
    const MailPtr made = letter(MessageType::MAIL_ITEM);
    made->set_title("The harvest feast");
    made->set_content("All granaries are full, and the crown remembers who filled them. Take your share, and a barrel for the guard at the gate.");
    // Has to come after letter(), which marked the attachment as processed.
    made->set_attachmentstatus(AttachmentStatus::UNPROCESSOR);
    fill(*made->mutable_item(), {{objectCateID::GOLD, 250}, {objectCateID::FOOD, 10'000}, {42016, 5}});
    return made;
}

MailPtr exampleLetters::message()
{
    const MailPtr made = letter(MessageType::MAIL_CHAT);
    made->set_sender(1'000'101);
    made->set_title("Bread for the wolves");
    made->set_content("Dear neighbour, the wolves and I have talked it over, and they will stay on their side of the road.");
    return made;
}

// Two armies stand in the scouted city: that of its owner, and one of another player.
MailPtr exampleLetters::scouted()
{
    const MailPtr made = letter(MessageType::MAIL_INVESTIGATE);
    auto& report = *made->mutable_investigate();
    report.set_invdata(true);
    report.set_invplayerid(1'000'101);
    *report.mutable_point() = point(212, 87);
    report.mutable_blockdata()->set_blockcate(MapBlockCate::Block_City);
    fill(*report.mutable_resource(), plunder);
    auto& own = *report.add_armydata();
    // Taken from the report rather than written again, so that this army stays that of the scouted
    // player if the id above is changed.
    own.set_playerid(report.invplayerid());
    fill(*own.mutable_troop(), {{80000, 18'400}, {83001, 6'102}, {81000, 2'640}});
    for (const int level : {9, 8, 7})
        own.add_levellist(level);
    auto& friendly = *report.add_armydata();
    friendly.set_playerid(1'000'102);
    fill(*friendly.mutable_troop(), {{80001, 1'200}});
    auto& hero = *report.add_herodata();
    setObjectId(hero.mutable_heroid(), ObjectId{firstHero, 1});
    hero.mutable_heroproperty()->set_lv(31);
    hero.mutable_heroproperty()->set_state(HeroState::Idle);
    return made;
}

MailPtr exampleLetters::warning()
{
    const MailPtr made = letter(MessageType::MAIL_EARLYWARN);
    auto& warning = *made->mutable_earlywarn();
    // With no current city the letter is still made, only without a city id.
    if (const CityItem* const city = cityMgr().GetCurrentCityItem())
        setObjectId(warning.mutable_cityid(), city->id());
    auto& march = *warning.mutable_armydata();
    march.set_playerid(1'000'101);
    *march.mutable_outpoint() = point(295, 191);
    *march.mutable_targetpoint() = point(208, 91);
    addArmy(*march.add_armydata(), {}, {{82000, 2'150}, {80002, 1'800}, {82001, 940}}, firstHero);
    return made;
}

MailPtr exampleLetters::help()
{
    const MailPtr made = letter(MessageType::MAIL_ALLIANCE_HELP);
    // A call for help has its march in the early warning part too, though the letter is of another
    // kind.
    auto& march = *made->mutable_earlywarn()->mutable_armydata();
    march.set_playerid(1'000'101);
    *march.mutable_outpoint() = point(212, 87);
    addArmy(*march.add_armydata(), {}, {{80000, 1'200}, {81000, 640}}, firstHero);
    fill(*march.mutable_resource(), {{objectCateID::FOOD, 12'000}});
    return made;
}

MailPtr exampleLetters::gathered()
{
    const MailPtr made = letter(MessageType::MAIL_GATHER);
    auto& gathered = *made->mutable_gatherdata();
    gathered.set_blockid(objectCateID::FOOD);
    *gathered.mutable_pos() = point(190, 60);
    fill(*gathered.mutable_resource(), {{objectCateID::FOOD, 48'000}, {objectCateID::WOOD, 300}});
    return made;
}

MailPtr exampleLetters::fallen()
{
    const MailPtr made = letter(MessageType::MAIL_TROOP_DEATH);
    fill(*made->mutable_deathtroop()->mutable_troop(), {{80000, 120}, {80001, 45}});
    made->mutable_deathtroop()->add_mylevellist(3);
    fill(*made->mutable_deathtroop()->mutable_othertroop(), {{81000, 12}});
    return made;
}

MailPtr exampleLetters::ranking()
{
    const MailPtr made = letter(MessageType::MAIL_DIAMOND_RANK);
    auto& ranking = *made->mutable_rankinfo();
    ranking.set_ranking(2);
    fill(*ranking.mutable_reward(), {{objectCateID::GOLD, 250}});
    // Gives players 1'000'101 to 1'000'103 the values 1 to 3: for i = 2 the key is 1'000'103 and
    // the value 3.
    for (int i = 0; i < 3; ++i) {
        auto& other = *ranking.add_otherplayer();
        other.set_key(1'000'101 + i);
        other.set_value(i + 1);
    }
    return made;
}
