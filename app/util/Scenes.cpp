/*
 * Keeps makers of scenes and of their layers by name, and builds from them when a scene is entered
 * or its layer is replayed. The constructors of SceneKind and SceneLayer fill the two maps.
 */
#include "app/util/Scenes.h"

#include "engine/base/Enrol.h"
#include "engine/node/Screen.h"

#include <map>
#include <stdexcept>

namespace {

using Makers = std::map<std::string, std::function<NodePtr<>()>, std::less<>>;

Makers& scenes()
{
    // Made on first use, so that a SceneKind constructed during static initialisation in another
    // .cpp finds the map ready.
    static Makers all;
    return all;
}

Makers& layers()
{
    static Makers all;
    return all;
}

std::string current;

NodePtr<> make(const Makers& makers, std::string_view name)
{
    const auto found = makers.find(name);
    if (found == makers.end())
        throw std::logic_error("nothing is there for " + std::string{name});
    return found->second();
}

} // namespace

void app::enterScene(std::string_view name)
{
    // Set before the maker runs, so that whatever is built in it already reads the new name.
    current = name;
    screen().enterScene(make(scenes(), name));
}

const std::string& app::currentScene()
{
    return current;
}

app::SceneKind::SceneKind(std::string name, std::function<NodePtr<>()> makeScene)
{
    enrol(scenes(), std::move(name), std::move(makeScene), "scenes");
}

app::SceneLayer::SceneLayer(std::string scene, std::function<NodePtr<>()> makeLayer)
{
    enrol(layers(), std::move(scene), std::move(makeLayer), "layers");
}

NodePtr<> app::makeSceneLayer(std::string_view scene)
{
    return make(layers(), scene);
}

void app::replaySceneLayer(Node& layer)
{
    // Parent and order are read before remove(), after which the layer may be gone.
    Node& place = *layer.parent();
    const int order = layer.order();
    layer.remove();
    place.addChild(makeSceneLayer(current), order);
}
