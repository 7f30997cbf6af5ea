/*
 * Lets two sides of parties fight and settles everything that follows from it. Each party becomes
 * rows of troops, equal rows of a side are merged for the round battle, and the losses are then
 * dealt back to the parties' own rows. Only from those shares can the dead and wounded be worked
 * out, taken from their owners and written into the report. Deeds, chests and comfort come last,
 * since they read the finished result and the fates of the parties. Fates, shares and parties are
 * matched by position, so their order must stay the same throughout.
 */
#include "host/battle/Battles.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/buff/Buffs.h"
#include "host/chest/Chests.h"
#include "host/city/HostCity.h"
#include "host/city/Siege.h"
#include "host/hero/Heroes.h"
#include "host/mail/BattleRecords.h"
#include "host/mail/Reports.h"
#include "host/player/Players.h"
#include "host/shop/Shops.h"
#include "host/task/Deeds.h"
#include "host/trials/Consolation.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

using RoundBattle::Troops;

// Of those who were struck, the share that dies. The nearer to a bed, the more are saved; surgeons save all.
double deadShare(const Request& owner, const Party& party)
{
    // Comes before the cases by army, so a protected owner has a share of 0 even for a sortie.
    if (buffs::has(owner, PropertyAdditionID::Protection))
        return 0;
    if (party.army == troops::sortie)
        return 1.0 / 3;
    return party.army == 0 ? 0.2 : 0.4;
}

// Where there is no hospital the wounded stand up at once. Two men who lose together could strike an enemy again and again, so one
// of them stays on the field.
int leastDead(const Request& owner, const Party& party, bool hasLost)
{
    // The bool turns into the number of men that must die: 1 for a lost sortie without a hospital,
    // otherwise 0.
    return hasLost && party.army == troops::sortie && BuildingLogic::GetBuildingLevel(HostCity{owner}, Build_Cate::Build_Hospital) == 0;
}

struct Row {
    Troops troops;
    ObjectId leader{};
};

// One party on the field, and how many of each row were struck.
struct Fighters {
    // Points into the caller's span of parties, which must outlive the fight.
    const Party* party;
    std::vector<Row> rows;
};

// Works in two passes: the rows are gathered first and given their strength afterwards, because
// the strength of each row depends on all the kinds of troops that fight in the party. Monsters
// need no second pass, as they bring their level and strength with them.
std::vector<Row> rowsOf(Request& request, const Party& party)
{
    std::vector<Row> rows;
    if (party.player == 0) {
        for (const Troops& troops : party.monsters)
            rows.push_back({troops});
        return rows;
    }
    const Request owner = request.about(party.player);
    // Army 0 stands on the city's wall, and its heroes come from the posts there. Any other army
    // is read from the troops that are away under its number, and its heroes come from the party's
    // list of leaders.
    if (party.army == 0) {
        for (const auto& [troop, count, hero] : defence::posts(owner))
            rows.push_back({{.troop = troop, .lv = 1, .count = count}, hero});
    } else {
        for (const auto& [troop, count] : troops::in(owner, troops::away(party.army))) {
            // The first leader named for a kind of troop counts. Without one the row keeps an
            // empty hero ID, which later tests treat as no leader.
            const auto leader = std::ranges::find(party.leaders, troop, &Leader::troop);
            rows.push_back({{.troop = troop, .lv = 1, .count = count}, leader == party.leaders.end() ? ObjectId{} : leader->hero});
        }
    }
    std::vector<int> kinds;
    for (const Row& row : rows)
        kinds.push_back(row.troops.troop);
    const ObjectId keeper = party.army == 0 ? defence::keeper(owner) : ObjectId{};
    for (Row& row : rows) {
        // The 1 set above was a placeholder. The true level is asked for here and never falls
        // below 1.
        row.troops.lv = std::max(1, troops::level(owner, row.troops.troop));
        row.troops.more = troops::strength(owner, row.troops.troop, row.leader, kinds, keeper);
        // Added on top of what the owner's own strength gives, and to the defence alone.
        row.troops.more.defence += party.shelter;
    }
    return rows;
}

std::vector<Fighters> gather(Request& request, std::span<const Party> parties)
{
    std::vector<Fighters> side;
    for (const Party& party : parties)
        side.push_back({&party, rowsOf(request, party)});
    return side;
}

