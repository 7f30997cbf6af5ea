/*
 * Finds pictures and motions by name in a text index that is read once, at construction. Names,
 * ranges, motions and twins all point to the same Frame objects, so a frame must keep its address
 * while others are added. frame() always returns something: an unknown name gets a tile, which is
 * remembered. add() later fills that tile in place, so whoever holds it gets the picture without
 * asking again.
 */
#include "engine/graphics/Atlas.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "engine/base/Missing.h"
#include "engine/base/Scheduler.h"
#include "engine/graphics/PngFile.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <utility>

namespace engine {
namespace {

constexpr Size missingSize{64, 64};

// The text up to the next `end`, which is taken off.
std::string_view takeUntil(char end, std::string_view& text)
{
    const std::size_t length = std::min(text.find(end), text.size());
    const std::string_view taken = text.substr(0, length);
    // The last part has no `end` behind it, so the cut is limited to what is left. A separator at
    // the very end of a line yields no empty field after it.
    text.remove_prefix(std::min(length + 1, text.size()));
    return taken;
}

// Reads the digits at the start: "12px" gives 12, and text without a number gives 0.
int number(std::string_view text)
{
    int value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

Frame readFrame(const std::vector<std::string_view>& fields, const std::vector<AtlasPage>& pages)
{
    // Too few fields make at() throw out_of_range, which read() catches for the whole line. So
    // does a page beyond those read so far, hence pages must come before their frames.
    const auto at = [&](std::size_t index) { return float(number(fields.at(index))); };
    Frame frame;
    frame.name = fields.at(1);
    frame.page = number(fields.at(2));
    const AtlasPage& page = pages.at(std::size_t(frame.page));
    const float x = at(3), y = at(4), width = at(5), height = at(6), left = at(7), top = at(8);
    frame.size = {at(9), at(10)};
    // The index measures from the top, the frame from the bottom: height 100, top 10 and a painted
    // height of 30 give a lower edge at 60.
    frame.painted = {left, frame.size.height - top - height, width, height};
    frame.slice = {at(11), at(12), at(13), at(14)};
    frame.foot = {at(15), frame.size.height - at(16)};
    frame.uv = {x / float(page.width), y / float(page.height), width / float(page.width), height / float(page.height)};
    return frame;
}

}  // namespace

// Folder, a leading "#" and everything from the first dot are cut off: "ui/#coin.png" becomes
// "coin".
std::string_view pictureName(std::string_view name)
{
    if (const std::size_t slash = name.rfind('/'); slash != std::string_view::npos)
        name.remove_prefix(slash + 1);
    if (name.starts_with('#'))
        name.remove_prefix(1);
    return name.substr(0, name.find('.'));
}

Atlas::Atlas(std::filesystem::path folder) : folder_(std::move(folder))
{
    read();
}

void Atlas::read()
{
    const std::filesystem::path file = folder_ / "index.txt";
    if (!std::filesystem::exists(file)) {
        logWarning("no pictures in {}: everything shows as plain tiles", folder_.string());
        return;
    }
    const std::string content = readFile(file);
    byName_.reserve(content.size() / 64);
    std::vector<std::string_view> fields;
    for (std::string_view rest = content; !rest.empty();) {
        const std::string_view line = takeUntil('\n', rest);
        fields.clear();
        for (std::string_view left = line; !left.empty();)
            fields.push_back(takeUntil('\t', left));
        try {
            readRecord(fields);
        } catch (const std::out_of_range&) {
            logWarning("picture index: a damaged line: {}", line);
        }
    }
    // Twins are matched after the whole index is read, so a picture and its twin may stand there
    // in either order.
    matchTwins("@fine", finer_);
    matchTwins("@small", smaller_);
}

void Atlas::matchTwins(std::string_view ending, Twins& twins)
{
    for (const auto& [name, frame] : byName_)
        if (name.ends_with(ending))
            if (const auto* const plain = lookUp(byName_, name.substr(0, name.size() - ending.size())))
                twins.emplace(*plain, frame);
}

const Frame* Atlas::finer(const Frame& frame) const
{
    return lookUp(finer_, &frame, nullptr);
}

const Frame* Atlas::smaller(const Frame& frame) const
{
    return lookUp(smaller_, &frame, nullptr);
}

void Atlas::readRecord(const std::vector<std::string_view>& fields)
{
    const std::string_view what = fields.empty() ? std::string_view() : fields[0];
    if (what == "page") {
        const auto index = std::size_t(number(fields.at(1)));
        // Pages may come in any order; the list grows to the highest number met.
        pages_.resize(std::max(pages_.size(), index + 1));
        pages_[index] = {std::string(fields.at(2)), std::string(fields.at(3)), number(fields.at(4)),
                         number(fields.at(5)),      number(fields.at(6)),      fields.size() > 7 && number(fields[7]) != 0};
    } else if (what == "frame") {
        const Frame& frame = frames_.emplace_back(readFrame(fields, pages_));
        // The first frame of a name wins, since emplace leaves an existing entry alone.
        byName_.emplace(frame.name, &frame);
    } else if (what == "same") {
        // The picture meant must stand further up; otherwise the line has no effect.
        if (const auto* const known = lookUp(byName_, fields.at(2)))
            byName_.emplace(fields.at(1), *known);
    } else if (what == "range") {
        Range& range = ranges_.emplace_back(Range{std::string(fields.at(1)), number(fields.at(2)), number(fields.at(3)), {}});
        for (std::size_t i = 4; i < fields.size(); ++i)
            range.frames.push_back(&frame(fields[i]));
    } else if (what == "motion") {
        Motion& motion = motions_[std::string(fields.at(1)).append("/").append(fields.at(2))];
        // At least a millisecond, so that no motion has frames without duration.
        motion.frameTime = std::chrono::milliseconds{std::max(1, number(fields.at(3)))};
        for (std::size_t i = 4; i < fields.size(); ++i)
            motion.frames.push_back(&frame(fields[i]));
    }
}

const Frame* Atlas::numbered(std::string_view name) const
{
    const std::size_t digits = name.find_last_not_of("0123456789") + 1;  // 0 where there is nothing but digits
    // Nine digits at most, which is sure to fit into an int.
    if (digits == name.size() || name.size() - digits > 9)
        return plain(name);
    const int value = number(name.substr(digits));
    for (const Range& range : ranges_) {
        if (range.prefix == name.substr(0, digits) && range.first <= value && value <= range.last && !range.frames.empty())
            return range.frames[std::size_t(value - range.first) % range.frames.size()];
    }
    return plain(name);
}

// "41004_circle" without a picture of its own looks like "41004".
const Frame* Atlas::plain(std::string_view name) const
{
    const std::size_t end = name.find('_');
    // Goes on only if there are digits, and nothing else, before the first underscore.
    if (end == 0 || end == std::string_view::npos || name.find_first_not_of("0123456789") != end)
        return nullptr;
    const auto* const known = lookUp(byName_, name.substr(0, end));
    // The shortened name has no underscore, so numbered() and plain() can't call each other
    // endlessly.
    return known ? *known : numbered(name.substr(0, end));
}

const Frame& Atlas::frame(std::string_view name)
{
    name = pictureName(name);
    if (const auto known = byName_.find(name); known != byName_.end()) {
        const Frame& found = *known->second;
        if (found.missing && !found.sign)  // it may be on its way by now
            if (Frame* const tile = lookUp(tiles_, found.name, nullptr))
                tile->sign = tellPictureMissing(tile->name);
        return found;
    }
    if (const Frame* const found = numbered(name)) {
        // Remembered under the full name, so the ranges are searched only once for it.
        byName_.emplace(std::string(name), found);
        return *found;
    }
    Frame& tile = frames_.emplace_back();
    tile.name = name;
    tile.size = missingSize;
    tile.painted = {0, 0, missingSize.width, missingSize.height};
    tile.foot = tile.painted.middle();
    tile.missing = true;
    byName_.emplace(tile.name, &tile);
    // Listed here as still waiting, which is how add() finds the tile to fill.
    tiles_.emplace(tile.name, &tile);
    tile.sign = tellPictureMissing(tile.name);
    // Not reported while a sign shows that it is on its way, nor when there are no pages at all.
    if (!tile.sign && !name.empty() && !pages_.empty())
        reportMissing("picture", name);
    return tile;
}

bool Atlas::add(std::string_view name, const std::filesystem::path& png)
{
    // Nothing comes any more: no sign turns in its place, and who shows it anew asks again.
    if (png.empty()) {
        if (const auto tile = tiles_.find(std::string{pictureName(name)}); tile != tiles_.end())
            tile->second->sign = nullptr;
        return false;
    }
    // It becomes a page of its own, in the form that all pages have.
    const std::filesystem::path pixels = std::filesystem::absolute(png).concat(".page");
    const auto [width, height] = unpackPng(png, pixels);
    // A width of 0 means that unpacking failed; nothing has been changed up to here.
    if (width == 0)
        return false;
    const std::string known{pictureName(name)};
    pages_.push_back({pixels.string(), "extra/" + known, width, height, height});
    const auto tile = tiles_.find(known);
    Frame& frame = tile == tiles_.end() ? frames_.emplace_back() : *tile->second;
    const Size size{float(width), float(height)};
    // The whole frame is overwritten, which also ends its being missing and takes away its sign.
    // Its address stays, so references given out earlier show the new picture.
    frame = {.name = known,
             .size = size,
             .painted = {0, 0, size.width, size.height},
             .foot = {size.width / 2, size.height / 2},
             .page = int(pages_.size()) - 1,
             .uv = {0, 0, 1, 1}};
    // Unlike emplace, this also replaces an earlier picture of that name.
    byName_.insert_or_assign(known, &frame);
    tiles_.erase(known);
    loadGroup(pages_.back().group);
    return true;
}

// Unlike frame(), this makes no tile for an unknown name, and a tile still waiting counts as not
// there.
bool Atlas::has(std::string_view name) const
{
    name = pictureName(name);
    const auto known = byName_.find(name);
    return known != byName_.end() ? !known->second->missing : numbered(name) != nullptr;
}

const Motion* Atlas::motion(std::string_view figure, std::string_view action) const
{
    return lookUp(motions_, std::string(figure).append("/").append(action));
}

// A figure counts if it has a "stand" motion: "hero/stand" gives "hero".
std::vector<std::string> Atlas::figures() const
{
    constexpr std::string_view standing = "/stand";
    std::vector<std::string> names;
    for (const auto& [name, motion] : motions_)
        if (name.ends_with(standing))
            names.push_back(name.substr(0, name.size() - standing.size()));
    std::ranges::sort(names);
    return names;
}

void Atlas::loadGroup(std::string_view group, std::function<void()> done)
{
    // An empty function must not be called, so it's replaced by one that does nothing.
    if (!done)
        done = [] {};
    if (loader_)
        loader_->loadGroup(group, std::move(done));
    else
        scheduler().post(std::move(done));
}

void Atlas::dropGroup(std::string_view group)
{
    if (loader_)
        loader_->dropGroup(group);
}

}  // namespace engine
