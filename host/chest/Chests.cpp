/*
 * Keeps a player's chests: gives them out after battles, lets them be opened by waiting or for
 * gold, and hands out what is in them. Chests lie in numbered places, the usual ones first and the
 * waiting ones behind them, while chest_state holds the free chest, the points and their pauses.
 * chestsOf is the way to read the places, because it first removes what has run out and moves
 * waiting chests up. The operations check, change the rows and then give the goods; after a
 * success the client gets the whole state anew through tellData.
 */
#include "host/chest/Chests.h"

#include "app/config/Certain.h"
#include "app/config/GlobalLT.h"
#include "app/config/chest/ChestsLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/chest/ChestLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/LeftOut.h"
#include "host/core/Rows.h"
#include "host/task/Deeds.h"
#include "host/vip/Vip.h"
#include "proto/ChestPB.pb.h"

#include <algorithm>
#include <map>

namespace {

using tutorial::ChestOperatePB;

// Places from 1 to 6; behind them those where a chest only waits for one of them.
struct Chest {
    int id;
    HostTime until;  // it is open, or gone; 0 for one that nobody has begun to open
};
using Chests = std::map<int, Chest>;
// Usual and waiting places share one numbering and one table, so a comparison with this tells them
// apart.
constexpr int firstTemp = ChestLogic::places + 1;

struct State {
    int chosen = 0;  // what the free chest will hold
    HostTime freeAt{}, restsUntil{};
    std::int64_t points = 0;
};

// A player without a row gets zeros: nothing chosen, no points, and no pause to wait for.
State stateOf(const Request& request)
{
    auto row = request.db().query("SELECT chosen, freeAt, restsUntil, points FROM chest_state WHERE player = ?", request.player);
    if (!row.step())
        return {};
    return {.chosen = row.get<int>(0), .freeAt = row.get<HostTime>(1), .restsUntil = row.get<HostTime>(2), .points = row.get<std::int64_t>(3)};
}

// Replaces the whole row, so the state must come from stateOf and be changed in part, or the other
// values are lost.
void keep(const Request& request, const State& state)
{
    request.db().run("INSERT OR REPLACE INTO chest_state (player, chosen, freeAt, restsUntil, points) VALUES (?, ?, ?, ?, ?)", request.player,
                     state.chosen, state.freeAt.count(), state.restsUntil.count(), state.points);
}

void put(const Request& request, int place, const Chest& chest)
{
    request.db().run("INSERT OR REPLACE INTO chest (player, place, chest, until) VALUES (?, ?, ?, ?)", request.player, place, chest.id,
                     chest.until.count());
}

void take(const Request& request, int place)
{
    request.db().run("DELETE FROM chest WHERE player = ? AND place = ?", request.player, place);
}

// Gold opens a place for a time.
HostTime paidUntil(const Request& request, int place)
{
    return request.db().value<HostTime>("SELECT until FROM chest_place WHERE player = ? AND place = ?", request.player, place).value_or(HostTime{});
}

// Either the VIP level opens a place or gold does, until the moment paid for.
bool isOpenPlace(const Request& request, int place)
{
    return ChestLogic::isOpenPlace(place, vip::level(request)) || paidUntil(request, place) > request.now;
}

// The lowest empty place that is open, or 0 if there is none. A chest whose place is no longer
// paid for stays there, but nothing new comes in.
int freePlace(const Request& request, const Chests& chests)
{
    for (int place = 1; place <= ChestLogic::places; ++place)
        if (!chests.contains(place) && isOpenPlace(request, place))
            return place;
    return 0;
}

// As they are now: those that nobody came for are gone, and whoever waits moves up, the one with the least time first.
Chests chestsOf(const Request& request)
{
    // The limit to waiting places matters: in a usual one a past time means that the chest is
    // ready, and it must stay until it is fetched.
    request.db().run("DELETE FROM chest WHERE player = ? AND place >= ? AND until <= ?", request.player, firstTemp, request.now.count());
    Chests chests;
    for (const auto& [place, chest, until] :
         rows<int, int, HostTime>(request, "SELECT place, chest, until FROM chest WHERE player = ?", request.player))
        if (isKnown(ChestsLT::GetChest(chest), "chest", chest))
            chests.emplace(place, Chest{chest, until});
    const auto isSooner = [](const auto& a, const auto& b) { return a.second.until < b.second.until; };
    // Looks for the first waiting chest again in each round, as the one before was erased from the
    // map. If place 7 lasts until 12:00 and place 8 until 11:00, the chest from 8 moves first.
    for (auto waiting = chests.lower_bound(firstTemp); waiting != chests.end(); waiting = chests.lower_bound(firstTemp)) {
        const int place = freePlace(request, chests);
        if (place == 0)
            break;
        const auto next = std::min_element(waiting, chests.end(), isSooner);
        // The time is set back to 0: in its new place the chest no longer runs out, and nobody has
        // begun to open it.
        const Chest moved{next->second.id, {}};
        // Table and map are changed alike, so that freePlace sees the move in the next round and
        // the caller gets what is stored.
        take(request, next->first);
        chests.erase(next);
        put(request, place, moved);
        chests.emplace(place, moved);
    }
    return chests;
}

// Rounded up, so that 0.4 seconds still count as 1 and 0 means that the time is really over. open
// relies on this.
std::int64_t secondsTo(HostTime time, HostTime now)
{
    return time <= now ? 0 : std::chrono::ceil<std::chrono::seconds>(time - now).count();
}

bool isOpening(const Chest& chest)
{
    return chest.until != HostTime{};
}

// A chest that nobody has begun to open still needs its full time, and this is what opening it at
// once is priced by.
std::int64_t secondsToOpen(const Chest& chest, HostTime now)
{
    return isOpening(chest) ? secondsTo(chest.until, now) : certain(ChestsLT::GetChest(chest.id)).UnlockTime.count();
}

tutorial::ChestDataPB data(const Request& request)
{
    const State state = stateOf(request);
    // Asking for the data can change the table, since waiting chests move up here.
    const Chests chests = chestsOf(request);
    const int level = vip::level(request);
    tutorial::ChestDataPB answer;
    answer.set_isactive(true);
    answer.set_freechestselected(state.chosen);
    answer.set_freecountdown(secondsTo(state.freeAt, request.now));
    answer.set_integralchest(state.points);
    answer.set_coolingcountdown(secondsTo(state.restsUntil, request.now));
    for (int place = 1; place <= ChestLogic::places; ++place) {
        auto& slot = *answer.add_dropchestlist();
        // A place with a chest in it counts as unlocked even when the time paid for it is over, so
        // its chest can still be fetched.
        slot.set_isunlock(chests.contains(place) || isOpenPlace(request, place));
        // -1 marks a place that the VIP level opens, without an end. For the others it is the paid
        // time that is left, or 0.
        slot.set_slotcountdown(ChestLogic::isOpenPlace(place, level) ? -1 : secondsTo(paidUntil(request, place), request.now));
        const auto chest = chests.find(place);
        slot.set_chestid(chest == chests.end() ? 0 : chest->second.id);
        slot.set_countdown(chest == chests.end() ? 0 : secondsToOpen(chest->second, request.now));
        // Stays true when the countdown has reached 0, which tells a chest that is ready from one
        // not yet begun.
        slot.set_isactivate(chest != chests.end() && isOpening(chest->second));
    }
    // For waiting chests the countdown runs to the moment they vanish, not to their opening.
    for (int place = firstTemp; place < firstTemp + ChestLogic::tempPlaces; ++place) {
        auto& waiting = *answer.add_tempchestlist();
        const auto chest = chests.find(place);
        waiting.set_chestid(chest == chests.end() ? 0 : chest->second.id);
        waiting.set_countdown(chest == chests.end() ? 0 : secondsTo(chest->second.until, request.now));
    }
    return answer;
}

void tellData(Request& request)
{
    request.push(CMD_CHEST_MODULE, answerOf(CTS_REQUEST_CHEST_DATA), data(request));
}

// One result of the list is gained, drawn by the rates of all.
void gainOneOf(Goods& goods, int list)
{
    const ResultList& awards = ChestsLT::GetAward(list);
    std::vector<double> weights;
    for (const Result& award : awards)
        weights.push_back(award.rate);
    const Result& won = awards[chance::drawn(weights)];
    goods.change(won.key, won.value);
}

// One list of several, as often as the chest says; 0 stands for nothing.
void gainByLuck(Goods& goods, const PairList& lists, int times)
{
    std::vector<int> keys;
    std::vector<double> weights;
    for (const Pair& list : lists) {
        keys.push_back(list.key);
        weights.push_back(list.value);
    }
    // Each round draws from all lists again, so the same list can come up twice, and a round that
    // draws the key 0 gives nothing.
    for (int i = 0; i < times; ++i)
        if (const int list = keys[chance::drawn(weights)])
            gainOneOf(goods, list);
}

// Only gives what is inside. Taking the chest away or paying its price is up to the caller, and is
// done before.
void openChest(Request& request, int chest)
{
    const ChestInfoRow& row = certain(ChestsLT::GetChest(chest));
    Goods goods{request, SystemCate::ChestSys};
    goods.change(objectCateID::GOLD, chance::between(row.gold.low, row.gold.high));
    // Here the value is a number of draws, not a chance: key 12 with value 3 draws three times
    // from list 12.
    for (const Pair& list : row.RegularDrop)
        for (int i = 0; i < static_cast<int>(list.value); ++i)
            gainOneOf(goods, list.key);
    gainByLuck(goods, row.HeroRandom, row.HRandomTimes);
    gainByLuck(goods, row.MateriaRandom, row.MRandomTimes);
    gainByLuck(goods, row.GemRandom, row.GRandomTimes);
    deeds::count(request, CountedDeed::chestOpened);
}

// One wish of the client about its chests. What infonum means depends on the type: the number of a
// free gift, or a place counted from 0. The object keeps references only and must not outlive the
// request and the wish.
class Operation {
public:
    Operation(Request& request, const ChestOperatePB& wish) : request_(request), wish_(wish) {}

