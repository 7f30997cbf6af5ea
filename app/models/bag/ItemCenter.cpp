/*
 * Brings the player's possessions from the host into the game and decides how gains are told. At
 * login each library is asked for and fills either the receiver registered for a category or the
 * common ItemMgr; when the last one is in, ITEMSDATAREADY goes out. Later changes come as pushes,
 * whose gains gather in two tables, one for a toast and one for a window, until
 * UpdateToBottomPop() shows them. Cards from the tavern take another way: they are held back until
 * getPubRewardList() fetches them. While a listener from holdGains() lives, the tables only fill.
 */
#include "app/models/bag/ItemCenter.h"

#include "app/models/base/ModuleMgr.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/base/Ask.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <set>

using namespace std::chrono_literals;

namespace {

// Categories whose gains the player is told of: by a toast, or by a window when the gain comes from a reward.
const std::set<int> toastCates{
    objectCateID::GOLD,
    objectCateID::MATERIAL,
    objectCateID::GEM,
    objectCateID::ITEM,
    objectCateID::PRIVATE_ITEM,
    objectCateID::BUFF_ITEM,
    objectCateID::SEEP_UP_ITEM,
    objectCateID::EXPEDITION_ITEM,
    objectCateID::FOOD_PACKAGE,
    objectCateID::WOOD_PACKAGE,
    objectCateID::STONE_PACKAGE,
    objectCateID::ORE_PACKAGE,
    objectCateID::SLIVER_PACKAGE,
    objectCateID::GOLD_PACKAGE,
    objectCateID::ANOTHER_PACKAGE,
    objectCateID::ALLIANCE_GIFT_PACKAGE,
    objectCateID::CASINO_TOKEN_PACKAGE,
    objectCateID::CHIP_COIN,
    objectCateID::ARMY_PIECE,
    objectCateID::HERO_PIECE,
    objectCateID::Arena_Money,
};
// These are told of only when the gain has a source that notice() accepts: food with source 0
// stays silent, food from a quest is shown. Whether a toast or a window shows it depends on the
// source, not on this set.
const std::set<int> windowCates{
    objectCateID::TROOP_TOTEM_PIECE,
    objectCateID::RUNEGEM,
    objectCateID::FOOD,
    objectCateID::WOOD,
    objectCateID::STONE,
    objectCateID::ORE,
    objectCateID::SILVER,
    objectCateID::PVE_MATERIAL,
    objectCateID::PVE_GEM,
    objectCateID::PVEHERO_PIECES,
    objectCateID::PVE_EQUIPMENT,
    objectCateID::PVE_HERO_VITALITY,
    objectCateID::PVE_HERO_SKILL_POINT,
    objectCateID::BUFF_ITEM_PIECES,
};

// Turns level and experience within the level into one running total, so that two states can be
// subtracted across a level-up. With steps of 100 and 200, level 2 with 30 gives 100 + 200 + 30 =
// 330.
std::int64_t cumulativeVipExp(const ItemMgr& items)
{
    auto exp = static_cast<std::int64_t>(items.ownedCount({objectCateID::VIP_EXP, 0}));
    const auto reached = static_cast<std::int64_t>(items.ownedCount({objectCateID::VIP_LV, 0}));
    for (int lv = 0; lv < reached; ++lv) {
        const auto step = VIPLT::GetEXP(lv);
        if (!step)
            break;  // the host knows more levels than the tables
        exp += *step;
    }
    return exp;
}

void dispatchCateEvent(int cate, std::int64_t count)
{
    switch (cate) {
    case objectCateID::Vitality:
    case objectCateID::PVE_HERO_VITALITY: return gViewEvent.dispatchEvent(event_refresh_chapter_list{});
    case objectCateID::HOLIDAY_BOX: return gViewEvent.dispatchEvent(event_receive_treasure{count});
    default: return;
    }
}

TimeInfoPtr timeInfoOf(const StoreRecord& record)
{
    // The pointer shares ownership of the whole message, so the time info lives on without a copy.
    // The test comes first because mutable_timeinfo() would create an empty one.
    return record->has_timeinfo() ? TimeInfoPtr{record, record->mutable_timeinfo()} : nullptr;
}

// Equal objects are added up in the place of the first: {7, 2} joined by {7, 3} and {9, 1} becomes
// {7, 5}, {9, 1}.
void addGains(std::vector<Gain>& gains, const std::vector<Gain>& more)
{
    for (const Gain& gain : more) {
        const auto kept = std::find_if(gains.begin(), gains.end(), [&](const Gain& known) { return known.objectid == gain.objectid; });
        if (kept == gains.end())
            gains.push_back(gain);
        else
            kept->count += gain.count;
    }
}

} // namespace

