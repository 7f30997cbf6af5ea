/*
 * Carries messages in order over lines that may break. send() queues each encoded message in
 * unconfirmed_ and hands it to the pipe if there is one; update() reads frames, and a Confirm
 * takes from the front of the queue what the other end has counted. resume() settles the counts
 * first and then sends the rest again on the new pipe. Messages travel without numbers, so sent_,
 * received_ and the order of the queue must stay in step.
 */
#include "net/Conversation.h"

#include "engine/base/Log.h"

#include <utility>

void Conversation::send(const CommandMessage& message)
{
    if (endedByPeer_)
        return;
    // Queued even without a line, for resume() to send. The time is that of the last update() or
    // resume().
    unconfirmed_.push_back({encodeMessage(message), now_});
    unconfirmedBytes_ += unconfirmed_.back().frame.size();
    ++sent_;
    if (pipe_)
        pipe_->send(unconfirmed_.back().frame);
    if (unconfirmedBytes_ > mostWaiting_)
        giveUp();
}

void Conversation::trust(std::size_t mostWaiting, std::size_t largestMessage)
{
    mostWaiting_ = mostWaiting;
    if (reader_)
        reader_->allow(largestMessage);
}

void Conversation::giveUp()
{
    // Logged first, because the count is cleared below. endedByPeer_ is set for our own giving up
    // too: it makes send() drop whatever follows.
    engine::logWarning("a conversation is given up: {} bytes wait for it", bytesWaiting());
    endedByPeer_ = true;
    incoming_.clear();
    unconfirmed_.clear();
    unconfirmedBytes_ = 0;
    dropLine();
}

bool Conversation::dropConfirmed(std::uint64_t receivedByPeer)
{
    // With 10 sent and 3 still queued the first kept is 7, so counts from 7 to 10 fit, and 9 drops
    // two frames. A lower count asks for messages that are gone, a higher one speaks of messages
    // that were not sent.
    const std::uint64_t firstKept = sent_ - unconfirmed_.size();
    if (receivedByPeer < firstKept || receivedByPeer > sent_)
        return false;
    for (std::uint64_t i = firstKept; i < receivedByPeer; ++i) {
        unconfirmedBytes_ -= unconfirmed_.front().frame.size();
        unconfirmed_.pop_front();
    }
    return true;
}

bool Conversation::resume(std::unique_ptr<Pipe> pipe, FrameReader reader, std::uint64_t receivedByPeer, engine::Duration now)
{
    if (!dropConfirmed(receivedByPeer))
        return false;
    now_ = lastHeard_ = now;
    asked_ = false;
    // The greeting has already told the other end this count.
    confirmed_ = received_;
    pipe_ = std::move(pipe);
    reader_ = std::move(reader);
    // The frames keep their old times, so unconfirmedSince() goes on counting across the break.
    for (const Sent& sent : unconfirmed_)
        pipe_->send(sent.frame);
    return true;
}

void Conversation::update(engine::Duration now, bool reads)
{
    const engine::Duration absence = now - std::exchange(now_, now);
    if (!pipe_)
        return;
    if (absence >= askInterval) {
        // This program was stopped, or slept with its machine: the silence was its own.
        lastHeard_ += absence;
        for (Sent& sent : unconfirmed_)
            sent.time += absence;
    }
    if (reads) {
        read();
    } else if (now - lastHeard_ >= askInterval) {
        // He may have asked whether we are still there.
        lastHeard_ = now;
        sendCount();
    }
    // read() drops the line at a goodbye or a bad frame.
    if (!pipe_)
        return;
    if (pipe_->state() == Pipe::State::Closed) {
        dropLine();
    } else if (pipe_->waiting() > mostWaiting_) {
        giveUp();
    } else if (now - lastHeard_ >= 2 * askInterval) {
        engine::logInfo("a line is given up after {} silent seconds", 2 * askInterval.count());
        dropLine();
    } else if (!asked_ && now - lastHeard_ >= askInterval) {
        asked_ = true;
        pipe_->send(encodeFrame(FrameKind::Ask));
    }
    flush();
}

void Conversation::read()
{
    try {
        const std::string bytes = pipe_->receive();
        if (!bytes.empty()) {
            lastHeard_ = now_;
            asked_ = false;
            reader_->feed(bytes);
        }
        // Asked again in each round, since handle() may drop the pipe; frames behind a goodbye are
        // left alone.
        while (pipe_) {
            const auto frame = reader_->next();
            if (!frame)
                break;
            handle(*frame);
        }
    } catch (const BadMessage& error) {
        // Messages that came before the bad frame stay queued and counted, so they aren't sent
        // again after a reconnect.
        engine::logWarning("a line is closed after {}", error.what());
        dropLine();
    }
    // One answer for all questions, or a few bytes each would fetch many.
    if (std::exchange(wasAsked_, false) && pipe_)
        sendCount();
}

void Conversation::sendCount()
{
    pipe_->send(FrameWriter{}.number(received_).take(FrameKind::Confirm));
    confirmed_ = received_;
}

void Conversation::handle(const PipeFrame& frame)
{
    switch (frame.kind) {
    case FrameKind::Message:
        // Decoded before it is counted: a message that throws here stays unconfirmed at the other
        // end.
        incoming_.push_back(decodeMessage(frame));
        ++received_;
        break;
    case FrameKind::Confirm:
        if (!dropConfirmed(FrameFields{frame}.number()))
            throw BadMessage{"a count that can't be"};
        break;
    case FrameKind::Ask: wasAsked_ = true; break;
    case FrameKind::Goodbye:
        endedByPeer_ = true;
        dropLine();
        break;
    default: throw BadMessage{"a greeting in the middle of a conversation"};
    }
}

void Conversation::confirm()
{
    if (pipe_ && confirmed_ != received_)
        sendCount();
}

void Conversation::flush()
{
    if (pipe_)
        pipe_->flush();
}

void Conversation::sayGoodbye()
{
    if (pipe_)
        pipe_->send(encodeFrame(FrameKind::Goodbye));
    // Pushes the goodbye out before the pipe is destroyed.
    flush();
    dropLine();
}

std::optional<CommandMessage> Conversation::takeMessage()
{
    if (incoming_.empty())
        return std::nullopt;
    CommandMessage message = std::move(incoming_.front());
    incoming_.pop_front();
    return message;
}

std::optional<engine::Duration> Conversation::unconfirmedSince() const
{
    if (unconfirmed_.empty())
        return std::nullopt;
    return unconfirmed_.front().time;
}
