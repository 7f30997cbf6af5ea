/*
 * Helpers whose exact results battles rely on are held to fixed values here: random draws,
 * chances, sorting, number texts and saved values. Each test calls the helpers directly, without
 * tables or a battle. Where draws matter the generator is seeded anew, so that one check doesn't
 * shift the numbers of the next.
 */
#include "app/battleModule/battleDirector/TableText.h"
#include "app/battleModule/battleDirector/Utils.h"

#include <doctest/doctest.h>

TEST_CASE("the generator draws the same numbers from the same seed everywhere")
{
    Utils::Random random;
    std::vector<int> drawn;
    for (int i = 0; i < 5; ++i)
        drawn.push_back(random.uRandom(1, 1000));
    CHECK(drawn == std::vector{25, 693, 809, 234, 203});

    random.uRandomseed(1);
    // The old content of the list is replaced. Asking for 9 of 5 gives all five once, and the
    // first three are the same as when 3 were asked for.
    random.randomIndex(5, 3, drawn);
    CHECK(drawn == std::vector{4, 0, 2});
    random.uRandomseed(1);
    random.randomIndex(5, 9, drawn);
    CHECK(drawn == std::vector{4, 0, 2, 3, 1});

    // The whole state shows in a range as wide as it.
    constexpr int widest = 2147483646;
    // Seed 0 gives 2531011 and seed 1 gives 214013 more, 2745024; seed -5 gives five times 214013
    // less, 1460946. The last seed is a multiple of 2147483647 plus 1 and so acts as seed 1.
    random.uRandomseed(-5);
    CHECK(random.uRandom(0, widest) == 1460946);
    random.uRandomseed(0);
    CHECK(random.uRandom(0, widest) == 2531011);
    random.uRandomseed(2147483647LL * 4000000000LL + 1);
    CHECK(random.uRandom(0, widest) == 2745024);
}

TEST_CASE("a chance draws only when it is one")
{
    Utils::Random random;
    // The draw after the check tells whether the check used one: 25 is the first number after seed
    // 1, 693 the second.
    const auto drawsNext = [&](double rate) {
        random.uRandomseed(1);
        random.RandomCheck(rate);
        return random.uRandom(1, 1000);
    };
    CHECK(drawsNext(0) == 25);
    CHECK(drawsNext(1) == 25);
    CHECK(drawsNext(-3) == 25);
    CHECK(drawsNext(std::nan("")) == 25);
    CHECK(drawsNext(0.0005) == 693);

    // 1 - 7 x 0.05 is a hair below 0.65, and that hair counts: of the draws 1 to 1000, 649 succeed.
    random.uRandomseed(1);
    const double rate = 1 - 7 * 0.05;
    for (int i = 0; i < 100000; ++i) {
        // The copy shows the coming draw without moving the original. RandomCheck then uses that
        // same draw, so both keep in step through all the rounds.
        Utils::Random same = random;
        const int draw = same.uRandom(1, 1000);
        if (random.RandomCheck(rate) != (draw <= 649))
            FAIL("draw ", draw);
    }
}

TEST_CASE("sorting leaves equals in the order that formations depend on")
{
    const auto sorted = [](std::vector<std::pair<char, int>> list) {
        Utils::SortVec(list, [](const auto& a, const auto& b) { return a.second > b.second; });
        std::string order;
        for (const auto& [name, key] : list)
            order += name;
        return order;
    };
    // A stable sort would give ABCD here, so the standard sorts can't take the place of this one.
    CHECK(sorted({{'A', 0}, {'B', 0}, {'C', 0}, {'D', 0}}) == "ACBD");
    CHECK(sorted({{'A', 0}, {'B', 0}, {'C', 0}, {'D', 0}, {'E', 0}}) == "ADCBE");
    CHECK(sorted({{'A', 1}, {'B', 1}, {'C', 2}}) == "CBA");
    CHECK(sorted({{'A', 0}, {'B', 0}, {'C', 0}}) == "ABC");
}

TEST_CASE("numbers are written alike on every machine")
{
    // Fourteen significant digits are kept: 9e13 just fits and is written out, 1e15 takes an
    // exponent.
    for (const auto& [number, text] : std::vector<std::pair<double, std::string>>{
             {38, "38"}, {0.5, "0.5"}, {1e15, "1e+15"}, {12.5, "12.5"}, {1.0 / 3, "0.33333333333333"}, {-0.0, "-0"}, {9e13, "90000000000000"}})
        CHECK(Utils::numberText(number) == text);
    CHECK(Utils::GetInt32BitFlag(-1, 32));
    // Bits count from 1: 5 is binary 101, so bits 1 and 3 are set and 2 is not. Bit 33 doesn't
    // exist and reads as unset.
    CHECK_FALSE(Utils::GetInt32BitFlag(5, 2));
    CHECK(Utils::GetInt32BitFlag(5, 3));
    CHECK_FALSE(Utils::GetInt32BitFlag(5, 33));
}

TEST_CASE("a value comes back from its text, and a text that is none is refused")
{
    using Utils::Value;
    // The zero byte is added apart, since a literal turned into a string would end at it.
    const std::string odd = std::string{"a \"quoted\"\\ line\nand\r zero"} + '\0' + "!";
    const Value value{Value::Table{
        {std::int64_t{1}, Value{7.0}}, {std::int64_t{2}, Value{odd}}, {std::string{"inner"}, Value{Value::Table{{std::string{"is"}, Value{true}}}}}}};
    const auto read = Utils::unserialize(Utils::serialize(value));
    REQUIRE(read);
    CHECK(*read == value);
    CHECK(Utils::serialize(Value{Value::Table{{std::int64_t{1}, Value{7.0}}, {std::int64_t{2}, Value{8.0}}}}) == "{\n[1]=7,\n[2]=8,\n}");
    // Even a missing comma after the last entry is refused, and so is anything behind the closing
    // brace.
    for (const char* text : {"", "os.exit()", "{", "{[1]=7}", "{[1]=print,}", "{[1]=7,}x", "\"open", "nil"})
        CHECK_MESSAGE(!Utils::unserialize(text), text);
    // Depth alone must lead to a refusal, not to an exhausted stack.
    CHECK(!Utils::unserialize(std::string(100000, '{')));
}
