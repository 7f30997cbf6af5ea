/*
 * Shows one technology in a window, with its level, its effects and a button that either starts
 * the research or speeds it up. showState() reads everything anew from the institute's manager,
 * once at the start and again on its module events, and has showEffects() fill the lower part. It
 * also sets isResearching_, by which the button later chooses its way. In both cases the window
 * closes before the wish is handed to openFor().
 */
#include "app/views/technology/TechnologyPopLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/city/MoreInfoTables.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

namespace {

// The list's factory takes no argument, so a screen opened from there shows technology 52000.
const ListedScreens technologyPop{[](ScreenList& list) {
    list.add<TechnologyPopLayer>("TechnologyPopLayer", [] { return std::make_unique<TechnologyPopLayer>(ObjectId{52000, 0}); });
}};

// All effects of a level. The next level says how many there are.
std::string effectsOf(int technology, int lv, std::size_t groups)
{
    // A group takes four places and the text is asked for by its first one, counted from 1: two
    // groups ask for 1 and 5, joined by a comma.
    std::string effects;
    for (std::size_t i = 0; i < groups; ++i)
        effects += (i ? ", " : "") + functionCommon::getTechResultStr(technology, lv, int(4 * i + 1));
    return effects;
}

} // namespace

TechnologyPopLayer::TechnologyPopLayer(ObjectId technology) : WindowBase(DescriptionLT::GetName(technology.ObjectID)), technology_(technology)
{
    const int id = technology.ObjectID;
    // showState() and showEffects() dereference the item without asking again, so an unknown id
    // must not get past here.
    if (!researchInstituteMgr().GetTechnologyByID(id))
        throw std::invalid_argument("no such technology");

    addToWindow(loadLayout("layer_tech_pop"));
    get<Image>("img_icon").setPicture(DescriptionLT::GetIcon(id));
    get<Label>("lab_desc").setText(DescriptionLT::GetDes(id));

    const auto tellMore = [id] { openWindow<MoreInformation>(DescriptionLT::GetName(id), MoreInfoLogic::GetTechnologyMoreInfo(id)); };
    get<Button>("btn_more_info").onTap(tellMore);
    get<Button>("btn_more_info_max").onTap(tellMore);
    // Must be set before showState(), which writes the button's title.
    btn_study = &get<Button>("btn_study");
    btn_study->onTap([this] { btnStudyCallback(); });
    keep(researchInstituteMgr().addModuleEventListener([this] { showState(); }));  // it may end while somebody reads
    showState();
}

void TechnologyPopLayer::showState()
{
    const int id = technology_.ObjectID;
    const TechnologyItem& item = *researchInstituteMgr().GetTechnologyByID(id);
    isResearching_ = item.isResearching();
    const bool isTop = item.lv() >= item.MaxLv();
    get<Label>("lab_level").setText(std::to_string(item.lv()) + "/" + std::to_string(item.MaxLv()));
    // Whole numbers: level 3 of 7 gives 42 percent.
    get<ProgressBar>("loadingbar_level").setPercent(float(100 * item.lv() / item.MaxLv()));
    get("layer_max").setVisible(isTop);
    get("layer_not_max").setVisible(!isTop);
    showEffects();

    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // At the top level, or without a city, the question isn't asked and NotCond keeps the lock
    // hidden. Of the other states, two show it, and a running research hides it even then.
    const auto state = city && !isTop ? TechnologyLogic::IsCanResearchTechnology(*city, researchInstituteMgr(), id).state : OperateState::NotCond;
    get("img_lock").setVisible(!isResearching_ && (state == OperateState::PrepositionLack || state == OperateState::QueueFull));
    btn_study->setTitle(textOf(isResearching_ ? "items_type_speedup" : "tech_study"));
}

void TechnologyPopLayer::showEffects()
{
    const int id = technology_.ObjectID;
    const TechnologyItem& item = *researchInstituteMgr().GetTechnologyByID(id);
    const bool isTop = item.lv() >= item.MaxLv();
    const int cate = TechnologyLogic::GetTechnologyCate(id);
    // At the top there is no next level to read, so the last one tells how many groups there are.
    const auto* const result = TechnologyLT::GetResult(cate, id, isTop ? item.MaxLv() : item.lv() + 1);
    // Eight values make two groups. A technology with a single level counts none, and its panel
    // disappears.
    const std::size_t groups = result && item.MaxLv() > 1 ? result->size() / 4 : 0;

    const float withOneLine = 60;
    const float withTwoLines = 96;
    // These come to 356. The window is then 356 high without effects, 416 at the top level and 452
    // with both lines.
    constexpr float others = 72 + 24 + 152 + 24 + 84;  // the window's frame, what stands above, the gap, the buttons
    const float panel = groups == 0 ? 0 : isTop ? withOneLine : withTwoLines;
    get("panel_effects").setVisible(groups > 0);
    get("panel_effects").setHeight(panel);
    get("lab_next_buff").setVisible(!isTop);
    // front() is reached with at least one group, so result is neither null nor empty here.
    get<Label>("lab_effect").setText(groups ? DescriptionLT::GetName(int(result->front())) : "");
    get<Label>("lab_curr_buff").setText(textOf("tech_curr_buff", {{"value", effectsOf(id, item.lv(), groups)}}));
    if (!isTop)
        get<Label>("lab_next_buff").setText(textOf("tech_next_buff", {{"value", effectsOf(id, item.lv() + 1, groups)}}));
    panel_window->setHeight(others + panel);
}

void TechnologyPopLayer::btnStudyCallback()
{
    if (!isResearching_) {
        // Copied before closeWindow(), as no member should be read once the window may be gone.
        const ObjectId technology = technology_;
        closeWindow();
        functionCommon::openFor(ResearchWish{technology});
        return;
    }
    // The research may have ended since the button was drawn. Without a queue the tap does nothing
    // and the window stays.
    const auto queues = QueueLogic::GetTechnologyTimeQueue();
    if (queues.empty())
        return;
    const SpeedUpWish speedUp{.timeInfo = queues.front().timeInfo,
                              .cateid = objectCateID::SEEP_UP_ITEM,
                              .title = QueueLogic::speedTitle(QueueType::TechProQue),
                              .owner = technology_};
    closeWindow();
    functionCommon::openFor(speedUp);
}
