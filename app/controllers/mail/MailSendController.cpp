/*
 * Lets the player write a letter, keeping what is typed as a draft until the letter is taken. The
 * constructor fills the title and ties both fields to a draft named after the receivers;
 * viewDidLoad then links the send button and the mail manager's sent signal. A tap masks and
 * checks both texts before handing them over, and the screen closes only when that signal comes
 * with true. Each edit runs showCount, which keeps the counter and the button in step with the
 * text.
 */
#include "app/controllers/mail/MailSendController.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/Drafts.h"
#include "app/util/WrittenTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Label.h"

#include <utility>

namespace {

constexpr int longestText = 500;

const ListedScreens mailSend{[](ScreenList& list) {
    list.add<MailSendController>("MailSendController", [] {
        return std::make_unique<MailSendController>(MailSendController::Param{.receiveList = {1'000'000}, .mailTittle = "Bread for the wolves"});
    });
}};

bool isWritten(const std::string& text)
{
    return text.find_first_not_of(" \n\t") != std::string::npos;
}

// Names the draft by its receivers, so that letters to different players don't share one: {7, 9}
// gives "letter 7 9", and {9, 7} another name. A letter to all has plain "letter".
std::string draftOf(const MailSendController::Param& param)
{
    std::string about = "letter";
    if (param.isToAll)
        return about;
    for (const std::int64_t receiver : param.receiveList)
        about += " " + std::to_string(receiver);
    return about;
}

}

// about_ is computed from param_, so param_ must stay declared before it in the class; param
// itself is already moved from by then.
MailSendController::MailSendController(Param param) : param_(std::move(param)), about_(draftOf(param_))
{
    title = textOf(param_.isAnswer ? "btn_reply_mail" : "mail_tittle");
    setHorizon("letter_friend");
    addChild(loadLayout("mail_send"));
    get<EditBox>("edit_title").setText(param_.mailTittle);
    for (const auto* const name : {"edit_title", "edit_content"}) {
        auto& edit = get<EditBox>(name);
        edit.setFilter([](std::string text) { return functionCommon::KillSign(std::move(text)); });
        functionCommon::keepDraft(edit, about_);
        keep(edit.changed().connect([this] { showCount(); }));
    }
}

void MailSendController::viewDidLoad()
{
    redrawOn(otherMgr());
    keep(mailMgr().sent.connect([this](bool isTaken) {
        // A refusal leaves the screen and the draft as they are, so the player can try again.
        if (!isTaken)
            return;
        functionCommon::forgetDraft(about_);
        gNavigationController->popViewControllerAnimated();
    }));
    get<Button>("btn_send").onTap([this] { btnSendClick(); });
    refreshViewdata();
    showCount();
}

bool MailSendController::isWriting() const
{
    return get<EditBox>("edit_content").isWritten();
}

void MailSendController::btnSendClick()
{
    // The masked text is both checked and sent. A title that enabled the button can therefore
    // still end in the tip, if masking leaves only blanks.
    const auto filtered = [this](const char* edit) { return PlayerLT::CheckLeachKeyWord(get<EditBox>(edit).text()).masked; };
    const std::string subject = filtered("edit_title"), words = filtered("edit_content");
    if (!isWritten(subject) || !isWritten(words))
        return ErrHandle::PopupTip({.content = textOf("tip_error_title_content_null")});
    WaitingView::startWaiting(&get<Button>("btn_send"));
    mailMgr().SendMail(subject, words, param_.receiveList);
}

void MailSendController::showCount()
{
    const std::string& words = get<EditBox>("edit_content").text();
    get<Label>("lab_count").setText(std::to_string(functionCommon::calcCharCount(words)) + " / " + std::to_string(longestText));
    get<Button>("btn_send").setEnabled(isWritten(get<EditBox>("edit_title").text()) && isWritten(words));
}

void MailSendController::refreshViewdata()
{
    auto& others = otherMgr();
    const auto nameOf = [&others](std::int64_t receiver) { return others.GetPlayerData(receiver).player->playername(); };
    get<Label>("lab_receive").setText(param_.isToAll ? textOf("mail_receive_allMember") : listText(param_.receiveList, nameOf));
    // front() on an empty list is undefined, hence the check; with several receivers the icon is
    // the first one's.
    if (!param_.receiveList.empty())
        get<ItemIcon>("icon").setIconName(PlayerLT::GetIcon(others.GetPlayerData(param_.receiveList.front()).player->icon()));
}
