#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/Button.h"

#include <string>
#include <string_view>
#include <vector>

// Rights at each level of a VIP: one's own beside the one that is chosen, green where it grows. A class says which rights
// there are, and shows its head: above all "panel_head" of its layout.
class LevelRightsController : public SimpleControllerBase {
protected:
    struct Right {
        int id;
        std::string name;
        double value;  // more is better
        std::string text;
    };

    LevelRightsController(std::string_view head, int levels);

    virtual int ownLevel() const = 0;
    virtual std::vector<Right> rightsOf(int level) const = 0;
    virtual void showHead() {}

    void choose(int level);
    int chosen() const { return chosen_; }
    void addButtons(Node& first, Node& second);

    void refreshViewdata() override;

private:
    void showLevels();
    void showRights();

    int levels_;
    int chosen_ = 1;
};
