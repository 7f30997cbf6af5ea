/*
 * Builds the title, subtitle and content that a player reads for a letter. textsOf calls wordsOf,
 * which tries the words sent with the letter, then the table of plain kinds, then a switch that
 * passes the remaining kinds to helpers, each for one family. The helpers fill a MailTexts that
 * already holds the system title and the letter's own title and content, so whatever they leave
 * alone stays as it came. Names are looked up on every call and nothing is kept here, so the same
 * letter can read differently later.
 */
#include "app/models/mail/MailTexts.h"

#include "app/component/Language.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/mail/MailRules.h"
#include "app/logic/player/People.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <vector>

namespace {

PlayerRecordPtr playerOf(std::int64_t player)
{
    return otherMgr().GetPlayerData(player).player;
}

std::string playerName(std::int64_t player)
{
    return functionCommon::KillSign(playerOf(player)->playername());
}

// "(TAG) Name of Alliance, 1 : 20 : 30"
std::string lineOf(std::int64_t id, const tutorial::MapPointPB* point = nullptr)
{
    // Two choices make four keys: a member of an alliance with a point gets
    // "text_player_all_name_pos", a player with neither gets "text_player_name". An alliance
    // number of 0 means that he has none.
    const PlayerRecordPtr player = playerOf(id);
    const std::string key = std::string{player->aid() != 0 ? "text_player_all_name" : "text_player_name"} + (point ? "_pos" : "");
    // Without a point the default one fills K, X and Y, so a single list of values serves all four
    // keys.
    const tutorial::MapPointPB place = point ? *point : tutorial::MapPointPB{};
    return textOf(key, {{"name", playerName(id)},
                        {"alltag", functionCommon::KillSign(player->alliancetay())},
                        {"allname", functionCommon::KillSign(player->alliancename())},
                        {"K", place.kingdom()},
                        {"X", place.x()},
                        {"Y", place.y()}});
}

// Heroes of different players may have the same number.
std::string heroName(const tutorial::ObjectID& id, const tutorial::NamePB& given, bool isOwn = true)
{
    // Both numbers have to match before one of the player's own heroes lends his name. With isOwn
    // false the list is skipped, since a hero of another player could match one of his by chance.
    if (isOwn)
        for (const HeroItem* hero : heroMgr().GetSelfHeroItemListByType(HeroLine::Leader))
            if (hero->id().ObjectID == id.objectid() && hero->id().PrivateID == id.privateid())
                return hero->name();
    // The name sent along counts only if its flag is set and it holds no '%'. Otherwise the hero
    // gets the general name of his object number, so an empty NamePB is a fine argument.
    const bool isGiven = given.flag() && given.namestr().find('%') == std::string::npos;
    return isGiven ? given.namestr() : DescriptionLT::GetName(id.objectid());
}

// Kinds whose texts follow from their keys and a rank.
struct Plain {
    // A value of MessageType, by which wordsOf searches the table.
    int kind;
    std::string_view subtitle, content;
};
// A kind listed here never reaches the switch in wordsOf, so a row added here takes precedence
// over a case there. Several kinds may share their keys, as the weekly and daily arena rewards do,
// but a kind listed twice would use its first row only.
constexpr std::array plainKinds{
    Plain{MessageType::MAIL_THRONE_WAR, "text_email_throne_war", "throne_award_mail_content"},
    Plain{MessageType::MAIL_SOLO_EVENT_RANK, "text_email_soloevent_title", "ranking_persion_activity_desc"},
    Plain{MessageType::MAIL_ALLIANCE_EVENT_RANK, "text_email_allevent_title", "ranking_alliance_activity_desc"},
    Plain{MessageType::MAIL_SOLO_EVENT_GOAL, "text_email_soloevent_goal_title", "text_email_soloevent_goal_content"},
    Plain{MessageType::MAIL_ALLIANCE_EVENT_GOAL, "text_email_allevent_goal_title", "text_email_allevent_goal_content"},
    Plain{MessageType::MAIL_ALLIANCE_REVENUE, "text_email_kingdom_tax", "text_email_kingdom_details"},
    Plain{MessageType::MAIL_TROOP_DEATH, "text_email_death_title", "text_email_death_content"},
    Plain{MessageType::MAIL_ADD_EQUIPMENT, "text_mail_equip_title", "text_mail_equip_content"},
    Plain{MessageType::MAIL_LUCKY_DRAW_COUNT_REWARD, "truntable_ranking_email", "truntable_email_content"},
    Plain{MessageType::MAIL_PVP_LOST_REWARD, "mail_troop_support_arrive", "mail_troop_support_arrive_des"},
    Plain{MessageType::MAIL_NEW_EVENT_REWARD, "newevent_achievement_mail_title", "newevent_achievement_mail_des"},
    Plain{MessageType::MAIL_ARENA_HISTORY_RANK_CHANGE, "mail_arena_rank_reward_title", "mail_arena_rank_reward_content"},
    Plain{MessageType::MAIL_ARENA_WEEK_RANKREWARD, "mail_arena_week_rank_reward_title", "mail_arena_week_rank_reward_content"},
    Plain{MessageType::MAIL_ARENA_DAILY_RANKREWARD, "mail_arena_week_rank_reward_title", "mail_arena_week_rank_reward_content"},
    Plain{MessageType::MAIL_MVIP_ENDED_REWARD, "Mvip_mail_title_2", "Mvip_mail_title_2"},
    Plain{MessageType::MAIL_MVIP_RANK_REWARD, "Mvip_mail_title", "Mvip_mail_content_1"},
    Plain{MessageType::MAIL_RED_PACK_TIME_OUT, "redbag_mail_title", "redbag_mail_content"},
    Plain{MessageType::MAIL_PVPLOST_REEWARD, "mail_battle_damage_title", "mail_battle_damage_content"},
};

// Returns a new MailTexts instead of filling one, so the letter's own title and content are
// dropped and the content stays empty. The title tells the outcome, the subtitle the place and
// both sides.
MailTexts battleTexts(const tutorial::MailBattleResultPB& battle)
{
    return {textOf(battle.win() ? "text_email_battle_win" : "text_email_battle_fail"),
            textOf("text_email_battle_subtitle",
                   {{"Z", battle.pos().kingdom()},
                    {"X", battle.pos().x()},
                    {"Y", battle.pos().y()},
                    {"A", nameOf(battle.atkinfo())},
                    {"B", nameOf(battle.definfo())}}),
            {}};
}

// For the player who sent the scout: the player named is the one who was scouted, from
// invplayerid.
void scoutTexts(const tutorial::InvestigatePB& report, MailTexts& texts)
{
    const auto& point = report.point();
    texts.title = textOf("text_email_investigate_success");
    // The names of the places belong to each text: the kingdom is Z in this subtitle but K in the
    // content below.
    texts.subtitle = textOf("text_email_investigate_pos_report", {{"Z", point.kingdom()}, {"X", point.x()}, {"Y", point.y()}});
    const PlayerRecordPtr player = playerOf(report.invplayerid());
    // A report without invdata has nothing to show, so the content speaks of protection.
    // has_invdata is asked because reading an absent message would just give an empty one.
    if (!report.has_invdata())
        texts.content = textOf("text_mail_investigate_protection");
    else
        texts.content =
            textOf(player->aid() != 0 ? "text_email_investigate1" : "text_email_investigate2",
                   {{"K", point.kingdom()},
                    {"X", point.x()},
                    {"Y", point.y()},
                    {"pName", playerName(report.invplayerid())},
                    {"aName", functionCommon::KillSign(player->alliancename())}});
}

// The other side of scoutTexts: here the reader was scouted, and the scout's owner is named
// together with his city.
void scoutedTexts(const tutorial::Mail& letter, MailTexts& texts)
{
    const std::int64_t scout = letter.investigate().playerid();
    const auto city = otherMgr().getCityPoint(scout);
    // A city that isn't known gives "?" for all three numbers. The zeros passed below only keep
    // the code from reading a missing city and are never shown: a city at 1, 20, 30 gives "1",
    // "20", "30", no city gives "?", "?", "?".
    const auto place = [&](int number) { return city ? std::to_string(number) : std::string{"?"}; };
    const PlayerRecordPtr player = playerOf(scout);
    texts.title = textOf("text_email_investigate_report");
    texts.subtitle = textOf("text_email_investigate_notice");
    texts.content = textOf(
        player->aid() != 0 ? "text_email_investigate_earlywapen1" : "text_email_investigate_earlywapen2",
        {{"time", letter.sendtime()},
         {"K", place(city ? city->point.kingdom() : 0)},
         {"X", place(city ? city->point.x() : 0)},
         {"Y", place(city ? city->point.y() : 0)},
         {"pName", playerName(scout)},
         {"aName", functionCommon::KillSign(player->alliancename())}});
}

void allianceTexts(const tutorial::MailAllianceMessagePB& news, MailTexts& texts)
{
    // One row for each kind of alliance news. The keys are put together from "text_email_all_",
    // the row's key and an ending.
    struct Event {
        int type;
        std::string_view key;
        // True where the news concerns the player in playeridt, false where it names the one in
        // playerid.
        bool isAboutTarget = false;
        // The ending of the subtitle's key. It is part of the lookup, so a row whose text is filed
        // under another ending has to bring its own, as opType_DownLv does.
        std::string_view title = "_title";
    };
    constexpr std::array events{
        Event{OpType::opType_Demise_BE, "be_demise", true},
        Event{OpType::opType_Demise, "demise"},
        Event{OpType::opType_UpLv, "uplv"},
        Event{OpType::opType_Join, "join"},
        Event{OpType::opType_Quit, "quit"},
        Event{OpType::opType_Out, "out"},
        Event{OpType::opType_BeOut, "be_out", true},
        Event{OpType::opType_Dismiss_Alliance, "dismiss"},
        Event{OpType::opType_DownLv, "downlv", false, "_tittle"},
        Event{OpType::opType_ShopItem, "newitem"}};
    // News of a type without a row leave the texts as they came, with the letter's own title and
    // content.
    const auto* const event = std::ranges::find(events, news.optype(), &Event::type);
    if (event == events.end())
        return;
    // For opType_BeOut the name is that of playeridt and the keys become
    // "text_email_all_be_out_title" and "text_email_all_be_out_content". For opType_Out it is
    // playerid, with "out" in the keys.
    const std::string name = playerName(event->isAboutTarget ? news.playeridt() : news.playerid());
    const std::string key = fmt::format("text_email_all_{}", event->key);
    texts.subtitle = textOf(key + std::string{event->title}, {{"name", name}});
    // The same name goes in as both "name" and "pname", so a content may use either. A level of 0
    // or less gives an empty "lv" instead of a lookup.
    texts.content =
        textOf(key + "_content", {{"name", name}, {"pname", name}, {"lv", news.lv() > 0 ? DescriptionLT::GetName(news.lv()) : std::string{}}});
}

// Three readings: a rally is declared, a rally against the reader is called off, or a rally
// against somebody else is called off. Only the last has to name the target.
void rallyTexts(const tutorial::Mail& letter, MailTexts& texts)
{
    const auto& rally = letter.alliancedec();
    // The subtitles name the caller alone, the contents also say where he attacks from.
    const std::string caller = lineOf(rally.atkplayerid()), callerThere = lineOf(rally.atkplayerid(), &rally.atkpos());
    if (letter.messagetype() == MessageType::MAIL_ALLIANCE_DECLARE) {
        texts.subtitle = textOf("text_email_alldec_title", {{"name", caller}});
        texts.content = textOf("text_email_alldec_content", {{"name", callerThere}});
    } else if (rally.defplayerid() == playerMgr().GetPlayerid()) {
        texts.subtitle = textOf("text_email_cancel_alldec_title1", {{"name", caller}});
        texts.content = textOf("text_email_cancel_alldec_content1", {{"name", callerThere}});
    } else {
        // defplayerid holds either a player or the number of an object on the map. isLord has to
        // decide first, because only an object's number may be narrowed to int for nameOfFoe.
        const std::string target =
            people::isLord(rally.defplayerid()) ? lineOf(rally.defplayerid(), &rally.defpos()) : nameOfFoe(static_cast<int>(rally.defplayerid()));
        texts.subtitle = textOf("text_email_cancel_alldec_title2", {{"name", caller}});
        texts.content = textOf("text_email_cancel_alldec_content2", {{"name", callerThere}, {"target", target}});
    }
}

// Who comes, who has helped or been helped, and who no longer does.
void marchTexts(const tutorial::Mail& letter, MailTexts& texts)
{
    // All these kinds carry their data in the earlywarn part of the letter, also those that warn
    // of nothing.
    const auto& march = letter.earlywarn().armydata();
    // Serves the kinds whose subtitle needs no values and whose content names just the marching
    // player and where he set out.
    const auto tell = [&](std::string_view subtitle, std::string_view content) {
        texts.subtitle = textOf(subtitle);
        texts.content = textOf(content, {{"name", lineOf(march.playerid(), &march.outpoint())}});
    };
    switch (letter.messagetype()) {
    // Can't use tell, since its subtitle says where the march is going.
    case MessageType::MAIL_EARLYWARN: {
        const auto& point = march.targetpoint();
        texts.subtitle = textOf("text_email_earlywarn_title", {{"K", point.kingdom()}, {"X", point.x()}, {"Y", point.y()}});
        texts.content = textOf("text_email_earlywarn_content", {{"name", lineOf(march.playerid(), &march.outpoint())}});
        return;
    }
    // Help without any troops is a delivery of goods, so an empty armydata chooses the texts.
    case MessageType::MAIL_ALLIANCE_HELP:
        if (march.armydata().empty())
            return tell("text_email_help_goods_title", "text_email_help_goods_content");
        return tell("text_email_help_title", "text_email_help_content");
    case MessageType::MAIL_RECALL_ALLIANCE_HELP: return tell("text_email_title_help_callback", "text_email_content_help_callback");
    case MessageType::MAIL_SENDBACK_ALLIANCE_HELP: return tell("text_email_title_help_sendback", "text_email_content_help_sendback");
    // Here the player stands in earlywarn itself, not in its march, and he is named without a
    // place.
    case MessageType::MAIL_CANCEL_ALLIANCE_HELP:
        texts.subtitle = textOf("text_email_cancelhelp_title");
        texts.content = textOf("text_email_cancelhelp_content", {{"name", playerName(letter.earlywarn().playerid())}});
        return;
    // Each army's id is read as the number of the player it belongs to, and all the names are
    // joined into one list.
    case MessageType::MAIL_SYN_BATTLE: {
        std::vector<std::string> friends;
        for (const auto& army : march.armydata())
            friends.push_back(playerName(army.id()));
        texts.subtitle = textOf("text_email_syn_battle_title");
        texts.content = textOf("text_email_syn_battle_content", {{"name", listText(friends)}});
        return;
    }
    default: return;
    }
}

// What somebody brings home, or is given.
void gainTexts(const tutorial::Mail& letter, MailTexts& texts)
{
    switch (letter.messagetype()) {
    case MessageType::MAIL_GATHER: {
        const auto& point = letter.gatherdata().pos();
        texts.subtitle = textOf("text_email_gather_title", {{"name", DescriptionLT::GetName(letter.gatherdata().blockid())}});
        texts.content = textOf("text_email_gather_content", {{"K", point.kingdom()}, {"X", point.x()}, {"Y", point.y()}});
        break;
    }
    case MessageType::MAIL_GETGOLD_GIFT:
        texts.subtitle = textOf("text_mail_getgold_title");
        texts.content = textOf("text_mail_getgold_content", {{"lv", letter.getgoldgift().lv()}});
        break;
    // The letter's title is tried as the end of a key, not as a text to show. A title "spring"
    // uses "mail_send_item_title_spring" and "mail_send_item_desc_spring" if the first exists,
    // otherwise both end in "default". Only the title's key is checked, so a new occasion needs
    // both texts.
    case MessageType::MAIL_SEND_DEFAULT_ITEM: {
        const std::string occasion = hasText("mail_send_item_title_" + letter.title()) ? letter.title() : "default";
        texts.subtitle = textOf("mail_send_item_title_" + occasion);
        texts.content = textOf("mail_send_item_desc_" + occasion);
        break;
    }
    // Replaces the system title too, unlike the other gains. No name is given for the hero, so he
    // is found among the player's own or named by his object number.
    case MessageType::MAIL_HERO_TARVEN_EXPLORE_REWARD:
        texts.title = texts.subtitle = textOf("mail_title_adventure_reward");
        texts.content = textOf("mail_content_adventure_reward", {{"heroName", heroName(letter.heroexploreattachment().heroid(), {})}});
        break;
    default: break;
    }
}

// Gets only the two throne kinds from wordsOf, so whatever isn't the tax is read as a medal.
void throneTexts(const tutorial::Mail& letter, MailTexts& texts)
{
    if (letter.messagetype() == MessageType::MAIL_THRONE_TAX) {
        texts.subtitle = textOf("throne_tax_mail_title");
        texts.content = textOf(letter.thronetax().istax() ? "throne_tax_mail_content1" : "throne_tax_mail_content2",
                               {{"name", playerName(letter.thronetax().otherid())}});
        return;
    }
    const auto& medal = letter.thronemedalofhonor();
    texts.subtitle = textOf("text_email_throne_title");
    // "HONOR" has its own text, every other type gets the one for attacks.
    texts.content = textOf(medal.type() == "HONOR" ? "text_email_throne_honor_title" : "text_email_throne_attack_title", {{"value", medal.value()}});
}

// A captured hero is known to both sides by the letter's own words.
void heroTexts(const tutorial::Mail& letter, MailTexts& texts)
{
    // One row for each thing that can befall a captured hero, with the texts for the side that
    // gets the letter.
    struct Fate {
        int kind;
        std::string_view subtitle, content;
        bool isPrisonersOwner;  // the player who is named: the letter goes to the captor
    };
    constexpr std::array fates{
        Fate{MessageType::MAIL_HERO_RELEASE, "text_email_hero_rescued", "text_email_hero_rescued_details", false},
        Fate{MessageType::MAIL_HERO_RESCUE, "text_email_hero_escape", "text_email_myhero_escape_details", false},
        Fate{MessageType::MAIL_HERO_FLEE, "text_email_hero_escape", "text_email_hero_escape_details", true},
        Fate{MessageType::MAIL_HERO_DEATH, "text_emial_hero_death", "text_emial_hero_death_details", false},
        Fate{MessageType::MAIL_HERO_BECAPTURED, "text_emial_hero_be_captured", "text_emial_hero_be_captured_details", false},
        Fate{MessageType::MAIL_HERO_CAPTURED, "text_emial_hero_captured", "text_emial_hero_captured_details", true},
        Fate{MessageType::MAIL_HERORASOM, "text_email_myhero_rasom_title", "text_email_myhero_rasom_content", false},
    };
    // wordsOf also sends kinds here that nobody else knows. They have no row and leave the texts
    // untouched, which wordsOf checks afterwards.
    const auto* const fate = std::ranges::find(fates, letter.messagetype(), &Fate::kind);
    if (fate == fates.end())
        return;
    const auto& hero = letter.herorelease();
    texts.subtitle = textOf(fate->subtitle);
    // To the captor the hero is a stranger, so his own heroes aren't searched. MAIL_HERO_CAPTURED
    // puts beplayerid in pName and playerid in bName; MAIL_HERO_DEATH puts playerid in both.
    texts.content = textOf(fate->content, {{"hero", heroName(hero.heroid(), hero.heroname(), !fate->isPrisonersOwner)},
                                           {"pName", playerName(fate->isPrisonersOwner ? hero.beplayerid() : hero.playerid())},
                                           {"bName", playerName(hero.playerid())}});
}

}

