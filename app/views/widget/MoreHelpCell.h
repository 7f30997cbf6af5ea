#pragma once

#include "engine/using.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

// A square entry of the "more" menu and of the to-do list, where it counts the work of its kind that waits.
class MoreHelpCell final : public Node {
public:
    struct Param {
        std::string name{};
        std::string icon{};
        bool needbk = true;
        std::optional<int> tag{};  // todoCate; none in the "more" menu
    };
    explicit MoreHelpCell(const Param& param);

    void initIcon(std::string_view picture);
    void setListener(std::function<void()> listener);
    // The badge: how much waits. Without a number the cell goes, as for a challenge that nobody has set.
    void setNewTrialSize(std::optional<int> waiting);

    std::string name;

private:
    std::optional<int> todocate_;
    Image* img_icon = nullptr;
    Node* img_new = nullptr;
};
