/*
 * Draws a growth step as a page: a scene above, a frame with scrolling content, and up to two
 * buttons at the foot. A redraw asks the tab functions again and replaces step_ with the answer.
 * refreshViewdata first measures the tabs in the same nodes that it draws with, then show() fills
 * them for the chosen tab; needed_ and textEnd_ carry the measurements over to the scene. Between
 * redraws a clock renews texts that tell a time. Once the step has been taken and can't be taken
 * again, a timer calls next_ to move on.
 */
#include "app/controllers/hero/StepPage.h"

#include "app/component/events/EquipEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/GrowthPages.h"
#include "app/controllers/hero/GrowthShow.h"
#include "app/controllers/hero/StepParts.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/Place.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>

#include <fmt/format.h>

namespace {

// Heights count from the top of the screen, so the sides at 124 begin 24 below the title bar.
// textEnd() relies on that difference.
constexpr float titleBar = 100;
constexpr float sideOfPicture = 140;
constexpr float edgesOfFrame = 32;
constexpr float besideSides = 36;
constexpr float aboveSides = 124;

// What lies below the frame: without buttons only some air.
float footOf(const Step& step)
{
    // Measuring and placing both use this value; if they differed, the frame would no longer fit
    // what measureTabs found.
    return step.ways.empty() ? 12 : 208;
}

void showChances(Node& column, const std::vector<Step::Chance>& chances)
{
    column.removeChildren();
    column.setVisible(!chances.empty());
    for (const Step::Chance& chance : chances) {
        Node& row = column.addChild(loadLayout("step_chance"));
        row.setName(fmt::format("chance_{}", chance.object));
        row.get<ItemIcon>("icon").setIconByOid(chance.object);
        row.get<Label>("lab_name").setText(chance.name);
        auto& text = row.get<Label>("lab_text");
        text.setText(chance.text);
        constexpr float aroundText = 44;
        // The height can be read only once the text is set. A text 80 high asks for 44 + 80 = 124,
        // while a short one leaves the row at the height of its layout.
        row.setHeight(std::max(row.height(), aroundText + text.height()));
    }
}

void showPrice(Node& panel, const Step::Way& way)
{
    // Currency 0 means that the way is free: the title then moves to the middle, and the old icon
    // and price stay untouched in the hidden panel.
    const bool hasPrice = way.currency != 0;
    panel.get("panel_price").setVisible(hasPrice);
    panel.get("lab_title")
        .setPlacement(hasPrice ? Placement{.left = 8, .right = 8, .top = 14} : Placement{.left = 8, .right = 8, .bottom = 5, .middleY = true});
    if (!hasPrice)
        return;
    panel.get<ItemIcon>("icon").setIconByOid(way.currency);
    auto& price = panel.get<Label>("lab_price");
    price.setText(functionCommon::convertkDecimalStyle(way.price));
    applyStyle(price, playerMgr().GetGoodsCount(way.currency) < way.price ? "word.missing" : "word.price");
}

} // namespace

StepPage::StepPage(std::string name, std::vector<Tab> tabs, int chosen) : tabs_(std::move(tabs)), chosen_(chosen)
{
    title = std::move(name);
    addChild(loadLayout("step_page"));
    // Looked up once and kept, because showWay renames the buttons to act_1 and act_2, after which
    // their layout path would no longer lead to them.
    buttons_[0] = &get<Button>("way_1/btn");
    buttons_[1] = &get<Button>("way_2/btn");
    // With a single tab bar_ stays null, and the code that places the bar or sets its notices
    // checks for that.
    if (tabs_.size() > 1) {
        std::vector<int> tags;
        std::vector<std::string> titles;
        for (const Tab& tab : tabs_) {
            // The tags run 0, 1, 2 and so equal the index in tabs_, which is what chosen_ holds.
            tags.push_back(static_cast<int>(tags.size()));
            titles.push_back(tab.title);
        }
        bar_ = &add<TabBar>(TabBarKind{.tags = std::move(tags), .drawsSelection = true});
        bar_->setPlacement({.left = 0, .right = 0, .top = 0});
        bar_->setTitle(titles, [this](int tab) { choose(tab); });
        bar_->switchTab(chosen_, TabBar::Quietly);
    }
}

