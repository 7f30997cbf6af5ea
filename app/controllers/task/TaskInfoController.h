/*
 * A screen for one task, whose id is fixed at construction; the texts are filled then, and the
 * button follows once the view has loaded.
 */
#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/Button.h"

// One main task with all that it brings.
class TaskInfoController final : public SimpleControllerBase {
public:
    explicit TaskInfoController(int task);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showBuilding(const struct TaskRow& row);
    void btnInfoCheck();
    bool isFinished() const;

    const int task_;
    Button* btn_info = nullptr;
};
