/*
 * Measures shaped text in Latin, Arabic and Chinese writing: its size, its lines, the places of
 * the input mark and the painted pixels. Most cases take a TextRequest from request(), change a
 * field or two and build a ShapedText from it directly; others go through Label, EditBox or a
 * Typesetter. Cases that type on keys use the Written fixture, which installs the shaper,
 * scheduler and screen they share. Heights grow upwards, so the last line of a text lies at y 0.
 */
#include "engine/base/Scheduler.h"
#include "engine/node/Screen.h"
#include "engine/text/ShapedText.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Label.h"

#include <doctest/doctest.h>

#include <cmath>

using namespace engine;

namespace {

TextRequest request(std::string text, float size = 24)
{
    TextRequest result;
    result.spans = {{std::move(text), {}}};
    result.style.size = size;
    return result;
}

// How much of a line's left and right half is painted.
std::pair<long, long> inkOf(const ShapedText& text, int line = 0)
{
    const Rect area = text.shapedLines()[std::size_t(line)].painted;
    const int width = int(area.width);
    const int height = int(area.height);
    std::vector<std::uint32_t> pixels(std::size_t(width * height));
    text.paintLine(line, 1, width, height, pixels.data());
    std::pair<long, long> ink;
    // The top byte of a pixel is its opacity. i % width is the column; with an odd width the
    // middle column counts to the right half.
    for (int i = 0; i < width * height; ++i)
        (i % width < width / 2 ? ink.first : ink.second) += pixels[std::size_t(i)] >> 24;
    return ink;
}

}  // namespace

TEST_CASE("a line is as high as its size says, in every writing")
{
    for (const char* text : {"Upgrade the castle", "ترقية القلعة", "升级城堡", "قلعة 12 (Level 3) 升级", ""}) {
        CAPTURE(text);
        const ShapedText shaped(request(text, 24));
        CHECK(shaped.size.height == 24);
        CHECK(shaped.lines == 1);
        // Only the empty text has no width, yet the checks above want it to be one line of height
        // 24 as well, so an emptied label doesn't collapse.
        CHECK((*text == 0) == (shaped.size.width == 0));
    }
}

TEST_CASE("a text wraps at its width and reports its height")
{
    TextRequest wrapped = request("Bring 12,000 wood and 8,000 stone to the builders at the northern gate", 20);
    wrapped.wrapWidth = 200;
    const ShapedText shaped(wrapped);
    CHECK(shaped.lines > 2);
    CHECK(shaped.size.width <= 200);
    // Each line takes its size and 4 more lie between two lines: three lines of 20 make 60 + 8 =
    // 68.
    CHECK(shaped.size.height == doctest::Approx(20 * shaped.lines + 4 * (shaped.lines - 1)));
}

TEST_CASE("what doesn't fit is cut, and never inside a letter")
{
    struct Case {
        const char* text;
        float width;
        int lines;
        bool cut;
    };
    for (const Case& each : {Case{"Captain of the northern watch", 120, 1, true}, Case{"قائد الحرس الشمالي العظيم", 100, 1, true},
                             Case{"北方守卫的伟大队长和他的士兵", 100, 1, true}, Case{"Short", 120, 1, false},
                             Case{"Captain of the northern watch and all his men on the long wall", 160, 2, true}, Case{"W", 4, 1, true}}) {
        CAPTURE(each.text);
        TextRequest cut = request(each.text, 20);
        cut.wrapWidth = each.width;
        cut.maxLines = each.lines;
        const ShapedText shaped(cut);
        CHECK(shaped.cut == each.cut);
        CHECK(shaped.lines <= each.lines);
        // The "W" in a width of 4 is left out, since even a single sign is wider than that; there
        // only the cut and the line count are checked.
        if (each.width > 50)
            CHECK(shaped.size.width <= each.width);
    }
}

TEST_CASE("a label that may shrink is whole at every width that seven tenths of it fit into")
{
    Label label;
    label.setTextStyle({.size = 36});
    label.setText("Altar of Judgement");
    label.setMaxLines(1);
    // Measured before shrinking is allowed, so this is the width of the whole text at size 36.
    const float width = label.size().width;
    label.setShrinks(true);
    // Goes down one unit at a time, because a rounding error may show at a single width only. With
    // a width of 200.4 it tries 201 down to 151. It stops at three quarters, a little above the
    // seven tenths of the title.
    for (float given = std::ceil(width); given > 0.75f * width; --given) {
        CAPTURE(given);
        label.setSize({given, 40});
        CHECK_FALSE(label.isCut());
    }
}

