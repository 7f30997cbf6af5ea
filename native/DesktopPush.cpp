/*
 * Keeps each notification in the base class and also starts a timer for it, which shows the text
 * when it is due.
 */
#include "native/DesktopPush.h"

#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "native/Program.h"

#include <algorithm>

DesktopPush::DesktopPush(std::function<bool()> isHidden, Show show) : isHidden_(std::move(isHidden)), show_(std::move(show)) {}

void DesktopPush::add(std::int64_t delay, const std::string& text, std::int64_t key, const std::string& name)
{
    NativePush::add(delay, text, key, name);
    due_.emplace(std::pair{key, name}, engine::scheduler().after(std::chrono::seconds{std::max<std::int64_t>(0, delay)}, [this, text] {
        // Asked when the time comes, not when it is added: if the game is visible then, the
        // notification is dropped, not put off.
        if (isHidden_())
            show_(text);
    }));
}

void DesktopPush::remove(std::int64_t key, const std::string& name)
{
    NativePush::remove(key, name);
    due_.erase({key, name});
}

void DesktopPush::notify(const std::string& text)
{
    // After "--" a text that begins with a dash isn't taken for an option.
    if (!startProgram({"notify-send", "--app-name=Realm", "--", text}))
        engine::logInfo("the desktop has no notify-send to say: {}", text);
}