void StepPage::setCorner(std::function<void()> callback)
{
    auto& button = get<Button>("btn_corner");
    button.setVisible(true);
    button.onTap(std::move(callback));
}

void StepPage::setSideWay(std::string_view picture, std::function<void()> callback)
{
    auto& button = get<Button>("btn_side");
    button.setVisible(true);
    button.get<Image>("img_side").setPicture(picture);
    button.onTap(std::move(callback));
}

void StepPage::viewDidLoad()
{
    redrawOn(heroMgr());
    redrawOn(equipCardMgr());
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    keep(screen().resized().connect([this] { redrawLater(); }));
    clock_ = scheduler().every(std::chrono::seconds{1}, [this] { tick(); });
    // Several of these pages may lie on the navigation stack and hear the same event. Only the one
    // on top opens the window, so one growth isn't shown twice.
    const auto isOnTop = [this] { return gNavigationController && gNavigationController->topViewController() == this; };
    keep(heroMgr().ROSE.connect([isOnTop](const HeroGrowth& growth) {
        if (isOnTop())
            openWindow<GrowthShow>(GrowthShow::of(growth));
    }));
    keep(gViewEvent.addEventListener<event_pve_equip_upgrade_success>([isOnTop](const event_pve_equip_upgrade_success& piece) {
        if (isOnTop())
            openWindow<GrowthShow>(GrowthShow::of(piece));
    }));
    refreshViewdata();
}

// Only the texts: what is under a finger stays.
void StepPage::tick()
{
    if (!step_ || !step_->ticks)
        return;
    // The fresh step is compared with step_ but doesn't replace it. The comparison below is
    // therefore with the last full drawing, not with the previous second.
    const std::optional<Step> now = tabs_.at(static_cast<std::size_t>(chosen_)).step();
    // With another number of ways the texts no longer match the panels on display, and a step that
    // has ended is left to show(), which closes the page.
    if (!now || now->ways.size() != step_->ways.size())
        return;
    // Whoever has waited long enough may go on.
    if (!std::ranges::equal(now->ways, step_->ways, {}, &Step::Way::isEnabled, &Step::Way::isEnabled))
        return refreshViewdata();
    for (std::size_t place = 0; place < now->ways.size(); ++place)
        get<Label>(place == 0 ? "way_1/lab_above" : "way_2/lab_above").setText(now->ways[place].above);
    showHint(*now);
}

// Draws without measuring again: needed_ and textEnd_ already cover the tabs, and that keeps the
// frame in its place while he switches.
void StepPage::choose(int tab)
{
    chosen_ = tab;
    leaving_.end();  // he has found something else to do here
    show();
}

void StepPage::refreshViewdata()
{
    // This order matters. showScene reads what is measured here, and measuring leaves the content
    // of the last tab in the nodes until show() overwrites it.
    measureTabs();
    show();
}

// The highest content counts, so that the tabs keep their place from one to the next.
void StepPage::measureTabs()
{
    // Starts from zero so that the frame can shrink again when a tab has lost content.
    needed_ = textEnd_ = 0;
    for (const Tab& tab : tabs_)
        if (const std::optional<Step> step = tab.step()) {
            showSides(*step);
            showContent(*step);
            settle();
            // A content 400 high with buttons needs 400 + 32 + 208 = 640. Another tab with 500 and
            // no buttons needs 500 + 32 + 12 = 544, so needed_ becomes 640.
            needed_ = std::max(needed_, get<ScrollView>("scroll").content().height() + edgesOfFrame + footOf(*step));
            textEnd_ = std::max(textEnd_, textEnd());
        }
}

