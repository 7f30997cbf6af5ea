/*
 * Sends, opens and lists the bags of gold that players hand out in the chat, by asking the host
 * and passing its answers on. The two records, of bags taken and given, live in exchanges; each
 * arrival becomes a module event, after which listeners read the record. Reaching into a bag goes
 * another way: its answer travels through gViewEvent or a callback, and nothing of it is kept
 * here.
 */
#include "app/models/shop/RedBagMgr.h"

#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ModuleMgr.h"

namespace {

const ModuleMgr::StartsWithGame<RedBagMgr> redBagsStart;

}

RedBagMgr::RedBagMgr(Svrconn& svrconn)
    : taken_(svrconn, CMD_ROULETTE_MODULE, CTS_GET_RED_PACK_RECORD), given_(svrconn, CMD_BLESSING_GIFTS_MODULE, CTS_GET_RED_PACK_DATA)
{
    // The flag that comes along is ignored: the event says only that there is news, and the
    // listener reads it through taken().
    coming_.push_back(taken_.came().connect([this](bool) { dispatchModuleEvent({RedBagEvent::Taken}); }));
    coming_.push_back(given_.came().connect([this](bool) { dispatchModuleEvent({RedBagEvent::Given}); }));
}

void RedBagMgr::Refresh()
{
    taken_.forget();
    given_.forget();
}

void RedBagMgr::getSendRedpack(int coupon, std::int64_t totleMoney, std::int64_t totleCount, int type, const std::string& content)
{
    tutorial::RedPackSendPB wish;
    wish.set_coupon(coupon);
    auto& data = *wish.mutable_data();
    data.set_totlemoney(totleMoney);
    data.set_totlecount(totleCount);
    if (coupon != 0)
        data.set_way(1);
    data.set_type(type);
    data.set_content(content);
    CmdPB::ask<tutorial::RedPackSendPB>(
        CMD_ROULETTE_MODULE, CTS_SEND_RED_PACK, wish, [this] { dispatchModuleEvent({RedBagEvent::Sent}); },
        [this](const tutorial::RedPackSendPB& reply) {
            ErrHandle::Handle(reply.err());
            dispatchModuleEvent({RedBagEvent::NotSent});
        });
}

void RedBagMgr::getRobRedpack(std::int64_t redpackid)
{
    tutorial::RedPackRobPB wish;
    wish.set_id(redpackid);
    // Serves as both the success and the refusal handler, so a listener has to look at `err`
    // before it uses the data.
    const auto tell = [](const tutorial::RedPackRobPB& reply) { gViewEvent.dispatchEvent(event_get_redpack{reply}); };
    CmdPB::ask<tutorial::RedPackRobPB>(CMD_ROULETTE_MODULE, CTS_ROB_RED_PACK, wish, tell, tell);
}

// Nobody gets a second share: the refusal brings the bag's record.
void RedBagMgr::lookInto(std::int64_t redpackid, const std::function<void(const tutorial::RedPackDataPB&)>& then)
{
    // Puts the same question as getRobRedpack, so it suits only bags that the player has opened
    // already. `then` is copied into the handler, as the answer may come after this method has
    // returned.
    tutorial::RedPackRobPB wish;
    wish.set_id(redpackid);
    const auto tell = [then](const tutorial::RedPackRobPB& reply) { then(reply.data()); };
    CmdPB::ask<tutorial::RedPackRobPB>(CMD_ROULETTE_MODULE, CTS_ROB_RED_PACK, wish, tell, tell);
}

RedBagMgr& redBagMgr()
{
    return gModuleMgr.sharedMgr<RedBagMgr>();
}
