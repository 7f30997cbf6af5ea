/*
 * Walks every guide and checks its steps one by one, counting the texts so that an empty table
 * can't pass.
 */
#include <doctest/doctest.h>

#include "app/config/GuideSteps.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"

TEST_CASE("every lesson leads on from step to step to its end, and whoever speaks has something to say")
{
    int lines = 0;
    for (const int guide : allGuides()) {
        int number = 0;
        for (const GuideStep* const step : guideSteps(guide)) {
            CAPTURE(guide);
            CAPTURE(step->step);
            CHECK(step->step == ++number);
            // Holds in both directions: the last step sends the command, and no earlier one does.
            CHECK((step->type == GuideStepType::type_sendCmd) == (number == static_cast<int>(guideSteps(guide).size())));
            if (step->type != GuideStepType::type_dialogue)  // a line may wait for its moment
                CHECK((step->type == GuideStepType::type_shade) == !step->target.empty());
            // A task of 0 means that the step has none.
            CHECK((!step->task || TaskLT::GetTaskByTaskID(step->task)));
            if (!step->text.empty())
                CHECK(hasText(step->text));
            lines += !step->text.empty();
        }
    }
    CHECK(lines > 30);
    CHECK(guideSteps(1).empty());
}
