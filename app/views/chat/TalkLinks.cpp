#include "app/views/chat/TalkLinks.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineChat.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/chat/ChatTexts.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"

#include <fmt/format.h>

namespace {

constexpr int castleForWorldMap = 5;

void goTo(const tutorial::MapPointPB& place)
{
    gViewEvent.dispatchEvent(event_tiaozhuang_world_change{place});
    if (gModuleMgr.sharedMgr<CityMgr>().GetBuildCastleLv() >= castleForWorldMap)
        functionCommon::popToMain();
}

}

std::optional<TalkLink> linkOf(const tutorial::ChatDataPB& line)
{
    const bool isOwn = line.playerid() == gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
    if (const auto place = ChatTexts::placeOf(line))
        return TalkLink{.text = fmt::format("(K:{} X:{} Y:{})", place->kingdom(), place->x(), place->y()), .follow = [place = *place] { goTo(place); }};
    switch (line.messageid()) {
    case ChatCate::Chat_ShareBattleRecord:
        return TalkLink{.text = textOf("chat_look_battle"), .follow = [key = line.battlekey()] { gModuleMgr.sharedMgr<ArenaMgr>().watch(key); }};
    case ChatCate::Chat_Add_ResourceHelp:
        if (isOwn)
            return {};
        return TalkLink{.text = textOf("alliance_give_res"), .follow = [] { functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Market); }};
    default: return {};
    }
}
