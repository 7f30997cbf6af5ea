#pragma once

#include "engine/using.h"
#include "engine/widget/PageView.h"

#include <functional>
#include <vector>

// The faces that a player can show in place of words, twelve on a page.
class ChatExpressionView final : public Node {
public:
    static constexpr float sliderUpHeight = 258;

    explicit ChatExpressionView(std::function<void(int face)> chosen);

private:
    void showDot(int page);

    std::vector<Node*> dots_;
};
