#pragma once

#include "app/component/Screens.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/Svrconn.h"
#include "engine/base/Scheduler.h"
#include "engine/base/Signal.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <memory>

// One question to the host with its last answer, which is most of what a small manager is:
//
//     Exchange<tutorial::ChestListPB> chests{svrconn, CMD_CHEST_MODULE, CTS_REQUEST_CHEST_DATA, STC_REQUEST_CHEST_DATA_BACK};
//     chests.ask();
//     keep(chests.came().connect([this](bool isRefused) { refresh(); }));
//     if (chests) show(chests->chestlist());
//
// An answer ends the player's wait. A refusal shows its error and keeps the answer before it. An answer that comes unasked
// counts like any other.
template <class Reply>
class Exchange {
public:
    Exchange(Svrconn& svrconn, int group, int question, int answer) : group_(group), question_(question)
    {
        answering_ = svrconn.addcmdcallback<Reply>(group, answer, [this](const std::shared_ptr<Reply>& reply) { take(reply); });
    }

    void ask() const { CmdPB::sendpbtable(group_, question_); }
    template <class Wish>
    void ask(const Wish& wish) const
    {
        CmdPB::sendpbtable(group_, question_, wish);
    }

    explicit operator bool() const { return last_ != nullptr; }
    const Reply* operator->() const { return last_.get(); }
    const Reply& operator*() const { return *last_; }

    // What is left of a countdown that stands in the answer, in seconds.
    std::int64_t left(std::int64_t seconds) const
    {
        const auto gone = std::chrono::floor<std::chrono::seconds>(engine::scheduler().clock().now() - cameAt_);
        return std::max<std::int64_t>(0, seconds - gone.count());
    }

    engine::Signal<bool>& came() { return came_; }  // whether it was refused

    void forget() { last_.reset(); }  // another player has logged in

private:
    void take(const std::shared_ptr<Reply>& reply)
    {
        screens().stopWaiting();
        const int error = errorOf(*reply);
        if (error != 0) {
            ErrHandle::Handle(error);
        } else {
            last_ = reply;
            cameAt_ = engine::scheduler().clock().now();
        }
        came_.dispatch(error != 0);
    }

    static int errorOf(const Reply& reply)
    {
        if constexpr (requires { reply.err(); })
            return reply.err();
        else if constexpr (requires { reply.error(); })
            return reply.error();
        else
            return 0;
    }

    int group_;
    int question_;
    std::shared_ptr<const Reply> last_;
    engine::Duration cameAt_{};
    engine::Signal<bool> came_;
    engine::Listener answering_;
};
