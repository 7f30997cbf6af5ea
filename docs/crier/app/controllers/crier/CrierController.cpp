/*
 * Puts a screen with one button on the list; a tap starts the waiting view on that button, then
 * sends the question through crierMgr().
 */
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/crier/CrierMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

namespace {

class CrierController final : public SimpleControllerBase {
public:
    CrierController()
    {
        title = textOf("crier_title");
        addChild(loadLayout("crier"));
        get("btn_listen").onTap([this] {
            WaitingView::startWaiting(&get("btn_listen"));
            crierMgr().hear();
        });
    }
};
// CrierTest opens the screen by this name, so both change together.
const ListedScreens crier{[](ScreenList& list) { list.add<CrierController>("CrierController"); }};

}  // namespace
