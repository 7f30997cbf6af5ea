// 7,000 moving sprites of 32 pixels at 1280 x 720: as nodes, and as a bare loop that submits the same quads from a flat
// array. The ratio is what the node tree and the renderer cost.
//
//     bench-sprites [COUNT]

#include "bench/Looks.h"
#include "engine/graphics/PictureBuffer.h"
#include "engine/graphics/Programs.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <vector>

using namespace engine;

namespace {

constexpr Size field{1280, 720};
constexpr float side = 32;

struct Flight {
    Vec2 place;
    Vec2 speed;

    void step()
    {
        place = place + speed;
        if (place.x < 0 || place.x > field.width)
            speed.x = -speed.x;
        if (place.y < 0 || place.y > field.height)
            speed.y = -speed.y;
    }
};

std::vector<Flight> flights(int count)
{
    std::minstd_rand random;
    const auto part = [&] { return float(random()) / float(std::minstd_rand::max()); };
    std::vector<Flight> result;
    for (int i = 0; i < count; ++i) {
        const Vec2 place{part() * field.width, part() * field.height};
        result.push_back({place, {part() * 4 - 2, part() * 4 - 2}});
    }
    return result;
}

// Milliseconds a frame, the best of five rounds: other programs only make it worse.
template <class Frame>
double measure(Frame frame)
{
    double best = 1e9;
    for (int round = 0; round < 5; ++round) {
        const auto start = std::chrono::steady_clock::now();
        constexpr int frames = 40;
        for (int i = 0; i < frames; ++i)
            frame();
        best = std::min(best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / frames);
    }
    return best;
}

double bareLoop(int count, const Texture& texture, const Rect& uv, unsigned framebuffer)
{
    struct Corner {
        Vec2 place, uv;
        std::uint32_t color;
    };
    std::vector<Flight> moving = flights(count);
    std::vector<Corner> corners(std::size_t(count) * 4);
    std::vector<std::uint32_t> indices;
    for (std::uint32_t i = 0; i < std::uint32_t(count); ++i) {
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
            indices.push_back(i * 4 + corner);
    }
    unsigned array = 0;
    unsigned buffers[2] = {};
    glGenVertexArrays(1, &array);
    glBindVertexArray(array);
    glGenBuffers(2, buffers);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[1]);
    for (unsigned i = 0; i < 3; ++i)
        glEnableVertexAttribArray(i);
    glVertexAttribPointer(0, 2, GL_FLOAT, false, sizeof(Corner), nullptr);
    glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Corner), reinterpret_cast<const void*>(8));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Corner), reinterpret_cast<const void*>(16));

    Programs programs;
    return measure([&] {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glViewport(0, 0, int(field.width), int(field.height));
        glClear(GL_COLOR_BUFFER_BIT);
        for (std::size_t i = 0; i < moving.size(); ++i) {
            moving[i].step();
            const Vec2 at = moving[i].place - Vec2{side / 2, side / 2};
            corners[i * 4] = {at, {uv.x, uv.top()}, 0xFFFFFFFF};
            corners[i * 4 + 1] = {{at.x + side, at.y}, {uv.right(), uv.top()}, 0xFFFFFFFF};
            corners[i * 4 + 2] = {{at.x + side, at.y + side}, {uv.right(), uv.y}, 0xFFFFFFFF};
            corners[i * 4 + 3] = {{at.x, at.y + side}, {uv.x, uv.y}, 0xFFFFFFFF};
        }
        programs.use(Programs::Kind::Plain, field);
        glBindTexture(GL_TEXTURE_2D, texture.id());
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners.size() * sizeof(Corner)), corners.data(), GL_STREAM_DRAW);
        glDrawElements(GL_TRIANGLES, count * 6, GL_UNSIGNED_INT, nullptr);
        glFinish();
    });
}

}  // namespace

int main(int argumentCount, char** arguments)
{
    const int count = argumentCount > 1 ? std::atoi(arguments[1]) : 7000;
    Looks looks;
    const PictureBuffer target(int(field.width), int(field.height));
    const Frame& frame = looks.atlas.frame("sign_gift");

    useScreen(std::make_unique<Screen>(field));
    std::vector<Image*> sprites;
    for (int i = 0; i < count; ++i) {
        sprites.push_back(&screen().root().add<Image>("sign_gift"));
        sprites.back()->setSize({side, side});
    }
    std::vector<Flight> moving = flights(count);
    View view{.size = field, .width = int(field.width), .height = int(field.height), .framebuffer = target.framebuffer()};
    double own = 1e9;
    Renderer& renderer = looks.window.renderer();
    const double nodes = measure([&] {
        const auto start = std::chrono::steady_clock::now();
        for (std::size_t i = 0; i < moving.size(); ++i) {
            moving[i].step();
            sprites[i]->setPosition(moving[i].place);
        }
        screen().endFrame();
        renderer.begin(view);
        screen().draw(renderer);
        own = std::min(own, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        renderer.end();
        glFinish();
    });
    const double bare = bareLoop(count, *renderer.pages().page(frame.page), frame.uv, target.framebuffer());
    std::printf("%d sprites of %g pixels at %g x %g\n", count, side, field.width, field.height);
    std::printf("  nodes      %6.2f ms a frame (%.0f a second), %d draw calls; tree and draw list %.2f ms\n", nodes, 1000 / nodes,
                renderer.counts().drawCalls, own);
    std::printf("  bare loop  %6.2f ms a frame (%.0f a second)\n", bare, 1000 / bare);
    std::printf("  ratio      %6.2f\n", nodes / bare);
    useScreen(nullptr);
}
