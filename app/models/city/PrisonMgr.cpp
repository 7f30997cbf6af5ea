/*
 * Sends the player's wishes about prisoners and ransoms to the host and takes in the prison
 * records and ransom demands it pushes. An execution spans several calls: ExecuteHero() raises
 * isKillHero_, and the next prison record shows the gains unless someone has taken the flag
 * through takeExecution() before. The prisoners are stored in the current city, and the altar's
 * gains are worked out from that city whenever they are asked for.
 */
#include "app/models/city/PrisonMgr.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/StateDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "proto/PrisonPB.pb.h"

#include <fmt/format.h>

namespace {

const ModuleMgr::StartsWithGame<PrisonMgr> starts;
// Reads the list anew at each call, so the share follows the altar's level, its state and the time
// left without a copy to keep up to date.
const BuffMgr::Adds altarShare{AdditionSource::Altar, [](int addid, auto) { return prisonMgr().GetExecuteBuffList().value(addid); }};

tutorial::PrisonRequestPB about(int prisoner)
{
    tutorial::PrisonRequestPB wish;
    wish.set_index(prisoner);
    setObjectId(wish.mutable_cityid(), cityMgr().id());
    return wish;
}

}

PrisonMgr::PrisonMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_CITY_MODULE, STC_UPDATE_PRISON_DATA, this, &PrisonMgr::UpdatePrisonData},
        {CMD_HERO_MODULE, STC_BE_BLACKMAILED, this, &PrisonMgr::tipExtortion},
    });
}

// Drops a pending execution and the kept demand, so that neither is carried over the reset.
void PrisonMgr::Refresh()
{
    isKillHero_ = false;
    extortion_.reset();
}

void PrisonMgr::ReleaseHero(int prisoner)
{
    CmdPB::ask<tutorial::PrisonRequestPB>(CMD_CITY_MODULE, CTS_RELEASE_HERO, about(prisoner));
}

void PrisonMgr::ExecuteHero(int prisoner)
{
    // Raised before the request goes out, so that it already stands when the new prison record
    // arrives.
    isKillHero_ = true;
    CmdPB::ask<tutorial::PrisonRequestPB>(CMD_CITY_MODULE, CTS_EXECUTED_HERO, about(prisoner), {}, [this](const tutorial::PrisonRequestPB& reply) {
        // Without this an execution that failed would leave the flag up, and the next prison
        // record, whatever its cause, would announce gains.
        isKillHero_ = false;
        ErrHandle::Handle(reply.err());
    });
}

void PrisonMgr::HeroExtortion(int prisoner)
{
    tutorial::BlackailHeroPB wish;
    wish.set_index(prisoner);
    setObjectId(wish.mutable_cityid(), cityMgr().id());
    CmdPB::ask<tutorial::BlackailHeroPB>(CMD_HERO_MODULE, CTS_BLACKMAIL_HERO, wish, [] {
        ErrHandle::PopupTip({.content = textOf("extortion_success")});
    });
}

void PrisonMgr::extortionPayment(std::int64_t captor, std::int64_t money, ObjectId hero)
{
    tutorial::BlackailHeroPB wish;
    wish.set_playerid(captor);
    setObjectId(wish.mutable_heroid(), hero);
    wish.set_money(money);
    CmdPB::ask<tutorial::BlackailHeroPB>(CMD_HERO_MODULE, CTS_PAYRANSOM, wish, {}, [](const tutorial::BlackailHeroPB& reply) {
        // Too little gold leads to the shop.
        ErrHandle::Handle(reply.err() == ErrDefine::Err_Not_Enough ? ErrDefine::Err_Shop_Cond : reply.err());
    });
}

void PrisonMgr::UpdatePrisonData(const std::shared_ptr<tutorial::CityDataPB>& push)
{
    CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    // The pointer to the prison part shares ownership of the whole push, so the record stays alive
    // as long as the city holds it. It has to be stored before the event and the tip, since both
    // lead to readers of the city's data.
    city->SetPrisonData({push, push->mutable_prisondata()});
    gViewEvent.dispatchEvent(event_refresh_prison_data{});
    if (takeExecution())
        showExecutionBuffs();
}

// What the altar adds after an execution, for a while. A ruined one adds nothing.
PairList PrisonMgr::GetExecuteBuffList() const
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const BuildingView altar = city ? city->GetBuildingLevel(Build_Cate::Build_Altar) : BuildingView{};
    // The level is tested first: without a city the view is empty, and the short circuit keeps the
    // null pointer from being used.
    if (altar.lv == 0 || city->GetExecutionBuffTime() <= 0)
        return {};
    PairList buffs;
    for (const auto& [addid, share] : BuildLT::GetExecuteBuff(Build_Cate::Build_Altar, altar.lv))
        buffs.set(addid, altar.blockState == BlockState::Paralysis ? 0 : share);
    return buffs;
}

void PrisonMgr::showExecutionBuffs() const
{
    const PairList buffs = GetExecuteBuffList();
    // Shares are fractions: 0.05 is shown as +5%. Fourteen digits hide the rounding noise of the
    // product, as 0.07 * 100 would otherwise show a tail after the 7.
    const auto gainOf = [](const Pair& buff) { return fmt::format("{} +{:.14g}%", DescriptionLT::GetName(buff.key), buff.value * 100); };
    if (!buffs.empty())
        ErrHandle::SureTip(
            {.title = textOf("prison_kill_get_buff_title"), .content = textOf("prison_kill_get_buff_tip") + "\n" + listText(buffs, gainOf)});
}

// Keeps the whole push for getExtorttionList(). A newer demand replaces the former, while one with
// an error leaves it in place.
void PrisonMgr::tipExtortion(const std::shared_ptr<tutorial::BlackailHeroPB>& push)
{
    if (push->err() == ErrDefine::Err_None)
        extortion_ = push;
    else
        ErrHandle::Handle(push->err());
}

PrisonMgr& prisonMgr()
{
    return gModuleMgr.sharedMgr<PrisonMgr>();
}
