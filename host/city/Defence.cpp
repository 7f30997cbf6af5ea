/*
 * Keeps the armies that a player has arranged and works out who stands on the wall now. save
 * checks a wish against soldiers, heroes and places, merges it with the saved one and stores it as
 * rows of army_config. saved returns those rows unchanged, while defence::posts hands them,
 * together with the idle commanders, to DefenceLogic, which names the actual defenders. The answer
 * to a wish for the wall comes from defence::posts, so it can differ from what was stored.
 */
#include "app/config/troop/TroopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/globalcmd.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/city/HostCity.h"
#include "host/city/Siege.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/hero/Heroes.h"
#include "host/troop/Troops.h"
#include "proto/ArmyPB.pb.h"

#include <algorithm>
#include <set>

// Armies that a player has arranged beforehand: the one on the wall, and some to march out with. What is kept are wishes:
// whoever is away now stands there again when he comes back, and a kind that was taken off the wall is kept with none.
namespace {

using DefenceLogic::Post;
using DefenceLogic::Posts;
using tutorial::ArmySaveConfigPB;

// The numbers are both what the client sends and what the table holds, so changing them would cut
// off the armies already saved.
enum Type { OnTheWall = 0, ToMarchOut = 1 };
constexpr int mostArmies = 10;
constexpr std::size_t mostKinds = 100;

Posts saved(const Request& request, int type, int index)
{
    Posts posts;
    for (const auto& [troop, count, hero, privateID] : rows<int, std::int64_t, int, int>(
             request,
             "SELECT troop, count, hero, private FROM army_config WHERE player = ? AND type = ? AND number = ? "
             "ORDER BY troop",
             request.player, type, index))
        posts.push_back({troop, count, {hero, privateID}});
    return posts;
}

// Sends the saved wishes, not who stands there at present. An army without rows is left out, so
// the list can have gaps in its indices.
void fillPosts(Request& request, tutorial::CityDataPB& city)
{
    for (const Type type : {OnTheWall, ToMarchOut}) {
        for (int index = 0; index < mostArmies; ++index) {
            const Posts posts = saved(request, type, index);
            if (posts.empty())
                continue;
            auto* army = type == OnTheWall ? city.mutable_cityposition()->add_inconfig() : city.mutable_cityposition()->add_outconfig();
            army->set_index(index);
            for (const auto& [troop, count, hero] : posts) {
                auto* line = army->add_config();
                line->set_id(troop);
                line->set_count(count);
                if (hero)
                    setObjectId(line->mutable_object(), hero);
            }
        }
    }
}
const CityPart postsOfCity{fillPosts};

// Commanders who are at hand, the best first.
std::vector<ObjectId> leaders(const Request& request)
{
    std::vector<Hero> idle;
    for (const ObjectId id : HostCity{request}.heroesOn(City_Position::Commander))
        if (const auto hero = heroes::find(request, id); hero && hero->state() == HeroState::Idle)
            idle.push_back(*hero);
    // Negating the level puts the higher first, while equal levels go by the smaller id: 20, 30,
    // 30 becomes the two of 30 in order of id, then 20.
    std::ranges::sort(idle, [](const Hero& a, const Hero& b) { return std::pair{-a.lv(), a.id} < std::pair{-b.lv(), b.id}; });
    std::vector<ObjectId> ids;
    for (const Hero& hero : idle)
        ids.push_back(hero.id);
    return ids;
}

// Does the wall have places for them all?
bool fits(const Request& request, const Posts& posts)
{
    DefenceLogic::Places room = DefenceLogic::wallPlaces(HostCity{request});
    // Soldiers and traps use up separate room. With 1000 places for soldiers, 400 who take 2 each
    // leave 200, while 600 would leave -200 and not fit.
    for (const Post& post : posts)
        room.of(post.troop) -= static_cast<double>(post.count * TroopLT::GetTroopPopul(post.troop, troops::level(request, post.troop)));
    return room.soldiers >= 0 && room.traps >= 0;
}

void fillPosts(ArmySaveConfigPB& answer, const Posts& posts)
{
    for (const auto& [troop, count, hero] : posts) {
        auto* row = answer.add_trooplist();
        row->set_troopid(troop);
        row->set_count(count);
        if (hero)
            setObjectId(row->mutable_heroid(), hero);
    }
}

std::pair<int, std::int64_t> withoutLeader(const Post& post)
{
    return {post.troop, post.count};
}

// Replaces the whole army; empty posts just clear it. The table's key allows each troop once in an
// army, so posts mustn't name one twice.
void store(const Request& request, int type, int index, const Posts& posts)
{
    request.db().run("DELETE FROM army_config WHERE player = ? AND type = ? AND number = ?", request.player, type, index);
    for (const auto& [troop, count, hero] : posts)
        request.db().run("INSERT INTO army_config (player, type, number, troop, count, hero, private) VALUES (?, ?, ?, ?, ?, ?, ?)", request.player,
                         type, index, troop, count, hero.ObjectID, hero.PrivateID);
}

// The answer holds who stands there now, whether the wish was granted or not: screens take it over.
void save(Request& request, const ArmySaveConfigPB& wish)
{
    ArmySaveConfigPB answer;
    answer.set_index(wish.index());
    answer.set_type(wish.type());
    const bool isWall = wish.type() == OnTheWall;
    const bool isKnown = (isWall || wish.type() == ToMarchOut) && wish.index() >= 0 && wish.index() < mostArmies;
    // Has to leave save, since the lines after a refusal take the wish as valid. Posts are filled
    // in only for a known type and index.
    const auto refuse = [&](int err) {
        if (isKnown)
            fillPosts(answer, isWall ? defence::posts(request) : saved(request, wish.type(), wish.index()));
        request.refuse(answer, err);
    };
    if (!isKnown || static_cast<std::size_t>(wish.trooplist_size()) > mostKinds)
        refuse(ErrDefine::Err_TroopEmpty);
    Posts posts;
    std::set<int> kinds;
    std::set<int> leading;
    for (const auto& troop : wish.trooplist()) {
        const ObjectId hero = toObjectId(troop.heroid());
        // A line may go without a hero, but no hero may lead two: the second insert fails.
        // Likewise kinds lets each troop come only once.
        const bool mayLead = !hero || (heroes::find(request, hero) && leading.insert(hero.PrivateID).second);
        if (troop.count() <= 0 || troop.count() > troops::count(request, troop.troopid()) || !kinds.insert(troop.troopid()).second || !mayLead)
            refuse(ErrDefine::Err_NoEnough_Troop);
        posts.push_back({troop.troopid(), troop.count(), hero});
    }
    if (isWall && !fits(request, posts))
        refuse(ErrDefine::Err_Troop_OverSize);

    // Who only finds no room beside the strongest isn't taken off: he takes the place of whoever falls.
    const bool areStrongest =
        isWall &&
        std::ranges::is_permutation(posts, DefenceLogic::strongest(HostCity{request}, HostTroops{request}, {}), {}, withoutLeader, withoutLeader);
    // Reads the old rows, so it has to run before store deletes them. An empty wish skips this and
    // the next step, and so clears the army.
    if (!posts.empty())
        posts = DefenceLogic::keepAbsent(HostTroops{request}, saved(request, wish.type(), wish.index()), std::move(posts));
    if (isWall && !posts.empty()) {
        // A line that covers all the idle of its kind becomes everyone, which frees it from
        // today's number: with 500 idle, 500 turns into everyone and 300 stays 300. An idle kind
        // that was left out gets a line with 0, unless the wish equals the strongest line-up.
        for (const auto& [troop, count] : HostTroops{request}.troopsIn(TroopState::Troop_Idle)) {
            const auto post = std::ranges::find(posts, troop, &Post::troop);
            if (post != posts.end() && post->count >= count)
                post->count = DefenceLogic::everyone;
            else if (post == posts.end() && !areStrongest)
                posts.push_back({troop, 0});
        }
    }
    store(request, wish.type(), wish.index(), posts);
    // For the wall this works out the defenders anew, so it has to follow store.
    fillPosts(answer, isWall ? defence::posts(request) : posts);
    city::tellRecord(request);
    request.reply(answer);
}

const Feature defenceFeature{R"(
    CREATE TABLE IF NOT EXISTS army_config (
        player INTEGER NOT NULL,
        type INTEGER NOT NULL,
        number INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        count INTEGER NOT NULL,
        hero INTEGER NOT NULL,
        private INTEGER NOT NULL,
        PRIMARY KEY (player, type, number, troop)) WITHOUT ROWID;
)",
                             {{{CMD_CITY_MODULE, CTS_DEFEND_ARMY_CONFIG}, handle(save)}}};

} // namespace

namespace defence {

Posts posts(const Request& request)
{
    const HostCity city{request};
    const HostTroops troops{request};
    const std::vector<ObjectId> mayLead = leaders(request);
    return DefenceLogic::defenders(city, troops, saved(request, OnTheWall, DefenceLogic::theWall), mayLead);
}

// Takes the first idle hero in the order that heroesOn gives. The id is empty when there is none,
// so callers have to check it.
ObjectId keeper(const Request& request)
{
    for (const ObjectId id : HostCity{request}.heroesOn(City_Position::Vindicator))
        if (const auto hero = heroes::find(request, id); hero && hero->state() == HeroState::Idle)
            return id;
    return {};
}

}
