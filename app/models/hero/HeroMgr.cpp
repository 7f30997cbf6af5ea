/*
 * Owns the player's heroes and those of others at whom he looks, and turns changes of their
 * records into events, toasts and queued celebrations. AddData() and UpdateData() put a record
 * into its item and sort the two lists again; an update is then compared with the state before it.
 * Other players' heroes are fetched on demand: the getter returns what is there, perhaps nothing,
 * asks the host if that is old, and an Others event tells of the answer. Tavern and trial points
 * sit in holders of their own, whose news is passed on as events.
 */
#include "app/models/hero/HeroMgr.h"

#include "app/component/events/HeroEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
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
#include "app/models/vip/OwnVip.h"
#include "engine/Preferences.h"

#include <algorithm>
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
        // Only a hero's pieces can improve a skill, but the head is refreshed for pieces of other
        // categories, too.
        if (cate == objectCateID::HERO_PIECE)
            noteSeals(seal.ObjectID);
        mainNews().refresh(MainPart::Head);
    });

    callbacks_ = svrconn.addcmdcbtable({
        {CMD_HERO_MODULE, STC_UPDATE_PVESKILLPOINT_TOCLIENT, this, &HeroMgr::UpdatePveSkillPoint},
        {CMD_CITY_MODULE, answerOf(CTS_SET_CITY_POSITION), this, &HeroMgr::takePost},
    });
}

void HeroMgr::Refresh()
{
    // The sorted lists point at heroes whom herolist_ owns, so they are emptied before it.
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
        // Only a new hero is added as an item, so a record that comes twice doesn't count him
        // twice.
        items.AddItem(id, 1);
    }
    // The pointer leads to the hero's part but shares ownership of the whole record, which
    // therefore lives as long as the item uses it.
    hero->take({record, record->mutable_herodata()});
    // Levels may have changed, so the order is restored before any listener hears of him.
    sort();
    // Somebody may have asked for a ransom meanwhile.
    if (hero->state() == HeroState::BeCaptured && hero->data().baseproperty().blackmailmoney() > 0)
        ransoms_.push_back(
            engine::scheduler().after(10s, [name = hero->name()] { screens().showToast({.type = InfoType::Extortion, .name = name}); }));
    dispatchModuleEvent({HeroEvent::Joined, id});
    mainNews().refresh(MainPart::Head);
}

void HeroMgr::UpdateData(const StoreRecord& record)
{
    const ObjectId id = toObjectId(record->objectid());
    const auto found = herolist_.find(id);
    // A change for a hero who isn't here is dropped; AddData() alone creates one.
    if (found == herolist_.end())
        return;
    HeroItem& hero = *found->second;
    // A copy, because take() lets go of the old record while the comparisons below still need it.
    const tutorial::HeroData before = hero.data();
    hero.take({record, record->mutable_herodata()});
    sort();
    noteGrowth(before, hero);

    // Only the step from not growing to growing counts, so further updates of a free hero bring no
    // second toast.
    if (!HeroLogic::mayGrow(before) && HeroLogic::mayGrow(hero.data())) {
        const bool wasDead = before.baseproperty().state() == HeroState::Dead;
        // Cleared once it has served, so that a later revival of the same hero gets its toast
        // again.
        if (wasDead && id == called_)
            called_ = {};  // the cemetery tells of him
        else
            screens().showToast({.type = wasDead ? InfoType::HeroRevive : InfoType::HeroFreed, .objectID = id.ObjectID, .name = hero.name()});
        engine::preferences().set(newHeroKey, id.ObjectID);  // somebody may have taken his place
    }
    // Only a sum that differs is told: 500 after 500 stays silent, 800 after 500 brings a toast.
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
    // A higher layer or star is told at once and doesn't join the queue, as levels do.
    if (is.pvelayer() > was.pvelayer() || is.pvestar() > was.pvestar())
        ROSE.dispatch({HeroLine::Trials, hero.id(), before});
    // The next update of a hero uses this up whether he rose or not, so it can't carry over to a
    // later battle.
    const bool hasRead = std::exchange(hasRead_, false);
    // If both lines rise in one update, only the leader's is celebrated.
    if (hero.lv(HeroLine::Leader) > was.lv())
        celebrate({HeroLine::Leader, hero.id(), before, hasRead});
    else if (hasRead && hero.lv(HeroLine::Trials) > was.pvelv())
        celebrate({HeroLine::Trials, hero.id(), before, hasRead});
}

