"""Signs from fonts, the resource icons and the game's name."""

import functools
import re

import cairo

from .canvas import BRASS, INK, SIGN, Canvas, hexagon, lozenge
from .recipe import Picture, recipe

SIGN_NAMES = "/usr/share/fonts-materialdesignicons-webfont/css/materialdesignicons.css"


@functools.cache
def sign_letters():
    with open(SIGN_NAMES, encoding="utf-8") as sheet:
        pairs = re.findall(r"\.mdi-([a-z0-9-]+):before\s*{\s*content:\s*\"\\([0-9A-F]+)\"", sheet.read())
    return {name: chr(int(code, 16)) for name, code in pairs}


@recipe
def sign(glyph, size=32, room=None, fill=SIGN, outline=INK, shadow=True):
    """A glyph of Material Design Icons; `swords` comes from Symbola, which draws them best. `room` is the picture's side."""
    family, letter = ("Symbola", "⚔") if glyph == "swords" else ("Material Design Icons", sign_letters()[glyph])
    room = room or size + 4
    canvas = Canvas(room, room)
    canvas.pen.translate((room - size) / 2 - 2, (room - size) / 2 - 2)
    pen = canvas.pen
    pen.select_font_face(family)
    pen.set_font_size(size)
    left, top, width, height, _, _ = pen.text_extents(letter)
    if family == "Symbola":
        x, y = (size + 4 - width) / 2 - left, (size + 4 - height) / 2 - top
    else:
        ascent, descent, *_ = pen.font_extents()
        x, y = 2, 2 + (size - ascent - descent) / 2 + ascent
    for drop, alpha in ((2, 0.35), (1, 0.9)) if shadow and outline else ():
        pen.new_path()
        pen.move_to(x, y + drop)
        pen.text_path(letter)
        canvas.fill(outline, alpha)
    pen.new_path()
    pen.move_to(x, y)
    pen.text_path(letter)
    canvas.fill(fill)
    return Picture(canvas.pixels())


@recipe
def level_sign(glyph, width=40, height=28, ground="#0F1B1F", rim="#D0A050"):
    """A level plate with a sign in place of its number."""
    canvas = Canvas(width, height)
    for inset, paint in ((0, INK), (0.7, rim), (2.4, ground)):
        canvas.points(hexagon(width, height, inset, 8)).fill(paint)
    letter = sign_letters()[glyph]
    canvas.pen.select_font_face("Material Design Icons")
    canvas.pen.set_font_size(18 * height / 28)
    left, top, wide, high, _, _ = canvas.pen.text_extents(letter)
    canvas.pen.move_to((width - wide) / 2 - left, (height - high) / 2 - top)
    canvas.pen.text_path(letter)
    canvas.fill("#F7E3AE")
    return Picture(canvas.pixels())


