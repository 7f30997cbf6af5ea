/*
 * Holds the player's letters in boxes and keeps them in step with the host. Two chains of requests
 * read the lists page by page, one for the ordinary letters and one for the kept ones, each asking
 * on until an empty page comes. Pushes, deletions and marks change the same boxes meanwhile, so
 * listed_, reading_ and hasGap_ tell the first chain which answers still count, which letters are
 * gone and whether it must begin again. Changes of the boxes are announced through changed(),
 * which also refreshes the count on the main screen.
 */
#include "app/models/mail/MailMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/constant/WholeDefineSound.h"
#include "app/constant/globalcmd.h"
#include "app/logic/mail/MailRules.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/mail/MailNews.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"
#include "engine/base/LookUp.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

using tutorial::MailList;

constexpr auto untilHeLooks = 200ms;  // since the game stands before everything again, and before anything opens by itself
constexpr int mostFailures = 3;
constexpr int pageSize = 200;

const StartRequest first{StartStep::Mail, [] { mailMgr().requestFirstPages(); }};
const MainNews::Count unreadLetters{MainPart::Mail, [] { return MailLogic::GetNewSize(MailType::ALL_MAIL); }};

// The player's id is part of the key, so that several roles on one device each keep their own
// newest letter.
std::string newestKey()
{
    return "lastmail" + std::to_string(playerMgr().GetPlayerid());
}

bool isUnread(const tutorial::Mail& letter)
{
    return letter.mailstatus() == MailStatus::UNREAD_MAIL;
}

MailList page(int start, MailType box)
{
    MailList wish;
    wish.set_playerid(playerMgr().GetPlayerid());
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
        {CMD_GAME_MAIL, STC_NOTICE_NEW_MAIL, this, &MailMgr::takeNews},
        {CMD_GAME_MAIL, answerOf(CTS_MAIL_GET_NEW_MAIL_SIZE), this, &MailMgr::ring},
    });
    leaving_ = gViewEvent.addEventListener<event_enter_background>([this] { isAway_ = true; });
    returning_ = gViewEvent.addEventListener<event_enter_foreground>([this] {
        greeting_ = engine::scheduler().after(untilHeLooks, [this] {
            // isAway_ is cleared even while the first reading still runs. Nothing is lost by that:
            // as long as isOver_ is false, isAbsenceTold_ is false too, and the end of the reading
            // tells the news.
            if (std::exchange(isAway_, false) && isOver_)
                tellOfAbsence(InfoType::News);
        });
    });
}

void MailMgr::Refresh()
{
    // Only letters and flags go here. ReqMailList(1) empties listed_ and raises reading_ when the
    // next reading begins.
    maillist_.clear();
    isOver_ = hasGap_ = isAbsenceTold_ = false;
}

void MailMgr::requestFirstPages()
{
    failures_ = 0;
    stalledAt_.reset();
    keptStalledAt_.reset();
    ReqMailList(1);
    GetCollectMailList(1);
}

void MailMgr::goOnLoading()
{
    // The mark is emptied before the request goes out, so a new refusal can set it again, and a
    // second call with nothing stalled asks for nothing.
    if (const auto start = std::exchange(stalledAt_, std::nullopt))
        ReqMailList(*start);
    if (const auto start = std::exchange(keptStalledAt_, std::nullopt))
        GetCollectMailList(*start);
}

void MailMgr::ReqMailList(int start)
{
    // Start 1 opens a new reading. Raising reading_ makes both callbacks of every earlier request
    // drop out, so late pages can't mix with the new listed_.
    if (start == 1) {
        listed_.clear();
        ++reading_;
    }
    const auto take = [this, start, reading = reading_](const MailList& reply) {
        if (reading != reading_)
            return;  // meanwhile the list is read from its beginning again
        for (const auto& letter : reply.mail()) {
            put(letter);
            listed_.insert(letter.mailid());
        }
        trace_.came(start, reply);
        // The next start follows from the size that the host states: 200 letters from 1 lead to
        // 201, and 150 more to 351. A size of 0 ends the list.
        if (reply.size() > 0)
            return ReqMailList(start + reply.size());
        // If a letter goes after the first page, number 201 becomes number 200, and the request
        // from 201 misses it. It would then be absent from listed_, and forgetUnlisted() would
        // drop it if it was held, so the list is read once more before anything is thrown away.
        if (std::exchange(hasGap_, false))
            return ReqMailList(1);
        isOver_ = true;
        forgetUnlisted();
        changed(OperateType::REFRESHLIST);
        // The flag makes sure that a later reading in the same game doesn't tell the absence
        // again.
        if (!std::exchange(isAbsenceTold_, true))
            tellOfAbsence(InfoType::Absence);
    };
    const auto tryAgain = [this, start, reading = reading_] {
        if (reading != reading_)
            return;
        trace_.refused();
        // The count runs over all pages since requestFirstPages() and isn't set back by a page
        // that comes. The first two refusals ask again, the third leaves the page to
        // goOnLoading(). After that each further refusal stalls at once.
        if (++failures_ < mostFailures)
            ReqMailList(start);
        else
            stalledAt_ = start;
        changed(OperateType::REFRESHLIST);
    };
    CmdPB::ask<MailList>(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST, page(start, MailType::ALL_MAIL), take, tryAgain);
}

