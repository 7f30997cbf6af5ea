/*
 * Keeps pages of equal size side by side on the inherited horizontal axis: page i stands at i
 * times the width, and the offset slides them all together. Touches go to the scrolling base
 * first; once the last finger is gone, comeToRest() picks a page and showPage() glides there.
 * page_ names the goal, so it changes when a glide is ordered and not when it arrives.
 */
#include "engine/widget/PageView.h"

#include "engine/node/Input.h"

#include <fmt/format.h>

#include <algorithm>

namespace engine {

PageView::PageView()
{
    setDirection(Direction::Horizontal);
}

Node& PageView::addPage(NodePtr<> page)
{
    pages_.push_back(page.get());
    return addChild(std::move(page));
}

void PageView::childLeaves(Node& child)
{
    std::erase(pages_, &child);
    // Without pages the upper bound would be -1, so it is raised to 0 and page_ stays 0.
    page_ = std::clamp(page_, 0, std::max(pageCount() - 1, 0));
}

std::string PageView::shownText() const
{
    return fmt::format("page {} of {}", page_ + 1, pages_.size());
}

void PageView::showPage(int page, Seconds time)
{
    page = std::clamp(page, 0, std::max(pageCount() - 1, 0));
    if (size().width > 0)
        scrollTo({float(page) * size().width, 0}, time);  // else the first layout does it
    // The scrolling above has been ordered even for the present page, which brings a half-dragged
    // one back; only the signal is left out.
    if (page == page_)
        return;
    page_ = page;
    turned_.dispatch(page);
}

void PageView::layOut()
{
    const Size view = size();
    // The count is unsigned, so it is raised to 1 before the subtraction. Three pages of 400 give
    // a limit of 800.
    x_.setLimit(double(view.width) * double(std::max(pages_.size(), std::size_t(1)) - 1));
    for (Node* page : pages_)
        page->setSize(view);
    // A new width moves every page's place, so the offset is set again, unless a finger or a glide
    // is in charge of it.
    if (!isDragged() && !isMoving())
        x_.jumpTo(double(page_) * view.width);
    showOffset();
}

void PageView::showOffset()
{
    const float width = size().width;
    const auto offset = float(x_.offset());
    for (std::size_t i = 0; i < pages_.size(); ++i) {
        // With width 400 and offset 500, page 1 stands at -100 and page 2 at 300; page 0 at -500
        // is hidden.
        const float x = (float(i) * width - offset) * (isMirrored() ? -1.0f : 1.0f);
        pages_[i]->placeAt({x, 0});
        pages_[i]->setVisible(std::abs(x) < width);  // the others cost nothing
    }
}

void PageView::touchEnded(const Touch& touch)
{
    // Read before the base lifts the finger, since that may stop the axis and lose the speed.
    const double speed = isDragged() ? x_.speed() : 0;
    ScrollArea::touchEnded(touch);
    comeToRest(speed);
}

void PageView::touchCancelled(const Touch& touch)
{
    ScrollArea::touchCancelled(touch);
    comeToRest(0);
}

// Also after a mere tap, which may have stopped a page halfway.
void PageView::comeToRest(double speed)
{
    const float width = size().width;
    if (isDragged() || width <= 0)
        return;
    // Counted in pages: offset 500 at width 400 on page 1 gives 0.25. That is less than a third,
    // so only a speed above 300 in the same direction turns the page.
    const double way = x_.offset() / width - page_;
    if (way == 0)
        return;
    constexpr double enough = 1 / 3.0;
    int goal = page_;
    if (way > enough || (way > 0 && speed > 300))
        ++goal;
    else if (way < -enough || (way < 0 && speed < -300))
        --goal;
    if (wraps_ && pageCount() > 1)
        goal = (goal + pageCount()) % pageCount();
    showPage(goal, std::chrono::milliseconds{250});
}

bool PageView::wheelTurned(Vec2, float steps)
{
    const int goal = page_ + (steps < 0 ? 1 : -1);
    if (!isScrollable() || goal < 0 || goal >= pageCount())
        return false;
    // While a page is still on its way the step is used up without effect, so a fast wheel doesn't
    // skip pages.
    if (!isMoving())
        showPage(goal, std::chrono::milliseconds{250});
    return true;
}

bool PageView::moveBy(Key key)
{
    const int last = pageCount() - 1;
    if ((key == Key::Home && page_ > 0) || (key == Key::End && page_ < last)) {
        showPage(key == Key::Home ? 0 : last, std::chrono::milliseconds{250});
        return true;
    }
    // An arrow is passed on as one wheel step, where a negative step means the next page.
    const Key next = isMirrored() ? Key::Left : Key::Right;
    return (key == Key::Left || key == Key::Right) && wheelTurned({}, key == next ? -1 : 1);
}

}  // namespace engine
