#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/world/CrossServerMgr.h"

// A war between two kingdoms: who attacks whom, until when, and the way over.
class CrossServerViewController final : public SimpleControllerBase {
public:
    CrossServerViewController(int svrID, bool isAttack);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    CrossServerMgr::War war() const;
    void enter();

    int svrID_;
    bool isAttack_;
};

// Another kingdom for good, for gold.
class MoverServerController final : public SimpleControllerBase {
public:
    MoverServerController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void move();
    const char* refusal() const;  // the key of a text, or nothing

    int serverID_ = 0;
};
