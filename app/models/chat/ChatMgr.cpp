/*
 * Sorts what the host sends into talks, tells listeners about it and answers the screens'
 * questions. At the start GetChatCache() loads the stored lines and asks for the public and then
 * the private cache. Lines that arrive live in takeLine() wait until the private cache has been
 * answered. Both ways end in AddChat(), which filters, raises the last marks and stores. Blocked
 * players and former alliances are tested again at reading, so lists can change without a new
 * line. Whatever changes the stored state calls saveLater(), and changed() tells the listeners and
 * the news count.
 */
#include "app/models/chat/ChatMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/events/ChatEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/chat/ChatTexts.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/chat/VoiceFiles.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/LookUp.h"
#include "engine/base/Scheduler.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

using tutorial::ChatDataPB;

const ModuleMgr::StartsWithGame<ChatMgr> starts;
// The order matters: GetChatCache() loads the stored talks at once, so checkNeedDeleteChat() finds
// their speakers without waiting for the host.
const StartRequest first(StartStep::Chat, [] {
    auto& chat = chatMgr();
    chat.GetChatCache();
    chat.checkNeedDeleteChat();
});
const MainNews::Count unread{MainPart::Chat, [] { return chatMgr().getTotalChatUnreadCount(); }};

bool isOwn(const ChatDataPB& line)
{
    return line.playerid() == ownID();
}

bool isPersonal(const ChatDataPB& line)
{
    return line.chattype() == ChatType::PERSONAL_CHAT;
}

// A private talk is filed under the other side. If 7 writes to 9, 7's game files both that line
// and the answer under 9. The speaker is passed separately because a line that is still to be sent
// carries no playerid. Every type but private and alliance goes to the kingdom's talk.
std::int64_t keyOf(const ChatDataPB& line, std::int64_t speaker)
{
    switch (line.chattype()) {
    case ChatType::PERSONAL_CHAT: return speaker == ownID() ? line.receiver() : speaker;
    case ChatType::UNION_CHAT: return ConversationKey::Talk_Alliance;
    default: return ConversationKey::Talk_Kingdom;
    }
}

std::int64_t keyOf(const ChatDataPB& line)
{
    return keyOf(line, line.playerid());
}

std::int64_t momentOf(const ChatDataPB& line)
{
    // Without a moment of its own a line gets one from its time text, which counts in whole
    // seconds, so it is scaled to milliseconds.
    return line.has_moment() ? line.moment() : functionCommon::convertToSecondByTimeStr(line.sendtime()) * 1000;
}

std::int64_t ownAlliance()
{
    return allianceBaseMgr().GetAllianceID();
}

// "In an hour" is soon wrong, and open gates are no news once they are closed again.
std::function<bool()> whenOld(const ChatDataPB& line)
{
    const int kind = line.messageid();
    // An empty function means that the news has no end of its own.
    if (kind != ChatCate::Chat_Throne_Begin && kind != ChatCate::Chat_Throne_NPC_Begin_Attack && kind != ChatCate::Chat_Throne_NPC_Begin_Refresh)
        return {};
    const bool isOpen = kind == ChatCate::Chat_Throne_Begin && line.content() == "0";
    // The end is fixed when the function is made, not when the news is shown.
    return [until = engine::scheduler().now() + (isOpen ? 60min : 5min)] { return engine::scheduler().now() > until; };
}

// Friends go there together.
void callToThrone(const ChatDataPB& line)
{
    screens().showToast({.type = InfoType::News, .name = ChatTexts::contentOf(line), .screen = "ThroneAttackController", .isOver = whenOld(line)});
}

bool isGiftOfFriend(const ChatDataPB& line)
{
    const bool isGold = line.messageid() == ChatCate::Chat_RedPack || line.messageid() == ChatCate::Chat_RedPack_System;
    return isGold && line.chattype() == ChatType::UNION_CHAT && !isOwn(line);
}

} // namespace

ChatMgr::ChatMgr(Svrconn& svrconn)
{
    // isShown() hides the lines of blocked players without deleting them, so lifting a block can
    // bring lines back into the lists.
    blocking_ = commentMgr().addModuleEventListener([this](const CommentEvent& event) {
        if (event.kind == CommentEvent::event_blacklist_remove)
            changed();
    });
    // Which alliance lines are shown depends on the own alliance, so the lists are announced anew.
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this] { changed(); });
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_CHAT, answerOf(CTS_USER_CHAT_PB), this, &ChatMgr::takeLine},
        {CMD_GAME_CHAT, STC_USER_CHATBAN, this, &ChatMgr::takeBan},
    });
}

