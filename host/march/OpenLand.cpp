/*
 * Decides what attackers meet on open ground: the monsters of a camp, or the armies that already
 * stand on the tile. The TileKind objects register reachMonster and camp for their kinds of tile,
 * so nothing calls these by name. Both ways lead through battles::fight and then countLeaders, so
 * that later steps find only the leaders who are still with their armies. Parties, shares and the
 * rows of the report are matched by the index of the army, so a band has to keep its order from
 * the fight to the report.
 */
#include "host/march/OpenLand.h"

#include "app/config/Certain.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/chat/Chat.h"
#include "host/city/Prison.h"
#include "host/core/Chance.h"
#include "host/core/Pairs.h"
#include "host/hero/Heroes.h"
#include "host/mail/PostOffice.h"
#include "host/world/World.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr RoundBattle::Field openField{.losesHeart = 0.5};

// Of what can't be divided, a share is a chance.
std::int64_t shareOf(double found, double share)
{
    // For example, 10 found at a share of 0.25 make 2.5: two for sure, and a third with a chance
    // of 0.5.
    const double whole = std::floor(found * share), rest = found * share - whole;
    return static_cast<std::int64_t>(whole) + (rest > 0 && chance::happens(rest));
}

// Each army finds one thing in the camp that they have taken.
void shareSpoils(Request& request, Band& band, Battle& battle, const MonsterRow& monster)
{
    const ResultList& rewards = monster.Reward;
    // Stands in the order of the rewards, because the index that is drawn picks the reward.
    std::vector<double> chances;
    for (const Result& reward : rewards)
        chances.push_back(reward.rate);
    for (std::size_t i = 0; i < band.size(); ++i) {
        Army& army = band[i];
        // A copy, since its value becomes the army's share below while the table has to stay as it
        // is.
        Result reward = rewards[chance::drawn(chances)];
        // A single thing at a share of 0.3 leaves the army with nothing seven times out of ten;
        // then neither its load nor the report changes.
        const std::int64_t found = shareOf(reward.value, battle.shares[i]);
        if (found == 0)
            continue;
        reward.value = static_cast<double>(found);
        army.load[reward.key] += found;
        if (ItemLibClassify::GetCateIDOID(reward.key) == objectCateID::GEM) {
            Request finder = request.about(army.player);
            chat::praise(finder, ChatCate::KillSaveGem, reward.key, monster.BlockID);
        }
        addPairs(*battle.result.mutable_atkarmylist(static_cast<int>(i))->mutable_foundlist(), std::array{reward});
        marches::keep(request, army);
    }
}

// An army's part goes by its share in the battle and is split evenly among its leaders: 1000 at a
// share of 0.5 with two leaders gives each 250, and the report says 500.
void teachLeaders(Request& request, const Band& band, std::span<const double> shares, double exp, tutorial::MailBattleResultPB& report)
{
    for (int i = 0; i < static_cast<int>(band.size()); ++i) {
        Request owner = request.as(band[std::size_t(i)].player);
        const auto& leaders = band[std::size_t(i)].leaders;
        const double own = exp * shares[std::size_t(i)];
        for (const Leader& leader : leaders)
            if (const auto hero = heroes::find(owner, leader.hero))
                heroes::teach(owner, *hero, own / static_cast<double>(leaders.size()));
        if (!leaders.empty() && i < report.atkarmylist_size())
            report.mutable_atkarmylist(i)->set_exp(std::llround(own));
    }
}

