/*
 * Turns research results, army counts and hero bonuses into what screens show. getTechResultStr
 * reads a technology's row of numbers and passes one group of four to resultText, which formats it
 * by its kind. getTechZeroLv and getTechNoZeroLv work without that table and choose the unit by
 * technology.
 */
#include "app/util/MarchRules.h"

#include "app/config/technology/TechnologyLT.h"
#include "app/constant/ObjectRange.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/march/MarchLogic.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/util/NumberTexts.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace functionCommon {

namespace {

// A result names four numbers a group: the addition, its value, for a range a second value, and how to show them.
std::string resultText(std::span<const double> group, bool isNothing)
{
    // Four decimals are kept for shares and ranges: 0.05 becomes "5%", 10 and 20 become "10-20".
    // Durations use the unrounded value and drop the fraction of a second.
    const double value = round(group[1], 4);
    switch (static_cast<int>(group[3])) {
    case TechResultKind::Result_Percent: return isNothing ? "0%" : numberText(value * 100) + "%";
    case TechResultKind::Result_Range: return isNothing ? "0" : numberText(value) + "-" + numberText(round(group[2], 4));
    case TechResultKind::Result_Seconds: return isNothing ? "0s" : getTimeStringBySeconds(static_cast<std::int64_t>(group[1]));
    default: return {};
    }
}

}

ArmiesOut getTroopArmyMax()
{
    // Troops that help an ally are counted by the embassy, not by armiesOut, so both are added.
    const auto sent = embassyMgr().GetHelpdefenseData().size();
    return {armyMgr().armiesOut() + static_cast<int>(sent), MarchLogic::mostArmies};
}

std::string getTechResultStr(int technology, int level, int position)
{
    const int category = ItemLibClassify::GetCateIDOID(technology);
    // Level 0 reads the row of level 1 to learn the kind of the result; resultText then writes a
    // zero in that unit.
    const std::vector<double>* const result = TechnologyLT::GetResult(category, technology, std::max(level, 1));
    // The position counts from 1 and a group must fit whole: position 5 takes the indices 4 to 7
    // and needs eight numbers.
    if (!result || position < 1 || position + 3 > int(result->size()))
        return {};
    return resultText(std::span(*result).subspan(position - 1, 4), level == 0);
}

std::string getTechZeroLv(int technology)
{
    switch (technology) {
    case SingleTechnology::OrcaTimeTech: return "0s";
    case SingleTechnology::OrcaCountTech: return "0";
    default: return "0%";
    }
}

std::string getTechNoZeroLv(int technology, double value)
{
    const std::string percent = numberText(value * 100) + "%";
    const std::string time = getTimeStringBySeconds(static_cast<std::int64_t>(value));
    switch (technology) {
    case SingleTechnology::OrcaTimeTech: return time;
    case SingleTechnology::OrcaCountTech: return "0";
    case SingleTechnology::OrcaMixedTech:
    case SingleTechnology::FairyMixedTech:
    case SingleTechnology::AcademyMixedTech:
        // One of them brings a share, a single piece or a duration; its size tells which.
        if (value < 1)
            return percent;
        return value == 1 ? "1" : value > 100 ? time : "";
    default: return percent;
    }
}

double getHeroAddtionByposition(std::initializer_list<City_Position> posts, int addition)
{
    double sum = 0;
    for (const City_Position post : posts) {
        // Each post is asked for its own heroes, and the shares are added, not multiplied: 0.1 and
        // 0.15 make 0.25.
        const std::vector<ObjectId> heroes = ownCity().GetHeroListByPosition(post);
        sum += buffMgr().GetAdditionPercentage(addition, heroes);
    }
    return sum;
}

// An addition that none of the three kinds lists yields nullopt, which a caller must check before
// using the kind.
std::optional<buffType> getbuffType(int addition)
{
    constexpr std::array personal{416, 417, 418, 419, 422, 425, 426, 427, 431, 451, 452, 455, 456, 457, 466, 480};
    if (std::ranges::find(personal, addition) != personal.end())
        return buffType::BT_Personal;
    if (addition == 490)
        return buffType::BT_World;
    return addition == 471 ? std::optional(buffType::BT_City) : std::nullopt;
}

}
