#include "app/component/Guide.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/task/ChallengeMgr.h"
#include "app/util/Windows.h"
#include "app/views/city/scene/CityLife.h"
#include "app/views/event/LimitedChallengeLayer.h"
#include "app/views/task/ToDo.h"
#include "app/views/task/ToDoMgr.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr auto firstPause = 20s;  // grows by as much each time
constexpr int longestPause = 15;  // times as long
constexpr std::int64_t almostOver = 600;
constexpr float beside = 170;      // room for what he says
constexpr float sideButtons = 92;  // beside the city, where reading ends
constexpr float widest = 330;      // of his words
constexpr float aboveBars = 240;  // where the main screen leaves the city free
constexpr float below = 100, above = 420;
constexpr float arrowBelow = -49;
constexpr int aboveSigns = 10001;  // of the buildings, while he speaks

const tutorial::LimitChallengePB& limitedChallenge()
{
    return *challengeMgr().getLimtChallengeTable();
}

// The leader of the patrol knows what the player could do now, and takes him there. He says it less and less often.
class LimitedChallengeChatTip final : public Node {
public:
    LimitedChallengeChatTip()
    {
        addChild(loadLayout("city_talk"));
        panel_chat = &get("panel_chat");
        panel_chat->setVisible(false);
        panel_chat->onTap([this] { go(); });
        keep(gViewEvent.addEventListener<event_limit_challenge_stop_chat>([this](const event_limit_challenge_stop_chat& event) {
            isSilent_ = !event.state;
            if (isSilent_)
                hush();
        }));
        wait();
    }

private:
    void wait()
    {
        next_ = scheduler().after(firstPause * toDoMgr().tipTime, [this] { speak(); });
    }

    void speak()
    {
        if (!isInSight()) {  // he comes round soon
            next_ = scheduler().after(1s, [this] { speak(); });
            return;
        }
        offer();
        wait();
    }

    void offer()
    {
        const bool isAtHome = gNavigationController && gNavigationController->GetLayerLength() == 0;
        if (!isAtHome || isSilent_ || guide().isLeading() || !toDoMgr().tipTag)
            return;
        const auto suggestion = suggest();
        toDoMgr().tipTime = std::min(toDoMgr().tipTime + 1, longestPause);
        if (!suggestion)
            return;
        category_ = suggestion->category;
        say(suggestion->text);
        lift();
        raise(aboveSigns);
        panel_chat->setVisible(true);
        panel_chat->setScale(0);
        panel_chat->run(sequence(scaleTo(500ms, 1.1f), scaleTo(150ms, 1)));
        shown_ = scheduler().every(200ms, [this, left = 40]() mutable {
            lift();
            if (--left == 0 || !isInSight() || guide().isLeading())
                hush();
        });
    }

    // On as small a panel as they need, so that he covers little of the city.
    void say(const std::string& words)
    {
        constexpr Size least{150, 52}, edge{36, 28};
        auto& written = get<Label>("lab_chat");
        written.setText(words);
        Label line{words};
        line.setTextStyle(written.textStyle());
        const Size needed = line.textSize();
        const bool fits = needed.width + edge.width <= widest;
        panel_chat->setSize(
            {fits ? std::max(least.width, needed.width + edge.width) : widest, fits ? least.height : 2 * needed.height + edge.height});
    }

    // As large as everything else on the screen, however far he is away. His way leads along the bars at its foot.
    void lift()
    {
        const float shown = (convertToWorld({1, 0}) - convertToWorld({})).length();
        if (shown > 0)
            setScale(scale().x / shown);
        // The buttons beside the city would cover the end of each line; the arrow below still points at him.
        const float mouth = worldBox().middle().x, room = engine::screen().size().width;
        const float end = (engine::isRightToLeft() ? room - mouth : mouth) + panel_chat->width() / 2;
        const float aside = std::max(0.0f, end - (room - sideButtons));
        panel_chat->setPlacement(
            {.left = (panel_chat->parent()->width() - panel_chat->width()) / 2 - aside, .bottom = std::max(6.0f, aboveBars - worldBox().middle().y)});
        get("img_arrow").setPlacement({.left = (panel_chat->width() - get("img_arrow").width()) / 2 + aside, .bottom = arrowBelow});
    }

    // Signs and levels of the buildings must not cover his words.
    void raise(int order)
    {
        if (!parent())
            return;
        if (parent()->order() != aboveSigns)
            order_ = parent()->order();
        parent()->setOrder(order);
    }

    void hush()
    {
        shown_.end();
        panel_chat->setVisible(false);
        raise(order_);
    }

    // He walks round the city, and what he says should be read to its end.
    bool isInSight() const
    {
        const Vec2 mouth = worldBox().middle();
        const Size size = screen().size();
        return mouth.x > beside && mouth.x < size.width - beside && mouth.y > below && mouth.y < size.height - above;
    }

    std::optional<ToDoMgr::Suggestion> suggest()
    {
        const std::int64_t left = limitedChallenge().timeinfo().remaining();
        const auto suggestion = toDoMgr().popTodoLayer();
        if (!suggestion || limitedChallenge().id() == 0)
            return suggestion;  // also while nobody may be disturbed
        if (limitedChallenge().isfinish())
            return ToDoMgr::Suggestion{textOf("limited_reward_tip"), todoCate::challenge};
        if (left > 0 && left <= almostOver)
            return ToDoMgr::Suggestion{textOf("limited_time_end_tip"), todoCate::challenge};
        if (left == 0 && std::exchange(toDoMgr().toldChallenge, limitedChallenge().id()) != limitedChallenge().id())
            return ToDoMgr::Suggestion{textOf("limited_start_tip"), todoCate::challenge};
        return suggestion;
    }

    void go()
    {
        hush();
        const auto entry = std::ranges::find(ToDo::all(), category_, &ToDo::category);
        if (entry != ToDo::all().end())
            entry->go();
    }

    Node* panel_chat = nullptr;
    Listener next_, shown_;
    int order_ = 0;  // his own
    int category_ = -1;
    bool isSilent_ = false;
};
const MakerOf<PatrolTalk> talk{[](const PatrolTalk&) { return std::make_unique<LimitedChallengeChatTip>(); }};

const ToDo toDo(
    todoCate::challenge, "limited_title", "icon_hourglass",
    [] {
        const bool isWaiting = limitedChallenge().id() != 0 && (limitedChallenge().isfinish() || limitedChallenge().timeinfo().remaining() == 0);
        return ToDo::State{.number = isWaiting ? 1 : 0, .running = challengeMgr().time(), .isOver = limitedChallenge().id() == 0};
    },
    [] { openWindow<LimitedChallengeLayer>(); });

}
