/*
 * Carries out the client's wishes about pieces: wearing them, setting and removing jewels,
 * raising, joining jewels and materials, and polishing. A handler checks the wish, takes the price
 * where there is one, and then writes. A worn piece is recorded twice, as an id in the hero's slot
 * and as a wearer in the piece's belonglist, and the two must change together. Raising a leader's
 * piece may take time: raise begins a due that keeps only the piece's number, and finishJob or
 * cancelJob finds hero, piece and cost again through jobOn.
 */
#include "app/config/Certain.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/general/GeneralLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/equip/Equipment.h"
#include "host/shop/Shops.h"
#include "host/task/Deeds.h"
#include "proto/MergeEquipPB.pb.h"
#include "proto/MergeGemPB.pb.h"

#include <algorithm>
#include <cmath>

// What is done to pieces: putting them on and off, raising them, setting jewels, polishing.
namespace {

using tutorial::EquipCard;
using tutorial::EquipPB;
using tutorial::UpgradeEquipDataPB;

// Bounds the count that a client may ask of one join, and with it the price that is multiplied by
// it.
constexpr std::int64_t mostAtOnce = 9999;

// The piece as it is now, also for whoever wears it: his strength hangs on it.
void tellPiece(Request& request, const EquipPB& piece)
{
    // The piece is stored before its wearers are updated, so that whatever reads it for them, as
    // equipment::powerOf does, finds the new state.
    equipment::update(request, piece);
    for (const auto& wearer : piece.belonglist().belonglist())
        if (auto hero = heroes::find(request, toObjectId(wearer.belongid())))
            heroes::update(request, *std::move(hero));
}

// A free piece of the trials goes into its own slot of the hero, and becomes a piece with a number.
void putOn(Request& request, const EquipCard& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    Hero hero = heroes::asked(request, wish.rolecardid(), wish);
    const int id = wish.equipid().objectid();
    const int slot = wish.index();
    // The range is tested first, so a slot of 0 or one past the end never reaches the table or the
    // list. Each slot takes one certain piece of this hero and no other.
    if (slot < 1 || slot > hero.data.pveequipslot_size() || HeroLT::GetHeroOriEquipId(hero.id.ObjectID, slot) != id)
        refuse(ErrDefine::Err_Not_Hero);
    auto& place = *hero.data.mutable_pveequipslot(slot - 1);
    // An occupied slot is refused before pay is tried, so no piece is taken for it.
    if (place.object().objectid() != 0 || !Goods{request}.pay(id, 1))
        refuse(ErrDefine::Err_Not_Enough);
    EquipPB piece;
    setObjectId(piece.mutable_equipid(), {id, 0});
    piece.set_lv(1);
    piece.set_equiplayer(ObjectNewColor::NEW_WHITE);
    setObjectId(piece.mutable_belonglist()->add_belonglist()->mutable_belongid(), hero.id);
    // The free piece was paid as a plain good, and add now stores it under a number, which the
    // slot takes over. place points into hero, so this has to come before hero is moved away.
    setObjectId(place.mutable_object(), equipment::add(request, std::move(piece)));
    heroes::update(request, std::move(hero));
    request.reply(wish);
}

// The order matters: raise takes the first for a level and the second for a colour.
constexpr int jobKinds[] = {QueueType::EquipLvUpgradeProQue, QueueType::EquipLayerUpgradeProQue};

// The two kinds share one anvil: a job of either kind counts as the running one, and raise lets no
// second one begin.
std::optional<Due> runningJob(const Request& request)
{
    for (const int kind : jobKinds)
        if (const auto job = due::findKind(request, kind))
            return job;
    return std::nullopt;
}

// Whatever lies on the anvil stays with its owner until it is done.
bool isWorkedOn(const Request& request, const tutorial::ObjectID& piece)
{
    const auto job = runningJob(request);
    // The due's subject is the piece's number. An empty slot has the number 0 and is never the one
    // in work.
    return job && piece.privateid() != 0 && job->subject == piece.privateid();
}

// Frees the piece in storage, but empties the slot only in the caller's copy of the hero. The
// caller must still hand that hero to heroes::update. For an empty slot there is no piece to free.
void layDown(Request& request, tutorial::ObjectID& place)
{
    if (auto piece = equipment::find(request, toObjectId(place))) {
        piece->mutable_belonglist()->clear_belonglist();
        equipment::update(request, *piece);
    }
    setObjectId(&place, {});
}

tutorial::ObjectID* placeOf(Hero& hero, int slot)
{
    // Slots count from 1 for the client. Anything outside the hero's slots gives null, which
    // callers must test.
    return slot >= 1 && slot <= hero.data.pvpequipslot_size() ? hero.data.mutable_pvpequipslot(slot - 1)->mutable_object() : nullptr;
}

// Whoever wore it before goes without. What the hero wore there is free.
void wear(Request& request, const EquipCard& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    Hero hero = heroes::asked(request, wish.rolecardid(), wish);
    auto piece = equipment::find(request, toObjectId(wish.equipid()));
    auto* const place = placeOf(hero, wish.index());
    if (!piece || !place || !EquipGemLogic::fits(wish.equipid().objectid(), wish.index()))
        refuse(ErrDefine::Err_Not_Hero);
    // A piece without an entry here can be worn by any hero whose slot it fits.
    const PairList* const limit = EquipGemLT::GetEquipLimit(wish.equipid().objectid());
    if (limit && !HeroLogic::isMet({Goods{request}, hero.data}, *limit))
        refuse(ErrDefine::Err_Hero_Level);
    // Two pieces are concerned, the one to put on and the one that has to make room, and neither
    // may be in work.
    if (isWorkedOn(request, wish.equipid()) || isWorkedOn(request, *place))
        refuse(ErrDefine::Err_Building_Queue_Is_Full);
    // If the wished piece lies here already, this stores it without a wearer. The copy loaded
    // above is written at the end with the hero entered again, so it doesn't end up free.
    layDown(request, *place);
    for (const auto& wearer : piece->belonglist().belonglist()) {
        // The hero himself must not be loaded a second time. The update at the end writes the copy
        // held here, and would undo what had been changed in another.
        const bool isHimself = toObjectId(wearer.belongid()) == hero.id;
        auto other = isHimself ? std::nullopt : std::optional(heroes::asked(request, wearer.belongid(), wish));
        for (auto& slot : *(other ? *other : hero).data.mutable_pvpequipslot())
            if (toObjectId(slot.object()) == toObjectId(wish.equipid()))
                setObjectId(slot.mutable_object(), {});
        if (other)
            heroes::update(request, *std::move(other));
    }
    // Whoever was listed before has been cleared from the slots above, so the piece now has
    // exactly one wearer.
    piece->mutable_belonglist()->clear_belonglist();
    setObjectId(piece->mutable_belonglist()->add_belonglist()->mutable_belongid(), hero.id);
    *place = wish.equipid();
    // The piece goes first here too, so that the hero is updated when his new piece already names
    // him.
    equipment::update(request, *piece);
    heroes::update(request, std::move(hero));
    request.reply(wish);
}

void takeOff(Request& request, const EquipCard& wish)
{
    Hero hero = heroes::asked(request, wish.rolecardid(), wish);
    auto* const place = placeOf(hero, wish.index());
    // An empty slot is ruled out by its number. Otherwise a wish with an empty id would match it.
    // The id must also be the one that lies there, in case the client's view is out of date.
    if (!place || place->privateid() == 0 || toObjectId(*place) != toObjectId(wish.equipid()))
        request.refuse(wish, ErrDefine::Err_Not_Hero);
    if (isWorkedOn(request, *place))
        request.refuse(wish, ErrDefine::Err_Building_Queue_Is_Full);
    layDown(request, *place);
    heroes::update(request, std::move(hero));
    request.reply(wish);
}

tutorial::EquipGemSlotPB* socketOf(EquipPB& piece, int index)
{
    // Goes by the index that the slot carries, not by its place in the list. The pointer leads
    // into piece, so that copy must live on until it has been changed and stored.
    for (auto& socket : *piece.mutable_gemslot())
        if (socket.index() == index)
            return &socket;
    return nullptr;
}

void setJewel(Request& request, const EquipCard& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    // In a wish about jewels, rolecardid names the piece and equipid the jewel.
    auto piece = equipment::find(request, toObjectId(wish.rolecardid()));
    auto* const socket = piece ? socketOf(*piece, wish.index()) : nullptr;
    const int jewel = wish.equipid().objectid();
    if (!socket || socket->gemid() != 0 || ItemLibClassify::GetCateIDOID(jewel) != objectCateID::GEM)
        refuse(ErrDefine::Err_Not_Hero);
    // The jewel is paid only after the slot is known to be there and empty, since a slot doesn't
    // swap one jewel for another.
    if (!Goods{request}.pay(jewel, 1))
        refuse(ErrDefine::Err_Not_Enough);
    socket->set_gemid(jewel);
    tellPiece(request, *piece);
    request.reply(wish);
}

// The same message serves heroes and pieces, and only the category of rolecardid tells which of
// them is meant.
bool isForHero(const EquipCard& wish)
{
    return ItemLibClassify::GetCateIDOID(wish.rolecardid().objectid()) == objectCateID::HERO;
}

void equip(Request& request, const EquipCard& wish)
{
    // Three ways lead on from here. If rolecardid isn't a hero, a jewel is set. Otherwise a
    // leader's piece is worn, and any other goes the way of the trials' pieces.
    const bool isOfLeaders = ItemLibClassify::GetCateIDOID(wish.equipid().objectid()) == objectCateID::EQUIPMENT;
    (!isForHero(wish) ? setJewel : isOfLeaders ? wear : putOn)(request, wish);
}

// The free way breaks it. Each tool gives jewels up to its level back.
void takeJewelOut(Request& request, const EquipCard& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    auto piece = equipment::find(request, toObjectId(wish.rolecardid()));
    auto* const socket = piece ? socketOf(*piece, wish.index()) : nullptr;
    // A missing piece, a missing slot and an empty slot all come out as 0, so one test covers the
    // three.
    const int jewel = socket ? socket->gemid() : 0;
    if (jewel == 0)
        refuse(ErrDefine::Err_Not_Hero);
    const int way = wish.gemdowntype();
    if (way < GemDown_Cate::Down_Normal || way > GemDown_Cate::Down_High)
        refuse(ErrDefine::Err_Not_Enough);
    // The normal way skips this whole block: no tool is used up, and the jewel is not given back.
    if (way != GemDown_Cate::Down_Normal) {
        // The tool's level must be at least the jewel's: a tool of level 3 takes out a jewel of
        // level 3, but not one of level 4. A level that the table doesn't know counts as 0.
        if (EquipGemLT::GetGemLV(jewel).value_or(0) > EquipGemLT::GetGemDownLV(way).value_or(0))
            refuse(ErrDefine::Err_Hero_Level);
        // The first entry of the tool's condition names the good to use up. A shop is named only
        // if the client agreed to buy, and 0 stands for none.
        if (const int err = shops::useUp(request, certain(EquipGemLT::GetGemDownCond(way)).front().key, wish.buy() ? wish.shopid() : 0))
            refuse(err);
        Goods{request}.change(jewel, 1);
    }
    socket->set_gemid(0);
    tellPiece(request, *piece);
    request.reply(wish);
}

void unequip(Request& request, const EquipCard& wish)
{
    (isForHero(wish) ? takeOff : takeJewelOut)(request, wish);
}

void join(Request& request, const tutorial::MergeGemPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const int cate = ItemLibClassify::GetCateIDOID(wish.gemid());
    // Only jewels and materials can be joined. Any other category gets no condition here and is
    // refused below.
    const PairList* const cond = cate == objectCateID::GEM || cate == objectCateID::MATERIAL ? EquipGemLT::GetMergeGemCond(wish.gemid()) : nullptr;
    if (!cond || wish.count() < 1 || wish.count() > mostAtOnce)
        refuse(ErrDefine::Err_Not_Enough);
    PairList price;
    // The condition is for one result. If that takes 3 of a kind, a count of 5 costs 15.
    for (const Pair& pair : *cond)
        price.set(pair.key, pair.value * static_cast<double>(wish.count()));
    Goods goods{request};
    if (!goods.pay(price))
        refuse(ErrDefine::Err_Not_Enough);
    goods.change(wish.gemid(), static_cast<double>(wish.count()));
    // Materials are praised in the chat like jewels, but don't count for this deed.
    if (cate == objectCateID::GEM)
        deeds::count(request, CountedDeed::gemsCombined, static_cast<double>(wish.count()));
    chat::praise(request, cate == objectCateID::GEM ? ChatCate::MergeGemstone : ChatCate::MergeMaterial, wish.gemid(), wish.count());
    request.reply(wish);
}

void raiseTrialPiece(Request& request, const EquipCard& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    Hero hero = heroes::asked(request, wish.rolecardid(), wish);
    auto piece = equipment::find(request, toObjectId(wish.equipid()));
    const auto isIt = [&](const auto& slot) { return toObjectId(slot.object()) == toObjectId(wish.equipid()); };
    // Owning the piece isn't enough: it must lie in one of this hero's trial slots, because he is
    // the one who pays.
    if (!piece || std::ranges::none_of(hero.data.pveequipslot(), isIt))
        refuse(ErrDefine::Err_Not_Hero);
    // The cost is that of the step up from the present layer, so it must be asked for before the
    // layer is raised.
    if (const int err = heroes::pay(request, hero, HeroLogic::nextPieceLayer(wish.equipid().objectid(), piece->equiplayer())))
        refuse(err);
    piece->set_equiplayer(piece->equiplayer() + 1);
    tellPiece(request, *piece);
    request.reply(wish);
}

using Properties = google::protobuf::RepeatedPtrField<tutorial::EquipPropPB>;

void write(Properties& list, const PairList& properties)
{
    // The old entries go first, so the list afterwards holds just these properties.
    list.Clear();
    for (const Pair& property : properties) {
        auto* const entry = list.Add();
        entry->set_key(property.key);
        entry->set_value(property.value);
    }
}

// A polish keeps its kind when the piece rises, and takes the new rung's value. So does a roll that still waits.
void carryOver(Properties& rolled, EquipGemLogic::Rung from, EquipGemLogic::Rung to)
{
    // A copy is needed, as write clears the very list that is being read here. An empty list stays
    // empty, so a piece without a polish doesn't get one by rising.
    PairList properties;
    for (const auto& entry : rolled)
        properties.set(entry.key(), entry.value());
    if (!properties.empty())
        write(rolled, EquipGemLogic::carriedOver(properties, from, to));
}

// A risen piece has another id and the same number.
void rise(Request& request, Hero hero, EquipPB piece, bool isLevel)
{
    // The old id and layer are noted before anything changes. The notice, the polish and the
    // search for the slot need them later.
    tutorial::FinishUpgradeEquipPB notice;
    *notice.mutable_oldequipid() = piece.equipid();
    notice.set_oldlayer(piece.layer());
    const ObjectId before = toObjectId(piece.equipid());
    if (isLevel) {
        // A new level means a new id from the table, and the level is then read from the row of
        // that new id. A new colour leaves the id alone and adds 1 to the layer.
        piece.mutable_equipid()->set_objectid(certain(EquipGemLT::GetHeroPVPEquipLv(before.ObjectID)).NextEquipmentID);
        piece.set_lv(certain(EquipGemLT::GetHeroPVPEquipLv(piece.equipid().objectid())).Lv);
    } else {
        piece.set_layer(piece.layer() + 1);
    }
    // Both the polish in force and the roll that waits are carried over. The old layer comes from
    // the notice, because the piece has its new one already.
    for (auto* const rolled : {piece.mutable_pvpprop(), piece.mutable_pvprefineprop()})
        carryOver(*rolled, {before.ObjectID, notice.oldlayer()}, {piece.equipid().objectid(), piece.layer()});
    // With a new id the old piece has to be taken back and the new one told of, which update
    // wouldn't do. A change of colour keeps the id, so update is enough.
    if (isLevel)
        equipment::replace(request, before, piece);
    else
        equipment::update(request, piece);
    // Slots hold the whole id, and equipment::find matches all of it. A slot with the old id would
    // look empty after a new level.
    for (auto& slot : *hero.data.mutable_pvpequipslot())
        if (toObjectId(slot.object()) == before)
            *slot.mutable_object() = piece.equipid();
    heroes::update(request, std::move(hero));
    deeds::count(request, CountedDeed::equipmentCrafted);

    *notice.mutable_newequipid() = piece.equipid();
    notice.set_newlayer(piece.layer());
    // The news of the goods is sent ahead of the notice that names the new piece.
    request.sendGoods();
    request.push(CMD_EQUIP_CARD, STC_FINISH_UPGRADE_PVPEQUIP, notice);
}

// What a step up needs, worked out afresh each time, since the due keeps only the number of the
// piece. cond is unset if there is no next step.
struct Job {
    Hero hero;
    EquipPB piece;
    std::chrono::seconds time;
    HeroLogic::Cond cond;
};

std::optional<Job> jobOn(const Request& request, int number, bool isLevel)
{
    // Only the slots of leaders' pieces are searched, so a piece that nobody wears has no job.
    // isWorkedOn keeps a piece from being taken off meanwhile, so the job is still found when its
    // due ends.
    for (const Hero& hero : heroes::all(request))
        for (const auto& slot : hero.data.pvpequipslot())
            if (slot.object().privateid() == number)
                if (const auto piece = equipment::find(request, toObjectId(slot.object()))) {
                    const int id = slot.object().objectid();
                    const auto* const level = EquipGemLT::GetHeroPVPEquipLv(id);
                    const auto* const colour = EquipGemLT::GetHeroPVPLayerEquip(id, piece->layer());
                    if (isLevel ? !level : !colour)
                        return std::nullopt;  // a forged piece stays as it is
                    const auto time = isLevel ? level->NeedTime : colour->NeedTime;
                    const double faster = HostCity{request}.additionPercentage(PropertyAdditionID::MergeEquipSpeed);
                    // The bonus divides the time, and a started second counts as whole: 100
                    // seconds with a bonus of 0.5 give 66.7 and so 67.
                    return Job{.hero = hero,
                               .piece = *piece,
                               .time = std::chrono::seconds{std::llround(std::ceil(static_cast<double>(time.count()) / (1 + faster)))},
                               .cond = isLevel ? HeroLogic::nextLeaderPiece(id, piece->layer()) : HeroLogic::nextLeaderColour(id, piece->layer())};
                }
    return std::nullopt;
}

// Without a job the answer is empty. takePolish tells by the missing timeinfo that nothing is in
// work.
UpgradeEquipDataPB presentJob(const Request& request)
{
    UpgradeEquipDataPB answer;
    if (const auto due = runningJob(request))
        if (const auto job = jobOn(request, static_cast<int>(due->subject), due->kind == QueueType::EquipLvUpgradeProQue)) {
            *answer.mutable_timeinfo() = due->info(request.now);
            *answer.mutable_equipid() = job->piece.equipid();
            setObjectId(answer.mutable_heroid(), job->hero.id);
        }
    return answer;
}

void tellJob(Request& request)
{
    request.push(CMD_EQUIP_CARD, answerOf(CTS_REQUEST_UPGRADE_PVPEQUIP_DATA), presentJob(request));
}

// Gold stands in for the waiting and for silver that is missing, as the client promises.
int payAtOnce(Request& request, Job& job)
{
    PairList rest;
    double gold = static_cast<double>(GeneralLogic::GetMinGlod(job.time.count()).value_or(0));
    for (const Pair& pair : *job.cond) {
        // Only missing silver can be made up for with gold. Anything else is put down at its full
        // price, so heroes::pay has to find all of it.
        const double owned = pair.key == objectCateID::SILVER ? std::floor(Goods{request}.ownedCount(pair.key)) : pair.value;
        if (owned < pair.value)
            gold += static_cast<double>(GeneralLogic::ExchangeCoin({{pair.key, pair.value - owned}}).gold);
        // With a price of 500 silver and 320.7 owned, 320 are paid in silver and the other 180 are
        // turned into gold.
        rest.set(pair.key, std::min(owned, pair.value));
    }
    if (!Goods{request}.pay(objectCateID::GOLD, gold))
        return ErrDefine::Err_Gold;
    return heroes::pay(request, job.hero, rest);
}

void raise(Request& request, const UpgradeEquipDataPB& wish, bool isLevel)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const Hero hero = heroes::asked(request, wish.heroid(), wish);
    auto job = jobOn(request, wish.equipid().privateid(), isLevel);
    // jobOn goes by the number alone, so the hero and the full id are compared here. A wish that
    // still names the id from before a rise is refused.
    if (!job || job->hero.id != hero.id || toObjectId(job->piece.equipid()) != toObjectId(wish.equipid()))
        refuse(ErrDefine::Err_Not_Hero);
    // The piece is found but has no further step.
    if (!job->cond)
        refuse(ErrDefine::Err_Hero_Level);
    const auto running = runningJob(request);
    // A waiting job needs the anvil free. An instant one may pass beside a running job, but not on
    // the same piece, which would then rise under the job that is still to finish.
    if (running && (!wish.isinstant() || running->subject == wish.equipid().privateid()))
        refuse(ErrDefine::Err_Building_Queue_Is_Full);
    if (const int err = wish.isinstant() ? payAtOnce(request, *job) : heroes::pay(request, job->hero, job->cond))
        refuse(err);
    if (wish.isinstant()) {
        rise(request, job->hero, job->piece, isLevel);
    } else {
        // The due keeps the number and not the id. Hero and cost are looked up again from it when
        // the due ends.
        due::begin(request, jobKinds[isLevel ? 0 : 1], job->time, wish.equipid().privateid());
        Goods{request}.tellAfterwards(tellJob);
    }
    request.reply(wish);
}

