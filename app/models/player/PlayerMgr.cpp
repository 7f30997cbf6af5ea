/*
 * Holds what the host tells about the player who is logged in: name, settings for notifications,
 * daily login records, states of servers and versions. Requests go out through CmdPB, pushes come
 * in by the callbacks of the constructor, and both store first and announce afterwards, so that
 * listeners read the new state. Counts of owned objects aren't kept here but read from ItemCenter
 * or the item manager; their changes pass through dispatchIDEvent. setWorld has to come before
 * SetPayerid, which derives from both numbers the key for data on this device.
 */
#include "app/models/player/PlayerMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/LoginBonus.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/general/TextRules.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "engine/Preferences.h"
#include "engine/base/LookUp.h"
#include "launcher/Launcher.h"
#include "native/NativePush.h"
#include "proto/NamePB.pb.h"
#include "proto/PlayInfoPB.pb.h"
#include "proto/PushDataPB.pb.h"
#include "proto/ServerListPB.pb.h"
#include "proto/SingleDataPB.pb.h"
#include "proto/WorldMapPB.pb.h"

#include <cmath>
#include <utility>

namespace {

// Its versions hold for every channel that the host doesn't list.
constexpr auto fallbackChannel = "vorel_arb_ios";

// The locale must match a key exactly; whatever isn't listed counts as English.
LanguageType languageOfLocale()
{
    static const std::map<std::string, LanguageType> languages{
        {"en_us", LanguageType::ENGLISH}, {"zh_cn", LanguageType::CHINESE}, {"arab", LanguageType::ARABIC},
        {"tr", LanguageType::TURKEY},     {"fr", LanguageType::FRENCH},     {"cht", LanguageType::TraditionalChinese}};
    return engine::lookUp(languages, locale(), LanguageType::ENGLISH);
}

// Two entries for the same manager, since each carries one member function: one asks for the daily
// records, the other for the notification settings.
const ModuleMgr::StartsWithGame<PlayerMgr> playerStarts{&PlayerMgr::RequestDailyLoginData};
const ModuleMgr::StartsWithGame<PlayerMgr> pushSettings{&PlayerMgr::GetPushData};

} // namespace

PlayerMgr::PlayerMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_INIT, STC_LOGIN_DAYS, this, &PlayerMgr::LoginDaysNotify},
        {CMD_GAME_INIT, STC_SEND_SERVER_MESSAGE, this, &PlayerMgr::ServerMessageNotify},
    });
    // Every notice from ItemCenter is passed on under the rules of dispatchIDEvent, so listeners
    // need to register only here.
    callbacks_.push_back(itemCenter().NOTICED.connect([this](ObjectId object) { dispatchIDEvent(object); }));
    // Whoever was away reads of it after the greeting, others at once.
    callbacks_.push_back(svrconn.addcmdcallback<tutorial::MoveCityPB>(CMD_GAME_INIT, STC_SEND_CITYCHANGE, [this](const tutorial::MoveCityPB&) {
        CityChangeNotify();
        gViewEvent.dispatchEvent(event_city_exiled{});
    }));
}

void PlayerMgr::Refresh()
{
    pushData_.clear();
    dailyLoginData_.clear();
    // With this mark gone, the next push of login days counts as that of a login and not as a new
    // day.
    hasDay_ = false;
    mainNews().isNewDay = mainNews().isWhole = false;
    serverStates_.clear();
}

// Needs world_ to be set already; with 0 the key is the plain number and no world is recorded for
// it.
void PlayerMgr::SetPayerid(std::int64_t playerid)
{
    playerid_ = playerid;
    global.playerid = playerid;
    keptAs_ = std::to_string(playerid);
    if (world_ == 0)
        return;
    // The first world in which a number is played has the plain keys, and with them what was kept before worlds had numbers.
    engine::Preferences& kept = engine::preferences();
    // Remembers which world owns the plain key. If player 42 is first seen in world 3, "world of
    // 42" becomes 3 and his key is "42"; the same number in world 5 gets "42@5", and back in world
    // 3 it is "42" again. Changing either format would cut players off from what is kept for them.
    const std::string owner = "world of " + keptAs_;
    if (!kept.has(owner))
        kept.set(owner, world_);
    else if (kept.integer(owner) != world_)
        keptAs_ += "@" + std::to_string(world_);
}

