#include "engine/layout/Layout.h"

#include "engine/base/Enrol.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Kinds.h"
#include "engine/layout/Styles.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <filesystem>
#include <map>
#include <stdexcept>

namespace engine {

using nlohmann::json;

namespace {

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

static TextLookup& texts()
{
    static TextLookup lookup;
    return lookup;
}

void useTexts(TextLookup lookup)
{
    texts() = std::move(lookup);
}
std::string lookUpText(std::string_view key)
{
    return texts() ? texts()(key) : std::string(key);
}

void addStyles(std::string_view text)
{
    library()->styles.add(json::parse(text, nullptr, true, true));
}
void forgetLayouts()
{
    library().reset();
}

static std::map<std::string, std::function<NodePtr<>()>, std::less<>>& kinds()
{
    static auto known = builtInKinds();
    return known;
}

void addKind(std::string name, std::function<NodePtr<>()> make)
{
    enrol(kinds(), std::move(name), std::move(make), "widgets");
}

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
        return std::any_of(words.begin(), words.end(), [&](const char* word) { return layout.contains(word) || (style && style->contains(word)); });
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

}  // namespace engine
