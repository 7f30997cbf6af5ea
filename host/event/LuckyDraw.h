#pragma once

#include "app/config/Table.h"

#include <vector>

// The great wheel: ten prizes for some hours, and a pot that grows with everybody's spins.
namespace luckyDraw {

inline constexpr int pot = 18;  // the row that wins it
inline constexpr int spinGold = 80, spinCoins = 1, renewalGold = 50;
inline constexpr int potPerSpin = 8;

struct PrizeRow {
    int ID;
    Pair Reward;
    double Weight;

    static PrizeRow read(const TableRow& row) { return {row.integer("ID"), *row.pairs("Reward").begin(), row.number("Weight")}; }
};
const Table<PrizeRow>& prizes();

std::vector<int> newWheel();  // rows, in the order of the places. The pot always has one
std::vector<double> odds(const std::vector<int>& wheel);

}
