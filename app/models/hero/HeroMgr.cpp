#include "app/models/hero/HeroMgr.h"

#include "app/component/events/HeroEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/Additions.h"
#include "app/logic/hero/HeroPower.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/vip/OwnVip.h"
#include "engine/Preferences.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>

using namespace std::chrono_literals;

namespace {

const ItemCenter::Receives<HeroMgr> receives{{objectCateID::HERO}};
const BuffMgr::Adds additions{
    AdditionSource::Heroes, [](int addid, std::span<const ObjectId> leaders) { return heroMgr().GetPercentage(addid, leaders); }};
const StartRequest tavernAndPoints(StartStep::Heroes, [] {
    heroMgr().ReqHeroTarvenInfo();
    CmdPB::ask(CMD_HERO_MODULE, CTS_REQUEST_PVESKILLPOINT_DATA);
});

tutorial::HeroData wish(ObjectId hero)
{
    tutorial::HeroData data;
    setObjectId(data.mutable_object(), hero);
    return data;
}

// Answers change nothing: the hero has come before them.
void ask(int question, const tutorial::HeroData& hero)
{
    CmdPB::ask<tutorial::HeroData>(CMD_HERO_MODULE, question, hero);
}

void askForSlot(int question, ObjectId hero, int slot, HeroLogic::SlotKind kind)
{
    tutorial::HeroData data = wish(hero);
    (kind == HeroLogic::SlotKind::Live ? data.add_liveskillsoltdatalist() : data.add_skillsoltdatalist())->set_index(slot);
    ask(question, data);
}

void askToLearn(int question, ObjectId id, int skill)
{
    tutorial::HeroData data = wish(id);
    data.mutable_skilllist()->add_skilldata()->set_key(skill);
    CmdPB::ask<tutorial::HeroData>(CMD_HERO_MODULE, question, data, [id, skill] {
        if (const HeroItem* const hero = heroMgr().GetHeroItemByID(id))
            screens().showToast({.type = InfoType::SkillUp, .objectID = skill, .value = HeroLogic::learned(hero->data().skilllist(), skill)});
    });
}

} // namespace

HeroMgr::HeroMgr(Svrconn& svrconn)
    : tavern_(svrconn, CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_INFO), trialPoints_(svrconn, CMD_HERO_MODULE, CTS_REQUEST_PVESKILLPOINT_DATA)
{
    const auto tellOfTavern = [this] {
        dispatchModuleEvent({HeroEvent::Tavern});
        gViewEvent.dispatchEvent(event_hero_recruit_info{});
    };
    tavernCame_ = tavern_.came().connect([this, tellOfTavern](bool) {
        tellOfTavern();
        // The next free round is news, too.
        if (const std::int64_t wait = tavern_ ? tavern_.left(tavern_->cdtime()) : 0; wait > 0)
            nextRound_ = engine::scheduler().after(std::chrono::seconds{wait + 1}, tellOfTavern);
    });
    pointsCame_ = trialPoints_.came().connect([this](bool) { dispatchModuleEvent({HeroEvent::TrialPoints}); });
    // VIP leaves room for more points, and the host reckons them when it is asked.
    const auto askPoints = [this] {
        if (trialPoints_)
            trialPoints_.ask();
    };
    vipLevel_ = playerMgr().addObjectIDEventListener(objectCateID::VIP_LV, 0, askPoints);
    vipTime_ = buffMgr().addModuleEventListener([askPoints](const BuffEvent& event) {
        if (event.addPropertyID == PropertyAdditionID::VipActiveBuff)
            askPoints();
    });
    seals_ = itemCenter().PIECES_GAINED.connect([this](ObjectId seal, int cate) {
        if (cate == objectCateID::HERO_PIECE)
            noteSeals(seal.ObjectID);
    });

    callbacks_ = svrconn.addcmdcbtable({
        {CMD_HERO_MODULE, STC_UPDATE_PVESKILLPOINT_TOCLIENT, this, &HeroMgr::UpdatePveSkillPoint},
        {CMD_CITY_MODULE, answerOf(CTS_SET_CITY_POSITION), this, &HeroMgr::takePost},
    });
}

