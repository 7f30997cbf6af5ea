/*
 * Places a wave on the field and runs it step by step. SetArmy copies the fighters and lets the
 * rule order them, Update then lets those act whose wake step has come, and wakeStep gives the
 * earliest step at which somebody is due. Summoned fighters join at the end of the same list, and
 * updatedStep_ tells whether they still get a turn in the current step.
 */
#include "app/battleModule/battleDirector/HFighterArmy.h"

#include <algorithm>

#include "app/battleModule/battleDirector/Utils.h"

using namespace HBattleWholeDefine;

void HFightPerPosRule::AssignArmyFightPerPos(HArmyCate armyCate, std::vector<HFightPer*>& fightPerVec)
{
    if (fightPerVec.size() > HBATTLE_MAX_ARMY_MEMBER)
        fightPerVec.resize(HBATTLE_MAX_ARMY_MEMBER);
    const auto& places = armyCate == HArmyCate::HDefArmy ? defPosMatrix : atkPosMatrix;
    placed_.clear();
    for (int posType = PosType::PosType_Front; posType <= PosType::PosType_Back; ++posType) {
        row_.clear();
        for (HFightPer* fightPer : fightPerVec)
            if (fightPer->GetPosType() == posType && !fightPer->isSummon())
                row_.push_back(fightPer);
        Utils::SortVec(row_, [](const HFightPer* a, const HFightPer* b) { return a->GetHate() > b->GetHate(); });
        // The places are listed by rank, so the most hated gets the first of his row. Summoned
        // fighters were left out above and drop out of the resulting list.
        for (std::size_t i = 0; i < row_.size(); ++i)
            row_[i]->SetPos(places[posType][i]);
        placed_.insert(placed_.end(), row_.begin(), row_.end());
    }
    fightPerVec.swap(placed_);
}

void HFighterArmy::reset()
{
    fighterPerVec_.clear();
    limitDeadNum_ = -1;
    updatedStep_ = 0;
}

void HFighterArmy::SetArmy(HFightPerPosRule& rule, const std::vector<HFightPer*>& fightPerVec)
{
    fighterPerVec_ = fightPerVec;
    rule.AssignArmyFightPerPos(armyCate_, fighterPerVec_);
}

void HFighterArmy::AddSummmonFightPer(HFightPer& summoned, int step)
{
    fighterPerVec_.push_back(&summoned);
    // Whoever comes while his army takes its turns, or after, has none in this step.
    summoned.passStep(updatedStep_ == step ? step : step - 1);
    summoned.Init();
}

void HFighterArmy::Update(int step)
{
    updatedStep_ = step;
    // Indices and a count fixed beforehand, because a turn may summon somebody: the list can then
    // move in memory, and the newcomer must not act in this pass.
    for (std::size_t i = 0, count = fighterPerVec_.size(); i < count; ++i) {
        HFightPer& fightPer = *fighterPerVec_[i];
        if (fightPer.wakeStep() <= step)
            fightPer.Update();
        fightPer.passStep(step);
    }
}

int HFighterArmy::wakeStep() const
{
    // Stays at this value for an army without fighters, so it does not hold back a minimum taken
    // over both sides.
    int wake = HFightPer::never;
    for (const HFightPer* fightPer : fighterPerVec_)
        wake = std::min(wake, fightPer->wakeStep());
    return wake;
}

bool HFighterArmy::CanFight() const
{
    int dead = 0;
    bool isAnybodyUp = false;
    for (const HFightPer* fightPer : fighterPerVec_) {
        // Summoned fighters count neither as standing nor as fallen, so they cannot keep a side
        // going alone. With a limit of 2 the third loss ends the fight.
        if (fightPer->isSummon())
            continue;
        if (fightPer->isNormal())
            isAnybodyUp = true;
        else
            ++dead;
    }
    return isAnybodyUp && (limitDeadNum_ < 0 || dead <= limitDeadNum_);
}

int HFighterArmy::GetDeadFightPerCount(PersonCate personCate) const
{
    return static_cast<int>(std::count_if(fighterPerVec_.begin(), fighterPerVec_.end(), [personCate](const HFightPer* fightPer) {
        return fightPer->GetPersonCate() == personCate && !fightPer->isNormal();
    }));
}

// The fallen free their place, and exceptUid lets a fighter ask without finding himself.
bool HFighterArmy::IsPosOccupied(int pos, int exceptUid) const
{
    return std::any_of(fighterPerVec_.begin(), fighterPerVec_.end(), [=](const HFightPer* fightPer) {
        return fightPer->isNormal() && fightPer->GetPos() == pos && fightPer->GetUid() != exceptUid;
    });
}

double HFighterArmy::GetArmyInitiative() const
{
    double initiative = 0;
    for (const HFightPer* fightPer : fighterPerVec_)
        initiative += fightPer->GetFight();
    return initiative;
}
