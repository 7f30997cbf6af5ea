#pragma once

#include "app/controllers/alliance/AllianceDescribeController.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/ListView.h"
#include "proto/AllianceMessageBoardPB.pb.h"

#include <cstdint>

// The board of an alliance, the newest post first. Anybody may read it and write on it.
class AllianceReviewController final : public SimpleControllerBase {
public:
    explicit AllianceReviewController(std::int64_t aid = 0);  // 0: the own one

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    std::int64_t aid_;
    ListView* list = nullptr;
    Label* lab_none = nullptr;
};

// A post. What was written stays until the host has taken it.
class InputAllianceDiscussController final : public TextPage {
public:
    explicit InputAllianceDiscussController(std::int64_t aid = 0);

private:
    void viewDidLoad() override;
};

// The menu about somebody's post.
class ReviewInfoWindow final : public WindowBase {
public:
    ReviewInfoWindow(std::int64_t aid, const tutorial::BoardMessagePB& post);
};
