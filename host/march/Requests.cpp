/*
 * Lets members of an alliance ask one another for goods. A wish is one row in goods_request with
 * the time at which it ends; nothing here deletes that row, so both readers compare until with the
 * present time. ask checks and stores the wish, calls on the lords to bring goods and sends the
 * fresh list to the whole alliance, while tellRequests gives the same list on demand. When
 * somebody leaves, requestsEnd drops the goods still due to him and tells the alliance. tellCities
 * stands apart and answers with the city of each member.
 */
#include "host/march/Requests.h"

#include "app/config/alliance/AllianceLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "app/logic/march/MarchLogic.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/core/Production.h"
#include "host/march/Lords.h"
#include "host/player/Players.h"
#include "proto/AllianceLogic.pb.h"

#include <algorithm>

// Where the members of an alliance live, and which goods they need.
namespace {

// A player without an alliance gets an empty list here, not a refusal as in tellRequests. Every
// entry carries the same city id, so it is the player id that tells the cities apart.
void tellCities(Request& request)
{
    lords::friendsOf(request);  // they begin to live by that
    tutorial::AllianceSupportListPB answer;
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    const auto members = alliance == 0 ? std::vector<PlayerId>{} : alliances::members(request.db(), alliance);
    for (const PlayerId member : members) {
        auto* const entry = answer.add_list();
        entry->set_playerid(member);
        setObjectId(entry->mutable_city(), cityID);
    }
    request.reply(answer);
    players::introduce(request, members);
}

// The join ties a wish to the alliance its owner is in now, not to the one he asked in. Whoever
// has no membership is missing from the list even while his row still runs.
tutorial::ResourceHelpListPB list(const Request& request, std::int64_t alliance)
{
    tutorial::ResourceHelpListPB answer;
    auto row = request.db().query("SELECT player, until, first, second FROM goods_request JOIN alliance_member USING (player) "
                                  "WHERE aid = ? AND until > ? ORDER BY until",
                                  alliance, request.now.count());
    while (row.step()) {
        auto* const entry = answer.add_resourcehelplist();
        entry->set_playerid(row.get<PlayerId>(0));
        // Rounded up, so a wish that still runs never shows 0: with 1.2 seconds left the entry
        // says 2.
        entry->set_remaining(std::chrono::ceil<std::chrono::seconds>(row.get<HostTime>(1) - request.now).count());
        for (const int column : {2, 3})
            if (const int kind = row.get<int>(column))
                entry->add_resourceidlist(kind);
    }
    return answer;
}

void tellRequests(Request& request)
{
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    if (alliance == 0)
        request.refuse(ErrDefine::Err_No_Resource_Help);
    request.reply(list(request, alliance));
}

// The order matters: all checks come before the row is written, and the list is read after it, so
// that the answer already holds the new wish. The code below counts on refuse not coming back,
// since kinds.front() needs at least one kind.
void ask(Request& request, const tutorial::ResourceHelpPB& wish)
{
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    const std::vector<int> kinds(wish.resourceidlist().begin(), wish.resourceidlist().end());
    if (alliance == 0)
        request.refuse(ErrDefine::Err_Not_Member);
    // A wish that has run out doesn't count, so he may ask again although his old row is still
    // there.
    if (!goodsRequests::of(request).empty())
        request.refuse(ErrDefine::Err_Asked_Already);
    // The size is compared first because a single wish has the same front and back and would look
    // like a double one.
    const bool isTwice = kinds.size() == MarchLogic::mostWishes && kinds.front() == kinds.back();
    if (kinds.empty() || kinds.size() > MarchLogic::mostWishes || isTwice || !std::ranges::all_of(kinds, production::isResource))
        request.refuse(ErrDefine::Err_Resource);
    // The player is the key, so this overwrites his expired row. A single wish stores 0 as its
    // second kind, which both readers skip.
    request.db().run("INSERT OR REPLACE INTO goods_request (player, until, first, second) VALUES (?, ?, ?, ?)", request.player,
                     (request.now + AllianceLT::ResourceHelpTime()).count(), kinds.front(), kinds.size() > 1 ? kinds.back() : 0);
    std::vector<std::string> wanted;
    for (const int kind : kinds)
        wanted.push_back(std::to_string(kind));
    chat::announce(request, ChatType::UNION_CHAT, ChatCate::Chat_Add_ResourceHelp, wanted);
    lords::bringGoods(request);
    const tutorial::ResourceHelpListPB answer = list(request, alliance);
    alliances::tellAll(request, alliance, CMD_ALLIANCE_MODULE, answerOf(CTS_GET_RESOURCEHELP_LIST), answer);
    request.reply(answer);
}

// It still counts: nobody begs anew by leaving his friends.
const AllianceLeft requestsEnd{[](Request& request, PlayerId player, std::int64_t alliance) {
    if (goodsRequests::of(request.about(player)).empty())
        return;
    // The row itself stays, so goodsRequests::of still finds it and ask refuses him in a new
    // alliance until its time is over.
    due::dropAll(request.about(player), HostDueKind::FriendsBringGoods);
    alliances::tellAll(request, alliance, CMD_ALLIANCE_MODULE, answerOf(CTS_GET_RESOURCEHELP_LIST), list(request, alliance));
}};

const Feature requests{R"(
    CREATE TABLE IF NOT EXISTS goods_request (
        player INTEGER PRIMARY KEY,
        until INTEGER NOT NULL,
        first INTEGER NOT NULL,
        second INTEGER NOT NULL);
)",
                       {{{CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_SUPPORT_LIST}, handle<tutorial::AllianceSupportListPB>(tellCities)},
                        {{CMD_ALLIANCE_MODULE, CTS_GET_RESOURCEHELP_LIST}, handle<tutorial::ResourceHelpListPB>(tellRequests)},
                        {{CMD_ALLIANCE_MODULE, CTS_ADD_RESOURCEHELP}, handle<tutorial::ResourceHelpListPB>(ask)}}};

}

// Gives one or two kinds in the order they were asked for, or nothing if there is no row or its
// time is over. ask and requestsEnd take an empty result to mean that no wish runs.
std::vector<int> goodsRequests::of(const Request& request)
{
    std::vector<int> kinds;
    auto row = request.db().query("SELECT first, second FROM goods_request WHERE player = ? AND until > ?", request.player, request.now.count());
    if (row.step())
        for (const int column : {0, 1})
            if (const int kind = row.get<int>(column))
                kinds.push_back(kind);
    return kinds;
}
