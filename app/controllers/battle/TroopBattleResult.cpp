/*
 * Builds the page after a battle of troops from its report: names and power of both sides, the
 * losses of each kind of troops, and below them either the gains or ways to grow stronger. fill
 * turns the armies of a side into Fate rows, and FateRow counts their losses up. The longer of the
 * two lists and the presence of gains decide the height of the page. The words at the bottom come
 * from the first case that fits, with the player's own losses added below.
 */
#include "app/controllers/battle/TroopBattleResult.h"

#include "app/battleModule/troop/BaseLegion.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/city/CityMgr.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/util/Buildings.h"
#include "app/util/NumberTexts.h"
#include "app/views/battle/TroopBattleSides.h"
#include "app/views/trials/GrowStronger.h"
#include "app/views/widget/NumberRun.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// There is no battle to leave behind it, only the page itself.
std::unique_ptr<TroopBattleResult> exampleResult(bool isWon)
{
    // The quit function has to exist before the page that it removes, so both share a holder that
    // is filled afterwards. It is checked on use because the page may be gone by then.
    const auto page = std::make_shared<NodeRef<>>();
    auto result = std::make_unique<TroopBattleResult>(exampleReport(isWon), [page] {
        if (*page)
            (*page)->run(removeSelf());
    });
    *page = NodeRef<>(*result);
    return result;
}

const ListedScreens troopBattleResult{[](ScreenList& list) {
    list.add<TroopBattleResult>("BattleModuleResultLayer", [] { return exampleResult(true); });
    list.add<TroopBattleResult>("TrialBattleResultLayer", [] { return exampleResult(false); });
}};

// `leader` is the id of the side's leader, which fill repeats in each row since figure and icon
// may depend on it.
struct Fate {
    tutorial::MailTroopPB troops;
    bool isOwn = false;  // the player's side
    int leader = 0;
};

// Robbers fight like soldiers, but wear no helmets.
std::string faceOf(const Fate& fate)
{
    const int troop = fate.troops.troopid();
    const bool isRobber = BaseLegion::figureOf(troop, fate.isOwn, fate.leader).starts_with("robber_");
    return DescriptionLT::GetIcon(isRobber ? fate.leader : troop);
}

// Starts with the full bar and no loss, waits 500 ms and then counts for 700 ms. setData begins
// this anew for each Fate it is given.
class FateRow final : public Row {
public:
    FateRow() : Row("troop_fate_row") {}
    void setData(const Fate& fate)
    {
        const tutorial::MailTroopPB& troops = fate.troops;
        get<Image>("img_kind").setPicture(faceOf(fate));
        const std::int64_t lost = troops.death() + troops.wounded();
        // The report counts those still standing, so the strength before the battle is added up
        // again: 700 left, 200 dead and 100 wounded make 1000, and the bar sinks to 70 %.
        const std::int64_t whole = troops.count() + lost;
        auto& left = get<ProgressBar>("bar_left");
        applyStyle(left, fate.isOwn ? "bar.own.thin" : "bar.foe.thin");
        const auto show = [&label = get<Label>("lab_lost"), &left, whole](std::int64_t number) {
            label.setText(number > 0 ? "−" + functionCommon::convertkDecimalStyle(number) : "");
            // The 1 guards against dividing by zero when a row has no troops at all; its bar is
            // then empty.
            left.setPercent(100 * float(whole - number) / float(std::max<std::int64_t>(1, whole)));
        };
        get<Label>("lab_count").setText(functionCommon::convertkDecimalStyle(whole));
        show(0);
        waiting_ = scheduler().after(500ms, [this, lost, show] { counting_.start(0, lost, 700ms, show); });
    }

protected:
    // Either the wait or the count may still be under way, and both write to the label and the bar
    // of this row.
    void onCleanup() override
    {
        waiting_.end();
        counting_.stop();
    }

private:
    Listener waiting_;
    NumberRun counting_;
};