@recipe
def word(text, size=25, fill="#FFFFFF", outline=INK, font="TeX Gyre Pagella", width=3):
    """A word or number that the game shows as a picture."""
    canvas = Canvas(8, 8)
    canvas.pen.select_font_face(font, cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    canvas.pen.set_font_size(size)
    advance = canvas.pen.text_extents(text).x_advance
    ascent, descent, *_ = canvas.pen.font_extents()
    canvas = Canvas(advance + 2 * width, size + 2 * width)
    canvas.pen.select_font_face(font, cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    canvas.pen.set_font_size(size)
    canvas.pen.move_to(width, width + (size - ascent - descent) / 2 + ascent)
    canvas.pen.text_path(text)
    canvas.stroke(outline, width, keep=True).fill(fill)
    return Picture(canvas.pixels())


@recipe
def resource(kind, size=48, margin=0):
    """Food, wood, stone, ore and all coins, drawn on a field of 48."""
    canvas = Canvas(size, size)
    canvas.pen.translate(margin, margin)
    canvas.pen.scale((size - 2 * margin) / 48, (size - 2 * margin) / 48)
    {"food": food, "wood": wood, "stone": stone, "ore": ore, "silver": silver, "gold": gold, "loyalty": loyalty, "honour": honour, "fund": fund, "luck": luck}[kind](canvas)
    return Picture(canvas.pixels())


CUTS = {  # the stone's edge, the table on its top, and how much lighter or darker each facet between them is
    "pointed": (
        [(24, 18), (56, 18), (70, 34), (40, 68), (10, 34)],
        [(30, 24), (50, 24), (57, 34), (40, 42), (23, 34)],
        [0.30, 0.45, 0.10, -0.28, -0.12],
    ),
    "round": (
        [(28, 14), (52, 14), (68, 30), (68, 52), (52, 68), (28, 68), (12, 52), (12, 30)],
        [(33, 26), (47, 26), (56, 35), (56, 47), (47, 56), (33, 56), (24, 47), (24, 35)],
        [0.36, 0.50, 0.18, -0.12, -0.30, -0.34, -0.16, 0.12],
    ),
}


def cut_stone(canvas, tone, cut="pointed"):
    edge, table, light = CUTS[cut]
    canvas.points(edge).stroke(INK, 6, keep=True).fill(tone)
    for i, shine in enumerate(light):
        after = (i + 1) % len(edge)
        canvas.points([edge[i], edge[after], table[after], table[i]]).fill("#FFFFFF" if shine > 0 else "#000000", abs(shine))
    canvas.points(table).fill("#FFFFFF", 0.22)
    for a, b in zip(edge, table):
        canvas.points([a, b], False).stroke("#FFFFFF", 0.8, 0.35)
    canvas.points([(47, 22), (52, 27)], False).stroke("#FFFFFF", 3, 0.9)


@recipe
def jewel(tone, cut="pointed", size=80):
    """A cut stone, lit from the upper right."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 80, size / 80)
    cut_stone(canvas, tone, cut)
    return Picture(canvas.pixels())


@recipe
def jewels(tone, places, size=80, casket=False):
    """Several stones, each as [x, y, scale] of its middle, from the back to the front; in a casket, those behind its front."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 80, size / 80)
    if casket:
        canvas.path("M10 40 L16 16 C30 10 50 10 64 16 L70 40 Z").stroke(INK, 6, keep=True).fill(["#6B3F22", "#3A2114"])
    for x, y, scale in places:
        canvas.pen.save()
        canvas.pen.translate(x - 40 * scale, y - 40 * scale)
        canvas.pen.scale(scale, scale)
        cut_stone(canvas, tone)
        canvas.pen.restore()
    if casket:
        canvas.path("M8 44 L72 44 L67 72 L13 72 Z").stroke(INK, 6, keep=True).fill(["#A86C3A", "#5C351C"])
        canvas.path("M8 44 L72 44 L71 50 L9 50 Z").fill([tone for _, tone in BRASS])
        canvas.points([(34, 46), (46, 46), (46, 58), (40, 63), (34, 58)]).stroke(INK, 3, keep=True).fill([tone for _, tone in BRASS])
    return Picture(canvas.pixels())


@recipe
def outline(tone="#E0B566", width=2.5):
    """A thin line round nothing; turned by 45 degrees it is the lozenge behind a hero."""
    canvas = Canvas(24, 24)
    canvas.points([(4, 4), (20, 4), (20, 20), (4, 20)]).stroke(INK, width + 2, 0.35, keep=True).stroke(tone, width)
    return Picture(canvas.pixels(), (8, 8, 8, 8))


@recipe
def belt(leather=("#9A6338", "#5A3820"), metal=("#F7E3AE", "#D9AC5B", "#8A5E26"), studs=0, size=80):
    """A belt with its buckle, its end hanging down; finer ones have studs or an embroidered line."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 80, size / 80)
    leather, metal = list(leather), list(metal)
    canvas.path("M44 40 L60 40 L64 74 L54 68 L46 74 Z").stroke(INK, 6, keep=True).fill(leather)
    canvas.path("M4 26 C24 38 56 38 76 26 L76 44 C56 56 24 56 4 44 Z").stroke(INK, 6, keep=True).fill(leather)
    for edge in ("M5 29 C24 41 56 41 75 29", "M5 41 C24 53 56 53 75 41"):
        canvas.path(edge).stroke(metal[0], 1.4, 0.7)
    for x, y in ((12, 37), (69, 37), (21, 41), (62, 41))[: studs * 2]:
        canvas.ellipse(x, y, 3.4, 3.4).stroke(INK, 2, keep=True).fill(metal)
    canvas.points([(29, 30), (53, 30), (53, 58), (29, 58)]).stroke(INK, 12, keep=True).stroke(metal[1], 6.5)
    canvas.points([(27, 28), (53, 28)], False).stroke(metal[0], 2)
    canvas.points([(42, 44), (57, 44)], False).stroke(INK, 7).points([(42, 44), (56, 44)], False).stroke(metal[0], 3.4)
    return Picture(canvas.pixels())


@recipe
def caltrop(size=80):
    """Four iron points, one of them up."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 80, size / 80)
    x, y = 40, 45
    spikes = ((40, 5), (6, 62), (74, 62), (47, 76))
    for fill in (False, True):
        for tip_x, tip_y in spikes:
            length = ((tip_x - x) ** 2 + (tip_y - y) ** 2) ** 0.5
            side_x, side_y = 7 * (tip_y - y) / length, -7 * (tip_x - x) / length
            one, other = (x + side_x, y + side_y), (x - side_x, y - side_y)
            if fill:
                canvas.points([one, (tip_x, tip_y), (x, y)]).fill("#DDE6EA").points([other, (tip_x, tip_y), (x, y)]).fill("#7C8C95")
            else:
                canvas.points([one, (tip_x, tip_y), other]).stroke(INK, 6)
    return Picture(canvas.pixels())


def food(canvas):
    stalks = "M24 46 C22 38 16 30 13 18 M24 46 C24 36 24 28 24 14 M24 46 C26 38 32 30 35 18"
    canvas.path(stalks).stroke(INK, 5)
    canvas.path(stalks).stroke("#C98A2B", 2.2)
    grains = [(0, -12, 0)] + [(side * 3.4, -7 + row * 5.2, side * 28) for row in range(4) for side in (-1, 1)]
    for x, y, turn in ((11.5, 17, -20), (36.5, 17, 20), (24, 13.5, 0)):
        canvas.pen.save()
        canvas.pen.translate(x, y)
        canvas.pen.rotate(turn * 3.14159 / 180)
        for gx, gy, tilt in grains:
            canvas.ellipse(gx, gy, 2.6, 4.2, tilt).stroke(INK, 3)
        for gx, gy, tilt in grains:
            canvas.ellipse(gx, gy, 2.6, 4.2, tilt).fill(["#FFE9A0", "#DE9A2E"])
        canvas.pen.restore()
    canvas.path("M17.5 36 h13 v4.6 h-13 z").fill("#C8472F", keep=True).stroke(INK, 2)


def wood(canvas):
    for x, y in ((11, 36.5), (16, 14.5), (13.5, 25.5)):
        radius, length = 6.4, 24
        bark = [
            (x, y - radius),
            (x + length, y - radius),
            (x + length + 3, y - radius * 0.6),
            (x + length + 4, y),
            (x + length + 3, y + radius * 0.6),
            (x + length, y + radius),
            (x, y + radius),
        ]
        canvas.points(bark).fill(["#C07E42", "#6E3F1B"], keep=True).stroke(INK, 2)
        canvas.points([(x + 9, y + 1.2), (x + length, y + 1.2)], False).stroke("#5E3616", 1.2)
        canvas.points([(x + 8, y - 3.8), (x + length, y - 3.8)], False).stroke("#E0A468", 1.1, 0.8)
        canvas.ellipse(x, y, radius * 0.78, radius).fill("#F0CD94", keep=True).stroke(INK, 2)
        canvas.ellipse(x, y, radius * 0.38, radius * 0.5).stroke("#B57C40", 1.2)


def stone(canvas):
    for x, y, width, height in ((4, 28, 17, 13), (22, 28, 14, 13), (11, 13.5, 17, 12.5)):
        depth, rise = 8, 4.96
        top = [(x, y), (x + depth, y - rise), (x + depth + width, y - rise), (x + width, y)]
        front = [(x, y), (x + width, y), (x + width, y + height), (x, y + height)]
        side = [
            (x + width, y),
            (x + width + depth, y - rise),
            (x + width + depth, y - rise + height),
            (x + width, y + height),
        ]
        for face, paint in ((top, "#F2EEE0"), (front, ["#D2CBB6", "#9C9582"]), (side, "#7E7A6C")):
            canvas.points(face).fill(paint)
        for face in (top, front, side):
            canvas.points(face).stroke(INK, 2)


def ore(canvas):
    steel = ["#C9E6F4", "#7FB9D6", "#3F7FA6"]
    canvas.path("M5 37 L9 24 L17 19 L22 9 L32 7 L38 17 L44 27 L42 39 L28 43 L12 42 Z").fill(
        "#46545C", keep=True
    ).stroke(INK, 2.2)
    for face, paint in (
        ("M22 9 L32 7 L34 18 L25 22 Z", steel),
        ("M9 24 L17 19 L25 22 L20 33 L10 34 Z", "#6B7C86"),
        ("M34 18 L38 17 L44 27 L36 31 Z", "#5B6B74"),
        ("M25 22 L34 18 L36 31 L29 36 L20 33 Z", steel),
        ("M20 33 L29 36 L28 43 L12 42 L10 34 Z", "#37434A"),
    ):
        canvas.path(face).fill(paint)
    canvas.path("M22 9 L25 22 L34 18 M25 22 L20 33 L29 36 L36 31").stroke("#1E2B32", 1)
    canvas.path("M24.5 11.5 L30 10").stroke("#FFFFFF", 1.6)


def coin(canvas, light, middle, shade, dark, face):
    canvas.ellipse(24, 27.5, 19, 16.5).fill(dark, keep=True).stroke(INK, 2.2)
    canvas.ellipse(24, 22.5, 19, 16.5).fill([light, middle, shade], keep=True).stroke(INK, 2.2)
    canvas.ellipse(24, 22.5, 14, 11.8).stroke(dark, 1.6)
    canvas.points(lozenge(24, 22.5, 9, 9)).fill(face, keep=True).stroke(dark, 1.4)
    canvas.points([(24, 16.5), (30, 22.5), (24, 22.5)]).fill("#FFFFFF", 0.55)
    canvas.path("M9.5 17 C11 12.5 15 9.5 21 8.6").stroke("#FFFFFF", 2, 0.8)


def silver(canvas):
    coin(canvas, "#FBFDFD", "#C3CED3", "#8A999F", "#586970", "#DDE6E9")


def gold(canvas):
    coin(canvas, "#FFF3BE", "#F4BE4B", "#C98420", "#7D4A0C", "#FFD978")


def loyalty(canvas):
    coin(canvas, "#CDEBFF", "#4FA3D8", "#24679C", "#123E63", "#A6DBFB")


def honour(canvas):
    coin(canvas, "#FFD3CB", "#D8564A", "#96291F", "#5C130D", "#FBAEA3")


def fund(canvas):
    coin(canvas, "#FFE0C4", "#C9834D", "#8B4E22", "#52290D", "#F1BC8D")


def luck(canvas):
    coin(canvas, "#DDF7C4", "#62B35C", "#2F7A3C", "#10391D", "#BFEFA6")


@recipe
def logo():
    """The game's name in gold before a green lozenge with a crown."""
    canvas = Canvas(520, 264)
    pen = canvas.pen
    pen.translate(-60, -20)
    for half_width, half_height, paint, alpha in (
        (166, 126, INK, 0.9),
        (161, 122, ["#F7E3AE", "#8A6228"], 1),
        (150, 114, INK, 1),
        (145, 110, ["#3B7F70", "#12302B"], 1),
    ):
        canvas.points(lozenge(320, 152, half_width, half_height)).fill(paint, alpha)
    canvas.points(lozenge(320, 152, 129, 98)).stroke("#F7E3AE", 1.5, 0.35)

    pen.select_font_face("Material Design Icons")
    pen.set_font_size(60)
    ascent, descent, *_ = pen.font_extents()
    for drop, paint in ((3, INK), (0, SIGN)):
        pen.new_path()
        pen.move_to(290, 54 + (60 - ascent - descent) / 2 + ascent + drop)
        pen.text_path(sign_letters()["crown"])
        canvas.fill(paint)

    for left, right in ((200, 300), (340, 440)):
        canvas.points([(left, 229), (right, 229), (right, 231), (left, 231)]).fill("#D0A050")
    canvas.points(lozenge(320, 230, 14, 8)).fill(INK)
    canvas.points(lozenge(320, 230, 11, 6)).fill(["#F7E3AE", "#D9AC5B", "#A87733"])

    pen.select_font_face("TeX Gyre Pagella", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    pen.set_font_size(128)
    spacing = 6
    width = sum(pen.text_extents(letter).x_advance + spacing for letter in "REALM")

    def word(dy):
        pen.new_path()
        x = 323 - width / 2
        for letter in "REALM":
            pen.move_to(x, 202 + dy)
            pen.text_path(letter)
            x += pen.text_extents(letter).x_advance + spacing

    word(2)
    canvas.stroke(INK, 16)
    word(5)
    canvas.fill("#5C3A12", keep=True).stroke("#5C3A12", 5)
    word(0)
    canvas.fill([(0, "#FFF6D8"), (0.42, "#F3CF86"), (0.52, "#C98F3F"), (1, "#F6DB9C")])
    return Picture(canvas.pixels())
