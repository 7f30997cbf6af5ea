/*
 * Shows one line of a talk with its speaker, marks, text or face, link and bubble, and can
 * translate it. setData() stores the record, from which showSpeaker(), showMarks() and
 * showContent() read; the tap handlers look at record_ and follow_ only when tapped. Whatever
 * changes the text must end in fitBubble(), which measures it, sizes the bubble and hangs the
 * garland. News lines count as nobody's own and show no rank, frame or VIP sign.
 */
#include "app/views/chat/DialogCell.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/Wishes.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chat/ChatTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Translation.h"
#include "app/util/Windows.h"
#include "app/views/chat/TalkLinks.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float widestText = 400;
constexpr float bubbleEdge = 15, bubbleTop = 11;
// Alliance posts above this number have a sign, counted from here: 2510 shows roma_2.
constexpr int outsider = 2508;

// A news line isn't the player's own even if it carries his id, so it keeps the side and colours
// of the others.
bool isOwn(const tutorial::ChatDataPB& line)
{
    return !ChatTexts::isNews(line) && line.playerid() == playerMgr().GetPlayerid();
}

bool isKing(const tutorial::ChatDataPB& line)
{
    return line.throneid() == ThroneBuff::Kingdom && !ChatTexts::isNews(line);
}

// A text takes the room that it needs, and no more when it breaks.
void fit(Label& label)
{
    // Clears the width left by the last text, so that size() tells what this one needs unbroken.
    label.setWidth(0);
    if (label.size().width <= widestText)
        return;
    label.setWidth(widestText);
    // Shrinks the label to its longest line after breaking. The extra unit keeps rounding from
    // breaking it anew: 352.4 gives 354, and 399.5 ends at the limit of 400.
    label.setWidth(std::min(widestText, std::ceil(label.textSize().width) + 1));
}

}

DialogCell::DialogCell() : Row("talk_line")
{
    get<ItemIcon>("icon").setTouchEventCallback([this] {
        const tutorial::ChatDataPB& line = record_->line;
        if (!ChatTexts::isNews(line) && !isOwn(line))
            functionCommon::addWidgetToCurWindow(MakerOf<PlayerInfoWish>::make({line.playerid()}));
    });
    get("img_bk").onTap([this] {
        if (follow_)
            follow_(*this);
    });
    get<Button>("btn_translate").onTap([this] { translate(); });
}

void DialogCell::setData(const ChatRecordPtr& record)
{
    // Must come before record_ changes. The same record set again keeps its translation, so a
    // refresh doesn't bring the original words back.
    if (record != record_)
        translated_.clear();
    record_ = record;
    const bool isMine = isOwn(record->line);
    get("panel_icon").setOrder(isMine ? 3 : 1);
    // The layout must hold panel_icon directly in an Arrange, else the cast gives null.
    auto& line = *dynamic_cast<Arrange*>(get("panel_icon").parent());
    line.setSpread(isMine ? Align::End : Align::Start);
    get<Arrange>("words").setAlign(isMine ? Align::End : Align::Start);
    showSpeaker();
    showMarks();
    showContent();
}

void DialogCell::showSpeaker()
{
    const tutorial::ChatDataPB& line = record_->line;
    const bool isNews = ChatTexts::isNews(line);
    get<ItemIcon>("icon").setIconName(isNews ? "icon_horn_sign" : PlayerLT::GetIcon(line.iconid()));
    get("img_horn").setVisible(line.messageid() == ChatCate::Chat_Player_Send);
    get("img_crown").setVisible(isKing(line));
    get("img_vip").setVisible(!isNews && line.vipactivation() > 0);
    if (line.vipactivation() > 0)
        get<Image>("img_vip").setPicture("v" + std::to_string(line.viplevel()));
    const bool isAmongFriends = line.chattype() == ChatType::UNION_CHAT;
    get("img_pos").setVisible(!isNews && isAmongFriends && line.alliancepost() > outsider);
    // The picture is chosen only while the sign is visible, which means that the number is at
    // least 1.
    if (get("img_pos").isVisible())
        get<Image>("img_pos").setPicture("roma_" + std::to_string(line.alliancepost() - outsider));
    const bool isCall = line.messageid() == ChatCate::Chat_Recruit_Send;  // begins with the alliance's name
    const bool showsAlliance = !isNews && !isAmongFriends && !isCall && line.allianceid() != 0 && !line.alliancename().empty();
    const std::string name = ChatTexts::speakerOf(line);
    auto& lab_name = get<Label>("lab_name");
    lab_name.setText(showsAlliance ? nameWithTag(functionCommon::KillSign(line.alliancename()), name) : name);
    lab_name.setColor(Color::hex(isOwn(line) ? 0xBBDEFB : 0xFFCCBC));
}

