#pragma once

#include "engine/node/Node.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// Node trees from res/layout/FEATURE/*.json, with their looks from res/style/*.json. docs/layouts.md describes both.
namespace engine {

// A fresh tree. Folders and endings of the name don't matter: "ui/building_detail.csb" is building_detail.json.
NodePtr<> loadLayout(std::string_view name);
bool hasLayout(std::string_view name);
// The same from a text, for tests and small helpers.
NodePtr<> parseLayout(std::string_view json, std::string_view name = "layout");

// Gives a node another style at run time: applyStyle(count, "label.missing").
void applyStyle(Node& node, std::string_view style);
void addStyles(std::string_view json);

// Makes a widget of the game's own known to layouts: addKind<ObjectIcon>("object_icon").
void addKind(std::string name, std::function<NodePtr<>()> make);
template <class T>
void addKind(std::string name)
{
    addKind(std::move(name), [] { return NodePtr<>(std::make_unique<T>()); });
}

// Where "@key" looks texts up. Without it the key itself is shown.
using TextLookup = std::function<std::string(std::string_view key)>;
void useTexts(TextLookup lookup);
std::string lookUpText(std::string_view key);

// Reads all files again: after a change of language, or while somebody works on the looks.
void forgetLayouts();

}  // namespace engine
