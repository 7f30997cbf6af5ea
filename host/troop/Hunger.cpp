#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/core/Production.h"
#include "host/mail/PostOffice.h"
#include "host/march/Marches.h"
#include "host/player/Players.h"
#include "host/shop/Shops.h"
#include "host/troop/Troops.h"

#include <algorithm>

using namespace std::chrono_literals;

// A city that eats more than it grows loses soldiers once its food is gone, hour by hour, until the harvest feeds the rest.
// The first hour is known beforehand, so fed cities cost nothing.
namespace {

constexpr int oneIn = 100;  // leaves each hour

std::vector<Army> guestsOf(const Request& request)
{
    return marches::standingWith(request, Stand::City, request.player);
}

double eatenByGuests(const Request& request)
{
    double food = 0;
    for (const Army& army : guestsOf(request)) {
        const HostTroops troops{request.about(army.player)};
        food += BarracksLogic::upKeepOf(troops, troops::in(request.about(army.player), troops::away(army.id)));
    }
    return food;
}
const UpKeep guests{eatenByGuests};

Soldiers leaving(const Soldiers& soldiers)
{
    Soldiers hungry;
    for (const auto& [troop, count] : soldiers)
        if (!DefenceLogic::isTrap(troop))
            hungry[troop] = (count + oneIn - 1) / oneIn;
    return hungry;
}

template <class Troops, class Levels>
void list(const Request& owner, const Soldiers& soldiers, Troops& troops, Levels& levels)
{
    for (const auto& [troop, count] : soldiers) {
        auto* entry = troops.Add();
        entry->set_key(troop);
        entry->set_value(count);
        levels.Add(std::max(1, troops::level(owner, troop)));
    }
}

template <class Troops, class Levels>
void add(const Troops& more, const Levels& levelsOfMore, Troops& troops, Levels& levels)
{
    for (int i = 0; i < more.size(); ++i) {
        const auto known = std::ranges::find(troops, more[i].key(), &tutorial::KeyValuePB::key);
        if (known != troops.end()) {
            known->set_value(known->value() + more[i].value());
        } else {
            *troops.Add() = more[i];
            levels.Add(levelsOfMore[i]);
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
    if (earlier.words().SerializeAsString() != letter.words().SerializeAsString())
        return;
    auto& news = *letter.mutable_deathtroop();
    add(earlier.deathtroop().troop(), earlier.deathtroop().mylevellist(), *news.mutable_troop(), *news.mutable_mylevellist());
    add(earlier.deathtroop().othertroop(), earlier.deathtroop().otherlevellist(), *news.mutable_othertroop(), *news.mutable_otherlevellist());
    to.db().run("DELETE FROM mail WHERE id = ?", id);
}

void write(Request& to, tutorial::Mail letter)
{
    joinUnread(to, letter);
    to.sendGoods();
    mail::send(to, to.player, MessageType::MAIL_TROOP_DEATH, std::move(letter));
    shops::openRevenge(to, objectCateID::TROOP_DEATH_SHOP_ITEM);
}

void starve(Request& request, const Due&)
{
    const auto lasts = production::lastsFor(request, objectCateID::FOOD);
    if (!lasts || *lasts > 0ms)
        return;
    tutorial::Mail letter;
    auto& news = *letter.mutable_deathtroop();
    const Soldiers own = leaving(troops::in(request, troops::home));
    list(request, own, *news.mutable_troop(), *news.mutable_mylevellist());
    troops::starve(request, own, troops::home);
    for (const Army& army : guestsOf(request)) {
        Request friendly = request.as(army.player);
        const Soldiers his = leaving(troops::in(friendly, troops::away(army.id)));
        if (his.empty())
            continue;
        list(friendly, his, *news.mutable_othertroop(), *news.mutable_otherlevellist());
        troops::starve(friendly, his, troops::away(army.id));
        tutorial::Mail told;
        list(friendly, his, *told.mutable_deathtroop()->mutable_troop(), *told.mutable_deathtroop()->mutable_mylevellist());
        *told.mutable_words() = mail::words("text_email_death_guest", players::name(request));
        write(friendly, std::move(told));
    }
    if (news.troop_size() + news.othertroop_size() > 0)
        write(request, std::move(letter));
    due::begin(request, HostDueKind::FoodEnds, 1h);
}
const DueKind hunger{HostDueKind::FoodEnds, starve};

void watch(Request& request, const HostCity&)
{
    if (people::isMadeUp(request.player))
        return;
    const auto lasts = production::lastsFor(request, objectCateID::FOOD);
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