// What a rich or generous player wears around his picture.
void DialogCell::showMarks()
{
    // A copy, because the player's present values are written over it and the stored record must
    // stay as it is.
    tutorial::ChatDataPB line = record_->line;
    if (isOwn(line)) {  // he sees what he wears now
        const PlayerRecordPtr own = otherMgr().GetPlayerData().player;
        line.set_iconframe(own->iconframe());
        line.set_diamondranking(own->lastrank());
        line.set_diamondsum(own->diamondsum());
    }
    const bool hasMarks = !ChatTexts::isNews(line);
    const std::string frame = std::to_string(line.iconframe());
    get("img_frame").setVisible(hasMarks && line.iconframe() > 0 && engine::pictures().has(frame));
    if (get("img_frame").isVisible())
        get<Image>("img_frame").setPicture(frame);
    constexpr int lastRank = 10;
    get("img_rank").setVisible(hasMarks && line.diamondranking() > 0 && line.diamondranking() <= lastRank);
    if (get("img_rank").isVisible())
        get<Image>("img_rank").setPicture("rank_" + std::to_string(line.diamondranking()));
    get("panel_diamond").setVisible(hasMarks && line.diamondsum() > 0);
    get<Label>("lab_diamond").setText(functionCommon::convertkDecimalStyle(std::int64_t(line.diamondsum())));
}

// Turns the cell into a voice line, with the play panel in place of text, face, link and translate
// button. It has to follow setData(), whose showContent() hides this panel again.
void DialogCell::playAudioSpx()
{
    for (const char* const written : {"lab_content", "img_face", "link", "btn_translate"})
        get(written).setVisible(false);
    get("panel_playAudio").setVisible(true);
    get("btn_downLoad").onTap([] { ErrHandle::PopupTip({.content = textOf("chat_voice_version_tip")}); });
    fitBubble();
}

void DialogCell::showContent()
{
    const tutorial::ChatDataPB& line = record_->line;
    const int face = ChatTexts::faceOf(line);
    const bool isNews = ChatTexts::isNews(line);
    auto& lab_content = get<Label>("lab_content");
    lab_content.setText(translated_.empty() ? ChatTexts::contentOf(line) : translated_);
    lab_content.setColor(Color::hex(isKing(line) ? 0xE8D89C : isNews ? 0xF7E3AE : 0xF4EAD2));
    lab_content.setVisible(face == 0);
    get("panel_playAudio").setVisible(false);
    get("img_face").setVisible(face > 0);
    if (face)
        get<Image>("img_face").setPicture("icon_gif" + std::to_string(face));

    // A face has no link. An empty follow_ marks a bubble that does nothing when tapped.
    const auto link = face ? std::nullopt : linkOf(line);
    follow_ = link ? link->follow : std::function<void(Node&)>{};
    get("link").setVisible(link.has_value());
    get("img_link").setVisible(link && !link->picture.empty());
    if (link && !link->picture.empty())
        get<Image>("img_link").setPicture(link->picture);
    get<Label>("lab_link").setText(link ? link->text : "");

    // The first match wins, so the king's own lines get the king's bubble too.
    get<Image>("img_bk").setPicture(isKing(line) ? "talk_king" : isNews ? "talk_world" : isOwn(line) ? "talk_own" : "talk_other");
    const bool isPlain = !line.has_words() && (line.messageid() == ChatCate::Chat_Text || line.messageid() == ChatCate::Chat_Player_Send);
    get("btn_translate").setVisible(translation::isOffered() && isPlain && !isNews && !isOwn(line) && face == 0);
    fitBubble();
    // translate() works as a switch: with a translation at hand it would bring the original back,
    // so it is called only while there is none.
    if (get("btn_translate").isVisible() && translated_.empty() && translation::isAutomatic())
        translate();
}

void DialogCell::fitBubble()
{
    // The text is fitted before the content is measured, since its width counts there. A content
    // of 200 by 40 then gives a bubble of 230 by 62.
    fit(get<Label>("lab_content"));
    const Size content = get("content").size();
    get("img_bk").setSize({content.width + 2 * bubbleEdge, content.height + 2 * bubbleTop});
    showGarland(get("img_bk").width());
}

// On holidays lanterns hang along the bubble of whoever wears the feast's picture.
void DialogCell::showGarland(float width)
{
    const tutorial::ChatDataPB& line = record_->line;
    Node& garland = get("garland");
    // Comes round with each fitBubble(), so the lanterns of the last width go first.
    garland.removeChildren();
    if (line.bubble() != Bubble::Ramadan || ChatTexts::isNews(line))
        return;
    constexpr float step = 35;
    // A bubble 230 wide leaves a room of 215 and gets 6 lanterns, at 215, 180, 145, 110, 75 and
    // 40; the last 5 are less than a step.
    for (float room = width - bubbleEdge; room >= step; room -= step)
        garland.add<Image>("ramadan_chat_zs");
}

// A second tap brings the words back as they were written.
void DialogCell::translate()
{
    if (!translated_.empty()) {
        translated_.clear();
        get<Label>("lab_content").setText(ChatTexts::contentOf(record_->line));
        return fitBubble();
    }
    // The answer may come late: the NodeRef tells whether the cell still exists, and the captured
    // record whether the row has been given another line meanwhile.
    translation::ask(record_->line.content(), [cell = engine::NodeRef<DialogCell>(*this), record = record_](const std::string& text) {
        if (!cell || cell->record_ != record)
            return;  // the row shows another line by now
        // Kept so that showContent() uses it on a refresh and the next tap knows that there is
        // something to undo.
        cell->translated_ = text;
        cell->get<Label>("lab_content").setText(text);
        cell->fitBubble();
    });
}
