#pragma once

#include "app/views/rank/RankDetailCell.h"

#include <cstdint>
#include <functional>

// One ranking: the first three on a stand, the others below them, and one's own place always in sight.
class RankingView final : public Node {
public:
    using Choose = std::function<void(const tutorial::RankingDataPB&)>;

    RankingView();

    // Of an event with its number: then whoever opens it may have asked already.
    void show(int kind, std::int64_t activity = 0, Choose choose = {});

private:
    void refresh();
    void showPlace(int place, const RankingLine* line);
    RankingLine own(const tutorial::RankingListPB& ranking) const;

    int kind_ = 0;
    std::int64_t activity_ = 0;
    Choose choose_;
    ListView* list = nullptr;
};
