#include "app/controllers/task/ToDoController.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/hero/HeroMgr.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/main/MainLayer.h"
#include "app/views/main/NewsBadge.h"
#include "app/views/main/SideButtons.h"
#include "app/views/task/ToDo.h"
#include "app/views/widget/BadgeLayer.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

constexpr int firstToCollect = 14;  // by category; those before it make stronger

// What matters most, in this order.
constexpr std::array matters{todoCate::reward,  todoCate::build,   todoCate::buildadditional, todoCate::tech,
                             todoCate::barrack, todoCate::defence, todoCate::hospital,        todoCate::pub};

bool isStewardCaptured()
{
    constexpr int steward = 10004;
    // Both must hold for the same hero: the steward's id and the state of being captured. An empty
    // list gives false.
    return std::ranges::any_of(heroMgr().GetSelfHeroItemListByType(HeroLine::Leader), [](const HeroItem* hero) {
        return hero->id().ObjectID == steward && hero->state() == HeroState::BeCaptured;
    });
}

const ListedScreens toDo{[](ScreenList& list) {
    list.add<ToDoController>("ToDoController");
    list.add<ToDoController>("ToDoController busy", [] { return std::make_unique<ToDoController>(true); });
}};

// The way to the list, with the number of what waits. It glows for what matters most, and shows that in turn in its corner.
class WidgetToDo final : public Node {
public:
    WidgetToDo()
        : button_(addChild(makeSideButton("btn_to_do", "icon_to_do", textOf("to_do"), [] { gNavigationController->pushNew<ToDoController>(); })))
    {
        setSize(button_.size());
        // A hidden button looks nothing up. The constructor does not refresh by itself, so badge
        // and picture wait for the first tick.
        keep(scheduler().every(1s, [this] {
            if (isShown())
                refresh();
        }));
    }

private:
    static constexpr auto perPicture = 10s;

    void refresh()
    {
        std::vector<std::string_view> pictures;
        for (const ToDo& entry : ToDo::all()) {
            // Only the categories in matters make the button glow; the number on the badge comes
            // from readyCount and does not depend on this choice.
            if (std::ranges::count(matters, entry.category) && entry.look().number > 0)
                pictures.push_back(entry.picture);
        }
        newsBadge::show(button_, ToDo::readyCount());
        // The turn is taken from the clock, so no counter has to be kept. At 47 seconds 47 / 10 is
        // cut to 4, and with three pictures 4 % 3 = 1 shows the second. The remainder is taken
        // only when there are pictures, or it would divide by zero.
        const auto turn = static_cast<std::size_t>(scheduler().now() / perPicture);
        button_.get("img_glow").setVisible(!pictures.empty());
        auto& now = button_.get<Image>("img_now");
        now.setVisible(!pictures.empty());
        if (!pictures.empty())
            now.setPicture(pictures[turn % pictures.size()]);
    }

    Node& button_;
};
const SideButtonMaker widget{SideSlot::ToDo, [](MainLayer&) { return std::make_unique<WidgetToDo>(); }};

// Over the builders while neither has work.
void showSleep(Node& tile, bool isAsleep)
{
    // The sign is found again by the name that it gets below. That lets this run every second
    // without adding a second effect or starting the first anew.
    Node* const sign = tile.find("sleep");
    if (sign && !isAsleep)
        sign->remove();
    if (sign || !isAsleep)
        return;
    Effect& sleep = tile.get("img_icon").add<Effect>("UI_Sleep");
    sleep.loop();
    sleep.setName("sleep");
    sleep.setPlacement({.right = 0, .top = 0});
}

bool isWaiting(const ToDo& entry)
{
    return entry.look().number > 0;
}

const ToDo* mostUrgent()
{
    const std::vector<ToDo>& all = ToDo::all();
    // Goes through matters and not through the list, so rank wins over position: with tech and pub
    // both waiting, tech is returned. Of each category only the first entry is looked at.
    for (const int category : matters)
        if (const auto entry = std::ranges::find(all, category, &ToDo::category); entry != all.end() && isWaiting(*entry))
            return &*entry;
    // When nothing of rank waits, the first waiting entry of any category will do; null means that
    // nothing waits at all.
    const auto any = std::ranges::find_if(all, isWaiting);
    return any == all.end() ? nullptr : &*any;
}

} // namespace