// The number of the icon is kept as the count of an owned object, which is why its change arrives
// like that of goods.
int PlayerMgr::GetIcon() const
{
    return static_cast<int>(GetGoodsCount(objectCateID::ICON));
}

std::string PlayerMgr::GetIconPng() const
{
    return PlayerLT::GetIcon(GetIcon());
}

// 0 stands for unknown. In kingdom 7, SetKingdom(9) changes nothing, while SetKingdom(9, true)
// sets 9.
void PlayerMgr::SetKingdom(int zone, bool isCross)
{
    if (isCross || kingdom_ == 0)
        kingdom_ = zone;
}

std::int64_t PlayerMgr::GetGoodsCount(ObjectId object) const
{
    // ItemCenter goes first. Only when it has no count for the object is the item manager asked.
    if (const auto count = ItemCenter::countOf(object))
        return *count;
    // Fractions are rounded up, so 2.1 counts as 3, and ObjectEnough compares with the rounded
    // number.
    return static_cast<std::int64_t>(std::ceil(itemMgr().ownedCount(object)));
}

void PlayerMgr::dispatchIDEvent(ObjectId object)
{
    // What is its own category exists once, whatever private id its owner has for it.
    if (ItemLibClassify::GetCateIDOID(object.ObjectID) == object.ObjectID)
        object.PrivateID = 0;
    dispatchObjectIDEvent(object);
}

void PlayerMgr::PlayerProperty()
{
    const auto take = [this](const tutorial::PlayInfoPB& player) {
        name_ = firstNames::read(functionCommon::KillSign(functionCommon::filterEmoji(player.name())));
        dispatchModuleEvent({name_});
    };
    // A refusal is passed over in silence: the name known so far stays and no event goes out.
    CmdPB::ask<tutorial::PlayInfoPB>(CMD_GAME_INIT, CTS_PLAYER_PROPERTY, take, [] {});
}

void PlayerMgr::ChangeName(const std::string& name, const std::function<void(bool isRenamed)>& told)
{
    tutorial::NamePB wish;
    wish.set_namestr(name);
    // The name is taken from the reply, not from the wish. It is stored here and in the own record
    // of OtherMgr before the toast, the event and the caller's function, so that all of them find
    // the new name.
    const auto worked = [this, told](const tutorial::NamePB& reply) {
        name_ = functionCommon::KillSign(reply.namestr());
        otherMgr().updatePlayerName(name_);
        screens().showToast({.type = InfoType::ChangeName, .objectID = SpecialItem::PLAYER_CHANGE_NAME, .name = name_});
        dispatchModuleEvent({name_});
        if (told)
            told(true);
    };
    const auto refused = [told](const tutorial::NamePB& reply) {
        if (told)
            told(false);
        ErrHandle::Handle(reply.err());  // above whatever asks anew
    };
    CmdPB::ask<tutorial::NamePB>(CMD_GAME_INIT, CTS_PLAYER_NAME_CHANGE, wish, worked, refused);
}

void PlayerMgr::SetIcon(int iconID)
{
    tutorial::AvatarPB wish;
    wish.set_avatarid(iconID);
    CmdPB::ask<tutorial::AvatarPB>(CMD_GAME_INIT, CTS_SET_PLAYER_ICON, wish);  // the icon comes as a change of an owned object
}

// A kind the host hasn't told of counts as switched on, which also holds for all kinds between
// Refresh and the next reply.
bool PlayerMgr::GetPushState(int kind) const
{
    const auto found = pushData_.find(kind);
    return found == pushData_.end() || found->second;
}

void PlayerMgr::GetPushData()
{
    CmdPB::ask<tutorial::PushDataList>(
        CMD_NOTITY_MODULE, CTS_GET_PUSHDATA, [this](const tutorial::PushDataList& settings) { takePushData(settings); }, [] {});
}

void PlayerMgr::SetPushData(int kind, bool state)
{
    tutorial::PushDataPB wish;
    wish.set_pushtype(kind);
    wish.set_state(state);
    // Serves success and refusal alike. After a refusal the event still goes out, so a screen that
    // has already moved its switch can read the stored state again.
    const auto told = [this](const tutorial::PushDataList& settings) {
        ErrHandle::Handle(settings.err());
        takePushData(settings);
    };
    CmdPB::ask<tutorial::PushDataList>(CMD_NOTITY_MODULE, CTS_SET_PUSHDATA, wish, told, told);
}

