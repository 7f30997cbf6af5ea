#include "app/config/Text.h"
#include "engine/layout/Layout.h"
#include "programs/gallery/Gallery.h"
#include "programs/game-gallery/Actors.h"

#include <string_view>

// The engine's gallery with the game's own widgets, windows and actors:
//
//     game-gallery                    in a window
//     game-gallery --pictures FOLDER  each page as a picture, without a display
//     game-gallery --actor NAME FOLDER  all that an actor does, and all that can happen to it: 10000, human_cavalry, 30507_red
//
// A last word names the language: en_us, arab, zh_cn or cht.

using namespace engine;

static void speak(std::string_view language)
{
    setLocale(language);
    setRightToLeft(language == "arab");
    useTexts([](std::string_view key) { return textOf(key); });
}

int main(int count, char** arguments)
{
    const std::string_view wish = count > 2 ? arguments[1] : "";
    const bool onPictures = wish == "--pictures";
    const bool isActor = wish == "--actor" && count > 3;
    const int language = isActor ? 4 : onPictures ? 3 : 1;
    speak(count > language ? arguments[language] : "en_us");
    if (isActor) {
        showActor(arguments[2]);
        return savePages(arguments[3], isAboutActor, std::string(arguments[2]) + "-") ? 0 : 1;
    }
    if (onPictures)
        return savePages(arguments[2]) ? 0 : 1;
    leafThroughPages();
}
