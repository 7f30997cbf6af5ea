#pragma once

#include "app/battleModule/creature/ActorStage.h"
#include "app/battleModule/creature/CreatureVO.h"
#include "app/battleModule/creature/SkillActor.h"
#include "app/core/Camera.h"

#include <map>

class HeroFigure;

// A bare stage on which a skill can be played outside a battle: its middle is the middle of the screen, and a unit is about
// a pixel. Somebody whom nobody sees stands there and breathes the dragon's fire.
//
//     auto& stage = area.add<SkillEmptyLayer>();
//     auto& hero = stage.addCreatureByVO(vo);
//     stage.PlaySkillByID(stage, {.SkillName = "Storm", .g_index = vo->g_index, .targetVec = {foe}}, hurt, end);
class SkillEmptyLayer final : public Stage, public ActorStage {
public:
    SkillEmptyLayer();

    struct Request {
        std::string SkillName;
        int g_index = 0;  // who casts
        std::vector<int> targetVec{};
        int id = 0;
    };
    SkillActor& PlaySkillByID(ActorStage& player, Request request, std::function<void()> hurt, std::function<void()> end);

    Node& ground() override { return *this; }
    Node& addToNode(Node& node, NodePtr<> creature, int order = 0);
    void removeFromNode(Node& creature) { removeCreature(creature); }
    // Flat things over the stage.
    Node& addWidget(NodePtr<> widget, int order = 0) { return addChild(std::move(widget), order); }
    static void removeWidget(Node& widget) { widget.remove(); }

    HeroFigure& addCreatureByVO(std::shared_ptr<CreatureVO> vo);
    HeroFigure* getPlayerByIndex(int uid) const;
    const std::map<int, NodeRef<HeroFigure>>& getPlayerMap() const { return player_map_; }
    void removePlayer(int uid);

private:
    Camera camera_;
    std::map<int, NodeRef<HeroFigure>> player_map_;
};
