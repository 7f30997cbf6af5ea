/*
 * Founds and dismisses alliances and changes what they show: name, sign, introduction, language,
 * badge and whether they take anybody. The handlers that change something follow one order: the
 * right first, then the input, then the price if there is one, then the update, and at last
 * `changed`, which answers with the fresh record and notifies the members. An error returns before
 * anything is written or paid. Founding and dismissing leave the memberships to
 * `alliances::settle` and `alliances::leave`, so that listeners and members hear of them.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/Letters.h"
#include "app/logic/player/People.h"
#include "host/alliance/AllianceAnswer.h"
#include "host/alliance/Alliances.h"
#include "host/core/Goods.h"
#include "host/login/Accounts.h"
#include "host/player/Players.h"

#include <algorithm>

// Alliances come and go, and show themselves to others.
namespace {

using AllianceLogic::Operation;
using tutorial::AllianceBasePB;

constexpr std::size_t longestIntroduction = 150;  // letters

int serverOf(const Request& request)
{
    return accounts::zoneOf(request.db(), request.player);
}

// Whether another alliance of the server has that text, whatever its capitals.
bool isTaken(const Request& request, std::string_view sql, const std::string& text, std::int64_t own)
{
    // Each query passed in has to take zone, text and own alliance in this order.
    return request.db().query(sql, serverOf(request), text, own).step();
}

// Gives the first error found, or Err_None. `own` leaves the alliance itself out of the search, so
// that it may keep its sign while changing its name, or change capitals only; a founder passes 0.
// The comparison ignores capitals just as the unique indexes do, so a text that passes here does
// not run into them.
int checkNames(const Request& request, const std::string& name, const std::string& sign, std::int64_t own)
{
    // A name that `checkedName` would alter is refused, not silently corrected.
    if (!AllianceLogic::isName(name) || players::checkedName(name) != name)
        return ErrDefine::Err_Name_Length;
    if (!AllianceLogic::isTag(sign))
        return ErrDefine::Err_Tag_Letters;
    if (isTaken(request, "SELECT 1 FROM alliance WHERE zone = ? AND name = ? COLLATE NOCASE AND aid <> ?", name, own))
        return ErrDefine::Err_Alliance_Name;
    if (isTaken(request, "SELECT 1 FROM alliance WHERE zone = ? AND sign = ? COLLATE NOCASE AND aid <> ?", sign, own))
        return ErrDefine::Err_Alliance_Tag;
    return ErrDefine::Err_None;
}

// Numbers are never used again: much else remembers them.
std::int64_t newNumber(const Request& request)
{
    // The first alliance of a zone creates the counter at 1, later ones raise it. Dismissing an
    // alliance leaves the counter alone, so it never goes back.
    request.db().run("INSERT INTO alliance_number (zone, last) VALUES (?, 1) ON CONFLICT (zone) DO UPDATE SET last = last + 1", serverOf(request));
    // Each zone has its own range of numbers: the second alliance of zone 3 gets 3 *
    // playersOfServer + 2. Ranges stay apart as long as a counter remains below playersOfServer.
    return serverOf(request) * people::playersOfServer +
           request.db().value<std::int64_t>("SELECT last FROM alliance_number WHERE zone = ?", serverOf(request)).value();
}

int found(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    if (alliances::of(request.db(), request.player) != 0)
        return ErrDefine::Err_Has_Alliance;
    if (const int error = checkNames(request, wish.name(), wish.sign(), 0))
        return error;
    // The last check, so a founder who is refused for his names keeps his gold.
    if (!Goods{request}.pay(objectCateID::GOLD, AllianceLogic::foundingPrice))
        return ErrDefine::Err_Gold;
    const std::int64_t aid = newNumber(request);
    // An unknown badge or flag does not stop the founding but is replaced by the first one. The
    // language is forced into its range: with 10 languages, 42 becomes 9 and -1 becomes 0.
    request.db().run("INSERT INTO alliance (aid, zone, name, sign, badge, flag, language) VALUES (?, ?, ?, ?, ?, ?, ?)", aid, serverOf(request),
                     wish.name(), wish.sign(), AllianceLogic::isBadge(wish.topurl()) ? wish.topurl() : AllianceLogic::firstBadge,
                     AllianceLogic::isFlag(wish.bottomurl()) ? wish.bottomurl() : AllianceLogic::firstFlag,
                     std::clamp(wish.language(), 0, AllianceLogic::languages - 1));
    // The alliance's row must exist by now, because the records that `settle` sends look up its
    // name and badge.
    alliances::settle(request, request.player, aid, PositionNum::AORG_APOS_PRESIDENT);
    answer.set_aid(aid);
    *answer.mutable_allianceinfo() = alliances::record(request, *alliances::find(request.db(), aid));
    return ErrDefine::Err_None;
}

int dismiss(Request& request, const AllianceBasePB&, AllianceBasePB&)
{
    if (!alliances::may(request, Operation::Dismiss))
        return ErrDefine::Err_Alliance_Right;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    // The list is kept because the memberships are gone when the notices go out at the end.
    const auto members = alliances::members(request.db(), aid);
    // Everybody leaves while the alliance itself still exists, so listeners can look it up. The
    // one who dismisses it passes 0 and gets no letter.
    for (const PlayerId member : members)
        alliances::leave(request, member, member == request.player ? 0 : OpType::opType_Dismiss_Alliance);
    // Read before alliance_wish is emptied. DISTINCT, since one player can have both an
    // application and an invitation here.
    std::vector<PlayerId> wanted;  // and those who wanted in
    for (auto row = request.db().query("SELECT DISTINCT player FROM alliance_wish WHERE aid = ?", aid); row.step();)
        wanted.push_back(row.get<PlayerId>(0));
    // A table name cannot be bound like a value, so it is put into the text; the names come from
    // this fixed list and not from a request. alliance_member is missing because `leave` has
    // already removed those rows.
    for (const std::string table : {"alliance", "alliance_wish", "alliance_barred", "alliance_call", "alliance_helped", "alliance_post",
                                    "alliance_research", "alliance_stock", "alliance_treasury"})
        request.db().run("DELETE FROM " + table + " WHERE aid = ?", aid);
    // `notify` would find no members any more, so the saved ones are told one by one. The data is
    // deleted first, so a game that looks anew finds the alliance gone.
    for (const PlayerId member : members)
        alliances::notifyOne(request, member, AllianceNotifyEnum::Notify_Dismiss, request.player);
    for (const PlayerId player : wanted)
        alliances::notifyOne(request, player, AllianceNotifyEnum::Notify_CancelInvite, request.player, player);
    return ErrDefine::Err_None;
}

// Whatever has been changed, the answer shows the alliance, and the other members look at it anew.
int changed(Request& request, std::int64_t aid, int notice, AllianceBasePB& answer)
{
    // Call it after the update, as the record is read back from the table. The alliance must
    // exist, because the result of `find` is used unchecked.
    answer.set_aid(aid);
    *answer.mutable_allianceinfo() = alliances::record(request, *alliances::find(request.db(), aid));
    alliances::notify(request, aid, notice);
    return ErrDefine::Err_None;
}

int rename(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    if (!alliances::may(request, Operation::ModifyLabel))
        return ErrDefine::Err_Alliance_Right;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (const int error = checkNames(request, wish.name(), wish.sign(), aid))
        return error;
    // Paid after the names have passed, so a refused name costs no item.
    if (!Goods{request}.pay(GoodsID::AllianceRename, 1))
        return ErrDefine::Err_ChangeName_Item;
    request.db().run("UPDATE alliance SET name = ?, sign = ? WHERE aid = ?", wish.name(), wish.sign(), aid);
    // Every player record carries name and sign of his alliance, so the members need each other's
    // records again. Introduction and language are not in it, and their handlers do without this.
    alliances::introduceMembers(request, aid);
    return changed(request, aid, AllianceNotifyEnum::Notify_NameAndSign, answer);
}

int introduce(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    if (!alliances::may(request, Operation::ModifyDescription))
        return ErrDefine::Err_Alliance_Right;
    const std::string& text = wish.introduction();
    // Readable first, since only then may the letters be counted without a further check.
    if (!players::isReadable(text) || lettersOf(text)->size() > longestIntroduction)
        return ErrDefine::Err_Text_Length;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    // Setting words to 0 matters: otherwise the record would go on sending the key of the numbered
    // introduction beside the new text.
    request.db().run("UPDATE alliance SET introduction = ?, words = 0 WHERE aid = ?", text, aid);
    return changed(request, aid, AllianceNotifyEnum::Notify_NameAndSign, answer);
}

int speak(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    if (!alliances::may(request, Operation::ModifyDescription))
        return ErrDefine::Err_Alliance_Right;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    request.db().run("UPDATE alliance SET language = ? WHERE aid = ?", std::clamp(wish.language(), 0, AllianceLogic::languages - 1), aid);
    return changed(request, aid, AllianceNotifyEnum::Notify_NameAndSign, answer);
}

int setBadge(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    if (!alliances::may(request, Operation::SetBadge))
        return ErrDefine::Err_Alliance_Right;
    // Unlike at the founding, a wrong badge or flag is refused here and the old pair stays. Both
    // are checked before either is stored.
    if (!AllianceLogic::isBadge(wish.topurl()) || !AllianceLogic::isFlag(wish.bottomurl()))
        return ErrDefine::Err_CanNot_Receive;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    request.db().run("UPDATE alliance SET badge = ?, flag = ? WHERE aid = ?", wish.topurl(), wish.bottomurl(), aid);
    answer.set_topurl(wish.topurl());
    answer.set_bottomurl(wish.bottomurl());
    alliances::introduceMembers(request, aid);
    return changed(request, aid, AllianceNotifyEnum::Notify_Badge, answer);
}

int openDoor(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    // Opening and closing are separate rights, so which one is asked for depends on the wished
    // state.
    if (!alliances::may(request, wish.isautojoin() ? Operation::OpenAutoRecruit : Operation::CloseAutoRecruit))
        return ErrDefine::Err_Alliance_Right;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    // Whatever is not 0 is stored as 1.
    request.db().run("UPDATE alliance SET isOpen = ? WHERE aid = ?", int{wish.isautojoin() != 0}, aid);
    return changed(request, aid, AllianceNotifyEnum::Notify_NameAndSign, answer);
}

// The counter has a table of its own, apart from the alliances, so it outlives them. Setting the
// badge arrives under CMD_ALLIANCE_MODULE, unlike the other requests here.
const Feature founding{
    R"(
    CREATE TABLE IF NOT EXISTS alliance_number (
        zone INTEGER PRIMARY KEY,
        last INTEGER NOT NULL);
)",
    {{{CMD_GAME_ALLIANCE, CTS_ALLIANCE_CREATE}, handle(allianceAnswer<found>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_DISMISS}, handle(allianceAnswer<dismiss>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_EDIT_NAME_AND_SIGN}, handle(allianceAnswer<rename>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_EDIT_INTRODUCTION}, handle(allianceAnswer<introduce>)},
     {{CMD_GAME_ALLIANCE, CTS_SET_ALLIANCE_LANGUAGE}, handle(allianceAnswer<speak>)},
     {{CMD_ALLIANCE_MODULE, CTS_SET_ALLIANCE_BADGE}, handle(allianceAnswer<setBadge>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_SET_AUTO_JOIN}, handle(allianceAnswer<openDoor>)}}};

}
