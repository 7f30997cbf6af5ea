#include "host/hero/Heroes.h"

#include "app/config/Table.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "host/technology/HostResearch.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int firstLayer = 310;
constexpr int firstStar = 1;
constexpr int equipmentSlots = 6;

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

tutorial::StoreHouseItemPB item(const Hero& hero)
{
    tutorial::StoreHouseItemPB item;
    setObjectId(item.mutable_objectid(), hero.id);
    item.set_count(1);
    item.set_itemcate(objectCateID::HERO);
    *item.mutable_herodata() = heroes::record(hero);
    return item;
}

void gain(Request& request, Goods& goods, ObjectId object, double count)
{
    for (int i = 0; i < static_cast<int>(count); ++i) {
        auto row = request.db().query("INSERT INTO hero (player, id, private, pveLayer, pveStar) "
                                      "SELECT ?, ?, ifnull(max(private), 0) + 1, ?, ? FROM hero WHERE player = ? RETURNING private",
                                      request.player, object.ObjectID, firstLayer, firstStar, request.player);
        row.step();
        const ObjectId id{object.ObjectID, row.get<int>(0)};
        row.step();
        goods.tell(item(*heroes::find(request, id)));
    }
}
const GoodsKind kind{objectCateID::HERO, gain};

// What the city's works teach goes to whoever sees to them, else to the commander.
void gainExperience(Request& request, Goods&, ObjectId, double count)
{
    for (const int post : {City_Position::Aediles, City_Position::Commander})
        for (const ObjectId id : HostCity{request}.heroesOn(post))
            if (const auto hero = heroes::find(request, id))
                return heroes::teach(request, *hero, count);
}
const GoodsKind experience{objectCateID::HERO_EXP, gainExperience};

void fill(Request& request, tutorial::StoreHouseMsg& library)
{
    for (const Hero& hero : heroes::all(request))
        *library.add_item() = item(hero);
}
const Library library{2, fill};

int highestLevel(const Request& request)
{
    int highest = 0;
    for (const Hero& hero : heroes::all(request))
        highest = std::max(highest, hero.lv);
    return highest;
}
const HeroLevel highest{highestLevel};

int postOf(const Request& request, ObjectId hero)
{
    auto row = request.db().query("SELECT position FROM city_post WHERE player = ? AND hero = ? AND private = ?", request.player,
                                  hero.ObjectID, hero.PrivateID);
    return row.step() ? row.get<int>(0) : City_Position::Civilian;
}

void setPost(Request& request, const tutorial::HeroPostPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(STC_SET_CITY_POSITION_BACK, wish, err); };
    const ObjectId id = toObjectId(wish.heroid());
    const auto hero = heroes::find(request, id);
    const PostRow* post = findPost(wish.position());
    if (!hero || !post)
        refuse(ErrDefine::Err_Not_Hero);
    if (hero->state != HeroState::Idle)
        refuse(ErrDefine::Err_HeroIsNotIdle);
    const auto holders = HostCity{request}.heroesOn(wish.position());
    if (wish.position() != City_Position::Civilian && postOf(request, id) != wish.position() &&
        holders.size() >= static_cast<std::size_t>(post->MaxCount))
        refuse(ErrDefine::Err_City_Position_Max);
    heroes::appoint(request, id, wish.position());
    request.reply(STC_SET_CITY_POSITION_BACK, wish);
}

tutorial::HeroDetailPB detail(const Request& owner, const Hero& hero)
{
    tutorial::HeroDetailPB detail;
    detail.set_playerid(owner.player);
    setObjectId(detail.mutable_heroid(), hero.id);
    detail.set_post(postOf(owner, hero.id));
    *detail.mutable_herodata() = heroes::record(hero);
    return detail;
}

void tellOthersHeroes(Request& request, const tutorial::HeroDetailListPB& wish)
{
    tutorial::HeroDetailListPB answer;
    answer.set_playerid(wish.playerid());
    if (!players::exists(request.db(), wish.playerid()))
        request.refuse(STC_OTHER_HEORLIST_DATA_BACK, answer, ErrDefine::Err_Not_Found_Player);
    const Request owner = request.about(wish.playerid());
    for (const Hero& hero : heroes::all(owner)) {
        *answer.add_herolist() = detail(owner, hero);
        if (const int position = postOf(owner, hero.id); position != City_Position::Civilian) {
            auto* post = answer.add_heropostlist();
            setObjectId(post->mutable_heroid(), hero.id);
            post->set_position(position);
        }
    }
    request.reply(STC_OTHER_HEORLIST_DATA_BACK, answer);
}

