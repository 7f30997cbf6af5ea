#pragma once

#include "app/component/ModuleEvent.h"
#include "app/logic/alliance/AllianceRights.h"
#include "app/models/base/Svrconn.h"
#include "engine/base/Allowance.h"
#include "engine/base/Clock.h"
#include "proto/AllianceBasePB.pb.h"
#include "proto/AllianceLogic.pb.h"
#include "proto/RankingListPB.pb.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tutorial {
class NotifyPB;
}

struct AllianceEvent {
    std::int64_t aid;  // whose record has changed; 0: the player's own applications and invitations
};

// Alliances as they are known, and the player's way into them, up in them and out again. Getters that find nothing ask the
// host once; an event tells when the answer is here.
class AllianceBaseMgr final : public ModuleEvent<AllianceEvent> {
public:
    using Operation = AllianceLogic::Operation;

    explicit AllianceBaseMgr(Svrconn& svrconn);
    void Init();
    void Refresh();

    std::int64_t GetAllianceID() const { return aid_.value_or(0); }  // 0 for none
    int GetPlayerPos() const { return post_; }                       // a PositionNum
    bool CheckPositionAuthority(Operation operation, std::optional<std::int64_t> member = {}) const;

    struct Alliance {
        tutorial::AllianceInfoPB info;
        std::optional<std::vector<tutorial::AllianceMemberPB>> memberlist;
        std::optional<std::vector<std::int64_t>> applylist, invitelist, blacklist;  // players
    };
    const Alliance* GetAllianceInfo() { return GetAllianceInfoByAID(GetAllianceID()); }
    // Of anybody, as an answer has told it: nothing before that. Who is in none has none, and nobody is asked.
    std::optional<std::int64_t> GetAllianceID(std::int64_t pid) const;
    const Alliance* GetAllianceInfo(std::int64_t pid);
    void ReqAllianceInfo(std::int64_t pid = 0);  // 0: the player himself
    void ReqAllianceMemberList(std::int64_t pid = 0);
    const Alliance* GetAllianceInfoByAID(std::int64_t aid);
    const Alliance* GetAllianceInfoByAIDNoSend(std::int64_t aid) const;
    const tutorial::AllianceMemberPB* GetPlayerInfo(std::int64_t player) const;  // of a member of the own alliance
    const std::vector<std::int64_t>& GetAllianceApplyList() const;  // who wants in, for those who may answer
    static std::string introduction(const tutorial::AllianceInfoPB& info);

    const std::vector<std::int64_t>& GetPlayerApplyList() const { return applied_; }     // alliances
    const std::vector<std::int64_t>& GetPlayerInviteList() const { return invitations_; }

    void ReqAllianceInfoByAID(std::int64_t aid);
    void ReqAllianceInfoByAName(const std::string& name);  // event_get_alliance_by_name
    void ReqAllianceInfoByASign(const std::string& sign);
    void ReqOwnAlliance();                                 // with all its lists
    void UpdateLocalAllianceInfo(int giftLevel, std::int64_t giftExp);  // of the own one, as its gifts tell them
    // The block list of an alliance's board.
    void RsqAllianceBlockList(std::int64_t aid, const std::function<void(const std::vector<std::int64_t>&)>& then = {});
    void joinAlliance();                                   // event_push_alliance
    const std::vector<tutorial::RankingDataPB>& recommended() const { return recommended_; }

    void ReqNeighborList();
    bool knowsNeighbours() const { return knowsNeighbours_; }
    const std::vector<std::int64_t>& GetNeighborList() const { return neighbours_; }  // who could be invited

    // The call for members that is read out in the kingdom's chat. Nothing before the host has answered.
    void getAllianceRecruitData();
    void getAllianceRecruitSend(const std::string& content);
    void getAllianceRecruitChange(const std::string& content);
    std::string recruitContent() const;                 // the default one until there is another
    std::int64_t secondsToNextRecruit() const;

