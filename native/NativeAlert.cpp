/*
 * Logs a notice in place of showing it and calls `closed` before show returns, so whoever waits
 * for a button goes on.
 */
#include "native/NativeAlert.h"

#include "engine/base/Log.h"
#include "native/Replaceable.h"

namespace {
Replaceable<NativeAlert> alertPart;
}

void NativeAlert::show(const std::string& title, const std::string& text, const std::vector<std::string>&, std::function<void()> closed)
{
    engine::logWarning("{}: {}", title, text);
    if (closed)
        closed();
}

NativeAlert& nativeAlert()
{
    return alertPart.get();
}

void useNativeAlert(NativeAlert* alert)
{
    alertPart.use(alert);
}
