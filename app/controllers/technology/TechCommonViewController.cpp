/*
 * Shows one research tree on a shared background. TechBg loads the frame in its constructor, which
 * runs before the tree's view is added, and viewDidLoad then joins the two and refreshes the tree
 * at each technology event.
 */
#include "app/controllers/technology/TechCommonViewController.h"

#include "app/controllers/base/ScreenList.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "engine/layout/Layout.h"

namespace {

const ListedScreens techCommon{[](ScreenList& list) {
    // The cate in the name keeps the listed screens apart. The maker holds the tree by reference
    // and runs later, so the tree must outlive the list.
    for (const TechTree& tree : TechConfig())
        list.add<TechCommonViewController>("TechCommonViewController " + std::to_string(tree.cate), [&tree] {
            return std::make_unique<TechCommonViewController>(tree);
        });
}};

} // namespace

TechBg::TechBg()
{
    speaker = WhoSpeaks::scholar;
    addChild(loadLayout("tech_bk"));
    bindNodes(*this, {{"img_frame", img_frame}});
}

TechCommonViewController::TechCommonViewController(const TechTree& tree)
{
    title = tree.title();
    content_ = &add<TechContentView>(TechContentView::research(tree));
}

void TechCommonViewController::viewDidLoad()
{
    content_->setBackground(*img_frame);
    keep(researchInstituteMgr().addModuleEventListener([this](const TechnologyEvent&) { content_->refresh(); }));
}