// What was taken away in one's own lost battle stands there with a minus.
std::vector<Gain> changesOf(const tutorial::MailBattleResultPB& report, bool isWon)
{
    std::vector<Gain> changes = gainsOf(report.resourcelist());
    // Entries of nothing go first, so that an empty list really means no gains: the page's height
    // and its words rely on that.
    std::erase_if(changes, [](const Gain& change) { return change.count == 0; });
    for (Gain& change : changes)
        change.count = isWon ? change.count : -change.count;
    return changes;
}

// Nobody fights to the last man; whoever is left when his side gives up runs.
bool haveSomeRun(const tutorial::MailBattleResultPB& report)
{
    // With armycate 0 the report belongs to the attacker, so the defenders are the beaten ones,
    // and the other way round. This holds only for a victory, which is checked below.
    const auto& beaten = report.armycate() == 0 ? report.defarmylist() : report.atkarmylist();
    return report.win() && std::ranges::any_of(beaten, [](const auto& army) {
               return std::ranges::any_of(army.troopdetaillist(), [](const auto& troops) { return troops.count() > 0; });
           });
}

// At home nobody stays behind on the field, so fewer are missing than have fallen.
std::string ownLosses(const tutorial::MailBattleResultPB& report)
{
    // Against a city's monster the player is the attacker, so his troops are in atkarmylist.
    // Against anybody else there is nothing to say.
    if (ItemLibClassify::GetCateIDOID(int(report.definfo().id())) != objectCateID::CITYMONSTER)
        return {};
    std::int64_t lost = 0, healed = 0;
    for (const auto& army : report.atkarmylist())
        for (const auto& troops : army.troopdetaillist()) {
            lost += troops.death();
            healed += troops.wounded();
        }
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const bool hasHospital = city && city->IsBuildingExist(functionCommon::getBuildingType(Build_Cate::Build_Hospital));
    // Without a current city the text is the one for no hospital. The dead alone give no text: 40
    // dead and nobody wounded stay unmentioned here.
    return healed > 0 ? textOf(hasHospital ? "battle_wounded" : "battle_healed", {{"healed", healed}, {"lost", lost}}) : std::string{};
}

// Puts all armies of a side into one flat list. The number of rows goes back to the constructor,
// which sizes the page by it.
template <class Armies>
std::size_t fill(ListView& list, const Armies& armies, bool isOwn, std::int64_t leader)
{
    std::vector<Fate> rows;
    for (const auto& army : armies)
        for (const auto& troops : army.troopdetaillist())
            rows.push_back({troops, isOwn, int(leader)});
    list.show<FateRow>(rows);
    return rows.size();
}

}