ChatMgr::~ChatMgr()
{
    // Writes what saveLater() still had pending.
    save();
}

void ChatMgr::Refresh()
{
    // Must come first, because save() needs player_ and the talks that are cleared below. The
    // unheard lines stay: each names its player, and sayAgain() tests that.
    save();
    talks_.clear();
    waiting_.clear();
    chatTopList_.clear();
    seen_.clear();
    shieldList_.clear();
    player_.clear();
    statu_ = false;
}

void ChatMgr::SendChatMsg(int chatType, const std::string& content, std::int64_t receiver, int messageId)
{
    ChatDataPB line;
    line.set_chattype(chatType);
    line.set_content(content);
    line.set_receiver(receiver);
    line.set_messageid(messageId);
    // Remembers how far the talk had come, so that sayAgain() can tell this line from an older one
    // with the same words. In a talk with nothing to show that is 0.
    const ChatRecordPtr newest = newestOf(keyOf(line, ownID()));
    unheard_.push_back({playerMgr().keptAs(), line, newest ? newest->moment : 0, engine::scheduler().now()});
    const auto write = [&](CommandMessage& message) {
        message.WriteByte(static_cast<std::uint8_t>(chatType));
        message.WritePb(line);
    };
    CmdPB::ask(CMD_GAME_CHAT, CTS_USER_CHAT_PB, write, {});
}

void ChatMgr::SendMarqueeChatMsg(const std::string& content, int shopid)
{
    ChatDataPB wish;
    wish.set_content(content);
    wish.set_actionback(shopid);
    CmdPB::ask<ChatDataPB>(CMD_EVENT_MODULE, CTS_REQUEST_SENDMARQUEE, wish, [](const ChatDataPB& reply) { ErrHandle::Handle(reply.actionback()); });
}

void ChatMgr::takeBan(CommandMessage& message)
{
    // The news of a ban comes as a failure; any other answer is ignored here.
    if (message.ReadByte() != ActionBack::ACTION_BACK_FAILED)
        return;
    // Values that aren't used must still be read, or the ones after them would be read from the
    // wrong place.
    message.ReadByte();
    const std::int64_t player = message.ReadInt();
    message.ReadString();
    ban_.beginTime = message.ReadString();
    ban_.endTime = message.ReadString();
    gViewEvent.dispatchEvent(event_chat_ban{player});
}

void ChatMgr::GetChatCache()
{
    // On a repeated call for the same player the talks in memory stay, and only the host's caches
    // are asked for again.
    if (player_ != playerMgr().keptAs())
        load();
    const auto nothing = [](CommandMessage&) {};
    // A read mark of 0 means that the player has never looked. clearUnReadCount() then sets it to
    // the newest moment, or to 1 in an empty talk, so this happens once and later lines count as
    // unread.
    CmdPB::ask(CMD_CHAT_MODULE, CTS_CHAT_CACHE_PB, nothing, [this](CommandMessage& message) {
        takeList(message);
        // What was said in public before a newcomer came is no news to him.
        for (const int key : {ConversationKey::Talk_Kingdom, ConversationKey::Talk_Alliance})
            if (seen(key) == 0)
                clearUnReadCount(key);
        changed();
    });
    CmdPB::ask(CMD_CHAT_MODULE, CTS_PERSONCHAT_CACHE, nothing, [this](CommandMessage& message) {
        takeList(message);
        // Set even if the host refused the list, or live lines would wait forever. The waiting
        // ones are then taken as live, with their news and banners.
        statu_ = true;
        for (const ChatDataPB& line : std::exchange(waiting_, {}))
            AddChat(line, true);
        // Comes after the cache and the waiting lines, because it searches the talks for lines
        // that did arrive.
        sayAgain();
        changed();
    });
}

void ChatMgr::takeList(CommandMessage& message)
{
    // A refused list adds nothing, but the callers carry on with their remaining steps.
    if (message.ReadByte() != ActionBack::ACTION_BACK_SUCCESS)
        return;
    message.ReadInt();  // how many there are: the list says it itself
    tutorial::ChatDataListPB list;
    message.ReadPb(list);
    for (const ChatDataPB& line : list.chatdatalist())
        AddChat(line, false);
}

