#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

#include <string>
#include <vector>

// A storm to put behind a login screen: slow clouds, lightning at changing places, a far glow now and then, and the mage who
// calls it all. The game-gallery shows it.
class LoginAnimation final : public Node {
public:
    LoginAnimation();
    void stopTimer() { timers_.clear(); }

private:
    struct Place {
        Vec2 position;
        Vec2 scale;
        float rotation;
        float opacity;
    };
    std::vector<Place> takePlaces(const std::string& name);
    void addCaller();
    void strike(const std::string& bolt, std::vector<Place>& places, std::size_t count);
    void updateSkyLight();

    Node* cloud = nullptr;
    Node* img_anime = nullptr;
    Node* glow1 = nullptr;
    Node* glow2 = nullptr;
    std::vector<Place> near_;
    std::vector<Place> far_;
    std::vector<Listener> timers_;
};
