/*
 * Runs the world in turns: farewells, guests to be sent away, ended things, new days and messages
 * are worked off inside one database transaction. The single steps go through attempt, which gives
 * them a savepoint and a Turn that gathers their changes and messages. Messages wait in outgoing_
 * until finish has committed, so that no client hears of what the database doesn't hold. If the
 * disk fails, forgetTurn drops the messages and ends the conversations of those who took part. A
 * guest has an entry in sessions_ from his first message on, but a player is in online_ only after
 * enter.
 */
#include "host/core/Host.h"

#include "app/config/Certain.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/globalcmd.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Gatekeeper.h"
#include "host/core/Goods.h"
#include "host/core/LastHour.h"
#include "host/core/Tables.h"
#include "proto/LoginPB.pb.h"

#include <google/protobuf/stubs/logging.h>

#include <algorithm>
#include <ctime>

using namespace std::chrono_literals;

namespace {

// A crowd of things that ended while the host was away is worked off in pieces, so that it answers meanwhile.
constexpr int mostDueAtOnce = 50;
// Looked at only between two steps, so a single long step still runs to its end.
constexpr std::chrono::milliseconds longestTurn{10};
// Stands in nextDue_ for "nothing will end". An empty nextDue_ means that it isn't known, and
// makes the next turn look it up.
constexpr HostTime never = HostTime::max();

// At midnight, each second: in a full world their games' questions take a quarter of its time until all have a new day.
constexpr std::size_t newDaysAtOnce = 10;

// New players of one address: a whole class at once.
constexpr double newcomersAtOnce = 50;
// Twenty an hour, or one every three minutes.
constexpr double newcomersPerSecond = 20.0 / 3600;

// Listeners may touch others, who then hear of the end of the turn as well.
void endTurn(Turn& turn)
{
    // The inner loop walks over a copy, since listeners may add players. If player 1's listener
    // touches player 2, the first round tells 1, the sizes 1 and 2 differ, and a second round
    // skips 1 and tells 2. Nobody is told twice, so this ends once no new players are added.
    std::set<PlayerId> told;
    while (told.size() < turn.players.size())
        for (const PlayerId player : std::set{turn.players}) {
            if (!told.insert(player).second)
                continue;
            Request request{turn, player};
            for (const TurnEnd* end : TurnEnd::all())
                end->tell(request);
        }
    // These come after the last TurnEnd listener, and so see what those have changed.
    for (const PlayerId player : turn.players) {
        Request request{turn, player};
        for (const TurnSettled* listener : TurnSettled::all())
            listener->tell(request);
    }
}

// Goods go out before parts. Telling a part may change goods or add parts, so after each part the
// goods are emptied again, until neither is left.
void tellAll(Turn& turn)
{
    while (!turn.goods.empty() || !turn.parts.empty()) {
        while (!turn.goods.empty())
            Request{turn, turn.goods.begin()->first}.sendGoods();
        if (turn.parts.empty())
            return;
        // Taken out before it is told, so that a part entered anew meanwhile is kept for a later
        // round.
        auto part = turn.parts.extract(turn.parts.begin());
        Request request{turn, part.key().first};
        part.mapped().tell(request, part.mapped().content);
    }
}

// Of each name that is no text, and a stranger's message has room for thousands.
void logFault(google::protobuf::LogLevel, const char*, int, const std::string& fault)
{
    engine::logWarning("{}", fault);
}

// Of the processor. What others on this machine take of it is no guest's fault.
engine::Duration ownTime()
{
    // The clock counts for the calling thread, so only the difference between two readings on the
    // same thread says anything.
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds{time.tv_sec} + std::chrono::nanoseconds{time.tv_nsec};
}

} // namespace

// The caller must keep the lock for as long as the world is open. A null result is no failure: a
// world in memory can't be opened by anybody else.
std::unique_ptr<engine::FileLock> lockWorld(const std::filesystem::path& world)
{
    if (world == ":memory:")
        return nullptr;
    // Beside the world: to open and close its own file would end the locks of the database.
    std::filesystem::path file = world;
    // For "a.db" the lock is "a.db.lock". Only a lock held by another is turned into the message
    // below; other errors pass through as they are.
    try {
        return std::make_unique<engine::FileLock>(file += ".lock");
    } catch (const engine::FileInUse&) {
        throw std::runtime_error("Realm is already open with the world " + world.string());
    }
}

