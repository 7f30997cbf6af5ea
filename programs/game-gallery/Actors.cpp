/*
 * Builds the pages on which figures act, cast, shoot and fight. Several of them show the figure
 * named in one string shared by this file: showActor sets it from outside, a tap in the list of
 * the first page sets it too, and a page reads it while it is built, so a change reaches the
 * others at their next build. Widgets belong to the area they are added to; helpers that are no
 * nodes are held by shared pointers in callbacks and in the area's clean-up. Where an effect or a
 * fight repeats, its end starts the next round.
 */
#include "programs/game-gallery/Actors.h"
#include "programs/game-gallery/GamePage.h"

#include "app/battleModule/creature/BaseCreature.h"
#include "app/battleModule/creature/BaseCreatureFMSComponent.h"
#include "app/battleModule/creature/CreatureFactory.h"
#include "app/battleModule/hero/HeroFigure.h"
#include "app/battleModule/hero/SkillEmptyLayer.h"
#include "app/config/DescriptionLT.h"
#include "app/config/battle/PVPLT.h"
#include "app/core/Actor3d.h"
#include "app/core/CameraController.h"
#include "app/core/ChapterFigure.h"
#include "app/core/Shaders.h"
#include "app/core/Shot.h"
#include "app/core/WorldMonster.h"
#include "engine/effect/Streak.h"
#include "engine/effect/Effect.h"
#include "engine/graphics/Atlas.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <fmt/format.h>
#include <map>
#include <set>

using namespace engine;
using namespace std::chrono_literals;
using enum CreatureEvent;

namespace {

// These names go straight to the figures as names of motions. The first page makes a button of
// each, and the page of frames leaves out those for which the chosen figure has no motion.
constexpr std::array actions{"stand", "walk", "attack", "cast", "hit", "die"};
// Two pages place a spell by its index, five to a row, so an entry put in the middle moves the
// ones behind it, and further rows grow downwards.
constexpr std::array spells{
    "Hit",
    "Slash",
    "Flurry",
    "Bolt",
    "Storm",
    "Burn",
    "Freeze",
    "Poison",
    "Bleed",
    "Push",
    "Curse",
    "Drain",
    "Gloom",
    "Stun",
    "Confusion",
    "Silence",
    "Disarm",
    "Sleep",
    "Heal",
    "Bless",
    "Cleanse",
    "Shield",
    "Rally",
    "Haste",
    "Aura",
    "Summon",
    "Blink",
    "KnifeLight_ailuen",
    "KnifeLight_kali",
    "KnifeLight03",
    "Keerhan_R",
    "qiu",
    "jiguang_1"};

// Set by showActor and Duel::show, and read by the pages while they are built.
std::string chosen = "10000";

std::string titleOf(const std::string& figure)
{
    // Only the part before the first underscore is tested, and without an underscore find gives
    // npos and substr takes the whole name. "10000_red" passes, and stoi then reads 10000 and
    // stops at the underscore. The parameter is an unsigned char because isdigit is undefined for
    // negative values.
    const bool isNumber = std::ranges::all_of(figure.substr(0, figure.find('_')), [](unsigned char c) { return std::isdigit(c); });
    const std::string name = isNumber ? DescriptionLT::GetName(std::stoi(figure)) : "";
    // A figure without a described name goes by its own; otherwise both are shown, with the figure
    // last, so that "_red" stays visible.
    return name.empty() ? figure : name + "  " + figure;
}

// Makes a small button of the given width. The style comes first, so that the size set after it is
// the one that stands.
Button& button(Node& area, const std::string& text, Vec2 place, float width, std::function<void()> tapped)
{
    auto& made = area.add<Button>();
    applyStyle(made, "button.slate.small");
    made.setTitle(text);
    made.setSize({width, 40});
    made.setPosition(place);
    made.onTap(std::move(tapped));
    return made;
}

// One cell of the list of figures. It keeps no name of its own: a tap asks the figure inside for
// the name it shows at that moment, so a cell that was given other data by setData still reports
// the right one.
class ActorCell final : public Node {
public:
    explicit ActorCell(std::function<void(const std::string&)> choose) : figure_(add<Figure>())
    {
        setHeight(92);
        figure_.setPosition({39, 14});
        onTap([this, choose = std::move(choose)] { choose(figure_.figure()); });
    }
    void setData(const std::string& name) { figure_.setFigure(name); }

private:
    Figure& figure_;
};

// Two figures that face each other on a strip of ground, and the title above them. It is no node
// and owns none: the pointers lead to children of the area and of the field, so it must not be
// used once these are gone. The buttons of the page share it and call play, cast, fire and show.
class Duel final {
public:
    explicit Duel(Node& area)
    {
        field_ = &area.addChild(parseLayout(R"({"kind": "clip", "left": 0, "right": 0, "top": 0, "height": 380, "children": [
            {"picture": "battle_forest", "middle": "xy", "top": 40}]})"));
        title_ = &area.add<Label>("", 25.f);
        title_->setPlacement({.top = 12, .middleX = true});
        for (const bool isEnemy : {false, true}) {
            // A reference to the pointer lets one loop fill both members: first blue at 190, then
            // red at 450, looking left.
            Figure*& figure = isEnemy ? red_ : blue_;
            figure = &field_->add<Figure>();
            figure->setScale(2);
            figure->setPosition({isEnemy ? 450.f : 190.f, 110});
            figure->lookLeft(isEnemy);
        }
        // Comes last, because show needs the title and both figures.
        show(chosen);
    }

