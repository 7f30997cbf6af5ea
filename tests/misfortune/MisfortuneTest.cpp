/*
 * Puts the pages of the game through one misfortune after another and reports what each page did
 * badly. Each test case gives letAllLiveThrough a happening and sometimes a preparation;
 * liveThrough then opens a page by name, lets the happening pass and gathers complaints from
 * errors, warnings in the log, a lock that stays, a missing way home and texts that got lost. The
 * complaints are lines in one shared set, which the error handler and the log sink fill while the
 * page is tried. Every case but the one about the height is skipped unless doctest is told
 * otherwise.
 */
#include "app/constant/WholeDefineMail.h"
#include "app/models/platform/sdkmodule.h"
#include "app/util/Windows.h"
#include "app/views/overlay/LoadingIndicatorLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/base/VirtualDay.h"
#include "engine/widget/Label.h"
#include "host/troop/Troops.h"
#include "tests/game/Copy.h"
#include "tests/screens/FullLife.h"
#include "tests/screens/WayHome.h"

#include <spdlog/sinks/base_sink.h>
#include <spdlog/spdlog.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

using namespace std::chrono_literals;

namespace {

using Happening = std::function<void(TestScreen&)>;

// What the log says.
struct Notes final : spdlog::sinks::base_sink<spdlog::details::null_mutex> {
    explicit Notes(Lines& lines) : lines(lines) {}
    void sink_it_(const spdlog::details::log_msg& message) override
    {
        // The payload has no terminating zero, so it is copied with its size.
        if (message.level >= spdlog::level::warn)
            lines.insert("logs: " + std::string(message.payload.data(), message.payload.size()));
    }
    void flush_() override {}

    Lines& lines;
};

// Where on this page something is written.
void read(const engine::Node& node, std::string path, Lines& lines)
{
    // An invisible node hides everything below it, as its children are not visited either.
    if (!node.isVisible())
        return;
    // A nameless node adds nothing, so its labels are filed under the nearest named ancestor. The
    // path is a copy, so siblings don't see each other's names.
    if (!node.name().empty())
        path += "/" + node.name();
    const auto* const label = dynamic_cast<const engine::Label*>(&node);
    // The path is noted and not the text: a countdown that goes from 9 to 8 has lost nothing,
    // while a label that became empty or hidden has.
    if (label && !label->text().empty())
        lines.insert(path);
    for (const auto& child : node.children())
        read(*child, path, lines);
}
Lines textsOf(const engine::NodeRef<>& page)
{
    Lines lines;
    // The happening may have closed the page; then the result is empty, which lost() takes for
    // nothing to compare.
    if (page && page->isAlive())
        read(*page.get(), {}, lines);
    return lines;
}

// Before one is chosen, the goblin's wheels pass by, each with prizes of its own.
bool passesBy(const std::string& text)
{
    return text.starts_with("/wheel/disc/") || text.starts_with("/wheel/strips/");
}

// What the page lacks, though it had it before, and has it again when it is opened anew. A battle runs on by itself.
Lines lost(TestScreen& game, const std::string& name, const Lines& before, const Lines& now)
{
    static const std::set<std::string> battles{"BattleLayer", "BattleLayerMoviePVE"};
    // The includes test needs both sets sorted, and it saves opening the page again when
    // everything from before is still there.
    if (now.empty() || battles.contains(name) || isPart(name) || std::ranges::includes(now, before))
        return {};
    Lines missing;
    // The page opened anew decides. If a text was there before, is gone now and comes back on the
    // new page, the old page lost it; if the new page doesn't have it either, the change was due
    // and nobody complains.
    for (const std::string& text : textsOf(openPage(game, name)))
        if (before.contains(text) && !now.contains(text) && !passesBy(text))
            missing.insert("lacks " + text);
    return missing;
}

// The order matters: the listeners for errors and logs are in place before the page opens, so
// trouble while opening counts too, and the texts are read before anything here takes the page
// away.
Lines liveThrough(TestScreen& game, const std::string& name, const Happening& happens)
{
    Lines complaints;
    engine::setErrorHandler([&](const std::string& error) { complaints.insert("reports: " + error); });
    spdlog::get("realm")->sinks().push_back(std::make_shared<Notes>(complaints));
    const engine::NodeRef<> page = openPage(game, name);
    const Lines before = textsOf(page);
    happens(game);
    const Lines now = textsOf(page);
    if (WaitingView::isWaiting() || LoadingIndicatorLayer::isShown())
        complaints.insert("stays locked");
    // A part is taken off by hand before the way home is tried.
    if (page && isPart(name))
        page->remove();
    if (!goHome(game))
        complaints.insert("there is no way home");
    // This opens the page a second time, so it comes after going home, and before the sink is
    // taken off, so that warnings from the second opening are heard as well.
    complaints.merge(lost(game, name, before, now));
    // Takes off whichever sink was added last, so nothing in between may leave another one on this
    // logger.
    spdlog::get("realm")->sinks().pop_back();
    return complaints;
}

// REALM_SCREEN=BagController looks at this one alone, REALM_SHARE=2/3 at the second of three parts.
std::vector<std::string> namesToOpen()
{
    // This wins over REALM_SHARE, which is then not looked at.
    if (const char* const only = std::getenv("REALM_SCREEN"))
        return {only};
    const std::vector<std::string> all = screenList().names();
    std::size_t part = 1, parts = 1;
    // If nothing can be read from it, part and parts stay 1 and the whole list is taken.
    if (const char* const share = std::getenv("REALM_SHARE"))
        std::sscanf(share, "%zu/%zu", &part, &parts);
    std::vector<std::string> names;
    // The parts are interleaved: of seven names, 2/3 takes the indexes 1 and 4, and 1/3, 2/3 and
    // 3/3 together take each name once.
    for (std::size_t i = part - 1; i < all.size(); i += parts)
        names.push_back(all[i]);
    return names;
}

// The preparation runs once, after the game has been brought to life and before the first page.
// FAIL_CHECK goes on after a failure, so one run names the complaints of many pages.
void letAllLiveThrough(const Happening& happens, const Happening& prepare = {})
{
    TestScreen game;
    liveFully(game);
    if (prepare)
        prepare(game);
    for (const std::string& name : namesToOpen())
        for (const std::string& complaint : Copy{[&] { return liveThrough(game, name, happens); }}.hear())
            FAIL_CHECK(name, ": ", complaint);
}

}

