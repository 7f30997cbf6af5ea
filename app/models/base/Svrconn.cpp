/*
 * Runs the line to the game server from one timer that first delivers messages and then looks at
 * the socket. A change of the socket becomes an event of the state machine, and entering a state
 * connects, reports success or schedules the next try. isFirstConnect_ decides what a failure
 * means: a fresh connection ends there, while a line that once stood is restored. Messages go
 * first to the oldest matching open question, then to the enrolled handler.
 */
#include "app/models/base/Svrconn.h"

#include "app/component/Screens.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Questions.h"
#include "engine/base/Scheduler.h"
#include "net/LNetCenter.h"

#include <algorithm>
#include <utility>

namespace {

constexpr auto pollInterval = std::chrono::milliseconds{33};
constexpr auto restoreSpacing = std::chrono::milliseconds{100};
constexpr auto timePerTip = std::chrono::seconds{5};

} // namespace

// A dropped line passes from connected to tryfirstcnn, then trysecondcnn, then failed, one
// "blocked" at a time. From failed, "restore" leads straight to trysecondcnn, so each later round
// makes a single attempt.
Svrconn::Svrconn(LNetCenter& net)
    : net_(net),
      state_("Svrconn", "idle",
             {
                 {"connect", {"idle", "closed", "failed"}, "tryfirstcnn"},
                 {"established", {"tryfirstcnn", "trysecondcnn"}, "connected"},
                 {"blocked", {"tryfirstcnn"}, "trysecondcnn"},
                 {"blocked", {"trysecondcnn", "closed"}, "failed"},
                 {"blocked", {"connected"}, "tryfirstcnn"},
                 {"restore", {"failed"}, "trysecondcnn"},
                 // A host that was restarted has forgotten us, however soon we ask.
                 {"restoreDie", {"connected", "tryfirstcnn", "trysecondcnn"}, "failed"},
                 {"shutdown", {"connected", "tryfirstcnn", "trysecondcnn", "failed", "idle"}, "closed"},
             }),
      ncstate_(SOCKETUNDEFINED)
{
    state_.onEnter("tryfirstcnn", [this] { tryConnect(); });
    state_.onEnter("trysecondcnn", [this] { tryConnect(); });
    state_.onEnter("connected", [this] { connected(); });
    state_.onEnter("failed", [this] { failed(); });
    state_.after("shutdown", [this] { net_.close(); });
    // A timer rather than every frame, so that a game in which nothing moves may sleep.
    polling_ = engine::scheduler().every(pollInterval, [this] { update(); });
}

void Svrconn::connect(const std::string& host, int port)
{
    if (port_ != 0)
        engine::logError("you have connected to a server, and you should shutdown the pre-connection first");
    host_ = host;
    port_ = port;
    // Host and port must be set by now, since entering tryfirstcnn uses them to connect.
    state_.fire("connect");
    screens().startLoading(textOf("connecting"));
}

void Svrconn::close()
{
    port_ = 0;
    // A restore that is still scheduled must not reopen the line after it was closed.
    restoring_.end();
    if (state_.is("closed"))
        return;
    state_.fire("shutdown");
    resetRestore();
    forgetQuestions();
    isFirstConnect_ = true;
    ncstate_ = SOCKETUNDEFINED;  // a line that was down already must be reported once more
}

bool Svrconn::CheckLNState() const
{
    return net_.getState() == SOCKETCONNECTED;
}

const std::string& Svrconn::challenge() const
{
    return net_.challenge();
}

CommandCallbacks Svrconn::addcmdcbtable(std::vector<CommandHandler> handlers)
{
    CommandCallbacks callbacks;
    for (CommandHandler& handler : handlers)
        callbacks.push_back(addcmdcallback(std::move(handler)));
    return callbacks;
}

engine::Listener Svrconn::addcmdcallback(CommandHandler handler)
{
    if (!handler.callback)
        throw std::invalid_argument("a command without a callback");
    // The map holds a weak pointer and the returned Listener owns the handler, so dropping the
    // Listener is all it takes to stop listening.
    std::weak_ptr<const CommandHandler>& slot = cmdcb_[{handler.cmd, handler.action}];
    if (!slot.expired())
        engine::logError("command {}, action {} has a new callback; the one before it hears nothing any more", handler.cmd, handler.action);
    auto kept = std::make_shared<CommandHandler>(std::move(handler));
    slot = kept;
    return engine::Listener{std::move(kept)};
}

std::vector<std::shared_ptr<const CommandHandler>> Svrconn::commands() const
{
    std::vector<std::shared_ptr<const CommandHandler>> answered;
    for (const auto& [command, slot] : cmdcb_)
        if (auto handler = slot.lock())
            answered.push_back(std::move(handler));
    // A question without a callback is left out here, because its answer goes to an enrolled
    // handler, which is listed above if there is one.
    for (const Question& question : open_)
        if (question.answer->callback)
            answered.push_back(question.answer);
    return answered;
}

void Svrconn::sendcmd(const CommandMessage& message)
{
    engine::logDebug("send command {}, action {}", message.Cmd(), message.Action());
    net_.sendCmdP(message);
}

void Svrconn::ask(const CommandMessage& question, CommandCallback answered, const google::protobuf::Descriptor* record)
{
    const auto answer = std::make_shared<CommandHandler>(question.Cmd(), answerOf(question.Action()), std::move(answered));
    answer->record = record;
    // The question is entered before it is sent, also when it has no callback, so that waits on
    // questions() see it as open.
    open_.push_back({questions().begin(), answer});
    sendcmd(question);
}

