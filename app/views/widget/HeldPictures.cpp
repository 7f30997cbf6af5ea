/*
 * Gives out one shared hold for each picture group. The map keeps only weak references, so the
 * deleter drops the group's pictures once the last holder lets go.
 */
#include "app/views/widget/HeldPictures.h"

#include "engine/PictureGroups.h"

#include <map>
#include <string>
#include <utility>

std::shared_ptr<const void> holdPictures(std::string_view picture)
{
    static std::map<std::string, std::weak_ptr<const std::string>, std::less<>> shown;
    std::string group = engine::pictureGroupOf(picture);
    if (group.empty())
        return nullptr;
    // A new or expired entry locks to null, and the group then gets a fresh hold below.
    if (auto held = shown[group].lock())
        return held;
    const std::shared_ptr<const std::string> first{new std::string(std::move(group)), [](const std::string* last) {
                                                       engine::dropPictures(*last);
                                                       delete last;
                                                   }};
    shown[*first] = first;
    return first;
}
