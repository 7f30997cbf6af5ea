/*
 * Shows one configured text as a tip that closes itself.
 */
#include "app/util/NotBuilt.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"

void functionCommon::tellNotBuilt()
{
    screens().showTip({.content = textOf("main_not_built"), .closesItself = true});
}
