/*
 * Keeps the alliance's daily tasks, its activity points and login count, and the chests on both
 * bars. Answers and pushes pass through the take methods, which check the error, update the kept
 * data and end in announce, so that screens and the main news hear of it together. Which chests
 * are ready is not stored but worked out from the kept chests and the config table. A change of
 * alliance empties everything and asks again. Claiming marks the kept chests from the answer,
 * without asking for the whole list.
 */
#include "app/models/alliance/AlliancePayMgr.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"

#include <algorithm>

namespace {

const StartRequest firstTasks{StartStep::AllianceActiveness, [] { alliancePayMgr().ReqActiveList(); }};
const StartRequest firstChests{StartStep::AllianceWelfare, [] { alliancePayMgr().ReqWelfareList(); }};
const MainNews::Count readyChests{MainPart::Alliance, [] { return alliancePayMgr().getCanGetBoxNum(); }};

const std::vector<AllianceChest>& rowsOf(alliancePayType bar)
{
    // Whatever is not activeType counts as the login bar. ReqWelfareReward and stateOf choose in
    // the same way, so a third bar would have to be added in all three places.
    return bar == alliancePayType::activeType ? AllianceLT::GetActiveReward().first : AllianceLT::GetLoginReward().first;
}

}

AlliancePayMgr::AlliancePayMgr(Svrconn& svrconn)
{
    // Pushed tasks and welfare run through the same methods as the answers to the requests below,
    // and so through the same error checks.
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_TASK, STC_SYN_CLIENT_ALLIANCE_TASK_PROCESS, this, &AlliancePayMgr::takeTasks},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_UPDATE_WELFARE_DATA, this, &AlliancePayMgr::takeWelfare},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_ADD_ALLIANCE_ACTIVENESS_BACK, this, &AlliancePayMgr::takeActiveness},
    });
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this](const auto&) {
        // The old data must go before the new is asked for: takeTasks only adds and overwrites, so
        // tasks of the former alliance would otherwise stay in the list.
        Refresh();
        ReqActiveList();
        ReqWelfareList();
    });
    // An answer without chests leaves those that are known.
    nextDay_ = gViewEvent.addEventListener<event_new_day>([this] { loginReward_.Clear(); });
}

void AlliancePayMgr::Refresh()
{
    activePoint_ = loginCount_ = 0;
    activeReward_.Clear();
    loginReward_.Clear();
    tasks_.clear();
}

void AlliancePayMgr::announce(AlliancePayEvent type)
{
    dispatchModuleEvent({type});
    mainNews().refresh(MainPart::Alliance);
}

void AlliancePayMgr::ReqActiveList()
{
    const auto take = [this](const tutorial::AllianceActivenessTaskGroupPB& reply) { takeTasks(reply); };
    // Passed for success and refusal alike, because takeTasks sorts out the errors itself and lets
    // one of them through.
    CmdPB::ask<tutorial::AllianceActivenessTaskGroupPB>(CMD_GAME_TASK, CTS_REQUEST_ALLIANCE_ACTIVENESS_TASK_LIST, take, take);
}

void AlliancePayMgr::takeTasks(const tutorial::AllianceActivenessTaskGroupPB& reply)
{
    // Err_Active_List_Same is no failure here: whatever groups came are taken, and the event still
    // goes out.
    if (reply.err() != ErrDefine::Err_None && reply.err() != ErrDefine::Err_Active_List_Same)
        return ErrHandle::Handle(reply.err());
    // Merged by task id. A task missing from the reply keeps its count, and one that is there gets
    // the new count, not the sum: 2 kept and 3 received give 3.
    for (const auto& task : reply.taskgroup())
        tasks_[task.task().taskid()] = task.curcompletecount();
    announce(AlliancePayEvent::Pay_ActiveGain);
}

