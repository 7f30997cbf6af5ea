#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>
#include <string>
#include <string_view>

// One scene fills the screen at a time; windows, tips and clouds stand in it and go with it.
namespace app {

void enterScene(std::string_view name);
const std::string& currentScene();

// Beside a scene's class, in its .cpp.
struct SceneKind {
    SceneKind(std::string name, std::function<NodePtr<>()> make);
};

// Beside the class of the layer that fills a scene, in its .cpp:
//
//     const app::SceneLayer main{"MainScene", [] { return std::make_unique<MainLayer>(); }};
struct SceneLayer {
    SceneLayer(std::string scene, std::function<NodePtr<>()> make);
};
NodePtr<> makeSceneLayer(std::string_view scene);
void replaySceneLayer(Node& layer);  // the same once more, in its place: a battle's record seen again

}
