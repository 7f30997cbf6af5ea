#pragma once

#include "app/constant/WholeDefineAlliance.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/player/PlayerRow.h"
#include "proto/AllianceBasePB.pb.h"

#include <cstdint>

// The members of an alliance by their ranks. Officers manage those of their own; of another one, members can be written to.
class AllianceMemberController final : public SimpleControllerBase {
public:
    explicit AllianceMemberController(std::int64_t aid = 0, MemberCellType kind = MemberCellType::member_manage);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    PlayerLine lineOf(const tutorial::AllianceMemberPB& member) const;

    const std::int64_t aid_;
    const MemberCellType kind_;
    TabBarTwoBtnLayer& tabs_;
    bool showsGiven_ = false;
    ListView* list = nullptr;
};