void HeroMgr::Refresh()
{
    leaders_.clear();
    trials_.clear();
    herolist_.clear();
    others_.clear();
    growth_.clear();
    hasRead_ = false;
    skillNews_.reset();
    ransoms_.clear();
    nextRound_.end();
    tavern_.forget();
    trialPoints_.forget();
}

// A hero whom somebody looks at may be told anew: he stays the same item.
void HeroMgr::AddData(const StoreRecord& record)
{
    const ObjectId id = toObjectId(record->objectid());
    auto& items = itemMgr();
    auto& hero = herolist_[id];
    if (!hero) {
        hero = std::make_unique<HeroItem>(id);
        items.AddItem(id, 1);
    }
    hero->take({record, record->mutable_herodata()});
    sort();
    // Somebody may have asked for a ransom meanwhile.
    if (hero->state() == HeroState::BeCaptured && hero->data().baseproperty().blackmailmoney() > 0)
        ransoms_.push_back(
            engine::scheduler().after(10s, [name = hero->name()] { screens().showToast({.type = InfoType::Extortion, .name = name}); }));
    dispatchModuleEvent({HeroEvent::Joined, id});
}

void HeroMgr::UpdateData(const StoreRecord& record)
{
    const ObjectId id = toObjectId(record->objectid());
    const auto found = herolist_.find(id);
    if (found == herolist_.end())
        return;
    HeroItem& hero = *found->second;
    const tutorial::HeroData before = hero.data();
    hero.take({record, record->mutable_herodata()});
    sort();
    noteGrowth(before, hero);

    if (!HeroLogic::mayGrow(before) && HeroLogic::mayGrow(hero.data())) {
        const bool wasDead = before.baseproperty().state() == HeroState::Dead;
        if (wasDead && id == called_)
            called_ = {};  // the cemetery tells of him
        else
            screens().showToast({.type = wasDead ? InfoType::HeroRevive : InfoType::HeroFreed, .objectID = id.ObjectID, .name = hero.name()});
        engine::preferences().set(newHeroKey, id.ObjectID);  // somebody may have taken his place
    }
    const auto ransom = hero.data().baseproperty().blackmailmoney();
    if (hero.state() == HeroState::BeCaptured && ransom > 0 && ransom != before.baseproperty().blackmailmoney())
        screens().showToast({.type = InfoType::Extortion, .name = hero.name()});
    dispatchModuleEvent({HeroEvent::Changed, id});
    playerMgr().dispatchIDEvent(id);
    if (hero.data().skilllist().skillpoint() != before.skilllist().skillpoint())
        mainNews().refresh(MainPart::Head);
}

// The trials' own levels are celebrated when the player asked for them, not after every battle.
void HeroMgr::noteGrowth(const tutorial::HeroData& before, const HeroItem& hero)
{
    const auto& was = before.baseproperty();
    const auto& is = hero.data().baseproperty();
    if (is.pvelayer() > was.pvelayer() || is.pvestar() > was.pvestar())
        ROSE.dispatch({HeroLine::Trials, hero.id(), before});
    const bool hasRead = std::exchange(hasRead_, false);
    if (hero.lv(HeroLine::Leader) > was.lv())
        celebrate({HeroLine::Leader, hero.id(), before, hasRead});
    else if (hasRead && hero.lv(HeroLine::Trials) > was.pvelv())
        celebrate({HeroLine::Trials, hero.id(), before, hasRead});
}

// Whoever rises again before his turn has come is celebrated once, for all that he has gained.
void HeroMgr::celebrate(HeroGrowth growth)
{
    const bool waits = std::ranges::any_of(growth_, [&](const HeroGrowth& other) { return other.hero == growth.hero && other.line == growth.line; });
    if (!waits)
        growth_.push_back(std::move(growth));
    gViewEvent.dispatchEvent(event_pop_hero_up_back{});
}

