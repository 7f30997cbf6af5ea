#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/SingleDataPB.pb.h"

// The cost of a scout, before he rides.
class DetectCostWindow final : public WindowBase {
public:
    explicit DetectCostWindow(const tutorial::MapPointPB& point, int site = 0);  // a site of the throne, or its guardian

private:
    void send();

    tutorial::MapPointPB point_;
    int site_;
};

void askForScout(const tutorial::MapPointPB& point, int site = 0);
