#include "app/config/Text.h"
#include "engine/App.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "programs/gallery/Actors.h"
#include "programs/gallery/Page.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string_view>

// Every widget, action and effect of the engine and the game on pages that one can leaf through:
//
//     gallery                    in a window
//     gallery --pictures FOLDER  each page as a picture, without a display
//     gallery --actor NAME FOLDER  all that an actor does, and all that can happen to it: 10000, human_cavalry, 30507_red
//
// A last word names the language: en_us, arab, zh_cn or cht.

using namespace engine;

std::vector<const Page*>& Page::all()
{
    static std::vector<const Page*> pages;
    return pages;
}

Page::Page(std::string pageName, std::function<void(Node&)> pageBuild, double pageMoment)
    : name(std::move(pageName)), build(std::move(pageBuild)), moment(pageMoment)
{
    all().push_back(this);
}

static void show(std::size_t number)
{
    const Page& page = *Page::all()[number];
    auto scene = std::make_unique<Node>();
    Node& area = scene->add<Node>();
    area.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 136});
    page.build(area);

    Label& name = scene->add<Label>(page.name, 28.f);
    name.setPlacement({.bottom = 50, .middleX = true});
    const auto turn = [&](const char* sign, float x, std::size_t to) {
        Button& button = scene->add<Button>();
        button.setTitle(sign);
        button.setSize({72, 72});
        button.setPosition({x, 64});
        button.onTap([to] { show(to); });
    };
    const std::size_t count = Page::all().size();
    turn("<", 60, (number + count - 1) % count);
    turn(">", 580, (number + 1) % count);
    screen().enterScene(std::move(scene));
}

// Pictures of single pages, each at its moment.
static bool savePages(App& app, const std::filesystem::path& folder, const std::vector<std::size_t>& numbers, const std::string& before = {})
{
    std::filesystem::create_directories(folder);
    for (const std::size_t number : numbers) {
        show(number);
        scheduler().advance(std::chrono::duration_cast<Duration>(Page::all()[number]->moment));
        if (!app.savePicture(folder / (before + Page::all()[number]->name + ".png")))
            return false;
    }
    std::printf("%zu pages in %s\n", numbers.size(), folder.c_str());
    return true;
}

static void speak(std::string_view language)
{
    setLocale(language);
    setRightToLeft(language == "arab");
    useTexts([](std::string_view key) { return textOf(key); });
}

int main(int count, char** arguments)
{
    const std::string_view wish = count > 2 ? arguments[1] : "";
    const bool onPictures = wish == "--pictures";
    const bool isActor = wish == "--actor" && count > 3;
    const int language = isActor ? 4 : onPictures ? 3 : 1;
    speak(count > language ? arguments[language] : "en_us");
    std::ranges::sort(Page::all(), {}, &Page::name);
    if (onPictures || isActor) {
        useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
        App app(App::Display::None, "Gallery");
        if (isActor)
            showActor(arguments[2]);
        std::vector<std::size_t> numbers;
        for (std::size_t i = 0; i < Page::all().size(); ++i)
            if (onPictures || isAboutActor(*Page::all()[i]))
                numbers.push_back(i);
        return savePages(app, arguments[language - 1], numbers, isActor ? std::string(arguments[2]) + "-" : "") ? 0 : 1;
    }
    App app(App::Display::Window, "Gallery");
    show(0);
    app.run();
}