void tellOthersHero(Request& request, const tutorial::HeroDetailPB& wish)
{
    const Request owner = request.about(wish.playerid());
    const auto hero = heroes::find(owner, toObjectId(wish.heroid()));
    if (!hero) {
        tutorial::HeroDetailPB answer;
        answer.set_playerid(wish.playerid());
        *answer.mutable_heroid() = wish.heroid();
        request.refuse(STC_OTHER_HEOR_DATA_BACK, answer, ErrDefine::Err_Not_Hero);
    }
    request.reply(STC_OTHER_HEOR_DATA_BACK, detail(owner, *hero));
}

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS hero (
        player INTEGER NOT NULL,
        id INTEGER NOT NULL,
        private INTEGER NOT NULL,
        lv INTEGER NOT NULL DEFAULT 1,
        exp INTEGER NOT NULL DEFAULT 0,
        skillPoints INTEGER NOT NULL DEFAULT 0,
        state INTEGER NOT NULL DEFAULT 0,
        pveLv INTEGER NOT NULL DEFAULT 1,
        pveExp INTEGER NOT NULL DEFAULT 0,
        pveLayer INTEGER NOT NULL,
        pveStar INTEGER NOT NULL,
        captor INTEGER NOT NULL DEFAULT 0,
        ransom INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (player, private)) WITHOUT ROWID;
)",
                      {{{CMD_CITY_MODULE, CTS_SET_CITY_POSITION}, handle(setPost)},
                       {{CMD_HERO_MODULE, CTS_OTHER_HEORLIST_DATA}, handle(tellOthersHeroes)},
                       {{CMD_HERO_MODULE, CTS_OTHER_HEOR_DATA}, handle(tellOthersHero)}}};

} // namespace

namespace heroes {

std::vector<Hero> all(const Request& request)
{
    std::vector<Hero> heroes;
    auto row = request.db().query("SELECT id, private, lv, exp, skillPoints, state, pveLv, pveExp, pveLayer, pveStar, captor, ransom "
                                  "FROM hero WHERE player = ?",
                                  request.player);
    while (row.step())
        heroes.push_back({.id = {row.get<int>(0), row.get<int>(1)},
                          .lv = row.get<int>(2),
                          .exp = row.get<std::int64_t>(3),
                          .skillPoints = row.get<std::int64_t>(4),
                          .state = static_cast<HeroState>(row.get<int>(5)),
                          .pveLv = row.get<int>(6),
                          .pveExp = row.get<std::int64_t>(7),
                          .pveLayer = row.get<int>(8),
                          .pveStar = row.get<int>(9),
                          .captor = row.get<PlayerId>(10),
                          .ransom = row.get<std::int64_t>(11)});
    return heroes;
}

std::optional<Hero> find(const Request& request, ObjectId id)
{
    for (const Hero& hero : all(request))
        if (hero.id == id)
            return hero;
    return std::nullopt;
}

tutorial::HeroData record(const Hero& hero)
{
    tutorial::HeroData record;
    setObjectId(record.mutable_object(), hero.id);
    auto* base = record.mutable_baseproperty();
    base->set_exp(hero.exp);
    base->set_lv(hero.lv);
    base->set_state(hero.state);
    base->set_pvelv(hero.pveLv);
    base->set_pveexp(hero.pveExp);
    base->set_pvelayer(hero.pveLayer);
    base->set_pvestar(hero.pveStar);
    if (hero.captor != 0) {
        base->set_capturedplayerid(hero.captor);
        setObjectId(base->mutable_capturedcityid(), cityID);
        base->set_blackmailmoney(hero.ransom);
    }
    record.mutable_skilllist()->set_skillpoint(hero.skillPoints);
    for (int slot = 0; slot < equipmentSlots; ++slot)
        for (auto* place : {record.add_pvpequipslot(), record.add_pveequipslot()}) {
            place->set_slottype(slot + 1);
            setObjectId(place->mutable_object(), {});
        }
    // The first layer opens the plain blow and then the first skill.
    if (const auto& opened = HeroLT::GetPveUpgradeLayerUnlockSkill(hero.id.ObjectID, firstLayer); !opened.empty()) {
        auto* skill = record.mutable_pveskilllist()->add_skilldata();
        skill->set_key(opened.back());
        skill->set_value(1);
    }
    return record;
}

void update(Request& request, const Hero& hero)
{
    request.db().run("UPDATE hero SET lv = ?, exp = ?, skillPoints = ?, state = ?, pveLv = ?, pveExp = ?, pveLayer = ?, pveStar = ?, captor = ?, ransom = ? "
                     "WHERE player = ? AND private = ?",
                     hero.lv, hero.exp, hero.skillPoints, int{hero.state}, hero.pveLv, hero.pveExp, hero.pveLayer, hero.pveStar, hero.captor, hero.ransom,
                     request.player, hero.id.PrivateID);
    Goods{request}.tellUpdate(item(hero));
}

void teach(Request& request, Hero hero, double exp)
{
    hero.exp += std::llround(exp * (1 + additionPercentage(request, PropertyAdditionID::HeroExpAdd)));
    const int before = hero.lv;
    while (HeroLT::HeroExpList().find(hero.lv + 1) && hero.exp >= HeroLT::GetHeroExp(hero.lv)) {
        hero.exp -= HeroLT::GetHeroExp(hero.lv);
        if (const PairList* reward = HeroLT::GetHeroReward(hero.lv))
            hero.skillPoints += std::llround(reward->value(objectCateID::SKILL_POINT));
        ++hero.lv;
    }
    update(request, hero);
    if (hero.lv != before)
        technology::open(request);
}

void appoint(const Request& request, ObjectId id, int position)
{
    request.db().run("DELETE FROM city_post WHERE player = ? AND hero = ? AND private = ?", request.player, id.ObjectID, id.PrivateID);
    if (position != City_Position::Civilian)
        request.db().run("INSERT INTO city_post (player, position, hero, private) VALUES (?, ?, ?, ?)", request.player, position,
                         id.ObjectID, id.PrivateID);
}

}
