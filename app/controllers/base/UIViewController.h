#pragma once

#include "app/constant/WhoSpeaks.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>
#include <string>
#include <string_view>

class UINavigationController;

// A screen. It covers the display below the title bar and lives on the one stack of screens, which calls its hooks:
//
// pushed        viewDidLoad, onEnter
// covered       onExit; its timers and listeners go on
// uncovered     onEnter, refreshViewdata
// taken away    onExit, onCleanup
//
// Its constructor builds it and binds its nodes; viewDidLoad listens and shows everything for the first time.
class UIViewController : public Node {
public:
    UIViewController();

    // The title bar while this screen is on top.
    std::string title;
    bool hasMoreInfo = false;             // the information button, which calls btnMoreInfoCallback
    bool needShowManagementList = false;  // the same with the picture of a list
    bool isShowOption = false;            // the screen's own button, if it has one
    struct OwnButton {
        std::string picture;
        std::function<void()> tap;
    } ownButton{};  // addButton of the stack sets and shows it
    bool isChangeZOrder = true;           // covers the main screen's bottom bar
    std::string speaker{WhoSpeaks::steward};  // in the questions and notices above it; empty: nobody
    bool showsLand = false;               // city or map are seen behind it
    // Asks the player before a pop: popConfirmExitWin clears this and calls what it was given.
    bool isConfirmExit = false;

    UINavigationController* navigationController = nullptr;
    UIViewController* parentViewController = nullptr;  // the screen below

    virtual void viewDidLoad() {}
    virtual void refreshViewdata() {}
    virtual void btnMoreInfoCallback() {}
    virtual bool stepBack() { return false; }  // whether the way back stays on this screen
    virtual bool isWriting() const { return false; }  // the player is, and wants to end his sentence
    virtual void popConfirmExitWin(std::function<void()> goOn)
    {
        isConfirmExit = false;
        goOn();
    }

    // Calls refreshViewdata when the manager has told of a change: once, after everything that is being said now. Between
    // two messages of one turn a screen would meet half a change.
    template <class Manager>
    void redrawOn(Manager& manager)
    {
        keep(manager.addModuleEventListener([this] { redrawLater(); }));
    }
    void redrawLater();

private:
    Listener redraw_;
};
