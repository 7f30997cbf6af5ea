/*
 * Keeps unconfirmed receipts as a JSON list in the preferences and posts them to their servers,
 * once on adding and then every 30 seconds. The stored list is the only record: each change reads
 * it afresh, alters it and writes it back.
 */
#include "app/models/platform/Receipts.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/logic/general/GeneralLogic.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/httpnet/HttpCmd.h"
#include "app/models/login/GameTop.h"
#include "app/models/platform/SignedForm.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"

#include <nlohmann/json.hpp>

using namespace std::chrono_literals;

namespace {

constexpr auto key = "pendingReceipts";
constexpr int refused = 403;

// [[server, receipt, account], ...]; older games kept no accounts, and before that no servers.
nlohmann::json pending()
{
    // With exceptions turned off, broken text parses to a discarded value, which is no array and
    // so counts as an empty list.
    nlohmann::json list = nlohmann::json::parse(engine::preferences().text(key, "[]"), nullptr, false);
    if (!list.is_array())
        return nlohmann::json::array();
    for (auto& entry : list) {
        // Both steps can apply to one entry: "r" becomes [server, "r"] and then, having two parts,
        // gets the account as its third.
        if (entry.is_string())
            entry = {global.DN, entry};
        if (entry.size() == 2)
            entry.push_back(gModuleMgr.getObject<GameTop>().account());
    }
    return list;
}

// What the player is told, and the log: everything but the receipt itself.
std::string productOf(const nlohmann::json& entry)
{
    // sdkmodule::rechargeSuccess builds "player,receipt,shopID,price", so the third part is the
    // shop id.
    const auto parts = GeneralLogic::Split(entry.at(1).get<std::string>(), ",");
    return parts.size() > 2 ? parts[2] : "";
}

void forget(const nlohmann::json& entry)
{
    // The list is read again because it may have changed while the request was under way; a second
    // reply for the same entry finds nothing to erase.
    nlohmann::json left = pending();
    if (const auto found = std::find(left.begin(), left.end(), entry); found != left.end())
        left.erase(found);
    engine::preferences().set(key, left.dump());
}

} // namespace

Receipts::Receipts()
{
    again_ = engine::scheduler().every(30s, [this] { sendAll(); });
}

void Receipts::add(const std::string& receipt)
{
    nlohmann::json list = pending();
    list.push_back({global.DN, receipt, gModuleMgr.getObject<GameTop>().account()});
    // Stored before anything is sent, so a restart in between doesn't lose the receipt.
    engine::preferences().set(key, list.dump());
    sendAll();
}

void Receipts::sendAll()
{
    for (const nlohmann::json& entry : pending()) {
        const std::string server = entry.at(0);
        // An entry without a server can't be sent and stays in the list.
        if (server.empty())
            continue;
        const std::string address = gNetAddress::address(server, "/lowphp/verifyIAPReceipt.php");
        HttpCmd::request(
            address, signedForm(address, entry.at(1).get<std::string>(), entry.at(2).get<std::string>()), [entry](const HttpCmd::Reply& reply) {
                // A failure other than 403 keeps the entry for the next round.
                if (!reply.succeeded() && reply.status != refused)
                    return;
                forget(entry);
                if (reply.status == refused)
                    Launcher::showAlert(textOf("tip_recharegefail"), productOf(entry), {textOf("close")}, {});
            });
    }
}
