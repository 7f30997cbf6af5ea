/*
 * Keeps the list of pages and shows them, either in a window to leaf through or one by one as
 * saved pictures. Pages register themselves on construction; both ways sort the list first, then
 * make the App, then call show() with a number in that list. The numbers hold only as long as the
 * list isn't sorted or extended again.
 */
#include "programs/gallery/Gallery.h"

#include "engine/App.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cstdio>

using namespace engine;

std::vector<const Page*>& Page::all()
{
    // Made on first use, because Pages in other files are constructed before main() in no fixed
    // order and may need it at once.
    static std::vector<const Page*> pages;
    return pages;
}

Page::Page(std::string pageName, std::function<void(Node&)> pageBuild, double pageMoment)
    : name(std::move(pageName)), build(std::move(pageBuild)), moment(pageMoment)
{
    // The list keeps a bare pointer, so a Page must stay where it is for the whole run, as a
    // static one does.
    all().push_back(this);
}

// Builds a fresh scene for the page and enters it. The number must be below the count of pages.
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
        // Takes the number by value, since the locals of show() are gone when somebody taps.
        button.onTap([to] { show(to); });
    };
    const std::size_t count = Page::all().size();
    // Adding the count first keeps the unsigned number from falling below zero: with 12 pages,
    // page 0 leads back to (0 + 12 - 1) % 12 = 11.
    turn("<", 60, (number + count - 1) % count);
    turn(">", 580, (number + 1) % count);
    screen().enterScene(std::move(scene));
}

static void sortPages()
{
    std::ranges::sort(Page::all(), {}, &Page::name);
}

void leafThroughPages()
{
    sortPages();
    App app(App::Display::Window, "Gallery");
    show(0);
    app.run();
}

bool savePages(const std::filesystem::path& folder, const std::function<bool(const Page&)>& isWanted, const std::string& before)
{
    sortPages();
    // With a virtual clock, time passes through advance() below, so a picture shows its page at
    // the chosen moment however slow the machine is.
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    App app(App::Display::None, "Gallery");
    std::filesystem::create_directories(folder);
    int saved = 0;
    for (std::size_t number = 0; number < Page::all().size(); ++number) {
        const Page& page = *Page::all()[number];
        // An empty function means that every page is wanted.
        if (isWanted && !isWanted(page))
            continue;
        show(number);
        scheduler().advance(std::chrono::duration_cast<Duration>(page.moment));
        // The first picture that can't be saved ends the run; those before it stay in the folder.
        if (!app.savePicture(folder / (before + page.name + ".png")))
            return false;
        ++saved;
    }
    std::printf("%d pages in %s\n", saved, folder.c_str());
    return true;
}
