/*
 * Taps the same place again and again on the listed screens and fails where a later tap costs the
 * player something he had not been shown. Two fingers override how a single tap is made: one
 * strikes twice in quick succession, the other up to four times with pauses. Both learn through
 * the tap gate which control took a tap, and compare what the host's database holds before and
 * after it. The test cases vary what the player owns, the pause between taps and the half of the
 * screens, and are skipped unless doctest is told to run skipped ones.
 */
#include "tests/screens/Finger.h"

#include "app/logic/general/ItemLibClassify.h"
#include "app/views/bag/ItemActions.h"

#include <functional>
#include <map>

namespace {

// Where a quick second tap does the same once more, and nobody loses by it.
const std::set<std::string> harmless{"main/main_bottom/to_map/btn_home", "main/navigation/leaders/hero_list/panel_change/btn_leader",
                                     "main/navigation/fighters/hero_list/panel_change/btn_line_trials"};

// Drops ASCII digits, spaces and punctuation, so that a running counter doesn't make a control
// look new: "Upgrade 3/5" and "Upgrade 4/5" both give "Upgrade". Bytes from 128 up are kept, which
// leaves letters outside ASCII whole in UTF-8. A hidden node adds nothing, and neither do its
// children.
std::string lettersOn(const Node& node)
{
    std::string letters = node.isVisible() && node.kind() != "check" ? node.shownText() : "";  // a tick may come and go
    std::erase_if(letters, [](unsigned char letter) { return letter < 128 && !std::isalpha(letter); });
    if (node.isVisible())
        for (const auto& child : node.children())
            letters += lettersOn(*child);
    return letters;
}

// Words may change on what is neither a button nor a row: a teacher goes on speaking.
struct Seen {
    explicit Seen(const Node& node) : kind(kindOf(node))
    {
        if (dynamic_cast<const engine::Button*>(&node) || kind.find("row_") != kind.npos)
            words = lettersOn(node);
    }
    // Compares kind first and then words, in the order they are declared. This makes Seen fit for
    // a std::set and also brings the == that the fingers use.
    auto operator<=>(const Seen&) const = default;

    std::string kind;
    std::string words;
};

// The goods are summed up for each object and may grow; others is one text of row counts that can
// only be compared as a whole.
struct Possessions {
    std::map<int, std::int64_t> goods;
    std::string others;
};

// Sees what takes each tap.
class WatchedFinger : public Finger {
public:
    explicit WatchedFinger(TestScreen& game) : Finger(game)
    {
        // Takes the present gate out and keeps it, because the new one asks it before letting a
        // tap through and the destructor puts it back.
        gate_ = engine::input().setTapGate({});
        engine::input().setTapGate([this](Node& control) {
            const Seen seen(control);
            const bool isAllowed = gate_(control);
            // Only the first control that is allowed counts as the taker of a tap, even if the
            // gate is asked about more.
            if (isAllowed && !taker_)
                taker_ = seen;
            return isAllowed;
        });
    }
    // The gate set above captures this object, so it must not stay in place after the finger is
    // gone.
    ~WatchedFinger() override { engine::input().setTapGate(std::move(gate_)); }

protected:
    // Forgets the last taker first, so an empty result means that no control accepted this very
    // tap. The gate has to be asked during tapAt, as the answer is read right after it.
    std::optional<Seen> takerOfTap(Vec2 place)
    {
        taker_.reset();
        game_.tapAt(place);
        return taker_;
    }

    // What the host knows; resources aside, which come by themselves.
    Possessions possessions()
    {
        Possessions all;
        game_.host().perform(playerMgr().GetPlayerid(), [&](Request& request) {
            for (auto row = request.db().query("SELECT object, sum(count) FROM item WHERE player = ? GROUP BY object", request.player); row.step();)
                all.goods[row.get<int>(0)] = row.get<std::int64_t>(1);
            all.goods.erase(objectCateID::POWER);  // nobody gives it, and it falls when soldiers go hungry
            // Each entry completes a query such as "SELECT count(*) FROM building WHERE player =
            // ?", and the same words label its number in the text.
            for (const char* const table : {"building WHERE player", "buff WHERE player", "alliance_member WHERE player", "city_post WHERE player"}) {
                auto row = request.db().query(std::string("SELECT count(*) FROM ") + table + " = ?", request.player);
                row.step();
                all.others += std::string(table) + " " + std::to_string(row.get<int>(0)) + "; ";
            }
        });
        return all;
    }