// Whether a skill of his could open or grow with the seals that are there now.
static bool canImproveSkill(const HeroItem* hero)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city || !hero || !HeroLogic::mayGrow(hero->data()))
        return false;
    const HeroLogic::Means means{*city, hero->data()};
    const auto mayGrow = [&](const auto& slots, HeroLogic::SlotKind kind) {
        return std::ranges::any_of(slots, [&](const auto& slot) {
            return HeroLogic::isMet(means, HeroLogic::nextSlotSkill(hero->data(), slot.index(), kind));
        });
    };
    return HeroLogic::isMet(means, HeroLogic::nextSlot(hero->data())) || mayGrow(hero->data().skillsoltdatalist(), HeroLogic::SlotKind::Passive) ||
           mayGrow(hero->data().liveskillsoltdatalist(), HeroLogic::SlotKind::Live);
}

void HeroMgr::noteSeals(int seal)
{
    const HeroItem* const hero = ofKind(HeroLT::GetHeroObjectIDByPieceId(seal).value_or(0));
    if (!canImproveSkill(hero))
        return;
    skillNews_ = hero->id();
    gViewEvent.dispatchEvent(event_open_hero_skill_layer{});
}

// Whoever has spent the seals meanwhile needs no news of them.
std::optional<ObjectId> HeroMgr::takeSkillNews()
{
    const std::optional<ObjectId> hero = std::exchange(skillNews_, {});
    return hero && canImproveSkill(GetHeroItemByID(*hero)) ? hero : std::nullopt;
}

bool HeroMgr::RemoveFristHeroUpInfo()
{
    if (growth_.empty())
        return false;
    growth_.pop_front();
    return true;
}

// Nobody learns in a neighbour's prison.
static bool hasSkillPoints(const HeroItem* hero)
{
    return hero->data().skilllist().skillpoint() > 0 && HeroLogic::mayGrow(hero->data());
}

int HeroMgr::heroWithSkillPoints() const
{
    const auto found = std::ranges::find_if(leaders_, hasSkillPoints);
    return found == leaders_.end() ? 0 : (*found)->GetObjectID();
}

void HeroMgr::sort()
{
    leaders_.clear();
    for (const auto& [id, hero] : herolist_)
        leaders_.push_back(hero.get());
    trials_ = leaders_;
    const auto lower = [](const HeroItem* hero) { return -hero->GetObjectID(); };
    std::ranges::stable_sort(leaders_, std::ranges::greater{}, [&](const HeroItem* hero) {
        return std::pair{hero->lv(HeroLine::Leader), lower(hero)};
    });
    std::ranges::stable_sort(trials_, std::ranges::greater{}, [&](const HeroItem* hero) {
        const auto& base = hero->data().baseproperty();
        return std::tuple{base.pvelv(), base.pvelayer(), base.pvestar(), lower(hero)};
    });
}

const HeroItem* HeroMgr::GetHeroItemByID(ObjectId hero) const
{
    const auto found = herolist_.find(hero);
    return found == herolist_.end() ? nullptr : found->second.get();
}

const HeroItem* HeroMgr::ofKind(int kind) const
{
    const auto found = std::ranges::find(leaders_, kind, &HeroItem::GetObjectID);
    return found == leaders_.end() ? nullptr : *found;
}

HeroMgr::Heroes HeroMgr::GetHeroListByState(HeroState state) const
{
    Heroes found;
    std::ranges::copy_if(leaders_, std::back_inserter(found), [=](const HeroItem* hero) { return hero->state() == state; });
    return found;
}

HeroMgr::Heroes HeroMgr::GetExporeHeroList() const
{
    Heroes found = GetHeroListByState(HeroState::Expore);
    for (const HeroItem* hero : GetHeroListByState(HeroState::Idle))
        if (hero->post() == City_Position::Commander)
            found.push_back(hero);
    return found;
}

