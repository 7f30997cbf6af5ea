/*
 * A row for one condition of building or research, or for one reward: picture, name, amounts, and
 * either a mark or a button that helps to meet it. setData() stores the condition, follow()
 * listens to the goods it depends on, and show() draws it; a change in the goods updates the
 * stored condition and draws again. remedyTitle() decides whether there is a button and
 * btnGetResourceCallback() what it does, so the two have to be changed together.
 */
#include "app/views/city/ResourceCellLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/macros.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"

#include <algorithm>
#include <array>

namespace {

using What = Condition::Kind;

constexpr std::array gettableResources{objectCateID::SILVER, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE};
// Space kept free at the right of the text, for the mark or for the wider button.
constexpr float markRoom = 62;
constexpr float buttonRoom = 128;

bool isGettable(int id)
{
    return std::ranges::find(gettableResources, id) != gettableResources.end();
}

// The shared drawing is got from the share rewards; other items open their own window.
void openProp(int item)
{
    if (item == DesignDrawing::Drawing_Share)
        functionCommon::openFor(ShareRewardsWish{});
    else
        functionCommon::openFor(PropWish{item});
}

} // namespace

ResourceCellLayer::ResourceCellLayer() : Row("sheng_ji_jie_miam_huadong")
{
    bindNodes(*this, {{"img_bk", img_bk},
                      {"img_icon", img_icon},
                      {"img_yes", img_yes},
                      {"panel_text", panel_text},
                      {"lab_name", lab_name},
                      {"lab_count", lab_count},
                      {"btn_getresource", btn_getresource}});
    btn_getresource->onTap([this] { btnGetResourceCallback(); });
}

// Builder and full queue don't use the id, as a fixed name is enough for them. The prefix keeps a
// reward apart from a cost of the same thing: id 7 gives "reward_7" and "7".
std::string ResourceCellLayer::rowId(const Condition& condition)
{
    switch (condition.kind) {
    case What::Builder: return "builder";
    case What::QueueFull: return "queue";
    case What::Reward: return "reward_" + std::to_string(condition.id);
    default: return std::to_string(condition.id);
    }
}

void ResourceCellLayer::setData(const Condition& condition)
{
    condition_ = condition;
    follow();
    show();
}

// Called at once, so that the caller also learns the present state, and again after each show().
// The callback must hold a function, since the first call doesn't test it.
void ResourceCellLayer::whenChanged(std::function<void(ResourceCellLayer&)> callback)
{
    changed_ = std::move(callback);
    changed_(*this);
}

void ResourceCellLayer::setBkState(int index)
{
    img_bk->setPicture(index % 2 == 0 ? "row" : "row_dark");
}

void ResourceCellLayer::follow()
{
    // A row can be given another condition. The old listener has to go first, or it would go on
    // writing into the condition that replaced its own.
    owned_.end();
    // Only amounts of goods are followed. Other prepositions, such as buildings, keep the values
    // they came with until the next setData().
    const bool isOwned = condition_.kind == What::Resource || (condition_.kind == What::Preposition && specialID::PropsID.contains(condition_.id));
    if (isOwned)
        owned_ = playerMgr().addObjectIDEventListener(condition_.id, 0, [this] {
            condition_.current = playerMgr().GetGoodsCount(condition_.id);
            show();
        });
}

void ResourceCellLayer::show()
{
    const int id = condition_.id;
    // Set before the switch, because showCounts() picks its colour by it.
    isEnought = condition_.isMet();
    // Some kinds write no amount, and a row used before would otherwise keep the old one.
    lab_count->setText("");
    switch (condition_.kind) {
    case What::Builder:
        img_icon->setPicture("42013");
        lab_name->setText(textOf("build_queue_add"));
        showState(false, "btn_title_getresource");
        break;
    case What::QueueFull:
        img_icon->setPicture(condition_.isResearch ? "icon_academy" : "icon_building_queue");
        lab_name->setText(textOf(condition_.isResearch ? "research_queue_full" : "build_queue_full") + "\n" +
                          textOf("build_queue_endtime", {{"time", functionCommon::endText(condition_.text)}}));
        showState(false, remedyTitle());
        break;
    case What::Preposition:
        img_icon->setPicture(DescriptionLT::GetIcon(id));
        lab_name->setText(nameOf(condition_));
        // Things that are won once have no amount worth comparing, so the mark or the button
        // stands alone.
        if (!isWonOnce(id))
            showCounts();
        showState(isEnought, remedyTitle());
        break;
    case What::Resource:
        img_icon->setPicture(DescriptionLT::GetIcon(id));
        lab_name->setText(nameOf(condition_));
        showCounts();
        showState(isEnought, remedyTitle());
        break;
    case What::Reward:
        img_icon->setPicture(DescriptionLT::GetIcon(id));
        lab_name->setText(DescriptionLT::GetName(id));
        lab_count->setText("+" + functionCommon::convertkDecimalStyle(condition_.need));
        // A reward has nothing to be met, so it goes past showState() and hides mark, button and
        // warning itself.
        img_yes->setVisible(false);
        btn_getresource->setVisible(false);
        get("img_missing").setVisible(false);
        panel_text->setPlacement({.left = 74, .right = 16, .middleY = true});
        break;
    default: break;
    }
    const bool isQueue = condition_.kind == What::QueueFull;
    // The text of a full queue has a line break before its end time, so it needs two lines and a
    // smaller font.
    lab_name->setMaxLines(isQueue ? 2 : 1);
    lab_name->setFontSize(isQueue ? 19 : 23);
    // Comes last, so that the callback finds the row complete and isEnought up to date.
    if (changed_)
        changed_(*this);
}

