/*
 * Enters five windows in the list of screens, each under its name and with a function that builds
 * it from sample values. The list gets these functions through a constant at namespace scope, so
 * nothing else in this file has to be called.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/ScreenList.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/WindowView/SimpleObjInfoWindow.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/WindowView/TrialsWindowBase.h"

#include <memory>

namespace {

// Makes up a table of 40 levels at 1250 a level, so the row of the current level, 7, reads 8750.
std::unique_ptr<MoreInformation> levels()
{
    MoreInformation::Section section{
        .desc = textOf("citywall_nofull2"),
        .subTitle = textOf("text_moreinfo_subtitle", {{"name", DescriptionLT::GetName(Build_Cate::Build_Barrack)}}),
        .tbHead = {{.text = textOf("prison_lv", {{"lv", ""}}), .scale = 0.3f}, {.text = textOf("btn_title_moreinfo"), .scale = 0.7f}},
        .currLv = 7};
    for (int level = 1; level <= 40; ++level)
        section.tbData.push_back({std::to_string(level), std::to_string(1250 * level)});
    return std::make_unique<MoreInformation>(DescriptionLT::GetName(Build_Cate::Build_Barrack), std::vector{section});
}

const ListedScreens windows{[](ScreenList& list) {
    list.add<SimpleTipWindow>("SimpleTipWindow", [] {
        return std::make_unique<SimpleTipWindow>(TipWindow{.content = textOf("tip_no_empty_block_inside")});
    });
    list.add<SimpleWindow>("SimpleWindow", [] {
        // A coordinate is given so that the second line, hidden when empty, shows too.
        return std::make_unique<SimpleWindow>(SimpleWindow::Param{.content = textOf("tip_cancle_content"), .coordinate = "(214, 87)"});
    });
    list.add<SimpleObjInfoWindow>("SimpleObjInfoWindow", [] {
        return std::make_unique<SimpleObjInfoWindow>(ObjectInfoSimpleView::Param{.oid = 41004, .isShowBtn = true});
    });
    // The empty title makes the constructor take its default one, and 300 of content gives a panel
    // of 396 where the screen allows it.
    list.add<TrialsWindowBase>("TrialsWindowBase", [] { return std::make_unique<TrialsWindowBase>("", 300.f); });
    list.add<MoreInformation>("MoreInformation", levels);
}};

}
