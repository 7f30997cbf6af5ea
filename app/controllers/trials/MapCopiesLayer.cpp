/*
 * Shows a chapter's zones on its map and moves the player's army between them. The constructor
 * lays the path and listens for taps and trial events; each event updates the army's state and
 * then calls `refresh`, which redraws zones, army and arrow from it. `armyAt_` and `isMarching_`
 * are the state that these steps share. A tap on an open zone opens its window, and one on a
 * closed zone is refused.
 */
#include "app/controllers/trials/MapCopiesLayer.h"

#include "app/component/Guide.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/trials/TrialsController.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/util/Windows.h"
#include "app/views/map/CitiesLayer.h"
#include "app/views/map/CopyMapLayer.h"
#include "app/views/march/MarchCompany.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr float armyScale = 1.1f;

Tile tileOf(const ZoneChapterRow& row)
{
    return {playerMgr().GetKingdom(), row.column, row.row};
}

bool isOpen(const ZoneChapterRow* row)
{
    return troopTrialsMgr().isZoneOpen(row->ZoneID);
}

// Newcomers are led to their first two trials by the hand.
bool isTaught(int zone)
{
    return (zone == 300000 && !guide().GuideIsFinish(guideID::op_PVPZone1)) || (zone == 300001 && !guide().GuideIsFinish(guideID::op_PVPZone2));
}

}

MapCopiesLayer::MapCopiesLayer(int chapter)
    : rows_(WorldMapLT::GetChapterInfoByID(chapter)), map_(&add<CopyMapLayer>(WorldMapLT::GetChapterMap(chapter)))
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    army_ = &map_->objects().add<MarchCompany>(otherMgr().GetPlayerData().player->marchicon(), false, armyScale);
    army_->setName("army");
    army_->play("stand");
    keep(map_->interactPosition().connect([this](const Tile& tile) { interactPosition(tile); }));
    keep(troopTrialsMgr().addModuleEventListener([this](const TroopTrialsEvent& event) {
        // Any event other than Marched ends the march. The result has to be worked in before
        // `refresh`, which reads `armyAt_` to place the army and to take away the company there.
        isMarching_ = event.kind == TroopTrialsEvent::Marched;
        if (event.kind == TroopTrialsEvent::Result)
            battleResult();
        refresh();
    }));
    // Without rows for the chapter the map stays bare, and `refresh` and taps return early as
    // well.
    if (!rows_)
        return;
    Vec2 from = map_->mapPosFromTilePos(map_->home());
    for (const ZoneChapterRow* const row : *rows_) {
        const Vec2 to = map_->mapPosFromTilePos(tileOf(*row));
        map_->addPath(pathBetween(from, to));
        from = to;
    }
}

// A quadratic curve through one control point. From (0, 0) to (300, 0) the control point is (150,
// 100), and the middle dot lies at (150, 50), half as far out as the control point.
std::array<Vec2, 5> MapCopiesLayer::pathBetween(Vec2 from, Vec2 to)
{
    constexpr float bend = 100;
    const Vec2 way = to - from;
    // The length is taken as at least 1, so two places on the same spot do not lead to a division
    // by zero.
    Vec2 aside = Vec2{way.y, -way.x} * (1 / std::max(1.0f, way.length()));
    // Turned to the right, or upwards if it has no sideways part, so the bend does not depend on
    // the direction of travel.
    if (aside.x < 0 || (aside.x == 0 && aside.y < 0))
        aside = aside * -1;
    const Vec2 control = (from + to) * 0.5f + aside * bend;
    std::array<Vec2, 5> dots;
    for (std::size_t i = 0; i < dots.size(); ++i) {
        // Runs from 1/6 to 5/6, so no dot falls on the two places themselves.
        const float t = float(i + 1) / float(dots.size() + 1);
        dots[i] = from * ((1 - t) * (1 - t)) + control * (2 * t * (1 - t)) + to * (t * t);
    }
    return dots;
}

