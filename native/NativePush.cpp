/*
 * Keeps notifications in lists by key and name, without any timer; the part in use can be
 * replaced.
 */
#include "native/NativePush.h"

#include "native/Replaceable.h"

namespace {
Replaceable<NativePush> pushPart;
}

void NativePush::add(std::int64_t delay, const std::string& text, std::int64_t key, const std::string& name)
{
    scheduled_[{key, name}].push_back({delay, text});
}

void NativePush::remove(std::int64_t key, const std::string& name)
{
    scheduled_.erase({key, name});
}

const std::vector<NativePush::Notification>& NativePush::scheduled(std::int64_t key, const std::string& name)
{
    // An unknown key gets an empty list here, so the reference is valid until remove erases that
    // entry.
    return scheduled_[{key, name}];
}

NativePush& nativePush()
{
    return pushPart.get();
}

void useNativePush(NativePush* push)
{
    pushPart.use(push);
}
