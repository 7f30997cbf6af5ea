/*
 * Keeps the records of players and cities that the host pushes, and asks for a player anew once
 * his record has grown old. GetPlayerData and getCityPoint answer at once from what is kept and go
 * through reqWhenOld to reqPlayerByID. Of the reply to that request only the error code is used;
 * the records come by PlayerDataNotify and CityDataNotify, which clean the names, store the
 * entries and announce them. Records are handed out as shared pointers, so a change that
 * updatePlayerData makes in place is seen by whoever holds one.
 */
#include "app/models/player/OtherMgr.h"

#include "app/component/events/ActivityEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/player/People.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/LookUp.h"
#include "proto/PlayInfoPB.pb.h"

namespace {

const ModuleMgr::StartsWithGame<OtherMgr> othersStart;

// Only a missing id means the own player; 0 is an id like others and is passed on as it is.
std::int64_t idOrOwn(std::optional<std::int64_t> playerID)
{
    return playerID ? *playerID : playerMgr().GetPlayerid();
}

std::string cleanName(const std::string& name)
{
    return firstNames::read(functionCommon::KillSign(functionCommon::filterEmoji(name)));
}

} // namespace

OtherMgr::OtherMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_NOTITY_MODULE, STC_NOTITY_PLAYERDATA, this, &OtherMgr::PlayerDataNotify},
        {CMD_NOTITY_MODULE, STC_NOTITY_CITYDATA, this, &OtherMgr::CityDataNotify},
    });
    for (const int own : {objectCateID::POWER, objectCateID::ICON})
        ownGoods_.push_back(playerMgr().addObjectIDEventListener(own, 0, [this] { showOwnGoods(); }));
    // The whole own record is asked for here whatever its age, since reqPlayerByID doesn't look at
    // ages_.
    ownGoods_.push_back(gViewEvent.addEventListener<event_receive_diamond_data>([this] { reqPlayerByID(ownID()); }));
}

void OtherMgr::Refresh()
{
    playerData_.clear();
    cityData_.clear();
    ages_.clear();
}

void OtherMgr::reqPlayerByID(std::int64_t playerID)
{
    if (!people::isLord(playerID))
        return;
    lastAsked_ = playerID;
    // Renewed when the request leaves, not when the record comes, so a second reqWhenOld in the
    // meantime sends nothing. After a refusal, too, the next request waits until this age has run
    // out.
    ages_[playerID].renew();
    tutorial::PersonInfoPB wish;
    wish.set_playerid(playerID);
    // Handles success and refusal alike, so the event goes out either way with the error code. On
    // success lastAsked_ is set again, because another player may have been asked for while this
    // reply was under way.
    const auto told = [this, playerID](const tutorial::PersonInfoPB& reply) {
        gViewEvent.dispatchEvent(event_search_playerinfo_success{reply.err(), playerID});
        if (reply.err() == ErrDefine::Err_None)
            lastAsked_ = playerID;
    };
    CmdPB::ask<tutorial::PersonInfoPB>(CMD_GAME_INIT, CTS_GET_PLAYER_BYID, wish, told, told);
}

void OtherMgr::PlayerDataNotify(const std::shared_ptr<tutorial::NotityPlayerListPB>& push)
{
    for (auto& entry : *push->mutable_listdata()) {
        entry.set_playername(cleanName(entry.playername()));
        entry.set_alliancename(cleanName(entry.alliancename()));
        entry.set_alliancetay(functionCommon::filterEmoji(entry.alliancetay()));
        const std::int64_t playerID = entry.playerid();
        // The pointer leads to one entry but shares ownership of the whole push, which therefore
        // lives as long as any of its records is held. Nothing is copied.
        playerData_[playerID] = {push, &entry};
        ages_[playerID].renew();
        if (playerID == lastAsked_)
            gViewEvent.dispatchEvent(event_reqplayerdata_success{playerID});
        // Sent as soon as this entry is stored: a listener finds this player, but perhaps not yet
        // those further down the list.
        dispatchModuleEvent({playerID});
    }
}

