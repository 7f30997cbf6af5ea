/*
 * Shows a tile for each mail box and, below, a few of the latest letters from them. The table of
 * boxes drives the tiles and also the search for letters. The constructor builds a fixed set of
 * tiles and letter rows, and the refresh merely fills, shows or hides them. When the screen
 * changes its size, showLatest() runs alone, since its height decides how many letters fit.
 */
#include "app/controllers/mail/MailNewController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/mail/LetterLook.h"
#include "app/controllers/mail/MailController.h"
#include "app/controllers/mail/MailDetailController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <tuple>

namespace {

const ListedScreens mailNew{[](ScreenList& list) { list.add<MailNewController>("MailNewController"); }};

struct Box {
    MailType type;
    std::string_view picture;
};
using enum MailType;
// The tiles stand in this order. They are found again by type and not by position, so rows can be
// moved freely, but a box missing here gets no tile and adds nothing to the latest letters.
constexpr Box boxes[]{
    {NOTICE_MAIL, "icon_scroll_red"},
    {INVESTIGATION_MAIL, "head_monsters_falcon"},
    {BATTLE_MAIL, "icon_crossed_sword_and_hammer"},
    {MONSTER_MAIL, "head_monsters_young_ogre"},
    {COLLECTION_MAIL, "icon_food"},
    {ALLIANCE_MAIL, "icon_shield_steel"},
    {PERSON_MAIL, "icon_letter"},
    {COLLECT_MAIL, "icon_book"}};

// As many rows are built in the constructor, so showLatest() must not ask for more letters than
// this.
constexpr int mostLetters = 3;

bool isUnread(const tutorial::Mail& letter)
{
    return letter.mailstatus() == MailStatus::UNREAD_MAIL;
}

// What nobody has read yet comes first.
std::vector<MailPtr> latestLetters(std::size_t count)
{
    // Gathers the letters of the listed boxes except COLLECT_MAIL, so that kept ones don't turn up
    // as news.
    std::vector<MailPtr> all;
    for (const Box& box : boxes)
        if (box.type != COLLECT_MAIL)
            std::ranges::copy(MailLogic::GetMailList(box.type), std::back_inserter(all));
    // Compared as a pair, with the larger first: unread beats read, then the higher id wins. Of
    // unread 5, read 9 and unread 7, a count of 2 gives 7 and 5.
    const auto rank = [](const MailPtr& letter) { return std::tuple{isUnread(*letter), letter->mailid()}; };
    // With fewer letters than asked for, the end stops at what there is. The front alone is put in
    // order, and the rest is cut off.
    const auto end = all.begin() + std::ptrdiff_t(std::min(count, all.size()));
    std::ranges::partial_sort(all, end, std::ranges::greater{}, rank);
    all.erase(end, all.end());
    return all;
}

}

// One of the latest letters, used again for another letter at each refresh. It stands outside the
// unnamed namespace because the header declares this class by name for its vector.
class LatestLetter final : public Node {
public:
    LatestLetter() : layout_(addChild(loadLayout("mail_latest")))
    {
        setSize(layout_.size());
        // Opens whatever letter show() was given last, so a visible row must have been filled
        // before it can be tapped.
        layout_.get("btn_letter").onTap([this] { gNavigationController->pushNew<MailDetailController>(letter_); });
    }

    void show(const MailPtr& letter)
    {
        letter_ = letter;
        const MailTexts texts = textsOf(*letter);
        auto& lab_title = get<Label>("lab_title");
        lab_title.setText(texts.title);
        applyStyle(lab_title, !letter->has_battleresult() ? "label.letter" : letter->battleresult().win() ? "label.letter.won" : "label.letter.lost");
        get<Label>("lab_subtitle").setText(texts.subtitle);
        get<Label>("lab_time").setText(dayOf(*letter));
        get("img_unread").setVisible(isUnread(*letter));
        showPicture(get<ItemIcon>("icon"), *letter);
    }

private:
    Node& layout_;
    MailPtr letter_;
};

MailNewController::MailNewController()
{
    title = textOf("mail_tittle");
    addChild(loadLayout("mail_boxes"));
    for (const Box& box : boxes) {
        Node& tile = get("boxes").addChild(loadLayout("mail_box"));
        // The name carries the number of the type; showBoxes() builds the same name to find the
        // tile again.
        tile.setName("row_" + std::to_string(box.type));
        tile.get<Image>("img_icon").setPicture(box.picture);
        tile.get("btn_box").onTap([type = box.type] { gNavigationController->pushNew<MailController>(type); });
    }
    for (int i = 0; i < mostLetters; ++i) {
        latest_.push_back(&get("letters").add<LatestLetter>());
        latest_.back()->setName("letter_" + std::to_string(i));
    }
}

void MailNewController::viewDidLoad()
{
    redrawOn(mailMgr());
    redrawOn(otherMgr());  // names come late
    // A new size can change how many letters fit, while the tiles stay as they are.
    keep(screen().resized().connect([this] { showLatest(); }));
    refreshViewdata();
}

void MailNewController::refreshViewdata()
{
    showBoxes();
    showLatest();
}

void MailNewController::showBoxes()
{
    for (const Box& box : boxes) {
        Node& tile = get("row_" + std::to_string(box.type));
        // Set at each refresh and not just once, as the name of COLLECT_MAIL contains a count.
        tile.get<Label>("lab_name").setText(MailController::nameOf(box.type));
        BadgeLayer::show(tile.get("btn_box"), MailLogic::GetNewSize(box.type));
    }
    // The player's alliance puts its own badge on the tile. Without an alliance the picture from
    // the table stays.
    if (const auto* const alliance = allianceBaseMgr().GetAllianceInfo())
        get<Image>("row_" + std::to_string(ALLIANCE_MAIL) + "/img_icon").setPicture(AllianceLogic::badgePicture(alliance->info.topurl()));
}

// They lie over the foot of the yard where all post arrives.
void MailNewController::showLatest()
{
    constexpr float lowDisplay = 1050, aboveBoxes = 288, step = 98, covered = 46;
    // A display lower than 1050 has room for two letters, a higher one for three.
    const std::vector<MailPtr> letters = latestLetters(screen().size().height < lowDisplay ? mostLetters - 1 : mostLetters);
    for (std::size_t i = 0; i < latest_.size(); ++i) {
        // Rows without a letter are hidden and keep their old content, which is replaced before
        // they are seen again.
        latest_[i]->setVisible(i < letters.size());
        if (i < letters.size())
            latest_[i]->show(letters[i]);
    }
    // How far the letters push up the foot of the picture. Three letters give 3 * 98 - 6 - 46 =
    // 242, so the picture ends 288 + 242 = 530 above the bottom; with no letters it ends at 288.
    const float hidden = letters.empty() ? 0 : float(letters.size()) * step - 6 - covered;
    get("place").setPlacement({.left = 0, .right = 0, .top = 100, .bottom = aboveBoxes + hidden});
}
