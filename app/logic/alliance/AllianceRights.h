#pragma once

#include "app/constant/WholeDefineAlliance.h"

#include <array>
#include <optional>
#include <string_view>

// Rights in an alliance, rank by rank: one table for screens, managers and the host.
namespace AllianceLogic {

enum class Operation {
    Invite,
    CancelInvite,
    RejectApply,
    ApproveApply,
    AppointPresident,
    AppointManager,
    AppointElite,
    AppointMember,
    Remove,
    ModifyLabel,  // name and tag
    ModifyDescription,
    AddToBlackList,
    RemoveFromBlackList,
    OpenAutoRecruit,
    CloseAutoRecruit,
    SetBadge,
    Dismiss,
    GetAllianceGift,
    UseAllianceFundShop,
    Recruitment,
};

struct Right {
    Operation operation;
    std::string_view name;   // its text is "alliance_right_" with this name
    int lowest;              // the rank that it begins with
    bool juniorsOnly = false;  // done to members of a lower rank
};

inline constexpr std::array rights{
    Right{Operation::Invite, "invite", PositionNum::AORG_APOS_ELITE},
    Right{Operation::CancelInvite, "cancelinvite", PositionNum::AORG_APOS_ELITE},
    Right{Operation::RejectApply, "rejectapply", PositionNum::AORG_APOS_VICEPRESIDENT},
    Right{Operation::ApproveApply, "approveapply", PositionNum::AORG_APOS_VICEPRESIDENT},
    Right{Operation::AppointPresident, "appointpresident", PositionNum::AORG_APOS_PRESIDENT, true},
    Right{Operation::AppointManager, "appointmanager", PositionNum::AORG_APOS_PRESIDENT, true},
    Right{Operation::AppointElite, "appointelite", PositionNum::AORG_APOS_VICEPRESIDENT, true},
    Right{Operation::AppointMember, "appointmember", PositionNum::AORG_APOS_VICEPRESIDENT, true},
    Right{Operation::Remove, "remove", PositionNum::AORG_APOS_VICEPRESIDENT, true},
    Right{Operation::ModifyLabel, "modifylabel", PositionNum::AORG_APOS_PRESIDENT},
    Right{Operation::ModifyDescription, "modifydescription", PositionNum::AORG_APOS_VICEPRESIDENT},
    Right{Operation::AddToBlackList, "addtoblacklist", PositionNum::AORG_APOS_VICEPRESIDENT, true},
    Right{Operation::RemoveFromBlackList, "removefromblacklist", PositionNum::AORG_APOS_VICEPRESIDENT, true},
    Right{Operation::OpenAutoRecruit, "openautorecruit", PositionNum::AORG_APOS_PRESIDENT},
    Right{Operation::CloseAutoRecruit, "closeautorecruit", PositionNum::AORG_APOS_PRESIDENT},
    Right{Operation::SetBadge, "setbadge", PositionNum::AORG_APOS_PRESIDENT},
    Right{Operation::Dismiss, "dismiss", PositionNum::AORG_APOS_PRESIDENT},
    Right{Operation::GetAllianceGift, "getalliancegift", PositionNum::AORG_APOS_NONE},
    Right{Operation::UseAllianceFundShop, "usealliancefundshop", PositionNum::AORG_APOS_VICEPRESIDENT},
    Right{Operation::Recruitment, "recruitment", PositionNum::AORG_APOS_ELITE},
};

// May `post` do this, and to somebody of the rank `target`? Whoever is no member (0 or AORG_APOS_NONE) is everybody's junior.
constexpr bool operationPositionCheck(Operation operation, int post, std::optional<int> target = {})
{
    const Right& right = rights[static_cast<std::size_t>(operation)];
    return post >= right.lowest && (!right.juniorsOnly || !target || *target < post);
}

inline constexpr int vicesAtMost = 5;
inline constexpr int firstBadge = 2047, lastBadge = 2094;
inline constexpr int firstFlag = 1000, lastFlag = 1016;
inline constexpr int languages = 23;
inline constexpr int foundingPrice = 200;    // gold
inline constexpr int firstJoiningGift = 500;  // gold, once in a life
inline constexpr std::size_t shortestName = 3, longestName = 14;  // bytes
inline constexpr std::size_t tagLength = 3;

constexpr bool isBadge(int id)
{
    return id >= firstBadge && id <= lastBadge;
}
constexpr bool isFlag(int id)
{
    return id >= firstFlag && id <= lastFlag;
}

constexpr bool isTag(std::string_view tag)
{
    for (const char letter : tag)
        if (!((letter >= '0' && letter <= '9') || (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z')))
            return false;
    return tag.size() == tagLength;
}

// Of the right length and without blanks; whether it is a text at all is the host's affair.
constexpr bool isName(std::string_view name)
{
    return name.size() >= shortestName && name.size() <= longestName && name.find_first_of(" %\t\r\n") == std::string_view::npos;
}

}
