#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/city/scene/CityHost.h"
#include "app/views/guide/GuideMovie.h"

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
    static std::vector<MovieStep> script();
    void movieCallback(const MovieParam& param);
    void enterMainScene();

    void showPreface();
    void showDialoguePreface();
    void showPrefaceText(int number);
    void showPrefacePicture(int number);
    void showDragon();
    void showCity();
    void beginFire();
    void flyOver(int flight, Duration time);
    void fight(std::string_view battle);

    void addCity();
    void removeCity();

    ObjectId ownCity_;
    NodeRef<> stage_;  // what is being shown: the preface, the city or a fight
    MainCityLayer* city_ = nullptr;
    Node& blocker_;  // nothing below can be touched
    GuideMovie& film_;
};
