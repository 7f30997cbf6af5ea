/*
 * Lets members pay gold or resources to raise the technologies of their alliance, and turns the
 * levels reached into buffs for the members. A gift passes from give through pay, which charges
 * it, to giversBeside, which sets how often it counts, and to learn, which adds it up and raises
 * levels. Levels lie in alliance_research, what a member may still give in alliance_donor, the
 * day's help in alliance_helped and a member's own share in alliance_given. addLearnt reads the
 * levels from the table, so they must be written before members are told of new buffs.
 */
#include "app/config/Certain.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/alliance/ResearchPrices.h"
#include "engine/base/LookUp.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/buff/Buffs.h"
#include "host/chat/Chat.h"
#include "host/chat/Voices.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/LeftOut.h"
#include "host/core/Rows.h"
#include "host/player/Players.h"
#include "proto/AllianceTechnologyPB.pb.h"

#include <algorithm>
#include <cmath>
#include <map>

using namespace std::chrono_literals;

// An alliance learns what its members give for. What is learnt works for everybody who is in it.
namespace {

// With one coming back in 15 minutes, a store that was emptied is full again after 20 * 15 minutes
// = 5 hours.
constexpr int giftsHeld = 20;  // gifts of resources
constexpr HostTime giftComesBack = 15min;
// Where few people play, those whom nobody plays give as well: one learns as fast as a hundred.
constexpr double fullAlliance = 300;
// In a day they give as much beside one who never sleeps. Who has others join, give and leave learns no faster.
constexpr double helpOfADay = 120 * fullAlliance;
// Handed to alliances::present once for each level gained.
constexpr int presentForLevel = 46200;

// exp counts from the start of the present level, not from the beginning: learn subtracts the cost
// of each level it passes.
struct Learnt {
    int lv = 0;
    std::int64_t exp = 0;
};

// A technology for which nobody has given has no entry. Readers take that as level 0 with no exp.
std::map<int, Learnt> learntBy(const Request& request, std::int64_t aid)
{
    std::map<int, Learnt> all;
    for (const auto& [technology, level, exp] :
         rows<int, int, std::int64_t>(request, "SELECT technology, lv, exp FROM alliance_research WHERE aid = ?", aid))
        all[technology] = {level, exp};
    return all;
}

// Adds up the levels of the technologies, with 0 for those not begun.
int levelsOf(const std::map<int, Learnt>& learnt, const std::vector<int>& technologies)
{
    int sum = 0;
    for (const int technology : technologies)
        sum += engine::lookUp(learnt, technology, {}).lv;
    return sum;
}

// Needs of 0 are met at once, so {0, 0} stands for a class without a condition.
struct Unlocking {
    int has, needs;
    bool isOpen() const { return has >= needs; }
};

// Reads the first condition of the row. Its key is the number of another class, counted from 1,
// hence the - 1 for the index; its value is the sum of levels needed there. With a key of 1, a
// value of 10 and levels 4, 3 and 3 in the first class, has is 10 and the class opens.
Unlocking unlocking(const std::map<int, Learnt>& learnt, const AllianceTechnologyClassRow& row)
{
    if (row.ClassUnlockCond.empty())
        return {0, 0};
    const Pair& cond = row.ClassUnlockCond.front();
    return {levelsOf(learnt, AllianceLT::AllianceTechnologyClass().at(static_cast<std::size_t>(cond.key) - 1).TecIndexSet),
            static_cast<int>(cond.value)};
}

// A technology that stands in no class is closed; if it stands in several, one open class is
// enough.
bool isOpen(const std::map<int, Learnt>& learnt, int technology)
{
    return std::ranges::any_of(AllianceLT::AllianceTechnologyClass(), [&](const AllianceTechnologyClassRow& row) {
        return std::ranges::count(row.TecIndexSet, technology) > 0 && unlocking(learnt, row).isOpen();
    });
}

// What a member has given. Only the time when all gifts of resources are there again is kept.
struct Donor {
    // A time in the past, or zero, means that the full store is there. No timer has to add gifts,
    // as held and next work them out from the clock.
    HostTime whole{};
    std::int64_t day = 0;
    int gold = 0;  // gifts of gold today

