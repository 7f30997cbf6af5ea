/*
 * Checks the ways to the screens of buildings and tasks, and what functionCommon works out about
 * the city, mostly with a TestScreen and its host. Cases that open screens return with popToMain
 * before the next one, so that each jump starts from the same place. Another case reads the
 * program's own sources and compares the screen names in them with screenList.
 */
#include "tests/game/TestScreen.h"

#include "app/config/DescriptionLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/city/PlotLists.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/OfflineResources.h"
#include "app/util/Buildings.h"
#include "app/views/city/CityDefence.h"
#include "engine/base/Files.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"

#include <regex>

using namespace std::chrono_literals;

namespace {

// Carries the id in its title, so that the text on the screen shows which building was asked for.
struct ExampleScreen final : UIViewController {
    explicit ExampleScreen(ObjectId id) { title = "Example " + std::to_string(id.ObjectID); }
};

}

TEST_CASE("buildings are found by their kind, whatever people lives in the city")
{
    TestScreen game;
    CHECK(functionCommon::getBuildingType(Build_Cate::Build_Castle) == Build_Cate::Build_Castle);
    CHECK(functionCommon::getMainCityLv() == 9);
    CHECK(functionCommon::getMaincityIdtoRace(20300) == Race::Academy);
    CHECK(!functionCommon::getMaincityIdtoRace(20002));
    CHECK(functionCommon::needProductScheduleLayer(Build_Cate::Build_Orca_Barrack));
    CHECK(!functionCommon::needProductScheduleLayer(Build_Cate::Build_Market));
    CHECK(functionCommon::getCityLook({.surFace = 99}) == "30000_10");
}

TEST_CASE("a jump leads to the building, or says that it is missing")
{
    TestScreen game;
    const CityItem& city = *cityMgr().GetCurrentCityItem();
    for (const int kind : {Build_Cate::Build_Gold, Build_Cate::Build_GoblinShop}) {
        const BuildingScreen example{kind, building<ExampleScreen>, noDoor};
        // Two ways to the same building, called one after the other. What is expected then depends
        // on whether this city has the kind.
        functionCommon::openBuildingLayerByObjID(kind, true);
        generalUtil::openModuleById(kind);
        game.wait(1s);
        if (city.IsBuildingExist(kind))
            CHECK(game.text("navigation/lab_title") == "Example " + std::to_string(kind));
        else
            CHECK(game.text("lab_tip") == textOf("no_building_content", {{"name", DescriptionLT::GetName(kind)}}));
        functionCommon::popToMain();
    }
}

TEST_CASE("every building opens a screen, and every task leads somewhere")
{
    TestScreen game;
    game.onHost([](Request& request) {  // what a grown city lacks stands on its free land
        int plot = 1;
        for (const int kind : BuildLT::GetBuildIDList())
            if (kind == plainKind(kind) && BuildingLogic::GetBuildingLevel(HostCity{request}, kind) == 0) {
                // The number just grows: a plot that was used a moment ago is taken now, so the
                // search goes on from there.
                while (HostCity{request}.onTag(plotTag(plot)))
                    ++plot;
                city::place(request, kind, 1, plotTag(plot));
            }
    });
    // The buildings were placed on the host directly, so the player has to come in again to see
    // them.
    game.comeAnew();
    for (const BuildingView& building : cityMgr().GetCurrentCityItem()->buildings()) {
        CAPTURE(DescriptionLT::GetName(building.id.ObjectID));
        functionCommon::openBuildingByOidPid(building.id);
        CHECK(gNavigationController->GetLayerLength() > 0);
        functionCommon::popToMain();
    }
    for (const TaskRow& task : TaskLT::Task()) {
        CAPTURE(task.TaskID);
        CHECK_NOTHROW(functionCommon::doBuildTask(task.TaskID, false));
        functionCommon::popToMain();
    }
}

TEST_CASE("every screen that the program names is listed")
{
    // Finds quoted names such as "ShopLayer", or "ShopLayer big" with one more word, and captures
    // them without the quotes. The delimiter re is needed because the pattern itself contains a
    // bracket followed by a quote, which would end a plain raw string.
    const std::regex screen{R"re("([A-Z]\w*(Controllers?|Layer|ListView|Window)( \w+)?)")re"};
    // For building<ExampleScreen> this captures <ExampleScreen>, and the same file must then
    // contain list.add<ExampleScreen>.
    const std::regex ofBuilding{R"(\bbuilding(<\w+>))"};  // opened by its class, listed beside it
    for (const char* const folder : {"app/controllers", "app/views", "app/scenes"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(engine::projectFile(folder))) {
            if (file.path().extension() != ".cpp")
                continue;
            const std::string text = engine::readFile(file.path());
            for (std::sregex_iterator name{text.begin(), text.end(), screen}, end; name != end; ++name)
                CHECK_MESSAGE(screenList().has(name->str(1)), name->str(1), " in ", file.path().filename());
            for (std::sregex_iterator name{text.begin(), text.end(), ofBuilding}, end; name != end; ++name)
                CHECK_MESSAGE(text.find("list.add" + name->str(1)) != text.npos, name->str(1), " in ", file.path().filename());
        }
}

TEST_CASE("what the city makes while its player is away is told at his return")
{
    TestScreen game;
    functionCommon::setNoOnlineResstate(false);
    // Must come before the wait, as the gains are counted from what is saved here.
    functionCommon::outGameSaveResInfo();
    game.wait(10min);
    const auto gains = functionCommon::getOfflineGains();
    // REQUIRE ends the case if the size is wrong, because gains[0] is read below.
    REQUIRE(gains.size() == 5);
    const CityItem& city = *cityMgr().GetCurrentCityItem();
    const auto info = BuildingLogic::GetResourceInfo(city, objectCateID::FOOD);
    CHECK(gains[0].resource == objectCateID::FOOD);
    // Ten minutes are a sixth of an hour, hence the 6. The troops' upkeep is taken off first, and
    // the rest can't go below 0: 6600 an hour less 600 gives 1000.
    CHECK(double(gains[0].count) == doctest::Approx(std::max(double(info.TotalOutPut) - city.troopUpKeep(), 0.0) / 6).epsilon(0.02));
}

TEST_CASE("a damaged city shows how badly, and what its repair costs")
{
    TestScreen game;
    const auto boom = [&](int points) {
        const auto now = playerMgr().GetGoodsCount(objectCateID::CITY_BOOM);
        // Gives the difference, which may be negative, so that the city ends up at exactly the
        // points asked for.
        game.give(objectCateID::CITY_BOOM, double(points - now));
        return functionCommon::getBoomImgAndPer();
    };
    CHECK(boom(81).penalty == 0);
    // The limit itself belongs to the worse side: 81 points cost nothing, 80 already bring a
    // penalty of 5.
    CHECK(boom(80).penalty == 5);
    CHECK(boom(60).penalty == 10);
    const functionCommon::CityBoom worst = boom(20);
    CHECK(worst.penalty == 20);
    // The first 20 is the points left, the second the price of one missing point; with a maximum
    // of 100 that would be 80 * 20 = 1600.
    CHECK(worst.repairPrice == (worst.maximum - 20) * 20);
}
