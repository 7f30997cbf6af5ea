#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/city/scene/CityHost.h"
#include "app/views/guide/GuideOverlay.h"
#include "engine/base/Scheduler.h"

#include <vector>

class MainCityLayer;

// The opening film: how the dragon came over the city that the player is about to rebuild. It plays once on a device, before
// the first look at the own city, and can be skipped at any moment.
class MovieLayer final : public Node, public CityHost {
public:
    MovieLayer();
    ~MovieLayer() override;

    void initNavigationController(std::string_view) override {}
    void initNavigationController(engine::NodePtr<UIViewController>) override;
    void popUp(std::function<NodePtr<>()>) override {}
    bool isMovie() const override { return true; }

private:
    struct Step {
        Duration time;
        std::function<void()> begin;
    };
    std::vector<Step> script();
    void next();
    void finish();

    void showPreface();
    void showPrefaceText(int number);
    void showPrefacePicture(int number);
    void showDragon();
    void showCity();
    void beginFire();
    void flyOver(int flight);
    void say(int model, int line);
    void fight(std::string_view battle);
    void cover(bool isDark);

    void addCity();
    void removeCity();

    std::vector<Step> steps_;
    std::size_t step_ = 0;
    Listener timer_;
    ObjectId ownCity_;
    NodeRef<> stage_;  // what is being shown: the preface, the city or a fight
    MainCityLayer* city_ = nullptr;
    Node& curtain_;
    GuideOverlay& speech_;
};