void PlayerMgr::takePushData(const tutorial::PushDataList& settings)
{
    // Merges into what is known: kinds that aren't in the list keep their state.
    for (const auto& setting : settings.pushdatalist())
        pushData_[setting.pushtype()] = setting.state();
    gViewEvent.dispatchEvent(event_push_set_back{});
}

void PlayerMgr::SetToken()
{
    static const std::map<std::string, ChannelType> channels{
        {"vorel_arb_ios", ChannelType::vorel_arb_ios},
        {"vorel_arb_google", ChannelType::vorel_arb_google},
        {"vorel_tr_ios", ChannelType::vorel_tr_ios},
        {"vorel_tr_google", ChannelType::vorel_tr_google},
        {"vorel_cn_ios", ChannelType::vorel_cn_ios},
        {"vorel_cn_android", ChannelType::vorel_cn_android},
        {"vorel_zh_ios", ChannelType::vorel_zh_ios},
        {"kiv2_vorel_arb_ios", ChannelType::kiv2_vorel_arb_ios},
        {"kiv2_vorel_arb_google", ChannelType::kiv2_vorel_arb_google},
        {"formalkiv2_arb_ios", ChannelType::formalkiv2_arb_ios},
        {"formalkiv2_arb_google", ChannelType::formalkiv2_arb_google},
        {"kiv2_brisaplay_arb_google", ChannelType::kiv2_brisaplay_arb_google},
        {"kiv2_ombrasdk_arab_ios", ChannelType::kiv2_ombrasdk_arab_ios},
        {"kiv2_yarp_android", ChannelType::kiv2_yarp_android},
        {"kiv2_dorvo_arb_android", ChannelType::kiv2_dorvo_arb_android},
        {"kiv2_tollan_cn_ios", ChannelType::kiv2_tollan_cn_ios},
        {"kiv2_tollan_cn_android", ChannelType::kiv2_tollan_cn_android},
        {"noct_cn_android", ChannelType::noct_cn_android},
        {"noct_yyb_android", ChannelType::noct_yyb_android},
        {"huawei_arb_android", ChannelType::huawei_arb_android}};
    // A channel that isn't in the table is sent as type 0. The name has to match exactly, so a new
    // channel needs its own row.
    const auto channel = channels.find(Launcher::channel);
    tutorial::TokenPB news;
    news.set_tokenstr(nativePush().token());
    news.set_cate(Launcher::isIos() ? 0 : 1);
    news.set_language(languageOfLocale());
    news.set_type(channel == channels.end() ? 0 : channel->second);
    CmdPB::sendpbtable(CMD_NOTITY_MODULE, CTS_SAVE_TOKEN, news);
}

// The player's id is the key of the message, so SetPayerid has to come first; until then playerid_
// is 9999.
void PlayerMgr::sendDeviceType()
{
    tutorial::SingleDataPB news;
    news.set_key(playerid_);
    news.set_value(Launcher::isAndroid() ? DeviceKind::Device_Android : Launcher::isIos() ? DeviceKind::Device_IOS : DeviceKind::Device_Other);
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_SAVE_GAMETYPE, news);
}

// Makes a blank record for a kind that isn't known yet, with 0 days and not checked, so
// CheckCanCheckIn is true for it. The id is set at each call because LoginDaysNotify may have made
// the record without one. The reference holds until Refresh clears the map.
const tutorial::DailyLoginInfoPB& PlayerMgr::GetDailyLoginData(int kind)
{
    tutorial::DailyLoginInfoPB& record = dailyLoginData_[kind];
    record.set_id(kind);
    return record;
}

int PlayerMgr::GetSerialLoginDays()
{
    return GetDailyLoginData(DailyLoginCate::DailyLogin_VIP).days();
}

void PlayerMgr::RequestDailyLoginData()
{
    const auto take = [this](const tutorial::DailyPB& reply) {
        // A listener may look at any record of this reply.
        for (const auto& record : reply.dailylogininfolist())
            dailyLoginData_[record.id()] = record;
        // Storing once more changes nothing here; this second pass is for the event of each
        // record.
        for (const auto& record : reply.dailylogininfolist())
            storeDaily(record);
    };
    CmdPB::ask<tutorial::DailyPB>(CMD_GAME_INIT, CTS_REQUEST_DAILY_LOGIN_INFO, take, [] {});
}