void MapCopiesLayer::onEnter()
{
    // Has to come first: it sets `next_`, which the guide needs.
    refresh();
    if (isTaught(next_))
        guide().lead({"zone_" + std::to_string(next_)});
}

void MapCopiesLayer::refresh()
{
    if (!rows_)
        return;
    // The zones go before the arrow, since `showNext` hangs it on a node that `showZone` has put
    // there.
    for (const ZoneChapterRow* const row : *rows_)
        showZone(*row);
    showArmy();
    showNext();
}

void MapCopiesLayer::showZone(const ZoneChapterRow& row)
{
    NodeRef<CitiesLayer>& zone = zones_[row.ZoneID];
    // The company under the army is taken away. Once the army stands elsewhere, the next refresh
    // finds no node and puts it back.
    if (row.ZoneID == armyAt_) {
        if (zone)
            zone->remove();
        return;
    }
    if (!zone) {
        tutorial::BlockDataPB block;
        *block.mutable_point() = tileOf(row).point();
        block.set_cate(MapBlockCate::Block_Monster);
        block.set_blockid(row.ZoneID);
        zone = map_->put(block);
    }
    zone->setGrey(!isOpen(&row));
}

void MapCopiesLayer::showArmy()
{
    army_->setVisible(armyAt_ != home && !isMarching_);
    for (const ZoneChapterRow* const row : *rows_)
        if (row->ZoneID == armyAt_) {
            army_->setPosition(map_->mapPosFromTilePos(tileOf(*row)));
            army_->setOrder(depthAt(army_->position()));
        }
}

// An arrow over the last zone that is open. Where all are, nothing is left to be shown.
void MapCopiesLayer::showNext()
{
    // The old arrow goes before any of the early returns, so none is left over during a march.
    if (arrow_)
        arrow_->remove();
    // The zone before the first closed one counts as next. If the very first is closed there is
    // none before it, hence the return.
    const auto closed = std::ranges::find_if_not(*rows_, isOpen);
    if (isMarching_ || closed == rows_->begin())
        return;
    const ZoneChapterRow& next = **std::prev(closed);
    // The view glides only when the zone has changed, so an ordinary refresh does not pull the map
    // away from the player.
    if (std::exchange(next_, next.ZoneID) != next.ZoneID)
        map_->glideTo(tileOf(next));
    // Null where the army stands, for its company has been removed; no arrow is shown then.
    CitiesLayer* const zone = zones_[next.ZoneID].get();
    if (closed == rows_->end() || !zone || isTaught(next_))
        return;
    Image& arrow = zone->add<Image>("sign_arrow_down_bold");
    arrow_ = arrow;
    arrow.setSize({40, 40});
    arrow.setTint(Color::hex(0xF7C95A));
    arrow.setPosition({zone->width() / 2, zone->height() - 22});
    arrow.run(forever(sequence(moveBy(500ms, {0, 10}), moveBy(500ms, {0, -10}))));
}

// Whoever sweeps goes home with what he has found.
void MapCopiesLayer::battleResult()
{
    const auto& result = troopTrialsMgr().getBattleResultData();
    // After a defeat neither branch applies, and the army stays where it was.
    if (troopTrialsMgr().isSweep())
        armyAt_ = home;
    else if (result.win())
        armyAt_ = int(result.definfo().id());
}

void MapCopiesLayer::interactPosition(const Tile& tile)
{
    if (!rows_)
        return;
    const auto row = std::ranges::find(*rows_, tile, [](const ZoneChapterRow* each) { return tileOf(*each); });
    // Taps beside the zones, or on the one the army holds, do nothing.
    if (row == rows_->end() || (*row)->ZoneID == armyAt_)
        return;
    if (!isOpen(*row))
        return refuseZone();
    functionCommon::addWidgetToCurWindowEx(std::make_unique<MonsterSpecialLayer>((*row)->ZoneID));
}
