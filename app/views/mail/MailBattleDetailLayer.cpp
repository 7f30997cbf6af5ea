/*
 * Turns the record of a battle into a book that can be read round by round, and shows it as a
 * list. bookOf() walks through the battles and their steps, addRound() writes a heading and the
 * actions of each round, and spansOf() puts one action into coloured words with the help of say().
 * The finished entries go to the list, whose rows show either a heading or a line of text. A
 * second window explains the two colours with the same say().
 */
#include "app/views/mail/MailBattleDetailLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineMail.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/Windows.h"
#include "app/views/battle/TroopBattleSides.h"
#include "engine/Canvas.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <vector>

namespace {

using Action = tutorial::BattleRecordActionPB;
using engine::TextSpan;

// Used as indexes into hasActed as well as compared with the armycate of actions and reports, so
// they must stay 0 and 1.
constexpr int attackingSide = 0, defendingSide = 1;
const Color attackerBlue = Color::hex(0x7CC8FF), defenderYellow = Color::hex(0xF2DC5A), lossRed = Color::hex(0xFF7A66),
            gainGreen = Color::hex(0x7FE08A), plain = Color::hex(0xF4EAD2);

const ListedScreens mailBattleDetail{[](ScreenList& list) {
    list.add<MailBattleDetailLayer>("MailBattleDetailLayer", [] {
        return std::make_unique<MailBattleDetailLayer>(ReplayMgr::Replay{.report = exampleReport(true), .battles = exampleRecord()});
    });
    list.add<MailBattleDetailTipWindow>("MailBattleDetailTipWindow");
}};

// A round's heading, or what somebody did in it.
struct Entry {
    // Round and names are filled for a heading only, spans for a line only. Empty spans are what
    // marks a heading, so a line must have at least one span.
    int round = 0;
    std::string attacker{}, defender{};
    std::vector<TextSpan> spans{};
};

Color colorOf(int side)
{
    return side == attackingSide ? attackerBlue : defenderYellow;
}

// A sentence in white whose {places} have the colours of what stands there.
void say(std::vector<TextSpan>& spans, std::string_view sentence, const std::map<std::string_view, TextSpan>& parts)
{
    // Cuts the sentence at each place: "Hit {target}!" becomes "Hit " in plain, the target in its
    // own colour, and "!" in plain. A name that isn't in parts makes at() throw, so texts and
    // callers have to agree on the names.
    for (std::size_t open = sentence.find('{'); open != std::string_view::npos; open = sentence.find('{')) {
        const std::size_t end = sentence.find('}', open);
        spans.push_back({std::string(sentence.substr(0, open)), plain});
        spans.push_back(parts.at(sentence.substr(open + 1, end - open - 1)));
        sentence.remove_prefix(end + 1);
    }
    spans.push_back({std::string(sentence), plain});
}

// "50 Spearmen (Lv. 3)"
std::string troopText(int troop, std::int64_t count, int lv)
{
    return textOf("battle_troop", {{"troop", DescriptionLT::GetCount(troop, count)}, {"lv", std::max(1, lv)}});
}

// What happens to those who are struck is told with the blow.
bool isTold(const Action& action)
{
    // Actions of these kinds get no line of their own, and addRound() doesn't count them as the
    // side having acted.
    constexpr std::array untold{
        ActionCate::A_BeAttack, ActionCate::A_Loss, ActionCate::A_LossBeAttack, ActionCate::A_DieBeAttack, ActionCate::A_Hidden};
    return std::ranges::find(untold, action.actioncate()) == untold.end();
}

// Does nothing without skills, so that no joining word is left hanging at the end of the sentence.
void addSkills(std::vector<TextSpan>& spans, const TextSpan& troop, std::int64_t count, const google::protobuf::RepeatedField<int>& skills)
{
    if (skills.empty())
        return;
    const auto nameOfSkill = [](int skill) { return textOf("battle_buff_" + std::to_string(skill)); };
    spans.push_back({textOf("battle_then"), plain});
    // The count is filled in by textOf(), while troop and skills must still be places in its
    // result for say() to colour them.
    say(spans, textOf("battle_attack_on", {{"count", count}}), {{"troop", troop}, {"skills", {listText(skills, nameOfSkill), gainGreen}}});
}

// There are three forms: a move, the death of a person, and a blow with its losses and skills. The
// first two return early, because target and losses are told only for a blow.
std::vector<TextSpan> spansOf(const Action& action, int phase)
{
    const int side = action.armycate();
    const TextSpan troop{troopText(action.troopid(), action.troopcount(), action.trooplv()), colorOf(side)};
    std::vector<TextSpan> spans;
    if (phase == Battle_Rule::BattleRule_ArmyMove || action.actioncate() == ActionCate::A_Move) {
        const std::int64_t line = side == attackingSide ? action.line() + action.value() : action.line() - action.value();
        say(spans, textOf("battle_attack_move", {{"count", action.troopcount()}, {"line", line}}), {{"troop", troop}});
        return spans;
    }
    if (action.actioncate() == ActionCate::A_PersonDie) {
        say(spans, textOf("battle_attack_die"), {{"troop", {DescriptionLT::GetName(action.troopid()), colorOf(side)}}});
        return spans;
    }
    const std::string verb = "battle_action_" + std::to_string(action.actioncate());
    // An action names only the side that acts, so the target gets the colour of the opposite one.
    const TextSpan target{troopText(action.targettroopid(), action.targettroopcount(), action.targettrooplv()),
                          colorOf(side == attackingSide ? defendingSide : attackingSide)};
    // An action kind that has no text of its own is told with the general sentence
    // battle_action_0.
    say(spans, textOf(hasText(verb) ? verb : "battle_action_0", {{"count", action.troopcount()}}), {{"troop", troop}, {"target", target}});
    spans.push_back({textOf("battle_then"), plain});
    // The value of a blow is the number of the target's troops that were lost, whereas in a move
    // it is a distance.
    spans.push_back(
        {textOf("battle_attack_lost", {{"troop", DescriptionLT::GetCount(action.targettroopid(), action.value())}, {"count", action.value()}}),
         lossRed});
    // The skills of the one who strikes come first, then those of the one struck, each after the
    // joining word that addSkills() puts in.
    addSkills(spans, troop, action.troopcount(), action.buff());
    addSkills(spans, target, action.targettroopcount(), action.targetbuff());
    return spans;
}

void addRound(std::vector<Entry>& book, const tutorial::BattleRecordStepPB& step, const std::string& attacker, const std::string& defender,
              int ownSide)
{
    book.push_back({.round = step.round(), .attacker = attacker, .defender = defender});
    // The index just behind the heading, kept as a number because push_back may move the vector
    // and make an iterator invalid. In an empty book it is 1.
    const std::size_t heading = book.size();
    bool hasActed[2] = {};
    for (const auto& phase : step.rounddata())
        for (const Action& action : phase.recordlist()) {
            // Only the phases of moving and of fighting are told. Actions in other phases leave
            // hasActed as it was.
            const bool isPhaseTold =
                phase.battlecate() == Battle_Rule::BattleRule_ArmyMove || phase.battlecate() == Battle_Rule::BattleRule_RoundBattle;
            if (!isPhaseTold || !isTold(action))
                continue;
            // Whatever isn't the attacking side counts as defending, which keeps the index within
            // the two elements.
            hasActed[action.armycate() == attackingSide ? attackingSide : defendingSide] = true;
            book.push_back({.spans = spansOf(action, phase.battlecate())});
        }
    // The lines for idle sides go right below the heading, above the actions. Both are inserted at
    // the same index, so if neither side acted, the defender's line ends up above the attacker's.
    for (const int side : {attackingSide, defendingSide})
        if (!hasActed[side])
            book.insert(book.begin() + std::ptrdiff_t(heading),
                        {.spans = {{textOf(side == ownSide ? "battle_noAction_my" : "battle_noAction_ot"), plain}}});
}

std::vector<Entry> bookOf(const ReplayMgr::Replay& replay)
{
    // The report knows the name of the main player on each side. Player 0 is taken to be that one
    // too; others who fought are looked up by their id.
    const auto nameOfPlayer = [](std::int64_t player, const tutorial::MailBattleSidePB& side) {
        return player == 0 || player == side.id() ? nameOf(side) : otherMgr().GetPlayerData(player).player->playername();
    };
    // Rounds of all battles in the replay go into one book, in the order of the record. Steps for
    // the beginning and the end are left out, otherwise they would get headings like rounds.
    std::vector<Entry> book;
    for (const auto& battle : replay.battles.battlerecordlistpb())
        for (const auto& step : battle.battlerecordlist())
            if (step.battlecate() != Battle_Rule::BattleRule_BattleBegin && step.battlecate() != Battle_Rule::BattleRule_BattleEnd)
                addRound(book, step, nameOfPlayer(battle.atkplayerid(), replay.report.atkinfo()),
                         nameOfPlayer(battle.defplayerid(), replay.report.definfo()), replay.report.armycate());
    return book;
}

class MailBattleDetailContentCell final : public engine::Row {
public:
    MailBattleDetailContentCell() : Row("battle_book_row") {}
    void setData(const Entry& entry)
    {
        // Both parts are shown or hidden on each call, so a row that gets a new entry keeps
        // nothing visible of the former one.
        const bool isHeading = entry.spans.empty();
        get("panel_round").setVisible(isHeading);
        get("lab_line").setVisible(!isHeading);
        if (!isHeading)
            return get<Label>("lab_line").setText(entry.spans);
        get<Label>("lab_round").setText(textOf("battle_round_title", {{"round", entry.round}}));
        get<Label>("lab_name_1").setText(entry.attacker);
        get<Label>("lab_name_2").setText(entry.defender);
    }
};

}

