#include "app/views/city/MainCityLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/models/city/CityMgr.h"
#include "app/models/general/ModuleMgr.h"
#include "app/views/city/CityPanels.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

using namespace std::chrono_literals;

namespace {

constexpr float headerHeight = 150;  // hides the upper part of the view

namespace Order {
constexpr int Signs = 10000;
}

}

MainCityLayer::MainCityLayer(CityHost& host) : mainLayer_(host)
{
    setName("city");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    initWidget();
    initCity();
    camera_ = std::make_unique<CityCamera>(*scroll_ground, headerHeight);
    camera_->setMapScaleAndPosition(-5);
    camera_->setLocation(buildingData_[castleTag].button->position());

    keep(gModuleMgr.sharedMgr<CityMgr>().addModuleEventListener([this](const CityEvent& event) { updateBuildingData(event); }));
    keep(scheduler().every(1s, [this] { refreshSigns(); }));
}

void MainCityLayer::initWidget()
{
    scroll_ground = &add<ScrollView>();
    scroll_ground->setName("scroll_ground");
    scroll_ground->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    scroll_ground->setDirection(ScrollArea::Direction::Both);
    scroll_ground->setBounces(false);
    scroll_ground->setUpright(true);
    ground_ = &scroll_ground->setContent(loadLayout("changjing"));
    signs_ = &ground_->addChild(std::make_unique<Node>(), Order::Signs);

    // The walls stand between the buildings.
    const NodePtr<> walls = loadLayout("changjing_walls");
    while (!walls->children().empty()) {
        NodePtr<> piece = walls->children().front()->detach();
        const int order = piece->order();
        ground_->addChild(std::move(piece), order);
    }

    for (int number = 1; number <= blockNum; ++number) {
        auto& button = ground_->get<Button>("btn_ground_" + std::to_string(number));
        button.setSwallows(false);
        const int tag = button.tag();
        button.onTap([this, tag] { btnGroundCheck(tag); });
        buildingData_[tag].button = &button;
        Image& free = ground_->addChild(std::make_unique<Image>("place_free"), button.order() - 1);
        free.setPosition(button.position());
        buildingData_[tag].free = &free;
    }
}

void MainCityLayer::initCity()
{
    if (const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem())
        for (const BuildingItem* const building : city->all())
            addNewBuilding(building->id(), BuildingsLayer::Shown::Standing);
}

void MainCityLayer::addNewBuilding(ObjectId building, BuildingsLayer::Shown shown)
{
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    const BuildingItem* const item = city ? city->GetBuilding(building) : nullptr;
    const auto found = item ? buildingData_.find(item->tag()) : buildingData_.end();
    if (found == buildingData_.end() || found->second.layer)
        return;
    Block& block = found->second;
    block.layer = &ground_->addChild(std::make_unique<BuildingsLayer>(building, shown), block.button->order());
    block.layer->setPosition(block.button->position());
    signs_->addChild(block.layer->takeSigns()).setPosition(block.button->position());
    block.free->setVisible(false);
}

MainCityLayer::Block* MainCityLayer::blockOf(ObjectId building)
{
    for (auto& [tag, block] : buildingData_)
        if (block.layer && block.layer->building() == building)
            return &block;
    return nullptr;
}

void MainCityLayer::updateBuildingData(const CityEvent& event)
{
    if (event.type == OperateType::ADD)
        return addNewBuilding(event.building, BuildingsLayer::Shown::Added);
    Block* const block = blockOf(event.building);
    if (!block)
        return;
    if (event.type == OperateType::CHANGE)
        block->layer->changeState();
    else if (event.type == OperateType::REMOVE) {
        std::exchange(block->layer, nullptr)->eventDestroy();
        block->free->setVisible(true);
    }
}

void MainCityLayer::refreshSigns()
{
    if (isShown())
        for (auto& [tag, block] : buildingData_)
            if (block.layer)
                block.layer->refreshSigns();
}

void MainCityLayer::btnGroundCheck(int tag)
{
    Block& block = buildingData_.at(tag);
    functionCommon::setCurrentPostition(block.button->position());
    timerKey_.end();
    if (block.layer) {
        block.layer->buildingHighLight();
        openNormalBuilding(tag);
    }
}

void MainCityLayer::openNormalBuilding(int tag)
{
    const Block& block = buildingData_.at(tag);
    if (!block.layer)
        return;
    functionCommon::openBuildingByOidPid(block.layer->building());
}

void MainCityLayer::onEnter()
{
}

void MainCityLayer::onExit()
{
    camera_->recordLocation();
}
