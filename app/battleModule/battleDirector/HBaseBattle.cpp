/*
 * Runs a battle in steps, from a list of members, a seed and settings to a winner, stars and a
 * record of events. Members become fighters, sorted by side and wave. Each step that matters
 * updates both armies and the referee, judges whether the wave is decided, and then lets active
 * skills be cast. A decided wave passes through an ending state and then either waits for
 * BeginNextBattle or ends the battle. Steps before wakeStep_ only count, so a change from outside
 * that may make something due earlier has to set it to 0.
 */
#include "app/battleModule/battleDirector/HBaseBattle.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

using namespace HBattleWholeDefine;

namespace {

// Bounds the wave length that a setting can ask for: 1200 seconds become 900, or 27000 steps at
// thirty a second. A negative length becomes 0, and time is up at the first step.
constexpr double longestWave = 900;  // seconds

}

HBaseBattle::HBaseBattle(const HBattleTables& tables, const Kind& kind) : tables_(tables), kind_(kind), referee_(*this) {}

HBaseBattleArena::HBaseBattleArena(const HBattleTables& tables)
    : HBaseBattle(tables, {.battleType = BattleType_HeroArena, .battleTimesMax = 1, .timeoutWinner = HArmyCate::HUnknownArmy})
{}

HBaseBattlePVE::HBaseBattlePVE(const HBattleTables& tables)
    : HBaseBattle(tables, {.battleType = BattleType_HeroCopy, .battleTimesMax = 3, .isAttackerFirst = true, .isAgainstMonsters = true})
{}

HTroopBattle::HTroopBattle(const HBattleTables& tables) : HTroopBattle(tables, {.starCate = PerCate_Troop}) {}

HTroopBattle::HTroopBattle(const HBattleTables& tables, const Kind& kind) : HBaseBattle(tables, kind) {}

HTroopBattleCity::HTroopBattleCity(const HBattleTables& tables)
    : HTroopBattle(tables, {.battleType = BattleType_TroopCity, .battleTimesMax = 1, .starCate = PerCate_Troop})
{}

HTroopBattleField::HTroopBattleField(const HBattleTables& tables)
    : HTroopBattle(tables, {.battleType = BattleType_TroopField, .battleTimesMax = 1, .starCate = PerCate_Troop})
{}

HTroopBattlePVE::HTroopBattlePVE(const HBattleTables& tables)
    : HTroopBattle(
          tables,
          {.battleType = BattleType_TroopCopy, .battleTimesMax = 3, .isAttackerFirst = true, .isAgainstMonsters = true, .starCate = PerCate_Troop})
{}

std::unique_ptr<HBaseBattle> newBattle(BattleType type, const HBattleTables& tables)
{
    switch (type) {
    case BattleType_TroopCity: return std::make_unique<HTroopBattleCity>(tables);
    case BattleType_TroopField: return std::make_unique<HTroopBattleField>(tables);
    case BattleType_TroopCopy: return std::make_unique<HTroopBattlePVE>(tables);
    case BattleType_HeroCopy: return std::make_unique<HBaseBattlePVE>(tables);
    case BattleType_HeroArena: return std::make_unique<HBaseBattleArena>(tables);
    // Any other type gets the defaults of Kind: no limit on waves, the defender wins when time
    // runs out, and the deaths of heroes cost stars.
    default: return std::make_unique<HBaseBattle>(tables);
    }
}

