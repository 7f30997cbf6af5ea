/*
 * Decides which letters are worth a message, in what words and by which way. newsIn() gives the
 * text, or an empty one where there is nothing to tell. tellOf() handles a letter that has just
 * come and chooses between a toast and PushLogic, while MailMgr uses newsIn() alone for unread
 * letters after an absence. Warnings and rallies are checked against the battle letters in
 * mailMgr(), so that they aren't told once the blow has fallen.
 */
#include "app/models/mail/MailNews.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/mail/MailRules.h"
#include "app/logic/world/Tile.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/push/PushLogic.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

std::string headlineOf(const tutorial::Mail& letter)
{
    const MailTexts texts = textsOf(letter);
    return valueText(texts.title, texts.subtitle);
}

// The army that a letter warned of has fought by now: its battle's letter is there, too.
bool hasStruck(std::int64_t attacker, std::int64_t warning)
{
    // A higher id means a later letter. For warning 700, battle 705 of the same attacker against
    // this player counts, while 690 belongs to an earlier attack.
    return std::ranges::any_of(mailMgr().letters(MailRules::boxOf(MessageType::MAIL_BATTLE_RESULT)), [=](const MailPtr& letter) {
        const auto& battle = letter->battleresult();
        return letter->mailid() > warning && battle.atkinfo().id() == attacker && battle.definfo().id() == playerMgr().GetPlayerid();
    });
}

// A rally gathers for an hour at most.
bool isOverByNow(const tutorial::Mail& rally)
{
    // Without such a battle the age decides: at 3600 seconds the rally still counts as open, at
    // 3601 it is over.
    return hasStruck(rally.alliancedec().atkplayerid(), rally.mailid()) ||
           activityMgr().serverTime() - functionCommon::convertToSecondByTimeStr(rally.sendtime()) > std::chrono::seconds{1h}.count();
}

// How it went for friends who fought side by side: most of them have seen nothing of it.
std::string sharedBattleIn(const tutorial::Mail& letter)
{
    const auto& battle = letter.battleresult();
    const std::int64_t own = playerMgr().GetPlayerid();
    const bool isCompanion = own != battle.atkinfo().id() && own != battle.definfo().id();
    // A player who attacked alone gets an empty text here. With a second army in the list, the
    // leader gets the headline, too. A letter without a battle yields default ids above, and
    // has_battleresult() keeps it out.
    return letter.has_battleresult() && (isCompanion || battle.atkarmylist_size() > 1) ? headlineOf(letter) : std::string{};
}

// One's own army has won: a defeat has a page of its own.
bool isVictory(const tutorial::Mail& letter)
{
    // win() is read from the player's own side: here as the attacker's, in newsIn() as the
    // defender's.
    return letter.has_battleresult() && letter.battleresult().win() && letter.battleresult().atkinfo().id() == playerMgr().GetPlayerid();
}

void tellVictory(const tutorial::Mail& letter)
{
    // Unlike the toasts of tellOf(), this one carries the battlefield as its place.
    const auto& field = letter.battleresult().pos();
    screens().showToast(
        {.type = InfoType::News, .name = headlineOf(letter), .place = {field.kingdom(), field.x(), field.y()}, .screen = screenOfLetters});
}

}  // namespace

std::string newsIn(const tutorial::Mail& letter)
{
    // The texts are put together only when a case calls this, so silent letters cost nothing.
    const auto subject = [&] {
        const MailTexts texts = textsOf(letter);
        return texts.subtitle.empty() ? texts.title : texts.subtitle;
    };
    switch (letter.messagetype()) {
    case MessageType::MAIL_BATTLE_RESULT: {
        const auto& battle = letter.battleresult();
        if (battle.definfo().id() != playerMgr().GetPlayerid())
            return {};
        const auto city = otherMgr().getCityPoint(playerMgr().GetPlayerid());
        // A battle on another tile than the city gets its headline. If the city's point isn't
        // known, the test fails and the battle is told as one for the city.
        if (city && Tile{city->point} != Tile{battle.pos()})
            return headlineOf(letter);
        return textOf(battle.win() ? "mail_city_held" : "mail_city_plundered");
    }
    case MessageType::MAIL_ALLIANCE_DECLARE: return isOverByNow(letter) ? std::string{} : subject();
    case MessageType::MAIL_ALLIANCE_EVENT_MSG: {
        const int event = letter.alliancemessage().optype();
        // Of the alliance's messages just these two kinds are told; the others give an empty text.
        return event == OpType::opType_BeOut || event == OpType::opType_Dismiss_Alliance ? subject() : std::string{};
    }
    case MessageType::MAIL_THRONE_WAR:  // how it has ended, or what the king calls him
        return letter.has_words() ? subject() : std::string{};
    case MessageType::MAIL_RANSOM:  // the demand is told with the hero's name, also to whoever comes back
        return letter.ransom().status() == MailRules::ransomPaid ? textOf("mail_ransomtip") : std::string{};
    case MessageType::MAIL_TROOP_DEATH:
    case MessageType::MAIL_HERO_BECAPTURED:
    case MessageType::MAIL_HERO_DEATH:
    case MessageType::MAIL_HERO_FLEE:
    case MessageType::MAIL_INVESTIGATE_EARLYWAPEN: return subject();
    default: return {};
    }
}