void raiseLevel(Request& request, const UpgradeEquipDataPB& wish)
{
    raise(request, wish, true);
}

void raiseColour(Request& request, const UpgradeEquipDataPB& wish)
{
    raise(request, wish, false);
}

void finishJob(Request& request, const Due& due)
{
    const bool isLevel = due.kind == QueueType::EquipLvUpgradeProQue;
    // If the piece is no longer found, nothing rises, but the client still hears how the anvil
    // stands.
    if (const auto job = jobOn(request, static_cast<int>(due.subject), isLevel))
        rise(request, job->hero, job->piece, isLevel);
    tellJob(request);
}

void changeJob(Request& request, const Due&)
{
    tellJob(request);
}

// Half of what it took, and of an odd number the larger half: a single bar comes back.
void cancelJob(Request& request, const Due& due)
{
    // The cost is worked out again from the piece, which hasn't risen yet, so it is the one that
    // was asked at the start. Conditions that are only reached were never taken and don't come
    // back. Of a price of 5 come back 3, of 4 come back 2.
    if (const auto job = jobOn(request, static_cast<int>(due.subject), due.kind == QueueType::EquipLvUpgradeProQue))
        for (const Pair& pair : job->cond.value_or(PairList{}))
            if (!HeroLogic::Means::isReached(pair.key))
                Goods{request}.change(pair.key, std::ceil(pair.value / 2));
    Goods{request}.tellAfterwards(tellJob);
}
// Both kinds share their functions, which tell level from colour by due.kind.
const DueKind levelJob{QueueType::EquipLvUpgradeProQue, finishJob, changeJob, cancelJob};
const DueKind colourJob{QueueType::EquipLayerUpgradeProQue, finishJob, changeJob, cancelJob};

