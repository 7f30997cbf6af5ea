/*
 * Shows a small window about the seals of a hero, with a way to his skills and a box to silence
 * such windows. The event makes PopsUp ask for one; the function below takes the news from the
 * hero manager and returns nothing if there is none, if the hero has no seal or if the monitor tag
 * is off. While open, the window follows the number of seals owned.
 */
#include "app/controllers/hero/heroSkillUpLayer.h"

#include "app/component/events/HeroEvents.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/CheckBox.h"

namespace {

const PopsUp<event_open_hero_skill_layer> opens{[](const event_open_hero_skill_layer&) -> NodePtr<> {
    auto& heroes = heroMgr();
    // The news is taken before the tag is looked at, so this happens even while the windows are
    // silenced. A seal exists only if a hero does, so the one check on it covers both.
    const auto hero = heroes.takeSkillNews();
    const auto seal = hero ? HeroLT::GetHeroPieceIDbyObjectID(hero->ObjectID) : std::nullopt;
    if (!seal || !playerMgr().getmonitorTag())
        return nullptr;
    return std::make_unique<heroSkillUpLayer>(*hero, *seal);
}};

const ListedScreens heroSkillUp{[](ScreenList& list) {
    list.add<heroSkillUpLayer>("heroSkillUpLayer", [] { return std::make_unique<heroSkillUpLayer>(ObjectId{10000, 1}, 58000); });
}};

} // namespace

heroSkillUpLayer::heroSkillUpLayer(ObjectId hero, int seal) : WindowBase(textOf("heroskill_upgrade_title"))
{
    auto& player = playerMgr();
    setHero(hero.ObjectID);
    Node& layout = addToWindow(loadLayout("hero_skill_up"));
    layout.get<ItemIcon>("icon").setIconByOid(seal);
    const HeroItem* const item = heroMgr().GetHeroItemByID(hero);
    // Without an item for this hero, the name comes from the table by his kind.
    layout.get<Label>("lab_name").setText(item ? item->name() : DescriptionLT::GetName(hero.ObjectID));
    const auto showOwned = [&layout, &player, seal] {
        layout.get<Label>("lab_own").setText(
            textOf("pub_pice_number", {{"pice_number", functionCommon::convertkDecimalStyle(player.GetGoodsCount(seal))}}));
    };
    // The listener reports later changes, so the label is filled once by hand below. It refers to
    // the layout, and the window keeps both.
    keep(player.addObjectIDEventListener(seal, 0, showOwned));
    showOwned();
    auto& silent = layout.get<CheckBox>("check_silent");
    // The box means the opposite of the tag, hence the negation both ways. It is set before the
    // handler is connected, so that showing the state does not write it back.
    silent.setChecked(!player.getmonitorTag());
    keep(silent.changed().connect([](bool isChecked) { playerMgr().setmonitorTag(!isChecked); }));
    layout.get<Button>("btn_go").onTap([this, hero] {
        closeWindow();
        gNavigationController->pushNew<HeroPage>(HeroLine::Leader, hero, 0, HeroPage::Skills);
    });
    fitTo(layout.height());
}