// Soldiers of one kind and level are one row on the field, with the mean of what makes them stronger.
std::vector<Troops> line(const std::vector<Fighters>& side)
{
    std::vector<Troops> field;
    for (const Fighters& fighters : side)
        for (const Row& fighting : fighters.rows) {
            // The mean is weighted by men and kept up as rows are added. If 100 men with attack
            // 0.2 stand in the field and 300 with 0.4 join, the share is 300 / 400 = 0.75 and the
            // new mean is 0.35. The next row is then weighed against all 400, so the count may
            // only be raised after the mean is taken.
            const Troops& troops = fighting.troops;
            const auto same = std::ranges::find_if(field, [&](const Troops& row) { return row.troop == troops.troop && row.lv == troops.lv; });
            if (same == field.end()) {
                field.push_back(troops);
                continue;
            }
            const auto sum = static_cast<double>(same->count + troops.count);
            // Two empty rows would otherwise divide by zero.
            const double share = sum > 0 ? static_cast<double>(troops.count) / sum : 0;
            same->more = {.attack = std::lerp(same->more.attack, troops.more.attack, share),
                          .health = std::lerp(same->more.health, troops.more.health, share),
                          .defence = std::lerp(same->more.defence, troops.more.defence, share)};
            same->count += troops.count;
        }
    return field;
}

// Losses are shared by number, to the man: each takes his part of what is left to be shared.
void shareLosses(std::vector<Fighters>& side, const std::vector<Troops>& field)
{
    // Rounding up against a shrinking remainder makes the parts add up exactly. With 5 lost among
    // rows of 3, 3 and 4 men, the first takes 2, which leaves 3 among 7. The second takes 2, which
    // leaves 1 among 4, and the last takes 1. Rows must be matched by the same troop and level by
    // which they were merged, or the counts wouldn't come out even.
    for (const Troops& all : field) {
        std::int64_t lost = all.lost;
        std::int64_t count = all.count;
        for (Fighters& fighters : side)
            for (Row& row : fighters.rows)
                if (row.troops.troop == all.troop && row.troops.lv == all.lv && count > 0) {
                    // Adding count - 1 before the division rounds up. The last row meets its own
                    // count as the divisor and so takes just what is left.
                    row.troops.lost = std::min(row.troops.count, (lost * row.troops.count + count - 1) / count);
                    lost -= row.troops.lost;
                    count -= row.troops.count;
                }
    }
}

// Needs the losses already dealt out to the rows. Monsters have no owner to take soldiers from, so
// all that were struck are dead. For players the troops' own rules divide the struck into dead and
// wounded.
troops::Fate bury(Request& request, const Fighters& fighters, bool hasLost)
{
    Soldiers struck;
    // Summed by kind, so rows of the same troop under different heroes become one entry.
    for (const Row& row : fighters.rows)
        if (row.troops.lost > 0)
            struck[row.troops.troop] += row.troops.lost;
    if (fighters.party->player == 0)
        return {.dead = struck};
    Request owner = request.as(fighters.party->player);
    const Party& party = *fighters.party;
    return troops::fall(owner, struck, troops::away(party.army), deadShare(owner, party), leastDead(owner, party, hasLost));
}

std::int64_t numberOf(const Soldiers& soldiers, int troop)
{
    const auto found = soldiers.find(troop);
    return found == soldiers.end() ? 0 : found->second;
}

void describe(Request& request, tutorial::MailArmyPB& report, const Fighters& fighters, const troops::Fate& fate)
{
    const PlayerId player = fighters.party->player;
    report.set_id(player);
    // Monsters have the player number 0 and stay without a name.
    if (player != 0)
        report.set_name(players::name(request.as(player)));
    for (const auto& [troops, leader] : fighters.rows) {
        auto* row = report.add_troopdetaillist();
        row->set_troopid(troops.troop);
        row->set_trooplv(troops.lv);
        row->set_death(numberOf(fate.dead, troops.troop));
        row->set_wounded(numberOf(fate.wounded, troops.troop));
        row->set_count(std::max<std::int64_t>(0, troops.count - row->death() - row->wounded()));
        reports::setStrength(*row, troops.more);
        if (!leader)
            continue;
        setObjectId(row->mutable_heroid(), leader);
        if (const auto hero = heroes::find(request.as(player), leader))
            row->set_herolv(hero->lv());
    }
}

void describe(Request& request, tutorial::MailBattleSidePB& report, const std::vector<Fighters>& side, double power)
{
    report.set_power(std::llround(power));
    // The first party stands for its whole side. If it is made of monsters, or there is none, the
    // report holds only the power, and the ID stays at 0.
    if (side.empty() || side.front().party->player == 0)
        return;
    report.set_id(side.front().party->player);
    report.set_name(players::name(request.as(side.front().party->player)));
    // Takes the first row that has a leader. Once the hero is set, later leaders are passed over.
    for (const Row& row : side.front().rows)
        if (row.leader && !report.has_heroid())
            setObjectId(report.mutable_heroid(), row.leader);
}

