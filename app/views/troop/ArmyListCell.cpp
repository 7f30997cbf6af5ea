/*
 * Shows one army, march or guest as a row of a list, with its aim, its strength or load, and the
 * time left. setData() stores the line and refreshes the whole row; the taps and the timer work
 * later from that stored copy. The kind of march, cate(), decides nearly everything: the look,
 * whether a load or a time bar is shown, which buttons appear and how the army is called back. A
 * kind added to one of these choices has to be checked against the others.
 */
#include "app/views/troop/ArmyListCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MainView.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/march/ArmyWindow.h"
#include "app/views/march/DispatchLayer.h"
#include "engine/base/Scheduler.h"

#include <cmath>
#include <map>

using namespace std::chrono_literals;

namespace {

struct Look {
    std::string_view title;
    std::string_view icon;
    // Key of the text for the goal; left empty, it hides that line.
    std::string_view place;
};

const Look& lookOf(int cate)
{
    // Built at the first call and not changed after, so the references handed out stay valid.
    static const std::map<int, Look> looks{
        {BattleQueue_Cate::BattleQueue_Battle, {"btn_title_occupied", "icon_swords", "lab_goto_pos"}},
        {BattleQueue_Cate::BattleQueue_Help, {"btn_title_save", "icon_shield_steel", "lab_goto_pos"}},
        {BattleQueue_Cate::BattleQueue_AllianceHelp, {"lab_alliance_battle_help", "item_orcish_flag", "lab_goto_pos"}},
        {BattleQueue_Cate::BattleQueue_Business, {"lab_resource_help", "icon_bag", "lab_goto_pos"}},
        {BattleQueue_Cate::BattleQueue_BackCity, {"lab_back_city", "icon_home_back", "lab_goto_pos"}},
        {BattleQueue_Cate::BattleQueue_HelpBack, {"lab_back_city", "icon_home_back", "lab_goto_pos"}},
        {BattleQueue_Cate::BattleQueue_BeStationed, {"lab_bestationed", "30100", "lab_pos"}},
        {BattleQueue_Cate::BattleQueue_AllianceBattle, {"lab_alliance_battle", "item_orcish_flag", "lab_battle_target"}},
        {BattleQueue_Cate::BattleQueue_GatherResource, {"mail_gather", "attack_sickle", "lab_pos"}},
        {BattleQueue_Cate::BattleQueue_Protect, {"title_bunker_protect", "21007_1", {}}},
        {BattleQueue_Cate::BattleQueue_HelpDefense, {"des_help_defense", "icon_shield_steel", "lab_pos"}}};
    const auto found = looks.find(cate);
    // An unknown kind gets the look of the smallest key, since a map is sorted by key and not by
    // the order written here.
    return (found == looks.end() ? looks.begin() : found)->second;
}

// The marches that callBack() sends through callBackOnTheWay(). They also have a button to turn
// back.
bool needsPortal(int cate)
{
    return cate == BattleQueue_Cate::BattleQueue_Battle || cate == BattleQueue_Cate::BattleQueue_Help ||
           cate == BattleQueue_Cate::BattleQueue_AllianceHelp || cate == BattleQueue_Cate::BattleQueue_Business;
}

// Adds the two ways home, which can be sped up and followed on the map but not called back.
bool isOnItsWay(int cate)
{
    return needsPortal(cate) || cate == BattleQueue_Cate::BattleQueue_BackCity || cate == BattleQueue_Cate::BattleQueue_HelpBack;
}

bool hasBegun(const ArmyOnMap& army)
{
    return army.march->declarddata().beginbattle();
}

}

ArmyListCell::ArmyListCell() : Row("army_cell")
{
    bindNodes(*this,
              {{"panel_loading", panel_loading},
               {"bar_load", bar_load},
               {"img_icon", img_icon},
               {"lab_title", lab_title},
               {"lab_armycount", lab_armycount},
               {"lab_pos", lab_pos},
               {"lab_cityname", lab_cityname},
               {"btn_back", btn_back},
               {"btn_army", btn_army},
               {"btn_goto", btn_goto},
               {"btn_speed", btn_speed}});
    btn_back->onTap([this] { callBack(); });
    btn_army->onTap([this] { showArmy(); });
    btn_goto->onTap([this] { goThere(); });
    btn_speed->onTap([this] { speedUp(); });
}

int ArmyListCell::cate() const
{
    // Needs a march, so setData() must have run before this or anything that asks for the kind.
    return army_.march->cate();
}

std::int64_t ArmyListCell::armyID() const
{
    return army_.march->armyinfo().armyid();
}

// Who is no army has the number of the player with whom he is.
std::int64_t ArmyListCell::rowId(const ListedArmy& line)
{
    const auto& owner = line.army.march->armyinfo();
    // The minus keeps the two sorts of numbers apart: player 42 becomes -42 and can't be taken for
    // army 42.
    return owner.has_armyid() ? owner.armyid() : -owner.playerid();
}

