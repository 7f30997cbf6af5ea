#pragma once

#include "app/logic/city/BuildingLogic.h"

#include <cstdint>
#include <string>
#include <vector>

// One line of what a job takes or brings.
struct Condition {
    enum class Kind {
        Builder,       // a second one could be hired
        QueueFull,     // nobody is free until the time in `text`
        Preposition,   // has to be there
        Resource,      // is paid
        Reward,
        Heading,
    };
    Kind kind;
    int id = 0;
    std::int64_t current = 0;
    std::int64_t need = 0;
    std::string text{};
    bool isResearch = false;

    bool isMet() const { return current >= need; }
    bool operator==(const Condition&) const = default;
};

// Everything that stands between the player and the job, what hinders him most first.
std::vector<Condition> conditionsOf(const BuildingLogic::UpgradeCheck& check, bool isResearch = false);
std::string nameOf(const Condition& condition);  // "Castle level"
std::vector<Condition> rewardsOf(const BuildingLogic::UpgradeCheck& check);

bool isWonOnce(int id);  // trials and monsters: there is nothing to count
// Conditions that aren't met, in one line: "Castle level: 1 / 8, Oak Plank: 0 / 20". Empty when all are.
std::string missingText(const BuildingLogic::UpgradeCheck& check);