std::map<int, ItemCenter::Receiver>& ItemCenter::receivers()
{
    // Being local to the function, the map is built at first use, so a registration during static
    // initialization finds it ready whatever the order of the files.
    static std::map<int, Receiver> byCate;
    return byCate;
}

// patience_ is given both ways out of a silence: asking again for what is outstanding, and
// offering to reconnect.
ItemCenter::ItemCenter(Svrconn& svrconn) : itemmgr_(itemMgr()), patience_([this] { askPending(); }, offerToReconnect)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_STORE_HOUSE, STC_USE_OR_ADD_OBJECT_BACK, this, &ItemCenter::UseOrAddNotify},
        {CMD_STORE_HOUSE, STC_USE_UPDATE_OBJECT_BACK, this, &ItemCenter::UseUpdateNotify},
    });
}

void ItemCenter::Refresh()
{
    // An empty table also makes takeLibrary() ignore answers still on their way. Rewards held back
    // aren't dropped here; ReqInitGameData() does that once it sees another player.
    libstate_.clear();
    updateTable_.clear();
    updateTableEx_.clear();
    patience_.end();
}

void ItemCenter::ReqInitGameData()
{
    // Another player on this device must not be given what was held back for the last one.
    if (rewardOwner_ != global.playerid)
        rewardList_.clear();
    // All libraries are entered before the first question, since takeLibrary() judges from this
    // table how many there are and whether all have come.
    for (const int library : ItemLibClassify::GetLibraryList())
        libstate_[library] = false;
    askPending();
    patience_.begin();
}

void ItemCenter::ReqInitEnterGameSceneData()
{
    constexpr int cityLibrary = 5;
    // Only this library is marked as missing again. If the others are in, its answer runs through
    // the completion in takeLibrary() once more.
    libstate_[cityLibrary] = false;
    askLibrary(cityLibrary);
    patience_.begin();
}

void ItemCenter::askPending()
{
    // At login this asks for everything, on a repetition only for the libraries still missing.
    for (const auto& [library, arrived] : libstate_)
        if (!arrived)
            askLibrary(library);
}

void ItemCenter::askLibrary(int library)
{
    tutorial::StoreHouseMsg wish;
    wish.set_cate(library);
    // A refusal is merely logged. The library keeps its false mark, so the next askPending()
    // includes it.
    CmdPB::ask<tutorial::StoreHouseMsg>(
        CMD_STORE_HOUSE, CTS_REQUEST_ITEM_STORE_HOUSE, wish, [this](const std::shared_ptr<tutorial::StoreHouseMsg>& reply) { takeLibrary(reply); },
        [library](const tutorial::StoreHouseMsg& reply) { engine::logWarning("library {} doesn't come: error {}", library, reply.err()); });
}

