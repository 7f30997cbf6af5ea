/*
 * Turns a chat line into the text, speaker, place or number that the screens need. contentOf is
 * the way in for the words: a line's own words go first, then messageid picks a helper, and kinds
 * without a case of their own go to newsText. There the content is cut at its commas, whichOf
 * works out a number that tells variants of one kind apart, the table gives the text's key, and
 * valueOf fills its places. Nothing is stored between calls, so the same line can read differently
 * once a player's data has changed.
 */
#include "app/models/chat/ChatTexts.h"

#include "app/component/Language.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/WholeDefineMap.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/player/People.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <string_view>
#include <vector>

namespace {

using tutorial::ChatDataPB;
using namespace chat_cate;

// The list starts with one empty field, so it has at least one even for empty content, and callers
// read the first without asking for the size. Later ones need a check. Empty fields are kept:
// "7,,3" gives "7", "" and "3", so the numbering doesn't shift.
std::vector<std::string> fieldsOf(const ChatDataPB& line)
{
    std::vector<std::string> fields(1);
    for (const char letter : line.content()) {
        if (letter == ',')
            fields.emplace_back();
        else
            fields.back() += letter;
    }
    return fields;
}

// Reads as far as the digits go: "12ab" gives 12. Empty text, text that doesn't begin with a
// number and a number too big for 64 bits leave the 0 from above, so callers can't tell a real 0
// from an unreadable field.
std::int64_t numberIn(std::string_view text)
{
    std::int64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::string clean(const std::string& name)
{
    return firstNames::read(functionCommon::KillSign(functionCommon::filterEmoji(name)));
}

// Whoever has a new name is called by it in his old lines, too.
std::string nameIn(const ChatDataPB& line)
{
    // A playerid of 0 is not looked up. Then, and when the player isn't found, the name that
    // travelled with the line has to do.
    if (line.playerid() != 0)
        if (const auto speaker = otherMgr().GetPlayerData(line.playerid()); speaker.found)
            return clean(speaker.player->playername());
    return clean(line.name());
}

// Where a place of a text gets its value. Fields count from 1.
enum class From { Speaker, Text, Object, Player, Span, Alliance, Other, Receiver };
// A Place with an empty name is an unused one. With a name alone it means the speaker, as
// From::Speaker is the default. Speaker, Alliance, Other and Receiver read the line itself and
// need no field.
struct Place {
    std::string_view name{};
    From from = From::Speaker;
    std::size_t field = 0;
};

// What the host tells about players. Where the colour of a thing, a hero's stars or a count choose the text, `which` is that
// number, in the field behind it or of the object itself.
struct News {
    int kind;
    std::string_view key;
    std::array<Place, 5> places;
    int which = 0;
};

// One list for many texts. Field 3 serves twice, as a plain number for itemNum and as an object's
// id for monName, and both values are worked out whichever of them the text uses.
constexpr std::array<Place, 5> thing{{{"pName"}, {"itemName", From::Object, 2}, {"itemNum", From::Text, 3}, {"monName", From::Object, 3}}};
// The speaker's name goes in under two keys, so that a text may use either.
constexpr std::array<Place, 5> hero{{{"playername"}, {"palyername"}, {"heroname", From::Object, 2}}};
constexpr std::array<Place, 5> arena{{{"playerA"}, {"playerB", From::Receiver}, {"count", From::Text, 2}}};

// The first fitting entry wins. One whose `which` is 0 fits any number, so it has to stand behind
// the entries of its kind that ask for a certain one: Chat_TroopUp finds "chat_troop_unlock" for 1
// and falls through to "chat_troop_upgrade" for the rest. Where a kind has numbered entries alone,
// as MergeMaterial, other colours give no text.
constexpr News news[] = {
    {Chat_Demise, "text_email_all_demise_content", {{{"name"}, {"pname", From::Player, 2}}}},
    {Chat_Join, "text_email_all_join_content", {{{"name"}}}},
    {Chat_Quit, "text_email_all_quit_content", {{{"name", From::Player, 2}}}},
    {Chat_Out, "text_email_all_out_content", {{{"name", From::Player, 2}}}},
    {Chat_BeHit, "system_union_chat", {{{"name"}, {"pname", From::Player, 2}, {"K", From::Text, 3}, {"X", From::Text, 4}, {"Y", From::Text, 5}}}},
    {Chat_Alliance_BeAttack, "alliance_member_by_attack", {{{"pname"}}}},
    {Chat_Alliance_Donate_Gold, "alliance_member_donate_gold", {{{"pname"}, {"tech", From::Object, 2}, {"exp", From::Text, 3}}}},
    {Chat_AppointElite, "alliance_member_to_elite", {{{"pname"}}}},
    {Chat_AppointVice, "alliance_member_to_administrators", {{{"pname"}}}},
    {Chat_RedPack_System, "redbag_alliance_sys", {{{"pname"}, {"lv", From::Text, 3}}}},

    {MergeGemstone, "chat_show_merge_gem", thing},
    {MergeMaterial, "chat_show_merge_mat_purple", thing, Colors::PURPLE},
    {MergeMaterial, "chat_show_merge_mat_orange", thing, Colors::ORANGE},
    {MergeEquipment, "chat_show_merge_equ1", thing, Colors::BLUE},
    {MergeEquipment, "chat_show_merge_equ2", thing, Colors::PURPLE},
    {MergeEquipment, "chat_show_merge_equ3", thing, Colors::ORANGE},
    {GatherMaterial, "chat_show_gather_mat1", thing, Colors::BLUE},
    {GatherMaterial, "chat_show_gather_mat2", thing, Colors::PURPLE},
    {GatherMaterial, "chat_show_gather_mat3", thing, Colors::ORANGE},
    {KillSaveGem, "chat_show_get_gem1", thing, Colors::BLUE},
    {KillSaveGem, "chat_show_get_gem2", thing, Colors::PURPLE},
    {OpenMaterial, "chat_show_open_mat", thing, Colors::PURPLE},
    {OpenMaterial, "chat_show_open_mat_1", thing, Colors::ORANGE},
    {OpenGem, "chat_show_open_gem", thing},
    {CompleteQuest, "chat_show_task", thing},
    {KillMonster, "chat_show_kill_monster", {{{"pName"}, {"monName", From::Object, 2}}}},
    {BlessingGift, "chat_show_blessing_gift", thing},
    {Chat_TroopUp, "chat_troop_unlock", thing, 1},
    {Chat_TroopUp, "chat_troop_upgrade", thing},
    {Roulette_NoColor, "chat_show_roulette_noColor", thing},
    {Chat_Troop_Intensive_Lv, "troop_intensive_message", thing},
    {Chat_Send_Diamond, "diamond_broadcast", {{{"pName1"}, {"num", From::Text, 3}, {"pName2", From::Other}}}},

    {Chat_Throne_Begin, "throne_announcement_open", {}, 1},
    {Chat_Throne_Begin, "throne_announcement_start", {{{"time", From::Span, 1}}}},
    {Chat_Throne_Winner, "throne_announcement_win", {{{"name"}}}},
    {Chat_Throne_Win_NPC, "throne_announcement_win_npc", {{{"allianceName", From::Alliance}, {"playerName"}, {"npcName", From::Object, 1}}}},
    {Chat_Throne_NPC_Begin_Attack, "throne_announcement_npc_attack", {{{"npcName", From::Object, 1}, {"time", From::Span, 2}}}},
    {Chat_Throne_NPC_Begin_Refresh, "throne_announcement_npc_refresh", {{{"npcName", From::Object, 1}, {"time", From::Span, 2}}}},
    {Chat_Hero_UpgradeStar, "hero_upgradestar_b", hero, ObjectHeroStar::NEW_STAR_B},
    {Chat_Hero_UpgradeStar, "hero_upgradestar_a", hero, ObjectHeroStar::NEW_STAR_A},
    {Chat_Hero_UpgradeStar, "hero_upgradestar_s", hero, ObjectHeroStar::NEW_STAR_S},
    {Chat_Hero_UpgradeLayer, "hero_upgradeLayer_purple", hero, ObjectNewColor::NEW_PURPLE},
    {Chat_Hero_Recruit, "marquee_player_get_hero", hero},
    {Chat_FinishArenaWinningStreak, "chat_break_win", arena},
    {Chat_ArenaWinningStreak, "chat_successive_victory", arena},
    {Chat_ArenaChangeTop, "chat_get_number_one", arena},
    {Chat_ArenaChangeCount, "chat_up_more", arena},
};

// The colour of the thing itself, or the number behind it, as the kind has it.
int whichOf(const ChatDataPB& line, const std::vector<std::string>& fields)
{
    switch (line.messageid()) {
    case Chat_TroopUp: return fields.size() > 2 && fields[2] == "1";
    // The first field holds the seconds until the start. "0" gives 1 and so the text
    // "throne_announcement_open"; "3600" gives 0, which passes that entry by and takes
    // "throne_announcement_start" with its time.
    case Chat_Throne_Begin: return numberIn(fields[0]) <= 0;
    case Chat_Hero_UpgradeStar:
    case Chat_Hero_UpgradeLayer: return fields.size() > 2 ? static_cast<int>(numberIn(fields[2])) : 0;
    default: {
        // The second field is taken for an object's id here, whatever the kind. Where it is
        // something else, such as a player's id, the result doesn't matter, because the entries of
        // those kinds have `which` 0 and fit any colour. No second field or an unknown object
        // gives 0.
        const ItemRange* const range = fields.size() > 1 ? ItemLibClassify::GetRangeOID(static_cast<int>(numberIn(fields[1]))) : nullptr;
        return range ? range->color : 0;
    }
    }
}

std::string valueOf(const Place& place, const ChatDataPB& line, const std::vector<std::string>& fields)
{
    // Place counts fields from 1 and the vector from 0. A field that the line doesn't have becomes
    // an empty string, so a short line still gets its text, with a gap.
    const std::string field = place.field > 0 && place.field <= fields.size() ? fields[place.field - 1] : std::string{};
    switch (place.from) {
    case From::Text: return field;
    // An empty field stays empty; otherwise it would be looked up as object 0.
    case From::Object: return field.empty() ? field : DescriptionLT::GetName(static_cast<int>(numberIn(field)));
    case From::Player:
        // Without an id the speaker himself is meant: a Chat_Quit line with no second field names
        // the one who sent it.
        if (field.empty())
            return nameIn(line);
        return clean(otherMgr().GetPlayerData(numberIn(field)).player->playername());
    case From::Span: return functionCommon::getTimeStringBySeconds(numberIn(field));
    case From::Alliance: return clean(line.alliancename());
    case From::Other: return clean(line.otherplayername());
    case From::Receiver: return clean(line.receivername());
    default: return nameIn(line);
    }
}

std::string newsText(const ChatDataPB& line)
{
    const std::vector<std::string> fields = fieldsOf(line);
    const int which = whichOf(line, fields);
    const auto text =
        std::ranges::find_if(news, [&](const News& entry) { return entry.kind == line.messageid() && (entry.which == 0 || entry.which == which); });
    // A kind that isn't in the table, or a colour that has no text of its own, gives an empty
    // string. Callers get no other sign of it.
    if (text == std::end(news))
        return {};
    // textOf gets five places for each entry, as the list is written out below. Unused ones go as
    // "-" with an empty value, and valueOf isn't called for them.
    const auto place = [&](std::size_t i) {
        const Place& entry = text->places[i];
        return TextPlace{entry.name.empty() ? std::string_view{"-"} : entry.name, entry.name.empty() ? std::string{} : valueOf(entry, line, fields)};
    };
    return textOf(text->key, {place(0), place(1), place(2), place(3), place(4)});
}

std::string askedResources(const ChatDataPB& line)
{
    std::vector<std::string> wanted;
    const std::vector<std::string> fields = fieldsOf(line);
    // Reads the second to the fifth field at most and skips the first. A 0 or an unreadable field
    // means no resource: "5,7,0,9" names the resources 7 and 9.
    for (std::size_t i = 1; i < std::min<std::size_t>(fields.size(), 5); ++i)
        if (const int resource = static_cast<int>(numberIn(fields[i])))
            wanted.push_back(DescriptionLT::GetName(resource));
    return textOf("alliance_member_need_res", {{"pname", nameIn(line)}, {"res", listText(wanted)}});
}

std::string greeting(const ChatDataPB& line)
{
    // Cuts at the first comma alone, so that a greeting may hold commas itself: "12,Hi, all" gives
    // "Hi, all", which fieldsOf would break up. With no comma, find gives npos, npos + 1 is 0, and
    // the whole content stays. "12," leaves nothing and gets the standard greeting.
    const std::string text = line.content().substr(line.content().find(',') + 1);
    return text.empty() ? textOf("redbag_lab_redbag") : functionCommon::filterEmoji(text);
}

// A shared battle travels as "letter,result,side,enemy".
std::string sharedBattle(const ChatDataPB& line)
{
    const std::vector<std::string> fields = fieldsOf(line);
    // Result and side must be exactly "0" or "1", because they choose the text below. If either is
    // missing or different, the line has no text at all.
    const auto isFlag = [&](std::size_t i) { return i < fields.size() && (fields[i] == "0" || fields[i] == "1"); };
    if (!isFlag(1) || !isFlag(2))
        return {};
    // "9,1,0,55" has result 1 and side 0, so it takes keys[1][0], "chat_share_war_tip4".
    static constexpr std::string_view keys[2][2] = {
        {"chat_share_war_tip3", "chat_share_war_tip1"}, {"chat_share_war_tip4", "chat_share_war_tip2"}};  // by result and side
    const std::int64_t foe = fields.size() > 3 ? numberIn(fields[3]) : 0;
    // A positive number that is no lord's is named by nameOfFoe. For a lord, and for a missing or
    // unreadable field, which counts as 0, the names come from the line.
    const std::string enemy = foe > 0 && !people::isLord(foe) ? nameOfFoe(static_cast<int>(foe))
                                                              : nameWithTag(clean(line.otheralliancename()), clean(line.otherplayername()));
    return textOf(keys[fields[1] == "1"][fields[2] == "1"], {{"name", enemy}});
}

// "what,kingdom,x,y"
std::string sharedPlace(const ChatDataPB& line)
{
    // The first field is a name for a shared city, but an object's id for a resource or a monster.
    // That is why the city leaves before numberIn, which would make 0 of most names.
    const std::string what = fieldsOf(line).front();
    if (line.messageid() == Chat_Share_City)
        return textOf("alliance_mess_share_city", {{"pname", clean(what)}});
    return textOf(line.messageid() == Chat_Share_Resource ? "alliance_mess_share_res" : "alliance_mess_share_monster",
                  {{"pname", DescriptionLT::GetName(static_cast<int>(numberIn(what)))}});
}

// The kind alone doesn't decide: the same kinds in a SYSTEM_MESSAGE_CHAT are left out, and
// speakerOf then names them "chat_system". A new kind of alliance news needs an entry here, or it
// appears under the name of the player whom it tells of.
bool isAllianceNews(const ChatDataPB& line)
{
    static constexpr std::array kinds{
        Chat_Alliance_BeAttack,
        Chat_Alliance_Donate_Gold,
        Chat_AppointElite,
        Chat_AppointVice,
        Chat_Add_ResourceHelp,
        Chat_Join,
        Chat_Quit,
        Chat_Out,
        Chat_Demise,
        Chat_BeHit,
        Chat_RedPack_System};
    return line.chattype() != ChatType::SYSTEM_MESSAGE_CHAT && std::ranges::find(kinds, line.messageid()) != kinds.end();
}

} // namespace

namespace ChatTexts {

std::string contentOf(const ChatDataPB& line)
{
    // Words that come with the line win over its messageid, so none of the cases below is reached.
    if (line.has_words())
        return functionCommon::filterEmoji(textOf(line.words(), ""));
    switch (line.messageid()) {
    case Chat_Text:
    case Chat_Player_Send:
    case Chat_Voice: return functionCommon::filterEmoji(line.content());
    case Chat_Share_City:
    case Chat_Share_Resource:
    case Chat_Share_Monster: return sharedPlace(line);
    case Chat_SharePVPBattleRecord: return functionCommon::filterEmoji(sharedBattle(line));
    case Chat_ShareBattleRecord: return textOf("chat_share_battle");
    case Chat_Add_ResourceHelp: return askedResources(line);
    case Chat_Recruit_Send: return functionCommon::filterEmoji(valueText(clean(line.alliancename()), line.content()));
    case Chat_Fireworks: return textOf("ramadan_content", {{"name", nameIn(line)}, {"content", line.content()}});
    case Chat_RedPack:
        // What follows the comma depends on where the red bag is shown. In the marquee "12,500"
        // tells of 500 gold; in other chats the same field is the greeting.
        if (line.chattype() == ChatType::MARQUEE_CHAT)
            return textOf("marquee_player_seng_worldredbag",
                          {{"palyername", nameIn(line)}, {"gold", numberIn(line.content().substr(line.content().find(',') + 1))}});
        return greeting(line);
    default: return newsText(line);
    }
}

std::string speakerOf(const ChatDataPB& line)
{
    if (isAllianceNews(line))
        return textOf("alliance_message");
    return line.chattype() == ChatType::SYSTEM_MESSAGE_CHAT ? textOf("chat_system") : nameIn(line);
}

std::string leadOf(const ChatDataPB& line)
{
    std::string lead = valueText(speakerOf(line), "");  // each script has its own colon
    // Drops the spaces that valueText may leave behind the colon when the value is empty. If there
    // is nothing but spaces, find_last_not_of gives npos, npos + 1 is 0, and all of it is erased.
    lead.erase(lead.find_last_not_of(' ') + 1);
    return functionCommon::inOwnDirection(lead);  // or the colon goes to the name's own end, away from the words
}

std::string previewOf(const ChatDataPB& line)
{
    // Red bags of both kinds show one fixed hint in the list, not their greeting or news.
    const bool isRedBag = line.messageid() == Chat_RedPack || line.messageid() == Chat_RedPack_System;
    return isRedBag ? textOf("redbag_chat_tip") : contentOf(line);
}

bool isNews(const ChatDataPB& line)
{
    return line.chattype() == ChatType::SYSTEM_MESSAGE_CHAT || isAllianceNews(line);
}

int faceOf(const ChatDataPB& line)
{
    const std::string& text = line.content();
    // The whole text must be "#" and digits: "#", "#1a" and "#12 hi" are ordinary text.
    if (text.size() < 2 || text.front() != '#' || text.find_first_not_of("0123456789", 1) != std::string::npos)
        return 0;
    const std::int64_t number = numberIn(std::string_view{text}.substr(1));
    // "#47" is the last face and "#48" gives 0. A row of digits too long for numberIn comes back
    // as 0, too, and so stays text.
    return number <= faces ? static_cast<int>(number) : 0;
}

std::optional<tutorial::MapPointPB> placeOf(const ChatDataPB& line)
{
    static constexpr std::array kinds{Chat_Share_City, Chat_Share_Resource, Chat_Share_Monster, Chat_Alliance_BeAttack};
    const std::vector<std::string> fields = fieldsOf(line);
    // Needs all four fields, since the last three are the kingdom, x and y: "7,3,120,45" is
    // kingdom 3 at 120, 45. The first field plays no part here. A coordinate that can't be read
    // becomes 0, not an empty result.
    if (std::ranges::find(kinds, line.messageid()) == kinds.end() || fields.size() < 4)
        return {};
    tutorial::MapPointPB point;
    point.set_kingdom(static_cast<int>(numberIn(fields[1])));
    point.set_x(static_cast<int>(numberIn(fields[2])));
    point.set_y(static_cast<int>(numberIn(fields[3])));
    return point;
}

std::int64_t redBagOf(const ChatDataPB& line)
{
    const std::vector<std::string> fields = fieldsOf(line);
    // A player's red bag has its number in the first field, in front of the greeting; other kinds
    // have it in the second. There a missing field gives 1, while one that is present but
    // unreadable gives 0.
    if (line.messageid() == Chat_RedPack)
        return numberIn(fields[0]);
    return fields.size() > 1 ? numberIn(fields[1]) : 1;
}

std::int64_t battleLetterOf(const ChatDataPB& line)
{
    // The first field exists even in empty content, which gives 0.
    return numberIn(fieldsOf(line)[0]);
}

}
