/*
 * Lets a text be edited up to a limit and passes it to the function given in Param. A change in
 * the field runs through fitting() and then showCount(); save() ends the editing, shows the
 * waiting and calls param_.save with what the field holds. The draft is kept under about_ and
 * dropped by isTaken(), either on saving or, with isAnswered, when a derived page calls it. The
 * two pages at the end differ just in their Param.
 */
#include "app/controllers/alliance/AllianceDescribeController.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/util/Drafts.h"
#include "app/util/WrittenTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

#include <algorithm>

namespace {

const ListedScreens allianceDescribe{[](ScreenList& list) {
    list.add<AllianceDescribeController>("AllianceDescribeController");
    list.add<AllianceRecruitDescribeController>("AllianceRecruitDescribeController");
}};

std::string ownIntroduction()
{
    const auto* const own = allianceBaseMgr().GetAllianceInfo();
    return own ? AllianceBaseMgr::introduction(own->info) : std::string{};
}

std::string withoutRudeWords(const std::string& text)
{
    const auto [masked, isRude] = PlayerLT::CheckLeachKeyWord(text);
    return isRude ? masked : text;
}

}

// A draft belongs to the text that it would replace.
TextPage::TextPage(Param param) : param_(std::move(param)), about_(param_.title + " " + std::to_string(param_.alliance) + " " + param_.text)
{
    title = param_.title;
    setHorizon("place_council");
    addChild(loadLayout("alliance_text"));
    bindNodes(*this, {{"field_describe", field_describe}});
    field_describe->setPlaceholder(param_.placeholder);
    field_describe->setText(param_.text);
    // The text is written back only if fitting() has shortened it. Should setText() raise the
    // signal again, the second pass finds nothing to cut and the handler ends.
    keep(field_describe->changed().connect([this] {
        if (std::string kept = fitting(field_describe->text()); kept != field_describe->text())
            field_describe->setText(std::move(kept));
        showCount();
    }));
    functionCommon::keepDraft(*field_describe, about_);
    get<Button>("btn_check").onTap([this] { save(); });
    if (!param_.button.empty())
        get<Button>("btn_check").setTitle(param_.button);
    showCount();
}

int TextPage::length(const std::string& text) const
{
    return param_.countsBytes ? static_cast<int>(text.size()) : functionCommon::calcCharCount(text);
}

// Whole letters are taken off the end.
std::string TextPage::fitting(std::string text) const
{
    // Bytes of the form 10xxxxxx continue a UTF-8 letter, so they go first and their leading byte
    // after them. With a limit of 2 bytes, "aé" (61 C3 A9) loses A9, then C3, and "a" remains. The
    // limit must not be negative, or the loop would go on with an empty text.
    while (length(text) > param_.limit) {
        while (!text.empty() && (static_cast<unsigned char>(text.back()) & 0xC0) == 0x80)
            text.pop_back();
        text.pop_back();
    }
    return text;
}

void TextPage::showCount()
{
    const std::string& text = field_describe->text();
    get<Label>("lab_num").setText(std::to_string(length(text)) + "/" + std::to_string(param_.limit));
    // The bytes are compared as unsigned, so that those of letters beyond ASCII, 0x80 and above,
    // count as text. Spaces and line breaks alone do not.
    get<Button>("btn_check").setEnabled(!param_.needsText || std::ranges::any_of(text, [](unsigned char letter) { return letter > ' '; }));
}

void TextPage::save()
{
    field_describe->endEditing();
    WaitingView::startWaiting(&get<Button>("btn_check"));
    if (!param_.isAnswered)
        isTaken();
    param_.save(field_describe->text());
}

void TextPage::isTaken()
{
    functionCommon::forgetDraft(about_);
}

AllianceDescribeController::AllianceDescribeController()
    : TextPage({.title = textOf("alliance_right_6"),
                .text = ownIntroduction(),
                .placeholder = textOf("alliance_please_input_describe"),
                .save = [](const std::string& text) { allianceBaseMgr().EditIntroduction(withoutRudeWords(text)); }})
{}

// The field starts empty with the present words as placeholder. The limit of 150 is in bytes here:
// fifty letters of three bytes fill it.
AllianceRecruitDescribeController::AllianceRecruitDescribeController()
    : TextPage({.title = textOf("alliance_right_13"),
                .placeholder = allianceBaseMgr().recruitContent(),
                .countsBytes = true,
                .save = [](const std::string& text) {
                    // An empty field sends the words that the manager holds at that moment.
                    allianceBaseMgr().getAllianceRecruitChange(text.empty() ? allianceBaseMgr().recruitContent() : text);
                }})
{}
