#pragma once

#include "engine/base/Scheduler.h"
#include "engine/base/Signal.h"
#include "net/Conversation.h"

#include <memory>
#include <optional>
#include <string>

enum SocketState : int {
    SOCKETUNDEFINED,
    SOCKETCONNECTED,
    SOCKETDISCONNECTED,
    SOCKETWILLDISCONNECT,
    SOCKETDIE,  // the host has forgotten the conversation: only a fresh one will do
};

// Events of the line that the player may be told about, while it works or tries to.
enum class LNetCenterEvent {
    LNETCENTER_FC_ACT_TIMEOUT_EVENT,       // 5 s without an answer
    LNETCENTER_FC_ACT_TIMEOUT_EVENT_MORE,  // 10 s
    LNETCENTER_FC_ACT_CTRL_TIMEOUT_EVENT,  // a step of the login takes more than 15 s
    LNETCENTER_FC_ACT_RESET_EVENT,         // the host has ended the conversation
    HostIsAnother,                         // somebody else answers where the known host was
};

// The client's end of the link to the game server. It is asked in every frame: nothing happens between two questions.
class LNetCenter {
public:
    LNetCenter(PipeOpener opener, const engine::Scheduler& scheduler) : open_(std::move(opener)), scheduler_(scheduler) {}

    // Starts one attempt. `restoring` goes on with the dropped conversation, where nothing gets lost or comes twice.
    void connectHost(const std::string& host, int port, bool restoring);
    void close();

    SocketState getState();
    int getAvailableCmdCount();
    std::optional<CommandMessage> getCmdForLua();
    // While the line is down the message waits for the next one.
    void sendCmdP(const CommandMessage& message);

    // The challenge that a login signs to prove whose account it is: new with every fresh connection.
    const std::string& challenge() const { return challenge_; }

    engine::Signal<LNetCenterEvent> events;

private:
    void update();
    void greet();
    void handleGreeting(const PipeFrame& answer);
    void endAttempt(SocketState state);
    void watchAnswers();

    PipeOpener open_;
    const engine::Scheduler& scheduler_;
    SocketState state_ = SOCKETUNDEFINED;

    std::unique_ptr<Pipe> attempt_;  // until the greetings are exchanged
    FrameReader reader_{0};
    engine::Duration attemptBegan_{};
    bool greeted_ = false;

    std::unique_ptr<Conversation> conversation_;
    std::string name_;
    std::string challenge_;

    int slowAnswers_ = 0;
    std::optional<engine::Duration> loginStepBegan_;
};
