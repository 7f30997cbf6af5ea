#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/GMNoticePB.pb.h"

#include <vector>

// The notice board: what is going on, a page each, and the time in the kingdom.
class AnnouncementLayer final : public WindowBase {
public:
    AnnouncementLayer();

private:
    void refresh();
    void turn(int pages);
    void showTime();
    void go();

    std::vector<tutorial::GMNoticeDataPB> notices_;
    int page_ = 0;
};
