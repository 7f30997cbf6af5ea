#pragma once

#include "app/component/ModuleEvent.h"
#include "app/config/vip/VIPLT.h"
#include "app/models/base/Exchange.h"
#include "proto/MvipPB.pb.h"

#include <cstdint>
#include <vector>

struct MvipEvent {};  // new data

// The monthly VIP, as the host told it last: while it is open, gold that was bought meanwhile raises its level.
class MvipMgr final : public ModuleEvent<MvipEvent> {
public:
    explicit MvipMgr(Svrconn& svrconn);
    void Refresh();
    void ask() { data_.ask(); }

    bool HaveMvipActivity() const { return data_ && data_->open() && left() > 0; }
    int GetMvipLv() const { return HaveMvipActivity() ? data_->lv() : 0; }
    std::int64_t exp() const { return data_ ? data_->exp() : 0; }
    std::int64_t left() const { return data_ ? data_.left(data_->timeinfo().remaining()) : 0; }  // seconds
    const tutorial::TimeInfoPB& time() const;
    std::int64_t id() const { return data_ ? data_->id() : 0; }
    tutorial::MvipDataPB data() const { return data_ ? *data_ : tutorial::MvipDataPB{}; }
    const std::vector<MvipLevel>& levels() const { return levels_; }
    bool isGiftBought(int level) const;
    double GetMvipAddition(int addid) const;

    void sendRequestMvipOperateData(int level);  // buys its gift

private:
    void take();

    Exchange<tutorial::MvipDataPB> data_;
    std::vector<MvipLevel> levels_;
    engine::Listener end_;
    engine::Listener coming_;
};

MvipMgr& mvipMgr();
