#include "programs/gallery/Gallery.h"

#include <string_view>

// Every widget, action and effect of the engine on pages that one can leaf through, without anything of the game:
//
//     gallery                    in a window
//     gallery --pictures FOLDER  each page as a picture, without a display

int main(int count, char** arguments)
{
    if (count > 2 && std::string_view(arguments[1]) == "--pictures")
        return savePages(arguments[2]) ? 0 : 1;
    leafThroughPages();
}