Host::Host(const std::filesystem::path& world, const engine::Scheduler& scheduler) : db_(world), scheduler_(scheduler)
{
    google::protobuf::SetLogHandler(logFault);
    tables::prepare(db_);
    std::set<int> questions;
    for (const Feature* feature : Feature::all())
        for (const auto& [key, handler] : feature->answers) {
            // A question belongs to one feature. A second entry for the same pair stops the start,
            // as otherwise the order of features would decide who answers.
            const auto [entry, isNew] = answers_.emplace(key, handler);
            if (!isNew)
                throw std::logic_error{fmt::format("two features answer ({}, {})", key.first, key.second)};
            // What a form leaves at 0 is filled in from the question: the same group, and the
            // number that answerOf gives.
            AnswerForm& form = entry->second.form;
            if (form.group == 0)
                form.group = key.first;
            if (form.action == 0)
                form.action = answerOf(key.second);
            questions.insert(key.second);
        }
    // This needs the questions of all features, so it can't be done in the loop above. Groups
    // don't matter here: a number used for a question in one group can't be an answer's in
    // another.
    for (const int question : questions)
        if (questions.contains(answerOf(question)))
            throw std::logic_error{fmt::format("the question {} has the number of an answer", answerOf(question))};
    nextDue_ = due::next(db_);
    chance::load(db_);
}

Host::~Host() = default;

HostTime Host::now() const
{
    const engine::Clock& clock = scheduler_.clock();
    return date_.at(std::chrono::duration_cast<HostTime>(clock.wall().time_since_epoch()), clock.now(), followedJump);
}

HostTime Host::reckoned() const
{
    // While something is overdue, the world's time stands still at its end. If it is 12:10 and
    // something that ended at 12:00 is still waiting, requests run at 12:00, so none of them sees
    // a time past an end that hasn't been worked off.
    return nextDue_ ? std::min(now(), *nextDue_) : now();
}

// True means that more work is waiting already. After a failure of the disk it is false, and turns
// rest until restsUntil_.
bool Host::update()
{
    if (scheduler_.now() < restsUntil_)
        return false;
    try {
        turn();
    } catch (const engine::DiskError& error) {
        forgetTurn(error);
        return false;
    }
    return server_.hasMore() || (nextDue_ && *nextDue_ <= now());
}

void Host::turn()
{
    // By the real clock, whatever time the world has: others wait meanwhile.
    const auto begin = std::chrono::steady_clock::now();
    const auto isLate = [begin] { return std::chrono::steady_clock::now() - begin > longestTurn; };

    server_.update(scheduler_.now());
    // Taken before the transaction is opened, so that an idle turn needs none.
    auto event = server_.next();
    std::vector<Guest> unwanted;
    std::vector<PlayerId> ofYesterday;
    if (scheduler_.now() - lastLookRound_ >= 1s) {
        lastLookRound_ = scheduler_.now();
        unwanted = unwantedGuests();
        ofYesterday = nextOfYesterday();
        // Forces a transaction and a fresh look into the table of ends at each of these rounds, so
        // that an end entered by somebody else is noticed too.
        nextDue_.reset();
        if (date_.wasSet())
            letAllComeAnew();
    }
    if (event || !unwanted.empty() || !ofYesterday.empty() || !farewells_.empty() || !nextDue_ || *nextDue_ <= now()) {
        engine::Transaction transaction{db_};
        // They stay in left_ until the commit, since forgetTurn hands left_ back to farewells_ if
        // the disk fails.
        left_ = std::exchange(farewells_, {});
        for (const PlayerId player : left_)
            tellFarewell(player);
        for (const Guest guest : unwanted)
            kickOff(guest, KickState::Kick_Network);
        // Before the messages, so that they meet a world whose ended things are settled, as far as
        // the time allows.
        workOffDue(isLate);
        for (const PlayerId player : ofYesterday)
            beginDay(player);
        // The first event has left the server already, so it is handled even if the turn is late.
        // Later ones stay there, and hasMore makes update report them.
        for (; event; event = isLate() ? std::nullopt : server_.next()) {
            // Entered before the work: if the disk fails in the middle of it, forgetTurn must find
            // him here.
            involved_.insert(event->guest);
            const engine::Duration before = ownTime();
            if (event->kind == NetServer::Event::Kind::Said)
                answer(event->guest, std::move(event->message));
            else if (event->kind == NetServer::Event::Kind::Left)
                leave(event->guest);
            server_.spent(event->guest, ownTime() - before);
        }
        finish(transaction);
    }
    // Not reached if a DiskError ended the turn, so by now whatever was done is committed.
    server_.confirm();
}

