#pragma once

#include "engine/widget/Button.h"

namespace engine {

// A button that shows the chosen entry; a tap unfolds all of them over everything else.
class DropDown : public Button {
public:
    void setEntries(std::vector<std::string> entries);
    static constexpr int nothing = -1;
    void choose(int entry);  // or nothing, until somebody does
    int chosen() const { return chosen_; }
    bool isOpen() const { return bool(menu_); }
    void open();
    void close();

    Signal<int>& changed() { return changed_; }

    std::string_view kind() const override { return "drop_down"; }
    void apply(const Attributes& attributes) override;

protected:
    void onExit() override { close(); }
    void tapped() override;
    bool answersTap() const override { return isEnabled(); }

private:
    std::vector<std::string> entries_;
    std::string entryStyle_ = "button.slate.small";
    std::string chosenStyle_;
    Signal<int> changed_;
    Listener backKey_;
    NodeRef<> menu_;
    int chosen_ = 0;
};

}  // namespace engine