TEST_CASE("every page lives through a lost line" * doctest::skip())
{
    letAllLiveThrough([](TestScreen& game) {
        game.cutLine();
        game.wait(7s);
        game.mendLine();
        game.wait(2s);
    });
}

TEST_CASE("every page lives through an absence" * doctest::skip())
{
    letAllLiveThrough([](TestScreen& game) {
        sdkmodule::enterBackgroundCallBack();
        game.cutLine();
        game.wait(31s);
        game.mendLine();
        game.wait(1s);
        sdkmodule::enterForegroundCallBack();
        game.wait(7s);  // as one frame, in which closed pages see how little the managers know now
    });
}

TEST_CASE("every page lives through midnight" * doctest::skip())
{
    const engine::VirtualDay lateEvening{-5min};
    // Counts up to the next full day of the wall clock, so at 23:55 it gives five minutes. It is
    // asked inside the preparation, because the game has used up some time by then.
    const auto untilMidnight = [] {
        const auto time = engine::scheduler().clock().wall().time_since_epoch();
        return std::chrono::duration_cast<engine::Duration>(std::chrono::ceil<std::chrono::days>(time) - time);
    };
    // The preparation stops three seconds short of midnight, so the eight seconds that follow lead
    // across it.
    letAllLiveThrough([](TestScreen& game) { game.wait(8s); }, [&](TestScreen& game) { game.wait(untilMidnight() - 3s); });
}

TEST_CASE("every page lives through a restarted host" * doctest::skip())
{
    letAllLiveThrough([](TestScreen& game) {
        game.restartHost();
        game.wait(5s);
        game.tap("btn_sure");
        game.wait(10s);
    });
}

TEST_CASE("every page lives through another height")
{
    letAllLiveThrough([](TestScreen& game) {
        // Very tall, then short, then in between, so a page has to both shrink and grow.
        for (const float height : {1400.f, 960.f, 1136.f}) {
            engine::screen().resize({engine::Screen::designSize.width, height});
            game.wait(50ms);
            game.wait(500ms);
        }
    });
}

TEST_CASE("every page lives through another language" * doctest::skip())
{
    letAllLiveThrough([](TestScreen& game) {
        if (gNavigationController->GetLayerLength() == 0)
            return;  // under a window nobody can reach the settings
        functionCommon::openListed("SettingLanguageController");
        game.wait(500ms);
        game.tap("language_" + std::to_string(LanguageType::ARABIC));
        game.wait(500ms);
        game.tap("btn_sure");
        game.wait(5s);
    });
}

TEST_CASE("every page lives through an alliance's end" * doctest::skip())
{
    letAllLiveThrough([](TestScreen& game) {
        game.onHost([](Request& request) {
            alliances::leave(request, request.player, OpType::opType_Dismiss_Alliance);
            alliances::notifyOne(request, request.player, AllianceNotifyEnum::Notify_Dismiss, request.player + 1);
        });
        game.wait(3s);
    });
}

TEST_CASE("every page lives through a season's end" * doctest::skip())
{
    const engine::VirtualDay whenNothingIsOn{std::chrono::days{13}};
    letAllLiveThrough([](TestScreen& game) { game.wait(15s); },
                      [](TestScreen& game) {
                          // The seasons are opened for 15s, and the happening waits just as long,
                          // so they run out while a page is open.
                          for (const Season season : {Season::GoblinWheel, Season::GrowthPlan, Season::GoblinShop, Season::LanternDays,
                                                      Season::LuckyDraw, Season::Diamonds})
                              calendar::openNow(season, 15s);
                          game.comeAnew();
                          goHome(game);  // past whoever greets
                      });
}

TEST_CASE("every page lives through goods that are gone" * doctest::skip())
{
    letAllLiveThrough([](TestScreen& game) {
        game.onHost([](Request& request) {
            std::vector<ObjectId> all;
            // The rows are gathered first, so that no goods change while the query is still being
            // stepped through.
            for (auto row = request.db().query("SELECT object, private FROM item WHERE player = ?", request.player); row.step();)
                all.push_back({row.get<int>(0), row.get<int>(1)});
            std::erase_if(all, [](ObjectId object) { return object.ObjectID == objectCateID::POWER; });  // follows from the others
            for (const ObjectId object : all)
                Goods{request}.change(object, -Goods{request}.ownedCount(object));
            for (const int resource : {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER})
                Goods{request}.change(resource, -Goods{request}.ownedCount(resource));
            // The count becomes a double before the minus, as an unsigned number would wrap
            // around.
            for (const auto& [troop, count] : troops::in(request, troops::home))
                Goods{request}.change(troop, -double(count));
        });
        game.wait(3s);
    });
}
