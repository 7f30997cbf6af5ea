"""What a city's carpenters and weavers make: drawn, not taken from the art package."""

from .canvas import BRASS, INK, Canvas
from .recipe import Picture, recipe


def beam(canvas, x1, y1, x2, y2, thickness, tone):
    for wide, paint in ((thickness + 2.4, "#2A1B10"), (thickness, tone)):
        canvas.pen.new_path()
        canvas.pen.move_to(x1, y1)
        canvas.pen.line_to(x2, y2)
        canvas.stroke(paint, wide)


@recipe
def scaffold(width=112, height=104):
    """Poles and planks before a building that is being built."""
    canvas = Canvas(width, height)
    poles = (10, 40, 72, 102)
    for x in poles:
        beam(canvas, x, 8 + (x % 3) * 2, x, height - 6, 3.2, "#8A6238")
    beam(canvas, poles[0], 60, poles[1], 96, 2.2, "#7A5530")
    beam(canvas, poles[2], 96, poles[3], 60, 2.2, "#7A5530")
    beam(canvas, poles[1], 24, poles[2], 58, 2.2, "#7A5530")
    for y in (26, 60, 94):
        beam(canvas, 4, y, width - 4, y - 1, 5, "#B98A54")
        beam(canvas, 5, y - 1.6, width - 5, y - 2.6, 1, "#D9B27A")
    return Picture(canvas.pixels())


@recipe
def notice_board(width=70):
    """Planks between two posts below a small roof, with what the town is to read."""
    canvas = Canvas(width, width)
    canvas.pen.scale(width / 104, width / 104)
    canvas.ellipse(44, 94, 42, 7).fill({"glow": ["#0A111390", "#0A111300"], "at": (44, 94), "radius": 42})
    for x in (22, 82):
        beam(canvas, x, 26, x, 95, 5, "#7A5530")
        beam(canvas, x + 1.4, 28, x + 1.4, 92, 1.2, "#A87C4C")
    canvas.points([(17, 31), (87, 31), (87, 76), (17, 76)]).fill("#2A1B10")
    for row, tone in enumerate(("#8F673C", "#845C34", "#8A6238", "#775230")):
        top = 33 + row * 10.5
        canvas.points([(19, top), (85, top), (85, top + 9.6), (19, top + 9.6)]).fill(tone)
        canvas.points([(19, top + 0.6), (85, top + 0.6)], False).stroke("#B98A54", 0.9, 0.7)
    sheets = (
        (24, 38, 17, 23, -3, "#F1E4C4"),
        (43, 36, 19, 28, 2, "#FBF2DA"),
        (65, 39, 15, 21, -2, "#E9D9B2"),
    )
    for x, y, wide, high, turn, tone in sheets:
        canvas.pen.save()
        canvas.pen.translate(x + wide / 2, y)
        canvas.pen.rotate(turn / 57.3)
        half = wide / 2
        canvas.points([(1.4 - half, 1.6), (half + 1.4, 1.6), (half + 1.4, high + 1.6), (1.4 - half, high + 1.6)]).fill(INK, 0.4)
        canvas.points([(-half, 0), (half, 0), (half, high), (-half, high)]).fill(tone)
        for line in range(5, int(high) - 6, 4):
            canvas.points([(3 - half, line), (half - 3 - line % 3, line)], False).stroke("#6B5334", 1.1, 0.75)
        canvas.ellipse(half - 4.5, high - 4.5, 2.4, 2.4).fill("#B92B1A")
        canvas.pen.restore()
    canvas.points([(6, 31), (16, 12), (88, 12), (98, 31)]).fill("#2A1B10")
    for row, (tone, light) in enumerate((("#6A4A30", "#94704C"), ("#75533A", "#A07C56"), ("#805C3E", "#AE8860"))):
        top, slope = 13.6 + row * 5.6, 3 * row
        canvas.points([(16 - slope, top), (88 + slope, top), (91 + slope, top + 5), (13 - slope, top + 5)]).fill(tone)
        for x in range(16 - slope, 90 + slope, 6):
            canvas.points([(x, top + 0.8), (x + 3.6, top + 0.8)], False).stroke(light, 1.2, 0.8)
    return Picture(canvas.pixels(), foot=(width // 2, width * 9 // 10))


@recipe
def standard(cloth=("#3F6FA8", "#1D3C66"), width=116, height=124):
    """The cloth that is carried before a march, with room for what is sewn on it."""
    canvas = Canvas(width, height)
    brass = [tone for _, tone in BRASS]
    right, middle = width - 14, width / 2
    canvas.points([(14, 12), (right, 12), (right, height - 8), (middle, height - 24), (14, height - 8)])
    canvas.stroke(INK, 5, keep=True).fill(list(cloth), keep=True).stroke(brass, 2.4)
    for x in (30, 44, width - 44, width - 30):
        canvas.points([(x, 16), (x, height - 22)], False).stroke("#000000", 3, 0.08)
    canvas.points([(6, 11), (width - 6, 11)], False).stroke(INK, 9).points([(6, 11), (width - 6, 11)], False).stroke("#8A6238", 5)
    for x in (6, width - 6):
        canvas.ellipse(x, 11, 5, 5).stroke(INK, 3, keep=True).fill(brass)
    canvas.ellipse(middle, 58, 35, 35).fill(INK).ellipse(middle, 58, 33.5, 33.5).fill(brass)
    return Picture(canvas.pixels())
