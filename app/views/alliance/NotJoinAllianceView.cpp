/*
 * Shows two windows to a player without an alliance: one lists what membership brings, the other
 * recommends a certain alliance and lets him apply to it. The second is made from a wish that
 * names an alliance, looked up among those that allianceBaseMgr holds as recommended. It fills its
 * labels from that offer at once and replaces the description later, when the alliance's own words
 * are known.
 */
#include "app/views/alliance/NotJoinAllianceView.h"

#include "app/config/Text.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/Windows.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/widget/FactLines.h"
#include "engine/layout/Layout.h"

#include <array>
#include <random>

namespace {

constexpr std::array benefits{
    "alliance_can_get_alliance_task",          "alliance_can_buy_allianceshop_items", "alliance_can_get_alliancemember_help",
    "alliance_can_get_firstrecharge_freegipt", "alliance_people_online_reward",       "alliance_people_active_reward"};
// The texts are numbered from 1 up to this, so it has to match the number of push_alliance_des_
// entries.
constexpr int descriptions = 10;

const ListedScreens notJoinAllianceView{[](ScreenList& list) {
    list.add<NotJoinAllianceView>("NotJoinAllianceView");
    // A sample offer with made-up values, so that the window can be opened by name without a
    // recommendation from the host.
    list.add<AllianceRecommendationWindow>("AllianceRecommendationWindow", [] {
        tutorial::RankingDataPB offer;
        offer.set_alliancename("HearthAndHome");
        offer.set_alliancetag("HAH");
        offer.set_presidentname("Hedda Brook");
        offer.set_allianceheadcount(12);
        offer.set_score(AllianceLogic::firstJoiningGift);
        offer.set_allheraldrytop(2049);
        return std::make_unique<AllianceRecommendationWindow>(offer);
    });
}};

// One of those that the host has just recommended. Whoever has joined another one meanwhile isn't asked again.
const MakerOf<AllianceWish> recommended{[](const AllianceWish& wish) -> NodePtr<> {
    if (allianceBaseMgr().GetAllianceID() != 0)
        return nullptr;
    // Only the id comes with the wish, so the rest is looked up here. If the list no longer holds
    // that alliance, no window is made.
    const auto& offers = allianceBaseMgr().recommended();
    const auto offer = std::ranges::find(offers, wish.alliance, &tutorial::RankingDataPB::allianceid);
    return offer == offers.end() ? nullptr : NodePtr<>(std::make_unique<AllianceRecommendationWindow>(*offer));
}};

std::string anyDescription()
{
    static std::mt19937 random{std::random_device{}()};
    // Both ends count, so the keys run from push_alliance_des_1 to push_alliance_des_10.
    return textOf("push_alliance_des_" + std::to_string(std::uniform_int_distribution{1, descriptions}(random)));
}

}

NotJoinAllianceView::NotJoinAllianceView() : WindowBase(textOf("alliance_title"))
{
    setSpeaker(WhoSpeaks::knight);
    Node& layout = addToWindow(loadLayout("join_alliance"));
    for (const std::string_view benefit : benefits)
        layout.get("benefits").addChild(std::make_unique<StarTextWidgetCell>(textOf(benefit)));
    layout.get<Button>("btn_start").onTap([this] { closeWindow(); });
    fitTo(400);
}

void NotJoinAllianceView::addToCurWindow()
{
    functionCommon::addWidgetToCurWindowEx(std::make_unique<NotJoinAllianceView>());
}

AllianceRecommendationWindow::AllianceRecommendationWindow(const tutorial::RankingDataPB& offer) : WindowBase(textOf("alliance_title"))
{
    Node& layout = addToWindow(loadLayout("alliance_recommendation"));
    // A badge that doesn't exist is shown as the first one by badgePicture, so the offer's value
    // needs no test here.
    layout.get<Image>("img_top").setPicture(AllianceLogic::badgePicture(offer.allheraldrytop()));
    layout.get<Label>("lab_alliance_name").setText(nameWithTag(offer.alliancetag(), offer.alliancename()));
    layout.get<Label>("lab_boss_name").setText(textOf("push_alliance_name", {{"name", firstNames::read(offer.presidentname())}}));
    layout.get<Label>("lab_language")
        .setText(textOf("push_alliance_language", {{"language", AllianceLogic::languageName(offer.alliancelanguage())}}));
    layout.get<Label>("lab_member")
        .setText(textOf("push_alliance_member", {{"member", AllianceLogic::memberCount(offer.allianceheadcount(), offer.alliancetechnologylv())}}));
    // This stands in until the alliance's introduction is known, and stays if there is none.
    layout.get<Label>("lab_des").setText(anyDescription());
    // The id is copied, because the offer is only borrowed for the constructor while this runs
    // again at later events. The label is held by reference, which is possible as it belongs to
    // this window's own layout.
    const auto showOwnWords = [&lab_des = layout.get<Label>("lab_des"), aid = offer.allianceid()] {
        const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAID(aid);
        // An unknown alliance and an empty introduction are treated alike: the text already there
        // isn't wiped out.
        if (const std::string words = alliance ? AllianceBaseMgr::introduction(alliance->info) : ""; !words.empty())
            lab_des.setText(words);
    };
    // Called once directly, since the alliance may be known already and then no event need follow;
    // the listener below covers the case where it comes later.
    showOwnWords();
    keep(allianceBaseMgr().addModuleEventListener(showOwnWords));
    layout.get<Label>("lab_coin").setText(textOf("push_alliance_coin", {{"coin", std::int64_t(offer.score())}}));
    // The text is set in any case, but an offer with a score of 0 hides the whole panel rather
    // than promise nothing.
    layout.get("panel_coin").setVisible(offer.score() > 0);
    // The tap comes after the constructor has returned, so this too keeps the id and not the
    // offer.
    layout.get<Button>("btn_join").onTap([this, aid = offer.allianceid()] {
        allianceBaseMgr().ApplyAlliance(aid);
        closeWindow();
    });
    fitTo(410);
}
