/*
 * Keeps four answers of the host about the arena (base data, ladder, rewards, log) and, beside
 * them, the teams, opponents and battle records that arrive on their own. Requests go out through
 * the Req methods; answers and pushes change the state first and then send an ArenaEvent, after
 * which the screens read through the getters. A battle to be watched passes through choose(),
 * whether it was just fought, fetched or already known. Refresh() forgets the answers and what was
 * gathered around them.
 */
#include "app/models/arena/ArenaMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/models/vip/OwnVip.h"
#include "engine/base/LookUp.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<ArenaMgr> arena;

constexpr int ladderGroup = CMD_GAME_ARENA_MODULE, ownGroup = CMD_GAME_ARENA_IN_MAIN_MODULE;

}

ArenaMgr::ArenaMgr(Svrconn& svrconn)
    : base_(svrconn, ownGroup, CTS_ARENA_DATA_REQUEST),
      ladder_(svrconn, ladderGroup, CTS_ARENA_CHALLENGEINFO_REQUEST),
      rewards_(svrconn, ladderGroup, CTS_ARENA_REWARDINFO_REQUEST),
      log_(svrconn, ownGroup, CTS_ARENA_BATTLE_RECORDLIST)
{
    // A refusal changes nothing here: the teams and the rest stay as they were.
    baseCame_ = base_.came().connect([this](bool isRefused) {
        if (isRefused)
            return;
        // The new answer brings its own cooldown. If the flag stayed set, restLeft() would go on
        // returning 0.
        isRested_ = false;
        // The teams are kept apart from base_ because takeFormations() replaces them without new
        // base data.
        teams_ = base_->heroformations();
        dispatchModuleEvent({ArenaEvent::State});
    });
    // This is told after a refusal too, so a listener has to ask hasLog() before it takes an empty
    // list for an empty log.
    logCame_ = log_.came().connect([this](bool) { dispatchModuleEvent({ArenaEvent::Log}); });
    callbacks_ = svrconn.addcmdcbtable({
        {ownGroup, STC_ARENA_COOLDOWN_TIME, this, &ArenaMgr::rested},
        {ladderGroup, STC_REQUEST_ARENA_RANK_DATA, this, &ArenaMgr::takeRankChange},
        {ownGroup, answerOf(CTS_REQUEST_ARENA_FORMATION_DATA), this, &ArenaMgr::takeFormations},
        {CMD_NOTITY_MODULE, STC_NOTITY_PVEHEROTEAMDATA, this, &ArenaMgr::takeTeams},
    });
}

// isRested_ needs no reset: without base_ restLeft() is 0 anyway, and the next accepted base data
// clears the flag.
void ArenaMgr::Refresh()
{
    base_.forget();
    ladder_.forget();
    rewards_.forget();
    log_.forget();
    others_.clear();
    records_.clear();
    teams_.Clear();
    rankChange_.Clear();
    othersAsked_.reset();
}

void ArenaMgr::ReqArenaChallengeListMgr(Opponents whom)
{
    tutorial::RankListPB wish;
    wish.set_needrefresh(whom == Opponents::Others);
    ladder_.ask(wish);
    // The wait runs from the question, not from its answer, and only a wish for other opponents
    // starts it; asking for the same ladder again costs nothing.
    if (whom == Opponents::Others)
        othersAsked_ = engine::scheduler().clock().now();
}

void ArenaMgr::ReqArenaCountMgr() const
{
    // The reply serves as a signal only. The counts are read from base_, which therefore has to be
    // asked again.
    CmdPB::ask<tutorial::ArenaPlayerBaseData>(ownGroup, CTS_ADD_ARENA_COUNT, [this] { base_.ask(); });
}

void ArenaMgr::ReqArenaCollCleanMgr()
{
    CmdPB::ask<tutorial::TimeInfoPB>(ownGroup, CTS_ARENA_COOL_CLEAR, [this] { rested(); });
}

