/*
 * Brings atlas pages from disk into textures and takes them away again. begin starts a thread that
 * reads or unpacks the file and posts a call to finish, which makes room, builds the texture and
 * reports the change. A page's future is valid just while the page is on its way, and loading and
 * waiting groups are judged by that. frame_ counts the frames, and lastUse tells in which one a
 * page was last wanted; nextFrame and makeRoom choose by it what may go. The group "interface" is
 * neither dropped nor pushed out.
 */
#include "engine/graphics/PageStore.h"

#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <mutex>

namespace engine {
namespace {

// Four pages of the largest kind: with what software drawing takes for itself, an evening stays under 250 MB.
constexpr std::size_t roomForPages = 4 * 2048 * 2048 * 4;
// A strip of a page 2048 wide takes 2048 * 32 * 4 bytes, which is 256 KB.
constexpr int stripHeight = 32;
constexpr std::uint64_t longUnused = 60;  // frames

std::size_t bytesOfRows(const AtlasPage& page, int rows)
{
    return std::size_t(page.width) * std::size_t(rows) * 4;
}

std::size_t bytesOf(const AtlasPage& page)
{
    const std::size_t bytes = bytesOfRows(page, page.height);
    // A copy at half the width and height adds a quarter: a page of 2048 by 2048 counts as 20 MB
    // instead of 16.
    return page.isShownSmall ? bytes * 5 / 4 : bytes;
}

void tellDamaged(const std::filesystem::path& path)
{
    logWarning("pictures: {} is missing or cut short", path.string());
}

// Whatever was read once comes out of the system's memory the next time.
void readThrough(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    std::array<char, 64 * 1024> piece;
    while (file.read(piece.data(), piece.size())) {
    }
}

std::vector<char> unpacked(const std::filesystem::path& path, std::size_t size)
{
    static std::mutex turn;  // one page after the other, or the ten of a battle would lie here together
    const std::lock_guard lock(turn);
    // Has its full size whatever the file yields, because textureOf reads from it without asking
    // for its length. What couldn't be read stays 0.
    std::vector<char> pixels(size);
    const std::unique_ptr<gzFile_s, int (*)(gzFile)> file{gzopen(path.c_str(), "rb"), [](gzFile open) { return gzclose(open); }};
    if (!file || gzread(file.get(), pixels.data(), unsigned(size)) != int(size))
        tellDamaged(path);
    return pixels;
}

// What another thread does: it unpacks a page, or lets the system read what isn't packed.
std::vector<char> prepare(const std::filesystem::path& path, std::size_t size)
{
    if (path.extension() == ".gz")
        return unpacked(path, size);
    readThrough(path);
    // Being empty, this tells textureOf to read the file itself.
    return {};
}

// What isn't packed comes in strips, straight into the texture: a whole page beside it would be most of what the game takes
// at its peak.
std::unique_ptr<Texture> textureOf(const AtlasPage& page, const std::filesystem::path& path, const std::vector<char>& unpacked)
{
    auto texture = std::make_unique<Texture>(page.width, page.height);
    if (page.isShownSmall)
        texture->keepHalfSize();
    std::ifstream file;
    std::vector<char> strip;
    if (unpacked.empty()) {
        file.open(path, std::ios::binary);
        strip.resize(bytesOfRows(page, stripHeight));
    }
    bool isWhole = true;
    for (int y = 0; y < page.filled; y += stripHeight) {
        const int rows = std::min(stripHeight, page.filled - y);
        // After the first failure the strip is cleared and nothing more is read: the remaining
        // rows are written as zeros, and the warning comes once for the page.
        if (unpacked.empty() && isWhole && !file.read(strip.data(), std::streamsize(bytesOfRows(page, rows)))) {
            isWhole = false;
            tellDamaged(path);
            std::ranges::fill(strip, char{0});
        }
        const char* const pixels = unpacked.empty() ? strip.data() : unpacked.data() + bytesOfRows(page, y);
        texture->write(0, y, page.width, rows, pixels);
        if (page.isShownSmall)
            texture->writeHalfSize(y, rows, reinterpret_cast<const std::uint8_t*>(pixels));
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
    // The atlas holds a plain pointer to this, which must not outlast it.
    atlas_.useLoader(nullptr);
}

void PageStore::begin(std::size_t number)
{
    Page& page = pages_[number];
    page.lastUse = frame_;
    // A page that is there or on its way is just marked as used, so this may be called again in
    // each frame.
    if (page.texture || page.file.valid())
        return;
    const AtlasPage& source = atlas_.pages()[number];
    const std::size_t size = bytesOfRows(source, source.filled);
    // The thread works on its own copies of the path and the size and leaves pages_ alone. The
    // posted call touches the store, and does so after it has seen that the store still lives.
    page.file = std::async(std::launch::async, [this, number, size, path = atlas_.folder() / source.file, alive = std::weak_ptr(alive_)] {
        std::vector<char> pixels = prepare(path, size);
        scheduler().post([this, number, alive] {
            if (alive.expired())
                return;
            finish(number);
            tellWhoWaited();
        });
        return pixels;
    });
}

void PageStore::finish(std::size_t number)
{
    Page& page = pages_[number];
    if (!page.file.valid())
        return;
    // Waits for the thread if it isn't through, which lets loadNow and waitUntilLoaded come before
    // the posted call. It also leaves the future invalid, so that call then finds nothing to do.
    const std::vector<char> unpacked = page.file.get();
    const AtlasPage& source = atlas_.pages()[number];
    // The old textures go before the new one is made, or both would take memory at once.
    makeRoom(bytesOf(source));
    page.texture = textureOf(source, atlas_.folder() / source.file, unpacked);
    page.lastUse = frame_;
    changed_();
}

void PageStore::tellWhoWaited()
{
    std::vector<std::function<void()>> complete;
    std::erase_if(waiting_, [&](Waiting& waiting) {
        for (std::size_t i = 0; i < pages_.size(); ++i) {
            if (atlas_.pages()[i].group == waiting.group && pages_[i].file.valid())
                return false;
        }
        complete.push_back(std::move(waiting.done));
        return true;
    });
    // These run after erase_if is through: one of them may call loadGroup, which adds to waiting_.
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
    // Posted even if nothing has to be loaded, so that a group that is ready or unknown gets its
    // call too.
    scheduler().post([this, alive = std::weak_ptr(alive_)] {
        if (!alive.expired())
            tellWhoWaited();
    });
}

void PageStore::dropGroup(std::string_view group)
{
    for (std::size_t i = 0; i < pages_.size(); ++i) {
        // This just notes the page and the frame; nextFrame takes the texture away.
        if (atlas_.pages()[i].group == group && group != "interface" && pages_[i].texture)
            leaving_.push_back({i, frame_});
    }
}

// What leaves is gone after a frame without it: somebody else may still show it, and would lose it for a moment.
void PageStore::nextFrame()
{
    std::erase_if(leaving_, [this](const Leaving& leaving) {
        // Dropped in frame 7, a page stays through the call that ends frame 7. The call that ends
        // frame 8 removes it, unless it was wanted in frame 8.
        if (frame_ == leaving.since)
            return false;
        if (Page& page = pages_[leaving.page]; page.lastUse <= leaving.since)
            page.texture.reset();
        return true;
    });
    ++frame_;
}

Texture* PageStore::page(int number)
{
    if (number < 0 || std::size_t(number) >= pages_.size())
        return nullptr;
    Page& page = pages_[std::size_t(number)];
    // A page that was dropped or pushed out comes back this way when something wants to draw it.
    if (!page.texture)
        begin(std::size_t(number));
    page.lastUse = frame_;
    return page.texture.get();
}

Texture& PageStore::loadNow(int number)
{
    // The number must be that of an existing page; unlike page(), this doesn't check it.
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

// Takes away one idle page a round, the longest unused first, until `bytes` more fit. Four pages
// of 16 MB fill the room of 64; a fifth makes it 80, so one has to go. If none is idle the limit
// gives way, since pages in use must stay.
void PageStore::makeRoom(std::size_t bytes)
{
    while (true) {
        std::size_t used = bytes;
        Page* oldest = nullptr;
        for (std::size_t i = 0; i < pages_.size(); ++i) {
            if (!pages_[i].texture)
                continue;
            used += bytesOf(atlas_.pages()[i]);
            // A page last wanted in frame 10 is idle from frame 71 on.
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
