#include "app/controllers/trials/Trials.h"

#include "app/util/NotBuilt.h"

void openZoneWindow(int)
{
    functionCommon::tellNotBuilt();
}

void openVitalityWindow()
{
    functionCommon::tellNotBuilt();
}
