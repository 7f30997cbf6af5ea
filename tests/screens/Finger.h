/*
 * Explores the game by tapping: it opens a screen or window, taps kinds of controls it has not
 * tapped before, follows where they lead, and goes home. This is repeated until a round finds
 * nothing more. What was tapped is remembered for the life of the Finger, across all names, so a
 * control shared by many screens is tapped once.
 */
#pragma once

#include "tests/screens/FullLife.h"
#include "tests/screens/WayHome.h"

#include "app/util/Windows.h"
#include "engine/widget/EditBox.h"

#include <algorithm>
#include <set>

using namespace std::chrono_literals;

// The control's names from the outermost on, without digits: one row stands for all of its list.
inline std::string kindOf(const Node& control)
{
    // Climbs from the control and puts each name in front. Nodes without a name are left out, and
    // so is the root. "list/row_12/btn_go" becomes "list/row_/btn_go".
    std::string path;
    for (const Node* node = &control; node->parent(); node = node->parent())
        if (!node->name().empty())
            path = path.empty() ? node->name() : node->name() + "/" + path;
    std::erase_if(path, [](unsigned char letter) { return std::isdigit(letter); });
    return path;
}

// Taps whatever can be tapped, and goes on where that leads.
class Finger {
public:
    explicit Finger(TestScreen& game) : game_(game) {}
    virtual ~Finger() = default;

    // Opens it until nothing there is new. Each time the finger goes on for a while where the first tap has led.
    void tapAll(const std::string& name)
    {
        INFO(name);
        // Each round marks at least one new kind or ends the loop, so it comes to an end once the
        // kinds run out.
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
                // Marked before the tap, so a control that leads away or fails is not tried again.
                tapped_.insert(control);
                // Another round is due if the first tap led to something new, or if something else
                // was there to tap beside it.
                isMore = isMore || taps > 0 || nextControl();
                INFO(control);
                use(*next);
            }
            if (window && isPart(name))
                window->remove();
            if (goHome(game_))
                continue;
            FAIL_CHECK("there is no way back from ", control);
            // Starts the main scene afresh, so one dead end does not spoil the rest.
            app::enterScene("MainScene");
            game_.wait(5s);
        }
    }

protected:
    virtual void tap(Vec2 place)
    {
        game_.tapAt(place);
        game_.wait(600ms);
    }

    TestScreen& game_;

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
        // Boxes are measured from the bottom, taps from the top: on a height of 960, a middle at
        // 100 is tapped at 860.
        const Vec2 place{middle.x, engine::screen().size().height - middle.y};
        tap(place);
        for (const char* const words : {"Wilma", "idiot"})
            if (field && field->isEditing()) {
                // Emptied first, or the second word would be added to the first.
                field->setText("");
                engine::input().typed(words);
                game_.wait(100ms);
            }
        // Choosing an entry may close the list, so the control is tapped again before the next one
        // is looked for.
        for (int i = 0; game_.shows("drop_down/entry_" + std::to_string(i)); ++i) {
            game_.tap("drop_down/entry_" + std::to_string(i));
            tap(place);
        }
    }

    bool isOut() const { return app::currentScene() != "MainScene" || game_.reachable("btn_home"); }

    std::set<std::string> tapped_;
};
