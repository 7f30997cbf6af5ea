/*
 * Makes one sequence of events out of many lines. accept() takes a line, update() lets it greet
 * and looks at the guests in awake_, next() hands out who came, what was said and who left, and
 * spent() charges a guest for the time that his message took. A line puts its guest into awake_
 * through onNews, so a quiet one costs little. One turn is update(), then next() with spent()
 * after each message, then confirm(), which lets the gathered answers leave.
 */
#include "net/NetServer.h"

#include "engine/base/Log.h"
#include "net/Challenge.h"
#include "net/Random.h"

#include <algorithm>
#include <functional>
#include <limits>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::seconds waitForLine{60};
constexpr std::chrono::seconds betweenLooksAtAll{1};

// A game that enters asks a hundred things at once. The answers to a few in a row leave together, and nobody waits long for it.
constexpr double mostInARow = 5;

} // namespace

NetServer::Limits NetServer::Limits::none()
{
    constexpr int many = std::numeric_limits<int>::max();
    constexpr std::size_t endless = std::numeric_limits<std::size_t>::max();
    constexpr std::chrono::hours year{24 * 365};
    return {many, many, endless, endless, endless, endless, endless, year, year, many, many, many};
}

void NetServer::accept(std::unique_ptr<Pipe> line)
{
    // A line without an address belongs to no household, so neither limit holds for it.
    const std::shared_ptr<Household> household = householdOf(line->from());
    if (household) {
        if (!household->lines.take(now_))
            return engine::logWarning("{} opens too many lines", line->from());
        // Two hold it besides them.
        if (household.use_count() - 2 >= limits.strangersOfAddress)
            return engine::logWarning("{} has too many lines without a player", line->from());
    }
    arriving_.push_back({std::move(line), FrameReader{limits.largestOfStranger}, household});
}

std::shared_ptr<NetServer::Household> NetServer::householdOf(const std::string& address)
{
    if (address.empty())
        return nullptr;
    auto& household = households_[address];
    if (!household)
        household = std::make_shared<Household>(Household{{static_cast<double>(limits.linesAtOnce), limits.linesPerSecond}, newAllowance()});
    return household;
}

std::shared_ptr<engine::Allowance> NetServer::allowanceOf(const std::shared_ptr<Household>& household) const
{
    // The pointer leads to the allowance but holds the whole household, so the use_count() in
    // accept() counts a stranger's conversation too. Without a household each conversation gets an
    // allowance of its own.
    return household ? std::shared_ptr<engine::Allowance>{household, &household->messages} : std::make_shared<engine::Allowance>(newAllowance());
}

void NetServer::update(engine::Duration now)
{
    now_ = now;
    hasMore_ = false;
    std::vector<Arriving> undecided;
    for (Arriving& arriving : arriving_)
        if (!greet(arriving))
            undecided.push_back(std::move(arriving));
    arriving_ = std::move(undecided);
    if (now - lookedAtAll_ >= betweenLooksAtAll)
        lookAtAll();

    ready_.clear();
    last_ = 0;
    // A copy, because listen() and end() take guests out of awake_ meanwhile.
    for (const Guest guest : std::vector<Guest>{awake_.begin(), awake_.end()}) {
        const auto entry = guests_.find(guest);
        if (entry == guests_.end()) {
            awake_.erase(guest);
            continue;
        }
        listen(guest, entry->second);
        if (isOver(entry->second)) {
            events_.push_back({Event::Kind::Left, guest, {}});
            end(guest);
        }
    }
}

void NetServer::lookAtAll()
{
    // A time limit runs out without news from any line, so everybody is woken now and then for
    // isOver() to see.
    lookedAtAll_ = now_;
    spentBy_.clear();
    for (const auto& [guest, present] : guests_)
        awake_.insert(awake_.end(), guest);
    // A count of 1 means that the map alone holds it. One whose allowances aren't whole again
    // stays, otherwise its address would start with full ones at its next line.
    std::erase_if(households_, [this](const auto& entry) {
        const auto& household = entry.second;
        return household.use_count() == 1 && household->lines.isWhole(now_) && household->messages.isWhole(now_);
    });
    std::erase_if(players_, [this](const auto& entry) { return entry.second.use_count() == 1 && entry.second->isWhole(now_); });
}

void NetServer::listen(Guest guest, Present& present)
{
    Conversation& conversation = *present.conversation;
    conversation.update(now_, conversation.messagesWaiting() == 0);
    if (conversation.hasLine())
        present.lastLine = now_;
    // Who has messages stays in awake_, even if queue() turns him away for lack of allowance, so
    // the next update() tries again without news from the line.
    if (conversation.messagesWaiting() > 0)
        queue(guest, present);
    else if (conversation.hasNews())
        hasMore_ = true;
    else
        awake_.erase(guest);
    weigh(present);
}

// A crowd that enters at once leaves a little unread each. That is no harm.
void NetServer::weigh(Present& present)
{
    const std::size_t waiting = present.conversation->bytesWaiting();
    // The old share leaves the sum as the new one enters, and only what exceeds a stranger's limit
    // counts. With a limit of 64 KiB, 100 KiB waiting count as 36 and 50 KiB as nothing.
    bytesWaiting_ -= std::exchange(present.bytesWaiting, waiting - std::min(waiting, limits.bytesWaitingForStranger));
    bytesWaiting_ += present.bytesWaiting;
}

