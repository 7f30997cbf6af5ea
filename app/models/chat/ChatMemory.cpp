#include "app/models/chat/ChatMgr.h"

#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>

using namespace std::chrono_literals;

// What outlives the program of all that was said.
namespace {

constexpr std::size_t CHAT_PERSONAL_MAX_COUNT = 50, CHAT_OTHER_MAX_COUNT = 50;  // that are kept between two games
constexpr auto saveDelay = 1s;

std::string seenKey(std::int64_t key, std::int64_t player)
{
    return fmt::format("{}lastPersonChatTimestamp{}", key, player);
}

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

void keepNewest(ChatMgr::Talk& lines, std::size_t most)
{
    std::ranges::sort(lines, {}, [](const ChatRecordPtr& record) { return record->realid; });
    if (lines.size() > most)
        lines.erase(lines.begin(), lines.end() - std::ptrdiff_t(most));
}

}

std::int64_t& ChatMgr::seen(std::int64_t key) const
{
    const auto known = seen_.find(key);
    return known != seen_.end() ? known->second : seen_[key] = engine::preferences().integer(seenKey(key, player_));
}

void ChatMgr::load()
{
    engine::Preferences& kept = engine::preferences();
    talks_.clear();
    seen_.clear();
    player_ = ownID();
    const std::string id = std::to_string(player_);
    lastPersonal_ = kept.integer("PERSONAL_LAST_INSERT_TIME" + id);
    lastCountry_ = kept.integer("COUNTRY_LAST_INSERT_TIME" + id);
    chatTopList_ = numbersIn(kept.text("CHAT_TOP_LIST" + id));
    tutorial::ChatDataListPB list;
    if (list.ParseFromString(kept.text("CHAT_LIST" + id)))
        for (const tutorial::ChatDataPB& line : list.chatdatalist())
            put(line);
}

void ChatMgr::saveLater()
{
    if (!saving_)
        saving_ = engine::scheduler().after(saveDelay, [this] { save(); });
}

void ChatMgr::save()
{
    if (!saving_ || player_ == 0)
        return;
    saving_.end();
    Talk personal, others;
    for (const auto& [key, talk] : talks_) {
        const bool isPartner = key > ConversationKey::Talk_Kingdom;
        const std::size_t most = std::min(talk.size(), isPartner ? CHAT_PERSONAL_MAX_COUNT : CHAT_OTHER_MAX_COUNT);
        Talk& lines = isPartner ? personal : others;
        lines.insert(lines.end(), talk.end() - std::ptrdiff_t(most), talk.end());
    }
    keepNewest(personal, CHAT_PERSONAL_MAX_COUNT);
    keepNewest(others, CHAT_OTHER_MAX_COUNT);
    tutorial::ChatDataListPB list;
    for (const Talk* lines : {&personal, &others})
        for (const ChatRecordPtr& record : *lines)
            *list.add_chatdatalist() = record->line;

    engine::Preferences& kept = engine::preferences();
    const std::string id = std::to_string(player_);
    kept.set("CHAT_LIST" + id, list.SerializeAsString());
    kept.set("PERSONAL_LAST_INSERT_TIME" + id, lastPersonal_);
    kept.set("COUNTRY_LAST_INSERT_TIME" + id, lastCountry_);
    kept.set("CHAT_TOP_LIST" + id, fmt::format("[{}]", fmt::join(chatTopList_, ",")));
    for (const std::int64_t key : looked_)
        kept.set(seenKey(key, player_), seen_[key]);
    looked_.clear();
}
