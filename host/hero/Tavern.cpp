/*
 * Lets a player recruit for gold, for goods or for free, and sends a hero on adventures from which
 * he returns with a find. Each recruiting loads the player's Guest, checks and pays on that copy,
 * keeps it, and only then draws the rewards and tells the new state. The guest must be kept before
 * tellGuest(), because describe() loads him from the table again. An adventure marks the hero as
 * away and starts a timer; when that has run out, bringSomething() brings him home and posts a
 * letter with one drawn reward.
 */
#include "app/config/Certain.h"
#include "app/config/city/BuildLT.h"
#include "app/config/hero/ExploreHeroRewardLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/mail/PostOffice.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "proto/HeroTarven.pb.h"

#include <algorithm>
#include <cmath>

// Where heroes are met, for gold or for the city's goods, and from where they set out on adventures.
namespace {

struct Guest {
    std::int64_t day = 0;
    // These three start at 0 on a new day, while lastFree and forGold carry over. A purchase of
    // several rounds adds 1 to three, not the number of its rounds.
    int free = 0, once = 0, three = 0;  // rounds of today
    HostTime lastFree{};
    std::int64_t forGold = 0;         // rounds that count towards the certain hero
    // Both are indexes into the price lists of forGoods(), not ids of goods.
    int onceGood = 0, threeGood = 0;  // which of the goods are asked for: they stay until they are paid
};

int drawnGood(const ResultList& goods)
{
    std::vector<double> weights;
    for (const Result& good : goods)
        weights.push_back(good.rate);
    // The result is a position in the list: with rates 50, 30 and 20 it is 0 in about half of the
    // draws.
    return static_cast<int>(chance::drawn(weights));
}

const HeroTarvenHeroConfigRow& forGold()
{
    return HeroLT::TarvenConfig(RecruitType::Recruit_Gold);
}
const HeroTarvenHeroConfigRow& forGoods()
{
    return HeroLT::TarvenConfig(RecruitType::Recruit_Resource);
}

void keep(const Request& request, const Guest& guest)
{
    // The whole row is replaced, so the guest must come from loadGuest() with all his fields, not
    // just the changed ones. The values are bound by position and have to follow the order of the
    // columns.
    request.db().run(
        "INSERT OR REPLACE INTO tavern (player, day, free, once, three, lastFree, forGold, onceGood, threeGood) "
        "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)",
        request.player, guest.day, guest.free, guest.once, guest.three, guest.lastFree.count(), guest.forGold, guest.onceGood, guest.threeGood);
}

Guest loadGuest(const Request& request)
{
    Guest guest;
    bool isKnown = false;
    {
        auto row =
            request.db().query("SELECT day, free, once, three, lastFree, forGold, onceGood, threeGood FROM tavern WHERE player = ?", request.player);
        // A player who has no row yet keeps the defaults, and his two goods are drawn below.
        isKnown = row.step();
        if (isKnown)
            guest = {.day = row.get<std::int64_t>(0),
                     .free = row.get<int>(1),
                     .once = row.get<int>(2),
                     .three = row.get<int>(3),
                     .lastFree = row.get<HostTime>(4),
                     .forGold = row.get<std::int64_t>(5),
                     .onceGood = row.get<int>(6),
                     .threeGood = row.get<int>(7)};
    }
    // The cast covers negative numbers, too: they become huge and fail the comparison. With three
    // goods in the list, 0 to 2 pass, and 3 or -1 lead to a new draw.
    const auto isAsked = [](const ResultList& goods, int good) { return std::size_t(good) < goods.size(); };
    if (!isKnown || !isAsked(forGoods().OnceCond, guest.onceGood) || !isAsked(forGoods().ContinuousCond, guest.threeGood)) {
        guest.onceGood = drawnGood(forGoods().OnceCond);
        guest.threeGood = drawnGood(forGoods().ContinuousCond);
        // Kept right away, so that the player pays the same goods that he was shown, and can't get
        // other ones by asking again.
        keep(request, guest);
    }
    // The new day is set in the copy only. Until somebody keeps the guest, each load works it out
    // again from the old row, with the same result.
    if (const std::int64_t today = players::dayOf(request.now); guest.day != today) {
        guest.day = today;
        guest.free = guest.once = guest.three = 0;
    }
    return guest;
}

std::int64_t untilFree(const Request& request, const Guest& guest)
{
    const HostTime next = guest.lastFree + forGoods().Cdtime;
    // Rounded up, so that 0 means the wait is really over: with 0.4 seconds left the answer is 1,
    // and takeFreeRound() still refuses.
    return std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(next - request.now).count());
}

