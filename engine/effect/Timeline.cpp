/*
 * Plays tables of key frames on trees of nodes. Sheets are read from JSON on first use, then kept
 * and shared unchanged. Playing and looping both go through run(), which shows the first frame and
 * puts an action on the root; that action calls reach(), which shows the frame and then makes the
 * calls that are due. An Effect is a node that builds its children from its sheet and moves them
 * with a Timeline of its own.
 */
#include "engine/effect/Timeline.h"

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

// All timelines share this tag, so starting one on a root stops another that is running there.
constexpr int timelineTag = -30;

struct Key {
    float frame = 0;
    Vec2 value;
    std::string picture;
    Easing easing = nullptr;  // of the way that leads here; none: evenly
};

// An unknown name gives null, which showFrame() takes as an even way. With "jump" the old value
// holds until the next key is reached.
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

// Immutable once read, since all timelines of the same name share it. The keys of a track must
// stand in rising order of frames, because showFrame() takes the first later one as the next.
struct TimelineSheet {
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
Key readKey(const json& entry, TimelineSheet::What what)
{
    Key key{.frame = entry.at(0).get<float>()};
    if (what == TimelineSheet::What::Picture) {
        key.picture = entry.at(1).get<std::string>();
        return key;
    }
    key.value.x = entry.at(1).get<float>();
    // A single number counts for both axes: [10, 2] and [10, 2, "in"] both give {2, 2}.
    key.value.y = entry.size() > 2 && entry[2].is_number() ? entry[2].get<float>() : key.value.x;
    if (entry.back().is_string())
        key.easing = easingNamed(entry.back().get<std::string>());
    return key;
}

// Throws on a missing value or an unknown kind of track; sheetNamed() catches it, and nothing of
// the half-read sheet is used.
std::shared_ptr<const TimelineSheet> readSheet(const std::filesystem::path& file)
{
    using What = TimelineSheet::What;
    static const std::map<std::string, What> kinds{
        {"move", What::Move}, {"scale", What::Scale}, {"rotation", What::Rotation}, {"opacity", What::Opacity}, {"picture", What::Picture}};
    auto sheet = std::make_shared<TimelineSheet>();
    const json source = json::parse(readFile(file));
    sheet->frames = source.value("frames", 30);
    // Without a value of its own this is a third of the length: 10 for 30 frames.
    sheet->hurt = source.value("hurt", sheet->frames / 3);
    if (source.contains("size"))
        sheet->size = {source["size"].at(0).get<float>(), source["size"].at(1).get<float>()};
    // Turned back into text, since parseLayout() takes it in that form when an Effect is built.
    if (source.contains("nodes"))
        sheet->nodes = json{{"children", source["nodes"]}}.dump();
    if (source.contains("tracks")) {
        for (const auto& [node, tracks] : source["tracks"].items()) {
            for (const auto& [what, keys] : tracks.items()) {
                TimelineSheet::Track track{node, kinds.at(what), {}};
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

// A layout's nodes move only by their own sheet; an effect has nodes of its own, if need be those of any.
enum class Moves : std::uint8_t { Layout, Effect };

std::shared_ptr<const TimelineSheet> sheetNamed(std::string_view name, Moves moves)
{
    // The purpose is part of the key because the same missing name gives an effect the shared
    // animation, but a layout an empty sheet.
    static std::map<std::pair<std::string, Moves>, std::shared_ptr<const TimelineSheet>> known;
    name = name.substr(name.rfind('/') + 1);
    name = name.substr(0, name.find('.'));
    std::shared_ptr<const TimelineSheet>& sheet = known[{std::string(name), moves}];
    // Failures are kept too, so a missing name is reported only at its first use for each purpose.
    if (sheet)
        return sheet;
    std::filesystem::path file = projectFile("res/effect") / (otherName(name) + ".json");
    if (!std::filesystem::exists(file)) {
        reportMissing("effect", name);
        file = projectFile("res/effect/any.json");
    }
    // Set before reading: if that throws, an empty sheet with 0 frames stays in the table and
    // callers never get null.
    sheet = std::make_shared<TimelineSheet>();
    try {
        // A layout must not be moved by the sheet that stands in for missing effects.
        if (std::filesystem::exists(file) && (moves == Moves::Effect || file.stem() != "any"))
            sheet = readSheet(file);
    } catch (const std::exception& error) {
        logError("{}: {}", file.string(), error.what());
    }
    return sheet;
}

}  // namespace

std::shared_ptr<Timeline> Timeline::of(Node& root, std::string_view name)
{
    // The constructor is private, which rules out make_shared. A shared owner is needed all the
    // same, since run() calls shared_from_this().
    return std::shared_ptr<Timeline>(new Timeline(root, sheetNamed(name, Moves::Layout)));
}

int Timeline::length() const
{
    return sheet_->frames;
}

std::pair<int, int> Timeline::rangeOf(std::string_view movement) const
{
    return lookUp(sheet_->movements, movement, std::pair{0, sheet_->frames});
}

void Timeline::play(int first, int last, std::function<void()> done)
{
    run(first, last, Times::Once, std::move(done));
}

void Timeline::play(std::string_view movement, std::function<void()> done)
{
    const auto [first, last] = rangeOf(movement);
    run(first, last, Times::Once, std::move(done));
}

void Timeline::loop(int first, int last)
{
    run(first, last, Times::Forever);
}

void Timeline::loop(std::string_view movement)
{
    const auto [first, last] = rangeOf(movement);
    run(first, last, Times::Forever);
}

void Timeline::run(int first, int last, Times times, std::function<void()> done)
{
    Node* const root = root_.get();
    // Once the tree is gone nothing plays, and `done` isn't called.
    if (!root)
        return;
    stop();
    // One frame back, so that calls set for the first frame itself are still due.
    frame_ = float(first) - 1;
    showFrame(float(first));
    // From 10 to 40 takes one second. A loop gets at least one frame of time, or it would repeat
    // without any passing.
    const Seconds time{double(std::max(last - first, times == Times::Forever ? 1 : 0)) / framesPerSecond};
    // The action shares ownership of the timeline, so playing goes on even if the caller keeps no
    // pointer to it.
    auto move = eachPart(time, [kept = shared_from_this(), first, last](float part) { kept->reach(float(first) + part * float(last - first)); });
    if (times == Times::Forever)
        root->run(forever(std::move(move)), timelineTag);
    else
        root->run(sequence(std::move(move), call(done ? std::move(done) : [] {})), timelineTag);
}

void Timeline::stop()
{
    if (Node* root = root_.get())
        root->stopActions(timelineTag);
}

// Shows a frame and makes the calls of all that were passed on the way.
void Timeline::reach(float frame)
{
    // A smaller frame than the last means that a loop has begun again; looking back one frame
    // brings in calls at its start.
    const float before = frame < frame_ ? frame - 1 : frame_;
    showFrame(frame);
    // Set before the calls, since one of them may start another run, whose own frame must stay.
    frame_ = frame;
    std::vector<std::function<void()>> due;
    // From 3.4 to 5.1 this finds the calls of 4 and 5. Going on to 5.9 finds none, as 5 was
    // already passed.
    for (auto entry = calls_.upper_bound(int(std::floor(before))); entry != calls_.end() && float(entry->first) <= frame; ++entry)
        due.push_back(entry->second);
    // Made from copies, so that calls added meanwhile don't join this round.
    for (const auto& call : due)
        call();
}

void Timeline::showFrame(float frame)
{
    using What = TimelineSheet::What;
    Node* const root = root_.get();
    if (!root)
        return;
    for (const TimelineSheet::Track& track : sheet_->tracks) {
        Node* node = track.node.empty() ? root : root->find(track.node);
        if (!node || track.keys.empty())
            continue;
        const auto next = std::ranges::find_if(track.keys, [&](const Key& key) { return key.frame > frame; });
        // Before the first key and after the last, both ends are the same key and its value holds.
        // Between keys at 0 and 10 with values 0 and 50, frame 4 has a share of 0.4 and gives 20.
        const Key& to = next == track.keys.end() ? track.keys.back() : *next;
        const Key& from = next == track.keys.begin() ? track.keys.front() : *(next - 1);
        float share = to.frame > from.frame ? std::clamp((frame - from.frame) / (to.frame - from.frame), 0.0f, 1.0f) : 1;
        if (to.easing)
            share = to.easing(share);
        const Vec2 value = from.value + (to.value - from.value) * share;
        switch (track.what) {
        // The value is an offset from where the node stood when first moved. Added to the current
        // position instead, it would pile up with each frame.
        case What::Move: node->setPosition(homes_.try_emplace(track.node, node->position()).first->second + value); break;
        case What::Scale: node->setScale(value); break;
        case What::Rotation: node->setRotation(value.x); break;
        case What::Opacity: node->setOpacity(value.x); break;
        case What::Picture:
            // Pictures don't blend: the earlier key's picture stays until the next key is reached.
            if (auto* image = dynamic_cast<Image*>(node))
                image->setPicture(from.picture);
            break;
        }
    }
}

Blow blowOf(std::string_view effect)
{
    const auto sheet = sheetNamed(effect, Moves::Effect);
    const auto at = [](int frame) { return Seconds{double(frame) / Timeline::framesPerSecond}; };
    // The end never comes before the hit, even if the sheet places the hit beyond its last frame.
    return {at(sheet->hurt), at(std::max(sheet->hurt, sheet->frames))};
}

Effect::Effect(std::string_view name)
{
    const auto sheet = sheetNamed(name, Moves::Effect);
    setAnchor({0.5f, 0.5f});
    setSize(sheet->size);
    if (!sheet->nodes.empty())
        addChild(parseLayout(sheet->nodes, name));
    timeline_ = std::shared_ptr<Timeline>(new Timeline(*this, sheet));
    // Needs the children added above, which it finds by name; they stand as in frame 0 before
    // anything is played.
    timeline_->showFrame(0);
}

Effect& Effect::play(std::string_view movement, std::function<void()> done)
{
    timeline_->play(movement, std::move(done));
    return *this;
}

Effect& Effect::loop(std::string_view movement)
{
    timeline_->loop(movement);
    return *this;
}

Effect& playEffect(Node& parent, std::string_view name, std::string_view movement, std::function<void()> done)
{
    Effect& effect = parent.add<Effect>(name);
    effect.setPlacement({.middleX = true, .middleY = true});
    // The effect is removed before `done` runs, so the returned reference must not be used after
    // the movement ends.
    return effect.play(movement, [&effect, done = std::move(done)] {
        effect.remove();
        if (done)
            done();
    });
}

}  // namespace engine
