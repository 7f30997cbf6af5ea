/*
 * Plays a row of pictures on an Image as an action, each for the same time. The frames are given
 * directly or gathered by a numbered name, and either way end in a ShowFrames, which picks the
 * frame from the time passed since start().
 */
#include "engine/widget/FrameAnimation.h"

#include "engine/widget/Image.h"

#include <algorithm>
#include <cstdlib>

namespace engine {

// "%d" and "%02d" (also written "%.2d") become numbers, the latter filled up with zeros.
static std::string numbered(std::string_view pattern, int number)
{
    const std::size_t percent = pattern.find('%');
    const std::size_t end = pattern.find('d', percent);
    if (percent == pattern.npos || end == pattern.npos)
        return std::string(pattern);
    std::string digits = std::to_string(number);
    std::string_view width = pattern.substr(percent + 1, end - percent - 1);
    // Leaves the bare width: "02" and ".2" both become "2", so 7 in "walk_%02d" gives "walk_07".
    // With no width the string ends up empty and nothing is filled up.
    width.remove_prefix(std::min(width.find_first_not_of("0."), width.size()));
    const auto least = std::size_t(width.empty() ? 0 : std::atoi(std::string(width).c_str()));
    if (digits.size() < least)
        digits.insert(0, least - digits.size(), '0');
    return std::string(pattern.substr(0, percent)) + digits + std::string(pattern.substr(end + 1));
}

ActionPtr showFrames(std::string_view pattern, Seconds each, int first)
{
    constexpr int most = 200;
    std::vector<const Frame*> frames;
    // Ends at the first missing number, so a gap hides what follows. The limit also ends the loop
    // for a pattern without a number, whose name is the same each time.
    for (int number = first; number < first + most && pictures().has(numbered(pattern, number)); ++number)
        frames.push_back(&pictures().frame(numbered(pattern, number)));
    return showFrames(std::move(frames), each);
}

namespace {

class ShowFrames final : public Action {
public:
    ShowFrames(std::vector<const Frame*> frames, Seconds each) : frames_(std::move(frames)), each_(each) {}

    void start(Node& node) override
    {
        passed_ = {};
        show(node);
    }
    std::optional<Seconds> step(Node& node, Seconds time) override
    {
        passed_ += time;
        show(node);
        // Gives back the time left over once finished: three frames of 0.1 s at 0.35 s leave 0.05
        // s. Without frames the duration is zero and the first step ends it.
        return passed_ >= duration() ? std::optional(passed_ - duration()) : std::nullopt;
    }
    Seconds duration() const override { return each_ * double(frames_.size()); }
    void setEasing(Easing) override {}

private:
    void show(Node& node)
    {
        auto* const image = dynamic_cast<Image*>(&node);
        // At or past the end the division gives the number of frames or more, so the last frame
        // stays. Nodes other than an Image just let the time pass.
        if (image && !frames_.empty())
            image->setFrame(frames_[std::min(std::size_t(passed_ / each_), frames_.size() - 1)]);
    }

    std::vector<const Frame*> frames_;
    Seconds each_;
    Seconds passed_{};
};

}  // namespace

ActionPtr showFrames(std::vector<const Frame*> frames, Seconds each)
{
    return std::make_unique<ShowFrames>(std::move(frames), each);
}

}  // namespace engine
