/*
 * Shows the letters of one mail box as a list and lets the player tick, delete or empty them of
 * gifts. The ticks live in the controller as a set of mail ids, not in the rows: a row reports its
 * check box through tick() and asks isTicked() when it is filled. viewDidLoad() ties the screen to
 * the mail and player managers and sets up the buttons. refreshViewdata() reads the box anew,
 * drops the ticks of letters that are gone, fills the list and ends in showBar(), which fits the
 * bar and the list to the ticks.
 */
#include "app/controllers/mail/MailController.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineMail.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TitleBar.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/mail/LetterLook.h"
#include "app/controllers/mail/MailDetailController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Input.h"
#include "engine/widget/CheckBox.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

// Opened by this name the screen shows the NOTICE_MAIL box, although the constructor's own default
// is BATTLE_MAIL.
const ListedScreens mail{[](ScreenList& list) {
    list.add<MailController>("MailController", [] { return std::make_unique<MailController>(MailType::NOTICE_MAIL); });
}};

bool isHolding(const tutorial::Mail& letter)
{
    return letter.attachmentstatus() == AttachmentStatus::UNPROCESSOR;
}

// Where the letters of a box come from.
std::string_view placeOf(MailType box)
{
    switch (box) {
    case MailType::BATTLE_MAIL: return "letter_friends";
    case MailType::MONSTER_MAIL: return "idle_guard";
    case MailType::INVESTIGATION_MAIL: return "letter_scouts";
    case MailType::COLLECTION_MAIL: return "letter_carts";
    case MailType::ALLIANCE_MAIL: return "place_council";
    case MailType::NOTICE_MAIL: return "letter_herald";
    case MailType::COLLECT_MAIL: return "idle_letters";
    default: return "letter_friend";
    }
}

// What a row needs to draw itself and to answer. The screen is a plain pointer that the row
// doesn't own, so it has to outlive its rows.
struct MailEntry {
    MailPtr letter;
    MailController* screen;
};

class MailCellLayer final : public engine::Row {
public:
    MailCellLayer() : Row("mail_row")
    {
        // Both handlers read entry_ when they run, not when they are made. A row that has been
        // given another letter thus opens and ticks that one.
        onTap([this] { gNavigationController->pushNew<MailDetailController>(entry_.letter); });
        auto& check = get<CheckBox>("check_mail");
        keep(check.changed().connect([this](bool isOn) { entry_.screen->tick(entry_.letter->mailid(), isOn); }));
        get("touch_check").onTap([&check] { check.tap(); });  // a finger is larger than the box
    }

    static std::int64_t rowId(const MailEntry& entry) { return entry.letter->mailid(); }
    void setData(const MailEntry& entry)
    {
        // Stored before anything is drawn, so that the handlers above already mean the new letter
        // when the check box is set at the end.
        entry_ = entry;
        const tutorial::Mail& letter = *entry.letter;
        const MailTexts texts = textsOf(letter);
        const bool isUnread = letter.mailstatus() == MailStatus::UNREAD_MAIL;
        Label& lab_title = get<Label>("lab_title");
        lab_title.setText(texts.title);
        // Without a battle the title has the plain style; with one the style tells a win from a
        // loss.
        applyStyle(lab_title, !letter.has_battleresult() ? "label" : letter.battleresult().win() ? "label.enough" : "label.missing");
        // When the subtitle would merely repeat the title, the row shows the letter's content in
        // its place.
        get<Label>("lab_subtitle").setText(texts.subtitle == texts.title ? texts.content : texts.subtitle);
        get<Label>("lab_time").setText(dayOf(letter));
        for (const auto* const name : {"img_new", "img_unread"})
            get(name).setVisible(isUnread);
        get("img_old").setVisible(!isUnread);
        get("img_gift").setVisible(isHolding(letter));
        showPicture(get<ItemIcon>("icon"), letter);
        get<CheckBox>("check_mail").setChecked(entry.screen->isTicked(letter.mailid()));
    }

private:
    MailEntry entry_{};
};

}

MailController::MailController(MailType box) : box_(box)
{
    title = nameOf(box);
    setHorizon(placeOf(box));
    addChild(loadLayout("mail_list")).get<Image>("clearing").setPicture(placeOf(box));
    bindNodes(*this, {{"list", list}});
}

// Static, so that the list of boxes can name a box without opening it. The name of COLLECT_MAIL
// changes with its content: seven kept letters give a count of 7. That is why refreshViewdata()
// compares names.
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

