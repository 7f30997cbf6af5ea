/*
 * Draws the rows of a hero list, where one kind of row serves four cases: a heading, a hero the
 * player has, a hero he hasn't met, and a hero with a task. setData keeps the card it is given,
 * decides which panels are visible, and leaves the filling to showHero or showUnmet, then to
 * showTask. The buttons get their actions once, in the constructor, and read the kept card when
 * they are tapped. So a row can be given another card at any time, but each pass has to set again
 * whatever an earlier card may have changed.
 */
#include "app/controllers/hero/HeroCard.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineHero.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroEntries.h"
#include "app/controllers/hero/HeroWindows.h"
#include "app/models/shop/HeroPieces.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/widget/Button.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

namespace {

constexpr float side = 128;
constexpr float sideOfSmallSlot = 56;

class NewHeroCell final : public Row {
public:
    NewHeroCell() : Row("hero_card")
    {
        portrait_ = &get("place").add<PveEquipCell>(side);
        portrait_->setPlacement({.middleX = true, .middleY = true});
        card = &get<Button>("card");
        card->onTap([this] { open(); });
        // Neither this nor the next action checks that there is a task or a second choice: setData
        // and showTask show these buttons only when there is one.
        get<Button>("btn_task").onTap([this] { card_.task->run(); });
        get<Button>("btn_second").onTap([this] { card_.task->second->run(); });
        get<Button>("btn_post").onTap([this] { openWindow<PosSelectLayer>(card_.hero->id()); });
        get<Button>("btn_role").onTap([this] { openWindow<PosSelectLayer>(card_.hero->id()); });
        get<Button>("btn_invite").onTap([this] { invite(piecesOf(card_.kind, card_.line)); });
    }

    // Heroes the player has and those he hasn't are both told apart by their kind, so a row keeps
    // its number when the hero is won. Headings all have 0.
    static int rowId(const HeroCard& card) { return card.hero ? card.hero->GetObjectID() : card.kind; }

    void setData(const HeroCard& shown)
    {
        card_ = shown;
        // With neither a hero nor a kind it is a heading. The whole card is hidden then, so what
        // is left in it from an earlier use doesn't matter and setData can stop early.
        const bool isHeading = !shown.hero && shown.kind == 0;
        get("heading").setVisible(isHeading);
        card->setVisible(!isHeading);
        if (isHeading) {
            get<Label>("heading/lab_title").setText(shown.heading);
            return;
        }
        card->setName("hero_" + std::to_string(rowId(shown)));
        card->setHeight(shown.task ? 218.0f : 156.0f);
        get("panel_worn").setVisible(shown.hero && !shown.task);
        get("panel_pieces").setVisible(!shown.hero);
        get("panel_task").setVisible(shown.task.has_value());
        // Set on each pass, also with 0, so that a number from the row's earlier card doesn't
        // stay.
        BadgeLayer::show(get("place"), pointsToSpend());
        if (shown.hero)
            showHero(*shown.hero);
        else
            showUnmet();
        if (shown.task)
            showTask(*shown.task);
    }

private:
    // A leader's, where his lord looks for somebody to teach.
    int pointsToSpend() const
    {
        // Points alone are not enough: if he has 5 but no skill for his present post can be
        // learned, the badge gets 0.
        const bool isAsked = card_.hero && card_.hero->owner() == 0 && card_.line == HeroLine::Leader && !card_.task;
        return isAsked && heroEntries::canLearnToLead(*card_.hero) ? card_.hero->data().skilllist().skillpoint() : 0;
    }

    void showHero(const HeroItem& hero)
    {
        const bool isLeader = card_.line == HeroLine::Leader;
        const auto& base = hero.data().baseproperty();
        // A leader is drawn without layer, as layer and stars belong to the trials; the level is
        // that of the line the card is for.
        portrait_->refreshData({.objectID = hero.id(),
                                .layer = isLeader ? 0 : base.pvelayer(),
                                .lv = hero.lv(card_.line),
                                .pveStar = base.pvestar(),
                                .isPvp = isLeader});
        if (!isLeader)
            portrait_->showStarPanel();
        if (hero.state() == HeroState::BeCaptured || hero.state() == HeroState::Dead)
            portrait_->setFilterLogo();
        get<Label>("lab_name").setText(hero.name());
        get<Label>("lab_tip").setText(DescriptionLT::GetTip(hero.GetObjectID()));
        get("panel_power").setVisible(true);
        get<Label>("lab_power").setText(functionCommon::convertkDecimalStyle(hero.power(card_.line)));
        // One label tells what matters most: where he is if he isn't idle, else a leader's post,
        // or for the trials his nature.
        const bool isFree = hero.state() == HeroState::Idle;
        get<Label>("lab_type")
            .setText(!isFree    ? heroTexts::state(hero.state())
                     : isLeader ? heroTexts::post(hero.post())
                                : heroTexts::nature(hero.GetObjectID()));
        const bool mayAppoint = isLeader && isFree && hero.owner() == 0 && !card_.task;  // his post leads to the others
        // The post is written on a button in two cases, on btn_role without a task and on btn_post
        // with one. The label then gives way, so that the post isn't shown twice.
        const bool isOnButton = isFree && card_.task && card_.task->hasPost;
        get("lab_type").setVisible(!mayAppoint && !isOnButton);
        get("btn_role").setVisible(mayAppoint);
        get<Button>("btn_role").setTitle(heroTexts::post(hero.post()));
        get("img_ready").setVisible(hero.owner() == 0 && !card_.task && heroEntries::canGrow(hero, card_.line));
        if (!card_.task)
            showWorn(hero);
    }

