#pragma once

#include <functional>

// Between the first data and the main scene: may this version of the game play on this server at all?
// `enter` goes on into the game, `maintained` hears that the server is closed to this account.
void CheckVersion(std::function<void()> enter, bool needLoading, std::function<void()> maintained = {});
