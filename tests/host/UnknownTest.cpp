/*
 * Plays a kingdom through rounds of altered requests, then damages copies of the world that
 * results and starts a host on each. liveFully writes the full database and gives its accounts a
 * key the test holds; columnsOf lists the integer columns to damage, and realQuestions prepares
 * well-formed requests. The first test spreads the columns over the copies, logs in and sends bare
 * and filled requests; it passes if nothing throws or breaks off. A copy has to be changed before
 * a host opens it. The second test lets a smith's order for an unknown recipe fall due.
 */
#include "Odd.h"

#include "app/constant/WholeDefineCity.h"
#include "engine/base/Database.h"
#include "host/core/Due.h"
#include "proto/MergeEquipPB.pb.h"
#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>
#include <google/protobuf/stubs/logging.h>
#include <google/protobuf/text_format.h>

#include <fmt/format.h>

namespace {

struct Column {
    std::string table, name;
};

// All that may hold the number of a table's row. Without the others nobody would find his world again.
std::vector<Column> columnsOf(engine::Database& db)
{
    std::vector<Column> columns;
    auto row = db.query("SELECT tables.name, columns.name FROM sqlite_master tables JOIN pragma_table_info(tables.name) columns "
                        "WHERE tables.type = 'table' AND columns.type = 'INTEGER' AND columns.name NOT IN ('player', 'zone', 'id', 'private', "
                        "'blocked', 'closed', 'end') "
                        "AND tables.name NOT LIKE 'sqlite_%' ORDER BY 1, 2");
    while (row.step())
        columns.push_back({row.get<std::string>(0), row.get<std::string>(1)});
    return columns;
}

// As the game asks them.
std::vector<CommandMessage> realQuestions(const Host& host)
{
    // The factory owns the types its messages are made from, so it has to outlive each record. The
    // questions take only serialized bytes with them.
    google::protobuf::DynamicMessageFactory factory;
    std::vector<CommandMessage> questions;
    for (const RealRequest& sample : realRequests()) {
        CommandMessage message{sample.group, sample.question};
        const std::unique_ptr<google::protobuf::Message> record{factory.GetPrototype(host.handlerOf(message)->record)->New()};
        google::protobuf::TextFormat::ParseFromString(sample.record, record.get());
        message.WriteBinary(record->SerializeAsString());
        questions.push_back(std::move(message));
    }
    return questions;
}

// Of what hasn't come about the player has one all the same.
void fillUp(engine::Database& db, PlayerId player)
{
    // The names are gathered first, so that no query is still reading the list of tables while
    // rows are inserted.
    std::vector<std::string> tables;
    for (auto row = db.query("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'"); row.step();)
        tables.push_back(row.get<std::string>(0));
    for (const std::string& table : tables) {
        if (number(db, "SELECT count(*) FROM \"" + table + '"') != 0)
            continue;
        std::string values;
        // The INSERT names no columns, so there must be one value for each, in declared order. The
        // test for player comes first because that column may be an INTEGER too: for player 7,
        // columns player, lv and data of type BLOB give (7, 1, '').
        for (auto row = db.query("SELECT name, type FROM pragma_table_info(?)", table); row.step();)
            values += (values.empty() ? "" : ", ") +
                      (row.get<std::string>(0) == "player"    ? std::to_string(player)
                       : row.get<std::string>(1) == "INTEGER" ? "1"
                                                              : "''");
        db.run("INSERT INTO \"" + table + "\" VALUES (" + values + ")");
    }
}

// A world in which people have done whatever a game asks for.
void liveFully(const std::filesystem::path& file, const AccountKey& key)
{
    TestKingdom kingdom{3, file};
    enrich(kingdom);
    engine::setErrorHandler([](const std::string&) {});
    Nonsense nonsense;
    WorldNumbers numbers;
    // The return type is spelled out so that the list comes back by reference and isn't copied for
    // each field.
    nonsense.meant = [&](const std::string& field) -> const std::vector<std::int64_t>& { return numbers.of(field); };
    google::protobuf::DynamicMessageFactory factory;
    const google::protobuf::LogSilencer quiet;
    const auto real = realRequests();
    for (int round = 0; round < 10; ++round) {
        // Read anew in each round, because orders of the rounds before may have made rows whose
        // numbers can now be named. Ten rounds of 30 minutes make five hours of the world's time.
        numbers.read(kingdom.host->db());
        nonsense.pairs = numbers.pairs;
        for (const RealRequest& sample : real) {
            CommandMessage message{sample.group, sample.question};
            const Handler* const handler = kingdom.host->handlerOf(message);
            if (!handler || !handler->record)
                continue;
            const std::unique_ptr<google::protobuf::Message> wish{factory.GetPrototype(handler->record)->New()};
            google::protobuf::TextFormat::ParseFromString(sample.record, wish.get());
            nonsense.change(*wish);
            message.WriteBinary(wish->SerializeAsString());
            // What the order returns is not looked at; a refused request is no failure here.
            kingdom.on(kingdom.players.front(), [&](Request& request) { orders::give(request, message); });
        }
        kingdom.turn(std::chrono::minutes{30});
    }
    fillUp(kingdom.host->db(), kingdom.players.front());
    // The account stores what checkProof makes of the key's proof. Without it the test could not
    // log in as lord0 with that same key later.
    kingdom.host->db().run("UPDATE account SET key = ?", *checkProof("lord0", "", key.prove("lord0", "")));
}

}

