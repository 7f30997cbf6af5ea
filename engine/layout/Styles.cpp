#include "engine/layout/Styles.h"

#include "engine/base/Missing.h"

#include <fmt/format.h>

#include <stdexcept>

namespace engine {

using nlohmann::json;

void Styles::add(const json& styles)
{
    for (const auto& [name, style] : styles.items()) {
        if (!written_.emplace(name, style).second)
            throw std::invalid_argument(fmt::format("the style '{}' is defined twice", name));
    }
    complete_.clear();
}

const json& Styles::get(const std::string& name)
{
    const auto known = complete_.find(name);
    if (known != complete_.end())
        return known->second;
    const auto found = written_.find(name);
    if (found == written_.end()) {
        reportMissing("style", name);
        static const json plain = json::object();
        return plain;
    }
    if (!beingMade_.insert(name).second)
        throw std::invalid_argument(fmt::format("the style '{}' is like itself", name));
    json style = found->second;
    if (const auto like = style.find("like"); like != style.end()) {
        json complete = get(like->get<std::string>());
        style.erase("like");
        complete.merge_patch(style);
        style = std::move(complete);
    }
    beingMade_.erase(name);
    return complete_.emplace(name, std::move(style)).first->second;
}

}  // namespace engine
