/*
 * Draws real pictures with the renderer and compares single pixels and the number of draw calls.
 * PaintedPages writes a small atlas of plainly coloured pages into a temporary folder, and Drawn
 * sets up the engine on it. Drawn::draw() ends the frame, saves the screen as a PNG and loads it
 * back, after which at() reads from that copy; a change to a node is thus seen only after another
 * draw(). Since pages differ in colour, a pixel also tells which page a picture came from.
 */
#include "engine/base/Scheduler.h"
#include "engine/graphics/PageStore.h"
#include "engine/graphics/Window.h"
#include "engine/node/Screen.h"
#include "engine/text/ShapedText.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "tests/TemporaryFolder.h"

#include <cairo.h>
#include <doctest/doctest.h>

#include <cstdlib>
#include <fstream>

using namespace engine;

namespace {

namespace fs = std::filesystem;

// Two pages of one colour each, so that a test can tell from a pixel what was drawn.
struct PaintedPages : TemporaryFolder {
    PaintedPages();
};

PaintedPages::PaintedPages()
{
    const auto page = [&](const char* name, std::uint32_t pixel) {
        const std::vector<std::uint32_t> pixels(64 * 64, pixel);
        std::ofstream(path / name, std::ios::binary).write(reinterpret_cast<const char*>(pixels.data()), 64 * 64 * 4);
    };
    // Bytes lie in the file as red, green, blue, alpha. On a little-endian machine red is
    // therefore 0xFF0000FF here, while at() gives it as 0xFF0000.
    page("red.rgba", 0xFF0000FF);
    page("blue.rgba", 0xFFFF0000);
    std::vector<std::uint32_t> stripes(64 * 64, 0xFF000000);
    // Every second pixel is white, and a row has an even 64, so the white ones stand above each
    // other as upright lines one pixel wide.
    for (std::size_t i = 0; i < stripes.size(); i += 2)
        stripes[i] = 0xFFFFFFFF;
    std::ofstream(path / "stripes.rgba", std::ios::binary).write(reinterpret_cast<const char*>(stripes.data()), 64 * 64 * 4);
    std::ofstream(path / "index.txt")
        << "art\t1\n"
           "page\t0\tred.rgba\tinterface\t64\t1024\t64\n"
           "page\t1\tblue.rgba\tcity\t64\t64\t64\n"
           "page\t2\tstripes.rgba\ticons\t64\t64\t64\t1\n"
           "frame\tstripes\t2\t4\t4\t56\t56\t0\t0\t56\t56\t0\t0\t0\t0\t28\t28\n"
           "frame\tred\t0\t4\t4\t32\t32\t0\t0\t32\t32\t0\t0\t0\t0\t16\t32\n"
           "frame\tframe\t0\t4\t4\t32\t32\t0\t0\t32\t32\t10\t10\t10\t10\t16\t16\n"
           "frame\tblue\t1\t4\t4\t20\t20\t10\t20\t40\t40\t0\t0\t0\t0\t20\t40\n"
           "frame\tcoin\t0\t4\t4\t32\t32\t0\t0\t32\t32\t0\t0\t0\t0\t16\t16\n"
           "frame\tcoin@fine\t1\t4\t4\t56\t56\t0\t0\t56\t56\t0\t0\t0\t0\t28\t28\n"
           "frame\tcoin@small\t1\t4\t4\t16\t16\t0\t0\t16\t16\t0\t0\t0\t0\t8\t8\n"
           "same\tsea\tblue\n"
           "motion\tknight\tstand\t100\tred\tblue\n";
}

// Draws the screen and reads single pixels back; places from the lower left.
class Drawn {
public:
    Drawn()
    {
        useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
        useScreen(std::make_unique<Screen>());
        usePictures(&atlas);
        useTextShaper(&typesetter);
    }
    ~Drawn()
    {
        // These globals point to members of this object, so they are withdrawn before the members
        // are destroyed; the screen goes first, while its nodes can still reach the pictures.
        useScreen(nullptr);
        usePictures(nullptr);
        useTextShaper(nullptr);
    }