// Whoever rises again before his turn has come is celebrated once, for all that he has gained.
void HeroMgr::celebrate(HeroGrowth growth)
{
    // The waiting entry keeps its older state from before: from 10 to 11 and then to 13, he is
    // shown once, starting at 10. The event goes out in either case.
    const bool waits = std::ranges::any_of(growth_, [&](const HeroGrowth& other) { return other.hero == growth.hero && other.line == growth.line; });
    if (!waits)
        growth_.push_back(std::move(growth));
    gViewEvent.dispatchEvent(event_pop_hero_up_back{});
}

// Whether a skill of his could open or grow with the seals that are there now.
static bool canImproveSkill(const HeroItem* hero)
{
    // The conditions are checked against a city, so without one the answer is false. A null hero
    // gives false as well, which spares the callers a check.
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
    // For a seal whose hero the player doesn't have this is null, and canImproveSkill() then says
    // no.
    const HeroItem* const hero = ofKind(HeroLT::GetHeroObjectIDByPieceId(seal).value_or(0));
    if (!canImproveSkill(hero))
        return;
    // There is room for one hero: another one before takeSkillNews() replaces him.
    skillNews_ = hero->id();
    gViewEvent.dispatchEvent(event_open_hero_skill_layer{});
}

// Whoever has spent the seals meanwhile needs no news of them.
std::optional<ObjectId> HeroMgr::takeSkillNews()
{
    // Emptied before the check, so news that no longer holds is dropped and not kept for a later
    // call.
    const std::optional<ObjectId> hero = std::exchange(skillNews_, {});
    return hero && canImproveSkill(GetHeroItemByID(*hero)) ? hero : std::nullopt;
}

bool HeroMgr::RemoveFristHeroUpInfo()
{
    if (growth_.empty())
        return false;
    growth_.pop_front();
    // True says that a celebration was removed, not that another one waits.
    return true;
}

// Nobody learns in a neighbour's prison.
static bool hasSkillPoints(const HeroItem* hero)
{
    return hero->data().skilllist().skillpoint() > 0 && HeroLogic::mayGrow(hero->data());
}

int HeroMgr::heroWithSkillPoints() const
{
    // The list runs from the highest leader level down, so of several heroes with points the
    // highest is found; 0 means nobody.
    const auto found = std::ranges::find_if(leaders_, hasSkillPoints);
    return found == leaders_.end() ? 0 : (*found)->GetObjectID();
}

void HeroMgr::sort()
{
    leaders_.clear();
    for (const auto& [id, hero] : herolist_)
        leaders_.push_back(hero.get());
    // Plain pointers to heroes whom herolist_ owns: whatever removes a hero has to clear or
    // rebuild both lists.
    trials_ = leaders_;
    // Negated because the sorting is descending: at equal levels 101 and 205 become -101 and -205,
    // and 101 comes first.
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
    // Of the idle heroes only a commander is added, behind those who are on an adventure.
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
    // Others are left out only if somebody is free. With one free hero among six the team is that
    // one; with none, it is the best five of all six.
    if (std::ranges::any_of(strongest, isFree))
        std::erase_if(strongest, std::not_fn(isFree));
    // This sort isn't stable, so equal power is settled by the lower object id; otherwise the
    // order of equals would be left open.
    std::ranges::sort(strongest, std::greater{}, [](const HeroItem* hero) { return std::pair{hero->power(HeroLine::Trials), -hero->GetObjectID()}; });
    strongest.resize(std::min(strongest.size(), mostHeroes));
    std::vector<ObjectId> team;
    std::ranges::transform(strongest, std::back_inserter(team), &HeroItem::id);
    return team;
}

int HeroMgr::GetMaxHeroLV() const
{
    // sort() puts the highest leader level in front.
    return leaders_.empty() ? 0 : leaders_.front()->lv(HeroLine::Leader);
}

double HeroMgr::GetPercentage(int addid, std::span<const ObjectId> heroes) const
{
    double total = 0;
    // Ids of heroes who aren't here add nothing.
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
    // The first look creates an empty entry, so the result is null until takeOther() has filled
    // it.
    const Other& other = others_[player].items[hero];
    if (other.age.isOld())
        askForOther(player, hero);
    return other.item.get();
}