void ArmyListCell::setData(const ListedArmy& line)
{
    const ArmyOnMap& army = line.army;
    // Stored first, because cate() below reads army_ and would otherwise tell the kind of the
    // former line.
    army_ = army;
    troops_ = line.troops;
    const Look& look = lookOf(cate());
    lab_title->setText(textOf(look.title));
    // A throne's own picture goes before the one of the kind.
    img_icon->setPicture(army.throneId ? DescriptionLT::GetIcon(army.throneId) : std::string(look.icon));
    const bool isRally = cate() == BattleQueue_Cate::BattleQueue_AllianceBattle;
    lab_armycount->setVisible(isRally || army.peopleCount > 0);
    // A rally shows whether it has set out or still waits, in place of a number of troops.
    lab_armycount->setText(isRally ? textOf(hasBegun(army) ? "rally_out" : "rally_waits")
                                   : textOf("throne_intvestigate_troop_num", {{"num", functionCommon::convertkDecimalStyle(army.peopleCount)}}));
    const auto& target = army.march->target();
    lab_pos->setVisible(!look.place.empty() && army.march->has_target());
    if (lab_pos->isVisible())
        lab_pos->setText(textOf(look.place, {{"k", target.kingdom()}, {"x", target.x()}, {"y", target.y()}}));
    lab_cityname->setVisible(!line.cityName.empty());
    lab_cityname->setText(textOf("lab_city_name", {{"name", line.cityName}}));
    if (bar_)
        std::exchange(bar_, nullptr)->remove();
    const bool isGathering = cate() == BattleQueue_Cate::BattleQueue_GatherResource;
    bar_load->setVisible(isGathering);
    // Assigning drops the former listener, so a row that now shows another kind of march no longer
    // counts a load.
    timer_ = isGathering ? engine::scheduler().every(1s, [this] { showLoad(); }) : Listener{};
    // Called at once, too, so that the load needn't wait for the timer's first second.
    if (isGathering)
        showLoad();
    else if (army.timeInfo)
        showTime();
    showButtons();
}

void ArmyListCell::showTime()
{
    // setData() has removed the former bar by now, so there are never two in the panel.
    bar_ = &panel_loading->add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = army_.timeInfo, .size = {480, 30}});
    bar_->setPlacement({.left = 0, .right = 0, .middleY = true});
}

// What is gathered so far grows by itself.
void ArmyListCell::showLoad()
{
    if (army_.lastResource.key() > 0)
        img_icon->setPicture(DescriptionLT::GetIcon(int(army_.lastResource.key())));
    const double most = army_.gathering ? static_cast<double>(army_.gathering->maxgather()) : 0;
    // Without a limit there is nothing to divide by, and without a time nothing to count. The bar
    // then stays as it was.
    if (most <= 0 || !army_.timeInfo)
        return;
    // Rounded down before both the bar and the text, so they agree: 1234.7 of 5000 shows as 1234
    // and fills 24.68 percent.
    const double gathered = std::floor(army_.timeInfo->resource());
    bar_load->setPercent(float(gathered / most * 100));
    bar_load->setText(textOf("resource_carry_value", {{"value", functionCommon::convertkDecimalStyle(std::int64_t(gathered))},
                                                      {"total", functionCommon::convertkDecimalStyle(std::int64_t(most))}}));
    // Writes the time left over the troop count that setData() put there. Whether the label is
    // seen was decided there as well.
    lab_armycount->setText(functionCommon::getTimeStringBySeconds(army_.timeInfo->remaining()));
}

void ArmyListCell::showButtons()
{
    const bool isRally = cate() == BattleQueue_Cate::BattleQueue_AllianceBattle;
    const bool isThere = cate() == BattleQueue_Cate::BattleQueue_BeStationed || cate() == BattleQueue_Cate::BattleQueue_GatherResource;
    const bool isHidden = cate() == BattleQueue_Cate::BattleQueue_Protect;
    const bool isWithFriend = cate() == BattleQueue_Cate::BattleQueue_HelpDefense;
    // Marches home have no such button, and a rally loses it once its battle has begun.
    btn_back->setVisible(needsPortal(cate()) || isThere || isHidden || isWithFriend || (isRally && !hasBegun(army_)));
    // The first match wins; marches on their way out, stationed armies and gatherers share the
    // last title.
    btn_back->setTitle(textOf(isRally        ? "btn_title_cancel"
                              : isHidden     ? "text_bunker_protect_cancel"
                              : isWithFriend ? "btn_title_dispatch_callback"
                                             : "btn_title_back_to_city"));
    btn_goto->setVisible(army_.march->has_target());
    // The same two sources as in showArmy(), so the button is hidden when a tap would have nothing
    // to show.
    btn_army->setVisible(!troops_.empty() || armyMgr().GetArmyData(armyID()) != nullptr);
    // Who rides along with a friend keeps his pace.
    const bool leads = isRally && worldMapMgr().checkCurCity(army_.march->out());
    btn_speed->setVisible(isOnItsWay(cate()) || (leads && hasBegun(army_)));
}

