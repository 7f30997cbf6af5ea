"""Frames, buttons, bars and plates of the interface, nearly all of them nine-slices."""

import cairo
import numpy

from .canvas import BRASS, INK, Canvas, colour, hexagon, lozenge, octagon
from .recipe import Picture, recipe


def every_side(edge):
    return (edge, edge, edge, edge)


@recipe
def plate(fill, cut=14, size=72, edge=24, above=0, rim=BRASS, rim_width=2, gap=1.5, light=0.10, inner=None, clear=False):
    """Ink, metal, ink, face, and a thin line of light: the frame of panels, tabs and vellum. `above` stays empty.
    What lies behind a clear one is seen through its face."""
    canvas = Canvas(size, size)
    canvas.points(octagon(size, size, 0, cut)).fill(INK)
    canvas.points(octagon(size, size, 1, cut)).fill(rim)
    canvas.points(octagon(size, size, 1 + rim_width, cut)).fill(INK)
    inset = 1 + rim_width + gap
    if clear:
        canvas.pen.set_operator(cairo.OPERATOR_SOURCE)
    canvas.points(octagon(size, size, inset, cut)).fill(fill)
    canvas.pen.set_operator(cairo.OPERATOR_OVER)
    if light:
        canvas.points(octagon(size, size, inset + 0.5, cut)).stroke("#FFFFFF", 1, light)
    if inner:
        distance, tone, alpha = inner
        canvas.points(octagon(size, size, inset + distance, cut)).stroke(tone, 1, alpha)
    pixels = numpy.pad(canvas.pixels(), ((above, 0), (0, 0), (0, 0)))
    return Picture(pixels, (edge, edge + above, edge, edge))


@recipe
def glass(fill, cut=8, size=48, edge=12, line="#F7E3AE", strength=0.35):
    """A quiet plate without metal: one thin line around a face that may let the scene through."""
    canvas = Canvas(size, size)
    canvas.points(octagon(size, size, 0, cut)).fill(fill)
    canvas.points(octagon(size, size, 0.5, cut)).stroke(line, 1, strength)
    return Picture(canvas.pixels(), every_side(edge))


@recipe
def hole(shade, cut=14, size=72, edge=20):
    """What the shade around one bright place leaves free: a thin line of metal, and the cut corners as dark as the shade."""
    canvas = Canvas(size, size)
    inside = octagon(size, size, 1, cut)
    for corner, (x, y) in enumerate([(size, 0), (size, size), (0, size), (0, 0)]):
        canvas.points([inside[2 * corner + 1], (x, y), inside[(2 * corner + 2) % 8]]).fill(shade)
    canvas.points(inside).stroke(INK, 4, 0.6)
    canvas.points(inside).stroke("#FBEFC9", 2)
    return Picture(canvas.pixels(), every_side(edge))


@recipe
def button(face, lip, cut=10, size=72, edge=20, rim=BRASS, pressed=False, small=False):
    """A face of three colours that stands above a darker lip; pressed, the lip is gone and the face lies deeper."""
    scale = 0.75 if small else 1
    top, middle, bottom = face
    shades = [(0, top), (0.48, middle), (0.52, middle), (1, bottom)]
    canvas = Canvas(size * scale, size * scale)
    canvas.pen.scale(scale, scale)
    canvas.points(octagon(size, size, 0, cut)).fill(INK)
    canvas.points(octagon(size, size, 1, cut)).fill(rim)
    canvas.points(octagon(size, size, 3, cut)).fill(lip)
    if pressed:
        canvas.points(octagon(size, size, 4, cut)).fill(shades, keep=True).fill("#000000", 0.18)
        c = cut - 2.3
        canvas.points([(5, 4 + c), (4.3 + c, 5), (size - 4.3 - c, 5), (size - 5, 4 + c)], close=False)
        canvas.stroke("#000000", 2, 0.45)
    else:
        canvas.points(octagon(size, size, 3.5, cut + 0.3, bottom=size - 8)).fill(shades)
        c, x = cut - 1.76, 3.5
        canvas.points(
            [(x + 0.7, x + c), (x + c, x + 0.7), (size - x - c, x + 0.7), (size - x - 0.7, x + c)], close=False
        )
        canvas.stroke("#FFFFFF", 1.5, 0.45)
    return Picture(canvas.pixels(), every_side(round(edge * scale)))