    void show(const std::string& name)
    {
        // Remembered for the whole file, so that pages built later show the same figure.
        chosen = name;
        title_->setText(titleOf(name));
        blue_->setFigure(name);
        // The foe wears the red variant: "10000" becomes "10000_red", and a name that already ends
        // so is taken as it is, or the ending would be doubled.
        red_->setFigure(name.ends_with("_red") ? name : name + "_red");
    }

    void play(std::string_view action)
    {
        // Standing and walking go on until something else is played. Dying is played once with
        // nothing after it, so the figure is not sent back to its feet. The rest are played once
        // and then lead back to standing. The pointer is captured by value, as the loop variable
        // is gone by the time the motion ends.
        for (Figure* const figure : {blue_, red_})
            if (action == "stand" || action == "walk")
                figure->play(action);
            else if (action == "die")
                figure->playOnce(action);
            else
                figure->playOnce(action, [figure] { figure->play("stand"); });
    }

    void cast(std::string_view spell)
    {
        play("cast");
        // Each cast gets a node of its own above the red figure, and the end of the effect removes
        // that node. Quick taps can therefore overlap without one ending another's effect.
        Node& place = field_->add<Node>();
        place.setPosition(red_->position() + Vec2{0, 60});
        playEffect(place, spell, "", [&place] { place.remove(); });
    }

    void fire(std::string_view shot)
    {
        blue_->playOnce("attack", [this] { blue_->play("stand"); });
        const Vec2 from = blue_->position() + Vec2{20, 60};
        const Vec2 to = red_->position() + Vec2{0, 50};
        // Handed to shoot as what follows the flight: red flinches once and stands again. It
        // captures this, so the duel has to outlive a shot in the air.
        const auto hit = [this] { red_->playOnce("hit", [this] { red_->play("stand"); }); };
        shoot(*field_, {.model = shot, .from = from, .to = to, .height = 90}, hit).setScale(2);
    }

private:
    Node* field_;
    Label* title_;
    Figure* blue_ = nullptr;
    Figure* red_ = nullptr;
};

