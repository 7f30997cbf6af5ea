#include "app/controllers/mail/MailSendController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Label.h"

namespace {

const ListedScreens listed{[](ScreenList& list) {
    list.add<MailSendController>("MailSendController", [] { return std::make_unique<MailSendController>(1'000'000, "Bread for the wolves"); });
}};

}

MailSendController::MailSendController(std::int64_t receiver, const std::string& subject) : receiver_(receiver)
{
    title = textOf("btn_send_mail");
    addChild(loadLayout("mail_send"));
    get<EditBox>("edit_title").setText(subject);
}

void MailSendController::viewDidLoad()
{
    auto& letters = gModuleMgr.sharedMgr<MailMgr>();
    redrawOn(gModuleMgr.sharedMgr<OtherMgr>());
    keep(letters.sent.connect([](bool isTaken) {
        if (isTaken)
            gNavigationController->popViewControllerAnimated();
    }));
    get<Button>("btn_send").onTap([this, &letters] {
        const std::string subject = get<EditBox>("edit_title").text(), words = get<EditBox>("edit_content").text();
        if (subject.find_first_not_of(' ') == std::string::npos || words.find_first_not_of(" \n") == std::string::npos)
            return ErrHandle::PopupTip({.content = textOf("tip_error_title_content_null")});
        WaitingView::startWaiting(&get<Button>("btn_send"));
        letters.SendMail(subject, words, {receiver_});
    });
    refreshViewdata();
}

void MailSendController::refreshViewdata()
{
    get<Label>("lab_receiver").setText(gModuleMgr.sharedMgr<OtherMgr>().GetPlayerData(receiver_).player->playername());
}
