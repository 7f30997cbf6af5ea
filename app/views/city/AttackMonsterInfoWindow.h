#pragma once

#include "app/views/WindowView/WindowBase.h"

// Who holds some places of the city, with what troops, and the way to fight him.
class AttackMonsterInfoWindow final : public WindowBase {
public:
    explicit AttackMonsterInfoWindow(int monster);

private:
    void btnAttackCallback();

    int monster_;
    Button* btn_attack = nullptr;
};