void ArenaMgr::rested()
{
    // The remaining time in base_ is left as it is; the flag overrules it until new base data
    // comes. Both the paid clearing and the host's own push end here.
    isRested_ = true;
    dispatchModuleEvent({ArenaEvent::State});
}

void ArenaMgr::ReqArenaRefreShop() const
{
    // The goods are requested after the reply, since a question sent along with the refresh could
    // still bring the old ones.
    CmdPB::ask<tutorial::ArenaPlayerBaseData>(ownGroup, CTS_ARENA_REQUEST_REFRESHSHOP, [] { shopMgr().ReqShopInfo(objectCateID::SHOP_ARENA); });
}

void ArenaMgr::ReqArenaRankListMgr() const
{
    CmdPB::ask(ladderGroup, CTS_ARENA_RANKINFO_REQUEST);
}

void ArenaMgr::takeFormations(const tutorial::HeroFormationsSaveConfigPB& teams)
{
    // An answer without teams keeps the known ones, but State is sent in either case.
    if (!teams.formationsdata().empty())
        teams_ = teams;
    dispatchModuleEvent({ArenaEvent::State});
}

void ArenaMgr::ReqArenaFormationMgr(const std::vector<ObjectId>& heroes)
{
    tutorial::HeroFormationsPB wish;
    for (const ObjectId hero : heroes)
        setObjectId(wish.add_heroid(), hero);
    // The tip belongs to saving only; teams that reach takeFormations() by the callback table come
    // without it.
    const auto take = [this](const tutorial::HeroFormationsSaveConfigPB& teams) {
        takeFormations(teams);
        ErrHandle::PopupTip({.content = textOf("arena_set_hero_ok")});
    };
    CmdPB::ask<tutorial::HeroFormationsSaveConfigPB>(ownGroup, CTS_MODIFY_ARENA_FORMATION, wish, take);
}

void ArenaMgr::ReqArenaBattleMgr(std::int64_t enemy, int rank, const std::vector<ObjectId>& heroes)
{
    tutorial::ArenaBattlePB wish;
    wish.set_enemyid(enemy);
    wish.set_defrank(rank);
    for (const ObjectId hero : heroes)
        setObjectId(wish.add_heroid(), hero);
    const auto show = [this](const tutorial::ArenaBattlePB& reply) {
        // A battle just fought isn't put into records_, so watching it later by its key asks the
        // host.
        choose(std::make_shared<const tutorial::PVEBattleRecordPB>(reply.battlerecord()), false);
    };
    CmdPB::ask<tutorial::ArenaBattlePB>(ownGroup, CTS_ENTER_ARENA_BATTLE, wish, show, [this](const tutorial::ArenaBattlePB& reply) {
        dispatchModuleEvent({ArenaEvent::Refused});
        ReqArenaChallengeListMgr();  // perhaps somebody has moved
        ErrHandle::Handle(reply.err());
    });
}

void ArenaMgr::ReqArenaShareBattle(const std::string& battleKey) const
{
    tutorial::PVEBattleRecordPB wish;
    wish.set_battlekey(battleKey);
    CmdPB::ask<tutorial::PVEBattleRecordPB>(ownGroup, CTS_ARENA_SHARE_BATTLE_RECORD, wish);
}

// The ladder always comes before those who stand on it.
void ArenaMgr::takeTeams(const tutorial::NotityArenaTeamListPB& push)
{
    // The assignment yields the stored copy, so the readable name is written there and the push
    // stays untouched. A later team of the same player replaces the earlier one.
    for (const auto& team : push.listdata())
        (others_[team.playerid()] = team).set_playername(firstNames::read(team.playername()));
    // This event speaks for the ladder as well, whose own arrival isn't told.
    dispatchModuleEvent({ArenaEvent::Opponents});
}

void ArenaMgr::takeRankChange(const tutorial::NotityArenaRankData& push)
{
    rankChange_ = push;
    // A larger number is a worse place: falling from 5 to 8 asks for the ladder anew, climbing
    // from 8 to 5 doesn't.
    if (push.rank() > push.prerank())  // somebody has beaten him, so others stand above him now
        ReqArenaChallengeListMgr();
}

