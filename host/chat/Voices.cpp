/*
 * Lets lords that nobody plays speak in the chat. An event or a player's line becomes a cue, which
 * speak stores in lord_cue together with a due time; when that comes, speakNow checks the
 * situation again, speechFor picks a line and a lord, and the line is said and remembered in
 * lord_line. These remembered lines are what limits repetition and the number of lines a day. hear
 * keeps the table talker, from which speakNow sees that people are talking among themselves.
 * recall takes a shorter way, without cue or delay, to fill in an evening that has already passed.
 */
#include "host/chat/Voices.h"

#include "app/config/Table.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineChat.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/player/People.h"
#include "app/logic/world/Terrain.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/chat/Chat.h"
#include "host/chat/WallClock.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "host/world/Kingdom.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

using namespace std::chrono_literals;

namespace {

using voices::Cue;
using voices::Occasion;
using voices::Spoken;

constexpr int company = 8;  // so many players of a kingdom have enough of each other
constexpr HostTime week = 7 * 24h, conversation = 1h;
constexpr int linesInTalk = 6, linesAboutPlayer = 3, linesByLord = 2;  // a day

struct PeopleLineRow {
    int Index;
    int Occasion;
    int Lord;  // of the first map; 0: whoever has no lines of his own

    static PeopleLineRow read(const TableRow& row) { return {row.integer("Index"), row.integer("Occasion"), row.integer("Lord")}; }
};

const Table<PeopleLineRow>& peopleLines()
{
    static const Table<PeopleLineRow> table{"L_PeopleLine", &PeopleLineRow::Index};
    return table;
}

// How an occasion is treated. The channel holds only for a cue that names none itself; a rest of
// 0h bars no repetition, and wakes lets a lord speak at night, too.
struct Manner {
    Occasion occasion;
    int channel;
    HostTime rest;  // until it is worth another word about the same player
    bool wakes = false;
    int least = 20, most = 90;  // seconds until somebody speaks
};
constexpr std::array manners{
    Manner{Occasion::Join, ChatType::UNION_CHAT, 0h, true},
    Manner{Occasion::Hello, ChatType::COUNTRY_CHAT, 0h, true},
    Manner{Occasion::Castle, ChatType::COUNTRY_CHAT, 24h},
    Manner{Occasion::Fame, ChatType::COUNTRY_CHAT, 24h},
    Manner{Occasion::Attacked, ChatType::UNION_CHAT, 24h, true, 5, 15},
    Manner{Occasion::Rally, ChatType::UNION_CHAT, 24h, false, 5, 15},
    Manner{Occasion::Home, ChatType::UNION_CHAT, 0h},
    Manner{Occasion::Thanks, ChatType::UNION_CHAT, 3 * 24h},
    Manner{Occasion::Throne, ChatType::COUNTRY_CHAT, 0h},
    Manner{Occasion::Evening, ChatType::COUNTRY_CHAT, 0h},
    Manner{Occasion::Away, ChatType::UNION_CHAT, 0h},
    Manner{Occasion::KingSpeaks, ChatType::COUNTRY_CHAT, 0h},
    Manner{Occasion::NewKing, ChatType::COUNTRY_CHAT, 0h, false, 100, 200},
    Manner{Occasion::EmptyThrone, ChatType::COUNTRY_CHAT, 0h},
    Manner{Occasion::Conqueror, ChatType::COUNTRY_CHAT, 24h},
    Manner{Occasion::Challenge, ChatType::COUNTRY_CHAT, 0h, false, 5, 15},
    Manner{Occasion::Repelled, ChatType::COUNTRY_CHAT, 0h},
    Manner{Occasion::Plundered, ChatType::COUNTRY_CHAT, 0h},
};

const Manner& mannerOf(Occasion occasion)
{
    // An occasion needs a row in manners before anybody may speak of it, since what the search
    // finds is dereferenced as it is. Board has none.
    return *std::ranges::find(manners, occasion, &Manner::occasion);
}

bool isOf(Occasion occasion, const Spoken& spoken)
{
    // lord_line keeps just the number of a line, so its occasion comes from the table. A
    // remembered line that the table no longer has belongs to no occasion.
    const PeopleLineRow* const row = peopleLines().find(spoken.line);
    return row && row->Occasion == static_cast<int>(occasion);
}

std::vector<Spoken> spokenIn(const Request& request, int kingdom)
{
    std::vector<Spoken> spoken;
    // Oldest first: speechFor searches the result from its end to find when a line was last said.
    auto row = request.db().query("SELECT line, talk, lord, player, second FROM lord_line WHERE kingdom = ? AND second > ? ORDER BY second", kingdom,
                                  std::chrono::floor<std::chrono::seconds>(request.now - voices::memory).count());
    while (row.step())
        spoken.push_back({.line = row.get<int>(0),
                          .talk = row.get<std::int64_t>(1),
                          .lord = row.get<PlayerId>(2),
                          .player = row.get<PlayerId>(3),
                          .time = std::chrono::seconds{row.get<std::int64_t>(4)}});
    return spoken;
}

// The number of a kingdom, of an alliance, or of the lord whom somebody talks to.
std::int64_t talkOf(const Request& request, int channel, PlayerId lord)
{
    switch (channel) {
    case ChatType::UNION_CHAT: return alliances::of(request.db(), request.player);
    case ChatType::PERSONAL_CHAT: return lord;
    default: return accounts::zoneOf(request.db(), request.player);
    }
}

// The table talker has one row for each player in a talk, so this counts people, not lines. Ten
// lines by one player make 1 and no conversation; a second writer within the hour makes it one.
bool isConversation(const Request& request, std::int64_t talk)
{
    auto row = request.db().query("SELECT count(*) FROM talker WHERE talk = ? AND second > ?", talk,
                                  std::chrono::floor<std::chrono::seconds>(request.now - conversation).count());
    return row.step() && row.get<int>(0) > 1;
}

// Whether one more word about the player is welcome in this talk.
bool isWelcome(const Request& about, const Manner& manner, std::int64_t talk, const std::vector<Spoken>& spoken)
{
    const std::int64_t today = dayOf(about.now);
    int inTalk = 0, aboutPlayer = 0;
    for (const Spoken& each : spoken) {
        // Where a made-up lord is the subject he merely stands for all, so such lines use up
        // nobody's share. They still count for the talk.
        const bool isAbout = each.player == about.player && !people::isMadeUp(each.player);
        // This comes before the look at the day, because a rest may reach further back: after
        // Thanks, with its three days, a line from the day before yesterday still bars the next
        // one about the same player.
        if (isAbout && each.time + manner.rest > about.now && isOf(manner.occasion, each))
            return false;
        if (dayOf(each.time) != today)
            continue;
        inTalk += each.talk == talk;
        aboutPlayer += isAbout && !isOf(Occasion::Hello, each);
    }
    // Six lines a day fill a talk for every occasion. The three about one player don't limit a
    // Hello, nor does a Hello count among them, so greetings can't use up what may be said about
    // his deeds.
    return inTalk < linesInTalk && (manner.occasion == Occasion::Hello || aboutPlayer < linesAboutPlayer);
}

// Who could say something: not whoever has just spoken here, unless he was asked.
std::vector<PlayerId> speakers(const Request& about, const Cue& cue, std::int64_t talk, const std::vector<Spoken>& spoken)
{
    // A lord named in the cue is the only candidate. Otherwise the talk's number says where to
    // look: in the union chat it is an alliance, elsewhere it is taken for a kingdom.
    std::vector<PlayerId> lords{cue.lord};
    if (cue.lord == 0)
        lords = cue.channel == ChatType::UNION_CHAT ? alliances::lords(about.db(), talk) : people::lordsOf(static_cast<int>(talk));
    std::erase_if(lords, [&](PlayerId lord) {
        // The two lines a day are counted over all talks and hold for a lord who was asked, too.
        // The hour of silence after his last line holds in that same talk only, and not for him
        // who was asked.
        const auto isToday = [&](const Spoken& each) { return each.lord == lord && dayOf(each.time) == dayOf(about.now); };
        const auto isJust = [&](const Spoken& each) { return each.lord == lord && each.talk == talk && each.time + conversation > about.now; };
        return lord == about.player || std::ranges::count_if(spoken, isToday) >= linesByLord ||
               (cue.lord == 0 && std::ranges::any_of(spoken, isJust));
    });
    return lords;
}

// The remainder drops the kingdom, which speechFor gets from the same number by dividing by the
// same constant. What is left after firstLord is compared with the table's Lord.
int indexOf(PlayerId lord)
{
    return static_cast<int>(lord % people::playersOfServer - people::firstLord);
}

// The message carries no finished text but a key and the places to fill in: the name of the player
// it is about and, if the cue has one, the hero. Whoever says it is decided by the request given
// to the chat, not here.
tutorial::ChatDataPB written(const Request& about, const Cue& cue, int line)
{
    tutorial::ChatDataPB said;
    said.set_chattype(cue.channel);
    said.set_messageid(ChatCate::Chat_Text);
    if (cue.channel == ChatType::PERSONAL_CHAT)
        said.set_receiver(about.player);
    auto& words = *said.mutable_words();
    words.set_key(voices::keyOf(line));
    auto* const name = words.add_places();
    name->set_name("name");
    name->set_text(players::name(about));
    if (cue.hero.has_name())
        *words.add_places() = cue.hero;
    return said;
}

void remember(const Request& request, int kingdom, const Spoken& spoken)
{
    // Clears old lines of all kingdoms, not just of this one. The limit is the one spokenIn reads
    // from, so nothing goes that it would still return.
    request.note("DELETE FROM lord_line WHERE second < ?", std::chrono::floor<std::chrono::seconds>(request.now - voices::memory).count());
    request.note("INSERT INTO lord_line (kingdom, line, talk, lord, player, second) VALUES (?, ?, ?, ?, ?, ?)", kingdom, spoken.line, spoken.talk,
                 spoken.lord, spoken.player, std::chrono::floor<std::chrono::seconds>(spoken.time).count());
}

// Depends on the day alone and not on chance, so speakNow and recall agree about the same evening:
// day 300 is answered, 301 and 302 are not, 303 is again.
bool isAnswered(HostTime evening)
{
    constexpr int answered = 3;  // each third
    return wallClock::day(evening) % answered == 0;
}

// Carries out a cue when its time has come. All conditions must be judged now and not when the cue
// was stored, as other lines and players may have come in between.
void speakNow(const Request& about, const Cue& cue)
{
    const Manner& manner = mannerOf(cue.occasion);
    const int kingdom = accounts::zoneOf(about.db(), about.player);
    const std::int64_t talk = talkOf(about, cue.channel, cue.lord);
    // A talk of 0 means that there is no place to speak in, such as the union chat for a player
    // without an alliance. Night ends at seven by the wall clock; a cue that comes due before is
    // dropped, not put off, unless its manner wakes.
    if (talk == 0 || voices::hasCompany(about, kingdom) || isConversation(about, talk) || (!manner.wakes && wallClock::isNight(about.now)))
        return;
    const std::vector<Spoken> spoken = spokenIn(about, kingdom);
    if (!isWelcome(about, manner, talk, spoken))
        return;
    const auto speech = voices::speechFor(about, cue.occasion, speakers(about, cue, talk, spoken), spoken);
    if (!speech)
        return;
    // The lord must exist as a player before a request in his name can speak.
    people::meet(about, speech->lord);
    Request lord = about.about(speech->lord);
    chat::say(lord, written(about, cue, speech->line));
    remember(about, kingdom, {speech->line, talk, speech->lord, about.player, about.now});
    // The answer is a Hello about the lord who has just spoken. As speakers leaves out whoever the
    // line is about, somebody else gives it. A Hello asks for nothing further, so the exchange
    // ends there.
    if (cue.occasion == Occasion::Evening && isAnswered(about.now))
        voices::speak(lord, {.occasion = Occasion::Hello, .channel = cue.channel});
}

const DueKind speaking{HostDueKind::LordSpeaks, [](Request& request, const Due& due) {
                           Cue cue{};
                           {
                               // Reading and deleting are one statement, so a cue is used up even
                               // if speakNow then decides for silence. A cue that is gone already
                               // ends the matter.
                               auto row =
                                   request.db().query("DELETE FROM lord_cue WHERE id = ? RETURNING occasion, channel, lord, hero", due.subject);
                               if (!row.step())
                                   return;
                               cue = {.occasion = static_cast<Occasion>(row.get<int>(0)), .lord = row.get<PlayerId>(2), .channel = row.get<int>(1)};
                               cue.hero.ParseFromString(row.get<std::string>(3));
                               // Runs the statement to its end. The braces then close it before
                               // speakNow begins with its own queries and writes.
                               row.step();
                           }
                           speakNow(request, cue);
                       }};

const Feature voicesFeature{R"(
    CREATE TABLE IF NOT EXISTS lord_cue (
        id INTEGER PRIMARY KEY,
        occasion INTEGER NOT NULL,
        channel INTEGER NOT NULL,
        lord INTEGER NOT NULL,
        hero TEXT NOT NULL);
    CREATE TABLE IF NOT EXISTS lord_line (
        kingdom INTEGER NOT NULL,
        line INTEGER NOT NULL,
        talk INTEGER NOT NULL,
        lord INTEGER NOT NULL,
        player INTEGER NOT NULL,
        second INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS lord_line_second ON lord_line(kingdom, second);
    CREATE TABLE IF NOT EXISTS talker (
        talk INTEGER NOT NULL,
        player INTEGER NOT NULL,
        second INTEGER NOT NULL,
        PRIMARY KEY (talk, player)) WITHOUT ROWID;
)",
                            {}};

// Two cues with a delay drawn for each. The first line is remembered before the second cue is
// looked at, so another lord greets with another line, or nobody does if none is left.
const AllianceJoined newMember{[](Request& request, PlayerId player, std::int64_t) {
    for (int i = 0; i < 2; ++i)
        voices::speak(request.about(player), {Occasion::Join});
}};

const BuildingRisen higherCastle{[](Request& request, ObjectId building, int lv) {
    constexpr int round = 10;
    // Levels 10, 20, 30 and so on count, and only for the castle itself, not for another building
    // that reaches them.
    if (lv % round == 0 && building.ObjectID == BuildingLogic::GetClastInfo(HostCity{request}).id.ObjectID)
        voices::speak(request, {Occasion::Castle});
}};

const DeedListener firstVictory{[](Request& request, const Deed& deed) {
    if (deed.kind != TaskClass::FINISH_COUNT || deed.goods != static_cast<int>(CountedDeed::attackWon))
        return;
    auto row =
        request.db().query("SELECT sum(total) FROM deed WHERE player = ? AND class = ? AND goods = ?", request.player, int{deed.kind}, deed.goods);
    // If the sum of all victories is no more than what this deed adds, there was none before: 1
    // against 1 speaks, 2 against 1 is silent.
    if (row.step() && row.get<double>(0) <= deed.number)
        voices::speak(request, {Occasion::Fame});
}};

} // namespace

