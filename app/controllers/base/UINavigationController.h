#pragma once

#include "app/controllers/base/MainView.h"
#include "app/controllers/base/UIViewController.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class TopLayer;

// The one stack of screens. While it holds some, it stands in its host, a layer of the main screen, and keeps touches
// from the city or the map; else it rests outside of the tree. It outlives scenes: a battle puts it aside, and the next
// main screen takes it back as it was.
class UINavigationController final : public Node {
public:
    UINavigationController();
    ~UINavigationController() override;

    // Makes gNavigationController; the main screen does it once.
    static void start();
    static void end();

    template <class Screen, class Deleter>
    Screen& pushViewController(std::unique_ptr<Screen, Deleter> screen, bool isRoot = false, std::string key = {})
    {
        Screen& pushed = *screen;
        push(NodePtr<UIViewController>(std::move(screen)), isRoot, std::move(key));
        return pushed;
    }
    template <class Screen, class... Args>
    Screen& pushNew(Args&&... args)
    {
        return pushViewController(std::make_unique<Screen>(std::forward<Args>(args)...));
    }
    void popViewControllerAnimated();        // unless the top screen holds it back
    void popToRootViewControllerAnimated();  // whatever the screens say

    void whenNobodyWrites(std::function<void()> then);  // at once, or as soon as the page that somebody writes on is left

    UIViewController* topViewController() const { return entries_.empty() ? nullptr : entries_.back().screen; }
    int GetLayerLength() const { return static_cast<int>(entries_.size()); }
    bool getLayerIsOpend(std::string_view key) const;

    void refreshParent(Node& host);  // where the stack stands while it holds screens
    void refreshView();              // stands there, or rests
    void detachFromScene();          // keeps every screen, for the time of a battle
    bool isAttached() const { return parent() != nullptr; }

    void SetTopTitle(const std::string& title);  // the top screen's from now on
    void addButton(const std::string& picture, std::function<void()> call = {});
    void setOptionVisible(bool visible);
    void gotoWorldMapPos(const tutorial::MapPointPB& tile);
    void gotoArmyPos(std::int64_t queueID);

    MainView* mainLayer = nullptr;  // while a main screen exists
    TopLayer* navigationBar = nullptr;

private:
    struct Entry {
        UIViewController* screen;
        NodePtr<UIViewController> covered;  // owns the screen while it isn't shown
        std::string key;
        std::function<void()> afterwards{};  // what had to wait for it
    };

    void push(NodePtr<UIViewController> screen, bool isRoot, std::string key);
    void cover(Entry& entry);
    void uncoverTop(int order);
    void showTopInBar();
    void buildBar();
    void onExit() override;

    std::vector<Entry> entries_;
    NodeRef<> host_;
    std::string barLanguage_;
};

inline UINavigationController* gNavigationController = nullptr;  // none before the main screen exists

namespace functionCommon {

void popToMain();                             // back to the city or the map
void whenNobodyWrites(std::function<void()> then);  // for whatever closes pages by itself
bool getLayerIsOpend(std::string_view key);   // is a screen open that was pushed under this key?

}
