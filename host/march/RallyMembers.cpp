/*
 * Carries a rally from the first companion to the fight, through handlers for marches, countdowns,
 * alliances and cities. A companion is checked by mayJoin, which gives his march the rally's id;
 * joinRally puts his army with the rally on arrival; rallySetsOut makes one band of those who are
 * there; attack and over finish it. Much can happen between these steps, so the rally is looked up
 * afresh by its id instead of being carried along. The other handlers call a rally off when its
 * ground falls away, but only as long as it hasn't set out.
 */
#include "host/march/Rallies.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/logic/march/MarchLogic.h"
#include "host/alliance/Alliances.h"
#include "host/buff/Buffs.h"
#include "host/city/Siege.h"
#include "host/world/World.h"

#include <algorithm>

using rallies::Member;

// Friends join a rally, set out with it, and leave it.
namespace {

// Who would go home for so many men; the leader never does.
std::optional<std::size_t> whoMakesRoom(const Request& request, const std::vector<Member>& members, std::int64_t people)
{
    // The leader is member 0, so counting starts at 1 and the answer is shifted back: if
    // MarchLogic picks companion 1, that is member 2.
    std::vector<std::int64_t> companions;
    for (std::size_t i = 1; i < members.size(); ++i)
        companions.push_back(marches::people(request, members[i].army));
    const auto smallest = MarchLogic::whoMakesRoom(companions, people);
    return smallest ? std::optional{*smallest + 1} : std::nullopt;
}

int whyNoRoom(const Request& request, const Rally& rally, const std::vector<Member>& members, std::int64_t people)
{
    // Reckons as if the newcomer were in already. With 3 slots, a capacity of 7000 and members of
    // 4000, 1000 and 500, his 2000 make 7500; if the one with 500 gives way, 7000 are left, which
    // just fits. The leader takes up a slot too.
    std::int64_t sum = people;
    for (const Member& member : members)
        sum += marches::people(request, member.army);
    if (std::ssize(members) >= rally.slots) {
        const auto smallest = whoMakesRoom(request, members, people);
        if (!smallest)
            return ErrDefine::Err_Rally_Full;
        sum -= marches::people(request, members[*smallest].army);
    }
    return sum <= rallies::capacityOf(request.about(rally.leader)) ? ErrDefine::Err_None : ErrDefine::Err_March_OverSize;
}

int mayJoin(Request& request, const tutorial::ArmyPB& wish, const Tile& target, HostTime way, std::int64_t& purpose)
{
    const auto rally = rallies::find(request, wish.declareid());
    // A companion marches to the leader's home, not to what the rally is against.
    if (!rally || rally->isOut || rally->leader == request.player || rally->home != target)
        return ErrDefine::Err_March_Gone;
    // Two players without an alliance both have 0 and would pass for friends, hence the first
    // test.
    if (rallies::allianceOf(request, request.player) == 0 ||
        rallies::allianceOf(request, request.player) != rallies::allianceOf(request, rally->leader))
        return ErrDefine::Err_March_Target;
    // Who would come too late is refused; what hurries him may fail.
    if (way > std::chrono::seconds{WholeDefine::MaxMoveTime} || request.now + way >= rally->setsOut.end)
        return ErrDefine::Err_March_Distance;
    if (const int err = marches::mayAttack(request, rally->target))
        return err;
    const auto members = rallies::membersOf(request, *rally);
    // Also true for one whose army is still on its way here, so nobody takes two places.
    const bool isIn = std::ranges::any_of(members, [&](const Member& member) { return member.army.player == request.player; });
    if (isIn)
        return ErrDefine::Err_March_OverSize;
    if (const int err = whyNoRoom(request, *rally, members, marches::people(wish.trooplist())))
        return err;
    // By this id joinRally and membersOf match the march with its rally.
    purpose = rally->id;
    return ErrDefine::Err_None;
}
const MarchOrder joiningOrder{BattleQueue_Cate::BattleQueue_AllianceHelp, mayJoin};

void joinRally(Request& request, Band& band, const March& march)
{
    const auto rally = rallies::find(request, march.purpose);
    // While he marched, the rally may have set out or ended, or one of the two may have changed
    // alliance. Then his army isn't put with the rally.
    if (!rally || rally->isOut || rallies::allianceOf(request, band.front().player) != rallies::allianceOf(request, rally->leader))
        return;
    marches::stay(request, band.front(), march.target, Stand::Rally, rally->id);
    rallies::changed(request, *rally);
}
const MarchKind companionMarch{BattleQueue_Cate::BattleQueue_AllianceHelp, joinRally};

void tellOfCompanion(Request& request, const March& march)
{
    if (march.cate == BattleQueue_Cate::BattleQueue_AllianceHelp)
        if (const auto rally = rallies::find(request, march.purpose))
            rallies::changed(request, *rally);
}
const MarchBegun joined{[](Request& request, const March& march) {
    tellOfCompanion(request, march);
    const auto rally = march.cate == BattleQueue_Cate::BattleQueue_AllianceHelp ? rallies::find(request, march.purpose) : std::nullopt;
    if (!rally)
        return;
    const auto members = rallies::membersOf(request, *rally);
    const std::int64_t people = marches::people(request, *marches::find(request, march.army));
    // By now the newcomer is among the members himself. With 3 slots a full rally therefore shows
    // as 4, while whyNoRoom, asked before he marches, has to react at 3.
    if (const auto smallest = whoMakesRoom(request, members, people); smallest && std::ssize(members) > rally->slots)
        marches::makeRoom(request, members[*smallest].army, march.player);
}};
const MarchEnds arrived{tellOfCompanion};

// When the one who called goes home, so does everybody.
const StandChanged left{[](Request& request, const Army& army) {
    const auto rally = army.stand == Stand::Rally ? rallies::find(request, army.host) : std::nullopt;
    if (!rally)
        return;
    rallies::changed(request, *rally);
    const auto now = marches::find(request, army.id);
    const bool isStillThere = now && now->stand == Stand::Rally;
    // When the rally sets out, the leader's army stops standing there as well, and isOut keeps
    // that from ending the rally. After end has deleted the row, this handler finds no rally and
    // doesn't start over.
    if (!isStillThere && !rally->isOut && army.player == rally->leader)
        rallies::end(request, *rally);
}};

// There is nothing to march against any more, and those who wait read so.
void callOff(Request& request, const Rally& rally)
{
    // Each reads the reason that holds for himself. The true below keeps end from writing to the
    // companions again.
    for (const Member& member : rallies::membersOf(request, rally))
        marches::writeOfNothing(request, member.army.player, rally.target, marches::mayAttack(request.about(member.army.player), rally.target));
    rallies::end(request, rally, true);
}

void rallySetsOut(Request& request, const Due& due)
{
    const auto rally = rallies::find(request, due.subject);
    if (!rally)
        return;
    const auto mayGo = [&](const Army& army) {
        return rallies::allianceOf(request, army.player) == rallies::allianceOf(request, rally->leader) &&
               marches::mayAttack(request.about(army.player), rally->target) == ErrDefine::Err_None;
    };
    Band band;
    // Who still has a march hasn't arrived, and the rally doesn't wait for him.
    for (const Member& member : rallies::membersOf(request, *rally))
        if (!member.march && mayGo(member.army))
            band.push_back(member.army);
    const auto ground = world::find(request, rally->target);
    // The leader comes first among the members, so another one in front means that he himself may
    // not go, and without him nobody does. Ground that is of another kind than at the call is no
    // longer the aim.
    if (band.empty() || band.front().player != rally->leader || !ground || ground->cate != rally->aim)
        return callOff(request, *rally);
    // Latecomers and those who may no longer fight go home before the band leaves.
    for (const Member& member : rallies::membersOf(request, *rally))
        if (std::ranges::count(band, member.army.id, &Army::id) == 0)
            marches::leave(request, member.army.id);
    // The id goes along as the purpose, and the row outlives the countdown, so that the rally can
    // be shown until its march ends.
    marches::send(request, band, rally->home, rally->target, BattleQueue_Cate::BattleQueue_AllianceBattle,
                  marches::way(request, band, rally->home, rally->target), rally->id);
    rallies::changed(request, *rally);
}
const DueKind settingOut(HostDueKind::RallySetsOut, rallySetsOut, nullptr, nullptr, [](Request& request, const Due& due) {
    if (const auto rally = rallies::find(request, due.subject))
        rallies::end(request, *rally);
});

// However its march ends, the rally is over.
const MarchEnds over{[](Request& request, const March& march) {
    const auto rally = march.cate == BattleQueue_Cate::BattleQueue_AllianceBattle ? rallies::find(request, march.purpose) : std::nullopt;
    if (!rally)
        return;
    rallies::changed(request, *rally);
    // Deleting the row is enough here, unlike in end: the countdown is over, and the armies went
    // with the march.
    request.db().run("DELETE FROM rally WHERE id = ?", rally->id);
}};

// Who has left the alliance meanwhile doesn't fight. If that is the leader, nobody does.
void attack(Request& request, Band& band, const March& march)
{
    const std::int64_t alliance = rallies::allianceOf(request, march.player);
    // If the leader has no alliance, everybody is struck out; otherwise companions without one
    // would match him, 0 against 0.
    std::erase_if(band, [&](const Army& army) { return alliance == 0 || rallies::allianceOf(request, army.player) != alliance; });
    if (!band.empty() && band.front().player == march.player)
        marches::attack(request, band, march);
}
const MarchKind together{BattleQueue_Cate::BattleQueue_AllianceBattle, attack};

const AllianceLeft companionsPart{[](Request& request, PlayerId player, std::int64_t) {
    const Request leaver = request.about(player);
    // A rally that is already out goes on, and attack sorts out its band on arrival.
    if (const auto rally = rallies::rallyOf(leaver); rally && !rally->isOut)
        rallies::end(request, *rally);
    // He may also stand at rallies of others, or be on his way to one; the latter are called back
    // below.
    for (const Army& army : marches::armiesOf(leaver))
        if (army.stand == Stand::Rally)
            marches::leave(request, army.id);
    marches::callBack(request, player, BattleQueue_Cate::BattleQueue_AllianceHelp);
}};

// Nobody waits for a fight against a friend.
const AllianceJoined reconciled{[](Request& request, PlayerId player, std::int64_t alliance) {
    const Request newcomer = request.about(player);
    std::vector<Rally> rallies = rallies::against(request, world::cityOf(newcomer));
    // It works both ways: besides the new friends' rallies against his city, his own may be
    // against one of them.
    if (const auto own = rallies::rallyOf(newcomer); own && own->lord != 0 && rallies::allianceOf(request, own->lord) == alliance)
        rallies.push_back(*own);
    for (const Rally& rally : rallies)
        if (!rally.isOut && rallies::allianceOf(request, rally.leader) == alliance)
            callOff(request, rally);
}};

const GroundLeaves aimless{[](Request& request, const Tile& tile) {
    // The rallies were all read before the loop begins, so callOff may delete rows while it runs.
    for (const Rally& rally : rallies::against(request, tile))
        if (!rally.isOut)
            callOff(request, rally);
}};

// Whoever asks for peace sees at once that it helps.
const PeaceBegins spared{[](Request& request) {
    const auto city = world::findCity(request);
    for (const Rally& rally : city ? rallies::against(request, *city) : std::vector<Rally>{})
        if (!rally.isOut)
            callOff(request, rally);
}};

const CityRuined homeless{[](Request& request) {
    // The companions get a letter here, as isExplained stays false.
    if (const auto rally = rallies::rallyOf(request); rally && !rally->isOut)
        rallies::end(request, *rally);
}};

} // namespace