void OtherMgr::CityDataNotify(const std::shared_ptr<tutorial::NotityCityListPB>& push)
{
    // Only the cities of the newest push stay in tempData_, while cityData_ goes on collecting and
    // replaces a city that comes again.
    tempData_.clear();
    for (auto& entry : *push->mutable_listdata()) {
        entry.set_cityname(cleanName(entry.cityname()));
        const CityRecordPtr city{push, &entry};
        const ObjectId cityID = toObjectId(entry.cityid());
        cityData_[entry.playerid()][cityID] = city;
        tempData_.push_back(city);
        dispatchObjectIDEvent(cityID);
    }
    gViewEvent.dispatchEvent(event_other_city_data_receive{});
}

OtherMgr::Answer OtherMgr::GetPlayerData(std::optional<std::int64_t> playerID)
{
    const std::int64_t id = idOrOwn(playerID);
    reqWhenOld(id);
    const PlayerRecordPtr known = GetPlayerDataEx(id);
    // A record without a name counts as not found, though it is in playerData_.
    if (known && !known->playername().empty())
        return {known, true};
    auto standIn = std::make_shared<tutorial::NotityPlayerPB>();
    standIn->set_playerid(id);
    standIn->set_playername("Player." + std::to_string(id));
    standIn->set_icon(1);
    return {standIn, false};
}

PlayerRecordPtr OtherMgr::GetPlayerDataEx(std::int64_t playerID) const
{
    return engine::lookUp(playerData_, playerID, nullptr);
}

CityRecordPtr OtherMgr::GetCityData(std::int64_t playerID, ObjectId city) const
{
    const auto player = cityData_.find(playerID);
    if (player == cityData_.end())
        return nullptr;
    return engine::lookUp(player->second, city, nullptr);
}

std::optional<OtherMgr::CityPoint> OtherMgr::getCityPoint(std::int64_t playerID)
{
    reqWhenOld(playerID);
    const auto found = cityData_.find(playerID);
    if (found == cityData_.end())
        return std::nullopt;
    // An inner map comes into being together with its first city, so begin() is valid here. Of
    // several cities the first in the order of their ids is taken.
    const tutorial::NotityCityPB& city = *found->second.begin()->second;
    return CityPoint{city.point(), city.cityname()};
}

// A list of a hundred rows may ask for the same player in one frame.
void OtherMgr::reqWhenOld(std::int64_t playerID)
{
    if (ages_[playerID].isOld())
        reqPlayerByID(playerID);
}

// These come as goods, long before anybody asks for the record again.
void OtherMgr::showOwnGoods()
{
    const auto& own = playerMgr();
    updatePlayerData([&](tutorial::NotityPlayerPB& player) {
        player.set_power(own.GetGoodsCount(objectCateID::POWER));
        player.set_icon(own.GetIcon());
    });
}

void OtherMgr::updatePlayerName(const std::string& name)
{
    updatePlayerData([&](tutorial::NotityPlayerPB& player) { player.set_playername(cleanName(name)); });
}

void OtherMgr::updatePlayerData(const std::function<void(tutorial::NotityPlayerPB&)>& change, std::optional<std::int64_t> playerID)
{
    const PlayerRecordPtr player = GetPlayerDataEx(idOrOwn(playerID));
    // An unknown player gets no record just to be changed, and no event goes out.
    if (!player)
        return;
    change(*player);
    dispatchModuleEvent({player->playerid()});
}

std::string OtherMgr::GetAllianceNameWithSign(std::optional<std::int64_t> playerID)
{
    const PlayerRecordPtr player = GetPlayerData(playerID).player;
    return nameWithTag(player->alliancetay(), player->alliancename());
}

OtherMgr& otherMgr()
{
    return gModuleMgr.sharedMgr<OtherMgr>();
}
