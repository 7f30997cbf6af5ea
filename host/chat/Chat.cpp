/*
 * Carries talk from speakers to readers and remembers it for those who come later. A line from a
 * client is rebuilt from a few of its fields, checked, measured against the speaker's pace and
 * only then said. News made by the host skips the check of kinds but has a limit of its own.
 * Saying a line fills in the speaker, gives it a moment, stores it under its room and sends it to
 * the readers. On entry the stored lines are read back, as far as the time when the player left
 * demands.
 */
#include "host/chat/Chat.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "app/logic/chat/ChatRules.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Voices.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "host/player/Players.h"
#include "host/player/Writing.h"
#include "host/shop/Shops.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

using namespace std::chrono_literals;

// Every line has a moment of its own among all that a reader can see, since clients know by it what is new to them. A room is
// a kingdom, with the talk of its alliances, or all private talk of one player.
namespace {

using tutorial::ChatDataPB;

// Who enters is told the last lines, and all that was said while he was away, if it isn't more than a person can read.
constexpr int publicLines = 200, privateLines = 100, missedLines = 1000;
constexpr auto lifetime = std::chrono::days{365};  // of talks to which nobody comes back

constexpr std::array feastPictures{7030, 7032};  // lines of those who wear them are adorned

constexpr int linesInAMinute = 24;
constexpr auto silence = 120s;

std::string timeText(HostTime time)
{
    return due::info(time, time, time).begintime();
}

// Usually the present, but never the moment of an older line: if the last one was said at 5000 ms
// and it is still 5000, the new one gets 5001.
HostTime nextMoment(const Request& request, std::int64_t room)
{
    return std::max(request.now, chat::lastMoment(request, room) + 1ms);
}

// Text and number must name the same moment, so both are set only here.
void setMoment(ChatDataPB& line, HostTime moment)
{
    line.set_sendtime(timeText(moment));
    line.set_moment(moment.count());
}

// What is too much to be told to anybody, however long he was away. A few at a time, since all must be looked at.
void forgetSurplus(const Request& request, std::int64_t room, std::int64_t alliance)
{
    constexpr std::int64_t atOnce = 50;
    auto count = request.db().query("SELECT count(*) FROM chat_line WHERE room = ? AND aid = ?", room, alliance);
    // Nothing is deleted below 1050 lines, so the costly look at all of them is not needed for
    // each new line.
    if (!count.step() || count.get<std::int64_t>(0) < missedLines + atOnce)
        return;
    std::vector<writing::Entry> lines;
    // Oldest first, with the writers, from which the lines to give up are chosen.
    for (const auto& [id, writer] : rows<std::int64_t, PlayerId>(
             request, "SELECT id, writer FROM chat_line WHERE room = ? AND aid = ? ORDER BY second, thousandth", room, alliance))
        lines.push_back({id, writer});
    for (const std::int64_t id : writing::surplus(lines, missedLines))
        request.note("DELETE FROM chat_line WHERE id = ?", id);
}

// The line needs its moment before it comes here: 12345 ms are stored as second 12 and thousandth
// 345. Only alliance talk is stored with an alliance. Everything else gets 0, even if the speaker
// has one, and that is how public talk is found again.
void keep(const Request& request, std::int64_t room, const ChatDataPB& line)
{
    const std::int64_t alliance = line.chattype() == ChatType::UNION_CHAT ? line.allianceid() : 0;
    request.note("INSERT INTO chat_line (room, second, thousandth, aid, writer, line) VALUES (?, ?, ?, ?, ?, ?)", room, line.moment() / 1000,
                 line.moment() % 1000, alliance, line.playerid(), line.SerializeAsString());
    forgetSurplus(request, room, alliance);
}

// The result and the channel stand as single bytes before the line itself. With `isSaid` false the
// same message tells a speaker that his line wasn't accepted.
void tell(const Request& request, PlayerId reader, const ChatDataPB& line, bool isSaid = true)
{
    CommandMessage message{CMD_GAME_CHAT, answerOf(CTS_USER_CHAT_PB), reader};
    message.WriteByte(isSaid ? ActionBack::ACTION_BACK_SUCCESS : ActionBack::ACTION_BACK_FAILED);
    message.WriteByte(static_cast<std::uint8_t>(line.chattype()));
    message.WritePb(line);
    request.about(reader).send(std::move(message));
}

// What readers see of the speaker, whatever his client says.
void introduceSpeaker(const Request& request, ChatDataPB& line)
{
    line.set_playerid(request.player);
    // Someone who isn't a known player speaks with his number alone.
    if (!players::exists(request.db(), request.player))
        return;
    const tutorial::NotityPlayerPB player = players::record(request);
    line.set_name(player.playername());
    line.set_viplevel(player.viplv());
    line.set_vipactivation(player.vipbuff() != 0);
    line.set_iconid(player.icon());
    line.set_iconframe(player.iconframe());
    line.set_throneid(player.thronetitleid());
    line.set_bubble(std::ranges::count(feastPictures, player.icon()) > 0 ? int{Bubble::Ramadan} : 0);
    line.set_diamondsum(player.diamondsum());
    line.set_diamondranking(player.currank());
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    // Before a name stands the alliance's tag, as everywhere. News and calls for members name it in full.
    const bool isNamed = line.chattype() == ChatType::MARQUEE_CHAT || line.messageid() == ChatCate::Chat_Recruit_Send;
    line.set_alliancename(!alliance ? std::string{} : isNamed ? player.alliancename() : player.alliancetay());
    line.set_alliancepost(alliance ? alliances::post(request.db(), request.player) : 0);
    // An alliance already named by the caller stays, so news can be addressed to one. Otherwise it
    // is the speaker's own, or still 0 if he has none.
    if (line.allianceid() == 0)
        line.set_allianceid(alliance);
}

void sayPrivately(const Request& request, ChatDataPB line)
{
    // Each talker keeps a copy in his own room. A made-up receiver has no room, so then only the
    // speaker's is used. The set also keeps a line from being stored twice if both are the same
    // player.
    std::set<PlayerId> talkers{request.player};
    if (!people::isMadeUp(line.receiver()))
        talkers.insert(line.receiver());
    // Both copies share one moment, which has to be new in each room. If the rooms end at 7000 and
    // 9000 ms and it is now 8000, both get 9001.
    HostTime moment{};
    for (const PlayerId player : talkers)
        moment = std::max(moment, nextMoment(request, player));
    setMoment(line, moment);
    for (const PlayerId player : talkers) {
        keep(request, player, line);
        tell(request, player, line);
    }
}

// A client shows the news of the marquee as soon as it hears them, so told again at each entry they would run for ever.
bool isRemembered(const ChatDataPB& line)
{
    // Of the marquee's lines only those cried by players are kept. Elsewhere all are kept but the
    // greeting of a king.
    if (line.chattype() == ChatType::MARQUEE_CHAT)
        return line.messageid() == ChatCate::Chat_Player_Send;
    return line.messageid() != ChatCate::Chat_Throne_King_Login;
}

void sayInPublic(const Request& request, ChatDataPB line, int kingdom)
{
    // Even a line that isn't kept gets a moment after the last stored one, so that readers take it
    // for new.
    setMoment(line, nextMoment(request, kingdom));
    if (isRemembered(line))
        keep(request, kingdom, line);
    else if (request.host().now() - request.now > 1min)
        return;  // a world that has rested catches up: nobody greets the kings of past weeks
    // Readers who are away get nothing now. They find the line in the memory when they enter, if
    // it was kept.
    for (const PlayerId reader :
         line.chattype() == ChatType::UNION_CHAT ? alliances::members(request.db(), line.allianceid()) : accounts::playersIn(request.db(), kingdom))
        if (request.host().isOnline(reader))
            tell(request, reader, line);
}

void tellSilence(Request& request, int channel, HostTime begin, HostTime end)
{
    CommandMessage message{CMD_GAME_CHAT, STC_USER_CHATBAN, request.player};
    message.WriteByte(ActionBack::ACTION_BACK_FAILED);
    message.WriteByte(static_cast<std::uint8_t>(channel));
    message.WriteInt(static_cast<std::int32_t>(request.player));
    message.WriteString(players::name(request));
    message.WriteString(timeText(begin));
    message.WriteString(timeText(end));
    request.send(std::move(message));
}

// What he has said, and what was told about him, since a minute began.
struct Pace {
    HostTime minute{}, silentUntil{};
    int lines = 0, news = 0;
};

// Only reads. Once the minute is over the counts start again from zero, but a silence is carried
// over, as it can last longer than the minute.
Pace paceOf(const Request& request)
{
    Pace pace{.minute = request.now};
    auto row = request.db().query("SELECT minute, silentUntil, lines, news FROM chat_pace WHERE player = ?", request.player);
    if (!row.step())
        return pace;
    pace.silentUntil = row.get<HostTime>(1);
    if (const auto minute = row.get<HostTime>(0); request.now - minute < 1min)
        return {minute, pace.silentUntil, row.get<int>(2), row.get<int>(3)};
    return pace;
}

void keep(const Request& request, const Pace& pace)
{
    request.note("INSERT OR REPLACE INTO chat_pace (player, minute, silentUntil, lines, news) VALUES (?, ?, ?, ?, ?)", request.player,
                 pace.minute.count(), pace.silentUntil.count(), pace.lines, pace.news);
}

// Nobody is worth more news than he could say himself.
bool isOldNews(const Request& about)
{
    // Counted apart from what the player says himself. The 25th piece of news within a minute is
    // held back, and that isn't stored, so the count stays at 24 until a new minute begins.
    Pace pace = paceOf(about);
    if (++pace.news > linesInAMinute)
        return true;
    keep(about, pace);
    return false;
}

bool isPossible(const Request& request, const ChatDataPB& line)
{
    switch (line.chattype()) {
    case ChatType::COUNTRY_CHAT: return true;
    case ChatType::UNION_CHAT: return alliances::of(request.db(), request.player) != 0;
    case ChatType::PERSONAL_CHAT: return line.receiver() != request.player && players::exists(request.db(), line.receiver());
    default: return false;
    }
}

// The client's word counts for channel, kind, receiver and text, and for nothing else.
void write(Request& request, CommandMessage& message)
{
    const int channel = message.ReadByte();
    ChatDataPB wish;
    message.ReadPb(wish);
    // Begun empty, so whatever else the client sent, such as a name or an alliance, is dropped.
    ChatDataPB line;
    line.set_chattype(channel);
    line.set_messageid(wish.messageid());
    line.set_receiver(wish.receiver());
    line.set_content(wish.content());
    const auto& kinds = ChatKind::all();
    const auto kind = std::ranges::find(kinds, wish.messageid(), &ChatKind::kind);
    // The order matters: the kind's own check comes last, since it may rewrite the line, and a
    // kind that isn't registered ends the test before it.
    const bool isGood = HostCity{request}.castleLevel() >= ChatRules::speakingCastle && isPossible(request, line) && kind != kinds.end() &&
                        (*kind)->check(request, line);
    // Asking about silence also counts the line, so it is done only for good ones. A bad line
    // costs nothing of the speaker's pace and just goes back to him as failed.
    if (isGood && !chat::isSilenced(request, channel)) {
        chat::say(request, line);
        voices::hear(request, line);
    } else
        tell(request, request.player, line, false);
    request.markAnswered();  // he hears his own line as everybody does
}

// Changes the line in place, so what is later said is the text as the rules leave it. If nothing
// remains, the line is turned down.
bool isText(Request&, ChatDataPB& line)
{
    line.set_content(ChatRules::heard(line.content()));
    return !line.content().empty();
}
const ChatKind text{ChatCate::Chat_Text, isText};

// What the herald is paid with, and what he then does. A shop's good is bought and used at once.
int payHerald(Request& request, int good)
{
    // Fireworks are themselves the good that is used up. For anything else a horn is, and the good
    // is passed along with it.
    if (good == SpecialItem::FIREWORLKS)
        return shops::useUp(request, SpecialItem::FIREWORLKS);
    return shops::useUp(request, GoodsID::MarqueeHorn, good);
}

// Payment comes after all other tests, so a refused cry costs nothing. The steps rely on a refusal
// ending the request at once.
void cry(Request& request, const ChatDataPB& wish)
{
    ChatDataPB line;
    line.set_content(ChatRules::heard(wish.content()));
    if (line.content().empty())
        request.refuse(ErrDefine::Err_Text_Length);
    if (HostCity{request}.castleLevel() < ChatRules::heraldCastle)
        request.refuse(ErrDefine::Err_CanNot_Receive);
    if (const int err = payHerald(request, wish.actionback()))
        request.refuse(err);
    request.reply(ChatDataPB{});
    line.set_chattype(ChatType::MARQUEE_CHAT);
    // The good that was paid decides the kind, and the kind decides whether the cry is remembered:
    // fireworks are not.
    line.set_messageid(wish.actionback() == SpecialItem::FIREWORLKS ? ChatCate::Chat_Fireworks : ChatCate::Chat_Player_Send);
    chat::say(request, line);
}

// Reads from the newest line backwards and stops when there are enough lines and the next is older
// than the player's last visit. With 200 as the least, 350 missed lines are all returned, while 20
// missed ones are filled up to 200 with older talk. The query itself ends at 1000.
std::vector<ChatDataPB> lastLines(const Request& request, std::int64_t room, std::int64_t alliance, int least)
{
    // Someone who has never left has 0 here, so no line is too old and only the limit of the query
    // ends the reading.
    const std::int64_t missedSince = request.db().value<std::int64_t>("SELECT second FROM chat_left WHERE player = ?", request.player).value_or(0);
    std::vector<ChatDataPB> lines;
    auto row =
        request.db().query("SELECT line, second, thousandth FROM chat_line WHERE room = ? AND aid = ? ORDER BY second DESC, thousandth DESC LIMIT ?",
                           room, alliance, missedLines);
    while (row.step() && (std::ssize(lines) < least || row.get<std::int64_t>(1) >= missedSince)) {
        lines.emplace_back().ParseFromString(row.get<std::string>(0));
        // The columns give the moment by which lines are ordered, so it is taken from them and not
        // from the stored line.
        lines.back().set_moment(row.get<std::int64_t>(1) * 1000 + row.get<std::int64_t>(2));
    }
    // Clients are told the oldest first.
    std::ranges::reverse(lines);
    return lines;
}

void tellLines(Request& request, const std::vector<ChatDataPB>& lines)
{
    tutorial::ChatDataListPB list;
    for (const ChatDataPB& line : lines)
        *list.add_chatdatalist() = line;
    CommandMessage message = request.emptyAnswer();
    message.WriteByte(ActionBack::ACTION_BACK_SUCCESS);
    message.WriteInt(list.chatdatalist_size());
    message.WritePb(list);
    request.reply(std::move(message));
}

void fail(CommandMessage& answer, int)
{
    answer.WriteByte(ActionBack::ACTION_BACK_FAILED);
}

void publicMemory(Request& request, CommandMessage&)
{
    // Clears old lines in all rooms, not just in this player's, since nobody may ever come back to
    // some of them.
    request.db().run("DELETE FROM chat_line WHERE second < ?", std::chrono::floor<std::chrono::seconds>(request.now - lifetime).count());
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    std::vector<ChatDataPB> lines = lastLines(request, kingdom, 0, publicLines);
    // Alliance talk is fetched apart from public talk, so a lively kingdom can't push it out.
    // Sorting by moment then mixes the two, which is clear-cut because both are in the kingdom's
    // room and no moment there is used twice.
    if (const std::int64_t alliance = alliances::of(request.db(), request.player)) {
        std::ranges::move(lastLines(request, kingdom, alliance, publicLines), std::back_inserter(lines));
        std::ranges::sort(lines, {}, &ChatDataPB::moment);
    }
    tellLines(request, lines);
}

void privateMemory(Request& request, CommandMessage&)
{
    const std::vector<ChatDataPB> lines = lastLines(request, request.player, 0, privateLines);
    std::set<PlayerId> partners;
    // The partner is whoever of the two isn't the player himself: the receiver of his own lines,
    // the writer of the others.
    for (const ChatDataPB& line : lines)
        partners.insert(line.playerid() == request.player ? line.receiver() : line.playerid());
    // Partners are introduced before the lines that name them are sent.
    players::introduce(request, std::vector<PlayerId>{partners.begin(), partners.end()});
    tellLines(request, lines);
}

// The unique index guards the rule of one moment for each room, across public and alliance talk
// alike. A line stored with a moment already in use there would break it, so a moment has to be
// taken from the last one in the room.
const Feature chatFeature{
    R"(
    CREATE TABLE IF NOT EXISTS chat_line (
        id INTEGER PRIMARY KEY,
        room INTEGER NOT NULL,
        second INTEGER NOT NULL,
        thousandth INTEGER NOT NULL,
        aid INTEGER NOT NULL,
        writer INTEGER NOT NULL DEFAULT 0,
        line TEXT NOT NULL);
    CREATE UNIQUE INDEX IF NOT EXISTS chat_line_moment ON chat_line(room, second, thousandth);
    CREATE INDEX IF NOT EXISTS chat_line_alliance ON chat_line(room, aid, second, thousandth);
    CREATE INDEX IF NOT EXISTS chat_line_second ON chat_line(second);
    CREATE TABLE IF NOT EXISTS chat_left (player INTEGER PRIMARY KEY, second INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS chat_pace (
        player INTEGER PRIMARY KEY,
        minute INTEGER NOT NULL,
        lines INTEGER NOT NULL,
        news INTEGER NOT NULL DEFAULT 0,
        silentUntil INTEGER NOT NULL);
)",
    {{{CMD_GAME_CHAT, CTS_USER_CHAT_PB}, handleRaw(write, fail)},
     {{CMD_EVENT_MODULE, CTS_REQUEST_SENDMARQUEE}, handle(cry)},
     {{CMD_CHAT_MODULE, CTS_CHAT_CACHE_PB}, handleRaw(publicMemory, fail)},
     {{CMD_CHAT_MODULE, CTS_PERSONCHAT_CACHE}, handleRaw(privateMemory, fail)}}};

// Once each line had a whole second.
const WorldChange moments{"2027-01-01 lines share seconds", "DROP INDEX IF EXISTS chat_line_room;"};

// The second stored here is what the next entry measures missed lines by.
const PlayerLeft leaves{[](Request& request) {
    request.db().run("INSERT OR REPLACE INTO chat_left (player, second) VALUES (?, ?)", request.player,
                     std::chrono::floor<std::chrono::seconds>(request.now).count());
}};

} // namespace