void ArenaMgr::choose(std::shared_ptr<const tutorial::PVEBattleRecordPB> record, bool isStored)
{
    // Record and flag are both set before the event, because listeners read the two together.
    record_ = std::move(record);
    isStored_ = isStored;
    dispatchModuleEvent({ArenaEvent::Record});
}

bool ArenaMgr::getBattleRecordData(const std::string& battleKey)
{
    const auto known = records_.find(battleKey);
    // An unknown key returns false without any event, which lets watch() go on to the host.
    if (known == records_.end())
        return false;
    choose(known->second, true);
    return true;
}

void ArenaMgr::watch(const std::string& battleKey)
{
    if (getBattleRecordData(battleKey))
        return;
    screens().startWaiting();
    tutorial::PVEBattleRecordPB wish;
    wish.set_battlekey(battleKey);
    const auto show = [this](const std::shared_ptr<tutorial::PVEBattleRecordPB>& record) {
        // Keeping the record before it is shown lets the next watch() with this key do without a
        // request.
        records_[record->battlekey()] = record;
        choose(record, true);
    };
    CmdPB::ask<tutorial::PVEBattleRecordPB>(ownGroup, CTS_ARENA_REQUEST_BATTLE_SINGLE, wish, show);
}

std::int64_t ArenaMgr::restLeft() const
{
    return base_ && !isRested_ ? base_.left(base_->cooldowntimeinfo().remaining()) : 0;
}

std::int64_t ArenaMgr::getChangeCoolTime() const
{
    constexpr std::chrono::seconds heraldsNeed{10};
    if (!othersAsked_)
        return 0;
    // Asked at second 100, at 103.2 there are 6.8 seconds left, given as 7. Rounding up keeps 0
    // from appearing before the wait is over, and after second 110 the negative rest becomes 0.
    const auto left = *othersAsked_ + heraldsNeed - engine::scheduler().clock().now();
    return std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(left).count());
}

const ArenaBaseDataRow& ArenaMgr::rules()
{
    return VIPLT::GetArenaBaseDataByVip(ownVip::level(), ownVip::IsVipActive());
}

std::vector<const tutorial::ArenaRankEntry*> ArenaMgr::opponents() const
{
    // The pointers lead into the answer held by ladder_, so they are for use at once and not to be
    // kept beyond the next answer or Refresh().
    std::vector<const tutorial::ArenaRankEntry*> found;
    if (ladder_)
        for (const auto& entry : ladder_->curchallengeranklist())
            if (entry.playerid() != playerMgr().GetPlayerid())
                found.push_back(&entry);
    return found;
}

const tutorial::ArenaRankEntry* ArenaMgr::ownEntry() const
{
    if (ladder_)
        for (const auto& entry : ladder_->curchallengeranklist())
            if (entry.playerid() == playerMgr().GetPlayerid())
                return &entry;
    return nullptr;
}

const tutorial::ArenaTeamData* ArenaMgr::getOtherPlayerDataEx(std::int64_t player) const
{
    return engine::lookUp(others_, player);
}

std::vector<ObjectId> ArenaMgr::formation(arenaTroopType kind) const
{
    // Heroes keep the order of the message; without a team of this kind the list is empty.
    std::vector<ObjectId> heroes;
    for (const auto& team : teams_.formationsdata())
        if (team.index() == kind)
            for (const auto& id : team.heroid())
                heroes.push_back(toObjectId(id));
    return heroes;
}

std::vector<tutorial::ArenaLogEntry> ArenaMgr::battlerecordList() const
{
    if (!log_)
        return {};
    return {log_->battlerecordlist().begin(), log_->battlerecordlist().end()};
}

ArenaMgr& arenaMgr()
{
    return gModuleMgr.sharedMgr<ArenaMgr>();
}
