#pragma once

#include "app/component/StateMachine.h"
#include "app/models/base/CmdPB.h"
#include "engine/base/Clock.h"
#include "engine/base/Signal.h"

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class LNetCenter;

// A manager's handlers, held by the manager as its last member: it goes first, so that no message meets a manager that is
// half gone.
using CommandCallbacks = std::vector<engine::Listener>;

// The one connection to the game server. It restores a dropped line for thirty seconds before it gives up, and hands
// each message to the one handler of its group and action.
class Svrconn {
public:
    static constexpr std::chrono::seconds MAX_RESTORE_CONNEFCT_TIME{30};

    explicit Svrconn(LNetCenter& net);

    void connect(const std::string& host, int port);
    void close();
    bool CheckLNState() const;  // is the line up at this moment?
    bool getIsFirstConnect() const { return isFirstConnect_; }
    const std::string& challenge() const;  // what a login has to sign, new with each fresh connection

    // callbacks_ = svrconn.addcmdcbtable({{CMD_CITY_MODULE, STC_UPDATE_CITY_STATE, this, &CityMgr::UpdateCityState}, ...});
    CommandCallbacks addcmdcbtable(std::vector<CommandHandler> handlers);
    engine::Listener addcmdcallback(CommandHandler handler);

    template <class Message, class Call>
    engine::Listener addcmdcallback(int cmd, int action, Call call)
    {
        using Taken = std::conditional_t<std::is_invocable_v<Call&, const Message&>, Message, std::shared_ptr<Message>>;
        return addcmdcallback({cmd, action, CmdPB::reading<Taken>(std::move(call))});
    }

    void sendcmd(const CommandMessage& message);
    // Without a function of its own an answer goes to whoever has enrolled for that message.
    void ask(const CommandMessage& question, CommandCallback answered, const google::protobuf::Descriptor* record);
    void dispatchcmd(CommandMessage& message);  // hands a message to its callback as if it had just come

    std::vector<std::shared_ptr<const CommandHandler>> commands() const;  // all that somebody listens to at this moment

    engine::Signal<> MESSAGES_TAKEN;                // the managers have heard everything that has come
    engine::Signal<> SERVER_CONNECTED;              // a fresh connection stands
    engine::Signal<> SERVER_BLOCKED;                // given up, or closed
    engine::Signal<> SERVER_RECONNECT_TIP;          // restoring takes so long that the player should know
    engine::Signal<> SERVER_RESTORE_RECONNECT_TIP;  // the dropped line is back, nothing was lost

private:
    void update();
    void cmdupdate();
    void checkNetCenterState();

    void tryConnect();
    void connected();
    void failed();
    void doRestore();
    void giveUp();
    void resetRestore();

    struct Question {
        int number;  // among all Questions
        std::shared_ptr<const CommandHandler> answer;
    };
    void forgetQuestions();

    LNetCenter& net_;
    StateMachine state_;
    std::string host_;
    int port_ = 0;  // 0: no server is set
    int ncstate_;

    bool isFirstConnect_ = true;
    bool isRestoring_ = false;
    int attempts_ = 0;
    engine::Duration restoringSince_{};
    std::optional<engine::Duration> lastTip_;

    std::map<std::pair<int, int>, std::weak_ptr<const CommandHandler>> cmdcb_;
    std::vector<Question> open_;  // in the order of asking
    engine::Listener restoring_;
    engine::Listener polling_;
};