void setPrice(google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>& list, int key, double value)
{
    auto* const price = list.Add();
    price->set_key(key);
    price->set_value(std::llround(value));
}

tutorial::HeroTarvenInfo describe(const Request& request)
{
    const Guest guest = loadGuest(request);
    const auto& goods = forGoods();
    tutorial::HeroTarvenInfo info;
    const int freeLeft = std::max(0, goods.Free - guest.free);
    // Once today's free rounds are used up no wait is told, since its end would bring no free
    // round today.
    info.set_cdtime(freeLeft > 0 ? untilFree(request, guest) : 0);
    info.set_free(freeLeft);
    info.set_allfree(goods.Free);
    info.set_currecruittimes(guest.forGold);
    info.set_maxrecruittimes(forGold().ExtraRewardNeedTimes.value_or(0));
    setPrice(*info.mutable_recruitoncecost(), forGold().OnceCond.front().key, forGold().OnceCond.front().value);
    setPrice(*info.mutable_recruitcontinuouscost(), forGold().ContinuousCond.front().key, forGold().ContinuousCond.front().value);
    // loadGuest() has made sure that both indexes fit their lists, so at() finds a price here.
    const Result& once = goods.OnceCond.at(static_cast<std::size_t>(guest.onceGood));
    const Result& three = goods.ContinuousCond.at(static_cast<std::size_t>(guest.threeGood));
    setPrice(*info.mutable_oncecost(), once.key, once.value);
    setPrice(*info.mutable_continuouscost(), three.key, three.value);
    setPrice(*info.mutable_exreward(), forGold().ExtraReward.front().key, forGold().ExtraReward.front().value);
    info.set_oncecount(std::max(0, goods.onceLimitNum.value_or(0) - guest.once));
    info.set_continuouscount(std::max(0, goods.continuousLimitNum.value_or(0) - guest.three));
    return info;
}

void tellGuest(Request& request)
{
    request.push(CMD_HERO_TARVEN_MODULE, answerOf(CTS_HERO_TARVEN_RECRUIT_INFO), describe(request));
}

int tavernLevel(const Request& request)
{
    return BuildingLogic::GetBuildingLevel(HostCity{request}, Build_Cate::Build_Pub);
}

void meet(Request& request, int type)
{
    std::vector<const HeroTarvenDrawRow*> draws;
    std::vector<double> weights;
    for (const HeroTarvenDrawRow& row : HeroLT::TarvenDraws())
        if (row.Type == type) {
            draws.push_back(&row);
            weights.push_back(row.Weight);
        }
    // Both vectors were filled in the same step, so the drawn index fits the rows as well as the
    // weights. The type needs at least one row in the table, and the rows must outlive the loop,
    // as only pointers to them are collected.
    const HeroTarvenDrawRow& draw = *draws[chance::drawn(weights)];
    // A row may hold a hero or plain goods; both are gained in the same way. Only a hero is
    // announced, and also if the player had him before, as only the drawn object is looked at.
    Goods{request, SystemCate::RecruitSys}.change(draw.Object, draw.Count);
    if (ItemLibClassify::GetCateIDOID(draw.Object) == objectCateID::HERO)
        chat::announce(request, ChatType::MARQUEE_CHAT, ChatCate::Chat_Hero_Recruit, {std::to_string(draw.Object)});
}

