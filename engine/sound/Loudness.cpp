/*
 * Measures samples that hold left and right by turns: each side runs through its own filters,
 * their squares are summed by tenths of a second, and the loudest four neighbouring tenths give
 * the result.
 */
#include "engine/sound/Loudness.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <vector>

namespace engine {

namespace {

// Keeps the last two inputs and outputs, so one instance serves one side only, sample after sample
// in order.
class Filter {
public:
    Filter(std::array<double, 3> now, std::array<double, 2> before) : now_(now), before_(before) {}

    double operator()(double in)
    {
        const double out = now_[0] * in + now_[1] * in1_ + now_[2] * in2_ - before_[0] * out1_ - before_[1] * out2_;
        in2_ = in1_;
        in1_ = in;
        out2_ = out1_;
        return out1_ = out;
    }

private:
    std::array<double, 3> now_;
    std::array<double, 2> before_;
    double in1_ = 0, in2_ = 0, out1_ = 0, out2_ = 0;
};

// As ITU-R BS.1770 weighs what ears hear, for 44,100 samples a second: the head makes high tones louder, low ones fade.
struct Ear {
    Filter head{{1.5308412300503478, -2.6509799951547297, 1.169079079921587}, {-1.6636551132560204, 0.7125954280732254}};
    Filter low{{1, -2, 1}, {-1.989169673629796, 0.9891990357870393}};

    double operator()(double in) { return low(head(in)); }
};

}  // namespace

float loudnessOf(std::span<const float> samples)
{
    constexpr std::size_t tenth = 2 * soundRate / 10;
    constexpr std::size_t window = 4;  // tenths of a second
    // The extra tenths stay zero and give even the shortest sound a full window: a steady tone of
    // 0.1 seconds counts about 6 dB less than one of 0.4.
    std::vector<double> tenths(samples.size() / tenth + window);
    Ear left, right;
    for (std::size_t i = 0; i + 1 < samples.size(); i += 2)
        tenths[i / tenth] += std::pow(left(samples[i]), 2) + std::pow(right(samples[i + 1]), 2);
    double loudest = 0;
    for (std::size_t i = 0; i + window <= tenths.size(); ++i)
        loudest = std::max(loudest, tenths[i] + tenths[i + 1] + tenths[i + 2] + tenths[i + 3]);
    constexpr double silence = 1e-9;
    // The small addition keeps the logarithm finite: pure silence gives about -90.7.
    return float(-0.691 + 10 * std::log10(loudest / (window * tenth / 2) + silence));
}

}  // namespace engine
