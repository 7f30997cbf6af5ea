/*
 * Ties the numbered ground buttons to blocks kept by tag, and shows on each block either a
 * building's layer or the picture of an empty plot. The constructor fills the blocks first, since
 * the pictures of the plots are looked up in them. Later changes come in as city events, which
 * add, refresh or destroy the layer of one block. Taps on signs, roofs and the wall's stones are
 * passed on to the button of a block, so the callback hears of them by tag as well. The ground
 * owns the nodes; the blocks hold plain pointers to them.
 */
#include "app/views/city/scene/CityBlocks.h"

#include "app/config/city/PlotLists.h"
#include "app/constant/BuildCate.h"
#include "app/models/city/CityMgr.h"
#include "app/views/city/scene/CityPeople.h"
#include "app/views/city/scene/CityWallLayer.h"
#include "engine/base/LookUp.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Input.h"

#include <algorithm>
#include <cmath>
#include <string>

using namespace std::chrono_literals;

namespace {

constexpr int plotLooks = 7;
constexpr int fieldLooks = 3;
constexpr Vec2 markPlace{0, -36};
constexpr Vec2 beforeCastle{0, -48};  // masons stand on the square

// Where roofs rise above the places of their buildings.
class Roofs final : public Node {
public:
    explicit Roofs(std::function<bool(Vec2 point)> isThere) : isThere_(std::move(isThere)) {}
    // The node is as large as the ground but can be touched only where the predicate agrees.
    // roofAt wants a point of the screen, so the node's own point is converted first.
    bool contains(Vec2 own) const override { return isThere_(convertToWorld(own)); }

private:
    std::function<bool(Vec2 point)> isThere_;
};

const CityItem* currentCity()
{
    // May be null, so the callers check it before they ask for a building.
    return cityMgr().GetCurrentCityItem();
}

}

CityBlocks::CityBlocks(Node& ground, Node& signs, std::function<void(int tag)> tapped, std::function<void()> openWall)
    : ground_(ground), signs_(signs), openWall_(std::move(openWall))
{
    for (int number = 1; number <= blockNum; ++number) {
        auto& button = ground_.get<Button>("btn_ground_" + std::to_string(number));
        const int tag = plotTag(number);
        button.setSwallows(false);
        button.onTap([tapped, tag] { tapped(tag); });
        button.setVisible(true);  // or it has no place
        Image& free = ground_.addChild(std::make_unique<Image>(), button.order() - 1);
        free.setPosition(button.position());
        Image& mark = ground_.addChild(std::make_unique<Image>("place_free"), button.order() - 1);
        mark.setPosition(button.position() + markPlace);
        const auto [added, isNew] = blocks_.emplace(tag, Block{tag, button.position(), &button, &free, &mark});
        // Hidden only now that both pictures have taken its position. The pray place can't be
        // tapped while it's empty; addNewBuilding shows its button.
        button.setVisible(tag != CityPlaces::prayTag);
        showFree(added->second);
    }
    auto& roof = ground_.get<Button>("btn_castle_roof");  // rises before the places behind it, which don't answer there
    roof.onTap([tapped] { tapped(castleTag); });
    // A tap handler isn't told where the finger was, so the point is kept here for tapBehind.
    touches_ = input().lifted().connect([this](Vec2 point) { touched_ = point; });
    stones_ = &ground_.addChild(std::make_unique<WallStones>(), 2);
    roofs_ = &ground_.addChild(std::make_unique<Roofs>([this](Vec2 point) { return roofAt(point) != nullptr; }), 2);
    for (Node* const behind : {stones_, roofs_}) {
        behind->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        behind->setSwallows(false);
        // One tap may hit both nodes, which share this one listener. The answer is put off with a
        // zero delay, and then tapBehind decides by the kept point what was meant.
        behind->onTap([this] { tapBehind_ = scheduler().after({}, [this] { tapBehind(); }); });
    }
    showWalls();
    showPlots();
}

CityBlocks::Block* CityBlocks::find(int tag)
{
    return lookUp(blocks_, tag);
}

CityBlocks::Block* CityBlocks::find(ObjectId building)
{
    // Blocks are kept by tag, so a building is searched for through the layers. Null means that it
    // has no layer here.
    for (auto& [tag, block] : blocks_)
        if (block.layer && block.layer->building() == building)
            return &block;
    return nullptr;
}

