/*
 * Plays out an attack on a city from the battle to the news of it. The battle's result is the
 * thread: storm has the fight produce it, adds the place, the booty and the damage, and only then
 * lets it go out by mail. What follows from it comes after: thanks to the guests, a burning wall,
 * freed prisoners, a caught leader, and the listeners. A helper tells raids from other attacks,
 * which changes how long the fighters hold out.
 */
#include "host/city/Siege.h"

#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/player/People.h"
#include "host/chat/Chat.h"
#include "host/city/Construction.h"
#include "host/city/Prison.h"
#include "host/city/Wall.h"
#include "host/core/Additions.h"
#include "host/mail/PostOffice.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "host/technology/HostResearch.h"
#include "host/world/World.h"

#include <vector>

using namespace std::chrono_literals;

namespace {

// One length for all three kinds of damage: a spell, a sealed technology and a ruined building.
constexpr auto ruinsLast = 1h;
constexpr double elvenCurse = 0.25;  // the share of its work that a building loses

void note(google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>& list, int building)
{
    auto* entry = list.Add();
    entry->set_key(building);
    entry->set_value(1);
}

// Elves put a spell on a building, scholars take a book away, everybody else tears something down.
void damage(Request& loser, Race victors, tutorial::MailBattleResultPB& report)
{
    // In each branch a zero means that nothing was found to harm, and then the report stays silent
    // about it.
    if (victors == Race::Fairy) {
        if (const int building = city::slowOne(loser, elvenCurse, ruinsLast))
            note(*report.mutable_slowlist(), building);
    } else if (victors == Race::Academy) {
        if (const int technology = technology::sealOne(loser, ruinsLast))
            report.add_techlist(technology);
    } else if (const int building = city::ruinOne(loser, ruinsLast)) {
        note(*report.mutable_buildlist(), building);
    }
}

// Whoever lent his soldiers hears of it himself; the city's owner hears who stood with him.
void thankGuests(Request& lord, const tutorial::MailBattleResultPB& result)
{
    tutorial::Mail letter;
    for (const auto& army : result.defarmylist()) {
        if (army.id() == lord.player)
            continue;
        // The first guest brings the letter into being. His army is copied, so the sums below
        // leave the battle report as it was: 60 standing, 30 wounded and 10 dead become 100 here.
        auto& thanked = *letter.mutable_earlywarn()->mutable_armydata()->add_armydata() = army;
        for (auto& troop : *thanked.mutable_troopdetaillist())  // all who fought, also those who fell
            troop.set_count(troop.count() + troop.wounded() + troop.death());
    }
    // No guest, no letter. Past this point there is at least one army, which makes armydata(0)
    // valid below.
    if (!letter.has_earlywarn())
        return;
    auto& warning = *letter.mutable_earlywarn();
    setObjectId(warning.mutable_cityid(), cityID);
    // The letter can name one sender only, so with guests 12 and 15 in that order it is 12.
    warning.set_playerid(warning.armydata().armydata(0).id());
    warning.mutable_armydata()->set_playerid(warning.playerid());
    *warning.mutable_armydata()->mutable_targetpoint() = result.pos();
    mail::send(lord, lord.player, MessageType::MAIL_SYN_BATTLE, std::move(letter));
}

} // namespace

namespace siege {

// Needs at least one attacker, since the first one stands for them all when it comes to race and
// to whether this is a raid.
bool storm(Request& attacker, std::span<const Party> attackers, PlayerId defender, std::span<const Party> guests, const Plunder& plunder)
{
    std::vector<Party> inside{{.player = defender}};
    // The embassy is the defender's, so all guests get the same shelter from it; his own party is
    // entered without it.
    const double embassy = additionPercentage(attacker.about(defender), PropertyAdditionID::EmbassyDefense);
    for (const Party& guest : guests)
        inside.emplace_back(guest).shelter = embassy;
    const double losesHeart = isRaid(attackers.front().player, defender) ? 1.0 / 3 : 0.5;
    Battle battle = battles::fight(attacker, attackers, inside, {.behindWall = true, .losesHeart = losesHeart});
    // The place must be set before the chat and the guests' letter, which both read it from the
    // result.
    Request lord = attacker.as(defender);
    *battle.result.mutable_pos() = world::cityOf(lord).point();
    // Plunder and damage write into the result, so both must be done before it is mailed.
    if (battle.attackersWin) {
        if (plunder)
            plunder(battle.result);
        damage(lord, BuildingLogic::GetRace(HostCity{attacker.about(attackers.front().player)}), battle.result);
        deeds::count(lord, CountedDeed::cityLost);
    }

    // Everybody knows who is left before he reads of the battle.
    for (const Party& party : attackers)
        attacker.about(party.player).sendGoods();
    for (const Party& party : inside)
        attacker.about(party.player).sendGoods();
    mail::reportBattle(attacker, MessageType::MAIL_BATTLE_RESULT, battle.result);
    const auto& place = battle.result.pos();
    chat::announce(attacker, ChatType::UNION_CHAT, ChatCate::Chat_BeHit,
                   {std::to_string(defender), std::to_string(place.kingdom()), std::to_string(place.x()), std::to_string(place.y())});
    thankGuests(lord, battle.result);
    if (battle.attackersWin) {
        wall::burn(lord);
        for (const Party& party : attackers) {
            deeds::count(attacker.about(party.player), CountedDeed::cityTaken);
            prison::rescue(lord, party.player);
        }
    }
    prison::catchLeader(attacker, battle.result);
    for (const CityStormed* listener : CityStormed::all())
        listener->tell(lord, battle.result);
    return battle.attackersWin;
}

bool isRaid(PlayerId attacker, PlayerId defender)
{
    // Both halves matter: between two made-up lords it is no raid, and the usual 0.5 applies in
    // storm.
    return people::isMadeUp(attacker) && !people::isMadeUp(defender);
}

}