// Many who each leave unread what one may would take all memory. Who has friends behind the same address reads.
void NetServer::loseWorstListener()
{
    std::map<std::string_view, std::size_t> waiting;
    for (const auto& [guest, present] : guests_)
        waiting[present.address] += present.bytesWaiting;
    // The address's sum decides first, the guest's own share second: three guests of one address
    // with 2 MiB each come before a single one elsewhere with 5 MiB.
    const auto worst =
        std::ranges::max_element(guests_, {}, [&](const auto& entry) { return std::pair{waiting[entry.second.address], entry.second.bytesWaiting}; });
    worst->second.conversation->giveUp();
    weigh(worst->second);
    awake_.insert(worst->first);
}

void NetServer::queue(Guest guest, const Present& present)
{
    if (!present.messages->has(now_))
        return;
    // What is left counts negative, so that more of it sorts first: of two at the same address,
    // 250 left stands before 100. std::greater puts the smallest entry in front.
    ready_.push_back({spentBy_[present.address], -present.messages->left(now_), guest});
    std::ranges::push_heap(ready_, std::greater{});
}

std::optional<NetServer::Event> NetServer::next()
{
    if (!events_.empty()) {
        Event event = std::move(events_.front());
        events_.pop_front();
        return event;
    }
    while (true) {
        // The last guest goes on until his messages, his allowance or his run is used up. Two
        // messages that cost 1.5 ms each make 2 * (1 + 1.5) = 5 and end the run. Guests count from
        // 1, so a last_ of 0 finds nobody.
        auto entry = guests_.find(std::exchange(last_, 0));
        const bool hasMore = entry != guests_.end() && entry->second.conversation->messagesWaiting() > 0;
        if (!hasMore || spentInARow_ >= mostInARow || !entry->second.messages->has(now_)) {
            if (hasMore)
                queue(entry->first, entry->second);
            if (ready_.empty())
                return std::nullopt;
            std::ranges::pop_heap(ready_, std::greater{});
            entry = guests_.find(ready_.back().guest);
            ready_.pop_back();
            spentInARow_ = 0;
        }
        // He may have ended since he was queued. last_ is 0 by now, so the next round takes
        // another from the heap.
        if (entry == guests_.end())
            continue;
        last_ = entry->first;
        heard_.insert(last_);
        entry->second.messages->spend(now_, 1);
        ++spentInARow_;
        CommandMessage message = *entry->second.conversation->takeMessage();
        if (!entry->second.dismissed)
            return Event{Event::Kind::Said, last_, std::move(message)};
    }
}

bool NetServer::hasMore() const
{
    const auto last = guests_.find(last_);
    // The last guest isn't in ready_ while he is being heard, so he is asked about separately.
    return hasMore_ || !events_.empty() || !ready_.empty() ||
           (last != guests_.end() && last->second.conversation->messagesWaiting() > 0 && last->second.messages->has(now_));
}

void NetServer::spent(Guest guest, engine::Duration time)
{
    const double cost = std::chrono::duration<double, std::milli>(time).count();
    spentInARow_ += cost;
    // The first who comes into a new world waits for all that is made then. That alone must not keep him from the next word.
    const double most = limits.messagesAtOnce / 2.0;
    // His own message may have ended him. With 300 messages at once, one that took 2000 ms costs
    // his allowance 150, while his address and his run bear all of it.
    if (const auto entry = guests_.find(guest); entry != guests_.end()) {
        entry->second.messages->spend(now_, std::min(cost, most));
        spentBy_[entry->second.address] += cost;
    }
}

bool NetServer::isOver(const Present& present) const
{
    const Conversation& conversation = *present.conversation;
    // A conversation that its peer has ended stays until its last messages are heard, and a
    // dismissed one until its last word is confirmed. Both still go after a minute without a line.
    return (conversation.endedByPeer() && conversation.messagesWaiting() == 0) || now_ - present.lastLine >= waitForLine ||
           (present.dismissed && conversation.allConfirmed()) || (!present.plays && now_ - present.began >= present.mayStay);
}

bool NetServer::greet(Arriving& arriving)
{
    if (!arriving.timed) {
        arriving.timed = true;
        arriving.began = now_;
    }
    // Comes before hasNews(), so that a line that says nothing runs out too.
    if (now_ - arriving.began >= askInterval)
        return true;
    if (!arriving.line->hasNews())
        return false;
    const Pipe::State state = arriving.line->state();
    if (state == Pipe::State::Closed)
        return true;
    if (state == Pipe::State::Opening)
        return false;
    try {
        arriving.reader.feed(arriving.line->receive());
        const auto hello = arriving.reader.next();
        if (!hello)
            return false;
        if (hello->kind != FrameKind::Hello)
            throw BadMessage{"a line that doesn't greet"};
        welcome(arriving, *hello);
    } catch (const BadMessage& error) {
        engine::logWarning("a line is closed after {}", error.what());
    }
    return true;
}

