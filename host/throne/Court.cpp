/*
 * Settles what follows a war for the throne: who gets letters, who speaks, and what a king does
 * whom nobody plays. The end of a war picks the winning alliance and writes to the recent players
 * of the kingdom. Holding court only queues jobs; each one checks when it falls due that its king
 * still reigns, and then confers titles or raises taxes. Those acts are given as ordinary commands
 * in the king's name, and may be refused like those of a player.
 */
#include "host/throne/Court.h"

#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Voices.h"
#include "host/core/Due.h"
#include "host/core/Orders.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/throne/Sites.h"
#include "host/throne/Throne.h"
#include "host/throne/Weeks.h"
#include "proto/AllianceThroneWarPB.pb.h"

#include <array>

using namespace std::chrono_literals;

namespace {

constexpr HostTime lately = 7 * 24h;
// Each kind has eight ids in a row: honours 901 to 908, mockeries 909 to 916.
constexpr int firstHonour = 901, firstMockery = 909, titles = 8;
constexpr int castleForTaxes = 10;
constexpr std::array courtDays{HostTime{10min}, HostTime{42h}, HostTime{114h}};  // titles first, then taxes

// Players who have been here and have such a castle, the best warriors first.
std::vector<PlayerId> subjects(const Request& request, int kingdom, int castle = CastleLevel::opensWorldMap)
{
    std::vector<PlayerId> all;
    // The left join keeps those who never fought; having no kills, they sort last. The id settles
    // ties, so the order is the same each time.
    auto row = request.db().query("SELECT id FROM player LEFT JOIN throne_warrior ON throne_warrior.player = id "
                                  "WHERE zone = ? AND account <> '' AND lastLogin > ? AND EXISTS (SELECT 1 FROM building "
                                  "WHERE building.player = id AND kind % 100 = 0 AND kind <= ? AND lv >= ?) ORDER BY kills DESC, id",
                                  kingdom, (request.now - lately).count(), int{Build_Cate::Build_UD_Castle}, castle);
    while (row.step())
        all.push_back(row.get<PlayerId>(0));
    return all;
}

// A row is enough, even one without kills.
bool hasFought(const Request& request, PlayerId player)
{
    return request.db().query("SELECT 1 FROM throne_warrior WHERE player = ?", player).step();
}

// Sends the command as the king and hands back its result, where raiseTaxes takes 0 for success.
int order(const Request& king, int action, PlayerId subject, int title = 0)
{
    tutorial::AllianceThroneWarPB wish;
    wish.set_playerid(subject);
    wish.set_titleid(title);
    return orders::give(king, CMD_THRONE_WAR_PLAYER_MODULE, action, wish);
}

// Friends and whoever has fought, on whichever side, are honoured. Of those who stayed at home one is laughed at.
void giveTitles(const Request& king, int kingdom)
{
    const std::int64_t own = alliances::of(king.db(), king.player);
    int honours = 0, mockeries = 0;
    for (const PlayerId subject : subjects(king, kingdom)) {
        const bool isHonoured = alliances::of(king.db(), subject) == own || hasFought(king, subject);
        // Each group has its own count, limited to eight honours and one mockery. As subjects come
        // sorted by kills, the best warriors are served first.
        int& given = isHonoured ? honours : mockeries;
        // The week shifts the first title, and the count moves on from there. If the week number
        // is 100, 100 % 8 is 4, so honours start at 905, run to 908 and go on from 901; the
        // mockery is 913. Eight in a row never repeat a title.
        if (given < (isHonoured ? titles : 1))
            order(king, CTS_CONFER_THRONE_WAR_TITLE, subject,
                  (isHonoured ? firstHonour : firstMockery) + static_cast<int>((dayOf(king.now) / 7 + given) % titles));
        ++given;
    }
}

void raiseTaxes(const Request& king, int kingdom)
{
    // Tries one after another until an order succeeds, so one visit of the court taxes at most one
    // player.
    for (const PlayerId subject : subjects(king, kingdom, castleForTaxes))
        if (order(king, CTS_THRONE_WAR_TAX, subject) == 0)
            return;
}

// Somebody else stands for those to whom he speaks.
PlayerId listenerOf(int kingdom, PlayerId king)
{
    // The kingdom must have at least one lord. If the king is the only one, he is his own
    // listener.
    const std::vector<PlayerId> lords = people::lordsOf(kingdom);
    return lords.front() == king ? lords.back() : lords.front();
}

void haveAWord(const Request& request, int kingdom, PlayerId king)
{
    voices::speak(request.about(listenerOf(kingdom, king)), {.occasion = voices::Occasion::KingSpeaks, .lord = king});
}

const DueKind court{HostDueKind::KingHoldsCourt, [](Request& king, const Due& due) {
                        const int kingdom = accounts::zoneOf(king.db(), king.player);
                        // The throne may have changed hands since the job was queued; a former
                        // king does nothing.
                        if (throne::kingOf(king, kingdom) != king.player)
                            return;
                        // The subject is the index into courtDays: 0 is for titles, the later ones
                        // for taxes and a word.
                        if (due.subject == 0)
                            return giveTitles(king, kingdom);
                        raiseTaxes(king, kingdom);
                        haveAWord(king, kingdom, king.player);
                    }};

std::string_view textFor(std::int64_t own, std::int64_t winners, PlayerId reader, PlayerId king)
{
    // The order counts: the king belongs to the winners too, so his own letter is chosen before
    // theirs.
    return king == 0        ? "text_email_throne_empty"
           : king == reader ? "text_email_throne_king"
           : own == winners ? "text_email_throne_ours"
                            : "text_email_throne_theirs";
}

}

