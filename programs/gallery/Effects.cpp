/*
 * Gallery pages for effects, particles, figures, shaders, the stage and streaks. The first four
 * lay out their samples with a Shelf, which hands out the next place in a grid and writes the name
 * there. The Pages enter themselves into the common list when constructed, and their functions
 * build the nodes later, on showing. Functions that run on each beat hold references to nodes, so
 * they are attached to those nodes or to others in the same area.
 */
#include "engine/effect/Figure.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Streak.h"
#include "engine/effect/Effect.h"
#include "engine/graphics/Shader.h"
#include "engine/node/Action.h"
#include "engine/stage/Stage.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "programs/gallery/Page.h"

#include <array>
#include <cmath>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// Puts things into a grid, each above its name.
class Shelf {
public:
    Shelf(Node& area, int columns, float height) : area_(area), columns_(columns), height_(height) {}

    // Gives the middle of the next cell and labels it. Every call uses up a cell, so call it once
    // for each thing.
    Vec2 next(std::string_view name)
    {
        // Cells fill from left to right, then downwards from y 980. With 3 columns and height 160
        // the fifth thing has count_ 4, so column 1 and row 1: x is 213.3 * 1.5 = 320 and y is 980
        // - 160 * 1.5 = 740. The row relies on whole-number division.
        const float width = 640.0f / float(columns_);
        const Vec2 place{width * (float(count_ % columns_) + 0.5f), 980 - height_ * (float(count_ / columns_) + 0.5f)};
        ++count_;
        Label& label = area_.add<Label>(std::string(name), 18.f);
        // 12 above the cell's lower edge, so 672 for a cell whose middle is at 740.
        label.setPosition({place.x, place.y - height_ / 2 + 12});
        return place;
    }

private:
    Node& area_;
    int columns_;
    float height_;
    int count_ = 0;
};

const Page effects("effects", [](Node& area) {
    Shelf shelf(area, 3, 160);
    // The last name is meant to be unknown, to show what an effect without data looks like.
    for (const char* name : {"any", "click_wave", "glory", "victory", "defeat", "battle_sign", "fire", "rise", "aura", "sleep", "highlight",
                             "highlight_wide", "shine", "power_up", "flag", "hand", "nobody knows this one"}) {
        Effect& effect = area.add<Effect>(name);
        effect.setPosition(shelf.next(name));
        // Shrinks wide effects to 190, as a column is about 213 wide, and never enlarges: a width
        // of 380 gives 0.5, one of 100 stays at 1. A width of zero divides to infinity and also
        // ends at 1.
        effect.setScale(std::min(1.0f, 190 / effect.width()));
        effect.loop();
    }
});

const Page particles("particles", [](Node& area) {
    Shelf shelf(area, 3, 240);
    for (const char* name : {"smoke", "fire", "embers", "shine", "heal", "magic", "snow", "dust", "sparks"}) {
        Particles& particles = area.add<Particles>(name);
        particles.setPosition(shelf.next(name));
        // Some particles burn out, so each beat starts again those that are over.
        particles.keep(onBeat([&particles](Seconds) {
            if (particles.isOver())
                particles.restart();
        }));
    }
});

const Page figures("figures", [](Node& area) {
    Shelf shelf(area, 4, 140);
    // Four actions on a shelf of four columns give each kind of figure its own row.
    for (const char* name : {"human_infantry", "human_cavalry", "human_ranged", "elf_infantry", "orc_infantry", "dwarf_infantry"}) {
        for (const char* action : {"stand", "walk", "attack", "die"}) {
            Figure& figure = area.add<Figure>(name);
            const Vec2 place = shelf.next(action);
            figure.setPosition({place.x, place.y - 40});
            figure.play(action);
            // Compared as a string_view, since == on two char pointers would compare addresses.
            figure.lookLeft(std::string_view(action) == "attack");
        }
    }
});

const Page shaders("shaders", [](Node& area) {
    Shelf shelf(area, 2, 300);
    for (const char* name : {"plain", "burn", "wave", "ring", "shine", "dissolve"}) {
        Image& image = area.add<Image>("login_bk");
        image.setPart({120, 500, 260, 240});
        image.setPosition(shelf.next(name));
        if (std::string_view(name) == "plain")
            continue;
        // The image gets a bare pointer. The function given to animate() holds a shared one, and
        // that keeps the shader alive while the animation exists.
        auto shader = std::make_shared<Shader>(name);
        shader->set("mask", pictures().frame("fx_puff"));
        image.setShader(shader.get());
        image.animate(3s, [shader](float part) { shader->set("part", part); });
    }
    Image& grey = area.add<Image>("logo");
    grey.setGrey(true);
    grey.setScale(0.5f);
    grey.setPosition({160, 60});
});

const Page stage("stage", [](Node& area) {
    Stage& stage = area.add<Stage>();
    stage.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 60});
    stage.setCamera({.position = {0, 420, 900}, .target = {0, 60, 0}});
    Plane& ground = stage.add<Plane>("city_ground", Size{1600, 1600});
    ground.setTurn({-90, 0, 0});
    ground.setLayer(-1);
    // Five boxes from x -320 to 320, each 30 taller and turned 20 degrees further than the one
    // before.
    for (int i = 0; i < 5; ++i) {
        Box& box = stage.add<Box>("panel", Vec3{90, 60.f + 30 * float(i), 90});
        box.setPlace({-320.f + 160 * float(i), 0, -200});
        box.setTurn({0, 20.f * float(i), 0});
    }
    for (int i = 0; i < 12; ++i) {
        Body& body = stage.add<Body>();
        // 0.52 is close to a twelfth of a full turn in radians, so the twelve bodies stand around
        // an ellipse, 300 wide and 220 deep from its middle at z 60.
        const float angle = float(i) * 0.52f;
        body.setPlace({std::cos(angle) * 300, 0, std::sin(angle) * 220 + 60});
        body.add<Figure>("human_infantry").lookLeft(i < 6);
        body.add<Label>(std::to_string(i + 1), 22.f).setPosition({0, 80});
        body.run(travelTo(4s, body.place() + Vec3{0, 0, 120}));
    }
});

const Page streaks("streaks", [](Node& area) {
    for (int i = 0; i < 3; ++i) {
        Image& head = area.add<Image>("fx_spark");
        Streak& streak = area.add<Streak>(600ms, 30.f, "fx_glow");
        streak.setTint(std::array{Color::hex(0xA9FF9C), Color::hex(0x6FC3FF), Color::hex(0xFF6A50)}[std::size_t(i)]);
        streak.setBlend(Blend::Add);
        streak.follow(head);
        // About a third of a full turn, which spreads the three heads evenly along the path.
        const float phase = float(i) * 2.1f;
        head.run(forever(eachPart(3s, [&head, phase](float part) {
            // 6.283 is a full turn, so part 1 meets part 0 without a jump. The doubled angle in y
            // draws a figure of eight, from x 80 to 560 and y 220 to 820.
            const float angle = part * 6.283f + phase;
            head.setPosition({320 + 240 * std::cos(angle), 520 + 300 * std::sin(angle * 2)});
        })));
    }
});

}  // namespace
