/*
 * Counts a gathered amount up to its new value step by step and writes each step beside the total.
 */
#include "app/views/LoadingBar/LoadingBarGather.h"

#include "app/config/Text.h"
#include "app/util/NumberTexts.h"

using functionCommon::convertkDecimalStyle;

void LoadingBarGather::addNewLabel(std::int64_t most)
{
    // The first total other than zero stays; later calls are ignored.
    if (most_)
        return;
    most_ = most;
    showAmount();
}

void LoadingBarGather::startJumpCurLab(std::int64_t amount)
{
    if (amount == oldCurNum)
        return;
    // oldCurNum follows each step, so a run started midway continues from the number on show.
    run_.start(oldCurNum, amount, NumberRun::usualTime, [this](std::int64_t shown) {
        oldCurNum = shown;
        showAmount();
    });
}

void LoadingBarGather::showAmount()
{
    setLBText(valueText(textOf("resource_carry_value_new"), convertkDecimalStyle(oldCurNum) + " / " + convertkDecimalStyle(most_)));
}

void LoadingBarGather::onCleanup()
{
    LoadingBarBase::onCleanup();
    run_.stop();
}
