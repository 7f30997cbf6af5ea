/*
 * Gives a letter its picture and its date. showPicture() goes through what a letter may hold, and
 * the first match decides; the herald is left for letters with nothing else to show.
 */
#include "app/controllers/mail/LetterLook.h"

#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineMail.h"
#include "app/controllers/mail/MailSections.h"
#include "app/logic/mail/MailRules.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/TimeTexts.h"
#include "app/views/battle/TroopBattleSides.h"
#include "app/views/mail/BattleHead.h"
#include "app/views/widget/ItemIcon.h"

#include <string_view>

void showPicture(ItemIcon& icon, const tutorial::Mail& letter)
{
    constexpr int herald = 7030;
    const auto showPlayer = [&](std::int64_t player) { icon.setIconName(PlayerLT::GetIcon(otherMgr().GetPlayerData(player).player->icon())); };
    // White is set first for whatever follows; only a battle replaces it, and does so after its
    // picture, so that the colour of the outcome stays.
    icon.setFrameBGLayer(Colors::WHITE);
    if (letter.has_battleresult()) {
        showPicture(icon, enemySide(letter.battleresult()));
        icon.setFrameBGLayer(letter.battleresult().win() ? Colors::GREEN : Colors::RED);
    } else if (letter.messagetype() == MessageType::MAIL_CHAT) {
        showPlayer(letter.sender());
    } else if (letter.messagetype() == MessageType::MAIL_INVESTIGATE) {
        // A blind warning must be caught before the general case below, which would show the
        // player whose army is coming.
        showPlayer(letter.investigate().invplayerid());
    } else if (letter.messagetype() == MessageType::MAIL_EARLYWARN && mailSections::isBlind(letter.earlywarn())) {
        icon.setIconName("sign_help");
    } else if (letter.has_earlywarn()) {
        showPlayer(letter.earlywarn().armydata().playerid());
    } else if (letter.gatherdata().resource_size() > 0) {
        // Of several resources, and likewise of several gifts below, the first stands for the
        // rest.
        icon.setIconByOid(static_cast<int>(letter.gatherdata().resource(0).key()));
    } else if (const auto& gifts = MailRules::enclosures(letter); !gifts.empty()) {
        icon.setIconByOid(static_cast<int>(gifts[0].key()));
    } else {
        icon.setIconByOid(letter.has_herorelease() ? letter.herorelease().heroid().objectid() : herald);
        icon.setTipName(letter.herorelease().heroname().namestr());
    }
}

std::string dayOf(const tutorial::Mail& letter)
{
    // The sample gives the length to keep, 11 characters: "12/31 18:20:45" would become "12/31
    // 18:20", and a shorter text stays whole.
    return functionCommon::convertToDataByTimeStr(letter.sendtime(), functionCommon::DateForm::Moment)
        .substr(0, std::string_view{"12/31 18:20"}.size());
}