void Host::finish(engine::Transaction& transaction)
{
    // These three belong before the commit, so that they are kept or lost together with the turn.
    nextDue_ = due::next(db_).value_or(never);
    chance::keep(db_);
    lastHour::keep(db_, now());
    transaction.commit();
    // The notice to a guest who is sent away lies in outgoing_, so sending comes before
    // dismissing.
    for (const auto& [guest, message] : std::exchange(outgoing_, {}))
        server_.send(guest, message);
    for (const Guest guest : std::exchange(dismissed_, {}))
        server_.dismiss(guest);
    involved_.clear();
    left_.clear();
    // A commit that wrote nothing proves nothing about the disk. Only when the count of changes
    // has moved on since the failure is the world known to be kept again.
    if (changesAtFailure_ && db_.changes() != *changesAtFailure_) {
        changesAtFailure_.reset();
        engine::logInfo("the world is kept again");
    }
}

// What a turn did is gone from the world, so nobody may hear of it. Whoever took part has to log in again, which shows him
// the world as it is.
void Host::forgetTurn(const engine::DiskError& error)
{
    // Reported once for a row of failures; finish ends the row.
    if (!changesAtFailure_)
        engine::logError("the world can't be kept: {}", error.what());
    changesAtFailure_ = db_.changes();
    outgoing_.clear();
    // Those sent away have lost their session and perhaps took no part otherwise. Their notice was
    // just dropped, so their conversation has to be ended here.
    for (const Guest guest : std::exchange(dismissed_, {}))
        involved_.insert(guest);
    for (const Guest guest : std::exchange(involved_, {})) {
        forget(guest);
        server_.end(guest);
    }
    // left_ now holds those whose farewell was undone with the turn and those whom the loop above
    // has just put out. The next turn tells of them.
    farewells_ = std::exchange(left_, {});
    // The value may come from changes that are gone, so it has to be read again.
    nextDue_.reset();
    restsUntil_ = scheduler_.now() + 1s;
}

void Host::letAllComeAnew()
{
    engine::logInfo("the date was set, so all players log in again");
    // Over a copy, since forget erases from online_.
    for (const auto& [player, guest] : std::map{online_}) {
        forget(guest);
        server_.end(guest);
    }
    // forget has put the players into left_, which the turn overwrites with farewells_ when its
    // transaction begins. Moved there, they get their farewell in this same turn.
    farewells_.insert(farewells_.end(), left_.begin(), left_.end());
    left_.clear();
}

void Host::workOffDue(const std::function<bool()>& isLate)
{
    for (int i = 0; i < mostDueAtOnce && !isLate(); ++i) {
        const auto due = due::firstUntil(db_, now());
        if (!due)
            break;
        // Its row goes first and for good: what fails must not come again.
        db_.run("DELETE FROM due WHERE timeID = ?", due->timeID);
        // What ended while nobody looked ends at its own time, so that what follows from it begins then too.
        const auto happen = [&](DueKind::Happen happens) {
            // The step runs at the time of the end. If something ended at 3:00 and is found at
            // 8:00, what follows from it and takes two hours ends at 5:00, and a later pass of the
            // loop finds that as well.
            return attempt(due->end, due->player, [&](Request& request) { happens(request, *due); });
        };
        const DueKind* const kind = DueKind::find(due->kind);
        if (!kind)
            engine::logWarning("nobody knows what ends with kind {}", due->kind);
        else if (happen(kind->finished) != Outcome::Done && kind->failed)
            happen(kind->failed);
    }
    // More may be overdue after fifty ends or a late turn. reckoned must know the next one before
    // days begin and messages are answered.
    nextDue_ = due::next(db_).value_or(never);
}

