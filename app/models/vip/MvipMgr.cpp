/*
 * Keeps the host's last answer about the monthly VIP and turns its lists into the level table that
 * lookups use. When an answer has come, take() rebuilds levels_, sets a timer for the end and
 * tells the listeners. The bonuses reach the buffs through `adds`, which calls GetMvipAddition.
 */
#include "app/models/vip/MvipMgr.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<MvipMgr> starts{&MvipMgr::ask};
const BuffMgr::Adds adds{AdditionSource::MonthlyVip, [](int addid, auto) { return mvipMgr().GetMvipAddition(addid); }};

template <class List>
PairList pairs(const List& list)
{
    PairList found;
    for (const auto& pair : list)
        found.set(int(pair.key()), double(pair.value()));
    return found;
}

}

MvipMgr::MvipMgr(Svrconn& svrconn) : data_(svrconn, CMD_MVIP_MODULE, CTS_REQUEST_MVIP_DATA)
{
    coming_ = data_.came().connect([this](bool isRefused) {
        if (!isRefused)
            take();
    });
}

void MvipMgr::Refresh()
{
    data_.forget();
    levels_.clear();
    end_.end();
}

void MvipMgr::take()
{
    levels_.clear();
    for (const auto& level : data_->mviplevellist()) {
        MvipLevel known{level.lv(), int(level.exp()), pairs(level.reward()), {}, pairs(level.cond())};
        for (const auto& benefit : level.benefit())
            known.benefit.set(benefit.addpropertyid(), benefit.value());
        levels_.push_back(std::move(known));
    }
    // With no seconds left there is no timer, or an answer that says 0 would lead to the next
    // question at once, over and over.
    end_ = left() > 0 ? engine::scheduler().after(std::chrono::seconds{left()}, [this] { ask(); }) : engine::Listener{};
    dispatchModuleEvent({});
}

const tutorial::TimeInfoPB& MvipMgr::time() const
{
    return data_ ? data_->timeinfo() : tutorial::TimeInfoPB::default_instance();
}

bool MvipMgr::isGiftBought(int level) const
{
    return data_ && std::ranges::find(data_->gotlevelrewardlist(), level) != data_->gotlevelrewardlist().end();
}

double MvipMgr::GetMvipAddition(int addid) const
{
    const int level = GetMvipLv();
    // Level 0 also means closed or run out, so levels_ is searched only while the VIP is open.
    return level > 0 ? VIPLT::GetMvipBenefits(levels_, level).value(addid) : 0;
}

void MvipMgr::sendRequestMvipOperateData(int level)
{
    tutorial::MvipOperatePB wish;
    wish.set_type(0);
    wish.set_infonum(level);
    // Nothing is read from the reply; asking anew brings the list that isGiftBought searches.
    CmdPB::ask<tutorial::MvipOperatePB>(CMD_MVIP_MODULE, CTS_MVIP_OPREATE, wish, [this] { ask(); });
}

MvipMgr& mvipMgr()
{
    return gModuleMgr.sharedMgr<MvipMgr>();
}
