/*
 * Keeps which hero holds which post in the city, and lets the player change it. Only posts with
 * work have a row in city_post: a hero without a row is a civilian, and both put() and postOf()
 * rest on that. A player's own wish is checked by setPost() and answered directly, while appoint()
 * makes no checks and leaves the telling to NewPosts.
 */
#include "host/hero/Heroes.h"

#include "app/config/Table.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/globalcmd.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"

#include <set>

// Who rules the city, builds, trains or learns in it.
namespace {

struct PostRow {
    int Position;
    int MaxCount;

    static PostRow read(const TableRow& row) { return {row.integer("Position"), row.integer("MaxCount")}; }
};
const PostRow* findPost(int position)
{
    static const Table<PostRow> posts{"L_CityPositionCount", &PostRow::Position};
    return posts.find(position);
}

void tellCivilians(Request& request, tutorial::CityDataPB& city)
{
    auto* const post = city.mutable_cityposition()->add_positionlist();
    post->set_position(City_Position::Civilian);
    // Civilians have no rows that could be selected, so they are found by asking for the post of
    // each hero.
    for (const Hero& hero : heroes::all(request))
        if (heroes::postOf(request, hero.id) == City_Position::Civilian)
            setObjectId(post->add_heroid(), hero.id);
}
const CityPart civilians{tellCivilians};

// Told after the heroes themselves.
struct NewPosts {
    // As this is a set, a hero who is appointed twice in one request is told once, with the post
    // he holds when tell() runs.
    std::set<ObjectId> heroes;

    void tell(Request& request)
    {
        for (const ObjectId id : heroes) {
            tutorial::HeroPostPB post;
            setObjectId(post.mutable_heroid(), id);
            post.set_position(heroes::postOf(request, id));
            request.push(CMD_CITY_MODULE, answerOf(CTS_SET_CITY_POSITION), post);
        }
    }
};

void put(const Request& request, ObjectId id, int position)
{
    // The old row goes first, so that a hero never holds two posts. For a civilian nothing is put
    // back.
    request.db().run("DELETE FROM city_post WHERE player = ? AND hero = ? AND private = ?", request.player, id.ObjectID, id.PrivateID);
    if (position != City_Position::Civilian)
        request.db().run("INSERT INTO city_post (player, position, hero, private) VALUES (?, ?, ?, ?)", request.player, position, id.ObjectID,
                         id.PrivateID);
}

void setPost(Request& request, const tutorial::HeroPostPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const ObjectId id = toObjectId(wish.heroid());
    const auto hero = heroes::find(request, id);
    if (!hero || !findPost(wish.position()))
        refuse(ErrDefine::Err_Not_Hero);
    if (hero->state() != HeroState::Idle)
        refuse(ErrDefine::Err_HeroIsNotIdle);
    // Whoever holds the post already is let through even if it is full: with a MaxCount of 1, its
    // one holder may be set there again.
    if (heroes::postOf(request, id) != wish.position() && !heroes::hasRoom(request, wish.position()))
        refuse(ErrDefine::Err_City_Position_Max);
    put(request, id, wish.position());
    request.reply(wish);
}

const Feature postFeature{"", {{{CMD_CITY_MODULE, CTS_SET_CITY_POSITION}, handle(setPost)}}};

} // namespace

namespace heroes {

bool hasRoom(const Request& request, int position)
{
    // The position must be one that findPost() knows; setPost() makes sure of that before it asks.
    return HostCity{request}.heroesOn(position).size() < static_cast<std::size_t>(findPost(position)->MaxCount);
}

int postOf(const Request& request, ObjectId id)
{
    return request.db()
        .value<int>("SELECT position FROM city_post WHERE player = ? AND hero = ? AND private = ?", request.player, id.ObjectID, id.PrivateID)
        .value_or(City_Position::Civilian);
}

void appoint(const Request& request, ObjectId id, int position)
{
    put(request, id, position);
    request.part<NewPosts>().heroes.insert(id);
}

}
