#include "app/models/city/PrisonMgr.h"

#include "app/command/citybuildingcmd.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/StateDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "proto/PrisonPB.pb.h"

#include <fmt/format.h>

namespace {

const ModuleMgr::StartsWithGame<PrisonMgr> starts;
const BuffMgr::Adds altarShare{AdditionSource::Altar,
                               [](int addid, auto) { return gModuleMgr.sharedMgr<PrisonMgr>().GetExecuteBuffList().value(addid); }};

ObjectId currentCity()
{
    return gModuleMgr.sharedMgr<CityMgr>().id();
}

}

PrisonMgr::PrisonMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_CITY_MODULE, STC_RELEASE_HERO_BACK, this, &PrisonMgr::PrisonerRsp},
        {CMD_CITY_MODULE, STC_EXECUTED_HERO_BACK, this, &PrisonMgr::PrisonerRsp},
        {CMD_CITY_MODULE, STC_UPDATE_PRISON_DATA, this, &PrisonMgr::UpdatePrisonDataRsp},
        {CMD_HERO_MODULE, STC_BLACKMAIL_HERO_BACK, this, &PrisonMgr::HeroExtortionRsp},
        {CMD_HERO_MODULE, STC_PAYRANSOM_BACK, this, &PrisonMgr::extortionPaymentRsp},
        {CMD_HERO_MODULE, STC_BE_BLACKMAILED, this, &PrisonMgr::tipExtortionRsp},
    });
}

void PrisonMgr::Refresh()
{
    isKillHero_ = false;
    extortion_.reset();
}

void PrisonMgr::ReleaseHero(int prisoner)
{
    citybuildingcmd::sendReleaseHero(currentCity(), prisoner);
}

void PrisonMgr::ExecuteHero(int prisoner)
{
    isKillHero_ = true;
    citybuildingcmd::sendExecuteHero(currentCity(), prisoner);
}

void PrisonMgr::HeroExtortion(int prisoner)
{
    citybuildingcmd::sendHeroExtortion(currentCity(), prisoner);
}

void PrisonMgr::extortionPayment(std::int64_t captor, std::int64_t money, ObjectId hero)
{
    citybuildingcmd::sendHeroExtortionPayment(captor, hero, money);
}

void PrisonMgr::PrisonerRsp(const tutorial::PrisonRequestPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        isKillHero_ = false;
    ErrHandle::Handle(reply.err());
}

void PrisonMgr::UpdatePrisonDataRsp(const std::shared_ptr<tutorial::CityDataPB>& push)
{
    CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    if (!city)
        return;
    city->SetPrisonData({push, push->mutable_prisondata()});
    if (std::exchange(isKillHero_, false))
        showExecutionBuffs();
    gViewEvent.dispatchEvent(event_refresh_prison_data{});
}

// What the altar adds after an execution, for a while. A ruined one adds nothing.
PairList PrisonMgr::GetExecuteBuffList() const
{
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    const BuildingView altar = city ? city->GetBuildingLevel(Build_Cate::Build_Altar) : BuildingView{};
    if (altar.lv == 0 || city->GetExecutionBuffTime() <= 0)
        return {};
    PairList buffs;
    for (const auto& [addid, share] : BuildLT::GetExecuteBuff(Build_Cate::Build_Altar, altar.lv))
        buffs.set(addid, altar.blockState == BlockState::Paralysis ? 0 : share);
    return buffs;
}

void PrisonMgr::showExecutionBuffs() const
{
    std::string buffs;
    for (const auto& [addid, share] : GetExecuteBuffList()) {
        buffs += buffs.empty() ? "" : ", ";
        buffs += fmt::format("{} +{:.14g}%", DescriptionLT::GetName(addid), share * 100);
    }
    if (!buffs.empty())
        ErrHandle::SureTip({.title = textOf("prison_kill_get_buff_title"),
                            .content = textOf("prison_kill_get_buff_tip") + "\n" + buffs});
}

void PrisonMgr::HeroExtortionRsp(const tutorial::BlackailHeroPB& reply)
{
    if (reply.err() == ErrDefine::Err_None)
        ErrHandle::PopupTip({.content = textOf("extortion_success")});
    else
        ErrHandle::Handle(reply.err());
}

void PrisonMgr::extortionPaymentRsp(const tutorial::BlackailHeroPB& reply)
{
    // Too little gold leads to the shop.
    ErrHandle::Handle(reply.err() == ErrDefine::Err_Not_Enough ? ErrDefine::Err_Shop_Cond : reply.err());
}

void PrisonMgr::tipExtortionRsp(const std::shared_ptr<tutorial::BlackailHeroPB>& push)
{
    if (push->err() == ErrDefine::Err_None)
        extortion_ = push;
    else
        ErrHandle::Handle(push->err());
}
