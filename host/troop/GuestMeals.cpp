/*
 * Reckons what guest armies eat in a lord's city and ends their stay when the food set aside for
 * them is gone. When the rate changes, countMeals saves it in the lord's guest_meals row and
 * starts a GuestsHaveEaten countdown to the end that Meals works out. When that runs out, rise
 * reads the row through mealsOf and may call sendHome. In between nothing is written: mealsOf adds
 * the hours since the row was saved.
 */
#include "host/troop/GuestMeals.h"

#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "app/logic/troop/BarracksLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/core/Production.h"
#include "host/mail/PostOffice.h"
#include "host/march/Marches.h"
#include "host/player/Players.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

// Guests may come unasked, while he sleeps: in a day they eat a tenth of his store together, then they go home.
namespace {

constexpr double shareOfStore = 0.1;
constexpr HostTime day = 24h;

std::vector<Army> guestsOf(const Request& lord)
{
    return marches::standingWith(lord, Stand::City, lord.player);
}

// An army's upkeep is reckoned with its own lord's troops; the host's reduction comes later, in
// guestMeals::perHour.
double neededBy(const Request& lord)
{
    double food = 0;
    for (const Army& army : guestsOf(lord)) {
        const HostTroops troops{lord.about(army.player)};
        food += BarracksLogic::upKeepOf(troops, troops::in(lord.about(army.player), troops::away(army.id)));
    }
    return food;
}
const UpKeep ofGuests{neededBy};

// What they have had since the day's first guest came.
struct Meals {
    HostTime since{}, at{};
    double had = 0, most = 0, perHour = 0;

    void eatUntil(HostTime now)
    {
        had += perHour * std::chrono::duration<double, std::ratio<3600>>{now - at}.count();
        at = now;
    }
    // With 400 of 1000 eaten at 100 an hour, 6 hours are left. At 10 an hour it would be 60, so
    // the day's end comes first, and the long time is never cast to HostTime.
    HostTime end() const  // of the day, or of the food
    {
        if (perHour <= 0)
            return since + day;
        const std::chrono::duration<double, std::ratio<3600>> left{std::max(0.0, most - had) / perHour};
        return left < day ? std::min(since + day, at + std::chrono::ceil<HostTime>(left)) : since + day;
    }
};

// A row older than a day gives way to a fresh one with rate 0, whose limit is taken from the food
// in store now. Within the day the saved limit stands, even if the store grows or shrinks.
Meals mealsOf(const Request& lord)
{
    auto row = lord.db().query("SELECT since, at, had, most, perHour FROM guest_meals WHERE player = ?", lord.player);
    Meals meals{.since = lord.now, .at = lord.now, .most = production::amount(lord, objectCateID::FOOD) * shareOfStore};
    if (row.step() && lord.now < row.get<HostTime>(0) + day) {
        meals = {.since = row.get<HostTime>(0),
                 .at = row.get<HostTime>(1),
                 .had = row.get<double>(2),
                 .most = row.get<double>(3),
                 .perHour = row.get<double>(4)};
        meals.eatUntil(lord.now);
    }
    return meals;
}

void countMeals(Request& lord, const HostCity&)
{
    const double perHour = people::isMadeUp(lord.player) ? 0 : guestMeals::perHour(lord);
    const auto known = due::findKind(lord, HostDueKind::GuestsHaveEaten);
    if (perHour == 0 && !known)
        return;
    // The past hours are charged at the old rate here, so this must come before the new rate is
    // set.
    Meals meals = mealsOf(lord);
    if (known && meals.perHour == perHour)
        return;
    meals.perHour = perHour;
    lord.note("INSERT OR REPLACE INTO guest_meals (player, since, at, had, most, perHour) VALUES (?, ?, ?, ?, ?, ?)", lord.player,
              meals.since.count(), meals.at.count(), meals.had, meals.most, meals.perHour);
    due::dropAll(lord, HostDueKind::GuestsHaveEaten);
    // Guests who come when the limit is already reached still get one second, then rise sends them
    // home.
    if (perHour > 0)
        due::begin(lord, HostDueKind::GuestsHaveEaten, std::max<HostTime>(1s, meals.end() - lord.now));
}
const StoresReckoned mealsAfterTurn{countMeals};

// If only the day is over, the next one begins as the turn ends.
void rise(Request& lord, const Due&)
{
    // A day that has just ended reads as fresh with nothing eaten, so guests stay unless the limit
    // is 0 too.
    if (const Meals meals = mealsOf(lord); meals.had >= meals.most)
        guestMeals::sendHome(lord);
}
const DueKind meals{HostDueKind::GuestsHaveEaten, rise};

const Feature guestMealsFeature{R"(
    CREATE TABLE IF NOT EXISTS guest_meals (
        player INTEGER PRIMARY KEY,
        since INTEGER NOT NULL,
        at INTEGER NOT NULL,
        had REAL NOT NULL,
        most REAL NOT NULL,
        perHour REAL NOT NULL);
)",
                                {}};

} // namespace

double guestMeals::perHour(const Request& lord)
{
    return BarracksLogic::reducedUpKeep(neededBy(lord), HostCity{lord}.additionPercentage(PropertyAdditionID::ReduceUpKeep));
}

void guestMeals::sendHome(Request& lord)
{
    for (const Army& army : guestsOf(lord)) {
        tutorial::Mail letter;
        *letter.mutable_words() = mail::words("text_email_hungry_guest", players::name(lord));
        mail::send(lord, army.player, MessageType::MAIL_ITEM, std::move(letter));
        marches::leave(lord, army.id);
    }
}
