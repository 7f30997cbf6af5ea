#pragma once

#include "app/views/widget/NumberRun.h"
#include "engine/node/Node.h"
#include "engine/using.h"

// Celebrates a rise in power: the figure counts up beside what was gained, and all of it goes by itself. Whoever has
// several to tell shows them one after another.
//
//     functionCommon::addWidgetToCurWindow(std::make_unique<PowerChangeParticleNew>(before, now), SceneOrder::Order_PowerChange);
class PowerChangeParticleNew final : public Node {
public:
    PowerChangeParticleNew(double before, double now);

private:
    void onCleanup() override { counting_.stop(); }

    NumberRun counting_;
};

// The same with the gain alone, held longer, and with sparks that rise while nothing else covers the city.
class PowerChangeParticle final : public Node {
public:
    explicit PowerChangeParticle(double gain);

private:
    void startTrail(int number);
};
