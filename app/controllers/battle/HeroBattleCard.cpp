/*
 * Draws one hero of the player's team as a card that can be tapped. What changes comes in through
 * refresh, which the constructor calls once so that the card is filled from the start. The card
 * remembers the last readiness to notice the moment when it begins.
 */
#include "app/controllers/battle/HeroBattleCard.h"

#include "app/util/Sounds.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/ProgressBar.h"

using namespace std::chrono_literals;

HeroBattleCard::HeroBattleCard(const HeroField::Fighter& hero, int place, std::function<void()> tapped) : uid_(hero.uid), place_(place)
{
    setSize({102, 138});
    Node& layout = addChild(loadLayout("hero_battle_card"));
    bindNodes(layout,
              {{"panel_hero", panel_hero}, {"img_ready", img_ready}, {"lab_ready", lab_ready}, {"bar_life", bar_life}, {"bar_morale", bar_morale}});
    auto& icon = panel_hero->add<ItemIcon>(hero.oid, 100.f);
    icon.closeTip();
    icon.setPlacement({.left = 0, .top = 0});
    onTap(std::move(tapped));
    refresh(hero, false, true);
}

void HeroBattleCard::refresh(const HeroField::Fighter& hero, bool isWaiting, bool hasFoes)
{
    constexpr double enough = 100;
    // Kept because HeroBattleFace still counts it for a hero who is no longer on the field.
    fullLife_ = hero.fullLife;
    const bool isReady = hero.stands && hero.skill != 0 && hero.morale >= enough;
    // Lessons point at the first who is ready, once, and while there is somebody to see what he can do.
    setName((isReady && !isWaiting && hasFoes ? "card_ready_" : "card_") + std::to_string(place_));
    bar_life->setPercent(hero.fullLife > 0 ? float(100 * hero.life / hero.fullLife) : 0);
    bar_morale->setPercent(hero.stands ? float(hero.morale) : 0);
    panel_hero->setGrey(!hero.stands);
    lab_ready->setVisible(isReady && !isWaiting);
    img_ready->setVisible(isReady);
    img_ready->setOpacity(isWaiting ? 0.4f : 1);
    // Only the change to ready makes a sound, not each refresh. As isReady_ starts as false, a
    // hero who enters with 100 morale sets it off at once.
    if (isReady && !isReady_) {
        functionCommon::playSoundDeffect(SoundFile::Hero_Energy);
        panel_hero->run(sequence(scaleTo(90ms, 1.06f), scaleTo(120ms, 1)));
    }
    isReady_ = isReady;
}