// Once, and not what the host had heard before it went.
void ChatMgr::sayAgain()
{
    constexpr auto longest = 10min;  // later it may not fit any more
    // The list is emptied before the loop because SendChatMsg() appends to unheard_ again. Lines
    // that aren't sent again are dropped.
    for (const Unheard& unheard : std::exchange(unheard_, {})) {
        const ChatDataPB& line = unheard.line;
        const auto& talk = talks_[keyOf(line, ownID())];
        // A line counts as heard if the talk holds an own line with the same text that is newer
        // than the talk was at sending. With newest = 5000, the same words at 4000 don't count,
        // but at 6000 they do.
        const bool isHeard = std::ranges::any_of(talk, [&](const ChatRecordPtr& known) {
            return known->moment > unheard.newest && isOwn(known->line) && known->line.content() == line.content();
        });
        if (!isHeard && unheard.player == playerMgr().keptAs() && engine::scheduler().now() - unheard.said < longest)
            SendChatMsg(line.chattype(), line.content(), line.receiver(), line.messageid());
    }
}

void ChatMgr::takeLine(CommandMessage& message)
{
    if (message.ReadByte() != ActionBack::ACTION_BACK_SUCCESS) {
        // A refusal is put down to the oldest line that is still unheard.
        if (!unheard_.empty())
            unheard_.erase(unheard_.begin());
        return;
    }
    message.ReadByte();  // the channel, which the line names itself
    ChatDataPB line;
    message.ReadPb(line);
    if (isOwn(line)) {
        // Channel and kind are enough for a match, the text isn't compared. Of several alike the
        // oldest goes.
        const auto heard = std::ranges::find_if(unheard_, [&](const Unheard& said) {
            return said.line.chattype() == line.chattype() && said.line.messageid() == line.messageid();
        });
        if (heard != unheard_.end())
            unheard_.erase(heard);
    }
    if (line.messageid() == ChatCate::Chat_Voice)
        gViewEvent.dispatchEvent(event_chat_recording_back{line.playerid()});
    // Public lines wait for the private cache, too.
    if (statu_)
        AddChat(line, true);
    else
        waiting_.push_back(std::move(line));
}

void ChatMgr::AddChat(const ChatDataPB& line, bool isLive)
{
    // This is only an event: the record is made for the listeners, with moment and realid 0, and
    // goes into no talk.
    if (line.messageid() == ChatCate::Chat_Throne_King_Login) {
        gViewEvent.dispatchEvent(event_king_enter{std::make_shared<ChatRecord>(ChatRecord{line})});
        return;
    }
    const bool isCry = line.chattype() == ChatType::MARQUEE_CHAT;
    // A player's own cry is shown only live, as an old one from the cache would be out of date.
    // Other cries are shown from the cache as well, but they are never stored.
    if (isCry && (isLive || line.messageid() != ChatCate::Chat_Player_Send))
        popMarquee(line);
    if (isLive && line.messageid() == ChatCate::Chat_Throne_Begin)
        callToThrone(line);
    if (isCry && line.messageid() != ChatCate::Chat_Player_Send)
        return;
    // Cries and system messages are stored whoever their playerid names.
    if (!isCry && line.chattype() != ChatType::SYSTEM_MESSAGE_CHAT && commentMgr().CheckInBlackList(line.playerid()))
        return;
    if (line.chattype() == ChatType::UNION_CHAT && (line.allianceid() == 0 || line.allianceid() != ownAlliance()))
        return;

    // A reference, so that the assignment below moves the right mark. Kingdom and alliance share
    // one: after a kingdom line at 5000 an alliance line at 4000 is refused.
    std::int64_t& last = isPersonal(line) ? lastPersonal_ : lastCountry_;
    if (momentOf(line) <= last)
        return;  // known already, and perhaps deleted
    // Raised before the test for deleted talks, so a line that is refused there still counts as
    // known.
    last = momentOf(line);
    if (isPersonal(line) && last <= deletedUntil(keyOf(line)))
        return;  // back from another kingdom the host tells everything again
    put(line);
    saveLater();
    // Lines from a cache are announced once, by the caller, when the whole list is in.
    if (!isLive)
        return;
    // put() has just appended the line, so the last record of its talk is the new one.
    changed(talks_[keyOf(line)].back());
    if (isGiftOfFriend(line))
        screens().showToast(
            {.type = InfoType::News, .value = line.playerid(), .name = ChatTexts::previewOf(line), .screen = "ChatController_alliance"});
}

