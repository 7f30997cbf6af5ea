#include "app/models/mail/MailMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineSound.h"
#include "app/constant/globalcmd.h"
#include "app/logic/mail/MailRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "launcher/Launcher.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int mostFailures = 3;
constexpr int pageSize = 200;

const StartRequest first{StartStep::Mail, [] { gModuleMgr.sharedMgr<MailMgr>().requestFirstPages(); }};
const MainNews::Count unreadLetters{MainPart::Mail, [] { return MailLogic::GetNewSize(MailType::ALL_MAIL); }};

bool isUnread(const tutorial::Mail& letter)
{
    return letter.mailstatus() == MailStatus::UNREAD_MAIL;
}

tutorial::MailList page(int start, MailType box)
{
    tutorial::MailList wish;
    wish.set_playerid(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
    wish.set_start(start);
    wish.set_size(pageSize);
    wish.set_type(box);
    wish.set_version(Launcher::gameVersion);
    return wish;
}

}

MailMgr::MailMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_MAIL, STC_MAIL_GET_MAIL_LIST_BACK, this, &MailMgr::MailListRsp},
        {CMD_GAME_MAIL, STC_MAIL_GET_COLLECT_MAIL_LIST_BACK, this, &MailMgr::GetCollectMailListRsp},
        {CMD_GAME_MAIL, STC_NOTICE_NEW_MAIL, this, &MailMgr::NewMailRsp},
        {CMD_GAME_MAIL, STC_MAIL_GET_NEW_MAIL_SIZE_BACK, this, &MailMgr::NewMailSizeRsp},
        {CMD_GAME_MAIL, STC_MAIL_SEND_MAIL_BACK, this, &MailMgr::SendMailRsp},
        {CMD_GAME_MAIL, STC_MAIL_DEL_MAIL_BACK, this, &MailMgr::DelMailRsp},
        {CMD_GAME_MAIL, STC_MAIL_DEL_ALL_MAIL_BACK, this, &MailMgr::DelMailRsp},
        {CMD_GAME_MAIL, STC_MAIL_MAKE_MAIL_AS_READ_BACK, this, &MailMgr::MakeMailReadRsp},
        {CMD_GAME_MAIL, STC_MAIL_GET_ITEM_MAIL_BACK, this, &MailMgr::GetItemMailRsp},
        {CMD_GAME_MAIL, STC_MAIL_GETITEM_ALL_MAIL_BACK, this, &MailMgr::GetAllGiftItemRsp},
        {CMD_GAME_MAIL, STC_MAIL_COLLECT_MAIL_BACK, this, &MailMgr::AddCollectMailRsp},
        {CMD_GAME_MAIL, STC_READ_SHARE_BATTLE_MAIL_BACK, this, &MailMgr::GetShareWarRsp},
    });
}

void MailMgr::Refresh()
{
    maillist_.clear();
    isOver_ = hasGap_ = false;
}

void MailMgr::requestFirstPages()
{
    failures_ = 0;
    isStalled_ = false;
    ReqMailList(1);
    GetCollectMailList(1);
}

void MailMgr::goOnLoading()
{
    if (std::exchange(isStalled_, false))
        ReqMailList(start_);
}

void MailMgr::ReqMailList(int start)
{
    start_ = start;
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST, page(start, MailType::ALL_MAIL));
}

void MailMgr::GetCollectMailList(int start)
{
    keptStart_ = start;
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_GET_COLLECT_MAIL_LIST, page(start, MailType::COLLECT_MAIL));
}

std::vector<MailPtr> MailMgr::letters(MailType box) const
{
    std::vector<MailPtr> found;
    if (const auto entry = maillist_.find(box); entry != maillist_.end())
        for (const auto& [id, letter] : entry->second)
            found.push_back(letter);
    return found;
}

MailPtr MailMgr::GetMailItem(std::int64_t mailID) const
{
    for (const auto& [box, letters] : maillist_)
        if (const auto letter = letters.find(mailID); box != MailType::COLLECT_MAIL && letter != letters.end())
            return letter->second;
    return nullptr;
}

