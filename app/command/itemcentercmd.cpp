/*
 * Asks for the contents of a store, or for the use of some of an object. Both go to
 * CMD_STORE_HOUSE.
 */
#include "app/command/itemcentercmd.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "proto/StoreHouse.pb.h"

void itemcentercmd::reqstorehouse(int library)
{
    tutorial::StoreHouseMsg request;
    request.set_cate(library);
    CmdPB::sendpbtable(CMD_STORE_HOUSE, CTS_REQUEST_ITEM_STORE_HOUSE, request);
}

void itemcentercmd::useobject(int objectID, int privateID, std::int64_t count)
{
    tutorial::UsePB request;
    // The object's id and its private id are separate fields; both are sent as given, as is the
    // count.
    request.set_useid(objectID);
    request.set_pid(privateID);
    request.set_count(count);
    CmdPB::sendpbtable(CMD_STORE_HOUSE, CTS_REQUEST_USE_OBJECT, request);
}