// The throne and its barracks have texts of their own and the four guardians share one. Any other
// number is looked up as an ordinary object.
std::string nameOfFoe(int object)
{
    switch (object) {
    case Thorne::EastBarrack: return textOf("throne_barrack_east_title");
    case Thorne::WestBarrack: return textOf("throne_barrack_west_title");
    case Thorne::SouthBarrack: return textOf("throne_barrack_south_title");
    case Thorne::NorthBarrack: return textOf("throne_barrack_north_title");
    case Thorne::Throne: return textOf("throne_title");
    case Thorne::SouthGuardian:
    case Thorne::NorthGuardian:
    case Thorne::EastGuardian:
    case Thorne::WestGuardian: return textOf("lab_guardian_title");
    default: return DescriptionLT::GetName(object);
    }
}

std::string nameOf(const tutorial::MailBattleSidePB& side)
{
    // A name written into the report comes first. Only a side without one is looked up by its id,
    // which may be a player or an object.
    if (!side.name().empty())
        return firstNames::read(functionCommon::KillSign(side.name()));
    return people::isLord(side.id()) ? playerName(side.id()) : nameOfFoe(static_cast<int>(side.id()));
}

// Fills the places of a text one after another, in the order in which the letter lists them.
std::string textOf(const tutorial::WordsPB& words, std::string_view part)
{
    std::string text = textOf(words.key() + std::string{part});
    for (const auto& place : words.places()) {
        const std::string name = "{" + place.name() + "}";
        // The first that is set wins: an object's name, then a description, then the text that was
        // sent. Only this last one goes through readKingdom and firstNames::read.
        const std::string value =
            place.object() != 0  ? DescriptionLT::GetName(place.object())
            : place.about() != 0 ? DescriptionLT::GetDes(place.about())
                                 : firstNames::read(ServerMgr::readKingdom(place.text()));
        // The search goes on behind the inserted value, so a value that contains its own place
        // can't be filled again without end. With "{a}!" for "{a}", the text "{a} and {a}" becomes
        // "{a}! and {a}!" and the loop stops.
        for (std::size_t at = text.find(name); at != std::string::npos; at = text.find(name, at + value.size()))
            text.replace(at, name.size(), value);
    }
    return text;
}