// The host throws old letters away without a word.
void MailMgr::forgetUnlisted()
{
    // This may run only after a complete reading, as letters on pages still to come would look
    // gone, too. The kept box is left out because its letters come by their own list and aren't
    // entered in listed_.
    for (auto& [box, letters] : maillist_)
        if (box != MailType::COLLECT_MAIL)
            std::erase_if(letters, [this](const auto& entry) { return !listed_.contains(entry.first); });
}

// Walks the pages as ReqMailList() does, but a single refusal is enough to stall. goOnLoading()
// then takes up the same page.
void MailMgr::GetCollectMailList(int start)
{
    const auto take = [this, start](const MailList& reply) {
        putKept(reply);
        keptTrace_.came(start, reply);
        if (reply.size() > 0)
            return GetCollectMailList(start + reply.size());
        changed(OperateType::REFRESHLIST);
    };
    CmdPB::ask<MailList>(CMD_GAME_MAIL, CTS_MAIL_GET_COLLECT_MAIL_LIST, page(start, MailType::COLLECT_MAIL), take, [this, start] {
        keptTrace_.refused();
        keptStalledAt_ = start;
    });
}

// The order is that of the map, highest id first. The vector shares the letters with the box, so a
// mark set later shows in it as well. A box without an entry gives an empty vector, and ALL_MAIL
// isn't a sum here as it is in unread().
std::vector<MailPtr> MailMgr::letters(MailType box) const
{
    std::vector<MailPtr> found;
    if (const auto* const entry = engine::lookUp(maillist_, box))
        for (const auto& [id, letter] : *entry)
            found.push_back(letter);
    return found;
}

MailPtr MailMgr::GetMailItem(std::int64_t mailID) const
{
    // A kept copy bears the id of its original, so without this test the copy could be found in
    // its place.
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
    letter.set_sender(playerMgr().GetPlayerid());
    for (const std::int64_t receiver : receivers)
        letter.add_receiver(receiver);
    const auto taken = [this] {
        ErrHandle::PopupTip({.content = textOf("mail_send_success")});
        sent.dispatch(true);
    };
    const auto refused = [this](const tutorial::Mail& reply) {
        ErrHandle::Handle(reply.err());
        sent.dispatch(false);
    };
    CmdPB::ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_MAIL_SEND_MAIL, letter, taken, refused);
}

// Nothing leaves the boxes until the host answers, and then remove() takes out the letters that
// the answer names.
void MailMgr::DeleteMail(MailType box, const std::vector<std::int64_t>& ids)
{
    MailList wish;
    wish.set_type(box);
    for (const std::int64_t id : ids)
        wish.add_mail()->set_mailid(id);
    CmdPB::ask<MailList>(CMD_GAME_MAIL, CTS_MAIL_DEL_MAIL, wish, [this](const MailList& gone) { remove(gone); });
}

void MailMgr::DeleteAllMail(MailType box)
{
    MailList wish;
    wish.set_type(box);
    CmdPB::ask<MailList>(CMD_GAME_MAIL, CTS_MAIL_DEL_ALL_MAIL, wish, [this](const MailList& gone) { remove(gone); });
}

