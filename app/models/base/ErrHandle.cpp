/*
 * Turns an error code into a log line, a sound and a tip window. Handle chooses the text and
 * button, lets the matching Explanations alter the tip, and passes it to PopupTip, which fills in
 * defaults and shows it. SureTip and PopGoToRecharge start at PopupTip, so they skip the log, the
 * sound and the Explanations.
 */
#include "app/models/base/ErrHandle.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/HBattleWholeDefine.h"
#include "app/constant/WholeDefineSound.h"
#include "app/logic/general/TextRules.h"
#include "engine/base/Log.h"

#include <fmt/format.h>

#include <algorithm>

namespace {

std::string textOfCode(int code)
{
    const std::string key = fmt::format("tip_errdefine_{}", code);
    // A code 7 without a text of its own reads "errcode=7".
    return hasText(key) ? textOf(key) : fmt::format("errcode={}", code);
}

} // namespace

void ErrHandle::Handle(int code, const std::vector<OwnText>& texts)
{
    const auto own = std::ranges::find(texts, code, &OwnText::code);
    // An empty string makes the other overload fall back to the code's own text.
    Handle(code, own == texts.end() ? std::string{} : textOf(own->key));
}

bool ErrHandle::hasWorked(int code)
{
    Handle(code);
    return code == ErrDefine::Err_None;
}

void ErrHandle::Handle(int code, const std::string& text)
{
    if (code == ErrDefine::Err_None)
        return;
    engine::logInfo("error code {} {}", code, text);
    // These two codes are logged, but the player neither hears nor sees anything.
    if (code == ErrDefine::Task_Status_Error || code == ErrDefine::Err_Building_Tag_Engaged)
        return;

    screens().playSound(Sound::REFUSED);
    TipWindow tip{.title = textOf("tip_error_title"), .content = text.empty() ? textOfCode(code) : text, .errcode = code};
    if (code == ErrDefine::Err_Shop_Cond) {
        tip.btnTitle = textOf("tip_error_recharge_title");
        tip.callback = rechargeCallBack;
    } else if (code == ErrDefine::Err_BattleVersion && text.empty()) {
        // Only the code's own text has its version place filled; a text from the caller stays as
        // it is.
        tip.content = fillPlaces(tip.content, {{"version", HBattleWholeDefine::HBATTLE_VERSION}});
    }
    // Runs last, so an Explanation sees the finished tip and may replace any part of it. A title
    // or content that it empties gets the default in PopupTip.
    for (const Explanation* explanation : Explanation::all())
        if (explanation->code == code)
            explanation->explain(tip);
    PopupTip(tip);
}

void ErrHandle::PopupTip(const TipWindow& tip)
{
    TipWindow window = tip;
    if (window.title.empty())
        window.title = textOf("tip_default_title");
    if (window.content.empty())
        window.content = textOf("tip_default_content");
    screens().showTip(window);
}

void ErrHandle::SureTip(const Question& question)
{
    // The left button's function becomes the tip's callback, the right one's runs on refusal.
    PopupTip(
        {.title = question.title, .content = question.content, .callback = question.lBtnCallback, .asks = true, .refused = question.rBtnCallback});
}

void ErrHandle::PopGoToRecharge()
{
    PopupTip({.title = textOf("tip_error_title"),
              .content = textOf("tip_errdefine_102"),
              .btnTitle = textOf("tip_error_recharge_title"),
              .callback = rechargeCallBack});
}

void ErrHandle::rechargeCallBack()
{
    screens().openRecharge();
}
