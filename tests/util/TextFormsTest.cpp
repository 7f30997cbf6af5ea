/*
 * Checks that texts with places for numbers read well in every language. The first case fills
 * chosen sentences and compares them word for word; the second goes through all text files of four
 * locales with several numbers and looks for leftovers of the notation. Both change the program's
 * locale and rely on English to set it back.
 */
#include <doctest/doctest.h>

#include <filesystem>
#include <map>
#include <regex>
#include <set>

#include <nlohmann/json.hpp>

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "engine/base/Files.h"

namespace {

// Sets the locale back when it leaves scope, also when a failed requirement or an exception ends
// the test early.
struct English {
    ~English() { setLocale("en_us"); }
};

// With the same number in all places that hold one; somebody's name is Ash.
std::string filled(std::string text, int count)
{
    static const std::regex place{R"(\{(\w+))"};
    static const std::set<std::string> numbers{"n", "count", "num", "number", "times", "time", "days", "day", "value", "pice_number"};
    std::set<std::string> names;
    // Names are gathered first, because the text changes while it is filled; the set lets a name
    // that occurs twice be filled once.
    for (std::sregex_iterator found{text.begin(), text.end(), place}, end; found != end; ++found)
        names.insert((*found)[1]);
    for (const std::string& name : names)
        text = fillPlaces(text, {{name, numbers.contains(name) || text.find("{" + name + "|") != text.npos ? std::to_string(count) : "Ash"}});
    return text;
}

}

TEST_CASE("words follow their number")
{
    const English after;
    // The Arabic forms are for 1, for 2, for endings 03 to 10, for endings 11 to 99, and for the
    // rest. So 110 takes the third form, 1,011 the fourth, and 102 the last, not the one for two.
    constexpr std::string_view chests = "Open {n|a chest|{n} chests}.", days = "{n|يوم|يومان|{n} أيام|{n} يومًا|{n} يوم}";
    struct {
        std::string_view locale, text;
        std::string count, said;
    } const cases[] = {
        {"en_us", chests, "1", "Open a chest."},
        {"en_us", chests, "0", "Open 0 chests."},
        {"en_us", chests, "1,001", "Open 1,001 chests."},
        {"en_us", chests, "1k", "Open 1k chests."},
        {"arab", days, "1", "يوم"},
        {"arab", days, "2", "يومان"},
        {"arab", days, "110", "110 أيام"},
        {"arab", days, "1,011", "1,011 يومًا"},
        {"arab", days, "102", "102 يوم"},
        {"arab", days, "0", "0 يوم"},
        {"arab", chests, "5", "Open 5 chests."},
    };
    for (const auto& each : cases) {
        setLocale(each.locale);
        CHECK(fillPlaces(each.text, {{"n", each.count}}) == each.said);
    }
    setLocale("en_us");
    CHECK(DescriptionLT::GetCount(80000, 1) == "1 Spearman");
    CHECK(DescriptionLT::GetCount(80000, 1200) == "1,200 Spearmen");
    setLocale("zh_cn");
    CHECK(DescriptionLT::GetCount(80003, 3) == "3架投石车");
}

TEST_CASE("every text is whole with every number, and no English one speaks of 1 chests")
{
    const English after;
    // Texts that join others may begin or end with a space; in any other text that means a piece
    // of a sentence.
    const std::set<std::string> joints{"list_comma", "battle_then"};
    // Finds a 1 that stands alone before a small-letter word ending in s, as in "1 chests". The
    // characters shut out before it spare 11, 1.1 and 0:01, and the length spares "1 is".
    const std::regex wrongPlural{R"((^|[^\d.,:-])1 [a-z]{2,}s\b)"};
    for (const std::string locale : {"en_us", "zh_cn", "cht", "arab"}) {
        setLocale(locale);
        for (const auto& file : std::filesystem::directory_iterator(engine::projectFile("data/text") / locale)) {
            const auto texts = nlohmann::json::parse(engine::readFile(file.path())).get<std::map<std::string, std::string>>();
            for (const auto& [key, text] : texts)
                for (const int count : {0, 1, 2, 3, 11, 100}) {
                    // The six counts reach every Arabic form: 1, 2, 3 and 11 have one each, and 0
                    // and 100 share the last.
                    const std::string said = filled(text, count);
                    const bool isPiece = !joints.contains(key) && (said.starts_with(' ') || said.ends_with(' '));
                    if (isPiece || said.find_first_of("{|}") != said.npos || (locale == "en_us" && std::regex_search(said, wrongPlural)))
                        FAIL_CHECK(locale, " ", key, ": ", said);
                }
        }
    }
}
