/*
 * Manages the king's title, the titles that he grants and the taxes that he raises, all kept in
 * two tables. The king is whoever holds ThroneBuff::Kingdom in throne_title, and both confer and
 * raiseTax ask kingOf before they do anything else of weight. crown replaces the whole list of a
 * kingdom at once. Buffs and player records look the title up when they are built, so a change to
 * the table has to be followed by changed, which brings the new state to those who are online.
 */
#include "host/throne/Throne.h"

#include "app/config/object/ObjectLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "host/alliance/Alliances.h"
#include "host/buff/Buffs.h"
#include "host/chat/Chat.h"
#include "host/city/Construction.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Pairs.h"
#include "host/core/Production.h"
#include "host/core/Rows.h"
#include "host/event/Calendar.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/Players.h"
#include "proto/AllianceThroneWarPB.pb.h"

#include <algorithm>
#include <cmath>
#include <map>

// The king, whom he honours or mocks with a title, and his taxes.
namespace {

int titleOf(const Request& request)
{
    return request.db().value<int>("SELECT title FROM throne_title WHERE player = ?", request.player).value_or(0);
}

const ThroneTitle* find(int title)
{
    const auto& titles = PlayerLT::getThroneTitleList();
    const auto found = std::ranges::find(titles, title, &ThroneTitle::TitleID);
    return found == titles.end() ? nullptr : &*found;
}

// Counted for the kingdom and not for the king, so one who is crowned today takes over what his
// predecessor has used. A day without a row has seen no tax yet and leaves all 3; a new day needs
// no reset, as it has another key.
int taxesLeft(const Request& request, int kingdom)
{
    return throne::taxesOfADay -
           request.db().value<int>("SELECT count FROM throne_tax WHERE kingdom = ? AND day = ?", kingdom, players::dayOf(request.now)).value_or(0);
}

// His additions, and what others see of him.
void changed(Request& request, PlayerId player)
{
    Request lord = request.as(player);
    if (request.host().isOnline(player))
        buffs::tell(lord);
    for (const PlayerId other : request.host().online())
        if (accounts::zoneOf(request.db(), other) == accounts::zoneOf(request.db(), player)) {
            Request watcher = request.about(other);
            players::introduce(watcher, player);
        }
}

// Answers the request for the list and also confer. Each entry has the player as its key and the
// title as its value; the tax count is what is left today, not what has been used.
tutorial::AllianceThroneWarPB list(const Request& request)
{
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    tutorial::AllianceThroneWarPB answer;
    for (const auto& [player, title] :
         rows<PlayerId, int>(request, "SELECT player, title FROM throne_title WHERE kingdom = ? ORDER BY title", kingdom)) {
        auto* const entry = answer.mutable_titledata()->add_titlelist();
        entry->set_key(player);
        entry->set_value(title);
    }
    answer.set_taxcount(taxesLeft(request, kingdom));
    return answer;
}

// Whom the king may choose: a lord of his own kingdom, but not himself.
bool isSubject(const Request& request, PlayerId player)
{
    // Existence is tested before the zones are compared, so that no zone is looked up for a player
    // who does not exist.
    return player != request.player && players::exists(request.db(), player) &&
           accounts::zoneOf(request.db(), player) == accounts::zoneOf(request.db(), request.player);
}

void tellOfTitle(Request& king, PlayerId lord, int title)
{
    tutorial::Mail letter;
    auto& words = *letter.mutable_words() = mail::words("text_email_throne_honour", players::name(king));
    auto* const called = words.add_places();
    called->set_name("title");
    called->set_object(title);
    auto* const effect = words.add_places();
    effect->set_name("effect");
    effect->set_about(title);
    mail::send(king, lord, MessageType::MAIL_THRONE_WAR, std::move(letter));
}

// Every refusal comes before the first write, so a refused wish leaves the titles as they were.
void confer(Request& request, const tutorial::AllianceThroneWarPB& wish)
{
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    if (throne::kingOf(request, kingdom) != request.player)
        request.refuse(ErrDefine::Err_Alliance_Right);
    // ThroneBuff::Kingdom cannot be granted, because its row is what makes a king, and that is
    // left to crown.
    if (!isSubject(request, wish.playerid()) || !find(wish.titleid()) || wish.titleid() == ThroneBuff::Kingdom)
        request.refuse(ErrDefine::Err_Not_Found_Player);
    // A title that is taken is refused, even for the lord who has it. It gets free when its holder
    // is given another one or when crown clears the kingdom.
    const bool isHeld = request.db().query("SELECT 1 FROM throne_title WHERE kingdom = ? AND title = ?", kingdom, wish.titleid()).step();
    if (isHeld)
        request.refuse(ErrDefine::Err_Asked_Already);
    // The table's key covers only kingdom and title; without this step a lord could have two rows,
    // and titleOf would read just one of them.
    request.db().run("DELETE FROM throne_title WHERE player = ?", wish.playerid());  // each lord has one
    request.db().run("INSERT INTO throne_title (kingdom, title, player) VALUES (?, ?, ?)", kingdom, wish.titleid(), wish.playerid());
    changed(request, wish.playerid());
    tellOfTitle(request, wish.playerid(), wish.titleid());
    request.reply(list(request));
}

// Sent twice for a tax: to the king with isTaken set and the goods, to the lord with neither.
void tellOfTax(Request& request, PlayerId to, PlayerId other, bool isTaken, const PairList& goods)
{
    tutorial::Mail letter;
    auto& tax = *letter.mutable_thronetax();
    tax.set_otherid(other);
    tax.set_istax(isTaken);
    addPairs(*tax.mutable_itemlist(), goods);
    mail::send(request, to, MessageType::MAIL_THRONE_TAX, letter);
}

// A share of what the lord has, as far as others can take it.
PairList takeFrom(Request& lord)
{
    Goods stores{lord};
    const PairList own = city::untouchable(lord);
    PairList taken;
    for (const int resource : production::resources()) {
        // The smaller of two amounts goes: a twentieth of the stock, or what lies above the
        // untouchable part. From 10,000 with 2,000 untouchable that is 500, with 9,800 untouchable
        // only 200. If more is untouchable than there is, the result is negative and the resource
        // is skipped; trunc keeps the amount whole.
        const double stock = production::amount(lord, resource);
        if (const double part = std::trunc(std::min(stock * throne::taxShare, stock - own.value(resource))); part > 0) {
            stores.carry(resource, -part);
            taken.set(resource, part);
        }
    }
    return taken;
}

void raiseTax(Request& request, const tutorial::AllianceThroneWarPB& wish)
{
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    if (throne::kingOf(request, kingdom) != request.player)
        request.refuse(ErrDefine::Err_Alliance_Right);
    if (!isSubject(request, wish.playerid()))
        request.refuse(ErrDefine::Err_Not_Found_Player);
    // 0 means no alliance, and two lords without one are not friends; hence the first half of the
    // test.
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    if (alliance != 0 && alliances::of(request.db(), wish.playerid()) == alliance)
        request.refuse(ErrDefine::Err_March_Friend);
    if (taxesLeft(request, kingdom) <= 0)
        request.refuse(ErrDefine::Err_Too_Early);
    // This uses up one of the day's taxes, even if takeFrom then finds nothing to take.
    request.db().run("INSERT INTO throne_tax (kingdom, day, count) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET count = count + 1", kingdom,
                     players::dayOf(request.now));
    Request lord = request.as(wish.playerid());
    const PairList taken = takeFrom(lord);
    tellOfTax(request, request.player, wish.playerid(), true, taken);
    tellOfTax(request, wish.playerid(), request.player, false, {});
    tutorial::AllianceThroneWarPB answer;
    addPairs(*answer.mutable_itemlist(), taken);
    request.reply(answer);
}

const StandingBuffs standing{[](const Request& request, tutorial::BuffPropertyListPB& message) {
    const ThroneTitle* const title = find(titleOf(request));
    if (!title)
        return;
    auto* const buff = message.add_bufflist();
    buff->set_bufftype(buffType::BT_Personal);
    // Until somebody else may be king. Its number is that of no countdown.
    *buff->mutable_timeinfo() = due::info(request.now, request.now, calendar::next(Season::Throne, request.now)->begin, -title->TitleID);
    const auto add = [buff](int addition, double value) {
        auto* const entry = buff->add_addproperty();
        entry->set_addpropertyid(addition);
        entry->set_value(value);
    };
    // The title's number travels as an addition of its own, ahead of the effects of its buff item;
    // a title without such effects still sends this one.
    add(PropertyAdditionID::ThroneWarTitleBuff, title->TitleID);
    if (const ResultList* const additions = ObjectLT::GetBuffResult(title->BuffItemID))
        for (const Result& addition : *additions)
            add(addition.key, addition.value);
}};

const PlayerPart shown{[](const Request& request, tutorial::NotityPlayerPB& record) { record.set_thronetitleid(titleOf(request)); }};

// Everybody hears when the king comes home, but not each time he turns round in the gate.
struct Greeted {
    std::map<PlayerId, HostTime> kings;
};
const PlayerCame home{[](Request& request) {
    constexpr HostTime pause = std::chrono::minutes{10};
    if (titleOf(request) != ThroneBuff::Kingdom)
        return;
    auto& kings = request.host().memory<Greeted>().kings;
    // The time is written only with a greeting, so coming home in between does not prolong the
    // pause: greeted at 12:00, he is passed over at 12:08 and greeted again at 12:11.
    if (const auto last = kings.find(request.player); last != kings.end() && request.now - last->second < pause)
        return;
    kings[request.player] = request.now;
    throne::greet(request);
}};

// The key of throne_title allows a title one holder in each kingdom. The index on player serves
// titleOf and is not unique: that a lord has one title at most is up to the code that writes the
// rows.
const Feature titleFeature{R"(
    CREATE TABLE IF NOT EXISTS throne_title (
        kingdom INTEGER NOT NULL,
        title INTEGER NOT NULL,
        player INTEGER NOT NULL,
        PRIMARY KEY (kingdom, title)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS throne_title_player ON throne_title(player);
    CREATE TABLE IF NOT EXISTS throne_tax (
        kingdom INTEGER NOT NULL,
        day INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (kingdom, day)) WITHOUT ROWID;
)",
                           {{{CMD_WORLD_MAP_MODULE, CTS_REQUEST_THRONE_WAR_TITLE_LIST}, handle(list)},
                            {{CMD_THRONE_WAR_PLAYER_MODULE, CTS_CONFER_THRONE_WAR_TITLE}, handle(confer)},
                            {{CMD_THRONE_WAR_PLAYER_MODULE, CTS_THRONE_WAR_TAX}, handle(raiseTax)}}};

} // namespace