// What is owned is shortened with a unit and coloured by isEnought; what is needed is written in
// the other number style and stays in the secondary colour.
void ResourceCellLayer::showCounts()
{
    lab_count->setText(std::vector<TextSpan>{
        {functionCommon::convertNumberWithUnit(double(condition_.current)), isEnought ? macros::COLOR_ENOUGH : macros::COLOR_MISSING},
        {" / " + functionCommon::convertkDecimalStyle(condition_.need), macros::COLOR_SECONDARY}});
}

// Three outcomes: met shows the "yes" mark, unmet with a remedy shows the button in place of the
// mark, and unmet without one shows "no". An empty remedy therefore means that no button is
// offered.
void ResourceCellLayer::showState(bool isMet, std::string_view remedy)
{
    const bool hasRemedy = !isMet && !remedy.empty();
    get("img_missing").setVisible(!isMet && condition_.kind != What::Builder);  // that one is an offer
    img_yes->setVisible(!hasRemedy);
    img_yes->setPicture(isMet ? "yes" : "no");
    btn_getresource->setVisible(hasRemedy);
    if (hasRemedy)
        btn_getresource->setTitle(textOf(remedy));
    panel_text->setPlacement({.left = 74, .right = hasRemedy ? buttonRoom : markRoom, .middleY = true});
}

// An empty title means no button. That is so for a full research queue and for a missing
// technology, while a full building queue can be sped up.
std::string_view ResourceCellLayer::remedyTitle() const
{
    const int id = condition_.id;
    if (condition_.kind == What::QueueFull)
        return condition_.isResearch ? "" : "btn_title_speedup";
    if (isGettable(id) || specialID::PropsID.contains(id))
        return "btn_title_getresource";
    if (condition_.kind == What::Preposition && !specialID::TechnologyID.contains(id))
        return "btn_title_goto";
    return {};
}

// The kind is asked first, since for builder and queue the id doesn't say what is missing. After
// that the group of the id decides.
void ResourceCellLayer::btnGetResourceCallback()
{
    const int id = condition_.id;
    if (condition_.kind == What::Builder) {
        functionCommon::openListed("BuffShopController");
    } else if (condition_.kind == What::QueueFull) {
        speedUpBuilder();
    } else if (isGettable(id)) {
        functionCommon::openFor(ResourceWish{id});
    } else if (specialID::PropsID.contains(id)) {
        openProp(id);
    } else if (specialID::BuildingID.contains(id)) {
        // For a building the needed amount is its level: a need of 12 leads to building up to
        // level 12.
        const int level = static_cast<int>(condition_.need);
        // The city lies on the main screen, so the windows above it are closed before it is asked
        // to act.
        functionCommon::popToMain();
        functionCommon::buildBuildingToLevel(id, level, true);
    } else if (specialID::MonsterID.contains(id)) {
        functionCommon::popToMain();
        gViewEvent.dispatchEvent(event_city_move_to_panelpos{id});
    } else {
        // What is left over leads to the trials: ids of a PVP zone to the one screen, others to
        // the PVE one.
        const bool isTroopTrial = specialID::PVPZoneID.contains(id);
        functionCommon::popToMain();
        functionCommon::openListed(isTroopTrial ? "TrialsController" : "TrialsPVEController");
    }
}

// The job that is over first.
void ResourceCellLayer::speedUpBuilder()
{
    auto jobs = QueueLogic::GetBuildingTimeQueue();
    // Jobs of this category are in the list as well but are not offered for speeding up.
    std::erase_if(jobs, [](const Queue& job) { return job.timeInfo->queuecate() == QueueType::ParalysisProQue; });
    const auto first = std::ranges::min_element(jobs, {}, [](const Queue& job) { return job.timeInfo->remaining(); });
    // The last job may have ended since the row was drawn. It is then only drawn again, and no
    // window opens.
    if (first == jobs.end()) {
        show();
        return;
    }
    functionCommon::openFor(SpeedUpWish{.timeInfo = first->timeInfo,
                                        .cateid = objectCateID::SEEP_UP_ITEM,
                                        .title = textOf("speedup_build"),
                                        .owner = {first->ObjectID, first->PrivateID}});
}
