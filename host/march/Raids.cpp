/*
 * Lets lords of the player's kingdom call rallies against his city while he is there to see it.
 * His coming sets a RaidBegins due; when it falls, raids::call checks whether a raid fits and asks
 * up to four lords until one agrees, and then the next due is set. The raid table keeps until when
 * he rests and how many raids were called, which picks the strength of the next. Storming his city
 * feeds back into that rest.
 */
#include "host/march/Raids.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/alliance/Alliances.h"
#include "host/buff/Buffs.h"
#include "host/chat/Voices.h"
#include "host/chat/WallClock.h"
#include "host/city/HostCity.h"
#include "host/city/Siege.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/hero/Heroes.h"
#include "host/login/Accounts.h"
#include "host/march/Rallies.h"
#include "host/player/People.h"
#include "host/throne/Sites.h"
#include "host/world/OtherKingdoms.h"
#include "host/world/World.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr HostTime countdown = 10min;  // long enough to call home who gathers, to heal, to hang a banner
// The first begins with the call, before anybody has won; a lost battle then stretches it.
constexpr HostTime restOfWinner = 84h, restOfLoser = 5 * 24h;
constexpr HostTime settlingIn = 3min, patience = 15min;  // until somebody comes for who has come home; until he thinks of it again
constexpr HostTime longAbsence = 3 * 24h, welcome = 20h;  // and so long nobody comes after it

// Of the guard: whoever is at home holds the wall three times, the fourth time it takes traps, leaders and banners.
constexpr std::array strengths{0.4, 0.7, 0.4, 1.9};

struct Record {
    HostTime restsUntil{};
    int count = 0;
};

// A player without a row has no rest left and starts with the first strength.
Record recordOf(const Request& player)
{
    auto row = player.db().query("SELECT restsUntil, count FROM raid WHERE player = ?", player.player);
    return row.step() ? Record{row.get<HostTime>(0), row.get<int>(1)} : Record{};
}

// Traps don't count. A troop whose level is below one is weighed at level one, and one without a
// known power adds nothing.
double powerOf(const Request& lord, troops::Place place)
{
    double power = 0;
    for (const auto& [troop, count] : troops::in(lord, place))
        if (!DefenceLogic::isTrap(troop))
            power += static_cast<double>(count) * TroopLT::GetPower(troop, std::max(1, troops::level(lord, troop))).value_or(0);
    return power;
}

bool isYoung(const Request& player)
{
    // If the day of founding isn't found, it counts as time zero, so the player isn't young.
    constexpr HostTime youth = 8 * 24h;  // with a day between the peace of newcomers and the first attack
    return player.now - player.db().value<HostTime>("SELECT founded FROM player WHERE id = ?", player.player).value_or(HostTime{}) < youth;
}

// Nobody comes at night, nor while everybody is busy with a larger war.
bool isTime(const Request& player)
{
    const auto war = otherKingdoms::warOfToday(player);
    const bool isWarOfKingdoms = war && player.now >= war->begin - 1h && player.now < war->end;
    return !wallClock::isNight(player.now) && !throne::war(player.now) && !isWarOfKingdoms;
}

// Friends bring what he lacks, if it is worth the way.
void gather(const Request& lord, double power)
{
    const auto rally = rallies::rallyOf(lord);
    if (!rally)
        return;
    // With a wished power of 1000, friends are asked only while more than 50 is missing.
    const double little = power / 20;
    double missing = power - powerOf(lord, troops::away(rallies::membersOf(lord, *rally).front().army.id));
    tutorial::ArmyPB wish;
    *wish.mutable_targetpos() = rally->home.point();
    wish.set_cate(BattleQueue_Cate::BattleQueue_AllianceHelp);
    wish.set_declareid(rally->id);
    for (const PlayerId each : lords::friendsOf(lord)) {
        const Request companion = lord.about(each);
        const double before = powerOf(companion, troops::home);
        if (missing > little && before > 0 && lords::march(companion, wish, raids::levyOf(companion, missing)) == ErrDefine::Err_None)
            missing -= before - powerOf(companion, troops::home);
    }
}

