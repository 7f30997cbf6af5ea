#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/player/PlayerRow.h"

// Players, and what may be done with each. It shows them anew whenever something about the alliance changes.
class PeopleController : public SimpleControllerBase {
protected:
    struct Texts {
        std::string title;
        std::string about{};
        std::string empty{};
    };
    explicit PeopleController(const Texts& texts);

    virtual std::vector<PlayerLine> people() const = 0;
    void viewDidLoad() override;
    void refreshViewdata() override;

    ListView* list = nullptr;
};

// The leader chooses who shall lead from now on.
class AllianceDemiseController final : public PeopleController {
public:
    AllianceDemiseController();

private:
    std::vector<PlayerLine> people() const override;
};

// Players who may no longer write on the alliance's board.
class AllianceShieldController final : public PeopleController {
public:
    AllianceShieldController();

private:
    std::vector<PlayerLine> people() const override;
};
