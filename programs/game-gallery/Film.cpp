/*
 * Plays five kinds of dialogue in an endless round. showNext builds the one with the given number
 * and hands it a callback that calls showNext with the following number; the node name "shown" is
 * how each call finds what the call before it left.
 */
#include "app/config/Text.h"
#include "app/views/guide/GuideOverlay.h"
#include "app/views/guide/MovieDialogues.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "programs/game-gallery/GamePage.h"

using namespace std::chrono_literals;

// Whoever speaks in films, one after the other; a tap brings the next.
static void showNext(Node& area, int number)
{
    // kinds must match the switch below: 0 to 3 have cases, 4 falls to default, and (4 + 1) % 5
    // leads back to 0.
    constexpr int hero = 10003, kinds = 5;
    const auto next = [&area, number] { showNext(area, (number + 1) % kinds); };
    if (Node* const last = area.find("shown"))
        last->remove();
    const std::string words = textOf("movie_guide_dialog_02");
    const auto make = [&]() -> NodePtr<> {
        switch (number) {
        case 0: return functionCommon::GetHeroDialogueLayer(words, hero, next);
        case 1: return functionCommon::GetHeroArmatureDialogueLayer(words, hero, next);
        case 2: return functionCommon::GetDialogueScrollLayer(textOf("movie_guide_chronicle"), 8s, 2s, next);
        case 3: return functionCommon::GetImgDialogueLayer(words, "film_1", next);
        default: {
            auto overlay = std::make_unique<GuideOverlay>();
            // The raw pointer is taken because the unique_ptr itself is handed out by the return.
            overlay->whenEntered([overlay = overlay.get(), next] { overlay->say(10004, true, "movie_guide_dialog_02", next); });
            return overlay;
        }
        }
    };
    area.addChild(make()).setName("shown");
}

static const Page film(
    "guide film",
    [](Node& area) {
        area.addChild(parseLayout(R"({"children": [{"style": "panel.ground"}]})"));
        showNext(area, 0);
    },
    1.2);