const Page actors(
    "actors",
    [](Node& area) {
        area.addChild(parseLayout(R"({"style": "panel.ground"})"));
        const auto duel = std::make_shared<Duel>(area);
        // The lambda does nothing when it is called; holding the pointer is its whole use. It
        // keeps the duel alive until the area is cleaned up.
        area.whenCleanedUp([duel] {});
        constexpr float top = 1000;
        for (std::size_t i = 0; i < actions.size(); ++i)
            button(area, actions[i], {56 + 105.6f * float(i), top - 410}, 100, [duel, i] { duel->play(actions[i]); });
        // Column and row come from the remainder and the quotient by 5. Spell 7 stands in column 2
        // of row 1, at x = 68 + 252 = 320 and y = 1000 - 454 - 41 = 505.
        for (std::size_t i = 0; i < spells.size(); ++i)
            button(area, spells[i], {68 + 126 * float(i % 5), top - 454 - 41 * float(i / 5)}, 122, [duel, i] { duel->cast(spells[i]); });
        float x = 84;
        for (const auto& [name, shot] :
             {std::pair{"Arrow", "Ranged_Arrow"},
              {"Spear", "Ballista_Arrow"},
              {"Fireball", "BaseAnimal_Wizard_Ball"},
              {"Stone", "BaseAnimal_Siege_Ball"}}) {
            // The pointer to the model's name is copied into the handler. It leads to a string
            // literal and so stays valid after the loop.
            button(area, name, {x, top - 702}, 150, [duel, flying = shot] { duel->fire(flying); });
            x += 157.3f;
        }

        auto& list = area.add<ListView>();
        list.setPlacement({.left = 8, .right = 8, .top = 728, .bottom = 0});
        list.setColumns(8);
        std::vector<std::string> all;
        // Figures can be listed only if the pictures come from an Atlas. With another source the
        // cast gives null and the list stays empty, while the rest of the page still works.
        if (const auto* atlas = dynamic_cast<const Atlas*>(&pictures()))
            all = atlas->figures();
        // The red variants would show every figure twice, and Duel::show finds them by itself.
        std::erase_if(all, [](const std::string& name) { return name.ends_with("_red"); });
        list.show<ActorCell>(all, [duel] { return std::make_unique<ActorCell>([duel](const std::string& name) { duel->show(name); }); });
        // One shot starts with the page, so something is already in the air when the picture is
        // taken after 0.35 seconds.
        duel->fire("BaseAnimal_Wizard_Ball");
    },
    0.35);

// Each action, picture by picture, and on the right as it is played.
const Page frames("actor frames", [](Node& area) {
    area.addChild(parseLayout(R"({"style": "panel.ground"})"));
    area.add<Label>(titleOf(chosen), 25.f).setPlacement({.top = 12, .middleX = true});
    constexpr std::size_t columns = 10;
    // The upper edge of the next block. It moves down as blocks are added, so an action without a
    // motion leaves no gap.
    float y = 940;
    for (const char* const action : actions) {
        const Motion* const motion = pictures().motion(chosen, action);
        if (!motion)
            continue;
        Label& label = area.add<Label>(std::string(action) + "  " + std::to_string(motion->frames.size()), 18.f);
        label.setAnchor({0, 0.5f});
        label.setPosition({16, y});
        for (std::size_t i = 0; i < motion->frames.size(); ++i) {
            // A new row starts before frames 10, 20 and so on. Without the test for 0 the first
            // row would already slip down by 70.
            if (i > 0 && i % columns == 0)
                y -= 70;
            Image& picture = area.add<Image>();
            picture.setFrame(motion->frames[i]);
            picture.setScale(0.9f);
            picture.setPosition({36 + 62 * float(i % columns), y - 54});
        }
        // Placed after the frames, when y belongs to the last row, so the playing figure stands
        // beside that row.
        Figure& figure = area.add<Figure>(chosen);
        figure.setPosition({570, y - 84});
        figure.playOnce(action);
        // One row costs 124, and each further row has already taken 70: an action of 12 frames
        // uses 194 in all.
        y -= 124;
    }
});

