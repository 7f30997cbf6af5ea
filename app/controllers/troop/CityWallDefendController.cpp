/*
 * Lets the player choose which idle soldiers, traps and heroes defend the wall, and sends that
 * choice to be saved. Posts come from the saved config, from the strongest choice or from the
 * present lines, and all go through take(), which rebuilds lines_ from the troops at home.
 * fillList() then shows the lines that pass both filters, and refresh() updates the totals and
 * buttons. Changes in the barracks or the city pass through refreshViewdata(), which keeps the
 * player's unsaved choice.
 */
#include "app/controllers/troop/CityWallDefendController.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/task/PressingNeed.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"
#include "proto/ArmyPB.pb.h"

#include <algorithm>
#include <cmath>
#include <utility>

using DefenceLogic::Places;
using DefenceLogic::Post;
using DefenceLogic::Posts;

namespace {

const MakerOf<WallDefenceWish, UIViewController> wallDefence{[](const WallDefenceWish&) { return std::make_unique<CityWallDefendController>(); }};
// Both names lead to the same screen.
const ListedScreens cityWallDefend{[](ScreenList& list) {
    list.add<CityWallDefendController>("CityWallDefendController");
    list.add<CityWallDefendController>("CityWallArrangementController");
}};

constexpr int onTheWall = 0;

// Configs with another index than the wall's are skipped. An empty result means that nothing has
// been saved for the wall.
Posts saved()
{
    Posts posts;
    for (const auto& army : ownCity().armyConfigs().inconfig())
        if (army.index() == DefenceLogic::theWall)
            for (const auto& row : army.config())
                posts.push_back({row.id(), row.count(), toObjectId(row.object())});
    return posts;
}

const PressingNeed defence{
    -1, Build_Cate::Build_Wall,
    [] {
        // No text while no enemy is coming or the war-free buff lasts.
        const auto enemies = worldMapMgr().comingEnemies();
        if (!enemies || buffMgr().GetBuff(PropertyAdditionID::WarFreeBuff))
            return std::string{};
        // Saved posts alone do not man the wall: there must also be idle soldiers at home. Traps
        // are not counted here, so a wall with only traps left still asks for posts.
        const bool isManned = !saved().empty() && barracksMgr().GetIdleTroopTotalCount(objectCateID::ARMY) > 0;
        return textOf(
            enemies->isOut ? "need_defence" : "need_defence_soon",
            {{"time", functionCommon::convertTimeToTimeAfterString(enemies->left)}, {"posts", textOf(isManned ? "need_posts_taken" : "need_posts")}});
    },
    [] { functionCommon::openListed("CityWallDefendController"); }, std::chrono::seconds{20}};

Posts strongest()
{
    return DefenceLogic::strongest(ownCity(), barracksMgr(), BattleLogic::GetCurCityIdleHeroList());
}

} // namespace

CityWallDefendController::CityWallDefendController()
{
    title = textOf("citywall_arrangement");
    setHorizon("horizon_camp");
    addChild(loadLayout("citywall_defend"));
    get<BuildingPlace>("place").show(ObjectId{Build_Cate::Build_Wall, 1});
    bindNodes(*this, {{"list", list}, {"btn_deploy_max", btn_deploy_max}, {"btn_arrange", btn_arrange}});
    // The filters are reset before take(), which ends in fillList() and reads them; otherwise part
    // of the new choice could stay hidden.
    btn_deploy_max->onTap([this] {
        cate_->resetSelectType();
        colour_->resetSelectType();
        take(strongest());
    });
    btn_arrange->onTap([this] { send(); });

    // This value stands for no restriction in fillList(), and both filters offer it.
    const BarrackTroopsSelectButton::Option all{textOf("queue_all"), SelectTroopType::select_all_type};
    const auto filter = [this](std::vector<BarrackTroopsSelectButton::Option> options, const char* everything) {
        auto& button = get("panel_filters")
                           .add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{
                               .selectButton = std::move(options), .callback = [this] { fillList(); }, .everything = textOf(everything)});
        button.setPlacement({.grow = 1});
        return &button;
    };
    cate_ = filter({{textOf("army_soldiers"), objectCateID::ARMY}, {textOf("mail_traparmy"), objectCateID::TRAP_ARMY}, all}, "filter_all_defenders");
    colour_ = filter({{textOf("troop_color_white"), Colors::WHITE},
                      {textOf("troop_color_green"), Colors::GREEN},
                      {textOf("troop_color_bule"), Colors::BLUE},
                      {textOf("troop_color_purple"), Colors::PURPLE},
                      all},
                     "filter_all_colours");
}

void CityWallDefendController::viewDidLoad()
{
    redrawOn(barracksMgr());
    redrawOn(cityMgr());
    // Only a success closes the page; after an error it stays open with the choice as it was.
    keep(gViewEvent.addEventListener<enent_send_army_config_back>([](const auto& event) {
        if (event.data->err() == 0)
            gNavigationController->popViewControllerAnimated();
    }));
    // The label goes by what is saved and not by what the list shows, since defenders() decides on
    // the posts shown even when the wish is empty.
    const Posts wish = saved();
    get("lab_not_set").setVisible(wish.empty());
    take(DefenceLogic::defenders(ownCity(), barracksMgr(), wish, BattleLogic::GetCurCityIdleHeroList()));
}

