#pragma once

#include "app/models/queue/QueueLogic.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"

#include <functional>
#include <optional>

// One running job in the corner of the main screen, whichever feature owns it. Its button does what helps most now:
// finish it for nothing, ask the alliance, go and see, call troops back, or speed it up.
class TimeLBMainWidget final : public TimeLoadingBarWithTip {
public:
    using SpeedUp = std::function<void(Button& button, const Queue& queue)>;
    TimeLBMainWidget(Queue queue, SpeedUp speedUpCallback);

    static Size getSelfSize();  // of every row
    const Queue& queue() const { return queue_; }

    Button* btn_state = nullptr;

protected:
    void timeQueueUpdate() override;

private:
    enum class State { SpeedUp, Free, Help, GoTo, Back };

    int queueCate() const;
    void showIcon();
    void updateState();
    State nextState() const;
    void dress(State state);
    void btnStateCallback();

    Queue queue_;
    SpeedUp speedUp_;
    std::optional<State> state_;
};
