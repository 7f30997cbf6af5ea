/*
 * Sends the requests that move the player's armies and keeps two lists: armies by number and the
 * looks of a march. Pushes arrive through the callbacks bound in the constructor, most replies
 * through the handlers given to CmdPB::ask; they change the lists first and tell listeners
 * afterwards. Sending an army out doesn't touch the list: an army enters it with ReqArmyList or
 * AddArmy and leaves it with BackCityArmy or Refresh. The look in use also feeds BuffMgr through
 * fromLook.
 */
#include "app/models/march/ArmyMgr.h"

#include "app/component/DeviceTime.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/push/PushLogic.h"
#include "proto/BuffPB.pb.h"
#include "proto/MailPB.pb.h"

#include <algorithm>

namespace {

// ReqArmyList sends the same name with event_initnotice once the list has arrived.
const DataLoadMgr::FirstData<ArmyMgr> firstData{"ArmyMgr", &ArmyMgr::ReqArmyList};
const StartRequest looks{StartStep::MarchLooks, [] { armyMgr().ReqArmyViewInfoList(); }};

// The look in use raises an addition, whoever leads.
double fromLook(int addid, std::span<const ObjectId>)
{
    // Additions may be asked for while there is no ArmyMgr, so this comes before armyMgr(). No
    // manager, no look in use or a look without additions all give 0.
    if (!gModuleMgr.hasMgr<ArmyMgr>())
        return 0;
    const auto look = armyMgr().getCurMarchviewIconID();
    const PairList* const additions = look ? PlayerLT::getMarchViewBuff(*look) : nullptr;
    return additions ? additions->value(addid) : 0;
}
const BuffMgr::Adds lookInUse{AdditionSource::MarchAppearance, fromLook};

constexpr int woundedGroup = 2;  // of an army's soldiers; 1 can fight

ObjectId currentCity()
{
    return cityMgr().id();
}

// Shared by expeditions, rallies and deliveries as the handler for a request that worked.
void tellSent()
{
    gViewEvent.dispatchEvent(event_send_army_back{});
}

} // namespace

std::vector<ArmyData::Troop> ArmyData::GetTroopList() const
{
    std::vector<Troop> troops;
    for (const auto& group : data_.troopdata())
        for (const auto& row : group.troopdata()) {
            // Rows of the same troop and level become one entry, even from different groups. 100
            // fit and 30 wounded of one troop and level give one entry with count 100 and
            // cureCount 30.
            auto troop = std::ranges::find_if(troops, [&](const Troop& each) { return each.troopID == row.troopid() && each.lv == row.lv(); });
            if (troop == troops.end())
                troop = troops.insert(troop, {row.troopid(), row.lv(), 0, 0});
            (group.state() == woundedGroup ? troop->cureCount : troop->count) += row.count();
        }
    return troops;
}

// Counts the wounded too: the 100 and 30 above make 130.
std::int64_t ArmyData::GetArmyTroopCount() const
{
    std::int64_t count = 0;
    for (const auto& group : data_.troopdata())
        for (const auto& row : group.troopdata())
            count += row.count();
    return count;
}

std::vector<ArmyData::Leader> ArmyData::NewGetHeroID() const
{
    std::vector<Leader> leaders;
    // Rows without a hero are skipped.
    for (const auto& group : data_.troopdata())
        for (const auto& row : group.troopdata())
            if (const ObjectId hero = toObjectId(row.heroid()))
                leaders.push_back({hero, row.herolevel()});
    return leaders;
}

ArmyMgr::ArmyMgr(Svrconn& svrconn)
{
    // The looks are bound by answerOf because ReqArmyViewInfoList asks without a handler, so their
    // answer arrives here like a push.
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_ARMY_MODULE, STC_ADD_ARMY, this, &ArmyMgr::AddArmy},
        {CMD_ARMY_MODULE, STC_BACK_CITY_ARMY, this, &ArmyMgr::BackCityArmy},
        {CMD_BUFF_MODULE, answerOf(CTS_REQUEST_MARCHICON_DATA), this, &ArmyMgr::takeAllViews},
        {CMD_CITY_MODULE, STC_SEND_CITYMONSTER_RESULT_BACK, this, &ArmyMgr::getCityMonsterResult},
    });
}

void ArmyMgr::Refresh()
{
    armyList_.clear();
    marchviewList_.clear();
    // Ends the wait between deliveries as well.
    resourceTime_ = 0;
}

// The list owns the army. The pointer holds only until a push or a new list replaces or removes
// that number, so it shouldn't be kept.
const ArmyData* ArmyMgr::GetArmyData(std::int64_t armyID) const
{
    const auto army = armyList_.find(armyID);
    return army == armyList_.end() ? nullptr : army->second.get();
}

std::int64_t ArmyMgr::GetArmyTroopCount(std::int64_t armyID) const
{
    const ArmyData* const army = GetArmyData(armyID);
    return army ? army->GetArmyTroopCount() : 0;
}

