#pragma once

#include "engine/base/Clock.h"
#include "net/Frame.h"
#include "net/Pipe.h"

#include <chrono>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>

// The heartbeat: a silent line is asked after this time, and its timeout has come when nothing has by the next.
inline constexpr std::chrono::seconds askInterval{5};

// One end of a conversation that outlives its lines. Both ends count the messages that came and keep those that the other has
// not confirmed; after a reconnect they exchange their counts and go on where they were.
class Conversation {
public:
    // The conversation is given up when more bytes than this wait for the other end, which then has stopped listening.
    explicit Conversation(std::size_t mostWaiting = 32 << 20) : mostWaiting_(mostWaiting) {}
    // The other end is known now: more may wait for it, and it may say more at once.
    void trust(std::size_t mostWaiting, std::size_t largestMessage);

    void send(const CommandMessage& message);

    // Goes on over this line, on which the greetings have been exchanged. False when the counts don't fit together.
    bool resume(std::unique_ptr<Pipe> pipe, FrameReader reader, std::uint64_t receivedByPeer, engine::Duration now);
    void dropLine() { pipe_.reset(); }
    // Says nothing more, and hears nothing.
    void giveUp();
    bool hasLine() const { return pipe_ != nullptr; }
    bool hasNews() const { return pipe_ && pipe_->hasNews(); }

    // Reads what has come and keeps the line alive. A line that broke, fell silent or talked nonsense is dropped. While it
    // isn't read nobody can call it silent, and the other end hears that we are still here.
    void update(engine::Duration now, bool reads = true);
    // Tells the other end what has come; one call after all messages of a turn saves a frame for each.
    void confirm();
    void flush();
    void sayGoodbye();

    std::optional<CommandMessage> takeMessage();
    std::size_t messagesWaiting() const { return incoming_.size(); }

    std::uint64_t received() const { return received_; }
    std::size_t bytesWaiting() const { return unconfirmedBytes_ + (pipe_ ? pipe_->waiting() : 0); }
    bool allConfirmed() const { return unconfirmed_.empty(); }
    std::optional<engine::Duration> unconfirmedSince() const;
    bool endedByPeer() const { return endedByPeer_; }

private:
    struct Sent {
        std::string frame;
        engine::Duration time;
    };

    void read();
    void sendCount();
    void handle(const PipeFrame& frame);
    bool dropConfirmed(std::uint64_t receivedByPeer);

    std::size_t mostWaiting_;
    std::unique_ptr<Pipe> pipe_;
    std::optional<FrameReader> reader_;
    engine::Duration now_{};
    engine::Duration lastHeard_{};
    bool asked_ = false;
    bool wasAsked_ = false;

    std::deque<Sent> unconfirmed_;
    std::size_t unconfirmedBytes_ = 0;
    std::uint64_t sent_ = 0;
    std::deque<CommandMessage> incoming_;
    std::uint64_t received_ = 0;
    std::uint64_t confirmed_ = 0;
    bool endedByPeer_ = false;
};
