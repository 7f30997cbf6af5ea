#include "app/controllers/base/ScreenList.h"

#include "app/controllers/base/UINavigationController.h"
#include "app/util/Windows.h"
#include "engine/base/Missing.h"

#include <stdexcept>

ScreenList& screenList()
{
    static ScreenList list;
    return list;
}

const ScreenList::Entry& ScreenList::entry(std::string_view name) const
{
    const auto found = entries_.find(name);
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
    if (!gNavigationController || getLayerIsOpend(name))
        return;
    NodePtr<UIViewController> screen(static_cast<UIViewController*>(screenList().make(name).release()));
    gNavigationController->pushViewController(std::move(screen), false, std::string(name));
}