void NetServer::welcome(Arriving& arriving, const PipeFrame& hello)
{
    FrameFields fields{hello};
    const std::string name = fields.block();
    const std::uint64_t receivedByClient = fields.number();

    Guest guest = 0;
    if (name.empty()) {
        guest = ++lastGuest_;
        // A later line shows this name to get its conversation back, so nobody may guess it.
        const std::string fresh = randomBytes(16);
        guests_.emplace(
            guest, Present{.name = fresh,
                           .challenge = makeChallenge(*arriving.line),
                           .address = arriving.line->from(),
                           .conversation = std::make_unique<Conversation>(limits.bytesWaitingForStranger),
                           .messages = allowanceOf(std::exchange(arriving.household, nullptr)),
                           .began = now_,
                           .lastLine = now_,
                           .mayStay = limits.timeOfStranger});
        names_[fresh] = guest;
        events_.push_back({Event::Kind::Arrived, guest, {}});
    } else if (const auto known = names_.find(name); known != names_.end()) {
        guest = known->second;
    } else {
        arriving.line->send(encodeFrame(FrameKind::Unknown));
        // A host's end merely gathers, and this line is closed on return, so the answer has to
        // leave now.
        arriving.line->flush();
        return;
    }

    Present& present = guests_.at(guest);
    // Has to go before resume(), which takes the line. The number tells the client how many of its
    // messages have come.
    arriving.line->send(FrameWriter{}.block(present.name).number(present.conversation->received()).block(present.challenge).take(FrameKind::Welcome));
    arriving.line->onNews = [this, guest] { awake_.insert(guest); };
    // What came right behind the greeting may be read already and bring no onNews of its own.
    awake_.insert(guest);
    if (present.plays)
        arriving.reader.allow(limits.largestMessage);
    if (!present.conversation->resume(std::move(arriving.line), std::move(arriving.reader), receivedByClient, now_))
        engine::logWarning("a client counts messages that were never sent");
}

void NetServer::send(Guest guest, const CommandMessage& message)
{
    const auto entry = guests_.find(guest);
    if (entry == guests_.end() || entry->second.dismissed)
        return;
    entry->second.conversation->send(message);
    told_.insert(guest);
    if (entry->second.conversation->endedByPeer())
        awake_.insert(guest);
}

void NetServer::confirm()
{
    // Who was heard gets a confirmation, so he needs the flush as well; it takes that and his
    // answers along together.
    told_.insert(heard_.begin(), heard_.end());
    for (const Guest guest : std::exchange(heard_, {}))
        if (const auto entry = guests_.find(guest); entry != guests_.end())
            entry->second.conversation->confirm();
    for (const Guest guest : std::exchange(told_, {}))
        if (const auto entry = guests_.find(guest); entry != guests_.end()) {
            entry->second.conversation->flush();
            weigh(entry->second);
        }
    while (bytesWaiting_ > limits.bytesWaitingForAll)
        loseWorstListener();
}

void NetServer::entered(Guest guest)
{
    // The time still counts from his arrival: who enters after 50 s has 550 of the 600 s left.
    // at() throws for a guest who has ended.
    guests_.at(guest).mayStay = limits.timeToChoose;
}

void NetServer::plays(Guest guest, std::int64_t player)
{
    auto& known = players_[player];
    if (!known)
        known = std::make_shared<engine::Allowance>(newAllowance());
    Present& present = guests_.at(guest);
    // This lets go of the household, so he no longer counts among the strangers of his address.
    present.messages = known;
    present.plays = true;
    present.conversation->trust(limits.bytesWaiting, limits.largestMessage);
}

engine::Allowance NetServer::newAllowance() const
{
    return {static_cast<double>(limits.messagesAtOnce), limits.messagesPerSecond};
}

void NetServer::dismiss(Guest guest)
{
    if (const auto entry = guests_.find(guest); entry != guests_.end()) {
        Present& present = entry->second;
        present.dismissed = true;
        // Who never confirms the last word doesn't keep his line with it.
        present.plays = false;
        present.messages = allowanceOf(householdOf(present.address));
        present.began = now_;
        present.mayStay = limits.timeOfStranger;
        // All may be confirmed already, and then no news would come to wake him.
        awake_.insert(guest);
    }
}

void NetServer::end(Guest guest)
{
    const auto entry = guests_.find(guest);
    if (entry == guests_.end())
        return;
    entry->second.conversation->sayGoodbye();
    // His share goes with him, otherwise confirm() would drop others for bytes that nobody holds.
    bytesWaiting_ -= entry->second.bytesWaiting;
    names_.erase(entry->second.name);
    guests_.erase(entry);
    awake_.erase(guest);
}

bool NetServer::isPresent(Guest guest) const
{
    const auto entry = guests_.find(guest);
    return entry != guests_.end() && !entry->second.dismissed;
}

const std::string& NetServer::challenge(Guest guest) const
{
    return guests_.at(guest).challenge;
}

const std::string& NetServer::addressOf(Guest guest) const
{
    return guests_.at(guest).address;
}
