/*
 * Shows a hero battle around a HeroField and hands the player's wishes on through callbacks. Its
 * owner calls pass each frame and moves the battle on by the result, so that pause, speed and slow
 * motion act on picture and rules alike. The field reports back through its own callbacks, which
 * lead to refresh, the band, the finds and the slow motions. Finds have to be set before the first
 * foe falls, since the fallen aren't counted without them.
 */
#include "app/controllers/battle/HeroBattleFace.h"

#include "app/battleModule/BattleSounds.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/battle/HeroBattleCard.h"
#include "app/util/Keys.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/views/battle/PVEPopCompleteLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/Preferences.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Pace.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr std::string_view speedKey = "BATTLE_SPEED", autoKey = "BATTLE_AUTO";
constexpr int fastest = 2;
// Tags for running actions, so that an animation can be stopped before its successor starts
// without touching others.
enum Tag : int { Band = 1, Beckoning };

}

// The stored speed is clamped to 1 to 2, so a stray 0 or 5 in the preferences can't stop or race
// the battle.
HeroBattleFace::HeroBattleFace(const Side& own, std::string_view land)
    : speed_(std::clamp(int(engine::preferences().integer(speedKey, 1)), 1, fastest)), isAuto_(engine::preferences().boolean(autoKey))
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("hero_battle"));
    bindNodes(layout, {{"icon_own", icon_own},         {"icon_foe", icon_foe},         {"lab_own", lab_own},           {"lab_foe", lab_foe},
                       {"lab_own_life", lab_own_life}, {"lab_foe_life", lab_foe_life}, {"lab_wave", lab_wave},         {"lab_boxes", lab_boxes},
                       {"lab_caster", lab_caster},     {"lab_skill", lab_skill},       {"bar_own", bar_own},           {"bar_foe", bar_foe},
                       {"panel_field", panel_field},   {"panel_head", panel_head},     {"panel_foot", panel_foot},     {"panel_boxes", panel_boxes},
                       {"panel_band", panel_band},     {"panel_cards", panel_cards},   {"img_portrait", img_portrait}, {"btn_stop", btn_stop},
                       {"btn_speed", btn_speed},       {"btn_auto", btn_auto},         {"btn_next", btn_next}});
    field_ = &panel_field->add<HeroField>();
    field_->setLand(land);
    field_->keepFree(panel_band->placement()->top + panel_band->height());
    field_->changed = [this] { refresh(); };
    field_->cast = [this](const HeroField::Fighter& caster, int skill) { showCast(caster, skill); };
    field_->fell = [this](const HeroField::Fighter& fighter) { somebodyFell(fighter); };
    // Slow motions may overlap. Each is kept with its own remaining time, and pass picks the
    // slowest.
    field_->slowed = [this](float pace, Seconds time) { slow_.push_back({pace, time.count()}); };
    lab_own->setText(own.name);
    icon_own->setIconByOid(own.picture);

    btn_stop->onTap([this] {
        if (wantsPause)
            wantsPause();
    });
    btn_speed->onTap([this] {
        // Goes round: 1 % 2 + 1 is 2, and 2 % 2 + 1 is 1 again.
        speed_ = speed_ % fastest + 1;
        engine::preferences().set(speedKey, speed_);
        refreshButtons();
    });
    btn_auto->onTap([this] {
        // While auto is forbidden a tap only explains, and neither the mode nor the stored
        // preference changes.
        if (whyNotAuto_)
            return whyNotAuto_();
        isAuto_ = !isAuto_;
        engine::preferences().set(autoKey, isAuto_);
        refreshButtons();
        if (autoChanged)
            autoChanged();
    });
    functionCommon::tapOnReturn(*this, [this] { return btn_next; });
    refreshButtons();
}

void HeroBattleFace::refreshButtons()
{
    btn_speed->setTitle(textOf("battle_speed", {{"pace", speed_}}));
    btn_auto->setTitle(textOf(isAuto_ ? "battle_auto_on" : "battle_auto_off"));
    btn_auto->titleLabel().setOpacity(whyNotAuto_ ? 0.45f : 1);
}

// A frame that took long counts as a tenth of a second, or whoever looks away loses his battle at once.
double HeroBattleFace::pass(double seconds)
{
    constexpr double longest = 0.1;
    seconds = std::min(seconds, longest);
    float pace = isHeld_ || paceOf(*panel_field) == 0 ? 0.f : float(speed_);  // a lesson may hold the field, too
    // During hold the slow motions don't run down, so they go on afterwards where they stopped.
    if (!isHeld_) {
        float slowest = 1;
        for (Slow& slow : slow_) {
            // This is the frame's time before speed and slowing, so half a second of slow motion
            // lasts as long at speed 2 as at speed 1.
            slow.seconds -= seconds;
            slowest = std::min(slowest, slow.pace);
        }
        // Removed only after the pace was taken, so an entry still counts in the frame in which it
        // runs out.
        std::erase_if(slow_, [](const Slow& slow) { return slow.seconds <= 0; });
        pace *= slowest;
    }
    setPace(*field_, pace);
    // Field and caller get the same time. At speed 2 with a slow motion of 0.25, a frame of 0.04 s
    // gives both 0.04 * 2 * 0.25 = 0.02 s.
    field_->look(seconds * double(pace));
    return seconds * double(pace);
}