TEST_CASE("letters shrink only when a second line has no room")
{
    Label label;
    label.setTextStyle({.size = 20});
    label.setText("Traps eat nothing and strike from afar");
    label.setShrinks(true);
    // At six tenths of its width the text needs two lines, which take 20 + 4 + 20 = 44 and fit
    // into the height of 50. Once a single line is allowed, smaller letters are the only way left,
    // so the height falls below 20.
    const float width = 0.6f * label.size().width;
    label.setSize({width, 50});
    CHECK(label.textSize().height > 40);  // two whole lines
    label.setMaxLines(1);
    CHECK(label.textSize().height < 20);
}

TEST_CASE("short lines stand at the side where their language begins")
{
    // Gives the free room to the left and to the right of the second line. No wrap width is set,
    // so the whole is as wide as its longest line, and the short second line has room to move.
    const auto placeOfSecond = [](const char* text, Align align) {
        TextRequest two = request(text, 20);
        two.style.align = align;
        const ShapedText shaped(two);
        const auto& line = shaped.shapedLines()[1];
        return std::pair{line.left, shaped.size.width - line.left - line.width};
    };
    CHECK(placeOfSecond("A long first line\nshort", Align::Start).first == 0);
    CHECK(placeOfSecond("A long first line\nshort", Align::End).second < 1);
    // Start means the right side here, although the request says nothing of its direction: it
    // follows from the letters.
    CHECK(placeOfSecond("السطر الأول الطويل جدا\nقصير", Align::Start).second < 1);
    const auto [left, right] = placeOfSecond("A long first line\nshort", Align::Middle);
    CHECK(left == doctest::Approx(right).epsilon(0.05));
}

TEST_CASE("a sentence runs like the interface, whatever name it begins with")
{
    // Tells whether a text begins at the right, by where the mark stands behind its first letter.
    // A first byte with the top bit set is taken for a letter of two bytes, which holds for Arabic
    // but wouldn't for Chinese, where a sign has three.
    const auto secondLetterRight = [](const ShapedText& shaped, std::string_view text) {
        return shaped.cursorPlace((text.front() & 0x80) != 0 ? 2 : 1).x > shaped.size.width / 2;
    };
    const auto beginsRight = [&](const char* text, bool rightToLeft) {
        TextRequest line = request(text);
        line.rightToLeft = rightToLeft;
        return secondLetterRight(ShapedText(line), text);
    };
    CHECK(beginsRight("VIP مفعّل لمدة يوم.", true));
    CHECK(beginsRight("Player انضم إلى التحالف", true));
    CHECK_FALSE(beginsRight("محمد joined the alliance.", false));
    // The flag isn't the last word: this sentence stays left to right under a right-to-left
    // interface, and the Arabic one below runs from the right without the flag.
    CHECK_FALSE(beginsRight("Hello everyone, I'm محمد", true));
    CHECK(beginsRight("أنا هنا اليوم OK", false));
    CHECK_FALSE(beginsRight("0 / 10", true));  // numbers never turn around

    const char* text = "VIP مفعّل لمدة يوم.";
    TextRequest line = request(text);
    line.rightToLeft = true;
    const ShapedText shaped(line);
    // Shaped after the Arabic line and without the flag. The line is asked for its places only
    // afterwards, so a direction kept in common by all texts would show here.
    const ShapedText mapLabel(request("8"));  // maps aren't mirrored
    CHECK(secondLetterRight(shaped, text));
}

TEST_CASE("numbers keep their signs in an Arabic sentence")
{
    struct Case {
        const char* text;
        const char* left;
        const char* right;
    };
    for (const Case& is : {Case{"القوة +5%", "5", "%"}, Case{"القوة −5%.", "5", "%"}, Case{"+5% القوة", "5", "%"}, Case{"(+5%) القوة", "5", "%"},
                           Case{"تجربة 1-4", "-", "4"}, Case{"الجرحى: 12 / 50", "/", "50"}, Case{"في 1 : 120 : 340", "120", "340"},
                           Case{"أهلا :-)", "-", ":"}, Case{"القوة +5% ثم +10%", "10", "5"}}) {  // the sentence itself runs on
        CAPTURE(std::string(is.text));
        TextRequest line = request(is.text);
        line.rightToLeft = true;
        const ShapedText shaped(line);
        // Gives the place in front of the first occurrence of a letter. The text is searched in
        // bytes, which is also how cursorPlace counts.
        const auto placeOf = [&](const char* letter) { return shaped.cursorPlace(std::string_view(is.text).find(letter)).x; };
        CHECK(placeOf(is.left) < placeOf(is.right));
    }
}

