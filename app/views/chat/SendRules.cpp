/*
 * Judges a line before it is sent and makes of it what may be sent. refuseToSay goes from the
 * castle's level to haste and then to length and style, and the first rule that is broken gives
 * the answer. Only a line that passes them all is written back to the caller. The pace is asked
 * here but not told that something was said; that is left to the sender.
 */
#include "app/views/chat/SendRules.h"

#include "app/component/DeviceTime.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/logic/chat/ChatRules.h"
#include "app/models/chat/ChatMgr.h"
#include "app/util/WrittenTexts.h"

namespace {

Refusal because(std::string_view key)
{
    return {textOf("tip_error_title"), textOf(key)};
}

std::optional<Refusal> refuseForHaste(const std::string& text)
{
    const ChatPace::Answer answer = chatMgr().pace.ask(text, waitingTime());
    // Goes before any answer of the pace: who has nothing to say is told that, not how long he
    // must wait.
    if (text.empty())
        return because("content_nil");
    const std::string title = textOf("chat_cooling_title");
    switch (answer.wait) {
    case ChatPace::Short: return Refusal{title, textOf("chat_cooling_content")};
    case ChatPace::Repeated: return Refusal{title, textOf("chat_like_content", {{"time", answer.seconds}})};
    case ChatPace::StillBanned: return Refusal{title, textOf("in_ban_content", {{"time", answer.seconds}})};
    default: return {};
    }
}

}

std::optional<Refusal> refuseToSay(std::string& text, int castleLevel, bool withHorn)
{
    // Asked before the speaking level, so with the horn a castle too low for both reads of the
    // herald.
    if (withHorn && castleLevel < ChatRules::heraldCastle)
        return because("tip_err_marquee_chat");
    if (castleLevel < ChatRules::speakingCastle)
        return because("lab_low_lv");
    const std::string written = functionCommon::filterEmoji(text);
    // A line for the herald skips the pace. For others it is asked about the whole text without
    // emojis, not yet cut to its first line.
    if (!withHorn)
        if (auto refusal = refuseForHaste(written))
            return refusal;
    const functionCommon::Trimmed line = functionCommon::trimStr(ChatRules::firstLine(written));
    // Measured after cutting and trimming, so further lines and outer blanks don't count. A line
    // of exactly longestText still passes.
    if (line.text.size() > ChatRules::longestText)
        return because("content_too_long");
    if (!line.acceptable)
        return because("content_wrong_style");
    // The one place that changes the caller's text. After any refusal it is as it was.
    text = PlayerLT::CheckLeachKeyWord(line.text).masked;
    return {};
}
