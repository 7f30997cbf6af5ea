/*
 * Shapes text with Pango, cuts it where it has too many lines or too much width, works out where
 * lines stand and what they cover, and paints single lines with cairo. The constructor shapes,
 * cuts and measures in that order; painting and cursor places read what this left behind. Pango
 * gets a text with invisible signs added, so byte positions from outside must first be moved past
 * them. Lines are kept with y upwards, while Pango and cairo count downwards. The typesetter hands
 * equal requests the same block for as long as someone holds it.
 */
#include "engine/text/ShapedText.h"

#include "engine/text/TextContext.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <string>
#include <unordered_map>

namespace engine {
namespace {

constexpr std::string_view ellipsis = " ...";
// `cursorPlace` counts every mark with the size of `leftToRight`, so a further sign must take
// three bytes too.
constexpr std::string_view leftToRight = "\u2066", leftToRightEnds = "\u2069", wordJoiner = "\u2060";  // all of one length
constexpr float padding = 1;  // soft edges reach a little further than the outline itself

void setColor(cairo_t* cairo, Color color, double opacity = 1)
{
    cairo_set_source_rgba(cairo, color.r / 255.0, color.g / 255.0, color.b / 255.0, color.a / 255.0 * opacity);
}

// Shown letters land on whole pixels, which in a small window leaves uneven gaps between them. Filled outlines don't.
void fillRuns(cairo_t* cairo, const PangoLayoutLine* line)
{
    for (const GSList* at = line->runs; at; at = at->next) {
        const auto* const run = static_cast<const PangoGlyphItem*>(at->data);
        PangoFont* const font = run->item->analysis.font;
        double x = 0;
        double y = 0;
        // The path and the fill below lose the current point, from which this run is drawn and the
        // next one is reached.
        cairo_get_current_point(cairo, &x, &y);
        cairo_save(cairo);
        // A filled path knows nothing of Pango's attributes, so a span's colour has to be set by
        // hand. The restore below brings back the colour for runs without one.
        for (const GSList* each = run->item->analysis.extra_attrs; each; each = each->next)
            if (const auto* const color = pango_attribute_as_color(static_cast<PangoAttribute*>(each->data));
                color && color->attr.klass->type == PANGO_ATTR_FOREGROUND)
                cairo_set_source_rgb(cairo, color->color.red / 65535.0, color->color.green / 65535.0, color->color.blue / 65535.0);
        pango_cairo_glyph_string_path(cairo, font, run->glyphs);
        double left = 0;
        double right = 0;
        cairo_path_extents(cairo, &left, nullptr, &right, nullptr);
        cairo_fill(cairo);
        cairo_move_to(cairo, x, y);
        if (left == right)  // coloured signs have no outline
            pango_cairo_show_glyph_string(cairo, font, run->glyphs);
        cairo_restore(cairo);
        // Glyph widths come in Pango units, `PANGO_SCALE` to one unit of cairo. This moves on to
        // where the next run begins.
        cairo_move_to(cairo, x + double(pango_glyph_string_get_width(run->glyphs)) / PANGO_SCALE, y);
    }
}

// A span in plain white has no colour of its own.
Color colorOf(const TextSpan& span, const TextStyle& style)
{
    return span.color == Color{} ? style.color : span.color;
}

// A cut in the middle of a letter's bytes would make the whole text invalid.
std::size_t letterStart(const std::string& text, std::size_t byte)
{
    // Bytes of the form 10xxxxxx continue a letter in UTF-8. A letter on bytes 4 to 6 cut at 6
    // goes back to 4; the end of the text stays as it is.
    while (byte > 0 && byte < text.size() && (text[byte] & 0xC0) == 0x80)
        --byte;
    return byte;
}

struct Letters {
    int all = 0;
    int alike = 0;   // those that run in the interface's direction
    int arabic = 0;  // and Hebrew ones
};

Letters lettersOf(const TextRequest& request)
{
    Letters letters;
    for (const TextSpan& span : request.spans) {
        const char* const end = span.text.data() + span.text.size();
        for (const char* at = span.text.data(); at < end; at = g_utf8_next_char(at)) {
            const gunichar letter = g_utf8_get_char_validated(at, end - at);  // a bad one is no letter
            if (!g_unichar_isalpha(letter))
                continue;
            const bool arabicOrHebrew =
                (letter >= 0x590 && letter < 0x900) || (letter >= 0xFB1D && letter < 0xFE00) || (letter >= 0xFE70 && letter < 0xFF00);
            ++letters.all;
            // In an interface read from the left, every letter that isn't Arabic or Hebrew counts,
            // Chinese ones included.
            letters.alike += arabicOrHebrew == request.rightToLeft;
            letters.arabic += arabicOrHebrew;
        }
    }
    return letters;
}

// How much of the text's beginning is one word like "+5%", "1-4", "/home/lord", or numbers like "12 / 50" and "1 : 120 : 340".
std::size_t wordFromLeft(std::string_view text)
{
    const auto isDigit = [&](std::size_t at) { return at < text.size() && text[at] >= '0' && text[at] <= '9'; };
    std::size_t end = 0;
    while (end < text.size()) {
        const std::string_view rest = text.substr(end);
        // In "12 / 50" the loop stands at 2, finds digits at 1 and 5 and jumps over the three
        // bytes of " / ". The sign "−" also takes three bytes, so both share one step.
        const bool joins = rest.starts_with(" / ") || rest.starts_with(" : ");
        if (rest.starts_with("−") || (joins && end > 0 && isDigit(end - 1) && isDigit(end + 3)))
            end += 3;
        else if (rest.front() > ' ' && rest.front() < 127 && !std::strchr("()[]<>\"'", rest.front()))
            ++end;
        else
            break;
    }
    // Stops at the end belong to the sentence, not the word: "50%." gives 3. A text that begins
    // with a space, a bracket or a Chinese sign gives 0.
    while (end > 0 && std::strchr(".,:;!?-", text[end - 1]))
        --end;
    return end;
}

}  // namespace

// The layout and the exact text it was given. Attributes and `marks` count bytes of this `text`,
// so they are built anew whenever it is.
struct ShapedText::Shape {
    Owned<PangoLayout> layout;
    std::string text;
    std::vector<std::size_t> marks;  // places in `text` of the signs that `append` has added
    bool numbersOnly = false;
    bool hasArabic = false;

