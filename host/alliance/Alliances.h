#pragma once

#include "app/logic/alliance/AllianceRights.h"
#include "host/core/Host.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/AllianceBasePB.pb.h"
#include "proto/RankingListPB.pb.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct Alliance {
    std::int64_t aid;
    std::string name, sign;
    int badge, flag, language;
    std::string introduction;
    int words;  // of one that lords have founded: the number of its introduction
    bool isOpen;  // takes whoever comes
};

// Alliances, their members and their posts.
namespace alliances {

std::int64_t of(engine::Database& db, PlayerId player);  // 0 for none
int post(engine::Database& db, PlayerId player);         // a PositionNum
PlayerId leaderOf(engine::Database& db, std::int64_t aid);
std::vector<PlayerId> members(engine::Database& db, std::int64_t aid);
std::optional<Alliance> find(engine::Database& db, std::int64_t aid);
int research(engine::Database& db, std::int64_t aid, int technology);  // its level

// May this player do it in his alliance? What is done to a member depends on his rank, too.
bool may(const Request& request, AllianceLogic::Operation operation, std::optional<PlayerId> target = {});

std::int64_t power(const Request& request, std::int64_t aid);  // of all members together
// Records of an alliance and of a member, as everybody may read them.
tutorial::AllianceInfoPB record(const Request& request, const Alliance& alliance);
tutorial::AllianceMemberPB memberRecord(const Request& request);

bool isFull(const Request& request, std::int64_t aid);
void describe(const Request& request, std::int64_t aid, tutorial::RankingDataPB& entry);  // in a ranking

int admit(Request& request, PlayerId player, std::int64_t aid);  // an error code; nobody's leave is asked
// `settle`, `leave` and `promote` tell everybody in the alliance how the player stands now. `event` (OpType) is what he reads
// of it if he is away.
void settle(Request& request, PlayerId player, std::int64_t aid, int post);
void leave(Request& request, PlayerId player, int event = 0);
void promote(Request& request, PlayerId member, int post);
void introduceMembers(const Request& request, std::int64_t aid);  // to each other: something that all show has changed

bool isBarred(engine::Database& db, std::int64_t aid, PlayerId player);  // from its board

// Has the members' games look anew at what an AllianceNotifyEnum names; `cid` joined, `pid` left.
void notify(Request& request, std::int64_t aid, int notice, PlayerId cid = 0, PlayerId pid = 0);
void notifyOne(Request& request, PlayerId player, int notice, PlayerId cid = 0, PlayerId pid = 0);

// To all members who are here.
template <class Pb>
void tellAll(const Request& request, std::int64_t aid, int group, int action, const Pb& body)
{
    for (const PlayerId member : members(request.db(), aid))
        if (request.host().isOnline(member))
            request.tell(member, group, action, body);
}

void present(Request& request, std::int64_t aid, int object);  // a gift for each member

}

// Told after a membership has begun.
class AllianceJoined : Registry<AllianceJoined> {
public:
    explicit AllianceJoined(void (*tell)(Request&, PlayerId, std::int64_t aid)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, PlayerId, std::int64_t aid);
};

// Told after a membership has ended.
class AllianceLeft : Registry<AllianceLeft> {
public:
    explicit AllianceLeft(void (*tell)(Request&, PlayerId, std::int64_t aid)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, PlayerId, std::int64_t aid);
};

// Adds to an alliance's record: its fund, its gifts.
class AlliancePart : Registry<AlliancePart> {
public:
    explicit AlliancePart(void (*fill)(const Request&, tutorial::AllianceInfoPB&)) : Registry(this), fill(fill) {}
    using Registry::all;

    void (*const fill)(const Request&, tutorial::AllianceInfoPB&);
};

// The same for members: what they gave.
class AllianceMemberPart : Registry<AllianceMemberPart> {
public:
    explicit AllianceMemberPart(void (*fill)(const Request&, tutorial::AllianceMemberPB&)) : Registry(this), fill(fill) {}
    using Registry::all;

    void (*const fill)(const Request&, tutorial::AllianceMemberPB&);
};
