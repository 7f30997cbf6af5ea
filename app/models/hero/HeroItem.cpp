/*
 * Answers questions about one hero from a shared record, with level, experience and power kept
 * apart for his two lines. take() puts in a new record and restarts the countdowns, and the
 * getters read it directly. His post comes from the current city, or from setOthersPost() if he
 * belongs to somebody else; his equipment is looked up under his owner's id.
 */
#include "app/models/hero/HeroItem.h"

#include "app/config/DescriptionLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineHero.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/hero/HeroAdditions.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"

#include <algorithm>
#include <cmath>

void HeroItem::take(std::shared_ptr<tutorial::HeroData> data)
{
    data_ = std::move(data);
    int timer = 0;
    // The times are read from data_, so the record is replaced before this. Each timer is stopped
    // even if the new record has no such time, or the old countdown would run on.
    for (const TimeInfoPtr& time : {adventure(), revival(), liveSkillTime()}) {
        timers_[timer].removeTime();
        if (isRunning(time))
            timers_[timer].start(time);
        ++timer;
    }
}

std::string HeroItem::name() const
{
    if (data_->heroname().flag())
        return functionCommon::KillSign(data_->heroname().namestr());
    return DescriptionLT::GetName(ObjectID_);
}

int HeroItem::post() const
{
    if (owner_ != 0)
        return othersPost_;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // The first post that lists him wins; without a city, or on none of these lists, he is a
    // civilian.
    for (const int post : {City_Position::Commander, City_Position::Aediles, City_Position::Vindicator})
        if (city && std::ranges::count(city->GetHeroListByPosition(post), id()) > 0)
            return post;
    return City_Position::Civilian;
}

int HeroItem::lv(HeroLine line) const
{
    return line == HeroLine::Leader ? data_->baseproperty().lv() : data_->baseproperty().pvelv();
}

std::int64_t HeroItem::exp(HeroLine line) const
{
    return line == HeroLine::Leader ? data_->baseproperty().exp() : data_->baseproperty().pveexp();
}

std::optional<std::int64_t> HeroItem::neededExp(HeroLine line) const
{
    if (line == HeroLine::Trials)
        return HeroLT::GetPveHeroExpByLv(lv(line));
    return lv(line) < WholeDefine::HeroMaxLv ? std::optional<std::int64_t>(HeroLT::GetHeroExp(lv(line))) : std::nullopt;
}

std::int64_t HeroItem::power(HeroLine line) const
{
    // The leader's power stands in the record, while that for the trials is reckoned from
    // figures() and rounded down: 1234.9 gives 1234.
    return line == HeroLine::Leader ? data_->baseproperty().equipmentpow() : static_cast<std::int64_t>(std::floor(HeroPower::power(figures())));
}

HeroPower::TrialHero HeroItem::figures() const
{
    const auto& equipment = equipCardMgr();
    return HeroPower::trialHero(*data_, [&](const tutorial::ObjectID& worn) {
        const auto piece = equipment.GetEquipInfo(toObjectId(worn), owner_);
        return piece ? piece->equiplayer() : int{ObjectNewColor::NEW_WHITE};
    });
}

double HeroItem::addition(int addid) const
{
    const auto& equipment = equipCardMgr();
    return HeroAdditions::of(*data_, post(), addid, [&](ObjectId worn) { return equipment.GetEquipInfo(worn, owner_).get(); });
}

TimeInfoPtr HeroItem::part(bool isThere, TimeInfo* timeInfo) const
{
    // The pointer shares ownership of the whole record, so a time handed out stays valid after
    // take() has put in another one.
    return isThere ? TimeInfoPtr{data_, timeInfo} : nullptr;
}

TimeInfoPtr HeroItem::adventure() const
{
    return part(state() == HeroState::Expore, data_->mutable_baseproperty()->mutable_exploretime());
}

TimeInfoPtr HeroItem::revival() const
{
    return part(state() == HeroState::Dead, data_->mutable_baseproperty()->mutable_revivetime());
}

TimeInfoPtr HeroItem::liveSkillTime() const
{
    // Entry 0 may be touched only after liveSkill() has found one.
    return liveSkill() ? part(true, data_->mutable_liveskillsoltdatalist(0)->mutable_skilldata()->mutable_timeinfo()) : nullptr;
}

const tutorial::HeroSkillDataPB* HeroItem::liveSkill() const
{
    return data_->liveskillsoltdatalist_size() > 0 ? &data_->liveskillsoltdatalist(0).skilldata() : nullptr;
}

bool HeroItem::needsPost(int other) const
{
    const auto* const skill = liveSkill();
    if (!skill || !skill->alive())
        return false;
    const auto& posts = HeroLT::GetSkillDataPosCond(skill->skillid());
    // With posts 1 and 2 for the skill and the hero on 1, a move to 3 gives true and a move to 2
    // gives false.
    return std::ranges::count(posts, post()) > 0 && std::ranges::count(posts, other) == 0;
}
