/*
 * Each MapMark's constructor adds its address to one list, a function-local static that exists
 * before the first mark registers.
 */
#include "app/views/map/MapMark.h"

namespace {

std::vector<const MapMark*>& marks()
{
    static std::vector<const MapMark*> all;
    return all;
}

}

MapMark::MapMark(std::string_view name, std::string_view picture, Find find, void (*tap)()) : name(name), picture(picture), find(find), tap(tap)
{
    marks().push_back(this);
}

const std::vector<const MapMark*>& MapMark::all()
{
    return marks();
}
