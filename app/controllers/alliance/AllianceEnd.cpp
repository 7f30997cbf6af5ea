/*
 * Turns both events that end a membership into one tip, whose callback goes on with the function
 * the page has given.
 */
#include "app/controllers/alliance/AllianceEnd.h"

#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/util/Windows.h"

#include <memory>

namespace {

void tellOfEnd(std::string_view what, const std::function<void()>& then)
{
    // Shared by all listening pages: while the tip is shown, further calls return, and their
    // functions are not run.
    static std::shared_ptr<Screens::ShownTip> told;
    if (told && told->isShown())
        return;
    functionCommon::closeWindows();
    told = screens().showTip({.title = textOf("btn_tittle_notity"),
                              .content = textOf(what),
                              .callback = [then] { functionCommon::whenNobodyWrites(then); },
                              .needCloseCallback = true});
}

}

engine::Listener tellsOfAlliancesEnd(std::function<void()> then)
{
    // Two subscriptions travel as one Listener, which shares ownership of the pair and so keeps
    // both alive.
    const auto both = std::make_shared<std::pair<engine::Listener, engine::Listener>>();
    both->first = gViewEvent.addEventListener<event_beremove_alliance>([then] { tellOfEnd("alliance_beremove_notify", then); });
    both->second = gViewEvent.addEventListener<event_bedismiss_alliance>([then] { tellOfEnd("alliance_bedismiss_notify", then); });
    return engine::Listener{both};
}
