/*
 * Turns the name of a kind into a node that is a Creature as well. A table pairs each name with a
 * maker; createCreature() finds the maker, calls it with the record and the name of the look, and
 * then gives the node its record, its number and its player. Several names share a maker, so the
 * kind settles how a node is built and the config name what it shows.
 */
#include "app/battleModule/creature/CreatureFactory.h"

#include "app/battleModule/creature/SkillActor.h"
#include "app/battleModule/hero/HeroFigure.h"
#include "app/battleModule/troop/BaseLegion.h"
#include "app/constant/HBattleWholeDefine.h"
#include "app/core/Actor3d.h"
#include "app/core/ChapterFigure.h"
#include "app/core/Shaders.h"
#include "engine/Canvas.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Streak.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

using namespace std::chrono_literals;

namespace {

// Joins a shape and a Creature in one object. createCreature() casts across from the node to the
// Creature, which would throw std::bad_cast for a maker whose node isn't wrapped in this.
template <class Shape>
class Made final : public Shape, public Creature {
public:
    using Shape::Shape;
};

// Whoever has a look for the other side wears it there.
std::string figureOf(const CreatureVO& vo, const std::string& name)
{
    // The red look counts only if it has a "stand" motion: "10004" becomes "10004_red" then, and
    // stays "10004" otherwise.
    return vo.wearsRed() && pictures().motion(name + "_red", "stand") ? name + "_red" : name;
}

// The shadow is a template argument, not a parameter, so that both variants fit the table as plain
// function pointers.
template <bool hasShadow = true>
NodePtr<> actor(const CreatureVO& vo, const std::string& name)
{
    return std::make_unique<Made<Actor3d>>(figureOf(vo, name), hasShadow);
}

NodePtr<> particles(const CreatureVO&, const std::string& name)
{
    return std::make_unique<Made<Particles>>(name);
}

NodePtr<> empty(const CreatureVO&, const std::string&)
{
    return std::make_unique<Made<Body>>();
}

NodePtr<> skill(const CreatureVO&, const std::string&)
{
    return std::make_unique<Made<SkillActor>>();
}

NodePtr<> legion(const CreatureVO& vo, const std::string&)
{
    // A record that leaves showNum at 0 still gets 4 figures, while 5 stays 5.
    constexpr int fewest = 4;
    return std::make_unique<Made<BaseLegion>>(
        vo.id, vo.hp, !vo.wearsRed(), std::max(vo.showNum, fewest), vo.camp == CreatureVODefine::CAMP_ATTACK, vo.rows, vo.leader);
}

NodePtr<> hero(const CreatureVO& vo, const std::string& name)
{
    using Kind = HeroFigure::Kind;
    const Kind kind =
        vo.personCate == HBattleWholeDefine::PerCate_Hero ? Kind::Hero
        : vo.personCate == HBattleWholeDefine::PerCate_MonsterBoss
            ? Kind::Captain
            : Kind::Creature;
    return std::make_unique<Made<HeroFigure>>(figureOf(vo, name), kind, !vo.wearsRed());
}

NodePtr<> arrow(const CreatureVO&, const std::string& name)
{
    return std::make_unique<Made<Figure>>(name);
}

NodePtr<> streak(const CreatureVO&, const std::string& name)
{
    constexpr Seconds fade = 300ms;
    constexpr float width = 100;
    return std::make_unique<Made<Streak>>(fade, width, name);
}

// Nothing but light, which flows over a ring.
NodePtr<> light(const CreatureVO&, const std::string& shader)
{
    auto made = std::make_unique<Made<Body>>();
    auto& ring = made->add<Image>("fx_ring");
    ring.setSize({150, 110});
    ring.setBlend(Blend::Add);
    activeShader(ring, shader);
    return made;
}

// With its feet on the map of a chapter.
NodePtr<> onMap(const CreatureVO& vo, const std::string& name)
{
    return std::make_unique<Made<ChapterFigure>>(figureOf(vo, name));
}

// All makers share this signature, even those that need neither argument; that keeps the table
// constant and free of special cases.
struct Kind {
    std::string_view name;
    NodePtr<> (*make)(const CreatureVO& vo, const std::string& configName);
};
constexpr Kind creatureClassInfo[] = {
    {"legion", legion},
    {"creature", actor},
    {"arrow", arrow},
    {"effect", particles},
    {"motionStreak3d", streak},
    {"hero", hero},
    {"buffParticle", particles},
    {"creatureSkill", actor<false>},
    {"effectSkill", particles},
    {"effectSkillParticle3D", particles},
    {"creatureShaderSkill", light},
    {"skillActor", skill},
    {"nodeActor", actor<false>},
    {"emptyNode", empty},
    {"SkillActorNode", empty},
    {"boxActor", actor},
    {"Node2D", actor<false>},
    {"Node3D", onMap},
    {"animationNode", skill},
    {"Actor3DBase", actor},
};

// Starts at 1, since 0 is what get_g_index() gives for a creature without a record.
int creatureIndex = 1;

}

NodePtr<> CreatureFactory::createCreature(std::string_view kind, std::shared_ptr<CreatureVO> vo, Node* player, std::string_view configName)
{
    const auto* const found = std::ranges::find(creatureClassInfo, kind, &Kind::name);
    if (found == std::end(creatureClassInfo))
        throw std::invalid_argument("CreatureFactory.createCreature() - Invalid behavior name \"" + std::string{kind} + '"');
    // Without a record the maker reads a default one that is gone after this statement, and the
    // creature keeps none.
    NodePtr<> made = found->make(vo ? *vo : CreatureVO{}, std::string{configName.empty() ? kind : configName});
    auto& creature = dynamic_cast<Creature&>(*made);
    // The number goes into the shared record, so each creature needs a record of its own: a second
    // one made from the same record would renumber the first.
    if (vo)
        vo->g_index = creatureIndex++;
    creature.setVO(std::move(vo));
    creature.setPlayer(player);
    return made;
}

std::span<const std::string_view> CreatureFactory::kinds()
{
    // Built at the first call and kept, because the returned span only points into it.
    static const auto names = [] {
        std::vector<std::string_view> all;
        for (const Kind& kind : creatureClassInfo)
            all.push_back(kind.name);
        return all;
    }();
    return names;
}
