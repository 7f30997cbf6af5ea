/*
 * Brings the camera to the block that a task, a lesson or another screen asks for, then taps it
 * for the player or points at it with a hand. The constructor subscribes to the view events; the
 * handlers find the block through `city_.blocks()` and let `city_` do the moving and opening. When
 * a task leads by the hand, the tap is left to the player. Previews of buildings are also set up
 * and taken away here, together with the layer they may hide.
 */
#include "app/views/city/CityJumps.h"

#include "app/component/Guide.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/city/CityMonsters.h"
#include "app/views/city/MainCityLayer.h"

namespace {

// The camera's way through the first lessons: where each begins, and what it touches there.
struct GuidePlace {
    int guideID;
    int posTag;  // in sight while this guide is the first unfinished one
    int step;    // which points at the target
    int target;  // a block, or a monster
};
// The order counts: showStart takes the first entry whose guide is unfinished. With
// op_UnlockBeiFeng and op_BuildFarm done, the camera starts at 1012, the place of op_BuildBarrack.
constexpr GuidePlace guidePlaces[]{
    {guideID::op_UnlockBeiFeng, 2004, 8, 31000},         {guideID::op_BuildFarm, 2003, 5, 2003},
    {guideID::op_BuildBarrack, 1012, 5, 1012},           {guideID::op_ProductTroop, 1012, 4, 1012},
    {guideID::op_UpgradeCastle, 1014, 7, 1014},          {guideID::op_UnlockCityMonsterII, 1020, 5, 31001},
    {guideID::op_ResearchTechnology, 1011, 6, 1011},
};
constexpr int technologyMoveStep = 4;

// A task leads by the hand: it only points, and the player touches the place himself.
bool isLedByHand()
{
    return gModuleMgr.sharedMgr<PlayerMgr>().getMoveToBlock().mark == 2;
}

}

CityJumps::CityJumps(MainCityLayer& city) : city_(city)
{
    // The city keeps these listeners, but they capture this object, so it has to live as long as
    // they can be called.
    city_.keep(gViewEvent.addEventListener<event_city_move_to_empty_block>(
        [this](const event_city_move_to_empty_block& event) { mapMoveToEmptyBlock(event.isInside, event.buildID); }));
    city_.keep(gViewEvent.addEventListener<event_city_move_to_buildpos>(
        [this](const event_city_move_to_buildpos& event) { mapMoveToBuildBlock(event); }));
    city_.keep(gViewEvent.addEventListener<event_city_move_to_rebuildpos>(
        [this](const event_city_move_to_rebuildpos& event) { mapMoveToReBuildBlock(event.buildingID); }));
    city_.keep(gViewEvent.addEventListener<event_city_move_to_right_pos>(
        [this](const event_city_move_to_right_pos& event) { mapMoveToRightPos(event.isWall, event.pos); }));
    city_.keep(gViewEvent.addEventListener<event_build_preview>([this](const event_build_preview& event) { previewBuildFun(event); }));
    city_.keep(gViewEvent.addEventListener<event_cancel_preview>([this] { cancelPreviewFun(); }));
    city_.keep(gViewEvent.addEventListener<event_guide>([this](const event_guide& event) { guideHasCome(event); }));
    addGuide();
}

void CityJumps::mapMoveToTag(int tag)
{
    // An unknown tag changes nothing, neither the stored tag nor the camera, so callers may pass
    // one unchecked.
    if (const CityBlocks::Block* const block = city_.blocks().find(tag)) {
        city_.setPosTag(tag);
        city_.camera().lookAt(block->place);
    }
}

void CityJumps::mapMoveToEmptyBlock(bool isInside, int kind)
{
    city_.setWantedBuilding(kind);
    const int tag = city_.blocks().emptyBlock(isInside, kind);
    // Tag 0 stands for "no block fits". The player then gets a window whose button leads on
    // through the monsters' noBlockToPanel, with their hint added below the text when there is
    // one.
    if (!tag) {
        const auto hint = city_.monsters().setStringGoToPanel(isInside);
        const std::string text = textOf(isInside ? "tip_no_empty_block_inside" : "tip_no_empty_block_outside");
        functionCommon::addWidgetToCurWindow(std::make_unique<SimpleTipWindow>(
            TipWindow{.content = hint.text.empty() ? text : text + "\n" + hint.text,
                      .btnTitle = hint.button,
                      .callback = [this, isInside] { city_.monsters().noBlockToPanel(isInside); }}));
        return;
    }
    // Either the block is tapped for the player here, or a hand points at its button after the
    // camera has moved; the two checks of the same condition exclude each other.
    if (!isLedByHand())
        city_.btnGroundCheck(tag);
    mapMoveToTag(tag);
    if (isLedByHand())
        pointAt(*city_.blocks().at(tag).button);
}