    // Numbers that belong together, such as a place on the map, stay on one line. And beside Arabic letters a sign would leave
    // its number and stand on its other side, and "1-4" would become "4-1".
    void append(std::string_view part)
    {
        while (!part.empty()) {
            // At least one byte is taken, so the loop moves on even where no word begins. A letter
            // of several bytes is copied byte by byte and comes out whole.
            const std::size_t length = std::max<std::size_t>(1, wordFromLeft(part));
            const std::string_view word = part.substr(0, length);
            // Beside Arabic "+5%" is wrapped to run from the left as a unit, while "50" needs no
            // wrapping.
            const bool isSigned = hasArabic && length > 1 && (word.find_first_of("+-%/ ") != word.npos || word.find("−") != word.npos);
            if (isSigned)
                mark(leftToRight);
            for (const char letter : word) {
                text += letter;
                // A word joiner after the space forbids a line break there, so "12 / 50" gets two
                // of them.
                if (letter == ' ' && length > 1)
                    mark(wordJoiner);
            }
            if (isSigned)
                mark(leftToRightEnds);
            part.remove_prefix(length);
        }
    }

    void mark(std::string_view sign)
    {
        // Noted before the sign is added, so the marks rise in order and give the sign's first
        // byte; `cursorPlace` depends on both.
        marks.push_back(text.size());
        text += sign;
    }

