#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/player/PlayerRow.h"
#include "engine/widget/EditBox.h"

// Candidates for the alliance: players nearby or one found by his number, those who have asked, and those who have been asked.
class AllianceApplicationController final : public SimpleControllerBase {
public:
    enum Tab { Invite, Applied, Invited };
    explicit AllianceApplicationController(Tab tab = Invite);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void open(int tab);
    void search();
    std::vector<PlayerLine> people() const;

    TabBarThreeBtnLayer& tabs_;
    EditBox* edit_player = nullptr;
    ListView* list = nullptr;
    int tab_ = Invite;
    std::int64_t wanted_ = 0;
    std::int64_t found_ = 0;
};
