/*
 * Joins two ends inside one program through a Line that both share, so it lives until the second
 * end is gone. What one end sends is appended to the other's text, and the other's onNews is
 * called, so nobody needs to ask in between.
 */
#include "net/Pipe.h"

namespace {

class MemoryPipe;

struct Line {
    std::string waiting[2];  // by the end that will read it
    MemoryPipe* ends[2]{};
};

class MemoryPipe final : public Pipe {
public:
    MemoryPipe(std::shared_ptr<Line> line, int end) : line_(std::move(line)), end_(end) { line_->ends[end_] = this; }
    ~MemoryPipe() override
    {
        // The place is cleared first, so that whoever looks from within onNews finds this end gone
        // already.
        line_->ends[end_] = nullptr;
        tellOther();
    }

    // What was sent before the other end went is still read.
    State state() override { return !other() && line_->waiting[end_].empty() ? State::Closed : State::Open; }

    void send(std::string_view bytes) override
    {
        if (!other())
            return;
        line_->waiting[1 - end_].append(bytes);
        tellOther();
    }

    // Leaves the text empty, so hasNews() goes back to no while the other end is there.
    std::string receive() override { return std::exchange(line_->waiting[end_], {}); }
    std::string fingerprint() const override { return {}; }
    bool hasNews() const override { return !other() || !line_->waiting[end_].empty(); }
    std::size_t waiting() const override { return line_->waiting[1 - end_].size(); }

private:
    MemoryPipe* other() const { return line_->ends[1 - end_]; }
    void tellOther() const
    {
        if (other() && other()->onNews)
            other()->onNews();
    }

    std::shared_ptr<Line> line_;
    int end_;
};

} // namespace

std::pair<std::unique_ptr<Pipe>, std::unique_ptr<Pipe>> memoryPipe()
{
    const auto line = std::make_shared<Line>();
    return {std::make_unique<MemoryPipe>(line, 0), std::make_unique<MemoryPipe>(line, 1)};
}
