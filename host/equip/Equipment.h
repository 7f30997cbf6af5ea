#pragma once

#include "app/constant/ObjectId.h"
#include "host/hero/Heroes.h"
#include "proto/EquipPB.pb.h"

#include <optional>
#include <vector>

// The pieces that heroes wear, each with an id of its own. A free piece of the trials is a plain good.
namespace equipment {

std::optional<tutorial::EquipPB> find(const Request& owner, ObjectId piece);
std::vector<tutorial::EquipPB> all(const Request& owner);
ObjectId add(Request& request, tutorial::EquipPB piece);  // gives it its number and tells of it
void update(Request& request, const tutorial::EquipPB& piece);
void replace(Request& request, ObjectId before, const tutorial::EquipPB& piece);  // under the same number
void remove(Request& request, ObjectId piece);

// The six pieces that a leader owns from the start. The hero is not kept yet.
void outfit(Request& request, Hero& hero);
std::int64_t powerOf(const Request& owner, const Hero& hero);  // of a leader's pieces and their jewels

// A hero as others see him, with all that he wears.
void describe(const Request& owner, const Hero& hero, tutorial::HeroDetailPB& detail);

}
