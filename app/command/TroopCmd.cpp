/*
 * Builds the troop requests and sends them to CMD_TROOP_MODULE. Those that name soldiers share
 * requestFor(), which also adds the player's own city, so callers don't pass it.
 */
#include "app/command/TroopCmd.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "proto/TroopPB.pb.h"

namespace {

// Serves any message that has a list of troops with key and value, and a city. Without soldiers
// the list stays empty, but the city is still set.
template <class Request>
Request requestFor(const Soldiers& soldiers)
{
    Request request;
    for (const auto& [troop, count] : soldiers) {
        auto* entry = request.add_troop();
        entry->set_key(troop);
        entry->set_value(count);
    }
    setObjectId(request.mutable_city(), gModuleMgr.sharedMgr<CityMgr>().id());
    return request;
}

} // namespace

namespace TroopCmd {

void sendReqTroopProduct(int troop, std::int64_t count, ProductionMode proMode)
{
    // The inner braces make a list of one troop, so that a single kind takes the same path as
    // many.
    auto request = requestFor<tutorial::TroopProductPB>({{troop, count}});
    request.set_productionmode(proMode);
    CmdPB::sendpbtable(CMD_TROOP_MODULE, CTS_REQUEST_TROOP_PRODUCT, request);
}

void sendReqProductInfo()
{
    CmdPB::sendpbtable(CMD_TROOP_MODULE, CTS_TROOP_PRODUCT_DATA, tutorial::TroopProductDataPB{});
}

void sendCureTroop(const Soldiers& soldiers, ProductionMode proMode)
{
    auto request = requestFor<tutorial::CureTroopPB>(soldiers);
    request.set_productionmode(proMode);
    CmdPB::sendpbtable(CMD_TROOP_MODULE, CTS_CURE_TROOP, request);
}

void sendDismissTroop(int troop, std::int64_t count)
{
    // Uses the message of production too, but leaves its mode unset.
    CmdPB::sendpbtable(CMD_TROOP_MODULE, CTS_DISMISS_TROOP, requestFor<tutorial::TroopProductPB>({{troop, count}}));
}

void sendReqCureList()
{
    CmdPB::sendpbtable(CMD_TROOP_MODULE, CTS_REQUEST_CURE_TROOP_LIST, tutorial::CureTroopListPB{});
}

void sendTroopUpgrade(int troop)
{
    tutorial::TroopPB request;
    // Names only the kind of troop, with 0 as the second part of the id; neither a count nor a
    // city is sent.
    setObjectId(request.mutable_troopid(), {troop, 0});
    CmdPB::sendpbtable(CMD_TROOP_MODULE, CTS_UPGRADE_TROOP, request);
}

}