const DueKind calling{
    HostDueKind::RaidBegins, [](Request& player, const Due&) {
        // No new due is set for somebody who is away; his next coming sets it.
        if (!player.host().isOnline(player.player))
            return;
        // The player's time can lag behind the host's while old dues are worked off.
        const HostTime behind = player.host().now() - player.now;
        if (raids::looksOn(player))
            raids::call(player);
        // The longest of three waits counts. The record is read after the call, so the rest that a
        // raid brings is in it: 84 hours then. Two hours behind make at least two hours and three
        // minutes, which leaps over the time that he missed.
        due::begin(player, HostDueKind::RaidBegins, std::max({patience, recordOf(player).restsUntil - player.now, behind + settlingIn}));
    }};

const PlayerCame expected{[](Request& player) {
    if (!player.host().lordsAttack || voices::hasCompany(player, accounts::zoneOf(player.db(), player.player)))
        return;
    // A first coming gives 20 hours of rest, and so does one after more than three days, unless a
    // longer rest is running. A shorter absence changes only seen. Both expressions read the old
    // row, so the absence is measured before seen is replaced.
    player.db().run("INSERT INTO raid (player, restsUntil, seen) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET "
                    "restsUntil = iif(excluded.seen - seen > ?, max(restsUntil, excluded.restsUntil), restsUntil), seen = excluded.seen",
                    player.player, (player.now + welcome).count(), player.now.count(), longAbsence.count());
    // However often he comes, only one due remains.
    due::dropAll(player, HostDueKind::RaidBegins);
    due::begin(player, HostDueKind::RaidBegins, std::max(settlingIn, recordOf(player).restsUntil - player.now));
}};

bool tookSilver(const tutorial::MailBattleResultPB& battle)
{
    const auto isSilver = [](const auto& goods) { return goods.key() == objectCateID::SILVER && goods.value() > 0; };
    return std::ranges::any_of(battle.atkarmylist(), [&](const auto& army) { return std::ranges::any_of(army.foundlist(), isSilver); });
}

// Whoever has lost has time to get up again.
const CityStormed stormed{[](Request& player, const tutorial::MailBattleResultPB& battle) {
    const PlayerId lord = battle.atkinfo().id();
    if (!siege::isRaid(lord, player.player))
        return;
    // win means that the attackers won, so it is the player who gets the longer rest.
    if (battle.win())
        raids::rest(player, restOfLoser);
    // A victory without silver passes in silence; a raid that was beaten off is always worth a
    // word here.
    if (accounts::zoneOf(player.db(), lord) == accounts::zoneOf(player.db(), player.player) && (!battle.win() || tookSilver(battle)))
        voices::speak(player, {.occasion = battle.win() ? voices::Occasion::Plundered : voices::Occasion::Repelled, .lord = lord});
}};

const Feature raidFeature{R"(
    CREATE TABLE IF NOT EXISTS raid (
        player INTEGER PRIMARY KEY,
        restsUntil INTEGER NOT NULL,
        count INTEGER NOT NULL DEFAULT 0,
        seen INTEGER NOT NULL DEFAULT 0);
)",
                          {}};

}

