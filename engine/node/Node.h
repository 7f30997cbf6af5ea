#pragma once

#include "engine/Canvas.h"
#include "engine/base/Signal.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Action;
class Attributes;
class Node;
struct Touch;

// Deletes a node after the frame, so that a button may remove itself, its window or a whole screen while it is being
// tapped. What std::make_unique returns converts to a NodePtr.
struct Bury {
    Bury() = default;
    template <class T>
    Bury(std::default_delete<T>)
    {}  // NOLINT: meant to convert
    void operator()(Node* node) const;
};
template <class T = Node>
using NodePtr = std::unique_ptr<T, Bury>;

// Where a node stands in its parent, as the layout files say it. Distances that aren't given are NaN.
struct Placement {
    static constexpr float none = std::numeric_limits<float>::quiet_NaN();

    float left = none;    // with `right` too, the node stretches between both
    float right = none;
    float top = none;     // with `bottom` too, likewise
    float bottom = none;
    float atX = none;     // where the node's middle lies, from the parent's upper left
    float atY = none;
    bool middleX = false; // centred; left, right, top and bottom then move it away from the middle
    bool middleY = false;
    float grow = 0;       // share of the room that is left over in a row or column

    friend bool operator==(const Placement&, const Placement&) = default;
};

// A raw touch, for what is more than a tap. `began` says whether the node takes part in this touch.
struct TouchHandlers {
    std::function<bool(const Touch&)> began;
    std::function<void(const Touch&)> moved;
    std::function<void(const Touch&)> ended;
    std::function<void(const Touch&)> cancelled;
};

// An action on its way. It needn't be kept: actions end by themselves or with their node.
class ActionHandle {
public:
    ActionHandle() = default;
    explicit ActionHandle(std::weak_ptr<Action> action) : action_(std::move(action)) {}

    void stop();
    void pause(bool paused = true);

private:
    std::weak_ptr<Action> action_;
};

// One thing on the screen, and what hangs on it. The parent owns its children. A node's position is where its anchor
// stands in the parent, whose lower left corner is {0, 0}; plain nodes have their anchor in the lower left corner,
// widgets in their middle. Opacity, colour and the grey filter apply to everything below too.
//
// A node that enters the running tree hears onEnter before its children do; one that leaves it hears onExit after them.
// remove() also ends it for good: onCleanup, again after the children, then its listeners, timers and actions end, and
// memory is freed after the frame. A detached node lives on, with its actions paused.
class Node {
public:
    Node();
    virtual ~Node();
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;

    // --- tree
    template <class T, class Deleter>
    T& addChild(std::unique_ptr<T, Deleter> child, int order = 0)
    {
        T& added = *child;
        adopt(NodePtr<>(std::move(child)), order);
        return added;
    }
    template <class T, class... Args>
    T& add(Args&&... args)
    {
        return addChild(std::make_unique<T>(std::forward<Args>(args)...));
    }
    void remove();
    [[nodiscard]] NodePtr<> detach();
    void removeChildren();
    Node* parent() const { return parent_; }
    std::span<const NodePtr<>> children() const  // in drawing order
    {
        if (unsorted_)
            sortChildren();
        return children_;
    }
    bool isRunning() const { return running_; }
    bool isAlive() const { return !dead_; }

    void setName(std::string name) { name_ = std::move(name); }
    const std::string& name() const { return name_; }
    void setTag(int tag) { tag_ = tag; }
    int tag() const { return tag_; }
    void setOrder(int order);  // higher is drawn later; below 0 lies under the parent's own picture
    int order() const { return order_; }

    // Anywhere below; "row_41004/btn_buy" looks for btn_buy below row_41004.
    Node* find(std::string_view path) const;
    template <class T = Node>
    T& get(std::string_view path) const  // throws when there is none of this kind
    {
        if (T* found = dynamic_cast<T*>(find(path)))
            return *found;
        throwMissing(path);
    }