// A roll holds what the piece is made for, and one property more.
void polish(Request& request, const tutorial::RefineEquipmentData& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    auto piece = equipment::find(request, toObjectId(wish.refineequipid()));
    if (!piece)
        refuse(ErrDefine::Err_Not_Hero);
    // Without a condition this piece can't be polished as it stands.
    const auto cond = HeroLogic::polish(*piece);
    if (!cond)
        refuse(ErrDefine::Err_Hero_Level);
    if (isWorkedOn(request, piece->equipid()))
        refuse(ErrDefine::Err_Building_Queue_Is_Full);
    if (!Goods{request}.pay(*cond))
        refuse(ErrDefine::Err_Not_Enough);
    const PVPEquipLayerRow& row = certain(EquipGemLT::GetHeroPVPLayerEquip(piece->equipid().objectid(), piece->layer()));
    // The rates are in the order of RefineProp, so the index that is drawn picks the property from
    // the same list.
    std::vector<double> rates;
    for (const Result& property : row.RefineProp)
        rates.push_back(property.rate);
    const Result& drawn = row.RefineProp[chance::drawn(rates)];
    PairList rolled = row.Property;
    rolled.add(drawn.key, drawn.value);
    // The roll only waits here and replaces one that waited before. The polish in force stays, so
    // the wearer's strength doesn't change yet, and equipment::update is enough without tellPiece.
    write(*piece->mutable_pvprefineprop(), rolled);
    equipment::update(request, *piece);
    request.reply(wish);
}

