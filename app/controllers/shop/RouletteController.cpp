/*
 * Runs a wheel of 18 cells whose prize is drawn by the host, and offers the packages that hold its
 * coins. A spin sends the request and sets the light running at once; initData works out from the
 * answer where it must begin to slow down, and the phases carry it to the prize. endRoulette then
 * collects the prize, or opens a window of cards that collects it when one is turned. phase_ tells
 * whether the wheel is running, stopAt_ is 0 until the answer is known, and lit_ is the cell with
 * the light, counted from 1 as the host does.
 */
#include "app/controllers/shop/RouletteController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/shop/GoblinTables.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/RouletteMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/bag/ItemActions.h"
#include "app/views/shop/OfferCell.h"
#include "app/views/task/ToDo.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

// Six columns and five rows share four corners: 2 * 6 + 2 * 5 - 4 = 18. The three numbers have to
// change together.
constexpr int cellCount = 18;
constexpr int columns = 6, rows = 5;  // whose edge the cells are
constexpr float cellSide = 100;

// In the first phase count is only a minimum; in the others it is the exact number of steps.
struct Phase {
    std::chrono::duration<double> time;  // of one step
    int count;
};
// The first one goes on until the host has drawn and the light stands where the others lead it to the prize.
constexpr std::array phases{Phase{20ms, 7}, Phase{30ms, 6}, Phase{40ms, 5}, Phase{60ms, 4}, Phase{70ms, 3}, Phase{80ms, 2}, Phase{100ms, 1}};
// The counts of all phases but the first, 21 steps in about 1.1 seconds. initData relies on it, so
// a change in the table has to be repeated here or the light will miss the prize.
constexpr int slowingSteps = 6 + 5 + 4 + 3 + 2 + 1;
constexpr int patience = 15 * cellCount;  // steps, about five seconds

// Clockwise from the upper left.
Vec2 placeOf(int cell)
{
    // Cells count from 0 here, and a corner belongs to the side that reaches it first. Cells 0 to
    // 5 form the top, 6 to 9 go down the right, 10 to 14 run back along the bottom and 15 to 17
    // climb the left. Cell 10, for example, lies at column 12 + 5 - 3 - 10 = 4 of the last row.
    if (cell < columns)
        return {float(cell), 0};
    if (cell < columns + rows - 1)
        return {columns - 1, float(cell - columns + 1)};
    if (cell < 2 * columns + rows - 2)
        return {float(2 * columns + rows - 3 - cell), rows - 1};
    return {0, float(cellCount - cell)};
}

// The prize repeats the first card, so that turn finds it among those offered. There are no wheel
// cells in it, hence no rank is looked up.
tutorial::RoulettePB exampleSpin()
{
    tutorial::RoulettePB spin;
    for (const int prize : {46401, 42000, 96000, 342}) {
        auto& card = *spin.add_exrewardlist();
        card.set_key(prize);
        card.set_value(prize == 342 ? 30 : 1);
    }
    *spin.add_rewardlist() = spin.exrewardlist(0);
    spin.set_index(12);
    return spin;
}

const ListedScreens roulette{[](ScreenList& list) {
    list.add<RouletteController>("RouletteController");
    list.add<LuckyViewController>("LuckyViewController");
    list.add<RouletteExRewardWin>("RouletteExRewardWin", [] { return std::make_unique<RouletteExRewardWin>(exampleSpin()); });
}};

const ToDo lottery(
    todoCate::lottery, "roulette_title", "icon_bet",
    [] {
        // How many single spins the coins allow: 250 coins at 20 each give 12. An unknown cost or
        // one of 0 gives none, which also avoids dividing by zero, and the number shown ends at
        // 99.
        const auto cost = rouletteMgr().getNeedResource(SpinKind::RouletteBase);
        const std::int64_t spins = cost && cost->value() > 0 ? playerMgr().GetGoodsCount(int(cost->key())) / cost->value() : 0;
        return ToDo::State{int(std::min<std::int64_t>(spins, 99)), {}};
    },
    [] { gNavigationController->pushNew<RouletteController>(); });

}

