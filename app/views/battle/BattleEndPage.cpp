/*
 * Builds the page that ends a battle, animates it and lets the player leave it once. The
 * constructor sets the look for victory or defeat, and onEnter() starts the fall of the band and
 * the unfolding of the page. goOn_ is shared by the buttons and by the back and return keys:
 * addButton() fills it, and whoever fires first empties it, so that the others do nothing
 * afterwards.
 */
#include "app/views/battle/BattleEndPage.h"

#include "app/battleModule/BattleSounds.h"
#include "app/component/gViewEvent.h"
#include "app/util/Sounds.h"
#include "engine/effect/Particles.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <memory>
#include <utility>

using namespace std::chrono_literals;

BattleEndPage::BattleEndPage(const std::string& title, bool isWon) : isWon_(isWon)
{
    setName("trial_end");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("battle_end"));
    bindNodes(
        layout,
        {{"panel_slot", panel_slot}, {"panel_page", panel_page}, {"panel_stars", panel_stars}, {"img_rays", img_rays}, {"row_buttons", row_buttons}});
    Node& stage = layout.get("stage");
    const auto stand = [&stage] {  // low displays lose the sky
        // A stage of 1280 on a screen of 1136 gets top -144 and is cut above; on a taller screen
        // min() keeps it at 0.
        stage.setPlacement({.left = 0, .right = 0, .top = std::min(0.0f, screen().size().height - stage.height())});
    };
    stand();
    keep(screen().resized().connect(stand));
    layout.get<Label>("lab_title").setText(title);
    img_rays->setVisible(isWon);
    panel_stars->setVisible(false);
    layout.get("img_laurels").setVisible(isWon);
    layout.get<Image>("img_ribbon").setPicture(isWon ? "ribbon_victory" : "ribbon_defeat");
    // While the page is shown the key is used up even if there is nothing to go on to, so it
    // reaches nothing behind it.
    keep(input().onBack([this] {
        if (!isShown())
            return false;  // a report is read over it
        if (!gViewEvent.dispatchSecondLastEvent() && goOn_)  // the newest window first
            goOn_();
        return true;
    }));
    keep(input().onReturn([this] {
        if (isShown() && goOn_)
            goOn_();
        return isShown();
    }));
}

void BattleEndPage::onEnter()
{
    setOpacity(0);
    run(fadeIn(200ms));
    // The rays turn about their anchor, so it has to be in the middle.
    img_rays->setAnchor({0.5f, 0.5f});
    img_rays->run(forever(rotateBy(20s, 360)));
    dropBand();
    functionCommon::playSoundDeffectEx(isWon_ ? Sound::BATTLE_PVE_VICTORY : Sound::BATTLE_PVE_DEFEATED);
}

// The result falls from above, and the page below it unfolds where it lands.
void BattleEndPage::dropBand()
{
    constexpr float height = 420;
    Node& band = get("panel_band");
    // The position is read after this, since it is both where the fall ends and what its start is
    // measured from.
    settle();
    const Vec2 place = band.position();
    band.setPosition(place + Vec2{0, height});
    band.run(sequence(eased(ease::in, moveTo(260ms, place)), scaleTo(70ms, Vec2{1.04f, 0.86f}), eased(ease::backOut, scaleTo(200ms, 1))));
    panel_page->setScale(Vec2{1, 0});
    // The delay equals the 260 ms of the fall, so the page starts to open at the landing and is
    // full at 480 ms, while the band is still springing back.
    panel_page->run(sequence(delay(260ms), eased(ease::out, scaleTo(220ms, 1))));
}

// Adds new images to the holders, so it is meant for one call a page. With 2 stars the third place
// is dark at once, and the others land after 900 and 1300 ms; 0 leaves all three dark.
void BattleEndPage::showStars(int stars)
{
    panel_stars->setVisible(true);
    get("img_laurels").setVisible(false);
    constexpr int places = 3;
    constexpr Seconds first = 900ms, each = 400ms;
    for (int i = 1; i <= places; ++i) {
        Node& holder = panel_stars->get("img_star_" + std::to_string(i));
        auto& star = holder.add<Image>("icon_new_star");
        star.setSize(holder.size());
        star.setPosition({holder.width() / 2, holder.height() / 2});
        if (i > stars) {
            star.setTint(Color::hex(0x20282A, 150));
            continue;
        }
        // Invisible and too large until its turn; then it shrinks to 0.92, a little below its
        // size, and settles at 1.
        star.setOpacity(0);
        star.setScale(2.6f);
        star.run(sequence(
            delay(first + each * (i - 1)), together(fadeIn(120ms), eased(ease::in, scaleTo(180ms, 0.92f))), call([&star, louder = 2 * float(i - 1)] {
                // The second argument grows by 2 with each star: 0, 2, 4.
                playBattleSound("fight_star", louder);
                auto& sparks = star.add<Particles>("sparks");
                sparks.setPosition({star.width() / 2, star.height() / 2});
            }),
            scaleTo(120ms, 1)));
    }
}

void BattleEndPage::setPageHeight(float height)
{
    // Taken before the height changes. If the panel had 500 and gets 420, less is 80 and the
    // buttons move up from 900 to 820; a taller page moves them down.
    const float less = panel_page->height() - height;
    panel_page->setPlacement({.left = 12, .right = 12, .top = 344});
    panel_page->setHeight(height);
    row_buttons->setPlacement({.top = 900 - less, .middleX = true});
}

// Leaves goOn_ alone, so it can be tapped again and the back key never triggers it.
void BattleEndPage::addLook(const std::string& name, const std::string& text, std::function<void()> tapped)
{
    auto& button = row_buttons->add<Button>();
    applyStyle(button, "button.slate");
    button.setName(name);
    button.setTitle(text);
    button.setWidth(140);
    button.onTap(std::move(tapped));
}

void BattleEndPage::addButton(const std::string& name, const std::string& text, std::function<void()> tapped, Way way)
{
    const bool isWayOn = way == Way::On;
    auto& button = row_buttons->add<Button>();
    applyStyle(button, isWayOn ? "button.green" : "button.slate");
    button.setName(name);
    button.setTitle(text);
    button.setWidth(isWayOn ? 298 : 220);
    const auto once = [this, &button, tapped = std::move(tapped)] {
        button.setTouchable(false);
        // The exchange empties goOn_ before tapped() runs, so a second press on any of these
        // buttons or a key finds nothing. When a key called goOn_, the local goOn now owns the
        // very closure that is running and keeps it alive until tapped() returns.
        if (const auto goOn = std::exchange(goOn_, nullptr))
            tapped();
    };
    button.onTap(once);
    // The first button is taken whatever its way, so a lone Aside serves the keys too. After that
    // only a Way::On replaces it: Aside then On gives On, On then Aside stays On.
    if (isWayOn || !goOn_)
        goOn_ = once;
}