namespace voices {

// Only stores the cue and starts its time; whether a line comes of it is decided in speakNow.
void speak(const Request& about, const Cue& cue)
{
    // The occasions where a lord himself may be the subject, be it as the one greeted or in place
    // of everybody. For the others a made-up player is no news, and the cue is dropped.
    constexpr std::array aboutLords{
        Occasion::Evening, Occasion::Throne, Occasion::Hello, Occasion::KingSpeaks, Occasion::NewKing, Occasion::EmptyThrone};
    const bool isAboutLord = std::ranges::count(aboutLords, cue.occasion) > 0;
    if (!about.host().lordsSpeak || (people::isMadeUp(about.player) && !isAboutLord) || hasCompany(about, accounts::zoneOf(about.db(), about.player)))
        return;
    people::meet(about, about.player);  // who stands for all others must exist, too
    const Manner& manner = mannerOf(cue.occasion);
    // The cue is a row and not kept in memory, since the due carries just a number, its id. The
    // channel is settled here: 0 becomes that of the manner.
    const auto id =
        about.db()
            .value<std::int64_t>("INSERT INTO lord_cue (occasion, channel, lord, hero) VALUES (?, ?, ?, ?) RETURNING id",
                                 static_cast<int>(cue.occasion), cue.channel ? cue.channel : manner.channel, cue.lord, cue.hero.SerializeAsString())
            .value();
    due::begin(about, HostDueKind::LordSpeaks, std::chrono::seconds{chance::between(manner.least, manner.most)}, id);
}

// Chooses the line first and then one of the lords who may say it. Gives nothing without lords, or
// when no suitable line is left.
std::optional<Speech> speechFor(const Request& request, Occasion occasion, const std::vector<PlayerId>& lords, const std::vector<Spoken>& spoken)
{
    static const std::set<int> named = [] {
        std::set<int> found;
        for (const PeopleLineRow& row : peopleLines().rows())
            found.insert(row.Lord);
        return found;
    }();
    if (lords.empty())
        return {};
    // The first lord decides for all, so the list must hold lords of one kingdom.
    const int map = zones::mapOf(request.db(), static_cast<int>(lords.front() / people::playersOfServer));
    // Whoever has to say something himself, and has no words of his own for it, takes those of all.
    const auto hasOwnWords = [&](int lord) {
        // Among several lords, one with lines in the table but none for this occasion gets a group
        // without lines and so isn't drawn; others can speak for him. A lord who is alone has
        // nobody to do so and falls back to the common lines under 0.
        return lords.size() > 1 || std::ranges::any_of(peopleLines().rows(), [&](const PeopleLineRow& row) {
                   return row.Occasion == static_cast<int>(occasion) && row.Lord == lord;
               });
    };
    // On the first map, if lord 3 has lines of his own and 5 and 9 have none, this becomes 3: {3}
    // and 0: {5, 9}. On other maps all lords share group 0.
    std::map<int, std::vector<PlayerId>> voices;  // by the table's Lord
    for (const PlayerId lord : lords)
        voices[map == Terrain::firstMap && named.contains(indexOf(lord)) && hasOwnWords(indexOf(lord)) ? indexOf(lord) : 0].push_back(lord);
    // Lines for the occasion that one of the groups may say, parted by whether they are among
    // those already spoken.
    std::vector<int> fresh, known;
    for (const PeopleLineRow& row : peopleLines().rows())
        if (row.Occasion == static_cast<int>(occasion) && voices.contains(row.Lord))
            (std::ranges::count(spoken, row.Index, &Spoken::line) ? known : fresh).push_back(row.Index);
    const auto drawn = [](const auto& all) { return all[std::size_t(chance::between(0, static_cast<int>(all.size()) - 1))]; };
    int line = 0;
    // Without a fresh line other occasions pass in silence, but a Hello repeats one. The search
    // runs from the newest entry: with A said on days 1 and 9 and B on day 4, A counts as day 9
    // and B is taken.
    if (!fresh.empty())
        line = drawn(fresh);
    else if (occasion == Occasion::Hello && !known.empty())  // an answer is due all the same: what was said longest ago
        line = std::ranges::min(known, {}, [&](int each) { return std::ranges::find(spoken.rbegin(), spoken.rend(), each, &Spoken::line)->time; });
    // 0 means that nothing was found, so the table can't use 0 as the number of a line.
    if (line == 0)
        return {};
    // The speaker comes from the group the line belongs to, so a lord's own words aren't put into
    // another's mouth. The group exists, as only lines of existing groups were collected.
    return Speech{line, drawn(voices.at(peopleLines().find(line)->Lord))};
}

std::string keyOf(int line)
{
    return "lord_line_" + std::to_string(line);
}

bool hasCompany(const Request& request, int kingdom)
{
    // The inner limit ends the search at the ninth player, when the answer is certain. Eight who
    // logged in within the week still leave room for the lords.
    auto row = request.db().query("SELECT count(*) FROM (SELECT 1 FROM player WHERE zone = ? AND account <> '' AND lastLogin > ? LIMIT ?)", kingdom,
                                  (request.now - week).count(), company + 1);
    return row.step() && row.get<int>(0) > company;
}

// Writes at most two lines with times of that evening, directly into the chat and without the
// checks of speakNow. The kingdom must have lords once it is founded, as the first of them is used
// at once.
void recall(const Request& newcomer, HostTime evening)
{
    const int kingdom = accounts::zoneOf(newcomer.db(), newcomer.player);
    if (!newcomer.host().lordsSpeak || hasCompany(newcomer, kingdom) ||
        wallClock::day(chat::lastMoment(newcomer, kingdom)) >= wallClock::day(evening))
        return;
    kingdom::found(newcomer, kingdom);  // or nobody lives there yet
    std::vector<PlayerId> lords = people::lordsOf(kingdom);
    PlayerId first = lords.front();  // stands for all others, and so must exist, too
    people::meet(newcomer, first);
    const auto say = [&](Occasion occasion, HostTime time) {
        // The spoken lines are read anew at each call, so that the answer already knows the
        // evening's line.
        const auto speech = speechFor(newcomer, occasion, lords, spokenIn(newcomer, kingdom));
        if (!speech)
            return;
        people::meet(newcomer, speech->lord);
        const Cue cue{.occasion = occasion, .channel = ChatType::COUNTRY_CHAT};
        chat::recall(newcomer.about(speech->lord), written(newcomer.about(first), cue, speech->line), time);
        remember(newcomer, kingdom, {speech->line, kingdom, speech->lord, first, time});
        // Whoever spoke becomes the subject of the next line and leaves the list, so the answer is
        // addressed to him and comes from another lord.
        first = speech->lord;
        std::erase(lords, first);
    };
    say(Occasion::Evening, evening);
    if (isAnswered(evening))
        say(Occasion::Hello, evening + 1min);
}

// Notes each line in a talk that concerns lords, answered or not, because isConversation depends
// on the time of the latest one. Private talk between two real players is passed over.
void hear(const Request& writer, const tutorial::ChatDataPB& line)
{
    const bool isPrivate = line.chattype() == ChatType::PERSONAL_CHAT;
    if (!writer.host().lordsSpeak || (isPrivate && !people::isMadeUp(line.receiver())))
        return;
    const std::int64_t talk = talkOf(writer, line.chattype(), line.receiver());
    std::int64_t lastDay = 0;
    // Must be read before the row is replaced below, which overwrites the time of the previous
    // line.
    if (auto row = writer.db().query("SELECT second FROM talker WHERE talk = ? AND player = ?", talk, writer.player); row.step())
        lastDay = dayOf(std::chrono::seconds{row.get<std::int64_t>(0)});
    writer.note("INSERT OR REPLACE INTO talker (talk, player, second) VALUES (?, ?, ?)", talk, writer.player,
                std::chrono::floor<std::chrono::seconds>(writer.now).count());
    // The day here is that of dayOf and not of the wall clock. A second line on the same day gets
    // no answer; the first one on the next day does.
    if (lastDay == dayOf(writer.now))
        return;
    // In a private talk the lord who was written to answers himself; elsewhere 0 leaves it open
    // who does.
    const Cue answer{.occasion = Occasion::Hello, .lord = isPrivate ? line.receiver() : 0, .channel = line.chattype()};
    speak(writer, answer);
    // Where several can hear, a third of the first lines get two cues. A private talk has one lord
    // only, who would answer himself twice.
    constexpr double secondAnswer = 1.0 / 3;
    if (!isPrivate && chance::happens(secondAnswer))
        speak(writer, answer);
}

}