// A battle of others is drawn as a victory, with the winner's name as its title, and its gains
// keep their plus. makeWay is used only after a lost trial.
TroopBattleResult::TroopBattleResult(const tutorial::MailBattleResultPB& report, std::function<void()> quit, std::function<void()> makeWay,
                                     Whose whose)
    : BattleEndPage(whose == Whose::Others ? winnerOf(report) : textOf(report.win() ? "battle_victory" : "battle_defeat"),
                    report.win() || whose == Whose::Others)
{
    const std::vector<Gain> changes = changesOf(report, report.win() || whose == Whose::Others);
    children().front()->setName("result_of_" + std::to_string(report.definfo().id()));  // lessons know it by that
    if (whose == Whose::Others)
        get<Label>("lab_title").setFontSize(36);  // a name is longer than a word
    Node& layout = page().addChild(loadLayout("troop_battle_end"));
    showNames(layout.get<Label>("lab_own"), layout.get<Label>("lab_foe"), report);
    // A power of 0 is left blank instead of written; the picture between them goes only if both
    // are missing.
    for (const auto& [name, side] : {std::pair{"lab_own_power", &report.atkinfo()}, {"lab_foe_power", &report.definfo()}})
        layout.get<Label>(name).setText(side->power() > 0 ? functionCommon::convertkDecimalStyle(side->power()) : "");
    layout.get("img_power").setVisible(report.atkinfo().power() > 0 || report.definfo().power() > 0);
    // Decides which list gets the colours of the player's side; the attacker stays in list_own
    // either way.
    const bool hasAttacked = report.armycate() == 0;
    const std::size_t rows = std::max(fill(layout.get<ListView>("list_own"), report.atkarmylist(), hasAttacked, report.atkinfo().id()),
                                      fill(layout.get<ListView>("list_foe"), report.defarmylist(), !hasAttacked, report.definfo().id()));
    // A defender without a name is what marks a trial.
    const bool isTrial = report.definfo().name().empty();
    const bool showsWays = isTrial && !report.win();
    layout.get("rewards").setVisible(!showsWays);
    layout.get("panel_ways").setVisible(showsWays);
    if (showsWays) {
        layout.get("panel_ways").add<GrowStronger>(std::move(makeWay));
    } else {
        auto& rewards = layout.get<RewardLine>("rewards");
        rewards.show(changes);
        // The losses take 500 ms of waiting and 700 ms of counting, 1200 in all.
        rewards.reveal(1200ms);  // after the losses
    }
    constexpr float height = 536, rowHeight = 46, gainsHeight = 130;
    constexpr float enoughForSix = 1040;  // of a display
    const std::size_t most = screen().size().height < enoughForSix ? 5 : 6;
    const float half = rows > most ? 0.5f : 0;  // a row that is cut says that more follow
    // The layout is made for five rows, and `spare` is what is left of them: 3 rows give 46 * 2 =
    // 92. It turns negative when more are shown: 8 rows on a high display are cut at 6.5, which
    // gives -69. Fewer than two count as two.
    const float spare = rowHeight * (5 - float(std::clamp<std::size_t>(rows, 2, most)) - half);
    // Both lists get the same height, even if one has fewer rows: with 92 to spare it is 230 - 92
    // + 2 = 140.
    for (const char* const list : {"list_own", "list_foe"})
        layout.get(list).setHeight(5 * rowHeight - spare + 2);
    layout.get("panel_after").setPlacement({.left = 0, .right = 0, .top = 276 - spare});
    // Three rows with gains make 536 - 92 = 444; without gains another 130 go, which leaves 314.
    // The ways to grow stronger keep that space.
    setPageHeight(height - spare - (showsWays || !changes.empty() ? 0 : gainsHeight));
    Label& words = layout.get<Label>("lab_words");
    // The texts are numbered from 1 to 8: zone 340008 leaves a remainder of 0 and gets the first.
    constexpr int sayings = 8;
    const int enemy = int(report.definfo().id());
    const bool isZone = isTrial && ItemLibClassify::GetCateIDOID(enemy) == objectCateID::ZONE;
    // The order matters, for several cases can be true at once: a won chapter is told before empty
    // hands, and these before those who ran.
    if (showsWays)
        words.setText(textOf("lab_up_road"));
    else if (troopTrialsMgr().hasEndedChapter(report))
        words.setText(textOf("battle_chapter_won"));
    else if (report.win() && isZone && changes.empty())  // after the first victory only luck brings something
        words.setText(textOf("battle_nothing_found"));
    else if (haveSomeRun(report))
        words.setText(textOf("battle_rest_ran"));
    else
        words.setText(report.win() && isTrial ? textOf("trials_battle_win_des_" + std::to_string(1 + report.definfo().id() % sayings)) : "");
    // The losses are added on a line of their own, so they never push out the words chosen above.
    if (const std::string losses = whose == Whose::Own ? ownLosses(report) : ""; !losses.empty())
        words.setText(words.text().empty() ? losses : words.text() + '\n' + losses);
    addButton("btn_out", textOf("title_out"), std::move(quit));
}
