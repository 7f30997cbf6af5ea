#pragma once

#include "app/controllers/technology/TechCommonViewController.h"
#include "app/models/hero/HeroItem.h"

#include <vector>

// A leader's skills for one post. They work as long as he holds it.
struct SkillTree {
    int post;
    const char* title;
    const char* tip;
    const char* layout;
    std::vector<int> skills;  // by their places in the layout
};
const std::vector<SkillTree>& skillTrees();

// The three trees of a leader, with what is left to learn and the way to forget it all.
class HeroSkillController final : public TechBg {
public:
    explicit HeroSkillController(ObjectId hero, int post = 0);  // of a civilian: the first

    void refreshViewdata() override;

private:
    void viewDidLoad() override;
    void showTree(int post);
    void forget();

    ObjectId hero_;
    int post_;
    class TabBar* tabs_ = nullptr;
    NodeRef<class TechContentView> tree_;
};

// Opens the next slot for seals, or says what is missing.
void openSkillSlot(ObjectId hero, int slot, bool isNext, int seals);
