/*
 * Shows what the player has gained, page by page, with the gains flying out of a chest or another
 * picture, and in a second window what came in while he was away. showPage builds the cells of a
 * page; if it hasn't been seen, shake, open and reveal play in turn, each starting the next
 * through revealing_. isSeen_ keeps a page from playing twice, and a first tap to close only skips
 * to its end. opened_ holds the open chest's picture until the chest opens and is empty from then
 * on.
 */
#include "app/views/bag/RewardWindow.h"

#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/shop/HeroPieces.h"
#include "app/util/Buildings.h"
#include "app/util/Keys.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/ObjectLook.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Arrange.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

constexpr int cellsOfPage = 18;
constexpr int namedCells = 8;  // as many have room for their names
constexpr auto betweenCells = std::chrono::duration<double>(5.0 / 30);

const ListedScreens reward{[](ScreenList& list) {
    // Samples for the list of screens. The second marks index 4, the 90000 with a count of 10, as
    // doubled.
    list.add<RewardWindow>("ShowGetItemLayer", [] {
        return std::make_unique<RewardWindow>(std::vector<Gain>{{objectCateID::GOLD, 250}, {46000, 2}, {42001, 1}, {90004, 3}, {58500, 12}});
    });
    list.add<RewardWindow>("ActivityTurnTablePrize", [] {
        return std::make_unique<RewardWindow>(std::vector<Gain>{{90000, 5}, {objectCateID::GOLD, 40}, {90000, 5}, {46000, 2}, {90000, 10}}, 4);
    });
    list.add<OfflineGainsWindow>("OfflineGainsWindow", [] {
        return std::make_unique<OfflineGainsWindow>(std::vector<functionCommon::OfflineGain>{
            {objectCateID::FOOD, 184'600},
            {objectCateID::WOOD, 96'425},
            {objectCateID::STONE, 58'114},
            {objectCateID::ORE, 12'000, true},
            {objectCateID::SILVER, 0, true}});
    });
}};
const MakerOf<event_item_notify_show, GainedItemsView> gained{[](const event_item_notify_show& event) {
    return std::make_unique<RewardWindow>(event.info);
}};

// Nobody is told of nothing, as after the very first login.
const MakerOf<OfflineGainsWish> offline{[](const OfflineGainsWish&) -> NodePtr<> {
    // One positive count is enough for the window, which then shows the lines with 0 as well.
    const auto gains = functionCommon::getOfflineGains();
    const bool hasAny = std::ranges::any_of(gains, [](const auto& gain) { return gain.count > 0; });
    return hasAny ? std::make_unique<OfflineGainsWindow>(gains) : nullptr;
}};

constexpr std::string_view usualSource = "chest_gold_open";
constexpr std::string_view openEnding = "_open";  // the closed one is named without it
// Set by comesFrom for the next window alone, whose constructor takes it and leaves it empty.
std::string nextSource;

// Points have a plus, things are counted.
std::string countText(const Gain& gain)
{
    if (gain.count == 0)  // a new kind of troops
        return textOf("troop_unlock");
    // Three of a thing read "x 3", three points "+3".
    const int cate = ItemLibClassify::GetCateIDOID(gain.objectid);
    const bool isPoints = std::ranges::count(std::array{objectCateID::LOYAL_POINT, objectCateID::ALLIANCE_FUND, objectCateID::HERO_EXP}, cate);
    return (isPoints ? "+" : "x ") + functionCommon::convertkDecimalStyle(gain.count);
}

// Of seals and medals: how many their hero asks for who doesn't serve here yet.
std::string goalOf(int seal)
{
    const int cate = ItemLibClassify::GetCateIDOID(seal);
    const bool isOfTrials = cate == objectCateID::PVEHERO_PIECES;
    if (cate != objectCateID::HERO_PIECE && !isOfTrials)
        return {};
    // The first hero who takes this seal, has a goal and isn't owned decides. With 12 of 30 pieces
    // the text is "12 / 30"; once he serves here it is empty.
    for (const auto& [hero, row] : HeroLT::GetHeroList()) {
        const HeroPieces pieces = piecesOf(hero, isOfTrials ? HeroLine::Trials : HeroLine::Leader);
        if (pieces.piece == seal && pieces.needed > 0 && !heroMgr().ofKind(hero))
            return std::to_string(pieces.owned) + " / " + std::to_string(pieces.needed);
    }
    return {};
}

NodePtr<> makeCell(const Gain& gain, bool isNamed)
{
    auto cell = std::make_unique<Arrange>(Arrange::Kind::Column);
    cell->setName("gain_" + std::to_string(gain.objectid));
    // Position and scale refer to the middle, so a cell grows around its own centre in reveal.
    cell->setAnchor({0.5f, 0.5f});
    // Four named cells with gaps of 10 take 574, six small ones with gaps of 6 take 606, so both
    // kinds of row are about equally wide.
    cell->setWidth(isNamed ? 136 : 96);
    cell->setGap(4);
    // The icon has to stay the first child: markDoubled hangs its badge on it, and reveal takes
    // all children after it for words.
    cell->add<ItemIcon>(gain.objectid, isNamed ? 100.0f : 84.0f).closeTip();
    Label& count = cell->add<Label>(countText(gain));
    applyStyle(count, "label.rank");
    count.setName("lab_count");
    if (!isNamed)
        return cell;
    Label& name = cell->add<Label>(DescriptionLT::GetName(gain.objectid));
    applyStyle(name, "label.small");
    name.setAlign(Align::Middle);
    name.setVerticalAlign(Align::Start);
    name.setMaxLines(2);
    name.setSize({132, 44});
    if (const std::string goal = goalOf(gain.objectid); !goal.empty()) {
        Label& towards = cell->add<Label>(goal);
        applyStyle(towards, "label.enough");
        towards.setName("lab_goal");
    }
    return cell;
}

void markDoubled(Node& cell)
{
    Node& badge = cell.children().front()->addChild(loadLayout("badge"));
    badge.setName("badge_double");
    badge.setPlacement({.left = -6, .top = -6});
    badge.get<Label>("lab_count").setText("\u00D7 2");
}

Node& addLayout(Node& window)
{
    window.setSize(screen().size());
    window.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = window.addChild(loadLayout("show_item"));
    layout.get("img_rays").run(forever(rotateBy(24s, 360)));
    // The layout belongs to the window, so the captured reference holds as long as the window
    // does.
    functionCommon::tapOnReturn(window, [&layout] { return &layout.get("btn_sure"); });
    return layout;
}

} // namespace

RewardWindow::RewardWindow()
{
    Node& layout = addLayout(*this);
    bindNodes(layout, {{"rows", rows}, {"paging", paging}, {"lab_page", lab_page}, {"btn_before", btn_before}, {"btn_next", btn_next}});
    img_source = &layout.get<Image>("img_source");
    // "chest_gold_open" is kept as the picture to come, while "chest_gold" is shown. A source
    // without the ending has nothing to open, so opened_ is cleared and the gains appear without
    // any shaking.
    opened_ = nextSource.empty() ? std::string{usualSource} : std::exchange(nextSource, {});
    const bool isChest = opened_.ends_with(openEnding);
    img_source->setPicture(isChest ? opened_.substr(0, opened_.size() - openEnding.size()) : opened_);
    if (!isChest)
        opened_.clear();
    layout.get("close_view").onTap([this] { closeCallBack(); });
    layout.get<Button>("btn_sure").onTap([this] { closeCallBack(); });
    btn_before->onTap([this] { turnTo(page_ - 1); });
    btn_next->onTap([this] { turnTo(page_ + 1); });
    keep(gViewEvent.addBackSecondEventView([this] { closeCallBack(); }));
}

RewardWindow::RewardWindow(std::vector<Gain> gains) : RewardWindow()
{
    UpdateData(gains);
}

// Spins are neither merged nor sorted, because doubled is an index into them and equal prizes have
// to stay separate.
RewardWindow::RewardWindow(std::vector<Gain> spins, std::int64_t doubled) : RewardWindow()
{
    gains_ = std::move(spins);
    doubled_ = doubled;
    isSeen_.resize(std::size_t(pages()));
    showPage();
}

void RewardWindow::comesFrom(std::string picture)
{
    nextSource = std::move(picture);
}

void RewardWindow::UpdateData(const std::vector<Gain>& gains)
{
    add(gains);
    showPage();
}

void RewardWindow::add(const std::vector<Gain>& gains)
{
    // Equal items are added up, also with those from earlier calls, so each has one cell.
    for (const Gain& gain : gains) {
        const auto same = std::ranges::find(gains_, gain.objectid, &Gain::objectid);
        if (same == gains_.end())
            gains_.push_back(gain);
        else
            same->count += gain.count;
    }
    // Best quality first; stable, so equals keep the order in which they came.
    std::ranges::stable_sort(gains_, std::greater{}, [](const Gain& gain) { return lookOf(gain.objectid).quality; });
    // Existing marks stay and new pages start unseen. What lands on a page already seen therefore
    // appears without the show.
    isSeen_.resize(std::size_t(pages()));
}

int RewardWindow::pages() const
{
    // Rounds up: 18 gains need 1 page and 19 need 2. No gains still make one page, so isSeen_ has
    // an entry for page 0.
    return std::max(1, (int(gains_.size()) + cellsOfPage - 1) / cellsOfPage);
}

void RewardWindow::turnTo(int page)
{
    // Leaving a page counts as having seen it, even in the middle of its show. The new page isn't
    // checked; the buttons hidden at both ends keep it in range.
    isSeen_[std::size_t(page_)] = true;
    page_ = page;
    showPage();
}

void RewardWindow::showPage()
{
    // Stopped before the cells go, since a pending step would reach into cells_ while it is
    // rebuilt.
    revealing_.stop();
    rows->removeChildren();
    cells_.clear();
    const auto begin = std::size_t(page_ * cellsOfPage);
    // On the second page of 20 gains begin is 18 and 2 are left. The inner min keeps the unsigned
    // difference from wrapping when begin lies past the end.
    const std::size_t count = std::min(gains_.size() - std::min(gains_.size(), begin), std::size_t(cellsOfPage));
    // Decided by all gains, not by those of the page, so a last page with 2 of 20 still has small
    // cells.
    const bool isNamed = gains_.size() <= namedCells;
    const std::size_t columns = isNamed ? 4 : 6;
    for (std::size_t i = 0; i < count; ++i) {
        if (i % columns == 0) {
            auto& row = rows->add<Arrange>(Arrange::Kind::Row);
            row.setGap(isNamed ? 10 : 6);
            row.setAlign(Align::Start);
        }
        cells_.push_back(&rows->children().back()->addChild(makeCell(gains_[begin + i], isNamed)));
        // Compared with the index in the whole list, so the mark is found on any page.
        if (std::int64_t(begin + i) == doubled_)
            markDoubled(*cells_.back());
    }
    paging->setVisible(pages() > 1);
    btn_before->setVisible(page_ > 0);
    btn_next->setVisible(page_ + 1 < pages());
    lab_page->setText(std::to_string(page_ + 1) + "/" + std::to_string(pages()));
    if (isSeen_[std::size_t(page_)])
        return;
    // Hidden until reveal fades them in one by one; a seen page has returned above with its cells
    // visible.
    for (Node* const cell : cells_)
        cell->setOpacity(0);
    settle();  // whoever is small when he gets his place stands beside it when he has grown
    if (opened_.empty())
        reveal(0);
    else
        shake();
}

void RewardWindow::shake()
{
    const auto turn = [](float degrees) { return rotateTo(40ms, degrees); };
    // The turns and the pause add up to 360 ms, so the chest is still again when it opens after
    // 380 ms.
    img_source->run(sequence(turn(4), turn(-4), turn(4), turn(0), delay(80ms), turn(6), turn(-6), turn(0)));
    revealing_ = run(sequence(delay(380ms), call([this] {
                                  open();
                                  reveal(0);
                              })));
}

void RewardWindow::open()
{
    // Both the end of the shaking and an impatient tap come here, and only the first of them may
    // open the chest.
    if (opened_.empty())
        return;
    // Swaps in the open picture and empties opened_ in one step, which makes later calls return
    // early.
    img_source->setPicture(std::exchange(opened_, {}));
    img_source->setRotation(0);
    playEffect(*img_source, "burst");
    constexpr Vec2 mouth{120, 130};
    Image& glow = img_source->add<Image>("fx_glow");
    glow.setSize({300, 190});
    glow.setPosition(mouth);
    glow.setTint(Color::hex(0xFFC860));
    glow.setBlend(Blend::Add);
    glow.run(forever(sequence(fadeTo(900ms, 0.45f), fadeTo(900ms, 0.75f))));
    img_source->add<Particles>("treasure").setPosition(mouth);
}

void RewardWindow::reveal(int cell)
{
    // Past the last cell the page counts as seen, and the next tap closes the window. A page
    // without cells gets here at once.
    if (cell == int(cells_.size())) {
        isSeen_[std::size_t(page_)] = true;
        return;
    }
    // It stays small until it has left chest and title behind, and its words wait for it below.
    Node& gain = *cells_[std::size_t(cell)];
    // Read before the cell is moved: this is the place the layout gave it, and the flight has to
    // end there.
    const Vec2 place = gain.position();
    // The middle of the picture is converted from world to row coordinates, because each row has
    // its own origin.
    gain.setPosition(gain.parent()->convertToNode(img_source->worldBox().middle()));
    gain.setScale(0.1f);
    gain.run(
        together(fadeIn(80ms), eased(ease::out, moveTo(220ms, place)), sequence(scaleTo(140ms, 0.35f), eased(ease::backOut, scaleTo(260ms, 1)))));
    for (const NodePtr<>& words : std::span(gain.children()).subspan(1)) {
        words->setOpacity(0);
        words->run(sequence(delay(260ms), fadeIn(160ms)));
    }
    // The first cell has its own sound. The last argument falls by 1 with each cell and stays at
    // -8 from the ninth on.
    functionCommon::playSoundDeffectEx(cell == 0 ? Sound::ShowGood : "show_more", false, -float(std::min(cell, 8)));
    // The next cell starts after a sixth of a second, while this one is still flying; 18 cells
    // take 3 seconds.
    revealing_ = run(sequence(delay(betweenCells), call([this, cell] { reveal(cell + 1); })));
}

void RewardWindow::closeCallBack()
{
    // While the page is still playing, the first tap opens the chest and shows all cells at once,
    // and only the next one closes.
    if (isSeen_[std::size_t(page_)])
        return remove();
    open();
    // Marked before showPage, which would otherwise start the show over.
    isSeen_[std::size_t(page_)] = true;
    showPage();
}

void RewardWindow::onCleanup()
{
    gViewEvent.dispatchEvent(event_item_notify_show_close{});
}

OfflineGainsWindow::OfflineGainsWindow(const std::vector<functionCommon::OfflineGain>& gains)
{
    Node& layout = addLayout(*this);
    // The castle's picture follows its level, and a level below 1 is taken as 1.
    layout.get<Image>("img_source")
        .setPicture(
            BuildLT::GetModelID(functionCommon::getBuildingType(Build_Cate::Build_Castle), std::max(functionCommon::getMainCityLv(), 1)) + "_large");
    layout.get<Label>("lab_title").setText(textOf("no_online_reward"));
    // All lines stand on one page, however many there are.
    layout.get("paging").setVisible(false);
    for (const auto& gain : gains) {
        Node& line = layout.get("rows").addChild(loadLayout("res_info_cell"));
        line.get<ItemIcon>("icon").setIconByOid(gain.resource);
        line.get<Label>("lab_resname").setText(DescriptionLT::GetName(gain.resource));
        line.get<Label>("lab_resnum").setText("+" + functionCommon::convertNumberToKEx(double(gain.count)));
        line.get<Label>("lab_limit").setText(textOf("res_on_limit"));
        line.get("lab_limit").setVisible(gain.isFull);
    }
    layout.get("close_view").onTap([this] { remove(); });
    layout.get<Button>("btn_sure").onTap([this] { remove(); });
    keep(gViewEvent.addBackSecondEventView([this] { remove(); }));
}
