/*
 * Runs the wars of a kingdom by timers. A due under the kingdom's number plans the next one
 * through schedule and then plays the turn that the calendar shows, begin or finish. begin wipes
 * what the last war has left, its king included, and mans the sites with guards; finish finds the
 * new king, empties the sites and sends out the rewards. startClock sets this going where no turn
 * is planned yet, and mayMarch asks the same calendar whether anybody may march.
 */
#include "host/throne/Throne.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/chat/Voices.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/march/Marches.h"
#include "host/player/People.h"
#include "host/throne/Court.h"
#include "host/throne/Sites.h"
#include "host/throne/Weeks.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr std::array medals{60, 40, 20};  // for the members of the first alliances; the others get half of the last

void changedAll(Request& request, int kingdom)
{
    for (const ThroneSite& site : L_Throne())
        world::changed(request, {kingdom, site.x, site.y});
    for (const GuardianRow& guardian : L_Guardian())
        world::changed(request, {kingdom, guardian.x, guardian.y});
}

// Sends the seconds that are left, or 0 once the war is on, so one message serves both the call
// beforehand and begin.
void sayWhenItBegins(const Request& request, int kingdom)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::MARQUEE_CHAT);
    line.set_messageid(ChatCate::Chat_Throne_Begin);
    const HostTime until = throne::war(request.now) ? HostTime{0} : calendar::next(Season::Throne, request.now)->begin - request.now;
    line.set_content(std::to_string(std::chrono::ceil<std::chrono::seconds>(until).count()));
    Request nobody = request.about(0);
    chat::say(nobody, line, kingdom);
}

// May only be called while a war is on, which both callers see to, because the strength of the
// guards is taken from its week.
void begin(Request& request, int kingdom)
{
    engine::Database& db = request.db();
    throne::crown(request, kingdom, 0);
    for (const char* table :
         {"DELETE FROM throne_site WHERE kingdom = ?", "DELETE FROM throne_alliance WHERE kingdom = ?", "DELETE FROM throne_guard WHERE kingdom = ?"})
        db.run(table, kingdom);
    // The rows of throne_warrior name no kingdom, so they are found through the zone of their
    // players.
    db.run("DELETE FROM throne_warrior WHERE player IN (SELECT id FROM player WHERE zone = ?)", kingdom);
    db.run("DELETE FROM ranking WHERE occasion = 0 AND kind IN (?, ?) AND player IN (SELECT id FROM player WHERE zone = ?)",
           int{RankingListType::RL_THRONE_WAR_KILLS_PID}, int{RankingListType::RL_THRONE_WAR_WIN_PID}, kingdom);
    const std::vector<double> guards = throne::weekOf(request, kingdom, *throne::war(request.now)).guards;
    // The factors in guards go by the order of L_Throne: 1000 men with a factor of 0.75 become
    // 750. If there are fewer factors than sites, at() throws.
    for (std::size_t i = 0; i < L_Throne().size(); ++i)
        for (const Pair& troop : L_Throne()[i].NPCTroop)
            db.run("INSERT INTO throne_guard (kingdom, site, troop, count) VALUES (?, ?, ?, ?)", kingdom, L_Throne()[i].BlockID, troop.key,
                   std::llround(troop.value * guards.at(i)));
    sayWhenItBegins(request, kingdom);
    changedAll(request, kingdom);
    throne::callRivals(request, kingdom);
}

void reward(Request& request, PlayerId member, int rank, std::int64_t honour)
{
    tutorial::Mail letter;
    letter.mutable_rankinfo()->set_ranking(rank);
    mail::send(request, member, MessageType::MAIL_THRONE_WAR, letter);
    tutorial::Mail box;
    auto& medal = *box.mutable_thronemedalofhonor();
    medal.set_type("HONOR");
    medal.set_value(honour);
    auto* const count = medal.add_itemlist();
    count->set_key(objectCateID::MEDAL_OF_HONOR);
    count->set_value(rank <= std::ssize(medals) ? medals[std::size_t(rank - 1)] : medals.back() / 2);
    mail::send(request, member, MessageType::MAIL_THRONE_MEDAL_OF_HONOR, box);
}

