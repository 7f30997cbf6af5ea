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