    void draw()
    {
        const fs::path file = folder.path / "shot.png";
        screen().endFrame();
        REQUIRE(window.savePicture(screen(), file, 640));
        cairo_surface_t* surface = cairo_image_surface_create_from_png(file.c_str());
        REQUIRE(cairo_image_surface_get_width(surface) == 640);
        const auto* data = reinterpret_cast<const std::uint32_t*>(cairo_image_surface_get_data(surface));
        // Copied, because the surface owns its data and is destroyed next. Rows of 640 pixels of
        // four bytes follow each other without a gap.
        pixels.assign(data, data + 640 * 1136);
        cairo_surface_destroy(surface);
    }
    // The PNG begins with its top row, so y is turned round: y = 0 reads row 1135. The mask drops
    // the alpha byte.
    std::uint32_t at(int x, int y) const { return pixels[std::size_t((1135 - y) * 640 + x)] & 0xFFFFFF; }
    Node& root() { return screen().root(); }
    int drawCalls() { return window.renderer().counts().drawCalls; }

    // The order of the members counts: the folder must be written before the atlas reads it, and
    // the window is built on the atlas. They are destroyed the other way round.
    PaintedPages folder;
    Atlas atlas{folder.path};
    Typesetter typesetter;
    Window window{Window::Kind::PicturesOnly, atlas, "test"};
    std::vector<std::uint32_t> pixels;
};

constexpr std::uint32_t red = 0xFF0000;
constexpr std::uint32_t blue = 0x0000FF;
// What at() gives where nothing was drawn.
constexpr std::uint32_t ground = 0x0A1113;

// Clips everything below to its own area.
class Clipper : public Node {
public:
    Clip clip;

protected:
    void drawAll(Canvas& canvas, const Paint& paint) override
    {
        // Each push needs its pop, or the clip would also hold for the nodes that are drawn after
        // this one.
        canvas.pushClip(clip, paint);
        Node::drawAll(canvas, paint);
        canvas.popClip();
    }
};

}  // namespace

TEST_CASE("pictures are found whatever their ending, and say their size before their pixels are there")
{
    const PaintedPages folder;
    Atlas atlas(folder.path);
    // The path before the name and both endings fall away, which leaves "blue". The index makes
    // "sea" another name for it, hence the same Frame object below.
    const Frame& found = atlas.frame("#ui/blue.pvr.ccz");
    CHECK(&atlas.frame("sea.png") == &found);
    CHECK(found.size == Size{40, 40});
    // The index counts from the top, a Frame from the bottom: 20 rows painted from row 20 of 40
    // leave 40 - 20 - 20 = 0 below them. The foot at 40 from the top becomes 0 likewise.
    CHECK(found.painted == Rect{10, 0, 20, 20});
    CHECK(found.foot == Vec2{20, 0});
    CHECK_FALSE(atlas.has("green"));
    // An unknown name still gives a usable reference, marked as missing. Asking for it must not
    // make has() true afterwards.
    CHECK(atlas.frame("green").missing);
    CHECK_FALSE(atlas.has("green"));
    REQUIRE(atlas.motion("knight", "stand"));
    CHECK(atlas.motion("knight", "stand")->frames.size() == 2);
    bool called = false;
    atlas.loadGroup("nothing", [&] { called = true; });
    // Even with nothing to load, the callback waits for the scheduler, so a caller is never called
    // back from within loadGroup().
    CHECK_FALSE(called);
    scheduler().update();
    CHECK(called);
}

TEST_CASE("a picture that one window gives back stays for whoever still shows it")
{
    Drawn drawn;
    PageStore pages(drawn.atlas);
    constexpr int city = 1;
    pages.loadNow(city);
    // Asking for the page after each frame shows that it is still in use, so dropping its group
    // doesn't remove it. Below, two frames pass without anybody asking, and it goes.
    for (int frame = 0; frame < 3; ++frame) {
        pages.dropGroup("city");
        pages.nextFrame();
        CHECK(pages.page(city));
    }
    pages.dropGroup("city");
    for (int frame = 0; frame < 2; ++frame)
        pages.nextFrame();
    CHECK_FALSE(pages.page(city));
    pages.waitUntilLoaded();
}

TEST_CASE("nodes are drawn where they stand, from back to front, in few calls")
{
    Drawn drawn;
    // Twenty rows that each mix both pages: two calls, since they don't lie on each other.
    for (int i = 0; i < 20; ++i) {
        drawn.root().add<Image>("red").setPosition({100, 50.f + 50.f * float(i)});
        drawn.root().add<Image>("blue").setPosition({200, 50.f + 50.f * float(i)});
    }
    drawn.draw();
    // A picture's position is its middle. In the row at y = 100 the blue one spans 80 to 120, of
    // which only 80 to 100 is painted.
    CHECK(drawn.at(100, 100) == red);
    CHECK(drawn.at(200, 95) == blue);
    CHECK(drawn.at(200, 105) == ground);  // the upper half of the blue picture was cut off as empty
    CHECK(drawn.drawCalls() == 2);

    // On top of each other the order counts.
    Image& above = drawn.root().add<Image>("red");
    above.setPosition({200, 100});
    drawn.draw();
    CHECK(drawn.at(200, 95) == red);
    // A lower order goes beneath its siblings, although this picture was added last.
    above.setOrder(-1);
    drawn.draw();
    CHECK(drawn.at(200, 95) == blue);
}

