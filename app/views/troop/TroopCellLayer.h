#pragma once

#include "app/views/widget/ItemIcon.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

// A kind of soldiers or traps, as lists show it.
struct TroopCard {
    int troop;
    int level = 1;
    std::optional<std::int64_t> count{};
    std::int64_t more = 0;  // beside it: who is chosen
    bool isLocked = false;
    bool isReady = false;  // can be opened or raised now
    bool isInCare = false;  // being healed
    std::function<void()> tapped{};

    static TroopCard ofPlayer(int troop);  // who is at home
};

// How much of a list has to stay in view, so that nobody searches for those whom he can train.
float heightOfOpen(const std::vector<TroopCard>& cards);

// Troop cells stand three to a row: {"kind": "list", "columns": 3}. Lessons find one as troop_80000.
class TroopCellLayer final : public engine::Row {
public:
    TroopCellLayer();

    static int rowId(const TroopCard& card) { return card.isInCare ? -card.troop : card.troop; }
    void setData(const TroopCard& card);

private:
    std::function<void()> tapped_;
    Node* panel = nullptr;
    Image* img_race = nullptr;
    Image* img_lock = nullptr;
    Node* img_ready = nullptr;
    ItemIcon* icon = nullptr;
    Label* lab_lv = nullptr;
    Label* lab_name = nullptr;
    Label* lab_count = nullptr;
    Label* lab_more = nullptr;
};

std::string_view raceEmblem(int troop);  // the sign of its people
