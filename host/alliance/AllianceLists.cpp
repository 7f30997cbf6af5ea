/*
 * Answers what players look up about alliances: one alliance by member, id, name or sign, its
 * members and wishes, and two lists that bring players and alliances together. The functions
 * behind allianceAnswer fill the answer that it has prepared and return an error code. recommend
 * and neighboursOf reply by themselves: they gather candidates with the sort key in front, sort
 * them and cut the list to its limit. The SQL here only reads, and names and signs are searched
 * within the asker's zone.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/world/Terrain.h"
#include "host/alliance/AllianceAnswer.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Wishes.h"
#include "host/core/Host.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/world/World.h"
#include "proto/PlayInfoPB.pb.h"
#include "proto/RankingListPB.pb.h"

#include <algorithm>

// What players look up about alliances.
namespace {

using tutorial::AllianceBasePB;

constexpr std::size_t neighboursAtMost = 20;
constexpr std::size_t recommendedAtMost = 10;

// An id without an alliance gives an error and leaves the answer as allianceAnswer filled it.
// Otherwise the id found replaces the one from the wish, which matters when the search went by
// name, sign or player.
int show(const Request& request, std::int64_t aid, AllianceBasePB& answer)
{
    const auto alliance = alliances::find(request.db(), aid);
    if (!alliance)
        return ErrDefine::Err_No_Alliance;
    answer.set_aid(aid);
    *answer.mutable_allianceinfo() = alliances::record(request, *alliance);
    return ErrDefine::Err_None;
}

void listMembers(const Request& request, std::int64_t aid, AllianceBasePB& answer)
{
    for (const PlayerId member : alliances::members(request.db(), aid))
        *answer.add_memberlist() = alliances::memberRecord(request.about(member));
}

PlayerId meant(const Request& request, const AllianceBasePB& wish)
{
    return wish.cid() != 0 ? wish.cid() : request.player;
}

int byPlayer(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    return show(request, alliances::of(request.db(), meant(request, wish)), answer);
}

int byId(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    if (const int error = show(request, wish.aid(), answer))
        return error;
    listMembers(request, wish.aid(), answer);
    return ErrDefine::Err_None;
}

int byText(const Request& request, std::string_view sql, const std::string& text, AllianceBasePB& answer)
{
    // The SQL must take the zone first and the text second. No match becomes id 0, which stands
    // for no alliance, so that show can answer with its usual error.
    return show(request, request.db().value<std::int64_t>(sql, accounts::zoneOf(request.db(), request.player), text).value_or(0), answer);
}

int byName(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    // NOCASE in SQLite makes only the letters A to Z equal to their small ones; É and é stay
    // different.
    return byText(request, "SELECT aid FROM alliance WHERE zone = ? AND name = ? COLLATE NOCASE", wish.name(), answer);
}

int bySign(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    return byText(request, "SELECT aid FROM alliance WHERE zone = ? AND sign = ? COLLATE NOCASE", wish.sign(), answer);
}

int playerInfo(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    // This look-up goes by pid, where the others that name a player use cid; 0 is the asker here
    // too.
    answer.set_pid(wish.pid() != 0 ? wish.pid() : request.player);
    *answer.mutable_playerinfo() = alliances::memberRecord(request.about(answer.pid()));
    return ErrDefine::Err_None;
}

int memberList(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    // Having no alliance is no error here: the answer then carries aid 0.
    answer.set_aid(alliances::of(request.db(), meant(request, wish)));
    listMembers(request, answer.aid(), answer);
    return ErrDefine::Err_None;
}

// Who has applied and who is invited is told to members only.
template <bool isInvited>
int wishesOfAlliance(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    answer.set_aid(alliances::of(request.db(), request.player));
    // The asker needs an alliance, and the player he names must be in the same one. Otherwise the
    // list stays empty, and no error tells him why.
    if (answer.aid() == 0 || alliances::of(request.db(), meant(request, wish)) != answer.aid())
        return ErrDefine::Err_None;
    auto* const list = isInvited ? answer.mutable_invitelist() : answer.mutable_applylist();
    for (auto row = request.db().query("SELECT player FROM alliance_wish WHERE aid = ? AND isInvited = ?", answer.aid(), int{isInvited}); row.step();)
        list->Add()->set_pid(row.get<PlayerId>(0));
    return ErrDefine::Err_None;
}

template <bool isInvited>
int wishesOfPlayer(Request& request, const AllianceBasePB&, AllianceBasePB& answer)
{
    answer.set_pid(request.player);
    wishes::tell(request, isInvited ? wishes::Invitation : wishes::Application, answer);
    return ErrDefine::Err_None;
}

// Alliances with players who have been here lately. Whoever comes to friends is to find them, also where he has to knock.
std::vector<std::int64_t> whereOthersPlay(const Request& request)
{
    constexpr HostTime lately = std::chrono::hours{72};
    std::vector<std::int64_t> found;
    // An alliance is found once, however many recent players it has. The asker himself needs no
    // exception, because recommend comes here only for players without an alliance.
    auto row = request.db().query(
        "SELECT DISTINCT aid FROM alliance_member JOIN player ON player.id = alliance_member.player WHERE zone = ? AND lastLogin > ?",
        accounts::zoneOf(request.db(), request.player), (request.now - lately).count());
    while (row.step())
        if (const auto aid = row.get<std::int64_t>(0); !alliances::isFull(request, aid))
            found.push_back(aid);
    return found;
}

using Offer = std::pair<std::int64_t, std::int64_t>;  // an alliance's power, and its id

std::vector<Offer> openDoors(const Request& request, std::int64_t closed)
{
    std::vector<Offer> open;
    auto row = request.db().query("SELECT aid FROM alliance WHERE zone = ? AND isOpen = 1", accounts::zoneOf(request.db(), request.player));
    while (row.step())
        if (const auto aid = row.get<std::int64_t>(0); aid != closed && !alliances::isFull(request, aid))
            open.emplace_back(alliances::power(request, aid), aid);
    return open;
}

// Company comes before open doors. Whoever sent him away last isn't among them.
std::vector<Offer> offersFor(const Request& request, bool isFirst)
{
    // 0 when there is no such row; as no alliance has that id, it shuts out none.
    const std::int64_t closed = request.db().value<std::int64_t>("SELECT aid FROM alliance_sent_away WHERE player = ?", request.player).value_or(0);
    std::vector<Offer> open = openDoors(request, closed);
    std::vector<std::int64_t> friends = whereOthersPlay(request);
    std::erase(friends, closed);
    // A single alliance with recent players is enough to replace all the open doors, even if it is
    // weaker than they are.
    if (!friends.empty()) {
        open.clear();
        for (const std::int64_t aid : friends)
            open.emplace_back(alliances::power(request, aid), aid);
        return open;
    }
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    if (isFirst && request.host().lordsSpeak && zones::mapOf(request.db(), kingdom) == Terrain::firstMap) {
        // Whoever is new meets the lords who have most to say.
        const std::int64_t talkative = kingdom * people::playersOfServer + people::firstAlliance + 1;
        // The rest is dropped only if that alliance is among the offers. When it is full, not open
        // or has sent him away, the whole list stays, where erasing would leave him nothing.
        if (std::ranges::count(open, talkative, &Offer::second))
            std::erase_if(open, [&](const Offer& offer) { return offer.second != talkative; });
    }
    return open;
}

// Alliances for somebody who has none, the strongest first.
void recommend(Request& request)
{
    const bool isFree = alliances::of(request.db(), request.player) == 0;
    const bool isFirst = !request.db().query("SELECT 1 FROM alliance_welcome WHERE player = ?", request.player).step();
    std::vector<Offer> offers = isFree ? offersFor(request, isFirst) : std::vector<Offer>{};
    // Sorting must come before the cut, or the strongest could be lost. Pairs compare the power
    // first and then the id, so equal powers still have a fixed order, the greater id first.
    std::ranges::sort(offers, std::greater{});
    if (offers.size() > recommendedAtMost)
        offers.resize(recommendedAtMost);
    // What joining brings him, in place of their power: gold the first time, then nothing.
    tutorial::RankingListPB answer;
    for (const auto& [power, aid] : offers) {
        auto& entry = *answer.add_rankinglist();
        alliances::describe(request, aid, entry);
        // describe has put the power into the score, so this must come after it.
        entry.set_score(isFirst ? AllianceLogic::firstJoiningGift : 0);
    }
    request.reply(answer);
}

// Who could be invited: players without an alliance. Those who are here come first, then the nearest.
void neighboursOf(Request& request)
{
    const int server = accounts::zoneOf(request.db(), request.player);
    const Tile home = world::cityOf(request);
    // Tuples compare their parts in order, and false comes before true: a player who is here at
    // distance 40 goes before one who is away at distance 5. The id decides between equals.
    std::vector<std::tuple<bool, int, PlayerId>> near;  // the first is whether he is away
    // The left join keeps players without a membership row, and IS NULL then picks just them.
    // Standing in the same kingdom isn't enough: the loop also asks for the same zone.
    for (const auto& [player, x, y] : rows<PlayerId, int, int>(
             request,
             "SELECT ground.player, ground.x, ground.y FROM ground LEFT JOIN alliance_member USING (player) "
             "WHERE ground.kingdom = ? AND ground.player <> 0 AND alliance_member.aid IS NULL AND ground.player <> ?",
             home.kingdom, request.player))
        if (accounts::zoneOf(request.db(), player) == server)
            near.emplace_back(!request.host().isOnline(player), distance(home, Tile{home.kingdom, x, y}), player);
    std::ranges::sort(near);
    if (near.size() > neighboursAtMost)
        near.resize(neighboursAtMost);
    tutorial::PersonListPB answer;
    for (const auto& [isAway, away, player] : near)
        answer.add_playerlistid(player);
    request.reply(answer);
}

// The template arguments give each message its own function, so no field of the wish has to tell
// applications from invitations. The last two send other records and go without allianceAnswer.
const Feature allianceLists{
    "",
    {{{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_ALLIANCEINFO_BY_PID}, handle(allianceAnswer<byPlayer>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_ALLIANCEINFO_BY_AID}, handle(allianceAnswer<byId>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ANAME}, handle(allianceAnswer<byName>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ASIGN}, handle(allianceAnswer<bySign>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_PLAYERINFO}, handle(allianceAnswer<playerInfo>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_MEMBERLIST}, handle(allianceAnswer<memberList>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_APPLYLIST}, handle(allianceAnswer<wishesOfAlliance<false>>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_INVITELIST}, handle(allianceAnswer<wishesOfAlliance<true>>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_PLAYER_INVITELIST}, handle(allianceAnswer<wishesOfPlayer<true>>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_PLAYER_APPLYLIST}, handle(allianceAnswer<wishesOfPlayer<false>>)},
     {{CMD_GAME_ALLIANCE, CTS_GET_JOIN_ALLIANCE_LIST}, handle<tutorial::RankingListPB>(recommend)},
     {{CMD_GAME_ALLIANCE, CTS_GET_NEIGHBOR}, handle<tutorial::PersonListPB>(neighboursOf)}}};

}

void alliances::describe(const Request& request, std::int64_t aid, tutorial::RankingDataPB& entry)
{
    // The id must belong to an existing alliance, since the result of find is used without a test;
    // recommend passes ids that it has just read from the tables.
    const tutorial::AllianceInfoPB info = record(request, *find(request.db(), aid));
    people::meet(request, info.presidentid());
    entry.set_id(info.aid());
    entry.set_score(static_cast<double>(info.power()));
    // The kingdom is the asker's zone and isn't looked up for the alliance. That fits recommend,
    // whose queries ask for that same zone; a caller with alliances from elsewhere would show them
    // under the wrong kingdom.
    entry.set_kingdom(accounts::zoneOf(request.db(), request.player));
    entry.set_orignsvrid(entry.kingdom());
    entry.set_allianceid(info.aid());
    entry.set_alliancename(info.name());
    entry.set_alliancetag(info.sign());
    entry.set_presidentname(players::name(request.about(info.presidentid())));
    entry.set_alliancelanguage(info.language());
    entry.set_allianceheadcount(info.headcount());
    entry.set_alliancetechnologylv(info.technologylv());
    entry.set_isautojoin(info.isautojoin());
    entry.set_allheraldrytop(info.topurl());
    entry.set_allheraldrybottom(info.bottomurl());
}