RouletteController::RouletteController()
{
    speaker = WhoSpeaks::goblin;
    title = textOf("roulette_title");
    Node& layout = addChild(loadLayout("roulette"));
    bindNodes(layout, {{"lab_lucky_count", lab_lucky_count},
                       {"lab_gold_count", lab_gold_count},
                       {"btn_lucky", btn_lucky},
                       {"btn_lucky_ten", btn_lucky_ten},
                       {"btn_gold", btn_gold}});
    // cells_ counts from 0 while the names and the host's indices count from 1, so an index is
    // lowered by one wherever it reaches into cells_.
    for (int cell = 0; cell < cellCount; ++cell) {
        Node& node = layout.get("cells").addChild(loadLayout("roulette_cell"));
        node.setName("cell_" + std::to_string(cell + 1));
        cells_.push_back(&node);
    }
    btn_lucky->onTap([this] { spin(SpinKind::RouletteBase); });
    btn_lucky_ten->onTap([this] { spin(SpinKind::RouletteTen); });
    btn_gold->onTap([this] { spin(SpinKind::RouletteEx); });
    layout.get("btn_more_coins").onTap([] { gNavigationController->pushNew<LuckyViewController>(); });
}

void RouletteController::viewDidLoad()
{
    // The listener stands before the list is requested below, so the first answer reaches
    // initData.
    keep(rouletteMgr().addModuleEventListener([this](const RouletteEvent& event) {
        if (event.what == RouletteEvent::Roulette || event.what == RouletteEvent::Refused)
            initData(event.what == RouletteEvent::Refused);
    }));
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    keep(screen().resized().connect([this] { spreadCells(); }));
    spreadCells();
    rouletteMgr().RequestRouletteList();
    refreshViewdata();
}

// The higher the display, the more of the camp is seen between them.
void RouletteController::spreadCells()
{
    constexpr float aroundThem = 480, most = 160, inset = 108;
    constexpr float middleOfCamp = 752;
    // The rows share the height left over, within 100 and 160, while the columns stay 100 apart. A
    // display of 1000 gives (1000 - 480) / 4 = 130 between rows, and the wheel becomes 4 * 130 +
    // 100 = 620 high.
    const float apart = std::clamp((screen().size().height - aroundThem) / (rows - 1), cellSide, most);
    const float height = apart * (rows - 1) + cellSide;
    get("cells").setHeight(height);
    for (int cell = 0; cell < cellCount; ++cell) {
        const Vec2 place = placeOf(cell);
        cells_[std::size_t(cell)]->setPlacement({.left = place.x * cellSide, .top = place.y * apart});
    }
    // Moves the scenery down as the wheel grows, so that its middle stays inside the ring: a
    // height of 620 gives 752 + (620 - 216) / 2 = 954.
    get<Place>("place").setLower(middleOfCamp + (height - 2 * inset) / 2);
}

void RouletteController::initData(bool isRefused)
{
    const auto* const data = rouletteMgr().getRouletteData();
    // A refused spin just stops. With a drawn prize the first answer after opening goes straight
    // to its end, since no light is running that could lead there.
    if (isRefused) {
        halt();
    } else if (data && data->rewardflag()) {
        // Later the slowing must begin 21 steps ahead of the prize, which is 3 cells on a wheel of
        // 18. Index 12 gives (12 - 1 - 3 + 18) % 18 + 1 = 9, and 21 steps from 9 end on 12. Adding
        // cellCount keeps the remainder from being negative: index 2 gives 17.
        if (isFirst_)
            endRoulette();
        else
            stopAt_ = (data->index() - 1 - slowingSteps % cellCount + cellCount) % cellCount + 1;
    } else if (isRunning()) {
        halt();  // the spin has never reached the host
    }
    isFirst_ = false;
    refreshViewdata();
}

// Without data the wheel stays hidden and only the two balances are shown.
void RouletteController::refreshViewdata()
{
    lab_lucky_count->setText(functionCommon::convertNumberToK(double(playerMgr().GetGoodsCount(objectCateID::CHIP_COIN))));
    lab_gold_count->setText(functionCommon::convertNumberToK(double(playerMgr().GetGoodsCount(objectCateID::GOLD))));
    const auto* const data = rouletteMgr().getRouletteData();
    get("panel_wheel").setVisible(data != nullptr);
    if (!data)
        return;
    for (const auto& cell : data->roulettelist()) {
        // An index outside the wheel would reach beyond cells_.
        if (cell.index() < 1 || cell.index() > cellCount)
            continue;
        Node& node = *cells_[std::size_t(cell.index() - 1)];
        node.get<ItemIcon>("icon").setIconByOid(int(cell.reward().key()));
        node.get<Label>("lab_count").setText(functionCommon::convertNumberToK(double(cell.reward().value())));
        node.get("img_count").setVisible(cell.reward().value() > 1);
    }
    const std::int64_t coins = data->basecost().value(), gold = data->excost().value();
    functionCommon::setPrice(*btn_lucky, objectCateID::CHIP_COIN, coins);
    functionCommon::setPrice(*btn_lucky_ten, objectCateID::CHIP_COIN, 10 * coins);
    functionCommon::setPrice(*btn_gold, objectCateID::GOLD, gold);
    // A prize that hasn't been collected blocks the next spin just as a running light does.
    const bool maySpin = !isRunning() && !data->rewardflag();
    btn_lucky->setEnabled(maySpin && playerMgr().GetGoodsCount(objectCateID::CHIP_COIN) >= coins);
    btn_lucky_ten->setEnabled(maySpin && playerMgr().GetGoodsCount(objectCateID::CHIP_COIN) >= 10 * coins);
    btn_gold->setEnabled(maySpin && playerMgr().GetGoodsCount(objectCateID::GOLD) >= gold);
    // While the light runs it belongs to step; a redraw for some new item mustn't throw it back to
    // the host's index.
    if (maySpin)
        setSelectItem(data->index());
}

