#pragma once

#include "engine/base/Registry.h"

using engine::Registry;
