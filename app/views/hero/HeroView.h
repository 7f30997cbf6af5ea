/*
 * Mirrors a living object on the screen: a picture and two labels are built once and then changed
 * when the object sends a signal. A change of state picks a new picture, a change of hp or
 * experience rewrites the values, and the kill signal plays the frames of dying. The values are
 * read afresh from the object each time, with no copy kept here.
 */
#pragma once

#include "engine/base/Signal.h"
#include "engine/node/Action.h"
#include "engine/using.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <string_view>

#include <fmt/format.h>

// Draws anybody who can stand, shoot and fall, with his values above him, and follows him as long as it lives. The object
// says who he is by getId, getNickname, getState, getHp, getLevel, getExp, getAttack and getArmor, and tells of each change
// by one of four signals.
template <class Hero>
class HeroView final : public Node {
public:
    explicit HeroView(Hero& hero) : hero_(hero)
    {
        constexpr float nameHeight = 100, stateHeight = 70;
        setSize({1, 1});
        sprite_ = &add<Image>();
        addLabel(nameHeight).setText(fmt::format("{}:{}", hero.getId(), hero.getNickname()));
        state_ = &addLabel(stateHeight);
        state_->setColor(Color::hex(0xE02818));
        keep(hero.CHANGE_STATE_EVENT.connect([this] { updateSprite(); }));
        keep(hero.KILL_EVENT.connect([this] { playDeath(); }));
        keep(hero.HP_CHANGED_EVENT.connect([this] { updateLabel(); }));
        keep(hero.EXP_CHANGED_EVENT.connect([this] { updateLabel(); }));
        // The signals tell of changes only, so the first picture and the first values are drawn by
        // hand.
        updateSprite();
        updateLabel();
    }

    HeroView& flipX(bool flip)
    {
        isFlipped_ = flip;
        sprite_->setFlipped(flip);
        return *this;
    }
    bool isFlipX() const { return isFlipped_; }

private:
    Label& addLabel(float height)
    {
        constexpr float size = 22;
        auto& label = add<Label>("", size);
        label.setAnchor({0.5f, 0.5f});
        label.setPosition({0, height});
        return label;
    }
    void show(std::string_view picture)
    {
        sprite_->setPicture(picture);
        sprite_->setAnchor({0.5f, 0.5f});
        sprite_->setPosition({});
    }
    // Any state other than these two leaves the picture as it is.
    void updateSprite()
    {
        const auto state = hero_.getState();
        if (state == "idle")
            show("HeroIdle");
        else if (state == "firing")
            show("HeroFiring");
    }
    void updateLabel()
    {
        // Level, attack and armor have no signal here. Their changes show with the next one for hp
        // or experience.
        state_->setText(fmt::format(
            "hp:{}, level.exp:{}.{}, attack:{}, armor:{}", hero_.getHp(), hero_.getLevel(), hero_.getExp(), hero_.getAttack(), hero_.getArmor()));
    }
    void playDeath()
    {
        constexpr int pictures = 4;
        constexpr auto each = std::chrono::milliseconds{150};
        std::vector<ActionPtr> steps;
        // Shows HeroDead0001 to HeroDead0004 for 150 ms each, 600 ms in all, and the last one
        // stays. The number is captured by value, because the loop is over when the steps run.
        for (int picture = 1; picture <= pictures; ++picture) {
            steps.push_back(call([this, picture] { show(fmt::format("HeroDead{:04}", picture)); }));
            steps.push_back(delay(each));
        }
        run(sequence(std::move(steps)));
    }

    // Not owned: the object must outlive this view, which reads it at each signal.
    Hero& hero_;
    Image* sprite_ = nullptr;
    Label* state_ = nullptr;
    bool isFlipped_ = false;
};
