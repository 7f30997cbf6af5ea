#pragma once

#include "app/component/Screens.h"
#include "app/constant/WholeDefineCity.h"

#include <string>

// One toast. It unfolds, can be read for a second, and folds again.
namespace BottomPopLayer {

void show(const Toast& toast);
bool isSomethingOpen();  // a page or a window

// Picture and texts of a toast.
struct Lines {
    std::string icon{};  // a picture; empty for none
    int object = 0;      // whose quality the frame shows, and whose icon it is without a picture
    std::string strTitle{};
    std::string strDesc{};
};
Lines linesOf(const Toast& toast);
std::string getAllianceHelpIcon(QueueType queue);

}
