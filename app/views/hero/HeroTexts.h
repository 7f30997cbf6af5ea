#pragma once

#include "proto/HeroData.pb.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

// Names and descriptions of heroes, their skills and their pieces.
namespace heroTexts {

std::string post(int position);
std::string state(int heroState);
std::string layer(int layer);    // "Green +1"
int quality(int layer);          // its colour, which is also its jewel
std::string colour(int colour);
std::string stars(int star);
std::string nature(int hero);      // steel, fire or craft, with his potential
std::string natureSign(int hero);  // its picture
std::string property(int id);    // of the trials
std::string addition(int addid);
std::string share(double value);  // "+2.5%" without the sign
std::string needed(int level, std::int64_t lv);  // "For heroes of level 20"; `level` is what a condition calls it

std::string trialSkill(int skill, int lv);
std::vector<std::pair<std::string, std::string>> gainsOf(int skill, int lv);  // of the trials: what that level adds, each with its sign
std::string treeSkill(int skill, int lv);
std::string worksFor(int skill);  // the posts on which a leader's skill counts
std::string call(const tutorial::HeroSkillDataPB& skill);  // when a live skill can be called, and how long it rests afterwards
std::string rolled(const tutorial::HeroSkillDataPB& skill);  // with the value that luck gave it

}
