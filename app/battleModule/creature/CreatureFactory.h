#pragma once

#include "app/battleModule/creature/CreatureVO.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <span>

// A creature is what every node of the factory is beside its looks.
class Creature {
public:
    virtual ~Creature() = default;

    void setVO(std::shared_ptr<CreatureVO> vo) { vo_ = std::move(vo); }
    const std::shared_ptr<CreatureVO>& getVO() const { return vo_; }
    int get_g_index() const { return vo_ ? vo_->g_index : 0; }
    void setPlayer(Node* player) { player_ = player ? NodeRef<>{*player} : NodeRef<>{}; }
    Node* getPlayer() const { return player_.get(); }  // the stage or the screen that it belongs to

private:
    std::shared_ptr<CreatureVO> vo_;
    NodeRef<> player_;
};

// Makes whoever and whatever stands on a stage, by the name of its kind:
//
//     auto vo = CreatureVO::get("hero");
//     vo->personCate = PerCate_Hero;
//     auto& hero = CreatureFactory::add<HeroFigure>(ground, "hero", vo, this, "10004");
//
// `configName` is the figure, the particles, the effect or the picture; without it, that has the kind's name.
namespace CreatureFactory {

// Throws for a kind that nobody knows.
NodePtr<> createCreature(std::string_view kind, std::shared_ptr<CreatureVO> vo = {}, Node* player = nullptr, std::string_view configName = {});
std::span<const std::string_view> kinds();

template <class T = Node>
T& add(Node& parent, std::string_view kind, std::shared_ptr<CreatureVO> vo = {}, Node* player = nullptr, std::string_view configName = {})
{
    return dynamic_cast<T&>(parent.addChild(createCreature(kind, std::move(vo), player, configName)));
}

}