void ArmyMgr::ReqToBattle(const Troops& troops, const tutorial::MapPointPB& target, int cate, const Purpose& purpose)
{
    tutorial::ArmyPB request;
    request.mutable_trooplist()->Assign(troops.begin(), troops.end());
    *request.mutable_targetpos() = target;
    request.set_cate(cate);
    // 0 stands for no player and no rally. Only a march that concerns a player also names the
    // current city.
    if (purpose.playerID != 0) {
        request.set_playerid(purpose.playerID);
        setObjectId(request.mutable_cityid(), currentCity());
    }
    if (purpose.declareID != 0)
        request.set_declareid(purpose.declareID);
    CmdPB::ask<tutorial::ArmyPB>(CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, request, tellSent);
}

void ArmyMgr::ReqAllianceDecBattle(const Troops& troops, const tutorial::MapPointPB& target, std::int64_t seconds)
{
    tutorial::DeclareBattlePB request;
    request.mutable_trooplist()->Assign(troops.begin(), troops.end());
    // Without a current city the request goes out with no starting point.
    if (const CityItem* const city = cityMgr().GetCurrentCityItem())
        *request.mutable_atkpos() = city->mapBlock().posinfo();
    *request.mutable_defpos() = target;
    request.set_time(seconds);
    CmdPB::ask<tutorial::DeclareBattlePB>(CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE, request, tellSent);
}

void ArmyMgr::ReqArmyList()
{
    CmdPB::ask<tutorial::ArmyInfoListPB>(CMD_ARMY_MODULE, CTS_REQUEST_ARMYLIST, [this](const tutorial::ArmyInfoListPB& reply) {
        // Armies are added or replaced by number, and those missing from the reply stay. Listeners
        // are told after the loop, so they see the complete list.
        for (const auto& army : reply.armylist())
            armyList_[army.armyid()] = std::make_unique<ArmyData>(army);
        dispatchModuleEvent({ArmyNews::ARMIES});
        gViewEvent.dispatchEvent(event_initnotice{"ArmyMgr"});
    });
}

void ArmyMgr::AddArmy(const tutorial::ArmyInfoPB& push)
{
    armyList_[push.armyid()] = std::make_unique<ArmyData>(push);
    dispatchModuleEvent({ArmyNews::ARMIES});
}

void ArmyMgr::BackCityArmy(const tutorial::ArmyInfoPB& push)
{
    armyList_.erase(push.armyid());
    // The army leaves the list in either case, but one that stays with a friend hasn't come home,
    // so the player gets no notice.
    if (!push.stayswithfriend())
        PushLogic::tell(PushType::PushBackCityFinish, "push_ackCity");
    dispatchModuleEvent({ArmyNews::ARMIES});
}

void ArmyMgr::ReqSpeedUpBattleQueue(std::int64_t armyID, std::int64_t timeID, int item, int shopID)
{
    tutorial::SpeedUpBattleQueuePB request;
    request.set_queueid(timeID);
    request.set_armyid(armyID);
    request.set_itemid(item);
    // A shop number other than 0 means that the item is bought for this; with 0 no purchase is
    // asked for.
    request.set_buy(shopID != 0);
    request.set_shopid(shopID);
    const auto tell = [](const std::shared_ptr<tutorial::SpeedUpBattleQueuePB>& reply) {
        // The second pointer leads to the army inside the reply and shares ownership of the whole
        // reply, so the army lives as long as a listener holds it.
        gViewEvent.dispatchEvent(event_march_speedup{reply->queueid(), {reply, reply->mutable_armydata()}});
    };
    CmdPB::ask<tutorial::SpeedUpBattleQueuePB>(CMD_ARMY_MODULE, CTS_SPEED_UP_BATTLEQUEUE, request, tell);
}

void ArmyMgr::ReqCallBackArmy(std::int64_t armyID)
{
    tutorial::BackCityArmyPB request;
    request.set_armyid(armyID);
    CmdPB::ask<tutorial::BackCityArmyPB>(CMD_ARMY_MODULE, CTS_BACK_BATTLEQUEUE, request, [](const tutorial::BackCityArmyPB& reply) {
        // Without a queue number there is no march to turn around on the map, and nobody is told.
        if (reply.queueid() > 0)
            gViewEvent.dispatchEvent(event_callback_army{reply.armyid(), reply.queueid()});
    });
}

void ArmyMgr::ReqBusiness(const tutorial::MapPointPB& target, std::int64_t playerID, const Load& resources)
{
    const std::int64_t now = waitingTime();
    // With resourceTime_ at 130 and now at 100 the player is told to wait 30 seconds and nothing
    // is sent. At 130 exactly he may send again.
    if (resourceTime_ > now) {
        const std::string rest = functionCommon::getTimeStringBySeconds(resourceTime_ - now);
        return ErrHandle::PopupTip({.content = textOf("tip_Business_time_tip", {{"time", rest}})});
    }
    // Set before the answer comes, so a second tap can't send another delivery meanwhile. The
    // error handler below takes it back.
    resourceTime_ = now + WholeDefine::BusinessIntervalTime;
    tutorial::ArmyPB request;
    *request.mutable_targetpos() = target;
    request.set_cate(BattleQueue_Cate::BattleQueue_Business);
    request.set_playerid(playerID);
    request.mutable_resource()->Assign(resources.begin(), resources.end());
    CmdPB::ask<tutorial::ArmyPB>(CMD_ARMY_MODULE, CTS_REQUSET_ARMY_BUSINESS, request, tellSent, [this](const tutorial::ArmyPB& reply) {
        resourceTime_ = 0;  // nothing has left
        ErrHandle::Handle(reply.err());
    });
    dataAnalysisMgr().SupportPlayer(BattleQueue_Cate::BattleQueue_Business, Troops{}, resources);
}

