#pragma once

#include "app/config/PairList.h"
#include "app/views/technology/TechCell.h"
#include "engine/widget/ScrollView.h"

#include <functional>
#include <string>
#include <vector>

struct TechTree;

// A tree: its layout says where everything stands, the conditions say what leads to what. Research fills it, and so do
// the skills of a hero.
class TechContentView final : public Node {
public:
    struct Param {
        std::string labTip{};
        std::string json{};          // the layout
        std::vector<int> techIDs{};  // by their place in it
        std::function<TechCell::Data(int id)> data{};
        std::function<const PairList*(int id)> unlockCond{};  // what opens it
        std::function<void(int id)> open{};                   // what a tap does
        std::string_view place{};                             // behind the first row
    };
    static Param research(const TechTree& tree);

    explicit TechContentView(Param param, float offset = 0);  // `offset` stays free above the tree

    void refresh();                  // after a change of anything shown
    void setBackground(Node& node);  // follows the tree, more slowly

    std::vector<Node*> panel_tech_array;
    std::vector<TechCell*> techCell;

private:
    void showPlaceBehind();
    void connect();
    void addLine(std::size_t from, std::size_t to);
    void moveBackground();

    struct Line {
        std::size_t to;
        std::vector<Node*> pieces;
    };

    Param param_;
    ScrollView* list_ = nullptr;
    Node* tree_ = nullptr;
    std::vector<Line> lines_;
    NodeRef<> background_;
    Vec2 backgroundAtRest_;
};