// The light starts without waiting for the answer and circles in the first phase until it comes.
void RouletteController::spin(int kind)
{
    rouletteMgr().RequestStartRoulette(kind);
    startRoulette();
}

void RouletteController::startRoulette()
{
    // nextPhase counts up before it reads the table, so -1 leads to the first phase. Forgetting
    // stopAt_ keeps the last spin's stop from ending this one. The redraw follows once the wheel
    // is running and so closes the buttons.
    phase_ = -1;
    stopAt_ = 0;
    nextPhase();
    refreshViewdata();
}

void RouletteController::nextPhase()
{
    steps_ = 0;
    // Past the last phase the light has arrived and the prize is handed over.
    if (++phase_ == int(phases.size()))
        return endRoulette();
    if (phase_ + 1 == int(phases.size()))
        functionCommon::playSoundDeffect(Sound::RouletteEnd);
    // The new timer takes the place of the old one, which changes the speed.
    timer_ = scheduler().every(std::chrono::duration_cast<Duration>(phases[std::size_t(phase_)].time), [this] { step(); });
}

void RouletteController::step()
{
    setSelectItem(lit_ % cellCount + 1);
    if (phase_ > 0 || lit_ % 3 == 0)  // so fast that single clicks can't be told apart
        functionCommon::playSoundDeffectEx(Sound::RouletteBegin);
    const bool hasEnded = ++steps_ >= phases[std::size_t(phase_)].count;
    // Asks again after each 270 steps without an answer. initData then either learns the prize or
    // stops the wheel, because nothing was drawn.
    if (stopAt_ == 0 && steps_ % patience == 0)
        rouletteMgr().RequestRouletteList();  // the answer was lost; what was drawn is told again
    // The first phase lasts at least 7 steps and then until the light reaches stopAt_, which may
    // take almost another round. This call comes last because it replaces the timer that is
    // running this very step.
    if (hasEnded && (phase_ > 0 || lit_ == stopAt_))
        nextPhase();
}

// An index outside the wheel falls back to cell 1, so lit_ is valid wherever step counts on from
// it. The large prize icon changes along with the light.
void RouletteController::setSelectItem(int index)
{
    lit_ = index >= 1 && index <= cellCount ? index : 1;
    for (int cell = 1; cell <= cellCount; ++cell)
        cells_[std::size_t(cell - 1)]->get("img_select").setVisible(cell == lit_);
    if (const auto* const data = rouletteMgr().getRouletteData())
        for (const auto& cell : data->roulettelist())
            if (cell.index() == lit_)
                get<ItemIcon>("prize").setIconByOid(int(cell.reward().key()));
}

void RouletteController::halt()
{
    phase_ = -1;
    timer_ = {};
}

// Also reached without a spin, when a prize from an earlier visit is waiting. Cards collect the
// prize only when one is turned, so it isn't requested here for that kind.
void RouletteController::endRoulette()
{
    halt();
    const auto* const data = rouletteMgr().getRouletteData();
    if (!data)
        return;
    setSelectItem(data->index());
    if (data->rewardtype() == SpinKind::RouletteEx)
        functionCommon::addWidgetToCurWindowEx(std::make_unique<RouletteExRewardWin>(*data));
    else
        rouletteMgr().RequestGetReward();
}

