#include "host/chest/Chests.h"

namespace chests {

void afterWin(Request&, int, double, bool) {}

}