void ChatMgr::popMarquee(const ChatDataPB& line) const
{
    // Fireworks are an extra: the text of the same line is still shown below.
    if (line.messageid() == ChatCate::Chat_Fireworks)
        gViewEvent.dispatchEvent(event_fireworks{});
    // A player's cry carries its speaker and no end, while other texts can run out through
    // whenOld() and are skipped if empty.
    if (line.messageid() == ChatCate::Chat_Player_Send)
        gViewEvent.dispatchEvent(event_marquee{ChatTexts::contentOf(line), ChatTexts::speakerOf(line), marqueeType::playerSendType, 2});
    else if (const std::string text = ChatTexts::contentOf(line); !text.empty())
        gViewEvent.dispatchEvent(event_marquee{.text = text, .isOver = whenOld(line)});
}

void ChatMgr::put(const ChatDataPB& line)
{
    // realid grows over all talks together, so lines from different talks can be put in order of
    // arrival when they are saved.
    talks_[keyOf(line)].push_back(std::make_shared<ChatRecord>(ChatRecord{line, momentOf(line), ++realid_}));
}

void ChatMgr::changed(ChatRecordPtr msg)
{
    // Without a record the event only says that lists, marks or visibility have changed.
    dispatchModuleEvent({std::move(msg)});
    mainNews().refresh(MainPart::Chat);
}

void ChatMgr::checkNeedDeleteChat()
{
    // A set, so that each player is asked about once, however much he has said.
    std::set<std::int64_t> players;
    for (const auto& [key, talk] : talks_) {
        // The key is added as well, since a partner may never have answered and then appears in no
        // line.
        if (key != ConversationKey::Talk_Kingdom && key != ConversationKey::Talk_Alliance)
            players.insert(key);
        for (const ChatRecordPtr& record : talk)
            players.insert(record->line.playerid());
    }
    players.erase(ownID());
    for (const std::int64_t player : players)
        otherMgr().reqPlayerByID(player);
}

bool ChatMgr::isShown(const ChatRecord& record) const
{
    const ChatDataPB& line = record.line;
    // Lines of a former alliance stay in memory but are hidden.
    if (line.chattype() == ChatType::UNION_CHAT && line.allianceid() != ownAlliance())
        return false;
    return isOwn(line) || !commentMgr().CheckInBlackList(line.playerid());
}

ChatMgr::Talk ChatMgr::GetChat(std::int64_t key) const
{
    Talk shown;
    if (const auto* const talk = engine::lookUp(talks_, key)) {
        shown.reserve(talk->size());
        std::ranges::copy_if(*talk, std::back_inserter(shown), [this](const ChatRecordPtr& record) { return isShown(*record); });
    }
    return shown;
}

ChatRecordPtr ChatMgr::newestOf(std::int64_t key) const
{
    const auto talk = talks_.find(key);
    if (talk == talks_.end())
        return {};
    // Skips hidden lines from the end, so a talk with nothing but hidden lines has no newest one.
    const auto newest = std::find_if(talk->second.rbegin(), talk->second.rend(), [this](const ChatRecordPtr& record) { return isShown(*record); });
    return newest == talk->second.rend() ? nullptr : *newest;
}

ChatRecordPtr ChatMgr::newest() const
{
    ChatRecordPtr newest;
    for (const auto& [key, talk] : talks_)
        if (const ChatRecordPtr last = newestOf(key); last && (!newest || last->moment > newest->moment))
            newest = last;
    return newest;
}

std::vector<ChatRow> ChatMgr::getCreatChatCellList() const
{
    auto& others = otherMgr();
    std::vector<ChatRow> rows{
        {ConversationKey::Talk_Kingdom, ChatType::COUNTRY_CHAT, textOf("chat_channel_kingdom"), 0, newestOf(ConversationKey::Talk_Kingdom)}};
    if (ownAlliance() != 0)
        rows.push_back({ConversationKey::Talk_Alliance, ChatType::UNION_CHAT, functionCommon::KillSign(others.GetAllianceNameWithSign()),
                        others.GetPlayerData().player->allheraldrytop(), newestOf(ConversationKey::Talk_Alliance)});
    // The rows before this one keep their place, and only partners are sorted.
    const auto firstPartner = std::ptrdiff_t(rows.size());
    for (const auto& [key, talk] : talks_) {
        // Partners' numbers lie above the kingdom's key. Rows without a visible line are left out,
        // and the sorting below relies on that when it reads newest.
        const bool isListed = key > ConversationKey::Talk_Kingdom && !commentMgr().CheckInBlackList(key);
        const ChatRecordPtr newest = isListed ? newestOf(key) : nullptr;
        if (!newest)
            continue;
        const auto partner = others.GetPlayerData(key);
        const ChatDataPB& line = newest->line;
        // If the partner isn't known, the newest line has to name him: as receiver if the player
        // wrote it, otherwise as speaker.
        const std::string name = partner.found ? partner.player->playername() : isOwn(line) ? line.receivername() : line.name();
        rows.push_back({key, ChatType::PERSONAL_CHAT, functionCommon::KillSign(name),
                        partner.found ? partner.player->icon()
                        : isOwn(line) ? 1
                                      : line.iconid(),
                        newest, getChatIsTop(key)});
    }
    // Pinned partners come first, and within both groups the latest talk leads: a pinned one at
    // 100 stands before an unpinned one at 900.
    std::sort(rows.begin() + firstPartner, rows.end(),
              [](const ChatRow& a, const ChatRow& b) { return a.isTop != b.isTop ? a.isTop : a.newest->moment > b.newest->moment; });
    return rows;
}

