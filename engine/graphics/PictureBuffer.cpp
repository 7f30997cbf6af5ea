/*
 * An off-screen framebuffer with one buffer for colour and one for depth and stencil together,
 * whose colours can be copied to memory. Making, reading and destroying it need the same GL
 * context to be current.
 */
#include "engine/graphics/PictureBuffer.h"

#include <epoxy/gl.h>

#include <algorithm>

namespace engine {

PictureBuffer::PictureBuffer(int width, int height) : width_(width), height_(height)
{
    glGenFramebuffers(1, &framebuffer_);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glGenRenderbuffers(2, buffers_);
    glBindRenderbuffer(GL_RENDERBUFFER, buffers_[0]);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, buffers_[0]);
    glBindRenderbuffer(GL_RENDERBUFFER, buffers_[1]);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, buffers_[1]);
}

PictureBuffer::~PictureBuffer()
{
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDeleteRenderbuffers(2, buffers_);
    glDeleteFramebuffers(1, &framebuffer_);
}

std::vector<std::uint32_t> PictureBuffer::pixels() const
{
    std::vector<std::uint32_t> pixels(std::size_t(width_) * std::size_t(height_));
    // Stays bound afterwards, so whoever draws next has to bind their own framebuffer.
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glReadPixels(0, 0, width_, height_, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, pixels.data());
    // GL gives the bottom row first. Of 5 rows, 0 changes places with 4 and 1 with 3, while 2
    // stays.
    for (int row = 0; row < height_ / 2; ++row)
        std::swap_ranges(pixels.begin() + row * width_, pixels.begin() + (row + 1) * width_, pixels.end() - (row + 1) * width_);
    return pixels;
}

}  // namespace engine