TEST_CASE("a picture that is shown much larger than it was painted, or no larger than its small twin, gives way to that on the same place")
{
    Drawn drawn;
    Image& coin = drawn.root().add<Image>("coin");
    coin.setPosition({100, 100});
    drawn.draw();
    CHECK(drawn.at(100, 100) == red);
    // The coin and its twins lie on pages of different colour. At 2 x 32 = 64 pixels the fine twin
    // of 56 takes over, stretched to the coin's own area from 68 to 132; so 134 is bare.
    coin.setScale(2);
    drawn.draw();
    for (const int aside : {-30, 0, 30})
        CHECK(drawn.at(100 + aside, 100 + aside) == blue);
    CHECK(drawn.at(100, 134) == ground);
    // 0.6 x 32 = 19.2 is still more than the small twin's 16, so the coin stays. At 0.5 it is
    // exactly 16, and the twin takes over.
    coin.setScale(0.6f);
    drawn.draw();
    CHECK(drawn.at(100, 100) == red);
    coin.setScale(0.5f);
    drawn.draw();
    CHECK(drawn.at(106, 106) == blue);
    CHECK(drawn.at(110, 110) == ground);
}

TEST_CASE("fine lines of an icon that is shown small melt into each other, and don't flicker")
{
    Drawn drawn;
    Image& icon = drawn.root().add<Image>("stripes");
    icon.setPosition({100, 100});
    // One screen pixel now covers 1 / 0.4 = 2.5 pixels of the picture. Taking single ones would
    // give black or white by chance; the mean of both is near 0x80.
    icon.setScale(0.4f);
    drawn.draw();
    for (int x = 92; x < 108; ++x) {
        const auto light = int(drawn.at(x, 100) & 0xFF);
        CHECK(std::abs(light - 0x80) < 8);
    }
}

TEST_CASE("a picture that covers a high node keeps its shape: both its sides are cut")
{
    Drawn drawn;
    Image& land = drawn.root().add<Image>("blue");  // painted in the middle, 20 of 40 high and wide
    land.setCovers(true);
    // On the screen of 640 x 1136 this leaves a node of 80 x 400, from x = 100 to 180 and y = 100
    // to 500. To cover it, the square picture grows to 400 x 400 and loses what sticks out left
    // and right. Its painted lower half ends at y = 300.
    land.setPlacement({.left = 100, .right = 460, .top = 636, .bottom = 100});
    drawn.draw();
    for (const int x : {101, 178})
        CHECK(drawn.at(x, 200) == blue);
    for (const int x : {98, 182})
        CHECK(drawn.at(x, 200) == ground);
    CHECK(drawn.at(140, 320) == ground);
}

TEST_CASE("cut at the edge of a list, pictures of two pages that lie side by side still take two calls")
{
    Drawn drawn;
    auto& clipper = drawn.root().add<Clipper>();
    // The clip ends at x = 400, right through the middle of each picture. They stand 45 apart and
    // are at most 40 high, so none overlaps another and the pages can be gathered.
    clipper.clip.area = {0, 0, 400, 1000};
    for (int i = 0; i < 20; ++i)
        clipper.add<Image>(i % 2 ? "red" : "blue").setPosition({400, 40.0f + 45 * float(i)});
    drawn.draw();
    CHECK(drawn.drawCalls() == 2);
}

TEST_CASE("a patchwork of pages that lie on each other keeps its order, and a bound to its calls")
{
    Drawn drawn;
    for (int i = 0; i < 40; ++i)
        drawn.root().add<Image>(i % 2 ? "blue" : "red").setPosition({100 + 12.f * float(i), 100});
    drawn.draw();
    for (int i = 0; i < 40; ++i) {
        CAPTURE(i);
        // Near the left edge of each: its right neighbour begins further on.
        const bool isBlue = i % 2 != 0;
        // Blue is painted from -10 to 10 about its middle, and the red one after it begins at 12 -
        // 16 = -4, so -7 is still free. Red begins at -16, and the next blue only at 12 - 10 = 2.
        CHECK(drawn.at(100 + 12 * i - (isBlue ? 7 : 10), 95) == (isBlue ? blue : red));
    }
    // A new call at each change of page would make 40.
    CHECK(drawn.drawCalls() <= 30);
}

