"""The shields under which alliances gather: two colours and a golden sign."""

import cairo

from .canvas import BRASS, INK, SIGN, Canvas
from .recipe import Picture, recipe
from .signs import sign_letters

FORM = "M10 12 L134 12 L134 86 C134 130 104 156 72 170 C40 156 10 130 10 86 Z"
PARTS = {  # what the second colour covers
    "plain": None,
    "half": "M72 0 H144 V180 H72 Z",
    "lower": "M0 84 H144 V180 H0 Z",
    "slant": "M144 0 V180 H0 Z",
    "point": "M0 180 L72 62 L144 180 Z",
}


@recipe
def shield(glyph, field, other="#000000", part="plain"):
    canvas = Canvas(144, 180)
    pen = canvas.pen
    canvas.path(FORM).stroke(INK, 18, 0.9)
    canvas.path(FORM).stroke(BRASS, 13)
    canvas.path(FORM).fill(field)
    pen.save()
    canvas.path(FORM)
    pen.clip()
    if PARTS[part]:
        canvas.path(PARTS[part]).fill(other)
    canvas.path("M0 0 H144 V180 H0 Z").fill([(0, "#FFFFFF30"), (0.45, "#FFFFFF00"), (1, "#00000060")])
    canvas.path(FORM).stroke(INK, 12, 0.45)
    pen.restore()
    size = 84
    pen.select_font_face("Material Design Icons", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_NORMAL)
    pen.set_font_size(size)
    letter = sign_letters()[glyph]
    left, top, width, height, _, _ = pen.text_extents(letter)
    x, y = 72 - width / 2 - left, 82 - height / 2 - top
    pen.move_to(x, y + 2)
    pen.text_path(letter)
    canvas.stroke(INK, 6, 0.8)
    pen.move_to(x, y)
    pen.text_path(letter)
    canvas.fill(SIGN)
    return Picture(canvas.pixels())
