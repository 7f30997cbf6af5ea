#pragma once

#include "app/config/task/TaskLT.h"

// The short texts in which the task tables write targets, "3=0=20000=5,5=341=0=1000", and prizes, "342=0=10,90001=0=1".
std::vector<TaskTarget> taskTargets(const TableRow& row, std::string_view column);
std::vector<Pair> taskPrizes(const TableRow& row, std::string_view column);
