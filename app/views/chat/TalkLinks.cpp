/*
 * Finds out where a line of the talk leads and gives back the words of the link, sometimes a
 * picture, and what a tap does. A place in the line goes before its kind; otherwise `messageid`
 * decides, and a line of no listed kind has no link. The functions above linkOf run at the tap,
 * perhaps long after the line was shown, so they ask about alliance, kingdom and castle at that
 * moment. For the same reason the links hold copies of what they need from the line.
 */
#include "app/views/chat/TalkLinks.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineChat.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chat/ChatTexts.h"
#include "app/models/city/CityMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/using.h"

#include <fmt/format.h>

#include <algorithm>

namespace {

void goTo(const tutorial::MapPointPB& place)
{
    // The event goes out whatever the castle's level, but the screens above the main one are
    // closed only for a player who has the world map.
    gViewEvent.dispatchEvent(event_tiaozhuang_world_change{place});
    if (cityMgr().GetBuildCastleLv() >= CastleLevel::opensWorldMap)
        functionCommon::popToMain();
}

// Asks for an alliance that isn't known; its record redraws the talk.
bool takesEverybody(std::int64_t aid)
{
    const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAID(aid);
    // An alliance not known yet counts as one that wants applications, so the link first reads
    // \"apply\" and may turn to \"join\" when the talk is drawn again.
    return alliance && alliance->info.isautojoin() == 1;
}

void apply(std::int64_t aid)
{
    // Asked at the tap, since the player may have joined or applied after the link was drawn. An
    // alliance of 0 means that he has none.
    if (allianceBaseMgr().GetAllianceID() != 0)
        return ErrHandle::PopupTip({.content = textOf("alliance_player_has")});
    if (std::ranges::count(allianceBaseMgr().GetPlayerApplyList(), aid) > 0)
        return ErrHandle::PopupTip({.content = textOf("alliance_allardy_apply")});
    allianceBaseMgr().ApplyAlliance(aid);
}

void take(std::int64_t bag)
{
    // A bag is taken only while the player is on the server of his own kingdom; elsewhere he reads
    // why not.
    if (serverMgr().GetCurrentServerID() != playerMgr().GetKingdom())
        return ErrHandle::PopupTip({.content = textOf("redbag_overserver_tip")});
    functionCommon::openFor(RedBagWish{bag});
}

void read(const tutorial::ChatDataPB& line, Node& asker)
{
    // The letter has to be fetched. The asker keeps the request, so the answer is dropped with it
    // when its row is gone. The sharer is copied because `line` is only a reference and may not
    // live until the answer comes.
    asker.keep(mailMgr().GetShareWar(ChatTexts::battleLetterOf(line), line.playerid(), [sharer = line.playerid()](const MailPtr& letter) {
        functionCommon::openFor(SharedLetterWish{letter, sharer});
    }));
}

}

std::optional<TalkLink> linkOf(const tutorial::ChatDataPB& line)
{
    const bool isOwn = line.playerid() == playerMgr().GetPlayerid();
    // Asked before the kind, so a line with a place shows its coordinates whatever its
    // `messageid`. Kingdom 3, x 120 and y 45 become \"(K:3 X:120 Y:45)\". The place is copied into
    // the link, as the optional ends with this block.
    if (const auto place = ChatTexts::placeOf(line))
        return TalkLink{.text = fmt::format("(K:{} X:{} Y:{})", place->kingdom(), place->x(), place->y()),
                        .follow = [place = *place](Node&) { goTo(place); }};
    switch (line.messageid()) {
    case ChatCate::Chat_ShareBattleRecord:
        return TalkLink{.text = textOf("chat_look_battle"), .follow = [key = line.battlekey()](Node&) { arenaMgr().watch(key); }};
    case ChatCate::Chat_Add_ResourceHelp:
        // Nobody sends resources to himself, so his own call for help leads nowhere. His own
        // recruiting below is treated alike.
        if (isOwn)
            return {};
        return TalkLink{.text = textOf("alliance_give_res"),
                        .follow = [](Node&) { functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Market); }};
    case ChatCate::Chat_Recruit_Send:
        if (isOwn)
            return {};
        // Both wordings lead to the same apply(); only the promise differs. Merely drawing this
        // link may ask for the alliance's record.
        return TalkLink{.text = textOf(takesEverybody(line.allianceid()) ? "alliance_touch_join" : "alliance_touch_apply"),
                        .follow = [aid = line.allianceid()](Node&) { apply(aid); }};
    case ChatCate::Chat_SharePVPBattleRecord:
        // Keeps the whole line, because read() needs both the letter's key and the one who shared
        // it.
        return TalkLink{.text = textOf("chat_read_battle"), .picture = "icon_share_war", .follow = [line](Node& asker) { read(line, asker); }};
    case ChatCate::Chat_RedPack:
    case ChatCate::Chat_RedPack_System:
        return TalkLink{.text = textOf("redbag_take"), .picture = "icon_redbag", .follow = [bag = ChatTexts::redBagOf(line)](Node&) { take(bag); }};
    default: return {};
    }
}