    // Having more is fine, and objects that are new afterwards aren't looked at. An object whose
    // rows are gone counts as spent.
    static void checkNothingIsSpent(const Possessions& before, const Possessions& after)
    {
        for (const auto& good : before.goods) {
            const auto left = after.goods.find(good.first);
            CHECK_MESSAGE((left != after.goods.end() && left->second >= good.second), "less of ", good.first);
        }
    }

private:
    engine::Input::TapGate gate_;
    std::optional<Seen> taker_;
};

// Taps everything twice at the same place, as an impatient hand does.
class HastyFinger final : public WatchedFinger {
public:
    HastyFinger(TestScreen& game, engine::Duration apart) : WatchedFinger(game), apart_(apart) {}

private:
    void tap(Vec2 place) override
    {
        // Has to be gathered before the first tap, which may change the screen. It holds whatever
        // can be touched at this place, also what lies behind the topmost control. The height is
        // turned round for the lookup: on a screen 960 high, a tap at 100 asks for 860.
        std::set<Seen> seen;
        for (const Node* const node : engine::input().touchableAt({place.x, engine::screen().size().height - place.y}))
            seen.emplace(*node);
        if (!takerOfTap(place))
            return game_.wait(600ms);  // it has only stopped a list
        game_.wait(apart_);
        // Counted between the two taps, so that the price of the first isn't blamed on the second.
        const Possessions before = possessions();
        const std::optional<Seen> taker = takerOfTap(place);
        game_.wait(600ms);
        if (!taker || harmless.contains(taker->kind))
            return;
        INFO("the second tap fell on ", taker->kind, ": ", taker->words);
        CHECK_MESSAGE(seen.contains(*taker), "nobody had seen it before");
        const Possessions after = possessions();
        // Stricter than for goods: even one more building or buff from the second tap is a
        // failure.
        CHECK(after.others == before.others);
        checkNothingIsSpent(before, after);
    }

    engine::Duration apart_;
};

// Taps everything four times at the same place, as a calm hand does that expects more of the same. Only what the tap
// before has met there may take something. A fight takes strength and soldiers, and says so before.
class CalmFinger final : public WatchedFinger {
public:
    using WatchedFinger::WatchedFinger;

private:
    void tap(Vec2 place) override
    {
        constexpr int times = 4;
        std::optional<Seen> last;
        for (int i = 0; i < times; ++i) {
            // Counted anew for each tap, so each answers only for what it takes itself.
            const Possessions before = withResources();
            const std::optional<Seen> taker = takerOfTap(place);
            game_.wait(1400ms);
            if (!taker)
                return;
            INFO("tap ", i + 1, " fell on ", taker->kind, ": ", taker->words);
            // The tap before fell on something outside the main screen, and this one meets a
            // control already known: a window has closed, and what was under it is tapped again.
            const bool isBackFromWindow = last && !last->kind.starts_with("main/") && known_.contains(*taker);
            // The first tap is never checked, nor one that falls on the same control with the same
            // words as the tap before. If an "Upgrade" is followed by another "Upgrade", goods may
            // go; if it is followed by an unknown "Buy", they may not.
            if (last && last != taker && !isBackFromWindow && !listsWhatItTakes(*taker))
                checkNothingIsSpent(before, withResources());
            known_.insert(*taker);
            last = taker;
        }
    }

    static bool listsWhatItTakes(const Seen& control)
    {
        return control.kind.ends_with("/btn_destroy") || control.kind.ends_with("building_detail/column/panel_bottom/btn_upgrade");
    }

