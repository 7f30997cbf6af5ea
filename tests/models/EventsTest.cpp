/*
 * Pins down the order and the re-entrancy of the event classes: who hears an event first, and what
 * happens when listeners end or dispatch again in the middle of a dispatch. Most cases let each
 * listener append a letter to a string, so that one comparison checks both the calls and their
 * order.
 */
#include "app/component/CMPEventsTrigger.h"
#include "app/component/IDEvent.h"
#include "app/component/ModuleEvent.h"
#include "app/component/StateMachine.h"
#include "app/component/gViewEvent.h"
#include "app/constant/objectCateID.h"

#include <doctest/doctest.h>

#include <string>

TEST_CASE("object listeners come before those of the category, which nobody can stop for them")
{
    IDEvent hub;
    std::string heard;
    const auto exact = hub.addObjectIDEventListener(20001, 0, [&] {
        heard += "exact ";
        return false;
    });
    const auto cate = hub.addCateIDEventListener(objectCateID::BUILDING, [&](ObjectId id) { heard += std::to_string(id.PrivateID); });
    // The exact listener hears {20001, 0} and returns false, yet the category still gets its 0.
    // For {20001, 5} there is no exact listener, so just the 5 is added.
    hub.dispatchObjectIDEvent({20001, 0});
    hub.dispatchObjectIDEvent({20001, 5});
    CHECK(heard == "exact 05");
    CHECK_THROWS((void)hub.addObjectIDEventListener(0, 0, [] {}));
}

TEST_CASE("listeners come, go and dispatch again during a dispatch")
{
    ModuleEvent<int> manager;
    std::string heard;
    engine::Listener second;
    const auto first = manager.addModuleEventListener([&](int event) {
        heard += 'a';
        // The second listener was registered when the dispatch began, but it ends before its turn
        // and stays silent. The inner dispatch of 2 brings the second 'a', and the check for 1
        // stops the recursion there.
        second.end();
        if (event == 1)
            manager.dispatchModuleEvent(2);
    });
    second = manager.addModuleEventListener([&] { heard += 'b'; });
    manager.dispatchModuleEvent(1);
    CHECK(heard == "aa");
}

TEST_CASE("an object's last listener may go while its event is under way")
{
    IDEvent hub;
    engine::Listener listener;
    int heard = 0;
    listener = hub.addObjectIDEventListener(342, 0, [&] {
        // The inner dispatch reaches the end() first, so the outer call returns into a listener
        // that has already ended, and ends it once more.
        if (++heard == 1)
            hub.dispatchObjectIDEvent({342, 0});
        listener.end();
    });
    hub.dispatchObjectIDEvent({342, 0});
    CHECK(heard == 2);
    CHECK_FALSE(hub.hasIDEventListeners());
}

TEST_CASE("the back key closes the newest window, then the newest screen")
{
    std::string closed;
    const auto below = gViewEvent.addBackEventView([&] { closed += 'a'; });
    auto above = gViewEvent.addBackEventView([&] { closed += 'b'; });
    auto window = gViewEvent.addBackSecondEventView([&] { closed += 'w'; });
    CHECK(gViewEvent.dispatchSecondLastEvent());
    // A dispatch doesn't remove the view it called, so each one has to be ended before the next
    // older gets its turn.
    window.end();
    CHECK_FALSE(gViewEvent.dispatchSecondLastEvent());
    CHECK(gViewEvent.dispatchLastEvent());
    above.end();
    CHECK(gViewEvent.dispatchLastEvent());
    CHECK(closed == "wba");
}

TEST_CASE("a set of events fires once they have all come, and again only after a refresh")
{
    CMPEventsTrigger trigger;
    int fired = 0;
    trigger.setupEventsTrigger({{{"a", "b"}, [&] { ++fired; }}});
    // The second "a" doesn't stand in for "b", the first "b" fires, and the second one finds the
    // set already used up.
    for (const char* name : {"a", "a", "b", "b", "c"})
        trigger.notifyEvent(name);
    CHECK(fired == 1);
    trigger.refreshEventsTrigger();
    trigger.notifyEvent("b");
    CHECK(fired == 1);
    trigger.notifyEvent("a");
    CHECK(fired == 2);
}

TEST_CASE("a state machine refuses what has no row, and enters no state twice")
{
    std::string done;
    StateMachine machine("test", "idle", {{"go", {"idle", "running"}, "running"}, {"stop", {StateMachine::any}, "idle"}});
    machine.onEnter("running", [&] { done += 'e'; });
    machine.after("go", [&] { done += 'a'; });
    CHECK(machine.fire("go"));
    // From running to running the after hook runs again, but the enter hook doesn't, hence "eaa".
    CHECK(machine.fire("go"));
    CHECK_FALSE(machine.fire("fly"));
    CHECK(done == "eaa");
    CHECK(machine.is("running"));
}
