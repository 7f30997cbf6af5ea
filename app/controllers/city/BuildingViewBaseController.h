#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/UIViewController.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <string>

// What the screens about one building have in common: the building in its yard with its level, the player's resources
// above it, room for facts and rows below, and two buttons.
class BuildingViewBaseController : public UIViewController {
public:
    BuildingViewBaseController();

protected:
    void showBuilding(int kind, int lv);
    void showLevel(const std::string& level, const std::string& next = {});  // with the one that it leads to
    void showDescription(const std::string& text);  // in place of facts
    void hidePanels();
};
