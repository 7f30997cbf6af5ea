/*
 * Hands out one gift after another through the day, each after the player has stayed for its time.
 * The online_gift row holds the day, the gifts claimed and the time left, while a running wait
 * lives in the due queue. Asking for the list starts the wait, its end clears the time left, and
 * leaving stores the rest and drops the wait. Taking a gift writes the next one's time first and
 * then asks for the list, which starts that wait.
 */
#include "host/task/StayGift.h"

#include "app/config/Certain.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Pairs.h"
#include "host/player/Players.h"

#include <algorithm>
#include <cmath>

using objectCateID::ONLINE_TASK;
using tutorial::QuestCatePB;

namespace {

constexpr int firstGift = 69000;

struct OnlineGift {
    std::int64_t day = 0;
    int claimed = 0;      // of the day
    // Zero means the gift may be taken. While a wait runs, this still holds the length it began
    // with, not what remains.
    HostTime left{};      // until it may be taken, when the player left or came
    int id() const { return firstGift + claimed; }
};

HostTime timeFor(int gift)
{
    // A gift without a configured time gets zero and so can be taken at once.
    return TaskLT::GetQuestNeedTime(gift).value_or(std::chrono::seconds{0});
}

void keep(const Request& request, const OnlineGift& gift)
{
    request.db().run("INSERT OR REPLACE INTO online_gift (player, day, claimed, left) VALUES (?, ?, ?, ?)", request.player, gift.day, gift.claimed,
                     gift.left.count());
}

bool isLast(int gift)
{
    // Indexes run without gaps: if the rows ended at 69004, only that gift would have no
    // successor.
    return !std::ranges::any_of(TaskLT::Quests(), [gift](const QuestRow& row) { return row.Index == gift + 1; });
}

OnlineGift lastGift(const Request& request)
{
    auto row = request.db().query("SELECT day, claimed, left FROM online_gift WHERE player = ?", request.player);
    // Without a row the day is 0, which giftOf takes for a past day and replaces.
    return row.step() ? OnlineGift{.day = row.get<std::int64_t>(0), .claimed = row.get<int>(1), .left = row.get<HostTime>(2)} : OnlineGift{};
}

OnlineGift giftOf(const Request& request)
{
    const std::int64_t today = players::dayOf(request.now);
    OnlineGift gift = lastGift(request);
    if (gift.day != today) {
        gift = {today, 0, timeFor(firstGift)};
        // A wait left from the day before would otherwise be found by list and shown as that of
        // the new first gift.
        due::dropAll(request, QueueType::OnlineQuestProQue);
        keep(request, gift);
    }
    return gift;
}

// Reads the row with lastGift, because giftOf would renew it first and the check of the day could
// no longer fail.
void giftIsReady(Request& request, const Due&)
{
    // A wait that ends after midnight was for a gift of yesterday: the new day's first has one of its own.
    if (OnlineGift gift = lastGift(request); gift.day == players::dayOf(request.now)) {
        gift.left = {};
        keep(request, gift);
    }
    request.push(CMD_QUEST_MODULE, STC_QUEST_FINISH, stayGift::list(request));
}
const DueKind giftWaits{QueueType::OnlineQuestProQue, giftIsReady};

const PlayerLeft stops{[](Request& request) {
    const auto running = due::findKind(request, QueueType::OnlineQuestProQue);
    if (!running)
        return;
    OnlineGift gift = giftOf(request);
    // At least 1, since zero would mark the gift as ready before its wait has ended.
    gift.left = std::max(running->end - request.now, HostTime{1});
    keep(request, gift);
    due::dropAll(request, QueueType::OnlineQuestProQue);
}};

void takeGift(Request& request, const tutorial::QuestPB& wish)
{
    OnlineGift gift = giftOf(request);
    if (gift.left > HostTime{0} || gift.id() != wish.questid().objectid())
        request.refuse(stayGift::list(request), ErrDefine::Err_Quest);
    Goods{request, SystemCate::TaskSys}.gain(certain(TaskLT::GetQuestReward(gift.id())));
    // The last gift is not counted, so it stays the current one and can be earned again after
    // another wait.
    gift.claimed += isLast(gift.id()) ? 0 : 1;
    // The id has moved on by now, so this is the time of the next gift.
    gift.left = timeFor(gift.id());
    keep(request, gift);
    // Must follow keep: list reads the row again and starts the wait from it.
    QuestCatePB list = stayGift::list(request);
    list.set_rewardquestid(wish.questid().objectid());
    request.reply(list);
}

const Feature stayGiftFeature{R"(
    CREATE TABLE IF NOT EXISTS online_gift (
        player INTEGER PRIMARY KEY,
        day INTEGER NOT NULL,
        claimed INTEGER NOT NULL,
        left INTEGER NOT NULL);
)",
                              {{{CMD_QUEST_MODULE, CTS_GET_ONLINE_REWARD}, handle<QuestCatePB>(takeGift)}}};

} // namespace

QuestCatePB stayGift::list(const Request& request)
{
    const OnlineGift gift = giftOf(request);
    auto running = due::findKind(request, QueueType::OnlineQuestProQue);
    // The clock starts here, with the stored rest, when the list is first asked for after a return
    // or a claim.
    if (!running && gift.left > HostTime{0})
        running = due::find(request, due::begin(request, QueueType::OnlineQuestProQue, gift.left));
    QuestCatePB list;
    list.set_cate(ONLINE_TASK);
    auto& entry = *list.add_questlist();
    setObjectId(entry.mutable_questid(), {gift.id(), 1});
    entry.set_state(running ? TaskStates::Starting : TaskStates::Collect);
    entry.set_claimnum(gift.claimed + 1);
    entry.set_multiple(1);
    addPairs(*entry.mutable_rewarditem(), certain(TaskLT::GetQuestReward(gift.id())));
    *list.mutable_timeinfo() =
        running ? running->info(request.now) : due::info(request.now, request.now, request.now, 0, QueueType::OnlineQuestProQue);
    return list;
}
