#pragma once

#include "engine/base/Log.h"

#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// A table of states and events. An event without a row for the present state is refused and changes nothing. One that
// leads to the present state runs only its own action; else the new state's action comes first, then the event's.
// Actions may fire further events, which are worked off at once.
class StateMachine {
public:
    using Name = std::string_view;  // of a state or an event: a literal
    static constexpr Name any = "*";

    struct Row {
        Name event;
        std::vector<Name> from;
        Name to;
    };

    StateMachine(std::string owner, Name initial, std::vector<Row> rows) : owner_(std::move(owner)), state_(initial), rows_(std::move(rows)) {}

    void onEnter(Name state, std::function<void()> action) { entering_[state] = std::move(action); }
    void after(Name event, std::function<void()> action) { after_[event] = std::move(action); }

    bool fire(Name event);
    Name state() const { return state_; }
    bool is(Name state) const { return state_ == state; }

private:
    const Row* rowFor(Name event) const;

    std::string owner_;
    Name state_;
    std::vector<Row> rows_;
    std::map<Name, std::function<void()>> entering_;
    std::map<Name, std::function<void()>> after_;
};
