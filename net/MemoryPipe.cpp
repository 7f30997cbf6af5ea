#include "net/Pipe.h"

namespace {

struct Line {
    std::string waiting[2];  // by the end that will read it
    bool closed = false;
};

class MemoryPipe final : public Pipe {
public:
    MemoryPipe(std::shared_ptr<Line> line, int end) : line_(std::move(line)), end_(end) {}
    ~MemoryPipe() override { line_->closed = true; }

    // What was sent before the other end went is still read.
    State state() override { return line_->closed && line_->waiting[end_].empty() ? State::Closed : State::Open; }

    void send(std::string_view bytes) override
    {
        if (!line_->closed)
            line_->waiting[1 - end_].append(bytes);
    }

    std::string receive() override { return std::exchange(line_->waiting[end_], {}); }

private:
    std::shared_ptr<Line> line_;
    int end_;
};

} // namespace

std::pair<std::unique_ptr<Pipe>, std::unique_ptr<Pipe>> memoryPipe()
{
    const auto line = std::make_shared<Line>();
    return {std::make_unique<MemoryPipe>(line, 0), std::make_unique<MemoryPipe>(line, 1)};
}