namespace chat {

// Whoever says too much in a minute is silent for the next two.
bool isSilenced(Request& request, int channel)
{
    // Each question counts as one line said, so it may be asked just once for each. The 25th line
    // within a minute sets the silence to 120 seconds from now. While it lasts nothing is counted
    // and it isn't prolonged. By its end the minute is over as well, so the count begins anew.
    Pace pace = paceOf(request);
    if (pace.silentUntil <= request.now) {
        pace.silentUntil = ++pace.lines > linesInAMinute ? request.now + silence : HostTime{};
        keep(request, pace);
    }
    if (pace.silentUntil <= request.now)
        return false;
    // Only the end is stored. The beginning is worked back from the fixed length.
    tellSilence(request, channel, pace.silentUntil - silence, pace.silentUntil);
    return true;
}

// The content begins with the player's number, followed by the fields after commas: player 17 with
// the fields 8 and 2 gives "17,8,2".
void announce(Request& about, int channel, int kind, const std::vector<std::string>& fields)
{
    if (isOldNews(about))
        return;
    ChatDataPB line;
    line.set_chattype(channel);
    line.set_messageid(kind);
    std::string content = std::to_string(about.player);
    for (const std::string& field : fields)
        content += "," + field;
    line.set_content(content);
    say(about, line);
}

void praise(Request& about, int kind, int object, std::int64_t number)
{
    static const std::map<int, int> leastColours{
        {ChatCate::MergeGemstone, Colors::PURPLE}, {ChatCate::MergeMaterial, Colors::PURPLE}, {ChatCate::MergeEquipment, Colors::BLUE},
        {ChatCate::GatherMaterial, Colors::BLUE},  {ChatCate::KillSaveGem, Colors::BLUE},     {ChatCate::OpenMaterial, Colors::PURPLE},
        {ChatCate::OpenGem, Colors::PURPLE},       {ChatCate::CompleteQuest, Colors::PURPLE},
    };
    // A kind that isn't in the table is announced for every object. For one that is, the object
    // must have a known range of at least the colour given there.
    const auto least = leastColours.find(kind);
    const ItemRange* const range = ItemLibClassify::GetRangeOID(object);
    if (least == leastColours.end() || (range && range->color >= least->second))
        announce(about, ChatType::SYSTEM_MESSAGE_CHAT, kind, {std::to_string(object), std::to_string(number)});
}

void say(Request& request, ChatDataPB line, int kingdom)
{
    // Must come first, as it fills in the alliance that the next test and the choice of readers
    // depend on.
    introduceSpeaker(request, line);
    if (line.chattype() == ChatType::UNION_CHAT && line.allianceid() == 0)
        return;  // he has no friends who could hear it
    // Without a kingdom given, the line goes to the speaker's own.
    if (line.chattype() != ChatType::PERSONAL_CHAT)
        return sayInPublic(request, std::move(line), kingdom ? kingdom : accounts::zoneOf(request.db(), request.player));
    line.set_receivername(players::name(request.about(line.receiver())));
    sayPrivately(request, std::move(line));
}

// Puts a line into the kingdom's memory without sending it to anybody. The wished moment is kept
// only if it lies after the last line there, otherwise the line follows that one by a millisecond.
void recall(const Request& speaker, ChatDataPB line, HostTime moment)
{
    const int kingdom = accounts::zoneOf(speaker.db(), speaker.player);
    introduceSpeaker(speaker, line);
    setMoment(line, std::max(moment, lastMoment(speaker, kingdom) + 1ms));
    keep(speaker, kingdom, line);
}

// An empty room gives time zero, so the first line there gets the present moment.
HostTime lastMoment(const Request& request, std::int64_t room)
{
    return request.db()
        .value<HostTime>("SELECT second * 1000 + thousandth FROM chat_line WHERE room = ? ORDER BY second DESC, thousandth DESC LIMIT 1", room)
        .value_or(HostTime{});
}

}
