#pragma once

namespace functionCommon {

// What a button says whose feature doesn't exist yet.
void tellNotBuilt();

}
