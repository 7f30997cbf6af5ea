#pragma once

#include "engine/base/Signal.h"

#include <set>

// Questions of the game, to the host or to a service beside it, that wait for their answers. A player's wait looks here.
class Questions {
public:
    int asked() const { return asked_; }  // so far; a question's number is how many there were before it
    int begin() { return *open_.insert(asked_++).first; }
    void end(int number);  // it has its answer, or can't get one any more
    bool areAnswered(int first, int last) const;  // all from `first` to before `last`

    engine::Signal<> ANSWERED;

private:
    int asked_ = 0;
    std::set<int> open_;
};

Questions& questions();
