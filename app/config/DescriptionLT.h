#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

enum class IconExt : std::uint8_t { picture, noext, circle, json, csb };

struct IconOptions {
    bool noChange = false;         // the object's own picture, not the one that it shares with its family
    bool isBig = false;            // only gold has a large one
    std::string_view prefix = {};
    IconExt exttype = IconExt::picture;
};

// Name, description and picture of anything that has an object id, in the language of the moment.
// What is unknown is called "nil" and looks like "na.pvr.ccz"; a text that nobody wrote is empty.
class DescriptionLT {
public:
    static const std::string& GetName(int id);
    static std::string GetCount(int id, std::int64_t count);  // "50 Spearmen"; "Oak Plank × 3", "Oak Plank"
    static const std::string& GetDes(int id);
    // As written, with the places "%d" for numbers that the caller knows.
    static const std::string& GetName_(int id);
    static const std::string& GetDes_(int id);
    static const std::string& GetTip(int id);
    static const std::string& GetMoreInfo(int id);
    static int GetHint(int) { return 0; }  // nobody has one
    static bool hasTexts(int id);

    static std::string GetIcon(int id, const IconOptions& options = {});
    static std::optional<std::string> GetHeroIcon(int id);  // the bare name of picture and model
    using PictureExists = bool (*)(const std::string& file);
    static std::string GetEquipSmallIcon(int id, PictureExists exists);

    // Many items share one picture and differ by what is written on it ("5m", 50000) and by the colour of their frame.
    // These take the number of a picture, as GetIcon gives it with `noChange` and `noext`.
    using ShownValue = std::variant<int, std::string>;
    static bool CheckNeedChange(int icon);
    static int ChangeShopItemsIcon(int icon);
    static std::optional<ShownValue> GetShowValue(int icon);
    static std::optional<ShownValue> CheckNeedShowCount(int icon) { return GetShowValue(icon); }
    static std::optional<int> GetChangeColor(int icon);
};

struct MoreInfoDesc {
    int Index;
    int Lv;  // the line holds from this level on
    std::string Desc;
};

// Descriptions of what the levels of the watchtower and of the first technology bring.
class MoreInfoDescLT {
public:
    static std::vector<MoreInfoDesc> GetMoreInfoList(int id);
};
