/*
 * Turns an object or a colour into a frame name, a word or a text colour, by way of one table with
 * a row for each quality. An object's id is first turned into a colour by GetPropertyColor;
 * qualityOf then finds the row, and the caller reads one column of it.
 */
#include "app/util/Quality.h"

#include "app/config/Text.h"
#include "app/logic/general/ItemLibClassify.h"

#include <algorithm>
#include <array>

namespace functionCommon {

namespace {

struct Quality {
    Colors colour;
    std::string_view frame;
    std::string_view trialFrame;  // neither has a red one
    std::uint32_t text;
    std::string_view name;
};

// White has to stay first, since qualityOf falls back to the front row.
constexpr std::array qualities{
    Quality{Colors::WHITE, "frame_gray", "frame_pve_white", 0xF4EAD2, "quality_name_WHITE"},
    Quality{Colors::GREEN, "frame_green", "frame_pve_green", 0xA9EFA0, "quality_name_GREEN"},
    Quality{Colors::BLUE, "frame_blue", "frame_pve_blue", 0xA8DBFF, "quality_name_BLUE"},
    Quality{Colors::PURPLE, "frame_purple", "frame_pve_purple", 0xE3BDFF, "quality_name_PURPLE"},
    Quality{Colors::ORANGE, "frame_orange", "frame_orange", 0xFFD9A0, "quality_name_ORANGE"},
    Quality{Colors::RED, "frame_red", "frame_pve_white", 0xFFB9AC, "quality_name_RED"},
};

const Quality& qualityOf(Colors colour)
{
    const auto found = std::ranges::find(qualities, colour, &Quality::colour);
    // A colour without a row is shown as white, so the reference is valid for whatever colour
    // comes in.
    return found == qualities.end() ? qualities.front() : *found;
}

}

Colors GetPropertyColor(int objectID)
{
    const ItemRange* const range = ItemLibClassify::GetRangeOID(objectID);
    return range ? range->color : Colors::WHITE;
}

std::string getQualityFrame(std::optional<int> objectID, Colors colour)
{
    return std::string{qualityOf(objectID ? GetPropertyColor(*objectID) : colour).frame};
}

std::string getQualityName(std::optional<int> objectID, Colors colour)
{
    return textOf(qualityOf(objectID ? GetPropertyColor(*objectID) : colour).name);
}

std::string getPVEQualityFrame(std::optional<int> objectID, std::optional<Colors> colour)
{
    // The other way round than getQualityFrame: the object is looked up only where no colour is
    // given, and with neither it is id 0.
    return std::string{qualityOf(colour ? *colour : GetPropertyColor(objectID.value_or(0))).trialFrame};
}

engine::Color getQualityColor(int objectID)
{
    return getQualityColor(GetPropertyColor(objectID));
}

engine::Color getQualityColor(Colors colour)
{
    return engine::Color::hex(qualityOf(colour).text);
}

}
