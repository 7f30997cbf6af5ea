#include "app/controllers/technology/TechCommonViewController.h"

#include "app/component/Guide.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TopLayer.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/views/technology/ResearchHints.h"
#include "engine/layout/Layout.h"

namespace {

const ListedScreens screens{[](ScreenList& list) {
    for (const TechTree& tree : TechConfig())
        list.add<TechCommonViewController>("TechCommonViewController " + std::to_string(tree.cate),
                                           [&tree] { return std::make_unique<TechCommonViewController>(tree); });
}};

} // namespace

TechBg::TechBg()
{
    addChild(loadLayout("tech_bk"));
    bindNodes(*this, {{"img_frame", img_frame}});
}

TechCommonViewController::TechCommonViewController(const TechTree& tree) : tree_(tree)
{
    title = tree.title();
    content_ = &add<TechContentView>(TechContentView::research(tree));
}

void TechCommonViewController::viewDidLoad()
{
    content_->setBackground(*img_frame);
    keep(gModuleMgr.sharedMgr<ResearchInstituteMgr>().addModuleEventListener([this](const TechnologyEvent&) { content_->refresh(); }));
    keep(gViewEvent.addEventListener<event_remove_guide_hand>([this] {
        if (hand_ && ResearchHints::value() != ResearchHints::none)
            hand_->remove();
    }));
    addGuide();
}

void TechCommonViewController::addGuide()
{
    constexpr int stepFirstCell = 10;
    constexpr int stepReturn = 14;
    const auto& institute = gModuleMgr.sharedMgr<ResearchInstituteMgr>();
    auto& playerMgr = gModuleMgr.sharedMgr<PlayerMgr>();
    Node& first = *content_->panel_tech_array.front();
    const int technology = tree_.techIDs.front();
    guide().SetGuideWidget(guideID::op_ResearchTechnology, stepFirstCell, first, [technology] { openTechnology(technology); });

    const bool mayHint = ResearchHints::isEntry(technology) && institute.GetTechnologyLevel(technology) == 0 &&
                         QueueLogic::CheckQueue(QueueType::TechProQue) && ResearchHints::value() != ResearchHints::none;
    if (TopLayer* const bar = gNavigationController->navigationBar; bar && mayHint)
        guide().SetGuideWidget(guideID::op_ResearchTechnology, stepReturn, *bar->btn_return, [bar] { bar->backButtonCallback(); });

    const auto [mark, task] = playerMgr.getMoveToBlock();
    if (institute.GetTechnologyLevel(52000) == 0 && guide().GuideIsFinish(guideID::op_ResearchTechnology) &&
        mark == JumpMark::Jump_UnderWay && task == EmpireTaskKinds::technology) {
        hand_ = guide().pointAt(first);
        playerMgr.setMoveToBlock(JumpMark::Jump_None);
    }
}
