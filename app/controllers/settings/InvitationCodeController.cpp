/*
 * Sends a typed gift code to the shared manager. The button and the return key both lead to
 * redeem(), and the field is emptied by the manager's callback, not at the tap.
 */
#include "app/controllers/settings/InvitationCodeController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/settings/SharedMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

namespace {
const ListedScreens invitationCode{[](ScreenList& list) { list.add<InvitationCodeController>("InvitationCodeController"); }};
}

InvitationCodeController::InvitationCodeController()
{
    title = textOf("invitation_code_title");
    setHorizon("place_gifts");
    addChild(loadLayout("gift_code"));
    // Needs the layout above: field_code is null until it is bound, and the next lines use it.
    bindNodes(*this, {{"field_code", field_code}});
    get("btn_redeem").onTap([this] { redeem(); });
    keep(field_code->returned().connect([this] { get("btn_redeem").tap(); }));
}

void InvitationCodeController::redeem()
{
    WaitingView::startWaiting(&get("btn_redeem"));
    // Where no service answers, the code stays: it is tried again later.
    sharedMgr().getInvitationCodeReward(field_code->text(), [field = NodeRef<EditBox>(*field_code)] {
        // The answer may come after the page has been closed, so the field is tested before it is
        // touched.
        if (field)
            field->setText("");
    });
}
