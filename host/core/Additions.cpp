#include "host/core/Additions.h"

double additionPercentage(const Request& request, int addid, std::span<const ObjectId> heroes)
{
    Additions additions;
    for (const AdditionShare* source : AdditionShare::all())
        additions.set(source->source, [&request, source](int id, std::span<const ObjectId> list) {
            return source->share(request, id, list);
        });
    return additions.GetAdditionPercentage(addid, heroes);
}
