#include "app/util/Windows.h"

#include "engine/node/Action.h"
#include "engine/node/Pace.h"
#include "engine/widget/ColorLayer.h"

#include <utility>
#include <vector>

namespace functionCommon {

namespace {

using namespace std::chrono_literals;

constexpr float dimmedOpacity = 150.0f / 255;

struct Dimming {
    NodeRef<> panel;
    NodeRef<> layer;
};

std::vector<NodeRef<>> remembered;
std::vector<Dimming> dimmings;

NodeRef<> takeDimming(const Node& panel)
{
    const auto found = std::ranges::find_if(dimmings, [&](const Dimming& each) { return each.panel.get() == &panel; });
    if (found == dimmings.end())
        return {};
    const NodeRef<> layer = found->layer;
    dimmings.erase(found);
    return layer;
}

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

void addBlackBackground(Node& panel)
{
    auto layer = std::make_unique<ColorLayer>(Color::hex(0x000000), screen().size());
    layer->setTouchable(true);
    layer->setOpacity(0);
    Node& added = addWidgetToCurWindow(std::move(layer), panel.order() - 1);
    added.run(fadeTo(500ms, dimmedOpacity));
    dimmings.push_back({NodeRef<>(panel), NodeRef<>(added)});
}

void RemoveBlackBackground(Node& panel)
{
    if (const NodeRef<> layer = takeDimming(panel))
        layer->run(sequence(fadeOut(200ms), removeSelf()));
}

}