std::vector<PlayerId> playersOf(std::span<const Party> side)
{
    std::vector<PlayerId> found;
    for (const Party& party : side)
        if (party.player != 0 && std::ranges::find(found, party.player) == found.end())
            found.push_back(party.player);
    return found;
}

// A player's strength to others: the level of his castle. Monsters have that of their best soldiers.
int levelOf(Request& request, const std::vector<Fighters>& side)
{
    int level = 1;
    for (const Fighters& fighters : side) {
        if (fighters.party->player != 0)
            level = std::max(level, HostCity{request.as(fighters.party->player)}.castleLevel());
        else
            for (const Row& row : fighters.rows)
                level = std::max(level, row.troops.lv);
    }
    return level;
}

// Measures each party by the men it brought, not by those who survive, since counts aren't lowered
// by losses. Parties of 100 and 300 men have shares of 0.25 and 0.75.
std::vector<double> sharesOf(const std::vector<Fighters>& side)
{
    std::vector<double> shares;
    double all = 0;
    for (const Fighters& fighters : side) {
        double& men = shares.emplace_back(0);
        for (const Row& row : fighters.rows)
            men += static_cast<double>(row.troops.count);
        all += men;
    }
    // A side without any men would divide by zero, so each of its parties gets 1 instead.
    for (double& share : shares)
        share = all > 0 ? share / all : 1;
    return shares;
}

double shareOf(PlayerId player, const std::vector<Fighters>& side)
{
    const std::vector<double> shares = sharesOf(side);
    double own = 0;
    // A player may have several parties on one side, and their shares are added up.
    for (std::size_t i = 0; i < side.size(); ++i)
        own += side[i].party->player == player ? shares[i] : 0;
    return own;
}

void countStruck(const Request& player, const std::vector<Troops>& enemies)
{
    for (const Troops& row : enemies)
        if (row.lost > 0)
            deeds::count(player, TaskClass::KILL_ARMY, static_cast<double>(row.lost), 0, row.troop);
}

void countDeeds(Request& request, std::span<const Party> attackers, std::span<const Party> defenders, bool attackersWin,
                const std::vector<Troops>& attack, const std::vector<Troops>& defence)
{
    // Each player appears once in these lists, however many parties he has, so a battle counts
    // once for him. An empty list means that the side consists of monsters.
    const std::vector<PlayerId> outside = playersOf(attackers);
    const std::vector<PlayerId> inside = playersOf(defenders);
    for (const PlayerId id : outside) {
        const Request player = request.as(id);
        // Every player of a side is credited with all enemies struck by that side, not with a part
        // of them.
        countStruck(player, defence);
        if (!inside.empty())
            deeds::count(player, attackersWin ? CountedDeed::attackWon : CountedDeed::attackLost);
        if (attackersWin && !inside.empty())
            deeds::count(player, CountedDeed::playerDefeated);
        // A victory over monsters counts as one on the map only if the first attacking party isn't
        // a sortie.
        if (attackersWin && inside.empty() && attackers.front().army != troops::sortie) {
            deeds::count(player, CountedDeed::mapMonsterDefeated);
            deeds::count(player, TaskClass::KILL_MONSTER);
        }
    }
    for (const PlayerId id : inside) {
        const Request player = request.as(id);
        countStruck(player, attack);
        if (!outside.empty())
            deeds::count(player, attackersWin ? CountedDeed::defenceLost : CountedDeed::defenceWon);
        if (!attackersWin && !outside.empty())
            deeds::count(player, CountedDeed::playerDefeated);
    }
}

// How many enemies somebody has struck in his life stands beside his name.
const PlayerPart kills{[](const Request& request, tutorial::NotityPlayerPB& record) {
    record.set_kills(request.known<Progress>()->of({.targetClass = TaskClass::KILL_ARMY}));
}};

// Who attacks with a handful can't have hoped to win.
bool hasLostMany(const Request& loser, const std::vector<troops::Fate>& fates, std::span<const Party> parties)
{
    constexpr double many = 0.1;
    std::int64_t fallen = 0;
    // Fates are found by the index of their party, so both lists must belong to the same side.
    // With 10 struck and 80 men counted besides, 10 is more than a tenth of 90 and counts as many.
    // With 100 besides, it is less than a tenth of 110 and doesn't.
    for (std::size_t i = 0; i < parties.size(); ++i)
        if (parties[i].player == loser.player)
            for (const Soldiers* const soldiers : {&fates[i].dead, &fates[i].wounded})
                for (const auto& [troop, count] : *soldiers)
                    fallen += count;
    return static_cast<double>(fallen) >= many * static_cast<double>(fallen + troops::countAll(loser));
}