void ItemCenter::takeLibrary(const std::shared_ptr<tutorial::StoreHouseMsg>& reply)
{
    // An answer to a question that was asked twice would double everything.
    const auto state = libstate_.find(reply->cate());
    // The first test drops libraries that nobody asked for, or whose question Refresh() has
    // overtaken.
    if (state == libstate_.end() || state->second)
        return;
    // This stands behind the test so that a repeated answer doesn't pass for progress.
    patience_.answered();
    // The answer holds the library's full content and is added item by item, so the old content
    // has to go first.
    itemmgr_.clearLibrary(reply->cate());
    for (auto& item : *reply->mutable_item()) {
        // The record shares ownership of the whole reply: whoever keeps it keeps the message
        // alive, and the item pointer with it.
        const StoreRecord record{reply, &item};
        const ObjectId object = toObjectId(item.objectid());
        const auto receiver = receivers().find(ItemLibClassify::GetCateIDOID(object.ObjectID));
        if (receiver != receivers().end())
            engine::guarded([&] { receiver->second.add(record); });
        else
            itemmgr_.AddItem(object, static_cast<double>(item.count()), timeInfoOf(record));
    }
    state->second = true;
    // The 40 is shared out in whole numbers: 5 libraries bring 8 each, 6 bring 6 each and 36
    // together. The size can't be 0, as state was found in the table.
    gViewEvent.dispatchEvent(event_resload_finish{40 / static_cast<int>(libstate_.size())});

    const bool allArrived = std::all_of(libstate_.begin(), libstate_.end(), [](const auto& lib) { return lib.second; });
    if (!allArrived)
        return;
    // The waiting ends before readiness is announced, so listeners find every library in place and
    // no repetition pending.
    patience_.end();
    dataAnalysisMgr().loginResourceData("GetItemCenterData");
    ITEMSDATAREADY.dispatch();
}

void ItemCenter::UseOrAddNotify(const std::shared_ptr<tutorial::StoreHouseMsg>& push)
{
    // The VIP figures belong to a single push; left over, they would mix into the next toast.
    vip_ = {};
    for (auto& item : *push->mutable_item())
        addOrUse({push, &item});
    // Called once after the loop, so the gains of one push are shown together.
    UpdateToBottomPop();
    gViewEvent.dispatchEvent(event_boom_data_back{});
    // A level without experience in the same push leaves expBefore at 0, and the difference would
    // be the whole total. hasExp keeps that from being shown.
    if (vip_.hasExp && vip_.exp > 0)
        screens().showToast({.type = InfoType::VIP_EXP, .value = vip_.exp, .levels = static_cast<int>(vip_.levels)});
}

void ItemCenter::addOrUse(const StoreRecord& record)
{
    const ObjectId object = toObjectId(record->objectid());
    const int cate = ItemLibClassify::GetCateIDOID(object.ObjectID);
    const int source = record->sourcetype();
    // Sent for each record with a negative count, so one push can send it several times.
    if (record->count() < 0)
        gViewEvent.dispatchEvent(event_spent{});
    const auto receiver = receivers().find(cate);
    if (receiver == receivers().end())
        return addPlain(record, cate);

    // The receiver takes the record first, so whoever is told afterwards already finds the new
    // state.
    engine::guarded([&] { receiver->second.add(record); });
    // Heroes from other sources are neither held nor noticed here; the same goes for the remaining
    // categories that have a receiver.
    if (cate == objectCateID::HERO) {
        if (source == SystemCate::RecruitSys || source == SystemCate::ShopSys || source == SystemCate::PVEHeroZoneSys)
            hold(record, cate);
    } else if (cate == objectCateID::EQUIPMENT) {
        if (source == SystemCate::RecruitSys)
            hold(record, cate);
        else
            notice(object, cate, record->count(), source);
    }
}

