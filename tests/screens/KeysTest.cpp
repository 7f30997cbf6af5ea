/*
 * Opens every listed page above the settings and tries Return, the scrolling keys, Tab and the
 * back key on it. What the page offers is gathered first and then compared with what the keys do.
 * Faults are collected as texts, so that one doesn't hide the next, and the test case reports each
 * with the page's name. Closing comes last, because nothing else can be tried afterwards.
 */
#include "tests/game/Copy.h"
#include "tests/screens/FullLife.h"
#include "tests/screens/WayHome.h"

#include "engine/node/NodeExtra.h"
#include "engine/widget/Button.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ScrollArea.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

using namespace std::chrono_literals;

namespace {

using engine::Key;

// Uses findControl as a mere walk: the test given to it notes the fitting nodes and refuses each
// one, so the search goes on to the end. The casts only undo the const of that callback.
template <class T>
std::vector<T*> reachable(engine::Node& page)
{
    std::vector<T*> found;
    findControl(page, [&](const engine::Node& node) {
        if (auto* const wanted = dynamic_cast<T*>(const_cast<engine::Node*>(&node)))
            found.push_back(wanted);
        return false;
    });
    // What lies behind something else takes no finger; a row or a field belongs to its list.
    std::erase_if(found, [](const T* each) {
        // Goes through what lies at the node's middle as far as the node itself or the first thing
        // that swallows touches. The node stays if that is itself or lies within it, so a list
        // counts as reachable when one of its rows is met.
        const auto met = engine::input().touchableAt(each->worldBox().middle());
        const auto first = std::ranges::find_if(met, [each](const engine::Node* node) { return node == each || node->swallows(); });
        return first == met.end() || !engine::isUnder(*first, *each);
    });
    return found;
}

// Nothing is tapped in earnest.
std::string tappedByReturn()
{
    std::string tapped;
    // Notes the control's name and refuses the tap, so Return changes nothing. The result is empty
    // if Return taps no control.
    engine::input().setTapGate([&](engine::Node& node) {
        tapped = node.name();
        return false;
    });
    engine::input().keyPressed(Key::Return);
    engine::input().setTapGate({});
    return tapped;
}

// Also true if no list has anywhere to go. Otherwise it is enough that one of them moves.
bool scrollsByKeys(TestScreen& game, engine::Node& page)
{
    const auto areas = reachable<engine::ScrollArea>(page);
    const auto mayMove = [](engine::ScrollArea* area) {
        // Offsets of up to 1 count as no room to scroll, and areas that move both ways are left
        // out.
        const engine::Vec2 most = area->largestOffset();
        return area->isScrollable() && area->direction() != engine::ScrollArea::Direction::Both && (most.x > 1 || most.y > 1);
    };
    if (std::ranges::none_of(areas, mayMove))
        return true;
    const auto places = [&areas] {
        std::vector<engine::Vec2> offsets;
        std::ranges::transform(areas, std::back_inserter(offsets), &engine::ScrollArea::offset);
        return offsets;
    };
    const auto before = places();
    // End moves a list that stands at its start; Home is there for one that already stands at its
    // end.
    for (const Key key : {Key::End, Key::Home}) {
        engine::input().keyPressed(key);
        game.wait(500ms);
        if (places() != before)
            return true;
    }
    return false;
}

// They ask to be answered first, lie under a greeting, show a fight, or take the page along that needs them.
bool closesOtherwise(const std::string& name)
{
    static const std::set<std::string> names{"AllianceCreateController", "BattleLayerMoviePVE", "ForciblyChangeNameWindow", "RouletteExRewardWin",
                                             "SettingController"};  // the page below the others
    return names.contains(name);
}

Lines pressKeys(TestScreen& game, const std::string& name)
{
    Lines complaints;
    // Gives every page the same known page below it, which the check of the back key later expects
    // to find on top.
    openPage(game, "SettingController");
    const engine::Node* const below = gNavigationController->topViewController();
    const engine::NodeRef<> page = openPage(game, name);
    game.wait(2s);  // until it has shown what it brings
    if (!page || !page->isShown() || isPart(name))
        return {};
    // Gathered before Return is pressed, since the key may change the page. Only enabled main
    // buttons can be what Return is meant for.
    std::vector<engine::Button*> asks = reachable<engine::Button>(*page.get());
    std::erase_if(asks, [](const engine::Button* button) { return !button->isMain() || !button->isEnabled(); });
    const bool asksForWords = std::ranges::any_of(reachable<engine::EditBox>(*page.get()), [](const engine::EditBox* field) {
        return field->isEnabled() && field->text().empty();
    });
    const std::string tapped = tappedByReturn();
    if (!page)
        return {};  // the end of a battle goes on without a tap
    if (asksForWords != (engine::input().focused() != nullptr))
        complaints.insert(asksForWords ? "Return doesn't lead to its empty field" : "Return leads to a field that is filled");
    // Takes the focus away again; otherwise a field that Return has reached would pass for one
    // that Tab has found.
    engine::input().focus(nullptr);
    // With two main buttons, or none, there is no single right answer, and with an empty field
    // Return belongs to that field.
    if (!asksForWords && asks.size() == 1 && tapped != asks.front()->name())
        complaints.insert("Return taps \"" + tapped + "\", not " + asks.front()->name());
    if (!scrollsByKeys(game, *page.get()))
        complaints.insert("its lists don't move by keys");
    if (const auto fields = reachable<engine::EditBox>(*page.get()); !fields.empty()) {
        engine::input().keyPressed(Key::Tab);
        if (!engine::input().focused())
            complaints.insert("Tab leads to no field");
        engine::input().focus(nullptr);
    }
    if (closesOtherwise(name))
        return complaints;
    engine::input().back();
    game.wait(1s);
    // The page must be gone, the settings must be on top and shown, and the question about leaving
    // the game must not have come up.
    if (page && page->isAlive() && page->isShown())
        complaints.insert("Escape doesn't close it");
    else if (gNavigationController->topViewController() != below || !below->isShown())
        complaints.insert("Escape closes more than it");
    else if (game.tree().find(textOf("isExit")) != std::string::npos)
        complaints.insert("Escape leads out of the game");
    return complaints;
}

}

// REALM_SCREEN=BagController looks at this one alone.
TEST_CASE("on every page Return takes what it asks for, Tab finds its fields, arrows move it and Escape closes it alone" * doctest::skip())
{
    TestScreen game;
    liveFully(game);
    const char* const only = std::getenv("REALM_SCREEN");
    for (const std::string& name : only ? std::vector<std::string>{only} : screenList().names())
        for (const std::string& complaint : Copy{[&] { return pressKeys(game, name); }}.hear())
            FAIL_CHECK(name, ": ", complaint);
}
