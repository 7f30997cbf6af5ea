#include "tests/screens/FullLife.h"
#include "tests/screens/WayHome.h"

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
            if (window && isPart(name))
                window->remove();
            if (goHome(game_))
                continue;
            FAIL_CHECK("there is no way back from ", control);
            app::enterScene("MainScene");
            game_.wait(5s);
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

    bool isOut() const { return app::currentScene() != "MainScene" || game_.reachable("btn_home"); }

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