void reachMonster(Request& request, Band& band, const March& march)
{
    Ground ground = certain(world::find(request, march.target));
    const MonsterRow& monster = WorldMapLT::Monster().at(ground.block);
    Party camp;
    std::int64_t full = 0;
    std::int64_t standing = 0;
    for (const auto& [troop, lv, count] : monster.Troop) {
        // Progress is the part of the camp that earlier fights have left. Rounding up keeps at
        // least one of each troop that the table lists: 100 at 0.334 give 34.
        const std::int64_t left = std::llround(std::ceil(count * ground.progress));
        camp.monsters.push_back({troop, static_cast<int>(lv), left});
        full += std::llround(count);
        standing += left;
    }
    Battle battle = battles::fight(request, openLand::partiesOf(band), {&camp, 1}, openField);
    // Comes before the teaching, so that leaders who were lost in this fight learn nothing from
    // it.
    openLand::countLeaders(request, band);

    // Takes over troops and levels, then counts only the dead. Experience is thus paid for what
    // has fallen, even when the band loses.
    std::vector<RoundBattle::Troops> fallen = camp.monsters;
    for (RoundBattle::Troops& row : fallen) {
        const auto dead = battle.defenders.front().dead.find(row.troop);
        row.count = dead == battle.defenders.front().dead.end() ? 0 : dead->second;
        standing -= row.count;
    }
    *battle.result.mutable_pos() = march.target.point();
    battle.result.mutable_definfo()->set_id(ground.block);
    teachLeaders(request, band, battle.shares, RoundBattle::powerOf(fallen) * monster.ExpRatio, battle.result);
    if (battle.attackersWin) {
        shareSpoils(request, band, battle, monster);
        if (monster.Time > 0) {  // those that come for a day have a name
            Request winner = request.about(band.front().player);
            chat::announce(winner, ChatType::SYSTEM_MESSAGE_CHAT, ChatCate::KillMonster, {std::to_string(monster.BlockID)});
        }
        world::takeAway(request, ground);
    } else {
        // One number for the whole camp: with 50 of 200 left it is 0.25, and next time each troop
        // starts at a quarter, whichever had the losses. The lower bound keeps a camp that has won
        // from shrinking to nothing.
        ground.progress = std::max(0.01, static_cast<double>(standing) / static_cast<double>(full));
        world::put(request, ground);
    }
    // Stays last, because experience and spoils are written into the result above.
    mail::reportBattle(request, MessageType::MAIL_BATTLE_MONSTER, battle.result);
}
const TileKind monsters{MapBlockCate::Block_Monster, reachMonster};

// The whole band fights, but only its first army stays; the others are given nothing to do and so
// go home.
void camp(Request& request, Band& band, const March& march)
{
    if (openLand::take(request, band, march.target))
        marches::stay(request, band.front(), march.target, Stand::Ground);
}
// Both kinds share one handler, since take looks for itself who stands there on arrival.
const TileKind land{MapBlockCate::Block_Ldle, camp};
const TileKind camps{MapBlockCate::Block_BeStationed, camp};

} // namespace

namespace openLand {

std::vector<Party> partiesOf(std::span<const Army> armies)
{
    std::vector<Party> parties;
    for (const Army& army : armies)
        parties.push_back(marches::partyOf(army));
    return parties;
}

void countLeaders(Request& request, std::span<Army> armies)
{
    for (Army& army : armies) {
        const Request owner = request.about(army.player);
        // Judges by the hero's state, so whatever changes that state after a battle has to run
        // before this.
        std::erase_if(army.leaders, [&](const Leader& leader) {
            const auto hero = heroes::find(owner, leader.hero);
            return !hero || hero->state() != HeroState::InMarch;
        });
        marches::keep(request, army);
    }
}

bool take(Request& request, Band& band, const Tile& tile)
{
    Band holders = marches::standingOn(request, tile);
    // Without holders there is neither a battle nor a letter.
    if (holders.empty())
        return true;
    Battle battle = battles::fight(request, partiesOf(band), partiesOf(holders), openField);
    *battle.result.mutable_pos() = tile.point();
    mail::reportBattle(request, MessageType::MAIL_BATTLE_RESULT, battle.result);
    // Must come before the counting of leaders, which drops those who are no longer on the march.
    prison::catchLeader(request, battle.result);
    countLeaders(request, band);
    countLeaders(request, holders);
    // leave is given only the id, so the leaders must have been kept before. Holders who have won
    // stay where they are.
    if (battle.attackersWin)
        for (const Army& army : holders)
            marches::leave(request, army.id);
    return battle.attackersWin;
}

}
