/*
 * Puts a skill's value at a level into its name or description, as a range only where its two ends
 * differ.
 */
#include "app/util/SkillTexts.h"

#include "app/config/DescriptionLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/util/WrittenTexts.h"

std::string functionCommon::getSkillName(int skill, bool isDescription, int level)
{
    const auto [now, next] = HeroLT::GetSkillRange(skill, level);
    return insertNumberToStr(isDescription ? DescriptionLT::GetDes_(skill) : DescriptionLT::GetName_(skill), now == next ? now : now + "~" + next);
}
