/*
 * Deals each player a list of timed quests per category, runs one at a time and pays for it. The
 * first look at a list deals it and begins a due that deals again whenever it ends. Starting a
 * quest begins a second due, in the queue of the category; when that ends, the quest waits to be
 * collected, and collecting deletes its row and gives the reward. Players with the VIP right can
 * skip the run and be paid at once. The table quest holds the lists, and quest_changed the day of
 * the last paid change.
 */
#include "host/task/Quests.h"

#include "app/config/Certain.h"
#include "app/config/shop/ShopLT.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/chat/Chat.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Rows.h"
#include "host/player/Players.h"
#include "host/task/StayGift.h"
#include "host/vip/Vip.h"
#include "proto/QuestPB.pb.h"

#include <algorithm>
#include <array>
#include <set>

// Jobs that take time: daily ones and those of the alliance. One of a category runs at a time; meanwhile the others wait.
namespace {

using objectCateID::ALLIANCE_TASK;
using objectCateID::DAILY_TASK;
using objectCateID::ONLINE_TASK;
using tutorial::QuestCatePB;

// Ties a category to the queue its quest runs in, to the VIP right that adds quests to the list
// and to the one that allows completing at once.
struct Category {
    int cate;
    QueueType queue;
    int moreByVip;      // Vip_cate
    int completedByVip;
};
// The order matters: dealAgain and finished take the daily category at 0 and that of the alliance
// at 1.
constexpr std::array categories{
    Category{DAILY_TASK, QueueType::DailyQuestProQue, Vip_cate::DailyQuestsCount, Vip_cate::DailyQuestAutoComplete},
    Category{ALLIANCE_TASK, QueueType::AllianceQuestProQue, Vip_cate::AllianceQuestCount, Vip_cate::AllianceQuestAutoComplete},
};

const Category* categoryOf(int cate)
{
    const auto found = std::ranges::find(categories, cate, &Category::cate);
    return found == categories.end() ? nullptr : &*found;
}

struct Quest {
    int place;  // in the list: its PrivateID
    int id;
    int state;
};

std::vector<Quest> questsOf(const Request& request, int cate)
{
    std::vector<Quest> quests;
    for (const auto& [place, quest, state] :
         rows<int, int, int>(request, "SELECT place, quest, state FROM quest WHERE player = ? AND cate = ? ORDER BY place", request.player, cate))
        quests.push_back({place, quest, state});
    return quests;
}

void setState(const Request& request, int cate, int place, int state)
{
    request.db().run("UPDATE quest SET state = ? WHERE player = ? AND cate = ? AND place = ?", state, request.player, cate, place);
}

// Draws one quest of the category that isn't taken yet, so at least one such quest must be left in
// the config.
int drawn(int cate, const std::set<int>& taken)
{
    const auto& shares = quests::shares(cate);
    std::vector<const QuestRow*> rows;
    std::map<Colors, int> counts;
    for (const QuestRow& row : TaskLT::Quests())
        if (const ItemRange* const range = ItemLibClassify::GetRangeOID(row.Index); range && range->cate == cate && !taken.contains(row.Index)) {
            rows.push_back(&row);
            ++counts[range->color];
        }
    // Weights stand in the same order as rows, as the drawn index is used on rows.
    std::vector<double> weights;
    for (const QuestRow* const row : rows) {
        const Colors color = ItemLibClassify::GetRangeOID(row->Index)->color;
        const auto share = shares.find(color);
        // The share of a colour is split among its quests still to be had, so the chance of a
        // colour doesn't grow with their number. Daily white has 50: ten white quests weigh 5
        // each, and with five left they weigh 10 each. A colour without a share weighs 0.
        weights.push_back(share == shares.end() ? 0 : share->second / counts[color]);
    }
    return rows[chance::drawn(weights)]->Index;
}

int vipCount(const Request& request, int right)
{
    return vip::rights(request).count(right);
}

// What runs or waits to be collected stays; all others are dealt anew.
void deal(const Request& request, const Category& category)
{
    request.db().run("DELETE FROM quest WHERE player = ? AND cate = ? AND state = ?", request.player, category.cate, int{TaskStates::CanStart});
    // The ids keep a quest from standing in the list twice; the places show which numbers are
    // still in use.
    std::set<int> ids, places;
    for (const Quest& quest : questsOf(request, category.cate)) {
        ids.insert(quest.id);
        places.insert(quest.place);
    }
    const int most = certain(TaskLT::GetQuestRefresh(category.cate)).BaseCount + vipCount(request, category.moreByVip);
    // Fills the gaps from 1 upwards. If 5 are due and places 2 and 4 were kept, the new quests go
    // to 1, 3 and 5. If as many as are due were kept, nothing is dealt.
    for (int place = 1; static_cast<int>(places.size()) < most; ++place) {
        if (!places.insert(place).second)
            continue;
        const int quest = drawn(category.cate, ids);
        ids.insert(quest);
        request.db().run("INSERT INTO quest (player, cate, place, quest, state) VALUES (?, ?, ?, ?, ?)", request.player, category.cate, place, quest,
                         int{TaskStates::CanStart});
    }
}

int dealingOf(const Category& category)
{
    return category.cate == DAILY_TASK ? HostDueKind::DailyQuestsDealt : HostDueKind::AllianceQuestsDealt;
}

// Deals and sets the time of the next dealing, which calls this again through dealAgain.
void beginDealing(const Request& request, const Category& category)
{
    deal(request, category);
    due::begin(request, dealingOf(category), certain(TaskLT::GetQuestRefresh(category.cate)).NeedTime);
}

QuestCatePB listOf(const Request& request, const Category& category)
{
    // No dealing is due yet for a player who asks for the first time. Beginning it here also
    // ensures that the refresh time below can be found.
    if (!due::findKind(request, dealingOf(category)))
        beginDealing(request, category);
    QuestCatePB list;
    list.set_cate(category.cate);
    const auto running = due::findKind(request, category.queue);
    for (const Quest& quest : questsOf(request, category.cate)) {
        auto& entry = *list.add_questlist();
        setObjectId(entry.mutable_questid(), {quest.id, quest.place});
        // Waiting is only shown, not stored: the rows keep CanStart, so they need no update when
        // the running quest ends, and findQuest still finds them by that state.
        entry.set_state(running && quest.state == TaskStates::CanStart ? int{TaskStates::Waitting} : quest.state);
    }
    *list.mutable_timeinfo() = running ? running->info(request.now) : due::info(request.now, request.now, request.now, 0, category.queue);
    *list.mutable_refreshtime() = certain(due::findKind(request, dealingOf(category))).info(request.now);
    return list;
}

void dealAgain(Request& request, const Due& due)
{
    const Category& category = categories[due.kind == HostDueKind::DailyQuestsDealt ? 0 : 1];
    beginDealing(request, category);
    request.push(CMD_QUEST_MODULE, STC_AUTOREFREH_BACK, listOf(request, category));
}
const DueKind dailyDealing{HostDueKind::DailyQuestsDealt, dealAgain};
const DueKind allianceDealing{HostDueKind::AllianceQuestsDealt, dealAgain};

void speededUp(Request&, const Due&) {}  // the answer to the item tells the new end

void finished(Request& request, const Due& due)
{
    const Category& category = categories[due.kind == QueueType::DailyQuestProQue ? 0 : 1];
    // The subject of the due is the place that start gave it.
    setState(request, category.cate, static_cast<int>(due.subject), TaskStates::Collect);
    request.push(CMD_QUEST_MODULE, STC_QUEST_FINISH, listOf(request, category));
}
const DueKind dailyRuns{QueueType::DailyQuestProQue, finished, speededUp};
const DueKind allianceRuns{QueueType::AllianceQuestProQue, finished, speededUp};

// Id, place and state must all fit. A wish from an old list, whose place has been dealt another
// quest since, finds nothing.
std::optional<Quest> findQuest(const Request& request, const Category& category, const tutorial::QuestPB& wish, int state)
{
    for (const Quest& quest : questsOf(request, category.cate))
        if (quest.id == wish.questid().objectid() && quest.place == wish.questid().privateid() && quest.state == state)
            return quest;
    return {};
}

// Here as elsewhere a refusal carries the whole list, since the game replaces its own.
template <int cate>
void start(Request& request, const tutorial::QuestPB& wish)
{
    // Not null, because the handlers below use this template with the two listed categories only.
    const Category& category = *categoryOf(cate);
    const auto quest = findQuest(request, category, wish, TaskStates::CanStart);
    // The queue is asked too, because the other quests still have the state CanStart while one
    // runs.
    if (!quest || due::findKind(request, category.queue))
        request.refuse(listOf(request, category), ErrDefine::Err_Quest);
    setState(request, cate, quest->place, TaskStates::Starting);
    // The place goes along as the subject, so that finished knows which row to change.
    due::begin(request, category.queue, certain(TaskLT::GetQuestNeedTime(quest->id)), quest->place);
    request.reply(listOf(request, category));
}

void rewardQuest(Request& request, const Category& category, const Quest& quest)
{
    // The row goes before the reward is given, so the same quest can't be found and paid again.
    // Its place stays empty until the next dealing.
    request.db().run("DELETE FROM quest WHERE player = ? AND cate = ? AND place = ?", request.player, category.cate, quest.place);
    Goods{request, SystemCate::TaskSys}.gain(certain(TaskLT::GetQuestReward(quest.id)));
    chat::praise(request, ChatCate::CompleteQuest, quest.id);
}

template <int cate>
void collect(Request& request, const tutorial::QuestPB& wish)
{
    const Category& category = *categoryOf(cate);
    const auto quest = findQuest(request, category, wish, TaskStates::Collect);
    if (!quest)
        request.refuse(listOf(request, category), ErrDefine::Err_Quest);
    rewardQuest(request, category, *quest);
    // Made after the reward, so the quest is no longer in the list; its id comes from the copy
    // found before.
    QuestCatePB list = listOf(request, category);
    list.set_rewardquestid(quest->id);
    request.reply(list);
}

bool mayCompleteAtOnce(const Request& request, const Category& category)
{
    return vipCount(request, category.completedByVip) > 0;
}

// Gives back an error instead of refusing, since its two callers refuse with different answers.
// The category comes from the quest's own id. The queue isn't asked, so a quest can be completed
// while another one runs.
int complete(Request& request, const tutorial::QuestPB& wish)
{
    const Category* const category = categoryOf(ItemLibClassify::GetCateIDOID(wish.questid().objectid()));
    const auto quest = category ? findQuest(request, *category, wish, TaskStates::CanStart) : std::nullopt;
    if (!quest || !mayCompleteAtOnce(request, *category))
        return ErrDefine::Err_Quest;
    rewardQuest(request, *category, *quest);
    return ErrDefine::Err_None;
}

void completeOne(Request& request, const tutorial::QuestPB& wish)
{
    tutorial::QuestPB answer;
    *answer.mutable_questid() = wish.questid();
    // Err_None must be zero for this test to let a success through.
    if (const int err = complete(request, wish))
        request.refuse(answer, err);
    request.reply(answer);
}

void completeAll(Request& request, const QuestCatePB& wish)
{
    QuestCatePB answer;
    // Each quest joins the answer before it is tried, so a refusal carries the quests up to and
    // including the one that failed.
    for (const auto& quest : wish.questlist()) {
        *answer.add_questlist()->mutable_questid() = quest.questid();
        if (const int err = complete(request, quest))
            request.refuse(answer, err);
    }
    request.reply(answer);
}

// What an item of the shop's shelf costs.
const PairList* priceOf(int item)
{
    // Only an offer of exactly one piece of this item counts, so that a bundle's price isn't taken
    // for that of a single one. Null if there is no such offer.
    for (const ShopRow& good : ShopLT::ShopList(ShopID{objectCateID::SHOP_ITEM}))
        if (good.Result.size() == 1 && good.Result.front().key == item && good.Result.front().value == 1)
            return &good.Cond;
    return nullptr;
}

// A list whose quests are finished at once is worth twelve times what it costs, so one a day must do.
bool mayChange(const Request& request, const Category& category)
{
    return !mayCompleteAtOnce(request, category) ||
           !request.db()
                .query("SELECT 1 FROM quest_changed WHERE player = ? AND cate = ? AND day = ?", request.player, category.cate,
                       players::dayOf(request.now))
                .step();
}

template <int cate>
void refresh(Request& request, const tutorial::SingleDataPB& wish)
{
    const Category& category = *categoryOf(cate);
    if (!mayChange(request, category))
        request.refuse(listOf(request, category), ErrDefine::Err_No_Tries);
    const PairList& item = certain(TaskLT::GetRefreshCond(cate));
    // With a value of 0 the player pays with the item itself, otherwise with what the shop asks
    // for one. The error below is chosen by the same value.
    const PairList* const price = wish.value() == 0 ? &item : priceOf(item.front().key);
    if (!price || !Goods{request}.pay(*price))
        request.refuse(listOf(request, category), wish.value() == 0 ? ErrDefine::Err_Not_Enough : ErrDefine::Err_Gold);
    // Stored for every player, even one without the VIP right. Whoever gains the right later that
    // day has already used the day's change.
    request.db().run("INSERT OR REPLACE INTO quest_changed (player, cate, day) VALUES (?, ?, ?)", request.player, cate, players::dayOf(request.now));
    // Calls deal and not beginDealing, so the time of the next regular dealing stays as it was.
    deal(request, category);
    request.reply(listOf(request, category));
}

void tellQuests(Request& request, const QuestCatePB& wish)
{
    if (wish.cate() == ONLINE_TASK)
        return request.reply(stayGift::list(request));
    if (const Category* const category = categoryOf(wish.cate()))
        return request.reply(listOf(request, *category));
    // An unknown category is answered with an empty list of that category, not refused.
    QuestCatePB none;
    none.set_cate(wish.cate());
    request.reply(none);
}

// The place is part of the key, so each place of a list holds one quest. The key of quest_changed
// has no day, so a new change replaces the last one and the table doesn't grow with the days.
const Feature questFeature{
    R"(
    CREATE TABLE IF NOT EXISTS quest (
        player INTEGER NOT NULL,
        cate INTEGER NOT NULL,
        place INTEGER NOT NULL,
        quest INTEGER NOT NULL,
        state INTEGER NOT NULL,
        PRIMARY KEY (player, cate, place)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS quest_changed (
        player INTEGER NOT NULL,
        cate INTEGER NOT NULL,
        day INTEGER NOT NULL,
        PRIMARY KEY (player, cate)) WITHOUT ROWID;
)",
    {{{CMD_QUEST_MODULE, CTS_GET_QUESTLIST}, handle(tellQuests)},
     {{CMD_QUEST_MODULE, CTS_START_DAILY_QUEST}, handle<QuestCatePB>(start<DAILY_TASK>)},
     {{CMD_QUEST_MODULE, CTS_START_ALLIANCE_QUEST}, handle<QuestCatePB>(start<ALLIANCE_TASK>)},
     {{CMD_QUEST_MODULE, CTS_GET_DAILY_REWARD}, handle<QuestCatePB>(collect<DAILY_TASK>)},
     {{CMD_QUEST_MODULE, CTS_GET_ALLIANCE_REWARD}, handle<QuestCatePB>(collect<ALLIANCE_TASK>)},
     {{CMD_QUEST_MODULE, CTS_REFRESH_DAILY_QUESTLIST}, handle<QuestCatePB>(refresh<DAILY_TASK>)},
     {{CMD_QUEST_MODULE, CTS_REFRESH_ALLIANCE_QUESTLIST}, handle<QuestCatePB>(refresh<ALLIANCE_TASK>)},
     {{CMD_QUEST_MODULE, CTS_AUTO_COMPLETE}, handle(completeOne)},
     {{CMD_QUEST_MODULE, CTS_AUTO_COMPLETE_QUESTLIST}, handle(completeAll)}}};

} // namespace

// Shares of the colours in percent: 50 + 28 + 15 + 7 and 60 + 28 + 9 + 3 both make 100. Any
// category but that of the alliance gets the daily ones. The maps are static, so the returned
// reference stays valid.
const std::map<Colors, double>& quests::shares(int cate)
{
    static const std::map<Colors, double> daily{{Colors::WHITE, 50}, {Colors::GREEN, 28}, {Colors::BLUE, 15}, {Colors::PURPLE, 7}};
    static const std::map<Colors, double> alliance{{Colors::WHITE, 60}, {Colors::GREEN, 28}, {Colors::BLUE, 9}, {Colors::PURPLE, 3}};
    return cate == ALLIANCE_TASK ? alliance : daily;
}
