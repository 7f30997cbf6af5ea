#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/SingleDataPB.pb.h"

// Saves a place of the map under a name.
class CollectRemarkWindow final : public WindowBase {
public:
    CollectRemarkWindow(const tutorial::MapPointPB& point, const std::string& name);
};
