/*
 * Fills the bar over the city from the models and keeps it current through model events and three
 * timers. The constructor binds the nodes of the layout first, then shows the values and
 * subscribes to their changes, so the refresh methods rely on nodes that are already there. power_
 * remembers the power shown last; refreshCounts compares it with the model to find out whether
 * something has to be celebrated. The offer and the VIP time run their own countdowns, which begin
 * and end inside their refresh methods. Taps lead through mainLayer_ to other screens.
 */
#include "app/views/main/MainHeaderLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/models/vip/OwnVip.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/main/MainLayer.h"
#include "app/views/main/NewsBadge.h"
#include "app/views/main/PowerChangeParticleNew.h"
#include "engine/Preferences.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

// Gains that come faster than this wait in powerGains_: three in one moment show after 0, 3 and 6
// seconds.
constexpr auto betweenPowerGains = 3s;
constexpr std::string_view defaultHead = "player_avatar_10000";

// A pennant in a gust of wind.
ActionPtr wave()
{
    // The middle swing goes from 3 to -3 degrees, twice as far as the others, and so takes twice
    // as long. The last one ends at 0, so repeated gusts leave no tilt behind.
    return sequence(eased(ease::inOut, rotateTo(300ms, 3)), eased(ease::inOut, rotateTo(600ms, -3)), eased(ease::inOut, rotateTo(300ms, 0)));
}

// The effect of a limited offer. Two of them had their files exchanged, and the server's numbers stand.
struct OfferEffect {
    int activity;
    std::string_view effect;
};
// An activity that isn't listed here gets the general effect in addOfferAnimation.
constexpr std::array<OfferEffect, 8> offerEffects{{
    {201, "201event"},
    {202, "202event"},
    {203, "203event"},
    {204, "204event"},
    {205, "206event"},
    {206, "205event"},
    {207, "207event"},
    {208, "208event"},
}};

} // namespace

// power_ begins with the model's count, so the first refreshCounts below finds no difference and
// celebrates nothing.
MainHeaderLayer::MainHeaderLayer(MainLayer& mainLayer) : mainLayer_(mainLayer), power_(playerMgr().GetGoodsCount(objectCateID::POWER))
{
    setPlacement({.left = 0, .right = 0, .top = 0});
    // The layer is as high as its layout, while its width follows the parent through the placement
    // above.
    setHeight(addChild(loadLayout("main_header")).height());
    bindNodes(
        *this,
        {{"btn_avatar", btn_avatar},
         {"btn_power", btn_power},
         {"btn_gold", btn_gold},
         {"btn_recharge", btn_recharge},
         {"btn_vip", btn_vip},
         {"btn_rank", btn_rank},
         {"lab_name", lab_name},
         {"lab_activitytime", lab_activitytime},
         {"lab_vip_time", lab_vip_time},
         {"img_vip_time_back", img_vip_time_back},
         {"img_head", img_head},
         {"img_gold", img_gold},
         {"img_vip_num", img_vip_num},
         {"lab_power_value", lab_power_value},
         {"lab_gold", lab_gold}});
    bindButtons();

    auto& player = playerMgr();
    lab_name->setText(player.GetName());
    keep(player.addModuleEventListener([this](const PlayerNameEvent& event) { lab_name->setText(event.newName); }));

    lab_power_value->setNumber(power_);
    lab_gold->setNumber(player.GetGoodsCount(objectCateID::GOLD));
    refreshCounts();
    // Both counts share one handler. When gold alone changes, the power compares equal and no
    // effect plays.
    for (const int count : {objectCateID::POWER, objectCateID::GOLD})
        keep(player.addObjectIDEventListener(count, 0, [this] { refreshCounts(); }));
    keep(gViewEvent.addEventListener<event_huodejinbi_tiaodong>([this] { bumpGold(); }));

    refreshHead();
    keep(cityMgr().addObjectIDEventListener(cityMgr().GetObjectID(), cityMgr().GetPrivateID(), [this] { refreshHead(); }));

    showVipLevel(std::max<std::int64_t>(player.GetGoodsCount(objectCateID::VIP_LV), 1));
    keep(player.addObjectIDEventListener(objectCateID::VIP_LV, 0, [this] { showVipLevel(playerMgr().GetGoodsCount(objectCateID::VIP_LV)); }));
    refreshVip();
    // Buff events tell of other properties too; this one alone moves the VIP countdown.
    keep(buffMgr().addModuleEventListener([this](const BuffEvent& event) {
        if (event.addPropertyID != PropertyAdditionID::VipActiveBuff)
            return;
        refreshVip();
    }));

    refreshOffer();
    keep(mainNews().changed.connect([this](int part) {
        if (part == MainPart::Head)
            refreshHead();
        if (part == MainPart::Offer)
            refreshOffer();
    }));
}

