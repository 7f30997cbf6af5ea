#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/WindowView/WindowBase.h"

// Enough seals of a hero have come for a skill of his to open or to grow.
class heroSkillUpLayer final : public WindowBase {
public:
    heroSkillUpLayer(ObjectId hero, int seal);
};
