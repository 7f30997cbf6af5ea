/*
 * Finds the texts of the current language and fills the places in them. A language is read from
 * its JSON files when first asked for and then stays in memory, so pointers to its texts remain
 * good. setLocale changes only the current code; the next lookup notices the change and fetches
 * that language. Lookups go through languagesInForce, the current language first and English
 * second, and textOf passes what it finds to fillPlaces.
 */
#include "app/config/Text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <filesystem>
#include <map>
#include <optional>
#include <unordered_map>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "engine/base/Missing.h"

namespace {

// is_transparent, together with equal_to<>, lets the map be searched by string_view without
// building a string.
struct KeyHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view key) const { return std::hash<std::string_view>{}(key); }
};

// The texts of one locale. Keys that toObjectKey recognises go to objects under their id, all
// others to texts, so an object's name is not found by textOf or hasText.
struct Language {
    std::unordered_map<std::string, std::string, KeyHash, std::equal_to<>> texts;
    std::unordered_map<int, ObjectText> objects;
};

struct ObjectKey {
    int id;
    std::string ObjectText::* which;
};

// "des.20000"
std::optional<ObjectKey> toObjectKey(std::string_view key)
{
    static constexpr std::pair<std::string_view, std::string ObjectText::*> kinds[] = {
        {"name.", &ObjectText::name}, {"des.", &ObjectText::des}, {"tip.", &ObjectText::tip}, {"more.", &ObjectText::more}};
    for (const auto& [prefix, which] : kinds) {
        if (!key.starts_with(prefix))
            continue;
        ObjectKey object{0, which};
        const char* last = key.data() + key.size();
        // The id must reach to the end of the key: des.20000 becomes id 20000 and the field des,
        // while des.20000x stays an ordinary text.
        const auto [end, error] = std::from_chars(key.data() + prefix.size(), last, object.id);
        if (error == std::errc{} && end == last)
            return object;
    }
    return std::nullopt;
}

// A file is one flat object of texts, so it is read as it comes, without a tree in between.
class Reader : public nlohmann::json_sax<nlohmann::json> {
public:
    explicit Reader(Language& language) : language_(language) {}

    bool key(string_t& key) override
    {
        // The parser reports a key before its value, so it is held here until string is called.
        key_ = std::move(key);
        return true;
    }
    bool string(string_t& text) override
    {
        // A key that comes again replaces the earlier text, within a file as well as across files.
        if (const auto object = toObjectKey(key_))
            language_.objects[object->id].*object->which = std::move(text);
        else
            language_.texts.insert_or_assign(std::move(key_), std::move(text));
        return true;
    }
    // Only the outermost object is let in. One nested inside brings depth_ to 2, and the false
    // returned stops the parser, as it does for every value that is not a string.
    bool start_object(std::size_t) override { return ++depth_ == 1; }
    bool end_object() override { return true; }
    bool null() override { return false; }
    bool boolean(bool) override { return false; }
    bool number_integer(number_integer_t) override { return false; }
    bool number_unsigned(number_unsigned_t) override { return false; }
    bool number_float(number_float_t, const string_t&) override { return false; }
    bool binary(binary_t&) override { return false; }
    bool start_array(std::size_t) override { return false; }
    bool end_array() override { return false; }
    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& error) override
    {
        engine::logError("{}", error.what());
        return false;
    }

private:
    Language& language_;
    std::string key_;
    int depth_ = 0;
};

const Language& language(std::string_view locale)
{
    static std::map<std::string, Language, std::less<>> languages;
    if (const auto* const loaded = engine::lookUp(languages, locale))
        return *loaded;

    // The entry is made before the folder is looked for, so a language without one is remembered
    // as empty and not searched for again. References into a std::map survive later insertions,
    // which callers rely on.
    Language& language = languages[std::string(locale)];
    const auto folder = engine::projectFile("data/text") / locale;
    if (!std::filesystem::is_directory(folder))
        return language;
    // The files come in no fixed order, so a key should stand in only one of them.
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        if (file.path().extension() != ".json")
            continue;
        Reader reader(language);
        // Texts read before the fault stay in use.
        if (!nlohmann::json::sax_parse(engine::readFile(file.path()), &reader))
            engine::logError("{} is not a list of texts; what comes after the fault is missing", file.path().string());
    }
    return language;
}

std::string current = "en_us";

// Where a text is looked for, in this order.
std::array<const Language*, 2> languagesInForce()
{
    static const Language& english = language("en_us");
    static const Language* own = nullptr;
    static std::string loaded;
    // Compares codes so that the map is searched only after a change of language. The first call
    // always enters, which sets own before it is returned.
    if (loaded != current) {
        own = &language(current);
        loaded = current;
    }
    return {own, &english};
}

const std::string* find(std::string_view key)
{
    for (const Language* language : languagesInForce())
        if (const auto* const text = engine::lookUp(language->texts, key))
            return text;
    return nullptr;
}

