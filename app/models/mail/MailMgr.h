#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/base/Svrconn.h"
#include "app/models/mail/MailTrace.h"
#include "proto/MailPB.pb.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

using MailItem = tutorial::Mail;
using MailPtr = std::shared_ptr<MailItem>;

struct MailEvent {
    OperateType type;
    MailType mailType = MailType::ALL_MAIL;
    std::int64_t mailID = 0;
};

// All letters of the player, by the box that they lie in, the newest first.
class MailMgr final : public ModuleEvent<MailEvent> {
public:
    explicit MailMgr(Svrconn& svrconn);
    void Refresh();
    void requestFirstPages();

    std::vector<MailPtr> letters(MailType box) const;
    MailPtr GetMailItem(std::int64_t mailID) const;  // not among the kept ones
    int unread(MailType box) const;                  // ALL_MAIL: in all boxes
    void goOnLoading();  // where pages failed to come

    void SendMail(const std::string& title, const std::string& content, const std::vector<std::int64_t>& receivers);
    void DeleteMail(MailType box, const std::vector<std::int64_t>& ids);
    void DeleteAllMail(MailType box);
    void MakeReadMail(const std::vector<std::int64_t>& ids);
    void GetItemMail(std::int64_t mailID);
    void GetAllGiftItem();
    void GetNewMailSize();  // how many are unread
    void AddCollectMail(std::int64_t mailID);  // keeps a copy

    // The report of a battle that somebody else has shared. Only who asked hears of it, as long as he keeps the handle.
    engine::Listener GetShareWar(std::int64_t mailID, std::int64_t sharer, std::function<void(MailPtr)> shown);

    engine::Signal<bool> sent;  // whether the host has taken the letter

private:
    using Box = std::map<std::int64_t, MailPtr, std::greater<>>;

    void ReqMailList(int start);
    void GetCollectMailList(int start);
    void forgetUnlisted();
    void put(const tutorial::Mail& letter);
    void putKept(const tutorial::MailList& page);
    void remove(const tutorial::MailList& gone);
    MailPtr markTaken(std::int64_t mailID) const;  // its goods; nothing without that letter
    void takeNews(const tutorial::MailList& push);
    void sound(const tutorial::Mail& letter);
    void ring();
    void tellOfAbsence(InfoType manner);
    void rememberNewest() const;
    void changed(OperateType type, MailType box = MailType::ALL_MAIL, std::int64_t mailID = 0);

    std::map<MailType, Box> maillist_;
    int failures_ = 0;
    std::optional<int> stalledAt_;  // the page that has failed too often
    std::optional<int> keptStalledAt_;
    MailTrace trace_, keptTrace_;
    int reading_ = 0;  // how often the list was begun
    std::set<std::int64_t> listed_;  // letters that the host still has, page by page
    bool isOver_ = false;
    bool hasGap_ = false;  // a letter went while pages came: those behind it moved up, and one was passed over
    bool isAbsenceTold_ = false;
    bool isAway_ = false;  // behind another program, where nobody reads toasts
    engine::Listener leaving_, returning_, greeting_;
    engine::Listener secondAlarm_;
    engine::Listener hush_;  // whoever hears of it otherwise needs no bell
    CommandCallbacks callbacks_;
};

namespace MailLogic {
std::vector<MailPtr> GetMailList(MailType box);
int GetNewSize(MailType box);
}

MailMgr& mailMgr();