void CityBlocks::showFree(Block& block)
{
    // A fixed place shows no empty plot even without a building. A held one keeps its picture but
    // loses the mark, since nothing can be built there.
    const bool isFree = !block.layer && !isFixed(block.tag);
    block.free->setVisible(isFree);
    block.mark->setVisible(isFree && !block.isHeld);
}

void CityBlocks::setHeld(int tag, bool isHeld)
{
    if (Block* const block = find(tag)) {
        block->isHeld = isHeld;
        // Without its button the place can't be tapped, and roofAt passes over its house too.
        block->button->setVisible(!isHeld);
        showFree(*block);
    }
}

// The ground inside and the walls are those of the people who live here. The pieces stand between the buildings.
void CityBlocks::showWalls()
{
    const std::string_view people = cityPeople();
    // The walls are loaded again only when the people differ from those shown. Just a view is kept
    // for this comparison, so the text behind it has to outlive the call.
    if (people == std::exchange(people_, people))
        return;
    for (Image* const piece : walls_)
        piece->remove();
    walls_.clear();
    const NodePtr<> layout = loadLayout("changjing_walls_" + std::string{people});
    // Each round detaches the first child, so the loop ends when the layout is empty. Every child
    // has to be an Image, because the cast below doesn't check it.
    while (!layout->children().empty()) {
        NodePtr<> piece = layout->children().front()->detach();
        // Read before the call, since the piece is moved away in the same argument list.
        const int order = piece->order();
        Image& shown = static_cast<Image&>(ground_.addChild(std::move(piece), order));
        walls_.push_back(&shown);
    }
}

// A lord begins in a city that has burned. Once his castle has grown somewhat, others have cleared away what he hasn't built over.
void CityBlocks::showPlots()
{
    constexpr int cleared = 4;
    const CityItem* const city = currentCity();
    const BuildingItem* const castle = city ? city->onTag(castleTag) : nullptr;
    // Without a city or a castle the plots count as cleared. A castle of level 3 still has ruins
    // around it, one of level 4 no longer.
    const std::string inside = castle && castle->lv() < cleared ? "ruin_" : "plot_";
    for (int number = 1; number <= blockNum; ++number) {
        const int tag = plotTag(number);
        Image& free = *blocks_.at(tag).free;
        // Multiplying by 3 mixes the looks, so that neighbours differ: numbers 1, 2 and 3 get
        // pictures 4, 7 and 3. Any seven numbers in a row would use all seven pictures. Fields
        // simply take turns, so number 44 gets field_3.
        free.setPicture(isInside(tag) ? inside + std::to_string(number * 3 % plotLooks + 1) : "field_" + std::to_string(number % fieldLooks + 1));
        standOnFoot(free);
    }
}

// The middle of a roof: beside it one sees what lies behind.
const CityBlocks::Block* CityBlocks::roofAt(Vec2 point) const
{
    constexpr float side = 0.2f;
    for (const auto& [tag, block] : blocks_) {
        // The wall is left out because tapBehind falls back on it when no roof is found.
        if (!block.layer || !block.button->isVisible() || tag == cityWallTag)
            continue;
        const Image& house = block.layer->picture();
        // The share of the width at which the point lies, from 0 to 1. On a picture 200 wide, only
        // a point between 40 and 160 counts as roof.
        const float share = house.convertToNode(point).x / house.width();
        if (house.contains(house.convertToNode(point)) && share > side && share < 1 - side)
            return &block;
    }
    return nullptr;
}

// Whose place it is, a monster or somebody who walks there is meant first, then a roof, and last the wall behind it.
void CityBlocks::tapBehind()
{
    // Only direct children of the ground count as somebody. The two nodes that brought the tap
    // here are left out, or they would always be in their own way.
    const bool isNobodyThere = std::ranges::none_of(input().touchableAt(touched_), [this](const Node* node) {
        return node->parent() == &ground_ && node != stones_ && node != roofs_;
    });
    if (!isNobodyThere)
        return;
    const Block* const house = roofAt(touched_);
    (house ? *house : at(cityWallTag)).button->tap();
}

