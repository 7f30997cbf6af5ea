/*
 * Sets up the global engine services, texts and managers around an empty scene that holds the
 * stack of screens, and takes them down again. Time moves only through wait(), as the scheduler's
 * clock is virtual.
 */
#pragma once

#include "net/LNetCenter.h"

#include "app/config/Text.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ModuleMgr.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Play.h"

// An empty scene with the stack of screens in it, and managers who own nothing.
class TestFrame {
public:
    explicit TestFrame(Size size = Screen::designSize) : engine_(size)
    {
        useTexts([](std::string_view key) { return textOf(key); });
        speak("en_us");
        gModuleMgr.init(net_);
        functionCommon::guardTaps();
        scene_ = &screen().enterScene(std::make_unique<Node>());
        host_ = &scene_->add<Node>();
        host_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        host_->setOrder(MainLayerOrder::Main_Navigation);
        UINavigationController::start();
        gNavigationController->refreshParent(*host_);
    }
    ~TestFrame()
    {
        // The stack ends first, while the screen that holds its host node still exists.
        UINavigationController::end();
        useScreen(std::make_unique<Screen>());
        gModuleMgr.clear();
        speak("en_us");
    }

    static void speak(std::string_view language)
    {
        setLocale(language);
        setRightToLeft(language == "arab");
    }
    void wait(Duration span)
    {
        scheduler().advance(span);
        // Ends the frame after the timers have run, so it covers what they changed.
        screen().endFrame();
    }

    UINavigationController& stack() { return *gNavigationController; }
    Node& host() { return *host_; }

private:
    // The first member, so that its constructor puts the services in place before net_ and play
    // ask for the scheduler and the screen.
    struct FreshEngine {
        explicit FreshEngine(Size size)
        {
            useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
            usePreferences(std::make_unique<Preferences>(":memory:"));
            useScreen(std::make_unique<Screen>(size));
        }
    } engine_;
    // Hands out no pipe, so nothing is ever connected.
    LNetCenter net_{[](const std::string&, int) { return std::unique_ptr<Pipe>(); }, scheduler()};
    Node* scene_ = nullptr;
    Node* host_ = nullptr;

public:
    Play play{screen()};
};
