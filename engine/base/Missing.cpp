/*
 * Turns kind and name into one message, which is both the error's text and the key by which a
 * repeat stays silent.
 */
#include "engine/base/Missing.h"

#include "engine/base/Errors.h"

#include <fmt/format.h>

#include <set>
#include <stdexcept>

namespace engine {

void reportMissing(std::string_view kind, std::string_view name)
{
    static std::set<std::string> reported;
    std::string what = fmt::format("there is no {} '{}'", kind, name);
    if (reported.insert(what).second)
        reportError(std::make_exception_ptr(std::out_of_range(what)));
}

}  // namespace engine
