#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// Asks the services beside the game server. The answer comes once, on the game's own thread.
namespace HttpCmd {

struct Reply {
    int status = 0;  // 0 when nobody answered
    std::string body{};

    bool succeeded() const { return status == 200; }
};
using Callback = std::function<void(const Reply&)>;

void request(const std::string& address, Callback callback);
void request(const std::string& address, const std::vector<std::pair<std::string, std::string>>& form, Callback callback);

// Answers in the place of the network. What it has no answer for goes out into the world.
using Service = std::function<std::optional<Reply>(const std::string& address)>;
void useService(Service service);

}