@recipe
def band(fill, height, rules=()):
    """A strip over the whole width of the screen. `rules` are lines given as [top, height, paint]."""
    canvas = Canvas(8, height)
    canvas.points([(0, 0), (8, 0), (8, height), (0, height)]).fill(fill)
    for top, thickness, paint in rules:
        canvas.points([(0, top), (8, top), (8, top + thickness), (0, top + thickness)]).fill(paint)
    return Picture(canvas.pixels(), (2, 0, 2, 0))


@recipe
def trough(width=40, height=26, cut=7):
    canvas = Canvas(width, height)
    canvas.points(octagon(width, height, 0, cut)).fill(INK)
    canvas.points(octagon(width, height, 1, cut)).fill(BRASS)
    canvas.points(octagon(width, height, 2.5, cut)).fill("#0C1518")
    return Picture(canvas.pixels(), every_side(9))


@recipe
def bar_fill(fill, width=40, height=20, cut=4):
    canvas = Canvas(width, height)
    canvas.points(octagon(width, height, 0, cut)).fill(fill)
    canvas.points([(4, 2), (width - 4, 2), (width - 4, 6), (4, 6)]).fill("#FFFFFF", 0.35)
    return Picture(canvas.pixels(), every_side(6))


@recipe
def badge(fill, rim, size=30, cut=9):
    canvas = Canvas(size + 4, size)
    canvas.points(octagon(size + 4, size, 0, cut)).fill(INK)
    canvas.points(octagon(size + 4, size, 1, cut)).fill(rim)
    canvas.points(octagon(size + 4, size, 2.8, cut)).fill(fill)
    # Two units wider than high would look odd for one digit, so the picture is cut down to a square.
    pixels = canvas.pixels()
    pixels[:, size // 2 : size] = pixels[:, size // 2 + 4 :]
    return Picture(pixels[:, :size].copy(), (13, 0, 13, 0))


@recipe
def level(height=28, width=44, ground="#0F1B1F", rim="#D0A050", point=8):
    """The flat hexagon that carries a level."""
    canvas = Canvas(width, height)
    canvas.points(hexagon(width, height, 0, point)).fill(INK, 0.55)
    canvas.points(hexagon(width, height, 0.7, point)).fill(rim)
    canvas.points(hexagon(width, height, 2.4, point)).fill(ground)
    return Picture(canvas.pixels(), (14, 0, 14, 0))


@recipe
def ribbon(fill, height=28, width=36, line="#F7E3AE"):
    """The strip behind a name on the map: straight where the level plate covers it, pointed at the other end."""
    canvas = Canvas(width, height)
    canvas.points([(0, 0), (width - 7, 0), (width, height / 2), (width - 7, height), (0, height)]).fill(fill)
    canvas.points([(0, 0.5), (width - 7, 0.5)], close=False).stroke(line, 1, 0.35)
    return Picture(canvas.pixels(), (4, 0, 12, 0))


@recipe
def icon_frame(light, middle, dark, ground, size=100, filled=False):
    """The square around an icon, three of quality colour between ink lines. Filled, it has its own ground."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 80, size / 80)
    rim = [(0, light), (0.45, middle), (1, dark)]
    if filled:
        canvas.points(octagon(80, 80, 0, 12)).fill(INK)
        canvas.points(octagon(80, 80, 5, 12)).fill({"glow": [ground, "#0D1517"], "at": (40, 33.6), "radius": 56})
    for outer, inner, paint in ((0, 5, INK), (1, 4, rim)):
        canvas.points(octagon(80, 80, inner, 12)[::-1])
        hole = canvas.pen.copy_path()
        canvas.points(octagon(80, 80, outer, 12))
        canvas.pen.append_path(hole)
        canvas.fill(paint)
    return Picture(canvas.pixels())


@recipe
def ornament(kind, width=200, alpha=1.0):
    """Line and lozenge, the only ornament there is."""
    if kind == "lozenge":
        canvas = Canvas(width, width)
        canvas.points(lozenge(width / 2, width / 2, width / 2, width / 2)).fill(INK, 0.6)
        canvas.points(lozenge(width / 2, width / 2, width / 2 - 1.5, width / 2 - 1.5)).fill("#D9AC5B")
        return Picture(canvas.pixels())
    if kind == "thumb":
        height = width * 5 / 6
        canvas = Canvas(width, height)
        for inset, paint in ((0, INK), (1.5, BRASS), (4, INK), (5.5, ["#2F6A5E", "#163832"])):
            canvas.points(lozenge(width / 2, height / 2, width / 2 - inset * 1.2, height / 2 - inset)).fill(paint)
        return Picture(canvas.pixels())
    if kind == "line":  # fades out at its left end
        canvas = Canvas(64, 2)
        for x in range(64):
            canvas.points([(x, 0), (x + 1, 0), (x + 1, 2), (x, 2)]).fill("#B88A3E", min(1, x / 56))
        return Picture(canvas.pixels(), (0, 0, 2, 0))
    canvas = Canvas(width, 14)  # rule: line, lozenge, line
    for left in (0, width / 2 + 16):
        canvas.points([(left, 6), (left + width / 2 - 16, 6), (left + width / 2 - 16, 8), (left, 8)]).fill("#D0A050")
    canvas.points(lozenge(width / 2, 7, 12, 7)).fill(INK)
    canvas.points(lozenge(width / 2, 7, 9, 5)).fill(BRASS)
    return Picture(canvas.pixels())


@recipe
def gem(fill, size=26):
    """A small coloured lozenge that tells a state."""
    canvas = Canvas(size, size)
    middle = size / 2
    canvas.points(lozenge(middle, middle, middle, middle)).fill(INK)
    canvas.points(lozenge(middle, middle, middle - 4, middle - 4)).fill(fill)
    return Picture(canvas.pixels())


@recipe
def bubble(fill, rim="#7A5423", width=50, height=58):
    """A small octagon with a point, over a building. Its foot is the tip of the point."""
    canvas = Canvas(width + 4, height + 4)
    canvas.pen.translate(2, 1)
    body, middle = height - 12, width / 2

    def outline(inset, cut):
        left, top, right, bottom = inset, inset, width - inset, body - inset
        return [
            (left + cut, top),
            (right - cut, top),
            (right, top + cut),
            (right, bottom - cut),
            (right - cut, bottom),
            (middle + 7 - inset / 2, bottom),
            (middle, height - inset * 1.6),
            (middle - 7 + inset / 2, bottom),
            (left + cut, bottom),
            (left, bottom - cut),
            (left, top + cut),
        ]

    for spread, alpha in ((3, 0.10), (1.5, 0.16)):
        canvas.pen.translate(0, 2)
        canvas.points(outline(0, 9)).stroke("#000000", spread * 1.4, alpha)
        canvas.pen.translate(0, -2)
    canvas.points(outline(0, 9)).fill(rim)
    canvas.points(outline(2, 8)).fill(fill)
    return Picture(canvas.pixels(), foot=(width // 2 + 2, height + 1))


@recipe
def pennant(edge, middle, width=62, height=98):
    """A cloth strip that hangs from the upper edge of the screen."""
    canvas = Canvas(width, height)

    def cloth(inset):
        return [
            (inset, 0),
            (width - inset, 0),
            (width - inset, (height - inset) * 0.8),
            (width / 2, height - inset * 1.2),
            (inset, (height - inset) * 0.8),
        ]

    canvas.points(cloth(0)).fill(INK)
    canvas.points(cloth(1)).fill(["#F7E3AE", "#A87733"])
    sheen = cairo.LinearGradient(0, 0, width, 0)
    for place, tone in ((0, edge), (0.5, middle), (1, edge)):
        sheen.add_color_stop_rgba(place, *colour(tone))
    canvas.points(cloth(3))
    canvas.pen.set_source(sheen)
    canvas.pen.fill()
    return Picture(canvas.pixels())


@recipe
def wash(fill, width=8, height=64):
    """A plain or fading area, stretched to any size: shades behind bars and windows."""
    canvas = Canvas(width, height)
    canvas.points([(0, 0), (width, 0), (width, height), (0, height)]).fill(fill)
    return Picture(canvas.pixels())


@recipe
def crest(size=60):
    """The lozenge between the two sides of a battle."""
    canvas = Canvas(size + 12, size + 12)
    middle = (size + 12) / 2
    for radius, paint in (
        (size * 0.594, INK),
        (size * 0.55, ["#F7E3AE", "#8A6228"]),
        (size * 0.495, ["#2F6A5E", "#163832"]),
    ):
        canvas.points(lozenge(middle, middle, radius, radius)).fill(paint)
    return Picture(canvas.pixels())


@recipe
def unknown(size=80):
    """What stands for a picture that nobody has named: a white frame, dark ground, a grey question mark."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 80, size / 80)
    canvas.points(octagon(80, 80, 0, 12)).fill(INK)
    canvas.points(octagon(80, 80, 1, 12)).fill(["#EDF1EF", "#A9B4B3", "#5E6C6E"])
    canvas.points(octagon(80, 80, 4, 12)).fill({"glow": ["#39474A", "#0D1517"], "at": (40, 33.6), "radius": 56})
    canvas.pen.select_font_face("PT Sans", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    canvas.pen.set_font_size(48)
    canvas.pen.move_to(28, 57)
    canvas.pen.text_path("?")
    canvas.fill("#8FA0A2")
    return Picture(canvas.pixels())


@recipe
def mask(kind, size=100):
    """A shape to clip with."""
    canvas = Canvas(size, size)
    canvas.points(octagon(size, size, 0, size * 0.15)) if kind == "octagon" else canvas.ellipse(
        size / 2, size / 2, size / 2, size / 2
    )
    canvas.fill("#FFFFFF")
    return Picture(canvas.pixels())


@recipe
def ring(rim, size=100, width=4):
    canvas = Canvas(size, size)
    middle, radius = size / 2, size / 2 - width
    canvas.ellipse(middle, middle, radius, radius).stroke(INK, width + 3, keep=True).stroke(rim, width)
    return Picture(canvas.pixels())


@recipe
def glow(tone, width, height, strength):
    canvas = Canvas(width, height)
    canvas.pen.scale(width / 100, height / 100)
    canvas.ellipse(50, 50, 50, 50).fill(
        {"glow": [tone, tone + "A0", tone + "00"], "at": (50, 50), "radius": 50}, strength
    )
    return Picture(canvas.pixels())


@recipe
def edge_glow(tone, size=96):
    """Coloured light along the edges of the screen, as a nine-slice."""
    pixels = numpy.zeros((size, size, 4), numpy.float32)
    down, across = numpy.mgrid[0:size, 0:size]
    depth = numpy.minimum(numpy.minimum(across, size - 1 - across), numpy.minimum(down, size - 1 - down)) / (
        size / 2 - 4
    )
    alpha = numpy.clip(1 - depth, 0, 1) ** 1.6 * 0.75
    pixels[:, :] = numpy.array(colour(tone)) * alpha[:, :, None]
    return Picture((pixels * 255).astype(numpy.uint8), every_side(size // 2 - 2))


@recipe
def level_word(text, height=28):
    """A level plate with its number: what stands at the foot of a building."""
    canvas = Canvas(8, 8)
    canvas.pen.select_font_face("PT Sans", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    canvas.pen.set_font_size(18)
    advance = canvas.pen.text_extents(text).x_advance
    width = max(36, round(advance) + 20)
    canvas = Canvas(width, height)
    for inset, paint in ((0, INK), (0.7, "#D0A050"), (2.4, "#0F1B1F")):
        canvas.points(hexagon(width, height, inset, 8)).fill(paint)
    canvas.pen.select_font_face("PT Sans", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    canvas.pen.set_font_size(18)
    canvas.pen.move_to((width - advance) / 2, height / 2 + 6.4)
    canvas.pen.text_path(text)
    canvas.fill("#F7E3AE")
    return Picture(canvas.pixels())


@recipe
def badge_word(text, size=30, rim=("#FFD9CC", "#E9A08E"), ground=("#F0604A", "#B92B1A")):
    canvas = Canvas(size, size)
    for inset, paint in ((0, INK), (1, list(rim)), (2.8, list(ground))):
        canvas.points(octagon(size, size, inset, 9)).fill(paint)
    canvas.pen.select_font_face("PT Sans", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    canvas.pen.set_font_size(20)
    canvas.pen.move_to((size - canvas.pen.text_extents(text).x_advance) / 2, size / 2 + 7)
    canvas.pen.text_path(text)
    canvas.fill("#FFFFFF")
    return Picture(canvas.pixels())


@recipe
def place(width=40, height=40):
    """A free building place: nothing but a faint plus."""
    canvas = Canvas(width, height)
    x, y = width / 2, height / 2
    for corners in ([(x - 8, y), (x + 8, y)], [(x, y - 8), (x, y + 8)]):
        canvas.points(corners, False).stroke("#0A1113", 4, 0.3)
        canvas.points(corners, False).stroke("#F7E3AE", 2, 0.85)
    return Picture(canvas.pixels())
