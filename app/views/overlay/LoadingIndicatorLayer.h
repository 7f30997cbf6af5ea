#pragma once

#include <optional>
#include <string>

// The one loading screen: what is being done, how far it is, and something to read meanwhile.
class LoadingIndicatorLayer {
public:
    struct Params {
        std::optional<std::string> text{};
        std::optional<bool> withbackground{};
        std::optional<bool> showtips{};
        std::optional<int> loadPercent{};
    };
    static void start(const Params& params);  // changes only what is given
    static void stop();
    static bool isShown();
};
