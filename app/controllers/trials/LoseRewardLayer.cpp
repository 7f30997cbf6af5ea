/*
 * Offers the consolation after a lost battle and builds its page. When the event with the comfort
 * data comes in, `offered` decides whether there is anything to show and hands the data to the
 * page. The page names the battle either from the lost trial zone or, where there is none, from
 * the newest mail of a failed attack. The same zone decides where the look button leads and
 * whether a new sweep is offered. Buttons that lead elsewhere remove the page first.
 */
#include "app/controllers/trials/LoseRewardLayer.h"

#include "app/component/events/ActivityEvents.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/mail/MailDetailController.h"
#include "app/controllers/trials/TrialStage.h"
#include "app/logic/mail/MailRules.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/views/trials/GrowStronger.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

namespace {

constexpr int MAX_TIME = 3;

// Made-up data for the screen list, so that the page can be opened there without a defeat. Its
// limit of 1 is shown as try 2 of 3.
tutorial::PVPLostPB example()
{
    tutorial::PVPLostPB comfort;
    comfort.set_limit(1);
    for (const auto& [object, count] : {std::pair{341, 1500}, {357, 3000}}) {
        auto& reward = *comfort.add_reward();
        reward.set_key(object);
        reward.set_value(count);
    }
    return comfort;
}

const ListedScreens loseReward{[](ScreenList& list) {
    list.add<LoseRewardLayer>("LoseRewardLayer", [] { return std::make_unique<LoseRewardLayer>(example()); });
}};

// The last attack that failed: nobody is consoled for a city that fell.
MailPtr letterOfDefeat()
{
    // Both boxes are searched to the end and the highest mail id wins, so the order of the letters
    // does not matter. It stays null when no attack has failed, and those who use it have to allow
    // for that.
    MailPtr last;
    for (const MailType box : {MailType::BATTLE_MAIL, MailType::MONSTER_MAIL})
        for (const MailPtr& letter : mailMgr().letters(box)) {
            const auto& battle = letter->battleresult();
            const bool hasFailed = letter->has_battleresult() && battle.armycate() == MailRules::attackers && !battle.win();
            if (hasFailed && (!last || letter->mailid() > last->mailid()))
                last = letter;
        }
    return last;
}

// It may come hours later, after victories.
std::string lostBattle(const MailPtr& letter)
{
    // A zone other than 0 means that a trial was lost, and it goes before any letter. With
    // neither, the label stays empty.
    if (const int zone = troopTrialsMgr().lostZone())
        return DescriptionLT::GetName(zone);
    return letter ? textsOf(*letter).subtitle : std::string{};
}

void readOfDefeat(const MailPtr& letter)
{
    if (letter)
        gNavigationController->pushNew<MailDetailController>(letter);
    else
        functionCommon::openListed("MailNewController");
}

const PopsUp<enent_lostrewarddata_back> offered{
    [](const enent_lostrewarddata_back&) -> engine::NodePtr<> {
        auto& trials = troopTrialsMgr();
        const auto& comfort = trials.lostReward();
        // The news is taken first, so it is asked for on each event, even if an empty reward or a
        // limit of 3 then keeps the page away.
        if (!trials.takeComfortNews() || comfort.reward().empty() || comfort.limit() >= MAX_TIME)
            return nullptr;
        return std::make_unique<LoseRewardLayer>(comfort);
    },
    SceneOrder::Order_LostReward};

}

LoseRewardLayer::LoseRewardLayer(const tutorial::PVPLostPB& comfort) : BattleEndPage(textOf("battle_defeat"), false)
{
    setName("lose_reward");
    Node& layout = page().addChild(loadLayout("war_lose_layer"));
    const MailPtr letter = letterOfDefeat();  // another battle may be lost while he reads
    layout.get<Label>("lab_battle").setText(lostBattle(letter));
    // The limit is shown one higher: 0 reads as 1 of 3, and 2, the highest that `offered` lets
    // through, as 3 of 3.
    layout.get<Label>("lab_remained").setText(textOf("lab_remaintime", {{"time", comfort.limit() + 1}, {"max", MAX_TIME}}));
    layout.get<RewardLine>("rewards").show(gainsOf(comfort.reward()));
    layout.get("panel_ways").add<GrowStronger>([this] { remove(); });
    addButton("btn_later", textOf("title_out"), [this] { remove(); }, Way::Aside);
    get("btn_later").setWidth(140);
    const auto& trials = troopTrialsMgr();
    // Read once, so that the sweep button and the report button speak of the same zone even if the
    // manager moves on.
    const int zone = trials.lostZone();
    const bool maySweep = trials.CheckZoneIsCrossPVP(zone);
    if (maySweep) {
        addButton(
            "btn_saodan", textOf("lab_shaodan"),
            [this, zone] {
                remove();
                functionCommon::openListed("TrialsController");  // shows what comes of it
                askToSweepAgain(zone);
            },
            Way::Aside);
        get("btn_saodan").setWidth(140);
    }
    addButton(
        "btn_get", textOf("mail_look"),
        [this, zone, letter] {
            remove();
            // The same choice as in `lostBattle`, so the report that opens belongs to the battle
            // named above.
            if (zone != 0)
                showTrialReport(troopTrialsMgr().lostTrial());
            else
                readOfDefeat(letter);
        },
        Way::Aside);
    get("btn_get").setWidth(140);
    addButton("btn_getreward", textOf("get_reward"), [this] {
        troopTrialsMgr().GetLostReward();
        remove();
    });
    if (maySweep)
        get("btn_getreward").setWidth(160);  // four in a row
}
