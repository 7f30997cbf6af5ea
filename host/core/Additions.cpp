/*
 * Sums the shares of all registered sources for one addition; the ordered map fixes the order in
 * which they are added.
 */
#include "host/core/Additions.h"

#include <map>

double additionPercentage(const Request& request, int addid, std::span<const ObjectId> heroes)
{
    std::map<AdditionSource, double> shares;
    for (const AdditionShare* entry : AdditionShare::all())
        shares[entry->source] += entry->share(request, addid, heroes);
    double total = 0;
    for (const auto& [source, share] : shares)
        total += share;
    return total;
}
