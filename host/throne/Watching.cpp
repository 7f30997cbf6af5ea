/*
 * Shows the throne sites and their guardians on the world map, and answers what players ask about
 * them. The tile part fills a map block for each site or guardian inside the requested area; the
 * three handlers list a garrison, scout a target for silver, and send a standing army from one
 * site to another. They look sites up anew through throne::find and armies through marches, and
 * keep no state here. The handlers count on refuse ending the request, since the lines after a
 * check use what it has just established.
 */
#include "host/throne/Sites.h"
#include "host/throne/Throne.h"

#include "app/config/Certain.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/alliance/Alliances.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/march/Marches.h"
#include "host/march/Scouts.h"

#include <algorithm>

using throne::Site;

namespace {

// While a war runs this is that war's own time; otherwise the countdown starts now and ends when
// the next war begins.
tutorial::TimeInfoPB warTime(HostTime now)
{
    if (const auto running = throne::war(now))
        return running->info(now);
    const auto next = calendar::next(Season::Throne, now);
    return due::info(now, now, next->begin);
}

void fillSite(const Request& request, const Site& site, tutorial::BlockDataPB& block)
{
    const bool isWar = throne::war(request.now).has_value();
    auto& state = *block.mutable_thronedata();
    state.set_throneid(site.id);
    state.set_status(isWar ? ThroneState::ThroneState_ActivityStart : ThroneState::ThroneState_ActivityNotStart);
    *state.mutable_wartimeinfo() = warTime(request.now);
    for (const Army& army : marches::standingOn(request, site.tile)) {
        auto* const owner = state.add_thronearmydata();
        owner->set_armyid(army.id);
        owner->set_playerid(army.player);
        setObjectId(owner->mutable_cityid(), cityID);
    }
    // Outside a war only the Throne itself names a king, and the occupant is his alliance. 0
    // stands for nobody in both fields.
    if (!isWar) {
        const PlayerId king = site.id == Thorne::Throne ? throne::kingOf(request, site.tile.kingdom) : 0;
        state.set_occupantkingid(king);
        state.set_occupant(king ? alliances::of(request.db(), king) : 0);
        return;
    }
    state.set_occupant(site.occupant);
    // A site that nobody holds has no holder and gathers no honour, so the fields below stay
    // unset.
    if (site.occupant == 0)
        return;
    state.set_occupantkingid(throne::holderOf(request, site));
    state.set_occupanthonor(throne::honour(request, site.tile.kingdom, site.occupant));
    // The end of the honour period that is running: whole periods since the site was taken, plus
    // one. If a period were 10 minutes and the site was taken 25 minutes ago, 25 / 10 + 1 gives 3,
    // so the countdown spans minutes 20 to 30.
    const HostTime step = site.since + ((request.now - site.since) / throne::honourTime + 1) * throne::honourTime;
    *state.mutable_addhonortimeinfo() = due::info(request.now, step - throne::honourTime, step);
}

void fillGuardian(const Request& request, const Ground& ground, tutorial::BlockDataPB& block)
{
    auto& state = *block.mutable_thronedata();
    const auto running = throne::war(request.now);
    // A guardian waits for one of two reasons: its ground has a time still to come, or no war is
    // on. Where both hold, the countdown below follows the ground's time and not the war's.
    const bool rests = ground.until > request.now || !running;
    state.set_status(rests ? ThroneState::RefreshWait : ThroneState::AtkWait);
    *state.mutable_wartimeinfo() = ground.until > request.now ? due::info(request.now, request.now, ground.until) : warTime(request.now);
    if (ground.until > request.now)
        block.set_progress(0);  // it lies on the ground
}

const TilePart tiles{[](const Request& request, const Area& area, TilePart::Blocks& blocks) {
    // The tables give x and y alone; the kingdom comes from the area, so one layout serves
    // whichever kingdom is looked at.
    for (const ThroneSite& each : L_Throne())
        if (const Tile tile{area.from.kingdom, each.x, each.y}; area.contains(tile))
            blocks.fill(tile, [&](auto& block) { fillSite(request, throne::find(request, tile.kingdom, each.BlockID), block); });
    // A site gets its block even if nobody holds it, but a guardian is shown only where the world
    // has ground at its tile.
    for (const GuardianRow& each : L_Guardian())
        if (const Tile tile{area.from.kingdom, each.x, each.y}; area.contains(tile))
            if (const auto ground = world::find(request, tile))
                blocks.fill(tile, [&](auto& block) { fillGuardian(request, *ground, block); });
}};

// Unlike the map block, this also lists the troops of each army. Both callers therefore check
// first: tellGarrison wants the player's alliance to hold the site, scout wants silver.
void describe(const Request& request, const Site& site, tutorial::ThroneDataPB& answer)
{
    for (const Army& army : marches::standingOn(request, site.tile)) {
        auto* const entry = answer.add_thronearmydata();
        entry->set_armyid(army.id);
        entry->set_playerid(army.player);
        marches::describe(request, army, *entry->mutable_trooplist());
    }
}

void describe(const std::vector<RoundBattle::Troops>& guards, tutorial::ThroneDataPB& answer)
{
    for (const RoundBattle::Troops& guard : guards) {
        auto* const row = answer.add_npctrooplsit();
        row->set_troopid(guard.troop);
        row->set_lv(guard.lv);
        row->set_count(guard.count);
    }
}

// Only those who hold a site know for nothing who stands there.
void tellGarrison(Request& request, const tutorial::ThroneDataPB& wish)
{
    tutorial::ThroneDataPB answer;
    answer.set_throneid(wish.throneid());
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    // Checked before find, so that only ids of real sites are looked up.
    if (!throne::isKnown(wish.throneid()))
        request.refuse(answer, ErrDefine::Err_March_Target);
    const Site site = throne::find(request, world::cityOf(request).kingdom, wish.throneid());
    // The test for 0 matters: an unheld site has occupant 0 as well, and a player without an
    // alliance would otherwise pass as its holder.
    if (alliance == 0 || site.occupant != alliance)
        request.refuse(answer, ErrDefine::Err_March_Target);
    describe(request, site, answer);
    request.reply(answer);
}

void scout(Request& request, const tutorial::ThroneDataPB& wish)
{
    tutorial::ThroneDataPB answer;
    answer.set_throneid(wish.throneid());
    answer.set_otherthroneid(wish.otherthroneid());
    const int kingdom = world::cityOf(request).kingdom;
    // The target may come in either field; throneid wins if both are set.
    const int aim = wish.throneid() != 0 ? wish.throneid() : wish.otherthroneid();
    const auto guardian = std::ranges::find(L_Guardian(), aim, &GuardianRow::BlockID);
    if (!throne::war(request.now) || (!throne::isKnown(aim) && guardian == L_Guardian().end()))
        request.refuse(answer, ErrDefine::Err_March_Target);
    // The guardian may be dereferenced here, since the check above lets an aim through only if it
    // is a known site or was found in L_Guardian.
    const Tile tile = throne::isKnown(aim) ? throne::find(request, kingdom, aim).tile : Tile{kingdom, guardian->x, guardian->y};
    // Silver is taken after the target is known to be valid, as the price depends on its tile.
    if (!Goods{request}.pay(objectCateID::SILVER, static_cast<double>(scouts::priceOf(request, tile))))
        request.refuse(answer, ErrDefine::Err_Silver);
    if (throne::isKnown(aim)) {
        const Site site = throne::find(request, kingdom, aim);
        describe(throne::guardsOf(request, site), answer);
        describe(request, site, answer);
    } else {
        // A guardian has no armies of players to list, only its own men, whose number follows from
        // the progress kept on its ground.
        describe(throne::menOf(*guardian, certain(world::find(request, tile)).progress), answer);
    }
    request.reply(answer);
}

void moveOn(Request& request, const tutorial::ThroneDataPB& wish)
{
    tutorial::ThroneDataPB answer;
    answer.set_throneid(wish.throneid());
    answer.set_otherthroneid(wish.otherthroneid());
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    // Exactly one army may be named. None or several leave this empty, which is refused below as
    // Err_March_Gone once the sites have been checked.
    const auto army = wish.thronearmydata_size() == 1 ? marches::find(request, wish.thronearmydata(0).armyid()) : std::nullopt;
    if (!throne::war(request.now) || !throne::isKnown(wish.otherthroneid()) || !throne::isKnown(wish.throneid()) ||
        wish.throneid() == wish.otherthroneid())
        refuse(ErrDefine::Err_March_Target);
    const Tile from = throne::find(request, world::cityOf(request).kingdom, wish.throneid()).tile;
    // The army must be the player's own and stand on the ground of the very site he names, so an
    // army on the march or at another site cannot be redirected.
    if (!army || army->player != request.player || army->stand != Stand::Ground || army->tile != from)
        refuse(ErrDefine::Err_March_Gone);
    // The target is looked up in the kingdom the army stands in, so this never leads into another
    // one.
    marches::moveOn(request, *army, throne::find(request, from.kingdom, wish.otherthroneid()).tile, BattleQueue_Cate::BattleQueue_Battle);
    request.reply(answer);
}

// Scouting is answered like a garrison request, as both fill the same fields of ThroneDataPB.
const Feature watching{"",
                       {{{CMD_WORLD_MAP_MODULE, CTS_GET_THRONE_ARMY_INFO}, handle(tellGarrison)},
                        {{CMD_WORLD_MAP_MODULE, CTS_INVESTIGATE_THRONE_ARMY_INFO}, handle(scout).answeredLike(CTS_GET_THRONE_ARMY_INFO)},
                        {{CMD_WORLD_MAP_MODULE, CTS_MOVE_TO_OTHER_THRONE}, handle(moveOn)}}};

} // namespace