    void RequestAllianceBattleInfo(std::int64_t aid);
    const tutorial::AllianceBattleInfoPB& GetBattleInfoList(std::int64_t aid) { return battles_[aid]; }  // zeros before it is here

    // All of these are answered by a tip or an error. Nothing is sent, and the answer is false,
    // when the player's rank is too low.
    bool CreateAlliance(const std::string& name, const std::string& sign, int topUrl, int bottomUrl, int language);
    bool Dismiss();
    bool EditNameAndSign(const std::string& name, const std::string& sign);
    bool EditIntroduction(const std::string& introduction);
    bool setAllianceLanguage(int language);
    bool SetBadge(int topUrl, int bottomUrl);
    bool SetAutoJoin(bool isOpen);
    bool Demise(std::int64_t pid);
    bool AppointVice(std::int64_t pid);
    bool AppointElite(std::int64_t pid);
    bool AppointMember(std::int64_t pid);
    bool RemoveMember(std::int64_t pid);
    bool Quit();
    bool InvitePlayer(std::int64_t pid);
    bool InviteSomeOne(std::int64_t pid) { return InvitePlayer(pid); }
    bool CancelInvitePlayer(std::int64_t pid);
    bool AgreeInvite(std::int64_t aid);
    bool RejectInvite(std::int64_t aid);
    bool ApplyAlliance(std::int64_t aid);
    bool CancelApplyAlliance(std::int64_t aid);
    bool AgreeApply(std::int64_t pid);
    bool RejectApply(std::int64_t pid);
    bool AddToBlackList(std::int64_t pid);
    bool RemoveFromBlackList(std::int64_t pid);

private:
    using Reply = tutorial::AllianceBasePB;

    using Worked = std::function<void(const Reply&)>;
    using Players = std::optional<std::vector<std::int64_t>>;
    using Listed = const google::protobuf::RepeatedPtrField<tutorial::AllianceApplyPB>& (Reply::*)() const;
    static void nothing(const Reply&) {}

    void ask(int question, Reply wish, const Worked& worked, const Worked& refused = nothing);
    void askForPlayers(int question, const Reply& wish, Players Alliance::* kept, Listed listed,
                       const std::function<void(const std::vector<std::int64_t>&)>& then = {});
    void askForCall(int question, const tutorial::AllianceRecruitPB& wish, std::string_view tip = {});
    void change(int question, const Reply& wish, const Worked& worked = nothing);
    bool order(Operation operation, int question, const Reply& wish, const Worked& worked = nothing);
    void takeApplications(const Reply& reply);
    void takeInvitations(const Reply& reply);
    void takeStanding(const Reply& reply);
    void store(const tutorial::AllianceInfoPB& info);
    void belong(const tutorial::AllianceMemberPB& own);
    void AllianceNotify(const tutorial::NotifyPB& notice);
    void changed(std::int64_t aid);
    void renew();

    std::optional<std::int64_t> aid_;  // nothing before the host has told
    int post_ = PositionNum::AORG_APOS_NONE;
    std::map<std::int64_t, Alliance> alliances_;
    std::set<std::int64_t> asked_;  // without an answer so far
    std::map<std::int64_t, std::int64_t> ofPlayers_;
    std::vector<std::int64_t> applied_, invitations_;
    std::vector<std::int64_t> knownApplicants_;
    std::vector<tutorial::RankingDataPB> recommended_;
    bool mayRecommend_ = true;  // once a visit, however many pages ask for it as they close
    bool knowsNeighbours_ = false;
    std::vector<std::int64_t> neighbours_;
    tutorial::AllianceRecruitPB recruit_;
    engine::Duration recruitAgain_{};
    std::map<std::int64_t, tutorial::AllianceBattleInfoPB> battles_;
    bool isOld_ = false;  // something about the own alliance has changed
    // Seven questions each time: what others do all day must leave the player room for his own.
    engine::Allowance renewals_{5, 1.0 / 3};
    engine::Listener renewing_;
    engine::Listener renewingLater_;
    CommandCallbacks callbacks_;
};

AllianceBaseMgr& allianceBaseMgr();