TEST_CASE("a number that no table knows any more ends nothing, wherever a world holds it")
{
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder.path);
    const std::filesystem::path full = folder.path / "full.db", spoilt = folder.path / "spoilt.db";
    const AccountKey key = AccountKey::make();
    liveFully(full, key);
    // The temporary database lives until the end of this line, so it is gone before the file is
    // copied.
    const std::vector<Column> columns = columnsOf(*std::make_unique<engine::Database>(full));
    const std::vector<CommandMessage> questions = realQuestions(*TestHost{}.host);

    // Each world has some of them, so that one start tries many. The second kind of number lies among those that are known.
    constexpr std::size_t worlds = 20;
    // The first text has no placeholder and comes out of the formatting unchanged; the second adds
    // 300 to the column's own value. For a column lv they give "lv" = 987654 and "lv" = "lv" +
    // 300.
    for (const char* const unknown : {"987654", "{} + 300"})
        for (std::size_t world = 0; world < worlds; ++world) {
            std::filesystem::copy_file(full, spoilt, std::filesystem::copy_options::overwrite_existing);
            std::string changed;
            // Column i is changed in world i % 20. With 45 columns, world 0 gets columns 0, 20 and
            // 40, and world 19 only column 19.
            for (std::size_t i = world; i < columns.size(); i += worlds) {
                const auto& [table, name] = columns[i];
                // OR IGNORE leaves a row as it was where the new number would break a unique rule,
                // so a unique column takes 987654 in one row at most.
                engine::Database{spoilt}.run(
                    fmt::format("UPDATE OR IGNORE \"{}\" SET \"{}\" = {}", table, name, fmt::format(fmt::runtime(unknown), '"' + name + '"')));
                changed += table + "." + name + " ";
            }
            CAPTURE(changed);
            TestHost host{spoilt};
            TestPlayer player{host, "lord0"};
            player.key = key;
            REQUIRE(player.login() == 0);
            // Every question the features answer is sent once without a body; the filled ones
            // follow, because they get further into the handlers.
            for (const Feature* feature : Feature::all())
                for (const auto& [question, handler] : feature->answers)
                    player.net().sendCmdP(CommandMessage{question.first, question.second});
            for (const CommandMessage& question : questions)
                player.net().sendCmdP(question);
            host.pass(std::chrono::minutes{1});
        }
}

TEST_CASE("an order of the smith whose recipe is gone gives its materials back")
{
    constexpr int material = 75000, goneRecipe = 987'654'321;
    TestKingdom kingdom{1};
    const auto owned = [&] { return kingdom.ask(kingdom.players.front(), [](Request& request) { return Goods{request}.ownedCount(material); }); };
    const double before = owned();
    kingdom.on(kingdom.players.front(), [](Request& request) {
        tutorial::MergeEquipPB order;
        order.set_reelid(goneRecipe);
        order.add_item()->set_key(material);
        request.db().run("INSERT INTO forge (id, data) VALUES (?, ?)",
                         due::begin(request, QueueType::EquipMergeProQue, std::chrono::seconds{1}, goneRecipe), order.SerializeAsString());
    });
    // The order takes one second, so two are enough for it to fall due. It has to return its one
    // item and also leave the table, or it would come due for nothing again.
    kingdom.turn(std::chrono::seconds{2});
    CHECK(owned() == before + 1);
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM forge") == 0);
}
