/*
 * Answers view events that ask for something in the city to be shown, and moves the camera there.
 * Most jumps find a block by tag or building, make it the current one and let the camera look at
 * its place; from there a panel or page may be opened. A preview is a layer of its own on the
 * ground, and cancelling it brings back the building that it had hidden. Buildings that have no
 * block are passed over silently.
 */
#include "app/views/city/scene/CityJumps.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/city/scene/CityMonsters.h"
#include "app/views/city/scene/CityWays.h"
#include "app/views/city/scene/MainCityLayer.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

using namespace std::chrono_literals;

CityJumps::CityJumps(MainCityLayer& city) : city_(city)
{
    // The city keeps the listeners, and most of them use this object, so it has to live for as
    // long as they can be called.
    city_.keep(gViewEvent.addEventListener<event_city_wants_building>([this](const event_city_wants_building& event) {
        city_.setWantedBuilding(event.buildID);
    }));
    city_.keep(gViewEvent.addEventListener<event_city_move_to_empty_block>([this](const event_city_move_to_empty_block& event) {
        mapMoveToEmptyBlock(event.isInside, event.buildID);
    }));
    city_.keep(
        gViewEvent.addEventListener<event_city_move_to_buildpos>([this](const event_city_move_to_buildpos& event) { mapMoveToBuildBlock(event); }));
    city_.keep(gViewEvent.addEventListener<event_city_move_to_rebuildpos>([this](const event_city_move_to_rebuildpos& event) {
        mapMoveToReBuildBlock(event.buildingID);
    }));
    city_.keep(gViewEvent.addEventListener<event_city_move_to_right_pos>([this](const event_city_move_to_right_pos& event) {
        mapMoveToRightPos(event.isWall, event.pos);
    }));
    // Needs nothing of this object, since the way to a covered plot is found by a static function.
    city_.keep(gViewEvent.addEventListener<event_city_wants_covered_plot>([](const event_city_wants_covered_plot& event) {
        CityWays::openCovered(event.kind);
    }));
    city_.keep(gViewEvent.addEventListener<event_build_preview>([this](const event_build_preview& event) { previewBuildFun(event); }));
    city_.keep(gViewEvent.addEventListener<event_cancel_preview>([this] { cancelPreviewFun(); }));
}

void CityJumps::mapMoveToTag(int tag)
{
    if (const CityBlocks::Block* const block = city_.blocks().find(tag)) {
        city_.setPosTag(tag);
        // The zoom stays as it is. The camera notes that it was led here, so a later focusOnBack
        // can return to the normal scale.
        city_.camera().lookAt(block->place);
    }
}

void CityJumps::mapMoveToEmptyBlock(bool isInside, int kind)
{
    // Noted before the search, so the wish is known even when no place is free.
    city_.setWantedBuilding(kind);
    const int tag = CityPlaces::free(kind);
    // Tag 0 means that no place is free for this kind. Then the player gets a window whose button
    // leads on to the panel that the hint speaks of, and the camera stays where it is.
    if (!tag) {
        const auto hint = city_.monsters().setStringGoToPanel(isInside);
        const std::string text = textOf(isInside ? "tip_no_empty_block_inside" : "tip_no_empty_block_outside");
        openWindow<SimpleTipWindow>(
            {.content = hint.text.empty() ? text : text + "\n" + hint.text, .btnTitle = hint.button, .callback = [this, isInside] {
                 city_.monsters().noBlockToPanel(isInside);
             }});
        return;
    }
    city_.btnGroundCheck(tag);
    mapMoveToTag(tag);
}

void CityJumps::mapMoveToBuildBlock(const event_city_move_to_buildpos& event)
{
    const CityBlocks::Block* const block = city_.blocks().find(event.buildingID);
    if (!block)
        return;
    // Somebody who lacks a resource is taken to the building and straight to its page for a fast
    // upgrade. Otherwise the reconstruction layer is closed and the block is treated as if its
    // ground had been chosen.
    if (event.isFromResource) {
        mapMoveToTag(block->tag);
        return functionCommon::openBuildingByOidPid(event.buildingID, functionCommon::BuildingPage::FastUpgrade);
    }
    gViewEvent.dispatchEvent(event_close_reconstructionlayer{});
    city_.btnGroundCheck(block->tag);
}

void CityJumps::mapMoveToReBuildBlock(ObjectId building)
{
    const CityBlocks::Block* const block = city_.blocks().find(building);
    if (!block)
        return;
    mapMoveToTag(block->tag);
    // Kept for mapMoveToRightPos, which goes to this position when its event names no point.
    functionCommon::setCurrentPostition(block->place);
    city_.openNormalBuilding(block->tag);
}

void CityJumps::addFinger(Node& node)
{
    constexpr int fingerOrder = 119;
    constexpr float way = 15;
    // Only one finger at a time: the earlier one is found by the name that is set below.
    if (Node* const before = node.find("guide_finger"))
        before->remove();
    Image& finger = node.addChild(std::make_unique<Image>("guide_finger"), fingerOrder);
    finger.setName("guide_finger");
    finger.setPosition({node.width() / 2, node.height() / 2});
    // Runs beside the endless movement, not after it, as a sequence behind that would never get
    // its turn. One swing takes 600 ms, so the finger makes a little more than three before it
    // goes.
    finger.run(sequence(delay(2s), removeSelf()));
    finger.run(forever(sequence(moveBy(300ms, {0, way}), moveBy(300ms, {0, -way}))));
}

void CityJumps::mapMoveToRightPos(bool isWall, std::optional<Vec2> point)
{
    // For the wall the given point is ignored and the zoom is kept. Any other point is shown close
    // up.
    if (isWall)
        mapMoveToTag(CityBlocks::cityWallTag);
    else
        city_.camera().focusOnPoint(point.value_or(functionCommon::getCurrentPostition()));
}

// It stands apart from what the block holds, so that whatever the host builds there meanwhile is seen afterwards.
void CityJumps::previewBuildFun(const event_build_preview& event)
{
    // Comes first, so that there is one preview at most and a building hidden by the last one is
    // seen again.
    cancelPreviewFun();
    const CityBlocks::Block* const block = city_.blocks().find(event.pos);
    if (!block)
        return;
    BuildingsLayer& preview =
        city_.ground().addChild(std::make_unique<BuildingsLayer>(ObjectId{event.buildID, 0}, BuildingsLayer::Shown::Preview), block->button->order());
    preview.setPosition(block->place);
    // A child of the preview at order -1, so it shines from behind the house and disappears
    // together with it.
    Image& light = preview.addChild(std::make_unique<Image>("glow_gold"), -1);
    light.setSize({210, 130});
    light.setBlend(engine::Blend::Add);
    preview_ = preview;
    // Only a reconstruction hides what stands there. It's remembered by a reference that can be
    // checked, as the building may be gone before the preview is cancelled.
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
    // Forgotten, so that a second cancel can't show a building that has been hidden since for
    // another reason.
    hidden_ = {};
}

void CityJumps::showStart()
{
    constexpr float aside = 40;  // the buttons at the edge stand beside the city, not on it
    // This is only the home for a player without a remembered location. The camera looks 40 beside
    // the castle, on the other side where the script runs from right to left.
    city_.camera().setLocation(city_.blocks().at(CityBlocks::castleTag).place + Vec2{engine::isRightToLeft() ? -aside : aside, 0});
}
