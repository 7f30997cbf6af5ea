/*
 * Picks what is special about a war for the throne: the table row that sets its guards, and the
 * alliance that is keenest on it. Both choices follow from the id of the war, so nothing has to be
 * stored and repeated calls agree while the data stays the same.
 */
#include "host/throne/Weeks.h"

#include "app/config/Table.h"
#include "app/logic/player/People.h"
#include "host/alliance/Treasury.h"
#include "host/chat/Voices.h"

namespace {

struct WeekRow {
    int Index;
    std::vector<double> Guards;
    bool IsClaimed;

    static WeekRow read(const TableRow& row) { return {row.integer("Index"), row.numbers("Guards"), row.integer("IsClaimed") != 0}; }
};

const Table<WeekRow>& weeks()
{
    static const Table<WeekRow> table{"L_ThroneWeek", &WeekRow::Index};
    return table;
}

}

namespace throne {

// Enough players want to be king themselves.
Week weekOf(const Request& request, int kingdom, const Occasion& war)
{
    const auto& rows = weeks().rows();
    // Otherwise the rows take turns: with 5 rows, war 7 gets row 7 % 5 = 2, counted from 0. The
    // table needs at least one row.
    const WeekRow& row = voices::hasCompany(request, kingdom) ? rows.front() : rows[std::size_t(war.id) % rows.size()];
    return {row.Index, row.Guards, row.IsClaimed};
}

std::int64_t keenest(const Request& request, int kingdom, const Occasion& war)
{
    std::vector<std::int64_t> all;
    // Sorted, so that the same index below means the same alliance at each call. Alliances without
    // lords are left out.
    for (auto row = request.db().query("SELECT aid FROM alliance WHERE zone = ? ORDER BY aid", kingdom); row.step();)
        if (const auto aid = row.get<std::int64_t>(0);
            aid % people::playersOfServer >= people::firstAlliance && !alliances::lords(request.db(), aid).empty())
            all.push_back(aid);
    return all.empty() ? 0 : all[std::size_t(war.id) % all.size()];
}

std::optional<Occasion> nextWar(HostTime now)
{
    const auto running = calendar::current(Season::Throne, now);
    return running ? running : calendar::next(Season::Throne, now);
}

}
