/*
 * Turns the result of an upgrade check into lines that views can show, and into one text of what
 * is missing. conditionsOf sets the order, queue first, then preconditions, then resources; nameOf
 * gives a line its words by the range its id falls into. missingText puts both together.
 */
#include "app/views/city/Condition.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineCity.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/util/NumberTexts.h"

std::vector<Condition> conditionsOf(const BuildingLogic::UpgradeCheck& check, bool isResearch)
{
    using Kind = Condition::Kind;
    std::vector<Condition> conditions;
    if (!check.EndTime.empty()) {
        // Hiring is offered for buildings, not for research, and only when Count is 1. Both queue
        // lines leave current and need at 0, so isMet is true for them.
        if (!isResearch && check.Count == 1)
            conditions.push_back({.kind = Kind::Builder});
        conditions.push_back({.kind = Kind::QueueFull, .text = check.EndTime, .isResearch = isResearch});
    }
    for (const auto& [id, amount] : check.Preposition)
        conditions.push_back({.kind = Kind::Preposition, .id = id, .current = amount.owned, .need = amount.needed});
    for (const auto& [id, amount] : check.ResourceCond)
        conditions.push_back({.kind = Kind::Resource, .id = id, .current = amount.owned, .need = amount.needed});
    return conditions;
}

std::string nameOf(const Condition& condition)
{
    const int id = condition.id;
    // The id is tested before the kind, so zones and monsters get their own sentence whatever list
    // they come from.
    if (specialID::PVPZoneID.contains(id))
        return textOf("need_cross_trial_PVP",
                      {{"chapter", TrialsLogic::changePVPZoneIdToChapter(id)}, {"zoneNum", TrialsLogic::changePVPZoneIdToLvel(id)}});
    if (specialID::PVEZoneID.contains(id))
        return textOf("need_cross_trial_PVE",
                      {{"chapter", TrialsLogic::changeZoneIdToChapter(id)}, {"zoneNum", TrialsLogic::changeZoneIdToLvel(id)}});
    if (specialID::MonsterID.contains(id))
        return textOf("need_unLock_monster", {{"name", DescriptionLT::GetName(id)}});
    // A precondition that isn't a prop is asked for by level and named so; resources, rewards and
    // props keep the bare name.
    const bool hasLevels = condition.kind == Condition::Kind::Preposition && !specialID::PropsID.contains(id);
    return hasLevels ? textOf("condition_level", {{"name", DescriptionLT::GetName(id)}}) : DescriptionLT::GetName(id);
}

std::vector<Condition> rewardsOf(const BuildingLogic::UpgradeCheck& check)
{
    std::vector<Condition> rewards;
    for (const auto& [id, count] : check.Reward)
        if (count > 0)
            rewards.push_back({.kind = Condition::Kind::Reward, .id = id, .need = static_cast<std::int64_t>(count)});
    // The heading is added last but put in front, and only when a reward with a count above 0 was
    // found. An empty result therefore means there is nothing to show.
    if (!rewards.empty())
        rewards.insert(rewards.begin(), {.kind = Condition::Kind::Heading, .text = textOf("build_reward")});
    return rewards;
}

bool isWonOnce(int id)
{
    return specialID::PVPZoneID.contains(id) || specialID::PVEZoneID.contains(id) || specialID::MonsterID.contains(id);
}

std::string missingText(const BuildingLogic::UpgradeCheck& check)
{
    std::vector<std::string> missing;
    for (const Condition& condition : conditionsOf(check)) {
        if (condition.isMet() || condition.kind == Condition::Kind::Builder || condition.kind == Condition::Kind::QueueFull)
            continue;
        const std::string name = nameOf(condition);
        // What is won once is given by name alone; for the others owned and needed follow, as in
        // "1 / 8".
        missing.push_back(isWonOnce(condition.id) ? name
                                                  : valueText(name, functionCommon::convertNumberWithUnit(double(condition.current)) + " / " +
                                                                        functionCommon::convertkDecimalStyle(condition.need)));
    }
    // The full queue is named only when nothing else is missing; otherwise the list of missing
    // things is the whole text.
    if (missing.empty() && check.state == OperateState::QueueFull)
        return textOf("build_queue_full");
    return listText(missing);
}