void CityBlocks::addNewBuilding(ObjectId building, BuildingsLayer::Shown shown)
{
    const CityItem* const city = currentCity();
    const BuildingItem* const item = city ? city->GetBuilding(building) : nullptr;
    Block* const block = item ? find(item->tag()) : nullptr;
    // An unknown building, one without a block or a block already built on changes nothing, so a
    // repeated ADD does no harm.
    if (!block || block->layer)
        return;
    const std::vector<Vec2> workPlaces{block->tag == castleTag ? beforeCastle : Vec2{}};
    auto layer = block->tag == cityWallTag ? std::make_unique<CityWallLayer>(building, walls_, openWall_)
                                           : std::make_unique<BuildingsLayer>(building, shown, workPlaces);
    // The layer takes the order of its button, so it stands among its neighbours just as the
    // button does.
    block->layer = &ground_.addChild(std::move(layer), block->button->order());
    block->layer->setPosition(block->place);
    block->layer->onSign([button = block->button] { button->tap(); });  // a sign speaks for its building
    // Has to come after the layer is stored in the block, where takeBackSigns looks for it.
    takeBackSigns(block->tag);
    block->button->setVisible(!block->isHeld);
    showFree(*block);
}

std::vector<Node*> CityBlocks::partsOf(const Block& block) const
{
    // The block must hold a building, or the list would begin with a null pointer.
    std::vector<Node*> parts{block.layer};
    if (block.tag != cityWallTag)
        return parts;
    constexpr Vec2 nearGate{200, 140};
    for (Image* const piece : walls_) {
        const Vec2 way = piece->box().middle() - block.place;
        // A piece belongs to the gate if its middle lies less than 200 to the side and less than
        // 140 above or below the wall's place. The floor never does.
        if (piece->name() != "img_floor" && std::abs(way.x) < nearGate.x && std::abs(way.y) < nearGate.y)
            parts.push_back(piece);
    }
    return parts;
}

void CityBlocks::takeBackSigns(int tag)
{
    const Block& block = at(tag);
    // The signs hang under a node of their own, not under the building, so they need its place and
    // order given again. An unknown tag throws; an empty block is passed over.
    if (block.layer)
        signs_.addChild(block.layer->takeSigns(), block.button->order()).setPosition(block.place);
}

void CityBlocks::updateBuildingData(const CityEvent& event)
{
    // A castle's event can change the look of the ground whatever its type: its level decides
    // between ruins and cleared plots.
    if (Build_Cate::isCastle(event.building.ObjectID)) {
        showWalls();
        showPlots();
    }
    if (event.type == OperateType::ADD)
        return addNewBuilding(event.building, BuildingsLayer::Shown::Added);
    Block* const block = find(event.building);
    if (!block)
        return;
    if (event.type == OperateType::CHANGE) {
        block->layer->changeState();
    } else if (event.type == OperateType::REMOVE) {
        // The block is emptied before the layer is told to go, so find no longer returns the
        // building and showFree already sees a free place.
        std::exchange(block->layer, nullptr)->eventDestroy();
        showFree(*block);
    }
}

void CityBlocks::refreshSigns()
{
    for (auto& [tag, block] : blocks_)
        if (block.layer)
            block.layer->refreshSigns();
}

void CityBlocks::hideBuildingStatus()
{
    for (auto& [tag, block] : blocks_)
        if (block.layer)
            block.layer->hideBuildingStatus();
}

void CityBlocks::setBuildingFired(int firedType)
{
    using Waves = std::vector<std::vector<int>>;  // of ground buttons
    // Static, because the timer goes on reading the waves by reference after this method has
    // returned.
    static const Waves first{{44}, {45, 23}, {29, 30}, {27, 33}};
    static const Waves second{{32}, {37, 38}, {39, 36, 41}, {24}, {11, 12, 13, 14}};
    constexpr Duration whole = 4s;
    // Any type but 1 means the second flight. Four waves follow each other every 4 s / 5 = 800 ms,
    // five waves every 4 s / 6, about 667 ms.
    const Waves& waves = firedType == 1 ? first : second;
    // The last wave burns before the flight is over, since the next flight begins at that moment.
    bFiredHander_ = scheduler().every(whole / int(waves.size() + 1), [this, &waves, next = std::size_t{0}]() mutable {
        // One tick more than there are waves: the last one burns nothing and ends the timer.
        if (next == waves.size())
            return bFiredHander_.end();
        for (const int button : waves[next++])
            if (BuildingsLayer* const layer = blocks_.at(plotTag(button)).layer)
                layer->eventFire();
    });
}
