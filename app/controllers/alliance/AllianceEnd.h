#pragma once

#include "app/controllers/base/UINavigationController.h"
#include "engine/base/Signal.h"

#include <functional>

// For a page that only members see. Whoever is sent away, or whose alliance is dissolved, reads so, once, and then goes on as
// the page that was opened first wants it.
engine::Listener tellsOfAlliancesEnd(std::function<void()> then = functionCommon::popToMain);
