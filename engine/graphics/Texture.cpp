/*
 * Owns one OpenGL texture and uploads pixels to it, whole or by rectangle. keepHalfSize() adds a
 * second level of half the width and height, and has to run before writeHalfSize(), which fills
 * that level by averaging full-size rows. The constructor and the writing methods leave this
 * texture bound to GL_TEXTURE_2D, so a context must be current and later drawing has to bind what
 * it needs.
 */
#include "engine/graphics/Texture.h"

#include <epoxy/gl.h>

#include <cstddef>
#include <vector>

namespace engine {

Texture::Texture(int width, int height, const void* pixels) : width_(width), height_(height)
{
    glGenTextures(1, &id_);
    glBindTexture(GL_TEXTURE_2D, id_);
    // OpenGL's default filter expects smaller levels, and without them the texture would count as
    // incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

Texture::~Texture()
{
    glDeleteTextures(1, &id_);
}

void Texture::write(int x, int y, int width, int height, const void* pixels, Order order)
{
    glBindTexture(GL_TEXTURE_2D, id_);
    // This reads each pixel as a 32-bit number with alpha in the top byte and blue in the lowest,
    // whatever the processor's byte order.
    if (order == Order::BlueFirst)
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, pixels);
    else
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

void Texture::keepHalfSize()
{
    // The level is log2 of the reduction plus this, rounded to the nearest: the half size takes
    // over once log2 passes 0.9, at a scale of about 0.536.
    constexpr float later = -0.4f;  // not before a picture is drawn at 53 %, or it would be blurred
    glBindTexture(GL_TEXTURE_2D, id_);
    // Without this limit OpenGL would expect levels down to a single pixel.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 1);
    glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_LOD_BIAS, later);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    glTexImage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width_ / 2, height_ / 2, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
}

void Texture::writeHalfSize(int y, int height, const std::uint8_t* pixels)
{
    const auto across = std::size_t(width_ / 2);
    const auto rows = std::size_t(height / 2);
    const std::size_t line = std::size_t(width_) * 4;
    std::vector<std::uint8_t> half(across * rows * 4);
    for (std::size_t row = 0; row < rows; ++row)
        for (std::size_t i = 0; i < across * 4; ++i) {
            // Points at one channel of the upper left pixel of a 2 by 2 block: i = 5 gives byte 9,
            // the green of the third pixel. An odd last column or row is left out.
            const std::uint8_t* const four = pixels + 2 * row * line + i / 4 * 8 + i % 4;
            // The added 2 rounds to the nearest: 10, 11, 11 and 11 give 45 / 4 = 11.
            half[row * across * 4 + i] = std::uint8_t((four[0] + four[4] + four[line] + four[line + 4] + 2) / 4);
        }
    glBindTexture(GL_TEXTURE_2D, id_);
    glTexSubImage2D(GL_TEXTURE_2D, 1, 0, y / 2, int(across), int(rows), GL_RGBA, GL_UNSIGNED_BYTE, half.data());
}

}  // namespace engine
