#pragma once

#include "app/component/ModuleEvent.h"
#include "app/component/Screens.h"
#include "engine/base/Signal.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

struct SharedEvent {
    enum Kind { event_request_shared_data_success, event_request_bunding_email_data_success };
    Kind kind;
};

// Codes of friends, gift codes, and what an account gets for being tied to a mail address. Services beside the game answer, or
// its host in their place. Each outcome is told to the player here.
class SharedMgr final : public ModuleEvent<SharedEvent> {
public:
    void Refresh();

    struct Tier {
        int num;           // of friends
        std::string name;  // by which the service knows it
        int status;        // 0: not yet, 1: to be fetched, 2: fetched
        std::vector<Gain> reward;
    };
    bool isFillOutCode() const { return known_.hasEntered; }  // has this player entered a friend's code?
    const std::string& getInviteCode() const { return known_.inviteCode; }
    int getInviteCount() const { return known_.inviteCount; }
    const std::vector<Gain>& getCodeRewardList() const { return known_.codeReward; }  // for entering one
    const std::vector<Tier>& getInviteRewardList() const { return known_.tiers; }     // the fewest friends first
    int getBundingEmailStatus() const { return known_.bindingStatus; }
    const std::vector<Gain>& getBundingEmailRewardList() const { return known_.bindingReward; }

    void requestRewardList();
    void sendCode(const std::string& code);
    void getInviteReward(const std::string& tier);
    void requestBundingEmailRewardList();
    void getBundingEmailReward();
    void getInvitationCodeReward(const std::string& code, std::function<void()> told = {});

private:
    struct Known {
        bool hasEntered = true;
        std::string inviteCode;
        int inviteCount = 0;
        std::vector<Gain> codeReward;
        std::vector<Tier> tiers;
        int bindingStatus = 0;
        std::vector<Gain> bindingReward;
    };
    Known known_;
};

SharedMgr& sharedMgr();
