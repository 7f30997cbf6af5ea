#pragma once

#include "engine/base/Database.h"

namespace tables {

// Makes the tables of all features, and brings those of an older world up to date.
void prepare(engine::Database& db);

}