// Follows the cases in which showButtons() shows the button. What falls through to the end is
// stationed or gathering.
void ArmyListCell::callBack()
{
    if (cate() == BattleQueue_Cate::BattleQueue_AllianceBattle)
        return leaveRally();
    if (cate() == BattleQueue_Cate::BattleQueue_Protect)
        return askToComeOut();
    // Troops helping a friend are asked back by the player's number, not by an army's.
    if (cate() == BattleQueue_Cate::BattleQueue_HelpDefense)
        return armyMgr().ReqEmbassyCallbackArmy(army_.march->armyinfo().playerid());
    if (needsPortal(cate()))
        return callBackOnTheWay(army_.march);
    // The number is copied into the closure, since the row may show another army by the time it
    // runs.
    leavePlace(army_.march->target(), [army = armyID()] { armyMgr().ReqCallBackArmy(army); });
}

// Without its leader all who have come go home, too.
void ArmyListCell::leaveRally()
{
    const std::int64_t rally = army_.march->declareid();
    // Holds just the rally's number, so the window below can call it without this row.
    const auto leave = [rally] { worldMapMgr().ReqCancelAllDecBattle(rally); };
    const WarMgr::War* const war = warMgr().find(rally);
    // Asks first if this player leads the attack and at least two armies are listed. If he is
    // alone, a guest, or the war isn't known here, he leaves at once.
    if (!war || war->data->atkdata().playerid() != playerMgr().GetPlayerid() || war->data->armylist_size() < 2)
        return leave();
    openWindow<SimpleWindow>({.title = textOf("lab_alliance_battle"), .content = textOf("rally_cancel_ask"), .lBtnCallback = leave});
}

// What was paid for the hiding place is gone.
void ArmyListCell::askToComeOut()
{
    openWindow<SimpleWindow>(
        {.title = textOf("title_bunker_protect"), .content = textOf("bunker_cancel_ask"), .lBtnCallback = [timeID = army_.timeInfo->timeid()] {
             timeQueueMgr().CancelTimeQueue(timeID);
         }});
}

void ArmyListCell::speedUp()
{
    functionCommon::openFor(SpeedUpWish{.timeInfo = army_.timeInfo,
                                        .cateid = objectCateID::EXPEDITION_ITEM,
                                        .title = QueueLogic::speedTitle(QueueType::MarchQue),
                                        .armyID = armyID()});
}

// Whoever marches is seen where he is by now; from the city the way leads to his goal.
void ArmyListCell::goThere()
{
    const MarchPtr march = army_.march;
    // Following the march itself takes both: it is on its way, and the world map is already the
    // main view. Otherwise the goal is shown.
    if (!isOnItsWay(cate()) || !gNavigationController->mainLayer->isWorldMap())
        return gNavigationController->gotoWorldMapPos(march->target());
    gNavigationController->gotoArmyPos(march->queueid());
    // Closes the screens lying over the map, so that the march can be seen.
    gNavigationController->popToRootViewControllerAnimated();
}

void ArmyListCell::showArmy()
{
    // Troops that came with the line go first; the manager is asked when there are none.
    if (!troops_.empty())
        return showTroopTable(troops_);
    const ArmyData* const army = armyMgr().GetArmyData(armyID());
    if (!army)
        return;
    using Column = MoreInformation::Column;
    std::vector<MoreInformation::Section> sections(1);
    // The heroes are written by index and finished before emplace_back(), which may move the
    // sections and would spoil a reference taken earlier.
    sections[0].tbHead = {Column{textOf("hero_title"), 0.5f}, Column{textOf("level"), 0.5f}};
    for (const auto& leader : army->NewGetHeroID()) {
        const HeroItem* const hero = heroMgr().GetHeroItemByID(leader.heroID);
        // A hero the manager doesn't know gets the name from the configuration. The level is the
        // one stored with the army in either case.
        sections[0].tbData.push_back({hero ? hero->name() : DescriptionLT::GetName(leader.heroID.ObjectID), std::to_string(leader.heroLevel)});
    }
    // This kind lists the goods it carries instead of its troops.
    if (cate() == BattleQueue_Cate::BattleQueue_Business) {
        auto& goods = sections.emplace_back();
        goods.tbHead = {Column{textOf("items_type_resource"), 0.5f}, Column{textOf("title_troop_count"), 0.5f}};
        for (const auto& good : army->GetResource())
            goods.tbData.push_back({DescriptionLT::GetName(int(good.key())), std::to_string(good.value())});
    } else {
        auto& troops = sections.emplace_back();
        // The four widths add up to 1, as do the pairs of 0.5 above.
        troops.tbHead = {Column{textOf("mail_army"), 0.4f}, Column{textOf("level"), 0.15f}, Column{textOf("mail_live"), 0.2f},
                         Column{textOf("mail_injury"), 0.25f}};
        for (const auto& troop : army->GetTroopList())
            troops.tbData.push_back(
                {DescriptionLT::GetName(troop.troopID), std::to_string(troop.lv), std::to_string(troop.count), std::to_string(troop.cureCount)});
    }
    openWindow<MoreInformation>(textOf("title_troop_detail"), std::move(sections));
}
