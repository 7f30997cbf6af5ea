#pragma once

#include <cstdint>
#include <vector>

namespace engine {

// Something to draw on whose pixels can be read back.
class PictureBuffer {
public:
    PictureBuffer(int width, int height);
    ~PictureBuffer();
    PictureBuffer(const PictureBuffer&) = delete;
    PictureBuffer& operator=(const PictureBuffer&) = delete;

    unsigned framebuffer() const { return framebuffer_; }
    std::vector<std::uint32_t> pixels() const;  // blue, green, red, alpha; top row first

private:
    int width_;
    int height_;
    unsigned framebuffer_ = 0;
    unsigned buffers_[2] = {};
};

}  // namespace engine
