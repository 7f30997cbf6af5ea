#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/core/Feature.h"
#include "host/player/Players.h"
#include "proto/AllianceBasePB.pb.h"

// The way into the alliances of lords whom nobody plays, and out again.
namespace {

constexpr int plainMember = 2509;

bool isOfThisKingdom(const Request& request, std::int64_t aid)
{
    const std::int64_t kingdom = request.player / people::playersOfServer;
    const std::int64_t index = aid - kingdom * people::playersOfServer - people::firstAlliance;
    return index >= 1 && index <= people::alliances;
}

void apply(Request& request, const tutorial::AllianceBasePB& wish)
{
    tutorial::AllianceBasePB answer;
    answer.set_aid(wish.aid());
    if (!isOfThisKingdom(request, wish.aid()))
        request.refuse(STC_ALLIANCE_APPLY_BACK, answer, ErrDefine::Err_No_Alliance);
    if (alliances::of(request.db(), request.player) != 0)
        request.refuse(STC_ALLIANCE_APPLY_BACK, answer, ErrDefine::Err_Has_Alliance);
    request.db().run("INSERT INTO alliance_member (player, aid, post) VALUES (?, ?, ?)", request.player, wish.aid(), plainMember);
    players::introduce(request, request.player);
    request.reply(STC_ALLIANCE_APPLY_BACK, answer);
}

void quit(Request& request, const tutorial::AllianceBasePB&)
{
    tutorial::AllianceBasePB answer;
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    if (alliance == 0)
        request.refuse(STC_ALLIANCE_QUIT_BACK, answer, ErrDefine::Err_Not_Member);
    request.db().run("DELETE FROM alliance_member WHERE player = ?", request.player);
    for (const AllianceLeft* const listener : AllianceLeft::all())
        listener->tell(request, request.player, alliance);
    players::introduce(request, request.player);
    request.reply(STC_ALLIANCE_QUIT_BACK, answer);
}

const Feature feature{"", {{{CMD_GAME_ALLIANCE, CTS_ALLIANCE_APPLY}, handle(apply, STC_ALLIANCE_APPLY_BACK)},
                           {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_QUIT}, handle(quit, STC_ALLIANCE_QUIT_BACK)}}};

}
