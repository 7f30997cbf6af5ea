/*
 * Builds the layers on which a film's people speak, each from a layout in which the nodes are
 * found by name, and hands them back unattached, so the caller decides where they hang and when
 * they go. One helper does what they share: it fills the display, sets the words and takes the
 * tap. The hero layers put a name and a turning light on top of that, and the public functions add
 * the portrait, the moving figure or the scrolling.
 */
#include "app/views/guide/MovieDialogues.h"

#include "app/config/DescriptionLT.h"
#include "app/views/hero/HeroFigures.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/ClipNode.h"
#include "engine/widget/Label.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace functionCommon {

namespace {

NodePtr<> dialogue(std::string_view layout, const std::string& text, std::function<void()> heard)
{
    NodePtr<> layer = loadLayout(layout);
    layer->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    layer->get<Label>("lab_dialogue").setText(text);
    // Without this a tap that moves the dialogue on would also reach whatever lies beneath it.
    layer->setSwallows(true);
    layer->onTap(std::move(heard));
    return layer;
}

// He comes with a burst, into a light that goes half round and back.
NodePtr<> heroDialogue(const std::string& text, int hero, std::function<void()> heard)
{
    NodePtr<> layer = dialogue("guide_hero", text, std::move(heard));
    layer->get<Label>("lab_name").setText(DescriptionLT::GetName(hero));
    layer->get("img_rays").run(forever(sequence(rotateBy(5s, 180), rotateBy(5s, -180))));
    layer->get("node_burst").add<Effect>("yingxiongzhaomu").play();
    layer->get("panel_bg").setOpacity(0.6f);
    layer->get("panel_bg").run(fadeIn(500ms));
    return layer;
}

}

void showSpeaker(Image& portrait, std::string_view picture)
{
    // On a display 1136 high the picture gets 477; from about 1286 on the limit of 540 holds.
    constexpr float share = 0.42f, highest = 540;
    const Size display = screen().size();
    portrait.setPicture(picture);
    portrait.setSize({display.width, std::min(share * display.height, highest)});
}

NodePtr<> GetImgDialogueLayer(const std::string& text, std::string_view picture, std::function<void()> heard)
{
    NodePtr<> layer = dialogue("guide_speaker", text, std::move(heard));
    showSpeaker(layer->get<Image>("img_people"), picture);
    return layer;
}

NodePtr<> GetHeroDialogueLayer(const std::string& text, int hero, std::function<void()> heard)
{
    NodePtr<> layer = heroDialogue(text, hero, std::move(heard));
    showSpeaker(layer->get<Image>("img_people"), "portrait_" + std::to_string(hero));
    return layer;
}

// Uses the same layout as the portrait, but fills node_armature and leaves img_people as the
// layout has it.
NodePtr<> GetHeroArmatureDialogueLayer(const std::string& text, int hero, std::function<void()> heard)
{
    constexpr float large = 2.2f;
    NodePtr<> layer = heroDialogue(text, hero, std::move(heard));
    showHero3D(layer->get("node_armature"), {.ObjectID = hero, .scale = large});
    return layer;
}

NodePtr<> GetDialogueScrollLayer(const std::string& text, Duration scroll_time, Duration start_time, std::function<void()> heard)
{
    NodePtr<> layer = dialogue("guide_scroll", text, std::move(heard));
    // Static, because the scroll begins after this function has returned and the inner lambda uses
    // it without a capture.
    static constexpr auto evenly = [](float part) { return part; };
    auto& words = layer->get<ScrollView>("scroll_text");
    // The action runs on the scroll view itself, so the captured reference lasts as long as the
    // action does. With a start_time of zero nothing is scheduled and the text stays at its
    // beginning.
    if (start_time > 0s)
        words.run(sequence(delay(start_time), call([&words, scroll_time] { words.scrollTo(words.largestOffset(), scroll_time, evenly); })));
    return layer;
}

}