namespace throne {

void fightUnseen(Request& request, int kingdom, const Occasion& war)
{
    constexpr int honourOfKeenest = 210;
    const std::int64_t keenest = throne::keenest(request, kingdom, war);
    if (keenest == 0)
        return;
    // Honour and a win are credited in any case, but the throne is taken only in a week in which
    // it is claimed.
    credit(request, kingdom, keenest, honourOfKeenest, 1);
    if (weekOf(request, kingdom, war).isClaimed)
        occupy(request, find(request, kingdom, Thorne::Throne), keenest);
}

void tellEnd(Request& request, int kingdom)
{
    const PlayerId king = kingOf(request, kingdom);
    const std::vector<Place> places = standings(request, kingdom);
    // With a king, his alliance has won. Without one, the alliance first in honour is named, or
    // none if there are no standings.
    const std::int64_t best = king != 0 ? alliances::of(request.db(), king) : places.empty() ? 0 : places.front().aid;
    // If no alliance can be named, neither letters nor words go out.
    const auto alliance = alliances::find(request.db(), best);
    if (!alliance)
        return;
    for (const PlayerId reader : subjects(request, kingdom)) {
        tutorial::Mail letter;
        *letter.mutable_words() = mail::words(textFor(alliances::of(request.db(), reader), best, reader, king),
                                              king != 0 ? players::name(request.about(king)) : alliance->name, {{"alliance", alliance->name}});
        mail::send(request, reader, MessageType::MAIL_THRONE_WAR, std::move(letter));
    }
    if (king == 0)
        return voices::speak(request.about(listenerOf(kingdom, king)), {voices::Occasion::EmptyThrone});
    // A king whom nobody plays speaks to another lord himself; for one who is played, the occasion
    // is the new king.
    if (people::isMadeUp(king))
        haveAWord(request, kingdom, king);
    voices::speak(request.about(king), {voices::Occasion::NewKing});
}

// The request must be that of the king, as the jobs later compare its player with whoever holds
// the throne. Subjects 0, 1 and 2 fall due after 10 minutes, 42 hours and 114 hours.
void holdCourt(const Request& king)
{
    for (std::size_t i = 0; i < courtDays.size(); ++i)
        due::begin(king, HostDueKind::KingHoldsCourt, courtDays[i], static_cast<std::int64_t>(i));
}

}