void MailMgr::remove(const MailList& gone)
{
    const bool isKept = gone.type() == MailType::COLLECT_MAIL;
    for (const auto& entry : gone.mail()) {
        const MailPtr original = GetMailItem(entry.mailid());
        // The kept box is known from the answer; otherwise the letter's own message type decides.
        // A letter that isn't held gets ALL_MAIL, where the erase finds nothing and the loop goes
        // on.
        const MailType box = isKept ? MailType::COLLECT_MAIL : original ? MailRules::boxOf(original->messagetype()) : MailType::ALL_MAIL;
        // The original stays when its kept copy goes, and loses just the mark.
        if (isKept && original)
            original->set_iscollected(false);
        if (maillist_[box].erase(entry.mailid()) == 0)
            continue;
        // Only a letter that goes before the reading has ended can leave a gap. Later, isOver_ is
        // true and no second reading is needed.
        hasGap_ |= !isOver_;
        changed(OperateType::REMOVE, box, entry.mailid());
    }
    changed(OperateType::REFRESHLIST);
}

void MailMgr::MakeReadMail(const std::vector<std::int64_t>& ids)
{
    MailList wish;
    for (const std::int64_t id : ids)
        wish.add_mail()->set_mailid(id);
    const auto mark = [this](const MailList& reply) {
        // The answer may come after a change of player, and then it must not mark letters of the
        // new one.
        if (reply.playerid() != playerMgr().GetPlayerid())
            return;
        for (const auto& entry : reply.mail())
            if (const MailPtr letter = GetMailItem(entry.mailid())) {
                letter->set_mailstatus(MailStatus::READ_MAIL);
                changed(OperateType::CHANGE, MailRules::boxOf(letter->messagetype()), entry.mailid());
            }
    };
    CmdPB::ask<MailList>(CMD_GAME_MAIL, CTS_MAIL_MAKE_MAIL_AS_READ, wish, mark, [] {});
}

void MailMgr::GetItemMail(std::int64_t mailID)
{
    tutorial::Mail wish;
    wish.set_mailid(mailID);
    CmdPB::ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_MAIL_GET_ITEM_MAIL, wish, [this](const tutorial::Mail& reply) {
        if (const MailPtr letter = markTaken(reply.mailid()))
            changed(OperateType::CHANGE, MailRules::boxOf(letter->messagetype()), reply.mailid());
    });
}

// The letters are all marked first and one refresh follows, where GetItemMail() announces its
// single letter.
void MailMgr::GetAllGiftItem()
{
    CmdPB::ask<MailList>(CMD_GAME_MAIL, CTS_MAIL_GETITEM_ALL_MAIL, MailList{}, [this](const MailList& reply) {
        for (const auto& entry : reply.mail())
            markTaken(entry.mailid());
        changed(OperateType::REFRESHLIST);
    });
}

// It can be const since it changes the shared letter and not the map. Whoever holds the letter
// sees the marks, and taking the goods counts as reading, too.
MailPtr MailMgr::markTaken(std::int64_t mailID) const
{
    const MailPtr letter = GetMailItem(mailID);
    if (letter) {
        letter->set_attachmentstatus(AttachmentStatus::PROCESSOR);
        letter->set_mailstatus(MailStatus::READ_MAIL);
    }
    return letter;
}

void MailMgr::AddCollectMail(std::int64_t mailID)
{
    // Counts the kept letters held here, so a full box is refused before the host is asked.
    if (letters(MailType::COLLECT_MAIL).size() >= WholeDefine::MaxCollectMail)
        return ErrHandle::PopupTip({.content = textOf("mail_collect_tip")});
    tutorial::Mail wish;
    wish.set_mailid(mailID);
    CmdPB::ask<MailList>(CMD_GAME_MAIL, CTS_MAIL_COLLECT_MAIL, wish, [this](const MailList& reply) {
        putKept(reply);
        for (const auto& letter : reply.mail()) {
            if (const MailPtr original = GetMailItem(letter.mailid()))
                original->set_iscollected(true);
            changed(OperateType::ADD, MailType::COLLECT_MAIL, letter.mailid());
        }
    });
}

engine::Listener MailMgr::GetShareWar(std::int64_t mailID, std::int64_t sharer, std::function<void(MailPtr)> shown)
{
    screens().startWaiting();
    tutorial::Mail wish;
    wish.set_mailid(mailID);
    wish.add_receiver(sharer);
    // The returned handle is to be the owner of the callback, while the request holds a weak
    // pointer. If the asker drops the handle, lock() gives null and the answer goes nowhere.
    const auto asker = std::make_shared<std::function<void(MailPtr)>>(std::move(shown));
    CmdPB::ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_READ_SHARE_BATTLE_MAIL, wish, [waiting = std::weak_ptr(asker)](const MailPtr& letter) {
        if (const auto stillThere = waiting.lock())
            (*stillThere)(letter);
    });
    return engine::Listener{asker};
}

