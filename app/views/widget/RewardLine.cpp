/*
 * Turns a list of gains into a row of icons with their counts. show() sorts and keeps the list,
 * fill() builds the children anew from it, and apply() fills again when a layout gives another
 * side or limit. reveal() animates the children that exist at that moment, so it belongs after
 * show(); a later fill() removes them.
 */
#include "app/views/widget/RewardLine.h"

#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// Runs during static initialisation, so that a layout can name the kind "rewards". The comma
// operator is there to give the constant a value.
const bool areRewardsKnown = (addKind<RewardLine>("rewards"), true);

constexpr float sideInLine = 50;
constexpr float sideWithAmount = 70;

// What a small icon wears, such as "5m", couldn't be read: it stands with the count.
std::string takeAmount(ItemIcon& icon, const std::string& count)
{
    // Read before it is hidden. "5m" and "3" become "5m×3"; if one of them is empty, the other
    // stands alone without the sign.
    const std::string amount = icon.shownText();
    icon.setAmountVisible(false);
    return amount.empty() || count.empty() ? amount + count : amount + "\u00D7" + count;
}

} // namespace

RewardLine::RewardLine(float side, int most) : side_(side), most_(most)
{
    setAlign(Align::Start);
    setGap(side_ < sideInLine ? 12 : 14);
}

void RewardLine::show(std::vector<Gain> gains)
{
    const auto same = [](const Gain& a, const Gain& b) { return a.objectid == b.objectid && a.count == b.count; };
    // The projection is true for gold, and std::greater puts true before false. Being stable, the
    // sort leaves the rest in the given order.
    std::ranges::stable_sort(gains, std::greater{}, [](const Gain& gain) { return gain.objectid == objectCateID::GOLD; });
    // Compared after sorting, as gains_ is kept sorted. The same list again leaves the children
    // alone, and with them an animation that is still running.
    if (std::ranges::equal(gains, gains_, same))
        return;
    gains_ = std::move(gains);
    fill();
}

void RewardLine::reveal(std::chrono::milliseconds after)
{
    for (const NodePtr<>& child : children())
        child->setAnchor({0.5f, 0.5f});
    settle();  // before they are larger
    for (const NodePtr<>& child : children()) {
        child->setOpacity(0.3f);  // what is to come is seen at once
        child->run(sequence(delay(after), together(fadeIn(120ms), sequence(scaleTo(90ms, 1.3f), eased(ease::backOut, scaleTo(220ms, 1))))));
        // A child takes 90 + 220 = 310 ms to grow and shrink, and the next starts after 180 ms, so
        // neighbours overlap. With `after` at 0 the third begins at 360 ms.
        after += 180ms;
    }
}

void RewardLine::fill()
{
    removeChildren();
    const bool isSmall = side_ < sideInLine;
    const std::string_view style = !countStyle_.empty() ? std::string_view{countStyle_} : isSmall ? "label.small" : "label.count";
    // The number takes the place of one icon: with most_ at 4, six gains give three icons and
    // "+3", while four gains all fit. With most_ at 1 and two gains there is just "+2".
    const bool isCut = most_ > 0 && gains_.size() > std::size_t(most_);
    const std::size_t shown = isCut ? std::size_t(most_ - 1) : gains_.size();
    for (const Gain& gain : std::span(gains_).first(shown)) {
        Arrange& place = add<Arrange>(isSmall ? Kind::Row : Kind::Column);
        place.setGap(isSmall ? 6 : 4);
        ItemIcon& icon = place.add<ItemIcon>(gain.objectid, side_);
        icon.setName("icon_" + std::to_string(gain.objectid));
        std::string count = gain.count == 1 ? std::string{} : functionCommon::convertNumberToK(double(gain.count));
        if (side_ < sideWithAmount)
            count = takeAmount(icon, count);
        if (!count.empty())
            applyStyle(place.add<Label>(count), style);
    }
    if (!isCut)
        return;
    Label& rest = add<Label>("+" + std::to_string(gains_.size() - shown));
    applyStyle(rest, style);
    rest.setName("lab_rest");
    rest.setSize({side_, side_});
    rest.setSwallows(true);
    rest.onTap([this] { functionCommon::addWidgetToCurWindow(MakerOf<AllGoodsWish>::make({gains_})); });
}

void RewardLine::apply(const Attributes& attributes)
{
    Arrange::apply(attributes);
    attributes.read("count_style", countStyle_);
    const bool isResized = attributes.read("side", side_);
    // The limit is read on the left of ||, since a true isResized there would skip the reading.
    if (attributes.read("most", most_) || isResized)
        fill();
}
