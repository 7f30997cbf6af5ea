#include "app/controllers/hero/HeroWindows.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/PropGetController.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/GrowthPages.h"
#include "app/controllers/hero/PubController.h"
#include "app/logic/hero/HeroLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/HeroPieces.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/SkillTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/city/MoreInfoTables.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/CountChooser.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

using functionCommon::convertkDecimalStyle;

namespace {

constexpr int longestName = 15;

int castleLevel()
{
    return cityMgr().GetBuildCastleLv();
}

int topUnderAnyCastle(const HeroItem& hero, HeroLine line)
{
    if (line == HeroLine::Leader)
        return WholeDefine::HeroMaxLv;
    return HeroLT::GetPveHeroMaxLevel(hero.data().baseproperty().pvelayer()).value_or(HeroLT::GetPveHeroMaxTopLevel());
}

// The castle holds back heroes of the trials.
int topOf(const HeroItem& hero, HeroLine line)
{
    const int top = topUnderAnyCastle(hero, line);
    return line == HeroLine::Leader ? top : std::min(top, HeroLT::GetPveHeroMaxLevelByBuildLv(castleLevel()).value_or(top));
}

ObjectId anyHero()
{
    const auto& all = heroMgr().GetSelfHeroItemListByType(HeroLine::Leader);
    return all.empty() ? ObjectId{} : all.front()->id();
}

// Books that a hero could read: how many, and how far they would bring him. What the player lacks is bought and read.
class HeroExpWindow final : public WindowBase {
public:
    HeroExpWindow(ObjectId hero, HeroLine line, int good);

private:
    struct Reached {
        int lv;
        std::int64_t exp;
        std::int64_t needed;  // 0 at the top
    };
    Reached after(std::int64_t books) const;
    std::int64_t most() const;
    void refresh();
    void use();

    ObjectId hero_;
    HeroLine line_;
    int good_;
    int item_;
    std::int64_t price_;
    std::int64_t owned_;
    double exp_;
    CountChooser* count = nullptr;
};

int shopOf(HeroLine line)
{
    return line == HeroLine::Leader ? objectCateID::HERO_GET_EXP_SHOP_ITEM : objectCateID::PVEHERO_GET_EXPSHOP_ITEM;
}

HeroExpWindow::HeroExpWindow(ObjectId hero, HeroLine line, int good) : hero_(hero), line_(line), good_(good)
{
    const ShopRow& row = *ShopLT::GetGood(ShopID{shopOf(line)}, GoodID{good});
    item_ = row.Result.front().key;
    price_ = std::llround(row.Cond.front().value);
    owned_ = playerMgr().GetGoodsCount(item_);
    exp_ = ObjectLT::GetResult(item_)->front().value;
    const double more = line_ == HeroLine::Leader ? buffMgr().GetAdditionPercentage(PropertyAdditionID::HeroExpAdd) : 0;
    exp_ *= 1 + more;

    setWindowTitle(DescriptionLT::GetName(item_));
    Node& layout = addToWindow(loadLayout("hero_exp_layer"));
    bindNodes(layout, {{"count", count}});
    if (more > 0)  // than stands on the book
        layout.get<Label>("lab_more")
            .setText(textOf("hero_exp_more",
                            {{"percent", functionCommon::convertPercent(more)}, {"exp", convertkDecimalStyle(std::int64_t(std::llround(exp_)))}}));
    setHero(hero_.ObjectID);
    count->setMost(most());
    count->setCount(1);
    keep(count->changed().connect([this](std::int64_t) { refresh(); }));
    keep(heroMgr().addModuleEventListener([this](const HeroEvent& event) {  // he may learn by other ways meanwhile
        if (event.hero != hero_)
            return;
        count->setMost(most());
        refresh();
    }));
    layout.get<Button>("btn_use").onTap([this] { use(); });
    fitTo(layout.height());
    refresh();
}

HeroExpWindow::Reached HeroExpWindow::after(std::int64_t books) const
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(hero_);
    if (!hero)
        return {1, 0, 0};
    const int top = topOf(*hero, line_);
    Reached reached{hero->lv(line_), hero->exp(line_) + std::llround(exp_ * static_cast<double>(books)), 0};
    while (reached.lv < top) {
        reached.needed = line_ == HeroLine::Leader ? HeroLT::GetHeroExp(reached.lv) : HeroLT::GetPveHeroExpByLv(reached.lv).value_or(0);
        if (reached.needed <= 0 || reached.exp < reached.needed)
            return reached;
        reached.exp -= reached.needed;
        ++reached.lv;
    }
    return {reached.lv, 0, 0};
}

