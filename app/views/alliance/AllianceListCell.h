#pragma once

#include "app/views/alliance/AllianceTexts.h"
#include "app/views/player/PlayerRow.h"

// An alliance in a list, and what can be done about it. Its record is asked for by the row itself.
struct AllianceLine {
    std::int64_t aid;
    std::vector<PlayerLine::Act> acts;
};

class AllianceListCell final : public engine::Row {
public:
    AllianceListCell();

    static std::int64_t rowId(const AllianceLine& line) { return line.aid; }
    void setData(const AllianceLine& line);

private:
    void show();

    AllianceLine line_{};
};
