#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/base/Svrconn.h"
#include "proto/MailPB.pb.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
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
    void AddCollectMail(std::int64_t mailID);  // keeps a copy

    // The report of a battle that somebody else has shared. Only who asked hears of it, as long as he keeps the handle.
    engine::Listener GetShareWar(std::int64_t mailID, std::int64_t sharer, std::function<void(MailPtr)> shown);

    engine::Signal<bool> sent;  // whether the host has taken the letter

private:
    using Box = std::map<std::int64_t, MailPtr, std::greater<>>;

    void ReqMailList(int start);
    void GetCollectMailList(int start);
    void put(const tutorial::Mail& letter);
    void changed(OperateType type, MailType box = MailType::ALL_MAIL, std::int64_t mailID = 0);

    void MailListRsp(const tutorial::MailList& reply);
    void GetCollectMailListRsp(const tutorial::MailList& reply);
    void NewMailRsp(const tutorial::MailList& push);
    void NewMailSizeRsp(const tutorial::MailList& reply);
    void SendMailRsp(const tutorial::Mail& reply);
    void DelMailRsp(const tutorial::MailList& reply);
    void MakeMailReadRsp(const tutorial::MailList& reply);
    void GetItemMailRsp(const tutorial::Mail& reply);
    void GetAllGiftItemRsp(const tutorial::MailList& reply);
    void AddCollectMailRsp(const tutorial::MailList& reply);
    void GetShareWarRsp(const tutorial::Mail& reply);

    std::map<MailType, Box> maillist_;
    int start_ = 1;
    int keptStart_ = 1;
    int failures_ = 0;
    bool isStalled_ = false;
    bool isOver_ = false;
    bool hasGap_ = false;  // a letter went while pages came: those behind it moved up, and one was passed over
    engine::Signal<MailPtr> shared_;
    CommandCallbacks callbacks_;
};

namespace MailLogic {
std::vector<MailPtr> GetMailList(MailType box);
int GetNewSize(MailType box);
}