void MailController::viewDidLoad()
{
    auto& letters = mailMgr();
    letters.goOnLoading();
    redrawOn(letters);
    redrawOn(otherMgr());  // names come late
    get<Button>("btn_get_all").onTap([this, &letters] {
        // Asked at the moment of the tap. With no gift left the player gets a tip, and no request
        // goes out.
        if (!holdsGifts())
            return ErrHandle::PopupTip({.content = textOf("mail_reward_get")});
        WaitingView::startWaiting(&get<Button>("btn_get_all"));
        letters.GetAllGiftItem();
        input().quickTaps().paid();  // a hasty second tap would read that there is nothing
    });
    get<Button>("btn_delete").onTap([this, &letters] {
        const std::vector<std::int64_t> ids{ticked_.begin(), ticked_.end()};
        // Worked out before DeleteMail(), while the ticked letters can still be looked up by id.
        // An id that finds no letter is passed over, and in the COLLECT_MAIL box a gift doesn't
        // count as a reason to stay.
        const bool isLeft = std::ranges::any_of(ids, [&](std::int64_t id) {
            const MailPtr letter = letters.GetMailItem(id);
            return box_ != MailType::COLLECT_MAIL && letter && isHolding(*letter);
        });
        letters.DeleteMail(box_, ids);
        tellWhatStays(isLeft);
    });
    get<Button>("btn_deleteall").onTap([this, &letters] {
        letters.DeleteAllMail(box_);
        // Here the box itself is asked after the call: whatever still holds a gift has stayed.
        tellWhatStays(holdsGifts());
    });
    get<Button>("btn_close").onTap([this] { clearTicks(); });
    refreshViewdata();
}

bool MailController::holdsGifts() const
{
    return std::ranges::any_of(MailLogic::GetMailList(box_), [](const MailPtr& letter) { return isHolding(*letter); });
}

// Gifts are never thrown away, and the button shouldn't look broken.
void MailController::tellWhatStays(bool isSomethingLeft)
{
    clearTicks();
    if (isSomethingLeft)
        ErrHandle::PopupTip({.content = textOf("mail_holds")});
}

void MailController::clearTicks()
{
    // The set goes first, because the rows read it again during the refresh.
    ticked_.clear();
    refreshViewdata();
}

void MailController::tick(std::int64_t mailID, bool isOn)
{
    if (isOn)
        ticked_.insert(mailID);
    else
        ticked_.erase(mailID);
    // A tick changes the bar but not the letters, so the list isn't filled again.
    showBar();
}

void MailController::refreshViewdata()
{
    // SetTopTitle() renames whichever screen is on top, so a covered one must leave it alone.
    if (const std::string now = nameOf(box_); now != title && gNavigationController->topViewController() == this)
        gNavigationController->SetTopTitle(now);  // it counts what is kept
    const std::vector<MailPtr> letters = MailLogic::GetMailList(box_);
    // Ticks of letters that have left the box must go, or the delete button would count them. With
    // 4, 7 and 9 ticked and the letters 7, 9 and 12 in the box, 7 and 9 remain.
    std::set<std::int64_t> stillTicked;
    std::vector<MailEntry> entries;
    for (const MailPtr& letter : letters) {
        entries.push_back({letter, this});
        if (ticked_.contains(letter->mailid()))
            stillTicked.insert(letter->mailid());
    }
    // Has to happen before the list is shown, since rows ask isTicked() while they are filled.
    ticked_ = std::move(stillTicked);
    list->show<MailCellLayer>(std::move(entries));
    get("lab_none").setVisible(letters.empty());
    showBar();
}

void MailController::showBar()
{
    constexpr float barHeight = 112;
    const bool isTicking = !ticked_.empty();
    // Without a tick the bar stays in the NOTICE_MAIL box alone, where it offers to take the
    // gifts.
    const bool hasBar = isTicking || box_ == MailType::NOTICE_MAIL;
    get("panel_bar").setVisible(hasBar);
    get("panel_ticked").setVisible(isTicking);
    get("btn_get_all").setVisible(!isTicking);
    // Grey is a hint and no lock: the button can still be tapped and then answers with the tip.
    applyStyle(get("btn_get_all"), holdsGifts() ? "button.green" : "button.slate");
    // The list ends where the bar begins and reaches the bottom of the screen when there is none.
    list->setPlacement({.left = 12, .right = 12, .top = titleBarHeight, .bottom = hasBar ? barHeight : 0});
    get<Button>("btn_delete").setTitle(textOf("mail_delete", {{"count", static_cast<int>(ticked_.size())}}));
}
