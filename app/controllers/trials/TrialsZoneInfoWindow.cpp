/*
 * Shows one zone of the hero trials with its foes, rewards, stars and cost, and starts a fight or
 * a sweep there. The constructor fills in what can't change, while refresh writes what depends on
 * the player's progress and runs again with each Zones event. Both attack and sweep ask missing
 * first and open the shop for whatever it returns. The result of a sweep arrives as a Swept event,
 * upon which this window gives way to the one with the rewards.
 */
#include "app/controllers/trials/TrialsZoneInfoWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/trials/TrialsChapterSelectLayer.h"
#include "app/controllers/trials/TrialsSelectHeroController.h"
#include "app/controllers/trials/TrialsSweepRewardInfoWindow.h"
#include "app/core/FigureHeight.h"
#include "app/core/Landscape.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/util/Windows.h"
#include "app/views/bag/ResourceUseLayer.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

const ListedScreens trialsZoneInfo{[](ScreenList& list) {
    list.add<TrialsZoneInfoWindow>("TrialsZoneInfoWindow", [] { return std::make_unique<TrialsZoneInfoWindow>(340008); });
}};

int costOf(int zone)
{
    return int(WorldMapLT::GetPVEZoneEnterCond(zone).value);
}

std::int64_t stamina()
{
    return playerMgr().GetGoodsCount(objectCateID::PVE_HERO_VITALITY);
}

// A zone without a row counts as not elite, and so as one without a limit of tries.
bool isElite(int zone)
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone);
    return row && row->Type == PVEZoneType::EliteZone;
}

int triesLeft(int zone)
{
    // A zone the manager has no record of has 0 tries, which for an elite zone blocks attack and
    // sweep.
    const auto* const known = trialsMgr().GetPVEZoneIDInfo(zone);
    return known ? known->remainnum() : 0;
}

} // namespace

TrialsZoneInfoWindow::TrialsZoneInfoWindow(int zone)
    : WindowBase(textOf("title_zone_info", {{"chapterNum", TrialsLogic::changeZoneIdToChapter(zone)},
                                            {"zoneNum", TrialsLogic::changeZoneIdToLvel(zone)},
                                            {"name", DescriptionLT::GetName(zone)}})),
      zone_(zone)
{
    setName("trials_zone_info");
    Node& layout = addToWindow(loadLayout("trials_zone_info"));
    fitTo(layout.height());
    // The members point at nothing until this line has run, so the taps and refresh have to come
    // after it.
    bindNodes(layout, {{"lab_limit", lab_limit}, {"btn_sweep", btn_sweep}, {"btn_attack", btn_attack}, {"btn_plus", btn_plus}});
    layout.get<Label>("lab_desc").setText(DescriptionLT::GetDes(zone));
    layout.get<Label>("lab_cost").setText(std::to_string(costOf(zone)));
    layout.get<Image>("img_land").setPicture(battleLand(TrialsLogic::getPVPMapIndex(TrialsLogic::changeZoneIdToChapterID(zone).value_or(0))));
    btn_attack->onTap([this] { attack(); });
    btn_sweep->onTap([this] { sweep(); });
    btn_plus->onTap([this] { openBuyWindow({BuyPortion::Tries, zone_}); });
    keep(trialsMgr().addModuleEventListener([this](const TrialsEvent& event) {
        if (event.kind == TrialsEvent::Zones)
            refresh();
        if (event.kind != TrialsEvent::Swept)
            return;
        // lastSweep is read when the event comes, and the new window is in place before this one
        // closes.
        functionCommon::addWidgetToCurWindowEx(std::make_unique<TrialsSweepRewardInfoWindow>(trialsMgr().lastSweep()));
        WindowBase::closeWindow();
    }));
    // Called once only, since it adds figures and labels to the panel without removing earlier
    // ones. What may run repeatedly belongs in refresh.
    showFoes();
    refresh();
}

void TrialsZoneInfoWindow::refresh()
{
    const auto* const known = trialsMgr().GetPVEZoneIDInfo(zone_);
    // known may be null. Then no star is lit, the zone counts as not won and the attack is
    // disabled.
    const bool isWon = known && known->cross();
    for (int star = 1; star <= 3; ++star)
        get<Image>("img_star_" + std::to_string(star)).setPicture(known && star <= known->starnum() ? "icon_star_up" : "icon_star_back");
    get("row_stars").setVisible(WorldMapLT::CheckAgainAttack(zone_));
    btn_sweep->setVisible(WorldMapLT::CheckAgainAttack(zone_) && trialsMgr().CheckZoneCanSweep(zone_));
    // A zone that can't be fought again is finished with its first victory; one that can stays
    // open for attack.
    const bool isDone = isWon && !WorldMapLT::CheckAgainAttack(zone_);
    btn_attack->setEnabled(known && known->open() && !isDone);

    // What is given only once comes first.
    std::vector<Gain> gains;
    // The special rewards vanish from the line once the zone is won; the base rewards follow in
    // either case.
    if (!isWon)
        gains = gainsOf(WorldMapLT::GetSpecialRewardList(zone_));
    for (const Gain& gain : gainsOf(WorldMapLT::GetBaseRewardList(zone_)))
        gains.push_back(gain);
    get<RewardLine>("rewards").show(gains);

    lab_limit->setVisible(isElite(zone_));
    lab_limit->setText(textOf("zone_info_attack_limit", {{"curNum", triesLeft(zone_)}, {"maxNum", WorldMapLT::GetPVEZoneExploreNum(zone_)}}));
    // The button for more tries appears only when the last one is used up.
    btn_plus->setVisible(isElite(zone_) && triesLeft(zone_) <= 0);
}

