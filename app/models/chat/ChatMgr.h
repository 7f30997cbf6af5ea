#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineChat.h"
#include "app/logic/chat/ChatPace.h"
#include "app/models/base/Svrconn.h"
#include "proto/ChatDataPB.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

// One line, as the host sent it. ChatTexts says what it reads like.
struct ChatRecord {
    tutorial::ChatDataPB line;
    std::int64_t moment = 0;  // when it was said, in milliseconds: the host gives each line a moment of its own
    std::int64_t realid = 0;  // in the order of arrival
};
using ChatRecordPtr = std::shared_ptr<const ChatRecord>;

struct ChatEvent {
    ChatRecordPtr msg{};  // what was just said; nothing when lists changed otherwise
};

// One talk among all: who, what last, how much of it is new.
struct ChatRow {
    std::int64_t key;  // ConversationKey, or the partner
    int chatType;
    std::string chatTitle;
    int icon = 0;            // the partner's, or the alliance's badge
    ChatRecordPtr newest{};  // nothing where nobody has said anything
    bool isTop = false;
};

struct ChatBan {
    std::string beginTime;
    std::string endTime;
};

// All that is said, by conversation: the kingdom's, the own alliance's and one with each partner. The last lines survive a
// restart; what the host remembers beyond them is added at each entry.
class ChatMgr final : public ModuleEvent<ChatEvent> {
public:
    explicit ChatMgr(Svrconn& svrconn);
    ~ChatMgr();
    void Refresh();

    // Tests nothing (refuseToSay does): a line shows when the host sends it back.
    void SendChatMsg(int chatType, const std::string& content, std::int64_t receiver = 0, int messageId = ChatCate::Chat_Text);
    void SendMarqueeChatMsg(const std::string& content, int shopid);  // with an owned horn, or one that this good sells

    void GetChatCache();
    bool isReady() const { return statu_; }
    void checkNeedDeleteChat();  // asks after everybody who has spoken: players come to an end, too

    using Talk = std::vector<ChatRecordPtr>;  // the oldest first
    Talk GetChat(std::int64_t key) const;
    Talk GetWorldChat() const { return GetChat(ConversationKey::Talk_Kingdom); }
    Talk GetAllianceChat() const { return GetChat(ConversationKey::Talk_Alliance); }
    ChatRecordPtr newest() const;  // of all
    std::vector<ChatRow> getCreatChatCellList() const;

    void clearUnReadCount(std::int64_t key);  // the player has seen it
    int getChatUnreadCountByPlayerID(std::int64_t key) const;
    int getTotalChatUnreadCount() const;

    bool getChatIsTop(std::int64_t partner) const;
    void setChatTopList(std::int64_t partner);
    void cancerChatTopList(std::int64_t partner);

    void deleteChatListFromUserDefault(std::int64_t partner, bool deleteAllChat = false);  // true: whatever he has said anywhere
    void deleteChatListFromUserDefaultTable(const std::vector<std::int64_t>& partners);
    void clearChatListFromUserDefault();
    void forgetAtNextStart();  // whoever leaves his kingdom; what is still said until then goes, too

    const ChatBan& GetChatBan() const { return ban_; }

    // The block list as the host keeps it, by number, with names. Screens block through CommentMgr, which keeps the same list.
    void ShieldSomebody(std::int64_t player, const std::string& name);
    void GetShieldList();
    void RelivevShield(std::int64_t player);
    const std::map<std::int64_t, std::string>& shieldList() const { return shieldList_; }

    ChatPace pace;

private:
    void takeBan(CommandMessage& message);
    void takeLine(CommandMessage& message);
    void takeList(CommandMessage& message);
    void sayAgain();
    void forget(std::int64_t partner);
    void deleteTalk(std::int64_t partner);
    std::int64_t deletedUntil(std::int64_t partner) const;
    void AddChat(const tutorial::ChatDataPB& line, bool isLive);
    void popMarquee(const tutorial::ChatDataPB& line) const;
    void put(const tutorial::ChatDataPB& line);
    bool isShown(const ChatRecord& record) const;
    ChatRecordPtr newestOf(std::int64_t key) const;
    std::int64_t& seen(std::int64_t key) const;

    void changed(ChatRecordPtr msg = {});
    void load();
    void saveLater();
    Talk worthKeeping(bool isPersonal, std::ptrdiff_t most) const;
    void save();

    std::map<std::int64_t, Talk> talks_;
    std::vector<std::int64_t> chatTopList_;
    // The newest moment that ever came, of private lines and of all others. They outlive what is deleted, or the host's memory
    // would bring it back.
    std::int64_t lastPersonal_ = 0, lastCountry_ = 0;
    mutable std::map<std::int64_t, std::int64_t> seen_;  // by conversation, the last moment that the player has looked at
    std::set<std::int64_t> looked_;                      // since the last saving
    std::int64_t realid_ = 0;
    std::string player_;  // whose chat this is
    bool statu_ = false;  // all that was said in the player's absence is here
    std::vector<tutorial::ChatDataPB> waiting_;  // lines that came before it: taken first, they would make the rest look old
    // Said, but not heard yet: a host that was restarted meanwhile knows nothing of them.
    struct Unheard {
        std::string player;
        tutorial::ChatDataPB line;
        std::int64_t newest;  // moment of the talk then
        engine::Duration said;
    };
    std::vector<Unheard> unheard_;
    ChatBan ban_;
    std::map<std::int64_t, std::string> shieldList_;
    engine::Listener saving_;
    engine::Listener blocking_, moving_;
    CommandCallbacks callbacks_;
};

ChatMgr& chatMgr();
