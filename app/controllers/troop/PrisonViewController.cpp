/*
 * Fills the hero page with prisoners held in the current city and offers ransom, release and
 * execution. prisoner() finds the chosen one in the city's data by his number, and nearly
 * everything else here starts from it, giving up or falling back when he is gone. Release and
 * execution ask first, then note a farewell and send the request. The refresh event later compares
 * that note with the prison's list and shows the farewell once he is missing from it.
 */
#include "app/controllers/troop/PrisonViewController.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroWindows.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/hero/HeroFates.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/PrisonMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "engine/widget/Image.h"
#include "proto/PrisonPB.pb.h"

#include <algorithm>
#include <fmt/core.h>

namespace {

// Registered at program start, for the building and by name; the named way opens prison number 1.
const BuildingScreen prisons{Build_Cate::Build_Prison, building<PrisonViewController>, {"icon_function_prison", "buiding_function_prison"}};
const ListedScreens prisonScreen{[](ScreenList& list) {
    list.add<PrisonViewController>("PrisonViewController", [] {
        return std::make_unique<PrisonViewController>(ObjectId{Build_Cate::Build_Prison, 1});
    });
}};

// The upper end of the search in cells() for the next level with more places.
constexpr int highestBuilding = 30;

} // namespace

// The base constructor has already loaded the layout, so its nodes can be filled here.
PrisonViewController::PrisonViewController(ObjectId prison) : HeroFatePage(prison, "dungeon")
{
    title = textOf("prison_title");
    get<Label>("lab_time").setText(textOf("prison_release"));
    get<Label>("lab_second").setText(textOf("prison_scaffold"));
    get<Image>("img_first").setPicture("sign_key");
    get<Image>("img_second").setPicture("sign_gavel");
    get<Label>("lab_main").setText(textOf("btn_extortion"));
    get<Image>("img_price").setPicture("gold");
    btn_release->setTitle(textOf("prison_btn_release"));
    btn_kill->setTitle(textOf("prison_btn_kill"));
    btn_main->onTap([this] {
        // The prisoner is looked up at the moment of the tap, since he may have left after the
        // page was drawn.
        if (const auto* const held = prisoner()) {
            prisonMgr().HeroExtortion(held->index());
            // The hero's details are asked for again after the demand, because showFate() reads
            // from them whether a ransom is set and then turns the button off.
            heroMgr().askForOther(held->playerid(), chosen_);  // the price stands in his details
        }
    });
    get<Button>("btn_name").onTap([this] {
        if (const auto* const held = prisoner())
            openWindow<HeroRenameController>({.hero = chosen_, .prisoner = held->index(), .name = heroName()});
    });
    get<Button>("btn_mail").onTap([this] {
        if (const auto* const held = prisoner())
            gNavigationController->pushNew<MailSendController>(held->playerid());
    });
    btn_release->onTap([this] { release(); });
    btn_kill->onTap([this] { execute(); });
    // Owners' data may come after the first drawing. Until then ownerName() shows the player's
    // number, and this redraw puts the name in.
    redrawOn(otherMgr());
    keep(gViewEvent.addEventListener<event_refresh_prison_data>([this] {
        // Taking the note out leaves an empty one behind, so the same farewell can't be shown
        // twice.
        const Farewell farewell = std::exchange(farewell_, {});
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        // An empty text means that nothing was asked for from this page. The index must also be
        // gone from the list: while he is still listed he hasn't left, and nothing is told.
        if (!farewell.text.empty() && city &&
            std::ranges::count(city->GetPrisonData().prisondata(), farewell.index, &tutorial::PrisonerPB::index) == 0)
            showFateOf(farewell.hero, farewell.fate, [text = farewell.text, isExecution = prisonMgr().takeExecution()] {
                // The flag was taken from prisonMgr() when this callback was made, not when it
                // runs. The buffs open first and the notice after them.
                if (isExecution)
                    prisonMgr().showExecutionBuffs();
                ErrHandle::PopupTip({.title = textOf("notice"), .content = text});  // above it, so that it is read first
            });
        redrawLater();
    }));
}

std::int64_t PrisonViewController::ownerOfChosen() const
{
    const auto* const held = prisoner();
    // Without a prisoner the answer is 0, which the base class reads as this player.
    return held ? held->playerid() : 0;
}

// The pointer leads into the city's prison data, so it is for use at once. Callbacks that run
// later copy the index or call this again.
const tutorial::PrisonerPB* PrisonViewController::prisoner() const
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (city)
        for (const auto& held : city->GetPrisonData().prisondata())
            if (held.index() == prisoner_)
                return &held;
    return nullptr;
}

