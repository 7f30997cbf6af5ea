#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/EditBox.h"

#include <optional>
#include <string_view>
#include <vector>

// Another name for the player, or for one of his cities. Each takes an item of its own.
class ChangeNameWindow final : public WindowBase {
public:
    explicit ChangeNameWindow(std::optional<ObjectId> city = {});

private:
    void confirm();

    std::optional<ObjectId> city_;
    EditBox* field_name = nullptr;
};

// A greeting that is written in the sky with fireworks, for everybody to read.
class FireworksWindow final : public WindowBase {
public:
    FireworksWindow();

private:
    void confirm();

    EditBox* field_name = nullptr;
};

// A new name has to be chosen by whoever still has the one that he came with, before he speaks to others: his own, his city's,
// or both. Who closes the window leaves the screen below it, too.
class ForciblyChangeNameWindow final : public WindowBase {
public:
    struct Names {
        bool player = false;
        bool city = false;
    };
    explicit ForciblyChangeNameWindow(Names names);
    static void askNewcomer();  // nothing for whoever has his names, or nothing to change them with

    void closeWindow() override;

private:
    struct Field {
        bool isCity;
        EditBox* name;
        Label* hint;
    };
    void addField(bool isCity, std::string_view title);
    bool check();  // false: one of the names can't be had
    void confirm();

    std::vector<Field> fields_;
    Button* btn_confirm = nullptr;
};
