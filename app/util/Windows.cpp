/*
 * Finds the node that windows hang in, the running scene or else the root, and removes windows in
 * bulk, either the remembered ones or those at the window order.
 */
#include "app/util/Windows.h"

#include "engine/node/Pace.h"

#include <utility>
#include <vector>

namespace functionCommon {

namespace {

std::vector<NodeRef<>> remembered;

}

Node& currentWindowLayer()
{
    engine::wakeUp();
    Node* const scene = screen().scene();
    return scene ? *scene : screen().root();
}

void rememberWindow(Node& window)
{
    remembered.emplace_back(window);
}

void cleanWindow()
{
    for (const NodeRef<>& window : std::exchange(remembered, {}))
        if (window)
            window->remove();
}

void closeWindows()
{
    // Gathered first, because removing a child while walking children() would change the list
    // under the loop.
    std::vector<NodeRef<>> windows;
    for (const auto& child : currentWindowLayer().children())
        if (child->order() == SceneOrder::Order_Window)
            windows.emplace_back(*child);
    for (const NodeRef<>& window : windows)
        if (window)
            window->remove();
}

}
