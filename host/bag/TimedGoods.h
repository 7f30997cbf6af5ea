#pragma once

#include "app/constant/ObjectId.h"
#include "host/core/Due.h"

#include <optional>

// Things that don't keep, such as holiday boxes. Each is an instance of its own, numbered by the countdown at whose end
// it is gone.
namespace timedGoods {

void add(Request& request, int object, HostTime keeps);
std::optional<Due> timeOf(const Request& request, ObjectId object);  // nothing for what lasts

}
