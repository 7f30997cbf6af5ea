#pragma once

#include "app/config/task/TaskLT.h"

// What brings points in a contest: so many for so much of it.
struct ContestTaskRow {
    int TaskID;
    TaskTarget Target;
    int Prize;

    static ContestTaskRow read(const TableRow& row);
};

namespace ContestLT {

const ContestTaskRow* GetTask(int task);

}