// The host sends the same ones to defend a place in the arena.
std::vector<ObjectId> HeroMgr::strongestTeam() const
{
    constexpr std::size_t mostHeroes = 5;
    Heroes strongest = trials_;
    const auto isFree = [](const HeroItem* hero) { return HeroLogic::mayGrow(hero->data()); };
    if (std::ranges::any_of(strongest, isFree))
        std::erase_if(strongest, std::not_fn(isFree));
    std::ranges::sort(strongest, std::greater{}, [](const HeroItem* hero) { return std::pair{hero->power(HeroLine::Trials), -hero->GetObjectID()}; });
    strongest.resize(std::min(strongest.size(), mostHeroes));
    std::vector<ObjectId> team;
    std::ranges::transform(strongest, std::back_inserter(team), &HeroItem::id);
    return team;
}

int HeroMgr::GetMaxHeroLV() const
{
    return leaders_.empty() ? 0 : leaders_.front()->lv(HeroLine::Leader);
}

double HeroMgr::GetPercentage(int addid, std::span<const ObjectId> heroes) const
{
    double total = 0;
    for (const ObjectId id : heroes)
        if (const HeroItem* const hero = GetHeroItemByID(id))
            total += hero->addition(addid);
    return total;
}

std::int64_t HeroMgr::getHeroPvpPower() const
{
    std::int64_t total = 0;
    for (const HeroItem* hero : leaders_)
        total += HeroPower::leaderPower(hero->power(HeroLine::Leader), hero->lv(HeroLine::Leader));
    return total;
}

const HeroItem* HeroMgr::otherHero(std::int64_t player, ObjectId hero)
{
    const Other& other = others_[player].items[hero];
    if (other.age.isOld())
        askForOther(player, hero);
    return other.item.get();
}

void HeroMgr::askForOther(std::int64_t player, ObjectId hero)
{
    others_[player].items[hero].age.renew();
    tutorial::HeroDetailPB question;
    question.set_playerid(player);
    setObjectId(question.mutable_heroid(), hero);
    const auto take = [this](const std::shared_ptr<tutorial::HeroDetailPB>& reply) {
        takeOther(reply->playerid(), reply, *reply);
        dispatchModuleEvent({HeroEvent::Others});
    };
    // Old letters name heroes who have gone: that is no news.
    CmdPB::ask<tutorial::HeroDetailPB>(CMD_HERO_MODULE, CTS_OTHER_HEOR_DATA, question, take, [] {});
}

const HeroItem* HeroMgr::takeOther(std::int64_t player, const std::shared_ptr<void>& reply, tutorial::HeroDetailPB& detail)
{
    equipCardMgr().AddOtherEquipData(detail);
    const ObjectId id = toObjectId(detail.heroid());
    Other& other = others_[player].items[id];
    other.age.renew();
    if (!other.item)
        other.item = std::make_unique<HeroItem>(id, player);
    other.item->take({reply, detail.mutable_herodata()});
    other.item->setOthersPost(detail.post());
    return other.item.get();
}

const HeroMgr::Heroes* HeroMgr::otherHeroes(std::int64_t player)
{
    Others& others = others_[player];
    if (others.age.isOld()) {
        others.age.renew();
        tutorial::HeroDetailListPB question;
        question.set_playerid(player);
        CmdPB::ask<tutorial::HeroDetailListPB>(CMD_HERO_MODULE, CTS_OTHER_HEORLIST_DATA, question,
                                               [this](const std::shared_ptr<tutorial::HeroDetailListPB>& reply) { takeOthers(reply); });
    }
    return others.heroes ? &*others.heroes : nullptr;
}

void HeroMgr::takeOthers(const std::shared_ptr<tutorial::HeroDetailListPB>& reply)
{
    Heroes& heroes = others_[reply->playerid()].heroes.emplace();
    for (auto& detail : *reply->mutable_herolist())
        heroes.push_back(takeOther(reply->playerid(), reply, detail));
    std::ranges::stable_sort(heroes, std::ranges::greater{}, [](const HeroItem* hero) { return hero->lv(HeroLine::Leader); });
    dispatchModuleEvent({HeroEvent::Others});
}

