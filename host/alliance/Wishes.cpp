/*
 * Stores applications and invitations as rows of alliance_wish, told apart by isInvited, and
 * limits how often news of them is passed on. The limit lives in the host's memory only and
 * touches no row.
 */
#include "host/alliance/Wishes.h"

#include "engine/base/Allowance.h"
#include "host/core/Host.h"

#include <map>
#include <utility>

namespace wishes {

namespace {

constexpr double heardAtOnce = 10;
// One more each minute, after the ten that may come at once.
constexpr double heardPerSecond = 1.0 / 60;

struct Heard {
    std::map<std::pair<PlayerId, std::int64_t>, engine::Allowance> news;
};

}

bool isHeard(const Request& request, PlayerId player, std::int64_t aid)
{
    constexpr std::size_t many = 1000;
    auto& news = request.host().memory<Heard>().news;
    const engine::Duration now = request.now;
    // Pairs whose allowance is whole again are as good as new, so forgetting them changes nothing.
    // The sweep waits for 1000 entries.
    if (news.size() >= many)
        std::erase_if(news, [&](const auto& entry) { return entry.second.isWhole(now); });
    // An allowance that exists is kept as it is; only a new pair starts with ten.
    return news.try_emplace({player, aid}, heardAtOnce, heardPerSecond).first->second.take(now);
}

bool has(const Request& request, PlayerId player, std::int64_t aid, Kind kind)
{
    // Application is stored as 0 and Invitation as 1, so the order of Kind must not change.
    return request.db().query("SELECT 1 FROM alliance_wish WHERE player = ? AND aid = ? AND isInvited = ?", player, aid, int{kind}).step();
}

void add(const Request& request, PlayerId player, std::int64_t aid, Kind kind)
{
    request.db().run("INSERT INTO alliance_wish (player, aid, isInvited) VALUES (?, ?, ?)", player, aid, int{kind});
}

bool remove(const Request& request, PlayerId player, std::int64_t aid, Kind kind)
{
    // The statement returns a row only where it deleted one, which makes step the answer.
    return request.db().query("DELETE FROM alliance_wish WHERE player = ? AND aid = ? AND isInvited = ? RETURNING 1", player, aid, int{kind}).step();
}

void tell(const Request& request, Kind kind, tutorial::AllianceBasePB& answer)
{
    auto* const list = kind == Invitation ? answer.mutable_playerinvitelist() : answer.mutable_playerapplylist();
    for (auto row = request.db().query("SELECT aid FROM alliance_wish WHERE player = ? AND isInvited = ?", request.player, int{kind}); row.step();)
        list->Add()->set_aid(row.get<std::int64_t>(0));
}

}
