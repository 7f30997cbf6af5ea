#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Table.h"
#include "app/config/vip/VIPLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/battle/HRecordWire.h"
#include "app/logic/player/People.h"
#include "app/logic/trials/FightArmy.h"
#include "host/alliance/Alliances.h"
#include "host/arena/ArenaTeams.h"
#include "host/chat/Chat.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/equip/Equipment.h"
#include "host/hero/Heroes.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"
#include "host/shop/Shops.h"
#include "host/vip/Vip.h"

#include <algorithm>
#include <cmath>
#include <set>

#include <fmt/core.h>

// A ladder of five thousand places. Whoever beats somebody above him takes his place.
namespace {

using HBattleWholeDefine::HArmyCate;

constexpr std::size_t mostHeroes = 5;
constexpr int logLength = 20;
constexpr std::chrono::days recordsAreKept{14};
constexpr int renewalPrice = 50;
constexpr int longStreak = 10, longWayUp = 50;  // that people talk about

struct RankRewardRow {
    int Min, Max;
    PairList Reward;

    static RankRewardRow read(const TableRow& row) { return {row.integer("Min"), row.integer("Max"), row.pairs("Reward")}; }
};
const std::vector<RankRewardRow>& rankRewards()
{
    static const auto rows = readRows<RankRewardRow>("L_ArenaRankReward");
    return rows;
}

// One player's place and what belongs to it.
struct Fighter {
    int rank = 0, best = 0, wins = 0, streak = 0;
    int used = 0, bought = 0;  // fights of today
    tutorial::HeroFormationsSaveConfigPB teams;
    tutorial::RankListPB offered;  // whom he may challenge
};

bool findHolder(engine::Database& db, int rank, PlayerId& player)
{
    auto row = db.query("SELECT player FROM arena_fighter WHERE rank = ?", rank);
    player = row.step() ? row.get<PlayerId>(0) : 0;
    return player != 0;
}

PlayerId holderOf(const Request& request, int rank)
{
    PlayerId player;
    return findHolder(request.db(), rank, player) ? player : arena::madeUpAt(request, rank);
}

void keep(const Request& request, const Fighter& fighter)
{
    request.db().run("INSERT OR REPLACE INTO arena_fighter (player, rank, best, wins, streak, day, used, bought, teams, offered) "
                     "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                     request.player, fighter.rank, fighter.best, fighter.wins, fighter.streak, players::dayOf(request.now), fighter.used,
                     fighter.bought, fighter.teams.SerializeAsString(), fighter.offered.SerializeAsString());
}

HostTime untilMidnight(const Request& request)
{
    return std::chrono::days{players::dayOf(request.now) + 1} - request.now;
}

std::optional<Fighter> find(const Request& request)
{
    auto row = request.db().query("SELECT rank, best, wins, streak, day, used, bought, teams, offered FROM arena_fighter WHERE player = ?",
                                  request.player);
    if (!row.step())
        return std::nullopt;
    const bool isOfToday = row.get<std::int64_t>(4) == players::dayOf(request.now);
    Fighter fighter{.rank = row.get<int>(0),
                    .best = row.get<int>(1),
                    .wins = row.get<int>(2),
                    .streak = row.get<int>(3),
                    .used = isOfToday ? row.get<int>(5) : 0,
                    .bought = isOfToday ? row.get<int>(6) : 0};
    fighter.teams.ParseFromString(row.get<std::string>(7));
    fighter.offered.ParseFromString(row.get<std::string>(8));
    return fighter;
}

// Whoever comes for the first time takes the lowest place where no player stands.
Fighter enrolled(const Request& request)
{
    if (auto known = find(request))
        return *std::move(known);
    Fighter fighter{.rank = arena::places};
    for (PlayerId somebody = 0; fighter.rank > 0 && findHolder(request.db(), fighter.rank, somebody);)
        --fighter.rank;
    if (fighter.rank == 0) {  // the ladder is full, and he waits below it
        auto last = request.db().query("SELECT MAX(rank) FROM arena_fighter");
        last.step();
        fighter.rank = last.get<int>(0) + 1;
    }
    fighter.best = fighter.rank;
    keep(request, fighter);
    due::begin(request, HostDueKind::ArenaPrize, untilMidnight(request));
    return fighter;
}

const ArenaBaseDataRow& rules(const Request& request)
{
    return VIPLT::GetArenaBaseDataByVip(vip::level(request), vip::isActive(request));
}

int fightsLeft(const Request& request, const Fighter& fighter)
{
    return std::max(0, rules(request).FreeChallengeCount + fighter.bought - fighter.used);
}

// Teams -------------------------------------------------------------------------------------------------------------------

const tutorial::HeroFormationsPB* formation(const Fighter& fighter, int kind)
{
    for (const auto& team : fighter.teams.formationsdata())
        if (team.index() == kind)
            return &team;
    return nullptr;
}

void setFormation(Fighter& fighter, int kind, const google::protobuf::RepeatedPtrField<tutorial::ObjectID>& heroes)
{
    tutorial::HeroFormationsPB* team = const_cast<tutorial::HeroFormationsPB*>(formation(fighter, kind));
    if (!team)
        team = fighter.teams.add_formationsdata();
    team->set_index(kind);
    *team->mutable_heroid() = heroes;
}

// Whoever never chose is defended by his first heroes.
arena::Team defenders(const Request& owner)
{
    arena::Team team;
    const auto add = [&](const Hero& hero) {
        if (team.size() < mostHeroes)
            equipment::describe(owner, hero, team.emplace_back());
    };
    const auto fighter = find(owner);
    if (const auto* const chosen = fighter ? formation(*fighter, arenaTroopType::DefArmy) : nullptr)
        for (const auto& id : chosen->heroid())
            if (const auto hero = heroes::find(owner, toObjectId(id)))
                add(*hero);
    if (team.empty())
        for (const Hero& hero : heroes::all(owner))
            add(hero);
    sortForStage(team);
    return team;
}

arena::Team teamOf(const Request& request, PlayerId fighter)
{
    return people::isMadeUp(fighter) ? arena::madeUpTeam(arena::rankOfMadeUp(fighter)) : defenders(request.about(fighter));
}

std::string nameOf(const Request& request, PlayerId fighter, const arena::Team& team)
{
    if (!people::isMadeUp(fighter))
        return players::name(request.about(fighter));
    const auto best = std::ranges::max_element(team, {}, arena::powerOf);
    return best == team.end() ? std::string{} : DescriptionLT::GetName(best->heroid().objectid());
}

void describeTeam(const Request& request, PlayerId fighter, tutorial::ArenaTeamData& data)
{
    const arena::Team team = teamOf(request, fighter);
    data.set_playerid(fighter);
    data.set_playername(nameOf(request, fighter, team));
    std::int64_t power = 0;
    for (const auto& hero : team) {
        *data.add_herodata() = arena::shortOf(hero);
        power += data.herodata(data.herodata_size() - 1).pvepower();
    }
    data.set_formationpower(power);
    if (people::isMadeUp(fighter))
        return;
    data.set_aid(alliances::of(request.db(), fighter));
    data.set_inalliance(data.aid() != 0);
}

void tellTeams(Request& request, const std::vector<PlayerId>& fighters)
{
    tutorial::NotityArenaTeamListPB teams;
    for (const PlayerId fighter : fighters)
        describeTeam(request, fighter, *teams.add_listdata());
    request.push(CMD_NOTITY_MODULE, STC_NOTITY_PVEHEROTEAMDATA, teams);
}

// Whoever stands high on the ladder, by the power of the team that defends his place.
void rankTeams(Request& request, tutorial::RankingListPB& list)
{
    constexpr int places = 100;
    std::vector<PlayerId> fighters;
    for (int rank = 1; rank <= places; ++rank)
        fighters.push_back(holderOf(request, rank));
    if (std::ranges::find(fighters, request.player) == fighters.end() && find(request))
        fighters.push_back(request.player);
    for (const PlayerId fighter : fighters) {
        auto& entry = *list.add_rankinglist();
        arena::Team team = teamOf(request, fighter);
        std::ranges::stable_sort(team, std::greater{}, arena::powerOf);
        rankings::describe(request, fighter, entry);
        entry.set_name(nameOf(request, fighter, team));
        double power = 0;
        for (const auto& hero : team) {
            const tutorial::ArenaHeroData data = arena::shortOf(hero);
            power += static_cast<double>(data.pvepower());
            auto& member = *entry.add_pveherodata();
            member.set_heroid(data.heroid().objectid());
            member.set_pvelayer(data.pvelayer());
            member.set_pvelv(data.pvelv());
            member.set_pvestar(data.pvestar());
        }
        entry.set_score(power);
    }
    std::stable_sort(list.mutable_rankinglist()->begin(), list.mutable_rankinglist()->end(),
                     [](const auto& a, const auto& b) { return a.score() > b.score(); });
    for (int i = 0; i < list.rankinglist_size(); ++i) {
        list.mutable_rankinglist(i)->set_ranking(i + 1);
        if (list.rankinglist(i).id() == request.player)
            list.set_myranking(i + 1);
    }
}
const RankingSource byTeams{RankingListType::RL_PVEHero_ArenaTeamPowerRank_Cross, rankTeams};

// The ladder --------------------------------------------------------------------------------------------------------------

// One far above, one above, one just above; near the top whoever stands next.
void drawOpponents(const Request& request, Fighter& fighter)
{
    fighter.offered.clear_curchallengeranklist();
    const auto nameAt = [&](int rank) {
        const PlayerId holder = holderOf(request, rank);
        return nameOf(request, holder, teamOf(request, holder));
    };
    std::vector<int> ranks;
    std::set<std::string> names;  // three of one name look like a fault
    for (const auto& [least, most] : {std::pair{45, 62}, {65, 80}, {83, 98}}) {
        int rank = 0;
        for (int tries = 10; tries > 0 && (rank == 0 || names.contains(nameAt(rank))); --tries)
            rank = std::max(1, fighter.rank * chance::between(least, most) / 100);
        while (rank == fighter.rank || std::ranges::find(ranks, rank) != ranks.end())
            ++rank;
        ranks.push_back(rank);
        names.insert(nameAt(rank));
    }
    std::ranges::sort(ranks);
    for (const int rank : ranks) {
        auto& entry = *fighter.offered.add_curchallengeranklist();
        entry.set_playerid(holderOf(request, rank));
        entry.set_playerrank(rank);
    }
}

bool stillStand(const Request& request, const Fighter& fighter)
{
    return !fighter.offered.curchallengeranklist().empty() &&
           std::ranges::all_of(fighter.offered.curchallengeranklist(), [&](const tutorial::ArenaRankEntry& entry) {
               return entry.playerrank() != fighter.rank && holderOf(request, entry.playerrank()) == entry.playerid();
           });
}

void tellLadder(Request& request, Fighter& fighter, bool isNew)
{
    if (isNew || !stillStand(request, fighter)) {
        drawOpponents(request, fighter);
        keep(request, fighter);
    }
    tutorial::RankListPB list = fighter.offered;
    list.set_currank(fighter.rank);
    list.set_rewardcd(std::chrono::ceil<std::chrono::seconds>(untilMidnight(request)).count());
    std::vector<PlayerId> opponents;
    for (auto& entry : *list.mutable_curchallengeranklist()) {
        opponents.push_back(entry.playerid());
        if (const auto other = people::isMadeUp(entry.playerid()) ? std::nullopt : find(request.about(entry.playerid())))
            entry.set_victorynum(other->wins);
    }
    auto& own = *list.add_curchallengeranklist();
    own.set_playerid(request.player);
    own.set_playerrank(fighter.rank);
    own.set_hisrank(fighter.best);
    own.set_winningstreak(fighter.streak);
    own.set_victorynum(fighter.wins);
    request.push(CMD_GAME_ARENA_MODULE, STC_ARENA_CHALLENGEINFO_REQUEST_BACK, list);
    tellTeams(request, opponents);
}

void askLadder(Request& request, const tutorial::RankListPB& wish)
{
    Fighter fighter = enrolled(request);
    tellLadder(request, fighter, wish.needrefresh());
}

tutorial::ArenaPlayerBaseData baseData(const Request& request, const Fighter& fighter)
{
    tutorial::ArenaPlayerBaseData data;
    data.set_challengecount(fightsLeft(request, fighter));
    data.set_buychallengecountlimitcount(fighter.bought);
    if (const auto rest = due::findKind(request, HostDueKind::ArenaRest))
        *data.mutable_cooldowntimeinfo() = rest->info(request.now);
    *data.mutable_refreshshoptimeinfo() = due::info(request.now, request.now, request.now + untilMidnight(request));
    auto& price = *data.add_refreshcond();
    price.set_key(objectCateID::Arena_Money);
    price.set_value(renewalPrice);
    *data.mutable_heroformations() = fighter.teams;
    return data;
}

void askBaseData(Request& request)
{
    const Fighter fighter = enrolled(request);
    request.reply(STC_ARENA_DATA_REQUEST_BACK, baseData(request, fighter));
}

void buyFight(Request& request)
{
    Fighter fighter = enrolled(request);
    const ArenaBaseDataRow& rule = rules(request);
    if (fighter.bought >= rule.BuyChallengeLimitCount)
        request.refuse(STC_ADD_ARENA_COUNT_BACK, baseData(request, fighter), ErrDefine::Err_Arena_ChallengeCount_Buy_LimitCount);
    if (!Goods{request}.pay(objectCateID::GOLD, rule.BuyChallengeCountNeedMoney))
        request.refuse(STC_ADD_ARENA_COUNT_BACK, baseData(request, fighter), ErrDefine::Err_Gold);
    ++fighter.bought;
    keep(request, fighter);
    request.reply(STC_ADD_ARENA_COUNT_BACK, baseData(request, fighter));
}

void restAtOnce(Request& request)
{
    const auto rest = due::findKind(request, HostDueKind::ArenaRest);
    if (rest && !Goods{request}.pay(objectCateID::GOLD, rules(request).ClearCoolTimeCost))
        request.refuse(STC_ARENA_COOL_CLEAR_BACK, tutorial::TimeInfoPB{}, ErrDefine::Err_Gold);
    if (rest)
        due::drop(request, rest->timeID);
    request.reply(STC_ARENA_COOL_CLEAR_BACK, tutorial::TimeInfoPB{});
}
const DueKind rested{HostDueKind::ArenaRest, [](Request& request, const Due&) {
    request.push(CMD_GAME_ARENA_IN_MAIN_MODULE, STC_ARENA_COOLDOWN_TIME, tutorial::TimeInfoPB{});
}};

void renewShop(Request& request)
{
    const Fighter fighter = enrolled(request);
    if (!Goods{request}.pay(objectCateID::Arena_Money, renewalPrice))
        request.refuse(STC_ARENA_REQUEST_REFRESHSHOP_BACK, baseData(request, fighter), ErrDefine::Err_Not_Enough);
    shops::restock(request, objectCateID::SHOP_ARENA);
    request.reply(STC_ARENA_REQUEST_REFRESHSHOP_BACK, baseData(request, fighter));
}

void askTeams(Request& request)
{
    request.reply(STC_REQUEST_ARENA_FORMATIN_DATA_BACK, enrolled(request).teams);
}

void chooseDefenders(Request& request, const tutorial::HeroFormationsPB& wish)
{
    Fighter fighter = enrolled(request);
    std::set<int> chosen;
    const bool mayDefend = std::ranges::all_of(wish.heroid(), [&](const auto& id) {
        return heroes::find(request, toObjectId(id)) && chosen.insert(id.objectid()).second;  // nobody stands there twice
    });
    if (chosen.empty() || chosen.size() > mostHeroes || !mayDefend)
        request.refuse(STC_MODIFY_ARENA_FORMATION_BACK, fighter.teams, ErrDefine::Err_Not_Hero);
    setFormation(fighter, arenaTroopType::DefArmy, wish.heroid());
    keep(request, fighter);
    request.reply(STC_MODIFY_ARENA_FORMATION_BACK, fighter.teams);
}

// Fights ------------------------------------------------------------------------------------------------------------------

void note(const Request& owner, const std::string& key, PlayerId attacker, PlayerId defender, int side, int winner, int change)
{
    tutorial::ArenaLogEntry entry;
    entry.set_battlekey(key);
    entry.set_battletime(due::info(owner.now, owner.now, owner.now).endtime());
    entry.set_atkid(attacker);
    entry.set_defid(defender);
    entry.set_armycate(side);
    entry.set_wincate(winner);
    entry.set_changerank(change);
    owner.db().run("INSERT INTO arena_log (player, entry) VALUES (?, ?)", owner.player, entry.SerializeAsString());
    owner.db().run("DELETE FROM arena_log WHERE player = ?1 AND number <= (SELECT number FROM arena_log WHERE player = ?1 "
                   "ORDER BY number DESC LIMIT 1 OFFSET ?2)",
                   owner.player, logLength);
}

void tellRank(Request& request, int before, int now)
{
    tutorial::NotityArenaRankData data;
    data.set_prerank(before);
    data.set_rank(now);
    request.push(CMD_GAME_ARENA_MODULE, STC_REQUEST_ARENA_RANK_DATA, data);
}

void describeSide(const Request& request, PlayerId fighter, const arena::Team& team, tutorial::ArenaSideData& side)
{
    side.set_playerid(fighter);
    side.set_playername(nameOf(request, fighter, team));
    for (const auto& hero : team)
        *side.add_pveherodata() = arena::shortOf(hero);
}

arena::Team attackers(const Request& request, const tutorial::ArenaBattlePB& wish, int& err)
{
    arena::Team team;
    for (const auto& id : wish.heroid()) {
        const auto hero = heroes::find(request, toObjectId(id));
        const bool isTwice = std::ranges::any_of(team, [&](const auto& other) { return other.heroid().objectid() == id.objectid(); });
        if (!hero || isTwice)
            err = ErrDefine::Err_Not_Hero;
        else if (hero->state() == HeroState::BeCaptured || hero->state() == HeroState::Dead)
            err = ErrDefine::Err_HeroIsNotIdle;
        else
            equipment::describe(request, *hero, team.emplace_back());
    }
    if (team.empty() || team.size() > mostHeroes)
        err = ErrDefine::Err_Not_Hero;
    sortForStage(team);
    return team;
}

// The winner takes the better place, a beaten player the winner's old one.
void changePlaces(Request& request, Fighter& winner, PlayerId beaten, int rank)
{
    const int before = winner.rank;
    if (!people::isMadeUp(beaten)) {
        Request theirs = request.as(beaten);
        Fighter loser = *find(theirs);
        request.db().run("DELETE FROM arena_fighter WHERE player = ?", request.player);  // no place belongs to two
        loser.rank = before;
        loser.offered.Clear();
        keep(theirs, loser);
        tellRank(theirs, rank, before);
    }
    winner.rank = rank;
    winner.best = std::min(winner.best, rank);
}

// What the whole kingdom hears of a fight.
void spread(Request& request, const Fighter& fighter, int before, const std::string& beaten)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::MARQUEE_CHAT);
    line.set_receivername(beaten);
    const auto cry = [&](int kind, int count) {
        line.set_messageid(kind);
        line.set_content(std::to_string(request.player) + "," + std::to_string(count));
        chat::say(request, line);
    };
    if (fighter.streak > 0 && fighter.streak % longStreak == 0)
        cry(ChatCate::Chat_ArenaWinningStreak, fighter.streak);
    if (fighter.rank == 1 && before != 1)
        cry(ChatCate::Chat_ArenaChangeTop, 1);
    else if (before - fighter.rank >= longWayUp)
        cry(ChatCate::Chat_ArenaChangeCount, before - fighter.rank);
}

