#include "app/util/Quality.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace functionCommon {

namespace {

struct Quality {
    Colors colour;
    std::string_view frame;
    std::string_view trialFrame;  // neither has a red one
    std::string_view troopFrame;
    std::uint32_t text;
    std::string_view name;
};

constexpr std::array qualities{
    Quality{Colors::WHITE, "frame_gray", "frame_pve_white", "equip_bk", 0xF4EAD2, "quality_name_WHITE"},
    Quality{Colors::GREEN, "frame_green", "frame_pve_green", "troop_frame_green", 0xA9EFA0, "quality_name_GREEN"},
    Quality{Colors::BLUE, "frame_blue", "frame_pve_blue", "troop_frame_blue", 0xA8DBFF, "quality_name_BLUE"},
    Quality{Colors::PURPLE, "frame_purple", "frame_pve_purple", "troop_frame_purple", 0xE3BDFF, "quality_name_PURPLE"},
    Quality{Colors::ORANGE, "frame_orange", "frame_orange", "troop_frame_orange", 0xFFD9A0, "quality_name_ORANGE"},
    Quality{Colors::RED, "frame_red", "frame_pve_white", "troop_frame_orange", 0xFFB9AC, "quality_name_RED"},
};

const Quality& qualityOf(Colors colour)
{
    const auto found = std::ranges::find(qualities, colour, &Quality::colour);
    return found == qualities.end() ? qualities.front() : *found;
}

bool isTroopPiece(int object)
{
    constexpr IdRange inShop{121036, 121065};
    return ItemLibClassify::GetCateIDOID(object) == objectCateID::ARMY_PIECE || inShop.contains(object);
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
    return std::string{qualityOf(colour ? *colour : GetPropertyColor(objectID.value_or(0))).trialFrame};
}

engine::Color getQualityColor(int objectID)
{
    return engine::Color::hex(qualityOf(GetPropertyColor(objectID)).text);
}

std::string getTroopColorByQuality(int troop)
{
    return std::string{qualityOf(GetPropertyColor(troop)).troopFrame};
}

void setTroopFrame(int troopOrPiece, engine::Image& frame)
{
    int troop = troopOrPiece;
    if (isTroopPiece(troop)) {
        const std::string icon = DescriptionLT::GetIcon(troop, {.exttype = "noext"});
        std::from_chars(icon.data(), icon.data() + icon.size(), troop);
    }
    frame.setPicture(getTroopColorByQuality(troop));
}

}
