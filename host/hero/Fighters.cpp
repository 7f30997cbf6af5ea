/*
 * Turns the ids of a wish into full hero records with their equipment, and sets an error if a hero
 * or their number won't do.
 */
#include "host/hero/Fighters.h"

#include "app/constant/ErrDefine.h"
#include "app/logic/trials/TrialsLogic.h"
#include "host/equip/Equipment.h"
#include "host/hero/Heroes.h"

#include <algorithm>

namespace heroes {

// err is written only on failure, so the caller must start it at no error. Checking goes on after
// a failure, and a later error replaces an earlier one.
tutorial::HeroDetailListPB fighters(const Request& request, const google::protobuf::RepeatedPtrField<tutorial::ObjectID>& ids, int& err)
{
    tutorial::HeroDetailListPB chosen;
    for (const auto& id : ids) {
        const auto hero = find(request, toObjectId(id));
        // Only the objectid is compared, not the private number.
        const bool isTwice = std::ranges::any_of(chosen.herolist(), [&](const auto& other) { return other.heroid().objectid() == id.objectid(); });
        if (!hero || isTwice)
            err = ErrDefine::Err_Not_Hero;
        else if (hero->state() == HeroState::BeCaptured || hero->state() == HeroState::Dead)
            err = ErrDefine::Err_HeroIsNotIdle;
        else
            equipment::describe(request, *hero, *chosen.add_herolist());
    }
    if (chosen.herolist().empty() || std::size_t(chosen.herolist_size()) > TrialsLogic::mostHeroes)
        err = ErrDefine::Err_Not_Hero;
    return chosen;
}

}