namespace throne {

PlayerId kingOf(const Request& request, int kingdom)
{
    return request.db()
        .value<PlayerId>("SELECT player FROM throne_title WHERE kingdom = ? AND title = ?", kingdom, int{ThroneBuff::Kingdom})
        .value_or(0);
}

void greet(Request& king)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::SYSTEM_MESSAGE_CHAT);
    line.set_messageid(ChatCate::Chat_Throne_King_Login);
    chat::say(king, line);
}

// The old lords are noted before their rows go, since they, too, have to be told once the table is
// final. With king 0 the kingdom is left without any titles. A king who had a title before is in
// the list twice and is told twice.
void crown(Request& request, int kingdom, PlayerId king)
{
    std::vector<PlayerId> lords;
    for (auto row = request.db().query("SELECT player FROM throne_title WHERE kingdom = ?", kingdom); row.step();)
        lords.push_back(row.get<PlayerId>(0));
    request.db().run("DELETE FROM throne_title WHERE kingdom = ?", kingdom);
    if (king != 0) {
        request.db().run("INSERT INTO throne_title (kingdom, title, player) VALUES (?, ?, ?)", kingdom, int{ThroneBuff::Kingdom}, king);
        lords.push_back(king);
    }
    for (const PlayerId lord : lords)
        changed(request, lord);
}

}