// The order of the steps decides which source wins, and the first that fits returns.
static MailTexts wordsOf(const tutorial::Mail& letter)
{
    // System letters, items and versions keep exactly this, as their cases below do nothing.
    MailTexts texts{textOf("text_email_system"), letter.title(), letter.content()};
    // Words come before the kind is looked at, so a letter of any kind can bring its own. The key
    // "gift" would be read as "gift_title" and "gift_content".
    if (letter.has_words())
        return {texts.title, textOf(letter.words(), "_title"), textOf(letter.words(), "_content")};
    // A letter without a ranking counts as rank 1, both for the plain kinds and for the diamond
    // ranking below.
    const int rank = letter.rankinfo().has_ranking() ? letter.rankinfo().ranking() : 1;
    if (const auto* const plain = std::ranges::find(plainKinds, letter.messagetype(), &Plain::kind); plain != plainKinds.end()) {
        texts.subtitle = textOf(plain->subtitle, {{"rank", rank}});
        texts.content = textOf(plain->content, {{"rank", rank}});
        return texts;
    }
    switch (letter.messagetype()) {
    // The writer takes the place of the system title. has_title asks whether a title was sent at
    // all, so one that was sent empty stays empty.
    case MessageType::MAIL_CHAT:
        texts.title = playerName(letter.sender());
        if (!letter.has_title())
            texts.subtitle = textOf("text_email_no_title");
        break;
    case MessageType::MAIL_SYSTEM:
    case MessageType::MAIL_ITEM:
    case MessageType::MAIL_VERSION: break;
    case MessageType::MAIL_INVESTIGATE: scoutTexts(letter.investigate(), texts); break;
    case MessageType::MAIL_INVESTIGATE_EARLYWAPEN: scoutedTexts(letter, texts); break;
    case MessageType::MAIL_EARLYWARN:
    case MessageType::MAIL_ALLIANCE_HELP:
    case MessageType::MAIL_RECALL_ALLIANCE_HELP:
    case MessageType::MAIL_SENDBACK_ALLIANCE_HELP:
    case MessageType::MAIL_CANCEL_ALLIANCE_HELP:
    case MessageType::MAIL_SYN_BATTLE: marchTexts(letter, texts); break;
    case MessageType::MAIL_BATTLE_RESULT:
    case MessageType::MAIL_BATTLE_MONSTER: return battleTexts(letter.battleresult());
    case MessageType::MAIL_ALLIANCE_EVENT_MSG: allianceTexts(letter.alliancemessage(), texts); break;
    case MessageType::MAIL_ALLIANCE_DECLARE:
    case MessageType::MAIL_CANCEL_ALLIANCE_DECLARE: rallyTexts(letter, texts); break;
    case MessageType::MAIL_GATHER:
    case MessageType::MAIL_GETGOLD_GIFT:
    case MessageType::MAIL_SEND_DEFAULT_ITEM:
    case MessageType::MAIL_HERO_TARVEN_EXPLORE_REWARD: gainTexts(letter, texts); break;
    case MessageType::MAIL_THRONE_TAX:
    case MessageType::MAIL_THRONE_MEDAL_OF_HONOR: throneTexts(letter, texts); break;
    case MessageType::MAIL_DIAMOND_RANK:
        texts.subtitle = textOf("diamond_rank_title");
        // Ranks 1 to 10 are told their rank; 0 or 11 gets the text without a reward.
        texts.content = rank >= 1 && rank <= 10 ? textOf("diamond_reward_title", {{"rank", rank}}) : textOf("diamond_no_reward_title");
        break;
    case MessageType::MAIL_RANSOM:
        texts.subtitle = textOf("text_email_extortion_title");
        // A paid ransom needs no name. Any other status shows the demand with the player it
        // concerns.
        texts.content = letter.ransom().status() == MailRules::ransomPaid
                            ? textOf("mail_ransomtip")
                            : textOf("text_email_extortion_content", {{"name", playerName(letter.ransom().playerid())}});
        break;
    case MessageType::MAIL_CHANGENAME: {
        const auto& change = letter.changename();
        texts.subtitle = textOf("text_email_changeName_title");
        // A hero who had no name of his own before is called by the general name of his object
        // number.
        texts.content = textOf("text_email_changeName_content",
                               {{"beforname", change.oldname().empty() ? DescriptionLT::GetName(change.heroid().objectid()) : change.oldname()},
                                {"playername", playerName(change.playerid())},
                                {"aftername", change.newname()}});
        break;
    }
    default:
        heroTexts(letter, texts);
        // Only a letter with nothing to show is called unknown. One of an unknown kind with the
        // title "Hello" still appears with it under the system title, so new kinds that bring
        // their own text remain readable.
        if (texts.content.empty() && texts.subtitle.empty())
            texts.title = texts.subtitle = texts.content = textOf("mail_unknown");
    }
    return texts;
}

MailTexts textsOf(const tutorial::Mail& letter)
{
    MailTexts texts = wordsOf(letter);
    // What players write to each other is left as it is. For all other letters the subtitle and
    // content are passed through inOwnDirection, but not the title.
    if (letter.messagetype() != MessageType::MAIL_CHAT)
        for (std::string* const text : {&texts.subtitle, &texts.content})
            *text = functionCommon::inOwnDirection(*text);
    return texts;
}