HeroMgr::TrialPoints HeroMgr::getPveSkillPointData() const
{
    TrialPoints points{.limit = HeroLT::GetPveHeroLimitPointAddVip(ownVip::level(), ownVip::IsVipActive()),
                       .price = HeroLT::GetPveHeroPointBuyMoney(1)};
    if (!trialPoints_)
        return points;
    points.count = trialPoints_->curpoint();
    points.bought = trialPoints_->buysum();
    points.price = HeroLT::GetPveHeroPointBuyMoney(static_cast<int>(points.bought) + 1);
    const std::int64_t interval = HeroLT::GetPveHeroPointRefreshTime().count();
    const std::int64_t remaining = trialPoints_->recovertimeinfo().remaining();
    if (remaining <= 0)
        return points;
    // Some may have come back since the host told of them.
    constexpr std::int64_t longAgo = 1'000'000'000;
    const std::int64_t gone = longAgo - trialPoints_.left(longAgo);
    const std::int64_t back = gone < remaining ? 0 : 1 + (gone - remaining) / interval;
    points.count = std::max(points.count, std::min(points.limit, points.count + back));
    points.nextIn = points.count >= points.limit ? 0 : remaining + back * interval - gone;
    return points;
}

// Points that came as goods. How many there are now is told apart.
void HeroMgr::UpdatePveSkillPoint(const tutorial::UpdadeSkillPointPB& news)
{
    std::vector<Gain> gains;
    for (const auto& gain : news.reward())
        gains.push_back({static_cast<int>(gain.key()), gain.value()});
    itemCenter().tellGains(gains, news.systemcate());
}

void HeroMgr::sendBuyPveSkillPoint()
{
    CmdPB::ask<tutorial::RecoverSkillPointPB>(CMD_HERO_MODULE, CTS_BUY_PVESKILLPOINT);
}

std::int64_t HeroMgr::GetFreeRecruitNum() const
{
    return tavern_ && tavern_.left(tavern_->cdtime()) == 0 ? tavern_->free() : 0;
}

void HeroMgr::ReqRecruitOnce(int type, bool isFree)
{
    tutorial::RecruitOnce round;
    round.set_type(type);
    round.set_free(isFree);
    CmdPB::ask<tutorial::RecruitOnce>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_ONCE, round);
}

void HeroMgr::ReqRecruitContinuous(int type)
{
    tutorial::RecruitContinuous rounds;
    rounds.set_type(type);
    CmdPB::ask<tutorial::RecruitContinuous>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_CONTINUOUS, rounds);
}

void HeroMgr::ReqExtraRecruitReward()
{
    CmdPB::ask<tutorial::ExtraRecruitReward>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_GET_EXTRA_RECRUIT_REWARD);
}

void HeroMgr::ReqExploreHero(ObjectId hero)
{
    tutorial::ExploreHero adventure;
    setObjectId(adventure.mutable_heroid(), hero);
    CmdPB::ask<tutorial::ExploreHero>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_HERO_EXPLORE, adventure);
}

void HeroMgr::cancelAdventure(ObjectId id)
{
    const HeroItem* const hero = GetHeroItemByID(id);
    if (const TimeInfoPtr time = hero ? hero->adventure() : nullptr)
        timeQueueMgr().CancelTimeQueue(time->timeid());
}

int HeroMgr::adventuresAtOnce() const
{
    const int lv = ownCity().GetBuildingLevel(Build_Cate::Build_Pub).lv;
    return lv > 0 ? BuildLT::GetPubExploreHeroNum(Build_Cate::Build_Pub, lv) : 0;
}

void HeroMgr::UpgradeSkill(ObjectId hero, int skill)
{
    askToLearn(CTS_UPGRADE_SKILL, hero, skill);
}

void HeroMgr::UpgradeAllSkill(ObjectId hero, int skill)
{
    askToLearn(CTS_UPGRADE_SKILL_ONECLICK, hero, skill);
}

