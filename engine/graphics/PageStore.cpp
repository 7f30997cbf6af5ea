#include "engine/graphics/PageStore.h"

#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <fstream>
#include <utility>

namespace engine {
namespace {

// Six pages of the largest kind: with what software drawing takes for itself, the game stays under 200 MB.
constexpr std::size_t roomForPages = 6 * 2048 * 2048 * 4;
constexpr std::uint64_t longUnused = 60;  // frames

std::size_t bytesOf(const AtlasPage& page)
{
    return std::size_t(page.width) * std::size_t(page.height) * 4;
}

std::unique_ptr<char[]> readPage(const std::filesystem::path& path, std::size_t size)
{
    auto pixels = std::make_unique_for_overwrite<char[]>(size);
    std::ifstream file(path, std::ios::binary);
    if (!file.read(pixels.get(), std::streamsize(size))) {
        logWarning("pictures: {} is missing or cut short", path.string());
        std::fill_n(pixels.get(), size, char{0});
    }
    return pixels;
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
    const AtlasPage& source = atlas_.pages()[number];
    const std::size_t size = std::size_t(source.width) * std::size_t(source.filled) * 4;
    page.file = std::async(std::launch::async, [this, size, path = atlas_.folder() / source.file, alive = std::weak_ptr(alive_)] {
        std::unique_ptr<char[]> pixels = readPage(path, size);
        scheduler().post([this, alive] {
            if (!alive.expired())
                finishRead();
        });
        return pixels;
    });
}

void PageStore::finish(std::size_t number)
{
    Page& page = pages_[number];
    if (!page.file.valid())
        return;
    const std::unique_ptr<char[]> pixels = page.file.get();
    const AtlasPage& source = atlas_.pages()[number];
    makeRoom(bytesOf(source));
    if (source.filled == source.height) {
        page.texture = std::make_unique<Texture>(source.width, source.height, pixels.get());
    } else {
        page.texture = std::make_unique<Texture>(source.width, source.height);
        page.texture->write(0, 0, source.width, source.filled, pixels.get());
    }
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
