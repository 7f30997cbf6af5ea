#include "net/NetServer.h"

#include "engine/base/Log.h"
#include "net/Challenge.h"
#include "net/Random.h"

#include <limits>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t largestQuestion = 1 << 20;
constexpr std::chrono::seconds waitForLine{60};
constexpr std::chrono::seconds betweenLooksAtAll{1};

} // namespace

NetServer::Limits NetServer::Limits::none()
{
    constexpr int many = std::numeric_limits<int>::max();
    constexpr std::size_t endless = std::numeric_limits<std::size_t>::max();
    return {many, many, many, many, endless, endless, std::chrono::hours{24 * 365}, many};
}

void NetServer::accept(std::unique_ptr<Pipe> line)
{
    Stranger stranger;
    if (const std::string address = line->from(); !address.empty()) {
        auto& known = strangers_[address];
        stranger = known.lock();
        if (stranger.use_count() > limits.strangersOfAddress) {
            engine::logWarning("{} has too many lines without a player", address);
            return;
        }
        if (!stranger)
            known = stranger = std::make_shared<const std::string>(address);
    }
    arriving_.push_back({std::move(line), FrameReader{largestQuestion}, std::move(stranger)});
}

std::vector<NetServer::Event> NetServer::update(engine::Duration now)
{
    now_ = now;
    hasMore_ = false;
    std::vector<Event> events;
    std::vector<Arriving> undecided;
    for (Arriving& arriving : arriving_)
        if (!greet(arriving, events))
            undecided.push_back(std::move(arriving));
    arriving_ = std::move(undecided);

    if (now - lookedAtAll_ >= betweenLooksAtAll) {
        lookedAtAll_ = now;
        // Lines are kept alive even if it takes long until their guests' turn comes.
        for (const auto& [guest, present] : guests_) {
            present.conversation->update(now, present.conversation->messagesWaiting() == 0);
            awake_.insert(awake_.end(), guest);
        }
        std::erase_if(strangers_, [](const auto& entry) { return entry.second.expired(); });
    }

    const auto begin = awake_.lower_bound(first_);
    std::vector<Guest> order(begin, awake_.end());
    order.insert(order.end(), awake_.begin(), begin);
    first_ = 0;
    for (const Guest guest : order) {
        if (events.size() >= static_cast<std::size_t>(limits.messagesInUpdate)) {
            first_ = guest;
            hasMore_ = true;
            break;
        }
        const auto entry = guests_.find(guest);
        if (entry == guests_.end()) {
            awake_.erase(guest);
            continue;
        }
        listen(guest, entry->second, events);
        if (isOver(entry->second)) {
            events.push_back({Event::Kind::Left, guest, {}});
            end(guest);
        }
    }
    return events;
}

void NetServer::listen(Guest guest, Present& present, std::vector<Event>& events)
{
    Conversation& conversation = *present.conversation;
    conversation.update(now_, conversation.messagesWaiting() == 0);
    if (conversation.hasLine())
        present.lastLine = now_;
    int taken = 0;
    while (conversation.messagesWaiting() > 0 && taken < limits.messagesOfGuestInUpdate && present.messages.take(now_)) {
        ++taken;
        CommandMessage message = *conversation.takeMessage();
        if (!present.dismissed)
            events.push_back({Event::Kind::Said, guest, std::move(message)});
    }
    if (taken > 0)
        heard_.insert(guest);
    const bool isWaiting = conversation.messagesWaiting() > 0;
    if (isWaiting ? present.messages.has(now_) : conversation.hasNews())
        hasMore_ = true;
    else if (!isWaiting)
        awake_.erase(guest);
}

bool NetServer::isOver(const Present& present) const
{
    const Conversation& conversation = *present.conversation;
    return (conversation.endedByPeer() && conversation.messagesWaiting() == 0) || now_ - present.lastLine >= waitForLine ||
           (present.dismissed && conversation.allConfirmed()) || (!present.isKnown && now_ - present.began >= limits.timeOfStranger);
}

bool NetServer::greet(Arriving& arriving, std::vector<Event>& events)
{
    if (!arriving.timed) {
        arriving.timed = true;
        arriving.began = now_;
    }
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
        welcome(arriving, *hello, events);
    } catch (const BadMessage& error) {
        engine::logWarning("a line is closed after {}", error.what());
    }
    return true;
}

void NetServer::welcome(Arriving& arriving, const PipeFrame& hello, std::vector<Event>& events)
{
    FrameFields fields{hello};
    const std::string name = fields.block();
    const std::uint64_t receivedByClient = fields.number();

    Guest guest = 0;
    if (name.empty()) {
        guest = ++lastGuest_;
        const std::string fresh = randomBytes(16);
        guests_.emplace(guest, Present{.name = fresh,
                                       .challenge = makeChallenge(*arriving.line),
                                       .address = arriving.line->from(),
                                       .stranger = std::move(arriving.stranger),
                                       .conversation = std::make_unique<Conversation>(limits.bytesWaitingForStranger),
                                       .messages = {static_cast<double>(limits.messagesAtOnce), limits.messagesPerSecond},
                                       .began = now_,
                                       .lastLine = now_});
        names_[fresh] = guest;
        events.push_back({Event::Kind::Arrived, guest, {}});
    } else if (const auto known = names_.find(name); known != names_.end()) {
        guest = known->second;
    } else {
        arriving.line->send(encodeFrame(FrameKind::Unknown));
        return;
    }

    Present& present = guests_.at(guest);
    arriving.line->send(FrameWriter{}
                            .block(present.name)
                            .number(present.conversation->received())
                            .block(present.challenge)
                            .take(FrameKind::Welcome));
    arriving.line->onNews = [this, guest] { awake_.insert(guest); };
    awake_.insert(guest);
    if (!present.conversation->resume(std::move(arriving.line), std::move(arriving.reader), receivedByClient, now_))
        engine::logWarning("a client counts messages that were never sent");
}

void NetServer::send(Guest guest, const CommandMessage& message)
{
    const auto entry = guests_.find(guest);
    if (entry == guests_.end() || entry->second.dismissed)
        return;
    entry->second.conversation->send(message);
    if (entry->second.conversation->endedByPeer())
        awake_.insert(guest);
}

void NetServer::confirm()
{
    for (const Guest guest : std::exchange(heard_, {}))
        if (const auto entry = guests_.find(guest); entry != guests_.end())
            entry->second.conversation->confirm();
}

void NetServer::entered(Guest guest)
{
    Present& present = guests_.at(guest);
    present.isKnown = true;
    present.stranger.reset();
    present.conversation->limitWaiting(limits.bytesWaiting);
}

void NetServer::dismiss(Guest guest)
{
    if (const auto entry = guests_.find(guest); entry != guests_.end()) {
        entry->second.dismissed = true;
        awake_.insert(guest);
    }
}

void NetServer::end(Guest guest)
{
    const auto entry = guests_.find(guest);
    if (entry == guests_.end())
        return;
    entry->second.conversation->sayGoodbye();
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
