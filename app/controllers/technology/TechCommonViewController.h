/*
 * Splits the tree screen in two: TechBg owns the look and offers img_frame to its heirs, while
 * TechCommonViewController adds the tree's content and keeps it fresh.
 */
#pragma once

#include "app/config/technology/TechnologyLT.h"
#include "app/controllers/base/UIViewController.h"
#include "app/views/technology/TechContentView.h"

// The ground below a tree.
class TechBg : public UIViewController {
public:
    TechBg();

protected:
    Node* img_frame = nullptr;
};

// One tree of research.
class TechCommonViewController final : public TechBg {
public:
    explicit TechCommonViewController(const TechTree& tree);

private:
    void viewDidLoad() override;

    TechContentView* content_ = nullptr;
};