ToDoController::ToDoController(bool areOthersBusy)
{
    speaker.clear();  // the steward stands there already
    title = textOf("to_do");
    setHorizon("horizon");
    addChild(loadLayout("to_do"));
    if (areOthersBusy)
        about_ = "todo_others_busy";
    get("btn_next").onTap([this] { next_->go(); });
    // Each stays where it stood at first, or it would run away from the finger.
    for (const ToDo& entry : ToDo::all()) {
        const ToDo::State state = entry.look();
        // Idle means that nothing is ready and nothing runs. Of the others, category 13 still goes
        // to strong and 14 is the first to go to collect.
        const bool isIdle = state.number <= 0 && !::isRunning(state.running);
        Node& group = get(isIdle ? "idle" : entry.category < firstToCollect ? "strong" : "collect");
        Node& tile = group.get("tiles").addChild(loadLayout("to_do_cell"));
        tile.setName("todo_" + std::to_string(entry.category));
        tile.get<Image>("img_icon").setPicture(entry.picture);
        tile.get<Label>("lab_name").setText(textOf(entry.title));
        tile.get("btn_todo").onTap(entry.go);
        tiles_.push_back({&entry, &tile});
    }
    for (const std::string_view name : {"strong", "collect", "idle"}) {
        Node& group = get(name);
        // Decided after all entries are sorted in, so a group that got no tile is hidden together
        // with its head.
        group.setVisible(!group.get("tiles").children().empty());
        // The reference is bound to the layout's node and not to a local of this loop, so the
        // handler can use it later.
        group.get("head").onTap([&group] { fold(group); });
    }
}

void ToDoController::viewDidLoad()
{
    // Comes after the constructor, so a captured steward replaces the words about busy others. It
    // must also come before the first refresh, which shows about_.
    if (isStewardCaptured()) {
        get<Image>("img_steward").setPicture("scene_alliance");
        about_ = "to_do_stand_in";
    }
    keep(scheduler().every(1s, [this] { refresh(); }));
    // Fills the screen at once instead of after the first second.
    refresh();
}

void ToDoController::fold(Node& group)
{
    Node& tiles = group.get("tiles");
    tiles.setVisible(!tiles.isVisible());
    // Read after the switch, so the sign fits the new state: open tiles get sign_menu_up.
    group.get<Image>("img_fold").setPicture(tiles.isVisible() ? "sign_menu_up" : "sign_menu_down");
}

void ToDoController::refresh()
{
    get<Label>("lab_count").setText(std::to_string(ToDo::readyCount()));
    showNext();
    for (const Tile& tile : tiles_) {
        const ToDo::State state = tile.entry->look();
        // An entry that is over is only hidden. Its node stays, so the pointers in tiles_ remain
        // good and it can come back.
        tile.node->setVisible(!state.isOver);
        const bool isReady = state.number > 0;
        // Ready wins over running: an entry with something to fetch shows its badge and no time
        // bar, even while something runs.
        const bool isBusy = !isReady && ::isRunning(state.running);
        // With a number of 2 here the sleeping sign takes the place of the badge; with 1 the badge
        // shows 1 and there is no sign.
        const bool doBothSleep = tile.entry->category == todoCate::buildadditional && state.number == 2;
        BadgeLayer::show(tile.node->get("btn_todo"), doBothSleep ? 0 : state.number);
        showSleep(*tile.node, doBothSleep);
        tile.node->get("img_icon").setOpacity(isReady || isBusy ? 1 : 0.45f);
        Node& bar = tile.node->get("panel_bar");
        // A bar is added only to an empty panel, or each second would put another on top. Once the
        // entry is no longer busy the panel is emptied, so the next run starts with a new bar.
        if (!isBusy)
            bar.removeChildren();
        else if (bar.children().empty())
            bar.add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = state.running, .size = {132, 24}})
                .setPlacement({.left = 0, .right = 0, .middleY = true});
    }
}

// What she would do first. It changes only when that is done.
void ToDoController::showNext()
{
    // Stays with its choice even when a category that ranks higher begins to wait meanwhile. It is
    // null once nothing waits.
    if (!next_ || !isWaiting(*next_))
        next_ = mostUrgent();
    get("panel_next").setVisible(next_ != nullptr);
    get("panel_count").setVisible(next_ != nullptr);
    get("list").setPlacement({.left = 0, .right = 0, .top = next_ ? 458.0f : 404.0f, .bottom = 0});
    get<Label>("lab_about").setText(textOf(next_ ? about_ : "todo_all_done"));
    // From here on next_ is read, so the case with nothing to suggest has to leave first.
    if (!next_)
        return;
    get<Image>("img_next").setPicture(next_->picture);
    get<Label>("lab_next").setText(textOf(next_->title));
}
