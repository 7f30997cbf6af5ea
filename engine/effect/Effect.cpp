/*
 * Plays keyframed effects: a sheet of tracks is read from JSON once per name and shared,
 * unchanged, by the effects that use it. showFrame sets an effect's nodes for one frame number,
 * which may lie between two whole frames. play and loop run an action that feeds it these numbers
 * over a range; they share one tag, so a new movement takes the place of the running one. blowOf
 * asks the same sheets for times without building an effect.
 */
#include "engine/effect/Effect.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "engine/base/Missing.h"
#include "engine/effect/Blow.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <vector>

namespace engine {

using nlohmann::json;

namespace {

constexpr int movementTag = -30;

struct Key {
    float frame = 0;
    Vec2 value;
    std::string picture;
    Easing easing = nullptr;  // of the way that leads here; none: evenly
};

// An unknown name gives none, so that way runs evenly and nothing is reported. "jump" holds the
// old value until the key's own frame comes.
Easing easingNamed(const std::string& name)
{
    static const std::map<std::string, Easing> known{
        {"in", ease::in},
        {"out", ease::out},
        {"inOut", ease::inOut},
        {"backOut", ease::backOut},
        {"bounceOut", ease::bounceOut},
        {"jump", [](float part) { return part < 1 ? 0.0f : 1.0f; }},
    };
    return lookUp(known, name, nullptr);
}

}  // namespace

struct EffectSheet {
    enum class What { Move, Scale, Rotation, Opacity, Picture };
    struct Track {
        std::string node;
        What what;
        std::vector<Key> keys;
    };

