/*
 * Turns an object id into its texts and the file name of its picture. Texts come through one
 * lookup that reports a gap and answers a placeholder. Pictures take two steps: the id is followed
 * through L_ObjectIcon until it lends from nobody else, then L_ShopItems may swap the result for a
 * shared picture and supply the value and colour shown with it. The tables are read at first use
 * and kept, so later calls only search them.
 */
#include "app/config/DescriptionLT.h"

#include <charconv>
#include <unordered_map>

#include <fmt/format.h>

#include "app/config/Table.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"
#include "engine/base/Missing.h"

namespace {

const std::string unknown = "nil";
const std::string noPicture = "na.pvr.ccz";

// Which picture objects have: one of their own, or that of another object. A whole range shares one, or each has the next one.
struct IconRow {
    int First;
    int Last;
    std::optional<int> Icon;  // whose picture it is; 0 is nobody's, none its own
    int Step;

    // A cell with anything but digits in it names no lender, so Icon stays empty and the objects
    // of the range keep their own numbers.
    static IconRow read(const TableRow& row)
    {
        const std::string icon = row.text("Icon");
        return {
            .First = row.integer("First"),
            .Last = row.integer("Last"),
            .Icon = icon.find_first_not_of("0123456789") == std::string::npos ? std::optional{row.integer("Icon")} : std::nullopt,
            .Step = row.integer("Step"),
        };
    }
};

struct ShopItemRow {
    int Index;
    int Icon;
    std::optional<DescriptionLT::ShownValue> Value;
    std::optional<int> Color;

    static ShopItemRow read(const TableRow& row)
    {
        return {
            .Index = row.integer("Index"),
            .Icon = row.integer("Icon"),
            .Value = toValue(row.textOrNone("Value")),
            .Color = row.integerOrNone("Color"),
        };
    }

    // Only a text that is a number to its last character becomes one: "50000" gives the int 50000,
    // while "5m" stops at the m and stays text. An empty cell gives nothing, so a stored text has
    // at least one character, which GetShowValue relies on.
    static std::optional<DescriptionLT::ShownValue> toValue(const std::string& text)
    {
        int number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (text.empty())
            return std::nullopt;
        return end == text.data() + text.size() ? DescriptionLT::ShownValue{number} : DescriptionLT::ShownValue{text};
    }
};

int lenderOf(int id)
{
    static const std::vector<IconRow> rows = readRows<IconRow>("L_ObjectIcon");
    // Finds the first range that begins after the id, so the one before it is the only candidate.
    // This needs rows that rise by First and don't overlap.
    const auto after = std::upper_bound(rows.begin(), rows.end(), id, [](int wanted, const IconRow& row) { return wanted < row.First; });
    if (after == rows.begin() || id > std::prev(after)->Last || !std::prev(after)->Icon)
        return id;
    const IconRow& row = *std::prev(after);
    // With First 100, Icon 500 and Step 1, id 103 borrows from 503; with Step 0 the whole range
    // borrows from 500.
    return *row.Icon + row.Step * (id - row.First);
}

// A good looks like the muster scrap that it sells, and the scrap like its troop.
int pictureOf(int id)
{
    // A lender may borrow too, so the search goes on until an id answers itself.
    int lender = lenderOf(id);
    while (lender != id) {
        id = lender;
        lender = lenderOf(id);
    }
    return id;
}

const ShopItemRow* findShopItem(int icon)
{
    static const Table<ShopItemRow> table{"L_ShopItems", &ShopItemRow::Index};
    return table.find(icon);
}

std::string_view endingOf(IconExt type)
{
    switch (type) {
    case IconExt::picture: break;
    case IconExt::noext: return "";
    case IconExt::circle: return "_circle.pvr.ccz";
    case IconExt::json: return ".json";
    case IconExt::csb: return ".csb";
    }
    return ".pvr.ccz";
}

const std::string& textFor(int id, std::string ObjectText::* which)
{
    // Only a text that isn't there at all is reported and replaced; an empty one is returned as it
    // is. The placeholder lives as long as the program, so handing out a reference to it is fine.
    const std::string* text = objectText(id, which);
    if (!text)
        engine::reportMissing("text of object", std::to_string(id));
    return text ? *text : unknown;
}

// Only a few texts have places, and a text stays where it is once it is loaded: so each is shortened once.
const std::string& withoutPlaces(const std::string& text)
{
    if (text.find("%d") == std::string::npos)
        return text;
    static std::unordered_map<const std::string*, std::string> shortened;
    // The key is the address of the text, not its content. References to entries of an
    // unordered_map survive its growth, so results given out earlier stay valid. "Gives %d gold"
    // loses just the two characters and keeps both spaces around them.
    const auto [entry, isNew] = shortened.try_emplace(&text, text);
    if (isNew)
        for (std::size_t at; (at = entry->second.find("%d")) != std::string::npos;)
            entry->second.erase(at, 2);
    return entry->second;
}

} // namespace