// `most()`: as many books as still raise the hero.
std::int64_t HeroExpWindow::most() const
{
    constexpr std::int64_t mostAtOnce = 100;
    std::int64_t useful = 1;
    while (useful < mostAtOnce && after(useful).needed > 0)
        ++useful;
    return owned_ > 0 ? std::min(useful, owned_) : useful;
}

void HeroExpWindow::refresh()
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(hero_);
    if (!hero)
        return;
    const Reached reached = after(count->count());
    get<Label>("lab_level")
        .setText(reached.lv > hero->lv(line_) ? textOf("hero_level_rises", {{"now", hero->lv(line_)}, {"next", reached.lv}})
                                              : textOf("prison_lv", {{"lv", reached.lv}}));
    auto& bar = get<ProgressBar>("loading_exp");
    bar.setPercent(reached.needed > 0 ? 100 * float(reached.exp) / float(reached.needed) : 100);
    bar.setText(reached.needed > 0 ? convertkDecimalStyle(reached.exp) + " / " + convertkDecimalStyle(reached.needed) : textOf("hero_top_level"));
    get<Label>("lab_item").setText(textOf("items_lab_own", {{"num", convertkDecimalStyle(owned_)}}));
    const bool isBought = owned_ == 0;
    auto& button = get<Button>("btn_use");
    functionCommon::setButtonLook(button, isBought ? "button_gold" : "button_green");
    button.setEnabled(count->count() > 0 && after(0).needed > 0);  // at the top he learns no more
    get<Label>("lab_use").setText(textOf(isBought ? "items_lab_buy_and_use" : "items_lab_use"));
    get("img_coin").setVisible(isBought);
    get("lab_gold").setVisible(isBought);
    functionCommon::setPrice(button, objectCateID::GOLD, isBought ? price_ * count->count() : 0, "lab_gold");
}

void HeroExpWindow::use()
{
    const std::int64_t chosen = count->count();
    const bool isBought = owned_ == 0;
    if (isBought && playerMgr().GetGoodsCount(objectCateID::GOLD) < price_ * chosen)
        return ErrHandle::PopGoToRecharge();
    const auto [hero, line, item, good] = std::tuple{hero_, line_, item_, good_};
    closeWindow();
    WaitingView::startWaiting();
    heroMgr().UsePropAddHeroEXP(hero, line, item, chosen, isBought ? good : 0);
}

NodePtr<> readerOf(ObjectId id)
{
    NodePtr<> header = loadLayout("hero_reader");
    if (const HeroItem* const hero = heroMgr().GetHeroItemByID(id)) {
        const auto& base = hero->data().baseproperty();
        auto& cell = header->get("place").add<PveEquipCell>(
            PveEquipCell::Cell{.objectID = id, .layer = base.pvelayer(), .lv = hero->lv(HeroLine::Trials), .pveStar = base.pvestar()}, 112.0f);
        cell.setPlacement({.middleX = true, .middleY = true});
        cell.showStarPanel();
    }
    header->get<Label>("lab_limit")
        .setText(textOf("text_pve_lv_limited", {{"limited", HeroLT::GetPveHeroMaxLevelByBuildLv(castleLevel()).value_or(0)}}));
    return header;
}

void showLevelsByCastle()
{
    openWindow<MoreInformation>(
        textOf("text_pve_hero_lv"), MoreInfoLogic::GetPVEHeroExpMoreInfo(BuildLT::GetBuildingMaxLevel(Build_Cate::Build_Castle), castleLevel()));
}

