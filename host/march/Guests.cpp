/*
 * Lets a player's army stand in an ally's city as a guest. check accepts the order and hands the
 * host's player id back as the march's purpose. The other functions find the march by that
 * purpose, and moveIn uses it on arrival to settle the army with Stand::City and the host's id.
 * Armies still on their way take up places as well as those that have arrived. When an army sets
 * out, arrives, turns back or leaves, the listeners add the host to the EmbassyNews of both
 * players. Guests go home when either side asks, when the host's city moves, or when one of the
 * two leaves the alliance.
 */
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/alliance/Alliances.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/mail/PostOffice.h"
#include "host/march/Marches.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "host/world/World.h"

#include <algorithm>
#include <set>

// Soldiers who stand with a friend in his city. He feeds them, and they fight beside his men.
namespace {

constexpr int moreGuests = 49221;  // the alliance's research
constexpr int placesForALevel = 500;

// An embassy out of order has no places.
std::int64_t placesIn(const Request& lord, const HostCity& city)
{
    // With an embassy that gives 2000 places and a research value of 3, there are 2000 + 500 * 3 =
    // 3500. Research alone gives nothing: where the embassy gives 0, the result stays 0.
    const std::int64_t own = BuildingLogic::GetMarchSize(city, Build_Cate::Build_Embassy);
    return own == 0 ? 0 : own + placesForALevel * alliances::research(lord.db(), alliances::of(lord.db(), lord.player), moreGuests);
}

std::int64_t placesIn(const Request& lord)
{
    return placesIn(lord, HostCity{lord});
}

Band onTheWayTo(const Request& request, PlayerId lord)
{
    Band coming;
    // The purpose of a help march is the host's player id, as check set it, so that id finds the
    // marches. Their armies are then found by the march id, which is their host while they stand
    // as Marching.
    for (const March& march : marches::comingTo(request, BattleQueue_Cate::BattleQueue_Help, lord))
        for (const Army& army : marches::standingWith(request, Stand::Marching, march.id))
            coming.push_back(army);
    return coming;
}

Band guestsOf(const Request& request, PlayerId lord)
{
    return marches::standingWith(request, Stand::City, lord);
}

std::int64_t roomIn(const Request& lord, std::int64_t places)
{
    // Those on the way count too, or two friends could be promised the same places. With 1000
    // places, 600 guests and 300 coming, 100 are left. The result falls below zero when the places
    // shrink under guests who are already there, so callers must expect that.
    std::int64_t room = places;
    for (const Band& armies : {guestsOf(lord, lord.player), onTheWayTo(lord, lord.player)})
        for (const Army& army : armies)
            room -= marches::people(lord, army);
    return room;
}

std::int64_t roomIn(const Request& lord)
{
    return roomIn(lord, placesIn(lord));
}

bool areInOneAlliance(const Request& request, PlayerId one, PlayerId other)
{
    const std::int64_t alliance = alliances::of(request.db(), one);
    // Alliance 0 means none, so two players without an alliance are not allies, and nobody is his
    // own ally.
    return one != other && alliance != 0 && alliances::of(request.db(), other) == alliance;
}

// Decides whether the march may start and, on success alone, fills purpose. What is checked here
// can change on the way, so whyNotIn asks again on arrival.
int check(Request& request, const tutorial::ArmyPB& wish, const Tile& target, HostTime way, std::int64_t& purpose)
{
    const auto lord = world::lordOf(request, target);
    if (!lord || !areInOneAlliance(request, request.player, *lord))
        return ErrDefine::Err_March_Target;
    if (way > std::chrono::seconds{WholeDefine::MaxMoveTime})
        return ErrDefine::Err_March_Distance;
    // Both sides need a working embassy, the sender as well as the host.
    if (placesIn(request) == 0 || placesIn(request.about(*lord)) == 0)
        return ErrDefine::Err_No_Embassy;
    // One army for each player and host, whether it is there or still coming. callBack and
    // sendBack depend on this, as they look an army up by its player and take the first.
    const auto isMine = [&](const Army& army) { return army.player == request.player; };
    // The soldiers may fill the room exactly: with room for 100, 100 may go and 101 are refused.
    // The room is reckoned from the host's side, with his embassy and his alliance's research.
    if (std::ranges::any_of(guestsOf(request, *lord), isMine) || std::ranges::any_of(onTheWayTo(request, *lord), isMine) ||
        marches::people(wish.trooplist()) > roomIn(request.about(*lord)))
        return ErrDefine::Err_Embassy_Full;
    purpose = *lord;
    return ErrDefine::Err_None;
}
const MarchOrder order{BattleQueue_Cate::BattleQueue_Help, check};

void write(Request& request, PlayerId to, int kind, const Army& army, PlayerId from, const Tile& out)
{
    // The soldiers belong to the army's player, whoever gets the letter, so counts and levels are
    // read from his side. They are looked up as being away with this army, which is why letters
    // are written before the army is sent off.
    const Request owner = request.about(army.player);
    tutorial::Mail letter;
    auto& about = *letter.mutable_earlywarn();
    setObjectId(about.mutable_cityid(), cityID);
    about.set_playerid(from);
    about.mutable_armydata()->set_playerid(from);
    *about.mutable_armydata()->mutable_outpoint() = out.point();
    *about.mutable_armydata()->mutable_targetpoint() = army.tile.point();
    auto* const soldiers = about.mutable_armydata()->add_armydata();
    soldiers->set_id(army.player);
    for (const auto& [troop, count] : troops::in(owner, troops::away(army.id))) {
        auto* const row = soldiers->add_troopdetaillist();
        row->set_troopid(troop);
        // A troop whose level is reported as 0 is shown with level 1.
        row->set_trooplv(std::max(1, troops::level(owner, troop)));
        row->set_count(count);
    }
    mail::send(request, to, kind, letter);
}

// The embassy's list and how much room is left there, to both of them.
struct EmbassyNews {
    // A set, so a host touched by several changes in one request is introduced once.
    std::set<PlayerId> hosts;

