#pragma once

#include <cstdint>

namespace engine {

// Pixels on the graphics card: red, green, blue, alpha, colours multiplied by alpha, top row first.
class Texture {
public:
    enum class Order : std::uint8_t { RedFirst, BlueFirst };

    Texture(int width, int height, const void* pixels = nullptr);  // without pixels: whatever is written later
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    void write(int x, int y, int width, int height, const void* pixels, Order order = Order::RedFirst);
    // Keeps all at half its size as well, and draws that wherever half of the pixels would be left out.
    void keepHalfSize();
    void writeHalfSize(int y, int height, const std::uint8_t* pixels);  // whole rows from an even one on, as for `write`
    unsigned id() const { return id_; }
    int width() const { return width_; }
    int height() const { return height_; }

private:
    unsigned id_ = 0;
    int width_;
    int height_;
};

}  // namespace engine