const ListedScreens heroWindows{[](ScreenList& list) {
    list.add<PosSelectLayer>("PosSelectLayer", [] { return std::make_unique<PosSelectLayer>(anyHero()); });
    list.add<HeroRenameController>("HeroRenameController", [] {
        return std::make_unique<HeroRenameController>(HeroRenameController::Param{.hero = anyHero(), .name = "Ada"});
    });
    list.add<PveHeroMoreInfoLayer>("PveHeroMoreInfoLayer", [] { return std::make_unique<PveHeroMoreInfoLayer>(HeroLine::Leader); });
    list.add<PveHeroMoreInfoLayer>("PveHeroMoreInfoLayer trials", [] { return std::make_unique<PveHeroMoreInfoLayer>(HeroLine::Trials); });
    list.add<PubNotOwnHeroInfo>("PubNotOwnHeroInfo", [] { return std::make_unique<PubNotOwnHeroInfo>(10012, HeroLine::Leader); });
    list.add<HeroExpWindow>("HeroPvpExpWindow", [] { return std::make_unique<HeroExpWindow>(anyHero(), HeroLine::Leader, 127100); });
    list.add<HeroExpWindow>("HeroPveExpWindow", [] { return std::make_unique<HeroExpWindow>(anyHero(), HeroLine::Trials, 126800); });
}};

} // namespace

PosSelectLayer::PosSelectLayer(ObjectId hero) : WindowBase(textOf("hero_choose_post"))
{
    constexpr float rowHeight = 84;
    setHero(hero.ObjectID);
    const HeroItem* const item = heroMgr().GetHeroItemByID(hero);
    int row = 0;
    for (const int post : {City_Position::Commander, City_Position::Aediles, City_Position::Vindicator, City_Position::Civilian}) {
        Node& line = addToWindow(loadLayout("pos_select_window"));
        line.setPlacement({.left = 0, .right = 0, .top = rowHeight * static_cast<float>(row++)});
        line.setName(fmt::format("post_{}", post));
        line.get<Label>("lab_name").setText(heroTexts::post(post));
        line.get<Label>("lab_tip").setText(textOf(fmt::format("hero_post_tip_{}", post)));
        auto& button = line.get<Button>("btn_post");
        if (item && item->post() == post)
            functionCommon::setButtonLook(button, "button_green");
        button.onTap([this, hero, post] {
            const HeroItem* const now = heroMgr().GetHeroItemByID(hero);
            closeWindow();
            if (!now || now->post() == post)
                return;
            const auto appoint = [hero, post] { heroMgr().SetHeroPosition(hero, post); };
            if (!now->needsPost(post))
                return appoint();
            ErrHandle::SureTip({.content = textOf("hero_skill_needs_post", {{"name", now->name()}}) + "\n" + textOf("hero_change_post_sure"),
                                .lBtnCallback = appoint});
        });
    }
    fitTo(rowHeight * static_cast<float>(row));
}

namespace {

// Nothing: the name will do.
std::string_view wrongWith(const std::string& written)
{
    const functionCommon::Trimmed name = functionCommon::trimStr(written);
    if (!name.acceptable || name.text.find_first_of(" %") != std::string::npos)
        return "tip_error_hero_name";
    return PlayerLT::CheckLeachKeyWord(name.text).found ? "reenter_because_of_shielded" : "";
}

}

HeroRenameController::HeroRenameController(Param param)
    : WindowBase(textOf(param.prisoner ? "name_prisoner_title" : "name_hero_title")), param_(std::move(param))
{
    setHero(param_.hero.ObjectID);
    Node& layout = addToWindow(loadLayout("ying_xiong_gai_ming"));
    bindNodes(layout, {{"field_name", edit_}});
    const bool isPrisoner = param_.prisoner != 0;
    layout.get<Label>("lab_cost")
        .setText(textOf(isPrisoner ? "tip_rename_prisoner" : "tip_rename_hero",
                        {{"name", DescriptionLT::GetName(isPrisoner ? GoodsID::RenamePrisoner : GoodsID::RenameHero)}}));
    layout.get<Label>("lab_cost").setMaxLines(1);  // what a name may be stands below
    edit_->setMaxLength(longestName);
    edit_->setFilter(functionCommon::ReplaceSpecialCharacters);
    edit_->setText(param_.name);
    const auto check = [this] {
        const bool isOld = functionCommon::trimStr(edit_->text()).text == param_.name;  // names given by the game may hold blanks
        const std::string_view wrong = isOld || edit_->text().empty() ? "" : wrongWith(edit_->text());
        auto& hint = get<Label>("lab_hint");
        hint.setText(wrong.empty() ? textOf("alliance_input_name_tip", {{"num", longestName}}) : textOf(wrong));
        applyStyle(hint, wrong.empty() ? "label.small" : "label.small.missing");
        get<Button>("btn_confirm").setEnabled(!edit_->text().empty() && !isOld && wrong.empty());
    };
    keep(edit_->changed().connect(check));
    check();
    layout.get<Button>("btn_confirm").onTap([this] { confirm(); });
    fitTo(layout.height());
}