// Gives the lowest edge of the visible texts beside the pictures, counted from the title bar down.
// A label's y is measured from the foot of its side: in a side 300 high, a label at y = 40 ends at
// 24 + 300 - 40 = 284. Empty labels and a hidden side don't count.
float StepPage::textEnd()
{
    float end = 0;
    for (const char* const side : {"side_now", "side_next"})
        for (const char* const line : {"lab_name", "lab_text"}) {
            const auto& label = get(side).get<Label>(line);
            if (get(side).isVisible() && !label.text().empty())
                end = std::max(end, aboveSides - titleBar + get(side).height() - label.box().y);
        }
    return end;
}

// Works from its argument and not from step_, because measureTabs passes the steps of the other
// tabs as well, and on the first run before step_ is set. Whatever changes the height of the
// scrolling content belongs in here, or the measurement misses it.
void StepPage::showContent(const Step& step)
{
    showFacts(step);
    showMaterials(step);
    showChances(get("chances"), step.chances);
    showPlaces(step);
    showJob(step);
    showHint(step);
}

void StepPage::show()
{
    step_ = tabs_.at(static_cast<std::size_t>(chosen_)).step();
    // Without a step there is nothing left to draw, so the page takes itself off the stack and
    // leaves the nodes as they are.
    if (!step_) {
        if (navigationController)
            navigationController->popViewControllerAnimated();
        return;
    }
    showSides(*step_);
    showContent(*step_);
    showNotices();

    // Both places are visited even if there is one way or none, so that a button from the previous
    // step is hidden.
    for (std::size_t place = 0; place < std::size(buttons_); ++place)
        showWay(static_cast<int>(place), place < step_->ways.size() ? &step_->ways[place] : nullptr);
    get("panel_bottom").setVisible(!step_->ways.empty());
    speaker = WhoSpeaks::smith;
    if (const int hero = step_->hero ? step_->hero : step_->wearer)
        speaker = "portrait_" + std::to_string(hero);
    // step.wearer decides which of these two places the frame; the other just hides its scene.
    // showWearer also moves the sides and the arrow that showSides has placed, so it has to come
    // later.
    showScene(*step_);
    showWearer(*step_);
    goOnWhenDone();
}

// Whoever looks after a hero goes from one marked thing to the next without the way back in between. What has just grown is
// seen first.
void StepPage::goOnWhenDone()
{
    static constexpr std::chrono::milliseconds toSeeIt{800}, pace{100};
    // The last way is the step itself. As long as it is enabled there is more to do here, whatever
    // another way offers.
    const bool canGoOnHere = !step_->ways.empty() && step_->ways.back().isEnabled;
    // hasActed_ is tested last on purpose: the exchange clears it only when the page is really
    // about to leave. While the step can still be repeated the flag stays set for a later redraw.
    if (canGoOnHere || !next_ || !std::exchange(hasActed_, false))
        return;
    leaving_ = scheduler().every(pace, [this, seen = Duration{}]() mutable {
        const bool isCovered = !gNavigationController || gNavigationController->topViewController() != this || gViewEvent.hasEventSecondListener();
        // Counts the time for which the page has been in view without a break. At 100 ms a turn,
        // the eighth uncovered turn reaches 800 ms; a window in between sets the count back to
        // zero.
        seen = isCovered ? Duration{} : seen + pace;
        if (seen < toSeeIt)
            return;
        next_();
        leaving_.end();
    });
}

void StepPage::showJob(const Step& step)
{
    Node& job = get("panel_job");
    job.setVisible(::isRunning(step.job));
    job.removeChildren();
    if (!::isRunning(step.job))
        return;
    auto& name = job.add<Label>(step.jobName);
    applyStyle(name, "label.heading");
    name.setPlacement({.left = 4, .top = 0});
    auto& bar = job.add<TimeLBSpeedUpAndCancelView>(TimeLoadingBarBase::Param{.timeInfo = step.job});
    bar.setPlacement({.left = 0, .right = 0, .bottom = 4});
    bar.setCancelTip(step.jobName + "\n" + textOf("cancel_PVPcraft_tip"));
}

