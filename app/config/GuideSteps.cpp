/*
 * Groups the rows of L_GuideStep into guides and sorts these into lessons and hints. All of it is
 * built once, at the first call of any of the three functions, and then only read, so the spans
 * and references they return stay valid.
 */
#include "app/config/GuideSteps.h"

#include "app/config/TableRow.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <functional>
#include <map>

namespace {

struct GuideStepRow : GuideStep {
    static GuideStepRow read(const TableRow& row)
    {
        const auto time = row.numberOrNone("Time");
        // Text holds only the end of a key: "5" becomes "guide_dialogue_step_5", and an empty cell
        // stays empty so that nobody speaks.
        const std::string text = row.textOrNone("Text");
        return {{.guide = row.integer("Guide"),
                 .step = row.integer("Step"),
                 .day = row.integerOrNone("Day").value_or(0),
                 .type = static_cast<GuideStepType>(row.integer("Type")),
                 .task = row.integerOrNone("Task").value_or(0),
                 .time = time ? std::optional{std::chrono::duration<double>{*time}} : std::nullopt,
                 .heroid = row.integerOrNone("HeroID").value_or(0),
                 .isRight = row.textOrNone("Pos") == "Right",
                 .target = row.textOrNone("Target"),
                 .text = text.empty() ? text : "guide_dialogue_step_" + text,
                 .count = row.integerOrNone("Count").value_or(1),
                 .objectid = row.integerOrNone("ObjectID").value_or(0),
                 .token = row.textOrNone("Token")}};
    }
};

struct Guides {
    std::map<int, std::vector<const GuideStep*>> steps;
    std::vector<int> lessons;
    std::vector<int> hints;
};

const Guides& guides()
{
    static const Guides all = [] {
        Guides read;
        // Static because the guides keep pointers into these rows; a local vector would leave them
        // dangling.
        static const auto rows = readRows<GuideStepRow>("L_GuideStep");
        for (const GuideStepRow& row : rows) {
            // The first row of a guide alone decides its list: a shade without a task makes it a
            // hint. The check must come before the push, and steps keep the table's order.
            auto& steps = read.steps[row.guide];
            if (steps.empty())
                (!row.task && row.type == GuideStepType::type_shade ? read.hints : read.lessons).push_back(row.guide);
            steps.push_back(&row);
        }
        // Whoever has missed some days hears of today's news first.
        std::ranges::stable_sort(read.hints, std::greater{}, [&](int hint) { return read.steps.at(hint).front()->day; });
        return read;
    }();
    return all;
}

} // namespace

std::span<const GuideStep* const> guideSteps(int guide)
{
    const auto* const steps = engine::lookUp(guides().steps, guide);
    // An unknown guide gives an empty span, so callers can loop without asking first.
    return steps ? *steps : std::span<const GuideStep* const>{};
}

const std::vector<int>& allGuides()
{
    return guides().lessons;
}

const std::vector<int>& allHints()
{
    return guides().hints;
}