// The last wave as it stands there, its captain in the middle.
void TrialsZoneInfoWindow::showFoes()
{
    auto foes = WorldMapLT::GetPVEZoneMonsterIII(zone_);
    // Sorting by a yes or no with greater puts the captain first, and being stable it keeps the
    // others in their order: a, b, captain, c becomes captain, a, b, c.
    std::ranges::stable_sort(foes, std::greater{}, [](const auto& foe) { return foe.monsterType == PVERoleType::PVEHERO_ZONEBOSS; });
    Node& panel = get("panel_foes");
    constexpr float middle = 258, apart = 158;
    // Steps from the middle, in the order of the sorted foes. With 258 and 158 they give x = 258,
    // 100, 416, 179 and 337; a sixth foe is not drawn.
    constexpr float places[] = {0, -1, 1, -0.5f, 0.5f};
    for (std::size_t i = 0; i < std::min(foes.size(), std::size(places)); ++i) {
        // The fourth and fifth stand in the gaps of a second rank, higher up at 150, and get no
        // name or level.
        const bool isCaptain = foes[i].monsterType == PVERoleType::PVEHERO_ZONEBOSS, isBehind = i > 2;
        const Vec2 foot{middle + apart * places[i], isBehind ? 150.f : isCaptain ? 62.f : 74.f};
        // Wide figures are shrunk to fit, narrow ones stop at the upper limit. A captain 260 wide
        // gets 200 / 260, about 0.77; one 50 wide would get 4 and is held at 2.4. The 1 keeps a
        // width of 0 from dividing.
        const float scale = std::min(isCaptain ? 2.4f : 1.6f, (isCaptain ? 200 : 130) / std::max(1.f, widthOf(std::to_string(foes[i].monsterID))));
        // There may be no figure to show; name and level are written all the same.
        if (Figure* const figure = functionCommon::showHero3D(panel, {.ObjectID = foes[i].monsterID, .pos = foot, .scale = scale})) {
            figure->lookLeft(true);
            figure->setOrder(-int(foot.y));
        }
        if (isBehind)
            continue;
        const auto write = [&](const std::string& text, float size, float y) {
            auto& label = panel.add<Label>(text, size);
            applyStyle(label, "label.outlined");
            label.setFontSize(size);
            // Four units less than the distance between two foes of the front rank, so
            // neighbouring names don't touch.
            label.setWidth(apart - 4);
            label.setAlign(Align::Middle);
            label.setMaxLines(1);
            label.setShrinks(true);
            label.setPosition({foot.x, y});
            label.setOrder(10);
        };
        write(DescriptionLT::GetName(foes[i].monsterID), 18, 36);
        write(textOf("prison_lv", {{"lv", foes[i].monsterLv}}), 17, 15);
    }
}

// Names one thing at a time, stamina before tries, and nothing when the fight can start. A player
// short of both meets the second only on his next attempt.
std::optional<BuyPortion> TrialsZoneInfoWindow::missing() const
{
    if (stamina() < costOf(zone_))
        return BuyPortion{BuyPortion::HeroStamina};
    if (isElite(zone_) && triesLeft(zone_) <= 0)
        return BuyPortion{BuyPortion::Tries, zone_};
    return {};
}

void TrialsZoneInfoWindow::attack()
{
    if (const auto portion = missing())
        return openBuyWindow(*portion);
    // Copied before closing, so that nothing of this window is read once it has closed.
    const int zone = zone_;
    WindowBase::closeWindow();
    gNavigationController->pushNew<TrialsSelectHeroController>(zone);
}

void TrialsZoneInfoWindow::sweep()
{
    if (const auto portion = missing())
        return openBuyWindow(*portion);
    // As many runs as the stamina pays for, up to mostSweeps: 50 stamina at a cost of 6 make 8,
    // and an elite zone with 3 tries left cuts that to 3. The 1 guards against a cost of 0.
    std::int64_t most = std::min<std::int64_t>(TrialsLogic::mostSweeps, stamina() / std::max(1, costOf(zone_)));
    if (isElite(zone_))
        most = std::min<std::int64_t>(most, triesLeft(zone_));
    functionCommon::addWidgetToCurWindowEx(std::make_unique<ResourceUseLayer>(ResourceUseLayer::Param{
        .name = textOf("lab_saodan_num"),
        .title = textOf("lab_shaodan"),
        .maxNum = most,
        .price = costOf(zone_),
        .currency = objectCateID::PVE_HERO_VITALITY,
        .callback = [zone = zone_](std::int64_t count) {
            // The callback holds a copy of the zone and not this window, so it works whether or
            // not the window is still there. The rewards come later, through the listener in the
            // constructor.
            WaitingView::startWaiting();
            trialsMgr().ReqClaimSweepReward(zone, int(count));
        }}));
}
