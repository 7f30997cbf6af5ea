#pragma once

#include <concepts>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

// The value of a place in a text that is written {name}.
struct TextPlace {
    std::string_view name;
    std::string value;

    TextPlace(std::string_view name, std::string value) : name(name), value(std::move(value)) {}
    TextPlace(std::string_view name, std::integral auto value) : name(name), value(std::to_string(value)) {}
};

// A text that the player reads, in the language of the moment:
//
//     textOf("lab_queue_upgrade_desc", {{"level", 3}, {"name", DescriptionLT::GetName(kind)}})
//
// Words that follow a number have a form for each number that the language tells apart, the last one for all others:
//
//     "Keep it open for {days|a day|{days} days}?"    English: one, others
//                                                     Arabic: 1, 2, 3 to 10, 11 to 99, full hundreds
//
// The texts stand in data/text/LANGUAGE/FEATURE.json. One that a language lacks is read in English; a key that English
// lacks too is shown as it is, and logged once.
std::string textOf(std::string_view key, std::initializer_list<TextPlace> places = {});
bool hasText(std::string_view key);

// The same for a text that is already at hand, as a line that the server has sent.
std::string fillPlaces(std::string_view text, std::initializer_list<TextPlace> places);

std::string grouped(std::string number);  // "1234567.5" is "1,234,567.5"

// Pieces put together with the signs of the language: "Silver: 1,200"; "Iron Bar, Horn, Felt"; "(TAG) Name".
std::string valueText(std::string_view what, std::string_view value);
std::string listText(const std::vector<std::string>& names);
template <class Things>
std::string listText(const Things& things, auto nameOf)
{
    std::vector<std::string> names;
    for (const auto& thing : things)
        names.push_back(std::invoke(nameOf, thing));
    return listText(names);
}
std::string nameWithTag(const std::string& tag, const std::string& name);  // the name alone without a tag

// "en_us", "arab", "zh_cn" or "cht"; anything else means English. What is on the screen must be drawn anew by the caller.
void setLocale(std::string_view locale);
const std::string& locale();

// The texts about one kind of object, written as name.20000, des.20000, tip.20000, more.20000. DescriptionLT reads them.
struct ObjectText {
    std::string name, des, tip, more;
};
const std::string* objectText(int id, std::string ObjectText::* which);  // nothing for an unknown id; empty if not written
