#pragma once

#include "engine/Geometry.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A node's attributes in its layout, over those of its style. Reading leaves the target alone where neither says it.
class Attributes {
public:
    Attributes(const void* own, const void* style) : own_(own), style_(style) {}

    bool has(std::string_view name) const { return find(name) != nullptr; }

    bool read(std::string_view name, float& target) const;
    bool read(std::string_view name, int& target) const;
    bool read(std::string_view name, bool& target) const;
    bool read(std::string_view name, std::string& target) const;  // "@key" is looked up in the text tables
    bool read(std::string_view name, Color& target) const;        // "#F4EAD2", with alpha "#F4EAD2CC"
    bool read(std::string_view name, Vec2& target) const;         // [x, y], or one number for both
    bool read(std::string_view name, Insets& target) const;       // [left, top, right, bottom], or one number
    bool read(std::string_view name, std::vector<std::string>& target) const;

    // One of several words: read("align", align, {{"start", Align::Start}, ...})
    template <class Enum>
    bool read(std::string_view name, Enum& target, std::initializer_list<std::pair<std::string_view, Enum>> words) const
    {
        std::string word;
        if (!read(name, word))
            return false;
        for (const auto& [text, value] : words) {
            if (text == word) {
                target = value;
                return true;
            }
        }
        refuse(name, word);
    }

    // Attributes of a part, such as a button's "title".
    Attributes part(std::string_view name) const;

private:
    const void* find(std::string_view name) const;
    [[noreturn]] static void refuse(std::string_view name, const std::string& value);

    const void* own_;    // JSON objects, or nullptr
    const void* style_;
};

}  // namespace engine
