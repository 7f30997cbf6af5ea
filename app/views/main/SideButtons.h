#pragma once

#include "engine/using.h"
#include "engine/widget/Arrange.h"

#include <functional>
#include <string>
#include <string_view>

class MainLayer;

// The column at the edge of the main screen, from the top: what comes every day, a wider gap, what comes and goes. Whoever comes most
// often stands last, so that nothing jumps away from a finger.
namespace side_slot {
enum SideSlot : int { Reward, ToDo, Gap, NewPlayerEvent, Challenge, Chests, HolidayBox, Help };
}
using side_slot::SideSlot;

// A picture with its name below. `img_glow` lies behind it, hidden.
NodePtr<> makeSideButton(std::string name, std::string_view picture, std::string title, std::function<void()> tap);

// Beside the class of a feature's own button, in its .cpp: it stands in that place from now on.
//
//     const SideButtonMaker toDo{SideSlot::ToDo, [](MainLayer&) { return std::make_unique<WidgetToDo>(); }};
struct SideButtonMaker {
    SideButtonMaker(int slot, std::function<NodePtr<>(MainLayer&)> make);
};

class SideButtons final : public Arrange {
public:
    explicit SideButtons(MainLayer& mainLayer);

    void updateTreasureData();
    void refresh();

protected:
    void drawAll(engine::Canvas& canvas, const engine::Paint& paint) override;

private:
    MainLayer& mainLayer_;
    Node* reward_ = nullptr;
    Node* help_ = nullptr;
    Node* treasureBtn_ = nullptr;
};
