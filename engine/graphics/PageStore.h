#pragma once

#include "engine/graphics/Atlas.h"
#include "engine/graphics/Texture.h"

#include <cstdint>
#include <functional>
#include <future>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {

// The cache of the atlas's pages on the graphics card. Files are read on another thread; a page that something wants to draw
// comes by itself, and pages that nothing has drawn for long make room for new ones.
class PageStore final : public Atlas::Loader {
public:
    explicit PageStore(Atlas& atlas);
    ~PageStore() override;

    void loadGroup(std::string_view group, std::function<void()> done) override;
    void dropGroup(std::string_view group) override;

    // nullptr while the page is on its way; the screen is drawn again when it's there.
    Texture* page(int number);
    Texture& loadNow(int number);
    bool isLoading() const;
    void waitUntilLoaded();
    void nextFrame();
    void whenChanged(std::function<void()> call) { changed_ = std::move(call); }

private:
    struct Page {
        std::unique_ptr<Texture> texture;
        std::future<std::vector<char>> file;  // its pixels if it was packed; else the system has read it by then
        std::uint64_t lastUse = 0;
    };
    struct Leaving {
        std::size_t page;
        std::uint64_t since;
    };
    struct Waiting {
        std::string group;
        std::function<void()> done;
    };

    void begin(std::size_t number);
    void finish(std::size_t number);
    void tellWhoWaited();  // whose groups are complete
    void makeRoom(std::size_t bytes);

    Atlas& atlas_;
    std::vector<Page> pages_;
    std::vector<Waiting> waiting_;
    std::vector<Leaving> leaving_;
    std::function<void()> changed_ = [] {};
    std::uint64_t frame_ = 1;
    std::shared_ptr<int> alive_ = std::make_shared<int>();  // what other threads post must not outlive this
};

}  // namespace engine