void ItemCenter::addPlain(const StoreRecord& record, int cate)
{
    const ObjectId object = toObjectId(record->objectid());
    const std::int64_t count = record->count();
    const int source = record->sourcetype();

    if (cate == objectCateID::Special_ICON) {
        screens().showToast({.type = InfoType::SpecialIcon, .objectID = object.ObjectID});
        gViewEvent.dispatchEvent(event_get_newhead_icon{object.ObjectID});
    }
    if (cate == objectCateID::VIP_EXP) {
        vip_.hasExp = true;
        vip_.exp = count;
        // This must be read before AddItem() changes the total, and it needs the experience to
        // come before the level in the push.
        vip_.expBefore = cumulativeVipExp(itemmgr_);
    }
    itemmgr_.AddItem(object, static_cast<double>(count), timeInfoOf(record));
    if (cate == objectCateID::VIP_LV) {
        vip_.levels = count;
        // On a level-up the plain count misleads. With steps of 100 and 200, going from level 1
        // with 180 to level 2 with 30 is a count of -150, but the totals 280 and 330 give the true
        // gain of 50.
        vip_.exp = cumulativeVipExp(itemmgr_) - vip_.expBefore;
        gViewEvent.dispatchEvent(event_vip_up{});
    }
    dispatchCateEvent(cate, count);

    // Gold and power from the tavern aren't cards: they are told at once instead of being held
    // back.
    const bool isCard = cate != objectCateID::GOLD && cate != objectCateID::POWER;
    if (source == SystemCate::RecruitSys && isCard)
        hold(record, cate);
    else
        notice(object, cate, count, source);
    // Troop pieces count whether gained or spent, but not from the tavern; hero pieces count only
    // when gained, from whatever source.
    const bool isOfTroops = cate == objectCateID::ARMY_PIECE || cate == objectCateID::TROOP_TOTEM_PIECE;
    const bool isOfHeroes = cate == objectCateID::HERO_PIECE || cate == objectCateID::PVEHERO_PIECES;
    const bool mayUnlock = (isOfTroops && source != SystemCate::RecruitSys) || (isOfHeroes && count > 0);
    if (mayUnlock)
        PIECES_GAINED.dispatch(object, cate);
}

void ItemCenter::UseUpdateNotify(const std::shared_ptr<tutorial::StoreHouseMsg>& push)
{
    for (auto& item : *push->mutable_item()) {
        const StoreRecord record{push, &item};
        const ObjectId object = toObjectId(item.objectid());
        const int cate = ItemLibClassify::GetCateIDOID(object.ObjectID);
        // Updates go to the receiver's update(), not add(), and skip the notice. Unlike in
        // addOrUse(), nothing is held for the tavern here.
        if (const auto* const receiver = engine::lookUp(receivers(), cate)) {
            engine::guarded([&] { receiver->update(record); });
            continue;
        }
        // Only an object already in the bag is changed; the notice follows either way.
        if (itemmgr_.GetItem(object))
            itemmgr_.AddItem(object, static_cast<double>(item.count()));
        notice(object, cate, item.count(), item.sourcetype());
    }
    gViewEvent.dispatchEvent(event_boom_data_back{});
    UpdateToBottomPop();
}

void ItemCenter::notice(ObjectId object, int cate, std::int64_t count, int source)
{
    // Losses are dispatched too, hence the place before the test of the count.
    NOTICED.dispatch(object);
    if (count <= 0)
        return;
    // What comes by itself has no source: nobody wants to hear of each bit of stamina that grows back.
    const bool isFetched = source != 0 && source != SystemCate::PVEHeroZoneSys;
    // Toast categories pass with any source, window categories only when fetched. Gains are
    // appended below without being merged.
    if (!toastCates.contains(cate) && !(isFetched && windowCates.contains(cate)))
        return;
    (isShowItemSource(source) ? updateTableEx_ : updateTable_).push_back({object.ObjectID, count});
}

engine::Listener ItemCenter::holdGains()
{
    // All holders share one object, so the gains are shown only when the last of them lets go.
    std::shared_ptr<void> holder = holder_.lock();
    if (!holder) {
        // The pointer owns nothing: its deleter shows the gains instead of deleting. By then
        // holder_ has expired, so UpdateToBottomPop() gets past its first test. The weak pointer
        // covers a holder that outlives the center.
        holder = std::shared_ptr<void>(this, [center = std::weak_ptr(self_)](void*) {
            if (const auto alive = center.lock())
                engine::guarded([&] { (*alive)->UpdateToBottomPop(); });
        });
        holder_ = holder;
    }
    return engine::Listener{std::move(holder)};
}

