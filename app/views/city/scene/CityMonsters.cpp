/*
 * Turns the host's monster data into figures on the guarded places of the city, and leads the
 * player from a tap to a battle or to what he lacks. Each data event runs addMonsterLayer, which
 * throws the old figures away and builds anew: unbeaten monsters hold their places, beaten ones
 * may announce what can be built. A tap goes through btnAttackMonster, which checks the conditions
 * and opens either the attack window or a tip whose button leads to an unmet condition. Both
 * windows share openedLayer_, so one at a time is open. A battle result raises isWatching_, which
 * keeps the announcement back.
 */
#include "app/views/city/scene/CityMonsters.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/core/WorldMonster.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityMonsterMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/battle/WatchBattle.h"
#include "app/views/city/AttackMonsterInfoWindow.h"
#include "app/views/city/ShowCanBuildInfoLayer.h"
#include "app/views/city/scene/MainCityLayer.h"
#include "engine/base/Scheduler.h"
#include "engine/widget/Image.h"
#include "proto/MailPB.pb.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

constexpr int guardOfInside = 31001;
constexpr float monsterSize = 1.25f;  // of the size that figures have in a battle
constexpr Size touchArea{190, 130};
constexpr Vec2 lockPlace{62, -40};  // beside him, on the land that he holds

}

// The listeners go to the city but capture `this`, so this object has to live as long as the city
// keeps them.
CityMonsters::CityMonsters(MainCityLayer& city) : city_(city)
{
    addMonsterLayer();
    city_.keep(gViewEvent.addEventListener<event_city_monster_data>([this] { addMonsterLayer(); }));
    city_.keep(gViewEvent.addEventListener<event_city_move_to_panelpos>([this](const event_city_move_to_panelpos& event) {
        moveToUnLockBlock(event.monsterID);
    }));
    city_.keep(
        gViewEvent.addEventListener<event_battle_monster_back>([this](const event_battle_monster_back& event) { cityMonsterResult(*event.data); }));
}

// Until the host has told who is beaten, nobody may build on any of the guarded places.
void CityMonsters::addMonsterLayer()
{
    // The nodes must go before the map is cleared: it has the only references by which the old
    // figures are found, and without this a second set would stand on the first.
    for (auto& [monster, node] : shown_)
        if (node)
            node->remove();
    shown_.clear();
    const auto& data = cityMonsterMgr().GetMonsterData();
    // With data at hand this frees every place in the config, and the loop below holds those of
    // unbeaten monsters again. In the other order the guarded places would end up free.
    for (const auto& [monster, row] : BuildLT::GetCityMonsterData())
        for (const int tag : row.UnlockTagList)
            city_.blocks().setHeld(tag, data.empty());

    for (const tutorial::CityMonsterPB& entry : data) {
        // A beaten monster gets no figure, so its places stay free as set above. An unbeaten one
        // for which the config has no tag list is passed over and holds nothing.
        if (entry.win())
            tellConquered(entry.monsterid());
        else if (BuildLT::GetMonsterUnlockTagList(entry.monsterid()))
            ShowMonster3D(entry.monsterid(), {entry.taglist().begin(), entry.taglist().end()});
    }
}

void CityMonsters::ShowMonster3D(int monster, const std::vector<int>& held)
{
    // The places come from the host's entry, not from the config's list.
    for (const int tag : held)
        city_.blocks().setHeld(tag, true);

    const Node& place = city_.ground().get("panel_" + std::to_string(monster));
    Node& panel = city_.ground().addChild(std::make_unique<Node>(), place.order());
    // The name is an address for others: the way for KILL_MONSTER in CityWays.cpp looks for
    // "monster_" and the id, so both must change together.
    panel.setName("monster_" + std::to_string(monster));
    panel.setSize(touchArea);
    panel.setAnchor({0.5f, 0.5f});
    panel.setPosition(place.position());
    panel.setSwallows(false);
    panel.onTap([this, monster] { btnAttackMonster(monster); });

    // All parts are set from this point, {95, 65}: the shadow at {95, 43}, the figure a little
    // higher at {95, 47}, the lock at {157, 25}.
    const Vec2 middle{touchArea.width / 2, touchArea.height / 2};
    Image& shadow = panel.add<Image>("shadow");
    shadow.setPosition(middle + Vec2{0, -22});
    shadow.setScale(1.2f);
    WorldMonster& figure = panel.add<WorldMonster>(std::to_string(monster) + "_red");
    figure.setIsRepeatAction(true);
    figure.setScale(monsterSize);
    figure.setPosition(middle + Vec2{0, -18});
    Image& lock = panel.add<Image>("b_lv_lock");
    lock.setPosition(middle + lockPlace);
    shown_[monster] = panel;
}

// Once, and not before the battle has been seen.
void CityMonsters::tellConquered(int monster)
{
    const auto* const free = BuildLT::GetMonsterUnlockBuildList(monster);
    // The manager is asked last, so it hears nothing of a monster that frees no building or of a
    // battle being watched. Nothing in this class lowers isWatching_ again, so after a battle this
    // object stays silent.
    if (isWatching_ || !free || free->empty() || !cityMonsterMgr().resultChangeByMonsterID(monster))
        return;
    conquered_ = scheduler().after(500ms, [this, monster] {
        cityMonsterMgr().saveMonsterData();
        city_.host().popUp([monster] {
            auto window = std::make_unique<ShowCanBuildInfoLayer>(monster);
            functionCommon::rememberWindow(*window);  // goes with the next screen
            return window;
        });
    });
}