    void set(const TextRequest& request, std::size_t length)
    {
        text.clear();
        marks.clear();
        PangoAttrList* attributes = pango_attr_list_new();
        // `length` counts bytes of the request over all its spans, without added signs. With
        // `npos` this never reaches 0, so a whole text gets no ellipsis.
        std::size_t left = length;
        for (const TextSpan& span : request.spans) {
            const std::size_t taken = std::min(left, span.text.size());
            // Taken before `append`, so that the span's colour covers its signs and the ellipsis
            // too.
            const std::size_t begin = text.size();
            append(std::string_view(span.text).substr(0, taken));
            left -= taken;
            if (left == 0)
                text += ellipsis;
            // A single span needs no attribute: `paintLine` sets its colour directly.
            if (request.spans.size() > 1) {
                const Color fill = colorOf(span, request.style);
                // Pango's colours have 16 bits, and 255 * 257 is 65535.
                PangoAttribute* color = pango_attr_foreground_new(fill.r * 257, fill.g * 257, fill.b * 257);
                color->start_index = guint(begin);
                color->end_index = guint(text.size());
                pango_attr_list_insert(attributes, color);
            }
            if (left == 0)
                break;
        }
        // Both helpers need the finished text, since their attributes hold byte places in it.
        keepLastSignsTogether(attributes);
        if (hasArabic)
            keepStopsInPlace(attributes);
        pango_layout_set_text(layout.get(), text.c_str(), int(text.size()));
        pango_layout_set_attributes(layout.get(), attributes);
        // The layout keeps its own reference to the list, so ours is given up here.
        pango_attr_list_unref(attributes);
    }

    // A Chinese paragraph may break before every sign, and would leave its last one on a line of its own.
    void keepLastSignsTogether(PangoAttrList* attributes) const
    {
        const char* const begin = text.data();
        for (std::size_t end = 0; end < text.size(); ++end) {
            // Each paragraph ends at a line feed or at the end of the text; the loop's `++end`
            // then steps over the line feed.
            end = std::min(text.find('\n', end), text.size());
            const char* at = begin + end;
            // Walks back until two letters are found; stops are passed without being counted. In
            // "你好吗。" that joins "好吗。". A letter that isn't wide ends the search, as such words
            // aren't broken between any two signs.
            for (int signs = 0; signs < 2 && at > begin && at[-1] != '\n';) {
                at = g_utf8_prev_char(at);
                const gunichar sign = g_utf8_get_char(at);
                if (g_unichar_isalpha(sign) && !g_unichar_iswide(sign))
                    break;
                signs += g_unichar_isalpha(sign);
                if (signs < 2)
                    continue;
                PangoAttribute* together = pango_attr_allow_breaks_new(false);
                together->start_index = guint(at - begin);
                together->end_index = guint(end);
                pango_attr_list_insert(attributes, together);
            }
        }
    }

    // They come from a Latin font, which moves a stop and the space after it together. From the right that pulls the stop under
    // the word before it.
    void keepStopsInPlace(PangoAttrList* attributes) const
    {
        constexpr std::string_view stops = " .,:;!?";
        // `end` lies behind the last run of stops and is where the next search starts, so the loop
        // always moves on.
        for (std::size_t begin = 0, end = 0; (begin = text.find_first_of(stops, end)) != text.npos;) {
            end = std::min(text.find_first_not_of(stops, begin), text.size());
            PangoAttribute* apart = pango_attr_font_features_new("kern=0");
            apart->start_index = guint(begin);
            apart->end_index = guint(end);
            pango_attr_list_insert(attributes, apart);
        }
    }

