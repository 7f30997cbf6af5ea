/*
 * Checks on an SQLite database in memory that a Transaction which ends without commit leaves none
 * of its rows.
 */
#include "engine/base/Database.h"

using namespace engine;

TEST_CASE("what was not committed is taken back")
{
    Database db{":memory:"};
    db.script("CREATE TABLE stock(item INTEGER, name TEXT)");
    {
        const Transaction abandoned{db};
        db.run("INSERT INTO stock VALUES(?, ?)", 1, "gold");
    }
    {
        Transaction kept{db};
        // The length keeps the zero byte inside the text; without it the string would end at "fo".
        db.run("INSERT INTO stock VALUES(?, ?)", 2, std::string{"fo\0od", 5});
        kept.commit();
    }
    auto row = db.query("SELECT item, name FROM stock");
    REQUIRE(row.step());
    CHECK(row.get<int>(0) == 2);
    CHECK(row.get<std::string>(1) == std::string{"fo\0od", 5});
    CHECK_FALSE(row.step());
}
