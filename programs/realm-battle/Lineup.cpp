/*
 * Turns the text of a battle into a Lineup and writes the lines that report a finished one.
 * Lineup::parse wraps each line in a Words, from which readLine and readMember draw strictly left
 * to right, the first word deciding how the rest is read. Whatever doesn't fit throws
 * std::invalid_argument without knowing where it stands, and parse puts the line number in front.
 * reportText writes its casts and result with the words that readLine takes, so a report can be
 * appended to its line-up and read back.
 */
#include "Lineup.h"

#include <map>
#include <sstream>
#include <stdexcept>

#include <fmt/format.h>

using namespace HBattleWholeDefine;

namespace {

// The words of one line, taken one after another.
class Words {
public:
    // Without a '#' find gives npos and substr takes the whole line; a line that is all comment
    // leaves no words.
    explicit Words(const std::string& line) : stream_(line.substr(0, line.find('#'))) {}

    // At the end of the line the word comes back empty, and the loops over options take that as
    // their end.
    std::string next()
    {
        std::string word;
        stream_ >> word;
        return word;
    }

    template <class Number>
    Number number()
    {
        Number number;
        // Reading stops at the first character that can't belong to the number: `level 20x` gives
        // 20, and the x is met as the next word.
        if (!(stream_ >> number))
            throw std::invalid_argument("a number is missing");
        return number;
    }

    // Pairs like 150010:20 up to the next word.
    std::vector<double> pairs()
    {
        std::vector<double> pairs;
        for (;;) {
            // tellg gives -1 once the last pair has run into the end of the line. There is then no
            // word to go back to, and clearing the flags is enough.
            const auto before = stream_.tellg();
            double key;
            char colon;
            double value;
            // `150010:20 150011:20 extra` gives the flat list 150010, 20, 150011, 20. The attempt
            // on `extra` fails, perhaps after eating some of its letters, so the position goes
            // back to where that attempt began and next() finds the word whole.
            if (!(stream_ >> key >> colon >> value) || colon != ':') {
                stream_.clear();
                if (before != std::istringstream::pos_type(-1))
                    stream_.seekg(before);
                return pairs;
            }
            pairs.insert(pairs.end(), {key, value});
        }
    }

private:
    std::istringstream stream_;
};

// Never returns, so callers can use an iterator or a map entry right after the check that calls
// this.
[[noreturn]] void refuse(const std::string& word)
{
    throw std::invalid_argument(fmt::format("'{}' means nothing here", word));
}

// Takes the kind and its id first, then options in any order up to the end of the line. A repeated
// option overwrites the earlier one.
FightMemberRow readMember(Words& words, bool isAttacker)
{
    FightMemberRow member;
    member.ArmyCate = isAttacker ? HArmyCate::HAtkArmy : HArmyCate::HDefArmy;
    const std::map<std::string, int FightMemberRow::*> kinds{
        {"hero", &FightMemberRow::HeroID}, {"monster", &FightMemberRow::MonsterID}, {"troop", &FightMemberRow::TroopID}};
    const std::string kind = words.next();
    const auto found = kinds.find(kind);
    if (found == kinds.end())
        refuse(kind);
    // The id goes to the field of its kind. The level starts at 1, for a line that names none.
    member.*found->second = words.number<int>();
    (kind == "monster" ? member.MonsterLv : member.HeroLv) = 1;
    // A level has its own field for monsters. A leader goes to HeroID, so `troop 80000 leader
    // 10000` fills TroopID with the one and HeroID with the other.
    const std::map<std::string, int FightMemberRow::*> amounts{
        {"level", kind == "monster" ? &FightMemberRow::MonsterLv : &FightMemberRow::HeroLv},
        {"grade", &FightMemberRow::OrderLv},
        {"star", &FightMemberRow::StarLv},
        {"wave", &FightMemberRow::Times},
        {"count", &FightMemberRow::Count},
        {"leader", &FightMemberRow::HeroID}};
    for (std::string word; !(word = words.next()).empty();) {
        if (const auto amount = amounts.find(word); amount != amounts.end()) {
            member.*amount->second = words.number<int>();
        } else if (word == "boss") {
            member.RoleType = 1;
        } else if (word == "extra") {
            member.ExtraProperty = words.pairs();
        } else if (word == "skills") {
            const auto pairs = words.pairs();
            // Without the word `skills` the optional stays unset, which isn't the same as an empty
            // list; showSkills passes over such members.
            member.UnlockSkill.emplace(pairs.begin(), pairs.end());
        } else {
            refuse(word);
        }
    }
    return member;
}

void readLine(Lineup& lineup, Words& words)
{
    const std::string word = words.next();
    if (word.empty())
        return;
    if (word == "battle") {
        const std::map<std::string, BattleType> types{
            {"arena", BattleType_HeroArena},  {"trial", BattleType_HeroCopy},       {"city", BattleType_TroopCity},
            {"field", BattleType_TroopField}, {"trooptrial", BattleType_TroopCopy}, {"plain", BattleType_Unknown}};
        const std::string type = words.next();
        if (!types.contains(type))
            refuse(type);
        lineup.type = types.at(type);
    } else if (word == "seed") {
        lineup.seed = words.number<std::int64_t>();
    } else if (word == "limit") {
        const std::map<std::string, BattleConfigType> types{
            {"seconds", BattleConfigType_SingleMaxSecond},
            {"speed", BattleConfigType_BaseAttakSpeedTransRatio},
            {"dead", BattleConfigType_AtkArmyLimitDeadNum}};
        const std::string type = words.next();
        if (!types.contains(type))
            refuse(type);
        // Limits add up in the order of the file; a second one of the same kind doesn't replace
        // the first.
        lineup.configs.push_back({types.at(type), words.number<double>()});
    } else if (word == "attacker" || word == "defender") {
        lineup.members.push_back(readMember(words, word == "attacker"));
    } else if (word == "cast") {
        // Parts that the line leaves out keep the values that CheckRecord starts with.
        CheckRecord cast{.cate = HA_SkillCasting};
        const std::map<std::string, int CheckRecord::*> parts{
            {"wave", &CheckRecord::times}, {"step", &CheckRecord::step}, {"uid", &CheckRecord::uid}};
        for (std::string part; !(part = words.next()).empty();) {
            if (!parts.contains(part))
                refuse(part);
            cast.*parts.at(part) = words.number<int>();
        }
        lineup.casts.push_back(cast);
    } else if (word == "result") {
        lineup.result = words.next();
    } else {
        refuse(word);
    }
}

}

Lineup Lineup::parse(const std::string& text)
{
    Lineup lineup;
    std::istringstream lines{text};
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        // Empty lines and comments count too, so the number in a message is the one that an editor
        // shows.
        ++number;
        try {
            Words words{line};
            readLine(lineup, words);
        } catch (const std::invalid_argument& error) {
            throw std::invalid_argument(fmt::format("line {}: {}", number, error.what()));
        }
    }
    return lineup;
}

std::string reportText(const HBaseBattle& battle)
{
    std::string text;
    for (const CheckRecord& cast : battle.GetRecord().GetCheckRecordVec())
        text += fmt::format("cast wave {} step {} uid {}\n", cast.times, cast.step, cast.uid);
    return text + fmt::format("result {}\n", battle.GetResultMd5());
}
