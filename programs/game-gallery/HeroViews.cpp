/*
 * Puts a HeroView beside three buttons that change the archer it watches. A tap writes to the
 * archer's fields and then dispatches the matching signal, which is how the view can learn of the
 * change.
 */
#include "app/views/hero/HeroView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "programs/game-gallery/GamePage.h"

#include <algorithm>
#include <memory>
#include <string>

namespace {

// Who is shot at until he falls.
struct Archer {
    // HeroView is a template over this type, so getters and signals are matched by name when it is
    // compiled.
    int getId() const { return 7; }
    std::string getNickname() const { return "Linnet"; }
    std::string getState() const { return state; }
    int getHp() const { return hp; }
    int getLevel() const { return 3; }
    int getExp() const { return exp; }
    int getAttack() const { return 12; }
    int getArmor() const { return 5; }

    // The signals carry no values. Whoever listens has to ask the getters, so a field must be
    // changed before its signal is dispatched.
    engine::Signal<> CHANGE_STATE_EVENT, KILL_EVENT, HP_CHANGED_EVENT, EXP_CHANGED_EVENT;
    std::string state = "idle";
    int hp = 40;
    int exp = 0;
};

const Page heroView("hero view", [](Node& area) {
    beGame();
    Node& rows = column(area, 20);
    Node& field = rows.add<Node>();
    field.setSize({560, 260});
    // Each button's function holds a share, so the archer lives as long as a button can still
    // change him.
    const auto archer = std::make_shared<Archer>();
    auto& view = field.add<HeroView<Archer>>(*archer);
    view.setPosition({280, 90});
    Node& buttons = row(rows);
    const auto add = [&](const char* title, std::function<void()> tap) {
        auto& button = buttons.add<Button>();
        applyStyle(button, "button.slate.small");
        button.setTitle(title);
        button.setSize({130, 60});
        button.onTap(std::move(tap));
    };
    add("shoot", [archer] {
        archer->state = archer->state == "idle" ? "firing" : "idle";
        archer->CHANGE_STATE_EVENT.dispatch();
        ++archer->exp;
        archer->EXP_CHANGED_EVENT.dispatch();
    });
    add("hit", [archer] {
        // Four hits take 40 down to 0, and the fourth also dispatches the kill. Further hits stay
        // at 0.
        archer->hp = std::max(0, archer->hp - 10);
        archer->HP_CHANGED_EVENT.dispatch();
        if (archer->hp == 0)
            archer->KILL_EVENT.dispatch();
    });
    add("turn", [&view] { view.flipX(!view.isFlipX()); });
});

}
