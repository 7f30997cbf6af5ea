#include "engine/layout/Layout.h"
#include "programs/gallery/Gallery.h"

#include <string_view>

// Every widget, action and effect of the engine on pages that one can leaf through, without anything of the game:
//
//     gallery                    in a window
//     gallery --pictures FOLDER  each page as a picture, without a display

int main(int count, char** arguments)
{
    // Texts belong to the game: "effect_victory" has to do as "victory".
    engine::useTexts([](std::string_view key) { return std::string(key.substr(key.find('_') + 1)); });
    if (count > 2 && std::string_view(arguments[1]) == "--pictures")
        return savePages(arguments[2]) ? 0 : 1;
    leafThroughPages();
}