// Works on its own copy of the spin, because turn rearranges the cards and the manager's data may
// change meanwhile. The window can't be closed until a card has been turned, since that is what
// collects the prize.
RouletteExRewardWin::RouletteExRewardWin(const tutorial::RoulettePB& spin) : WindowBase(textOf("roulette_reward_title"), "MostSmall"), spin_(spin)
{
    HideCloseBtn();
    forbidEdgeClose();
    // The rank is that of the winning cell; it decides about the ornament on the cards and the
    // sound of turning.
    for (const auto& cell : spin_.roulettelist())
        if (cell.index() == spin_.index())
            rank_ = cell.rank();
    Node& layout = addToWindowCenter(loadLayout("roulette_cards"));
    for (std::size_t card = 0; card < std::size_t(spin_.exrewardlist_size()); ++card) {
        cards_.push_back(&layout.get("card_" + std::to_string(card + 1)));
        cards_.back()->get("img_rank").setVisible(rank_ == 1 || rank_ == 2);
        cards_.back()->onTap([this, card] { turn(card); });
        // The usual tap sound is taken away, because turn plays one of its own.
        functionCommon::setTapSound(*cards_.back(), {});
    }
}

void RouletteExRewardWin::turn(std::size_t card)
{
    functionCommon::playSoundDeffect(std::string(SoundFile::Roulette_Rank) + std::to_string(std::max(rank_, 1)));
    // All cards are closed to touch before the request goes out, so a second tap can't collect
    // twice.
    for (Node* const each : cards_)
        each->setTouchable(false);
    rouletteMgr().RequestGetReward();
    // The prize is already settled: whichever card is turned shows the first entry of rewardlist,
    // which therefore mustn't be empty.
    showCard(card, spin_.rewardlist(0), true);
    get<Label>("lab_tip").setText(DescriptionLT::GetName(int(spin_.rewardlist(0).key())));
    // The prize lies where it was turned, and what lay there where the prize was.
    auto& offered = *spin_.mutable_exrewardlist();
    const auto isPrize = [this](const auto& prize) {
        return prize.key() == spin_.rewardlist(0).key() && prize.value() == spin_.rewardlist(0).value();
    };
    // With cards A, B, C, D, prize A and the third card turned, the order becomes C, B, A, D. The
    // others can then be shown by position without the prize appearing twice. If it isn't among
    // those offered, the order stays.
    if (const auto prize = std::ranges::find_if(offered, isPrize); prize != offered.end())
        offered.SwapElements(int(prize - offered.begin()), int(card));
    // The others follow when the first has long finished its 150 ms of turning. Only then do the
    // ways to close the window come back.
    others_ = scheduler().after(300ms, [this, card] {
        for (std::size_t other = 0; other < cards_.size(); ++other)
            if (other != card)
                showCard(other, spin_.exrewardlist(int(other)), false);
        btn_top_close->setVisible(true);
        close_view->setTouchable(true);
        close_view->onTap([this] { closeWindow(); });
    });
}

void RouletteExRewardWin::showCard(std::size_t card, const tutorial::KeyValuePB& prize, bool isWon)
{
    Node& node = *cards_[card];
    node.get("img_back").setVisible(false);
    node.get("front").setVisible(true);
    node.get("img_won").setVisible(isWon);
    node.setOpacity(isWon ? 1 : 0.5f);  // what he might have had
    node.get<ItemIcon>("icon").setIconByOid(int(prize.key()));
    node.get<Label>("lab_count").setText(textOf("roulette_count", {{"count", functionCommon::convertkDecimalStyle(std::int64_t(prize.value()))}}));
    // Growing from a narrow strip to full width looks like a card being turned over.
    node.setScale({0.1f, 1});
    node.run(scaleTo(150ms, 1));
}

LuckyViewController::LuckyViewController() : OffersController(textOf("lucky_view_title"), textOf("lucky_view_tip"), "place_goblin") {}

void LuckyViewController::viewDidLoad()
{
    // Using a package changes how many are left, so each notice from the bag redraws the offers.
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    OffersController::viewDidLoad();
}

std::vector<Offer> LuckyViewController::offers() const
{
    std::vector<Offer> packages;
    // These packages come from the player's own bag and are used instead of bought, so an offer is
    // open only while there is at least one.
    for (const int coins : luckyCoins())
        packages.push_back(
            {.id = coins,
             .name = DescriptionLT::GetName(coins),
             .goods = {{coins, 1}},
             .left = textOf("troop_lab_own", {{"value", functionCommon::convertkDecimalStyle(playerMgr().GetGoodsCount(coins))}}),
             .act = textOf("items_lab_use"),
             .isOpen = playerMgr().GetGoodsCount(coins) > 0,
             .buy = [coins] {
                 // The number owned is read again at the tap, as it may have changed since the
                 // offers were drawn.
                 useSome(coins, playerMgr().GetGoodsCount(coins), [coins](std::int64_t count) { itemCenter().UseItem(coins, 0, count); });
             }});
    return packages;
}