// A tab whose own step can be taken says so.
void StepPage::showNotices()
{
    for (std::size_t tab = 0; bar_ && tab < tabs_.size(); ++tab) {
        // The chosen tab has just been asked by show(), so its answer is reused; the others are
        // asked afresh.
        const std::optional<Step> step = tab == static_cast<std::size_t>(chosen_) ? step_ : tabs_[tab].step();
        const Step::Way* const way = step && !step->ways.empty() ? &step->ways.back() : nullptr;
        const bool isReady = way && way->isEnabled && way->currency == 0 && way->style != "button_red";  // it neither costs nor ends anything
        bar_->setNotice(static_cast<int>(tab) + 1, isReady ? 1 : 0);
    }
}

void StepPage::showSides(const Step& step)
{
    // Beside a wearer both pictures must share the narrow glass, so they shrink to 140 * 0.8 =
    // 112.
    const float picture = step.wearer && step.next ? sideOfPicture * 0.8f : sideOfPicture;
    showSide(get("side_now"), step.now, picture);
    get("side_now").setPlacement(step.next ? Placement{.left = besideSides, .top = aboveSides} : Placement{.top = aboveSides, .middleX = true});
    get("side_next").setVisible(step.next.has_value());
    get("img_arrow").setVisible(step.next.has_value());
    if (step.next)
        showSide(get("side_next"), *step.next, picture);
}

// The smithy or the drill ground has what the frame leaves. Where the values need that room, only its sky is seen.
void StepPage::showScene(const Step& step)
{
    auto& scene = get<Place>("scene");
    for (const char* const part : {"scene", "shade_text", "shade_name"})
        get(part).setVisible(step.wearer == 0);
    if (step.wearer != 0)
        return;
    constexpr float gap = 8, tabs = 62, belowText = 16, people = 170, skyEnds = 600;
    const float aboveFrame = bar_ ? tabs : gap;
    // Example with tabs: a screen 1136 high and needed_ = 640 leave 1136 - 100 - 640 - 62 = 334.
    // If the texts end at 284, people would ask for 454 and are left out.
    const float free = screen().size().height - titleBar - needed_ - aboveFrame;
    const bool arePeopleSeen = free >= textEnd_ + people;
    // The texts win over the frame. If less is free than they take, the scene keeps its height and
    // the frame starts lower, with less room than needed_. In the example 334 exceeds 284 + 16 =
    // 300, so 334 stands.
    const float height = std::max(free, textEnd_ + belowText);
    scene.setHeight(height - (bar_ ? gap : 0));
    scene.setGround(step.hero ? "place_drill" : "place_smithy");
    scene.setUpper(arePeopleSeen ? 0 : skyEnds - height);
    scene.showPeople(step.hero && arePeopleSeen ? std::vector<Place::Person>{{.figure = std::to_string(step.hero), .foot = {320, 856}, .scale = 2.2f}}
                                                : std::vector<Place::Person>{});
    // Continues the example: 100 + 334 + 62 = 496, which leaves exactly the needed 640 below. The
    // tabs take the 62 directly above the frame.
    const float frame = titleBar + height + aboveFrame;
    if (bar_)
        bar_->setPlacement({.left = 0, .right = 0, .top = frame - tabs});
    get("panel_content").setPlacement({.left = 6, .right = 6, .top = frame, .bottom = footOf(step)});
}

