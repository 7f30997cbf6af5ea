/*
 * Works out how an object id is drawn: picture, amount text, quality colour and whether it is a
 * piece. lookOf first turns the icon name into a number, since the rules for colour and amount
 * take ids, and that number goes on to qualityOf and to the search for an amount. An icon name
 * that is no number ends the work early with the picture "na". qualityPicture stands apart and
 * turns a quality into the name of a picture.
 */
#include "app/views/widget/ObjectLook.h"

#include "app/config/DescriptionLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/util/NumberTexts.h"
#include "app/util/Quality.h"

#include <charconv>
#include <optional>

#include <fmt/format.h>

namespace {

// The whole text has to be a number: "2001" gives 2001, while "20a" stops the parser before its
// end and gives nothing, as does an empty text.
std::optional<int> toNumber(const std::string& text)
{
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return !text.empty() && end == text.data() + text.size() ? std::optional{number} : std::nullopt;
}

// A value is either a number, which is shortened for display, or a text that is shown as it is.
std::string toText(const DescriptionLT::ShownValue& value)
{
    if (const int* number = std::get_if<int>(&value))
        return functionCommon::convertNumberToKEx(*number);
    return std::get<std::string>(value);
}

// A package that holds one resource looks like it. Gold keeps its own purses.
const Result* onlyResource(int icon)
{
    const ResultList* results = ObjectLT::GetResult(icon);
    if (!results || results->size() != 1)
        return nullptr;
    switch (results->front().key) {
    case objectCateID::FOOD:
    case objectCateID::WOOD:
    case objectCateID::STONE:
    case objectCateID::ORE:
    case objectCateID::SILVER: return &results->front();
    default: return nullptr;
    }
}

// An item's own colour goes before that of its picture, and a picture's before that of the id range.
Colors qualityOf(int objID, std::optional<int> icon)
{
    if (const auto own = DescriptionLT::GetChangeColor(objID))
        return static_cast<Colors>(*own);
    if (icon) {
        if (const auto shared = DescriptionLT::GetChangeColor(*icon))
            return static_cast<Colors>(*shared);
        // White from the picture's id counts just for pieces of troops. For other objects it is
        // taken as no answer, and the colour comes from the object's own id below.
        const bool isOfTroop = ItemLibClassify::GetCateIDOID(objID) == objectCateID::ARMY_PIECE;
        if (const Colors color = functionCommon::GetPropertyColor(*icon); color != Colors::WHITE || isOfTroop)
            return color;
    }
    return functionCommon::GetPropertyColor(objID);
}

bool isPiece(int objID)
{
    const int cate = ItemLibClassify::GetCateIDOID(objID);
    return cate == objectCateID::ARMY_PIECE || cate == objectCateID::HERO_PIECE || cate == objectCateID::PVEHERO_PIECES;
}

} // namespace

ObjectLook lookOf(int objID)
{
    const std::optional<int> icon = toNumber(DescriptionLT::GetIcon(objID, {.noChange = true, .exttype = IconExt::noext}));
    ObjectLook look{.picture = "na", .quality = qualityOf(objID, icon), .isPiece = isPiece(objID)};
    if (!icon)
        return look;

    // Several packages may share a picture, so each says itself what it holds.
    look.picture = std::to_string(DescriptionLT::ChangeShopItemsIcon(*icon));
    // The object is asked before its picture, and the first that has an amount ends the search.
    // For each of them a count to be shown goes before a single resource, which replaces the
    // picture too.
    for (const int object : {objID, *icon}) {
        if (const auto value = DescriptionLT::CheckNeedShowCount(object)) {
            look.amount = toText(*value);
            break;
        }
        if (const Result* resource = onlyResource(object)) {
            look.picture = DescriptionLT::GetIcon(resource->key);
            look.amount = functionCommon::convertNumberToKEx(resource->value);
            break;
        }
    }
    return look;
}

// The index is the distance from WHITE: two above it gives "blue", so "slot" becomes "slot_blue".
// Values outside the six names fall back to white instead of reading past the array.
std::string qualityPicture(std::string_view part, Colors quality)
{
    static constexpr std::string_view names[] = {"white", "green", "blue", "purple", "orange", "red"};
    const int index = quality - Colors::WHITE;
    return fmt::format("{}_{}", part, names[index >= 0 && index < 6 ? index : 0]);
}
