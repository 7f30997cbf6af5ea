/*
 * Turns a Param of ids and callbacks into a scrolling tree of cells joined by lines. The
 * constructor loads the layout, puts a cell into each numbered panel it finds, fills the cells and
 * then draws the ways between them; refresh() later asks the same callbacks again and recolours
 * both. Panels, cells and techIDs share one index, which the lines keep as well, so their order
 * must stay as it was built.
 */
#include "app/views/technology/TechContentView.h"

#include "app/config/technology/TechnologyLT.h"
#include "app/controllers/base/TitleBar.h"
#include "app/logic/technology/TechnologyLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "engine/PictureGroups.h"
#include "engine/effect/Particles.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ColorLayer.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float iconHalf = 50;
constexpr float gap = 6;         // between a name and the way that begins below it
constexpr float aboveCell = 16;  // here a way turns to the side
constexpr Color lit = Color::hex(0xD9AC5B);
constexpr Color dull = Color::hex(0x4A6268);
constexpr Color ink = Color::hex(0x0A1113);

} // namespace

TechContentView::Param TechContentView::research(const TechTree& tree)
{
    // Copied, because the closures below outlive the reference to the tree.
    const int cate = tree.cate;
    return {.labTip = tree.labTip(),
            .json = tree.json,
            .techIDs = tree.techIDs,
            .data =
                [](int id) {
                    // An id without an item still gets a cell, with the defaults of Data: level 0
                    // of 1 and locked.
                    const TechnologyItem* const item = researchInstituteMgr().GetTechnologyByID(id);
                    if (!item)
                        return TechCell::Data{.ObjectID = id};
                    TechCell::Data data = TechCell::dataOf(*item);
                    const CityItem* const city = cityMgr().GetCurrentCityItem();
                    // The order matters: the city is dereferenced in the last term, which the
                    // first one guards.
                    data.mayBeLearnt = city && data.isUnlocked && !data.isSealed && data.lv < data.MaxLv &&
                                       TechnologyLogic::IsCanResearchTechnology(*city, researchInstituteMgr(), id).state == OperateState::NotCond;
                    return data;
                },
            .unlockCond = [cate](int id) { return TechnologyLT::GetUnlockCond(cate, id, 0); },
            .open = openTechnology,
            .place = "place_tree"};
}

TechContentView::TechContentView(Param param, float offset) : param_(std::move(param))
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    add<Particles>("xingkongshanshuo").setPlacement({.middleX = true, .middleY = true});
    list_ = &add<ScrollView>();
    list_->setPlacement({.left = 0, .right = 0, .top = titleBarHeight + offset, .bottom = 0});
    keep(list_->scrolled().connect([this] { moveBackground(); }));

    NodePtr<> layout = loadLayout(param_.json);
    list_->setInnerSize(layout->size());
    tree_ = &list_->content().addChild(std::move(layout));
    tree_->get<Label>("lab_tip").setText(param_.labTip);

    if (!param_.place.empty())
        showPlaceBehind();

    for (const int id : param_.techIDs) {
        // Panels count from 1, so the empty array asks for panel_tech_1. The first number missing
        // ends the loop, and techCell may then be shorter than techIDs.
        Node* const panel = tree_->find("panel_tech_" + std::to_string(panel_tech_array.size() + 1));
        if (!panel)
            break;
        panel_tech_array.push_back(panel);
        techCell.push_back(&panel->add<TechCell>([open = param_.open, id] { open(id); }));
        techCell.back()->setName("tech_" + std::to_string(id));
    }
    // addLine() reads where a cell's name stands, so the cells are filled before connect(). The
    // second call colours the lines, which don't exist until then.
    refresh();
    connect();
    refresh();
}

// It scrolls away with the tree, and leaves with the page.
void TechContentView::showPlaceBehind()
{
    // Below the lines, which use the orders -4 to -2.
    constexpr int belowLines = -5;
    constexpr Size size{640, 340};
    auto& place = tree_->add<Image>(param_.place);
    place.setSize(size);
    place.setPlacement({.top = 0, .middleX = true});
    place.setOrder(belowLines);
    place.whenCleanedUp([group = engine::pictureGroupOf(param_.place)] { engine::dropPictures(group); });
    auto& shade = tree_->add<Image>("shade_top");
    shade.setSize({size.width, 60});
    shade.setPlacement({.left = 0, .right = 0, .top = 0});
    shade.setOrder(belowLines);
}