MailBattleDetailLayer::MailBattleDetailLayer(const ReplayMgr::Replay& replay) : WindowBase(textOf("battle_record_title"), "Large")
{
    setSpeaker(WhoSpeaks::officer);
    addToWindow(loadLayout("battle_book"));
    // Must be complete before lab_none is set, and is moved into the list last: after the move it
    // can no longer be asked whether it is empty.
    std::vector<Entry> book = bookOf(replay);
    get<Label>("lab_none")
        .setText(textOf("mail_battle_detail_empty", {{"def", nameOf(replay.report.definfo())}, {"atk", nameOf(replay.report.atkinfo())}}));
    get("lab_none").setVisible(book.empty());
    get<ListView>("list").show<MailBattleDetailContentCell>(std::move(book));
    get<Button>("btn_explain").onTap([] { openWindow<MailBattleDetailTipWindow>(); });
}

MailBattleDetailTipWindow::MailBattleDetailTipWindow() : WindowBase(textOf("mail_battle_detail_explain"), "Small")
{
    // These two only lend their names to the examples; it is the colour beside them that is
    // explained.
    constexpr int spearman = 80000, gunner = 80001;
    setSpeaker(WhoSpeaks::officer);
    Node& signs = addToWindow(loadLayout("battle_book_signs"));
    const auto explain = [this](std::string_view label, std::string_view tip, const TextSpan& troop) {
        std::vector<TextSpan> spans;
        say(spans, textOf(tip), {{"troop", troop}});
        get<Label>(label).setText(spans);
    };
    explain("lab_attackers", "mail_battle_detail_atk_tip", {DescriptionLT::GetName(spearman), attackerBlue});
    explain("lab_defenders", "mail_battle_detail_def_tip", {DescriptionLT::GetName(gunner), defenderYellow});
    // The texts have just been set, so the layout is settled before the height of the signs is
    // read for the window.
    settle();
    fitTo(signs.height() + 12);
}
