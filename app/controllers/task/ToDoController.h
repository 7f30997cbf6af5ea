#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <string_view>
#include <vector>

// All that waits for the player, and why not now. It knows none of it: each entry stands beside its own screen.
class ToDoController final : public SimpleControllerBase {
public:
    explicit ToDoController(bool areOthersBusy = false);  // who was asked for something else

private:
    struct Tile {
        const class ToDo* entry;
        Node* node;
    };
    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void fold(std::string_view group);
    void refresh();

    std::vector<Tile> tiles_;
};
