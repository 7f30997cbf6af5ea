#pragma once

#include "app/constant/DrawingOrder.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/constant/ObjectId.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace NCLogin {
class LoginPB;
class LoginRolePB;
}

// Something gained, as the player is told of it.
struct Gain {
    int objectid;
    std::int64_t count;
    bool liesInLetter = false;  // until the player takes it out
};

// A small window with a text and one button, or two.
struct TipWindow {
    std::string title{};
    std::string content{};
    std::string btnTitle{};  // the window's own if empty
    std::function<void()> callback{};
    bool needCloseCallback = false;  // `callback` answers every way of closing the window
    bool hideCloseBtn = false;
    int errcode = 0;
    std::chrono::seconds time{};     // counts down in the text; the window stays
    int order = SceneOrder::Order_Error;
    bool closesItself = false;

    bool asks = false;                  // two buttons: `callback` answers "Confirm",
    std::function<void()> refused{};  // and this one "Cancel"
};

// A line at the bottom of the screen. What it is about depends on its type:
//
// GetItem                          gains
// SkillUp                          objectID, value: the new level
// ChangeName                       objectID of what it took, name
// CityMove                         objectID of what it took, place
// AllianceHelp                     value: a QueueType
// AllianceHelpBK                   value: the helper's portrait, name
// HeroExp, PrayExp                 objectID of what was used, value: the experience, name of the hero
// VIP_EXP                          value, levels gained with it
// HeroRevive, HeroFreed            objectID, name
// Favorites, Extortion, Absence    name
// News, Alarm                      name, value: the lord whom it is about, place: whoever looks there needn't be told.
// All others                       objectID, or nothing
struct Toast {
    InfoType type;
    int objectID = 0;
    std::int64_t value = 0;
    int levels = 0;
    std::string name{};
    std::vector<Gain> gains{};
    struct Place {
        int k, x, y;
    } place{};
    std::string screen{};            // where a tap leads
    std::function<bool()> isOver{};  // toasts wait for each other: nobody is told what he has dealt with meanwhile
};

// `Screens` shows at once what the game below the screens asks for. They stand behind it while they exist; without
// them, as in a test of models, nothing is shown.
class Screens {
public:
    virtual ~Screens() = default;

    // A tip on the screen, for a caller that may want to take it back.
    class ShownTip {
    public:
        virtual ~ShownTip() = default;  // leaves the window where it is
        virtual bool isShown() const = 0;
        virtual void close() = 0;  // without calling back
    };
    virtual std::shared_ptr<ShownTip> showTip(const TipWindow&) { return nullptr; }
    virtual void showToast(const Toast&) {}
    virtual void stopToasts() {}

    virtual void startLoading(const std::string& /*text*/, std::optional<int> /*percent*/ = {}) {}
    virtual void stopLoading() {}
    virtual void startWaiting() {}
    virtual void showClouds() {}
    virtual void hideClouds() {}

    virtual void enterScene(const std::string& /*name*/) {}
    virtual void popToRootViewController() {}
    virtual void openRecharge() {}

    // Several roles on one server: `chosen` hears which one, once.
    virtual void chooseRole(const NCLogin::LoginPB&, std::function<void(const NCLogin::LoginRolePB&)> /*chosen*/) {}

    // The pictures that every screen needs. `done` comes unless the loading is stopped.
    using Progress = std::function<void(int loaded, int total)>;
    virtual void loadStartTextures(std::function<void()> done, Progress /*progress*/ = {}) { done(); }
    virtual void stopLoadingTextures() {}

    virtual void playSound(std::string_view /*key*/) {}
};

Screens& screens();
void useScreens(Screens* screens);  // nullptr: none any more
