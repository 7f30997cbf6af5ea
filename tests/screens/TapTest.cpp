#include "tests/screens/FullLife.h"

#include "app/util/Windows.h"
#include "engine/base/Files.h"
#include "engine/graphics/Atlas.h"
#include "engine/widget/EditBox.h"

#include <spdlog/sinks/base_sink.h>
#include <spdlog/spdlog.h>

#include <algorithm>
#include <set>

using namespace std::chrono_literals;

namespace {

// Who shows them takes them away again: a battle its end, the city what stands over a building.
const std::set<std::string> parts{"ArenaResultWindow", "BattleModuleResultLayer", "HeroBattleLayer", "TrialBattleResultLayer",
                                  "TrialsLoseWindow", "TrialsWinWindow", "BuildingTitleLayer", "UpgradeTitleLayer",
                                  "UpgradeTitleLayer_build", "UpgradeTitleLayer_rebuild", "UpgradeTitleLayer_research"};

// Its names from the outermost on, without digits: one row stands for all of its list.
std::string kindOf(const Node& control)
{
    std::string path;
    for (const Node* node = &control; node->parent(); node = node->parent())
        if (!node->name().empty())
            path = path.empty() ? node->name() : node->name() + "/" + path;
    std::erase_if(path, [](unsigned char letter) { return std::isdigit(letter); });
    return path;
}

// The first that a finger would meet and that fits.
Node* findControl(const Node& below, const std::function<bool(const Node&)>& fits)
{
    for (const auto& child : below.children()) {
        if (!child->isVisible())
            continue;
        if (child->isTouchable() && fits(*child)) {
            const auto met = engine::input().touchableAt(child->worldBox().middle());
            if (!met.empty() && met.front() == child.get())
                return child.get();
        }
        if (Node* const found = findControl(*child, fits))
            return found;
    }
    return nullptr;
}

// Whatever is logged as a warning is a fault, too.
struct Warnings final : spdlog::sinks::base_sink<spdlog::details::null_mutex> {
    void sink_it_(const spdlog::details::log_msg& message) override
    {
        if (message.level == spdlog::level::warn)
            FAIL_CHECK(std::string(message.payload.data(), message.payload.size()));
    }
    void flush_() override {}
};

class Finger {
public:
    explicit Finger(TestScreen& game) : game_(game) {}

    // Opens it until nothing there is new. Each time the finger goes on for a while where the first tap has led.
    void tapAll(const std::string& name)
    {
        INFO(name);
        for (bool isMore = true; isMore;) {
            const NodeRef<> window = open(name);
            std::string control = "nothing";
            isMore = false;
            constexpr int most = 12;
            for (int taps = 0; taps < most; ++taps) {
                Node* const next = nextControl();
                if (!next || (taps > 0 && isOut()))
                    break;
                control = kindOf(*next);
                tapped_.insert(control);
                isMore = isMore || taps > 0 || nextControl();
                INFO(control);
                use(*next);
            }
            if (window && parts.contains(name))
                window->remove();
            if (!goHome())
                FAIL_CHECK("there is no way back from ", control);
        }
    }

private:
    NodeRef<> open(const std::string& name)
    {
        NodeRef<> window;
        if (screenList().isScreen(name))
            functionCommon::openListed(name);
        else
            window = NodeRef<>(functionCommon::addWidgetToCurWindow(screenList().make(name)));
        game_.wait(600ms);
        return window;
    }

    Node* nextControl() const
    {
        return findControl(engine::screen().root(), [this](const Node& control) { return !tapped_.contains(kindOf(control)); });
    }

    void use(Node& control)
    {
        auto* const field = dynamic_cast<engine::EditBox*>(&control);
        const Vec2 middle = control.worldBox().middle();
        const Vec2 place{middle.x, engine::screen().size().height - middle.y};
        tap(place);
        for (const char* const words : {"Wilma", "idiot"})
            if (field && field->isEditing()) {
                field->setText("");
                engine::input().typed(words);
                game_.wait(100ms);
            }
        for (int i = 0; game_.shows("drop_down/entry_" + std::to_string(i)); ++i) {
            game_.tap("drop_down/entry_" + std::to_string(i));
            tap(place);
        }
    }

    void tap(Vec2 place)
    {
        game_.tapAt(place);
        game_.wait(600ms);
    }

    // Where the back key does nothing, the player is asked to choose.
    bool goHome()
    {
        for (int i = 0; i < 30 && !isHome(); ++i)
            back();
        std::set<const Node*> tried;
        while (!isHome()) {
            Node* const choice = findControl(engine::screen().root(), [&](const Node& control) { return tried.insert(&control).second; });
            if (!choice)
                break;
            choice->tap();
            game_.wait(500ms);
            back();
        }
        if (isHome())
            return true;
        app::enterScene("MainScene");
        game_.wait(5s);
        return false;
    }
    void back()
    {
        engine::input().back();
        game_.wait(app::currentScene() == "MainScene" ? 200ms : 2s);  // some battles have to be watched
    }
    bool isOut() const { return app::currentScene() != "MainScene" || game_.reachable("btn_home"); }
    bool isHome() const { return game_.reachable("btn_items") && gNavigationController->GetLayerLength() == 0; }

    TestScreen& game_;
    std::set<std::string> tapped_;
};

}

TEST_CASE("whatever can be tapped works" * doctest::skip())
{
    engine::Atlas pictures(engine::projectFile("build/art"));  // knows their names
    engine::usePictures(&pictures);
    TestScreen game;
    liveFully(game);
    spdlog::get("realm")->sinks().push_back(std::make_shared<Warnings>());
    Finger finger(game);
    for (const std::string& name : screenList().names())
        finger.tapAll(name);
    engine::usePictures(nullptr);
}
