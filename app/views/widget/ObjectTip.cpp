/*
 * Supplies an overload of showObjectTip that takes three arguments and returns at once.
 */
#include "app/views/widget/ObjectTip.h"

void showObjectTip(int, Vec2, int) {}
