/*
 * Passes groups of pictures on to the atlas, if the pictures in use are one; with the plain ones
 * there is nothing to load or drop.
 */
#include "engine/PictureGroups.h"

#include "engine/base/Scheduler.h"
#include "engine/graphics/Atlas.h"

void engine::loadPictures(std::string_view group, std::function<void()> done)
{
    auto* atlas = dynamic_cast<Atlas*>(&pictures());
    // Here done runs before loadPictures() returns.
    if (!atlas || scheduler().clock().isVirtual())
        return done();
    atlas->loadGroup(group, std::move(done));
}

void engine::dropPictures(std::string_view group)
{
    if (auto* atlas = dynamic_cast<Atlas*>(&pictures()))
        atlas->dropGroup(group);
}

std::string engine::pictureGroupOf(std::string_view figure)
{
    auto* const atlas = dynamic_cast<Atlas*>(&pictures());
    if (!atlas)
        return {};
    const Motion* const motion = atlas->motion(figure, "stand");
    // The first picture of "stand" decides, then a picture of that name. A page of -1 belongs to
    // no group.
    const Frame* const frame = motion && !motion->frames.empty() ? motion->frames.front() : atlas->has(figure) ? &atlas->frame(figure) : nullptr;
    return frame && frame->page >= 0 ? atlas->pages()[std::size_t(frame->page)].group : std::string{};
}
