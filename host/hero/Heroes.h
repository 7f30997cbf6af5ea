#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/StateDefine.h"
#include "app/logic/hero/HeroLogic.h"
#include "host/core/Request.h"
#include "proto/HeroData.pb.h"

#include <optional>
#include <vector>

// One hero of a player: the record that the client gets, too.
struct Hero {
    ObjectId id;
    tutorial::HeroData data;

    tutorial::HeroPropertyPB& base() { return *data.mutable_baseproperty(); }
    const tutorial::HeroPropertyPB& base() const { return data.baseproperty(); }
    int lv() const { return base().lv(); }
    HeroState state() const { return static_cast<HeroState>(base().state()); }
};

// New ones are gained like goods: `Goods{request}.change(10000, 1)`. Whoever has the hero gets his seals instead.
namespace heroes {

std::vector<Hero> all(const Request& request);
std::optional<Hero> find(const Request& request, ObjectId id);
bool has(const Request& request, int kind);
void nameOfficer(const Request& owner, Hero& hero);  // if nobody plays his lord, and he has no name yet

// The hero that a request is about, if he may grow; or the request is refused: unknown, captured or dead.
template <class Answer>
Hero asked(const Request& request, const tutorial::ObjectID& id, const Answer& answer);

// Takes what a step asks, from the player's goods and the hero's points. An error code, or 0. The hero is not kept yet.
int pay(Request& request, Hero& hero, const HeroLogic::Cond& cond);

// Keeps him as he is now, with the power of what he wears, and tells his player.
void update(Request& request, Hero hero);

// Experience for a leader, with the player's additions to it; the city's works teach whoever sees to them:
// Goods{request}.change(HERO_EXP, n). And for the trials, where the castle and the hero's layer set a limit.
void teach(Request& request, Hero hero, double exp);
bool isAtTop(const Hero& hero);  // as a leader
void train(Request& request, Hero hero, double exp);
int highestTrialLevel(const Request& request, const Hero& hero);

int rename(Hero& hero, const std::string& name);  // an error code, or 0
void bury(Request& request, Hero& hero);  // he comes back by himself after three days
void free(Hero& hero);                    // from prison or death

// Posts in the city. Every hero has exactly one; civilians have none of the work.
int postOf(const Request& request, ObjectId id);
bool hasRoom(const Request& request, int position);
void appoint(const Request& request, ObjectId id, int position);  // tells it after the hero himself

int refusal(const std::optional<Hero>& hero);
template <class Answer>
Hero asked(const Request& request, const tutorial::ObjectID& id, const Answer& answer)
{
    auto hero = find(request, toObjectId(id));
    if (const int err = refusal(hero))
        request.refuse(answer, err);
    return *std::move(hero);
}

}