// All that can happen to somebody, each in its middle.
const Page effects(
    "actor spells",
    [](Node& area) {
        area.addChild(parseLayout(R"({"kind": "clip", "children": [{"picture": "battle_forest", "middle": "xy"}]})"));
        for (std::size_t i = 0; i < spells.size(); ++i) {
            const Vec2 place{72 + 124 * float(i % 5), 890 - 136 * float(i / 5)};
            area.add<Image>("Model_Shadow").setPosition(place);
            Figure& figure = area.add<Figure>(chosen);
            figure.setPosition(place);
            // Wide figures are shrunk to 110 and narrow ones are never enlarged: a width of 220
            // gives 0.5, one of 80 stays at 1.
            figure.setScale(std::min(1.0f, 110 / figure.width()));
            Label& name = area.add<Label>(spells[i], 14.f);
            name.setPosition(place - Vec2{0, 24});
            Node& middle = area.add<Node>();
            middle.setPosition(place + Vec2{0, 34});
            // Plays the spell, waits half a second and plays it again for as long as the node runs
            // its actions. A lambda cannot name itself, so it receives itself as an argument, and
            // the callbacks hold copies of it because the local one ends with this function.
            const auto again = [&middle, i](const auto& self) -> void {
                playEffect(middle, spells[i], "", [&middle, self] { middle.run(sequence(delay(500ms), call([self] { self(self); }))); });
            };
            again(again);
        }
    },
    0.4);

const Page monsters(
    "monsters at home",
    [](Node& area) {
        area.addChild(parseLayout(R"({"kind": "clip", "children": [{"picture": "ground_grass", "width": 1400, "height": 1400, "middle": "xy"}]})"));
        constexpr std::array kinds{"30507", "30508", "30510", "30514", "30517", "31002", "31003", "30916"};
        for (std::size_t i = 0; i < kinds.size(); ++i) {
            WorldMonster& monster = area.add<WorldMonster>(kinds[i]);
            // Two to a row: monster 5 stands in column 1 of row 2, at 470 and 380.
            monster.setPosition({170 + 300 * float(i % 2), 800 - 210 * float(i / 2)});
            // The target is an empty spot 100 to the right, worked out at the tap from where the
            // monster then is.
            monster.onTap([&monster] { monster.goBackCenterAndAttack(monster.position() + Vec2{100, 0}); });
        }
        Image& city = area.add<Image>("20000_3");
        city.setPosition({320, 130});
        Image& cover = area.add<Image>("fx_glow");
        cover.setSize({320, 270});
        cover.setPosition({320, 135});
        activeShader(cover, "worldmap_cover");
    },
    6);

// A stage without anything of its own. It names itself as the ground, so there is no second node
// between it and the actors.
class PlainStage final : public Node, public ActorStage {
public:
    Node& ground() override { return *this; }
};

// What shows itself only in what it does.
void begin(Node& creature, PlainStage& stage)
{
    // The cast to a reference throws if the node is not a Creature as well, so whatever the
    // factory makes has to be both.
    const int number = dynamic_cast<const Creature&>(creature).get_g_index();
    if (auto* const skill = dynamic_cast<SkillActor*>(&creature)) {
        skill->initBaseCreateSkill({.BattlePlayer = &stage, .SkillName = "Freeze", .TriggerID = number});
        skill->Star();
    } else if (auto* const streak = dynamic_cast<Streak*>(&creature)) {
        // A streak is drawn by movement, so an invisible runner leaps 120 to the right and back
        // without end. It starts 60 to the left of the streak's place, which puts the middle of
        // the leap there.
        auto& runner = stage.add<Node>();
        streak->follow(runner);
        runner.setPosition(streak->position() - Vec2{60, 0});
        // Must come after the runner is placed, as that line still reads the old position.
        streak->setPosition({});
        runner.run(forever(sequence(jumpBy(500ms, Vec2{120, 0}, 50), jumpBy(500ms, Vec2{-120, 0}, 50))));
    }
}

