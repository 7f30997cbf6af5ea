#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Signal.h"
#include "engine/node/Node.h"

#include <map>

namespace engine {

// One finger, or the mouse with its button held. Points are on the screen, from its lower left.
struct Touch {
    int id = 0;
    Vec2 start;
    Vec2 previous;
    Vec2 point;
    bool hasWandered = false;

    static constexpr int mouse = 0;  // its id; fingers have others

    float tapSlack() const { return id == mouse ? 5 : 12; }  // a tap may move this far
    bool wandered() const { return hasWandered; }
    Vec2 moved() const { return point - previous; }
};

enum class Key : std::uint8_t { Return, Backspace, Delete, Left, Right, Home, End };

// A node that takes written text while it has the focus.
class TextTarget {
public:
    virtual ~TextTarget() = default;
    virtual void typed(std::string_view text) = 0;
    virtual void keyPressed(Key key) = 0;
    virtual void focusChanged(bool focused) = 0;
    virtual bool wantsNumbers() const { return false; }  // which keyboard a phone shows
    virtual Rect typingArea() const = 0;                 // on the screen; a phone keeps it in sight
};

// Brings touches, keys and text to the nodes. The window calls the upper part, nodes the lower one.
//
// A touch begins with the front-most touchable node under it and goes on to those behind until one takes part and
// swallows. Lists and other scrolling parents see it in any case: when the finger moves, they take it over, and the
// button that was pressed hears of a cancelled touch.
class Input {
public:
    explicit Input(Node& root) : root_(root) {}

    void touchBegan(int id, Vec2 point);
    void touchMoved(int id, Vec2 point);
    void touchEnded(int id, Vec2 point);
    void touchCancelled(int id);
    void cancelTouches();
    void wheelTurned(Vec2 point, float steps);  // positive: away from the user
    void back();                                // the escape key, or a phone's back button
    void typed(std::string_view text);
    void keyPressed(Key key);

    void take(Node& node, int touchId);
    // Newest first; the first that answers true has dealt with it.
    Listener onBack(std::function<bool()> handler);
    // Asked before every tap. The game clicks here, or refuses while it waits.
    void setTapGate(std::function<bool(Node&)> gate) { tapGate_ = std::move(gate); }
    bool allowsTap(Node& node) { return !tapGate_ || tapGate_(node); }
    Duration lastUse() const { return lastUse_; }  // of touches, keys and wheel
    Signal<Vec2>& lifted() { return lifted_; }  // any finger, wherever it was
    void focus(TextTarget* target);
    TextTarget* focused() const { return focused_; }

    std::vector<Node*> touchableAt(Vec2 point) const;  // front-most first

private:
    struct Active {
        Touch touch;
        std::vector<NodeRef<>> nodes;
    };
    void finish(int id, void (Node::*hook)(const Touch&));

    Node& root_;
    std::map<int, Active> touches_;
    std::vector<std::weak_ptr<std::function<bool()>>> backHandlers_;
    std::function<bool(Node&)> tapGate_;
    Signal<Vec2> lifted_;
    Duration lastUse_{};
    TextTarget* focused_ = nullptr;
};

Input& input();  // of the program's screen

}  // namespace engine
