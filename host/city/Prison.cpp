#include "host/city/Prison.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/hero/HeroFates.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/player/Players.h"
#include "proto/PrisonPB.pb.h"

#include <algorithm>

// Captured heroes: they go free by themselves after a day, are bought free by their owner, or die on the altar.
namespace {

constexpr int castleThatExecutes = 15;

using prison::Prisoner;

std::vector<Prisoner> prisonersOf(const Request& request)
{
    std::vector<Prisoner> prisoners;
    auto row = request.db().query("SELECT number, owner, hero, private, lv, since FROM prisoner WHERE captor = ? ORDER BY number",
                                  request.player);
    while (row.step())
        prisoners.push_back({row.get<int>(0),
                             row.get<PlayerId>(1),
                             {row.get<int>(2), row.get<int>(3)},
                             row.get<int>(4),
                             HostTime{row.get<std::int64_t>(5)}});
    return prisoners;
}

int levelOfPrison(const Request& request)
{
    return BuildingLogic::GetBuildingLevel(HostCity{request}, Build_Cate::Build_Prison);
}

std::chrono::seconds untilExecution(const Request& request)
{
    return std::chrono::seconds{BuildLT::GetExecutedReduction(Build_Cate::Build_Prison, levelOfPrison(request))};
}

void fill(Request& request, tutorial::CityDataPB& city)
{
    auto* prison = city.mutable_prisondata();
    if (const auto bonus = due::findKind(request, HostDueKind::AltarWorks))
        *prison->mutable_timeinfo() = bonus->info(request.now);
    for (const Prisoner& prisoner : prisonersOf(request)) {
        auto* record = prison->add_prisondata();
        record->set_index(prisoner.index);
        record->set_playerid(prisoner.owner);
        setObjectId(record->mutable_heroid(), prisoner.hero);
        record->set_herolv(prisoner.lv);
        *record->mutable_executedtime() = due::info(request.now, prisoner.since, prisoner.since + untilExecution(request));
        auto row = request.db().query("SELECT timeID FROM due WHERE player = ? AND kind = ? AND subject = ?", request.player, HostDueKind::SentenceEnds,
                                      prisoner.index);
        if (const auto sentence = row.step() ? due::find(request, row.get<std::int64_t>(0)) : std::nullopt)
            *record->mutable_releasetime() = due::info(request.now, sentence->begin, sentence->end);
    }
}
const CityPart part{fill};

void tell(Request& request)
{
    tutorial::CityDataPB push;
    setObjectId(push.mutable_cityid(), cityID);
    fill(request, push);
    request.push(CMD_CITY_MODULE, STC_UPDATE_PRISON_DATA, push);
}

// He leaves the prison, alive or not.
void letGo(Request& request, const Prisoner& prisoner, HeroState state)
{
    request.db().run("DELETE FROM prisoner WHERE captor = ? AND number = ?", request.player, prisoner.index);
    request.db().run("DELETE FROM due WHERE player = ? AND kind = ? AND subject = ?", request.player, HostDueKind::SentenceEnds, prisoner.index);
    Request owner = request.as(prisoner.owner);
    if (auto hero = heroes::find(owner, prisoner.hero)) {
        auto& base = hero->base();
        base.clear_capturedplayerid();
        base.clear_capturedcityid();
        base.clear_blackmailmoney();
        base.set_state(state);
        if (state == HeroState::Dead)
            heroes::bury(owner, *hero);
        else
            heroes::update(owner, *hero);
    }
    tell(request);
}

void sentenceServed(Request& request, const Due& due)
{
    if (const auto prisoner = prison::find(request, static_cast<int>(due.subject)))
        letGo(request, *prisoner, HeroState::Idle);
}
const DueKind sentence{HostDueKind::SentenceEnds, sentenceServed};
const DueKind bonus{HostDueKind::AltarWorks, [](Request& request, const Due&) { tell(request); }};

Prisoner asked(const Request& request, int index, int action)
{
    const auto prisoner = prison::find(request, index);
    if (!prisoner) {
        tutorial::PrisonRequestPB answer;
        answer.set_index(index);
        request.refuse(action, answer, ErrDefine::Err_Not_Hero);
    }
    return *prisoner;
}

void release(Request& request, const tutorial::PrisonRequestPB& wish)
{
    letGo(request, asked(request, wish.index(), STC_RELEASE_HERO_BACK), HeroState::Idle);
    request.reply(STC_RELEASE_HERO_BACK, wish);
}

void execute(Request& request, const tutorial::PrisonRequestPB& wish)
{
    const Prisoner prisoner = asked(request, wish.index(), STC_EXECUTED_HERO_BACK);
    const HostCity city{request};
    if (city.castleLevel() < castleThatExecutes || request.now + std::chrono::seconds{1} < prisoner.since + untilExecution(request))
        request.refuse(STC_EXECUTED_HERO_BACK, wish, ErrDefine::Err_Building_State);
    const int altar = BuildingLogic::GetBuildingLevel(city, Build_Cate::Build_Altar);
    if (const std::chrono::seconds time{BuildLT::GetBuffTime(Build_Cate::Build_Altar, altar)}; altar > 0 && time.count() > 0) {
        due::dropAll(request, HostDueKind::AltarWorks);
        due::begin(request, HostDueKind::AltarWorks, time);
    }
    letGo(request, prisoner, HeroState::Dead);
    request.reply(STC_EXECUTED_HERO_BACK, wish);
}

void askRansom(Request& request, const tutorial::BlackailHeroPB& wish)
{
    const Prisoner prisoner = asked(request, wish.index(), STC_BLACKMAIL_HERO_BACK);
    Request owner = request.as(prisoner.owner);
    if (auto hero = heroes::find(owner, prisoner.hero)) {
        hero->base().set_blackmailmoney(HeroFates::ransom(prisoner.lv));
        heroes::update(owner, *hero);
        tutorial::BlackailHeroPB notice;
        notice.set_playerid(request.player);
        setObjectId(notice.mutable_heroid(), prisoner.hero);
        notice.set_money(hero->base().blackmailmoney());
        owner.push(CMD_HERO_MODULE, STC_BE_BLACKMAILED, notice);
    }
    request.reply(STC_BLACKMAIL_HERO_BACK, wish);
}

void payRansom(Request& request, const tutorial::BlackailHeroPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(STC_PAYRANSOM_BACK, wish, err); };
    const auto hero = heroes::find(request, toObjectId(wish.heroid()));
    if (!hero || hero->state() != HeroState::BeCaptured || hero->base().blackmailmoney() <= 0)
        refuse(ErrDefine::Err_Not_Hero);
    const auto ransom = static_cast<double>(hero->base().blackmailmoney());
    if (!Goods{request}.pay(objectCateID::GOLD, ransom))
        refuse(ErrDefine::Err_Not_Enough);
    Request captor = request.as(hero->base().capturedplayerid());
    Goods{captor}.change(objectCateID::GOLD, ransom);
    for (const Prisoner& prisoner : prisonersOf(captor))
        if (prisoner.owner == request.player && prisoner.hero == hero->id)
            letGo(captor, prisoner, HeroState::Idle);
    request.reply(STC_PAYRANSOM_BACK, wish);
}

