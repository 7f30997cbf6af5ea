#pragma once

#include "app/controllers/base/AllianceWishes.h"
#include "app/controllers/base/SimpleControllerBase.h"

// An alliance, as everybody may know it, and the way into it.
class AllianceInfoController final : public SimpleControllerBase {
public:
    explicit AllianceInfoController(const AllianceInfoWish& wish = {});

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showApply();

    const std::int64_t aid_;
};

// How an alliance has fought, and where that puts it.
class AlianceStaAndPropertyController final : public SimpleControllerBase {
public:
    explicit AlianceStaAndPropertyController(std::int64_t aid = 0);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    const std::int64_t aid_;
};