TEST_CASE("opacity, tint, grey and adding reach the pixels")
{
    Drawn drawn;
    const auto put = [&](float x) -> Image& {
        Image& image = drawn.root().add<Image>("red");
        image.setPosition({x, 100});
        return image;
    };
    put(100).setOpacity(0.5f);
    put(200).setTint(Color::hex(0x808080));
    put(300).setGrey(true);
    drawn.root().add<Image>("blue").setPosition({400, 106});
    put(400).setBlend(Blend::Add);
    drawn.draw();
    // Half of the red over the ground: (0xFF + 0x0A) / 2 is about 0x84.
    CHECK((drawn.at(100, 100) >> 16) == doctest::Approx(0x84).epsilon(0.02));
    CHECK(drawn.at(200, 100) == 0x800000);
    CHECK(drawn.at(300, 100) == 0x5B2F31);  // a breath of its colour is left
    // Blue stands at 106 so that its painted half, 86 to 106, lies beneath this point; red added
    // to it gives both channels in full.
    CHECK(drawn.at(400, 100) == 0xFF00FF);
}

TEST_CASE("clips keep what lies inside, nested and of every shape")
{
    struct Case {
        const char* what;
        Clip clip;
        std::uint32_t middle, corner;
    };
    Drawn drawn;
    const Frame& small = drawn.atlas.frame("blue");
    // The picture to be clipped spans 100 to 140 both ways. The circle has a radius of 20, and the
    // corner at 102 is about 25 from its middle. The area of the picture clip begins at y = 110,
    // so that the painted part of "blue" lies over the middle, from 110 to 130.
    for (const Case& each : {Case{"rectangle", {.area = {110, 110, 20, 20}}, red, ground},
                             Case{"circle", {.shape = Clip::Shape::Circle, .area = {100, 100, 40, 40}}, red, ground},
                             Case{"hole", {.area = {110, 110, 20, 20}, .inverted = true}, ground, red},
                             Case{"picture", {.shape = Clip::Shape::Picture, .area = {100, 110, 40, 40}, .picture = &small}, red, ground}}) {
        CAPTURE(each.what);
        drawn.root().removeChildren();
        auto& clipper = drawn.root().add<Clipper>();
        clipper.clip = each.clip;
        Image& image = clipper.add<Image>("red");
        image.setSize({40, 40});
        image.setPosition({120, 120});
        drawn.root().add<Image>("red").setPosition({300, 120});
        drawn.draw();
        CHECK(drawn.at(120, 120) == each.middle);
        CHECK(drawn.at(102, 102) == each.corner);
        CHECK(drawn.at(300, 120) == red);  // what comes after is free again
        clipper.setRotation(0.01f);        // no longer upright: goes another way, looks the same
        drawn.draw();
        CHECK(drawn.at(120, 120) == each.middle);
    }
}

TEST_CASE("texts share the interface's page, and thousands of changing ones leave no trace")
{
    Drawn drawn;
    Image& image = drawn.root().add<Image>("red");
    image.setPosition({320, 500});
    Label& label = drawn.root().add<Label>("0", 40.f);
    label.setPosition({320, 700});
    drawn.draw();
    // The digit and the red picture come from the same page, so one call draws both.
    CHECK(drawn.drawCalls() == 1);
    const std::vector<std::uint32_t> before = drawn.pixels;
    const View view;
    for (int i = 1; i < 3000; ++i) {
        // Each round gives another number and so a new text to shape and draw. The largest, 2999 x
        // 7919, still fits easily into an int.
        label.setText(std::to_string(i * 7919));
        screen().endFrame();
        // Draws straight through the renderer, without the PNG that Drawn::draw() would write and
        // read back each time.
        drawn.window.renderer().begin(view);
        screen().draw(drawn.window.renderer());
        drawn.window.renderer().end();
    }
    label.setText("0");
    drawn.draw();
    // Every pixel must match: neither the picture nor the digit may have been overwritten on the
    // page by the texts in between.
    CHECK(drawn.pixels == before);
}
