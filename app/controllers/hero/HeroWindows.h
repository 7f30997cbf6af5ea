#pragma once

#include "app/models/hero/HeroItem.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/EditBox.h"

#include <string>

// The post that a hero holds in the city.
class PosSelectLayer final : public WindowBase {
public:
    explicit PosSelectLayer(ObjectId hero);
};

// Another name: for a hero of the player's, or for one who sits in his prison.
class HeroRenameController final : public WindowBase {
public:
    struct Param {
        ObjectId hero{};
        int prisoner = 0;  // his number in the prison, where he is one
        std::string name{};
    };
    explicit HeroRenameController(Param param);

private:
    void confirm();

    Param param_;
    EditBox* edit_ = nullptr;
};

// Posts, lines and natures of heroes, and what they mean.
class PveHeroMoreInfoLayer final : public WindowBase {
public:
    explicit PveHeroMoreInfoLayer(HeroLine line, int hero = 0);  // who he is comes first
};

// Books for a hero: how many, and the level that they lead to.
void openExperience(ObjectId hero, HeroLine line);
bool isAtLimit(const HeroItem& hero, HeroLine line);  // he learns no more,
bool isHeldByCastle(const HeroItem& hero, HeroLine line);  // or not before the castle has grown
bool hasBooksFor(const HeroItem& hero, HeroLine line);  // in the bag, and he could still learn from them

// A hero whom the player hasn't met: what he is like, and how he can be won.
class PubNotOwnHeroInfo final : public WindowBase {
public:
    PubNotOwnHeroInfo(int kind, HeroLine line);
};