void HeroMgr::askForOther(std::int64_t player, ObjectId hero)
{
    // Renewed when asking, not when the answer comes, so that repeated looks in between don't send
    // the question again.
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

// The reply is passed only as the owner of the detail, which lies inside it. Heroes from one list
// share that reply and keep it alive together.
const HeroItem* HeroMgr::takeOther(std::int64_t player, const std::shared_ptr<void>& reply, tutorial::HeroDetailPB& detail)
{
    equipCardMgr().AddOtherEquipData(detail);
    const ObjectId id = toObjectId(detail.heroid());
    Other& other = others_[player].items[id];
    other.age.renew();
    // An item that exists is filled anew, not replaced, so pointers handed out earlier stay good.
    if (!other.item)
        other.item = std::make_unique<HeroItem>(id, player);
    other.item->take({reply, detail.mutable_herodata()});
    other.item->setOthersPost(detail.post());
    return other.item.get();
}

const HeroMgr::Heroes* HeroMgr::otherHeroes(std::int64_t player)
{
    Others& others = others_[player];
    // The list has an age of its own, apart from that of each hero in it.
    if (others.age.isOld()) {
        others.age.renew();
        tutorial::HeroDetailListPB question;
        question.set_playerid(player);
        CmdPB::ask<tutorial::HeroDetailListPB>(CMD_HERO_MODULE, CTS_OTHER_HEORLIST_DATA, question,
                                               [this](const std::shared_ptr<tutorial::HeroDetailListPB>& reply) { takeOthers(reply); });
    }
    // Null means that no list has come yet; an empty list is an answer.
    return others.heroes ? &*others.heroes : nullptr;
}

void HeroMgr::takeOthers(const std::shared_ptr<tutorial::HeroDetailListPB>& reply)
{
    // Starts the list afresh, so heroes missing from the reply drop out of it, though their items
    // stay in others_.
    Heroes& heroes = others_[reply->playerid()].heroes.emplace();
    for (auto& detail : *reply->mutable_herolist())
        heroes.push_back(takeOther(reply->playerid(), reply, detail));
    // Heroes of equal level keep the order in which the host sent them.
    std::ranges::stable_sort(heroes, std::ranges::greater{}, [](const HeroItem* hero) { return hero->lv(HeroLine::Leader); });
    dispatchModuleEvent({HeroEvent::Others});
}

HeroMgr::TrialPoints HeroMgr::getPveSkillPointData() const
{
    TrialPoints points{.limit = HeroLT::GetPveHeroLimitPointAddVip(ownVip::level(), ownVip::IsVipActive()),
                       .price = HeroLT::GetPveHeroPointBuyMoney(1)};
    // Without an answer there are only the limit and the price of the first purchase.
    if (!trialPoints_)
        return points;
    points.count = trialPoints_->curpoint();
    points.bought = trialPoints_->buysum();
    // The price of the next purchase: after 2 bought, that of the third.
    points.price = HeroLT::GetPveHeroPointBuyMoney(static_cast<int>(points.bought) + 1);
    const std::int64_t interval = HeroLT::GetPveHeroPointRefreshTime().count();
    const std::int64_t remaining = trialPoints_->recovertimeinfo().remaining();
    // No recovery is running then, so the count stands as it was told.
    if (remaining <= 0)
        return points;
    // Some may have come back since the host told of them.
    constexpr std::int64_t longAgo = 1'000'000'000;
    // Taking what is left of a very long span from the span itself gives the seconds since the
    // answer: 999,999,900 left means 100 gone.
    const std::int64_t gone = longAgo - trialPoints_.left(longAgo);
    // The first point needs the remaining time, each further one a whole interval. With 100
    // remaining, an interval of 300 and 750 gone, 1 + 650 / 300 gives 3 points, and the next is
    // due in 100 + 900 - 750 = 250 seconds.
    const std::int64_t back = gone < remaining ? 0 : 1 + (gone - remaining) / interval;
    // Recovery stops at the limit, but a count above it is kept: 25 with a limit of 20 stays 25.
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

std::int64_t HeroMgr::GetFreeRecruitNum() const
{
    // Free rounds count only when the wait is over: 2 of them with 30 seconds left give 0, as does
    // a tavern not yet known.
    return tavern_ && tavern_.left(tavern_->cdtime()) == 0 ? tavern_->free() : 0;
}

int HeroMgr::adventuresAtOnce() const
{
    const int lv = ownCity().GetBuildingLevel(Build_Cate::Build_Pub).lv;
    // Without a pub the level is 0, and the table isn't asked.
    return lv > 0 ? BuildLT::GetPubExploreHeroNum(Build_Cate::Build_Pub, lv) : 0;
}

HeroMgr& heroMgr()
{
    return gModuleMgr.sharedMgr<HeroMgr>();
}
