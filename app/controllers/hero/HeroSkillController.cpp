#include "app/controllers/hero/HeroSkillController.h"

#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineHero.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/hero/GrowthPages.h"
#include "app/logic/hero/HeroLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/technology/TechContentView.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

constexpr float aboveTree = 74;
constexpr float belowTree = 116;

template <int post>
std::unique_ptr<HeroSkillController> treeOf()
{
    const auto& all = heroMgr().GetSelfHeroItemListByType(HeroLine::Leader);
    return std::make_unique<HeroSkillController>(all.empty() ? ObjectId{} : all.front()->id(), post);
}

const ListedScreens heroSkill{[](ScreenList& list) {
    list.add<HeroSkillController>("HeroSkillController", treeOf<0>);
    list.add<HeroSkillController>("CommanderTechViewController", treeOf<City_Position::Commander>);
    list.add<HeroSkillController>("AedilesTechViewController", treeOf<City_Position::Aediles>);
    list.add<HeroSkillController>("VindicatorTechViewController", treeOf<City_Position::Vindicator>);
}};

// May it be learned, as soon as there are points?
bool isOpen(const HeroItem& hero, int skill)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city && GeneralLogic::CheckCond(HeroLogic::Means{*city, hero.data()}, HeroLT::GetUnlockCond(skill, 0)).met;
}

bool mayLearn(const HeroItem& hero, int skill)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city && HeroLogic::mayGrow(hero.data()) && HeroLogic::isMet({*city, hero.data()}, HeroLogic::nextTreeSkill(hero.data(), skill));
}

} // namespace

const std::vector<SkillTree>& skillTrees()
{
    static const std::vector<SkillTree> trees{
        {City_Position::Commander,
         "hero_skill_type_atk",
         "tech_commander_tip",
         "tech_jiang_jun",
         {53040, 53041, 53042, 53043, 53044, 53025, 53045, 53046, 53047, 53048, 53049, 53030, 53050, 53051, 53052}},
        {City_Position::Aediles, "hero_skill_type_res", "tech_aediles_tip", "tech_cheng_xiang", {53001, 53002, 53003, 53004, 53005, 53006, 53007,
                                                                                                 53008, 53009, 53010, 53011, 53012, 53013, 53014,
                                                                                                 53015, 53021, 53023, 53029, 53022, 53024, 53028}},
        {City_Position::Vindicator, "skill_tree_wall", "tech_vindicator_tip", "tech_shou_wei", {53020, 53026, 53027, 53031}}};
    return trees;
}

HeroSkillController::HeroSkillController(ObjectId hero, int post) : hero_(hero), post_(post)
{
    speaker = "portrait_" + std::to_string(hero.ObjectID);
    const HeroItem* const item = heroMgr().GetHeroItemByID(hero_);
    if (post_ == City_Position::Civilian && item)
        post_ = item->post();
    if (post_ == City_Position::Civilian)
        post_ = City_Position::Commander;
    title = item ? item->name() : textOf("hero_btn_title_4");
    addChild(loadLayout("layer_skill_point"), 1);
    if (item)
        get("place")
            .add<PveEquipCell>(PveEquipCell::Cell{.objectID = hero_, .lv = item->lv(HeroLine::Leader)}, 76.0f)
            .setPlacement({.middleX = true, .middleY = true});
    get<Button>("btn_reset").onTap([this] { forget(); });
    tabs_ = &add<TabBar>(TabBarKind{.tags = {City_Position::Commander, City_Position::Aediles, City_Position::Vindicator}, .drawsSelection = true});
    tabs_->setOrder(2);
    std::vector<std::string> titles;
    for (const SkillTree& tree : skillTrees())
        titles.push_back(textOf(tree.title));
    tabs_->setTitle(titles, [this](int tapped) { showTree(tapped); });
}

void HeroSkillController::viewDidLoad()
{
    redrawOn(heroMgr());
    tabs_->switchTab(post_, TabBar::Quietly);
    showTree(post_);
}

void HeroSkillController::showTree(int post)
{
    post_ = post;
    const SkillTree& tree = *std::ranges::find(skillTrees(), post, &SkillTree::post);
    if (tree_)
        tree_->remove();
    auto& content = add<TechContentView>(
        TechContentView::Param{
            .labTip = textOf(tree.tip),
            .json = tree.layout,
            .techIDs = tree.skills,
            .data =
                [hero = hero_](int skill) {
                    const HeroItem* const item = heroMgr().GetHeroItemByID(hero);
                    const int lv = item ? HeroLogic::learned(item->data().skilllist(), skill) : 0;
                    const bool isUnlocked = lv > 0 || (item && isOpen(*item, skill));
                    return TechCell::Data{.ObjectID = skill,
                                          .lv = lv,
                                          .MaxLv = HeroLT::GetHeroSkillMaxLv(skill),
                                          .isUnlocked = isUnlocked,
                                          .mayBeLearnt = isUnlocked && mayLearn(*item, skill)};
                },
            .unlockCond = [](int skill) { return &HeroLT::GetUnlockCond(skill, 0); },
            .open = [hero = hero_](int skill) { growthPages::openTreeSkill(hero, skill); }},
        aboveTree);
    content.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = belowTree});
    content.setBackground(*img_frame);
    tree_ = content;
    refreshViewdata();
}

void HeroSkillController::refreshViewdata()
{
    if (const HeroItem* const item = heroMgr().GetHeroItemByID(hero_)) {
        get<Label>("lab_point").setText(textOf("skill_point_num", {{"value", item->data().skilllist().skillpoint()}}));
        get<Button>("btn_reset").setEnabled(!item->data().skilllist().skilldata().empty());
    }
    if (tree_)
        tree_->refresh();
}

// One tap would undo up to 71 points.
void HeroSkillController::forget()
{
    if (playerMgr().GetGoodsCount(SpecialItem::REGRET_PORTIAL) > 0) {
        ErrHandle::SureTip({.content = textOf("skill_reset_sure"), .lBtnCallback = [hero = hero_] {
                                WaitingView::startWaiting();
                                heroMgr().ResetSkillPoint(hero);
                            }});
        return;
    }
    openWindow<PropWindow>(
        {.item = SpecialItem::REGRET_PORTIAL, .buyAndUse = [hero = hero_] { heroMgr().ResetSkillPoint(hero, SpecialItem::SHOP_REGRET_PORTIAL); }});
}

void openSkillSlot(ObjectId hero, int slot, bool isNext, int seals)
{
    const auto piece = HeroLT::GetHeroPieceIDbyObjectID(hero.ObjectID);
    if (piece && playerMgr().GetGoodsCount(*piece) < seals)
        return ErrHandle::PopupTip(
            {.content = textOf("tip_errdefine_no_prece", {{"pice_number", seals}}), .btnTitle = textOf("get_equip_path_tip"), .callback = [piece] {
                 growthPages::whereToGet(*piece);
             }});
    if (!isNext)
        return ErrHandle::PopupTip({.content = textOf("pub_skill_lock", {{"index", slot}, {"number", seals}})});
    ErrHandle::SureTip({.content = textOf("pub_skill_unlock", {{"number", seals}}), .lBtnCallback = [hero] {
                            WaitingView::startWaiting();
                            heroMgr().ReqUnlockSkill(hero);
                        }});
}