void spreadEnd(const Request& beaten, PlayerId winner, const std::string& name)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::MARQUEE_CHAT);
    line.set_messageid(ChatCate::Chat_FinishArenaWinningStreak);
    line.set_name(name);
    line.set_receivername(players::name(beaten));
    Request speaker = beaten.about(winner);
    chat::say(speaker, line, accounts::zoneOf(beaten.db(), beaten.player));
}

void fight(Request& request, const tutorial::ArenaBattlePB& wish)
{
    Fighter fighter = enrolled(request);
    tutorial::ArenaBattlePB answer;
    const auto refuse = [&](int err) { request.refuse(STC_ENTER_ARENA_BATTLE_BACK, answer, err); };
    if (fightsLeft(request, fighter) == 0)
        refuse(ErrDefine::Err_No_Tries);
    if (due::findKind(request, HostDueKind::ArenaRest))
        refuse(ErrDefine::Err_Arena_Resting);
    const bool isOffered = std::ranges::any_of(fighter.offered.curchallengeranklist(), [&](const auto& entry) {
        return entry.playerid() == wish.enemyid() && entry.playerrank() == wish.defrank();
    });
    if (!isOffered || holderOf(request, wish.defrank()) != wish.enemyid())
        refuse(ErrDefine::Err_Arena_Moved);
    int err = ErrDefine::Err_None;
    const arena::Team own = attackers(request, wish, err);
    if (err)
        refuse(err);

    const arena::Team theirs = teamOf(request, wish.enemyid());
    std::vector<FightMemberRow> members;
    for (const auto& hero : own)
        members.push_back(fighterOf(hero, HArmyCate::HAtkArmy));
    for (const auto& hero : theirs)
        members.push_back(fighterOf(hero, HArmyCate::HDefArmy));
    HBaseBattleArena battle{battleTables()};
    const HRecordList& record = battle.AutoBattle(members, chance::between(1, 2147483647));
    const bool isWon = battle.GetWinArmy() == HArmyCate::HAtkArmy;  // who runs out of time has lost

    const int before = fighter.rank;
    setFormation(fighter, arenaTroopType::AtkArmy, wish.heroid());
    ++fighter.used;
    fighter.wins += isWon;
    const int streakBefore = std::exchange(fighter.streak, isWon ? fighter.streak + 1 : 0);
    if (isWon && wish.defrank() < fighter.rank)
        changePlaces(request, fighter, wish.enemyid(), wish.defrank());
    keep(request, fighter);
    due::begin(request, HostDueKind::ArenaRest, rules(request).CoolDownTime);

    // Whoever has the key may watch, so nobody can guess it.
    const std::string key = fmt::format("{:08x}{:08x}{:08x}", chance::between(0, 2147483647), chance::between(0, 2147483647),
                                        chance::between(0, 2147483647));
    auto& told = *answer.mutable_battlerecord();
    told.set_battlekey(key);
    told.set_resultcate(isWon ? 0 : 1);
    describeSide(request, request.player, own, *told.mutable_atkdata());
    describeSide(request, wish.enemyid(), theirs, *told.mutable_defdata());
    *told.mutable_battlerecord() = HBattleService::ConvertToProtobuf(record);
    answer.mutable_arenaresult()->set_wincate(told.resultcate());
    request.db().run("INSERT INTO arena_record (key, time, record) VALUES (?, ?, ?)", key, request.now.count(), told.SerializeAsString());
    request.db().run("DELETE FROM arena_record WHERE time < ?", HostTime{request.now - recordsAreKept}.count());
    note(request, key, request.player, wish.enemyid(), 0, told.resultcate(), before - fighter.rank);
    if (!people::isMadeUp(wish.enemyid()))
        note(request.as(wish.enemyid()), key, request.player, wish.enemyid(), 1, told.resultcate(), fighter.rank - before);

    const std::string enemy = nameOf(request, wish.enemyid(), theirs);
    if (isWon)
        spread(request, fighter, before, enemy);
    else if (streakBefore >= longStreak)
        spreadEnd(request, wish.enemyid(), enemy);
    tellRank(request, before, fighter.rank);
    request.push(CMD_GAME_ARENA_IN_MAIN_MODULE, STC_ARENA_DATA_REQUEST_BACK, baseData(request, fighter));
    tellLadder(request, fighter, true);
    request.reply(STC_ENTER_ARENA_BATTLE_BACK, answer);
}

