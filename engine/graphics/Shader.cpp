/*
 * Keeps a shader's uniforms by name and raises one flag, common to all shaders, when a frame has
 * to be drawn again.
 */
#include "engine/graphics/Shader.h"

#include <atomic>

namespace engine {

static std::atomic<bool> redrawRequested = false;

void requestRedraw()
{
    redrawRequested = true;
}

bool takeRedrawRequest()
{
    // Reads and clears in one step, so that a request from another thread isn't lost in between.
    return redrawRequested.exchange(false);
}

void Shader::set(std::string_view uniform, std::array<float, 4> value, int parts)
{
    Uniform& known = uniforms_[std::string(uniform)];
    if (known.value == value && known.parts == parts && !known.picture)
        return;
    known = {value, parts, nullptr};
    requestRedraw();
}

void Shader::set(std::string_view uniform, const Frame& picture)
{
    uniforms_[std::string(uniform)].picture = &picture;
    requestRedraw();
}

}  // namespace engine