// Whoever has left the city meanwhile leaves the choice; the rest of it stays. A kind that is posted whole stays whole.
void CityWallDefendController::refreshViewdata()
{
    // Must read lines_ before take() clears it, as roomFor() needs the old counts too. With 200 of
    // 200 posted and room for 300, the post asks for 300, and if 250 are home now, take() cuts it
    // to 250. With 150 of 200 posted, it stays at 150.
    Posts posts;
    for (const MarchTroop& line : lines_)
        if (line.count > 0 || line.hero)
            posts.push_back({line.troop, line.count > 0 && line.count == line.atHome ? roomFor(line.troop) : line.count, line.hero});
    take(posts);
}

void CityWallDefendController::take(const Posts& posts)
{
    lines_.clear();
    // Only kinds that are idle at home get a line, so a post for any other kind drops out here,
    // along with its hero. Kinds without a post start at 0.
    for (const auto& [troop, count] : barracksMgr().troopsIn(TroopState::Troop_Idle)) {
        const int lv = barracksMgr().getTroopLv(troop);
        MarchTroop line{.troop = troop, .lv = lv, .atHome = count, .popul = TroopLT::GetTroopPopul(troop, lv)};
        if (const auto post = std::ranges::find(posts, troop, &Post::troop); post != posts.end()) {
            // A post may ask for more than there are: 500 wanted with 320 at home gives 320.
            line.count = std::min(post->count, count);
            line.hero = post->hero;
        }
        lines_.push_back(line);
    }
    // Those who are chosen first, then the best.
    std::ranges::sort(lines_, [](const MarchTroop& a, const MarchTroop& b) {
        // A line with a hero but no troops counts as not chosen here.
        return (a.count > 0) != (b.count > 0) ? a.count > 0 : DefenceLogic::isBetter(a.troop, b.troop);
    });
    fillList();
}

void CityWallDefendController::fillList()
{
    // The idle hero in the Vindicator position, handed to each cell. If several are idle the last
    // one is taken, and if none is, the id stays as constructed.
    ObjectId keeper;
    if (const CityItem* const city = cityMgr().GetCurrentCityItem())
        for (const ObjectId id : city->GetHeroListByPosition(City_Position::Vindicator))
            if (const HeroItem* const hero = heroMgr().GetHeroItemByID(id); hero && hero->state() == HeroState::Idle)
                keeper = id;
    std::vector<MarchTroopCell::Entry> entries;
    // A line has to pass both filters. Filtering only hides lines: taken() goes on counting the
    // hidden ones.
    for (const MarchTroop& line : lines_) {
        const bool isMeant =
            cate_->getSelectType() == SelectTroopType::select_all_type || cate_->getSelectType() == ItemLibClassify::GetCateIDOID(line.troop);
        if (isMeant &&
            (colour_->getSelectType() == SelectTroopType::select_all_type || colour_->getSelectType() == BarracksLogic::colourOf(line.troop)))
            entries.push_back({.line = line, .board = this, .keeper = keeper});
    }
    constexpr float heightOfEntry = 132, withGate = 400;
    get("lab_tip").setVisible(lines_.empty());
    // The height follows the filtered entries, not all lines: five entries ask for 660.
    get<BuildingPlace>("place").leaveRoom(*list, heightOfEntry * float(entries.size()), withGate);
    list->show<MarchTroopCell>(std::move(entries));
    refresh();
}

// Adds up places, not heads, separately for soldiers and traps: 100 of a kind with a population of
// 2 take 200 places.
Places CityWallDefendController::taken() const
{
    Places people;
    for (const MarchTroop& line : lines_)
        people.of(line.troop) += static_cast<double>(line.count * line.popul);
    return people;
}

// The most of this kind that may stand on the wall in all, not how many can be added. Its own
// places are taken out first: with 1000 places, 600 taken and 200 of those by 100 of this kind at
// 2 each, the others hold 400 and the result is 300.
std::int64_t CityWallDefendController::roomFor(int troop) const
{
    const MarchTroop* const line = lineOf(troop);
    if (!line)
        return 0;
    const double others = taken().of(troop) - static_cast<double>(line->count * line->popul);
    // Rounded down, as half a soldier cannot stand there. If the others alone exceed the places,
    // the result is 0 and not negative.
    return static_cast<std::int64_t>(std::max(0.0, std::floor((DefenceLogic::wallPlaces(ownCity()).of(troop) - others) / line->popul)));
}

void CityWallDefendController::refresh()
{
    const Places people = taken();
    const Places places = DefenceLogic::wallPlaces(ownCity());
    // The name picks both the label and the bar. With 1200 on 1000 places the label changes its
    // style while the bar stops at 100, and without any places the bar is empty instead of
    // dividing by zero.
    const auto show = [this](std::string_view name, double now, double most) {
        auto& text = get<Label>("lab_" + std::string(name));
        text.setText(functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(now)) + " / " +
                     functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(most)));
        applyStyle(text, now > most ? "label.missing" : "label.rank");
        get<ProgressBar>("bar_" + std::string(name)).setPercent(most > 0 ? static_cast<float>(std::min(100.0, 100 * now / most)) : 0);
    };
    show("troop_count", people.soldiers, places.soldiers);
    show("trap_count", people.traps, places.traps);
    // The two limits are separate, so free places for traps do not help too many soldiers. An
    // empty choice passes and can be sent.
    btn_arrange->setEnabled(people.soldiers <= places.soldiers && people.traps <= places.traps);
    btn_deploy_max->setEnabled(!lines_.empty());
}

void CityWallDefendController::send()
{
    WaitingView::startWaiting(btn_arrange);
    cityMgr().sendArmyConfig(DefenceLogic::theWall, onTheWall, chosen());
}
