#pragma once

#include "app/controllers/trials/HeroSelection.h"

// The team for a zone of the hero trials, with the three formations that the host keeps.
class TrialsSelectHeroController final : public HeroSelection {
public:
    explicit TrialsSelectHeroController(int zone);

    void viewDidLoad() override;

protected:
    std::vector<ObjectId> firstChoice() const override;
    void confirm() override;

private:
    void showFormation(int slot);

    int zone_;
    int slot_ = 0;
    Listener patience_;
};
