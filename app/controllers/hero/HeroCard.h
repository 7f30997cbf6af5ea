#pragma once

#include "app/models/hero/HeroItem.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

// One hero in a list: who he is, how strong, and what he wears. With a task the card shows what he could do instead.
//
//     showHeroes(*list, {{.hero = hero, .line = HeroLine::Leader,
//                         .task = HeroCard::Task{.text = skill, .title = textOf("hero_choose"), .run = [=] { choose(hero->id()); }}}});
struct HeroCard {
    struct Task {
        std::string text{};
        TimeInfoPtr time{};  // counted down on the card
        std::string title;
        bool isEnabled = true;
        std::function<void()> run;
        struct Second {
            std::string title;
            bool isEnabled = true;
            std::function<void()> run;
        };
        std::optional<Second> second{};
        bool hasPost = false;  // a button that gives him another post
        bool isQuiet = false;  // its button: what ends something, or what each row offers
    };
    const HeroItem* hero = nullptr;
    int kind = 0;           // of a hero whom the player hasn't met
    HeroLine line{};
    std::optional<Task> task{};
    std::string heading{};  // a line between two groups, with neither
};

// A tap on a card without a task opens the hero's page, or tells how he can be won.
void showHeroes(engine::ListView& list, std::vector<HeroCard> cards);
