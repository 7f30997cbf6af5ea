/*
 * Sends a player up to three attacks from the invading kingdom during a war, and a letter with the
 * outcome when it ends. His coming or the start of a day books the first visit; the visit's
 * handler sends one lord and books the next while he stays online. The invasion table holds one
 * row per player, tied to the war by its beginning, and is shared by the sender, the counter of
 * repelled attacks and the letter.
 */
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "host/chat/Voices.h"
#include "host/city/Siege.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/core/Orders.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/march/Raids.h"
#include "host/player/People.h"
#include "host/world/Kingdom.h"
#include "host/world/OtherKingdoms.h"
#include "host/world/World.h"
#include "proto/CrossServerPB.pb.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

// On Saturdays lords whom nobody plays come over from the kingdom that attacks ours, to each player who is at home. Until the passes close
// their cities stand on his map, and may be attacked in turn.
namespace {

constexpr std::array strengths{0.3, 0.4, 0.5};  // of the player's guard
constexpr HostTime untilFirst = 5min, betweenThem = 30min, peaceAfterwards = 84h;

// A row left from an earlier war has another beginning and counts as 0, so nothing has to be reset
// between wars.
int sentTo(const Request& player, const otherKingdoms::War& war)
{
    return player.db().value<int>("SELECT sent FROM invasion WHERE player = ? AND begun = ?", player.player, war.begin.count()).value_or(0);
}

bool attack(const Request& lord, const Tile& city, double power)
{
    tutorial::CrossServerInfoPB pass;
    pass.set_svrid(city.kingdom);
    if (orders::give(lord, CMD_CROSS_SERVER_MODULE, CTS_CROSS_SERVER, pass) != 0)
        return false;
    tutorial::ArmyPB wish;
    *wish.mutable_targetpos() = city.point();
    wish.set_cate(BattleQueue_Cate::BattleQueue_Battle);
    return lords::march(lord, wish, raids::levyOf(lord, power)) == 0;
}

void send(Request& player, const otherKingdoms::War& war, int number)
{
    kingdom::found(player, war.invader);
    std::vector<PlayerId> lords = people::lordsOf(war.invader);
    std::erase_if(lords, [&](PlayerId lord) { return world::cityOf(player.about(lord)).kingdom != war.invader; });  // he is here already
    const Tile city = world::cityOf(player);
    // With a guard of 1000 the three attacks have 300, 400 and 500. The number stays below three,
    // because a visit is booked only while fewer have been sent.
    const double power = raids::guardOf(player) * strengths[std::size_t(number)];
    const auto comers = raids::equalsOf(player, lords);
    // Stops at the first lord who crosses and marches. If none does, nothing is recorded, and the
    // next visit tries the same strength again.
    if (std::ranges::none_of(comers, [&](PlayerId lord) { return attack(player.about(lord), city, power); }))
        return;
    raids::rest(player, peaceAfterwards);
    if (number == 0)
        due::begin(player, HostDueKind::InvadersLeave, war.end - player.now, war.invader);
    // The inner query reads held before the old row is replaced: a second attack keeps what the
    // first one added, while a new war starts at 0.
    player.db().run("INSERT OR REPLACE INTO invasion (player, begun, sent, held) VALUES (?, ?, ?, "
                    "ifnull((SELECT held FROM invasion WHERE player = ? AND begun = ?), 0))",
                    player.player, war.begin.count(), number + 1, player.player, war.begin.count());
}

const DueKind invader{
    HostDueKind::InvaderComes, [](Request& player, const Due&) {
        const auto war = otherKingdoms::warOfToday(player);
        if (!war || player.now >= war->end || !player.host().isOnline(player.player))
            return;
        if (world::cityOf(player).kingdom == accounts::zoneOf(player.db(), player.player) && raids::looksOn(player) && raids::isWorthIt(player))
            send(player, *war, sentTo(player, *war));
        // Read again, because send may have raised it. A player who is away from home or not worth
        // it now is still visited again in half an hour.
        if (sentTo(player, *war) < std::ssize(strengths))
            due::begin(player, HostDueKind::InvaderComes, betweenThem);
    }};

void expect(Request& player)
{
    if (!player.host().lordsAttack)
        return;
    const auto war = otherKingdoms::warOfToday(player);
    if (!war || war->invader == 0 || player.now >= war->end || sentTo(player, *war) == std::ssize(strengths) ||
        voices::hasCompany(player, accounts::zoneOf(player.db(), player.player)) || due::findKind(player, HostDueKind::InvaderComes))
        return;
    // An hour before the passes open this gives 65 minutes, and once they are open five.
    due::begin(player, HostDueKind::InvaderComes, std::max(HostTime{}, war->begin - player.now) + untilFirst);
}
const PlayerCame came{expect};
const DayBegins saturday{expect};

const CityStormed counted{[](Request& player, const tutorial::MailBattleResultPB& battle) {
    const auto war = otherKingdoms::warOfToday(player);
    if (war && !battle.win() && people::isMadeUp(battle.atkinfo().id()))
        player.db().run("UPDATE invasion SET held = held + 1 WHERE player = ? AND begun = ?", player.player, war->begin.count());
}};

// The kingdom comes from the due thing itself, since at the war's end warOfToday no longer gives
// this war.
const DueKind theyLeave{HostDueKind::InvadersLeave, [](Request& player, const Due& due) {
                            auto row = player.db().query("SELECT sent, held FROM invasion WHERE player = ?", player.player);
                            if (!row.step())
                                return;
                            tutorial::Mail letter;
                            *letter.mutable_words() = mail::words("text_email_invaders", otherKingdoms::nameOf(player, static_cast<int>(due.subject)),
                                                                  {{"number", row.get<std::string>(0)}, {"held", row.get<std::string>(1)}});
                            mail::send(player, player.player, MessageType::MAIL_ITEM, std::move(letter));
                        }};

const Feature invaders{R"(
    CREATE TABLE IF NOT EXISTS invasion (
        player INTEGER PRIMARY KEY,
        begun INTEGER NOT NULL,
        sent INTEGER NOT NULL,
        held INTEGER NOT NULL);
)",
                       {}};

}
