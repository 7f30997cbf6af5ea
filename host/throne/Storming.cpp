/*
 * Plays out what happens when a band of armies arrives at the throne, a barracks or a guardian. A
 * site of another alliance is won in two steps, first from its guards and then from the armies
 * standing there; after that the band moves in as far as there is room. Each fight ends in praise,
 * which adds to the warriors' totals, and in report, which sends the mail. Two listeners clear up
 * later: one calls a player's armies off when he leaves his alliance, the other frees a site whose
 * last army has gone.
 */
#include "app/config/Certain.h"
#include "app/constant/WholeDefineActivity.h"
#include "host/throne/Sites.h"
#include "host/throne/Throne.h"

#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/logic/march/MarchLogic.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/core/Due.h"
#include "host/mail/PostOffice.h"
#include "host/march/OpenLand.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"

#include <algorithm>
#include <cmath>

using throne::Site;

namespace {

constexpr RoundBattle::Field openField{.losesHeart = 0.5};
constexpr std::size_t garrison = 10;  // armies

std::int64_t sum(const Soldiers& soldiers)
{
    std::int64_t all = 0;
    for (const auto& [troop, count] : soldiers)
        all += count;
    return all;
}

std::int64_t sum(const std::vector<RoundBattle::Troops>& men)
{
    std::int64_t all = 0;
    for (const RoundBattle::Troops& each : men)
        all += each.count;
    return all;
}

// Who has beaten how many, for the rankings by which the king chooses.
void praise(Request& request, const Band& band, const Battle& battle)
{
    // Dead and wounded defenders both count. battle.shares is read by each army's place in the
    // band, so the band must keep its order from the fight until here. With 1000 beaten, a share
    // of 0.25 brings 250 kills, after a defeat, too; only the win is 0 then.
    std::int64_t beaten = 0;
    for (const troops::Fate& fate : battle.defenders)
        beaten += sum(fate.dead) + sum(fate.wounded);
    for (std::size_t i = 0; i < band.size(); ++i) {
        const Army& army = band[i];
        request.db().run("INSERT INTO throne_warrior (player, kills, wins) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET "
                         "kills = kills + excluded.kills, wins = wins + excluded.wins",
                         army.player, std::llround(static_cast<double>(beaten) * battle.shares[i]), int{battle.attackersWin});
        // Read back after the upsert, since the rankings are given his total and not what this
        // battle has added.
        auto row = request.db().query("SELECT kills, wins FROM throne_warrior WHERE player = ?", army.player);
        row.step();
        rankings::set(request.about(army.player), RankingListType::RL_THRONE_WAR_KILLS_PID, row.get<double>(0));
        rankings::set(request.about(army.player), RankingListType::RL_THRONE_WAR_WIN_PID, row.get<double>(1));
    }
}

void report(Request& request, int kind, Battle& battle, const Ground& ground)
{
    *battle.result.mutable_pos() = ground.tile.point();
    battle.result.mutable_definfo()->set_id(battle.result.definfo().id() != 0 ? battle.result.definfo().id() : ground.block);
    mail::reportBattle(request, kind, battle.result);
}

// True if the way is free, also when there are no guards any more. A lost attack wears them down
// all the same: of 500 men with 120 dead, 380 remain for the next band. The wounded are not taken
// off.
bool beatGuards(Request& request, Band& band, const Site& site, const Ground& ground)
{
    const Party guards{.monsters = throne::guardsOf(request, site)};
    if (guards.monsters.empty())
        return true;
    Battle battle = battles::fight(request, openLand::partiesOf(band), {&guards, 1}, openField);
    openLand::countLeaders(request, band);
    for (const auto& [troop, count] : battle.defenders.front().dead)
        request.db().run("UPDATE throne_guard SET count = max(0, count - ?) WHERE kingdom = ? AND site = ? AND troop = ?", count, site.tile.kingdom,
                         site.id, troop);
    if (battle.attackersWin)  // those who still live have fled for good
        request.db().run("DELETE FROM throne_guard WHERE kingdom = ? AND site = ?", site.tile.kingdom, site.id);
    praise(request, band, battle);
    report(request, MessageType::MAIL_BATTLE_MONSTER, battle, ground);
    return battle.attackersWin;
}

// The whole garrison fights at once.
bool beatGarrison(Request& request, Band& band, const Ground& ground)
{
    // An empty site falls without a battle. The holders are sent off only if they lose.
    Band holders = marches::standingOn(request, ground.tile);
    if (holders.empty())
        return true;
    Battle battle = battles::fight(request, openLand::partiesOf(band), openLand::partiesOf(holders), openField);
    openLand::countLeaders(request, band);
    openLand::countLeaders(request, holders);
    praise(request, band, battle);
    report(request, MessageType::MAIL_BATTLE_RESULT, battle, ground);
    if (battle.attackersWin)
        for (const Army& army : holders)
            marches::leave(request, army.id);
    return battle.attackersWin;
}

// Single men keep no army out.
bool hasRoom(Request& request, const Army& army, const Tile& site)
{
    const Band holders = marches::standingOn(request, site);
    if (holders.size() < garrison)
        return true;
    std::vector<std::int64_t> sizes;
    for (const Army& holder : holders)
        sizes.push_back(marches::people(request, holder));
    // The answer is an index into sizes, and so into holders, because both have the same order.
    // Without an answer the newcomer finds no room.
    const auto smallest = MarchLogic::whoMakesRoom(sizes, marches::people(request, army));
    if (smallest)
        marches::makeRoom(request, holders[*smallest], army.player);
    return smallest.has_value();
}

// Whoever wants to keep a place needs his friends there.
void tellFriends(Request winner, int site)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::UNION_CHAT);
    line.set_messageid(ChatCate::Chat_BeHit);
    auto& words = *line.mutable_words() = mail::words("throne_taken", players::name(winner));
    auto* const place = words.add_places();
    place->set_name("place");
    place->set_object(site);
    chat::say(winner, line);
}