bool isKept(const Request& request, const std::string& battleKey)
{
    return request.db().query("SELECT 1 FROM arena_record WHERE key = ?", battleKey).step();
}

// Only fights that can still be watched.
void askLog(Request& request)
{
    tutorial::ArenaBattleResultListPB list;
    std::vector<PlayerId> others;
    auto row = request.db().query("SELECT entry FROM arena_log WHERE player = ? ORDER BY number DESC", request.player);
    while (row.step()) {
        tutorial::ArenaLogEntry entry;
        entry.ParseFromString(row.get<std::string>(0));
        if (!isKept(request, entry.battlekey()))
            continue;
        *list.add_battlerecordlist() = entry;
        const PlayerId other = entry.armycate() == 0 ? entry.defid() : entry.atkid();
        if (std::ranges::find(others, other) == others.end())
            others.push_back(other);
    }
    tellTeams(request, others);
    request.reply(STC_ARENA_BATTLE_RECORDLIST_BACK, list);
}

template <int action>
void showRecord(Request& request, const tutorial::PVEBattleRecordPB& wish)
{
    tutorial::PVEBattleRecordPB record;
    auto row = request.db().query("SELECT record FROM arena_record WHERE key = ?", wish.battlekey());
    if (!row.step())
        request.refuse(action, wish, ErrDefine::Err_Report_Gone);
    record.ParseFromString(row.get<std::string>(0));
    request.reply(action, record);
}