// Fighters, cells, casts and targets return to their pools and will be used again, so no pointer
// to them may be kept from one battle to the next. Recording and automatic casting are switched on
// again here, so NeedRecord and SetAutoCast have to follow BeginBattle to have an effect. Switches
// and time scale stay as they are.
void HBaseBattle::reset()
{
    fightPers_.takeAllBack();
    cells.takeAllBack();
    fieldCells.takeAllBack();
    casts.takeAllBack();
    targets_.takeAllBack();
    atkArmy_.reset();
    defArmy_.reset();
    referee_.reset();
    battleRecord_.clear();
    isRecord_ = true;
    battleState_ = HBState_BeginBattle;
    winArmy_ = HArmyCate::HUnknownArmy;
    winReason_ = HReasonNormal;
    times_[0] = times_[1] = 1;
    curMaxID_ = curStep_ = wakeStep_ = endStep_ = starNum_ = 0;
    curBattleTimes_ = 1;
    maxStep_ = HBATTLE_MAX_STEP;
    attackSpeedTransRatio_ = BASE_ATTACK_SPEED_TRANS_RATIO;
    autoCast_[0] = autoCast_[1] = true;
    cumulTime_ = 0;
    isStepping_ = false;
    answerDepth_ = 0;
    isCheckMode_ = false;
    preCastActive_.clear();
    isMonsterHeldBack_ = false;
}

void HBaseBattle::BeginBattle(std::vector<FightMemberRow>& members, std::optional<std::int64_t> seed, const std::vector<BattleConfig>& configs)
{
    reset();
    // Without a seed the generator goes on from where it stands, and the same members alone won't
    // repeat the battle.
    if (seed)
        random_.uRandomseed(*seed);
    InitMember(members);
    CreateArmy(true, 1);
    CreateArmy(false, 1);
    battleState_ = HBState_InBattle;
    // Uid 0 stands for the battle itself; GetUid deals out numbers from 1.
    AddRecord(0, HA_BattleType).iValue = kind_.battleType;
    for (const HFighterArmy* army : {&atkArmy_, &defArmy_})
        for (HFightPer* fightPer : army->GetFightPerVec())
            fightPer->Init();
    JudgeFightArmy();
    applyConfigs(configs);
    if (isRecord_)
        battleRecord_.UpdateRecordEvent(curStep_);  // whoever watches sees them come, long before the first blow
}

void HBaseBattle::applyConfigs(const std::vector<BattleConfig>& configs)
{
    for (const auto& [type, value] : configs) {
        // std::clamp lets NaN through, and turning that into an int is undefined.
        if (!std::isfinite(value))
            continue;
        if (type == BattleConfigType_BaseAttakSpeedTransRatio)
            attackSpeedTransRatio_ = value;
        else if (type == BattleConfigType_SingleMaxSecond)
            maxStep_ = static_cast<int>(std::clamp(value, 0.0, longestWave) * HBATTLE_STEP_PER_SEC);
        else if (type == BattleConfigType_AtkArmyLimitDeadNum)
            atkArmy_.SetLimitDeadNum(static_cast<int>(std::clamp(value, -1.0, 100.0)));
    }
}

HFightPer* HBaseBattle::makeFightPer(const FightMemberRow& member)
{
    HFightPer& fightPer = fightPers_.take();
    fightPer.reset();
    if (fightPer.CreateFightPer(*this, member))
        return &fightPer;
    // The unused object goes straight back, so the next row takes it again.
    fightPers_.give(fightPer);
    return nullptr;
}

void HBaseBattle::InitMember(std::vector<FightMemberRow>& members)
{
    for (auto& side : sides_)
        side.clear();
    for (FightMemberRow& member : members) {
        // The caller's row keeps this pointer, null if the row couldn't be made into a fighter. It
        // points into the pool and is good only until the next battle begins.
        member.fightPer = makeFightPer(member);
        if (!member.fightPer)
            continue;
        // Numbers follow the order of the rows and skip those that failed: if the second of three
        // fails, the others get 1 and 2. Reported casts name fighters by these numbers, so the
        // same rows must come in the same order.
        member.fightPer->SetUid(GetUid());
        if (member.ArmyCate == HArmyCate::HAtkArmy || member.ArmyCate == HArmyCate::HDefArmy)
            sides_[member.ArmyCate].push_back(member.fightPer);
    }
}