    int frames = 0;
    int hurt = 0;
    Size size{200, 200};
    std::vector<Track> tracks;
    std::map<std::string, std::pair<int, int>, std::less<>> movements;
    std::string nodes;  // an effect's own tree, as a layout
};

namespace {

// [frame, x] or [frame, x, y], then perhaps the name of an easing; a picture is [frame, name].
Key readKey(const json& entry, EffectSheet::What what)
{
    Key key{.frame = entry.at(0).get<float>()};
    if (what == EffectSheet::What::Picture) {
        key.picture = entry.at(1).get<std::string>();
        return key;
    }
    key.value.x = entry.at(1).get<float>();
    // A single number counts for both axes: [10, 0.5] and [10, 0.5, "in"] both scale x and y to
    // 0.5.
    key.value.y = entry.size() > 2 && entry[2].is_number() ? entry[2].get<float>() : key.value.x;
    if (entry.back().is_string())
        key.easing = easingNamed(entry.back().get<std::string>());
    return key;
}

// Throws on malformed input and on a track kind outside `kinds`. sheetNamed then falls back to an
// empty sheet, so one bad key costs the whole effect.
std::shared_ptr<const EffectSheet> readSheet(const std::filesystem::path& file)
{
    using What = EffectSheet::What;
    static const std::map<std::string, What> kinds{
        {"move", What::Move}, {"scale", What::Scale}, {"rotation", What::Rotation}, {"opacity", What::Opacity}, {"picture", What::Picture}};
    auto sheet = std::make_shared<EffectSheet>();
    const json source = json::parse(readFile(file));
    sheet->frames = source.value("frames", 30);
    sheet->hurt = source.value("hurt", sheet->frames / 3);
    if (source.contains("size"))
        sheet->size = {source["size"].at(0).get<float>(), source["size"].at(1).get<float>()};
    if (source.contains("nodes"))
        sheet->nodes = json{{"children", source["nodes"]}}.dump();
    if (source.contains("tracks")) {
        for (const auto& [node, tracks] : source["tracks"].items()) {
            for (const auto& [what, keys] : tracks.items()) {
                EffectSheet::Track track{node, kinds.at(what), {}};
                for (const json& key : keys)
                    track.keys.push_back(readKey(key, track.what));
                sheet->tracks.push_back(std::move(track));
            }
        }
    }
    if (source.contains("movements")) {
        for (const auto& [name, range] : source["movements"].items())
            sheet->movements[name] = {range.at(0).get<int>(), range.at(1).get<int>()};
    }
    return sheet;
}

// Several names may stand for one effect.
std::string otherName(std::string_view name)
{
    static const auto names = [] {
        const auto file = projectFile("res/effect/names.json");
        return std::filesystem::exists(file) ? json::parse(readFile(file)).get<std::map<std::string, std::string, std::less<>>>()
                                             : std::map<std::string, std::string, std::less<>>{};
    }();
    return lookUp(names, name, std::string(name));
}

// Drops folder and ending, so "ui/glow.json" is looked up as "glow". Sheets are kept by the name
// asked for, so two names of one effect each read its file.
std::shared_ptr<const EffectSheet> sheetNamed(std::string_view name)
{
    static std::map<std::string, std::shared_ptr<const EffectSheet>> known;
    name = name.substr(name.rfind('/') + 1);
    name = name.substr(0, name.find('.'));
    std::shared_ptr<const EffectSheet>& sheet = known[std::string(name)];
    if (sheet)
        return sheet;
    std::filesystem::path file = projectFile("res/effect") / (otherName(name) + ".json");
    if (!std::filesystem::exists(file)) {
        reportMissing("effect", name);
        file = projectFile("res/effect/any.json");
    }
    // Set before reading, so that a file that fails leaves an empty sheet instead of null. It is
    // kept like any other, and the file isn't tried again.
    sheet = std::make_shared<EffectSheet>();
    try {
        if (std::filesystem::exists(file))
            sheet = readSheet(file);
    } catch (const std::exception& error) {
        logError("{}: {}", file.string(), error.what());
    }
    return sheet;
}

Seconds timeOf(int frames)
{
    constexpr int framesPerSecond = 30;
    return Seconds{double(frames) / framesPerSecond};
}

}  // namespace

Effect::Effect(std::string_view name) : sheet_(sheetNamed(name))
{
    setAnchor({0.5f, 0.5f});
    setSize(sheet_->size);
    // The nodes must exist before showFrame(0), which finds them by name and notes where the moved
    // ones stand.
    if (!sheet_->nodes.empty())
        addChild(parseLayout(sheet_->nodes, name));
    showFrame(0);
}

Effect& Effect::play(std::string_view movement, std::function<void()> done)
{
    stopActions(movementTag);
    run(sequence(actionOf(movement), call(done ? std::move(done) : [] {})), movementTag);
    return *this;
}

Effect& Effect::loop(std::string_view movement)
{
    stopActions(movementTag);
    run(forever(actionOf(movement)), movementTag);
    return *this;
}

ActionPtr Effect::actionOf(std::string_view movement)
{
    // A movement from frame 10 to 25 lasts 15 frames, half a second; half way through it shows
    // frame 17.5. The first frame is set at once, before the action runs.
    const auto range = lookUp(sheet_->movements, movement, std::pair{0, sheet_->frames});
    showFrame(float(range.first));
    return eachPart(timeOf(range.second - range.first),
                    [this, range](float part) { showFrame(std::lerp(float(range.first), float(range.second), part)); });
}

void Effect::showFrame(float frame)
{
    using What = EffectSheet::What;
    for (const EffectSheet::Track& track : sheet_->tracks) {
        Node* node = track.node.empty() ? this : find(track.node);
        if (!node || track.keys.empty())
            continue;
        // Keys must stand in the order of their frames: the first one later than `frame` ends the
        // way, the one before begins it. Before the first key and after the last, both are the
        // same key and its value holds. Between keys at 0 and 10 with values 0 and 20, frame 5
        // gives 10.
        const auto next = std::ranges::find_if(track.keys, [&](const Key& key) { return key.frame > frame; });
        const Key& to = next == track.keys.end() ? track.keys.back() : *next;
        const Key& from = next == track.keys.begin() ? track.keys.front() : *(next - 1);
        float share = to.frame > from.frame ? std::clamp((frame - from.frame) / (to.frame - from.frame), 0.0f, 1.0f) : 1;
        if (to.easing)
            share = to.easing(share);
        const Vec2 value = from.value + (to.value - from.value) * share;
        switch (track.what) {
        // The first call notes the node's own place, and keys are offsets from it: at home (50,
        // 50), a value of (0, 10) gives (50, 60) however often it is shown.
        case What::Move: node->setPosition(homes_.try_emplace(track.node, node->position()).first->second + value); break;
        case What::Scale: node->setScale(value); break;
        case What::Rotation: node->setRotation(value.x); break;
        case What::Opacity: node->setOpacity(value.x); break;
        case What::Picture:
            // Pictures can't be blended, so the earlier key's picture holds until the next key is
            // reached.
            if (auto* image = dynamic_cast<Image*>(node))
                image->setPicture(from.picture);
            break;
        }
    }
}

Blow blowOf(std::string_view effect)
{
    const auto sheet = sheetNamed(effect);
    // The end never comes before the blow, even where "hurt" lies beyond the last frame.
    return {timeOf(sheet->hurt), timeOf(std::max(sheet->hurt, sheet->frames))};
}

Effect& playEffect(Node& parent, std::string_view name, std::string_view movement, std::function<void()> done)
{
    // The parent holds the effect; the returned reference serves only until the movement ends and
    // the effect removes itself.
    Effect& effect = parent.add<Effect>(name);
    effect.setPlacement({.middleX = true, .middleY = true});
    return effect.play(movement, [&effect, done = std::move(done)] {
        effect.remove();
        if (done)
            done();
    });
}

}  // namespace engine