int MailMgr::unread(MailType wanted) const
{
    std::ptrdiff_t count = 0;
    for (const auto& [box, letters] : maillist_)
        if (wanted == MailType::ALL_MAIL || wanted == box)
            count += std::ranges::count_if(letters, [](const auto& entry) { return isUnread(*entry.second); });
    return static_cast<int>(count);
}

void MailMgr::SendMail(const std::string& title, const std::string& content, const std::vector<std::int64_t>& receivers)
{
    tutorial::Mail letter;
    letter.set_title(title);
    letter.set_content(content);
    letter.set_mailtype(MailType::PERSON_MAIL);
    letter.set_messagetype(MessageType::MAIL_CHAT);
    letter.set_sender(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
    for (const std::int64_t receiver : receivers)
        letter.add_receiver(receiver);
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_SEND_MAIL, letter);
}

void MailMgr::DeleteMail(MailType box, const std::vector<std::int64_t>& ids)
{
    tutorial::MailList wish;
    wish.set_type(box);
    for (const std::int64_t id : ids)
        wish.add_mail()->set_mailid(id);
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_DEL_MAIL, wish);
}

void MailMgr::DeleteAllMail(MailType box)
{
    tutorial::MailList wish;
    wish.set_type(box);
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_DEL_ALL_MAIL, wish);
}

void MailMgr::MakeReadMail(const std::vector<std::int64_t>& ids)
{
    tutorial::MailList wish;
    for (const std::int64_t id : ids)
        wish.add_mail()->set_mailid(id);
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_MAKE_MAIL_AS_READ, wish);
}

void MailMgr::GetItemMail(std::int64_t mailID)
{
    tutorial::Mail wish;
    wish.set_mailid(mailID);
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_GET_ITEM_MAIL, wish);
}

void MailMgr::GetAllGiftItem()
{
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_GETITEM_ALL_MAIL, tutorial::MailList{});
}

void MailMgr::AddCollectMail(std::int64_t mailID)
{
    if (letters(MailType::COLLECT_MAIL).size() >= WholeDefine::MaxCollectMail) {
        screens().stopWaiting();
        return ErrHandle::PopupTip({.content = textOf("mail_collect_tip")});
    }
    tutorial::Mail wish;
    wish.set_mailid(mailID);
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_COLLECT_MAIL, wish);
}

engine::Listener MailMgr::GetShareWar(std::int64_t mailID, std::int64_t sharer, std::function<void(MailPtr)> shown)
{
    screens().startWaiting();
    tutorial::Mail wish;
    wish.set_mailid(mailID);
    wish.add_receiver(sharer);
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_READ_SHARE_BATTLE_MAIL, wish);
    return shared_.connect([mailID, shown = std::move(shown)](const MailPtr& letter) mutable {
        if (letter->mailid() == mailID && shown)
            std::exchange(shown, nullptr)(letter);
    });
}

// Whoever reads a letter goes on with it when it comes again.
void MailMgr::put(const tutorial::Mail& letter)
{
    const MailType box = letter.mailtype() == MailType::COLLECT_MAIL ? MailType::COLLECT_MAIL : MailRules::boxOf(letter.messagetype());
    MailPtr& place = maillist_[box][letter.mailid()];
    if (place)
        *place = letter;
    else
        place = std::make_shared<tutorial::Mail>(letter);
}

void MailMgr::changed(OperateType type, MailType box, std::int64_t mailID)
{
    dispatchModuleEvent({type, box, mailID});
    mainNews().refresh(MainPart::Mail);
}

void MailMgr::MailListRsp(const tutorial::MailList& reply)
{
    if (reply.err() != ErrDefine::Err_None) {
        isStalled_ = ++failures_ >= mostFailures;
        if (!isStalled_)
            ReqMailList(start_);
        return changed(OperateType::REFRESHLIST);
    }
    for (const auto& letter : reply.mail())
        put(letter);
    if (reply.size() > 0)
        return ReqMailList(start_ + reply.size());
    if (std::exchange(hasGap_, false))
        return ReqMailList(1);
    isOver_ = true;
    changed(OperateType::REFRESHLIST);
}