void HBaseBattle::CreateArmy(bool isAttacker, int times)
{
    wave_.clear();
    for (HFightPer* fightPer : sides_[isAttacker ? 0 : 1])
        if (fightPer->GetTimes() == times)
            wave_.push_back(fightPer);
    HFighterArmy& army = armyOf(isAttacker);
    army.reset();
    army.SetArmy(posRule_, wave_);
}

bool HBaseBattle::HasNextArmy(bool isAttacker) const
{
    const auto& side = sides_[isAttacker ? 0 : 1];
    // Only the very next number counts: with waves 1 and 3, nothing follows wave 1.
    const int next = times_[isAttacker ? 0 : 1] + 1;
    return std::any_of(side.begin(), side.end(), [next](const HFightPer* fightPer) { return fightPer->GetTimes() == next; });
}

// Both sides begin to strike one after another, half a second apart.
void HBaseBattle::JudgeFightArmy()
{
    for (HFighterArmy* army : {&atkArmy_, &defArmy_}) {
        army->beginWave();
        for (HFightPer* fightPer : army->GetFightPerVec())
            fightPer->beginWave();
    }
    referee_.beginWave();
    isAnybodyFallen_ = true;  // or nobody came

    // Equal initiative lets the attacker begin.
    const bool isAttackerFirst = kind_.isAttackerFirst || !(atkArmy_.GetArmyInitiative() < defArmy_.GetArmyInitiative());
    const auto& first = armyOf(isAttackerFirst).GetFightPerVec();
    const auto& second = armyOf(!isAttackerFirst).GetFightPerVec();
    // The delay grows only when somebody gets one, so summons and the shorter side leave no gap.
    // Attackers A and B against defender C, with the attacker first, begin in the order A, C, B.
    int delay = HBATTLE_HIT_INIT_DELAY_STEP;
    for (std::size_t i = 0; i < std::max(first.size(), second.size()); ++i) {
        for (const auto* army : {&first, &second}) {
            if (i >= army->size() || (*army)[i]->isSummon())
                continue;
            HFightPer& fightPer = *(*army)[i];
            fightPer.SetHitStep(delay);
            fightPer.UpdateMoveDestPos();
            fightPer.AddRecord(HA_FirstHitDelay).dValue = static_cast<double>(delay) / HBATTLE_STEP_PER_SEC;
            delay += HBATTLE_PER_DELAY_STEP;
        }
    }
}

// One step. Most have nothing to do for anybody, and those only count.
void HBaseBattle::UpdateBattle()
{
    if (!isRunning())
        return;
    // The step is counted even if nothing else happens: with wakeStep_ at 40, step 39 ends here
    // and step 40 is worked through.
    if (++curStep_ < wakeStep_)
        return;
    if (switches_.isEveryTurnTaken)
        wakeEverybody();
    // Remembered before the update, which may decide the wave: castActiveSkills still runs in the
    // deciding step, but not in the steps of the ending state.
    const bool isCasting = battleState_ == HBState_InBattle;
    isStepping_ = true;
    atkArmy_.Update(curStep_);
    defArmy_.Update(curStep_);
    referee_.Update(curStep_);
    UpdateBattleState();
    if (isRecord_)
        battleRecord_.UpdateRecordEvent(curStep_);
    if (isCasting)
        castActiveSkills();
    isStepping_ = false;
    // Worked out last, because the casts may have made something due sooner. This also replaces
    // the 0 that FightPerCastActiveSkill sets when castReported calls it.
    wakeStep_ = switches_.isEveryTurnTaken ? 0 : nextWakeStep();
}

void HBaseBattle::wakeEverybody()
{
    referee_.wake();
    for (const HFighterArmy* army : {&atkArmy_, &defArmy_})
        for (HFightPer* fightPer : army->GetFightPerVec())
            fightPer->wake();
}