    void run()
    {
        switch (wish_.type()) {
        case ChestsType::SelsectFree: return choose();
        case ChestsType::Free: return openFree();
        case ChestsType::Integral: return openPoints();
        case ChestsType::ActiveDrop: return begin();
        case ChestsType::GetDrop: return open(false);
        case ChestsType::AtOnceOpen: return open(true);
        case ChestsType::AbandomTempChest: return leave();
        default: refuse(ErrDefine::Err_CanNot_Receive);
        }
    }

private:
    // Doesn't return, so whatever follows a refusal can rely on the condition having been met.
    [[noreturn]] void refuse(int err) const { request_.refuse(wish_, err); }

    void choose()
    {
        State state = stateOf(request_);
        const auto& gifts = ChestsLT::Boxfreereward();
        // A choice stands until its gift is fetched, and it must be one of the table's gifts. The
        // waiting time begins with the choice.
        if (state.chosen != 0 || !std::ranges::count(gifts, wish_.infonum(), &ChestFreeRow::ID))
            refuse(ErrDefine::Err_CanNot_Receive);
        state.chosen = wish_.infonum();
        state.freeAt = request_.now + GlobalLT::GetChestsFreeCoolWaitTime();
        keep(request_, state);
    }

    void openFree()
    {
        State state = stateOf(request_);
        if (state.chosen == 0 || state.freeAt > request_.now)
            refuse(ErrDefine::Err_CanNot_Receive);
        const ChestFreeRow& gift = certainOf(ChestsLT::Boxfreereward(), &ChestFreeRow::ID, state.chosen);
        Goods{request_, SystemCate::ChestSys}.change(gift.key, gift.value);
        // Only with 0 can the next gift be chosen, which starts a new wait; until then a second
        // attempt is refused.
        state.chosen = 0;
        keep(request_, state);
    }

