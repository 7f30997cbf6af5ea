#pragma once

#include "app/constant/WhoSpeaks.h"
#include "app/views/WindowView/WindowFigure.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/using.h"

#include <string>
#include <string_view>

// A window over the dimmed scene. Its close button, a tap beside it and the back key all end in closeWindow(); but a tap
// beside it doesn't throw away what the player has written in it.
//
//     openWindow<BoomWindow>();
//
// The size classes say how high it is: "Full", "Large", "Medium", "Small", "MostSmall".
class WindowBase : public Node {
public:
    explicit WindowBase(const std::string& title = {}, std::string_view wType = "Small");

    void setWindowTitle(const std::string& title);
    // Puts a widget into the window; one that doesn't say where it stands goes to that place.
    template <class Widget, class Deleter>
    Widget& addToWindow(std::unique_ptr<Widget, Deleter> widget, int order = 0)
    {
        return view_->addChild(std::move(widget), order);
    }
    template <class Widget, class Deleter>
    Widget& addToWindowCenter(std::unique_ptr<Widget, Deleter> widget, int order = 0)
    {
        widget->setPlacement({.middleX = true, .middleY = true});
        return addToWindow(std::move(widget), order);
    }
    template <class Widget, class Deleter>
    Widget& addToWindowTop(std::unique_ptr<Widget, Deleter> widget, int order = 0)
    {
        widget->setPlacement({.top = 0, .middleX = true});
        return addToWindow(std::move(widget), order);
    }
    template <class Widget, class Deleter>
    Widget& addToWindowBottom(std::unique_ptr<Widget, Deleter> widget, int order = 0)
    {
        widget->setPlacement({.bottom = 0, .middleX = true});
        return addToWindow(std::move(widget), order);
    }
    Size getViewSize() const { return view_->size(); }
    // A speaker, or what the window is about, stands above it. A person only does where there is room for both; a thing, which
    // leaves its place inside, always: a window that scrolls is lower for it.
    void setSpeaker(std::string_view portrait);  // "portrait_goblin"; empty: nobody
    void setHero(int hero);
    void setThing(int object);
    template <class Widget, class Deleter>
    Widget& setThing(std::unique_ptr<Widget, Deleter> thing, float side = 144)
    {
        Widget& shown = *thing;
        figure_.showThing(std::move(thing), side);
        place();
        return shown;
    }
    void setChest(std::string_view picture);
    void fitTo(float contentHeight);  // as high as the content needs, whatever the size class; the screen is the limit
    Node& view() { return *view_; }

    virtual void closeWindow();
    void HideCloseBtn() { btn_top_close->setVisible(false); }
    void forbidEdgeClose();  // a tap beside it does nothing
    virtual bool canClose() const;  // otherwise than by a button in it: the back key asks

    void addRedDrapery();

protected:
    void onEnter() override;

    Node* panel_window = nullptr;
    Node* close_view = nullptr;  // all that lies beside the window
    Button* btn_top_close = nullptr;
    Label* lab_window_title = nullptr;

private:
    float most() const;  // as high as it may be
    float freeHeight() const;
    float shownRise() const;  // of the figure
    float roomToMove() const;
    void place();
    static void coverOthers();

    Node* view_ = nullptr;
    WindowFigure figure_;
    float way_ = 0;  // out of the way of a finger
    bool isCovered_ = false;
};