// Never paid for, whatever has happened since the player saw "Free".
int takeFreeRound(const Request& request, Guest& guest)
{
    // Both limits must allow it. With 3 free rounds a day and a wait of ten minutes, a second
    // round after five minutes is refused, and so is a fourth on the same day. Only the copy
    // changes here; recruit() keeps it.
    if (guest.free >= forGoods().Free || untilFree(request, guest) > 0)
        return ErrDefine::Err_CanNot_Receive;
    ++guest.free;
    guest.lastFree = request.now;
    return ErrDefine::Err_None;
}

int payWithGoods(Request& request, Guest& guest, bool isThree)
{
    const auto& config = forGoods();
    // References into the guest, so that the count and the new good below land in the caller's
    // copy.
    int& rounds = isThree ? guest.three : guest.once;
    int& good = isThree ? guest.threeGood : guest.onceGood;
    const ResultList& prices = isThree ? config.ContinuousCond : config.OnceCond;
    // A limit that is not configured counts as 0 and refuses every purchase of that kind.
    if (rounds >= (isThree ? config.continuousLimitNum : config.onceLimitNum).value_or(0))
        return ErrDefine::Err_Recruit_Times;
    const Result& price = prices.at(static_cast<std::size_t>(good));
    if (!Goods{request}.pay(price.key, price.value))
        return ErrDefine::Err_Recruit_Resource;
    ++rounds;
    // A new good is drawn only after the old one has been paid; a failed payment leaves the demand
    // as it was.
    good = drawnGood(prices);
    return ErrDefine::Err_None;
}

template <class Wish>
void recruit(Request& request, const Wish& wish, bool isThree, bool isFree = false)
{
    // Any type other than gold is treated as recruiting for goods, here and in the loop below.
    const bool isForGold = wish.type() == RecruitType::Recruit_Gold;
    if (tavernLevel(request) == 0)
        request.refuse(wish, ErrDefine::Err_Not_Found_Building);
    Guest guest = loadGuest(request);
    const auto& config = isForGold ? forGold() : forGoods();
    const int rounds = isThree ? config.ContinuousRewardTimes : config.OnceRewardTimes;
    if (isFree) {
        // Free rounds exist for goods only, so a free wish for gold is refused before the guest is
        // touched.
        if (const int err = isForGold ? int{ErrDefine::Err_CanNot_Receive} : takeFreeRound(request, guest))
            request.refuse(wish, err);
    } else if (isForGold) {
        const Result& price = (isThree ? config.ContinuousCond : config.OnceCond).front();
        if (!Goods{request}.pay(price.key, price.value))
            request.refuse(wish, ErrDefine::Err_Gold);
        // Here the rounds themselves count: a purchase with 3 reward rounds brings the certain
        // hero 3 closer. Free rounds and rounds for goods don't count towards him.
        guest.forGold += rounds;
    } else if (const int err = payWithGoods(request, guest, isThree)) {
        request.refuse(wish, err);
    }
    keep(request, guest);
    for (int i = 0; i < rounds; ++i)
        meet(request, isForGold ? RecruitType::Recruit_Gold : RecruitType::Recruit_Resource);
    deeds::count(request, CountedDeed::heroRecruited, rounds);
    request.reply(wish);
    tellGuest(request);
}

void recruitOnce(Request& request, const tutorial::RecruitOnce& wish)
{
    recruit(request, wish, false, wish.free());
}

void recruitThree(Request& request, const tutorial::RecruitContinuous& wish)
{
    recruit(request, wish, true);
}

void takeCertainHero(Request& request)
{
    tutorial::ExtraRecruitReward answer;
    Guest guest = loadGuest(request);
    const int needed = forGold().ExtraRewardNeedTimes.value_or(0);
    if (guest.forGold < needed)
        request.refuse(answer, ErrDefine::Err_Recruit_Times);
    // Only the needed rounds are taken off, so the surplus stays: with 10 needed and 12 collected,
    // 2 count towards the next one.
    guest.forGold -= needed;
    keep(request, guest);
    Goods{request, SystemCate::RecruitSys}.gain(forGold().ExtraReward);
    request.reply(answer);
    tellGuest(request);
}