// He has all the room that the page's content leaves, and his piece lies beside him on glass.
void StepPage::showWearer(const Step& step)
{
    get("scene").setVisible(step.wearer == 0);
    Node& scene = get("scene_wearer");
    scene.setVisible(step.wearer != 0);
    if (step.wearer == 0)
        return;
    constexpr float top = titleBar, gap = 8, edge = 12, low = 1050;
    const float bottom = footOf(step);
    const float height = screen().size().height, room = height - top - bottom - gap;
    const float least = height < low ? 270 : 340;
    // The content gets its own height, but never so much that the hero has less than least. On a
    // screen 1136 high with buttons, room is 1136 - 100 - 208 - 8 = 820: a content of 400 takes
    // 432 and leaves him 388, one of 600 is cut to 480 and scrolls.
    const float content = std::min(get<ScrollView>("scroll").content().height() + edgesOfFrame, room - least);
    get("panel_content").setPlacement({.left = 6, .right = 6, .bottom = bottom});
    get("panel_content").setHeight(content);
    scene.setHeight(room - content);

    scene.get<Image>("img_land").setPicture("hero_cell_race_bkg_" + std::to_string(HeroLT::GetHeroRace(step.wearer)));
    const float besidePiece = step.next ? 500 : 600;  // wider, and the glass would lie on his face
    functionCommon::showPortrait(scene.get<Image>("img_hero"), step.wearer, {besidePiece, scene.height() - 16});

    // The button above the glass stands beside it where the scene is too low for both.
    constexpr float belowButton = 88;
    Node& glass = scene.get("panel_piece");
    glass.setWidth(step.next ? 320 : 216);
    const float free = scene.height() - glass.height() - gap;
    // The glass hangs at two fifths of the free height, but not above the corner button's foot
    // unless it would otherwise leave the scene. With free = 160 it lies at 88, below the button;
    // with free = 72 it lies at 72, and the button moves to its left.
    const float above = std::min(std::max(belowButton, free * 0.4f), free);
    glass.setPlacement({.right = edge, .top = above});
    get("btn_corner").setPlacement({.right = above < belowButton ? edge + glass.width() + gap : edge, .top = top + 14});
    auto& name = scene.get<Label>("lab_wearer");
    name.setText(DescriptionLT::GetName(step.wearer));
    name.setPlacement({.left = 20, .right = edge + glass.width() + gap, .bottom = 14});

    // The sides are placed in the page and not in the glass, hence top and edge in these sums. A
    // glass 320 wide gives two sides of (320 - 8) / 2 = 156; one of 216 gives a single side of
    // 208.
    const float inset = 4, side = (glass.width() - 2 * inset) / (step.next ? 2 : 1), line = top + above + edge;
    for (Node* const each : {&get("side_now"), &get("side_next")})
        each->setWidth(side);
    get("side_next").setPlacement({.right = edge + inset, .top = line});
    get("side_now").setPlacement({.right = edge + inset + (step.next ? side : 0), .top = line});
    Node& arrow = get("img_arrow");
    arrow.setSize({30, 30});
    // Puts the middle of the arrow on the line between the two sides: 12 + 4 + 156 - 15 = 157 from
    // the right, and half its width more is 172, where side_now begins.
    arrow.setPlacement({.right = edge + inset + side - arrow.width() / 2, .top = line + (sideOfPicture - arrow.height()) / 2});
}

void StepPage::showPlaces(const Step& step)
{
    get("heading_places").setVisible(step.toFind != 0);
    Node& places = get("places");
    places.setVisible(step.toFind != 0);
    if (step.toFind == 0)
        return;
    get<Label>("heading_places/lab_title").setText(textOf("get_equip_path_tip"));
    growthPages::showPlaces(places, step.toFind);
}

void StepPage::showSide(Node& panel, const Step::Side& side, float picture)
{
    Node& place = panel.get("place");
    place.removeChildren();
    auto& cell = place.add<PveEquipCell>(side.cell, picture);
    cell.setPlacement({.middleX = true, .middleY = true});
    if (ItemLibClassify::GetCateIDOID(side.cell.objectID.ObjectID) == objectCateID::HERO)
        cell.showStarPanel();
    panel.get<Label>("lab_name").setText(side.name);
    panel.get<Label>("lab_text").setText(side.text);
}

void StepPage::showFacts(const Step& step)
{
    constexpr float edges = 28;
    Node& facts = get("facts");
    // The column is filled first, since the panel takes its height from it.
    showFacts(facts, step.facts);
    Node& panel = get("panel_facts");
    panel.setVisible(!step.facts.empty());
    panel.setHeight(edges + facts.height());
}