    bool fits(const TextRequest& request) const
    {
        const int lines = pango_layout_get_line_count(layout.get());
        // More lines than allowed can't fit, whatever their width.
        if (lines > std::max(1, request.maxLines))
            return false;
        // Width matters only for a single line, because `shape` leaves that one unwrapped. Several
        // lines have already been wrapped to it.
        if (request.maxLines != 1 || request.wrapWidth <= 0)
            return true;
        int width = 0;
        pango_layout_get_size(layout.get(), &width, nullptr);
        // The small allowance keeps a rounding difference from cutting a text that just fits.
        return float(width) / PANGO_SCALE <= request.wrapWidth + 0.01f;
    }
};

ShapedText::ShapedText(const TextRequest& request) : request_(request), shape_(std::make_unique<Shape>())
{
    shape();
    if (request_.maxLines > 0 && !shape_->fits(request_))
        cutToFit();
    // Comes last and once: `measureLines` adds to `lines_`, and the lines must be those of the
    // text after cutting.
    placeLines();
}

ShapedText::~ShapedText()
{
    // Slots go back to whoever set `release`; without it there is nothing to call.
    if (release) {
        for (const TextSlot& slot : slots)
            release(slot);
    }
}

void ShapedText::shape()
{
    TextContext& context = TextContext::get();
    // With 10 letters, 4 in the interface's direction keep that direction for the text, as 4 * 3
    // isn't below 10. With 3 the text decides for itself.
    const Letters letters = lettersOf(request_);
    shape_->numbersOnly = letters.all == 0;  // "0 / 10" reads from the left everywhere
    shape_->hasArabic = letters.arabic > 0;
    shape_->layout.reset(pango_layout_new(context.context(request_.rightToLeft && !shape_->numbersOnly)));
    PangoLayout* layout = shape_->layout.get();
    // Pango would let the first letter decide, which turns "VIP ..." in an Arabic sentence and an Arab's name in an English
    // one around. A text with names in it still has a third of its letters in the interface's own direction; a foreign chat
    // line hasn't, and keeps its own.
    pango_layout_set_auto_dir(layout, letters.alike * 3 < letters.all);
    PangoFontDescription* font = context.font(request_.style.font);
    // An absolute size is in units of the layout, not in points, so the screen's resolution
    // doesn't change it.
    pango_font_description_set_absolute_size(font, double(request_.style.size) * PANGO_SCALE);
    pango_layout_set_font_description(layout, font);
    // A single line that is too long is cut, not wrapped: its words would fall on the second line one by one.
    if (request_.wrapWidth > 0 && request_.maxLines != 1) {
        // Rounded up, so that the width Pango gets is never a fraction smaller than the one asked
        // for.
        pango_layout_set_width(layout, int(std::ceil(request_.wrapWidth * PANGO_SCALE)));
        pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
    }
    shape_->set(request_, std::string::npos);
}

// Searches by halves for the longest beginning that fits together with its ellipsis. `fits` is a
// length that fits, with 0 taken on trust, and `tooLong` one that doesn't. If 6 of 10 bytes fit,
// it tries 5, 7 and 6 and stops with 6 and 7 side by side.
void ShapedText::cutToFit()
{
    std::string whole;
    for (const TextSpan& span : request_.spans)
        whole += span.text;
    std::size_t fits = 0;
    std::size_t tooLong = whole.size();
    while (fits + 1 < tooLong) {
        const std::size_t middle = (fits + tooLong) / 2;
        const std::size_t length = letterStart(whole, middle);
        if (length <= fits) {
            fits = middle;  // the same letter: only the upper end can move
            continue;
        }
        // Every try shapes the text again, because the width of a part can't be told from the
        // whole.
        shape_->set(request_, length);
        (shape_->fits(request_) ? fits : tooLong) = middle;
    }
    // `fits` may lie inside a letter. Spaces and line feeds before the cut go as well, since the
    // ellipsis brings its own space and should stay on the last line.
    std::size_t end = letterStart(whole, fits);
    while (end > 0 && (whole[end - 1] == ' ' || whole[end - 1] == '\n'))
        --end;
    // The last try may have been one that was too long, so the layout is set once more to the
    // chosen length.
    shape_->set(request_, end);
    cut = true;
}

void ShapedText::placeLines()
{
    const TextStyle& style = request_.style;
    // Must come first: it fills `lines`, `lines_` and the width that everything below uses.
    const bool rightToLeft = measureLines();
    // Two lines of size 20 with a gap of 4 are 44 high; the first has its bottom at 24, the second
    // at 0.
    size.height = float(lines) * style.size + float(lines - 1) * style.lineGap;
    for (int i = 0; i < lines; ++i) {
        Line& line = lines_[std::size_t(i)];
        const float room = size.width - line.width;
        switch (style.align) {
        case Align::Start: line.left = rightToLeft ? room : 0; break;
        // Rounded down, so that a line in the middle starts on a whole unit.
        case Align::Middle: line.left = std::floor(room / 2); break;
        case Align::End: line.left = rightToLeft ? 0 : room; break;
        }
        line.bottom = size.height - float(i) * (style.size + style.lineGap) - style.size;
        // `paintedArea` reads the line's left and bottom, so both have to be set by now.
        line.painted = paintedArea(i);
    }
}

// Whether the text is read from the right.
bool ShapedText::measureLines()
{
    PangoLayout* layout = shape_->layout.get();
    lines = std::max(1, pango_layout_get_line_count(layout));
    bool rightToLeft = request_.rightToLeft;
    for (int i = 0; i < lines; ++i) {
        PangoRectangle logical{};
        PangoLayoutLine* line = pango_layout_get_line(layout, i);
        // Pango would hang Arabic words from the line on which Chinese signs stand.
        for (GSList* run = line->runs; run; run = run->next)
            static_cast<PangoGlyphItem*>(run->data)->y_offset = 0;
        pango_layout_line_get_extents(line, nullptr, &logical);
        lines_.push_back({.width = float(logical.width) / PANGO_SCALE});
        size.width = std::max(size.width, lines_.back().width);
        // The first line decides for the whole text, so all lines start on the same side. Numbers
        // alone keep the interface's side, though they are shaped from the left.
        if (i == 0 && !shape_->numbersOnly)
            rightToLeft = line->resolved_dir == PANGO_DIRECTION_RTL;
    }
    // A width of 100.005 stays 100 instead of growing to 101 through a rounding error.
    size.width = std::ceil(size.width - 0.01f);
    return rightToLeft;
}

Rect ShapedText::paintedArea(int index) const
{
    PangoRectangle ink{};
    pango_layout_line_get_extents(pango_layout_get_line_readonly(shape_->layout.get(), index), &ink, nullptr);
    // Without ink, as in an empty line, there is no area to paint.
    if (ink.width == 0)
        return {};
    const TextStyle& style = request_.style;
    const Line& line = lines_[std::size_t(index)];
    const FontMetrics& metrics = TextContext::get().metrics(style.font);
    // Centres the font's height in the line. With size 20, ascent 0.9 and descent 0.3 the baseline
    // lies 4 above the bottom, and letters reach 2 beyond the line on both sides. `paintLine` has
    // the same sum seen from the top, where it gives 16.
    const float baseline = line.bottom + style.size * float(0.5 - (metrics.ascent - metrics.descent) / 2);
    const float edge = style.outline + padding;
    float left = line.left + float(ink.x) / PANGO_SCALE;
    float right = left + float(ink.width) / PANGO_SCALE;
    // Pango counts downwards from the baseline, so ink above it has a negative y.
    float top = baseline - float(ink.y) / PANGO_SCALE;
    float bottom = top - float(ink.height) / PANGO_SCALE;
    // These strokes run along the whole line, also under spaces at its ends, where there is no
    // ink.
    if (style.underline || style.strike) {
        left = std::min(left, line.left);
        right = std::max(right, line.left + line.width);
        bottom = std::min(bottom, baseline - style.size * 0.2f);
    }
    // The shadow widens only the side it falls on: an x of 3 adds 3 on the right, an x of -2 adds
    // 2 on the left.
    left -= edge - std::min(0.0f, style.shadow.x);
    right += edge + std::max(0.0f, style.shadow.x);
    bottom -= edge - std::min(0.0f, style.shadow.y);
    top += edge + std::max(0.0f, style.shadow.y);
    // Rounded outwards to whole units, so that no soft edge is cut off.
    left = std::floor(left);
    bottom = std::floor(bottom);
    return {left, bottom, std::ceil(right) - left, std::ceil(top) - bottom};
}

Vec2 ShapedText::cursorPlace(std::size_t byte) const
{
    PangoLayout* layout = shape_->layout.get();
    // Moves `byte` past the signs added before it. In "1 / 2" the marks lie at 2 and 7, so byte 3,
    // the second space, becomes 6. This needs rising marks, as each is compared with the byte
    // moved so far.
    for (const std::size_t mark : shape_->marks)
        byte += mark < byte ? leftToRight.size() : 0;
    const int index = int(std::min(byte, shape_->text.size()));
    int number = 0;
    pango_layout_index_to_line_x(layout, index, 0, &number, nullptr);
    PangoRectangle mark{};
    pango_layout_get_cursor_pos(layout, index, &mark, nullptr);
    // Pango has its own idea of where a short line stands.
    PangoRectangle extents{};
    PangoLayoutIter* at = pango_layout_get_iter(layout);
    for (int i = 0; i < number; ++i)
        pango_layout_iter_next_line(at);
    // The line's left edge as Pango sees it is taken off the cursor's x below, and our own, which
    // follows the alignment, is put in its place.
    pango_layout_iter_get_line_extents(at, nullptr, &extents);
    pango_layout_iter_free(at);
    const Line& line = lines_[std::size_t(number)];
    return {line.left + float(mark.x - extents.x) / PANGO_SCALE, line.bottom};
}

static void setGradient(cairo_t* cairo, const TextStyle& style, double top)
{
    cairo_pattern_t* fill = cairo_pattern_create_linear(0, top + style.size * 0.15, 0, top + style.size * 0.9);
    cairo_pattern_add_color_stop_rgb(fill, 0, style.color.r / 255.0, style.color.g / 255.0, style.color.b / 255.0);
    cairo_pattern_add_color_stop_rgb(fill, 1, style.colorBottom.r / 255.0, style.colorBottom.g / 255.0, style.colorBottom.b / 255.0);
    cairo_set_source(cairo, fill);
    // Cairo holds its own reference to the pattern by now.
    cairo_pattern_destroy(fill);
}

// Draws over whatever `pixels` holds, in cairo's premultiplied ARGB with rows of `width * 4` bytes
// and no gap between them. The upper left corner is that of the line's painted area, times
// `scale`.
void ShapedText::paintLine(int index, float scale, int width, int height, std::uint32_t* pixels) const
{
    const TextStyle& style = request_.style;
    const Line& line = lines_[std::size_t(index)];
    cairo_surface_t* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels), CAIRO_FORMAT_ARGB32, width, height, width * 4);
    cairo_t* cairo = cairo_create(surface);
    cairo_scale(cairo, scale, scale);
    const FontMetrics& metrics = TextContext::get().metrics(style.font);
    const double baseline = style.size * (0.5 + (metrics.ascent - metrics.descent) / 2);  // below the line's top
    const double x = line.left - line.painted.x;
    // From the top of the painted area down to the baseline. With the area's top at 23, the line's
    // bottom at 0, size 20 and a baseline of 16, this gives 19.
    const double y = line.painted.top() - (line.bottom + style.size) + baseline;
    PangoLayoutLine* shaped = pango_layout_get_line_readonly(shape_->layout.get(), index);

    // Only adds rectangles to the current path; the caller fills or strokes them together with the
    // letters.
    const auto strokes = [&] {
        const double thick = std::max(1.0, style.size / 14.0);
        if (style.underline)
            cairo_rectangle(cairo, x, y + style.size * 0.1, line.width, thick);
        if (style.strike)
            cairo_rectangle(cairo, x, y - style.size * 0.28, line.width, thick);
    };
    const auto path = [&](double right, double down) {
        cairo_new_path(cairo);
        cairo_save(cairo);
        cairo_translate(cairo, right, down);
        strokes();
        cairo_move_to(cairo, x, y);
        pango_cairo_layout_line_path(cairo, shaped);
        // Restoring undoes the shift but keeps the path, which cairo holds in its shifted place.
        cairo_restore(cairo);
    };
    cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
    // A stroke lies half inside the letter, and the fill painted later covers that half. Twice the
    // width leaves the wanted outline outside.
    cairo_set_line_width(cairo, style.outline * 2);

    // Shadow, outline and letters go from back to front, so this order matters.
    if (style.shadow != Vec2{}) {
        // Shadows count y upwards, cairo downwards.
        path(style.shadow.x, -style.shadow.y);
        setColor(cairo, style.shadowColor);
        if (style.outline > 0)
            cairo_stroke_preserve(cairo);
        cairo_fill(cairo);
    }
    if (style.outline > 0) {
        path(0, 0);
        setColor(cairo, style.outlineColor);
        cairo_stroke(cairo);
    }
    // A gradient fills all letters as one path, so the spans' own colours don't show in it.
    if (style.colorBottom.a != 0) {
        path(0, 0);
        setGradient(cairo, style, y - baseline);
        cairo_fill(cairo);
    } else {
        // Colours the strokes and a text of one span. With several spans the letters take their
        // colours from the attributes `set` made, run by run.
        setColor(cairo, request_.spans.empty() ? style.color : colorOf(request_.spans.front(), style));
        cairo_new_path(cairo);
        strokes();
        cairo_fill(cairo);
        cairo_move_to(cairo, x, y);
        if (scale < 1)
            fillRuns(cairo, shaped);
        else
            pango_cairo_show_layout_line(cairo, shaped);
    }
    cairo_destroy(cairo);
    // Pending drawing has to reach `pixels` before the surface goes, since the caller reads them
    // afterwards.
    cairo_surface_flush(surface);
    cairo_surface_destroy(surface);
}

