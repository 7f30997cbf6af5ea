/*
 * Covers the window with a loading screen that swallows touches and shows a title, a random tip
 * and a progress bar. The first start builds the screen and later ones only update it, until stop
 * takes it away. One shared reference holds it and nothing counts the starts, so a single stop
 * ends them all.
 */
#include "app/views/overlay/LoadingIndicatorLayer.h"

#include "app/config/Text.h"
#include "app/util/Windows.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <fmt/format.h>
#include <random>

namespace {

std::string anyTip()
{
    static std::mt19937 random{std::random_device{}()};
    // Tries load_tip_1, load_tip_2 and so on until one has no text, so the numbers must run
    // without a gap: with 1, 2 and 4 the count is 2, and tip 4 never appears.
    int count = 0;
    while (hasText(fmt::format("load_tip_{}", count + 1)))
        ++count;
    // The distribution needs an upper end no lower than 1, even when no tip was found.
    const int tip = std::uniform_int_distribution{1, std::max(count, 1)}(random);
    return textOf(fmt::format("load_tip_{}", tip));
}

class LoadingScreen final : public Node {
public:
    LoadingScreen()
    {
        setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        setTouchable(true);
        setSwallows(true);
        Node& layout = addChild(loadLayout("deng_dai_jie_mian"));
        bindNodes(layout, {{"img_background", img_background},
                           {"lab_title", lab_title},
                           {"lab_tips", lab_tips},
                           {"progressbar", progressbar},
                           {"LoadingEffect", LoadingEffect}});
        lab_tips->setText(anyTip());
    }

    // A field left unset keeps what the screen shows now, so a caller can raise the percentage
    // without repeating the title.
    void setParams(const LoadingIndicatorLayer::Params& params)
    {
        if (params.text)
            lab_title->setText(*params.text);
        if (params.withbackground)
            img_background->setVisible(*params.withbackground);
        if (params.showtips)
            lab_tips->setVisible(*params.showtips);
        if (params.loadPercent)
            showPercent(*params.loadPercent);
    }

private:
    // Sparks fly where the bar grows.
    void showPercent(int percent)
    {
        progressbar->setVisible(true);
        progressbar->setPercent(static_cast<float>(percent));
        LoadingEffect->setVisible(percent > 0 && percent < 100);
        // On a bar 400 wide, 25 percent puts the sparks at 100.
        LoadingEffect->setPlacement({.left = progressbar->width() * static_cast<float>(percent) / 100, .middleY = true});
    }

    Node* img_background = nullptr;
    Label* lab_title = nullptr;
    Label* lab_tips = nullptr;
    ProgressBar* progressbar = nullptr;
    Node* LoadingEffect = nullptr;
};

NodeRef<LoadingScreen> shownLoading;

} // namespace

void LoadingIndicatorLayer::start(const Params& params)
{
    if (!shownLoading)
        shownLoading = NodeRef<LoadingScreen>(functionCommon::addWidgetToCurWindow(std::make_unique<LoadingScreen>(), SceneOrder::Order_Loading));
    shownLoading->setParams(params);
}

void LoadingIndicatorLayer::stop()
{
    // Without a screen this does nothing. The reference is emptied before the removal, so the next
    // start builds a new screen with a new tip.
    if (const NodeRef<LoadingScreen> shown = std::exchange(shownLoading, {}))
        shown->remove();
}

bool LoadingIndicatorLayer::isShown()
{
    return static_cast<bool>(shownLoading);
}
