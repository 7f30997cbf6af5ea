#pragma once

#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/using.h"

#include <string>
#include <string_view>

// A window over the dimmed scene. Its close button, a tap beside it and the back key all end in closeWindow(); but a tap
// beside it doesn't throw away what the player has written in it.
//
//     functionCommon::addWidgetToCurWindow(std::make_unique<BoomWindow>());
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
    Node* view_ = nullptr;
};
