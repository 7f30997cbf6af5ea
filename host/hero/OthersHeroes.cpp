#include "host/hero/Heroes.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/StateDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/equip/Equipment.h"
#include "host/player/Players.h"

// What players may know of each other's heroes.
namespace {

void tellOthersHeroes(Request& request, const tutorial::HeroDetailListPB& wish)
{
    tutorial::HeroDetailListPB answer;
    answer.set_playerid(wish.playerid());
    if (!players::exists(request.db(), wish.playerid()))
        request.refuse(answer, ErrDefine::Err_Not_Found_Player);
    const Request owner = request.about(wish.playerid());
    for (const Hero& hero : heroes::all(owner)) {
        auto& told = *answer.add_herolist();
        equipment::describe(owner, hero, told);
        auto& base = *told.mutable_herodata()->mutable_baseproperty();
        base.set_state(HeroState::Idle);  // where he is would be news for an enemy
        base.clear_exploretime();
        base.clear_revivetime();
        auto* const post = answer.add_heropostlist();
        setObjectId(post->mutable_heroid(), hero.id);
        post->set_position(heroes::postOf(owner, hero.id));
    }
    request.reply(answer);
}

const Feature othersHeroes{"", {{{CMD_HERO_MODULE, CTS_OTHER_HEORLIST_DATA}, handle(tellOthersHeroes)}}};

} // namespace