void HeroRenameController::confirm()
{
    const auto refuse = [](std::string_view why) { ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf(why)}); };
    if (const std::string_view wrong = wrongWith(edit_->text()); !wrong.empty())
        return refuse(wrong);
    const functionCommon::Trimmed name = functionCommon::trimStr(edit_->text());
    const int item = param_.prisoner ? GoodsID::RenamePrisoner : GoodsID::RenameHero;
    if (playerMgr().GetGoodsCount(item) <= 0) {
        openWindow<PropWindow>({.item = item, .use = [self = NodeRef<HeroRenameController>(*this)] {
                                    if (self)
                                        self->confirm();
                                }});
        return;
    }
    const Param param = param_;
    closeWindow();
    WaitingView::startWaiting();
    if (param.prisoner)
        heroMgr().NamePrisoner(param.prisoner, name.text);
    else
        heroMgr().NameHero(param.hero, name.text);
}

PveHeroMoreInfoLayer::PveHeroMoreInfoLayer(HeroLine line, int hero) : WindowBase(textOf("hero_description_title_head"))
{
    struct Part {
        std::string_view sign;
        std::string title, text;
    };
    std::vector<Part> parts;
    if (hero != 0) {
        setHero(hero);
        parts.push_back({{}, DescriptionLT::GetName(hero), DescriptionLT::GetDes(hero)});
    }
    if (line == HeroLine::Leader)
        parts.insert(parts.end(), {{{}, {}, textOf("pve_hero_more_1")},
                                   {"sign_sword", textOf("position_commander"), textOf("tip_commander")},
                                   {"sign_castle", textOf("position_aediles"), textOf("tip_aediles")},
                                   {"sign_shield", textOf("position_vindicator"), textOf("hero_post_tip_3")}});
    else
        parts.insert(parts.end(), {{{}, {}, textOf("pve_hero_attr_title")},
                                   {"sign_shield", textOf("hero_type_0"), textOf("hero_tip_armor")},
                                   {"sign_fire", textOf("hero_type_1"), textOf("hero_tip_fire")},
                                   {"sign_gavel", textOf("hero_type_2"), textOf("hero_tip_tech")}});
    auto column = std::make_unique<Arrange>(Arrange::Kind::Column);
    column->setGap(10);
    column->setPlacement({.left = 0, .right = 0, .top = 0});
    Node& shown = addToWindow(std::move(column));
    for (const Part& part : parts) {
        if (!part.title.empty()) {
            auto& heading = shown.add<Arrange>(Arrange::Kind::Row);
            heading.setGap(8);
            heading.setWidth(getViewSize().width);
            if (!part.sign.empty())
                heading.add<Image>(part.sign).setSize({28, 28});
            applyStyle(heading.add<Label>(part.title), "label.heading");
        }
        auto& label = shown.add<Label>(part.text);
        applyStyle(label, "label.secondary");
        label.setWidth(getViewSize().width);
    }
    fitTo(shown.height());
}

