#pragma once

#include "app/config/task/TaskLT.h"

// A contest's task brings points: so many for so much of it.
struct ContestTaskRow {
    int TaskID;
    TaskTarget Target;
    int Prize;

    static ContestTaskRow read(const TableRow& row);
};

namespace ContestLT {

const ContestTaskRow* GetTask(int task);

}