void MainHeaderLayer::bindButtons()
{
    btn_avatar->onTap([this] { btnHeadCallback(); });
    btn_power->onTap([this] { btnPlayerCallback(); });
    lab_name->onTap([this] { btnPlayerCallback(); });
    btn_vip->onTap([this] { mainLayer_.initNavigationController("VIPController"); });
    btn_rank->onTap([this] { mainLayer_.initNavigationController("RankController"); });
    btn_recharge->onTap([this] { btnRechargeCallback(); });
    btn_gold->onTap([this] { btnOfferCallback(); });
}

void MainHeaderLayer::btnHeadCallback()
{
    mainLayer_.initNavigationController("HeroNewListView");
    newsBadge::look(*btn_avatar);
}

void MainHeaderLayer::btnPlayerCallback()
{
    mainLayer_.initNavigationController("PlayerInfoController");
}

void MainHeaderLayer::btnRechargeCallback()
{
    rechargeMgr().ReqRechargeList();
    mainLayer_.initNavigationController("FirstPayLayer");
}

void MainHeaderLayer::btnOfferCallback()
{
    // The window is built from the offers known now, before the new list is asked for. If there is
    // nothing to show in it, the general recharge screen opens instead.
    const bool isShown = mainLayer_.addRechargeWindow();
    rechargeMgr().ReqRechargeList();
    if (!isShown)
        mainLayer_.initNavigationController("FirstPayLayer");
}

// The head of a hero who could learn something reminds the player of it.
void MainHeaderLayer::refreshHead()
{
    // Without a current city the button keeps the visibility it had.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (city)
        btn_avatar->setVisible(!city->GetHeroList().empty());
    // 0 means that no hero qualifies, and the default head is shown.
    const int hero = heroMgr().heroWithSkillPoints();
    img_head->setPicture(hero ? DescriptionLT::GetIcon(hero) : std::string{defaultHead});
    newsBadge::show(*btn_avatar, MainNews::count(MainPart::Head));
}

void MainHeaderLayer::refreshCounts()
{
    auto& player = playerMgr();
    // Stores the new power and keeps the old one for the comparison below, so a second call
    // without a change in between shows nothing.
    const std::int64_t before = std::exchange(power_, player.GetGoodsCount(objectCateID::POWER));
    reportPower(before);
    lab_power_value->refresh(power_);
    lab_gold->refresh(player.GetGoodsCount(objectCateID::GOLD));
    if (power_ != before)
        showPowerChange(before, power_);
}

void MainHeaderLayer::showPowerChange(std::int64_t before, std::int64_t now)
{
    playEffect(get("Panel_power_lizi"), "UI_Promote");
    // A loss ends here; only gains enter the queue.
    if (now < before)
        return;
    powerGains_.push_back({before, now});
    // A running timer takes the new gain in its turn. Without one, the gain is shown at once and
    // the timer is started for those that follow.
    if (powerTimer_)
        return;
    showNextPowerGain();
    powerTimer_ = scheduler().every(betweenPowerGains, [this] { showNextPowerGain(); });
}

void MainHeaderLayer::showNextPowerGain()
{
    // The timer ends one interval after the last gain, not together with it, so a gain that comes
    // within these three seconds still keeps its distance from the one before.
    if (powerGains_.empty())
        return powerTimer_.end();
    const PowerGain gain = powerGains_.front();
    powerGains_.pop_front();
    functionCommon::addWidgetToCurWindow(
        std::make_unique<PowerChangeParticleNew>(static_cast<double>(gain.before), static_cast<double>(gain.now)), SceneOrder::Order_PowerChange);
}

