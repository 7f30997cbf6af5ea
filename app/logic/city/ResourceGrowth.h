#pragma once

// A stock's amount after some seconds. It grows up to the capacity and no further; what was given beyond stays,
// and an army that eats more than the farms make takes from it in any case.
double grownAmount(double amount, double perHour, double capacity, double seconds);
