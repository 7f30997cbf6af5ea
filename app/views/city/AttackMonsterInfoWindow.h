#pragma once

#include "app/views/WindowView/WindowBase.h"

// The monster that holds some places of the city, its troops, and the way to fight it.
class AttackMonsterInfoWindow final : public WindowBase {
public:
    explicit AttackMonsterInfoWindow(int monster);

private:
    void btnAttackCallback();

    int monster_;
    Button* btn_attack = nullptr;
};
