#pragma once

#include "engine/base/Clock.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <functional>
#include <string>
#include <string_view>

// Dialogues of a film. Each covers the screen, and a tap anywhere calls `heard`.
namespace functionCommon {

// Everybody who speaks is equally large: two fifths of the display, and never wider than it.
void showSpeaker(Image& portrait, std::string_view picture);

// Words beside any picture.
NodePtr<> GetImgDialogueLayer(const std::string& text, std::string_view picture, std::function<void()> heard);

// A hero before a light that turns: his portrait, or he himself and moving.
NodePtr<> GetHeroDialogueLayer(const std::string& text, int hero, std::function<void()> heard);
NodePtr<> GetHeroArmatureDialogueLayer(const std::string& text, int hero, std::function<void()> heard);

// A long text at the foot, which rolls to its end.
NodePtr<> GetDialogueScrollLayer(const std::string& text, Duration scroll_time, Duration start_time, std::function<void()> heard);

}