namespace raids {

bool looksOn(const Request& player)
{
    constexpr HostTime moment = 1min;
    return player.host().isOnline(player.player) && player.host().now() - player.now < moment;
}

bool call(Request& player)
{
    const int kingdom = accounts::zoneOf(player.db(), player.player);
    const Record record = recordOf(player);
    const Tile city = world::cityOf(player);
    // The cheap questions come first; isWorthIt weighs all his troops. Nobody comes either while
    // his city stands in another kingdom.
    if (record.restsUntil > player.now || isYoung(player) || !isTime(player) || city.kingdom != kingdom || !isWorthIt(player))
        return false;
    std::vector<PlayerId> lords = people::lordsOf(kingdom);
    const std::int64_t own = alliances::of(player.db(), player.player);
    std::erase_if(lords, [&](PlayerId lord) {
        const std::int64_t alliance = alliances::of(player.db(), lord);
        return alliance == 0 || alliance == own;
    });
    // With a guard of 10000 the raids in turn aim at 4000, 7000, 4000 and 19000, and the fifth at
    // 4000 again.
    const double power = guardOf(player) * strengths[std::size_t(record.count) % strengths.size()];
    for (const PlayerId each : equalsOf(player, lords)) {
        const Request lord = player.about(each);
        // A lord who can't call costs nothing: the next one is tried, and rest and count stay as
        // they were.
        if (lords::callAgainst(lord, city, levyOf(lord, power), countdown) != ErrDefine::Err_None)
            continue;
        gather(lord, power);
        // Has to precede the count: it makes the row if there is none, and the update alone would
        // change nothing.
        rest(player, restOfWinner);
        player.db().run("UPDATE raid SET count = count + 1 WHERE player = ?", player.player);
        voices::speak(player, {.occasion = voices::Occasion::Challenge, .lord = each});
        return true;
    }
    return false;
}

bool isWorthIt(const Request& player)
{
    constexpr int castle = 8;
    // A guard of zero is left out because the strength of the raid is a multiple of it.
    return HostCity{player}.castleLevel() >= castle && !buffs::has(player, PropertyAdditionID::WarFreeBuff) &&
           !voices::hasCompany(player, accounts::zoneOf(player.db(), player.player)) && guardOf(player) > 0;
}

double guardOf(const Request& player)
{
    // Hidden troops and armies outside count too, since the countdown gives him time to bring them
    // back.
    std::vector<troops::Place> places{troops::home, troops::hidden};
    for (const Army& army : marches::armiesOf(player))
        places.push_back(troops::away(army.id));
    double power = 0, people = 0;
    for (const troops::Place place : places) {
        power += powerOf(player, place);
        for (const auto& [troop, count] : troops::in(player, place))
            if (!DefenceLogic::isTrap(troop))
                people += static_cast<double>(count * TroopLT::GetTroopPopul(troop, 1));
    }
    // Only as many as find a place on the wall defend: a power of 10000 from 5000 people with 2000
    // places counts as 4000. The lower bound of one avoids dividing by zero in an empty city.
    return power * std::min(1.0, DefenceLogic::wallPlaces(HostCity{player}).soldiers / std::max(1.0, people));
}

std::vector<PlayerId> equalsOf(const Request& player, std::vector<PlayerId> lords)
{
    constexpr std::size_t equals = 4;
    const int castle = HostCity{player}.castleLevel();
    // The best match is one castle level above his: for a castle of 10 that is 11, then 10 and 12
    // alike, then 9 and 13.
    std::ranges::stable_sort(lords, {}, [castle](PlayerId lord) { return std::abs(people::castleOf(lord, castle) - castle - 1); });
    std::vector<PlayerId> found;
    // Lords who have an army outside are passed over, so the four may lie further down the list.
    for (const PlayerId lord : lords)
        if (found.size() < equals && marches::armiesOf(player.about(lord)).empty()) {
            people::meet(player, lord);
            found.push_back(lord);
        }
    // A shuffle from the end, each place drawing from those up to itself. Without it the closest
    // match would be asked first every time.
    for (std::size_t left = found.size(); left > 1; --left)  // each has his turn
        std::swap(found[left - 1], found[std::size_t(chance::between(0, static_cast<int>(left) - 1))]);
    return found;
}

lords::Levy levyOf(const Request& lord, double power)
{
    const std::vector<Hero> heroes = heroes::all(lord);
    const auto captain = std::ranges::find(heroes, HeroState::Idle, &Hero::state);
    // A power of 3000 from a lord with 12000 at home is a part of 0.25; more than he has means
    // everything. The leader is the first idle hero, or an empty id if all are busy.
    return {.part = std::min(1.0, power / std::max(1.0, powerOf(lord, troops::home))), .leader = captain == heroes.end() ? ObjectId{} : captain->id};
}

void rest(const Request& player, HostTime length)
{
    // Rest is only ever lengthened: 84 hours change nothing while 100 are still to run.
    player.db().run("INSERT INTO raid (player, restsUntil) VALUES (?, ?) ON CONFLICT DO UPDATE SET restsUntil = max(restsUntil, excluded.restsUntil)",
                    player.player, (player.now + length).count());
}

}