chests::Loser loserTo(PlayerId winner, const Battle& battle, const Party& defender)
{
    if (battle.result.isnpc())
        return chests::Loser::Monsters;
    // Only the owner of the wall can have beaten raiders. Allies who help him, and attackers who
    // win, have beaten a player.
    const bool isOnOwnWall = defender.army == 0 && winner == defender.player;
    return isOnOwnWall && siege::isRaid(battle.result.atkinfo().id(), winner) ? chests::Loser::Raiders : chests::Loser::Player;
}

// Who has lost much to another player may buy revenge, and who has attacked in vain is consoled.
void comfort(Request& request, const std::vector<PlayerId>& losers, const Battle& battle, std::span<const Party> attackers)
{
    for (const PlayerId player : losers) {
        Request loser = request.as(player);
        // The fates passed in are those of the attackers. They fit, because the losers are the
        // attackers whenever the first half of the test is false and the second is asked.
        if (!battle.result.isnpc() && (battle.attackersWin || hasLostMany(loser, battle.attackers, attackers)))
            shops::openRevenge(loser, objectCateID::PVPLOST_SHOP_ITEM);
        if (!battle.attackersWin)
            consolation::offer(loser);
    }
}

} // namespace

Battle battles::fight(Request& request, std::span<const Party> attackers, std::span<const Party> defenders, const RoundBattle::Field& field)
{
    // Both sides are gathered before anything is taken from anybody, so each party fights with all
    // it had at the start.
    std::vector<Fighters> outside = gather(request, attackers);
    std::vector<Fighters> inside = gather(request, defenders);
    std::vector<Troops> attack = line(outside);
    std::vector<Troops> defence = line(inside);
    // The fight leaves the losses in the merged rows. They have to be dealt out before anybody is
    // buried.
    auto outcome = RoundBattle::fight(attack, defence, field);
    shareLosses(outside, attack);
    shareLosses(inside, defence);

    Battle battle{.attackersWin = outcome.attackersWin, .shares = sharesOf(outside)};
    tutorial::MailBattleResultPB& result = battle.result;
    // One fate is added for each party in order, which keeps the fates in step with the parties.
    // The report needs the fate at once to write down the dead and wounded.
    for (const Fighters& fighters : outside)
        describe(request, *result.add_atkarmylist(), fighters, battle.attackers.emplace_back(bury(request, fighters, !battle.attackersWin)));
    for (const Fighters& fighters : inside)
        describe(request, *result.add_defarmylist(), fighters, battle.defenders.emplace_back(bury(request, fighters, battle.attackersWin)));

    const std::vector<PlayerId> outsiders = playersOf(attackers);
    const std::vector<PlayerId> insiders = playersOf(defenders);
    result.set_win(battle.attackersWin);
    // One side without players makes it a battle against monsters. Chests and revenge read this,
    // so it must be set before them.
    result.set_isnpc(outsiders.empty() || insiders.empty());
    describe(request, *result.mutable_atkinfo(), outside, RoundBattle::powerOf(attack));
    describe(request, *result.mutable_definfo(), inside, RoundBattle::powerOf(defence));
    tutorial::AllBattleRecordListPB record;
    // The IDs come from the descriptions of the two sides, so those have to be written first.
    outcome.record.set_atkplayerid(result.atkinfo().id());
    outcome.record.set_defplayerid(result.definfo().id());
    *record.add_battlerecordlistpb() = std::move(outcome.record);
    result.set_battlerecordid(battleRecords::keep(request, record));

    countDeeds(request, attackers, defenders, battle.attackersWin, attack, defence);
    // Nothing happens here if monsters win, as their list of players is empty. The first defender
    // is looked at for every winner, so there has to be at least one defending party when players
    // win.
    for (const PlayerId player : battle.attackersWin ? outsiders : insiders) {
        Request winner = request.as(player);
        chests::afterWin(winner, levelOf(request, battle.attackersWin ? inside : outside),
                         RoundBattle::lostShare(battle.attackersWin ? attack : defence), loserTo(player, battle, defenders.front()),
                         shareOf(player, battle.attackersWin ? outside : inside));
    }
    comfort(request, battle.attackersWin ? insiders : outsiders, battle, attackers);
    return battle;
}