void takePolish(Request& request, const tutorial::RefineEquipmentData& wish)
{
    auto piece = equipment::find(request, toObjectId(wish.refineequipid()));
    if (!piece || piece->pvprefineprop_size() == 0)
        request.refuse(wish, ErrDefine::Err_Not_Enough);
    // While the smith works, only the other pieces of the hero for whom he does may change.
    const auto& wearers = piece->belonglist().belonglist();
    const UpgradeEquipDataPB job = presentJob(request);
    // A piece that nobody wears is not his, so it has to wait as long as a job runs.
    const bool isHis = !wearers.empty() && toObjectId(wearers.Get(0).belongid()) == toObjectId(job.heroid());
    if (job.has_timeinfo() && (isWorkedOn(request, piece->equipid()) || !isHis))
        request.refuse(wish, ErrDefine::Err_Building_Queue_Is_Full);
    *piece->mutable_pvpprop() = piece->pvprefineprop();
    // Cleared so that a roll can be taken only once. The next wish finds none and is refused.
    piece->clear_pvprefineprop();
    // Now the strength does change, so the wearer is updated along with the piece.
    tellPiece(request, *piece);
    request.reply(wish);
}

// presentJob returns its answer to handle, while the other handlers send their own reply.
const Feature smith{
    "",
    {{{CMD_EQUIP_CARD, CTS_REQUEST_EQUIP_CARD}, handle(equip)},
     {{CMD_EQUIP_CARD, CTS_REQUEST_DOWN_EQUIP_CARD}, handle(unequip)},
     {{CMD_EQUIP_CARD, CTS_MERGE_GEM}, handle(join)},
     {{CMD_EQUIP_CARD, CTS_REQUEST_UPGRADE_PVEEQUIP_CARD}, handle(raiseTrialPiece)},
     {{CMD_EQUIP_CARD, CTS_UPGRADE_EQUIP_PVPLV}, handle(raiseLevel)},
     {{CMD_EQUIP_CARD, CTS_UPGRADE_EQUIP_PVPLAYER}, handle(raiseColour)},
     {{CMD_EQUIP_CARD, CTS_REQUEST_UPGRADE_PVPEQUIP_DATA}, handle(presentJob)},
     {{CMD_EQUIP_CARD, CTS_PVP_REFINE_EQUIP}, handle(polish)},
     {{CMD_EQUIP_CARD, CTS_PVP_CONFIRM_EQUIPPROP_CHANGE}, handle(takePolish)}}};

} // namespace
