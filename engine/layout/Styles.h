#pragma once

#include <nlohmann/json.hpp>

#include <map>
#include <set>
#include <string>

namespace engine {

// The named looks of res/style. One may be "like" another, and says only what it changes.
class Styles {
public:
    void add(const nlohmann::json& styles);

    // With all that it takes over from the styles it is like; one that doesn't exist says nothing. The result lives until the
    // styles are read again.
    const nlohmann::json& get(const std::string& name);

private:
    std::map<std::string, nlohmann::json> written_;
    std::map<std::string, nlohmann::json> complete_;
    std::set<std::string> beingMade_;
};

}  // namespace engine
