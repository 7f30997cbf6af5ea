#include "engine/graphics/PageStore.h"

#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <array>
#include <fstream>

namespace engine {
namespace {

// Four pages of the largest kind: with what software drawing takes for itself, an evening stays under 250 MB.
constexpr std::size_t roomForPages = 4 * 2048 * 2048 * 4;
constexpr int stripHeight = 32;
constexpr std::uint64_t longUnused = 60;  // frames

std::size_t bytesOf(const AtlasPage& page)
{
    const std::size_t bytes = std::size_t(page.width) * std::size_t(page.height) * 4;
    return page.isShownSmall ? bytes * 5 / 4 : bytes;
}

// Whatever was read once comes out of the system's memory the next time.
void readThrough(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    std::array<char, 64 * 1024> piece;
    while (file.read(piece.data(), piece.size())) {
    }
}

// In strips, straight into the texture: a whole page beside it would be most of what the game takes at its peak.
std::unique_ptr<Texture> readPage(const AtlasPage& page, const std::filesystem::path& path)
{
    auto texture = std::make_unique<Texture>(page.width, page.height);
    if (page.isShownSmall)
        texture->keepHalfSize();
    std::ifstream file(path, std::ios::binary);
    std::vector<char> strip(std::size_t(page.width) * stripHeight * 4);
    bool isWhole = true;
    for (int y = 0; y < page.filled; y += stripHeight) {
        const int rows = std::min(stripHeight, page.filled - y);
        const std::size_t size = std::size_t(page.width) * std::size_t(rows) * 4;
        if (isWhole && !file.read(strip.data(), std::streamsize(size))) {
            isWhole = false;
            logWarning("pictures: {} is missing or cut short", path.string());
            std::ranges::fill(strip, char{0});
        }
        texture->write(0, y, page.width, rows, strip.data());
        if (page.isShownSmall)
            texture->writeHalfSize(y, rows, reinterpret_cast<const std::uint8_t*>(strip.data()));
    }
    return texture;
}

}  // namespace

PageStore::PageStore(Atlas& atlas) : atlas_(atlas), pages_(atlas.pages().size())
{
    atlas_.useLoader(this);
}

PageStore::~PageStore()
{
    atlas_.useLoader(nullptr);
}

void PageStore::begin(std::size_t number)
{
    Page& page = pages_[number];
    page.lastUse = frame_;
    if (page.texture || page.file.valid())
        return;
    page.file = std::async(std::launch::async, [this, path = atlas_.folder() / atlas_.pages()[number].file, alive = std::weak_ptr(alive_)] {
        readThrough(path);
        scheduler().post([this, alive] {
            if (!alive.expired())
                finishRead();
        });
    });
}

void PageStore::finish(std::size_t number)
{
    Page& page = pages_[number];
    if (!page.file.valid())
        return;
    page.file.get();
    const AtlasPage& source = atlas_.pages()[number];
    makeRoom(bytesOf(source));
    page.texture = readPage(source, atlas_.folder() / source.file);
    page.lastUse = frame_;
    changed_();
}

// Uploads what has been read by now, then tells those whose group is complete.
void PageStore::finishRead()
{
    for (std::size_t i = 0; i < pages_.size(); ++i) {
        // The reader posts just before it hands over its pixels, so the last few moments are worth waiting for.
        if (pages_[i].file.valid() && pages_[i].file.wait_for(std::chrono::milliseconds{20}) == std::future_status::ready)
            finish(i);
    }
    std::vector<std::function<void()>> complete;
    std::erase_if(waiting_, [&](Waiting& waiting) {
        for (std::size_t i = 0; i < pages_.size(); ++i) {
            if (atlas_.pages()[i].group == waiting.group && pages_[i].file.valid())
                return false;
        }
        complete.push_back(std::move(waiting.done));
        return true;
    });
    for (const auto& done : complete)
        done();
}

void PageStore::loadGroup(std::string_view group, std::function<void()> done)
{
    pages_.resize(atlas_.pages().size());  // pictures that came late have pages of their own
    bool any = false;
    for (std::size_t i = 0; i < pages_.size(); ++i) {
        if (atlas_.pages()[i].group == group) {
            begin(i);
            any = true;
        }
    }
    if (!any)
        logInfo("no pictures of group {}", group);
    waiting_.push_back({std::string(group), std::move(done)});
    scheduler().post([this, alive = std::weak_ptr(alive_)] {
        if (!alive.expired())
            finishRead();
    });
}

void PageStore::dropGroup(std::string_view group)
{
    for (std::size_t i = 0; i < pages_.size(); ++i) {
        if (atlas_.pages()[i].group == group && group != "interface")
            pages_[i].texture.reset();
    }
}

Texture* PageStore::page(int number)
{
    if (number < 0 || std::size_t(number) >= pages_.size())
        return nullptr;
    Page& page = pages_[std::size_t(number)];
    if (!page.texture)
        begin(std::size_t(number));
    page.lastUse = frame_;
    return page.texture.get();
}

Texture& PageStore::loadNow(int number)
{
    begin(std::size_t(number));
    finish(std::size_t(number));
    return *pages_[std::size_t(number)].texture;
}

bool PageStore::isLoading() const
{
    return std::ranges::any_of(pages_, [](const Page& page) { return page.file.valid(); });
}

void PageStore::waitUntilLoaded()
{
    for (std::size_t i = 0; i < pages_.size(); ++i)
        finish(i);
}

void PageStore::makeRoom(std::size_t bytes)
{
    while (true) {
        std::size_t used = bytes;
        Page* oldest = nullptr;
        for (std::size_t i = 0; i < pages_.size(); ++i) {
            if (!pages_[i].texture)
                continue;
            used += bytesOf(atlas_.pages()[i]);
            const bool idle = pages_[i].lastUse + longUnused < frame_ && atlas_.pages()[i].group != "interface";
            if (idle && (!oldest || pages_[i].lastUse < oldest->lastUse))
                oldest = &pages_[i];
        }
        if (used <= roomForPages || !oldest)
            return;
        oldest->texture.reset();
    }
}

}  // namespace engine
