#include "engine/PictureGroups.h"

#include "engine/base/Scheduler.h"
#include "engine/graphics/Atlas.h"

void engine::loadPictures(std::string_view group, std::function<void()> done)
{
    auto* atlas = dynamic_cast<Atlas*>(&pictures());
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
    const auto* const atlas = dynamic_cast<const Atlas*>(&pictures());
    const Motion* const motion = atlas ? atlas->motion(figure, "stand") : nullptr;
    if (!motion || motion->frames.empty() || motion->frames.front()->page < 0)
        return {};
    return atlas->pages()[std::size_t(motion->frames.front()->page)].group;
}
