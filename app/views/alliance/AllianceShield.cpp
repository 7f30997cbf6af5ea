/*
 * Puts an alliance's badge on the ground of a place, making the image at the first call and
 * finding it by its name later.
 */
#include "app/views/alliance/AllianceShield.h"

#include "app/views/alliance/AllianceTexts.h"

void leanShield(Place& place, int badge, engine::Size size, engine::Vec2 foot)
{
    constexpr std::string_view name = "img_badge";
    Node& ground = place.ground();
    if (!ground.find(name))
        ground.add<Image>().setName(std::string(name));
    auto& shield = ground.get<Image>(name);
    shield.setPicture(AllianceLogic::badgePicture(badge));
    shield.setSize(size);
    // The foot is the middle of the lower edge: a shield of 80 by 100 with its foot at 200, 300
    // gets left 160 and top 200.
    shield.setPlacement({.left = foot.x - size.width / 2, .top = foot.y - size.height});
}
