#pragma once

#include "app/controllers/trials/Trials.h"
#include "app/views/WindowView/WindowBase.h"

#include <optional>

// A zone of the hero trials: who waits there, what he guards and what the way there costs.
class TrialsZoneInfoWindow final : public WindowBase {
public:
    explicit TrialsZoneInfoWindow(int zone);

private:
    void refresh();
    void showFoes();
    void attack();
    void sweep();
    std::optional<BuyPortion> missing() const;  // that a fight here costs

    int zone_;
    Label* lab_limit;
    Button *btn_sweep, *btn_attack, *btn_plus;
};