// Each kind of the factory, with something that suits it.
const Page creatures(
    "actor kinds",
    [](Node& area) {
        area.addChild(parseLayout(R"({"kind": "clip", "children": [{"picture": "battle_forest", "middle": "xy"}]})"));
        // What a kind needs to look like something. A kind that is missing here gets the chosen
        // figure, so a new one in the factory shows up without a change to this table.
        static const std::map<std::string_view, std::string_view> looks{
            {"arrow", "Ranged_Arrow"},
            {"effect", "fire"},
            {"buffParticle", "heal"},
            {"effectSkill", "magic"},
            {"effectSkillParticle3D", "shine"},
            {"motionStreak3d", "fx_trail"},
            {"creatureShaderSkill", "KnifeLight_kali"},
            {"boxActor", "BaseAnimal_Trap"},
            {"nodeActor", "BaseAnimal_Tower"}};
        auto& stage = area.add<PlainStage>();
        const auto kinds = CreatureFactory::kinds();
        for (std::size_t i = 0; i < kinds.size(); ++i) {
            const Vec2 place{90 + 152 * float(i % 4), 850 - 200 * float(i / 4)};
            const auto vo = CreatureVO::get("creature");
            vo->id = 80000;
            vo->camp = int(i % 2);
            const auto look = looks.find(kinds[i]);
            Node& creature = stage.addCreature(
                CreatureFactory::createCreature(kinds[i], vo, &stage, look == looks.end() ? std::string_view{chosen} : look->second));
            creature.setPosition(place);
            // Called once the creature is on the stage and in its place, because the runner of a
            // streak starts from that position.
            begin(creature, stage);
            if (kinds[i] == "legion")
                creature.setScale(0.7f);
            auto& name = area.add<Label>(fmt::format("{} {}", vo->g_index, kinds[i]), 14.f);
            name.setPosition(place - Vec2{0, 30});
        }
    },
    1);

// Every picture of a skill, as the chosen one casts it at somebody.
const Page skills(
    "actor skills",
    [](Node& area) {
        area.addChild(parseLayout(R"({"style": "panel.ground"})"));
        Node& field = area.addChild(parseLayout(R"({"kind": "clip", "left": 0, "right": 0, "top": 0, "height": 480, "children": [
        {"picture": "battle_forest", "middle": "xy", "top": 40}]})"));
        auto& stage = field.add<SkillEmptyLayer>();
        // Index 0 is the caster and 1 the foe, which lets the bool of the loop serve as the index.
        std::array<int, 2> numbers{};
        for (const bool isFoe : {false, true}) {
            const auto vo = CreatureVO::get("hero");
            vo->uid = isFoe ? 2 : 1;
            vo->modelID = std::stoi(chosen);
            vo->armyCate = isFoe ? 1 : 0;
            stage.addCreatureByVO(vo).walkTo({isFoe ? 440.f : 200.f, 150}, {});
            // Read after the creature has joined the stage, and used below to say who casts at
            // whom.
            numbers[isFoe] = vo->g_index;
        }
        // A set puts the names in order and drops the repeated ones, so skills that share a
        // picture get one button.
        std::set<std::string> names{"FireDaroon"};
        // Tries each number from 150000 to 159999; those without a row give null and are passed
        // over.
        for (int skill = 150000; skill < 160000; ++skill)
            if (const SkillArtRow* const art = PVPLT::getSkillConfig(skill))
                names.insert({art->FirstName, art->SecondName});
        // A row may leave one of its two names empty, which would make a button without a text.
        names.erase("");
        int i = 0;
        for (const std::string& name : names) {
            // The two figures are looked up at the tap and not kept from the build, while name and
            // numbers are copied into the handler.
            button(area, name, {84 + 157 * float(i % 4), 480 - 46 * float(i / 4)}, 150, [&stage, name, numbers] {
                HeroFigure* const caster = stage.getPlayerByIndex(1);
                HeroFigure* const target = stage.getPlayerByIndex(2);
                caster->act("cast");
                stage.PlaySkillByID(stage, {.SkillName = name, .g_index = numbers[0], .targetVec = {numbers[1]}}, [target] { target->flinch(0.1f); },
                                    {});
            });
            ++i;
        }
    },
    1);

