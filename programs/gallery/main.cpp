#include "app/config/Text.h"
#include "engine/App.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "programs/gallery/Page.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string_view>

// Every widget, action and effect of the engine and the game on pages that one can leaf through:
//
//     gallery                    in a window
//     gallery --pictures FOLDER  each page as a picture, without a display; then perhaps a language: arab, zh_cn, cht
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

static void speak(std::string_view language)
{
    setLocale(language);
    setRightToLeft(language == "arab");
    useTexts([](std::string_view key) { return textOf(key); });
}

int main(int count, char** arguments)
{
    const bool onPictures = count > 2 && std::string_view(arguments[1]) == "--pictures";
    const int language = onPictures ? 3 : 1;
    speak(count > language ? arguments[language] : "en_us");
    std::ranges::sort(Page::all(), {}, &Page::name);
    if (onPictures) {
        useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
        App app(App::Display::None, "Gallery");
        const std::filesystem::path folder = arguments[2];
        std::filesystem::create_directories(folder);
        for (std::size_t i = 0; i < Page::all().size(); ++i) {
            show(i);
            scheduler().advance(std::chrono::duration_cast<Duration>(Page::all()[i]->moment));
            if (!app.savePicture(folder / (Page::all()[i]->name + ".png")))
                return 1;
        }
        std::printf("%zu pages in %s\n", Page::all().size(), folder.c_str());
        return 0;
    }
    App app(App::Display::Window, "Gallery");
    show(0);
    app.run();
}
