#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/UIViewController.h"
#include "app/views/city/BuildingFacts.h"
#include "app/views/city/Condition.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <string>
#include <string_view>
#include <vector>

class BuildingPlace;

// Screens about one building have this in common: the player's resources, the building on its place with its level,
// facts and rows below it, and two buttons. The scene has all the room that they leave.
class BuildingViewBaseController : public UIViewController {
public:
    BuildingViewBaseController();

protected:
    void showBuilding(int kind, int lv, int next = 0);  // with its level; next: in the light of the one that it leads to
    void showLevel(const std::string& level, const std::string& next = {});  // in other words, or with the one that it leads to
    // The description: a text, lines with the values of now and of then, or what a new level changes, opens and gives.
    void showDescription(const std::string& text);
    void showFacts(const std::vector<BuildingFacts::Line>& lines);
    void showGains(const std::vector<BuildingFacts::Line>& lines, const std::vector<BuildingFacts::Unlock>& unlocks = {},
                   const ShopRow* gift = nullptr);
    void showRewards(const PairList& rewards);  // beside the level
    void showConditions(std::vector<Condition> conditions);
    void usePanels(std::string_view buttons, std::string_view list = {});  // of those that the layout has for different screens
    void shareRoom(Node& list, std::size_t rows);

    BuildingPlace* place_ = nullptr;

private:
    Node& emptyFacts();
    void fitFacts();
};
