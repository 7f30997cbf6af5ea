#include "net/NetServer.h"

#include "engine/base/Log.h"
#include "net/Random.h"

using namespace std::chrono_literals;

namespace {

constexpr std::size_t largestFrame = 1 << 20;
constexpr std::chrono::seconds waitForLine{60};

} // namespace

void NetServer::accept(std::unique_ptr<Pipe> line)
{
    arriving_.push_back({std::move(line), FrameReader{largestFrame}});
}

std::vector<NetServer::Event> NetServer::update(engine::Duration now)
{
    now_ = now;
    std::vector<Event> events;
    std::vector<Arriving> undecided;
    for (Arriving& arriving : arriving_)
        if (!greet(arriving, events))
            undecided.push_back(std::move(arriving));
    arriving_ = std::move(undecided);

    for (auto entry = guests_.begin(); entry != guests_.end();) {
        auto& [guest, present] = *entry;
        Conversation& conversation = *present.conversation;
        conversation.update(now);
        while (auto message = conversation.takeMessage())
            if (!present.dismissed)
                events.push_back({Event::Kind::Said, guest, std::move(*message)});
        if (conversation.hasLine())
            present.lastLine = now;
        const bool over = conversation.endedByPeer() || now - present.lastLine >= waitForLine ||
                          (present.dismissed && conversation.allConfirmed());
        if (!over) {
            ++entry;
            continue;
        }
        conversation.sayGoodbye();
        events.push_back({Event::Kind::Left, guest, {}});
        names_.erase(present.name);
        entry = guests_.erase(entry);
    }
    return events;
}

bool NetServer::greet(Arriving& arriving, std::vector<Event>& events)
{
    if (!arriving.timed) {
        arriving.timed = true;
        arriving.began = now_;
    }
    const Pipe::State state = arriving.line->state();
    if (state == Pipe::State::Closed || now_ - arriving.began >= askInterval)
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
        guests_[guest] = {fresh, randomBytes(32), std::make_unique<Conversation>(), now_};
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
    if (!present.conversation->resume(std::move(arriving.line), std::move(arriving.reader), receivedByClient, now_))
        engine::logWarning("a client counts messages that were never sent");
}

void NetServer::send(Guest guest, const CommandMessage& message)
{
    if (const auto entry = guests_.find(guest); entry != guests_.end() && !entry->second.dismissed)
        entry->second.conversation->send(message);
}

void NetServer::confirm()
{
    for (auto& [guest, present] : guests_)
        present.conversation->confirm();
}

void NetServer::dismiss(Guest guest)
{
    if (const auto entry = guests_.find(guest); entry != guests_.end())
        entry->second.dismissed = true;
}

const std::string& NetServer::challenge(Guest guest) const
{
    return guests_.at(guest).challenge;
}