// Whoever reads a letter goes on with it when it comes again.
void MailMgr::put(const tutorial::Mail& letter)
{
    // mailtype matters only for kept letters; the box of all others follows from messagetype.
    const MailType box = letter.mailtype() == MailType::COLLECT_MAIL ? MailType::COLLECT_MAIL : MailRules::boxOf(letter.messagetype());
    MailPtr& place = maillist_[box][letter.mailid()];
    if (place)
        *place = letter;
    else
        place = std::make_shared<tutorial::Mail>(letter);
}

void MailMgr::putKept(const MailList& page)
{
    // Each letter is copied because the page is const and the type must be set: put() finds the
    // kept box by it.
    for (tutorial::Mail letter : page.mail()) {
        letter.set_mailtype(MailType::COLLECT_MAIL);
        put(letter);
    }
}

void MailMgr::changed(OperateType type, MailType box, std::int64_t mailID)
{
    dispatchModuleEvent({type, box, mailID});
    mainNews().refresh(MainPart::Mail);
}

void MailMgr::takeNews(const MailList& push)
{
    for (const auto& letter : push.mail()) {
        put(letter);
        // Without this entry, a letter pushed while pages still come could be thrown away by
        // forgetUnlisted() at the end.
        listed_.insert(letter.mailid());
        changed(OperateType::ADD, MailRules::boxOf(letter.messagetype()), letter.mailid());
        tellOf(letter);
        sound(letter);
    }
    // While he is away the stored id stays as it was, so tellOfAbsence() still finds these letters
    // above it on his return.
    if (!isAway_)
        rememberNewest();
}

void MailMgr::GetNewMailSize()
{
    // No callback is given: the answer comes through the command table and ends in ring().
    CmdPB::ask(CMD_GAME_MAIL, CTS_MAIL_GET_NEW_MAIL_SIZE, MailList{});
}

// What has struck the city since he last saw its letters, each kind once.
void MailMgr::tellOfAbsence(InfoType manner)
{
    // Higher ids count as newer. With 500 stored, an unread 498 stays silent; 501 and 503 with the
    // same text make one toast, and then 503 is stored.
    const std::int64_t known = engine::preferences().integer(newestKey());
    std::set<std::string> news;
    for (const auto& [box, letters] : maillist_)
        for (const auto& [id, letter] : letters)
            if (box != MailType::COLLECT_MAIL && id > known && isUnread(*letter))
                news.insert(newsIn(*letter));
    // Letters without news give an empty text, which the set holds once at most, so one erase is
    // enough.
    news.erase("");
    for (const std::string& each : news)
        screens().showToast({.type = manner, .name = each, .screen = screenOfLetters});
    rememberNewest();
}

void MailMgr::rememberNewest() const
{
    // The boxes are sorted by falling id, so begin() is the newest of each. Without any letter, 0
    // is stored.
    std::int64_t newest = 0;
    for (const auto& [box, letters] : maillist_)
        if (box != MailType::COLLECT_MAIL && !letters.empty())
            newest = std::max(newest, letters.begin()->first);
    engine::preferences().set(newestKey(), newest);
}

// An attack on one's own city, and how it has ended.
void MailMgr::sound(const tutorial::Mail& letter)
{
    const auto& battle = letter.battleresult();
    if (letter.messagetype() == MessageType::MAIL_EARLYWARN) {
        screens().playSound(Sound::ALARM);
        secondAlarm_ = engine::scheduler().after(6s, [] { screens().playSound(Sound::ALARM); });
    } else if (letter.messagetype() == MessageType::MAIL_BATTLE_RESULT && battle.definfo().id() == playerMgr().GetPlayerid()) {
        screens().playSound(battle.win() ? Sound::Victory : Sound::STORMED);
    } else {
        return;
    }
    // Reached only after an alarm or a battle sound, as other letters return above. For one second
    // ring() finds hush_ set and leaves the bell out; the callback must end the handle, because
    // ring() tests just that.
    hush_ = engine::scheduler().after(1s, [this] { hush_.end(); });
}

void MailMgr::ring()
{
    changed(OperateType::CHANGE);
    if (!hush_)
        screens().playSound(Sound::Mail);
}

std::vector<MailPtr> MailLogic::GetMailList(MailType box)
{
    return mailMgr().letters(box);
}

int MailLogic::GetNewSize(MailType box)
{
    return mailMgr().unread(box);
}

MailMgr& mailMgr()
{
    return gModuleMgr.sharedMgr<MailMgr>();
}