// Does one action in a transaction of its own, outside the turns. True means that it was done and
// also committed.
bool Host::perform(PlayerId player, const std::function<void(Request&)>& action)
{
    try {
        engine::Transaction transaction{db_};
        const Outcome outcome = attempt(reckoned(), player, action);
        finish(transaction);
        return outcome == Outcome::Done;
    } catch (const engine::DiskError& error) {
        forgetTurn(error);
        return false;
    }
}

// Runs one step so that it counts wholly or not at all. Player 0 stands for nobody, as at the
// login. Except for a DiskError, what goes wrong ends here as an outcome, so that one bad step
// doesn't stop the others of the turn.
Host::Outcome Host::attempt(HostTime now, PlayerId player, const std::function<void(Request&)>& step, const AnswerForm* form)
{
    Turn turn{*this, db_, now};
    engine::Savepoint savepoint{db_};
    try {
        const int changesBefore = db_.changes();
        if (player != 0)
            turn.players.insert(player);
        Request request{turn, player, form};
        step(request);
        // Changes counted in turn.notes don't wake the listeners. If the count was 120 before and
        // is 123 now, with 3 notes, endTurn is left out.
        if (db_.changes() - turn.notes != changesBefore)
            endTurn(turn);
        tellAll(turn);
        savepoint.keep();
    } catch (Refused& refused) {
        // A refusal undoes the step and drops its messages. Only the answer that the refusal
        // itself carries goes out.
        savepoint.takeBack();
        turn.messages.clear();
        if (refused.answer)
            turn.messages.emplace_back(player, *std::move(refused.answer));
        deliver(turn);
        return Outcome::Refused;
    } catch (const engine::DiskError&) {
        // Not an outcome of this step alone: the whole transaction is lost, which update or
        // perform must deal with.
        throw;
    } catch (const BadMessage& error) {
        engine::logWarning("player {} sent {}", player, error.what());
        return Outcome::Failed;
    } catch (const UnknownNumber& error) {
        engine::logWarning("player {} met {}", player, error.what());
        return Outcome::Failed;
    } catch (...) {
        engine::reportError(std::current_exception());
        return Outcome::Failed;
    }
    deliver(turn);
    return Outcome::Done;
}

void Host::deliver(Turn& turn)
{
    // Whoever isn't online gets nothing, and nothing is stored for him. The others' messages still
    // wait for the commit.
    for (auto& [receiver, message] : turn.messages)
        if (const auto entry = online_.find(receiver); entry != online_.end())
            outgoing_.emplace_back(entry->second, std::move(message));
}

void Host::answerInstead(int question, std::function<void(Request&, CommandMessage&)> answer)
{
    // Goes by the question's number alone, so it replaces the handlers of every group that has it.
    // Their forms stay.
    for (auto& [key, handler] : answers_)
        if (key.second == question)
            handler.function = [answer](Request& request, CommandMessage& message) {
                answer(request, message);
                request.markAnswered();
            };
}

const Handler* Host::handlerOf(const CommandMessage& message) const
{
    const auto entry = answers_.find({message.Cmd(), message.Action()});
    return entry == answers_.end() ? nullptr : &entry->second;
}

std::vector<PlayerId> Host::online() const
{
    std::vector<PlayerId> players;
    for (const auto& [player, guest] : online_)
        players.push_back(player);
    return players;
}

