#include "app/models/platform/Receipts.h"

#include "app/command/HttpCmd.h"
#include "app/component/global.h"
#include "app/models/platform/RC4Encrypt.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"

#include <nlohmann/json.hpp>

using namespace std::chrono_literals;

namespace {

constexpr auto key = "pendingReceipts";

nlohmann::json pending()
{
    const auto list = nlohmann::json::parse(engine::preferences().text(key, "[]"), nullptr, false);
    return list.is_array() ? list : nlohmann::json::array();
}

} // namespace

Receipts::Receipts()
{
    again_ = engine::scheduler().every(30s, [this] { sendFirst(); });
}

void Receipts::add(const std::string& receipt)
{
    nlohmann::json list = pending();
    list.push_back(receipt);
    engine::preferences().set(key, list.dump());
    sendFirst();
}

void Receipts::sendFirst()
{
    const nlohmann::json list = pending();
    if (list.empty() || global.DN.empty())
        return;
    const std::string receipt = list.front();
    HttpCmd::request(gNetAddress::RECHARGE_HTTP(), {{"p", RC4Encrypt::Encrypt(receipt)}}, [=](const HttpCmd::Reply& reply) {
        nlohmann::json left = pending();
        if (!reply.succeeded() || left.empty() || left.front() != receipt)
            return;
        left.erase(left.begin());
        engine::preferences().set(key, left.dump());
    });
}