void MailMgr::GetCollectMailListRsp(const tutorial::MailList& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        return;
    for (tutorial::Mail letter : reply.mail()) {
        letter.set_mailtype(MailType::COLLECT_MAIL);
        put(letter);
    }
    if (reply.size() > 0)
        return GetCollectMailList(keptStart_ + reply.size());
    changed(OperateType::REFRESHLIST);
}

void MailMgr::NewMailRsp(const tutorial::MailList& push)
{
    for (const auto& letter : push.mail()) {
        put(letter);
        changed(OperateType::ADD, MailRules::boxOf(letter.messagetype()), letter.mailid());
    }
}

void MailMgr::NewMailSizeRsp(const tutorial::MailList&)
{
    changed(OperateType::CHANGE);
    screens().playSound(Sound::Mail);
}

void MailMgr::SendMailRsp(const tutorial::Mail& reply)
{
    screens().stopWaiting();
    const bool isTaken = reply.err() == ErrDefine::Err_None;
    isTaken ? ErrHandle::PopupTip({.content = textOf("mail_send_success")}) : ErrHandle::Handle(reply.err());
    sent.dispatch(isTaken);
}

void MailMgr::DelMailRsp(const tutorial::MailList& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    const bool isKept = reply.type() == MailType::COLLECT_MAIL;
    for (const auto& entry : reply.mail()) {
        const MailPtr original = GetMailItem(entry.mailid());
        const MailType box = isKept ? MailType::COLLECT_MAIL : original ? MailRules::boxOf(original->messagetype()) : MailType::ALL_MAIL;
        if (isKept && original)
            original->set_iscollected(false);
        if (maillist_[box].erase(entry.mailid()) == 0)
            continue;
        hasGap_ |= !isOver_;
        changed(OperateType::REMOVE, box, entry.mailid());
    }
    changed(OperateType::REFRESHLIST);
}

void MailMgr::MakeMailReadRsp(const tutorial::MailList& reply)
{
    if (reply.err() != ErrDefine::Err_None || reply.playerid() != gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid())
        return;
    for (const auto& entry : reply.mail())
        if (const MailPtr letter = GetMailItem(entry.mailid())) {
            letter->set_mailstatus(MailStatus::READ_MAIL);
            changed(OperateType::CHANGE, MailRules::boxOf(letter->messagetype()), entry.mailid());
        }
}

void MailMgr::GetItemMailRsp(const tutorial::Mail& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    if (const MailPtr letter = GetMailItem(reply.mailid())) {
        letter->set_attachmentstatus(AttachmentStatus::PROCESSOR);
        letter->set_mailstatus(MailStatus::READ_MAIL);
        changed(OperateType::CHANGE, MailRules::boxOf(letter->messagetype()), reply.mailid());
    }
}

void MailMgr::GetAllGiftItemRsp(const tutorial::MailList& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    for (const auto& entry : reply.mail())
        if (const MailPtr letter = GetMailItem(entry.mailid())) {
            letter->set_attachmentstatus(AttachmentStatus::PROCESSOR);
            letter->set_mailstatus(MailStatus::READ_MAIL);
        }
    changed(OperateType::REFRESHLIST);
}

void MailMgr::AddCollectMailRsp(const tutorial::MailList& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    for (tutorial::Mail letter : reply.mail()) {
        letter.set_mailtype(MailType::COLLECT_MAIL);
        put(letter);
        if (const MailPtr original = GetMailItem(letter.mailid()))
            original->set_iscollected(true);
        changed(OperateType::ADD, MailType::COLLECT_MAIL, letter.mailid());
    }
}

void MailMgr::GetShareWarRsp(const tutorial::Mail& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    shared_.dispatch(std::make_shared<tutorial::Mail>(reply));
}

std::vector<MailPtr> MailLogic::GetMailList(MailType box)
{
    return gModuleMgr.sharedMgr<MailMgr>().letters(box);
}

int MailLogic::GetNewSize(MailType box)
{
    return gModuleMgr.sharedMgr<MailMgr>().unread(box);
}
