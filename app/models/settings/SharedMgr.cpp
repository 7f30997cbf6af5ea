/*
 * Sends invitation codes, gift codes and mail binding requests to their services, keeps the lists
 * that come back and shows outcomes in popups. Each question is one text of joined fields, which
 * ask() passes either to the game's host or, signed, over HTTP; both ways end in a JSON object or
 * in the handler for no answer. An answered claim for a friend's code, an invitation prize or the
 * mail prize asks for its list again, so known_ changes only through list answers and Refresh().
 */
#include "app/models/settings/SharedMgr.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/GeneralLogic.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/base/Questions.h"
#include "app/models/city/CityMgr.h"
#include "app/models/httpnet/HttpCmd.h"
#include "app/models/login/GameTop.h"
#include "app/models/platform/SignedForm.h"
#include "app/models/platform/platform.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"
#include "proto/ServicePB.pb.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <span>

namespace {

using Json = nlohmann::json;

// Reads the leading digits: "12ab" gives 12. Empty text, a leading space or a number too large for
// an int leaves 0.
int number(const std::string& text)
{
    int value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

// Takes 3 as well as "3". A missing field reads as 0, so callers for whom that differs from a real
// 0 check contains() first.
int number(const Json& object, const char* name)
{
    const auto found = object.find(name);
    return found == object.end() ? 0 : found->is_number() ? found->get<int>() : found->is_string() ? number(found->get<std::string>()) : 0;
}

// A number is turned into text by way of an integer, so a code sent as 1234 still reads "1234".
std::string text(const Json& object, const char* name)
{
    const auto found = object.find(name);
    return found == object.end() ? ""
           : found->is_string()  ? found->get<std::string>()
           : found->is_number()  ? std::to_string(found->get<std::int64_t>())
                                 : "";
}

// ["342,50", "46200,1"]
std::vector<Gain> rewards(const Json& list)
{
    std::vector<Gain> found;
    // Anything but an array is read as an empty one, and an entry that isn't text splits into too
    // few parts to count.
    for (const Json& entry : list.is_array() ? list : Json::array()) {
        const auto parts = GeneralLogic::Split(entry.is_string() ? entry.get<std::string>() : "", ",");
        if (parts.size() >= 2)
            found.push_back({number(parts[0]), number(parts[1])});
    }
    return found;
}

std::string language()
{
    return locale() == "arab" ? "ar" : locale() == "zh_cn" ? "zh-CN" : locale() == "cht" ? "zh-TW" : "en";
}

std::string serverAndPlayer(std::string_view separator)
{
    const auto& player = playerMgr();
    return fmt::format("{}{}{}", player.GetKingdom(), separator, player.GetPlayerid());
}

// An older host doesn't know the question, and says nothing at all.
void askHost(std::string_view address, const std::string& question, std::function<void(const Json&)> heard, std::function<void()> unanswered)
{
    constexpr std::chrono::seconds patience{15};
    // Both callbacks below share this timer, and whichever runs ends it. Otherwise unanswered()
    // would still be called after the host had replied in time.
    const auto silence = std::make_shared<engine::Listener>(engine::scheduler().after(patience, unanswered));
    tutorial::ServicePB wish;
    wish.set_path(std::string{serviceAt(address)});
    wish.set_data(question);
    CmdPB::ask<tutorial::ServicePB>(
        CMD_EVENT_MODULE, CTS_ASK_SERVICE, wish,
        [heard = std::move(heard), unanswered, silence](const tutorial::ServicePB& reply) {
            silence->end();
            // With exceptions switched off, malformed text gives a discarded value. That is no
            // object, so it ends in unanswered() like silence does.
            const Json answer = Json::parse(reply.data(), nullptr, false);
            answer.is_object() ? heard(answer) : unanswered();
        },
        [unanswered, silence] {
            silence->end();
            unanswered();
        });
}

// A service elsewhere wants it signed by the account. Whoever has only looked needn't hear that none answers.
void ask(
    std::string (*address)(std::string_view data), const std::string& question, std::function<void(const Json&)> heard,
    std::function<void()> unanswered = [] {})
{
    // The address is built with empty data just to see whose it is. The host gets the question as
    // it stands, without the signed form.
    if (gNetAddress::isOfHost(address("")))
        return askHost(address(""), question, std::move(heard), std::move(unanswered));
    const auto form = signedForm(address(""), question, gModuleMgr.getObject<GameTop>().account());
    // Each begin() needs its end() with the same number, so the reply ends it before looking at
    // whether the request succeeded.
    const int number = questions().begin();
    HttpCmd::request(address(form[0].second), {form[1], form[2]},
                     [number, heard = std::move(heard), unanswered = std::move(unanswered)](const HttpCmd::Reply& reply) {
                         questions().end(number);
                         // A failed request is parsed as empty text, which is no JSON, and so
                         // takes the same way as a garbled answer.
                         const Json answer = Json::parse(reply.succeeded() ? reply.body : "", nullptr, false);
                         answer.is_object() ? heard(answer) : unanswered();
                     });
}

// One row of a table: the status number that a service sends, and the text keys of the popup's
// title and content.
struct Outcome {
    int status;
    std::string_view title, content;
};
// Row 0 is also used by sendCode() for a code that it turns down itself.
constexpr Outcome ofFriendsCode[]{
    {0, "tip_invite_code_error", "tip_fill_out_code_error"},
    {1, "tip_invite_code_error", "tip_code_has_been_used"},
    {2, "tip_get_success", "tip_send_invite_code_success"},
    {3, "tip_condition_insufficient", "tip_use_code_condition"},
    {99, "tip_unknow_error", "tip_unknow_error_use_code"}};
// Serves invitation prizes and the mail prize. The numbers mean other things than in the table
// above: 0 is a wrong code there, but an unmet condition here.
constexpr Outcome ofPrize[]{
    {0, "tip_condition_insufficient", "tip_get_invite_reward_condition"},
    {1, "tip_unknow_error", "tip_unknow_error_use_code"},
    {99, "tip_unknow_error", "tip_unknow_error_use_code"},
    {2, "tip_get_success", "tip_send_invite_code_success"},
    {3, "tip_repeat_get", "tip_repeat_get_invite_reward"}};
// A service that says nothing of the outcome has nothing to tell the player.
int outcomeIn(const Json& answer)
{
    // No table has a row for -1, so tell() shows nothing.
    constexpr int none = -1;
    return answer.contains("status") ? number(answer, "status") : none;
}

// Each gift code outcome has this title, so only the content tells them apart.
constexpr std::string_view giftCode = "tip_default_title";
constexpr Outcome ofGiftCode[]{
    {0, giftCode, "invitation_code_system_err"},
    {1, giftCode, "invitation_code_success"},
    {2, giftCode, "invitation_code_no_exist"},
    {3, giftCode, "invitation_code_cannot_use"},
    {4, giftCode, "invitation_code_cannot_use"},
    {5, giftCode, "invitation_code_incorrect_version"},
    {6, giftCode, "invitation_code_incorrect_version"},
    {7, giftCode, "invitation_code_time_out"},
    {8, giftCode, "invitation_code_used"},
    {9, giftCode, "invitation_code_used_all"}};

// `told` is handed to the popup as its callback. A status without a row opens no popup, and `told`
// is dropped with it.
void tell(std::span<const Outcome> outcomes, int status, std::function<void()> told = {})
{
    const auto outcome = std::ranges::find(outcomes, status, &Outcome::status);
    if (outcome != outcomes.end())
        ErrHandle::PopupTip({.title = textOf(outcome->title), .content = textOf(outcome->content), .callback = std::move(told)});
}

// For claims, where the player waits for an outcome. The two list requests keep ask()'s default
// and stay quiet.
void tellOfSilence()
{
    ErrHandle::PopupTip({.content = textOf("tip_unknow_error")});
}

} // namespace

// Back to the defaults, where hasEntered is true: until a list arrives, isFillOutCode() says that
// a code has been entered.
void SharedMgr::Refresh()
{
    known_ = {};
}

void SharedMgr::requestRewardList()
{
    // Player 42 of kingdom 7 asks "get_7_42".
    ask(gNetAddress::REQUEST_SHARE_REWARD_LIST, "get_" + serverAndPlayer("_"), [this](const Json& answer) {
        // Any other result leaves known_ as it was and sends no event.
        if (text(answer, "result") != "success")
            return;
        known_.hasEntered = number(answer, "status") == 1;
        // A missing code or count keeps its earlier value, while the reward for entering a code is
        // replaced each time, by nothing if the field is missing.
        if (answer.contains("code"))
            known_.inviteCode = text(answer, "code");
        if (answer.contains("invitecount"))
            known_.inviteCount = number(answer, "invitecount");
        known_.codeReward = rewards(answer.value("InviteLevel", Json{}));
        // The tiers may come as an array or as an object, whose values are then walked. Without
        // such a list the old tiers stay; an empty one clears them.
        if (const Json list = answer.value("list", Json{}); list.is_array() || list.is_object()) {
            known_.tiers.clear();
            for (const Json& tier : list)
                known_.tiers.push_back({number(tier, "num"), text(tier, "name"), number(tier, "status"),
                                        rewards(tier.contains("reword") ? tier["reword"] : tier.value("reward", Json{}))});
            // getInviteRewardList() promises the fewest friends first, whatever order the service
            // sends. Tiers with equal numbers keep theirs.
            std::ranges::stable_sort(known_.tiers, {}, &Tier::num);
        }
        dispatchModuleEvent({SharedEvent::event_request_shared_data_success});
    });
}

// A separator in the code would change the question's meaning.
void SharedMgr::sendCode(const std::string& code)
{
    if (code.empty())
        return;
    // "AB_CD" would arrive as two fields, so it is answered here as a wrong code, without a
    // request.
    if (code.find('_') != std::string::npos)
        return tell(ofFriendsCode, 0);
    const int castle = cityMgr().GetBuildCastleLv();
    // With a castle of level 12 and the code ABC, the question reads "send_7_42_12_ABC_en".
    ask(
        gNetAddress::REQUEST_SHARE_GET_CODE_REWARD, fmt::format("send_{}_{}_{}_{}", serverAndPlayer("_"), castle, code, language()),
        [this](const Json& answer) {
            tell(ofFriendsCode, outcomeIn(answer));
            // Asked for whatever the outcome, so that hasEntered comes from the service and isn't
            // guessed here.
            requestRewardList();
        },
        tellOfSilence);
}

// `tier` is a Tier's name, not its number of friends.
void SharedMgr::getInviteReward(const std::string& tier)
{
    ask(
        gNetAddress::REQUEST_SHARE_GET_REWARD, fmt::format("receive_{}_{}_{}", serverAndPlayer("_"), tier, language()),
        [this](const Json& answer) {
            tell(ofPrize, outcomeIn(answer));
            requestRewardList();
        },
        tellOfSilence);
}

// Unlike the reward list, this answer isn't checked for a "result": any JSON object replaces the
// rewards and sends the event. The status changes only if it is given.
void SharedMgr::requestBundingEmailRewardList()
{
    ask(gNetAddress::REQUEST_BUNDING_EMAIL, "1_get_" + serverAndPlayer("_"), [this](const Json& answer) {
        const auto parts = GeneralLogic::Split(text(answer, "reward"), ",");
        known_.bindingReward.clear();
        // The rewards come as one flat text: "342,50,46200,1" gives {342, 50} and {46200, 1}. A
        // last part without a partner is left out.
        for (std::size_t i = 0; i + 1 < parts.size(); i += 2)
            known_.bindingReward.push_back({number(parts[i]), number(parts[i + 1])});
        if (answer.contains("status"))
            known_.bindingStatus = number(answer, "status");
        dispatchModuleEvent({SharedEvent::event_request_bunding_email_data_success});
    });
}

void SharedMgr::getBundingEmailReward()
{
    // The same address as for the list; only "receive" in place of "get" makes it a claim.
    ask(
        gNetAddress::REQUEST_BUNDING_EMAIL, fmt::format("1_receive_{}_{}", serverAndPlayer("_"), language()),
        [this](const Json& answer) {
            tell(ofPrize, outcomeIn(answer));
            requestBundingEmailRewardList();
        },
        tellOfSilence);
}

void SharedMgr::getInvitationCodeReward(const std::string& code, std::function<void()> told)
{
    constexpr int unknown = 2;
    // Fields are joined by '@' here, so '_' may stand in a gift code but '@' may not. Such a code
    // gets the row for one that doesn't exist, and `told` still goes to its popup.
    if (code.find('@') != std::string::npos)
        return tell(ofGiftCode, unknown, std::move(told));
    // Code first, then kingdom, player, language, device, channel and version: "ABC@7@42@en@…". An
    // unknown device is sent as 1.
    ask(
        gNetAddress::REQUEST_INVITATION_CODE,
        fmt::format("{}@{}@{}@{}@{}@{}", code, serverAndPlayer("@"), language(), platform::getDevice().value_or(1), Launcher::channel,
                    Launcher::newBaseVersion),
        [told = std::move(told)](const Json& answer) { tell(ofGiftCode, outcomeIn(answer), told); }, tellOfSilence);
}

SharedMgr& sharedMgr()
{
    return gModuleMgr.sharedMgr<SharedMgr>();
}