void ArmyMgr::ReqEmbassyCallbackArmy(std::int64_t allyID)
{
    tutorial::RequestReinforceRecallPB request;
    request.set_playerid(allyID);
    // Calling one's own troops back names the city as well, while sending an ally's troops home
    // needs only the player.
    setObjectId(request.mutable_cityid(), currentCity());
    CmdPB::ask<tutorial::RequestReinforceRecallPB>(CMD_CITY_MODULE, CTS_EMBASSY_CALLBACK_ARMY, request);
}

void ArmyMgr::ReqEmbassySendbackArmy(std::int64_t allyID)
{
    tutorial::RequestReinforceRecallPB request;
    request.set_playerid(allyID);
    CmdPB::ask<tutorial::RequestReinforceRecallPB>(CMD_CITY_MODULE, CTS_EMBASSY_SENDBACK_ARMY, request);
}

// The reply has no handler: the outcome comes as a push of its own to getCityMonsterResult, which
// passes the report on.
void ArmyMgr::ReqBattleCityMonster(const Troops& troops, int monster)
{
    dataAnalysisMgr().FinishMonsterPanel(monster, "march");
    tutorial::ArmyPB request;
    request.mutable_trooplist()->Assign(troops.begin(), troops.end());
    request.set_cate(BattleQueue_Cate::BattleQueue_CityMonster);
    request.set_monsterid(monster);
    CmdPB::ask<tutorial::ArmyPB>(CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER, request);
}

void ArmyMgr::getCityMonsterResult(const std::shared_ptr<tutorial::Mail>& result)
{
    gViewEvent.dispatchEvent(event_battle_monster_back{result});
}

// Looks

std::optional<int> ArmyMgr::getCurMarchviewIconID() const
{
    // Nothing is returned while the looks haven't arrived or none is in use.
    const auto used = std::ranges::find(marchviewList_, int{MARCHVIEWTYPE::usedType}, &MarchView::status);
    return used == marchviewList_.end() ? std::nullopt : std::optional{used->iconID};
}

void ArmyMgr::ReqArmyViewInfoList()
{
    CmdPB::ask(CMD_BUFF_MODULE, CTS_REQUEST_MARCHICON_DATA);
}

void ArmyMgr::ReqUseArmyView(int iconID)
{
    tutorial::MarchIconPB request;
    request.set_iconid(iconID);
    CmdPB::ask<tutorial::MarchIconListPB>(CMD_BUFF_MODULE, CTS_USE_MARCHICON, request, [this](const tutorial::MarchIconListPB& reply) {
        takeViews(reply);
        dispatchModuleEvent({ArmyNews::REQ_USE_ARMYVIEW});
    });
}

void ArmyMgr::takeViews(const tutorial::MarchIconListPB& reply)
{
    // An empty reply keeps the looks known so far. Any other replaces them all, so it has to list
    // every look, not just the changed one. A value of 1 marks the look in use.
    if (reply.marchiconlist().empty())
        return;
    marchviewList_.clear();
    for (const auto& look : reply.marchiconlist())
        marchviewList_.push_back({static_cast<int>(look.key()), look.value() == 1 ? MARCHVIEWTYPE::usedType : MARCHVIEWTYPE::hasLockType});
}

void ArmyMgr::takeAllViews(const tutorial::MarchIconListPB& reply)
{
    if (!ErrHandle::hasWorked(reply.err()))
        return;
    const auto isNew = [this](const auto& look) {
        return std::ranges::none_of(marchviewList_, [&](const MarchView& known) { return known.iconID == look.key(); });
    };
    // Has to come before takeViews, which replaces the list; after it no look would be new.
    const auto newLook = std::ranges::find_if(reply.marchiconlist(), isNew);
    // At the first load every look would seem new, so an empty list announces nothing. Later only
    // the first new one is shown: with 1 and 2 known, a reply of 1, 2, 3, 4 opens the view for 3.
    if (!marchviewList_.empty() && newLook != reply.marchiconlist().end())
        gViewEvent.dispatchEvent(event_open_march_view_layer{static_cast<int>(newLook->key())});
    takeViews(reply);
    dispatchModuleEvent({ArmyNews::REQ_ARMYVIEW_INFO});
}

ArmyMgr& armyMgr()
{
    return gModuleMgr.sharedMgr<ArmyMgr>();
}