    void openPoints()
    {
        State state = stateOf(request_);
        const int castle = HostCity{request_}.castleLevel();
        const int price = ChestsLT::GetIntegral(castle);
        // Both are needed: the pause since the last such chest must be over and the points must
        // cover the price for this castle's level.
        if (state.restsUntil > request_.now || state.points < price)
            refuse(ErrDefine::Err_CanNot_Receive);
        state.points -= price;
        state.restsUntil = request_.now + GlobalLT::GetPointsChestCoolWaitTime();
        // The price and the new pause are stored before the chest is opened.
        keep(request_, state);
        openChest(request_, ChestLogic::chestOf(ChestLogic::gradeOfCastle(castle), ChestLogic::Gold));
    }

    // The client counts from 0 within its list: infonum 2 with firstPlace 1 is place 3, infonum 0
    // with firstTemp is the first waiting place. Refuses a number outside the list and an empty
    // place.
    std::pair<int, Chest> wished(int firstPlace, int places) const
    {
        const Chests chests = chestsOf(request_);
        if (wish_.infonum() < 0 || wish_.infonum() >= places)
            refuse(ErrDefine::Err_CanNot_Receive);
        const auto chest = chests.find(firstPlace + wish_.infonum());
        if (chest == chests.end())
            refuse(ErrDefine::Err_CanNot_Receive);
        return *chest;
    }

