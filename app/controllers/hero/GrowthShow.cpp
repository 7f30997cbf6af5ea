/*
 * Builds the window that shows what a hero or a piece has gained by growing. The overloads of
 * GrowthShow::of turn a record of growth into one Growth: a cell before and after, rows of values,
 * new skills and whether there is something to learn. The constructor keeps it in growth_, from
 * which initLayer draws the banner and showNextAfterPropertyInfo the skills and the button below
 * the values. Waiting hero growths come in through the maker, finished pieces through an event
 * listener, and samples for the list of screens from the player's first hero.
 */
#include "app/controllers/hero/GrowthShow.h"

#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/controllers/hero/HeroEntries.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/controllers/hero/StepPage.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/hero/HeroTexts.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"

#include <cmath>

namespace {

const MakerOf<HeroUpWish> maker{[](const HeroUpWish&) -> NodePtr<> {
    const HeroGrowth* const first = heroMgr().GetFristHeroUpInfo();
    if (!first)
        return nullptr;
    // Copied before the entry is removed, since the pointer must not be used after that. Each call
    // takes one entry, and null says that none is waiting.
    const HeroGrowth growth = *first;
    heroMgr().RemoveFristHeroUpInfo();
    return std::make_unique<GrowthShow>(GrowthShow::of(growth));
}};

// What the first hero of the trials has won since he came.
std::unique_ptr<GrowthShow> example(HeroLine line)
{
    // With no hero on this line a bare sample of hero 10000 stands in. Otherwise a copy of the
    // first hero's data is set back to level 1 without skill points. Layer, star and live skills
    // stay as they are, so the sample shows a gain in level and not a new layer or star.
    const auto& all = heroMgr().GetSelfHeroItemListByType(line);
    if (all.empty())
        return std::make_unique<GrowthShow>(
            GrowthShow::Growth{.lv = 2, .before = {.objectID = {10000, 0}}, .after = {.objectID = {10000, 0}}, .hero = 10000});
    tutorial::HeroData before = all.front()->data();
    before.mutable_baseproperty()->set_pvelv(1);
    before.mutable_baseproperty()->set_lv(1);
    before.mutable_skilllist()->set_skillpoint(0);
    return std::make_unique<GrowthShow>(GrowthShow::of(HeroGrowth{line, all.front()->id(), before}));
}

const ListedScreens growthShow{[](ScreenList& list) {
    list.add<GrowthShow>("PVEHeroUpgradeSuccessLayer", [] { return example(HeroLine::Trials); });
    for (const char* const name : {"PVPHeroUpgradeLayer", "HeroUpLayer"})
        list.add<GrowthShow>(name, [] { return example(HeroLine::Leader); });
    list.add<GrowthShow>("PVPEquipUpgradeLayer", [] {
        return std::make_unique<GrowthShow>(GrowthShow::of(event_upgrade_pvpequip_back{{1001000, 1}, {1001000, 1}, Colors::WHITE, Colors::GREEN}));
    });
}};

// The smith takes hours: his work is shown to whoever waits on the page of a piece, and to all others in the city.
const bool showsPieces = [] {
    // The listener keeps the queue by reference, so the queue must outlive it. An open StepPage
    // gets the window at once; anything else on top, or nothing, sends it to the queue.
    popupStarters().push_back([](PopupQueue& queue) {
        return gViewEvent.addEventListener<event_upgrade_pvpequip_back>([&queue](const event_upgrade_pvpequip_back& piece) {
            if (gNavigationController && dynamic_cast<StepPage*>(gNavigationController->topViewController()))
                openWindow<GrowthShow>(GrowthShow::of(piece));
            else
                queue.add([piece] { return std::make_unique<GrowthShow>(GrowthShow::of(piece)); });
        });
    });
    // The value itself means nothing: initialising the constant is what runs the registration at
    // start-up.
    return true;
}();

void addValue(GrowthShow::Growth& growth, const std::string& name, double now, double then)
{
    // Adds a row only if the whole number rises: 10.2 to 10.9 adds none, 10.9 to 11.0 does. The
    // row keeps the unrounded values.
    if (std::floor(then) > std::floor(now))
        growth.rows.push_back({.key = name, .value1 = now, .value2 = then});
}

} // namespace

// The base is initialised before growth_, so kind and lv are read here while the parameter is
// still whole; the move comes after.
GrowthShow::GrowthShow(Growth growth) : BaseUpgradeLayer({.layerType = growth.kind, .showLv = growth.lv}), growth_(std::move(growth))
{
    // Called from the body, when growth_ is filled and the overrides of this class can be reached;
    // in the base constructor neither would hold.
    start();
}

