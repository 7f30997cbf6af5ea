/*
 * Decides whether a player may march against a tile and settles the attack when his armies arrive.
 * attackOrder runs checkAttack on a new order, and attackers calls attack on arrival. Both go
 * through mayAttack, because alliances and truces can change while the armies are on the way.
 * Armies that may no longer fight leave the band with a letter, and the rest go to the TileKind
 * for what stands on the tile.
 */
#include "host/march/Marches.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "host/alliance/Alliances.h"
#include "host/buff/Buffs.h"
#include "host/mail/PostOffice.h"
#include "host/player/Players.h"
#include "host/throne/Throne.h"
#include "host/world/Kingdom.h"
#include "host/world/World.h"

#include <algorithm>
#include <fmt/core.h>

namespace {

const MarchKind attackers{BattleQueue_Cate::BattleQueue_Battle, marches::attack};

bool isTarget(const Request& request, const Tile& tile)
{
    // Empty ground passes when it is open land. In each case a TileKind must be registered for the
    // kind found, since attack later looks up its handler there.
    const int kind = marches::kindAt(request, tile);
    return tile.isOnMap() && tile != world::cityOf(request) && (kind != MapBlockCate::Block_Ldle || kingdom::isOpenLand(request, tile)) &&
           std::ranges::any_of(TileKind::all(), [&](const TileKind* each) { return each->cate == kind; });
}

int checkAttack(Request& request, const tutorial::ArmyPB&, const Tile& target, HostTime way, std::int64_t&)
{
    if (!isTarget(request, target))
        return ErrDefine::Err_March_Target;
    if (way > std::chrono::seconds{WholeDefine::MaxMoveTime})
        return ErrDefine::Err_March_Distance;
    return marches::mayAttack(request, target);
}
const MarchOrder attackOrder{BattleQueue_Cate::BattleQueue_Battle, checkAttack};

std::string_view wordsOf(int why)
{
    // A reason without a text of its own, Err_None included, gets the general words. attack relies
    // on this when it resets the reason.
    switch (why) {
    case ErrDefine::Err_March_Friend: return "text_email_own_people";
    case ErrDefine::Err_March_Protected: return "text_email_truce_there";
    case ErrDefine::Err_March_Own_Peace: return "text_email_own_truce";
    case ErrDefine::Err_March_Gone: return "text_email_friend_moved";
    case ErrDefine::Err_Not_Member: return "text_email_friend_lost";
    case ErrDefine::Err_No_Embassy: return "text_email_embassy_closed";
    default: return "text_email_nothing_done";
    }
}

} // namespace

namespace marches {

void attack(Request& request, Band& band, const March& march)
{
    // The tile counts as gone when its kind differs from march.aim, for example when another kind
    // of block now lies there.
    const bool isGone = kindAt(request, march.target) != march.aim;
    // Each army is judged by its own player's alliance and truce, so one player's truce takes his
    // army out and leaves the others in the fight. When the target is gone, the whole band is
    // emptied.
    std::erase_if(band, [&](const Army& army) {
        int why = mayAttack(request.about(army.player), march.target);
        if (!isGone && why == ErrDefine::Err_None)
            return false;
        if (isGone && why == ErrDefine::Err_March_Own_Peace)
            why = ErrDefine::Err_None;  // his own truce has spared nobody
        writeOfNothing(request, army.player, march.target, why);
        return true;
    });
    // Armies still in the band prove that the kind equals march.aim, so the lookup by aim finds
    // the handler for what stands there now.
    const auto kind = std::ranges::find(TileKind::all(), march.aim, [](const TileKind* each) { return each->cate; });
    if (!band.empty() && kind != TileKind::all().end())
        (*kind)->arrived(request, band, march);
}

void writeOfNothing(Request& request, PlayerId player, const Tile& target, int why)
{
    tutorial::Mail letter;
    *letter.mutable_words() = mail::words(wordsOf(why), fmt::format("{} : {} : {}", target.kingdom, target.x, target.y));
    mail::send(request, player, MessageType::MAIL_ITEM, std::move(letter));
}

// Sends an army off in favour of a larger one, whose player is named in the letter.
void makeRoom(Request& request, const Army& army, PlayerId larger)
{
    tutorial::Mail letter;
    *letter.mutable_words() = mail::words("text_email_made_room", players::name(request.about(larger)));
    mail::send(request, army.player, MessageType::MAIL_ITEM, std::move(letter));
    leave(request, army.id);
}

int mayAttack(const Request& request, const Tile& tile)
{
    const auto ground = world::find(request, tile);
    const int kind = ground ? ground->cate : MapBlockCate::Block_Ldle;
    const bool isThrone = throne::isSite(kind) || kind == MapBlockCate::Block_Throne_NPC;
    // Throne sites follow their own rules, so the alliance and truce checks below do not apply to
    // them.
    if (isThrone)
        return throne::mayMarch(request, *ground);
    const auto holders = standingOn(request, tile);
    // The owner of the ground comes first, then the player of the first army standing there, then
    // 0 for nobody. On unowned ground held by an army of player 7, the lord is 7.
    const PlayerId lord = ground && ground->player ? ground->player : holders.empty() ? 0 : holders.front().player;
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    // Alliance 0 means none, so two players without an alliance do not count as friends.
    if (lord == request.player || (lord != 0 && alliance != 0 && alliances::of(request.db(), lord) == alliance))
        return ErrDefine::Err_March_Friend;
    if (kind == MapBlockCate::Block_City && buffs::has(request.about(lord), PropertyAdditionID::WarFreeBuff))
        return ErrDefine::Err_March_Protected;
    // A player's own truce does not stop him from marching on monsters or on fields nobody holds.
    // A field with lord 0 passes, while the same field with lord 7 gives Err_March_Own_Peace.
    const bool keepsPeace = kind == MapBlockCate::Block_Monster || (kind == MapBlockCate::Block_Resources && lord == 0);
    if (!keepsPeace && buffs::has(request, PropertyAdditionID::WarFreeBuff))
        return ErrDefine::Err_March_Own_Peace;
    return ErrDefine::Err_None;
}

}
