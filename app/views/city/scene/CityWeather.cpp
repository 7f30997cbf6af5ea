/*
 * Draws a weather at random every few minutes and shows it with particles, a sound or rays of
 * light. addEffect and removeEffectAndPlayNext schedule each other, and isEffectPlaying_ flips at
 * each step, so either of them does nothing when called out of turn. The nodes for rain and sun
 * are built when first needed and from then on only hidden and shown again. A shower has a timer
 * of its own, endOfShower_, from which isRaining() is answered.
 */
#include "app/views/city/scene/CityWeather.h"

#include "app/util/Sounds.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Action.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int MAIN_CITY_EFFECT_MIN_TIME = 120;
constexpr int MAIN_CITY_EFFECT_MAX_TIME = 360;
constexpr auto shower = 25s;  // rain draws every frame anew, which is dear; so it is short

constexpr float firstAngle = 135;
constexpr float leastAngle = 123;
constexpr float mostAngle = 150;

}

CityWeather::CityWeather()
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
}

Seconds CityWeather::drawInterval()
{
    return Seconds{std::uniform_int_distribution{MAIN_CITY_EFFECT_MIN_TIME, MAIN_CITY_EFFECT_MAX_TIME}(random_)};
}

CityWeather::Weather CityWeather::drawWeather()
{
    // Both ends count, and 1 to 4 are exactly the values of Weather, so each has a chance of one
    // in four. A new value needs a wider range here.
    return Weather{std::uniform_int_distribution{1, 4}(random_)};
}

void CityWeather::addEffect()
{
    if (std::exchange(isEffectPlaying_, true))
        return;
    show(drawWeather());
    scheduleEffectHandle_ = scheduler().after(std::chrono::duration_cast<Duration>(drawInterval()), [this] { removeEffectAndPlayNext(); });
}

void CityWeather::removeEffectAndPlayNext()
{
    if (!std::exchange(isEffectPlaying_, false))
        return;
    show(drawWeather());
    scheduleEffectHandle_ = scheduler().after(std::chrono::duration_cast<Duration>(drawInterval()), [this] { addEffect(); });
}

void CityWeather::removeEffect()
{
    if (!std::exchange(isEffectPlaying_, false))
        return;
    removeWeatherEffect();
    scheduleEffectHandle_.end();
}

void CityWeather::show(Weather weather)
{
    // Same leaves what is shown untouched, a shower's timer too. Clear goes on, takes sun and rain
    // away and adds nothing.
    if (weather == Weather::Same)
        return;
    removeWeatherEffect();
    if (weather == Weather::Sun)
        addSunEffect();
    else if (weather == Weather::Rain)
        addRainEffect();
}

void CityWeather::hushRain()
{
    // Ended here too, or the timer of an old shower would stop the drops of a later one.
    endOfShower_.end();
    functionCommon::stopSoundDeffectEx(std::exchange(rainSound_, engine::Speaker::nothing));
}

void CityWeather::removeWeatherEffect()
{
    hushRain();
    if (rain_)
        rain_->setVisible(false);
    if (sun_)
        sun_->setVisible(false);
}

void CityWeather::addRainEffect()
{
    if (!rain_) {
        rain_ = &add<Node>();
        rain_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        for (const auto* drops : {"shuidi_1", "shuidi_2", "shuidi_3", "xiayu"}) {
            auto& system = rain_->add<Particles>(drops);
            const bool onGround = std::string_view{drops} == "shuidi_2" || std::string_view{drops} == "shuidi_3";
            system.setPlacement(onGround ? Placement{.middleX = true, .middleY = true} : Placement{.top = -40, .middleX = true});
            rainEffectArr_.push_back(&system);
        }
    }
    rain_->setVisible(true);
    for (Particles* const system : rainEffectArr_)
        system->restart();
    // Begun only in the tree, where a later onExit silences it.
    if (isRunning())
        rainSound_ = functionCommon::playSoundDeffectEx("rain", true);
    // 25 seconds are well below the 120 that a scheduled change takes at least, so a shower ends
    // by itself before that.
    endOfShower_ = scheduler().after(shower, [this] {
        hushRain();
        for (Particles* const system : rainEffectArr_)
            system->stop();
    });
}

// Rays from the upper right, from where all pictures of the city have their light.
void CityWeather::addSunEffect()
{
    constexpr int rays = 5;
    if (!sun_) {
        sun_ = &add<Node>();
        sun_->setPlacement({.right = -60, .top = -20});
        for (int i = 0; i < rays; ++i) {
            Image& ray = sun_->add<Image>("fx_trail");
            ray.setFlipped(true);
            ray.setAnchor({0, 0.5f});
            ray.setSize({float(900 + i * 60), float(70 + 34 * (i % 3))});
            ray.setBlend(Blend::Add);
            ray.setTint(Color::hex(0xFFE7B0));
            sunEffectArr_.push_back(&ray);
        }
    }
    sun_->setVisible(true);
    for (std::size_t i = 0; i < sunEffectArr_.size(); ++i) {
        Image& ray = *sunEffectArr_[i];
        // The five rays fan out 9 degrees apart: 117, 126, 135, 144 and 153.
        ray.setRotation(firstAngle + float(i) * 9 - 18);
        ray.setOpacity(0);
        ray.run(fadeTo(4s, 0.10f + 0.03f * float(i % 3)));
    }
}

void CityWeather::SunLineRotationBy(float way)
{
    float angle = firstAngle;
    for (std::size_t i = 0; i < sunEffectArr_.size(); ++i) {
        Image& ray = *sunEffectArr_[i];
        const float spread = float(i) * 9 - 18;
        // The limits hold for the angle without the ray's share of the fan, so the rays keep their
        // places in it. Later rays turn faster: a way of 100 turns the first by 0.5 degrees and
        // the fifth by 2.5.
        angle = std::clamp(ray.rotation() - spread + 0.005f * float(i + 1) * way, leastAngle, mostAngle);
        ray.setRotation(angle + spread);
    }
}
