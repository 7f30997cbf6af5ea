#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/WindowView/WindowBase.h"

// A piece for leaders: what it adds, which jewels sit in it, and what its set does. One that the player doesn't own is
// shown as the smith makes it.
class SuitInfoController final : public WindowBase {
public:
    explicit SuitInfoController(ObjectId piece);
};