// Only the state before is stored in the record. The state after is read from the hero as he is
// now, so growth that came later is counted too.
GrowthShow::Growth GrowthShow::of(const HeroGrowth& growth)
{
    const HeroItem& hero = *heroMgr().GetHeroItemByID(growth.hero);
    const auto& was = growth.before.baseproperty();
    const auto& is = hero.data().baseproperty();
    const bool isLeader = growth.line == HeroLine::Leader;
    Growth shown{.hero = hero.GetObjectID()};
    if (isLeader) {
        shown.lv = is.lv();
        shown.before = {.objectID = hero.id(), .lv = was.lv(), .isPvp = true};
        shown.after = {.objectID = hero.id(), .lv = is.lv(), .isPvp = true};
        addValue(shown, textOf("hero_btn_title_4"), growth.before.skilllist().skillpoint(), hero.data().skilllist().skillpoint());
        // Slots past the old count are the new ones: with 2 before and 4 now, indices 2 and 3 are
        // shown. A changed skill in an older slot is not.
        const auto& live = hero.data().liveskillsoltdatalist();
        for (int slot = growth.before.liveskillsoltdatalist_size(); slot < live.size(); ++slot)
            shown.skills.push_back({live[slot].skilldata().skillid(), heroTexts::rolled(live[slot].skilldata())});
        shown.canLearn = hero.data().skilllist().skillpoint() > 0;
        return shown;
    }
    // The order decides when several things rose: star 1 to 2 together with layer 3 to 4 counts as
    // Transcended.
    shown.kind = is.pvestar() > was.pvestar()     ? UpgradeType::Transcended
                 : is.pvelayer() > was.pvelayer() ? UpgradeType::Evolved
                                                  : UpgradeType::Upgraded;
    if (shown.kind == UpgradeType::Upgraded)
        shown.lv = is.pvelv();
    shown.before = {.objectID = hero.id(), .layer = was.pvelayer(), .lv = was.pvelv(), .pveStar = was.pvestar()};
    shown.after = {.objectID = hero.id(), .layer = is.pvelayer(), .lv = is.pvelv(), .pveStar = is.pvestar()};
    if (shown.kind == UpgradeType::Transcended) {
        const auto* const old = HeroLT::GetPveStarInfo(shown.hero, was.pvestar());
        const auto* const star = HeroLT::GetPveStarInfo(shown.hero, is.pvestar());
        // This assignment replaces all rows, so it has to come before addValue appends to them.
        // The one-digit keys are turned into names by getLabDes.
        if (old && star)
            shown.rows = {{.key = "2", .value1 = old->ArmorUp, .value2 = star->ArmorUp},
                          {.key = "3", .value1 = old->FireUp, .value2 = star->FireUp},
                          {.key = "4", .value1 = old->TechUp, .value2 = star->TechUp}};
    }
    const auto now = hero.figures();
    // Only level, layer and star are put back. All other figures are the same on both sides, so
    // the difference comes from these three alone.
    auto before = now;
    before.lv = was.pvelv();
    before.layer = was.pvelayer();
    before.star = was.pvestar();
    addValue(shown, DescriptionLT::GetName(objectCateID::POWER), HeroPower::power(before), HeroPower::power(now));
    for (const int id : {HeroProperty::P_MaxHP, HeroProperty::P_PhyAtk, HeroProperty::P_EnergyAtk, HeroProperty::P_PhyDef, HeroProperty::P_EnergyDef})
        addValue(shown, heroTexts::property(id), HeroPower::property(before, id), HeroPower::property(now, id));
    // Only the first skill that the new layer opens is shown; an empty list adds none.
    if (shown.kind == UpgradeType::Evolved)
        if (const auto& opened = HeroLT::GetPveUpgradeLayerUnlockSkill(hero.GetObjectID(), is.pvelayer()); !opened.empty())
            shown.skills.push_back({opened.front(), heroTexts::trialSkill(opened.front(), 1)});
    shown.canLearn = shown.kind == UpgradeType::Upgraded && heroEntries::ready(heroEntries::of(hero, HeroLine::Trials, HeroPage::Skills)) > 0;
    return shown;
}

