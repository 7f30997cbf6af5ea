/*
 * Sends a hero to pray for a set time and gives him experience when the player collects. A prayer
 * is a row in the database plus a due that runs beside it: row and due together mean praying, a
 * row without its due means ready to collect, and no row means free to begin. No flag for being
 * done is stored; the record, the refusals and the collecting all derive it from the due.
 * Beginning and collecting both answer with the full record.
 */
#include "app/config/Certain.h"
#include "app/config/shop/GoblinTables.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/hero/Heroes.h"
#include "host/shop/TempleGifts.h"
#include "proto/MoonBayPB.pb.h"

#include <cmath>

// A hero prays for a while and comes back wiser.
namespace {

using tutorial::MoonBayDataListPB;

// The hero is named by two numbers, his kind of object and his instance. `timeID` leads to the
// due, and `begin` and `end` are kept here because the due cannot be asked once it is gone.
struct Prayer {
    ObjectId hero;
    int activity;
    std::int64_t timeID;
    HostTime begin, end;
};

std::optional<Prayer> prayerOf(const Request& request)
{
    auto row = request.db().query("SELECT hero, instance, activity, timeID, begin, end FROM prayer WHERE player = ?", request.player);
    if (!row.step())
        return std::nullopt;
    return Prayer{.hero = {row.get<int>(0), row.get<int>(1)},
                  .activity = row.get<int>(2),
                  .timeID = row.get<std::int64_t>(3),
                  .begin = row.get<HostTime>(4),
                  .end = row.get<HostTime>(5)};
}

// Whoever prays for what is no longer offered comes home without anything.
int expOf(int activity)
{
    const PrayRow* const row = prayers().find(activity);
    return row ? row->Exp : 0;
}

MoonBayDataListPB prayerRecord(const Request& request)
{
    MoonBayDataListPB answer;
    // The offers are listed in any case; the prayer itself is added only if there is one.
    for (const PrayRow& row : prayers().rows()) {
        auto& option = *answer.add_data();
        option.set_activityid(row.ActivityID);
        addPairs(*option.mutable_cond(), row.Cond);
    }
    const auto prayer = prayerOf(request);
    if (!prayer)
        return answer;
    auto& pray = *answer.mutable_praylist()->add_pray();
    setObjectId(pray.mutable_prayid(), {prayer->activity, 1});
    setObjectId(pray.mutable_heroid(), prayer->hero);
    // Without a due the times come from the row. The end is cut to the present, so that a prayer
    // which finished early does not seem to run on: begun at 100 and planned until 700, but over
    // when asked at 400, it is shown as 100 to 400.
    const auto running = due::find(request, prayer->timeID);
    *pray.mutable_timeinfo() =
        running ? running->info(request.now)
                : due::info(request.now, prayer->begin, std::min(prayer->end, request.now), prayer->timeID, QueueType::MoonBayProQue);
    pray.set_canreceive(!running);
    auto& reward = *pray.add_reward();
    reward.set_key(objectCateID::HERO_EXP);
    reward.set_value(expOf(prayer->activity));
    return answer;
}

// Nothing is written here: the player is merely shown the record anew, in the form of an answer to
// his own query.
void pushPrayer(Request& request, const Due&)
{
    request.push(CMD_HERO_MODULE, answerOf(CTS_GET_MOONBAY_PRAY_DATALIST), prayerRecord(request));
}

void pray(Request& request, const tutorial::PrayPB& wish)
{
    const PrayRow* const row = prayers().find(wish.prayid().objectid());
    if (!row)
        request.refuse(ErrDefine::Err_Pray_ID);
    if (BuildingLogic::GetOpenLevel(HostCity{request}, Build_Cate::Build_Pray) == 0)
        request.refuse(ErrDefine::Err_Building_Lock);
    // The row outlives the due until the reward is collected, so the due tells which refusal fits:
    // still praying, or reward not yet fetched.
    if (const auto prayer = prayerOf(request))
        request.refuse(due::find(request, prayer->timeID) ? ErrDefine::Err_Pray_Queue_Full : ErrDefine::Err_Not_Claimed_Reward);
    auto hero = heroes::find(request, toObjectId(wish.heroid()));
    // An idle hero is demanded because his state is overwritten below, which would hide whatever
    // else he was doing.
    if (!hero || hero->state() != HeroState::Idle)
        request.refuse(ErrDefine::Err_Not_Hero);
    // Paid last, when no other reason to refuse is left.
    if (!Goods{request}.pay(row->Cond))
        request.refuse(ErrDefine::Err_Pray_Cond);
    hero->base().set_state(HeroState::Pray);
    heroes::update(request, *hero);
    // The due comes first, as the row needs its number.
    const std::int64_t timeID = due::begin(request, QueueType::MoonBayProQue, row->Time, row->ActivityID);
    request.db().run("INSERT INTO prayer (player, hero, instance, activity, timeID, begin, end) VALUES (?, ?, ?, ?, ?, ?, ?)", request.player,
                     hero->id.ObjectID, hero->id.PrivateID, row->ActivityID, timeID, request.now.count(),
                     (request.now + HostTime{row->Time}).count());
    request.reply(prayerRecord(request));
}

void collect(Request& request, const tutorial::PrayPB&)
{
    const auto prayer = prayerOf(request);
    if (!prayer || due::find(request, prayer->timeID))
        request.refuse(ErrDefine::Err_CanNot_Receive);
    // The row goes before the rewards are given, so a second request finds nothing to collect, and
    // the answer below shows no prayer.
    request.db().run("DELETE FROM prayer WHERE player = ?", request.player);
    // A hero who no longer exists gets nothing, but the prayer is closed all the same and a new
    // one can begin.
    if (auto hero = heroes::find(request, prayer->hero)) {
        // Another state than praying is left as it is. The hero is then moved into `teach`,
        // together with this change, and must not be used afterwards.
        if (hero->state() == HeroState::Pray)
            hero->base().set_state(HeroState::Idle);
        heroes::teach(request, *std::move(hero), expOf(prayer->activity));
    }
    // For an activity that has left the table no temple gift is put out, just as expOf then gives
    // 0.
    if (prayers().find(prayer->activity))
        templeGifts::putOut(request, prayer->activity);
    chat::announce(request, ChatType::SYSTEM_MESSAGE_CHAT, ChatCate::BlessingGift);
    request.reply(prayerRecord(request));
}

const DueKind praying{QueueType::MoonBayProQue, pushPrayer, pushPrayer};

const Feature prayerFeature{R"(
    CREATE TABLE IF NOT EXISTS prayer (
        player INTEGER PRIMARY KEY,
        hero INTEGER NOT NULL,
        instance INTEGER NOT NULL,
        activity INTEGER NOT NULL,
        timeID INTEGER NOT NULL,
        begin INTEGER NOT NULL,
        end INTEGER NOT NULL);
)",
                            {{{CMD_HERO_MODULE, CTS_GET_MOONBAY_PRAY_DATALIST}, handle(prayerRecord)},
                             {{CMD_HERO_MODULE, CTS_REQUEST_PRAY}, handle<MoonBayDataListPB>(pray)},
                             {{CMD_HERO_MODULE, CTS_GET_PRAY_REWARD}, handle<MoonBayDataListPB>(collect)}}};

}