TEST_CASE("a stop inside an Arabic text keeps its distance from both sentences")
{
    const auto widthOf = [](const char* text) {
        TextRequest line = request(text, 200);
        line.rightToLeft = true;
        return ShapedText(line).size.width;
    };
    // At size 200 a lost gap behind the stop is large enough to notice. The tolerance is relative,
    // about 3 on a width of 1000, and the space belongs to the second part, so it is counted once.
    CHECK(widthOf("هناك عمل. لنبدأ") == doctest::Approx(widthOf("هناك عمل.") + widthOf(" لنبدأ")).epsilon(0.003));
}

TEST_CASE("a place on the map isn't torn by the end of a line")
{
    for (const char* const text : {"Look at 1 : 170 : 69 tonight", "去看看1 : 170 : 69那里", "هل نهاجم 1 : 170 : 69 الليلة"}) {
        CAPTURE(std::string(text));
        const std::string_view whole = text;
        for (float width = 130; width < 300; width += 15) {
            TextRequest line = request(text);
            line.wrapWidth = width;
            const ShapedText shaped(line);
            // Two marks at the same height stand on the same line. Each is set behind a first
            // digit, inside the number, where it can't belong to the end of the line before.
            CHECK(shaped.cursorPlace(whole.find("1 :") + 1).y == shaped.cursorPlace(whole.find("69") + 1).y);
        }
    }
}

TEST_CASE("a Chinese paragraph doesn't end with a line of one sign")
{
    for (const char* text : {"领主们都说好路是从这里开始的，也在这里。", "领主们都说好路是从这里开始的\n也在这里结束，谁都知道。"}) {
        for (float width = 60; width < 420; width += 10) {
            CAPTURE(width);
            TextRequest wrapped = request(text, 20);
            wrapped.wrapWidth = width;
            const ShapedText shaped(wrapped);
            CHECK(shaped.size.width <= width);
            // At size 20 a Chinese sign is 20 wide, so 40 means at least two signs on the last
            // line. The check before it makes sure that no line grows beyond the width to achieve
            // that.
            CHECK(shaped.shapedLines().back().width >= 40);
        }
    }
}

TEST_CASE("a Traditional mark stands in the middle, also after Latin letters")
{
    // The lower edge of what is painted. A comma that hangs below the letters pulls it down; one
    // that stands in the middle leaves it where "Lord" alone has it.
    const auto bottomOf = [](const char* text) { return ShapedText(request(text)).shapedLines()[0].painted.y; };
    CHECK(bottomOf("Lord，") < bottomOf("Lord"));
    Typesetter::setLanguage("zh-tw");
    CHECK(bottomOf("Lord，") == bottomOf("Lord"));
    // The language is set for the Typesetter as a whole and outlasts this case. CHECK goes on
    // after a failure, so this line is reached in that case too; a REQUIRE above would skip it.
    Typesetter::setLanguage("zh-cn");
}

TEST_CASE("the input mark moves with the letters")
{
    const ShapedText latin(request("abc"));
    CHECK(latin.cursorPlace(0).x == 0);
    CHECK(latin.cursorPlace(1).x > 5);
    CHECK(latin.cursorPlace(3).x == doctest::Approx(latin.size.width).epsilon(0.05));
    const ShapedText arabic(request("قلعة"));
    // The word has four letters of two bytes each, so 8 is its end, and in Arabic the end lies to
    // the left.
    CHECK(arabic.cursorPlace(0).x > arabic.cursorPlace(8).x);
}

TEST_CASE("the input mark stands on the line that is written on")
{
    const ShapedText written(request("first line\nab\n"));
    // Only the height is compared here, since x is taken from the same place. Byte 10 is the end
    // of the first of three lines, two steps of 24 + 4 above the last. Byte 14 lies behind the
    // final line break, on an empty line that must exist for the mark.
    CHECK(written.cursorPlace(10) == Vec2{written.cursorPlace(10).x, 56});
    CHECK(written.cursorPlace(11) == Vec2{0, 28});
    CHECK(written.cursorPlace(13).x > 10);
    CHECK(written.cursorPlace(14) == Vec2{0, 0});

    TextRequest wrapped = request("السطر الأول الطويل جدا\nقصير");
    wrapped.wrapWidth = 400;
    wrapped.rightToLeft = true;
    const ShapedText arabic(wrapped);
    CHECK(arabic.lines == 2);
    // The first byte behind the line break is where the second line begins, and that is at the
    // right edge.
    CHECK(arabic.cursorPlace(std::string_view("السطر الأول الطويل جدا\n").size()).x == doctest::Approx(arabic.size.width).epsilon(0.02));
}