// Each player's millions are told once, and only of the band where the power is: one that it skips is never told.
void MainHeaderLayer::reportPower(std::int64_t power)
{
    constexpr std::int64_t million = 1'000'000;
    // 3,400,000 gives band 3 and the name "300w"; 12,000,000 is held at band 5, "500w"; 999,999
    // gives 0 and isn't reported.
    const std::int64_t band = std::min<std::int64_t>(power / million, 5);
    if (band < 1)
        return;
    const std::string name = std::to_string(band * 100) + "w";
    // The player's own part in the key keeps the marks of several players on one device apart.
    const std::string key = name + playerMgr().keptAs();
    if (preferences().text(key, "no") != "no")
        return;
    dataAnalysisMgr().PlayerPower(power, name);
    preferences().set(key, "yes");
}

void MainHeaderLayer::showVipLevel(std::int64_t level)
{
    img_vip_num->setPicture("vip_lv" + std::to_string(level));
}

void MainHeaderLayer::refreshVip()
{
    // Null means that no VIP time is running: the label's background goes and the countdown ends.
    // A later buff event starts it again.
    const TimeInfoPtr time = ownVip::GetActiveTime();
    img_vip_time_back->setVisible(time != nullptr);
    if (!time)
        return vipTimer_.end();
    lab_vip_time->setText(functionCommon::getTimeStringBySeconds(time->remaining(), functionCommon::TimeForm::Rough));
    constexpr int betweenGusts = 12;  // seconds
    // The first call after a pause has no timer yet and waves at once. Afterwards the pennant
    // moves when the remaining seconds divide by 12, as at 36, 24 and 12. This test has to stay
    // before the timer is set below.
    if (!vipTimer_ || time->remaining() % betweenGusts == 0)
        btn_vip->run(wave());
    if (!vipTimer_)
        vipTimer_ = scheduler().every(1s, [this] { refreshVip(); });
}

void MainHeaderLayer::refreshOffer()
{
    const auto& recharge = rechargeMgr();
    const auto offer = recharge.offer();
    btn_gold->setVisible(!recharge.isClosed());
    // An offer whose seconds have run out is treated like one without a limit: plain label, no
    // countdown.
    const bool isLimited = offer && offer->secondsLeft > 0;
    lab_activitytime->setText(
        isLimited ? textOf("main_offer", {{"time", functionCommon::getTimeStringBySeconds(offer->secondsLeft, functionCommon::TimeForm::Rough)}})
                  : textOf("main_offers"));
    // The flag is exchanged only when there is an offer, so the endless animation is added once,
    // with the first offer that appears.
    if (offer && !std::exchange(hasOfferAnimation_, true))
        addOfferAnimation();
    // At 0 seconds the countdown stops itself; the next news of an offer starts it again through
    // this method.
    if (!isLimited)
        offerTimer_.end();
    else if (!offerTimer_)
        offerTimer_ = scheduler().every(1s, [this] { refreshOffer(); });
}

void MainHeaderLayer::addOfferAnimation()
{
    // The offer is looked up again in each round, so the effect follows a change of offer within
    // about four seconds without a restart. A fixed or absent offer searches for 0, which isn't in
    // the table, and so plays "recharge_animation".
    const auto play = [this] {
        const auto offer = rechargeMgr().offer();
        const auto known = std::ranges::find(offerEffects, offer && !offer->isFixed ? offer->activityID : 0, &OfferEffect::activity);
        playEffect(*btn_gold, known == offerEffects.end() ? "recharge_animation" : known->effect);
    };
    btn_gold->run(forever(sequence(call(play), delay(4s))));
}

void MainHeaderLayer::bumpGold()
{
    playEffect(*img_gold, "UI_Gold");
    // Both scales are absolute, so the picture returns to its normal size however often gold
    // arrives.
    img_gold->run(sequence(scaleTo(100ms, 1.2f), scaleTo(100ms, 1)));
}

void MainHeaderLayer::onCleanup()
{
    // The callbacks of these timers hold this layer's pointer and must not run once it is gone.
    for (Listener* timer : {&powerTimer_, &vipTimer_, &offerTimer_})
        timer->end();
}
