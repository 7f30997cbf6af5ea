#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// The arena: the own place and who defends it, and three opponents above.
class ArenaViewController final : public SimpleControllerBase {
public:
    ArenaViewController();

    void viewDidLoad() override;
    void btnMoreInfoCallback() override;

protected:
    void onEnter() override;

private:
    void refresh();
    void refreshTeam();
    void fitOpponents();
    void refreshOpponents();
    void refreshRest();
    void buyFight();
    void askForOthers();

    Node *row_team, *row_opponents, *panel_rest;
    Label *lab_rank, *lab_power, *lab_left, *lab_rest;
    Button *btn_buy, *btn_others;
};
