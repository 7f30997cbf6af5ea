/*
 * Holds the current guide, which is never null because a do-nothing Guide takes its place, and the
 * checks by guide ID.
 */
#include "app/component/Guide.h"

#include <map>

namespace {

Guide noGuide;
Guide* current = &noGuide;

std::map<int, GuideCheck::CanFollow>& checks()
{
    // Built on first use, so a GuideCheck at namespace scope can register whatever the order of
    // static construction.
    static std::map<int, GuideCheck::CanFollow> all;
    return all;
}

} // namespace

GuideCheck::GuideCheck(int guideID, CanFollow canFollow)
{
    // The first check for an ID stays; emplace ignores a second.
    checks().emplace(guideID, canFollow);
}

bool GuideCheck::canFollow(int guideID)
{
    const auto found = checks().find(guideID);
    return found == checks().end() || found->second();
}

Guide& guide()
{
    return *current;
}

void useGuide(Guide* guide)
{
    current = guide ? guide : &noGuide;
}
