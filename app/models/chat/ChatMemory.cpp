/*
 * Keeps the talks, read marks and pinned partners in the preferences, under keys that end with
 * player_. load() fills the members for one player. Later changes call saveLater(), which gathers
 * whatever happens within saveDelay into a single save(). What gets written is only a selection by
 * worthKeeping(), while talks_ goes on holding the other lines in memory. Read marks are fetched
 * one by one through seen() when they are first asked for.
 */
#include "app/models/chat/ChatMgr.h"

#include "app/models/chat/VoiceFiles.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"
#include "engine/base/LookUp.h"
#include "engine/base/Scheduler.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>

using namespace std::chrono_literals;

// What outlives the program of all that was said.
namespace {

constexpr std::ptrdiff_t CHAT_PERSONAL_MAX_COUNT = 50, CHAT_OTHER_MAX_COUNT = 50;  // that are kept between two games
constexpr std::ptrdiff_t mostUnread = 500;  // of each talk, whatever else is kept
constexpr auto saveDelay = 1s;

std::string seenKey(std::int64_t key, const std::string& player)
{
    return fmt::format("{}lastPersonChatTimestamp{}", key, player);
}

std::string deletedKey(std::int64_t partner, const std::string& player)
{
    return fmt::format("{}deletedChatTimestamp{}", partner, player);
}

// Anything but a digit ends a number: "[12,345]" gives 12 and 345, "[]" gives nothing, and a minus
// sign is lost.
std::vector<std::int64_t> numbersIn(const std::string& list)
{
    std::vector<std::int64_t> numbers;
    bool isInside = false;
    for (const char letter : list) {
        const bool isDigit = letter >= '0' && letter <= '9';
        if (isDigit && !isInside)
            numbers.push_back(0);
        if (isDigit)
            numbers.back() = numbers.back() * 10 + (letter - '0');
        isInside = isDigit;
    }
    return numbers;
}

// Games of before kept marks in seconds.
std::int64_t markIn(const std::string& key)
{
    // So 1,600,000,000 becomes 1,600,000,000,000, while a mark that is already that large stays as
    // it is, and 0 stays 0.
    const std::int64_t mark = engine::preferences().integer(key);
    return mark < 100'000'000'000 ? mark * 1000 : mark;
}

}

std::int64_t& ChatMgr::seen(std::int64_t key) const
{
    // A map's nodes don't move, so callers may write through the reference that comes back.
    const auto known = seen_.find(key);
    return known != seen_.end() ? known->second : seen_[key] = markIn(seenKey(key, player_));
}

std::int64_t ChatMgr::deletedUntil(std::int64_t partner) const
{
    return engine::preferences().integer(deletedKey(partner, player_));
}

void ChatMgr::deleteTalk(std::int64_t partner)
{
    // The mark has to be taken before forget() drops the lines it is read from. AddChat refuses
    // private lines up to it.
    if (const auto* const talk = engine::lookUp(talks_, partner); talk && !talk->empty())
        engine::preferences().set(deletedKey(partner, player_), talk->back()->moment);
    forget(partner);
}

void ChatMgr::load()
{
    engine::Preferences& kept = engine::preferences();
    talks_.clear();
    seen_.clear();
    // Comes before the reads below, whose keys contain it.
    player_ = playerMgr().keptAs();
    lastPersonal_ = markIn("PERSONAL_LAST_INSERT_TIME" + player_);
    lastCountry_ = markIn("COUNTRY_LAST_INSERT_TIME" + player_);
    chatTopList_ = numbersIn(kept.text("CHAT_TOP_LIST" + player_));
    // In another kingdom they talk of other things.
    if (kept.boolean("CROSS_SERVER_STATE" + player_)) {
        // This holds for one start only. The save that follows replaces the stored list with the
        // talks that are now empty.
        kept.set("CROSS_SERVER_STATE" + player_, false);
        return saveLater();
    }
    tutorial::ChatDataListPB list;
    // Uses put() and not AddChat(), which would refuse these lines as known, since the marks
    // loaded above already cover them.
    if (list.ParseFromString(kept.text("CHAT_LIST" + player_)))
        for (const tutorial::ChatDataPB& line : list.chatdatalist())
            put(line);
}

void ChatMgr::forgetAtNextStart()
{
    const bool isFromHome = serverMgr().GetCurrentServerID() == playerMgr().GetKingdom();
    engine::preferences().set("CROSS_SERVER_STATE" + playerMgr().keptAs(), isFromHome);
    if (isFromHome)
        return;
    lastPersonal_ = lastCountry_ = 0;  // back home the host tells again what was said there
    saveLater();
}

void ChatMgr::saveLater()
{
    if (!saving_)
        saving_ = engine::scheduler().after(saveDelay, [this] { save(); });
}

// The newest, and what the player hasn't read.
ChatMgr::Talk ChatMgr::worthKeeping(bool isPersonal, std::ptrdiff_t most) const
{
    Talk kept, read;
    for (const auto& [key, talk] : talks_) {
        if ((key > ConversationKey::Talk_Kingdom) != isPersonal)
            continue;
        // The search needs the talk in ascending order of moment. Everything from here on is
        // unread.
        const auto unread = std::ranges::upper_bound(talk, seen(key), {}, &ChatRecord::moment);
        kept.insert(kept.end(), talk.end() - std::min(talk.end() - unread, mostUnread), talk.end());
        read.insert(read.end(), unread - std::min(unread - talk.begin(), most), unread);
    }
    std::ranges::sort(read, {}, &ChatRecord::realid);
    // Unread lines come first and may exceed the limit. With most = 50, 30 unread lines leave room
    // for the 20 newest read ones, and 70 leave room for none.
    const std::ptrdiff_t room = std::clamp<std::ptrdiff_t>(most - std::ssize(kept), 0, std::ssize(read));
    kept.insert(kept.end(), read.end() - room, read.end());
    std::ranges::sort(kept, {}, &ChatRecord::realid);
    return kept;
}

void ChatMgr::save()
{
    // Nothing is pending, so nothing has changed since the last save.
    if (!saving_)
        return;
    saving_.end();
    if (player_.empty())
        return;
    tutorial::ChatDataListPB list;
    std::set<ChatRecordPtr> staying;
    for (const Talk& lines : {worthKeeping(true, CHAT_PERSONAL_MAX_COUNT), worthKeeping(false, CHAT_OTHER_MAX_COUNT)})
        for (const ChatRecordPtr& record : lines) {
            *list.add_chatdatalist() = record->line;
            staying.insert(record);
        }
    // Lines that aren't written stay in talks_, but forgetVoice is called for them at each save.
    for (const auto& [key, talk] : talks_)
        for (const ChatRecordPtr& record : talk)
            if (!staying.contains(record))
                forgetVoice(record->line);

    engine::Preferences& kept = engine::preferences();
    kept.set("CHAT_LIST" + player_, list.SerializeAsString());
    kept.set("PERSONAL_LAST_INSERT_TIME" + player_, lastPersonal_);
    kept.set("COUNTRY_LAST_INSERT_TIME" + player_, lastCountry_);
    kept.set("CHAT_TOP_LIST" + player_, fmt::format("[{}]", fmt::join(chatTopList_, ",")));
    // Only marks that moved since the last save are written.
    for (const std::int64_t key : looked_)
        kept.set(seenKey(key, player_), seen_[key]);
    looked_.clear();
}
