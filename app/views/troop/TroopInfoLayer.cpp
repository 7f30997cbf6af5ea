/*
 * Opens a window for one kind of troops with a single GainCell in it; the window is fitted to the
 * height of gains after the cell is added.
 */
#include "app/views/troop/TroopInfoLayer.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/views/player/GainCell.h"
#include "engine/layout/Layout.h"

namespace {
const ListedScreens troopInfo{[](ScreenList& list) {
    list.add<TroopInfoLayer>("TroopInfoLayer", [] { return std::make_unique<TroopInfoLayer>(80000); });
}};
}

TroopInfoLayer::TroopInfoLayer(int troop) : WindowBase(textOf("lab_upgrade_btn"), "Large")
{
    Node& gains = addToWindow(loadLayout("troop_gains")).get("gains");
    gains.add<GainCell>(troop);
    setThing(troop);
    fitTo(gains.height() + 28);
}