// A way leads down from what must be known first. Whatever another condition asks for already needs no way of its own.
void TechContentView::connect()
{
    // An unknown id gives techIDs.size(). Comparing the result with techCell.size() therefore
    // rules out both unknown ids and those that found no panel.
    const auto placeOf = [&](int id) { return std::ranges::find(param_.techIDs, id) - param_.techIDs.begin(); };
    const auto asksFor = [&](int id, int other) {
        const PairList* const cond = param_.unlockCond(id);
        return cond && cond->value(other) > 0;
    };
    for (std::size_t to = 0; to < techCell.size(); ++to) {
        const PairList* const cond = param_.unlockCond(param_.techIDs[to]);
        if (!cond)
            continue;
        for (const Pair& before : *cond) {
            const auto from = std::size_t(placeOf(before.key));
            // If C asks for A and B, and B asks for A, then A to B and B to C are drawn but A to C
            // is not. This looks one step back, not along a whole chain.
            const bool isImplied = std::ranges::any_of(*cond, [&](const Pair& other) {
                return std::size_t(placeOf(other.key)) < techCell.size() && asksFor(other.key, before.key);
            });
            if (from < techCell.size() && !isImplied)
                addLine(from, to);
        }
    }
}

void TechContentView::addLine(std::size_t from, std::size_t to)
{
    // Here y grows upwards. A panel at y 400 with height 150 has the middle of its icon at 500,
    // and its way turns at 384.
    const Rect start = panel_tech_array[from]->box();
    const Rect end = panel_tech_array[to]->box();
    const Vec2 a{start.x + start.width / 2, start.y + start.height - iconHalf};
    const Vec2 b{end.x + end.width / 2, end.y + end.height - iconHalf};
    // Below the longest name there is room to turn.
    const float turn = start.y - aboveCell;

    std::vector<Vec2> way{a, b};
    // Cells in one row are joined straight from icon to icon. Otherwise the way starts below the
    // name and has three pieces: down, across, and down to the next icon.
    if (std::abs(a.y - b.y) > 1) {
        const Label& name = techCell[from]->get<Label>("lab_tech_name");
        way = {{a.x, tree_->convertToNode(name.convertToWorld({})).y - gap}, {a.x, turn}, {b.x, turn}, b};
    }

    Line line{.to = to, .pieces = {}};
    // The dark strokes come first and the thinner ones lie over them, which leaves an edge of 2 on
    // both sides. The thin ones alone are kept for recolouring.
    for (const float thickness : {8.0f, 4.0f})
        for (std::size_t i = 1; i < way.size(); ++i) {
            const Vec2 low{std::min(way[i - 1].x, way[i].x), std::min(way[i - 1].y, way[i].y)};
            const Vec2 high{std::max(way[i - 1].x, way[i].x), std::max(way[i - 1].y, way[i].y)};
            // Growing by the thickness closes the corners: from x 100 to 300 at y 384, the wide
            // piece is 208 by 8 and starts at 96, 380.
            auto& piece = tree_->add<ColorLayer>(ink, Size{high.x - low.x + thickness, high.y - low.y + thickness});
            piece.placeAt({low.x - thickness / 2, low.y - thickness / 2});
            piece.setName("img_line_" + std::to_string(from + 1) + "_" + std::to_string(to + 1) + "_" + std::to_string(i));
            piece.setOrder(-4);
            if (thickness < 8)
                line.pieces.push_back(&piece);
        }
    lines_.push_back(std::move(line));
}

void TechContentView::refresh()
{
    for (std::size_t i = 0; i < techCell.size(); ++i)
        techCell[i]->resetData(param_.data(param_.techIDs[i]));
    for (const Line& line : lines_) {
        // A way takes its colour from the cell it leads to, not from the one it leaves.
        const bool isLit = param_.data(param_.techIDs[line.to]).isUnlocked;
        for (Node* const piece : line.pieces) {
            // Holds because addLine() puts nothing but ColorLayers into pieces.
            static_cast<ColorLayer*>(piece)->setColor(isLit ? lit : dull);
            // Lit ways lie over dull ones, so a shared stretch looks lit.
            piece->setOrder(isLit ? -2 : -3);
        }
    }
}

// Call it once the node stands where it should rest: moveBackground() counts from this position
// and adds nothing up.
void TechContentView::setBackground(Node& node)
{
    background_ = node;
    backgroundAtRest_ = node.position();
}

void TechContentView::moveBackground()
{
    constexpr float share = 0.15f;
    // Scrolled by 200, the background moves by 30. A negative offset counts as 0 and leaves it at
    // rest.
    if (background_)
        background_->setPosition({backgroundAtRest_.x, backgroundAtRest_.y + std::max(0.0f, list_->offset().y) * share});
}