void CityJumps::mapMoveToBuildBlock(const event_city_move_to_buildpos& event)
{
    const CityBlocks::Block* const block = city_.blocks().find(event.buildingID);
    if (!block)
        return;
    // Coming from a resource, the building's screen opens directly, without the tap on the block
    // and without a hand.
    if (event.isFromResource) {
        mapMoveToTag(block->tag);
        return functionCommon::openBuildingByOidPid(event.buildingID);
    }
    // Sent before the block is tapped or pointed at, so that an open ring of actions can close
    // first.
    gViewEvent.dispatchEvent(event_close_reconstructionlayer{});
    if (!isLedByHand())
        return city_.btnGroundCheck(block->tag);
    mapMoveToTag(block->tag);
    pointAt(*block->button);
}

void CityJumps::mapMoveToReBuildBlock(ObjectId building)
{
    if (const CityBlocks::Block* const block = city_.blocks().find(building)) {
        mapMoveToTag(block->tag);
        city_.openNormalBuilding(block->tag);
    }
}

void CityJumps::mapMoveToRightPos(bool isWall, std::optional<Vec2> point)
{
    // For the wall the point is ignored. Elsewhere a missing point means the position stored last
    // by setCurrentPostition.
    if (isWall)
        mapMoveToTag(CityBlocks::cityWallTag);
    else
        city_.camera().focusOnPoint(point.value_or(functionCommon::getCurrentPostition()));
}

void CityJumps::pointAt(Node& target)
{
    // The old hand goes before the new one is made, or two would be on the screen and guideHand_
    // would know just the second.
    endHand();
    guideHand_ = guide().pointAt(target);
}

void CityJumps::endHand()
{
    if (guideHand_)
        guideHand_->remove();
}

// It stands apart from what the block holds, so that whatever the host builds there meanwhile is seen afterwards.
void CityJumps::previewBuildFun(const event_build_preview& event)
{
    // Done before the block is looked up, so even an unknown position ends the former preview and
    // shows again what that one had hidden.
    cancelPreviewFun();
    const CityBlocks::Block* const block = city_.blocks().find(event.pos);
    if (!block)
        return;
    BuildingsLayer& preview = city_.ground().addChild(
        std::make_unique<BuildingsLayer>(ObjectId{event.buildID, 0}, BuildingsLayer::Shown::Preview), block->button->order());
    preview.setPosition(block->place);
    preview_ = preview;
    // Only a rebuilding hides the standing layer; it is remembered in hidden_ so that
    // cancelPreviewFun can bring it back.
    if (event.isReconstruction && block->layer) {
        hidden_ = *block->layer;
        hidden_->setVisible(false);
    }
}

void CityJumps::cancelPreviewFun()
{
    if (preview_)
        preview_->remove();
    if (hidden_)
        hidden_->setVisible(true);
    // Forgotten once shown, so that a second cancel doesn't touch the layer again.
    hidden_ = {};
}

void CityJumps::addGuide()
{
    for (const GuidePlace& place : guidePlaces) {
        if (guide().GuideIsFinish(place.guideID))
            continue;
        // A target without a block is taken for a monster: 31000 leads to the node "panel_31000"
        // on the ground. The callback holds the block's pointer, so the block must stay where it
        // is while the guide may call it.
        if (const CityBlocks::Block* const block = city_.blocks().find(place.target))
            guide().SetGuideWidget(place.guideID, place.step, *block->button, [this, block] {
                city_.camera().focusOnPoint(block->place);
                city_.btnGroundCheck(block->tag);
            });
        else
            guide().SetGuideWidget(place.guideID, place.step, city_.ground().get("panel_" + std::to_string(place.target)),
                                   [this, monster = place.target] { city_.monsters().btnAttackMonster(monster); });
    }
}

void CityJumps::showStart()
{
    // Stops at the first unfinished lesson; when all are finished the city opens on its castle.
    for (const GuidePlace& place : guidePlaces)
        if (!guide().GuideIsFinish(place.guideID))
            return mapMoveToTag(place.posTag);
    city_.camera().setLocation(city_.blocks().at(CityBlocks::castleTag).place);
}

void CityJumps::guideHasCome(const event_guide& event)
{
    // A finished lesson moves the camera on to the place of the next: after op_BuildFarm to 1012,
    // where op_BuildBarrack begins. op_ResearchTechnology moves it during the lesson, at step 4,
    // before step 6 points at the target.
    if (event.finish && event.guideID == guideID::op_BuildFarm)
        mapMoveToTag(1012);
    else if (event.finish && event.guideID == guideID::op_ProductTroop)
        mapMoveToTag(CityBlocks::castleTag);
    else if (event.finish && event.guideID == guideID::op_UpgradeCastle)
        mapMoveToTag(1020);
    else if (event.move && event.guideID == guideID::op_ResearchTechnology && event.step == technologyMoveStep)
        mapMoveToTag(1011);
}
