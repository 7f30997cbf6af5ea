#pragma once

#include "engine/effect/Particles.h"
#include "engine/node/Action.h"
#include "engine/sound/Speaker.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <random>
#include <vector>

// Sun, rain and clear sky in turn, for as long as the city is shown. It lies over the whole scene.
class CityWeather final : public Node {
public:
    CityWeather();

    void addEffect();     // begins, unless it's under way
    void removeEffect();  // the city is hidden
    void SunLineRotationBy(float way);
    bool isRaining() const { return bool(endOfShower_); }

    enum class Weather { Sun = 1, Rain, Clear, Same };
    void show(Weather weather);

private:
    void removeEffectAndPlayNext();
    void addRainEffect();
    void addSunEffect();
    void hushRain();
    void onExit() override { hushRain(); }
    void removeWeatherEffect();
    Seconds drawInterval();
    Weather drawWeather();

    bool isEffectPlaying_ = false;
    std::vector<Particles*> rainEffectArr_;
    std::vector<Image*> sunEffectArr_;
    Node* rain_ = nullptr;
    Node* sun_ = nullptr;
    Listener scheduleEffectHandle_;
    Listener endOfShower_;
    int rainSound_ = engine::Speaker::nothing;
    std::minstd_rand random_{std::random_device{}()};
};
