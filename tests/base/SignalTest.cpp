/*
 * Checks that a dispatch copes with listeners that end, connect others or destroy the signal
 * itself.
 */
#include "engine/base/Signal.h"

using namespace engine;

TEST_CASE("listeners may come and go, and the signal may die, during its own dispatch")
{
    auto signal = std::make_unique<Signal<int>>();
    std::string heard;
    Listener second, late;
    const Listener first = signal->connect([&](int) {
        heard += "first ";
        second.end();
        if (!late)
            late = signal->connect([&](int) { heard += "late "; });
    });
    second = signal->connect([&](int) { heard += "second "; });
    const Listener third = signal->connect([&](int number) {
        heard += "third ";
        if (number == 2)
            signal.reset();
    });

    signal->dispatch(1);
    // second was ended before its turn, and late, connected during this dispatch, waits for the
    // next one.
    CHECK(heard == "first third ");
    heard.clear();
    signal->dispatch(2);
    // third destroys the signal, yet late, which comes after it, is still called.
    CHECK(heard == "first third late ");
    CHECK(signal == nullptr);
}