void explore(Request& request, const tutorial::ExploreHero& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    auto hero = heroes::find(request, toObjectId(wish.heroid()));
    if (!hero)
        refuse(ErrDefine::Err_Not_Hero);
    const int lv = tavernLevel(request);
    if (lv == 0)
        refuse(ErrDefine::Err_Not_Found_Building);
    // Being idle is not enough: only a hero on the commander's post may set out.
    if (hero->state() != HeroState::Idle || heroes::postOf(request, hero->id) != City_Position::Commander)
        refuse(ErrDefine::Err_HeroIsNotIdle);
    const auto all = heroes::all(request);
    const auto away = std::count_if(all.begin(), all.end(), [](const Hero& other) { return other.state() == HeroState::Expore; });
    // The hero himself is still idle and not among those counted, so with room for 2 a third is
    // refused.
    if (away >= BuildLT::GetPubExploreHeroNum(Build_Cate::Build_Pub, lv))
        refuse(ErrDefine::Err_City_Position_Max);
    hero->base().set_state(HeroState::Expore);
    const std::chrono::seconds time{BuildLT::GetPubExploreHeroTime(Build_Cate::Build_Pub, lv)};
    // The private id is the timer's subject, by which comeHome() finds the hero again. State and
    // time must both be set before update(), which keeps him and tells the player.
    const auto timeID = due::begin(request, HostDueKind::Adventure, time, hero->id.PrivateID);
    *hero->base().mutable_exploretime() = certain(due::find(request, timeID)).info(request.now);
    heroes::update(request, *std::move(hero));
    request.reply(wish);
}

std::optional<Hero> comeHome(Request& request, const Due& due)
{
    for (Hero& hero : heroes::all(request))
        if (hero.id.PrivateID == due.subject) {
            hero.base().set_state(HeroState::Idle);
            hero.base().clear_exploretime();
            heroes::update(request, hero);
            return hero;
        }
    // The hero may be gone by the time the timer runs out; then there is nobody to change, and
    // bringSomething() sends no letter.
    return std::nullopt;
}

void callHome(Request& request, const Due& due)
{
    comeHome(request, due);
}

// He brings exactly one thing, in a letter.
void bringSomething(Request& request, const Due& due)
{
    const auto hero = comeHome(request, due);
    if (!hero)
        return;
    std::vector<double> weights;
    for (const Result& result : ExploreHeroRewardLT::chances())
        weights.push_back(result.rate);
    // The index was drawn from weights in the order of chances(), so both calls must give the same
    // list in the same order.
    const Result& found = ExploreHeroRewardLT::chances()[chance::drawn(weights)];
    tutorial::Mail letter;
    auto* const story = letter.mutable_heroexploreattachment();
    setObjectId(story->mutable_heroid(), hero->id);
    // The same find is entered twice, once in the story of the adventure and once among the
    // letter's items, so the two can't differ.
    for (auto* const gift : {story->add_rewarddata(), letter.add_item()}) {
        gift->set_key(found.key);
        gift->set_value(std::llround(found.value));
    }
    mail::send(request, request.player, MessageType::MAIL_HERO_TARVEN_EXPLORE_REWARD, std::move(letter));
}
// Only the first callback sends a letter; the last two bring the hero home without a find.
const DueKind adventure{HostDueKind::Adventure, bringSomething, nullptr, callHome, callHome};

const Feature tavern{
    R"(
    CREATE TABLE IF NOT EXISTS tavern (
        player INTEGER PRIMARY KEY,
        day INTEGER NOT NULL,
        free INTEGER NOT NULL,
        once INTEGER NOT NULL,
        three INTEGER NOT NULL,
        lastFree INTEGER NOT NULL,
        forGold INTEGER NOT NULL,
        onceGood INTEGER NOT NULL,
        threeGood INTEGER NOT NULL);
)",
    {{{CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_INFO}, handle(describe)},
     {{CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_ONCE}, handle(recruitOnce)},
     {{CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_CONTINUOUS}, handle(recruitThree)},
     {{CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_GET_EXTRA_RECRUIT_REWARD}, handle<tutorial::ExtraRecruitReward>(takeCertainHero)},
     {{CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_HERO_EXPLORE}, handle(explore)}}};

} // namespace
