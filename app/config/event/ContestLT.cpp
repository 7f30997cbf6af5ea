/*
 * Joins a contest task's first target from its own table with its points from TaskLT, which count
 * as 0 when TaskLT has none.
 */
#include "app/config/event/ContestLT.h"

#include "app/config/Table.h"
#include "app/config/task/TaskTexts.h"

ContestTaskRow ContestTaskRow::read(const TableRow& row)
{
    const int task = row.integer("TaskID");
    return {task, taskTargets(row, "Target").front(), TaskLT::GetSoloEventReward(task).value_or(0)};
}

const ContestTaskRow* ContestLT::GetTask(int task)
{
    static const Table<ContestTaskRow> table{"L_SoloEvent", &ContestTaskRow::TaskID};
    return table.find(task);
}
