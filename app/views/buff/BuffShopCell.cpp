/*
 * Holds the table of city bonuses and the list row that shows one of them with its share and the
 * time left. setData() asks runningOf() for the active buff and passes the result, which may be
 * null, to setBuffValue() and refreshTime(), so the whole row agrees on whether the bonus works. A
 * row can be given another kind at any time, so each call resets what the last one left behind.
 */
#include "app/views/buff/BuffShopCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"

#include <cmath>

namespace {

constexpr float usualRow = 116;
constexpr float timedRow = 146;

// buffKinds() hands out a view of this array; it lives as long as the program, so the span stays
// valid.
constexpr BuffKind kinds[]{
    {PropertyAdditionID::CityAppearance, 42017, Build_Cate::Build_Castle},
    {PropertyAdditionID::Protection, 42016, Build_Cate::Build_Hospital},
    {PropertyAdditionID::ExConstructQue, 42013, Build_Cate::Build_Storehouse},
    {PropertyAdditionID::WarFreeBuff, 42000, Build_Cate::Build_Wall},
    {PropertyAdditionID::TroopAttackBuff, 45000, Build_Cate::Build_Barrack},
    {PropertyAdditionID::TroopDefenseBuff, 42003, Build_Cate::Build_Smithy},
    {PropertyAdditionID::MarchAmountAdd, 41000, Build_Cate::Build_WarHalls},
    {PropertyAdditionID::ReduceUpKeep, 41003, Build_Cate::Build_Farm},
    {PropertyAdditionID::HeroExpAdd, 44000, Build_Cate::Build_HeroExpAltar},
    {PropertyAdditionID::StopInvestigateBuff, 43000, Build_Cate::Build_Watchtower},
    {PropertyAdditionID::ShowMoreTroop, 41002, Build_Cate::Build_Watchtower},
    {PropertyAdditionID::GatherSpeed, 41007, Build_Cate::Build_Storehouse},
    {PropertyAdditionID::FoodProduction, 42007, Build_Cate::Build_Farm},
    {PropertyAdditionID::StoneProduction, 42009, Build_Cate::Build_Quarry},
    {PropertyAdditionID::WoodProduction, 42008, Build_Cate::Build_Loggingfield},
    {PropertyAdditionID::OreProduction, 42010, Build_Cate::Build_Ore},
    {PropertyAdditionID::SliverProduction, 42011, Build_Cate::Build_Villa},
};

}

std::span<const BuffKind> buffKinds()
{
    return kinds;
}

BuffShopCell::BuffShopCell() : Row("buff_type_cell")
{
    // Fills the node pointers by name. They are null until then, so this must come before
    // panel->onTap().
    bindNodes(*this, {{"panel", panel},
                      {"panel_time", panel_time},
                      {"icon", icon},
                      {"lab_name", lab_name},
                      {"lab_desc", lab_desc},
                      {"lab_value", lab_value},
                      {"img_to", img_to}});
    panel->onTap([this] {
        // kind_ is read at the time of the tap, so this one handler serves whichever kind the row
        // shows. A throne title opens nothing.
        if (kind_.addition != PropertyAdditionID::ThroneWarTitleBuff)
            functionCommon::openFor(AdditionWish{kind_.addition});
    });
}

Buff BuffShopCell::runningOf(int addition)
{
    const bool isTitle = addition == PropertyAdditionID::ThroneWarTitleBuff;
    const Buff buff = isTitle ? buffMgr().GetKingBuffList() : buffMgr().GetBuff(addition);
    // Null stands for a missing buff as well as for one that has run out, so callers need a single
    // test.
    return buff && ::isRunning(TimeInfoPtr{buff, buff->mutable_timeinfo()}) ? buff : nullptr;
}

void BuffShopCell::setData(const BuffKind& kind)
{
    kind_ = kind;
    const Buff buff = runningOf(kind.addition);
    // A king's bonus is named after his title.
    const bool isTitle = kind.addition == PropertyAdditionID::ThroneWarTitleBuff && buff;
    // For a title the first property's value is the id of the title itself, which gives picture,
    // name and description.
    const int title = isTitle ? static_cast<int>(buff->addproperty(0).value()) : 0;
    icon->setIconByOid(isTitle ? title : kind.picture);
    icon->setAmountVisible(false);
    lab_name->setText(isTitle ? DescriptionLT::GetName(title) : textOf("buff_name_" + std::to_string(kind.addition)));
    lab_desc->setText(isTitle ? DescriptionLT::GetDes(title) : textOf("buff_desc_" + std::to_string(kind.addition)));
    img_to->setVisible(!isTitle);
    setBuffValue(buff);
    refreshTime(buff);
}

void BuffShopCell::setBuffValue(const Buff& buff)
{
    const double value = buff ? buff->addproperty(0).value() : 0;
    // Gathering speed counts as a share even from 1 up, so 1.5 shows +150%. Other values outside 0
    // to 1 are no shares and stay hidden.
    const bool isShare = buff && ((value > 0 && value < 1) || buff->addproperty(0).addpropertyid() == PropertyAdditionID::GatherSpeed);
    lab_value->setVisible(isShare);
    constexpr double rest = 1e-6;  // 0.29 is a little less than 29 %
    // 0.29 * 100 comes out as 28.999999999999996, which floor alone would turn into 28; with the
    // rest added it gives 29.
    lab_value->setText("+" + std::to_string(std::int64_t(std::floor(value * 100 + rest))) + "%");
}

void BuffShopCell::refreshTime(const Buff& buff)
{
    panel_time->setVisible(static_cast<bool>(buff));
    panel->setHeight(buff ? timedRow : usualRow);
    // The row may still carry the bar of an earlier buff. bar_ is cleared along with it, so it
    // never points to a removed node.
    if (bar_)
        std::exchange(bar_, nullptr)->remove();
    if (!buff)
        return;
    bar_ =
        &panel_time->add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = TimeInfoPtr{buff, buff->mutable_timeinfo()}, .size = {380, 26}});
    bar_->setPlacement({.left = 0, .right = 0, .middleY = true});
}
