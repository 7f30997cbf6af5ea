/*
 * Lets the player choose heroes either to attack an opponent or to defend his own place in the
 * arena. Whether opponent_ is set decides the title, the saved formation offered first and the
 * request that confirm sends.
 */
#include "app/controllers/arena/ArenaSelectHeroController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/views/overlay/WaitingView.h"

using namespace std::chrono_literals;

namespace {

const ListedScreens arenaSelectHero{[](ScreenList& list) {
    // Opened by name there is no opponent, so the screen then sets the defence.
    list.add<ArenaSelectHeroController>("ArenaSelectHeroController", [] { return std::make_unique<ArenaSelectHeroController>(); });
}};

}

ArenaSelectHeroController::ArenaSelectHeroController(std::optional<Opponent> opponent)
    : HeroSelection(textOf(opponent ? "btn_title_attack" : "items_lab_use")), opponent_(opponent)
{}

void ArenaSelectHeroController::viewDidLoad()
{
    HeroSelection::viewDidLoad();
    keep(arenaMgr().addModuleEventListener([this](const ArenaEvent& event) {
        if (event.kind == ArenaEvent::Refused)
            setWaiting(false);
    }));
}

std::vector<ObjectId> ArenaSelectHeroController::firstChoice() const
{
    // Without a saved formation for this purpose, the strongest team is offered.
    if (auto saved = arenaMgr().formation(opponent_ ? arenaTroopType::AtkArmy : arenaTroopType::DefArmy); !saved.empty())
        return saved;
    return heroMgr().strongestTeam();
}

void ArenaSelectHeroController::confirm()
{
    WaitingView::startWaiting();
    if (!opponent_)
        return arenaMgr().ReqArenaFormationMgr(chosen());
    setWaiting(true);
    // A refusal ends the waiting at once; if no answer comes, this ends it after 15 seconds.
    patience_ = scheduler().after(15s, [this] { setWaiting(false); });
    arenaMgr().ReqArenaBattleMgr(opponent_->playerId, opponent_->rank, chosen());
}
