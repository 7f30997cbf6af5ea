#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Exchange.h"
#include "proto/RoulettePB.pb.h"

#include <cstdint>
#include <functional>
#include <string>

struct RedBagEvent {
    enum What {
        Sent,     // the host has announced it in the chat
        NotSent,
        Taken,    // what the player has got of others' bags
        Given,    // his own bags
    };
    What what;
};

// The outcome of reaching into a bag, also when it was refused: `err` says why, and `data` who was quicker.
struct event_get_redpack {
    tutorial::RedPackRobPB msg;
};

// Gold that lords hand out in the chat. The host divides it.
class RedBagMgr final : public ModuleEvent<RedBagEvent> {
public:
    explicit RedBagMgr(Svrconn& svrconn);
    void Refresh();

    // `coupon` is an item that holds the gold; 0 takes the player's own. `type` is the channel: ChatType::COUNTRY_CHAT or UNION_CHAT.
    void getSendRedpack(int coupon, std::int64_t totleMoney, std::int64_t totleCount, int type, const std::string& content);
    void getRobRedpack(std::int64_t redpackid);  // event_get_redpack answers
    // A bag from which the player has his share already, as it stands now.
    void lookInto(std::int64_t redpackid, const std::function<void(const tutorial::RedPackDataPB&)>& then);
    void getRedpackRecrd() { taken_.ask(); }
    void getRedpackData() { given_.ask(); }

    const tutorial::RedPackPB* taken() const { return taken_ ? &*taken_ : nullptr; }
    const tutorial::RedPackWholePB* given() const { return given_ ? &*given_ : nullptr; }

private:
    Exchange<tutorial::RedPackPB> taken_;
    Exchange<tutorial::RedPackWholePB> given_;
    std::vector<engine::Listener> coming_;
};

RedBagMgr& redBagMgr();
