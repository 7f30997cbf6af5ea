#pragma once

#include "app/models/base/ModuleMgr.h"
#include "app/models/base/Patience.h"
#include "engine/base/Signal.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

// The first data load after a login: when everything owned is here, it asks each enrolled manager for its first data, and
// announces once that the game can begin.
class DataLoadMgr {
public:
    // Beside a manager's class, in its .cpp. The manager answers with event_initnotice{name}. Nothing waits for a manager
    // that doesn't exist.
    template <class Manager>
    struct FirstData {
        FirstData(std::string name, void (Manager::*request)())
        {
            awaited().push_back({std::move(name), [request] { (gModuleMgr.sharedMgr<Manager>().*request)(); }});
        }

    private:
        ModuleMgr::StartsWithGame<Manager> starts_;
    };

    DataLoadMgr();
    void Refresh();
    void askAgain();  // a new day is a new login, but nobody waits for these answers

    engine::Signal<> GAMEDATAREADY;

private:
    struct Awaited {
        std::string name;
        std::function<void()> request;
    };
    static std::vector<Awaited>& awaited();

    void requestMissing();
    void onAnswer(const std::string& moduleName);
    void announceWhenReady();

    bool isinit_ = true;                  // false once it is announced
    std::map<std::string, bool> mstate_;  // true: has answered
    Patience patience_;
    engine::Listener askingAgain_;
    std::vector<engine::Listener> listeners_;
};

DataLoadMgr& dataLoadMgr();
