#include "app/controllers/mail/MailController.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineMail.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/mail/MailDetailController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/CheckBox.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

const ListedScreens listed{[](ScreenList& list) {
    list.add<MailController>("MailController", [] { return std::make_unique<MailController>(MailType::NOTICE_MAIL); });
}};

bool isHolding(const tutorial::Mail& letter)
{
    return letter.attachmentstatus() == AttachmentStatus::UNPROCESSOR;
}

struct MailEntry {
    MailPtr letter;
    MailController* screen;
};

class MailCellLayer final : public engine::Row {
public:
    MailCellLayer() : Row("mail_row")
    {
        onTap([this] { gNavigationController->pushNew<MailDetailController>(entry_.letter); });
        auto& check = get<CheckBox>("check_mail");
        keep(check.changed().connect([this](bool isOn) { entry_.screen->tick(entry_.letter->mailid(), isOn); }));
    }

    static std::int64_t rowId(const MailEntry& entry) { return entry.letter->mailid(); }
    void setData(const MailEntry& entry)
    {
        entry_ = entry;
        const tutorial::Mail& letter = *entry.letter;
        const MailTexts texts = textsOf(letter);
        Label& lab_title = get<Label>("lab_title");
        lab_title.setText(texts.title);
        const bool isBattle = letter.has_battleresult();
        applyStyle(lab_title, !isBattle ? "label.heading" : letter.battleresult().win() ? "label.enough" : "label.missing");
        get<Label>("lab_subtitle").setText(texts.subtitle);
        get<Label>("lab_time").setText(letter.sendtime().substr(0, 16));
        get("img_unread").setVisible(letter.mailstatus() == MailStatus::UNREAD_MAIL);
        get("img_gift").setVisible(isHolding(letter));
        get<Image>("img_kind").setPicture(MailController::signOf(MailType(letter.mailtype())));
        get<CheckBox>("check_mail").setChecked(entry.screen->isTicked(letter.mailid()));
    }

private:
    MailEntry entry_{};
};

}

MailController::MailController(MailType box) : box_(box)
{
    title = nameOf(box);
    addChild(loadLayout("mail_list"));
    bindNodes(*this, {{"list", list}});
}

std::string MailController::nameOf(MailType box)
{
    switch (box) {
    case MailType::BATTLE_MAIL: return textOf("mail_battle");
    case MailType::MONSTER_MAIL: return textOf("mail_monster");
    case MailType::INVESTIGATION_MAIL: return textOf("mail_investigetion");
    case MailType::COLLECTION_MAIL: return textOf("mail_collection");
    case MailType::ALLIANCE_MAIL: return textOf("alliance_message");
    case MailType::NOTICE_MAIL: return textOf("btn_tittle_notity");
    case MailType::COLLECT_MAIL: return textOf("tower_collect_1", {{"count", static_cast<int>(MailLogic::GetMailList(box).size())}});
    default: return textOf("btn_title_message");
    }
}

std::string_view MailController::signOf(MailType box)
{
    switch (box) {
    case MailType::BATTLE_MAIL: return "sign_swords";
    case MailType::MONSTER_MAIL: return "sign_target";
    case MailType::INVESTIGATION_MAIL: return "sign_binoculars";
    case MailType::COLLECTION_MAIL: return "sign_cart";
    case MailType::ALLIANCE_MAIL: return "sign_shield";
    case MailType::NOTICE_MAIL: return "sign_bell";
    case MailType::COLLECT_MAIL: return "sign_bookmark";
    default: return "sign_email";
    }
}

void MailController::viewDidLoad()
{
    auto& letters = gModuleMgr.sharedMgr<MailMgr>();
    redrawOn(letters);
    redrawOn(gModuleMgr.sharedMgr<OtherMgr>());  // names come late
    get<Button>("btn_get_all").onTap([this, &letters] {
        WaitingView::startWaiting(&get<Button>("btn_get_all"));
        letters.GetAllGiftItem();
    });
    get<Button>("btn_delete").onTap([this, &letters] {
        letters.DeleteMail(box_, {ticked_.begin(), ticked_.end()});
        ticked_.clear();
        showBar();
    });
    get<Button>("btn_clear").onTap([this, &letters] {
        ErrHandle::SureTip({.content = textOf("mail_holds"), .lBtnCallback = [this, &letters] { letters.DeleteAllMail(box_); }});
        ticked_.clear();
        refreshViewdata();
    });
    get<Button>("btn_close").onTap([this] {
        ticked_.clear();
        refreshViewdata();
    });
    refreshViewdata();
}

void MailController::tick(std::int64_t mailID, bool isOn)
{
    isOn ? void(ticked_.insert(mailID)) : void(ticked_.erase(mailID));
    showBar();
}

void MailController::refreshViewdata()
{
    const std::vector<MailPtr> letters = MailLogic::GetMailList(box_);
    std::erase_if(ticked_, [&](std::int64_t id) { return std::ranges::none_of(letters, [id](const MailPtr& letter) { return letter->mailid() == id; }); });
    std::vector<MailEntry> entries;
    for (const MailPtr& letter : letters)
        entries.push_back({letter, this});
    list->show<MailCellLayer>(std::move(entries));
    get("lab_none").setVisible(letters.empty());
    showBar();
}

void MailController::showBar()
{
    const std::vector<MailPtr> letters = MailLogic::GetMailList(box_);
    const bool hasGifts = std::ranges::any_of(letters, [](const MailPtr& letter) { return isHolding(*letter); });
    get("panel_ticked").setVisible(!ticked_.empty());
    get("panel_all").setVisible(ticked_.empty() && box_ == MailType::NOTICE_MAIL && hasGifts);
    get<Button>("btn_delete").setTitle(textOf("mail_delete", {{"count", static_cast<int>(ticked_.size())}}));
}
