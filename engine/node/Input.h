#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Signal.h"
#include "engine/node/Node.h"
#include "engine/node/QuickTaps.h"

#include <map>

namespace engine {

class Button;

// One finger, or the mouse with its button held. Points are on the screen, from its lower left. A touch that may not tap
// is born as one that has wandered and jumped.
struct Touch {
    int id = 0;
    Vec2 start;
    Vec2 previous;
    Vec2 point;
    float slack = 0;           // a hand that means to keep still moves this far
    bool hasWandered = false;  // further than that from its start: a list moves along
    bool hasJumped = false;    // in a single step: no tap, even where nothing moves along

    static constexpr int mouse = 0;  // its id; fingers have others

    bool wandered() const { return hasWandered; }
    Vec2 moved() const { return point - previous; }
};

enum class Key : std::uint8_t {
    Return,
    Tab,
    Backspace,
    WordBackspace,
    Delete,
    WordDelete,
    SelectAll,
    Left,
    Right,
    WordLeft,
    WordRight,
    Home,
    End,
    Up,
    Down,
    PageUp,
    PageDown
};

// The mouse pointer's shape over what it would touch.
enum class Pointer : std::uint8_t { Arrow, Hand, Text };

// A node that takes written text while it has the focus.
class TextTarget {
public:
    virtual ~TextTarget() = default;
    virtual void typed(std::string_view text) = 0;
    // selects: what the mark passes, as with Shift. False: the key has no meaning in this text, or has ended it.
    virtual bool keyPressed(Key key, bool selects) = 0;
    virtual void composing(std::string_view /*text*/) {}  // letters on their way to a sign, which typed() brings
    virtual void endComposing() {}                       // they stay as they are
    virtual std::string selectedText() const { return {}; }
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

    // A pixel of the display may be larger than one of the design.
    void touchBegan(int id, Vec2 point, float pixel = 1);
    void touchMoved(int id, Vec2 point);
    void touchEnded(int id, Vec2 point);
    void touchCancelled(int id);
    void cancelTouches();
    void wheelTurned(Vec2 point, float steps);         // positive: away from the user
    void wheelTurnedAcross(Vec2 point, float steps);   // positive: to the right
    Pointer hover(std::optional<Vec2> point);   // the mouse lies there with its button up; or nowhere
    void back();                                // the escape key, or a phone's back button
    void clickedRight(Vec2 point);
    void typed(std::string_view text);
    // Keys that the focused text doesn't take: Tab goes to the next field (back, if it selects), Return to the next empty one
    // or to what the screen asks for, and arrows and pages move what scrolls.
    void keyPressed(Key key, bool selects = false);

    void take(Node& node, int touchId);
    // Newest first; the first that answers true has dealt with it.
    Listener onBack(std::function<bool()> handler);
    // The return key, while nobody writes. As above.
    Listener onReturn(std::function<bool()> handler);
    void tapByKey(Node& node);  // quick second taps of a key are like those of a finger
    using TapGate = std::function<bool(Node&)>;
    // Asked before every tap. The game clicks here, or refuses while it waits. Returned is the one before.
    TapGate setTapGate(TapGate gate) { return std::exchange(tapGate_, std::move(gate)); }
    bool allowsTap(Node& node) { return !tapGate_ || tapGate_(node); }
    QuickTaps& quickTaps() { return quickTaps_; }
    Duration lastUse() const { return lastUse_; }  // of touches, keys and wheel
    Signal<Vec2>& rightClicks() { return rightClicks_; }
    Signal<Vec2>& lifted() { return lifted_; }  // any finger, wherever it was; or a key has tapped there
    void focus(TextTarget* target);
    TextTarget* focused() const { return focused_; }

    std::vector<Node*> touchableAt(Vec2 point) const;  // front-most first

private:
    struct Active {
        Touch touch;
        std::vector<NodeRef<>> nodes;
        std::optional<QuickTaps::Target> target;  // until somebody else takes it over
    };
    using KeyHandlers = std::vector<std::weak_ptr<std::function<bool()>>>;

    void finish(int id, void (Node::*hook)(const Touch&));
    void turnWheel(Vec2 point, const std::function<bool(Node&)>& turn);
    void goToField(bool backwards);
    void scroll(Key key);
    bool scrollAt(Vec2 point, Key key);
    static Listener add(KeyHandlers& handlers, std::function<bool()> handler);
    static void callNewest(KeyHandlers& handlers);

    Node& root_;
    QuickTaps quickTaps_;
    std::map<int, Active> touches_;
    NodeRef<Button> hovered_;
    KeyHandlers backHandlers_;
    KeyHandlers returnHandlers_;
    TapGate tapGate_;
    Signal<Vec2> rightClicks_;
    Signal<Vec2> lifted_;
    Duration lastUse_{};
    TextTarget* focused_ = nullptr;
};

Input& input();  // of the program's screen

}  // namespace engine
