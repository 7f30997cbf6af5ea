#pragma once

#include "net/Pipe.h"

// A line that can be cut, as on a train that enters a tunnel. It doesn't come back: the next one does.
class CuttablePipe final : public Pipe {
public:
    CuttablePipe(std::unique_ptr<Pipe> inner, const bool& isCut) : inner_(std::move(inner)), isCut_(isCut) {}

    State state() override
    {
        isBroken_ |= isCut_;
        return isBroken_ ? State::Closed : inner_->state();
    }
    void send(std::string_view bytes) override
    {
        if (state() != State::Closed)
            inner_->send(bytes);
    }
    std::string receive() override { return state() == State::Closed ? std::string{} : inner_->receive(); }
    std::string fingerprint() const override { return inner_->fingerprint(); }
    bool isOfAnother() const override { return inner_->isOfAnother(); }

private:
    std::unique_ptr<Pipe> inner_;
    const bool& isCut_;
    bool isBroken_ = false;
};
