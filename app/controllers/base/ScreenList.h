#pragma once

#include "app/controllers/base/UIViewController.h"
#include "engine/base/Enrol.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

// All screens and windows by their names. Each feature lists its own, beside their classes:
//
//     const ListedScreens bag{[](ScreenList& list) {
//         list.add<BagController>("BagController");
//         list.add<GiftWindow>("GiftWindow", [] { return std::make_unique<GiftWindow>(someGift); });
//     }};
//
// Buttons, tasks and the server open screens by these names. A test opens every entry in all sizes and languages, so
// what needs arguments is listed with a typical example.
class ScreenList {
public:
    template <class View>
    void add(std::string name, std::function<std::unique_ptr<View>()> make = std::make_unique<View>)
    {
        Entry entry{std::is_base_of_v<UIViewController, View>, [make = std::move(make)] { return NodePtr<>(make()); }};
        enrol(entries_, std::move(name), std::move(entry), "screens");
    }

    bool has(std::string_view name) const { return entries_.contains(name); }
    bool isScreen(std::string_view name) const;  // else it is a window
    NodePtr<> make(std::string_view name) const;
    std::vector<std::string> names() const;

private:
    struct Entry {
        bool isScreen;
        std::function<NodePtr<>()> make;
    };
    const Entry& entry(std::string_view name) const;

    std::map<std::string, Entry, std::less<>> entries_;
};

ScreenList& screenList();

struct ListedScreens {
    explicit ListedScreens(void (*list)(ScreenList&)) { list(screenList()); }
};

namespace functionCommon {

// Shows a listed screen or window; a screen that is open already stays as it is.
void openListed(std::string_view name);

}
