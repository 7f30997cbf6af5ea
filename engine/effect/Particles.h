#pragma once

#include "engine/base/Signal.h"
#include "engine/node/Node.h"

#include <memory>
#include <random>
#include <string_view>
#include <vector>

namespace engine {

struct ParticleStyle;

// Many small pictures that rise, fall, grow and fade: smoke, sparks, snow. Their styles lie in res/effect/particles.json.
class Particles : public Node {
public:
    explicit Particles(std::string_view style = {});

    void setStyle(std::string_view style);
    void restart();
    void stop() { emitting_ = false; }  // those in the air end by themselves
    bool isOver() const { return !emitting_ && particles_.empty(); }
    // Particles stay where they are when the node moves on: a torch leaves its smoke behind.
    void setTrailing(bool trailing) { trailing_ = trailing; }

    std::string_view kind() const override { return "particles"; }
    void apply(const Attributes& attributes) override;

protected:
    void onEnter() override;
    void onExit() override;
    void draw(Canvas& canvas, const Paint& paint) override;

private:
    struct Particle {
        Vec2 position;
        Vec2 speed;
        float age = 0;
        float life = 1;
        float angle = 0;
        float spin = 0;
        float size = 1;
    };

    void step(float time);
    Particle fresh();
    float between(Vec2 range);

    std::shared_ptr<const ParticleStyle> style_;
    std::vector<Particle> particles_;
    std::minstd_rand random_;
    Listener frames_;
    Vec2 last_;
    float due_ = 0;
    float time_ = 0;
    bool emitting_ = true;
    bool trailing_ = false;
};

}  // namespace engine
