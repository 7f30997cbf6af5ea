/*
 * Keeps alliances, memberships, posts and open wishes in SQLite tables and reads them again on
 * each call, so the tables are the one state that the functions share. A new member comes in
 * through `admit`, which checks, makes room if it can and hands over to `settle`. `settle`,
 * `leave` and `promote` change the membership row first and send records afterwards, because those
 * records are built from the tables. Other code joins in through registries: listeners hear of a
 * membership that began or ended, and parts add their fields to the records of alliances and
 * members.
 */
#include "host/alliance/Alliances.h"

#include "app/config/alliance/AllianceLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Treasury.h"
#include "host/chat/Chat.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/mail/PostOffice.h"
#include "host/player/Absence.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "proto/AllianceNotifyPB.pb.h"

using namespace std::chrono_literals;

namespace {

constexpr int biggerTable = 49200;  // the research that raises the member limit

// The primary key of alliance_member allows a player one alliance at a time. Names and signs are
// unique within a zone whatever their capitals, so "Wolf" and "WOLF" cannot stand side by side
// there. In alliance_wish the key includes isInvited, so a player's application and the alliance's
// invitation can both be open at once. The handler list is empty: this feature brings tables but
// answers no request itself.
const Feature allianceFeature{R"(
    CREATE TABLE IF NOT EXISTS alliance (
        aid INTEGER PRIMARY KEY,
        zone INTEGER NOT NULL,
        name TEXT NOT NULL,
        sign TEXT NOT NULL,
        badge INTEGER NOT NULL,
        flag INTEGER NOT NULL,
        language INTEGER NOT NULL,
        introduction TEXT NOT NULL DEFAULT '',
        words INTEGER NOT NULL DEFAULT 0,
        isOpen INTEGER NOT NULL DEFAULT 0);
    CREATE UNIQUE INDEX IF NOT EXISTS alliance_name ON alliance(zone, name COLLATE NOCASE);
    CREATE UNIQUE INDEX IF NOT EXISTS alliance_sign ON alliance(zone, sign COLLATE NOCASE);
    CREATE TABLE IF NOT EXISTS alliance_member (
        player INTEGER PRIMARY KEY,
        aid INTEGER NOT NULL,
        post INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS alliance_member_aid ON alliance_member(aid);
    CREATE TABLE IF NOT EXISTS alliance_wish (
        player INTEGER NOT NULL,
        aid INTEGER NOT NULL,
        isInvited INTEGER NOT NULL,
        PRIMARY KEY (player, aid, isInvited)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS alliance_wish_aid ON alliance_wish(aid);
    CREATE TABLE IF NOT EXISTS alliance_welcome (
        player INTEGER PRIMARY KEY);
    CREATE TABLE IF NOT EXISTS alliance_sent_away (
        player INTEGER PRIMARY KEY,
        aid INTEGER NOT NULL);
)",
                              {}};

// Reads one number by one key. A query without a row gives `otherwise`, which is how "no alliance"
// and "no post" come about below.
std::int64_t ask(engine::Database& db, std::string_view sql, std::int64_t value, std::int64_t otherwise)
{
    return db.value<std::int64_t>(sql, value).value_or(otherwise);
}

// What players know of each other holds alliance and rank, too.
const PlayerPart belonging{[](const Request& request, tutorial::NotityPlayerPB& record) {
    // Without a membership `of` gives 0 and `find` has nothing to return. Each field is set all
    // the same, to 0 or an empty text, so that the record also says that he belongs nowhere.
    const auto alliance = alliances::find(request.db(), alliances::of(request.db(), request.player));
    record.set_inalliance(alliance.has_value());
    record.set_aid(alliance ? alliance->aid : 0);
    record.set_alliancepost(alliances::post(request.db(), request.player));
    record.set_alliancename(alliance ? alliance->name : "");
    record.set_alliancetay(alliance ? alliance->sign : "");
    record.set_allheraldrytop(alliance ? alliance->badge : 0);
    record.set_allheraldrybottom(alliance ? alliance->flag : 0);
}};

// He and all members hear how he stands now. His game answers a changed alliance by itself.
void tellStanding(Request& request, PlayerId player, std::int64_t aid)
{
    // The records below describe whoever the request stands for, so they need one that stands for
    // this player and not for the one who asked.
    Request his = request.as(player);
    tutorial::NotityPlayerListPB people;
    *people.add_listdata() = players::record(his);
    alliances::tellAll(request, aid, CMD_NOTITY_MODULE, STC_NOTITY_PLAYERDATA, people);
    // After `leave` he is no longer among the members that `tellAll` goes through, so he gets the
    // record separately. After `settle` or `promote` his alliance is still `aid` and he has been
    // reached already.
    if (alliances::of(request.db(), player) != aid)
        request.tell(player, CMD_NOTITY_MODULE, STC_NOTITY_PLAYERDATA, people);
    tutorial::AllianceBasePB own;
    own.set_cid(player);
    own.set_pid(player);
    *own.mutable_playerinfo() = alliances::memberRecord(his);
    // Goes out under the number of an answer to CTS_ALLIANCE_GET_PLAYERINFO, so his game receives
    // it like the reply to a question of its own.
    request.tell(player, CMD_GAME_ALLIANCE, answerOf(CTS_ALLIANCE_GET_PLAYERINFO), own);
    alliances::tellPurses(his);
}

// Those whom he has asked, and those who have asked him, wait no longer.
void forgetWishes(Request& request, PlayerId player)
{
    // Collected before the rows are deleted, because afterwards nobody could tell which alliances
    // to notify. An invitation ends as a rejected one, his own application as a cancelled one.
    std::vector<std::pair<std::int64_t, int>> others;
    for (const auto& [alliance, isInvited] : rows<std::int64_t, int>(request, "SELECT aid, isInvited FROM alliance_wish WHERE player = ?", player))
        others.emplace_back(alliance, isInvited ? AllianceNotifyEnum::Notify_RejectInvite : AllianceNotifyEnum::Notify_CancelApply);
    request.db().run("DELETE FROM alliance_wish WHERE player = ?", player);
    for (const auto& [aid, notice] : others)
        alliances::notify(request, aid, notice, player);
}

// Others decide what becomes of him, while he is away or looks at something else.
void write(Request& request, PlayerId player, int event, int post = 0)
{
    // Whoever acts himself needs no letter about it, and made-up players get none.
    if (player == request.player || people::isMadeUp(player))
        return;
    tutorial::Mail letter;
    letter.mutable_alliancemessage()->set_optype(event);
    letter.mutable_alliancemessage()->set_playerid(player);
    letter.mutable_alliancemessage()->set_playeridt(player);
    letter.mutable_alliancemessage()->set_lv(post);
    // The name can be looked up just while he is a member, so `admit` writes after `settle`. For
    // other events the letter carries no words, only the event, the player and the post.
    if (const auto alliance = alliances::find(request.db(), alliances::of(request.db(), player)); alliance && event == OpType::opType_Join)
        *letter.mutable_words() = mail::words("text_email_admitted", alliance->name);
    mail::send(request, player, MessageType::MAIL_ALLIANCE_EVENT_MSG, letter);
}

// Lords look in every eight hours, each at his own time.
HostTime lastVisit(const Request& request)
{
    constexpr HostTime pause = 8h;
    // Nothing is stored for made-up players; the visit is computed from the clock and the player's
    // number. 8h / 1min is 480, so number 970 leaves 970 % 480 = 10 and is shifted by 370 minutes.
    // When the clock stands at a multiple of 8 hours, his last visit was 370 minutes ago and the
    // next is due in 110. As 37 and 480 have no common divisor, the 480 remainders give 480
    // different shifts.
    if (people::isMadeUp(request.player))
        return request.now - (request.now + request.player % (pause / 1min) * 37min) % pause;
    if (request.host().isOnline(request.player))
        return request.now;
    // A player without a row counts as last seen at time 0.
    return HostTime{ask(request.db(), "SELECT lastLogin FROM player WHERE id = ?", request.player, 0)};
}

// The limit follows from the level of one research. An alliance exactly at its limit has no place
// left, hence >= and not >.
bool hasNoPlace(const Request& request, std::int64_t aid)
{
    return std::ssize(alliances::members(request.db(), aid)) >= AllianceLT::HeadCount(alliances::research(request.db(), aid, biggerTable));
}

// Goes through the members by rising number and takes the first who has given up. The leader is
// passed over even if he has given up too, so making room never costs an alliance its head.
std::optional<PlayerId> whoHasGivenUp(const Request& request, std::int64_t aid)
{
    for (const PlayerId member : alliances::members(request.db(), aid))
        if (absence::hasGivenUp(request.about(member)) && member != alliances::leaderOf(request.db(), aid))
            return member;
    return std::nullopt;
}

// The row in alliance_welcome stays when he leaves, so joining a second alliance brings no second
// gift. Founders pass through here as well, since `settle` calls it for whoever begins a
// membership.
void greetOnce(Request& request, PlayerId player)
{
    if (people::isMadeUp(player) || request.db().query("SELECT 1 FROM alliance_welcome WHERE player = ?", player).step())
        return;
    request.db().run("INSERT INTO alliance_welcome (player) VALUES (?)", player);
    Goods{request.as(player)}.change(objectCateID::GOLD, AllianceLogic::firstJoiningGift);
}

}

namespace alliances {

std::int64_t of(engine::Database& db, PlayerId player)
{
    return ask(db, "SELECT aid FROM alliance_member WHERE player = ?", player, 0);
}

// A player without a membership has AORG_APOS_NONE, so callers need not ask first whether he has
// an alliance.
int post(engine::Database& db, PlayerId player)
{
    return static_cast<int>(ask(db, "SELECT post FROM alliance_member WHERE player = ?", player, PositionNum::AORG_APOS_NONE));
}

// The highest post leads, and among equal posts the lowest player number, so the result does not
// depend on the order of rows. An alliance without members gives 0, which the board uses to
// recognise one that does not exist.
PlayerId leaderOf(engine::Database& db, std::int64_t aid)
{
    return ask(db, "SELECT player FROM alliance_member WHERE aid = ? ORDER BY post DESC, player LIMIT 1", aid, 0);
}

// Returns a finished list and no open query, so callers may delete memberships while they go
// through it, as dismissing an alliance does.
std::vector<PlayerId> members(engine::Database& db, std::int64_t aid)
{
    std::vector<PlayerId> players;
    for (auto row = db.query("SELECT player FROM alliance_member WHERE aid = ? ORDER BY player", aid); row.step();)
        players.push_back(row.get<PlayerId>(0));
    return players;
}

std::optional<Alliance> find(engine::Database& db, std::int64_t aid)
{
    auto row = db.query("SELECT name, sign, badge, flag, language, introduction, words, isOpen FROM alliance WHERE aid = ?", aid);
    if (!row.step())
        return std::nullopt;
    // The columns are read by position. Their order in the SELECT has to match both these indexes
    // and the order of the fields in `Alliance`.
    return Alliance{
        aid,
        row.get<std::string>(0),
        row.get<std::string>(1),
        row.get<int>(2),
        row.get<int>(3),
        row.get<int>(4),
        row.get<std::string>(5),
        row.get<int>(6),
        row.get<int>(7) != 0};
}

bool may(const Request& request, AllianceLogic::Operation operation, std::optional<PlayerId> target)
{
    const std::int64_t own = of(request.db(), request.player);
    std::optional<int> rank;
    // A target from elsewhere counts as AORG_APOS_NONE, whatever post he holds in his own
    // alliance. Without a target `rank` stays empty, which the check can tell from a target
    // without a post.
    if (target)
        rank = of(request.db(), *target) == own ? post(request.db(), *target) : int{PositionNum::AORG_APOS_NONE};
    // Whoever has no alliance may do nothing, whatever the operation.
    return own != 0 && AllianceLogic::operationPositionCheck(operation, post(request.db(), request.player), rank);
}

std::int64_t power(const Request& request, std::int64_t aid)
{
    // Has to come before the sum, which reads the members' items straight from the table.
    for (const PlayerId member : members(request.db(), aid))
        people::meet(request, member);
    // SQLite keeps the table order of a CROSS JOIN: it goes through the alliance's members first
    // and looks up the items of each, instead of starting from everybody's items.
    return request.db()
        .value<std::int64_t>("SELECT sum(count) FROM alliance_member CROSS JOIN item USING (player) WHERE aid = ? AND object = ?", aid,
                             objectCateID::POWER)
        .value();
}

tutorial::AllianceInfoPB record(const Request& request, const Alliance& alliance)
{
    tutorial::AllianceInfoPB info;
    info.set_aid(alliance.aid);
    info.set_name(alliance.name);
    info.set_sign(alliance.sign);
    info.set_topurl(alliance.badge);
    info.set_bottomurl(alliance.flag);
    info.set_language(alliance.language);
    info.set_introduction(alliance.introduction);
    // A numbered introduction is sent as a key in place of text: 3 becomes "push_alliance_des_3".
    // 0 means that `introduction` itself holds the text.
    if (alliance.words != 0)
        info.mutable_introductionwords()->set_key("push_alliance_des_" + std::to_string(alliance.words));
    info.set_isautojoin(alliance.isOpen);
    info.set_presidentid(leaderOf(request.db(), alliance.aid));
    info.set_technologylv(research(request.db(), alliance.aid, biggerTable));
    // These zeros are starting values. The parts below run afterwards and can replace them.
    info.set_giftlevel(0);
    info.set_giftexp(0);
    info.set_alliancefund(0);
    const auto all = members(request.db(), alliance.aid);
    info.set_headcount(static_cast<int>(all.size()));
    info.set_power(power(request, alliance.aid));
    info.set_kills(request.db()
                       .value<std::int64_t>("SELECT sum(total) FROM alliance_member CROSS JOIN deed USING (player) WHERE aid = ? AND class = ?",
                                            alliance.aid, int{TaskClass::KILL_ARMY})
                       .value());
    // Runs last, so a part finds the number of the alliance and the other fields already in
    // `info`.
    for (const AlliancePart* const part : AlliancePart::all())
        part->fill(request, info);
    return info;
}

// Describes the player whom the request stands for. To describe another, pass a request made with
// `as` or `about`, as `tellStanding` does.
tutorial::AllianceMemberPB memberRecord(const Request& request)
{
    tutorial::AllianceMemberPB member;
    member.set_pid(request.player);
    member.set_aid(of(request.db(), request.player));
    member.set_post(post(request.db(), request.player));
    member.set_logintime(std::chrono::floor<std::chrono::seconds>(lastVisit(request)).count());
    const Goods goods{request};
    member.set_allianceloyalty(static_cast<std::int64_t>(goods.ownedCount(objectCateID::LOYAL_POINT)));
    member.set_medalofhonor(static_cast<std::int64_t>(goods.ownedCount(objectCateID::MEDAL_OF_HONOR)));
    for (const AllianceMemberPart* const part : AllianceMemberPart::all())
        part->fill(request, member);
    return member;
}

// Agrees with `admit`: an alliance at its limit is not full as long as a member who has given up
// could make room. Asking removes nobody.
bool isFull(const Request& request, std::int64_t aid)
{
    return hasNoPlace(request, aid) && !whoHasGivenUp(request, aid);
}

// He must not be a member anywhere, since the table holds one row for a player; `admit` and the
// founding check that first. The row is inserted before the wishes are dropped and the records
// sent, because those records read his alliance and post from it. The alliance must exist by then
// too, or they would show him without one. The listeners come last and find everything in place.
void settle(Request& request, PlayerId player, std::int64_t aid, int post)
{
    greetOnce(request, player);
    request.db().run("INSERT INTO alliance_member (player, aid, post) VALUES (?, ?, ?)", player, aid, post);
    forgetWishes(request, player);
    tellStanding(request, player, aid);
    for (const AllianceJoined* const listener : AllianceJoined::all())
        listener->tell(request, player, aid);
}

int admit(Request& request, PlayerId player, std::int64_t aid)
{
    engine::Database& db = request.db();
    if (!find(db, aid))
        return ErrDefine::Err_No_Alliance;
    if (of(db, player) != 0)
        return ErrDefine::Err_Has_Alliance;
    // Room is made only when it is needed. With a limit of 50 and 50 members, one who has given up
    // leaves, 49 remain, and the newcomer is the 50th again. If nobody can go, the error returns
    // before anything has changed.
    if (hasNoPlace(request, aid)) {
        const auto gone = whoHasGivenUp(request, aid);
        if (!gone)
            return ErrDefine::Err_Alliance_Full;
        leave(request, *gone, OpType::opType_BeOut);
        // He is out already, so this reaches those who stay; he himself learns of it by the letter
        // from `leave`.
        notify(request, aid, AllianceNotifyEnum::Notify_PlayerBeRemoved, 0, *gone);
    }
    settle(request, player, aid, PositionNum::AORG_APOS_MEMBER);
    notify(request, aid, AllianceNotifyEnum::Notify_Join, player);
    // Needs the membership from `settle`, as the letter names the alliance that he is in now.
    write(request, player, OpType::opType_Join);
    Request his = request.about(player);
    chat::announce(his, ChatType::UNION_CHAT, ChatCate::Chat_Join);
    return ErrDefine::Err_None;
}

void leave(Request& request, PlayerId player, int event)
{
    // Read before the row is deleted, because afterwards `of` gives 0 and neither the listeners
    // nor the former fellows could be told which alliance it was.
    const std::int64_t aid = of(request.db(), player);
    request.db().run("DELETE FROM alliance_member WHERE player = ?", player);
    // By now the player counts as having no alliance, so listeners must use the `aid` that they
    // are given.
    for (const AllianceLeft* const listener : AllianceLeft::all())
        listener->tell(request, player, aid);
    tellStanding(request, player, aid);
    if (event != 0)
        write(request, player, event);
}

void promote(Request& request, PlayerId member, int post)
{
    // Must be read before the update, to tell a rise from a fall. The parameter `post` hides the
    // function of that name, hence the qualified call.
    const int before = alliances::post(request.db(), member);
    request.db().run("UPDATE alliance_member SET post = ? WHERE player = ?", post, member);
    tellStanding(request, member, of(request.db(), member));
    // A new president gets a letter of his own without a post number. For other posts the letter
    // says up or down and names the new post.
    if (post == PositionNum::AORG_APOS_PRESIDENT)
        write(request, member, OpType::opType_Demise_BE);
    else
        write(request, member, post > before ? OpType::opType_UpLv : OpType::opType_DownLv, post);
}

// Sends the records of all members to each member who is online. Needed when something changes
// that every player record repeats, such as the alliance's name, sign or badge.
void introduceMembers(const Request& request, std::int64_t aid)
{
    tutorial::NotityPlayerListPB people;
    for (const PlayerId member : members(request.db(), aid))
        *people.add_listdata() = players::record(request.about(member));
    tellAll(request, aid, CMD_NOTITY_MODULE, STC_NOTITY_PLAYERDATA, people);
}

// Does not ask whether the receiver is a member, so it also reaches those who have just lost their
// alliance or only wished to join.
void notifyOne(Request& request, PlayerId player, int notice, PlayerId cid, PlayerId pid)
{
    tutorial::NotifyPB news;
    news.set_id(notice);
    news.set_cid(cid);
    news.set_pid(pid);
    request.tell(player, CMD_GAME_ALLIANCE, STC_ALLIANCE_NOTIFY, news);
}

// Whom it reaches is decided by the memberships at the time of the call: one who has joined hears
// it too, one who has left does not.
void notify(Request& request, std::int64_t aid, int notice, PlayerId cid, PlayerId pid)
{
    tutorial::NotifyPB news;
    news.set_id(notice);
    news.set_cid(cid);
    news.set_pid(pid);
    tellAll(request, aid, CMD_GAME_ALLIANCE, STC_ALLIANCE_NOTIFY, news);
}

}
