#include <doctest/doctest.h>

#include "app/config/GuideSteps.h"
#include "app/config/Text.h"

TEST_CASE("every guide's steps follow one another, and whoever speaks has something to say")
{
    int dialogues = 0;
    for (int guide = guideID::op_UnlockBeiFeng; guide <= newGuideID::op_FreeChests; ++guide) {
        int number = 0;
        for (const GuideStep* step : guideSteps(guide)) {
            CAPTURE(guide);
            CHECK(step->step == ++number);
            if (step->nextGuide)
                CHECK(!guideSteps(step->nextGuide).empty());
            if (step->type != GuideStepType::type_dialogue)
                continue;
            CHECK(hasText("guide_dialogue_step_" + std::to_string(guide) + "_" + std::to_string(number)));
            ++dialogues;
        }
    }
    CHECK(dialogues > 50);
    CHECK(guideSteps(1).empty());
}

TEST_CASE("the tutorial stops where the screens expect it")
{
    CHECK(guideSteps(guideID::op_UnlockBeiFeng)[13]->type == GuideStepType::type_doNot);
    CHECK(guideSteps(guideID::op_UnlockBeiFeng)[17]->type == GuideStepType::type_play_action);
    CHECK(guideSteps(guideID::op_UpgradePVEHeroSkill)[10]->type == GuideStepType::type_sendCmd);
    CHECK(guideSteps(guideID::op_LegionCopy).size() == 32);
    CHECK(guideSteps(guideID::op_BuildFarm)[0]->nextGuide == guideID::op_BuildBarrack);
}
