/*
 * Lets the lords of a kingdom talk once an evening while players still come. An arriving player
 * begins the chain if none is waiting; each due evening then sorts the recent guests by days away
 * and alliance, begins the next one and decides who speaks and where. The chain's only state is
 * its waiting row in `due`, under player 0 with the kingdom as subject, so beginEvening and the
 * query in firstGuest must agree on that key.
 */
#include "app/constant/WholeDefineChat.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/chat/Notes.h"
#include "host/chat/Voices.h"
#include "host/chat/WallClock.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/core/Rows.h"
#include "host/event/Calendar.h"
#include "host/login/Accounts.h"
#include "host/player/People.h"

#include <algorithm>
#include <set>

using namespace std::chrono_literals;

// Each evening of a kingdom begins the next one, until nobody has come for three. So whoever returns after weeks finds three.
namespace {

using voices::Occasion;

// In calendar days: a guest last here on day 10 makes the evenings of days 10 to 12 begin another;
// on day 13 he is missed and no longer does.
constexpr int missed = 3;

constexpr HostTime nightfall = 19h;

HostTime someMinutes()
{
    constexpr int length = 150 * 60;
    return std::chrono::seconds{chance::between(0, length)};
}

// At 15:00 the wait is 4 hours, at 20:00 it is 23, plus up to two and a half hours of chance. From
// 19:00 on, tomorrow is meant, so an evening that falls at 19:40 can't begin a second one that
// day.
void beginEvening(const Request& request, int kingdom)
{
    const HostTime hour = wallClock::hour(request.now);
    const HostTime until = (hour < nightfall ? nightfall : nightfall + 24h) - hour + someMinutes();
    due::begin(request.about(0), HostDueKind::EveningFalls, until, kingdom);
}

struct Guest {
    PlayerId player;
    std::int64_t days;  // since he was here
    std::int64_t alliance;
};

// Reaches back 96 hours, not 72, so that a login early on the third day before is still found late
// this evening. An alliance without lords becomes 0, because speakAmong takes the front of the
// list.
std::vector<Guest> guestsOf(const Request& request, int kingdom)
{
    std::vector<Guest> guests;
    for (const auto& [id, lastLogin] :
         rows<PlayerId, HostTime>(request, "SELECT id, lastLogin FROM player WHERE zone = ? AND account <> '' AND lastLogin > ?", kingdom,
                                  (request.now - (missed + 1) * 24h).count())) {
        const auto player = id;
        const std::int64_t days = wallClock::day(request.now) - wallClock::day(lastLogin);
        const std::int64_t alliance = alliances::of(request.db(), player);
        guests.push_back(
            {player, request.host().isOnline(player) ? 0 : days, alliance && !alliances::lords(request.db(), alliance).empty() ? alliance : 0});
    }
    return guests;
}

// One of them stands for all when nobody in particular is meant.
void speakAmong(const Request& request, const std::vector<PlayerId>& lords, int channel)
{
    voices::speak(request.about(lords.front()), {.occasion = Occasion::Evening, .channel = channel});
}

const DueKind evening{HostDueKind::EveningFalls, [](Request& request, const Due& due) {
                          const int kingdom = static_cast<int>(due.subject);
                          const std::vector<Guest> guests = guestsOf(request, kingdom);
                          // Must stay ahead of the returns below, or a silent evening would end
                          // the chain.
                          if (std::ranges::any_of(guests, [](const Guest& guest) { return guest.days < missed; }))
                              beginEvening(request, kingdom);
                          bool isMissed = false;
                          std::set<std::int64_t> homes;
                          for (const Guest& guest : guests) {
                              if (guest.alliance != 0 && guest.days == missed) {
                                  voices::speak(request.about(guest.player), {Occasion::Away});
                                  isMissed = true;
                              } else if (guest.alliance != 0)
                                  homes.insert(guest.alliance);
                          }
                          for (const std::int64_t alliance : homes)
                              notes::pinWeekly(request, alliance);
                          constexpr HostTime sinceNoon = 7h;  // so that an evening after the war counts, too
                          if (isMissed || !calendar::ofToday(Season::Throne, request.now - sinceNoon).empty())
                              return;  // on the day of the war they have something else to talk about
                          // Even days go to the kingdom's talk, odd ones to each guest's alliance;
                          // without such an alliance it is the kingdom's every time.
                          if (homes.empty() || wallClock::day(request.now) % 2 == 0)
                              return speakAmong(request, people::lordsOf(kingdom), ChatType::COUNTRY_CHAT);
                          for (const std::int64_t alliance : homes)
                              speakAmong(request, alliances::lords(request.db(), alliance), ChatType::UNION_CHAT);
                      }};

// Whoever is new finds a kingdom in which people have talked before.
const Gift pastEvenings{"past_evenings", [](Request& request) {
                            constexpr int evenings = 4;
                            // `now` less its hour is midnight: at 15:00 on day 10 the lines fall
                            // on the evenings of days 6 to 9, oldest first.
                            for (int ago = evenings; ago > 0; --ago)
                                voices::recall(request, request.now - wallClock::hour(request.now) - ago * 24h + nightfall + someMinutes());
                        }};

const PlayerCame firstGuest{[](Request& request) {
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    if (request.host().lordsSpeak &&
        !request.db().query("SELECT 1 FROM due WHERE player = 0 AND kind = ? AND subject = ?", int{HostDueKind::EveningFalls}, kingdom).step())
        beginEvening(request, kingdom);
}};

}
