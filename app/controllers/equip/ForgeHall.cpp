/*
 * Draws the smithy's hall as a node that layouts can create by kind, with an object on the anvil
 * and a smith beside it. rest brings the smith into the state that isWorking_ asks for, and both
 * setWorking and the end of strike go through it.
 */
#include "app/controllers/equip/ForgeHall.h"

#include "app/util/Quality.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

namespace {

const bool isForgeKnown = (addKind<ForgeHall>("forge"), true);

} // namespace

ForgeHall::ForgeHall()
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    addChild(loadLayout("forge_hall"));
    bindNodes(*this, {{"smith", smith}});
    rest();
}

void ForgeHall::lay(int object, Colors colour)
{
    constexpr float light = 1.7f;
    Node& anvil = get("result");
    anvil.removeChildren();
    if (object == 0)
        return;
    // A white piece gets no glow.
    if (colour != Colors::WHITE) {
        auto& glow = anvil.add<Image>("fx_glow");
        glow.setSize({anvil.width() * light, anvil.height() * light});
        glow.setPlacement({.middleX = true, .middleY = true});
        glow.setTint(functionCommon::getQualityColor(colour));
        glow.setBlend(Blend::Add);
    }
    auto& piece = anvil.add<ItemIcon>(object, anvil.width());
    piece.setPlacement({.middleX = true, .middleY = true});
    piece.setBkVisible(false);
    piece.setAmountVisible(false);
}

void ForgeHall::setWorking(bool isWorking)
{
    if (isWorking == isWorking_)
        return;
    isWorking_ = isWorking;
    rest();
}

void ForgeHall::strike()
{
    constexpr int blows = 3;
    smith->setPaused(false);
    // Drops the pending end of an earlier strike, which would otherwise cut the new blows short.
    smith->stopActions();
    // If one play lasts 0.8 seconds, rest follows after 2.4. During a running work it lets the
    // smith go on.
    smith->run(sequence(delay(smith->duration("play") * blows), call([this] { rest(); })));
}

// He waits with his hammer down.
void ForgeHall::rest()
{
    smith->setFigure("smith");
    smith->setPaused(!isWorking_);
}
