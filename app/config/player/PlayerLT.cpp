/*
 * Answers questions about head pictures, march looks and throne titles from configuration tables,
 * and masks offensive words in text that players write. The tables and lists are statics inside
 * functions: each is built at its first use and then stays unchanged, so pointers and references
 * handed out remain valid while the program runs. The word filter depends on its order: harmless
 * texts are hidden first, offending words are masked next, and the harmless texts return last.
 */
#include "app/config/player/PlayerLT.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Table.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"

namespace {

struct AvatarRow {
    int Index;
    std::string avararID;

    static AvatarRow read(const TableRow& row) { return {row.integer("Index"), row.text("avararID")}; }
};

struct MarchIconRow {
    int MarchID;
    PairList Buff;
    std::optional<int> AchievementID;
    bool Free;

    static MarchIconRow read(const TableRow& row)
    {
        return {
            .MarchID = row.integer("MarchID"),
            .Buff = row.pairsOrNone("Buff"),
            .AchievementID = row.integerOrNone("AchievementID"),
            .Free = row.integer("Free") == 1,
        };
    }
};

const Table<AvatarRow>& avatars()
{
    static const Table<AvatarRow> table{"L_Avatar", &AvatarRow::Index};
    return table;
}

const Table<MarchIconRow>& marchIcons()
{
    static const Table<MarchIconRow> table{"L_MarchIcon", &MarchIconRow::MarchID};
    return table;
}

const MarchIconRow* findLook(int look)
{
    const MarchIconRow* row = marchIcons().find(look);
    if (!row)
        engine::logWarning("there is no march look {}", look);
    return row;
}

const std::vector<std::string>& filteredWords()
{
    static const auto words = [] {
        std::vector<std::string> found;
        readTable("L_LeachKeyWord", [&found](const TableRow& row) { found.push_back(row.text("Key")); });
        return found;
    }();
    return words;
}

// Everyday texts that hold an offending word across the borders of their own, the longest first.
const std::vector<std::string>& harmlessTexts()
{
    static const auto texts = [] {
        std::vector<std::string> found;
        readTable("L_HarmlessText", [&found](const TableRow& row) { found.push_back(row.text("Text")); });
        // A short text would break up a longer one that contains it. With "pass" set aside before
        // "password", the longer text would no longer be found, and its "word" would stay open to
        // the filter.
        std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.size() > b.size(); });
        return found;
    }();
    return texts;
}

enum class Script { None, Latin, TwoBytes, Chinese };

// Judges a text by its first byte alone. Empty text, digits, spaces and punctuation give None.
Script scriptOf(std::string_view text)
{
    // char may be signed; bytes above 127 would then be negative and miss the ranges below.
    const auto first = text.empty() ? 0 : static_cast<unsigned char>(text.front());
    if ((first >= 'A' && first <= 'Z') || (first >= 'a' && first <= 'z'))
        return Script::Latin;
    if (first >= 201 && first <= 217)
        return Script::TwoBytes;
    // In UTF-8 the common Chinese characters, U+4E00 to U+9FFF, start with one of these bytes.
    if (first >= 228 && first <= 233)
        return Script::Chinese;
    return Script::None;
}

// Replaces every occurrence of `part`, which `mask` equals in length.
void replaceAll(std::string& text, const std::string& part, const std::string& mask)
{
    // The search goes on behind the mask, so nothing just written is searched again. `part` must
    // not be empty, or the position would never advance.
    for (std::size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + mask.size()))
        text.replace(at, part.size(), mask);
}

// Masks `word` in place and tells whether it masked anything. There is one star for each byte, not
// each character, because CheckLeachKeyWord needs the text to keep its length. `word` must not be
// empty.
bool maskWord(std::string& text, const std::string& word)
{
    bool found = false;
    const std::string mask(word.size(), '*');
    const Script script = scriptOf(word);
    for (std::size_t at = text.find(word); at != std::string::npos; at = text.find(word, at + word.size())) {
        // Chinese is written without spaces, so neighbours don't show where a word ends: the first
        // find masks every occurrence and finishes.
        if (script == Script::Chinese) {
            replaceAll(text, word, mask);
            return true;
        }
        // "class" is no offence: a word counts only where no letter of its own kind touches it.
        const std::string before = text.substr(at ? at - 1 : 0, at ? 1 : 0);
        const std::string after = text.substr(at + word.size(), 1);
        // A word that starts with a digit or a sign has script None and is masked whatever stands
        // beside it.
        const auto touches = [script](const std::string& neighbour) { return script != Script::None && scriptOf(neighbour) == script; };
        if (touches(before) || touches(after))
            continue;
        // The neighbours are searched for along with the word and put back unchanged. In "class
        // ass " the first find is skipped because of the l before it, and the later " ass "
        // becomes " *** ".
        replaceAll(text, before + word + after, before + mask + after);
        found = true;
    }
    return found;
}

} // namespace

