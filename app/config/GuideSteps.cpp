#include "app/config/GuideSteps.h"

#include <map>
#include <vector>

#include "app/config/TableRow.h"

namespace {

struct GuideStepRow : GuideStep {
    static GuideStepRow read(const TableRow& row)
    {
        return {{.guide = row.integer("Guide"),
                 .step = row.integer("Step"),
                 .type = static_cast<GuideStepType>(row.integer("Type")),
                 .time = row.numberOrNone("Time").value_or(0.1),
                 .heroid = row.integerOrNone("HeroID").value_or(0),
                 .pos = row.textOrNone("Pos"),
                 .armature = row.textOrNone("Armature"),
                 .event_tokenID = row.textOrNone("Token"),
                 .count = row.integerOrNone("Count").value_or(0),
                 .objectid = row.integerOrNone("ObjectID").value_or(0),
                 .nextGuide = row.integer("NextGuide")}};
    }
};

} // namespace

std::span<const GuideStep* const> guideSteps(int guide)
{
    static const auto lists = [] {
        std::map<int, std::vector<const GuideStep*>> byGuide;
        static const auto rows = readRows<GuideStepRow>("L_GuideStep");
        for (const GuideStepRow& row : rows)
            byGuide[row.guide].push_back(&row);
        return byGuide;
    }();
    const auto list = lists.find(guide);
    return list == lists.end() ? std::span<const GuideStep* const>{} : list->second;
}
