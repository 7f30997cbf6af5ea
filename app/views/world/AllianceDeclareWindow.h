#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/Button.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <map>

// How long friends may gather before a rally sets out. Then its leader chooses his own army.
class AllianceDeclareWindow final : public WindowBase {
public:
    explicit AllianceDeclareWindow(const tutorial::MapPointPB& target);

private:
    void choose(std::int64_t seconds);
    void setUp();

    tutorial::MapPointPB target_;
    std::int64_t time_ = 0;
    std::map<std::int64_t, Button*> times_;
};

void callRally(const tutorial::MapPointPB& target);