void ItemCenter::tellGains(const std::vector<Gain>& gains, int source)
{
    // Unlike notice(), this merges equal objects.
    addGains(isShowItemSource(source) ? updateTableEx_ : updateTable_, gains);
    UpdateToBottomPop();
}

void ItemCenter::UpdateToBottomPop()
{
    // Nothing is lost by returning: the tables keep their content until the deleter in holdGains()
    // calls again.
    if (!holder_.expired())
        return;
    // Both tables are emptied before anything is shown, so a listener that leads back here can't
    // show the same gains twice. The window goes first, and the plain gains taken out here don't
    // follow it.
    std::vector<Gain> plain = std::exchange(updateTable_, {});
    if (!updateTableEx_.empty()) {
        gViewEvent.dispatchEvent(event_item_notify_show{std::exchange(updateTableEx_, {}), 1});
        return;
    }
    // front() below needs an entry. If 3 of the combined object 7 stand there, the whole list
    // becomes three entries of 1.
    if (plain.empty())
        return;
    // Several combined at once are shown one by one.
    if (const int combined = takeMultipleCombine(); combined != 0 && plain.front().objectid == combined)
        plain.assign(static_cast<std::size_t>(plain.front().count), Gain{combined, 1});
    screens().showToast({.type = InfoType::GetItem, .gains = std::move(plain)});
}

void ItemCenter::hold(const StoreRecord& record, int cate)
{
    // The owner is noted so that ReqInitGameData() can tell whether the cards belong to the player
    // now logging in.
    rewardOwner_ = global.playerid;
    rewardList_.push_back({toObjectId(record->objectid()), cate, record->count()});
}

std::vector<Gain> ItemCenter::getPubRewardList()
{
    std::vector<Gain> gains;
    // The list is emptied while being read, so each reward is handed out once.
    for (const HeldReward& reward : std::exchange(rewardList_, {})) {
        if (reward.count <= 0)
            continue;
        // The tavern deals out its cards in pairs.
        const bool isPair = reward.count % 2 == 0;
        // A count of 6 becomes two cards of 3, a count of 5 one card of 5.
        const Gain gain{reward.objectid.ObjectID, isPair ? reward.count / 2 : reward.count};
        gains.insert(gains.end(), isPair ? 2 : 1, gain);
    }
    return gains;
}

std::optional<std::int64_t> ItemCenter::countOf(ObjectId object)
{
    const auto receiver = receivers().find(ItemLibClassify::GetCateIDOID(object.ObjectID));
    // No value means that no receiver counts this category, which differs from a count of 0. The
    // inner test is needed because a receiver may come without a count function.
    return receiver != receivers().end() && receiver->second.count ? std::optional{receiver->second.count(object)} : std::nullopt;
}

bool ItemCenter::isShowItemSource(int source)
{
    // True sends a gain to the table for the window, false to the one for the toast.
    switch (source) {
    case SystemCate::QuestSys:
    case SystemCate::RechargySys:
    case SystemCate::ChestSys:
    case SystemCate::NewPlayerSYs:
    case SystemCate::WheelSys:
    case SystemCate::LuckyDrawSys: return true;
    default: return false;
    }
}

void ItemCenter::UpdateShowItemData(const std::vector<Gain>& gains)
{
    // This only adds to the collection, merging equal objects; nothing is shown by it.
    addGains(showItemData_, gains);
}

void ItemCenter::UseItem(int objectID, int privateID, std::int64_t count)
{
    tutorial::UsePB wish;
    wish.set_useid(objectID);
    wish.set_pid(privateID);
    wish.set_count(count);
    // The reply changes no counts; that is left to the two push handlers.
    CmdPB::ask<tutorial::UsePB>(CMD_STORE_HOUSE, CTS_REQUEST_USE_OBJECT, wish, [objectID] {
        if (ObjectLT::GetNeedTime(objectID))  // a bonus brings nothing that one would see
            screens().showToast({.type = InfoType::UseItem, .objectID = objectID});
    });
}

ItemCenter& itemCenter()
{
    return gModuleMgr.sharedMgr<ItemCenter>();
}
