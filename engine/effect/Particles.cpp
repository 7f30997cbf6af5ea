/*
 * Simulates a cloud of small pictures and draws it relative to the node. The style, read from
 * JSON, is shared and read-only; the particles belong to the node. Between entering and leaving
 * the tree a frame listener drives step(), which ages and moves the particles, removes the dead
 * and then adds the new ones that are due. draw() only reads what step() left behind.
 */
#include "engine/effect/Particles.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "engine/base/Missing.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Attributes.h"
#include "engine/node/Pace.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace engine {

using nlohmann::json;

// Ranges are from x to y.
struct ParticleStyle {
    std::string picture = "fx_glow";
    float rate = 20;         // a second
    int burst = 0;           // at once, at the beginning
    float time = 0;          // how long new ones come; 0: for ever
    Vec2 life{1, 2};         // seconds
    Vec2 area;               // new ones come within this, round the node
    Vec2 angle{80, 100};     // of flight: 0 is right, 90 up
    Vec2 speed{20, 40};      // units a second
    Vec2 gravity;
    Vec2 size{12, 24};       // at the beginning
    float grow = 1;          // times as large at the end
    Vec2 spin;               // degrees a second
    Color color;
    Color colorEnd = Color::hex(0xFFFFFF, 0);
    Blend blend = Blend::Normal;
    bool calm = false;       // moves with the figures, so that smoke doesn't ask for frames of its own
};

namespace {

std::shared_ptr<const ParticleStyle> readStyle(const json& source)
{
    auto style = std::make_shared<ParticleStyle>();
    const Attributes from(&source, nullptr);
    from.read("picture", style->picture);
    from.read("rate", style->rate);
    from.read("burst", style->burst);
    from.read("time", style->time);
    from.read("life", style->life);
    from.read("area", style->area);
    from.read("angle", style->angle);
    from.read("speed", style->speed);
    from.read("gravity", style->gravity);
    from.read("size", style->size);
    from.read("grow", style->grow);
    from.read("spin", style->spin);
    from.read("color", style->color);
    // Must stand between "color" and "color_end": the fallback for the end is the start color just
    // read, with no opacity.
    style->colorEnd = style->color;
    style->colorEnd.a = 0;
    from.read("color_end", style->colorEnd);
    from.read("calm", style->calm);
    from.read("blend", style->blend, {{"normal", Blend::Normal}, {"add", Blend::Add}});
    return style;
}

// Never gives null: an unknown or empty name gets the default style, and only the unknown one is
// reported. Folder and ending don't count, so "effect/smoke.json" means "smoke".
std::shared_ptr<const ParticleStyle> styleNamed(std::string_view name)
{
    static const auto styles = [] {
        std::map<std::string, std::shared_ptr<const ParticleStyle>, std::less<>> read;
        const auto file = projectFile("res/effect/particles.json");
        if (!std::filesystem::exists(file))
            return read;
        try {
            // A text in place of a style is another style's name.
            for (const json sheet = json::parse(readFile(file)); const auto& [key, value] : sheet.items())
                read[key] = readStyle(value.is_string() ? sheet.at(value.get<std::string>()) : value);
        } catch (const std::exception& error) {
            logError("{}: {}", file.string(), error.what());
        }
        return read;
    }();
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, which keeps the whole name.
    name = name.substr(name.rfind('/') + 1);
    name = name.substr(0, name.find('.'));
    if (const auto* const known = lookUp(styles, name))
        return *known;
    static const auto plain = std::make_shared<const ParticleStyle>();
    if (!name.empty())
        reportMissing("particle style", name);
    return plain;
}

Color between(Color from, Color to, float share)
{
    // Reckoned in float because the difference may be negative: from 200 to 100 at a share of 0.25
    // gives 175.
    const auto part = [&](std::uint8_t a, std::uint8_t b) { return std::uint8_t(float(a) + (float(b) - float(a)) * share); };
    return {part(from.r, to.r), part(from.g, to.g), part(from.b, to.b), part(from.a, to.a)};
}

}  // namespace

Particles::Particles(std::string_view style) : style_(styleNamed(style)) {}

void Particles::setStyle(std::string_view style)
{
    style_ = styleNamed(style);
    // Living particles are drawn with the current style, so those of the old one must go.
    restart();
}