    Possessions withResources()  // but food, which is eaten
    {
        Possessions all = possessions();
        std::erase_if(all.goods, [](const auto& good) {
            return good.first == objectCateID::Vitality || ItemLibClassify::GetCateIDOID(good.first) == objectCateID::ARMY;
        });
        // These counts come from the game's own player data and replace whatever the item table
        // said about them.
        for (const int resource : {objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER})
            all.goods[resource] = playerMgr().GetGoodsCount(resource);
        return all;
    }

    // Kept for the finger's whole life, so a control met on one screen is still known on the next.
    std::set<Seen> known_;
};

enum class Half { First, Second };  // of the screens: all at once would take too long

void tapAll(Finger& finger, Half half)
{
    const std::vector<std::string> names = screenList().names();
    // Rounds down: of 7 names the first half takes 3 and the second 4, so none is left out or
    // tapped twice.
    const auto middle = names.begin() + std::ptrdiff_t(names.size() / 2);
    std::for_each(half == Half::First ? names.begin() : middle, half == Half::First ? middle : names.end(),
                  [&](const std::string& name) { finger.tapAll(name); });
}

// Tries each id below the limit and changes only those that are used from the bag. With 0 for
// ofEverything the gold is still given.
void enrich(TestScreen& game, int ofEverything)
{
    constexpr int ids = 212000;
    for (int item = 0; item < ids; ++item)
        if (isUsedFromBag(item))
            game.host().perform(playerMgr().GetPlayerid(), [&](Request& request) { Goods{request}.change(item, ofEverything); });
    game.give(objectCateID::GOLD, 1e6);
}

void tapTwice(TestScreen& game, Half half, int ofEverything, engine::Duration apart)
{
    enrich(game, ofEverything);
    HastyFinger finger(game, apart);
    tapAll(finger, half);
}

void tapTwiceWhoHas(int ofEverything, Half half, engine::Duration apart)
{
    TestScreen game;
    liveFully(game);
    tapTwice(game, half, ofEverything, apart);
}

void tapTwiceAsNewcomer(Half half, engine::Duration apart)
{
    TestScreen game({.city = FirstCity::New});
    // Tapped only if it is there, for a tap needs something to fall on.
    if (game.shows("btn_skip"))
        game.tap("btn_skip");
    game.wait(2s);
    tapTwice(game, half, 0, apart);
}

void tapCalmly(Half half)
{
    TestScreen game;
    liveFully(game);
    enrich(game, 1);
    // Declared after the game and so destroyed before it, which puts the tap gate back while the
    // game still exists.
    CalmFinger finger(game);
    tapAll(finger, half);
}

// Each half at each distance is a test of its own, so that they run side by side.
void inEachWay(const std::function<void(Half, engine::Duration)>& tap)
{
    // doctest runs the test case once for each SUBCASE, so every combination starts with a new
    // game.
    SUBCASE("soon on early screens")
    {
        tap(Half::First, 150ms);
    }
    SUBCASE("later on early screens")
    {
        tap(Half::First, 350ms);
    }
    SUBCASE("soon on late screens")
    {
        tap(Half::Second, 150ms);
    }
    SUBCASE("later on late screens")
    {
        tap(Half::Second, 350ms);
    }
}

}

TEST_CASE("a quick second tap does nothing unseen to the rich" * doctest::skip())
{
    inEachWay([](Half half, engine::Duration apart) { tapTwiceWhoHas(9, half, apart); });
}

TEST_CASE("a quick second tap does nothing unseen with the last of a thing" * doctest::skip())
{
    // With one of each, the first tap can use up the thing, and the second then meets whatever has
    // taken its place.
    inEachWay([](Half half, engine::Duration apart) { tapTwiceWhoHas(1, half, apart); });
}

TEST_CASE("a quick second tap does nothing unseen to a newcomer" * doctest::skip())
{
    inEachWay(tapTwiceAsNewcomer);
}

TEST_CASE("a calm second tap takes nothing that the first one didn't show" * doctest::skip())
{
    SUBCASE("on early screens")
    {
        tapCalmly(Half::First);
    }
    SUBCASE("on late screens")
    {
        tapCalmly(Half::Second);
    }
}
