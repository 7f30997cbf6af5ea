#include "engine/text/TextContext.h"

#include <string_view>

namespace engine {

// Families are tried from left to right, letter by letter. The region's own Chinese one, since marks after Latin letters
// count as Latin, and would stand where another region puts them.
static const char* families(Font font, bool traditional)
{
    switch (font) {
    case Font::Title:
        return traditional ? "TeX Gyre Pagella,Noto Kufi Arabic,Noto Serif CJK TC,PT Serif,serif"
                           : "TeX Gyre Pagella,Noto Kufi Arabic,Noto Serif CJK SC,PT Serif,serif";
    case Font::Narrow:
        return traditional ? "PT Sans Narrow,Noto Sans Arabic,Noto Sans CJK TC,sans" : "PT Sans Narrow,Noto Sans Arabic,Noto Sans CJK SC,sans";
    case Font::Signs: return "Material Design Icons,Symbola,sans";
    case Font::Text: break;
    }
    return traditional ? "PT Sans,Noto Sans Arabic,Noto Sans CJK TC,sans" : "PT Sans,Noto Sans Arabic,Noto Sans CJK SC,sans";
}

TextContext& TextContext::get()
{
    static TextContext context;
    return context;
}

TextContext::TextContext()
{
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_SLIGHT);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    for (const bool rightToLeft : {false, true}) {
        PangoContext* context = pango_font_map_create_context(pango_cairo_font_map_get_default());
        contexts_[rightToLeft].reset(context);
        // Not the weak ones: with them the first letter decides in any case.
        pango_context_set_base_dir(context, rightToLeft ? PANGO_DIRECTION_RTL : PANGO_DIRECTION_LTR);
        pango_cairo_context_set_font_options(context, options);
        pango_cairo_context_set_resolution(context, 72);
    }
    cairo_font_options_destroy(options);

    for (std::size_t i = 0; i < std::size(fonts_); ++i) {
        fonts_[i] = pango_font_description_new();
        pango_font_description_set_weight(fonts_[i], Font(i) == Font::Signs ? PANGO_WEIGHT_NORMAL : PANGO_WEIGHT_BOLD);
    }
    setFamilies(false);
    readMetrics();
}

void TextContext::setLanguage(const char* tag)
{
    for (const auto& context : contexts_)
        pango_context_set_language(context.get(), pango_language_from_string(tag));
    setFamilies(std::string_view(tag) == "zh-tw");
    readMetrics();
}

void TextContext::setFamilies(bool traditional)
{
    for (std::size_t i = 0; i < std::size(fonts_); ++i)
        pango_font_description_set_family_static(fonts_[i], families(Font(i), traditional));
}

void TextContext::readMetrics()
{
    // Of the first family alone: an Arabic word in an English line must not lift the line.
    constexpr int size = 256;
    for (std::size_t i = 0; i < std::size(fonts_); ++i) {
        pango_font_description_set_absolute_size(fonts_[i], size * PANGO_SCALE);
        const Owned<PangoFont> font(pango_context_load_font(contexts_[0].get(), fonts_[i]));
        if (!font)
            continue;
        PangoFontMetrics* metrics = pango_font_get_metrics(font.get(), nullptr);
        metrics_[i] = {double(pango_font_metrics_get_ascent(metrics)) / PANGO_SCALE / size,
                       double(pango_font_metrics_get_descent(metrics)) / PANGO_SCALE / size};
        pango_font_metrics_unref(metrics);
    }
}

}  // namespace engine
