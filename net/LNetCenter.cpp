/*
 * Leads the client from an opened pipe through the greeting into a conversation. connectHost()
 * starts an attempt, greet() sends Hello and waits, and a fitting Welcome hands pipe and reader
 * over to the Conversation. All of this advances in update(), which getState() and
 * getAvailableCmdCount() call too, so merely asking may change the state and dispatch events.
 * SOCKETDISCONNECTED leaves a conversation that can be restored, SOCKETDIE one that can't go on.
 */
#include "net/LNetCenter.h"

#include "app/constant/globalcmd.h"
#include "engine/base/Log.h"
#include "net/Challenge.h"

using namespace std::chrono_literals;

namespace {

// A city with all its troops, heroes and mails fits many times over.
constexpr std::size_t largestAnswer = 16 << 20;

// Sending such a message starts the clock of 15 seconds, and taking one that came stops it.
bool isLoginStep(const CommandMessage& message)
{
    return message.Cmd() == CMD_GAME_LOGIN || message.Cmd() == CMD_LOW_GAME_PLAYER_CHECK;
}

} // namespace

void LNetCenter::connectHost(const std::string& host, int port, bool restoring)
{
    // Restoring keeps the name and the queued messages. A new conversation has an empty name, with
    // which Hello asks for a new one.
    if (!restoring || !conversation_) {
        conversation_ = std::make_unique<Conversation>();
        name_.clear();
        challenge_.clear();
        loginStepBegan_.reset();
    }
    conversation_->dropLine();
    state_ = SOCKETUNDEFINED;
    // A new reader, because the last one may hold half a frame of an earlier line or have been
    // moved away.
    reader_ = FrameReader{largestAnswer};
    greeted_ = false;
    attemptBegan_ = scheduler_.now();
    attempt_ = open_(host, port);
}

void LNetCenter::close()
{
    if (conversation_)
        conversation_->sayGoodbye();
    conversation_.reset();
    attempt_.reset();
    loginStepBegan_.reset();
    state_ = SOCKETDISCONNECTED;
}

void LNetCenter::endAttempt(SocketState state)
{
    attempt_.reset();
    state_ = state;
}

void LNetCenter::greet()
{
    const Pipe::State pipe = attempt_->state();
    // Asked before the attempt can end, since ending it destroys the pipe that knows.
    if (attempt_->isOfAnother())
        events.dispatch(LNetCenterEvent::HostIsAnother);
    // Opening and greeting share one askInterval: an attempt begun at 100 seconds ends at 105.
    if (pipe == Pipe::State::Closed || scheduler_.now() - attemptBegan_ >= askInterval)
        return endAttempt(SOCKETDISCONNECTED);
    if (pipe == Pipe::State::Opening)
        return;
    if (!greeted_) {
        greeted_ = true;
        attempt_->send(FrameWriter{}.block(name_).number(conversation_->received()).take(FrameKind::Hello));
    }
    try {
        reader_.feed(attempt_->receive());
        // One frame is taken. Messages that came right behind the Welcome stay in the reader,
        // which the conversation takes over.
        if (const auto answer = reader_.next())
            handleGreeting(*answer);
    } catch (const BadMessage& error) {
        engine::logWarning("the greeting of the host is no greeting: {}", error.what());
        endAttempt(SOCKETDISCONNECTED);
    }
}

void LNetCenter::handleGreeting(const PipeFrame& answer)
{
    if (answer.kind == FrameKind::Unknown) {
        endAttempt(SOCKETDIE);
        events.dispatch(LNetCenterEvent::LNETCENTER_FC_ACT_RESET_EVENT);
        return;
    }
    if (answer.kind != FrameKind::Welcome)
        throw BadMessage{"something else came first"};

    FrameFields fields{answer};
    name_ = fields.block();
    const std::uint64_t receivedByHost = fields.number();
    challenge_ = fields.block();
    // Checked while the attempt still has its pipe, and before resume() sends queued messages to
    // this host.
    if (!isOwnChallenge(challenge_, *attempt_)) {
        engine::logError("this host passes on what another one has asked");
        challenge_.clear();
        return endAttempt(SOCKETDISCONNECTED);
    }
    // The move empties attempt_ whether the counts fit or not, so update() greets no more.
    if (conversation_->resume(std::move(attempt_), std::move(reader_), receivedByHost, scheduler_.now()))
        state_ = SOCKETCONNECTED;
    else
        endAttempt(SOCKETDIE);
}

void LNetCenter::update()
{
    if (attempt_)
        greet();
    if (!conversation_ || state_ == SOCKETDIE)
        return;
    if (state_ == SOCKETCONNECTED) {
        conversation_->update(scheduler_.now());
        conversation_->confirm();
    }
    watchAnswers();  // also while a new line is sought: the player waits all the same
    if (state_ != SOCKETCONNECTED)
        return;
    // Asked before hasLine(), because a goodbye drops the line too and would otherwise pass for a
    // break that can be restored.
    if (conversation_->endedByPeer()) {
        state_ = SOCKETDIE;
        events.dispatch(LNetCenterEvent::LNETCENTER_FC_ACT_RESET_EVENT);
    } else if (!conversation_->hasLine()) {
        state_ = SOCKETDISCONNECTED;
    }
}

void LNetCenter::watchAnswers()
{
    // Looks at the oldest unconfirmed message: the first event comes after 5 seconds, the second
    // after 10, each once until the wait falls below 5 again. If the first look comes after 12
    // seconds, the second event follows at the next call.
    const auto since = conversation_->unconfirmedSince();
    const engine::Duration waited = since ? scheduler_.now() - *since : engine::Duration{};
    if (waited < askInterval) {
        slowAnswers_ = 0;
    } else if (slowAnswers_ == 0) {
        slowAnswers_ = 1;
        events.dispatch(LNetCenterEvent::LNETCENTER_FC_ACT_TIMEOUT_EVENT);
    } else if (slowAnswers_ == 1 && waited >= 2 * askInterval) {
        slowAnswers_ = 2;
        events.dispatch(LNetCenterEvent::LNETCENTER_FC_ACT_TIMEOUT_EVENT_MORE);
    }
    // Without a line the clock runs on, but the event waits for the connection. The reset lets it
    // come once for each step sent.
    if (state_ == SOCKETCONNECTED && loginStepBegan_ && scheduler_.now() - *loginStepBegan_ > 15s) {
        loginStepBegan_.reset();
        events.dispatch(LNetCenterEvent::LNETCENTER_FC_ACT_CTRL_TIMEOUT_EVENT);
    }
}

SocketState LNetCenter::getState()
{
    update();
    return state_;
}

int LNetCenter::getAvailableCmdCount()
{
    update();
    return conversation_ ? static_cast<int>(conversation_->messagesWaiting()) : 0;
}

std::optional<CommandMessage> LNetCenter::getCmdForLua()
{
    if (!conversation_)
        return std::nullopt;
    auto message = conversation_->takeMessage();
    if (message && isLoginStep(*message))
        loginStepBegan_.reset();
    return message;
}

void LNetCenter::sendCmdP(const CommandMessage& message)
{
    if (!conversation_)
        return;
    if (isLoginStep(message))
        loginStepBegan_ = scheduler_.now();
    conversation_->send(message);
}