void HeroMgr::ResetSkillPoint(ObjectId hero, int goodToBuy)
{
    tutorial::HeroData data = wish(hero);
    if (goodToBuy != 0)
        data.set_shopid(goodToBuy);
    ask(goodToBuy != 0 ? CTS_BUYUSE_RESET_SKILL_POINT : CTS_RESET_SKILL_POINT, data);
}

void HeroMgr::ReqUnlockSkill(ObjectId hero)
{
    ask(CTS_UNLOCK_SKILL_SLOT, wish(hero));
}

void HeroMgr::ReqRefreshSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind)
{
    askForSlot(CTS_REFRESH_SKILL, hero, slot, kind);
}

void HeroMgr::ReqReplaceSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind)
{
    askForSlot(CTS_REPLACE_SKILL, hero, slot, kind);
}

void HeroMgr::ReqUpdateSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind)
{
    askForSlot(CTS_UP_SKILL, hero, slot, kind);
}

void HeroMgr::ReqAliveSkill(ObjectId hero)
{
    askForSlot(CTS_ALIVE_SKILL, hero, 1, HeroLogic::SlotKind::Live);
}

void HeroMgr::ReqCancelSkill(ObjectId hero)
{
    askForSlot(CTS_CANCEL_SKILL, hero, 1, HeroLogic::SlotKind::Live);
}

void HeroMgr::ReqBuymagic(ObjectId hero)
{
    ask(CTS_BUY_MAGIC, wish(hero));
}

void HeroMgr::sendUpgradePveHerolayer(ObjectId hero)
{
    ask(CTS_UPGRADE_PVEHEROLAYER, wish(hero));
}

void HeroMgr::sendUpgradePveHerostar(ObjectId hero)
{
    ask(CTS_UPGRADE_PVEHEROSTAR, wish(hero));
}

void HeroMgr::sendUpgradePveHeroSkill(ObjectId hero, int skill)
{
    tutorial::HeroData data = wish(hero);
    data.mutable_pveskilllist()->add_skilldata()->set_key(skill);
    ask(CTS_UPGRADE_PVEHEROSKILL, data);
}

void HeroMgr::UsePropAddHeroEXP(ObjectId hero, HeroLine line, int item, std::int64_t count, int goodToBuy)
{
    tutorial::AddExpPB use;
    setObjectId(use.mutable_heroid(), hero);
    if (goodToBuy != 0)
        use.set_shopid(goodToBuy);
    else
        setObjectId(use.mutable_propid(), {item, 0});
    use.set_buy(goodToBuy != 0);
    use.set_count(count);
    use.set_ispve(line == HeroLine::Trials);
    hasRead_ = true;
    CmdPB::ask<tutorial::AddExpPB>(
        CMD_HERO_MODULE, CTS_ADD_EXP_OBJECT, use, [this](const tutorial::AddExpPB& reply) { tellExperience(reply); },
        [this](const tutorial::AddExpPB& reply) {
            hasRead_ = false;
            ErrHandle::Handle(reply.err());
        });
}

void HeroMgr::tellExperience(const tutorial::AddExpPB& reply) const
{
    const HeroItem* const hero = GetHeroItemByID(toObjectId(reply.heroid()));
    const ResultList* const result = ObjectLT::GetResult(reply.propid().objectid());
    const double more = reply.ispve() ? 0 : buffMgr().GetAdditionPercentage(PropertyAdditionID::HeroExpAdd);
    if (hero && result && !result->empty())
        screens().showToast({.type = InfoType::HeroExp,
                             .objectID = reply.propid().objectid(),
                             .value = std::llround(result->front().value * double(reply.count()) * (1 + more)),
                             .name = hero->name()});
}

void HeroMgr::SetHeroPosition(ObjectId hero, int post)
{
    tutorial::HeroPostPB appointment;
    setObjectId(appointment.mutable_heroid(), hero);
    appointment.set_position(post);
    CmdPB::ask(CMD_CITY_MODULE, CTS_SET_CITY_POSITION, appointment);
}