void ChatMgr::clearUnReadCount(std::int64_t key)
{
    const ChatRecordPtr newest = newestOf(key);
    const std::int64_t moment = newest ? newest->moment : 1;
    // The mark never moves back, and an unchanged one causes neither a save nor an event.
    if (moment <= seen(key))
        return;
    seen(key) = moment;
    looked_.insert(key);
    saveLater();
    changed();
}

// Reckoned, not counted: what came after the last look, back to the player's own last line.
int ChatMgr::getChatUnreadCountByPlayerID(std::int64_t key) const
{
    const auto talk = talks_.find(key);
    if (talk == talks_.end())
        return 0;
    int count = 0;
    // With the mark at 100 and lines at 110 from the partner, 120 from the player, and 130 and 140
    // from the partner, the result is 2: the player's own line at 120 ends the count.
    for (auto record = talk->second.rbegin(); record != talk->second.rend() && (*record)->moment > seen(key); ++record) {
        // Own lines that are mere news don't end the count, because they don't show that the
        // player has read the talk.
        if (isOwn((*record)->line) && !ChatTexts::isNews((*record)->line))
            break;
        count += isShown(**record) && !isOwn((*record)->line);  // nobody has to be told of his own deeds
    }
    return count;
}

int ChatMgr::getTotalChatUnreadCount() const
{
    int count = 0;
    for (const auto& [key, talk] : talks_)
        count += getChatUnreadCountByPlayerID(key);
    return count;
}

bool ChatMgr::getChatIsTop(std::int64_t partner) const
{
    return std::ranges::find(chatTopList_, partner) != chatTopList_.end();
}

void ChatMgr::setChatTopList(std::int64_t partner)
{
    // Keeps the list free of duplicates and avoids a needless save.
    if (getChatIsTop(partner))
        return;
    chatTopList_.push_back(partner);
    saveLater();
    changed();
}

void ChatMgr::cancerChatTopList(std::int64_t partner)
{
    if (std::erase(chatTopList_, partner) == 0)
        return;
    saveLater();
    changed();
}

void ChatMgr::forget(std::int64_t partner)
{
    for (const ChatRecordPtr& record : talks_[partner])
        forgetVoice(record->line);
    // The last marks stay as they are, so that AddChat keeps refusing the lines that were dropped
    // here.
    talks_.erase(partner);
}

void ChatMgr::deleteChatListFromUserDefault(std::int64_t partner, bool deleteAllChat)
{
    // Otherwise the player's own lines would be removed from every talk below.
    if (partner == ownID())
        return;
    deleteTalk(partner);
    // This also covers the kingdom and the alliance. A talk may be left empty, and the other
    // methods allow for that.
    if (deleteAllChat)
        for (auto& [key, talk] : talks_)
            std::erase_if(talk, [partner](const ChatRecordPtr& record) {
                if (record->line.playerid() != partner)
                    return false;
                forgetVoice(record->line);
                return true;
            });
    saveLater();
    changed();
}

void ChatMgr::deleteChatListFromUserDefaultTable(const std::vector<std::int64_t>& partners)
{
    for (const std::int64_t partner : partners)
        deleteTalk(partner);
    saveLater();
    changed();
}

void ChatMgr::clearChatListFromUserDefault()
{
    // The key is passed by value, so it outlives the entry that forget() erases. No deletion marks
    // are set here.
    while (!talks_.empty())
        forget(talks_.begin()->first);
    saveLater();
    changed();
}

ChatMgr& chatMgr()
{
    return gModuleMgr.sharedMgr<ChatMgr>();
}