void Host::answer(Guest guest, CommandMessage message)
{
    // He may have been sent away since he said it.
    if (!server_.isPresent(guest) || std::find(dismissed_.begin(), dismissed_.end(), guest) != dismissed_.end())
        return;
    // Makes a session for a new guest, with no player yet. Until he has one, only the two messages
    // below are heard.
    Session& session = sessions_[guest];
    if (message.Cmd() == CMD_GAME_LOGIN && message.Action() == CTS_ACTION_LOGIN)
        return login(guest, session, message);
    if (message.Cmd() == CMD_LOW_GAME_PLAYER_CHECK && message.Action() == CTS_ACTION_PLAYER_CHECK_REQUEST)
        return enter(guest, session, message);
    if (session.player == 0) {
        engine::logWarning("somebody asks for ({}, {}) before the login", message.Cmd(), message.Action());
        sessions_.erase(guest);
        return server_.end(guest);
    }
    const Handler* const handler = handlerOf(message);
    if (!handler) {
        engine::logWarning("nobody answers ({}, {})", message.Cmd(), message.Action());
        return;
    }
    const auto outcome = attempt(reckoned(), session.player, [&](Request& request) { handler->answer(request, message); }, &handler->form);
    // A refusal has sent its own answer already, but a failed step has sent nothing, so the client
    // gets an error here if the form can write one.
    if (outcome == Outcome::Failed && handler->form.writeError)
        outgoing_.emplace_back(guest, handler->form.refusal(session.player, ErrDefine::Err_Fault));
}

void Host::login(Guest guest, Session& session, CommandMessage& message)
{
    NCLogin::LoginPB answer;
    const auto outcome = attempt(reckoned(), 0, [&](Request& request) {
        NCLogin::LoginPB wish;
        message.ReadPb(wish);
        // Asked only if the Gatekeeper wants to take in a newcomer. The mark is set first, so a
        // session gets one try, even if its address is turned away.
        const auto mayJoin = [&] { return !std::exchange(session.hasJoined, true) && mayJoinFrom(server_.addressOf(guest)); };
        answer = Gatekeeper::get().login(request, wish, server_.challenge(guest), mayJoin);
    });
    if (outcome != Outcome::Done) {
        // The step may still fail after the answer was set, while listeners run or messages are
        // told, so what it holds must not go out.
        answer.Clear();
        answer.set_errorcode(outcome == Outcome::Refused ? LoginError::Login_Full : LoginError::Login_Failed);
    }
    // A new login replaces the earlier offer. Blocked roles stay in the answer to the client but
    // can't be entered.
    session.offered.clear();
    for (const auto& role : answer.rsprolelist())
        if (!role.roleblocked())
            session.offered[role.roleid()] = role.validatekey();
    if (!session.offered.empty())
        server_.entered(guest);  // his account is proved; which of his roles he plays may take him long
    CommandMessage reply{CMD_GAME_LOGIN, answerOf(CTS_ACTION_LOGIN)};
    reply.WritePb(answer);
    outgoing_.emplace_back(guest, std::move(reply));
}

// Or one stranger would have filled a server with players in half an hour.
bool Host::mayJoinFrom(const std::string& place)
{
    if (place.empty())
        return true;
    constexpr std::size_t many = 1000;
    const auto now = scheduler_.now();
    // An entry whose allowance is whole is no different from a fresh one, so it can go without
    // giving anybody more.
    if (newcomers_.size() >= many)
        std::erase_if(newcomers_, [&](auto& entry) { return entry.second.isWhole(now); });
    // A known address keeps what it has left; only a new one starts with the full allowance.
    const bool mayJoin = newcomers_.try_emplace(place, newcomersAtOnce, newcomersPerSecond).first->second.take(now);
    if (!mayJoin)
        engine::logWarning("{} brings more than {} new players at once: the next one may join in some minutes", place, newcomersAtOnce);
    return mayJoin;
}

