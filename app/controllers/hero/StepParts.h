#pragma once

#include "app/controllers/hero/StepPage.h"
#include "app/logic/hero/HeroLogic.h"
#include "app/models/hero/HeroItem.h"

#include <functional>
#include <memory>
#include <string>

// Parts that the pages of growth have in common.
namespace stepParts {

constexpr int slots = 6;  // of a hero, on either line

// Conditions of a step, with levels apart: they stand below the materials.
struct Asked {
    bool isMet = false;
    std::map<int, GeneralLogic::Amount> materials;
    std::string hint;
    bool isHintMissing = false;
    std::function<void()> remedy;  // for the first thing that is short
};
Asked askedOf(const HeroItem& hero, const HeroLogic::Cond& cond, bool needsHim = true);  // free, not captured or dead
std::string lacking(const Asked& asked);  // the first thing that is short, a level before a material
void fill(Step& step, const Asked& asked);
void findMore(int material);  // what is short can be got somewhere

// Everything waits until the host has answered: a second tap would pay again.
Step::Way way(std::string title, std::function<void()> send, bool isEnabled = true);
Step::Fact fact(const std::string& name, double now, double then);
std::vector<Step::Fact> compared(const PairList& now, const PairList& then);  // of a leader's additions

// The page's corner offers all other heroes, or all pieces of this one. The page that opens stands on the same tab.
void offerHeroes(StepPage& page, std::function<void(ObjectId hero, int tab)> open);  // of the trials
void offerPieces(StepPage& page, ObjectId hero, HeroLine line, std::function<void(int slot, int tab)> open);

void goOnWithOthers(StepPage& page, ObjectId hero, int tab);  // to whatever else is marked on this tab of his page, in the trials
// Gains rise from whoever has won them, one after the other.
void floatGains(Node& from, const std::vector<std::pair<std::string, std::string>>& gains, Seconds first, Seconds each);

std::string nameOf(ObjectId hero);
ObjectId first(HeroLine line);  // of the player's heroes, for examples

}
