#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/SingleDataPB.pb.h"

#include <functional>
#include <string_view>

class MiniMapview;

// The whole kingdom: where the alliance's members live, and where the land is rich. A tap leads there.
class MiniMapScrollLayer final : public WindowBase {
public:
    using Go = std::function<void(const tutorial::MapPointPB&)>;

    explicit MiniMapScrollLayer(Go go);

private:
    void onEnter() override;
    void writeNames();
    void showMembers();
    void showZones(bool are);
    void mark(const tutorial::MapPointPB& place, std::string_view sign, std::int64_t player);
    void jump(const tutorial::MapPointPB& place);

    Go go_;
    MiniMapview* map_ = nullptr;
    Node* names_ = nullptr;
    Node* members_ = nullptr;
    Node* zones_ = nullptr;
    Listener redraw_;
};
