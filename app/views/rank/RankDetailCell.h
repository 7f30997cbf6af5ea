#pragma once

#include "engine/using.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"
#include "proto/RankingListPB.pb.h"

#include <cstdint>
#include <functional>
#include <string>

class ItemIcon;

// Somebody in a ranking: a lord or an alliance with his place and his score.
struct RankingLine {
    int kind;  // RankingListType
    tutorial::RankingDataPB entry;
    std::function<void(const tutorial::RankingDataPB&)> choose{};  // in place of his page

    bool isAlliance() const;
    bool isOwn() const;
    bool hasTeam() const;  // of heroes, which counts
    std::string lordsName() const;
    std::string picture() const;
    std::string score() const;
    std::string about() const;  // the alliance of a lord, the members of an alliance
    std::string abroad() const;  // the name of another kingdom
    void open() const;
};

// The picture of a lord or the badge of an alliance.
void showHead(ItemIcon& icon, Image& badge, const RankingLine& line);

// list->show<RankDetailCell>(lines). It asks nobody for anything: the ranking has told all that is shown.
class RankDetailCell final : public engine::Row {
public:
    RankDetailCell();

    static std::int64_t rowId(const RankingLine& line) { return line.entry.id(); }
    void setData(const RankingLine& line);

private:
    RankingLine line_{};
};