    // --- place
    void setPosition(Vec2 position);
    Vec2 position() const;
    void placeAt(Vec2 lowerLeft);  // the corner, wherever the anchor is
    void setAnchor(Vec2 anchor);
    Vec2 anchor() const { return anchor_; }
    void setScale(float scale) { setScale(Vec2{scale, scale}); }
    void setScale(Vec2 scale);
    Vec2 scale() const { return scale_; }
    void setRotation(float degrees);  // clockwise
    float rotation() const { return rotation_; }
    // 0 means: as large as the content. Plain nodes have no content.
    void setWidth(float width);
    void setHeight(float height);
    void setSize(Size size);
    Size size() const;
    float width() const { return size().width; }
    float height() const { return size().height; }
    void setPlacement(const Placement& placement);  // from now on the parent places this node
    const Placement* placement() const;
    void setUpright(bool upright) { upright_ = upright; }  // nothing below is mirrored for right-to-left languages

    Transform toParent() const;
    Transform toWorld() const;
    Rect box() const;       // in the parent
    Rect worldBox() const;  // on the screen, from its lower left
    Vec2 convertToWorld(Vec2 own) const { return toWorld()(own); }
    Vec2 convertToNode(Vec2 world) const { return toWorld().inverse()(world); }

    // --- looks
    void setVisible(bool visible);
    bool isVisible() const { return visible_; }
    bool isShown() const;  // and all its parents are, too
    void setOpacity(float opacity);  // 0 to 1
    float opacity() const { return float(color_.a) / 255; }
    void setTint(Color color);  // its alpha is the opacity
    Color tint() const { return color_; }
    void setGrey(bool grey);
    void setBlend(Blend blend);
    void setShader(const Shader* shader);

    // --- touch
    // A tap: released where it was pressed, without moving on the way.
    void onTap(std::function<void()> handler);
    void onTouch(TouchHandlers handlers);
    void setTouchable(bool touchable) { touchable_ = touchable; }
    bool isTouchable() const { return touchable_; }
    void setSwallows(bool swallows) { swallows_ = swallows; }  // what lies behind doesn't see its touches
    bool swallows() const { return swallows_; }
    void setTouchedAnywhere(bool anywhere) { touchedAnywhere_ = anywhere; }  // not only inside its own size
    void tap();  // what a finger would do; also asks the gate of Input
    bool answersTouch() const;

    // --- life
    void keep(Listener listener);  // ends with this node
    void whenEntered(std::function<void()> call);
    void whenExited(std::function<void()> call);
    void whenCleanedUp(std::function<void()> call);

    ActionHandle run(std::unique_ptr<Action> action, int tag = 0);  // see Action.h
    // Calls with 0 to 1 until the time is over.
    ActionHandle animate(std::chrono::duration<double> time, std::function<void(float part)> step);
    void stopActions();
    void stopActions(int tag);
    bool actionMayGoOn() const;  // for actions of several steps: the last one may have stopped all

    // --- for those who draw, play and lay out
    void settle();  // places and measures whatever changed below; hidden nodes wait until they're shown
    void paint(Canvas& canvas, const Paint& parent);
    virtual std::string_view kind() const { return "node"; }
    virtual std::string shownText() const { return {}; }
    virtual void apply(const Attributes& attributes);  // of a layout or style; only those that are given
    virtual Node& slot() { return *this; }             // where the children of a layout go
    virtual bool contains(Vec2 own) const;             // is this point mine to be touched
    virtual bool letsThrough(Vec2 /*own*/) const { return true; }  // false: clipped, nothing below is touched there

protected:
    virtual void onEnter() {}
    virtual void onExit() {}
    virtual void onCleanup() {}

    virtual void draw(Canvas&, const Paint&) {}
    virtual void drawAll(Canvas& canvas, const Paint& paint);  // this node and all below
    virtual Size measure(Size given) { return given; }  // a side that isn't given is 0
    virtual void layOut();                              // places the children
    virtual void settled() {}                           // something below has been placed or measured anew
    virtual bool arrangesChildren() const { return false; }  // a change of a child's size concerns this node
    virtual void childLeaves(Node& /*child*/) {}