// Gives the earliest step in which something is due: a turn, the end of the closing delay or of
// the time, or a reported cast. A step too early only costs time; one too late would pass over an
// event and change the result.
int HBaseBattle::nextWakeStep() const
{
    int wake = std::min({atkArmy_.wakeStep(), defArmy_.wakeStep(), referee_.wakeStep()});
    if (battleState_ == HBState_EndingSingleBattle)
        wake = std::min(wake, endStep_);
    else
        wake = std::min(wake, maxStep_);
    if (isCheckMode_) {
        // Keys are ordered by wave, then step. At step 40 of wave 1, with casts at {1, 40}, {1,
        // 75} and {2, 10}, this finds {1, 75}. A cast of a later wave is no reason to wake in this
        // one.
        const auto next = preCastActive_.upper_bound({curBattleTimes_, curStep_});
        if (next != preCastActive_.end() && next->first.first == curBattleTimes_)
            wake = std::min(wake, next->first.second);
    }
    return wake;
}

void HBaseBattle::castActiveSkills()
{
    if (isCheckMode_) {
        castReported();
        return;
    }
    for (const bool isAttacker : {true, false}) {
        if (!autoCast_[isAttacker ? 0 : 1])
            continue;
        const auto& army = armyOf(isAttacker).GetFightPerVec();
        // The count is taken beforehand, so anybody a cast adds to this army isn't asked in the
        // same step, and an index stays good even if the vector has to move.
        for (std::size_t i = 0, count = army.size(); i < count; ++i)
            castActive(*army[i]);
    }
}

// The casts that a player reports for this step. A monster that could cast the whole step through and didn't was held
// back by a false report. One that could only before or after some of these casts may have had its turn when it couldn't.
void HBaseBattle::castReported()
{
    heldBack_.clear();
    if (kind_.isAgainstMonsters)
        for (HFightPer* monster : defArmy_.GetFightPerVec())
            if (monster->CastActiveSkill(true))
                heldBack_.push_back(monster);
    const auto reported = preCastActive_.find({curBattleTimes_, curStep_});
    if (reported != preCastActive_.end())
        for (const int uid : reported->second) {
            // A report that names nobody, or somebody who can't cast now, is passed over; the
            // battle simply goes on without that cast.
            FightPerCastActiveSkill(uid);
            // Asked again after each report. If monsters 4 and 5 could cast and only 4 is
            // reported, 4 is dropped for its uid, while 5 stays as long as it still could.
            std::erase_if(heldBack_, [uid](HFightPer* monster) { return monster->GetUid() == uid || !monster->CastActiveSkill(true); });
        }
    // One such step is enough: the mark stays until the next reset, and CheckRecordResult then
    // fails whatever the result text says.
    isMonsterHeldBack_ = isMonsterHeldBack_ || !heldBack_.empty();
}

bool HBaseBattle::castActive(HFightPer& fightPer)
{
    if (!fightPer.isReadyToCast() || !fightPer.CastActiveSkill())
        return false;
    // Judged after each cast and not once for all, since this one may have decided the wave.
    // EndingSingleBattle then limits casting before the next fighter is asked.
    UpdateBattleState();
    if (isRecord_)
        battleRecord_.UpdateRecordEvent(curStep_);
    return true;
}

void HBaseBattle::FightPerCastActiveSkill(int uid)
{
    HFightPer* const fightPer = find(uid);
    // The wake step was worked out without this cast, so the next step has to be worked through.
    if (fightPer && castActive(*fightPer))
        wakeStep_ = 0;
}

HFightPer* HBaseBattle::find(int uid) const
{
    // The armies hold those on the field, with any summons; sides_ holds the members of all waves,
    // so those gone or still to come are found too.
    for (const auto* list : {&atkArmy_.GetFightPerVec(), &defArmy_.GetFightPerVec(), &sides_[0], &sides_[1]})
        for (HFightPer* fightPer : *list)
            if (fightPer->GetUid() == uid)
                return fightPer;
    return nullptr;
}

