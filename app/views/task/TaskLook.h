#pragma once

struct TaskTarget;
struct TaskRow;

// Tasks have no pictures of their own: they look like what they are about.
int pictureOf(const TaskTarget& target);  // an object id, 0 for none
int pictureOf(const TaskRow& task);
