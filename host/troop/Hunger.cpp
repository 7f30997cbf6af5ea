#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/player/People.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/core/Production.h"
#include "host/mail/PostOffice.h"
#include "host/shop/Shops.h"
#include "host/troop/DeathLetter.h"
#include "host/troop/GuestMeals.h"
#include "host/troop/Troops.h"

#include <algorithm>

using namespace std::chrono_literals;

// A city that eats more than it grows loses soldiers once its food is gone, hour by hour, until the harvest feeds the rest.
// The first hour is known beforehand, so fed cities cost nothing.
namespace {

constexpr int oneIn = 100;  // leaves each hour

// What his own people need beyond the harvest, in an hour.
double lacking(const Request& request, const HostCity& city)
{
    const double own = city.troopUpKeep() - guestMeals::perHour(request);
    return std::max(0.0, own - static_cast<double>(BuildingLogic::GetResourceInfo(city, objectCateID::FOOD).TotalOutPut));
}

// Until food ends, or until guests would eat what his own people need for a day.
std::optional<HostTime> lastsFor(const Request& request, const HostCity& city)
{
    return production::lastsFor(request, objectCateID::FOOD, guestMeals::perHour(request) > 0 ? 24 * lacking(request, city) : 0);
}

Soldiers leaving(const Soldiers& soldiers)
{
    Soldiers hungry;
    for (const auto& [troop, count] : soldiers)
        if (!DefenceLogic::isTrap(troop))
            hungry[troop] = (count + oneIn - 1) / oneIn;
    return hungry;
}

void add(const tutorial::MailDeathTroopPB& more, tutorial::MailDeathTroopPB& news)
{
    for (int i = 0; i < more.troop_size(); ++i) {
        const auto known = std::ranges::find(*news.mutable_troop(), more.troop(i).key(), &tutorial::KeyValuePB::key);
        if (known != news.mutable_troop()->end()) {
            known->set_value(known->value() + more.troop(i).value());
        } else {
            *news.add_troop() = more.troop(i);
            news.add_mylevellist(more.mylevellist(i));
        }
    }
}

// Whoever is away reads once what many hours have cost him.
void joinUnread(const Request& to, tutorial::Mail& letter)
{
    if (to.host().isOnline(to.player))
        return;
    std::int64_t id = 0;
    tutorial::Mail earlier;
    {
        auto row = to.db().query("SELECT id, letter FROM mail WHERE player = ? AND kind = ? AND isRead = 0 ORDER BY id DESC LIMIT 1", to.player,
                                 int{MessageType::MAIL_TROOP_DEATH});
        if (!row.step())
            return;
        id = row.get<std::int64_t>(0);
        earlier.ParseFromString(row.get<std::string>(1));
    }
    if (earlier.has_words())  // of others, who didn't starve here
        return;
    add(letter.deathtroop(), *earlier.mutable_deathtroop());
    *letter.mutable_deathtroop() = earlier.deathtroop();
    to.db().run("DELETE FROM mail WHERE id = ?", id);
}

void write(Request& to, tutorial::Mail letter)
{
    joinUnread(to, letter);
    to.sendGoods();
    mail::send(to, to.player, MessageType::MAIL_TROOP_DEATH, std::move(letter));
    shops::openRevenge(to, objectCateID::TROOP_DEATH_SHOP_ITEM);
}

// Guests go home first. Where food still lacks then, his own men leave in the same hour.
void starve(Request& request, const Due&)
{
    const auto lasts = lastsFor(request, HostCity{request});
    if (!lasts || *lasts > 0ms)
        return;
    guestMeals::sendHome(request);
    if (production::amount(request, objectCateID::FOOD) < 1 && lacking(request, HostCity{request}) > 0) {
        const Soldiers hungry = leaving(troops::in(request, troops::home));
        troops::starve(request, hungry, troops::home);
        if (!hungry.empty())
            write(request, deathLetter(request, hungry));
    }
    due::begin(request, HostDueKind::FoodEnds, 1h);
}
const DueKind hunger{HostDueKind::FoodEnds, starve};

void watch(Request& request, const HostCity& city)
{
    if (people::isMadeUp(request.player))
        return;
    const auto lasts = lastsFor(request, city);
    const auto known = due::findKind(request, HostDueKind::FoodEnds);
    if (!lasts) {
        if (known)
            due::drop(request, known->timeID);
        return;
    }
    // Whoever is hungry already waits for the next hour.
    const HostTime end = request.now + std::max<HostTime>(*lasts, 1h);
    const bool isRight = known && (*lasts > 0ms ? std::chrono::abs(known->end - end) < 1min : known->end <= end);
    if (isRight)
        return;
    if (known)
        due::drop(request, known->timeID);
    due::begin(request, HostDueKind::FoodEnds, end - request.now);
}
const StoresReckoned afterEachTurn{watch};

} // namespace
