#pragma once

#include "engine/widget/Image.h"
#include "engine/using.h"

namespace functionCommon {

// Something in a scene answers a touch: its picture lights up for a moment.
void addHighLightSprite(Image& picture);

}
