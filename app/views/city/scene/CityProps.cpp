/*
 * Ties five places on the ground to the screens they open, all from one table. A tap lights the
 * picture up and hands the opening to openSoon_; when that runs, the bubble that has done its work
 * goes and the screen comes. A tap on a bubble is passed to the button below it, so both take the
 * same path.
 */
#include "app/views/city/scene/CityProps.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/models/event/ActivityMgr.h"
#include "app/util/NodeEffects.h"
#include "app/views/city/scene/CitySign.h"
#include "app/views/task/ToDo.h"
#include "engine/base/Scheduler.h"

#include <string>

using namespace std::chrono_literals;

struct CityProps::Prop {
    std::string_view button;
    std::string_view image;
    std::string_view picture;
    std::string_view screen;
};

namespace {

constexpr float bubbleHeight = 66;
constexpr float beforePlot = 34;  // a higher one covers the place for a building behind it

}

CityProps::CityProps(Node& ground, Node& signs, CityHost& host, std::function<void(std::function<void()>)> openSoon)
    : ground_(ground), signs_(signs), host_(host), openSoon_(std::move(openSoon))
{
    // It must be static: the tap handlers and the delayed opening keep references to its rows long
    // after the constructor has ended.
    static constexpr Prop btnConfig[]{
        {"btn_buff", "img_buff", "maincity_statue", "BuffShopController"},
        {"btn_march", "img_march", "maincity_bird", "TroopDetailViewController"},
        {"btn_todo", "img_todo", "maincity_mailbox", "ToDoController"},
        {"btn_activity", "img_activity", "maincity_board_2", "ActivityViewController"},
        {"btn_notive", "img_notive", "maincity_board_1", "AnnouncementLayer"},
    };
    for (const Prop& prop : btnConfig) {
        Node& button = ground_.get(prop.button);
        button.setSwallows(false);
        button.onTap([this, &prop] { btnImgCheck(prop); });
    }
    activity_icon_ = addBubble("btn_activity", {.picture = "sign_star", .isQuiet = true}, beforePlot);
    buff_icon_ = addBubble("btn_buff", {.picture = "sign_flash", .isQuiet = true}, beforePlot);
    todo_icon_ = addBubble("btn_todo", {.picture = "sign_format_list_bulleted", .isQuiet = true}, beforePlot);
    ground_.keep(scheduler().every(1s, [this] {
        // This bubble is hidden and shown, not removed like the others. The timer uses it without
        // a test, so openImgLayer has to leave it alone.
        if (ground_.isShown())
            todo_icon_->setVisible(ToDo::readyCount() > 0);
    }));
    ground_.keep(gViewEvent.addEventListener<event_refresh_announcement>([this] { refreshNoticeTipBack(); }));
}

Node& CityProps::addBubble(std::string_view above, const CitySign& sign, float height)
{
    Node& button = ground_.get(above);
    Node& bubble = addCitySign(signs_, sign);
    // The button's own position is used, so signs and ground need the same coordinates. Over a
    // button at height 200 the bell hangs at 266, a quiet sign at 234.
    bubble.setPosition(button.position() + Vec2{0, height});
    // The first child is the bubble that addCitySign loads; the node around it is only a point.
    bubble.children().front()->onTap([&button] { button.tap(); });
    return bubble;
}

void CityProps::btnImgCheck(const Prop& prop)
{
    functionCommon::addHighLightSprite(ground_.get(prop.image), prop.picture);
    openSoon_([this, &prop] { openImgLayer(prop); });
}

void CityProps::openImgLayer(const Prop& prop)
{
    const auto end = [](NodeRef<>& bubble) {
        if (bubble)
            bubble->remove();
    };
    if (prop.button == "btn_buff")
        end(buff_icon_);
    if (prop.button == "btn_activity")
        end(activity_icon_);
    if (prop.button == "btn_notive") {
        win_tag_ = false;
        end(notice_armature_);
    }
    host_.initNavigationController(prop.screen);
}

// Only until the notices were read once.
void CityProps::refreshNoticeTipBack()
{
    // The event may come again and again: the test for a living bubble prevents a second one, and
    // an empty list brings none.
    if (win_tag_ && !notice_armature_ && !activityMgr().GetNoticeDataList().empty())
        notice_armature_ = addBubble("btn_notive", {.picture = "sign_bell"}, bubbleHeight);
}
