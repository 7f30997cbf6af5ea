#pragma once

#include "app/constant/answerOf.h"
#include "app/models/base/Ask.h"
#include "app/models/base/Svrconn.h"
#include "engine/base/Scheduler.h"
#include "engine/base/Signal.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <memory>

// Something that the host tells when it is asked, and again when it has changed. Keeping its last answer is most of what a
// small manager does:
//
//     Exchange<tutorial::ChestListPB> chests{svrconn, CMD_CHEST_MODULE, CTS_REQUEST_CHEST_DATA};
//     chests.ask();
//     keep(chests.came().connect([this](bool isRefused) { refresh(); }));
//     if (chests) show(chests->chestlist());
//
// A refusal shows its error and keeps the answer before it.
template <class Reply>
class Exchange {
public:
    Exchange(Svrconn& svrconn, int group, int question) : group_(group), question_(question)
    {
        telling_ = svrconn.addcmdcallback<Reply>(group, answerOf(question), [this](const std::shared_ptr<Reply>& reply) { take(reply); });
    }

    void ask() const { CmdPB::ask(group_, question_); }
    void ask(const google::protobuf::MessageLite& wish) const { CmdPB::ask(group_, question_, wish); }

    explicit operator bool() const { return last_ != nullptr; }
    const Reply* operator->() const { return last_.get(); }
    const Reply& operator*() const { return *last_; }

    // The rest of a countdown that stands in the answer, in seconds.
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
        const int error = errorOf(*reply);
        if (error != 0) {
            ErrHandle::Handle(error);
        } else {
            last_ = reply;
            cameAt_ = engine::scheduler().clock().now();
        }
        came_.dispatch(error != 0);
    }

    int group_;
    int question_;
    std::shared_ptr<const Reply> last_;
    engine::Duration cameAt_{};
    engine::Signal<bool> came_;
    engine::Listener telling_;
};
