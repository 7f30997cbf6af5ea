/*
 * Turns named entries of a JSON sheet into shaders on nodes. The sheet is read once, at the first
 * lookup, and kept. activeShader clears the node, builds a new Shader from the entry's values and
 * pictures, and starts one action for each moving value; deactiveShader stops those actions by
 * their common tag. ShadedImage does the same from a layout attribute.
 */
#include "app/core/Shaders.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "engine/base/Missing.h"
#include "engine/graphics/Shader.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <nlohmann/json.hpp>

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace {

using nlohmann::json;

// All movements of a node share this tag, so that one stopActions ends them together.
constexpr int shaderTag = -44;

// One to four floats. A plain number has count 1, an array its own length, and unused parts stay
// 0. A fifth element makes at() throw, which ends the reading of the sheet.
struct Value {
    std::array<float, 4> parts{};
    int count = 1;

    explicit Value(const json& source)
    {
        if (source.is_number()) {
            parts[0] = source.get<float>();
            return;
        }
        count = int(source.size());
        for (std::size_t i = 0; i < source.size(); ++i)
            parts.at(i) = source[i].get<float>();
    }
};

struct Movement {
    std::string uniform;
    Value from;
    Value to;
    Seconds time;
    bool again;
};

struct Entry {
    std::string shader;
    std::vector<std::pair<std::string, Value>> values;
    std::vector<std::pair<std::string, std::string>> pictures;
    std::vector<Movement> movements;
};

// An entry must name its shader, and a move needs from, to and time; at() throws if one is absent.
// The three groups themselves may be left out.
Entry readEntry(const json& source)
{
    Entry entry{.shader = source.at("shader").get<std::string>()};
    // These copies need names: items() only refers to its object, and a temporary could be gone
    // before the loop runs.
    const json values = source.value("values", json::object());
    const json pictures = source.value("pictures", json::object());
    const json moves = source.value("moves", json::object());
    for (const auto& [uniform, value] : values.items())
        entry.values.emplace_back(uniform, Value{value});
    for (const auto& [uniform, picture] : pictures.items())
        entry.pictures.emplace_back(uniform, picture.get<std::string>());
    for (const auto& [uniform, move] : moves.items())
        entry.movements.push_back(
            {uniform, Value{move.at("from")}, Value{move.at("to")}, Seconds{move.at("time").get<double>()}, move.value("again", false)});
    return entry;
}

const Entry* entryNamed(std::string_view name)
{
    static const auto entries = [] {
        std::map<std::string, Entry, std::less<>> all;
        try {
            // The flags make parse throw on bad input and skip comments in the sheet. Entries read
            // before an error stay usable, since the map is declared outside the try.
            const json sheet = json::parse(readFile(projectFile("res/effect/shaders.json")), nullptr, true, true);
            for (const auto& [key, source] : sheet.items())
                all.emplace(key, readEntry(source));
        } catch (const std::exception& error) {
            logError("res/effect/shaders.json: {}", error.what());
        }
        return all;
    }();
    return lookUp(entries, name);
}

// The constant exists only so that addKind runs during static initialisation.
const bool known = (addKind<ShadedImage>("shaded"), true);

}

void activeShader(Node& node, std::string_view name)
{
    // Clearing comes before the lookup, so an unknown name also removes the previous shader.
    deactiveShader(node);
    const Entry* const entry = entryNamed(name);
    if (!entry)
        return reportMissing("shader", name);
    const auto shader = std::make_shared<Shader>(entry->shader);
    for (const auto& [uniform, value] : entry->values)
        shader->set(uniform, value.parts, value.count);
    for (const auto& [uniform, picture] : entry->pictures)
        shader->set(uniform, pictures().frame(picture));
    for (const Movement& movement : entry->movements) {
        shader->set(movement.uniform, movement.from.parts, movement.from.count);
        // The action may refer to movement because the entries are static and don't change after
        // loading. The shader is shared, so it outlasts the action.
        auto move = eachPart(movement.time, [shader, &movement](float part) {
            std::array<float, 4> now{};
            // From 2 to 6, a part of 0.25 gives 3.
            for (std::size_t i = 0; i < now.size(); ++i)
                now[i] = movement.from.parts[i] + (movement.to.parts[i] - movement.from.parts[i]) * part;
            shader->set(movement.uniform, now, movement.from.count);
        });
        node.run(movement.again ? forever(std::move(move)) : std::move(move), shaderTag);
    }
    node.setShader(shader.get());
    // The node gets a bare pointer, so this otherwise empty callback holds the shader, even when
    // no action does.
    node.whenCleanedUp([shader] {});  // lives as long as the node does
}

void deactiveShader(Node& node)
{
    node.stopActions(shaderTag);
    node.setShader(nullptr);
}

void ShadedImage::apply(const Attributes& attributes)
{
    Image::apply(attributes);
    if (std::string name; attributes.read("shader", name))
        activeShader(*this, name);
}
