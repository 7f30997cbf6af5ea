#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/UIViewController.h"
#include "app/views/city/BuildingFacts.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <string>
#include <string_view>
#include <vector>

// What the screens about one building have in common: the building in its yard with its level, the player's resources
// above it, room for facts and rows below, and two buttons.
class BuildingViewBaseController : public UIViewController {
public:
    BuildingViewBaseController();

protected:
    void makeRoomForCosts();  // low displays need it more for them than for the scene above
    void showBuilding(int kind, int lv);
    void showLevel(const std::string& level, const std::string& next = {});  // with the one that it leads to
    // What it is about: a text, or lines with the values of now and of then, and what opens with these.
    void showDescription(const std::string& text);
    void showFacts(const std::vector<BuildingFacts::Line>& lines, const BuildingFacts::Unlock& unlock = {});
    void usePanels(std::string_view buttons, std::string_view list);  // of those that the layout has for different screens
};