// Whoever is at home, has no skill at work and is weakest could make room.
void HeroMgr::offerExchange(ObjectId hero, int post)
{
    Heroes holders = GetHeroListByState(HeroState::Idle);
    std::erase_if(holders, [post](const HeroItem* item) { return item->post() != post; });
    const auto loss = [](const HeroItem* item) {
        return std::tuple{item->needsPost(City_Position::Civilian), item->lv(HeroLine::Leader), item->power(HeroLine::Leader)};
    };
    const auto weakest = std::ranges::min_element(holders, {}, loss);
    const HeroItem* const holder = weakest == holders.end() ? nullptr : *weakest;
    const std::string reason = textOf("tip_error_city_position_max");
    if (!holder)
        return ErrHandle::Handle(ErrDefine::Err_City_Position_Max, reason);
    const std::string skill = holder->needsPost(City_Position::Civilian) ? textOf("hero_skill_needs_post", {{"name", holder->name()}}) + "\n" : "";
    ErrHandle::SureTip({.content = reason + "\n" + skill + textOf("hero_make_room", {{"name", holder->name()}}),
                        .lBtnCallback = [this, hero, post, leaving = holder->id()] {
                            SetHeroPosition(leaving, City_Position::Civilian);
                            SetHeroPosition(hero, post);
                        }});
}

void HeroMgr::takePost(const tutorial::HeroPostPB& reply)
{
    const ObjectId id = toObjectId(reply.heroid());
    const HeroItem* const hero = GetHeroItemByID(id);
    if (reply.err() == ErrDefine::Err_None) {
        if (CityItem* const city = cityMgr().GetCurrentCityItem())
            city->SetHeroPosition(id, reply.position());
        return dispatchModuleEvent({HeroEvent::Changed, id});
    }
    if (reply.err() == ErrDefine::Err_City_Position_Max)
        return offerExchange(id, reply.position());
    const auto reason = [&]() -> std::string {
        if (reply.err() != ErrDefine::Err_HeroIsNotIdle)
            return {};
        switch (hero ? hero->state() : HeroState::Idle) {
        case HeroState::Dead: return textOf("tip_error_hero_dead");
        case HeroState::BeCaptured: return textOf("tip_error_hero_captured");
        case HeroState::Expore: return textOf("pub_change_position");
        default: return textOf("tip_error_hero_not_idle");
        }
    };
    ErrHandle::Handle(reply.err(), reason());
}

void HeroMgr::ReqReviveHero(ObjectId hero)
{
    tutorial::ReviveHeroPB call;
    setObjectId(call.mutable_heroid(), hero);
    called_ = hero;
    CmdPB::ask<tutorial::ReviveHeroPB>(
        CMD_HERO_MODULE, CTS_REVIVE_HERO, call, [hero] { gViewEvent.dispatchEvent(event_relive_hero_success{hero}); },
        [this](const tutorial::ReviveHeroPB& refusal) {
            called_ = {};
            ErrHandle::Handle(refusal.err());
        });
}

void HeroMgr::NameHero(ObjectId hero, const std::string& name)
{
    tutorial::NamePB wished;
    setObjectId(wished.mutable_objectid(), hero);
    wished.set_namestr(name);
    wished.set_playerid(global.playerid);
    CmdPB::ask<tutorial::NamePB>(CMD_HERO_MODULE, CTS_CHANGE_HERONAME, wished);
}

void HeroMgr::NamePrisoner(int index, const std::string& name)
{
    tutorial::ChangeNamePB wished;
    wished.set_index(index);
    setObjectId(wished.mutable_cityid(), cityMgr().id());
    wished.set_namestr(name);
    CmdPB::ask<tutorial::ChangeNamePB>(CMD_HERO_MODULE, CTS_CHANGE_OTHER_HERONAME, wished, [this, index] {
        if (const CityItem* const city = cityMgr().GetCurrentCityItem())
            for (const auto& prisoner : city->GetPrisonData().prisondata())
                if (prisoner.index() == index)
                    askForOther(prisoner.playerid(), toObjectId(prisoner.heroid()));
    });
}

HeroMgr& heroMgr()
{
    return gModuleMgr.sharedMgr<HeroMgr>();
}
