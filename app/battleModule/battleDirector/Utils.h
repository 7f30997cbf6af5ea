#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/constant/HBattleWholeDefine.h"

namespace Utils {

// The generator of one battle. Whoever has the seed and asks in the same order draws the same numbers, so a draw never
// stands among a function's arguments: compilers work those out in different order.
class Random {
public:
    void uRandomseed(std::int64_t seed);
    int uRandom(int begin, int end);
    int GetRandomNum(int begin, int end) { return uRandom(begin, end); }

    // True with the given chance. A sure thing and an impossible one draw nothing.
    bool RandomCheck(double rate);

    // k different places of a list of n, counted from 0, in the order drawn.
    void randomIndex(int n, int k, std::vector<int>& drawn);

private:
    std::int64_t state_ = 1;
};

// The quicksort that every battle uses. It reorders equals in its own way, and formations and targets depend on that.
template <class T, class Before>
void SortVec(T* a, int l, int u, const Before& before)
{
    while (l < u) {
        if (before(a[u], a[l]))
            std::swap(a[l], a[u]);
        if (u - l == 1)
            return;
        const int m = (l + u + 2) / 2 - 1;  // the middle as counted from 1
        if (before(a[m], a[l]))
            std::swap(a[m], a[l]);
        else if (before(a[u], a[m]))
            std::swap(a[m], a[u]);
        if (u - l == 2)
            return;
        const T pivot = a[m];
        std::swap(a[m], a[u - 1]);
        int i = l;
        int j = u - 1;
        for (;;) {
            while (before(a[++i], pivot)) {
            }
            while (before(pivot, a[--j])) {
            }
            if (j < i)
                break;
            std::swap(a[i], a[j]);
        }
        std::swap(a[u - 1], a[i]);
        SortVec(a, l, i - 1, before);
        l = i + 1;
    }
}

template <class T, class Before>
void SortVec(std::vector<T>& list, const Before& before)
{
    SortVec(list.data(), 0, static_cast<int>(list.size()) - 1, before);
}

// Places are numbered from 1, five to a row.
constexpr int GetRowIndex(int pos)
{
    return (pos + HBattleWholeDefine::HBATTLE_MAX_LINE - 1) / HBattleWholeDefine::HBATTLE_MAX_LINE;
}
constexpr int GetLineIndex(int pos)
{
    return (pos - 1) % HBattleWholeDefine::HBATTLE_MAX_LINE + 1;
}

// Bit 1 is the lowest. A negative number counts as its 32-bit form.
bool GetInt32BitFlag(double number, int bit);

std::vector<std::string> Split(std::string_view text, std::string_view separator);

// A number as records, results and reports write it: up to 14 digits, whole numbers without a point.
void appendNumber(std::string& text, double number);
std::string numberText(double number);

}
