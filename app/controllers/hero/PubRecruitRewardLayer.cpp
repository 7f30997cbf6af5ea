/*
 * Takes the pending gains from itemCenter() and shows them: heroes are greeted one at a time, then
 * a RewardWindow lists what was gained, and without a hero that window opens at once. The layer
 * queues the hero ids when it is built, and goOn() takes one off per call, whether the call comes
 * from the constructor, a tap, the back event or btnCloseCheck(). gains_ has to stay whole until
 * the queue is empty, because the last call hands it on.
 */
#include "app/controllers/hero/PubRecruitRewardLayer.h"

#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemCenter.h"
#include "app/util/Keys.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/bag/RewardWindow.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/hero/HeroTexts.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <fmt/core.h>

namespace {

using namespace std::chrono_literals;

const ListedScreens pubRecruitReward{[](ScreenList& list) {
    list.add<PubRecruitRewardLayer>("PubRecruitRewardLayer", [] {
        return std::make_unique<PubRecruitRewardLayer>(std::vector<Gain>{{10012, 1}, {58003, 4}}, textOf("pub_recruit_success"));
    });
}};

bool isHero(const Gain& gain)
{
    return ItemLibClassify::GetCateIDOID(gain.objectid) == objectCateID::HERO;
}

} // namespace

// Nothing opens when the list is empty, or when it held nothing but POWER.
void showNewHeroes(const std::string& text)
{
    std::vector<Gain> gains = itemCenter().getPubRewardList();
    std::erase_if(gains, [](const Gain& gain) { return gain.objectid == objectCateID::POWER; });  // comes with him
    if (gains.empty())
        return;
    if (std::ranges::any_of(gains, isHero))
        functionCommon::addWidgetToCurWindow(std::make_unique<PubRecruitRewardLayer>(std::move(gains), text), SceneOrder::Order_Popup);
    else
        functionCommon::addWidgetToCurWindow(std::make_unique<RewardWindow>(std::move(gains)), SceneOrder::Order_Popup);
}

PubRecruitRewardLayer::PubRecruitRewardLayer(std::vector<Gain> gains, std::string text) : gains_(std::move(gains)), text_(std::move(text))
{
    // Reads the member, since the parameter gains has already been moved from.
    for (const Gain& gain : gains_)
        if (isHero(gain))
            heroes_.push_back(gain.objectid);
    // goOn() takes from the back, so gains A, B are queued as B, A and A is greeted first.
    std::ranges::reverse(heroes_);
    addChild(loadLayout("hero_joins"));
    get("ground").onTap([this] { goOn(); });
    functionCommon::tapOnReturn(*this, [this] { return &get("ground"); });
    keep(gViewEvent.addBackSecondEventView([this] { goOn(); }));
    goOn();
}

// Whoever has come steps forward by himself.
void PubRecruitRewardLayer::goOn()
{
    if (heroes_.empty()) {
        // One hero with four items opens the RewardWindow with the full list, the hero included;
        // two heroes and nothing else just close the layer.
        if (!std::ranges::all_of(gains_, isHero))  // else everything has been seen
            functionCommon::addWidgetToCurWindow(std::make_unique<RewardWindow>(std::move(gains_)), SceneOrder::Order_Popup);
        remove();
        return;
    }
    const int hero = heroes_.back();
    heroes_.pop_back();
    auto& picture = get<Image>("img_hero");
    functionCommon::showPortrait(picture, hero, {560, 620});
    picture.setScale(0.4f);
    // The same picture node serves all the heroes, so size and opacity are set back before the
    // next one grows and fades in.
    picture.setOpacity(0);
    picture.run(together(scaleTo(350ms, 1), fadeIn(250ms)));
    functionCommon::playSoundDeffect(Sound::Victory);
    // The id is captured by value, because this runs 900 ms later, when goOn() has long returned.
    picture.run(sequence(delay(900ms), call([hero] { functionCommon::playSoundDeffect(fmt::format("{}{}", SoundFile::Hero_Voice, hero)); })));
    // Takes away the figure of the hero before; at the first greeting there is none.
    if (figure_)
        figure_->remove();
    figure_ = NodeRef<>(picture.parent()->add<Node>());
    figure_->setOrder(picture.order() + 1);
    constexpr float aside = 210;  // beside the portrait, not before it
    figure_->setPlacement({.left = aside, .bottom = 0, .middleX = true});
    functionCommon::showHero3D(*figure_.get(), {.ObjectID = hero, .scale = 2});
    get<Label>("lab_text").setText(text_);
    get<Label>("lab_name").setText(DescriptionLT::GetName(hero));
    get<Label>("lab_tip").setText(DescriptionLT::GetTip(hero));
    get<Label>("lab_nature").setText(heroTexts::nature(hero));
}