void HBaseBattle::UpdateBattleState()
{
    if (battleState_ == HBState_InBattle) {
        if (!JudgeEndSingleBattle())
            return;
        battleState_ = HBState_EndingSingleBattle;
        EndingSingleBattle();
        // A wave won by fighting goes on for a closing delay, until a step reaches endStep_. A
        // timeout goes straight on to EndSingleBattle in the same step.
        if (winReason_ == HReasonNormal) {
            endStep_ = curStep_ + HBATTLE_END_SINGLE_DELAY_STEP;
            return;
        }
    } else if (battleState_ != HBState_EndingSingleBattle || curStep_ < endStep_) {
        return;
    }
    EndSingleBattle();
}

bool HBaseBattle::JudgeEndSingleBattle()
{
    // The armies are only asked if somebody fell since the last look or the time is up.
    if (!isAnybodyFallen_ && curStep_ < maxStep_)
        return false;
    isAnybodyFallen_ = false;
    const bool canAttack = atkArmy_.CanFight();
    const bool canDefend = defArmy_.CanFight();
    if (canAttack && canDefend && curStep_ < maxStep_)
        return false;
    const bool isTimeout = canAttack && canDefend;
    winReason_ = isTimeout ? HReasonTimeout : HReasonNormal;
    // If a side falls in the very last step, that is a normal victory and no timeout. If neither
    // side can go on, the defender wins, because only canAttack is looked at.
    winArmy_ = isTimeout ? kind_.timeoutWinner : canAttack ? HArmyCate::HAtkArmy : HArmyCate::HDefArmy;
    return true;
}

void HBaseBattle::EndingSingleBattle()
{
    for (const HFighterArmy* army : {&atkArmy_, &defArmy_}) {
        for (HFightPer* fightPer : army->GetFightPerVec()) {
            // keepSurvivors lifts this again for those who go on to the next wave.
            fightPer->SetCastLimited(true);
            fightPer->halt();
        }
    }
    AddRecord(0, HA_SingleBattleEnding).iValue = winArmy_;
}

void HBaseBattle::EndSingleBattle()
{
    battleState_ = HBState_EndSingleBattle;
    AddRecord(0, HA_SingleBattleEnd).iValue = winArmy_;
    const bool isLastWave = kind_.battleTimesMax > 0 && curBattleTimes_ >= kind_.battleTimesMax;
    // The loser is beaten when he has no further wave. With at most three waves, a defender who
    // brought two is beaten after losing the second.
    const bool isBeaten = (winArmy_ == HArmyCate::HAtkArmy && !HasNextArmy(false)) || (winArmy_ == HArmyCate::HDefArmy && !HasNextArmy(true));
    if (!isLastWave && !isBeaten)
        return;
    battleState_ = HBState_EndBattle;
    AddRecord(0, HA_BattleEnd).iValue = winArmy_;
    CalculateStarNum();
}

void HBaseBattle::CalculateStarNum()
{
    constexpr int best = 3;
    // No deaths give 3 stars, one gives 2, two or more give 1. Without a victory of the attacker
    // the 0 from reset stays.
    if (winArmy_ == HArmyCate::HAtkArmy)
        starNum_ = std::max(best - atkArmy_.GetDeadFightPerCount(kind_.starCate), 1);
}

void HBaseBattle::BeginNextBattle()
{
    if (battleState_ != HBState_EndSingleBattle)
        return;
    // Has to come before curStep_ returns to 0, as it needs the last step of the old wave.
    for (const HFighterArmy* army : {&atkArmy_, &defArmy_})
        for (HFightPer* fightPer : army->GetFightPerVec())
            fightPer->UpdateMoveCumul(curStep_);  // steps that nobody has looked at yet
    curStep_ = 0;
    wakeStep_ = 0;
    ++curBattleTimes_;
    battleState_ = HBState_InBattle;
    if (winArmy_ != HArmyCate::HUnknownArmy) {
        const bool isAttackerBeaten = winArmy_ == HArmyCate::HDefArmy;
        keepSurvivors(!isAttackerBeaten);
        for (HFightPer* fightPer : armyOf(isAttackerBeaten).GetFightPerVec())
            fightPer->Leave();
        // Each side counts its own waves. If the attacker wins the first, he stays at 1 while the
        // defender goes to 2, and curBattleTimes_ is 2 as well.
        CreateArmy(isAttackerBeaten, ++times_[isAttackerBeaten ? 0 : 1]);
        // The army now holds the newcomers, and only they are initialised; the survivors went
        // through TakeRest instead.
        for (HFightPer* fightPer : armyOf(isAttackerBeaten).GetFightPerVec())
            fightPer->Init();
    }
    referee_.ClearAllSkillCell();
    JudgeFightArmy();
    if (isRecord_)
        battleRecord_.UpdateRecordEvent(curStep_);
}

