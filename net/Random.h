#pragma once

#include <cstddef>
#include <string>

// Bytes that nobody can guess.
std::string randomBytes(std::size_t count);
