#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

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
    static void fold(Node& group);
    void refresh();
    void showNext();

    std::vector<Tile> tiles_;
    std::string_view about_ = "desc_of_to_do_view";  // what stands beside the steward
    const class ToDo* next_ = nullptr;
};
