#pragma once

#include "app/config/PairList.h"
#include "app/views/widget/ItemIcon.h"

// One thing that a chest or an offer surely holds, in a line below it.
class SingleCell final : public Node {
public:
    SingleCell(int item, double count);

    static ResultList sure(const ResultList& contents);  // nothing for what holds a single thing: its own text says that
};