void HeroBattleFace::refresh()
{
    const auto own = field_->fighters(true);
    // Cards are made once, from the first own fighters that appear, and stay for the whole battle.
    // A hero missing in a later wave therefore still has his card and his place.
    if (cards_.empty() && !isFilm_)
        for (const auto* hero : own) {
            const int place = int(cards_.size()) + 1;
            // The uid is captured instead of the pointer, since the fighter may have left the
            // field by the time of a tap.
            auto& card = panel_cards->add<HeroBattleCard>(*hero, place, [this, uid = hero->uid] {
                if (wantsCast)
                    wantsCast(uid);
            });
            cards_.push_back(&card);
        }
    const auto foes = field_->fighters(false);
    const bool hasFoes = std::ranges::any_of(foes, &HeroField::Fighter::stands);
    // A hero who is gone from the field isn't refreshed, so his card keeps its last look.
    for (HeroBattleCard* const card : cards_)
        if (const auto* const hero = field_->find(card->uid()))
            card->refresh(*hero, std::ranges::find(waiting_, card->uid()) != waiting_.end(), hasFoes);

    const auto total = [](const std::vector<const HeroField::Fighter*>& side, auto member) {
        double sum = 0;
        for (const auto* fighter : side)
            sum += fighter->*member;
        return sum;
    };
    double fallen = 0;  // in earlier waves: they are no longer on the field, and still of the team
    for (const HeroBattleCard* const card : cards_)
        if (!field_->find(card->uid()))
            fallen += card->fullLife();
    const auto show = [&](const auto& side, ProgressBar& bar, Label& life, double missing) {
        // With two heroes at 300 of 500 each and a third of 400 gone since an earlier wave, 600 of
        // 1400 are left, about 43 percent. Without the missing 400 the bar would jump up to 60.
        const double left = total(side, &HeroField::Fighter::life), full = total(side, &HeroField::Fighter::fullLife) + missing;
        bar.setPercent(full > 0 ? float(100 * left / full) : 0);
        life.setText(functionCommon::convertkDecimalStyle(std::int64_t(left)));
    };
    show(own, *bar_own, *lab_own_life, fallen);
    // Nothing is added for foes, so their bar covers just those now on the field.
    show(foes, *bar_foe, *lab_foe_life, 0);
}

void HeroBattleFace::showFoe(const Side& foe)
{
    lab_foe->setText(foe.name);
    icon_foe->setIconByOid(foe.picture);
}

// The wave's foes must already be on the field, because the name, the sound and the band are
// chosen from them.
void HeroBattleFace::beginWave(int wave, int waves)
{
    field_->setName("wave_" + std::to_string(wave));
    lab_wave->setText(waves > 1 ? textOf("battle_wave", {{"wave", wave}, {"waves", waves}}) : "");
    // Written ahead for the button that askForNext shows when this wave is over: during wave 1 it
    // already announces wave 2.
    btn_next->get<Label>("lab_next").setText(textOf("battle_wave_comes", {{"wave", wave + 1}}));
    const auto foes = field_->fighters(false);
    const auto captain = std::ranges::find_if(foes, [](const auto* foe) { return foe->isCaptain; });
    // The captain stands for his side, otherwise the first foe. Without foes the name and picture
    // shown before stay.
    const HeroField::Fighter* const first = captain != foes.end() ? *captain : foes.empty() ? nullptr : foes.front();
    if (first)
        showFoe({DescriptionLT::GetName(first->oid), first->oid});
    playBattleSound(captain != foes.end() ? "fight_captain" : "fight_wave");
    if (waves > 1)
        showBand(textOf("battle_wave_comes", {{"wave", wave}}), captain != foes.end() ? DescriptionLT::GetName((*captain)->oid) : "",
                 captain != foes.end() ? std::to_string((*captain)->oid) : "");
}

void HeroBattleFace::setWaiting(std::vector<int> uids)
{
    // HeroBattleLayer passes its list with each battle step, and an unchanged one shouldn't redraw
    // everything.
    if (uids == waiting_)
        return;
    waiting_ = std::move(uids);
    refresh();
}

void HeroBattleFace::askForNext(std::function<void()> next)
{
    btn_next->setVisible(true);
    btn_next->stopActions(Beckoning);
    btn_next->run(forever(sequence(eased(ease::inOut, fadeTo(350ms, 0.75f)), eased(ease::inOut, fadeTo(350ms, 1)))), Beckoning);
    btn_next->onTap([this, next = std::move(next)] {
        // Hidden before next is called, so that a new askForNext from within it would keep its
        // button visible.
        btn_next->setVisible(false);
        next();
    });
}