void HBaseBattle::keepSurvivors(bool isAttacker)
{
    wave_.clear();
    for (HFightPer* fightPer : armyOf(isAttacker).GetFightPerVec()) {
        // Summons leave even if they still stand.
        if (fightPer->isSummon() || !fightPer->isNormal()) {
            fightPer->Leave();
            continue;
        }
        fightPer->TakeRest();
        fightPer->SetCastLimited(false);
        wave_.push_back(fightPer);
    }
    armyOf(isAttacker).SetArmy(posRule_, wave_);
    for (HFightPer* fightPer : armyOf(isAttacker).GetFightPerVec())
        fightPer->AddRecord(HA_MovePos).iValue = fightPer->GetPos();
}

void HBaseBattle::SetTimeScale(double scale)
{
    // Written this way round to refuse NaN too, for which scale <= 0 would be false. ClientUpdate
    // divides by the scale.
    if (!(scale > 0))
        throw std::invalid_argument("a battle's time scale must be above 0");
    timeScale_ = scale;
}

void HBaseBattle::ClientUpdate(double seconds)
{
    const double step = 1 / (HBATTLE_STEP_PER_SEC * timeScale_);
    if (!(seconds > 0) || !std::isfinite(seconds))
        return;
    cumulTime_ += seconds;
    // At scale 1, 0.07 seconds make two steps and leave about 0.0033 for the next call; at scale 2
    // they make four. If the wave ends meanwhile, the fmod below drops the whole steps left over,
    // so the next wave doesn't begin with a rush.
    for (; cumulTime_ >= step && isRunning(); cumulTime_ -= step)
        UpdateBattle();
    cumulTime_ = std::fmod(cumulTime_, step);  // time goes by while a battle waits for its next wave
}

// A side without a value keeps its setting. Somebody may already be ready to cast though nothing
// is due, so the next step is worked through.
void HBaseBattle::SetAutoCast(std::optional<bool> atk, std::optional<bool> def)
{
    autoCast_[0] = atk.value_or(autoCast_[0]);
    autoCast_[1] = def.value_or(autoCast_[1]);
    wakeStep_ = 0;
}

void HBaseBattle::runToEnd()
{
    while (!IsBattleEnd()) {
        if (battleState_ == HBState_EndSingleBattle)
            BeginNextBattle();
        // Jumps to just before the wake step, and UpdateBattle counts the last one itself: from
        // 12, with wakeStep_ at 40, it goes to 39 and then 40. The maximum keeps the count from
        // running back when wakeStep_ is 0.
        curStep_ = std::max(curStep_, wakeStep_ - 1);
        UpdateBattle();
    }
}

// The list returned belongs to this object and is cleared when a battle begins again.
const HRecordList& HBaseBattle::AutoBattle(std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<BattleConfig>& configs)
{
    BeginBattle(members, seed, configs);
    runToEnd();
    return battleRecord_.list();
}

const HRecordList& HBaseBattle::RepeatBattle(std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<CheckRecord>& reported,
                                             const std::vector<BattleConfig>& configs)
{
    BeginBattle(members, seed, configs);
    // Set after BeginBattle, whose reset clears both the mode and the casts. No step has run by
    // then, so none is missed. Casts of the same step keep the order in which they were reported.
    isCheckMode_ = true;
    for (const CheckRecord& cast : reported)
        if (cast.cate == HA_SkillCasting)
            preCastActive_[{cast.times, cast.step}].push_back(cast.uid);
    runToEnd();
    return battleRecord_.list();
}