struct Typesetter::Cache {
    struct Hash {
        std::size_t operator()(const TextRequest& request) const
        {
            // Other fields of the request are left out, which costs only a few collisions: the map
            // still compares whole requests.
            std::size_t result = std::hash<float>{}(request.style.size) ^ std::hash<float>{}(request.wrapWidth) * 31;
            for (const TextSpan& span : request.spans)
                result = result * 31 + std::hash<std::string>{}(span.text);
            return result;
        }
    };
    // Weak, so the map doesn't keep a block alive that nobody uses any more.
    std::unordered_map<TextRequest, std::weak_ptr<const TextBlock>, Hash> blocks;
    std::size_t cleanAt = 1000;
    const PangoLanguage* language = nullptr;  // of the signs in them
};

Typesetter::Typesetter() : cache_(std::make_unique<Cache>()) {}
Typesetter::~Typesetter() = default;

std::shared_ptr<const TextBlock> Typesetter::shape(const TextRequest& request)
{
    auto& blocks = cache_->blocks;
    // Pango keeps one object per language tag, so comparing pointers is enough.
    if (cache_->language != TextContext::get().language()) {
        blocks.clear();
        cache_->language = TextContext::get().language();
    }
    // Adds an empty entry for a new request; for one whose block is gone, the same entry is filled
    // again.
    std::weak_ptr<const TextBlock>& known = blocks[request];
    if (auto block = known.lock())
        return block;
    const auto block = std::make_shared<ShapedText>(request);
    known = block;
    // Expired entries go only once the map has outgrown its limit. If 600 stay, the next round
    // comes beyond 1200, so cleaning stays rare. The new entry survives, because `block` still
    // holds it.
    if (blocks.size() > cache_->cleanAt) {
        std::erase_if(blocks, [](const auto& entry) { return entry.second.expired(); });
        cache_->cleanAt = std::max<std::size_t>(1000, blocks.size() * 2);
    }
    return block;
}

void Typesetter::setLanguage(const char* tag)
{
    // Blocks known so far are dropped at the next `shape`, which notices the other language; those
    // already handed out stay as they are.
    TextContext::get().setLanguage(tag);
}

}  // namespace engine