void share(Request& request, const tutorial::PVEBattleRecordPB& wish)
{
    tutorial::PVEBattleRecordPB answer;
    if (alliances::of(request.db(), request.player) == 0)
        request.refuse(STC_ARENA_SHARE_BATTLE_RECORD_BACK, answer, ErrDefine::Err_No_Alliance);
    if (!isKept(request, wish.battlekey()))
        request.refuse(STC_ARENA_SHARE_BATTLE_RECORD_BACK, answer, ErrDefine::Err_Report_Gone);
    request.reply(STC_ARENA_SHARE_BATTLE_RECORD_BACK, answer);
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::UNION_CHAT);
    line.set_messageid(ChatCate::Chat_ShareBattleRecord);
    line.set_battlekey(wish.battlekey());
    chat::say(request, line);
}

// Prizes ------------------------------------------------------------------------------------------------------------------

void fill(google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>& list, const PairList& reward)
{
    for (const Pair& pair : reward) {
        auto& entry = *list.Add();
        entry.set_key(pair.key);
        entry.set_value(std::int64_t(pair.value));
    }
}

void askRewards(Request& request, const tutorial::RankRewardListPB&)
{
    tutorial::RankRewardListPB list;
    list.set_rank(enrolled(request).rank);
    for (const RankRewardRow& row : rankRewards()) {
        auto& reward = *list.add_rankreward();
        reward.mutable_mrangepb()->set_min(row.Min);
        reward.mutable_mrangepb()->set_max(row.Max);
        fill(*reward.mutable_reward(), row.Reward);
    }
    request.reply(STC_ARENA_REWARDINFO_REQUEST_BACK, list);
}

