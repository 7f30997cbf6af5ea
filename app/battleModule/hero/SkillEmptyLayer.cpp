/*
 * Puts a camera, an unseen creature and its skill on an otherwise empty screen, and lets others
 * add heroes and play further skills there. The constructor fills the stage and starts the first
 * skill at once. Heroes are entered in a map by their uid, through which they are found and
 * removed.
 */
#include "app/battleModule/hero/SkillEmptyLayer.h"

#include "app/battleModule/creature/CreatureFactory.h"
#include "app/battleModule/hero/HeroFigure.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/ScreenList.h"

namespace {

const ListedScreens skillEmptyLayer{[](ScreenList& list) {
    list.add<SkillEmptyLayer>("SkillEmptyLayer", [] {
        auto layer = std::make_unique<SkillEmptyLayer>();
        // The callback holds a bare pointer, so it must not outlive the layer, which itself keeps
        // what the registration returns.
        layer->keep(gViewEvent.addBackSecondEventView([layer = layer.get()] { layer->remove(); }));
        return layer;
    });
}};

}

SkillEmptyLayer::SkillEmptyLayer() : camera_(*this, {.pos = {0, 0, 1000}, .target = {}})
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    const auto vo = CreatureVO::get("baseNode");
    addCreature(CreatureFactory::createCreature("emptyNode", vo));
    // Caster and target are the same index: the unseen creature is its own target.
    PlaySkillByID(*this, {.SkillName = "FireDaroon", .g_index = vo->g_index, .targetVec = {vo->g_index}}, {}, {});
}

SkillActor& SkillEmptyLayer::PlaySkillByID(ActorStage& player, Request request, std::function<void()> hurt, std::function<void()> end)
{
    auto& skill = dynamic_cast<SkillActor&>(addCreature(CreatureFactory::createCreature("animationNode", CreatureVO::get("baseNode"))));
    skill.initBaseCreateSkill(
        {.BattlePlayer = &player,
         .SkillID = request.id,
         .SkillName = std::move(request.SkillName),
         .TriggerID = request.g_index,
         .TargetID = std::move(request.targetVec),
         .hurt = std::move(hurt),
         .SkillEnd = [this, &skill, end = std::move(end)] {
             // The skill leaves the stage before end is called, so end must not touch the
             // reference that was returned.
             removeActor(skill);
             if (end)
                 end();
         }});
    skill.Star();
    return skill;
}

Node& SkillEmptyLayer::addToNode(Node& node, NodePtr<> creature, int order)
{
    Node& added = node.addChild(std::move(creature), order);
    addActor(added);
    return added;
}

HeroFigure& SkillEmptyLayer::addCreatureByVO(std::shared_ptr<CreatureVO> vo)
{
    // Both are read before vo is moved away below.
    const int uid = vo->uid;
    const std::string model = std::to_string(vo->modelID);
    auto& hero = dynamic_cast<HeroFigure&>(addCreature(CreatureFactory::createCreature("hero", std::move(vo), this, model)));
    // A second hero with the same uid takes over the entry.
    player_map_.insert_or_assign(uid, NodeRef<HeroFigure>{hero});
    return hero;
}

HeroFigure* SkillEmptyLayer::getPlayerByIndex(int uid) const
{
    const auto found = player_map_.find(uid);
    return found == player_map_.end() ? nullptr : found->second.get();
}

void SkillEmptyLayer::removePlayer(int uid)
{
    // The hero goes first, since he is found through the entry that is erased next.
    if (HeroFigure* const hero = getPlayerByIndex(uid))
        removeCreature(*hero);
    player_map_.erase(uid);
}