std::vector<AlliancePayMgr::Task> AlliancePayMgr::taskList() const
{
    std::vector<Task> list;
    for (const auto& [id, done] : tasks_)
        list.push_back({id, done, AllianceLT::GetActiveScore(id, done).MaxCount});
    // false sorts before true, so open tasks lead, and the stable sort keeps the map's order by id
    // within each group. Ids 1, 2 and 3 with 3 of 3, 1 of 5 and 5 of 5 come out as 2, 1, 3.
    std::ranges::stable_sort(list, {}, &Task::isFinished);
    return list;
}

void AlliancePayMgr::ReqWelfareList()
{
    const auto take = [this](const tutorial::AllianceWelfarePB& reply) { takeWelfare(reply); };
    CmdPB::ask<tutorial::AllianceWelfarePB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_REQUEST_WELFARE_DATA, take, take);
}

void AlliancePayMgr::takeWelfare(const tutorial::AllianceWelfarePB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    activePoint_ = reply.activenesspb().activenesspoint();
    loginCount_ = reply.loginwelfarepb().loginmembercount();
    // Active chests are replaced even by an empty list, login chests only by one that has entries.
    // That is why the new day has to clear the login chests itself.
    activeReward_ = reply.activenesspb().reward();
    if (!reply.loginwelfarepb().reward().empty())
        loginReward_ = reply.loginwelfarepb().reward();
    announce(AlliancePayEvent::Pay_WelfareData);
}

void AlliancePayMgr::takeActiveness(const tutorial::AllianceActivenessPB& push)
{
    if (push.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(push.err());
    // This push covers the active bar alone; the login count and its chests stay as they are.
    activePoint_ = push.activenesspoint();
    activeReward_ = push.reward();
    announce(AlliancePayEvent::Pay_ActiveGain);
}

void AlliancePayMgr::ReqWelfareReward(const std::vector<int>& points, alliancePayType bar)
{
    // Matches by index and not by place, so the answer may hold fewer chests or another order.
    // Marking a chest twice changes nothing.
    const auto mark = [](Chests& kept, const Chests& taken) {
        for (auto& chest : kept)
            if (std::ranges::count(taken, chest.index(), &tutorial::WelfareRewardPB::index))
                chest.set_isget(true);
    };
    const auto told = [this, mark](const tutorial::AllianceWelfarePB& reply) {
        if (ErrHandle::hasWorked(reply.err())) {
            mark(activeReward_, reply.activenesspb().reward());
            mark(loginReward_, reply.loginwelfarepb().reward());
        }
        // Goes out after a refusal too, so that a screen waiting for its claim hears the end of
        // it.
        announce(AlliancePayEvent::Pay_ClaimBack);
    };
    // One question for each chest, so the refusal of one leaves the others alone. Points 20 and 50
    // send two questions, and each answer brings its own Pay_ClaimBack; an empty list sends
    // nothing.
    for (const int point : points) {
        tutorial::AllianceWelfarePB wish;
        auto& reward = bar == alliancePayType::activeType ? *wish.mutable_activenesspb()->add_reward() : *wish.mutable_loginwelfarepb()->add_reward();
        reward.set_index(point);
        CmdPB::ask<tutorial::AllianceWelfarePB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_REQUEST_WRLFARE_REWARD, wish, told, told);
    }
}

AlliancePayMgr::Chest AlliancePayMgr::stateOf(alliancePayType bar, std::size_t place) const
{
    const Chests& chests = bar == alliancePayType::activeType ? activeReward_ : loginReward_;
    // The kept chests are read as the opened ones in the order of the table. With two of them,
    // places 0 and 1 are Ready or Taken, and place 2 is still Locked.
    if (place >= static_cast<std::size_t>(chests.size()))
        return Chest::Locked;
    return chests[static_cast<int>(place)].isget() ? Chest::Taken : Chest::Ready;
}

std::vector<int> AlliancePayMgr::ready(alliancePayType bar) const
{
    std::vector<int> points;
    const auto& rows = rowsOf(bar);
    for (std::size_t place = 0; place < rows.size(); ++place)
        if (stateOf(bar, place) == Chest::Ready)
            points.push_back(rows[place].Point);
    return points;
}

AlliancePayMgr& alliancePayMgr()
{
    return gModuleMgr.sharedMgr<AlliancePayMgr>();
}
