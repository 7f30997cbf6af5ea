/*
 * Builds rich worlds and digs usable numbers out of them, for tests that send odd requests. enrich
 * fills the cities of a whole TestKingdom, WorldNumbers then collects what stands in the integer
 * columns of a database, and realRequests reads recorded requests from a text file. A WorldNumbers
 * object knows nothing until read has been called, and another call of read replaces all that it
 * knew.
 */
#pragma once

#include "tests/game/Nonsense.h"
#include "tests/host/TestKingdom.h"

#include "app/config/object/ObjectLT.h"
#include "app/logic/general/ItemLibClassify.h"
#include "engine/base/Files.h"
#include "host/core/Feature.h"

#include <cctype>
#include <map>
#include <sstream>

// Some of everything that can be owned. What can't be had twice, or not without something else, is left out.
inline void ownEverything(const Request& player)
{
    std::vector<int> objects;
    readTable("L_ObjectIcon", [&](const TableRow& row) { objects.push_back(row.integer("First")); });
    for (const int object : objects) {
        // Objects whose category belongs to no library are passed over before anything is written.
        if (!ItemLibClassify::GetLibraryCID(ItemLibClassify::GetCateIDOID(object)))
            continue;
        // Each object has a savepoint of its own, kept only if the change went through. One that
        // throws therefore loses just its own writes, and the objects before it stay.
        engine::Savepoint part{player.db()};
        try {
            Goods{player}.change(object, 20);
            part.keep();
        } catch (const std::exception&) {
        }
    }
}

// Lords with grown cities and full bags, in alliances.
inline void enrich(TestKingdom& kingdom)
{
    for (const PlayerId player : kingdom.players) {
        kingdom.on(player, [](Request& request) {
            // Buildings at level 0 are left as they are.
            request.db().run("UPDATE building SET lv = 25 WHERE player = ? AND lv > 0", request.player);
            ownEverything(request);
            Goods goods{request};
            for (const int much : {objectCateID::GOLD, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE,
                                   objectCateID::SILVER, objectCateID::POWER})
                goods.change(much, 1e8);
        });
    }
    kingdom.ally();
}

// Numbers that mean something in a world: by the name of the field, and pairs of an object and its private number.
class WorldNumbers {
public:
    void read(engine::Database& db)
    {
        // fields_ holds copies of numbers from columns_, so it has to be emptied too, or answers
        // about an earlier world would survive.
        columns_.clear(), fields_.clear(), pairs.clear();
        std::vector<std::string> tables;
        for (auto row = db.query("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'"); row.step();)
            tables.push_back(row.get<std::string>(0));
        for (const std::string& table : tables) {
            // Maps the name in small letters to the name as the table spells it: the first is for
            // comparing, the second for the queries.
            std::map<std::string, std::string> names;
            for (auto row = db.query("SELECT name FROM pragma_table_info(?) WHERE type = 'INTEGER'", table); row.step();)
                names[lower(row.get<std::string>(0))] = row.get<std::string>(0);
            // Names of columns and tables can't be bound like values, so they are put into the
            // query in quotes. Columns of the same name share one list across all tables, with at
            // most 40 numbers from each.
            for (const auto& [name, column] : names)
                for (auto row = db.query("SELECT \"" + column + "\" FROM \"" + table + "\" LIMIT 40"); row.step();)
                    columns_[name].push_back(row.get<std::int64_t>(0));
            // Every combination that a table has gives pairs: with "private", "object" and "hero",
            // each row yields two. Both names are tested first, because names[...] would otherwise
            // add an empty entry.
            for (const char* own : {"private", "place", "instance"})
                for (const char* kind : {"object", "kind", "id", "quest", "hero"})
                    if (names.contains(own) && names.contains(kind))
                        for (auto row = db.query("SELECT \"" + names[kind] + "\", \"" + names[own] + "\" FROM \"" + table + "\" LIMIT 4000");
                             row.step();)
                            pairs.push_back({row.get<int>(0), row.get<int>(1)});
        }
    }

    const std::vector<std::int64_t>& of(const std::string& field)
    {
        // Matches when either name contains the other: the column "hero" serves a field "heroId",
        // and a field "id" also gets a column "playerid". The result is kept, even if empty, and
        // the reference stays good until the next read.
        const auto [entry, isNew] = fields_.try_emplace(field);
        if (isNew)
            for (const auto& [column, numbers] : columns_)
                if (const std::string name = lower(field); name.find(column) != name.npos || column.find(name) != column.npos)
                    entry->second.insert(entry->second.end(), numbers.begin(), numbers.end());
        return entry->second;
    }

    std::vector<ObjectId> pairs;

private:
    static std::string lower(std::string name)
    {
        // Taken as unsigned char, because tolower is undefined for the negative values that a
        // plain char may have.
        std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
        return name;
    }

    std::map<std::string, std::vector<std::int64_t>> columns_, fields_;
};

// Requests that the game has really made, a line each: group, question, record. tests/game/KeptRequests.h keeps them.
struct RealRequest {
    int group, question;
    std::string record;
};
inline std::vector<RealRequest> realRequests()
{
    std::vector<RealRequest> all;
    std::istringstream lines{engine::readFile(engine::projectFile("tests/host/requests.txt"))};
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words{line};
        RealRequest& request = all.emplace_back();
        // The line "3 17 ab cd" gives group 3, question 17 and the record "ab cd": blanks before
        // the record are skipped, those inside it stay.
        words >> request.group >> request.question >> std::ws;
        std::getline(words, request.record);
    }
    return all;
}
