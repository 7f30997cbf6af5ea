#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/EditBox.h"

#include <functional>
#include <string>

// Where players write one line, with all rules of refuseToSay. It stands at the foot of a talk or a guest book.
class InputFieldLayer final : public Node {
public:
    struct Param {
        std::function<void(const std::string& text)> send;
        std::string about{};                // where the line goes, as a draft is kept
        std::function<void()> openFaces{};  // without it there is no button for them
        bool hasHorn = false;               // may shout to the whole kingdom, through the herald
    };
    explicit InputFieldLayer(Param param);

    void setFacesOpen(bool isOpen);

private:
    void showWhetherHeard();
    void send();
    void cry(const std::string& text);
    void toggleHorn();

    Param param_;
    bool isMarqueeChat_ = false;
    EditBox* edit = nullptr;
};