// What stands between the brace that a text begins with and its own end, with whatever braces are inside.
std::string_view insideBraces(std::string_view text)
{
    // The text must begin with the opening brace. For {days|a day|{days} days}? the depth goes 1,
    // 2, 1, 0, and what comes back is days|a day|{days} days. Without a closing brace it is
    // everything after the first one.
    int depth = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        depth += text[i] == '{' ? 1 : text[i] == '}' ? -1 : 0;
        if (depth == 0)
            return text.substr(1, i - 1);
    }
    return text.substr(1);
}

// The number that a place shows: "1,200" is 1200. A shortened one, as "1.2k", counts like any round number.
std::int64_t shownCount(std::string_view value)
{
    std::int64_t count = 0;
    for (const char sign : value) {
        if (sign >= '0' && sign <= '9')
            count = (10 * count + sign - '0') % 1'000'000;  // no form asks for more
        else if (sign != ',')
            return 1000;
    }
    return count;
}

// English tells one from many. Arabic has forms for one, two, 3 to 10, 11 to 99, and full hundreds. Chinese needs none.
std::string_view formFor(std::int64_t count, std::string_view forms)
{
    // Arabic goes by the last two digits beyond 2: 105 leaves 5 and takes form 2, 111 leaves 11
    // and takes form 3, 100 and 101 take form 4.
    const std::int64_t rest = count % 100;
    std::int64_t form = count == 1 ? 0 : 1;
    if (current == "arab" && count != 1 && count != 2)
        form = rest >= 3 && rest <= 10 ? 2 : rest > 10 ? 3 : 4;
    // Drops one form from the front per step and stops at the last, so a text with fewer forms
    // than the language has uses its last one.
    for (std::size_t end = forms.find('|'); form > 0 && end != std::string_view::npos; end = forms.find('|'), --form)
        forms.remove_prefix(end + 1);
    return forms.substr(0, forms.find('|'));
}

} // namespace

std::string textOf(std::string_view key, std::initializer_list<TextPlace> places)
{
    if (const std::string* text = find(key))
        return fillPlaces(*text, places);

    // A missing key comes back as the text itself, so the caller always has something to show.
    engine::reportMissing("text", key);
    return std::string(key);
}

bool hasText(std::string_view key)
{
    return find(key) != nullptr;
}

std::string fillPlaces(std::string_view text, std::initializer_list<TextPlace> places)
{
    std::string filled;
    filled.reserve(text.size() + 16 * places.size());
    while (!text.empty()) {
        const std::size_t open = text.find('{');
        filled += text.substr(0, open);
        if (open == std::string_view::npos)
            break;
        text.remove_prefix(open);
        const std::string_view inside = insideBraces(text);
        const std::string_view name = inside.substr(0, inside.find('|'));
        const auto place = std::find_if(places.begin(), places.end(), [&](const auto& one) { return one.name == name; });
        // An unknown name gives back only its brace, and the scan goes on right behind it, so
        // known places inside are still filled. A known name without a bar gives its value, which
        // is not scanned for places again. With forms, the one chosen by the value is filled in
        // turn from the same places.
        if (place == places.end())  // one that nobody fills stays to be seen
            filled += '{';
        else
            filled += name == inside ? place->value : fillPlaces(formFor(shownCount(place->value), inside.substr(name.size() + 1)), places);
        // Steps over the inside and its two braces; the minimum covers a place that is never
        // closed.
        text.remove_prefix(place != places.end() ? std::min(text.size(), inside.size() + 2) : 1);
    }
    return filled;
}

std::string grouped(std::string text)
{
    const std::size_t first = text.starts_with('-') ? 1 : 0;
    std::size_t end = text.find('.');
    if (end == std::string::npos)
        end = text.size();
    // Works from the right, so an inserted comma never shifts the positions still to come. In
    // -1234567.5 end goes from 8 to 5 to 2 and gives -1,234,567.5; -123 has end 4, not above 1 +
    // 3, and stays as it is.
    while (end > first + 3) {
        end -= 3;
        text.insert(end, ",");
    }
    return text;
}

std::string valueText(std::string_view what, std::string_view value)
{
    return textOf("text_moreinfo_key_value", {{"key", std::string(what)}, {"value", std::string(value)}});
}

std::string listText(const std::vector<std::string>& names)
{
    return fmt::format("{}", fmt::join(names, textOf("list_comma")));
}

std::string nameWithTag(const std::string& tag, const std::string& name)
{
    return tag.empty() ? name : textOf("alliance_player_tag", {{"tag", tag}, {"name", name}});
}

void setLocale(std::string_view locale)
{
    const bool known = locale == "arab" || locale == "zh_cn" || locale == "cht";
    // current is only ever one of these four codes, which formFor relies on when it compares with
    // arab.
    current = known ? locale : "en_us";
}

const std::string& locale()
{
    // A reference to the live value: whoever needs the old locale after a setLocale must copy it.
    return current;
}

const std::string* objectText(int id, std::string ObjectText::* which)
{
    const std::string* found = nullptr;
    for (const Language* language : languagesInForce()) {
        const auto text = language->objects.find(id);
        if (text == language->objects.end())
            continue;
        // An empty field does not end the search, so a language that has only the name of an
        // object takes its des from English. If English does not know the id, the pointer to the
        // empty field is returned.
        found = &(text->second.*which);
        if (!found->empty())
            break;
    }
    return found;
}
