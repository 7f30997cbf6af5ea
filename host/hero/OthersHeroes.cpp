/*
 * Answers one player's questions about the heroes of another: a single hero, or the whole list
 * with their posts. Both handlers first check that the other player exists, then read his heroes
 * through a request made about him, and reply through the asker's own request. Each hero passes
 * through describe(), which hides his real state and his times.
 */
#include "host/hero/Heroes.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/StateDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/equip/Equipment.h"
#include "host/player/Players.h"

#include <utility>

// What players may know of each other's heroes.
namespace {

// All but where he is, and until when: that would be news for an enemy.
void describe(const Request& owner, Hero hero, tutorial::HeroDetailPB& told)
{
    // The hero is a copy, and the name has to be in it before equipment::describe() gets to read
    // him.
    heroes::nameOfficer(owner, hero);
    equipment::describe(owner, hero, told);
    auto& base = *told.mutable_herodata()->mutable_baseproperty();
    // This is set after the description has been filled in, so that a captured or dead hero looks
    // idle, too.
    base.set_state(HeroState::Idle);
    base.clear_exploretime();
    base.clear_revivetime();
}

void tellOthersHero(Request& request, const tutorial::HeroDetailPB& wish)
{
    tutorial::HeroDetailPB answer;
    answer.set_playerid(wish.playerid());
    *answer.mutable_heroid() = wish.heroid();
    if (!players::exists(request.db(), wish.playerid()))
        request.refuse(answer, ErrDefine::Err_Not_Found_Player);
    const Request owner = request.about(wish.playerid());
    auto hero = heroes::find(owner, toObjectId(wish.heroid()));
    if (!hero)
        request.refuse(answer, ErrDefine::Err_Not_Hero);
    describe(owner, std::move(*hero), answer);
    request.reply(answer);
}

void tellOthersHeroes(Request& request, const tutorial::HeroDetailListPB& wish)
{
    tutorial::HeroDetailListPB answer;
    answer.set_playerid(wish.playerid());
    if (!players::exists(request.db(), wish.playerid()))
        request.refuse(answer, ErrDefine::Err_Not_Found_Player);
    const Request owner = request.about(wish.playerid());
    for (const Hero& hero : heroes::all(owner)) {
        describe(owner, hero, *answer.add_herolist());
        // Both lists grow in the same step, so entry i of one and entry i of the other are about
        // the same hero.
        auto* const post = answer.add_heropostlist();
        setObjectId(post->mutable_heroid(), hero.id);
        post->set_position(heroes::postOf(owner, hero.id));
    }
    request.reply(answer);
}

const Feature othersHeroes{
    "", {{{CMD_HERO_MODULE, CTS_OTHER_HEOR_DATA}, handle(tellOthersHero)}, {{CMD_HERO_MODULE, CTS_OTHER_HEORLIST_DATA}, handle(tellOthersHeroes)}}};

} // namespace
