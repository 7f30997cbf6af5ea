/*
 * Serves two ways of learning about others: a player's paid look at a tile, and the early warning
 * to a lord who is marched on. investigate checks the wish, takes the silver and sends two
 * letters, the report to the asker and a notice to the one looked at. When a march begins, warn is
 * either called at once or put off by a due, depending on a technology of the marching player.
 * Both paths read soldiers through a Request about their owner, because troop levels belong to him
 * and not to whoever sent the message.
 */
#include "app/config/technology/TechnologyLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/technology/TechnologyLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/buff/Buffs.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Production.h"
#include "host/hero/Heroes.h"
#include "host/mail/PostOffice.h"
#include "host/mail/Reports.h"
#include "host/march/Marches.h"
#include "host/march/Scouts.h"
#include "host/technology/HostResearch.h"
#include "host/world/World.h"

#include <algorithm>
#include <cmath>

// Scouts ride at once. What they saw comes by letter, and whoever was looked at hears of it.
namespace {

// Adds the troops and their levels as two lists that belong together by position, so both must
// grow in the same turn of the loop. The count is multiplied by seen and cut to a whole number:
// 150 soldiers at 2 appear as 300. A troop without a level is shown with level 1.
void describe(const Request& lord, const Soldiers& soldiers, double seen, tutorial::InvestigateArmyPB& army)
{
    army.set_playerid(lord.player);
    for (const auto& [troop, count] : soldiers) {
        auto* const row = army.add_troop();
        row->set_key(troop);
        row->set_value(static_cast<std::int64_t>(static_cast<double>(count) * seen));
        army.add_levellist(std::max(1, troops::level(lord, troop)));
    }
}

// Adds nothing if this lord has no such hero. The name is copied only if the hero has one of his
// own.
void describe(const Request& lord, ObjectId id, tutorial::InvestigatePB& report)
{
    if (const auto hero = heroes::find(lord, id)) {
        auto* const entry = report.add_herodata();
        setObjectId(entry->mutable_heroid(), id);
        *entry->mutable_heroproperty() = hero->base();
        if (hero->data.has_heroname())
            *entry->mutable_heroname() = hero->data.heroname();
    }
}

// Soldiers at home make the first army entry and every guest army follows with one of its own. The
// factor seen touches soldiers alone; resources are reported as they are.
void describeCity(const Request& lord, double seen, tutorial::InvestigatePB& report)
{
    for (const int resource : production::resources()) {
        auto* const entry = report.add_resource();
        entry->set_key(resource);
        entry->set_value(static_cast<std::int64_t>(production::amount(lord, resource)));
    }
    describe(lord, troops::in(lord, troops::home), seen, *report.add_armydata());
    // Guests are counted and levelled by their owner's book, not by that of the lord whose city
    // they stand in.
    for (const Army& guest : marches::standingWith(lord, Stand::City, lord.player))
        describe(lord.about(guest.player), troops::in(lord.about(guest.player), troops::away(guest.id)), seen, *report.add_armydata());
    for (const ObjectId hero : HostCity{lord}.heroesOn(City_Position::Commander))
        describe(lord, hero, report);
    // Additions that are zero are left out, so a missing entry means no bonus.
    for (const int addition : {PropertyAdditionID::TroopAttack, PropertyAdditionID::TroopAndTrapDefense, PropertyAdditionID::TroopAndTrapHealth})
        if (const double value = additionPercentage(lord, addition); value != 0) {
            auto* const entry = report.add_buffdata();
            entry->set_addpropertyid(addition);
            entry->set_value(value);
        }
}

// Everything that can be refused is tested before the reply and the letters. Payment is the last
// test, so a wish turned down for another reason costs nothing.
void investigate(Request& request, const tutorial::InvestigatePB& wish)
{
    tutorial::InvestigatePB answer;
    const Tile home = world::cityOf(request);
    Tile target{wish.point()};
    // The kingdom in the message is overwritten by that of the own city, so nobody can scout in
    // another kingdom.
    target.kingdom = home.kingdom;
    *answer.mutable_point() = target.point();
    // The refusal carries the answer with its point along, not just the error.
    const auto refuse = [&](int err) { request.refuse(answer, err); };

    const auto ground = world::find(request, target);
    const auto armies = marches::standingOn(request, target);
    // The owner of the ground comes first. On ground without an owner it is the player of the
    // first army standing there, and 0 if nobody is there at all.
    const PlayerId lord = ground && ground->player ? ground->player : armies.empty() ? 0 : armies.front().player;
    if (lord == 0 || lord == request.player)
        refuse(ErrDefine::Err_March_Target);
    if (HostCity{request}.castleLevel() < CastleLevel::opensWorldMap)
        refuse(ErrDefine::Err_Castle_Low);
    if (technology::level(request, WholeDefine::InvestigateTec) == 0)
        refuse(ErrDefine::Err_Technology_level);
    if (!Goods{request}.pay(objectCateID::SILVER, static_cast<double>(scouts::priceOf(request, target))))
        refuse(ErrDefine::Err_Silver);

    const Request scouted = request.about(lord);
    tutorial::Mail letter;
    auto& report = *letter.mutable_investigate();
    *report.mutable_point() = target.point();
    report.set_playerid(request.player);
    report.set_invplayerid(lord);
    setObjectId(report.mutable_city(), cityID);
    // An army may stand on a tile that has no ground entry; the report then gives the stationed
    // kind instead.
    report.mutable_blockdata()->set_blockcate(ground ? ground->cate : int{MapBlockCate::Block_BeStationed});
    setObjectId(report.mutable_blockdata()->mutable_city(), cityID);
    const bool isCity = ground && ground->cate == MapBlockCate::Block_City;
    // The buff hides cities only, not armies in the field. A hidden city still costs the silver
    // and still brings both letters, but the report comes without invdata, soldiers or resources.
    if (!isCity || !buffs::has(scouted, PropertyAdditionID::StopInvestigateBuff)) {
        report.set_invdata(true);
        // Straw men on the wall count twice.
        const double seen = buffs::has(scouted, PropertyAdditionID::ShowMoreTroop) ? 2 : 1;
        if (isCity)
            describeCity(scouted, seen, report);
        // Armies standing on the tile are added after the city's own entries. The doubling is
        // decided by the lord of the place and applies to armies of other players there, too.
        for (const Army& army : armies) {
            const Request owner = request.about(army.player);
            describe(owner, troops::in(owner, troops::away(army.id)), seen, *report.add_armydata());
            for (const Leader& leader : army.leaders)
                describe(owner, leader.hero, report);
        }
    }
    request.reply(answer);
    mail::send(request, request.player, MessageType::MAIL_INVESTIGATE, letter);

    // This letter gives the scouting player and the place of his own city, not the point he looked
    // at.
    tutorial::Mail warning;
    warning.mutable_investigate()->set_playerid(request.player);
    *warning.mutable_investigate()->mutable_point() = home.point();
    setObjectId(warning.mutable_investigate()->mutable_city(), cityID);
    mail::send(request, lord, MessageType::MAIL_INVESTIGATE_EARLYWAPEN, warning);
}

// What a technology of the orcs has brought so far.
double craftOf(const Request& request, int technology)
{
    const HostResearch research{request};
    const Technology* const known = research.find(technology);
    const auto* const result =
        known && known->state != TechnologyState::Sealed
            ? TechnologyLT::GetResult(TechnologyLogic::GetTechnologyCate(technology), technology, known->lv)
            : nullptr;
    return result && result->size() > 1 ? (*result)[1] : 0;
}

// Whoever is marched on hears of it, also while he is away, and remembers who it was.
void warn(Request& request, const March& march)
{
    constexpr int manyFires = 59011;
    constexpr double hiddenByEach = 0.05;  // of the soldiers
    const auto lord = world::lordOf(request, march.target);
    if (!lord)
        return;
    tutorial::Mail letter;
    auto& warning = *letter.mutable_earlywarn();
    setObjectId(warning.mutable_cityid(), cityID);
    warning.set_playerid(*lord);
    auto& coming = *warning.mutable_armydata();
    coming.set_playerid(march.player);
    *coming.mutable_outpoint() = march.out.point();
    *coming.mutable_targetpoint() = march.target.point();
    // Only the first of a rally's armies is read: it shows them all.
    tutorial::MailArmyPB& army = *coming.add_armydata();
    army.set_id(march.player);
    // All armies of a rally go into the one army entry, and each is hidden by its own owner's
    // craft, not by that of the leader.
    for (const Army& each : marches::standingWith(request, Stand::Marching, march.id)) {
        const Request owner = request.about(each.player);
        const Soldiers soldiers = troops::in(owner, troops::away(each.id));
        // With a craft of 4 the factor is 1 - 0.05 * 4 = 0.8, and 101 soldiers are shown as 81,
        // because 80.8 is rounded up below.
        const double seen = 1 - hiddenByEach * craftOf(owner, manyFires);
        std::vector<int> kinds;
        // The strength of one troop is worked out with all kinds of the army, so this list must be
        // complete before the next loop begins.
        for (const auto& [troop, count] : soldiers)
            kinds.push_back(troop);
        for (const auto& [troop, count] : soldiers) {
            auto* const row = army.add_troopdetaillist();
            row->set_troopid(troop);
            row->set_trooplv(std::max(1, troops::level(owner, troop)));
            row->set_count(std::llround(std::ceil(static_cast<double>(count) * seen)));
            const auto leader = std::ranges::find(each.leaders, troop, &Leader::troop);
            reports::setStrength(*row, troops::strength(owner, troop, leader == each.leaders.end() ? ObjectId{} : leader->hero, kinds));
            // A troop without a leader keeps its row, with the strength of an empty hero id and no
            // hero fields.
            if (leader == each.leaders.end())
                continue;
            setObjectId(row->mutable_heroid(), leader->hero);
            if (const auto hero = heroes::find(owner, leader->hero))
                row->set_herolv(hero->lv());
        }
    }
    mail::send(request, *lord, MessageType::MAIL_EARLYWARN, letter);
    // The message is announced as the attacked lord, so it goes out in his name and not in that of
    // the player who marches.
    Request attacked = request.about(*lord);
    chat::announce(attacked, ChatType::UNION_CHAT, ChatCate::Chat_Alliance_BeAttack,
                   {std::to_string(march.target.kingdom), std::to_string(march.target.x), std::to_string(march.target.y)});
}

// The march may be gone by the time this falls due; then there is nothing to warn of.
const DueKind noticed(HostDueKind::MarchIsNoticed, [](Request& request, const Due& due) {
    if (const auto march = marches::findMarch(request, due.subject))
        warn(request, *march);
});

// At once, or if those who march know how to be quiet, later; half of the way nobody can hide.
const MarchBegun warning{[](Request& request, const March& march) {
    constexpr int silentPaws = 59012;
    // Other kinds of march give no warning here.
    if (march.cate != BattleQueue_Cate::BattleQueue_Battle && march.cate != BattleQueue_Cate::BattleQueue_AllianceBattle)
        return;
    const Request leader = request.about(march.player);
    // The craft counts as seconds. On a march of 600 seconds a craft of 400 gives min(400, 300),
    // so the warning comes after 300. Without the craft the result is zero and warn runs at once.
    const HostTime quiet = std::min<HostTime>(std::chrono::seconds{std::llround(craftOf(leader, silentPaws))}, (march.end - march.begin) / 2);
    if (quiet > HostTime::zero())
        due::begin(leader, HostDueKind::MarchIsNoticed, quiet, march.id);
    else
        warn(request, march);
}};

const Feature scoutFeature{"", {{{CMD_WORLD_MAP_MODULE, CTS_INVESTIGATE_POINT}, handle(investigate)}}};

} // namespace

// The discounts of both posts are added up before they are applied: 0.2 and 0.1 leave 70 percent
// of the full price. Should they pass 1, the price stops at 0, since a negative one would pay the
// scout. Parts of a silver piece are rounded up.
std::int64_t scouts::priceOf(const Request& request, const Tile& target)
{
    const HostCity city{request};
    double discount = 0;
    for (const int post : {City_Position::Aediles, City_Position::Commander})
        discount += additionPercentage(request, PropertyAdditionID::InvestigateFree, city.heroesOn(post));
    const double full = static_cast<double>(distance(world::cityOf(request), target)) * WholeDefine::InvestigeteSilver;
    return static_cast<std::int64_t>(std::ceil(std::max(0.0, full * (1 - discount))));
}
