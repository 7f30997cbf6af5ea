#pragma once

#include "engine/stage/Stage.h"
#include "engine/using.h"

#include <functional>
#include <string>
#include <vector>

class ActorStage;

// One cast of a skill: its effect plays on each of its targets, and whoever waits hears of its blow and of its end. After
// that nothing is left of what it made.
class SkillActor : public Body {
public:
    struct Record {
        ActorStage* BattlePlayer = nullptr;
        int SkillID = 0;
        std::string SkillName{};
        int TriggerID = 0;             // who casts, by his number on the stage
        std::vector<int> TargetID{};   // nobody: himself
        std::function<void()> hurt{};
        std::function<void()> SkillEnd{};
    };
    void initBaseCreateSkill(Record record) { record_ = std::move(record); }
    void Star();
    void removeAllActor();
    bool isOver() const { return isOver_; }

private:
    void add(Node& target);

    Record record_;
    std::vector<NodeRef<>> made_;
    bool isOver_ = false;
};
