#include "engine/layout/Layout.h"

#include "engine/base/Enrol.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Kinds.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <map>
#include <set>
#include <stdexcept>

namespace engine {

using nlohmann::json;

static const json* object(const void* attributes) { return static_cast<const json*>(attributes); }

// --- attributes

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

// --- texts

static TextLookup& texts()
{
    static TextLookup lookup;
    return lookup;
}

void useTexts(TextLookup lookup) { texts() = std::move(lookup); }
std::string lookUpText(std::string_view key) { return texts() ? texts()(key) : std::string(key); }

// --- styles

namespace {

class Styles {
public:
    void add(const json& styles)
    {
        for (const auto& [name, style] : styles.items()) {
            if (!written_.emplace(name, style).second)
                throw std::invalid_argument(fmt::format("the style '{}' is defined twice", name));
        }
        complete_.clear();
    }

    // With all that it takes over from the styles it is like. The result lives until the styles are read again.
    const json& get(const std::string& name)
    {
        const auto known = complete_.find(name);
        if (known != complete_.end())
            return known->second;
        const auto found = written_.find(name);
        if (found == written_.end())
            throw std::invalid_argument(fmt::format("there is no style '{}'", name));
        if (!beingMade_.insert(name).second)
            throw std::invalid_argument(fmt::format("the style '{}' is like itself", name));
        json style = found->second;
        if (const auto like = style.find("like"); like != style.end()) {
            json complete = get(like->get<std::string>());
            style.erase("like");
            complete.merge_patch(style);
            style = std::move(complete);
        }
        beingMade_.erase(name);
        return complete_.emplace(name, std::move(style)).first->second;
    }

private:
    std::map<std::string, json> written_;
    std::map<std::string, json> complete_;
    std::set<std::string> beingMade_;
};

struct Library {
    Styles styles;
    std::map<std::string, std::filesystem::path, std::less<>> files;  // of the layouts
    std::map<std::string, json, std::less<>> layouts;
};

}  // namespace

static json parseFile(const std::filesystem::path& file)
{
    try {
        return json::parse(readFile(file), nullptr, true, true);
    } catch (const json::exception& error) {
        throw std::invalid_argument(fmt::format("{}: {}", file.filename().string(), error.what()));
    }
}

static std::vector<std::filesystem::path> jsonFiles(std::string_view folder)
{
    std::vector<std::filesystem::path> files;
    std::error_code none;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(projectFile(folder), none)) {
        if (entry.path().extension() == ".json")
            files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    return files;
}

static std::unique_ptr<Library>& library()
{
    static std::unique_ptr<Library> read;
    if (!read) {
        read = std::make_unique<Library>();
        for (const auto& file : jsonFiles("res/style"))
            read->styles.add(parseFile(file));
        for (const auto& file : jsonFiles("res/layout")) {
            if (!read->files.emplace(file.stem().string(), file).second)
                throw std::logic_error(fmt::format("there are two layouts '{}'", file.stem().string()));
        }
    }
    return read;
}

void addStyles(std::string_view text) { library()->styles.add(json::parse(text, nullptr, true, true)); }
void forgetLayouts() { library().reset(); }

std::vector<std::string> layoutNames()
{
    std::vector<std::string> names;
    for (const auto& [name, file] : library()->files)
        names.push_back(name);
    return names;
}

// --- layouts

static std::map<std::string, std::function<NodePtr<>()>, std::less<>>& kinds()
{
    static auto known = builtInKinds();
    return known;
}

void addKind(std::string name, std::function<NodePtr<>()> make) { enrol(kinds(), std::move(name), std::move(make), "widgets"); }

// "kind", else what the style's name begins with, else what it shows.
static std::string kindOf(const json& node, const json* style)
{
    for (const json* source : {&node, style}) {
        if (source && source->contains("kind"))
            return source->at("kind").get<std::string>();
    }
    if (const auto styleName = node.find("style"); styleName != node.end()) {
        const std::string name = styleName->get<std::string>();
        const std::string beginning = name.substr(0, name.find('.'));
        if (kinds().contains(beginning))
            return beginning;
    }
    if (node.contains("text"))
        return "label";
    if (node.contains("picture"))
        return "image";
    return "node";
}

static const json* styleOf(const json& node)
{
    const auto name = node.find("style");
    return name == node.end() ? nullptr : &library()->styles.get(name->get<std::string>());
}

static NodePtr<> build(const json& node);

static void addChildren(Node& parent, const json& source)
{
    if (const auto children = source.find("children"); children != source.end()) {
        for (const json& child : *children) {
            const int order = child.value("order", 0);
            parent.slot().addChild(build(child), order);
        }
    }
}

static NodePtr<> build(const json& node)
{
    const std::string name = node.value("name", "");
    try {
        const json* const style = styleOf(node);

        NodePtr<> made;
        if (const auto other = node.find("layout"); other != node.end()) {
            made = loadLayout(other->get<std::string>());
        } else {
            const std::string kind = kindOf(node, style);
            const auto found = kinds().find(kind);
            if (found == kinds().end())
                throw std::invalid_argument(fmt::format("there is no kind '{}'", kind));
            made = found->second();
        }
        made->setName(name);
        made->apply({&node, style});
        if (!made->placement())
            made->setPlacement({});
        if (style)
            addChildren(*made, *style);
        addChildren(*made, node);
        if (const auto parts = node.find("set"); parts != node.end()) {
            for (const auto& [path, attributes] : parts->items()) {
                Node& part = made->get<Node>(path);
                part.apply({&attributes, nullptr});
                part.setName(attributes.value("name", part.name()));
            }
        }
        return made;
    } catch (const std::exception& error) {
        throw std::invalid_argument(name.empty() ? error.what() : fmt::format("{}: {}", name, error.what()));
    }
}

static std::string plainName(std::string_view name)
{
    name = name.substr(name.rfind('/') + 1);
    return std::string(name.substr(0, name.find('.')));
}

// A layout fills its parent where neither it nor its style says anything else.
static NodePtr<> buildRoot(const json& layout, const std::string& name)
{
    NodePtr<> root = build(layout);
    if (root->name().empty())
        root->setName(name);
    Placement placement = root->placement() ? *root->placement() : Placement{};
    const json* const style = styleOf(layout);
    const auto says = [&](std::initializer_list<const char*> words) {
        return std::any_of(words.begin(), words.end(),
                           [&](const char* word) { return layout.contains(word) || (style && style->contains(word)); });
    };
    if (!says({"width", "left", "right", "middle", "at", "layout"}))
        placement.left = placement.right = 0;
    if (!says({"height", "top", "bottom", "middle", "at", "layout"}))
        placement.top = placement.bottom = 0;
    root->setPlacement(placement);
    return root;
}

NodePtr<> loadLayout(std::string_view name)
{
    const std::string plain = plainName(name);
    auto& layouts = library()->layouts;
    auto found = layouts.find(plain);
    if (found == layouts.end()) {
        const auto file = library()->files.find(plain);
        if (file == library()->files.end())
            throw std::invalid_argument(fmt::format("there is no layout '{}'", plain));
        found = layouts.emplace(plain, parseFile(file->second)).first;
    }
    try {
        return buildRoot(found->second, plain);
    } catch (const std::exception& error) {
        throw std::invalid_argument(fmt::format("layout {}: {}", plain, error.what()));
    }
}

bool hasLayout(std::string_view name)
{
    return library()->files.contains(plainName(name));
}

NodePtr<> parseLayout(std::string_view text, std::string_view name)
{
    return buildRoot(json::parse(text, nullptr, true, true), std::string(name));
}

void applyStyle(Node& node, std::string_view style)
{
    node.apply({nullptr, &library()->styles.get(std::string(style))});
}

// --- what every node understands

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
