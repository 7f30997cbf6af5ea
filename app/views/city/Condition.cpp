#include "app/views/city/Condition.h"

#include "app/config/Text.h"

std::vector<Condition> conditionsOf(const BuildingLogic::UpgradeCheck& check, bool isResearch)
{
    using Kind = Condition::Kind;
    std::vector<Condition> conditions;
    if (!check.EndTime.empty()) {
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

std::vector<Condition> rewardsOf(const BuildingLogic::UpgradeCheck& check)
{
    std::vector<Condition> rewards;
    for (const auto& [id, count] : check.Reward)
        if (count > 0)
            rewards.push_back({.kind = Condition::Kind::Reward, .id = id, .need = static_cast<std::int64_t>(count)});
    if (!rewards.empty())
        rewards.insert(rewards.begin(), {.kind = Condition::Kind::Heading, .text = textOf("build_reward")});
    return rewards;
}