void finish(Request& request, int kingdom)
{
    // Nothing where the war was opened by hand, and the host has been started without it since.
    const auto war = calendar::current(Season::Throne, request.now - 1ms);
    // If no alliance has a place in the standings, the war is first fought out unseen; king and
    // places are read after that.
    if (war && throne::standings(request, kingdom).empty())
        throne::fightUnseen(request, kingdom, *war);
    // King and standings have to be read before the armies are sent off below: a site whose last
    // army goes loses its occupant, and the throne would then have no holder to crown.
    const PlayerId king = throne::holderOf(request, throne::find(request, kingdom, Thorne::Throne));
    const std::vector<throne::Place> places = throne::standings(request, kingdom);
    for (const ThroneSite& site : L_Throne())
        for (const Army& army : marches::standingOn(request, {kingdom, site.x, site.y}))
            marches::leave(request, army.id);
    if (king != 0) {
        people::meet(request, king);
        throne::crown(request, kingdom, king);
        Request crowned = request.about(king);
        tutorial::ChatDataPB line;
        line.set_chattype(ChatType::MARQUEE_CHAT);
        line.set_messageid(ChatCate::Chat_Throne_Winner);
        chat::say(crowned, line);
        throne::greet(crowned);
        if (people::isMadeUp(king))
            throne::holdCourt(crowned);
    }
    // The position in the list is the rank, counted from 1. Made-up members get no mail.
    for (std::size_t i = 0; i < places.size(); ++i)
        for (const PlayerId member : alliances::members(request.db(), places[i].aid))
            if (!people::isMadeUp(member))
                reward(request, member, static_cast<int>(i) + 1, places[i].honour);
    throne::tellEnd(request, kingdom);
    changedAll(request, kingdom);
}

// A war begins or ends at the very time that the calendar says, however late the host comes to it. An hour before, everybody
// is called: under the kingdom's number with a minus.
void schedule(const Request& request, int kingdom)
{
    // During a war only its end is planned. Before one, it is the beginning and the call: three
    // days ahead, the call is due in 71 hours and the war in 72. With an hour or less to go, the
    // call is left out.
    const auto running = throne::war(request.now);
    const HostTime next = running ? running->end : calendar::next(Season::Throne, request.now)->begin;
    due::begin(request.about(0), HostDueKind::ThroneWarTurns, next - request.now, kingdom);
    constexpr std::chrono::hours call{1};
    if (!running && next - call > request.now)
        due::begin(request.about(0), HostDueKind::ThroneWarTurns, next - call - request.now, -kingdom);
}

// The sign tells the two kinds apart: for kingdom 7, -7 is the call and 7 a turn. Whether the turn
// is a beginning or an end is not stored; the calendar decides it at request.now.
const DueKind turning(HostDueKind::ThroneWarTurns, [](Request& request, const Due& due) {
    const int kingdom = static_cast<int>(due.subject);
    if (kingdom < 0) {
        voices::speak(request.about(people::lordsOf(-kingdom).front()), {voices::Occasion::Throne});  // he stands for all
        return sayWhenItBegins(request, -kingdom);
    }
    schedule(request, kingdom);
    if (throne::war(request.now))
        begin(request, kingdom);
    else
        finish(request, kingdom);
});

// Kingdoms that are older than their wars.
const Gift clock{"throne.clock", [](Request& request) { throne::startClock(request, accounts::zoneOf(request.db(), request.player)); }};

} // namespace

namespace throne {

// Can be called again and again, since a turn that is already planned ends it. In the middle of a
// war the turn planned here is the end, so the beginning has to be played at once.
void startClock(const Request& request, int kingdom)
{
    if (request.db().query("SELECT 1 FROM due WHERE player = 0 AND kind = ? AND subject = ?", int{HostDueKind::ThroneWarTurns}, kingdom).step())
        return;
    schedule(request, kingdom);
    Request herald = request.about(0);
    if (war(request.now))
        begin(herald, kingdom);
}

bool isSite(int cate)
{
    return cate == MapBlockCate::Block_Throne || cate == MapBlockCate::Block_ThroneBarracks;
}

// A guardian who still rests is refused through until, with the same error as a march outside the
// war.
int mayMarch(const Request& request, const Ground& ground)
{
    if (alliances::of(request.db(), request.player) == 0)
        return ErrDefine::Err_No_Alliance;
    return war(request.now) && ground.until <= request.now ? ErrDefine::Err_None : ErrDefine::Err_March_Target;
}

}
