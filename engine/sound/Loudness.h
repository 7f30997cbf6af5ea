#pragma once

#include <span>

namespace engine {

constexpr int soundRate = 44100;  // of all that is mixed: left and right by turns

// How loud the loudest 0.4 seconds seem to a listener, in LUFS: ears hardly notice what is low, and a short tick less than a long tone.
float loudnessOf(std::span<const float> samples);

}  // namespace engine