void HeroBattleFace::forbidAuto(std::function<void()> explain)
{
    // Applies to this face alone, as the stored preference is left untouched. autoChanged isn't
    // called either, so the owner has to hand isAuto() to the battle afterwards.
    isAuto_ = false;
    whyNotAuto_ = std::move(explain);
    refreshButtons();
}

void HeroBattleFace::showAsRecord()
{
    btn_auto->setVisible(false);
}

void HeroBattleFace::showAsFilm()
{
    // Has to be set before fighters enter the field, or the first refresh would already make
    // cards.
    isFilm_ = true;
    speed_ = 1;
    panel_head->setVisible(false);
    panel_foot->setVisible(false);
    panel_field->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    constexpr float belowSkip = 200;  // the film's button
    panel_band->setPlacement({.left = 0, .right = 0, .top = belowSkip});
    field_->keepFree(belowSkip + panel_band->height());
}

void HeroBattleFace::showCast(const HeroField::Fighter& caster, int skill)
{
    // The sound goes by the real caster, even if a disguise changes the name and portrait below.
    playBattleSound(caster.isHero ? std::string{SoundFile::Hero_Voice} + std::to_string(caster.oid) : "fight_cast");
    if (const HeroField::Disguise* const disguise = field_->disguiseOf(caster.oid))
        return showBand(disguise->name, DescriptionLT::GetName(skill), "portrait_" + disguise->figure);
    // Hero 10000 gives "portrait_10000" and any other caster the bare id. showBand tells portraits
    // from heads by this prefix.
    const std::string portrait = (caster.isHero ? "portrait_" : "") + std::to_string(caster.oid);
    showBand(DescriptionLT::GetName(caster.oid), DescriptionLT::GetName(skill), portrait);
}

void HeroBattleFace::showBand(const std::string& above, const std::string& title, std::string_view portrait)
{
    // Without a title the upper line stays empty and its text moves to the main one, as for a wave
    // without a captain.
    lab_caster->setText(title.empty() ? "" : above);
    lab_skill->setText(title.empty() ? above : title);
    img_portrait->setVisible(!portrait.empty());
    if (!portrait.empty()) {
        img_portrait->setPicture(portrait);
        const bool isHead = !portrait.starts_with("portrait_");
        img_portrait->setSize(isHead ? Size{132, 132} : Size{250, 250});
        img_portrait->setPlacement({.left = isHead ? 46.f : -14.f, .top = isHead ? 2.f : 0.f});
    }
    panel_band->setVisible(true);
    // An earlier announcement must be stopped, or its fading and hiding would take the new one
    // away too soon.
    panel_band->stopActions(Band);
    panel_band->setOpacity(0);
    panel_band->run(sequence(fadeIn(120ms), delay(1100ms), fadeOut(250ms), hide()), Band);
}

void HeroBattleFace::setFinds(std::vector<tutorial::KeyValuePB> finds, int foes)
{
    finds_ = std::move(finds);
    // At least 1, because somebodyFell divides by it.
    foes_ = std::max(1, foes);
    panel_boxes->setVisible(!finds_.empty());
    lab_boxes->setText("0/" + std::to_string(finds_.size()));
}

// The fallen leave the boxes behind one by one, the last foe whatever is left.
void HeroBattleFace::somebodyFell(const HeroField::Fighter& fighter)
{
    playBattleSound(cryOf(fighter.oid));
    if (fighter.isOwn || finds_.empty())
        return;
    ++fallen_;
    // With 2 finds and 5 foes, the second fallen gives 2 * 2 / 5 = 0, the third 2 * 3 / 5 = 1 and
    // the fifth 2. The min keeps due within finds_ if more fall than were announced.
    const int due = int(finds_.size()) * std::min(fallen_, foes_) / foes_;
    for (; dropped_ < due; ++dropped_)
        dropBox(field_->ground().convertToNode(field_->placeOf(fighter.uid)), finds_[std::size_t(dropped_)]);
}

void HeroBattleFace::dropBox(Vec2 place, const tutorial::KeyValuePB& find)
{
    auto& box = field_->ground().add<PVEPopCompleteLayer>(find.key(), [this] {
        ++opened_;
        lab_boxes->setText(std::to_string(opened_) + "/" + std::to_string(finds_.size()));
        panel_boxes->run(sequence(scaleTo(90ms, 1.08f), scaleTo(110ms, 1)));
    });
    // The caller raises dropped_ only after this call, so it is still this box's index. Box 4 has
    // 4 % 3 = 1 and lies at an offset of (16, -96), and every third box starts the row anew.
    const float further = float(dropped_ % 3);
    box.drop(place + Vec2{26 * further - 10, -84 - 12 * further}, *panel_boxes);  // on the ground, beside whoever has won
    boxes_.emplace_back(box);
}

void HeroBattleFace::openBoxes()
{
    // A reference that yields null, or another kind of node, comes out of the cast as null and is
    // skipped.
    for (const auto& box : boxes_)
        if (auto* const closed = dynamic_cast<PVEPopCompleteLayer*>(box.get()))
            closed->open(true);
    boxes_.clear();
}