void PlayerMgr::RequestGetDailyLoginReward(int kind)
{
    tutorial::DailyLoginInfoPB wish;
    wish.set_id(kind);
    // The record is replaced only when the check-in has worked. The troop is announced when the
    // count of days in the reply equals LoginBonus::days exactly, not on later days.
    const auto told = [this](const tutorial::DailyLoginInfoPB& reply) {
        if (ErrHandle::hasWorked(reply.err())) {
            storeDaily(reply);
            if (reply.id() == DailyLoginCate::DailyLogin_Bonus && reply.days() == LoginBonus::days)
                gViewEvent.dispatchEvent(event_login_troop_joins{LoginBonus::troop});
        }
        dataAnalysisMgr().sendDailyLogin();
    };
    CmdPB::ask<tutorial::DailyLoginInfoPB>(CMD_GAME_INIT, CTS_DAILY_LOGIN_CHECK_IN, wish, told, told);
}

// The record is in place before the event, since a listener gets only its id and reads the rest
// with GetDailyLoginData.
void PlayerMgr::storeDaily(const tutorial::DailyLoginInfoPB& record)
{
    dailyLoginData_[record.id()] = record;
    gViewEvent.dispatchEvent(event_dailylogindata_success{record.id()});
}

// The host counts the days at each login, and goes on counting while the player is there.
void PlayerMgr::LoginDaysNotify(const tutorial::SingleDataPB& push)
{
    dailyLoginData_[DailyLoginCate::DailyLogin_VIP].set_days(static_cast<int>(push.value()));
    // The first push after Refresh only sets the mark; each further one means that a day has begun
    // during play. With pushes of 4 and then 5 days, only the 5 raises event_new_day.
    if (!std::exchange(hasDay_, true))
        return;
    mainNews().isNewDay = true;
    gViewEvent.dispatchEvent(event_new_day{});
}

// Each part of the message is optional: an empty list leaves the known states of servers, and a
// message without versions leaves the chosen one. The closing event goes out in any case.
void PlayerMgr::ServerMessageNotify(const tutorial::ServerMessagePB& push)
{
    if (!push.list().empty()) {
        // A list that isn't empty replaces the old one whole, so servers that are no longer in it
        // fall back to normal. If an id comes twice, emplace keeps the first.
        serverStates_.clear();
        for (const auto& server : push.list())
            serverStates_.emplace(server.serverid(), server.status());
        serverMgr().learnServers(push);
    }
    if (push.has_citylv())
        Launcher::SetPlayerLevel(push.citylv());
    if (!push.version().empty())
        chooseVersion(push);
    gViewEvent.dispatchEvent(event_initnotice{"PlayerMgr"});
}

// The entry of the own channel wins wherever it stands and ends the search; that of the fallback
// channel holds only until then. From a list with the fallback at base 5 and then the own channel
// at base 7, 7 is taken. If neither is listed, both values stay unset.
void PlayerMgr::chooseVersion(const tutorial::ServerMessagePB& push)
{
    baseVersion_.reset();
    serverVersion_.clear();
    for (const auto& version : push.version()) {
        const bool isOwn = version.channelname() == Launcher::channel;
        if (!isOwn && version.channelname() != fallbackChannel)
            continue;
        baseVersion_ = version.base();
        serverVersion_ = version.version();
        if (isOwn)
            break;
    }
    // Written through the getters, so the preferences get the launcher's own versions where the
    // host has named none.
    engine::preferences().set("NEW_BASE_VERSION", std::to_string(getBaseVersion()));
    engine::preferences().set("NEW_GAME_VERSION", getServerVersion());
}

// A server without a known state counts as normal.
int PlayerMgr::getStateByServerID(int id) const
{
    return engine::lookUp(serverStates_, id, svStatus::normal);
}

std::string PlayerMgr::getServerVersion() const
{
    return serverVersion_.empty() ? Launcher::gameVersion : serverVersion_;
}

int PlayerMgr::getBaseVersion() const
{
    // Being optional, a base of 0 from the host still counts as an answer and isn't replaced by
    // the launcher's.
    return baseVersion_.value_or(Launcher::newBaseVersion);
}

PlayerMgr& playerMgr()
{
    return gModuleMgr.sharedMgr<PlayerMgr>();
}

std::int64_t ownID()
{
    return playerMgr().GetPlayerid();
}