void Host::enter(Guest guest, Session& session, CommandMessage& message)
{
    CommandMessage reply{CMD_LOW_GAME_PLAYER_CHECK, answerOf(CTS_ACTION_PLAYER_CHECK_REQUEST)};
    // An empty answer refuses; any byte lets the player in.
    if (const PlayerId player = checkedPlayer(session, message)) {
        // The other guest is put out first, which also clears his entry in online_. The same guest
        // may enter again without being sent away.
        if (const auto other = online_.find(player); other != online_.end() && other->second != guest)
            kickOff(other->second, KickState::Kick_OtherLogin);
        if (session.player != 0)
            online_.erase(session.player);
        // Before he is online, since the game asks for all that he has anyway.
        attempt(reckoned(), player, Gatekeeper::get().welcome);
        // Each feature has an attempt of its own, so if one fails, what the others did remains.
        for (const BeforeEntry* feature : BeforeEntry::all())
            attempt(reckoned(), player, feature->tell);
        session.player = player;
        session.day = dayOf(reckoned());
        online_[player] = guest;
        server_.plays(guest, player);
        reply.WriteByte(1);
    }
    outgoing_.emplace_back(guest, std::move(reply));
}

// Accepts only a role that the last login offered to this very session, together with its key.
// Player 0 means no, also for a message that is too short.
PlayerId Host::checkedPlayer(const Session& session, CommandMessage& message)
{
    try {
        const PlayerId player = message.ReadInt();
        const int key = message.ReadInt();
        const auto offered = session.offered.find(player);
        return offered != session.offered.end() && offered->second == key ? player : 0;
    } catch (const BadMessage&) {
        return 0;
    }
}

void Host::kickOff(Guest guest, int why)
{
    CommandMessage notice{CMD_MANAGER_NOTIFY_CLIENT_KICKEDOFF, STC_CLIENT_KICKEDOFF};
    notice.WriteUShort(static_cast<std::uint16_t>(why));
    outgoing_.emplace_back(guest, std::move(notice));
    // The conversation stays until the notice has arrived: a client that only lost its line would log in again.
    dismissed_.push_back(guest);
    // Done at once and not when the line closes, so that the role is free for whoever enters next.
    // Later messages from this guest are dropped in answer.
    leave(guest);
}

std::vector<Host::Guest> Host::unwantedGuests()
{
    std::vector<Guest> leaving;
    for (const PlayerId player : Gatekeeper::get().unwanted(*this))
        if (const auto entry = online_.find(player); entry != online_.end())
            leaving.push_back(entry->second);
    return leaving;
}

// A world that has rested for weeks catches up first: whoever comes meanwhile begins this day, and none of those before.
std::vector<PlayerId> Host::nextOfYesterday()
{
    if (now() - reckoned() > 1min)
        return {};
    const std::int64_t today = dayOf(reckoned());
    std::vector<PlayerId> next;
    // A look takes ten at most and comes once a second, so 300 players have their new day after
    // about half a minute.
    for (auto entry = online_.begin(); entry != online_.end() && next.size() < newDaysAtOnce; ++entry)
        if (sessions_[entry->second].day < today)
            next.push_back(entry->first);
    return next;
}

void Host::beginDay(PlayerId player)
{
    // The list was made before guests were sent away in this turn, so he may be gone.
    const auto entry = online_.find(player);
    if (entry == online_.end())
        return;
    involved_.insert(entry->second);
    // Set before the listeners run: if one fails, the day isn't begun again at every look.
    sessions_[entry->second].day = dayOf(reckoned());
    attempt(reckoned(), player, [](Request& request) {
        for (const DayBegins* feature : DayBegins::all())
            feature->tell(request);
    });
}

void Host::leave(Guest guest)
{
    if (const PlayerId player = forget(guest))
        tellFarewell(player);
}

// Gives the player only if this guest was the one playing him, and 0 otherwise. If another guest
// has taken over the role, its entry in online_ stays and no farewell follows.
PlayerId Host::forget(Guest guest)
{
    const auto session = sessions_.find(guest);
    if (session == sessions_.end())
        return 0;
    const PlayerId player = session->second.player;
    sessions_.erase(session);
    const auto entry = online_.find(player);
    if (entry == online_.end() || entry->second != guest)
        return 0;
    online_.erase(entry);
    left_.push_back(player);
    return player;
}

void Host::tellFarewell(PlayerId player)
{
    // He is out of online_ by now, so listeners can change the world and tell others, but what
    // they send to him is dropped.
    attempt(reckoned(), player, [](Request& request) {
        for (const PlayerLeft* listener : PlayerLeft::all())
            listener->tell(request);
    });
}