// Two who know how to play a list of events: an actor in depth, and a flat one with its state written over it.
template <class Add>
void fightByEvents(Node& area, Vec3 way, bool shoots, Add add)
{
    // Maps 1 and 2 to the two fighters. It is shared because the callbacks outlive this function.
    // The pointers in it own nothing: the fighters belong to the nodes that add made, so a fighter
    // that holds the map through find does not keep itself alive.
    const auto players = std::make_shared<std::map<int, CreaturePlayer*>>();
    area.whenCleanedUp([players] {});
    // at throws for an index that is not there yet. The first fighter is made before the second is
    // in the map, so it must not ask for its opponent while it is being built.
    const auto find = [players](int index) { return players->at(index); };
    for (const int camp : {0, 1}) {
        const auto vo = CreatureVO::get("creature");
        vo->name = camp ? "80001_red" : "80000";
        vo->camp = camp;
        vo->hp = 300;
        // Only the fighter of camp 1 may shoot, and only if the caller wants it; the other one
        // always fights at close range.
        vo->attack_type = shoots && camp ? CreatureVODefine::attack_far : CreatureVODefine::attack_short;
        players->emplace(camp + 1, &add(vo, find));
    }
    // One round is a start, an attack on the other and an end. The end begins the next round while
    // the fighter lives, so a dead one falls silent by itself.
    const auto again = [players](const auto& self, int index) -> void {
        CreaturePlayer* const player = players->at(index);
        player->creatureEnd = [self, player, index] {
            if (player->isLive())
                self(self, index);
        };
        // 3 - index names the opponent: 2 for 1, and 1 for 2.
        player->playEvent(
            {{.type = CREATURE_START}, {.type = CREATURE_ATTACK, .index = index, .targets = {3 - index}, .damage = -20}, {.type = CREATURE_END}});
    };
    // The first fighter walks up before its rounds begin, while the second starts its own at once.
    players->at(1)->playEvent({{.type = CREATURE_WALK, .pos = way}, {.type = CREATURE_END}});
    players->at(1)->creatureEnd = [again] { again(again, 1); };
    again(again, 2);
}

const Page events(
    "actor events",
    [](Node& area) {
        area.addChild(parseLayout(R"({"kind": "clip", "children": [{"picture": "battle_forest", "middle": "xy"}]})"));
        auto& stage = area.add<Stage>();
        // Leaves the lower 480 free for the flat pair, which stands at a height of 220.
        stage.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 480});
        stage.setCamera({.position = {0, 260, 520}, .target = {0, 40, 0}});
        fightByEvents(area, {-60, 0, 0}, true, [&](std::shared_ptr<CreatureVO> vo, const CreaturePlayer::Finder& find) -> CreaturePlayer& {
            vo->speed = 100;
            auto& actor = stage.add<Actor3d>(vo->name);
            actor.getSprite3d().setScale(2);
            actor.setPlace({vo->camp == 1 ? 100.f : -200.f, 0, 0});
            actor.setFacing({vo->camp == 1 ? -1.f : 1.f, 0, 0});
            // The actor only carries the body here; the component added to it is what plays the
            // events, so that is what goes into the map.
            return actor.add<BaseCreatureFMSComponent>(actor, vo, find);
        });
        fightByEvents(area, {50, 0, 0}, false, [&](const std::shared_ptr<CreatureVO>& vo, const CreaturePlayer::Finder& find) -> CreaturePlayer& {
            vo->speed = 20;
            auto& creature = area.add<BaseCreature>(vo, find);
            creature.setScale(1.6f);
            creature.setPosition({vo->camp == 1 ? 400.f : 200.f, 220});
            creature.getBody().lookLeft(vo->camp == 1);
            // The flat creature plays events itself and needs no component beside it.
            return creature;
        });
    },
    2.2);

