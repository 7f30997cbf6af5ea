#pragma once

#include "engine/Canvas.h"

#include <pango/pangocairo.h>

#include <memory>

namespace engine {

struct Unref {
    void operator()(void* object) const { g_object_unref(object); }
};
template <class T>
using Owned = std::unique_ptr<T, Unref>;

struct FontMetrics {
    double ascent = 0;
    double descent = 0;
};

// The fonts, and a context a direction for all texts: making one takes longer than shaping a line, and a context that changes
// has all its texts laid out anew.
class TextContext {
public:
    static TextContext& get();

    PangoContext* context(bool rightToLeft) { return contexts_[rightToLeft].get(); }
    PangoFontDescription* font(Font font) { return fonts_[std::size_t(font)]; }
    const FontMetrics& metrics(Font font) { return metrics_[std::size_t(font)]; }  // for a letter height of 1

    const PangoLanguage* language() const { return pango_context_get_language(contexts_[0].get()); }
    void setLanguage(const char* tag);

private:
    TextContext();
    void setFamilies(bool traditional);
    void readMetrics();

    Owned<PangoContext> contexts_[2];
    PangoFontDescription* fonts_[4] = {};
    FontMetrics metrics_[4];
};

}  // namespace engine