CityMonsters::Check CityMonsters::isCanAttackMonster(int monster) const
{
    // A fresh Check counts as met and has no text; without a city it goes back just so.
    Check check;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return check;
    check.amounts = BuildingLogic::checkBuildingCond(*city, BuildLT::GetMonsterBattleCond(monster)).Preposition;
    check.text = textOf("conditions_title") + "\n";
    for (const auto& [id, amount] : check.amounts) {
        const bool isMet = amount.owned >= amount.needed;
        // One unmet condition settles the result, but the loop goes on so that the text lists them
        // all. With 3 owned of 5 needed the line gets a cross and isMet stays false whatever
        // follows. An id of none of the four kinds below still counts here, though it writes no
        // line.
        check.isMet = check.isMet && isMet;
        const auto line = [&](const std::string& text) { check.text += (isMet ? "✓ " : "✗ ") + text + "\n"; };
        if (specialID::BuildingID.contains(id))
            line(textOf("need_building_level", {{"name", DescriptionLT::GetName(id)}, {"level", amount.needed}}));
        else if (specialID::PVEZoneID.contains(id))
            line(textOf("need_cross_trial_PVE",
                        {{"chapter", TrialsLogic::changeZoneIdToChapter(id)}, {"zoneNum", TrialsLogic::changeZoneIdToLvel(id)}}));
        else if (specialID::PVPZoneID.contains(id))
            line(textOf("need_cross_trial_PVP",
                        {{"chapter", TrialsLogic::changePVPZoneIdToChapter(id)}, {"zoneNum", TrialsLogic::changePVPZoneIdToLvel(id)}}));
        else if (specialID::MonsterID.contains(id))
            line(textOf("need_unLock_monster", {{"name", DescriptionLT::GetName(id)}}));
    }
    return check;
}

void CityMonsters::btnAttackMonster(int monster)
{
    // While a window or tip is open, further taps do nothing.
    if (openedLayer_)
        return;
    Check check = isCanAttackMonster(monster);
    if (check.isMet) {
        openedLayer_ = functionCommon::addWidgetToCurWindowEx(std::make_unique<AttackMonsterInfoWindow>(monster));
        return;
    }
    TipWindow tip{.title = DescriptionLT::GetName(monster), .content = check.text, .btnTitle = textOf("btn_title_goto")};
    // The text was copied into the tip before the check moves away. The callback owns the check,
    // since it runs long after this function has returned.
    tip.callback = [this, check = std::move(check)] { moveToMonsterBlockCallBack(check); };
    openedLayer_ = functionCommon::addWidgetToCurWindowEx(std::make_unique<SimpleTipWindow>(std::move(tip)));
}

// To an unbeaten monster first, then to the first thing that a way leads to.
void CityMonsters::moveToMonsterBlockCallBack(const Check& check)
{
    // The tip may still be there when its button calls this. Unless the reference is emptied
    // first, btnAttackMonster at the end of moveToUnLockBlock would refuse to open anything.
    openedLayer_ = {};
    std::vector<std::pair<int, GeneralLogic::Amount>> unmet;
    // The amounts are a map, so the unmet ones stay in rising order of id, and "first" below means
    // the lowest id. Of 2 owned of 5 and 1 owned of 1, only the former is kept.
    std::ranges::copy_if(check.amounts, std::back_inserter(unmet), [](const auto& each) { return each.second.owned < each.second.needed; });
    for (const auto& [id, amount] : unmet)
        if (specialID::MonsterID.contains(id))
            return moveToUnLockBlock(id);
    for (const auto& [id, amount] : unmet) {
        if (specialID::BuildingID.contains(id))
            return functionCommon::buildBuildingToLevel(id, int(amount.needed));
        if (specialID::PVPZoneID.contains(id))
            return city_.host().initNavigationController("TrialsController");
        if (specialID::PVEZoneID.contains(id))
            return city_.host().initNavigationController("TrialsPVEController");
    }
}

void CityMonsters::moveToUnLockBlock(int monster)
{
    functionCommon::popToMain();
    const auto found = shown_.find(monster);
    // A monster that is beaten or has no figure ends here, but the player has already been brought
    // back to the main screen.
    if (found == shown_.end() || !found->second)
        return;
    Node& panel = *found->second.get();
    // The present zoom is passed on, so the camera moves without coming nearer.
    city_.camera().mapScaleTo(500ms, city_.scroll_ground->zoom(), panel.position());
    btnAttackMonster(monster);
}

int CityMonsters::guarding(bool isInside) const
{
    // The two comparisons pick the side: for the inside only guardOfInside fits, for the outside
    // every other id does. If 31001 alone is unbeaten, guarding(true) gives 31001 and
    // guarding(false) gives 0, which both callers read as "nobody".
    for (const tutorial::CityMonsterPB& entry : cityMonsterMgr().GetMonsterData())
        if (!entry.win() && (entry.monsterid() == guardOfInside) == isInside)
            return entry.monsterid();
    return 0;
}

CityMonsters::Hint CityMonsters::setStringGoToPanel(bool isInside) const
{
    if (guarding(isInside))
        return {textOf("tip_go_to_unLock_panle"), textOf("btn_title_goto")};
    return {{}, textOf("btn_title_sure")};
}

void CityMonsters::noBlockToPanel(bool isInside)
{
    // The guard is looked up afresh, so if he was beaten since the hint was made, nothing happens.
    if (const int monster = guarding(isInside))
        moveToUnLockBlock(monster);
}

void CityMonsters::cityMonsterResult(const tutorial::Mail& result)
{
    isWatching_ = true;  // the next main screen tells what is free now
    // The flag has to be up before this request: new data runs addMonsterLayer, and tellConquered
    // could otherwise put its window over the battle.
    cityMonsterMgr().ReqCityMonsterData();
    dataAnalysisMgr().FinishMonsterPanel(result.battleresult().definfo().id(), "monsterResultBack");
    watchBattle(result.battleresult(), true);
}
