/*
 * Opens the same scouted letter once for each tier in a single game, with more learned each time,
 * and checks which texts the page shows. The visible part of the page is flattened into one
 * string, so each check is a plain substring search in it.
 */
#include "tests/mail/Letters.h"

#include "app/controllers/mail/MailDetailController.h"

using namespace std::chrono_literals;

namespace {

std::string textsBelow(const engine::Node& node)
{
    std::string texts = node.isVisible() ? node.shownText() + "\n" : "";
    // A hidden node ends the walk, so a visible child below a hidden parent isn't counted as seen.
    if (node.isVisible())
        for (const auto& child : node.children())
            texts += textsBelow(*child);
    return texts;
}

}

TEST_CASE("who has learned more reads more in the same scout's report")
{
    TestScreen game;
    const MailPtr report = exampleLetters::scouted();
    struct {
        int level;
        std::vector<std::string> seen, hidden;
    } const tiers[] = {
        {1, {"148.2k", "Unknown", "Traps"}, {"8,400", "Soldiers in the city", "Heroes", "Reinforcements"}},
        {2, {"8,400", "Soldiers in the city", "Some"}, {"Spearman", "Reinforcements"}},
        {4, {"Infantry", "Many", "Reinforcements"}, {"Spearman", "18,400"}},
        {5, {"Spearman", "Many", "Heroes"}, {"18,400", "Level 9"}},
        {7, {"Friends: 1"}, {"18,400", "1,200"}},
        {9, {"18,400", "Level 9", "Level 31"}, {"1,200"}},
        {10, {"18,400", "1,200"}, {"Unknown"}},
    };
    for (const auto& tier : tiers) {
        learnToScout(game, tier.level);
        gNavigationController->pushNew<MailDetailController>(report);
        game.wait(1s);
        const std::string page = textsBelow(game.find("report"));
        for (const std::string& text : tier.seen)
            CHECK_MESSAGE(page.find(text) != std::string::npos, tier.level, " should see ", text);
        // A text is also found inside a longer one: "8,400" is part of "18,400", so at level 1 its
        // absence rules out both numbers.
        for (const std::string& text : tier.hidden)
            CHECK_MESSAGE(page.find(text) == std::string::npos, tier.level, " should not see ", text);
        // Leaves the page before the next tier, which pushes a new one built from what is known by
        // then.
        game.back();
    }
}
