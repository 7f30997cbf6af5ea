/*
 * Draws the parts that rally views share: countdowns, room bars, icons of players and targets, and
 * the picture of a march. lookOfSide is the link to the map's own drawing: it dresses a side's
 * data as a map block and lets placeLook judge it, and both showWay and showTarget build on that.
 * The functions fill nodes they are handed and keep no state between calls.
 */
#include "app/views/march/WarViews.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/march/PlaceTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>

PlaceLook lookOfSide(const tutorial::DeclareBattleSidePB& side, int cate)
{
    // placeLook takes only map blocks, so one is made up for the side. The category comes from the
    // caller, since showWay draws the attacker as a city in every case.
    const auto entry = std::make_shared<tutorial::BlockDataPB>();
    *entry->mutable_point() = side.point();
    entry->set_cate(cate);
    entry->set_blockid(side.blockid());
    entry->set_playerid(side.playerid());
    *entry->mutable_cityid() = side.city();
    return placeLook(BlockData{entry});
}

void showCountdown(Node& panel, const TimeInfoPtr& timeInfo, const std::string& then)
{
    panel.removeChildren();
    // Used at once when no time is running, otherwise by the bar when it finishes. The word is
    // copied because that happens after showCountdown has returned.
    const auto end = [&panel, then] {
        panel.removeChildren();
        Label& word = panel.add<Label>(then);
        applyStyle(word, "label.rank");
        word.setMaxLines(1);
        word.setShrinks(true);
        word.setPlacement({.left = 0, .right = 0, .middleY = true});
    };
    if (!isRunning(timeInfo))
        return end();
    auto& bar = panel.add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = timeInfo});
    bar.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bar.setLBTexture("bar_blue");
    bar.addLBFinishEventListener(end);
}

void showRoom(ProgressBar& bar, std::int64_t taken, std::int64_t most)
{
    // Without a positive limit the bar is empty, which also avoids dividing by zero. 150 of 100 is
    // capped at a full bar, while the text still tells the true numbers.
    bar.setPercent(most > 0 ? std::min(100.0f, 100 * static_cast<float>(taken) / static_cast<float>(most)) : 0);
    bar.setText(functionCommon::convertNumberWithUnit(taken) + " / " + functionCommon::convertNumberWithUnit(most));
}

void showPlayer(ItemIcon& icon, Label& name, std::int64_t player)
{
    // The record is read for the icon even when found is false, so GetPlayerData must supply one
    // then too; only the name gives way to the player's number.
    const auto lord = otherMgr().GetPlayerData(player);
    icon.closeTip();
    icon.setIconName(PlayerLT::GetIcon(lord.player->icon()));
    name.setText(lord.found ? ownerName(*lord.player) : std::to_string(player));
}

void showTarget(ItemIcon& icon, const tutorial::DeclareBattleSidePB& target)
{
    icon.closeTip();
    switch (target.blockcate()) {
    case MapBlockCate::Block_City: return icon.setIconName(PlayerLT::GetIcon(otherMgr().GetPlayerData(target.playerid()).player->icon()));
    case MapBlockCate::Block_Throne:
    // The throne and its barracks take the picture they have on the map, 30000_3 or map_barracks.
    case MapBlockCate::Block_ThroneBarracks: return icon.setIconName(lookOfSide(target, target.blockcate()).picture);
    default: return icon.setIconName(DescriptionLT::GetIcon(target.blockid()));
    }
}

void showWay(Node& panel, const tutorial::DeclareBattleDataPB& war)
{
    // The default look is grass with nothing standing on it; both sides come on stages of their
    // own, ordered above the land.
    showPlace(panel, {});
    // The land isn't mirrored, but each stands above his name.
    const bool isMirrored = engine::isRightToLeft();
    // Mirrors a place for right-to-left languages: in a panel 600 wide, 132 becomes 468.
    const auto across = [&panel, isMirrored](float x) { return isMirrored ? panel.width() - x : x; };
    const auto place = [&panel, across](const PlaceLook& look, float x) {
        Node& stage = panel.add<Node>();
        stage.setSize({240, panel.height()});
        // Half the stage's width is taken off after mirroring, so its middle meets the wanted
        // place in both directions.
        stage.setPosition({across(panel.width() * x) - 120, 66});
        stage.setOrder(300);
        standOn(stage, look, 0.95f);
    };
    place(lookOfSide(war.atkdata(), MapBlockCate::Block_City), 0.22f);
    place(lookOfSide(war.defdata(), war.defdata().blockcate()), 0.74f);
    constexpr int steps = 7;
    // The chevrons stand 24 apart and fade towards the target, from 1 down to 0.4 for the seventh.
    for (int i = 0; i < steps; ++i) {
        Image& chevron = panel.add<Image>("march_ally");
        chevron.setPosition({across(panel.width() * 0.38f + static_cast<float>(i) * 24), panel.height() * 0.62f});
        chevron.setFlipped(isMirrored);
        chevron.setOpacity(1 - 0.1f * static_cast<float>(i));
        chevron.setOrder(301);
    }
}

void showOnMap(const tutorial::MapPointPB& point)
{
    gNavigationController->gotoWorldMapPos(point);
}

void jumpTo(const tutorial::MapPointPB& point)
{
    // The point is copied into the callback, which runs only when the button is tapped.
    openWindow<SimpleWindow>({.title = textOf("market_jumpto_title"),
                              .content = textOf("market_jumpto_content"),
                              .coordinate = textOf("market_jumpto_coordinate", {{"K", point.kingdom()}, {"X", point.x()}, {"Y", point.y()}}),
                              .lBtnCallback = [point] { showOnMap(point); }});
}