// The alliance of the first army counts for the whole band. If it holds the site already, there is
// no fight and the armies just join the garrison. A defeat by guards or garrison ends the visit,
// with nothing credited and nobody staying.
void reachSite(Request& request, Band& band, const March& march)
{
    const Ground ground = certain(world::find(request, march.target));
    const std::int64_t alliance = alliances::of(request.db(), band.front().player);
    const Site site = throne::find(request, march.target.kingdom, ground.block);
    if (site.occupant != alliance) {
        if (!beatGuards(request, band, site, ground) || !beatGarrison(request, band, ground))
            return;
        throne::credit(request, site.tile.kingdom, alliance, 0, 1);
        // The site is looked up afresh: when the last holder was sent off, its occupant may have
        // been set to 0 since it was read above.
        throne::occupy(request, throne::find(request, site.tile.kingdom, site.id), alliance);
        tellFriends(request.about(band.front().player), site.id);
    }
    // Asked anew for each army, as everyone who stays takes a place. With 8 armies there and 3
    // arriving, two just walk in and the third depends on the comparison of sizes.
    for (Army& army : band)
        if (hasRoom(request, army, march.target))
            marches::stay(request, army, march.target, Stand::Ground);
}
const TileKind thrones{MapBlockCate::Block_Throne, reachSite};
const TileKind barracks{MapBlockCate::Block_ThroneBarracks, reachSite};

// A place that nobody holds any more is free.
const StandChanged left{[](Request& request, const Army& army) {
    const auto ground = army.stand == Stand::Ground ? world::find(request, army.tile) : std::nullopt;
    if (ground && throne::isSite(ground->cate) && marches::standingOn(request, army.tile).empty())
        throne::occupy(request, throne::find(request, army.tile.kingdom, ground->block), 0);
}};

// His armies would otherwise go on holding a site for an alliance to which he no longer belongs.
const AllianceLeft parted{[](Request& request, PlayerId player, std::int64_t) {
    for (const Army& army : marches::armiesOf(request.about(player)))
        if (const auto ground = army.stand == Stand::Ground ? world::find(request, army.tile) : std::nullopt; ground && throne::isSite(ground->cate))
            marches::leave(request, army.id);
}};

// The text is the guardian's number and the seconds, such as 12,90. Parts of a second are rounded
// up.
void sayOfGuardian(Request& request, int kind, int kingdom, int guardian, HostTime time)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::MARQUEE_CHAT);
    line.set_messageid(kind);
    line.set_content(std::to_string(guardian) + "," + std::to_string(std::chrono::ceil<std::chrono::seconds>(time).count()));
    chat::say(request, line, kingdom);
}

void reachGuardian(Request& request, Band& band, const March& march)
{
    Ground ground = certain(world::find(request, march.target));
    if (ground.until > request.now)
        return;
    const GuardianRow& row = certainOf(L_Guardian(), &GuardianRow::BlockID, ground.block);
    const Party men{.monsters = throne::menOf(row, ground.progress)};
    Battle battle = battles::fight(request, openLand::partiesOf(band), {&men, 1}, openField);
    openLand::countLeaders(request, band);
    praise(request, band, battle);
    report(request, MessageType::MAIL_BATTLE_MONSTER, battle, ground);
    const std::int64_t standing = sum(men.monsters) - sum(battle.defenders.front().dead);
    // Progress is the share of the full strength that is still alive, the wounded included: 400
    // dead of 1000 leave 0.6. The floor of 0.01 keeps an unbeaten guardian from ending up with no
    // strength at all.
    ground.progress = std::max(0.01, static_cast<double>(standing) / static_cast<double>(sum(throne::menOf(row, 1))));
    if (battle.attackersWin) {
        const std::chrono::seconds rest{row.RefreshTime};
        ground.progress = 1;
        ground.until = request.now + rest;
        // Kingdom and block share one number: kingdom 3 and block 42 make 300042, which rising
        // takes apart again. Blocks must therefore stay below 100,000.
        due::begin(request.about(0), HostDueKind::GuardianRises, rest, std::int64_t{ground.tile.kingdom} * 100'000 + ground.block);
        Request winner = request.about(band.front().player);
        tutorial::ChatDataPB line;
        line.set_chattype(ChatType::MARQUEE_CHAT);
        line.set_messageid(ChatCate::Chat_Throne_Win_NPC);
        line.set_content(std::to_string(ground.block));
        chat::say(winner, line);
        sayOfGuardian(request, ChatCate::Chat_Throne_NPC_Begin_Refresh, ground.tile.kingdom, ground.block, rest);
    }
    world::put(request, ground);
}
const TileKind guardians{MapBlockCate::Block_Throne_NPC, reachGuardian};

// Nothing has to be restored here, since reachGuardian has set progress and until at the victory;
// the map only has to hear of it.
const DueKind rising(HostDueKind::GuardianRises, [](Request& request, const Due& due) {
    const int kingdom = static_cast<int>(due.subject / 100'000);
    const GuardianRow& row = certainOf(L_Guardian(), &GuardianRow::BlockID, static_cast<int>(due.subject % 100'000));
    world::changed(request, {kingdom, row.x, row.y});
});

} // namespace
