#pragma once

#include "app/views/WindowView/WindowBase.h"

// More stamina for the heroes: three free meals a day, each at its hours, and a soup for gold.
class TrialsGetVitalityWin final : public WindowBase {
public:
    TrialsGetVitalityWin();

private:
    void refresh();
    void showGain(int meal);
};