    void tell(Request& request);
};

// What has changed since they set out: an ErrDefine.
int whyNotIn(const Request& host, PlayerId guest, const Tile& target)
{
    // The order decides which reason the guest reads when several hold: first a city that has
    // moved, then the alliance, then the embassy. Room isn't asked for again, because the army has
    // held its places since it set out.
    if (world::cityOf(host) != target)
        return ErrDefine::Err_March_Gone;
    if (!areInOneAlliance(host, guest, host.player))
        return ErrDefine::Err_Not_Member;
    return placesIn(host) == 0 ? ErrDefine::Err_No_Embassy : ErrDefine::Err_None;
}

void moveIn(Request& request, Band& band, const March& march)
{
    // purpose is the player id that check stored. It becomes the army's host in stay, and guestsOf
    // finds the army by it.
    const auto lord = static_cast<PlayerId>(march.purpose);
    Army& army = band.front();
    const Request host = request.about(lord);
    const int why = whyNotIn(host, army.player, march.target);
    // Nothing is done with the army here. It is still Marching under this march's id, and the
    // arrival code in Marches.cpp sends such armies home after the handler returns.
    if (why != ErrDefine::Err_None)
        return marches::writeOfNothing(request, army.player, march.target, why);
    // stay comes before the letter, since write takes the target point from the army's tile.
    marches::stay(request, army, march.target, Stand::City, lord);
    std::int64_t soldiers = 0;
    for (const auto& [troop, count] : troops::in(request.about(army.player), troops::away(army.id)))
        soldiers += count;
    // The deed is that of the army's player, not of the host, and grows by the number of soldiers
    // rather than by one for each march.
    deeds::count(request.as(army.player), TaskClass::REINFORCEMENT_ARRIVED, static_cast<double>(soldiers));
    write(request, lord, MessageType::MAIL_ALLIANCE_HELP, army, army.player, march.out);
}
const MarchKind guestMarch{BattleQueue_Cate::BattleQueue_Help, moveIn};

// No army stands in two lists: with the friend it leaves that of its player, and comes back when it goes home.
const StandChanged moved{[](Request& request, const Army& army) {
    if (army.stand != Stand::City)
        return;
    // This runs when an army comes in and when it goes. On leaving, the army handed over still
    // shows its former stand, so the stored one has to tell the two apart: City there means that
    // it has just moved in.
    const auto now = marches::find(request, army.id);
    if (now && now->stand == Stand::City) {
        tutorial::ArmyInfoPB gone;
        gone.set_armyid(army.id);
        gone.set_stayswithfriend(true);
        request.tell(army.player, CMD_ARMY_MODULE, STC_BACK_CITY_ARMY, gone);
    }
    Goods{request.as(army.player)}.tellAfterwards(troops::tell);  // of those whom he feeds himself
    // They eat here now, and no longer there: both cities are reckoned anew.
    request.as(army.player).part<EmbassyNews>().hosts.insert(army.host);
    // Both sides note the same host, as his embassy is the one that changed, whichever player is
    // told.
    request.as(army.host).part<EmbassyNews>().hosts.insert(army.host);
}};
void tellBoth(Request& request, const March& march)
{
    // Marches of every kind come through here, and in other kinds the purpose need not be a
    // player.
    if (march.cate != BattleQueue_Cate::BattleQueue_Help)
        return;
    request.about(march.player).part<EmbassyNews>().hosts.insert(march.purpose);
    request.about(march.purpose).part<EmbassyNews>().hosts.insert(march.purpose);
}
const MarchBegun setOut{tellBoth};
// Called for each march that ends, by arrival or by turning back. Only a help march that ends
// before its time, between players of one alliance, gives a letter: with an end at 600 s, a recall
// at 200 s writes to the host, while an arrival at 600 s doesn't.
const MarchEnds ended{[](Request& request, const March& march) {
    tellBoth(request, march);
    const auto allianceOf = [&](PlayerId player) { return alliances::of(request.db(), player); };
    if (march.cate != BattleQueue_Cate::BattleQueue_Help || request.now >= march.end || allianceOf(march.player) != allianceOf(march.purpose))
        return;
    tutorial::Mail letter;  // they have turned round
    letter.mutable_earlywarn()->set_playerid(march.player);
    letter.mutable_earlywarn()->mutable_armydata()->set_playerid(march.player);
    mail::send(request, static_cast<PlayerId>(march.purpose), MessageType::MAIL_CANCEL_ALLIANCE_HELP, std::move(letter));
}};

// A march given as null means that the army has arrived, and its row then carries an empty time.
// lord is always the host, for guests as well as for one's own armies abroad.
void add(const Request& request, tutorial::EmbassyDataPB& list, const Army& army, PlayerId lord, const March* march)
{
    auto* const row = list.add_embassydetaillist();
    row->set_playerid(army.player);
    row->set_targetplayerid(lord);
    row->set_isarrived(!march);
    *row->mutable_timeinfo() = march ? due::info(request.now, march->begin, march->end, march->timeID, QueueType::MarchQue) : tutorial::TimeInfoPB{};
    marches::describe(request, army, *row->mutable_troopdatalist());
}

tutorial::CityDataPB embassy(const Request& request)
{
    // One list holds both directions: guests and helpers coming to this player, then his own
    // armies with friends or on the way to them. The client tells them apart by player and target
    // player.
    tutorial::CityDataPB city;
    setObjectId(city.mutable_cityid(), cityID);
    auto& list = *city.mutable_embassydata();
    for (const Army& guest : guestsOf(request, request.player))
        add(request, list, guest, request.player, nullptr);
    for (const March& march : marches::comingTo(request, BattleQueue_Cate::BattleQueue_Help, request.player))
        for (const Army& army : marches::standingWith(request, Stand::Marching, march.id))
            add(request, list, army, request.player, &march);
    // What army.host means depends on the stand: with City it is the friend's player id, with
    // Marching it is the id of a march, which has to be looked up to learn the friend and whether
    // it is a help march at all.
    for (const Army& army : marches::armiesOf(request)) {
        if (army.stand == Stand::City)
            add(request, list, army, army.host, nullptr);
        const auto march = army.stand == Stand::Marching ? marches::findMarch(request, army.host) : std::nullopt;
        if (march && march->cate == BattleQueue_Cate::BattleQueue_Help)
            add(request, list, army, march->purpose, &*march);
    }
    return city;
}

void EmbassyNews::tell(Request& request)
{
    // Sent in the shape of an answer to the list request, though nobody has asked, so the client
    // handles both alike.
    request.push(CMD_CITY_MODULE, answerOf(CTS_REQUEST_EMBASSY_LIST), embassy(request));
    for (const PlayerId host : hosts)
        players::introduce(request, host);
}

void callBack(Request& request, const tutorial::RequestReinforceRecallPB& wish)
{
    // wish.playerid() is the host here, and the army sought is the asker's own. In sendBack it is
    // the other way round.
    const auto mine = guestsOf(request, wish.playerid());
    const auto army = std::ranges::find(mine, request.player, &Army::player);
    // What follows uses army without another check, so it relies on refuse not coming back.
    if (army == mine.end())
        request.refuse(wish, ErrDefine::Err_March_Gone);
    // The letter comes first, while the army still stands there. army points into the local list
    // mine, so it stays valid after leave has changed the stored one.
    write(request, wish.playerid(), MessageType::MAIL_RECALL_ALLIANCE_HELP, *army, request.player, world::cityOf(request));
    marches::leave(request, army->id);
    request.reply(wish);
}

void sendBack(Request& request, const tutorial::RequestReinforceRecallPB& wish)
{
    const auto guests = guestsOf(request, request.player);
    // Here the asker is the host and wish.playerid() names the guest, so a host can send away only
    // armies that stand with him.
    const auto army = std::ranges::find(guests, wish.playerid(), &Army::player);
    if (army == guests.end())
        request.refuse(wish, ErrDefine::Err_March_Gone);
    write(request, wish.playerid(), MessageType::MAIL_SENDBACK_ALLIANCE_HELP, *army, request.player, army->tile);
    marches::leave(request, army->id);
    request.reply(wish);
}

// A city that moves away leaves its guests behind.
const GroundLeaves deserted{[](Request& request, const Tile& tile) {
    const auto lord = world::lordOf(request, tile);
    if (!lord)
        return;
    // The letters must go out before dismiss, because guestsOf no longer lists the armies once
    // they have left.
    for (const Army& army : guestsOf(request, *lord))
        marches::writeOfNothing(request, army.player, tile, ErrDefine::Err_March_Gone);
    marches::dismiss(request, Stand::City, *lord);
}};

// Who leaves the alliance takes his men home, and his guests leave him. On their way they would look like attackers from now on.
const AllianceLeft guestsPart{[](Request& request, PlayerId player, std::int64_t) {
    const Tile city = world::cityOf(request.about(player));
    // Both lists are read before the first army leaves. Where several armies share a march, leave
    // turns all of them round at the first, and for the others it finds a march home and does
    // nothing.
    for (const Band& armies : {guestsOf(request, player), onTheWayTo(request, player)})
        for (const Army& army : armies) {
            marches::writeOfNothing(request, army.player, city, ErrDefine::Err_Not_Member);
            marches::leave(request, army.id);
        }
    // The other direction: first his own helpers who are still on the way, then those who already
    // stand with a friend.
    marches::callBack(request, player, BattleQueue_Cate::BattleQueue_Help);
    for (const Army& army : marches::armiesOf(request.about(player)))
        if (army.stand == Stand::City)
            marches::leave(request, army.id);
}};

// Uses the city handed in rather than building another. Room below zero is shown as 0: with 500
// places and 700 guests, roomIn gives -200 and the client gets 0.
const PlayerCityPart guestsOfCity{[](const Request& request, const HostCity& own, tutorial::NotityCityPB& city) {
    city.set_embassymarchsize(placesIn(request, own));
    city.set_embassycapacity(std::max<std::int64_t>(0, roomIn(request, city.embassymarchsize())));
}};

const Feature guestFeature{"",
                           {{{CMD_CITY_MODULE, CTS_REQUEST_EMBASSY_LIST}, handle(embassy)},
                            {{CMD_CITY_MODULE, CTS_EMBASSY_CALLBACK_ARMY}, handle(callBack)},
                            {{CMD_CITY_MODULE, CTS_EMBASSY_SENDBACK_ARMY}, handle(sendBack)}}};

} // namespace