    virtual bool touchBegan(const Touch& touch);
    virtual void touchMoved(const Touch& touch);
    virtual void touchEnded(const Touch& touch);
    virtual void touchCancelled(const Touch& touch);
    virtual void setPressed(bool) {}
    virtual void tapped();
    virtual bool answersTap() const;  // otherwise nothing clicks

    void redraw();           // something visible changed
    void invalidateSize();   // measure() would answer differently now
    void invalidateLayout(); // the children must be placed anew
    bool isMirrored() const;
    virtual bool seesTouchesBelow() const { return false; }  // also those that a child swallows: scrolling lists
    virtual bool wheelTurned(Vec2 /*point*/, float /*steps*/) { return false; }
    friend class Input;
    friend class Screen;
    friend class ActionRunner;
    template <class T>
    friend class NodeRef;

private:
    struct Extra;

    void adopt(NodePtr<> child, int order);
    NodePtr<> release(Node& child);
    void enter();
    void exit();
    void cleanup();
    void sortChildren() const;
    void childResized(Node& child);
    void tellParentsOfLayout();
    void placeNow() const;
    void place(Node& child);
    Size measuredSize() const;
    Transform settledTransform() const;
    Extra& extra();
    bool stepActions(std::chrono::duration<double> time);  // false: none are left
    std::shared_ptr<Node*> self();
    [[noreturn]] void throwMissing(std::string_view path) const;
    friend struct Bury;
    friend void buryRemovedNodes();

    mutable std::vector<NodePtr<>> children_;
    Node* parent_ = nullptr;
    std::string name_;
    std::unique_ptr<Extra> extra_;  // what few nodes need
    const Shader* shader_ = nullptr;
    Vec2 position_;
    Vec2 anchor_;
    Vec2 scale_{1, 1};
    Size given_;
    mutable Size size_;
    float rotation_ = 0;
    int order_ = 0;
    int tag_ = 0;
    Color color_;
    Blend blend_ = Blend::Normal;
    bool grey_ : 1 = false;
    bool visible_ : 1 = true;
    bool running_ : 1 = false;
    bool dead_ : 1 = false;
    bool upright_ : 1 = false;
    bool touchable_ : 1 = false;
    bool swallows_ : 1 = true;
    bool touchedAnywhere_ : 1 = false;
    mutable bool unsorted_ : 1 = false;
    bool placedByParent_ : 1 = false;
    mutable bool sizeStale_ : 1 = false;
    bool needsLayout_ : 1 = false;
    bool needsLayoutBelow_ : 1 = false;
};

// Looks at a node that may go away meanwhile: a delayed answer, a download, an open pop-up.
template <class T = Node>
class NodeRef {
public:
    NodeRef() = default;
    NodeRef(T& node) : self_(node.self()), node_(&node) {}  // NOLINT: meant to convert

    T* get() const { return self_.expired() ? nullptr : node_; }
    T* operator->() const { return get(); }
    explicit operator bool() const { return !self_.expired(); }

private:
    std::weak_ptr<Node*> self_;
    T* node_ = nullptr;
};

// Frees what was removed. Once a frame, when no event is on its way.
void buryRemovedNodes();

// Whether something visible changed since the last question: a frame is drawn only when it did.
bool takeVisibleChange();

// Languages written from right to left mirror what layouts place.
void setRightToLeft(bool rightToLeft);
bool isRightToLeft();

// Fills the pointers with the nodes of these names, or throws and names all that are missing.
//
//     bindNodes(layout, {{"btn_upgrade", btn_upgrade}, {"lab_real_time", lab_real_time}});
class NodeBinding {
public:
    template <class T>
    NodeBinding(std::string_view name, T*& target)
        : name_(name), target_(&target), set_([](void* place, Node* node) {
              T* const found = dynamic_cast<T*>(node);
              *static_cast<T**>(place) = found;
              return found != nullptr;
          })
    {}
    bool bind(const Node& layout) const { return set_(target_, layout.find(name_)); }
    std::string_view name() const { return name_; }

private:
    std::string_view name_;
    void* target_;
    bool (*set_)(void* place, Node* node);
};
void bindNodes(const Node& layout, std::initializer_list<NodeBinding> bindings);

}  // namespace engine