void StepPage::showFacts(Node& column, const std::vector<Step::Fact>& facts)
{
    column.removeChildren();
    for (const Step::Fact& fact : facts) {
        Node& row = column.addChild(loadLayout("step_fact"));
        row.get<Label>("lab_name").setText(fact.name);
        row.get<Label>("lab_now").setText(fact.now);
        auto& gain = row.get<Label>("lab_gain");
        gain.setText(fact.gain);
        // The rows are newly loaded, so a gain keeps the style of the layout and only a loss has
        // to change it.
        if (fact.isLoss)
            applyStyle(gain, "label.loss");
        gain.setVisible(!fact.gain.empty());
    }
}

void StepPage::showMaterials(const Step& step)
{
    constexpr float low = 1000;  // there the numbers below the materials need its room
    get("heading").setVisible(!step.heading.empty() && screen().size().height >= low);
    get<Label>("heading/lab_title").setText(step.heading);
    Node& materials = get("materials");
    materials.removeChildren();
    materials.setVisible(!step.materials.empty());
    for (const auto& [material, amount] : step.materials) {
        Node& shown = materials.addChild(loadLayout("step_material"));
        shown.setName(fmt::format("material_{}", material));
        auto& icon = shown.get<ItemIcon>("icon");
        icon.setIconByOid(material);
        // Captures the id by value, because the step that holds the materials may be gone by the
        // time of the tap.
        icon.setTouchEventCallback([tapped = material] { stepParts::findMore(tapped); });
        auto& label = shown.get<Label>("lab_amount");
        label.setText(functionCommon::convertNumberToK(static_cast<double>(amount.owned)) + " / " +
                      functionCommon::convertNumberToK(static_cast<double>(amount.needed)));
        applyStyle(label, amount.owned < amount.needed ? "label.missing" : "label.enough");
    }
}

// Why a button is grey stands above it, where low displays show it, too.
void StepPage::showHint(const Step& step)
{
    // The hint goes to one of two labels. A reason for a grey button stands above it; a plain
    // hint, or a lack on a page without buttons, goes into the content. Both labels are set on
    // each call, so the text can't remain in the other.
    const bool isReason = step.isHintMissing && !step.ways.empty();
    get<Label>("lab_lack").setText(isReason ? step.hint : "");
    auto& hint = get<Label>("lab_hint");
    hint.setVisible(!isReason && !step.hint.empty());
    hint.setText(step.hint);
    applyStyle(hint, step.isHintMissing ? "label.missing" : "label.secondary");
}

// The pointer must lead into step_->ways, as its address is compared with the last element to tell
// the step itself from another way to it.
void StepPage::showWay(int place, const Step::Way* way)
{
    Node& panel = get(place == 0 ? "way_1" : "way_2");
    panel.setVisible(way != nullptr);
    if (!way)
        return;
    panel.get<Label>("lab_above").setText(way->above);
    Button& button = *buttons_[place];
    // Named by role, not by place: a single way is act_1 in the first panel, but of two ways the
    // first is act_2 and the second act_1.
    button.setName(way == &step_->ways.back() ? "act_1" : "act_2");
    functionCommon::setButtonLook(button, way->style);
    applyStyle(button, way->style == "button_green" ? "button.asked" : "button.beside");
    button.setEnabled(way->isEnabled);
    Node& remedy = panel.get("remedy");
    remedy.setVisible(!way->isEnabled && way->currency == 0 && step_->isHintMissing && step_->remedy);
    remedy.onTap(step_->remedy);
    // The action and the flag are copied, because a redraw replaces step_ and would leave the
    // pointer dangling. hasActed_ is set before the action runs, so that a redraw it causes
    // already sees it; the other way never sets it.
    button.onTap([this, run = way->run, isStep = way == &step_->ways.back()] {
        hasActed_ = hasActed_ || isStep;
        run();
    });
    functionCommon::setTapSound(button, way->sound);
    panel.get<Label>("lab_title").setText(way->title);
    // A way that opens a window passes no price here, since that window takes it, while showPrice
    // below still shows the amount.
    functionCommon::setPrice(button, way->currency, way->opensWindow ? 0 : way->price);
    showPrice(panel, *way);
}
