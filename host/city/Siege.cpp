#include "host/city/Siege.h"

#include "app/constant/WholeDefineMail.h"
#include "host/mail/PostOffice.h"
#include "host/player/Players.h"

#include <vector>

namespace siege {

bool storm(Request& attacker, std::span<const Party> attackers, PlayerId defender, std::span<const Party> guests, const Plunder& plunder)
{
    std::vector<Party> inside{{.player = defender}};
    inside.insert(inside.end(), guests.begin(), guests.end());
    Battle battle = battles::fight(attacker, attackers, inside, {.behindWall = true, .losesHeart = 0.5});
    if (battle.attackersWin && plunder)
        plunder(battle.result);
    mail::reportBattle(attacker, MessageType::MAIL_BATTLE_RESULT, battle.result);
    return battle.attackersWin;
}

}