const std::string& DescriptionLT::GetName(int id)
{
    return withoutPlaces(GetName_(id));
}
const std::string& DescriptionLT::GetDes(int id)
{
    return withoutPlaces(GetDes_(id));
}
const std::string& DescriptionLT::GetName_(int id)
{
    return textFor(id, &ObjectText::name);
}
const std::string& DescriptionLT::GetDes_(int id)
{
    return textFor(id, &ObjectText::des);
}

// A text of the object's own, "count." with its id, wins for any count, also for 1. Without it a
// single one shows the bare name, and other counts, 0 among them, go through "name_count".
std::string DescriptionLT::GetCount(int id, std::int64_t count)
{
    const std::string counted = fmt::format("count.{}", id), number = grouped(std::to_string(count));
    if (hasText(counted))
        return textOf(counted, {{"n", number}});
    return count == 1 ? GetName(id) : textOf("name_count", {{"name", GetName(id)}, {"count", number}});
}

const std::string& DescriptionLT::GetTip(int id)
{
    return textFor(id, &ObjectText::tip);
}
const std::string& DescriptionLT::GetMoreInfo(int id)
{
    return textFor(id, &ObjectText::more);
}
bool DescriptionLT::hasTexts(int id)
{
    return objectText(id, &ObjectText::name) != nullptr;
}

std::string DescriptionLT::GetIcon(int id, const IconOptions& options)
{
    // Without texts an id counts as unknown. Models then fall back to number 30331, while all
    // other kinds get the placeholder, which brings its own ending and ignores prefix and exttype.
    if (!hasTexts(id)) {
        if (options.exttype == IconExt::json || options.exttype == IconExt::csb)
            return fmt::format("30331{}", endingOf(options.exttype));
        engine::logWarning("object {} has no picture", id);
        return noPicture;
    }
    int icon = pictureOf(id);
    if (icon == 0)
        return noPicture;
    if (!options.noChange)
        icon = ChangeShopItemsIcon(icon);

    // Gold is recognised by the id that was asked for, since icon may already be another object's
    // number. The parts join as prefix, number, "_hd", ending: 7 with the prefix "ui/" becomes
    // "ui/7_hd.pvr.ccz".
    const std::string_view large = options.isBig && id == objectCateID::GOLD ? "_hd" : "";
    return fmt::format("{}{}{}{}", options.prefix, icon, large, endingOf(options.exttype));
}

std::optional<std::string> DescriptionLT::GetHeroIcon(int id)
{
    // Callers can tell two cases apart: nothing for an unknown id, "na" for a known one without a
    // picture. The shop's swap is not applied here.
    if (!hasTexts(id))
        return std::nullopt;
    const int icon = pictureOf(id);
    return icon == 0 ? "na" : std::to_string(icon);
}

std::string DescriptionLT::GetEquipSmallIcon(int id, PictureExists exists)
{
    const int icon = hasTexts(id) ? pictureOf(id) : 0;
    if (icon == 0)
        return noPicture;
    // The caller's check decides between the two: 12 gives "12_small.pvr.ccz" if that exists,
    // otherwise "12.pvr.ccz".
    const std::string small = fmt::format("{}_small.pvr.ccz", icon);
    return exists(small) ? small : fmt::format("{}.pvr.ccz", icon);
}

bool DescriptionLT::CheckNeedChange(int icon)
{
    return findShopItem(icon) != nullptr;
}

int DescriptionLT::ChangeShopItemsIcon(int icon)
{
    // One swap only: the number found is not looked up again.
    const ShopItemRow* row = findShopItem(icon);
    return row ? row->Icon : icon;
}

std::optional<DescriptionLT::ShownValue> DescriptionLT::GetShowValue(int icon)
{
    const ShopItemRow* row = findShopItem(icon);
    if (!row || !row->Value)
        return std::nullopt;
    const auto* const text = std::get_if<std::string>(&*row->Value);
    // The last letter picks the unit's text and the rest fills it: "5m" asks for "short_m" with n
    // = "5". A unit without a text shows the value as the table has it.
    const std::string unit = text ? fmt::format("short_{}", text->back()) : std::string{};  // of "5m", "8h", "1d"
    return hasText(unit) ? textOf(unit, {{"n", text->substr(0, text->size() - 1)}}) : *row->Value;
}

std::optional<int> DescriptionLT::GetChangeColor(int icon)
{
    const ShopItemRow* row = findShopItem(icon);
    return row ? row->Color : std::nullopt;
}

namespace {

struct MoreInfoRow {
    int Index;
    int Lv;

    static MoreInfoRow read(const TableRow& row) { return {row.integer("Index"), row.integer("Lv")}; }
};

} // namespace

std::vector<MoreInfoDesc> MoreInfoDescLT::GetMoreInfoList(int id)
{
    static const Table<MoreInfoRow> table{"L_MoreInfoDesc", &MoreInfoRow::Index, &MoreInfoRow::Lv};
    std::vector<MoreInfoDesc> list;
    // The texts are fetched anew on each call and copied into the list, under keys such as
    // "more_info_7_3" for id 7 and level 3.
    for (const MoreInfoRow* row : table.levels(id))
        list.push_back({id, row->Lv, textOf(fmt::format("more_info_{}_{}", id, row->Lv))});
    return list;
}
