#include "app/constant/BuildCate.h"
#include "app/views/city/scene/RingEntries.h"

#include <doctest/doctest.h>

#include <string>

using namespace Build_Cate;

namespace {

std::string actionsOf(const RingState& state)
{
    static constexpr std::string_view names[] = {"details", "upgrade", "speed", "job", "screen", "defence", "prosperity", "rebuild"};
    std::string actions;
    for (const RingEntry& entry : ringEntries(state))
        actions += (actions.empty() ? "" : " ") + std::string(names[int(entry.action)]);
    return actions;
}

}

TEST_CASE("the ring offers what the building can do now")
{
    struct Case {
        RingState state;
        const char* actions;
    };
    const Case cases[] = {
        {{.kind = Build_Farm}, "details upgrade"},
        {{.kind = Build_Farm, .isMaxLevel = true}, "details"},
        {{.kind = Build_Farm, .stands = false, .isWorkedOn = true}, "details speed"},  // so that it can be called off
        {{.kind = Build_Barrack, .isJobRunning = true}, "details upgrade screen"},
        {{.kind = Build_Barrack, .isMaxLevel = true, .isJobRunning = true}, "job details screen"},
        {{.kind = Build_Fairy_Barrack, .isMaxLevel = true, .isJobRunning = true}, "job details screen"},
        {{.kind = Build_Wall, .isWorkedOn = true}, "details speed defence screen prosperity"},
        {{.kind = Build_Castle, .canRebuild = true}, "details upgrade screen rebuild"},
    };
    for (const Case& each : cases) {
        CAPTURE(each.state.kind);
        CHECK(actionsOf(each.state) == each.actions);
    }
}