GrowthShow::Growth GrowthShow::of(const event_upgrade_pvpequip_back& piece)
{
    const auto cellOf = [](ObjectId id, int colour) {
        const auto* const row = EquipGemLT::GetHeroPVPEquipLv(id.ObjectID);
        return PveEquipCell::Cell{.objectID = id, .layer = colour, .lv = row ? row->Lv : 1};
    };
    Growth shown{.kind = piece.newLayer > piece.oldLayer ? UpgradeType::Evolved : UpgradeType::Upgraded,
                 .before = cellOf(piece.oldEquipID, piece.oldLayer),
                 .after = cellOf(piece.newEquipID, piece.newLayer)};
    const auto record = equipCardMgr().followed(piece.newEquipID.PrivateID);
    // The polished values are kept in a local because own points into them until the properties
    // are worked out. Without a record own is null.
    const auto polished = record ? std::optional(EquipCardMgr::polished(*record)) : std::nullopt;
    const OwnedEquipProperty* const own = polished ? &*polished : nullptr;
    const PairList after = EquipGemLT::GetPvPEquipProperty(piece.newEquipID.ObjectID, piece.newLayer, own).value_or(PairList{});
    // The old values are derived backwards from the new ones. Unlike with addValue, each property
    // of the new piece gets a row, even if it did not rise.
    const PairList before =
        EquipGemLogic::carriedOver(after, {piece.newEquipID.ObjectID, piece.newLayer}, {piece.oldEquipID.ObjectID, piece.oldLayer});
    for (const Pair& property : after)
        shown.rows.push_back(
            {.key = heroTexts::addition(property.key), .value1 = before.value(property.key), .value2 = property.value, .isPercent = true});
    return shown;
}

GrowthShow::Growth GrowthShow::of(const event_pve_equip_upgrade_success& piece)
{
    const auto record = equipCardMgr().GetEquipInfo(piece.equipID);
    const int kind = piece.equipID.ObjectID;
    // The record already holds the new layer, so the old one is taken as one less. Without a
    // record the layer is one above NEW_WHITE, which makes the old one NEW_WHITE.
    const int layer = record ? record->equiplayer() : ObjectNewColor::NEW_WHITE + 1;
    Growth shown{.kind = UpgradeType::Evolved,
                 .before = {.objectID = piece.equipID, .layer = layer - 1},
                 .after = {.objectID = piece.equipID, .layer = layer}};
    for (const int id : HeroPower::propertiesOf({kind, layer}))
        addValue(shown, heroTexts::property(id), HeroPower::pieceProperty({kind, layer - 1}, id), HeroPower::pieceProperty({kind, layer}, id));
    return shown;
}

// What a hero gains with every level has a number of its own.
std::string GrowthShow::getLabDes(const Row& row) const
{
    // Keys of a single byte, such as "2", are numbers for the base class to name; longer ones are
    // finished text. A ready name must therefore be longer than one byte.
    return row.key.size() == 1 ? BaseUpgradeLayer::getLabDes(row) : row.key;
}

void GrowthShow::initLayer()
{
    BaseUpgradeLayer::initLayer();
    // Zero marks a piece, as the overloads for pieces set no hero. Its banner is 168 + 28 = 196
    // high, and the portrait is left out.
    if (growth_.hero == 0) {
        constexpr float side = 168, belowPlate = 28;
        get("panel_banner").setHeight(side + belowPlate);
        get("panel_banner").add<PveEquipCell>(growth_.after, side).setPlacement({.top = 0, .middleX = true});
        return;
    }
    if (growth_.kind == UpgradeType::Evolved)
        get<Label>("lab_title").setText(textOf("hero_rank_raised"));  // only pieces are refined
    constexpr float low = 1000;  // there a new skill needs the room
    // For a leader, points to spend do not count here, only new skills. With a new skill a screen
    // 960 high gets a banner of 250, one of 1000 or more keeps 330.
    const bool hasMore = !growth_.skills.empty() || (growth_.canLearn && !growth_.before.isPvp);
    const float height = hasMore && screen().size().height < low ? 250 : 330;
    Node& banner = get("panel_banner");
    banner.setHeight(height);
    auto& picture = banner.add<Image>();
    functionCommon::showPortrait(picture, growth_.hero, {banner.width(), height});
    picture.setPlacement({.bottom = 0, .middleX = true});
}

void GrowthShow::showNextAfterPropertyInfo()
{
    for (const Growth::Skill& skill : growth_.skills) {
        constexpr float side = 84;
        Node& line = panel_more->addChild(loadLayout("hero_new_skill"));
        line.get("place")
            .add<PveEquipCell>(PveEquipCell::Cell{.objectID = {skill.id, 0}, .layer = Colors::PURPLE}, side)
            .setPlacement({.middleX = true, .middleY = true});
        line.get<Label>("lab_name").setText(DescriptionLT::GetName(skill.id));
        line.get<Label>("lab_text").setText(skill.text);
    }
    if (growth_.canLearn)
        panel_more->addChild(loadLayout("hero_spend_points")).get<Button>("btn_look").onTap([this] {
            // Both values are copied before closeWindow, since growth_ belongs to the window being
            // closed. The cell has the full id of this very hero, while growth_.hero has only a
            // plain number.
            const ObjectId hero = growth_.after.objectID;
            const HeroLine line = growth_.after.isPvp ? HeroLine::Leader : HeroLine::Trials;
            closeWindow();
            openLearning(hero, line);
        });
    refreshTip();
}