void tellOf(const tutorial::Mail& letter)
{
    // An empty text shows nothing, so the cases can pass on the result of newsIn() without a test.
    const auto tell = [&](const std::string& news, std::int64_t lord = 0) {
        if (!news.empty())
            screens().showToast({.type = InfoType::News, .value = lord, .name = news, .screen = screenOfLetters});
    };
    // In a letter without a warning this is 0, the default of the message, so it can be read
    // before the kind is known.
    const std::int64_t sender = letter.earlywarn().armydata().playerid();
    switch (letter.messagetype()) {
    case MessageType::MAIL_EARLYWARN:
        // The test takes the two ids by value, since it may be asked when the letter is no longer
        // at hand.
        return PushLogic::tell(PushType::PushBeAttack, "push_beAttack", "CityWallDefendController", 0, [sender, warning = letter.mailid()] {
            return hasStruck(sender, warning);
        });
    case MessageType::MAIL_ALLIANCE_DECLARE:
        // A player without an alliance is led to his letters instead of the palace.
        return PushLogic::tellNews(
            PushType::PushBeAttack, "push_beAttack", newsIn(letter), ownAlliance::id() != 0 ? "PalaceOfWarController_defence" : screenOfLetters, 0,
            [caller = letter.alliancedec().atkplayerid(), call = letter.mailid()] { return hasStruck(caller, call); });
    case MessageType::MAIL_CANCEL_ALLIANCE_DECLARE: return tell(textsOf(letter).subtitle);
    case MessageType::MAIL_ALLIANCE_HELP:
        // Help that brings no goods goes out through PushLogic; goods are told by a toast with the
        // sender.
        if (letter.earlywarn().armydata().resource().empty())
            return PushLogic::tell(PushType::PushBeHelpArmyFinish, "push_beHelpArmy", screenOfLetters, sender);
        return tell(textOf("mail_goods_arrive"), sender);
    case MessageType::MAIL_HERO_BECAPTURED: return PushLogic::tell(PushType::PushHeroBeCaptive, "push_heroBeCaptive", screenOfLetters);
    case MessageType::MAIL_HERO_DEATH: return PushLogic::tell(PushType::PushHeroBekill, "push_heroBekill", screenOfLetters);
    case MessageType::MAIL_SOLO_EVENT_GOAL:
    case MessageType::MAIL_SOLO_EVENT_RANK: return PushLogic::tell(PushType::PushPersonActivityFinish, "push_personActivityFinish", screenOfLetters);
    case MessageType::MAIL_ALLIANCE_EVENT_GOAL:
    case MessageType::MAIL_ALLIANCE_EVENT_RANK:
        return PushLogic::tell(PushType::PushAllianceActivityFinish, "push_allianceActivityFinish", screenOfLetters);
    case MessageType::MAIL_THRONE_TAX:
        if (!letter.thronetax().istax())  // the king himself has sent for it
            tell(textsOf(letter).subtitle, letter.thronetax().otherid());
        return;
    case MessageType::MAIL_CHAT:
        if (letter.sender() != playerMgr().GetPlayerid())  // who writes to all gets his own letter, too
            tell(textOf("mail_somebody_wrote"), letter.sender());
        return;
    case MessageType::MAIL_RANSOM: return tell(newsIn(letter), letter.ransom().playerid());
    default: {
        const std::string news = newsIn(letter), shared = sharedBattleIn(letter);
        // The player's own news comes first, then a shared battle, then a victory. Whoever
        // attacked alone and won has neither of the first two and gets the toast with the place;
        // if he lost, both texts are empty and nothing is shown.
        if (news.empty() && shared.empty() && isVictory(letter))
            return tellVictory(letter);
        return tell(news.empty() ? shared : news);
    }
    }
}