    void begin()
    {
        auto [place, chest] = wished(1, ChestLogic::places);
        const Chests chests = chestsOf(request_);
        // One chest opens at a time. One that is ready but not fetched doesn't count, as its time
        // is past, and neither do waiting chests, whose time means something else.
        const bool isBusy =
            std::ranges::any_of(chests, [&](const auto& other) { return other.first < firstTemp && other.second.until > request_.now; });
        if (isOpening(chest) || isBusy)
            refuse(ErrDefine::Err_CanNot_Receive);
        chest.until = request_.now + certain(ChestsLT::GetChest(chest.id)).UnlockTime;
        put(request_, place, chest);
    }

    // Without payment the chest must be ready. With it, the price depends on the seconds left, and
    // paying comes last among the checks, so that a refusal costs no gold.
    void open(bool isPaid)
    {
        const auto [place, chest] = wished(1, ChestLogic::places);
        const std::int64_t left = secondsToOpen(chest, request_.now);
        if (!isPaid && left > 0)
            refuse(ErrDefine::Err_CanNot_Receive);
        if (const auto price = ChestLogic::openNowPrice(chest.id, left); price > 0 && !Goods{request_}.pay(objectCateID::GOLD, double(price)))
            refuse(ErrDefine::Err_Gold);
        // The place is emptied before the goods are given. The points for the chest's quality are
        // added afterwards, to a state read only then.
        take(request_, place);
        openChest(request_, chest.id);
        State state = stateOf(request_);
        state.points += ChestLogic::qualityOf(chest.id);
        keep(request_, state);
    }

    // Gives up a waiting chest without any return. As wished reads the places anew, a chest that
    // has just moved up is no longer found here.
    void leave() { take(request_, wished(firstTemp, ChestLogic::tempPlaces).first); }

