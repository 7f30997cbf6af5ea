/*
 * Lays the same frame over a picture, adds its colours to those below and fades its tint from
 * black to grey and back. Black adds nothing, so the flash begins and ends unseen.
 */
#include "app/util/Highlight.h"

#include "engine/node/Action.h"

using namespace std::chrono_literals;

void functionCommon::addHighLightSprite(Image& picture)
{
    constexpr Color dark = Color::hex(0x000000);
    constexpr Color light = Color::hex(0xA0A0A0);
    Image& flash = picture.add<Image>();
    flash.setFrame(picture.frame());
    flash.setSize(picture.size());
    flash.setAnchor({0, 0});
    flash.setBlend(Blend::Add);
    flash.setTint(dark);
    flash.run(sequence(tintTo(200ms, light), tintTo(200ms, dark), removeSelf()));
}