const DueKind prize{HostDueKind::ArenaPrize, [](Request& request, const Due&) {
    due::begin(request, HostDueKind::ArenaPrize, untilMidnight(request));
    const auto fighter = find(request);
    if (fighter)  // a new day's fights
        request.push(CMD_GAME_ARENA_IN_MAIN_MODULE, STC_ARENA_DATA_REQUEST_BACK, baseData(request, *fighter));
    const auto& rows = rankRewards();
    const auto row = std::ranges::find_if(rows, [&](const RankRewardRow& each) {
        return fighter && each.Min <= fighter->rank && fighter->rank <= each.Max;
    });
    if (row == rows.end())
        return;
    tutorial::Mail letter;
    letter.mutable_rankinfo()->set_ranking(fighter->rank);
    fill(*letter.mutable_rankinfo()->mutable_reward(), row->Reward);
    fill(*letter.mutable_item(), row->Reward);
    mail::send(request, request.player, MessageType::MAIL_ARENA_DAILY_RANKREWARD, letter);
}};

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS arena_fighter (
        player INTEGER PRIMARY KEY,
        rank INTEGER NOT NULL UNIQUE,
        best INTEGER NOT NULL,
        wins INTEGER NOT NULL,
        streak INTEGER NOT NULL,
        day INTEGER NOT NULL,
        used INTEGER NOT NULL,
        bought INTEGER NOT NULL,
        teams BLOB NOT NULL,
        offered BLOB NOT NULL);
    CREATE TABLE IF NOT EXISTS arena_log (
        number INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        entry BLOB NOT NULL);
    CREATE INDEX IF NOT EXISTS arena_log_player ON arena_log(player, number);
    CREATE TABLE IF NOT EXISTS arena_record (
        key TEXT PRIMARY KEY,
        time INTEGER NOT NULL,
        record BLOB NOT NULL) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS arena_record_time ON arena_record(time);
)",
                      {{{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_DATA_REQUEST}, handle(askBaseData)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ADD_ARENA_COUNT}, handle(buyFight)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_COOL_CLEAR}, handle(restAtOnce)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_REQUEST_REFRESHSHOP}, handle(renewShop)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_REQUEST_ARENA_FORMATION_DATA}, handle(askTeams)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_MODIFY_ARENA_FORMATION}, handle(chooseDefenders)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ENTER_ARENA_BATTLE}, handle(fight)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_BATTLE_RECORDLIST}, handle(askLog)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_REQUEST_BATTLE_SINGLE},
                        handle(showRecord<STC_ARENA_REQUEST_BATTLE_SINGLE_BACK>)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_WATCH_SHARE_BATTLE_RECORD},
                        handle(showRecord<STC_ARENA_WATCH_SHARE_BATTLE_RECORD_BACK>)},
                       {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_SHARE_BATTLE_RECORD}, handle(share)},
                       {{CMD_GAME_ARENA_MODULE, CTS_ARENA_CHALLENGEINFO_REQUEST}, handle(askLadder)},
                       {{CMD_GAME_ARENA_MODULE, CTS_ARENA_REWARDINFO_REQUEST}, handle(askRewards)}}};

} // namespace
