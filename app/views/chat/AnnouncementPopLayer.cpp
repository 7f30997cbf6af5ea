/*
 * Scrolls queued texts over a strip, one pass at a time. setInsertPopLayer() creates the strip if
 * none is shown, queues the text and starts the first pass; StartToMove() then comes round after
 * each pass until the queue is empty and the strip removes itself. `shown` points to the strip in
 * use, so a later `place` is ignored while it stands.
 */
#include "app/views/chat/AnnouncementPopLayer.h"

#include "app/component/Guide.h"
#include "app/constant/WholeDefineChat.h"
#include "app/controllers/base/UINavigationController.h"
#include "engine/layout/Layout.h"

using namespace std::chrono_literals;

namespace {

constexpr float bandWidth = 500;
constexpr float speed = 80;  // units a second
constexpr std::size_t mostWaiting = 10;

AnnouncementPopLayer* shown = nullptr;

}

void AnnouncementPopLayer::setInsertPopLayer(Node& place, const event_marquee& text)
{
    const bool isFirst = !shown;
    if (isFirst)
        place.add<AnnouncementPopLayer>();
    shown->waiting_.push_back(text);
    if (shown->waiting_.size() > mostWaiting)
        shown->waiting_.pop_front();
    // Comes after the text is queued, because StartToMove() removes a strip that has nothing
    // waiting.
    if (isFirst)
        shown->StartToMove();
}

AnnouncementPopLayer::AnnouncementPopLayer()
{
    shown = this;
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setTouchable(false);
    addChild(loadLayout("marquee"));
    group = &get("group");
    whenCleanedUp([this] {
        // A strip that goes late must not clear the pointer to a newer one, hence the test here
        // and in the destructor.
        if (shown == this)
            shown = nullptr;
    });
}

AnnouncementPopLayer::~AnnouncementPopLayer()
{
    if (shown == this)
        shown = nullptr;
}

// A text of several passes runs again before the next one. None sets out behind a screen or during a lesson, where nobody would
// read it.
void AnnouncementPopLayer::StartToMove()
{
    const bool isCovered = (gNavigationController && gNavigationController->GetLayerLength() > 0) || !guide().letsWindowsPopUp();
    setVisible(!isCovered);
    if (isCovered) {
        // Looks again in a second. No pass has been counted off yet, so a covered text loses none.
        run(engine::sequence(engine::delay(1s), engine::call([this] { StartToMove(); })));
        return;
    }
    // A text with a count of 2 runs twice and is dropped here once it has reached 0, or earlier
    // when its optional isOver() says so.
    std::erase_if(waiting_, [](const event_marquee& each) { return each.count <= 0 || (each.isOver && each.isOver()); });
    if (waiting_.empty())
        return remove();
    event_marquee& text = waiting_.front();
    --text.count;
    const bool isSpoken = !text.name.empty();
    get("img_horn").setVisible(isSpoken);
    get("lab_herald").setVisible(isSpoken);
    get<Label>("lab_herald").setText("[" + text.name + "]");
    get<Label>("lab_call").setText(text.text);
    const bool isNotice = text.type == marqueeType::GMNoticeType;
    get<Label>("lab_herald").setColor(Color::hex(isNotice ? 0xFF7A66 : 0xFDBEAD));
    get<Label>("lab_call").setColor(Color::hex(isSpoken && !isNotice ? 0xFFEA78 : 0x8EE3A6));

    // The group runs from the band's far edge until it is wholly out at the other: with a width of
    // 300 it covers 800 units in 10 seconds.
    const float way = bandWidth + group->width();
    group->animate(std::chrono::duration<double>{way / speed},
                   [this, way](float part) { group->setPlacement({.left = bandWidth - way * part, .middleY = true}); });
    group->run(engine::sequence(engine::delay(std::chrono::duration<double>{way / speed}), engine::call([this] { StartToMove(); })));
}