std::vector<HeroFatePage::Cell> PrisonViewController::cells() const
{
    std::vector<Cell> cells;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return cells;
    // The prisoner's number travels with the hero's id, so that two heroes with the same id remain
    // two cells.
    for (const auto& held : city->GetPrisonData().prisondata())
        cells.push_back({.hero = toObjectId(held.heroid()), .prisoner = held.index(), .lv = held.herolv()});
    const int lv = city->GetBuildingLevel(Build_Cate::Build_Prison).lv;
    const int places = BuildLT::GetCapturedCount(Build_Cate::Build_Prison, lv);
    // Levels without a gain are skipped. If level 10 has 2 places, 11 and 12 too, and 13 has 3,
    // one locked cell for 13 is added. At level 30 the loop doesn't run and no locked cell
    // appears.
    for (int next = lv + 1; next <= highestBuilding; ++next)
        if (BuildLT::GetCapturedCount(Build_Cate::Build_Prison, next) > places) {
            cells.push_back({.opensAt = next});
            break;
        }
    return cells;
}

std::string PrisonViewController::nobody() const
{
    return textOf("prison_none");
}

std::string PrisonViewController::heroName() const
{
    const auto* const held = prisoner();
    const HeroItem* const hero = held ? heroMgr().otherHero(held->playerid(), chosen_) : nullptr;
    // A name from the hero's own data comes first, since heroes can be renamed. Until that data is
    // there, the name from the description table stands in.
    return hero ? hero->name() : DescriptionLT::GetName(chosen_.ObjectID);
}

std::string PrisonViewController::ownerName() const
{
    const auto* const held = prisoner();
    if (!held)
        return {};
    const auto owner = otherMgr().GetPlayerData(held->playerid());
    // The number is shown as text while the owner's data hasn't been found.
    return owner.found ? owner.player->playername() : std::to_string(held->playerid());
}

void PrisonViewController::showFate()
{
    const auto* const held = prisoner();
    if (!held)
        return;
    const HeroItem* const hero = heroMgr().otherHero(held->playerid(), chosen_);
    // While the hero's details are unknown he counts as not asked for, so the ransom button stays
    // on.
    const bool isAsked = hero && hero->data().baseproperty().blackmailmoney() > 0;
    showHero(heroName(), held->herolv(), textOf("prison_belong", {{"name", ownerName()}}));
    get<Label>("lab_tip").setText(textOf("prison_ransom_tip", {{"name", ownerName()}}));
    // The ransom shown is worked out from the hero's level alone.
    get<Label>("lab_price").setText(functionCommon::convertkDecimalStyle(HeroFates::ransom(held->herolv())));
    btn_main->setEnabled(!isAsked);
}

// Runs on each full refresh and then every second, so it touches just what changes with time or
// with the castle's level.
void PrisonViewController::showTimes()
{
    const auto* const held = prisoner();
    if (!held)
        return;
    showBar("loading_bar", held->releasetime().remaining(), held->releasetime().interval());
    const bool isGreat = cityMgr().GetBuildCastleLv() >= CastleLevel::executes;
    const std::int64_t wait = held->executedtime().remaining();
    // Below the needed castle level the bar isn't updated, as the line with the required level is
    // shown in its place.
    if (isGreat)
        showBar("bar_second", wait, held->executedtime().interval());
    get("bar_second").setVisible(isGreat);
    get("lab_second_value").setVisible(!isGreat);
    get<Label>("lab_second_value").setText(textOf("prison_needs_castle", {{"lv", CastleLevel::executes}}));
    // The button opens when one second or less is left, not strictly at zero.
    btn_kill->setEnabled(isGreat && wait <= 1);
}

// Nothing is told before the host has agreed.
void PrisonViewController::execute()
{
    const auto* const held = prisoner();
    if (!held)
        return;
    // The index, name and kind are copied when the question is asked. The answer then concerns
    // that prisoner, even if another cell is chosen or the list changes while the window is open.
    ErrHandle::SureTip({.title = textOf("notice"),
                        .content = textOf("prison_kill_ask", {{"name", heroName()}}),
                        .lBtnCallback = [this, index = held->index(), name = heroName(), kind = chosen_.ObjectID] {
                            // The note is stored before the request goes out, so it is in place
                            // however soon the refresh event comes.
                            farewell_ = {index, textOf("hero_aleady_killed", {{"name", name}}), kind, HeroFate::Execution};
                            prisonMgr().ExecuteHero(index);
                        }});
}

void PrisonViewController::release()
{
    const auto* const held = prisoner();
    if (!held)
        return;
    // Works like execute(), but with no demand on the castle's level or a waiting time.
    ErrHandle::SureTip({.title = textOf("notice"),
                        .content = textOf("prison_release_personer"),
                        .lBtnCallback = [this, index = held->index(), name = heroName(), kind = chosen_.ObjectID] {
                            // The fate stored here decides which scene showFateOf() is given
                            // later.
                            farewell_ = {index, textOf("hero_aleady_release", {{"name", name}}), kind, HeroFate::Release};
                            prisonMgr().ReleaseHero(index);
                        }});
}