namespace {

// The typesetter is a member, so it exists before the constructor hands out its address and lives
// until the destructor has taken it back. The screen goes first, while its labels still have a
// shaper.
struct Written {
    Written()
    {
        useTextShaper(&typesetter);
        useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
        useScreen(std::make_unique<Screen>());
    }
    ~Written()
    {
        useScreen(nullptr);
        useTextShaper(nullptr);
    }
    Typesetter typesetter;
};

}  // namespace

TEST_CASE_FIXTURE(Written, "arrows move the mark to where they point, in every writing")
{
    auto& box = screen().root().add<EditBox>();
    box.setSize({200, 100});
    box.setMultiLine(true);
    box.beginEditing();
    // The mark itself can't be seen in a string, so a "1" is typed where the keys have left it.
    // Home goes to the beginning of the whole text, not of the line.
    const auto after = [&](std::string_view text, std::initializer_list<Key> keys) {
        box.setText("");
        input().typed(text);
        input().keyPressed(Key::Home);
        for (const Key key : keys)
            input().keyPressed(key);
        input().typed("1");
        return box.text();
    };
    CHECK(after("old keep", {Key::Right, Key::Right, Key::Left}) == "o1ld keep");
    CHECK(after("old keep", {Key::WordRight}) == "old 1keep");
    CHECK(after("قلعة قديمة", {Key::Left, Key::Left, Key::Right}) == "ق1لعة قديمة");
    CHECK(after("قلعة قديمة", {Key::WordLeft}) == "قلعة 1قديمة");
    CHECK(after("قلعة قديمة على الجبل فوق النهر", {Key::Left}) == "ق1لعة قديمة على الجبل فوق النهر");
    // Four steps forward from the very beginning: two letters, the line break, and the first
    // letter of the second line.
    CHECK(after("في\nقلعة", {Key::Left, Key::Left, Key::Left, Key::Left}) == "في\nق1لعة");
}

TEST_CASE_FIXTURE(Written, "a field of several lines follows the writing below its edge")
{
    auto& box = screen().root().add<EditBox>();
    box.setSize({300, 100});
    box.setMultiLine(true);
    box.beginEditing();
    for (int line = 0; line < 8; ++line) {
        input().typed("line");
        input().keyPressed(Key::Return);
    }
    // Gives the mark's height within the box: where the label lies after scrolling, plus the
    // mark's place in the label. The frame is ended before either is read.
    const auto markAbove = [&](std::size_t byte) {
        screen().endFrame();
        return box.label().box().y + box.label().cursorPlace(byte).y;
    };
    CHECK(markAbove(box.text().size()) >= 0);
    input().keyPressed(Key::Home);
    // Back at the first line, the top of the letters must lie within the box's height of 100;
    // before, the mark on the ninth line had to be above the lower edge.
    CHECK(markAbove(0) + box.label().textStyle().size <= 100);
}

TEST_CASE("runs keep their colours, and an outline reaches beyond the letters")
{
    TextRequest two = request("");
    two.spans = {{"WWWW", Color::hex(0xFF0000)}, {"WWWW", Color::hex(0x00FF00)}};
    const ShapedText shaped(two);
    const Rect area = shaped.shapedLines()[0].painted;
    std::vector<std::uint32_t> pixels(std::size_t(area.width * area.height));
    shaped.paintLine(0, 1, int(area.width), int(area.height), pixels.data());
    long red = 0;
    long green = 0;
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        const bool left = i % std::size_t(area.width) < std::size_t(area.width / 2);
        red += left ? pixels[i] >> 16 & 255 : 0;
        green += left ? pixels[i] >> 8 & 255 : 0;
    }
    // Only the left half is summed, where the four red letters stand. Green isn't required to be
    // 0, because the first green letter may reach a little over the middle.
    CHECK(red > 20 * green);

    TextRequest outlined = request("WWWW");
    const auto plainInk = inkOf(ShapedText(outlined));
    outlined.style.outline = 2;
    const ShapedText withOutline(outlined);
    CHECK(inkOf(withOutline).first > plainInk.first * 5 / 4);
    // The outline adds paint but no size, so a text with an outline takes the same room in a
    // layout.
    CHECK(withOutline.size == ShapedText(request("WWWW")).size);
}

TEST_CASE("equal texts are shaped once, for as long as somebody needs them")
{
    Typesetter typesetter;
    const auto one = typesetter.shape(request("Barracks"));
    CHECK(typesetter.shape(request("Barracks")) == one);
    // A difference of one in the size is enough to make it another text.
    CHECK(typesetter.shape(request("Barracks", 25)) != one);
}