void openExperience(ObjectId hero, HeroLine line)
{
    const bool isOfTrials = line == HeroLine::Trials;
    gNavigationController->pushNew<PropGetController>(PropGetController::Param{
        .managerid = shopOf(line),
        .title = textOf(isOfTrials ? "pve_exp_title" : "pve_hero_exp_up"),
        .isCanUse = true,
        .noneOwned = isOfTrials ? "pve_hero_attr_tip" : "",
        .header = isOfTrials ? std::function<NodePtr<>()>{[hero] { return readerOf(hero); }} : nullptr,
        .moreInfo = isOfTrials ? showLevelsByCastle : nullptr,
        .find = isOfTrials ? std::function<void()>{[] { functionCommon::openListed("TrialsPVEController"); }} : nullptr,
        .take = [hero, line](const ItemOffer& offer) {
            const HeroItem* const item = heroMgr().GetHeroItemByID(hero);
            if (item && isAtLimit(*item, line))
                return ErrHandle::PopupTip({.content = textOf(isHeldByCastle(*item, line) ? "pve_hero_buy_exp_tip" : "tip_hero_max_lv")});
            openWindow<HeroExpWindow>(hero, line, offer.shopID);
        }});
}

bool isAtLimit(const HeroItem& hero, HeroLine line)
{
    return hero.lv(line) >= topOf(hero, line);
}

bool isHeldByCastle(const HeroItem& hero, HeroLine line)
{
    return isAtLimit(hero, line) && hero.lv(line) < topUnderAnyCastle(hero, line);
}

bool hasBooksFor(const HeroItem& hero, HeroLine line)
{
    return HeroLogic::mayGrow(hero.data()) && !isAtLimit(hero, line) &&
           std::ranges::any_of(ShopLT::ShopList(ShopID{shopOf(line)}), [](const ShopRow& row) {
               return !row.Result.empty() && playerMgr().GetGoodsCount(row.Result.front().key) > 0;
           });
}

PubNotOwnHeroInfo::PubNotOwnHeroInfo(int kind, HeroLine line) : WindowBase(DescriptionLT::GetName(kind))
{
    Node& layout = addToWindow(loadLayout("pub_notown_hero"));
    functionCommon::showPortrait(layout.get<Image>("img_hero"), kind, {230, 250});
    layout.get<Label>("lab_tip").setText(DescriptionLT::GetTip(kind));
    layout.get<Label>("lab_des").setText(DescriptionLT::GetDes(kind));
    const auto* const fighter = HeroLT::GetPveHeroPropertyBase(kind);
    const int skill = line == HeroLine::Leader ? HeroLT::GetHeroAdventureSkill(kind).value_or(0) : fighter ? fighter->SkillID[0] : 0;
    layout.get<Label>("lab_skill")
        .setText(valueText(DescriptionLT::GetName(skill),
                           line == HeroLine::Leader ? functionCommon::getSkillName(skill, true, 1) : heroTexts::trialSkill(skill, 1)));
    const auto showPieces = [&layout, kind, line] {
        const HeroPieces pieces = piecesOf(kind, line);
        auto& bar = layout.get<ProgressBar>("bar_pieces");
        bar.setPercent(100 * float(std::min(pieces.owned, pieces.needed)) / float(std::max<std::int64_t>(1, pieces.needed)));
        bar.setText(textOf(line == HeroLine::Leader ? "pub_pice_number_notown" : "pve_pub_pice_number_notown",
                           {{"pice_number", pieces.owned}, {"need_number", pieces.needed}}));
        const std::string_view where = line == HeroLine::Leader ? "pub_recruit_title" : "get_equip_path_tip";
        layout.get<Button>("btn_get").setTitle(textOf(pieces.owned >= pieces.needed ? "pub_lab_equipment" : where));
    };
    keep(playerMgr().addObjectIDEventListener(piecesOf(kind, line).piece, 0, showPieces));
    showPieces();
    layout.get<Button>("btn_get").onTap([this, kind, line] {
        const HeroPieces pieces = piecesOf(kind, line);
        closeWindow();
        if (pieces.owned >= pieces.needed)
            invite(pieces);
        else if (auto* const tavern = dynamic_cast<PubController*>(gNavigationController->topViewController()); tavern && line == HeroLine::Leader)
            tavern->showRecruiting();
        else if (line == HeroLine::Leader)
            functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Pub);
        else
            growthPages::whereToGet(pieces.piece);
    });
    fitTo(layout.height());
}
