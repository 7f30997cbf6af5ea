/*
 * Trades a code for a gift through a web page. The first part of the request is looked up in the
 * table of codes, and the row found is tested for its date, for an earlier use by this player and
 * for the number of users. Then the use is written down and the reward mailed; the outcome goes
 * back as "status".
 */
#include "app/config/TableRow.h"
#include "app/logic/general/TextRules.h"
#include "host/core/Feature.h"
#include "host/settings/GiftLetter.h"
#include "host/web/PlayerPage.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cctype>

// Codes that somebody has been given, each good for one gift.
namespace {

// What the player is told.
enum Outcome { Success = 1, Unknown = 2, TooOld = 7, UsedByYou = 8, UsedUp = 9 };

struct CodeRow {
    std::string Code;
    PairList Reward;
    int Count;          // players who may use it; 0: any number
    std::string Until;  // a date, or nothing

    static CodeRow read(const TableRow& row) { return {row.text("Code"), row.pairs("Reward"), row.integer("Count"), row.textOrNone("Until")}; }
};

// Blanks go and letters are raised first, so "ab c1" finds the row "ABC1"; rows must therefore
// hold capitals without blanks. The pointer stays good because the rows are static.
const CodeRow* find(std::string code)
{
    static const std::vector<CodeRow> rows = readRows<CodeRow>("L_GiftCode");
    std::erase(code, ' ');
    std::ranges::transform(code, code.begin(), [](unsigned char letter) { return std::toupper(letter); });
    const auto found = std::ranges::find(rows, code, &CodeRow::Code);
    return found == rows.end() ? nullptr : &*found;
}

Outcome use(Request& request, const CodeRow& code)
{
    if (!code.Until.empty() && std::chrono::seconds{functionCommon::convertToSecondByTimeStr(code.Until)} < request.now)
        return TooOld;
    // Asked before the count, so that the last permitted user hears on a second try that he has
    // used the code, not that it is used up.
    if (request.db().query("SELECT 1 FROM gift_code WHERE player = ? AND code = ?", request.player, code.Code).step())
        return UsedByYou;
    auto users = request.db().query("SELECT count(*) FROM gift_code WHERE code = ?", code.Code);
    // With a Count of 3, the fourth player finds three rows and is turned away.
    if (code.Count > 0 && users.step() && users.get<int>(0) >= code.Count)
        return UsedUp;
    request.db().run("INSERT INTO gift_code (player, code) VALUES (?, ?)", request.player, code.Code);
    sendGift(request, "gift_code", code.Reward);
    return Success;
}

// "code@server@player@..."
nlohmann::json redeem(Request& request, const std::vector<std::string>& parts)
{
    const CodeRow* const code = find(parts[0]);
    return {{"status", int{code ? use(request, *code) : Unknown}}};
}
const PlayerPage redeemPage{"/lowphp/awardkey.php", "@", 2, redeem};

const Feature giftCodes{R"(
    CREATE TABLE IF NOT EXISTS gift_code (
        player INTEGER NOT NULL,
        code TEXT NOT NULL,
        PRIMARY KEY (player, code)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS gift_code_users ON gift_code(code);
)",
                        {}};

} // namespace
