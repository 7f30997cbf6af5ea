#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct ChatRecord;
struct MailItem;

// Chat, comments, mail and what is translated in them.
struct event_chat_ban {};
struct event_chat_recording_back {};
struct event_chat_switch_change {};
struct event_change_pesonal_channel {};
struct event_personal_count_record {};
struct event_reset_chatcell {};
struct event_fireworks {};
struct event_king_enter {
    std::shared_ptr<const ChatRecord> msg;
};
struct event_editbox_enable_change {
    bool isEnabled = true;
};

struct event_new_comment {};
struct event_refresh_comment_list {};
struct event_blacklist_remove {
    std::int64_t playerID;
};

struct event_translate {};
struct event_cash_translate_back {};
struct event_real_translate_back {
    std::int64_t realid;
    std::string content;
    std::string realContent;
};
struct event_mail_translate_back {
    std::string realContent;
};
struct event_collect_mail_success {};
struct event_watch_share_war_back {
    std::shared_ptr<const MailItem> mailItem;
};
