#pragma once

#include "app/views/city/scene/MainCityAnime.h"
#include "engine/sound/Speaker.h"
#include "engine/using.h"
#include "engine/widget/Image.h"
#include "engine/widget/ScrollView.h"

#include <array>
#include <optional>
#include <vector>

// The talk of the patrol's leader: a node over his head that shows itself when there is something to say. Whoever makes
// it adds a MakerOf<PatrolTalk>.
struct PatrolTalk {};

// Life in the city that asks nothing of the player: people and beasts, the patrol, clouds, an eagle, water and fires.
// In the opening film also a dragon.
class CityLife {
public:
    CityLife(Node& scene, ScrollView& view, bool isMovie);
    ~CityLife();

    void setBurning(bool isBurning);  // a red glow, and people who fight instead of walking
    bool isBurning() const { return isBurning_; }
    void addSceneFireEx();            // the film's fires before the whole scene
    void addSoldierDeadMovie();

    struct Flight {
        Seconds time{9};
        std::optional<Vec2> pos{};
        std::optional<Vec2> targetPos{};  // nothing: it stays
        float rotation = 0;
    };
    void showDargon(const Flight& flight);

private:
    void addFarLand(ScrollView& view);
    void addClouds(ScrollView& view);
    void addTestModels();
    void addShip();
    void addSoldierLayer();
    void runArmyAction();
    void addCityPeople();
    void addCityPeopleBattle();
    void soldierDead();
    void addSharderEffect();
    void emptyHosts();

    Node& scene_;
    Node& ground_;
    Node& sky_;
    bool isMovie_;
    std::array<Walker*, 4> cityArmy_{};
    std::vector<NodeRef<>> walkers_;
    bool isBurning_ = false;
    NodeRef<> redsp_;
    NodeRef<> firedArmature_;
    NodeRef<Figure> actorDargon_;
    NodeRef<Image> dargonBlack_;
    int wings_ = engine::Speaker::nothing;  // they sound as long as the dragon flies
    Listener landing_;
    Listener timerBattle_;
};
