#pragma once

#include <initializer_list>
#include <vector>

struct Pair {
    int key;
    double value;

    bool operator==(const Pair&) const = default;
};

// Costs, conditions, rewards and additions are written as pairs: object ids, each once, with an amount.
// The lists are short, so looking one up is a walk that allocates nothing.
class PairList {
public:
    PairList() = default;
    PairList(std::initializer_list<Pair> pairs);

    bool contains(int key) const { return find(key) != nullptr; }
    double value(int key, double otherwise = 0) const;

    void set(int key, double value);  // a later value wins
    void add(int key, double value);
    void add(const PairList& more);

    bool empty() const { return pairs_.empty(); }
    std::size_t size() const { return pairs_.size(); }
    auto begin() const { return pairs_.begin(); }
    auto end() const { return pairs_.end(); }
    const Pair& front() const { return pairs_.front(); }

    bool operator==(const PairList&) const = default;

    static const PairList none;

private:
    const Pair* find(int key) const;

    std::vector<Pair> pairs_;
};

// One thing that a package holds or a purchase gives: with `rate` as its chance, or as a third number of the table's own.
struct Result {
    int key;
    double value;
    double rate;

    bool operator==(const Result&) const = default;
};
using ResultList = std::vector<Result>;
