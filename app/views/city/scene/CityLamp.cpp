/*
 * Darkens the ground, puts a golden light on one block and raises its building and signs above the
 * dark by changing their order. All of this is lent: end gives back orders and signs and removes
 * the lamp, and goOut fades before it does the same. The block must hold a building.
 */
#include "app/views/city/scene/CityLamp.h"

#include "engine/node/Action.h"
#include "engine/widget/ColorLayer.h"
#include "engine/widget/Image.h"

using namespace std::chrono_literals;

namespace {

constexpr int lift = 20000;  // above the night, which lies above all signs
constexpr Color night = Color::hex(0x0A1113);
constexpr float dark = 0.5f, bright = 0.8f;
constexpr Size lightOfWall{400, 200};

// Some room round the house. Its light begins on the ground before it.
Size lightOf(const BuildingsLayer& house)
{
    const float scale = house.picture().scale().x;
    // A picture of 200 by 100 at scale 1 gets a light of 390 by 210.
    return {1.4f * house.picture().width() * scale + 110, 1.2f * house.picture().height() * scale + 90};
}

} // namespace

CityLamp::CityLamp(Node& ground, CityBlocks& blocks, CityBlocks::Block& block) : blocks_(blocks), tag_(block.tag)
{
    constexpr float middle = 0.3f;  // of the house's height
    setSize(ground.size());
    auto& shade = add<ColorLayer>(night, ground.size());
    shade.setOpacity(dark);
    const bool isWall = block.tag == CityBlocks::cityWallTag;
    auto& light = add<Image>("glow_gold");
    light.setSize(isWall ? lightOfWall : lightOf(*block.layer));
    light.setAnchor({0.5f, 0.5f});
    light.setPosition(block.place + Vec2{0, isWall ? 0 : middle * block.layer->picture().height()});
    light.setBlend(engine::Blend::Add);
    light.setOpacity(bright);

    for (Node* const part : blocks.partsOf(block)) {
        // Added to the old order, so the parts keep their order among themselves and end can
        // subtract it again.
        part->setOrder(part->order() + lift);
        lifted_.emplace_back(*part);
    }
    constexpr int overHouse = 2 * lift;
    signs_ = ground.addChild(block.layer->takeSigns(), overHouse);
    setOpacity(0);
    run(fadeIn(200ms));
}

void CityLamp::goOut()
{
    // The lamp may still be fading in, which would work against fading out.
    stopActions();
    run(sequence(fadeTo(150ms, 0), call([this] { end(); })));
}

void CityLamp::end()
{
    for (const NodeRef<>& part : lifted_)
        if (part)
            part->setOrder(part->order() - lift);
    // Emptied, so that a second call can't lower the parts twice.
    lifted_.clear();
    if (signs_)
        blocks_.takeBackSigns(tag_);
    // Comes last, since the lamp may not outlive it.
    remove();
}