bool HBaseBattle::CheckRecordResult(std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<CheckRecord>& reported,
                                    const std::string& resultText, const std::vector<BattleConfig>& configs)
{
    // An unfinished battle has an empty text, so an empty report is no result and is refused
    // before anything is computed.
    if (resultText.empty())
        return false;
    RepeatBattle(members, seed, reported, configs);
    return !isMonsterHeldBack_ && GetResultMd5() == resultText;
}

// The text holds the numbers themselves and no digest of them. Fighters come in the order of their
// armies' lists, so a change to that order, or to what is appended, makes results reported earlier
// fail to match.
std::string HBaseBattle::GetResultMd5() const
{
    std::string text;
    if (!IsBattleEnd())
        return text;
    for (const int number : {int{winArmy_}, starNum_, curStep_})
        Utils::appendNumber(text, number);
    for (const HFighterArmy* army : {&atkArmy_, &defArmy_}) {
        for (const HFightPer* fightPer : army->GetFightPerVec()) {
            Utils::appendNumber(text, fightPer->GetUid());
            Utils::appendNumber(text, static_cast<double>(fightPer->GetCurHP()));
            Utils::appendNumber(text, fightPer->GetCurMorale());
        }
    }
    return text;
}

BattleSide HBaseBattle::sideOf(const HFightPer& fightPer) const
{
    switch (kind_.battleType) {
    // Only a battle at a city tells the two sides apart.
    case BattleType_TroopCity: return fightPer.isAttacker() ? TroopCityAtk : TroopCityDef;
    case BattleType_TroopField: return TroopField;
    case BattleType_TroopCopy: return TroopCopy;
    case BattleType_HeroCopy: return HeroCopy;
    case BattleType_HeroArena: return HeroArena;
    default: return OtherBattle;
    }
}

void HBaseBattle::worldChanged()
{
    for (const HFighterArmy* army : {&atkArmy_, &defArmy_})
        for (HFightPer* fightPer : army->GetFightPerVec())
            fightPer->worldChanged();
}

HSingleRecord& HBaseBattle::AddRecord(int uid, HActionCate cate)
{
    // Callers fill in what they get without asking, so they need a record even when nothing is
    // kept. All of them share this one, and its content means nothing.
    if (!isRecord_)
        return unrecorded_;
    HSingleRecord& record = battleRecord_.list().add({});
    record.uid = uid;
    record.times = curBattleTimes_;
    record.step = curStep_;
    record.cate = cate;
    return record;
}

void HBaseBattle::AddLogRecord(std::string text)
{
    // The right side of an assignment is evaluated first, so the text is stored before the record
    // is added.
    if (isRecord_)
        AddRecord(0, HA_Log).strValue = record().addText(std::move(text));
}

RecordRange HBaseBattle::recordUids(const std::vector<HFightPer*>& fightPerVec)
{
    uids_.clear();
    for (const HFightPer* fightPer : fightPerVec)
        uids_.push_back(fightPer->GetUid());
    return battleRecord_.list().addNumbers(uids_);
}

CastTargetVec& HBaseBattle::takeTargets()
{
    CastTargetVec& targets = targets_.take();
    // The pool hands things out as they were given back, so the targets and their marks are both
    // emptied here.
    targets.clear();
    targets.marks.clear();
    return targets;
}

// Entries that aim alike share their targets, so each list is given back once.
void HBaseBattle::give(SkillCast& cast)
{
    // Only neighbours are compared, so entries that share a list must stand next to each other. A,
    // A, B gives back A and B once each; A, B, A would put A into the pool twice, and two casts
    // would then share it.
    const CastTargetVec* previous = nullptr;
    for (CastTargetVec* targets : cast.castTargetVec)
        if (targets != previous) {
            targets_.give(*targets);
            previous = targets;
        }
    casts.give(cast);
}
