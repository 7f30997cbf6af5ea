/*
 * Keeps a pointer that owns nothing: whoever installs Screens must withdraw them before they are
 * destroyed.
 */
#include "app/component/Screens.h"

namespace {

Screens nothingShown;
Screens* present = &nothingShown;

} // namespace

Screens& screens()
{
    return *present;
}

void useScreens(Screens* screens)
{
    present = screens ? screens : &nothingShown;
}