void Particles::restart()
{
    particles_.clear();
    emitting_ = true;
    time_ = due_ = 0;
    redraw();
}

// Evenly spread over the range; {80, 100} with a random share of a quarter gives 85.
float Particles::between(Vec2 range)
{
    return range.x + (range.y - range.x) * float(random_()) / float(std::minstd_rand::max());
}

Particles::Particle Particles::fresh()
{
    Particle particle;
    const float x = between({-0.5f, 0.5f});
    const float y = between({-0.5f, 0.5f});
    // The area lies round the node's origin: with an area of 100 by 40, x falls within -50 to 50
    // and y within -20 to 20.
    particle.position = {x * style_->area.x, y * style_->area.y};
    const float angle = between(style_->angle) * std::numbers::pi_v<float> / 180;
    const float speed = between(style_->speed);
    particle.speed = {std::cos(angle) * speed, std::sin(angle) * speed};
    // The lower limit keeps draw() from dividing by a life of 0.
    particle.life = std::max(0.05f, between(style_->life));
    particle.size = between(style_->size);
    particle.spin = between(style_->spin);
    particle.angle = style_->spin == Vec2{} ? 0 : between({0, 360});
    return particle;
}

void Particles::onEnter()
{
    // The first step would otherwise take the way from an old position for movement.
    last_ = position();
    const auto go = [this](Seconds time) {
        // After a long pause the step counts as 0.1 seconds at most, before the pace is applied,
        // so particles don't leap. While the node is hidden they stand still.
        if (isShown())
            step(std::min(float(time.count()), 0.1f) * paceOf(*this));
    };
    frames_ = style_->calm ? onBeat(go) : scheduler().eachFrame(go);
}

void Particles::onExit()
{
    frames_.end();
}

void Particles::step(float time)
{
    if (isOver())
        return;
    if (emitting_) {
        if (time_ == 0)
            due_ += float(style_->burst);
        // Parts of a particle add up over the frames: a rate of 20 at 60 frames a second adds a
        // third each time, so one comes about every third frame.
        due_ += style_->rate * time;
        time_ += time;
        emitting_ = style_->time <= 0 || time_ < style_->time;
    }
    // Positions are relative to the node. If it went 5 to the right, a trailing particle is set 5
    // to the left and so seems to stay.
    const Vec2 moved = trailing_ ? position() - last_ : Vec2{};
    last_ = position();
    for (Particle& particle : particles_) {
        particle.age += time;
        particle.speed = particle.speed + style_->gravity * time;
        particle.position = particle.position + particle.speed * time - moved;
        particle.angle += particle.spin * time;
    }
    // The dead go before new ones come, so draw() sees an age below the life and a share below 1.
    // New ones start at age 0 and first move in the next step.
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.life; });
    // The fraction stays for later: 2.4 due makes two particles and leaves 0.4.
    for (; due_ >= 1; --due_)
        particles_.push_back(fresh());
    redraw();
}

void Particles::draw(Canvas& canvas, const Paint& paint)
{
    const Frame& frame = pictures().frame(style_->picture);
    if (frame.missing)
        return;
    for (const Particle& particle : particles_) {
        const float share = particle.age / particle.life;
        // Changes evenly with age: size 10 and grow 3 give 20 at half the life.
        const float size = particle.size * (1 + (style_->grow - 1) * share);
        const float angle = particle.angle * std::numbers::pi_v<float> / 180;
        const float cosine = std::cos(angle);
        const float sine = std::sin(angle);
        Paint own = paint;
        // The picture is laid round the origin below, so it turns about its own middle before it
        // is moved into place.
        own.transform = paint.transform * Transform{cosine, sine, -sine, cosine, particle.position.x, particle.position.y};
        // The namespace is needed, because the member between() hides the function for colors.
        own.color = paint.color * engine::between(style_->color, style_->colorEnd, share);
        own.blend = style_->blend;
        canvas.picture(frame, {-size / 2, -size / 2, size, size}, own);
    }
}

void Particles::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    // Naming a style restarts the particles, even when it's the one already in use.
    if (std::string text; attributes.read("particles", text))
        setStyle(text);
    if (bool flag = false; attributes.read("trailing", flag))
        setTrailing(flag);
}

}  // namespace engine