double fromAltar(const Request& request, int addid, std::span<const ObjectId>)
{
    if (!due::findKind(request, HostDueKind::AltarWorks))
        return 0;
    const HostCity city{request};
    const auto altar = BuildingLogic::GetBuildingPrivateID(city, Build_Cate::Build_Altar);
    if (altar.lv == 0 || altar.blockState == BlockState::Paralysis)
        return 0;
    return BuildLT::GetExecuteBuff(Build_Cate::Build_Altar, altar.lv).value(addid);
}
const AdditionShare altarShare{AdditionSource::Altar, fromAltar};

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS prisoner (
        captor INTEGER NOT NULL,
        number INTEGER NOT NULL,
        owner INTEGER NOT NULL,
        hero INTEGER NOT NULL,
        private INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        since INTEGER NOT NULL,
        PRIMARY KEY (captor, number)) WITHOUT ROWID;
)",
                      {{{CMD_CITY_MODULE, CTS_RELEASE_HERO}, handle(release)},
                       {{CMD_CITY_MODULE, CTS_EXECUTED_HERO}, handle(execute)},
                       {{CMD_HERO_MODULE, CTS_BLACKMAIL_HERO}, handle(askRansom)},
                       {{CMD_HERO_MODULE, CTS_PAYRANSOM}, handle(payRansom)}}};

} // namespace

namespace prison {

std::optional<Prisoner> find(const Request& request, int index)
{
    for (const Prisoner& prisoner : prisonersOf(request))
        if (prisoner.index == index)
            return prisoner;
    return std::nullopt;
}

bool capture(Request& captor, PlayerId owner, ObjectId heroID)
{
    Request loser = captor.as(owner);
    auto hero = heroes::find(loser, heroID);
    const int lv = levelOfPrison(captor);
    const auto prisoners = prisonersOf(captor);
    if (!hero || hero->state() == HeroState::BeCaptured || static_cast<int>(prisoners.size()) >= BuildLT::GetCapturedCount(Build_Cate::Build_Prison, lv) ||
        hero->lv() > BuildLT::GetCapturedMaxLv(Build_Cate::Build_Prison, lv))
        return false;
    const int number = prisoners.empty() ? 1 : prisoners.back().index + 1;
    captor.db().run("INSERT INTO prisoner (captor, number, owner, hero, private, lv, since) VALUES (?, ?, ?, ?, ?, ?, ?)", captor.player,
                    number, owner, heroID.ObjectID, heroID.PrivateID, hero->lv(), captor.now.count());
    due::begin(captor, HostDueKind::SentenceEnds, std::chrono::seconds{BuildLT::GetCapturedTime(Build_Cate::Build_Prison, lv)}, number);
    hero->base().set_state(HeroState::BeCaptured);
    hero->base().set_capturedplayerid(captor.player);
    setObjectId(hero->base().mutable_capturedcityid(), cityID);
    heroes::update(loser, *hero);
    players::introduce(captor, owner);
    tell(captor);
    return true;
}

}