// Lords' faces are asked first, then the built-in heads, then the objects. Lord 7, for example, is
// filed under 910007.
std::string PlayerLT::GetIcon(int iconId)
{
    static const auto lords = [] {
        std::map<int, std::string> faces;
        readTable("L_People", [&faces](const TableRow& row) { faces[lordIcon(row.integer("Index"))] = row.text("Picture"); });
        return faces;
    }();
    if (const auto* const lord = engine::lookUp(lords, iconId))
        return *lord;
    if (const AvatarRow* avatar = avatars().find(iconId))
        return avatar->avararID;
    const std::string picture = DescriptionLT::GetIcon(iconId);
    return picture == "na.pvr.ccz" ? "player_avatar_10000.pvr.ccz" : picture;
}

std::vector<PlayerLT::Avatar> PlayerLT::GetAllIcon(const std::vector<int>& ownedIcons)
{
    std::vector<Avatar> icons;
    for (const AvatarRow& avatar : avatars().rows())
        icons.push_back({avatar.Index, avatar.avararID});
    for (int icon : ownedIcons)
        icons.push_back({icon, DescriptionLT::GetIcon(icon)});
    return icons;
}

const std::map<int, int>& PlayerLT::AchieveIconList()
{
    static const auto heads = [] {
        std::map<int, int> byHead;
        readTable("L_HeadOfAchievement", [&byHead](const TableRow& row) { byHead[row.integer("HeadID")] = row.integer("AchievementID"); });
        return byHead;
    }();
    return heads;
}

PlayerLT::Filtered PlayerLT::CheckLeachKeyWord(std::string_view text)
{
    constexpr char setAside = '\1';
    Filtered result{std::string(text), false};
    std::string& masked = result.masked;
    // Slashes turn into stars whatever surrounds them, but they don't count as a find.
    std::replace(masked.begin(), masked.end(), '/', '*');
    // Each byte of a harmless text becomes the marker, so the words sought next no longer match
    // there.
    for (const std::string& harmless : harmlessTexts())
        replaceAll(masked, harmless, std::string(harmless.size(), setAside));
    for (const std::string& word : filteredWords())
        if (maskWord(masked, word))
            result.found = true;
    // Masks are as long as what they hide, so everything set aside still has its place.
    for (std::size_t at = 0; at < masked.size(); ++at)
        if (masked[at] == setAside)
            masked[at] = text[at];
    return result;
}

std::vector<PlayerLT::MarchView> PlayerLT::getAllMarchViewList()
{
    std::vector<MarchView> views;
    for (const MarchIconRow& row : marchIcons().rows())
        views.push_back({row.MarchID, 0, row.Buff});
    std::sort(views.begin(), views.end(), [](const MarchView& a, const MarchView& b) { return a.iconID < b.iconID; });
    return views;
}

// An empty answer means an unknown look or a look without an achievement; only the first is
// logged.
std::optional<int> PlayerLT::getMarchViewLockCond(int look)
{
    const MarchIconRow* row = findLook(look);
    return row ? row->AchievementID : std::nullopt;
}

std::optional<int> PlayerLT::getMarchIDByIndex(int look)
{
    const MarchIconRow* row = findLook(look);
    return row ? std::optional(row->MarchID) : std::nullopt;
}

// Asks the table directly and not through findLook, so an unknown look gives null without a
// warning.
const PairList* PlayerLT::getMarchViewBuff(int look)
{
    const MarchIconRow* row = marchIcons().find(look);
    return row ? &row->Buff : nullptr;
}

std::optional<bool> PlayerLT::getMarchViewIsNotFree(int look)
{
    const MarchIconRow* row = findLook(look);
    return row ? std::optional(row->Free) : std::nullopt;
}

const std::vector<ThroneTitle>& PlayerLT::getThroneTitleList()
{
    static const auto titles = [] {
        std::vector<ThroneTitle> found;
        readTable("L_ThroneWarTitle", [&found](const TableRow& row) { found.push_back({row.integer("TitleID"), row.integer("BuffItemID")}); });
        return found;
    }();
    return titles;
}