void Svrconn::forgetQuestions()
{
    // The list is emptied before the loop, because end() dispatches ANSWERED and a listener may
    // ask something new meanwhile.
    for (const Question& question : std::exchange(open_, {}))
        questions().end(question.number);
}

void Svrconn::update()
{
    // What arrived before a drop is delivered before the drop is acted on.
    cmdupdate();
    checkNetCenterState();
}

void Svrconn::cmdupdate()
{
    bool hasAny = false;
    // The count is taken once, so messages that come in during the loop wait for the next poll and
    // can't hold this one up.
    for (auto count = net_.getAvailableCmdCount(); count > 0; --count) {
        auto message = net_.getCmdForLua();
        if (!message)
            break;
        engine::guarded([&] { dispatchcmd(*message); });
        hasAny = true;
    }
    if (hasAny)
        engine::guarded([this] { MESSAGES_TAKEN.dispatch(); });
}

void Svrconn::dispatchcmd(CommandMessage& message)
{
    const auto found = cmdcb_.find({message.Cmd(), message.Action()});
    // The lock keeps the handler alive through its callback, even if the callback drops the
    // Listener that owns it.
    const auto handler = found == cmdcb_.end() ? nullptr : found->second.lock();
    // The host answers questions of one kind in their order, and those about the lucky draw in another group. What somebody
    // has enrolled for in that group is news of its own, also under the number of an answer.
    const auto question = std::ranges::find_if(open_, [&](const Question& asked) {
        return asked.answer->action == message.Action() && (asked.answer->cmd == message.Cmd() || !handler);
    });
    if (question != open_.end()) {
        // Taken out and erased before the callback runs: the callback may ask again, which can
        // reallocate open_ and would leave the iterator dangling.
        const Question asked = std::move(*question);
        open_.erase(question);
        questions().end(asked.number);
        // An answer with a callback of its own stops here and doesn't reach the enrolled handler;
        // one without falls through to it.
        if (asked.answer->callback)
            return asked.answer->callback(message);
    }
    if (!handler) {
        engine::logInfo("Svrconn:dispatchcmd cmd={:x}, action={:x} is ignored", message.Cmd(), message.Action());
        return;
    }
    handler->callback(message);
}

void Svrconn::checkNetCenterState()
{
    const auto state = net_.getState();
    // Acts on changes only. A state that lasts for many polls fires one event, unless ncstate_ was
    // set back to SOCKETUNDEFINED in between.
    if (state == ncstate_)
        return;
    ncstate_ = state;
    switch (state) {
    case SOCKETCONNECTED:
        if (!state_.is("idle"))
            state_.fire("established");
        break;
    case SOCKETDISCONNECTED:
    case SOCKETWILLDISCONNECT: state_.fire("blocked"); break;
    case SOCKETDIE:
        // Set before the event, because failed() reads it: the line is then given up at once
        // instead of being restored.
        isFirstConnect_ = true;
        state_.fire("restoreDie");
        break;
    default: break;
    }
}

void Svrconn::tryConnect()
{
    if (global.gameStatus == gameStatusEnum::EnterForeground) {
        giveUp();
        return;
    }
    if (isRestoring_) {
        ++attempts_;
        if (isFirstConnect_ || engine::scheduler().now() - restoringSince_ > MAX_RESTORE_CONNEFCT_TIME) {
            giveUp();
            return;
        }
    }
    ncstate_ = SOCKETUNDEFINED;  // so that the next state is this attempt's outcome, whatever it is
    // The last argument is false for a fresh connection and true once a line has stood.
    net_.connectHost(host_, port_, !isFirstConnect_);
}

void Svrconn::giveUp()
{
    resetRestore();
    // As in the case of SOCKETDIE, this makes failed() report SERVER_BLOCKED rather than schedule
    // another restore.
    isFirstConnect_ = true;
    state_.fire("blocked");
}

void Svrconn::connected()
{
    // The flag is cleared after the signals, so listeners still see from getIsFirstConnect() which
    // kind of connection this is.
    if (isFirstConnect_)
        SERVER_CONNECTED.dispatch();
    else
        SERVER_RESTORE_RECONNECT_TIP.dispatch();
    if (isRestoring_)
        engine::logInfo("the line is back after {} attempts", attempts_);
    isFirstConnect_ = false;
    resetRestore();
}

void Svrconn::failed()
{
    if (isFirstConnect_) {
        resetRestore();
        // Nobody will answer these any more. While a line is being restored they stay open, since
        // their answers may still come.
        forgetQuestions();
        // Cleared before the signal, so that a listener may call connect() again right away.
        port_ = 0;
        SERVER_BLOCKED.dispatch();
        return;
    }
    restoring_ = engine::scheduler().after(restoreSpacing, [this] { doRestore(); });
    const auto now = engine::scheduler().now();
    // Without a last tip the first failure tells the player at once; after that a tip needs more
    // than five seconds since the one before or since restoring began.
    if (!lastTip_ || now - *lastTip_ > timePerTip) {  // not at each of the ten attempts a second
        lastTip_ = now;
        SERVER_RECONNECT_TIP.dispatch();
    }
}

void Svrconn::doRestore()
{
    state_.fire("restore");
    // Later rounds keep the first start time, so the thirty seconds cover the whole restoring and
    // not each attempt. If it began at second 10, the first attempt after second 40 gives up.
    if (isRestoring_)
        return;
    isRestoring_ = true;
    attempts_ = 0;
    restoringSince_ = engine::scheduler().now();
    lastTip_ = restoringSince_;
}

void Svrconn::resetRestore()
{
    isRestoring_ = false;
    attempts_ = 0;
    restoringSince_ = {};
    lastTip_.reset();
}
