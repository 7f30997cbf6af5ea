#include "engine/layout/Attributes.h"

#include "engine/base/Log.h"
#include "engine/layout/Layout.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <stdexcept>

namespace engine {

using nlohmann::json;

static const json* object(const void* attributes)
{
    return static_cast<const json*>(attributes);
}

const void* Attributes::find(std::string_view name) const
{
    for (const json* source : {object(own_), object(style_)}) {
        if (!source)
            continue;
        const auto found = source->find(name);
        if (found != source->end())
            return &*found;
    }
    return nullptr;
}

void Attributes::refuse(std::string_view name, const std::string& value)
{
    throw std::invalid_argument(fmt::format("\"{}\" can't be {}", name, value));
}

bool Attributes::read(std::string_view name, float& target) const
{
    const json* const value = object(find(name));
    if (!value)
        return false;
    if (!value->is_number())
        refuse(name, value->dump());
    target = value->get<float>();
    return true;
}

bool Attributes::read(std::string_view name, int& target) const
{
    float number = 0;
    if (!read(name, number))
        return false;
    target = int(std::lround(number));
    return true;
}

bool Attributes::read(std::string_view name, bool& target) const
{
    const json* const value = object(find(name));
    if (!value)
        return false;
    if (!value->is_boolean())
        refuse(name, value->dump());
    target = value->get<bool>();
    return true;
}

bool Attributes::read(std::string_view name, std::string& target) const
{
    const json* const value = object(find(name));
    if (!value)
        return false;
    if (!value->is_string())
        refuse(name, value->dump());
    target = value->get_ref<const std::string&>();
    if (target.starts_with('@'))
        target = lookUpText(std::string_view(target).substr(1));
    return true;
}

bool Attributes::read(std::string_view name, Color& target) const
{
    const json* const value = object(find(name));
    if (!value)
        return false;
    const std::string text = value->is_string() ? value->get<std::string>() : "";
    std::uint32_t number = 0;
    const auto end = text.data() + text.size();
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#' || std::from_chars(text.data() + 1, end, number, 16).ptr != end)
        refuse(name, value->dump());
    target = text.size() == 7 ? Color::hex(number) : Color::hex(number >> 8, std::uint8_t(number));
    return true;
}

static bool readNumbers(const json& value, float* targets, std::size_t count)
{
    if (value.is_number()) {
        std::fill_n(targets, count, value.get<float>());
        return true;
    }
    const auto isNumber = [](const json& each) { return each.is_number(); };
    if (!value.is_array() || value.size() != count || !std::all_of(value.begin(), value.end(), isNumber))
        return false;
    std::transform(value.begin(), value.end(), targets, [](const json& each) { return each.get<float>(); });
    return true;
}

bool Attributes::read(std::string_view name, Vec2& target) const
{
    const json* const value = object(find(name));
    if (!value)
        return false;
    float numbers[2];
    if (!readNumbers(*value, numbers, 2))
        refuse(name, value->dump());
    target = {numbers[0], numbers[1]};
    return true;
}

bool Attributes::read(std::string_view name, Insets& target) const
{
    const json* const value = object(find(name));
    if (!value)
        return false;
    float numbers[4];
    if (!readNumbers(*value, numbers, 4))
        refuse(name, value->dump());
    target = {numbers[0], numbers[1], numbers[2], numbers[3]};
    return true;
}

bool Attributes::read(std::string_view name, std::vector<std::string>& target) const
{
    const json* const value = object(find(name));
    if (!value)
        return false;
    if (!value->is_array())
        refuse(name, value->dump());
    target.clear();
    for (const json& each : *value) {
        const std::string text = each.get<std::string>();
        target.push_back(text.starts_with('@') ? lookUpText(std::string_view(text).substr(1)) : text);
    }
    return true;
}

Attributes Attributes::part(std::string_view name) const
{
    const auto within = [name](const void* attributes) -> const json* {
        const json* const source = object(attributes);
        const auto found = source ? source->find(name) : json::const_iterator{};
        return source && found != source->end() && found->is_object() ? &*found : nullptr;
    };
    return {within(own_), within(style_)};
}

// What every node understands.
void Node::apply(const Attributes& attributes)
{
    attributes.read("tag", tag_);
    if (Color tint = color_; attributes.read("tint", tint))
        setTint({tint.r, tint.g, tint.b, std::uint8_t(int(tint.a) * color_.a / 255)});
    if (float opacity = 1; attributes.read("opacity", opacity))
        setOpacity(opacity);
    if (bool flag = false; attributes.read("visible", flag))
        setVisible(flag);
    if (bool flag = false; attributes.read("grey", flag))
        setGrey(flag);
    if (bool flag = false; attributes.read("upright", flag))
        setUpright(flag);
    if (bool flag = false; attributes.read("blocks", flag))  // keeps touches from what lies behind
        setTouchable(flag);
    if (bool flag = false; attributes.read("swallows", flag))
        setSwallows(flag);
    if (Vec2 pair; attributes.read("anchor", pair))
        setAnchor(pair);
    if (Vec2 pair; attributes.read("scale", pair))
        setScale(pair);
    if (float degrees = 0; attributes.read("rotation", degrees))
        setRotation(degrees);
    if (Blend blend{}; attributes.read("blend", blend, {{"normal", Blend::Normal}, {"add", Blend::Add}}))
        setBlend(blend);
    if (float length = 0; attributes.read("width", length))
        setWidth(length);
    if (float length = 0; attributes.read("height", length))
        setHeight(length);

    Placement where = placement() ? *placement() : Placement{};
    bool isPlaced = attributes.read("left", where.left);
    isPlaced |= attributes.read("right", where.right);
    isPlaced |= attributes.read("top", where.top);
    isPlaced |= attributes.read("bottom", where.bottom);
    isPlaced |= attributes.read("grow", where.grow);
    if (Vec2 middle; attributes.read("at", middle)) {
        where.atX = middle.x;
        where.atY = middle.y;
        isPlaced = true;
    }
    enum class Middle { X, Y, Both };
    if (Middle middle{}; attributes.read("middle", middle, {{"x", Middle::X}, {"y", Middle::Y}, {"xy", Middle::Both}})) {
        where.middleX = middle != Middle::Y;
        where.middleY = middle != Middle::X;
        isPlaced = true;
    }
    if (isPlaced)
        setPlacement(where);
}

}  // namespace engine
