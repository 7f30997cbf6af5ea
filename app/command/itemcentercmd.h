/*
 * Declares the requests to list a store and use objects.
 */
#pragma once

#include <cstdint>

namespace itemcentercmd {

void reqstorehouse(int library);
void useobject(int objectID, int privateID, std::int64_t count);

}
