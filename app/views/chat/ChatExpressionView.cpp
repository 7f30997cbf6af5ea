/*
 * Builds pages of face buttons with a row of dots that tells the current page. The constructor
 * makes all pages and dots at once, each button hands its face number to the callback, and
 * showDot() follows the pager whenever it turns.
 */
#include "app/views/chat/ChatExpressionView.h"

#include "app/models/chat/ChatTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <algorithm>

namespace {

constexpr int PAGE_EXPRESSION_NUM = 12;
constexpr int columns = 6;
constexpr engine::Size cell{104, 108};
constexpr float faceSide = 92;

}

ChatExpressionView::ChatExpressionView(std::function<void(int face)> chosen)
{
    addChild(loadLayout("talk_faces"));
    setHeight(sliderUpHeight);
    auto& pages = get<PageView>("pages");
    pages.setWraps(true);
    // Faces count from 1. With 30 of them the pages would start at 1, 13 and 25, and the last
    // would hold 6.
    for (int first = 1; first <= ChatTexts::faces; first += PAGE_EXPRESSION_NUM) {
        auto page = std::make_unique<Node>();
        auto& grid = page->add<engine::Arrange>(engine::Arrange::Kind::Grid);
        grid.setColumns(columns);
        grid.setPlacement({.top = 3, .middleX = true});
        for (int face = first; face < first + PAGE_EXPRESSION_NUM && face <= ChatTexts::faces; ++face) {
            auto& button = grid.add<Button>();
            button.setName("face_" + std::to_string(face));
            button.setSize(cell);
            auto& picture = button.add<Image>("icon_gif" + std::to_string(face));
            picture.setSize({faceSide, faceSide});
            picture.setPlacement({.middleX = true, .middleY = true});
            // Each button keeps its own copy of `chosen`, which is called without a test and so
            // must not be empty.
            button.onTap([chosen, face] { chosen(face); });
        }
        pages.addPage(std::move(page));
        // Dots are added in the order of the pages, so a page's number is also its index in dots_.
        dots_.push_back(&get("dots").add<Image>("lozenge_grey"));
    }
    keep(pages.turned().connect([this](int page) { showDot(page); }));
    // All dots begin grey, so the first page's is lit here.
    showDot(0);
}

void ChatExpressionView::showDot(int page)
{
    for (std::size_t i = 0; i < dots_.size(); ++i)
        dynamic_cast<Image*>(dots_[i])->setPicture(int(i) == page ? "lozenge_gold" : "lozenge_grey");
}