    Request& request_;
    const ChestOperatePB& wish_;
};

void operate(Request& request, const ChestOperatePB& wish)
{
    // A refusal ends the request here, so the echo of the wish and the new data go out after a
    // success only.
    Operation{request, wish}.run();
    request.reply(wish);
    tellData(request);
}

void unlock(Request& request, const tutorial::ChestSlotUnlock& wish)
{
    // Nobody can buy a place that his VIP level opens anyway. The index counts from 0, the places
    // from 1.
    if (wish.index() < 0 || wish.index() >= ChestLogic::places || ChestLogic::isOpenPlace(wish.index() + 1, vip::level(request)))
        request.refuse(wish, ErrDefine::Err_CanNot_Receive);
    const int place = wish.index() + 1;
    if (!Goods{request}.pay(objectCateID::GOLD, ChestLogic::priceOfPlace(place)))
        request.refuse(wish, ErrDefine::Err_Gold);
    // Paying early loses nothing: at 12:00 a place paid until 15:00 is prolonged from 15:00, one
    // that ran out at 10:00 from 12:00.
    const HostTime until = std::max(request.now, paidUntil(request, place)) + GlobalLT::GetChestLifeAndReduce().live;
    request.db().run("INSERT OR REPLACE INTO chest_place (player, place, until) VALUES (?, ?, ?)", request.player, place, until.count());
    tutorial::ChestSlotUnlock answer;
    answer.set_index(wish.index());
    request.reply(answer);
    tellData(request);
}

// Two to begin with, so that nobody wonders what the places are for.
void firstChests(Request& request)
{
    for (const int quality : {ChestLogic::Copper, ChestLogic::Silver})
        chests::add(request, ChestLogic::chestOf(1, quality));
}

const Feature chestFeature{
    R"(
    CREATE TABLE IF NOT EXISTS chest (
        player INTEGER NOT NULL,
        place INTEGER NOT NULL,
        chest INTEGER NOT NULL,
        until INTEGER NOT NULL,
        PRIMARY KEY (player, place)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS chest_place (
        player INTEGER NOT NULL,
        place INTEGER NOT NULL,
        until INTEGER NOT NULL,
        PRIMARY KEY (player, place)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS chest_state (
        player INTEGER PRIMARY KEY,
        chosen INTEGER NOT NULL,
        freeAt INTEGER NOT NULL,
        restsUntil INTEGER NOT NULL,
        points INTEGER NOT NULL);
)",
    {{{CMD_CHEST_MODULE, CTS_REQUEST_CHEST_DATA}, handle(data)},
     {{CMD_CHEST_MODULE, CTS_CHEST_OPREATE}, handle(operate)},
     {{CMD_CHEST_MODULE, CTS_CHEST_UNLOCK_SLOT}, handle(unlock)}},
    firstChests};

} // namespace

namespace chests {

// Tries the usual places first, where the chest has no time limit, and then the waiting ones,
// where it has one from now on.
void add(Request& request, int chest)
{
    const Chests there = chestsOf(request);
    if (const int place = freePlace(request, there)) {
        put(request, place, {chest, {}});
    } else {
        int temp = firstTemp;
        while (there.contains(temp))
            ++temp;
        // All waiting places are taken, too: the chest is lost and the client isn't told.
        if (temp == firstTemp + ChestLogic::tempPlaces)
            return;
        put(request, temp, {chest, request.now + GlobalLT::GetTempChestLife()});
    }
    tellData(request);
}

// Decides whether a victory brings a chest, and which. The level gives the grade, the share of
// losses gives the chance, and the quality is drawn last.
void afterWin(Request& request, int level, double lostShare, Loser loser, double share)
{
    const bool againstPlayer = loser != Loser::Monsters;
    const int grades = ChestsLT::GetChestsAllRankLen();
    int grade = 1;
    // Takes the first grade whose upper level isn't exceeded: with limits of 10 and 20, level 15
    // gets grade 2. Levels above all limits get the last grade.
    while (grade < grades && level > (againstPlayer ? certain(ChestsLT::GetDropout(grade)).PVPLv : certain(ChestsLT::GetDropout(grade)).PVELv).high)
        ++grade;
    const ChestDropoutRow& row = certain(ChestsLT::GetDropout(grade));
    const std::vector<double>& steps = againstPlayer ? row.PVPLost : row.PVELost;  // a share of losses and its chance, in turn
    // For the steps 0.1, 0.8, 0.5, 0.4 a loss of 0.3 is beyond 0.1, so the second pair holds with
    // its chance of 0.4. The last pair also serves for losses above its own share.
    std::size_t step = 0;
    while (step + 2 < steps.size() && lostShare > steps[step])
        step += 2;
    // Raiders leave a chest without any draw; for the others the step's chance is multiplied by
    // share. The drawn quality counts from 0, while chestOf is given one from 1, hence the added
    // 1.
    if (loser == Loser::Raiders || chance::happens(steps.at(step + 1) * share))
        add(request, ChestLogic::chestOf(grade, int(chance::drawn(GlobalLT::GetChestsQualities())) + 1));
}

}