    // Counts the missing gifts, rounded up, and takes them from 20. With whole 16 minutes ahead,
    // (16 + 15 minutes - 1 ms) / 15 minutes gives 2 missing, so 18 are held; at exactly 15 minutes
    // it gives 1, so 19. The inner max covers a whole long past, which would otherwise add gifts
    // beyond 20.
    int held(HostTime now) const
    {
        return std::max<int>(0, giftsHeld - static_cast<int>(std::max(HostTime{0}, whole - now + giftComesBack - 1ms) / giftComesBack));
    }
    // A countdown always runs: at its end the game asks anew.
    HostTime next(HostTime now) const
    {
        // With whole 16 minutes ahead the next gift is 1 minute away. A remainder of 0 is either a
        // full store or a gift that has just come back; both yield 15 minutes.
        const HostTime left = std::max(HostTime{0}, whole - now) % giftComesBack;
        return left > HostTime{0} ? left : giftComesBack;
    }
};

// A player who has not given yet gets a zero whole, and so a full store.
Donor donorOf(const Request& request)
{
    const std::int64_t today = players::dayOf(request.now);
    auto row = request.db().query("SELECT whole, day, gold FROM alliance_donor WHERE player = ?", request.player);
    if (!row.step())
        return {.day = today};
    Donor donor{row.get<HostTime>(0), today, 0};
    // Gold gifts of an earlier day are dropped on reading, so nothing has to clear the table at
    // midnight. day is set to today in any case, and keep then writes it with the count that
    // belongs to it.
    if (row.get<std::int64_t>(1) == today)
        donor.gold = row.get<int>(2);
    return donor;
}

void keep(const Request& request, const Donor& donor)
{
    request.db().run("INSERT OR REPLACE INTO alliance_donor (player, whole, day, gold) VALUES (?, ?, ?, ?)", request.player, donor.whole.count(),
                     donor.day, donor.gold);
}

// For how many the next gift counts.
int giversBeside(const Request& request, std::int64_t aid)
{
    // A row left from an earlier day doesn't match and counts as 0.
    const double before =
        request.db().value<double>("SELECT gifts FROM alliance_helped WHERE aid = ? AND day = ?", aid, players::dayOf(request.now)).value_or(0);
    // With 3 who play, a gift counts for 300 / 3 = 100. The max avoids a division by zero.
    const double all = fullAlliance / std::max(1.0, static_cast<double>(alliances::playing(request.db(), aid).size()));
    // What is left of the day's 36000 caps it: after 35950, a gift that would count 100 counts 50.
    // Once the day's help is used up, or with more than 300 who play, it still counts 1.
    return static_cast<int>(std::round(std::max(1.0, std::min(all, helpOfADay - before))));
}

// Holds the research of the alliance together with the gifts of the player in the request, so it
// has to be built anew for each receiver. It doesn't check membership itself. The giftcounts it
// shows come from the same giversBeside that give uses.
tutorial::AllianceTechnologyClassListPB classes(const Request& request)
{
    tutorial::AllianceTechnologyClassListPB list;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    const auto learnt = learntBy(request, aid);
    for (const AllianceTechnologyClassRow& row : AllianceLT::AllianceTechnologyClass()) {
        const Unlocking unlock = unlocking(learnt, row);
        auto& entry = *list.add_alliancetecclasslist();
        entry.set_status(unlock.isOpen());
        entry.set_curarrivallv(unlock.has);
        entry.set_unlockneedlv(unlock.needs);
        for (const int technology : row.TecIndexSet) {
            const Learnt has = engine::lookUp(learnt, technology, {});
            auto& research = *entry.add_allianceteclist();
            research.set_technologyid(technology);
            research.set_lv(has.lv);
            research.set_curexp(has.exp);
        }
    }
    const Donor donor = donorOf(request);
    auto& own = *list.mutable_alliancetecplayer();
    own.set_curcoindonate(donor.gold);
    own.set_normaldonatelimit(giftsHeld);
    own.set_curdonatablenum(donor.held(request.now));
    own.set_giftcounts(giversBeside(request, aid));
    // The bar covers one whole period: with 1 minute to go it is shown as begun 14 minutes ago.
    const HostTime end = request.now + donor.next(request.now);
    *own.mutable_normaldonatetimeinfo() = due::info(request.now, end - giftComesBack, end);
    return list;
}

void tellClasses(Request& request)
{
    if (alliances::of(request.db(), request.player) == 0)
        request.refuse(ErrDefine::Err_Not_Member);
    request.reply(classes(request));
}

// Adds exp and climbs as many levels as it pays for. If the next levels cost 100 and 150, 80 held
// and 200 given make 280: one level leaves 180, a second leaves 30.
void learn(Request& request, std::int64_t aid, int technology, std::int64_t exp)
{
    Learnt learnt = learntBy(request, aid)[technology];
    learnt.exp += exp;
    const int before = learnt.lv;
    // Must be asked again after each ++lv, as the cost belongs to the present level. An empty
    // UpgradeCond marks the last level and ends the climb.
    const auto needed = [&] { return certain(AllianceLT::AllianceTechnology().find(technology, learnt.lv)).UpgradeCond; };
    while (needed() && learnt.exp >= *needed()) {
        learnt.exp -= *needed();
        ++learnt.lv;
    }
    // At the last level there is nothing left to learn, so the surplus is dropped.
    if (!needed())
        learnt.exp = 0;
    request.db().run("INSERT OR REPLACE INTO alliance_research (aid, technology, lv, exp) VALUES (?, ?, ?, ?)", aid, technology, learnt.lv,
                     learnt.exp);
    // The row is already written; what follows is for a new level alone.
    if (learnt.lv == before)
        return;
    // A gift that climbs two levels brings two presents.
    for (int lv = before; lv < learnt.lv; ++lv)
        alliances::present(request, aid, presentForLevel);
    // Comes after the write above, because addLearnt takes the levels from the table.
    for (const PlayerId member : alliances::playing(request.db(), aid)) {
        Request other = request.as(member);
        buffs::tell(other);
    }
}

// Friends who give for the same research see it grow together.
void tellOfGrowth(const Request& request, std::int64_t aid)
{
    // Each list is built with request.about(member), since gold gifts and gifts held differ from
    // member to member.
    for (const PlayerId member : alliances::playing(request.db(), aid))
        if (request.host().isOnline(member))
            request.tell(member, CMD_ALLIANCE_MODULE, answerOf(CTS_REQUEST_ALLIANCE_TECHNOLOGY), classes(request.about(member)));
}

// Takes what the gift costs. An error code, or 0.
int pay(const Request& request, const AllianceTechnologyDonateRow& row, int kind)
{
    Donor donor = donorOf(request);
    Goods goods{request, SystemCate::AllianceWelfareSys};
    if (kind == DonateType::Donate_Gold) {
        // The price depends on the gold gifts already made today, so it is worked out before the
        // count goes up.
        if (!goods.pay(objectCateID::GOLD, static_cast<double>(researchPrices::ofGold(donor.gold, row.CoinDonateConsume))))
            return ErrDefine::Err_Gold;
        ++donor.gold;
    } else {
        // A kind that is neither gold nor resources ends here too, before anything is paid.
        if (kind != DonateType::Donate_Resource || donor.held(request.now) <= 0)
            return ErrDefine::Err_Too_Early;
        if (!goods.pay(row.NormalDonateConsume))
            return ErrDefine::Err_Resource;
        // With a full store whole lies in the past, and the max starts the wait from now;
        // otherwise the old time would give back gifts that were spent. With whole 16 minutes
        // ahead it moves to 31, and held falls from 18 to 17.
        donor.whole = std::max(donor.whole, request.now) + giftComesBack;
    }
    // Reached after a successful payment; the refusals above leave the donor's row untouched.
    keep(request, donor);
    return ErrDefine::Err_None;
}

// The checks come first, then the payment, then the effects. The order of the later steps matters
// too: the day's help is read before this gift is added to it, and the level for the answer is
// read after learn.
void give(Request& request, const tutorial::AllianceTechnologyDonatePB& wish)
{
    tutorial::AllianceTechnologyDonatePB answer = wish;
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        refuse(ErrDefine::Err_Not_Member);
    const int technology = wish.tecid();
    const AllianceTechnologyDonateRow* const row = AllianceLT::AllianceTechnologyDonate().find(technology);
    const auto learnt = learntBy(request, aid);
    // A lambda because the level is needed twice, before the gift and after it.
    const auto level = [&] { return alliances::research(request.db(), aid, technology); };
    // The test of row comes first and guards the later steps. The last test refuses a technology
    // at its last level, where pay would take something for nothing.
    if (!row || !isOpen(learnt, technology) || !certain(AllianceLT::AllianceTechnology().find(technology, level())).UpgradeCond)
        refuse(ErrDefine::Err_Research_Closed);
    if (const int err = pay(request, *row, wish.donatetype()))
        refuse(err);
    const int gifts = giversBeside(request, aid);
    // On conflict both right-hand sides see the old row. With 400 stored for today, a gift of 100
    // makes 500; with 400 from an earlier day it makes 100.
    request.db().run("INSERT INTO alliance_helped (aid, day, gifts) VALUES (?, ?, ?) "
                     "ON CONFLICT DO UPDATE SET gifts = iif(day = excluded.day, gifts, 0) + excluded.gifts, day = excluded.day",
                     aid, players::dayOf(request.now), gifts);
    const std::int64_t exp = row->NormalAcquireExp * gifts;
    learn(request, aid, technology, exp);
    // The giver is credited with the same multiplied exp that the research receives.
    request.db().run("INSERT INTO alliance_given (player, exp) VALUES (?, ?) ON CONFLICT DO UPDATE SET exp = exp + excluded.exp", request.player,
                     exp);
    // The reward, unlike the exp, isn't multiplied by gifts.
    Goods{request, SystemCate::AllianceWelfareSys}.gain(row->NormalReward);
    if (wish.donatetype() == DonateType::Donate_Gold)
        chat::announce(request, ChatType::UNION_CHAT, ChatCate::Chat_Alliance_Donate_Gold, {std::to_string(technology), std::to_string(exp)});
    voices::speak(request, {voices::Occasion::Thanks});
    answer.set_technologyid(technology);
    answer.set_lv(level());
    tellOfGrowth(request, aid);
    request.reply(answer);
}

// Buys the wait for the next single gift, not for the whole store.
void hurry(Request& request)
{
    Donor donor = donorOf(request);
    const tutorial::AllianceTechnologyListPB answer;
    // Needed because next gives 15 minutes even for a full store, and the player would pay for
    // nothing.
    if (donor.held(request.now) >= giftsHeld)
        request.refuse(answer, ErrDefine::Err_Too_Early);
    const HostTime next = donor.next(request.now);
    // Rounded up, so a wait of less than a second is still charged as one.
    const std::int64_t seconds = std::chrono::ceil<std::chrono::seconds>(next).count();
    if (!Goods{request}.pay(objectCateID::GOLD, static_cast<double>(researchPrices::ofWaiting(seconds))))
        request.refuse(answer, ErrDefine::Err_Gold);
    // With whole 31 minutes ahead, next is 1 minute; 30 remain and held rises from 17 to 18.
    donor.whole -= next;
    keep(request, donor);
    request.push(CMD_ALLIANCE_MODULE, answerOf(CTS_REQUEST_ALLIANCE_TECHNOLOGY), classes(request));
    request.reply(answer);
}

// What is learnt can also be woken for a day, for the one who pays.
void wake(Request& request, const tutorial::AllianceTechnologyPB& wish)
{
    tutorial::AllianceTechnologyPB answer = wish;
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    const std::int64_t aid = alliances::of(request.db(), request.player);
    // Outside an alliance the level is 0, which the check below refuses.
    const int level = aid == 0 ? 0 : alliances::research(request.db(), aid, wish.technologyid());
    const AllianceTechnologyAddBuffRow* const row = AllianceLT::AllianceTechnologyAddBuff().find(wish.technologyid());
    const bool isStrong = wish.activebufftype() == ActiveBuffType::ActiveBuff_Super;
    // 0 covers both a technology without a row and one without a buff of the wished strength.
    const int item = !row ? 0 : isStrong ? row->SuperBuff : row->NormalBuff;
    if (level < 1 || item == 0)
        refuse(ErrDefine::Err_Research_Closed);
    PairList additions;
    for (const Result& addition : certain(ObjectLT::GetBuffResult(item)))
        additions.set(addition.key, addition.value);
    // Asks by the first property, not by the item, so a buff of the other strength that starts
    // with the same property blocks this one too. The item must have at least one result.
    if (buffs::has(request, additions.front().key, buffType::BT_AllianceTech))
        refuse(ErrDefine::Err_Research_Active);
    const PairList& price = isStrong ? row->SuperBuffCond : row->NormalBuffCond;
    if (!Goods{request}.pay(price))
        refuse(isStrong && Goods{request}.ownedCount(objectCateID::GOLD) < price.value(objectCateID::GOLD)
                   ? ErrDefine::Err_Gold
                   : ErrDefine::Err_Not_Enough);
    // How long it lasts comes from the configuration of the item, in seconds.
    buffs::add(request, buffType::BT_AllianceTech, additions, std::chrono::seconds{certain(ObjectLT::GetNeedTime(item))}, {wish.technologyid(), 0});
    answer.set_lv(level);
    request.reply(answer);
}

// Adds one buff for each technology that gives properties at its present level. It reads the table
// at each call, so new levels count without any copy to renew.
void addLearnt(const Request& request, tutorial::BuffPropertyListPB& list)
{
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        return;
    for (const auto& [technology, learnt] : learntBy(request, aid)) {
        const AllianceTechnologyRow* const row = AllianceLT::AllianceTechnology().find(technology, learnt.lv);
        // A level that the configuration doesn't know is passed over; the others still count.
        if (!isKnown(row, "research of alliances", technology))
            continue;
        const PairList& additions = row->AddBuffProp;
        // Some are rules of the alliance, which whoever needs them asks for.
        if (additions.empty() || additions.front().key == technology)
            continue;
        auto& buff = *list.add_bufflist();
        buff.set_bufftype(buffType::BT_AllianceTech);
        setObjectId(buff.mutable_belongid(), {technology, 0});
        for (const Pair& pair : additions) {
            auto& addition = *buff.add_addproperty();
            addition.set_addpropertyid(pair.key);
            addition.set_value(pair.value);
        }
    }
}
const StandingBuffs learntBuffs{addLearnt};

const AllianceMemberPart given{[](const Request& request, tutorial::AllianceMemberPB& record) {
    record.set_donateexp(request.db().value<std::int64_t>("SELECT exp FROM alliance_given WHERE player = ?", request.player).value_or(0));
}};

// The share given ends with the membership. alliance_donor is left alone here, so leaving and
// joining again neither refills the gifts nor brings back the low price of gold.
const AllianceLeft leavesResearch{[](Request& request, PlayerId player, std::int64_t) {
    request.db().run("DELETE FROM alliance_given WHERE player = ?", player);
    Request leaver = request.as(player);
    buffs::tell(leaver);
}};

// The upserts above rest on these primary keys. alliance_helped has one row for an alliance, so it
// knows just the latest day on which somebody gave. tellClasses and hurry take no message, which
// is why handle is told the type for them.
const Feature researchFeature{
    R"(
    CREATE TABLE IF NOT EXISTS alliance_research (
        aid INTEGER NOT NULL,
        technology INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        exp INTEGER NOT NULL,
        PRIMARY KEY (aid, technology)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS alliance_donor (
        player INTEGER PRIMARY KEY,
        whole INTEGER NOT NULL,
        day INTEGER NOT NULL,
        gold INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS alliance_helped (
        aid INTEGER PRIMARY KEY,
        day INTEGER NOT NULL,
        gifts REAL NOT NULL);
    CREATE TABLE IF NOT EXISTS alliance_given (
        player INTEGER PRIMARY KEY,
        exp INTEGER NOT NULL);
)",
    {{{CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_TECHNOLOGY}, handle<tutorial::AllianceTechnologyClassListPB>(tellClasses)},
     {{CMD_TECHNOLOGY, CTS_REQUEST_ALLIANCE_DONATE}, handle(give)},
     {{CMD_ALLIANCE_MEMBER_MODULE, CTS_ELIMINATE_DONATE_COOL_TIME}, handle<tutorial::AllianceTechnologyListPB>(hurry)},
     {{CMD_ALLIANCE_MEMBER_MODULE, CTS_ACTIVE_ALLIANCE_TECHNOLOGY}, handle(wake)}}};

}

// Without a row nobody has given for the technology yet, which is level 0.
int alliances::research(engine::Database& db, std::int64_t aid, int technology)
{
    return db.value<int>("SELECT lv FROM alliance_research WHERE aid = ? AND technology = ?", aid, technology).value_or(0);
}
