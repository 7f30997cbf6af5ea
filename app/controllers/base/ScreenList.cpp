/*
 * Keeps the screens and windows that features have listed and opens them by name. openListed()
 * makes a new window at each call, but a screen that is already open is uncovered by comeBackTo()
 * instead of being made twice. For that, openedScreens remembers the last screen made under each
 * name, without owning it.
 */
#include "app/controllers/base/ScreenList.h"

#include "app/controllers/base/UINavigationController.h"
#include "app/util/Windows.h"
#include "engine/base/Missing.h"

#include <functional>
#include <map>
#include <stdexcept>

namespace {

std::map<std::string, engine::NodeRef<UIViewController>, std::less<>> openedScreens;

// A screen that others cover is shown again. They are left one by one, as by the back key: one with unsent words asks first.
void comeBackTo(std::string_view name)
{
    const auto wanted = openedScreens.find(name);
    if (wanted == openedScreens.end() || !wanted->second)
        return;
    while (gNavigationController->GetLayerLength() > 1 && gNavigationController->topViewController() != wanted->second.get()) {
        const int before = gNavigationController->GetLayerLength();
        gNavigationController->popViewControllerAnimated();
        // Nothing was closed, as when a screen asks first. Without this the loop would go on
        // forever.
        if (gNavigationController->GetLayerLength() == before)
            return;
    }
}

} // namespace

ScreenList& screenList()
{
    // Created at the first call, so that ListedScreens objects in other .cpp files can add to it
    // during static initialization, in whatever order they run.
    static ScreenList list;
    return list;
}

const ScreenList::Entry& ScreenList::entry(std::string_view name) const
{
    const auto found = entries_.find(name);
    // An unknown name is an error of the caller here; openListed() asks has() first and reports it
    // instead.
    if (found == entries_.end())
        throw std::out_of_range("no feature lists a screen named " + std::string(name));
    return found->second;
}

bool ScreenList::isScreen(std::string_view name) const
{
    return entry(name).isScreen;
}

NodePtr<> ScreenList::make(std::string_view name) const
{
    return entry(name).make();
}

std::vector<std::string> ScreenList::names() const
{
    std::vector<std::string> names;
    for (const auto& [name, entry] : entries_)
        names.push_back(name);
    return names;
}

void functionCommon::openListed(std::string_view name)
{
    if (!screenList().has(name))
        return engine::reportMissing("screen", name);
    if (!screenList().isScreen(name)) {
        addWidgetToCurWindow(screenList().make(name));
        return;
    }
    if (!gNavigationController)
        return;
    if (getLayerIsOpend(name))
        return comeBackTo(name);
    // The cast holds because add() sets isScreen just for classes derived from UIViewController.
    // Ownership passes from one pointer to the other.
    NodePtr<UIViewController> screen(static_cast<UIViewController*>(screenList().make(name).release()));
    openedScreens[std::string(name)] = engine::NodeRef<UIViewController>(*screen);
    gNavigationController->pushViewController(std::move(screen), false, std::string(name));
}
