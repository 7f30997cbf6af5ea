/*
 * Chooses when the game speaks up by itself, either with a random ready entry of the to-do list or
 * with a goblin who points to a shop after a loss. The goblin comes by two roads: an event that a
 * PopsUp constant turns into a window if maySpeak agrees, and a direct call that adds the window
 * at once. Both share `dialogue`, the per-kind preference and the silence flag, so that one goblin
 * doesn't open over another.
 */
#include "app/views/task/ToDoMgr.h"

#include "app/component/Guide.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ModuleMgr.h"
#include "app/util/Windows.h"
#include "app/views/task/ToDo.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <array>
#include <random>
#include <vector>

namespace {

// The goblin's shops, as the player's choice about them is kept.
std::string keyOf(int kind)
{
    // The names serve as preference keys, as part of a text key and as the argument of the shop's
    // screen, so a change here loses stored choices. Any kind but the first two counts as
    // troop_death.
    switch (kind) {
    case RevengeCate::pvplost: return "pvplost";
    case RevengeCate::hero_death: return "hero_death";
    default: return "troop_death";
    }
}

// What is worth a word. Of the rest, such as vitality, something is nearly always there.
bool isSuggested(int category)
{
    constexpr std::array suggested{todoCate::build,   todoCate::buildadditional, todoCate::tech, todoCate::barrack,
                                   todoCate::defence, todoCate::hospital,        todoCate::pub,  todoCate::reward};
    return std::ranges::find(suggested, category) != suggested.end();
}

class GoblinDialogue final : public Node {
public:
    // The constructor stops the chat and the destructor lets it go on, so the pair holds by
    // whatever way the window is closed.
    explicit GoblinDialogue(int kind)
    {
        setName("todo_dialogue");
        setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        addChild(loadLayout("todo_dialogue"));
        setSwallows(true);
        get<Label>("lab_dialogue").setText(textOf("todo_" + keyOf(kind) + "_title"));
        onTap([this] { remove(); });
        keep(gViewEvent.addBackSecondEventView([this] { remove(); }));
        get("btn_goto").onTap([this, kind] {
            functionCommon::openListed("RevengeShopController " + keyOf(kind));
            remove();
        });
        get("btn_tip_over").onTap([this, kind] {
            // Two refusals at once: the stored 0 lasts for this kind of loss, while the flag
            // silences all suggestions until Refresh().
            engine::preferences().set(keyOf(kind), 0);
            toDoMgr().setNeverPopCanDoDialogue();
            remove();
        });
        gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{false});
    }
    ~GoblinDialogue() override { gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{true}); }
};

const ListedScreens dialogues{[](ScreenList& list) {
    list.add<GoblinDialogue>("GoblinDialogue", [] { return std::make_unique<GoblinDialogue>(RevengeCate::pvplost); });
}};
const ModuleMgr::StartsWithGame<ToDoMgr> starts;

// The goblin now on show, tested by both roads before another one opens.
engine::NodeRef<> dialogue;

// Other windows tell of the lost battle, too: the goblin waits for his turn.
const PopsUp<event_revenge_suggested> offers{
    [](const event_revenge_suggested& event) -> engine::NodePtr<> {
        // maySpeak notes the time when it agrees, so it is asked only here, where the window
        // follows at once. Null means that no window is opened.
        if (!toDoMgr().maySpeak(event.kind, event.time))
            return nullptr;
        auto window = std::make_unique<GoblinDialogue>(event.kind);
        dialogue = *window;
        return window;
    },
    SceneOrder::Order_TodoDialogue};

} // namespace

void ToDoMgr::Refresh()
{
    // Forgets the silence and the last word, but not the choices stored in the preferences.
    isSilent_ = false;
    spoke_.reset();
}

std::optional<ToDoMgr::Suggestion> ToDoMgr::popTodoLayer() const
{
    std::vector<const ToDo*> ready;
    for (const ToDo& entry : ToDo::all())
        if (isSuggested(entry.category) && entry.look().number > 0)
            ready.push_back(&entry);
    if (isSilent_ || guide().isTeaching() || ready.empty())
        return std::nullopt;
    // Seeded once and kept, so that successive calls go on in one random sequence.
    static std::mt19937 chance{std::random_device{}()};
    // Both bounds are inclusive, hence size - 1. The empty list has been turned away above, where
    // 0 - 1 would wrap round.
    const ToDo& chosen = *ready[std::uniform_int_distribution<std::size_t>{0, ready.size() - 1}(chance)];
    return Suggestion{textOf("todo_pop_layer_describe", {{"title", textOf(chosen.title)}}), chosen.category};
}

void ToDoMgr::RevengepopTodoLayer(int kind)
{
    // Carries the time of the suggestion, not of the showing; maySpeak needs it to tell old
    // suggestions from new ones.
    if (tipTag && gNavigationController && gNavigationController->GetLayerLength() == 0)
        gViewEvent.dispatchEvent(event_revenge_suggested{kind, engine::scheduler().now()});
}

void ToDoMgr::goOnAfterGreeting()
{
    functionCommon::RevengeShopPopControl([this](int kind) { DailyRevengepopTodoLayer(kind); });
    if (!ownAlliance::id())
        allianceBaseMgr().joinAlliance();
}

bool ToDoMgr::maySpeak(int kind, engine::Duration suggested)
{
    // Suggestions made before the last word are dropped. If three come at 100 and the first is
    // shown at 130, the other two fail as 100 <= 130, while one made at 140 passes. A missing
    // preference reads as 1 here, so the goblin speaks unless he was refused.
    if (dialogue || isSilent_ || engine::preferences().integer(keyOf(kind), 1) == 0 || (spoke_ && suggested <= *spoke_))
        return false;
    spoke_ = engine::scheduler().now();
    return true;
}

void ToDoMgr::DailyRevengepopTodoLayer(int kind)
{
    // Here a missing preference reads as 0, the opposite of maySpeak: without a stored choice
    // nothing opens. This road neither reads nor sets `spoke_`.
    if (tipTag && engine::preferences().integer(keyOf(kind), 0) != 0 && !isSilent_ && !dialogue && gNavigationController && !guide().isTeaching())
        dialogue = functionCommon::addWidgetToCurWindow(std::make_unique<GoblinDialogue>(kind), SceneOrder::Order_TodoDialogue);
}

ToDoMgr& toDoMgr()
{
    return gModuleMgr.sharedMgr<ToDoMgr>();
}