const Page camera("battle camera", [](Node& area) {
    auto& stage = area.add<Stage>();
    stage.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 60});
    auto& ground = stage.add<Plane>("ground_grass", Size{4400, 3200});
    // A plane stands upright until it is turned; this lays it down as the floor on which the
    // heroes stand at height 0.
    ground.setTurn({-90, 0, 0});
    ground.setTiles(8, 6);
    ground.setLayer(-1);
    const auto view = std::make_shared<Camera>(stage, Camera::CameraInfo{.pos = {-1680, 570, 500}, .target = {-1080, 0, 0}});
    auto& controller = area.add<CameraController>(*view);
    // The camera is no node, so the area's clean-up holds it for as long as the page lasts.
    area.whenCleanedUp([view] {});
    controller.setStartMoving();
    for (int i = 0; i < 10; ++i) {
        const bool isEnemy = i >= 5;
        // The names run through four figures in each group of ten: i = 0 gives "10000", 3 gives
        // "10003", 5 gives "10011_red". The second five are the foes.
        auto& hero = stage.add<Actor3d>(std::to_string(10000 + 10 * (i / 4) + i % 4) + (isEnemy ? "_red" : ""));
        hero.getSprite3d().setScale(2.2f);
        // Five to a side, 110 apart in depth from -260 to 180, with 320 between the two lines.
        hero.setPlace({isEnemy ? -900.f : -1220.f, 0, -260 + 110 * float(i % 5)});
        hero.setFacing({isEnemy ? -1.f : 1.f, 0, 0});
        hero.playAnimation3D(i % 2 ? "attack" : "idle", true);
    }
    const auto act = [&](const char* name, float x, std::function<void()> tapped) { button(area, name, {x, 30}, 150, std::move(tapped)); };
    act("Lunge", 84, [&controller] { controller.showCameraEffect2(-100); });
    act("Shake", 241, [&controller] { controller.showCameraEffect(); });
    act("Descend", 398, [&controller] { controller.showCameraEffect3(1500ms); });
    // The goal is reckoned from where the camera is at the tap, so a second tap leads further on.
    button(area, "Jump ahead", {84, 90}, 150, [&controller, view] { controller.PVEMoveForward(view->position().x + 800); });
    button(area, "Reset", {241, 90}, 150, [&controller] { controller.resetCameraView(); });
    Node& developer = row(area, 4);
    developer.setPlacement({.top = 8, .middleX = true});
    initUI(developer, *view);
    stage.onTouch(controller.touches());
    act("Next wave", 555, [&controller, view] { controller.PVEMoveForwardNew(view->position() + Vec3{400, 0, 0}, 1500ms); });
});

const Page captain("chapter figure", [](Node& area) {
    area.addChild(parseLayout(R"({"style": "panel.ground"})"));
    // Static, so that the handlers below can use it without capturing it.
    static constexpr Vec2 place{320, 500};
    auto& figure = area.add<ChapterFigure>("10000");
    figure.setScale(2);
    figure.setPosition(place);
    figure.initAnimationWithDelay();
    button(area, "Fall", {120, 60}, 180, [&figure] {
        // Shown and set up afresh before the fall, so this button also works after the figure has
        // died.
        figure.setVisible(true);
        figure.initAnimation();
        figure.playFall(place);
    });
    button(area, "Die", {320, 60}, 180, [&figure] { figure.playDie(); });
    // The way leads out to the upper right and back to the start, so the walk can be repeated
    // without the figure drifting off.
    button(area, "Walk", {520, 60}, 180, [&figure] { figure.runToNextPosWithLine(1s, {place + Vec2{150, 60}, place}); });
    for (const auto& [begin, x] : {std::pair{&beginRotation, 160.f}, std::pair{&beginFade, 320.f}, std::pair{&beginMoveUp, 480.f}}) {
        auto& sign = area.add<Image>("ring_gold");
        sign.setSize({90, 90});
        sign.setPosition({x, 250});
        begin(sign);
    }
});

}

// Changes the name alone; a page that already stands keeps its figure until it is built again.
void showActor(std::string name)
{
    chosen = std::move(name);
}

// Compares addresses and not names, so it needs the page object itself: a copy would not be
// recognised. The pages left out show figures of their own choice, and building them again for
// another actor would change nothing.
bool isAboutActor(const Page& page)
{
    return &page == &actors || &page == &frames || &page == &effects || &page == &creatures || &page == &skills || &page == &events;
}