    void showWorn(const HeroItem& hero)
    {
        Node& worn = get("panel_worn");
        worn.removeChildren();
        // Slots are numbered from 1 here, as ofSlot takes 1 off before it reads the list.
        for (int slot = 1; slot <= hero.slots(card_.line).size(); ++slot) {
            HeroEntry entry = heroEntries::ofSlot(hero, card_.line, slot);
            // The entry is the same as on the hero's page; the small cells leave its level out.
            entry.cell.lv.reset();
            heroEntries::addCell(worn, entry, sideOfSmallSlot).setLvPanelVisible(false);
        }
    }

    void showUnmet()
    {
        portrait_->refreshData({.objectID = {card_.kind, 0}, .isPvp = true});
        portrait_->setFilterLogo();
        portrait_->setLvPanelVisible(false);
        get<Label>("lab_name").setText(DescriptionLT::GetName(card_.kind));
        get<Label>("lab_tip").setText(DescriptionLT::GetTip(card_.kind));
        get("panel_power").setVisible(false);
        get("btn_role").setVisible(false);
        get("lab_type").setVisible(true);
        get("img_ready").setVisible(false);
        const HeroPieces pieces = piecesOf(card_.kind, card_.line);
        get<Label>("lab_type").setText(pieces.isEnough() ? textOf("pub_hero_synthesis") : heroTexts::nature(card_.kind));
        auto& bar = get<ProgressBar>("bar_pieces");
        // 30 of 40 pieces give 75, and 50 of 40 would give 125 but stop at 100. When nothing is
        // needed the bar stays empty, which also avoids a division by zero.
        bar.setPercent(pieces.needed > 0 ? std::min(100.0f, 100 * float(pieces.owned) / float(pieces.needed)) : 0);
        bar.setText(textOf(card_.line == HeroLine::Leader ? "pub_pice_number_notown" : "pve_pub_pice_number_notown",
                           {{"pice_number", pieces.owned}, {"need_number", pieces.needed}}));
        get("btn_invite").setVisible(pieces.isEnough());
    }

    void showTask(const HeroCard::Task& task)
    {
        get<Label>("lab_task").setText(task.text);
        Node& time = get("panel_time");
        time.removeChildren();
        time.setVisible(::isRunning(task.time));
        if (::isRunning(task.time))
            time.add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = task.time}).setPlacement({.left = 0, .right = 0, .middleY = true});
        get("btn_post").setVisible(task.hasPost);
        // A task with a post is only for a card with a hero, who is read here without a check.
        if (task.hasPost)
            get<Button>("btn_post").setTitle(heroTexts::post(card_.hero->post()));
        auto& button = get<Button>("btn_task");
        functionCommon::setButtonLook(button, task.isQuiet ? "button_slate_small" : "button_green_small");
        button.setTitle(task.title);
        button.setEnabled(task.isEnabled);
        get("btn_second").setVisible(task.second.has_value());
        if (task.second) {
            get<Button>("btn_second").setTitle(task.second->title);
            get<Button>("btn_second").setEnabled(task.second->isEnabled);
        }
    }

    void open()
    {
        // A task that gives a post leads to his skills, which depend on it. Any other task takes
        // the tap without an answer, so that only its own buttons act.
        if (card_.task && card_.task->hasPost)
            return (void)gNavigationController->pushNew<HeroPage>(card_.line, card_.hero->id(), 0, HeroPage::Skills);
        if (card_.task)
            return;
        if (card_.hero)
            gNavigationController->pushNew<HeroPage>(card_.line, card_.hero->id(), 0, heroEntries::tabToOpen(*card_.hero, card_.line));
        else
            openWindow<PubNotOwnHeroInfo>(card_.kind, card_.line);
    }

    // A copy, but the hero in it is only pointed to, and he has to live as long as the row may be
    // drawn or tapped.
    HeroCard card_;
    Button* card = nullptr;
    PveEquipCell* portrait_ = nullptr;
};

} // namespace

void showHeroes(engine::ListView& list, std::vector<HeroCard> cards)
{
    list.show<NewHeroCell>(std::move(cards));
}
