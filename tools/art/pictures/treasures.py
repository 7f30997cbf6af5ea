"""What luck is made of: chests, purses, heaps of coins, the wheel. All are seen from the front and lit from the upper right."""

import math

from .canvas import BRASS, INK, Canvas, hexagon, lozenge, octagon
from .recipe import Picture, recipe
from .signs import gold

METALS = {  # its light, its body, its shade; the gem in the lock; the wood
    "copper": ("#F6C49B", "#BE6E3B", "#743818", "#5FCB7B", ["#6A5142", "#3A2A22"]),
    "silver": ("#F8FBFB", "#AEBCC1", "#5C6C73", "#6FC3FF", ["#565F68", "#2C343B"]),
    "gold": ("#FFF0B8", "#E9B44E", "#96601F", "#E0523C", ["#7E3B31", "#451B19"]),
    "platinum": ("#FFFFFF", "#A9C6EC", "#4C66A0", "#B57BF0", ["#4A4378", "#25204A"]),
}


def line(canvas, shape, paint, width=5):
    """A face with its outline."""
    canvas.path(shape).stroke(INK, width, keep=True).fill(paint)


def box(canvas, metal, wood, light):
    """The lower half, on a field of 240 x 230: boards, bands, nails."""
    line(canvas, "M16 134 L224 134 L216 224 L24 224 Z", wood)
    for x in (70, 120, 170):
        canvas.points([(x, 138), (x, 220)], False).stroke("#000000", 2, 0.28)
    for y in (160, 188):
        canvas.points([(22, y), (218, y)], False).stroke("#000000", 2, 0.16)
    for left in (42, 172):
        line(canvas, f"M{left} 136 h26 v84 h-26 z", metal, 4)
        for y in (150, 206):
            canvas.ellipse(left + 13, y, 5, 5).fill(light, keep=True).stroke(INK, 1.6)
    line(canvas, "M22 206 L218 206 L217 224 L23 224 Z", metal)
    line(canvas, "M8 120 L232 120 L228 142 L12 142 Z", metal)
    canvas.points([(16, 125), (222, 125)], False).stroke("#FFFFFF", 2, 0.7)


def lock(canvas, metal, gem):
    line(canvas, "M92 112 L148 112 L148 146 L120 172 L92 146 Z", metal, 4)
    canvas.points([(97, 117), (143, 117)], False).stroke("#FFFFFF", 2, 0.8)
    canvas.points(lozenge(120, 140, 13, 17)).stroke(INK, 4, keep=True).fill(gem)
    canvas.points([(120, 123), (133, 140), (120, 140)]).fill("#FFFFFF", 0.5)


def coins(canvas, places, scale=0.72):
    for x, y in places:
        canvas.pen.save()
        canvas.pen.translate(x - 24 * scale, y - 24 * scale)
        canvas.pen.scale(scale, scale)
        gold(canvas)
        canvas.pen.restore()


@recipe
def chest(metal, open=False):
    """Closed, or with its lid behind a heap of coins."""
    light, body, shade, gem, wood = METALS[metal]
    face = [light, body, shade]
    canvas = Canvas(240, 230)
    if open:
        line(canvas, "M20 124 C20 40 30 8 62 6 L178 6 C210 8 220 40 220 124 Z", face, 6)
        canvas.path("M42 124 C42 52 50 28 72 26 L168 26 C190 28 198 52 198 124 Z").fill(INK, keep=True).fill([wood[1], "#120A0A"])
        for x in (84, 120, 156):
            canvas.points([(x, 30), (x, 112)], False).stroke("#000000", 2, 0.3)
        canvas.path("M30 100 C32 48 40 20 64 15").stroke("#FFFFFF", 2.4, 0.7)
        canvas.ellipse(120, 104, 70, 30).fill({"glow": ["#FFE29ACC", "#FFE29A00"], "at": (120, 104), "radius": 74})
        heap = [(120, 82), (96, 88), (146, 88), (74, 98), (120, 96), (168, 98), (58, 110), (94, 108), (146, 108), (184, 110), (120, 112)]
        coins(canvas, heap)
    else:
        line(canvas, "M16 124 C16 66 38 34 74 32 L166 32 C202 34 224 66 224 124 Z", wood, 6)
        for x in (92, 120, 148):
            canvas.points([(x, 36), (x, 120)], False).stroke("#000000", 2, 0.22)
        for shape in ("M42 124 C42 76 52 44 74 33 L96 33 C74 48 68 84 68 124 Z", "M198 124 C198 76 188 44 166 33 L144 33 C166 48 172 84 172 124 Z"):
            line(canvas, shape, face, 4)
        canvas.path("M26 108 C28 72 44 46 72 39").stroke("#FFFFFF", 2.4, 0.5)
    box(canvas, face, wood, light)
    lock(canvas, face, gem)
    return Picture(canvas.pixels(), foot=(120, 226))


@recipe
def purse(tone=("#F2705C", "#C23A2C", "#7C1D18"), width=240):
    """A tied purse with a coin on its front, some more at its foot."""
    canvas = Canvas(width, width * 270 / 240)
    canvas.pen.scale(width / 240, width / 240)
    coins(canvas, [(34, 240), (206, 240)], 0.8)
    tone = list(tone)
    line(canvas, "M78 84 C66 60 64 34 72 20 C82 30 88 24 96 10 C106 22 112 16 120 6 C128 16 134 22 144 10 C152 24 158 30 168 20 C176 34 174 60 162 84 Z", tone, 6)
    for x, end in ((98, 104), (120, 120), (142, 136)):
        canvas.path(f"M{x} 30 C{x} 50 {end} 62 {end} 80").stroke("#000000", 2.4, 0.25)
    line(canvas, "M82 92 C30 116 8 168 14 210 C20 246 62 256 120 256 C178 256 220 246 226 210 C232 168 210 116 158 92 Z", tone, 6)
    canvas.path("M36 196 C34 160 52 128 80 112").stroke("#FFFFFF", 8, 0.22)
    for shape in ("M104 98 C96 118 84 130 74 142", "M140 98 C150 116 166 128 182 140"):
        canvas.path(shape).stroke("#000000", 2.4, 0.2)
    line(canvas, "M76 80 C100 92 140 92 164 80 L166 94 C142 108 98 108 74 94 Z", ["#F7E3AE", "#C08C3C"], 4)
    for shape in ("M150 98 C166 112 168 128 164 142", "M156 96 C178 106 186 120 186 134"):
        canvas.path(shape).stroke(INK, 8)
        canvas.path(shape).stroke("#E6BC68", 4)
    canvas.ellipse(120, 184, 42, 42).stroke(INK, 6, keep=True).fill(["#FFE9A6", "#E2A83F", "#A56B1E"])
    canvas.ellipse(120, 184, 31, 31).stroke("#8A561A", 2.4, 0.8)
    canvas.points(lozenge(120, 184, 20, 20)).fill("#FFF3C8", keep=True).stroke("#8A561A", 2.4)
    canvas.points([(120, 164), (140, 184), (120, 184)]).fill("#FFFFFF", 0.6)
    coins(canvas, [(60, 252), (104, 256), (150, 255), (186, 250)], 0.8)
    return Picture(canvas.pixels())


@recipe
def letter(size=80):
    """A folded letter with a red seal."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 80, size / 80)
    line(canvas, "M8 20 L72 16 L74 60 L10 65 Z", ["#FFF3CF", "#E2C58C"], 6)
    for fold in ("M10 64 L33 40 M74 60 L48 38", "M8 20 L41 47 L72 16"):
        canvas.path(fold).stroke("#8A6A3A", 2.2, 0.9)
    canvas.path("M8 20 L41 47 L72 16 Z").fill("#FFFFFF", 0.35)
    canvas.ellipse(41, 46, 11.5, 11).stroke(INK, 5, keep=True).fill(["#F0604A", "#B52A1E", "#7C1A14"])
    canvas.points(lozenge(41, 46, 5.5, 6)).fill("#7C1A14", 0.8)
    canvas.path("M33 42 C34 38 38 36.5 42 36.5").stroke("#FFFFFF", 2, 0.6)
    return Picture(canvas.pixels())


@recipe
def wax_seal(size=84):
    """Red wax under the words of a letter, with the crown's lozenge in it."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 84, size / 84)
    rim = [(42 + (34 + 3 * math.sin(5 * turn) + 2 * math.cos(3 * turn)) * math.cos(turn), 42 + (33 + 3 * math.cos(4 * turn)) * math.sin(turn))
           for turn in (i * math.pi / 30 for i in range(60))]
    canvas.points([(x + 1.5, y + 3) for x, y in rim]).fill("#3A1A10", 0.35)
    canvas.points(rim).fill(["#E0503C", "#A8281C", "#7C1A14"], keep=True).stroke("#5C120E", 1.6)
    canvas.ellipse(42, 42, 25, 25).stroke("#5C120E", 2.4, 0.8).ellipse(42, 43, 25, 25).stroke("#FF9A86", 1, 0.6)
    canvas.points(lozenge(42, 42, 14, 16)).fill("#7C1A14", 0.8, keep=True).stroke("#FF9A86", 1, 0.5)
    canvas.path("M18 34 C22 22 32 14 44 14").stroke("#FFFFFF", 3, 0.35)
    return Picture(canvas.pixels())


@recipe
def coin_heap(rows, scale=1.0):
    """Coins in as many rows as asked for, each one shorter than the row below."""
    side, rise = 40, 17
    width = (rows + 1) * side * 0.86 + 12
    height = rows * rise + 40
    canvas = Canvas(width * scale, height * scale)
    canvas.pen.scale(scale, scale)
    for row in range(rows):
        count = rows + 1 - row if rows > 1 else 1
        left = (width - (count - 1) * side * 0.86) / 2
        coins(canvas, [(left + i * side * 0.86, height - 20 - row * rise) for i in range(count)], 0.84)
    return Picture(canvas.pixels())


@recipe
def wheel_disc(size=500, sectors=10):
    """The sectors, the first one at the top. Prizes are put on it by the game."""
    canvas = Canvas(size, size)
    middle = size / 2
    radius = middle - 2
    for i in range(sectors):
        begin = math.radians((i - 0.5) * 360 / sectors - 90)
        end = math.radians((i + 0.5) * 360 / sectors - 90)
        canvas.pen.new_path()
        canvas.pen.move_to(middle, middle)
        canvas.pen.arc(middle, middle, radius, begin, end)
        canvas.pen.close_path()
        canvas.fill({"glow": ["#3F7F70", "#2C655A", "#173B35"] if i % 2 == 0 else ["#33505A", "#22383F", "#14242A"], "at": (middle, middle), "radius": radius})
    for i in range(sectors):
        turn = math.radians((i + 0.5) * 360 / sectors - 90)
        canvas.points([(middle, middle), (middle + radius * math.cos(turn), middle + radius * math.sin(turn))], False).stroke("#D0A050", 1.8, 0.9)
    canvas.ellipse(middle, middle, radius, radius).stroke(INK, 4)
    return Picture(canvas.pixels())


@recipe
def wheel_rim(size=560, lamps=20):
    """Brass with lamps, every second one lit: turned by one lamp, the others are."""
    canvas = Canvas(size, size)
    middle, width = size / 2, 34
    canvas.ellipse(middle, middle, middle - width / 2 - 2, middle - width / 2 - 2).stroke(INK, width, keep=True)
    canvas.stroke([tone for _, tone in BRASS], width - 8)
    canvas.ellipse(middle, middle, middle - 7, middle - 7).stroke("#FFFFFF", 1.6, 0.45)
    for i in range(lamps):
        turn = math.radians((i + 0.5) * 360 / lamps - 90)
        x, y = middle + (middle - width / 2 - 2) * math.cos(turn), middle + (middle - width / 2 - 2) * math.sin(turn)
        if i % 2 == 0:
            canvas.ellipse(x, y, 14, 14).fill({"glow": ["#FFF6D8", "#FFF6D800"], "at": (x, y), "radius": 14})
        canvas.ellipse(x, y, 6, 6).fill("#FFFDF0" if i % 2 == 0 else "#6B3D1C", keep=True).stroke(INK, 1.8)
    return Picture(canvas.pixels())


@recipe
def wheel_hub(size=188, pressed=False):
    canvas = Canvas(size, size)
    middle = size / 2
    canvas.ellipse(middle, middle, middle - 1, middle - 1).fill(INK)
    canvas.ellipse(middle, middle, middle - 4, middle - 4).fill([tone for _, tone in BRASS])
    canvas.ellipse(middle, middle, middle - 12, middle - 12).fill(INK)
    canvas.ellipse(middle, middle, middle - 14, middle - 14).fill(["#16262B", "#1B3036"] if pressed else ["#2C444B", "#15252A"])
    canvas.ellipse(middle, middle, middle - 18, middle - 18).stroke("#F7E3AE", 1, 0.25)
    return Picture(canvas.pixels())


@recipe
def wheel_pointer():
    canvas = Canvas(56, 76)
    line(canvas, "M16 4 L40 4 L51 20 L28 72 L5 20 Z", [tone for _, tone in BRASS], 5)
    canvas.path("M19 13 L37 13 L42 22 L28 54 L14 22 Z").fill(["#FF9A86", "#D2503A", "#8A2A1C"], keep=True).stroke(INK, 2.4)
    canvas.points([(22, 16), (34, 16), (28, 24)]).fill("#FFFFFF", 0.4)
    return Picture(canvas.pixels())


@recipe
def brass_rim(cut=14, size=72, edge=24):
    """The metal edge of a plate without its face: for what is a picture itself."""
    canvas = Canvas(size, size)
    canvas.points(octagon(size, size, 2, cut)).stroke(INK, 4)
    canvas.points(octagon(size, size, 2, cut)).stroke([tone for _, tone in BRASS], 2)
    return Picture(canvas.pixels(), (edge, edge, edge, edge))


@recipe
def tag(fill, line, width=40, height=28, point=9):
    """A small plate with a point at either end, for a few digits."""
    canvas = Canvas(width, height)
    canvas.points(hexagon(width, height, 0, point)).fill(INK)
    canvas.points(hexagon(width, height, 1.5, point)).fill(line)
    canvas.points(hexagon(width, height, 3, point)).fill(fill)
    return Picture(canvas.pixels(), (point + 4, 0, point + 4, 0))


@recipe
def meal(size=80):
    """A steaming bowl with a spoon, and bread beside it."""
    canvas = Canvas(size, size)
    canvas.pen.scale(size / 80, size / 80)
    for shape in ("M30 28 C24 21 36 17 30 8", "M42 26 C36 18 49 14 43 4", "M54 28 C48 21 60 17 54 9"):
        canvas.path(shape).stroke("#FFFFFF", 3.4, 0.5)
    canvas.path("M52 38 L69 14").stroke(INK, 9)
    canvas.path("M52 38 L69 14").stroke("#C9A06A", 4.6)
    line(canvas, "M6 37 L72 37 C72 57 61 70 47 73 L31 73 C17 70 6 57 6 37 Z", ["#C08A50", "#8A5628", "#54300F"], 5)
    canvas.ellipse(39, 37, 33, 9.5).stroke(INK, 5, keep=True).fill("#D9A768")
    canvas.ellipse(39, 37.5, 28, 7).fill(["#8A3A18", "#D2702A"])
    for x, y, tone in ((26, 37, "#F0B04A"), (38, 40, "#7FB04A"), (47, 35, "#F0B04A"), (34, 34, "#7FB04A"), (56, 38, "#F3DFA8")):
        canvas.ellipse(x, y, 4.2, 2).fill(tone)
    canvas.path("M14 50 C17 59 23 65 31 68").stroke("#FFFFFF", 3, 0.3)
    line(canvas, "M48 66 C48 56 58 52 66 54 C75 56 78 62 76 68 C74 74 52 75 48 66 Z", ["#F2CC86", "#C98A3E", "#8A5320"], 4)
    for x in (56, 63, 70):
        canvas.path(f"M{x} 57 L{x - 3} 64").stroke("#8A5320", 2.2, 0.8)
    return Picture(canvas.pixels())


@recipe
def card_back(width=104, height=164):
    """The back of a card that is yet to be turned: a green lattice with a brass lozenge."""
    canvas = Canvas(width, height)
    canvas.points(octagon(width, height, 0, 12)).fill(INK).points(octagon(width, height, 1.5, 12)).fill(["#1F5A4F", "#12332F"])
    canvas.points(octagon(width, height, 1.5, 12))
    canvas.pen.clip()
    step = 17
    for row in range(height // step + 2):
        for column in range(width // step + 2):
            for shift in (0, step / 2):
                x, y = column * step + shift - 1, row * step + shift - 3
                canvas.points(lozenge(x, y, 3.2, 3.2)).fill("#6FB79A", 0.34)
    canvas.pen.reset_clip()
    canvas.points(octagon(width, height, 5, 12)).stroke("#F7E3AE", 1, 0.35)
    for size, paint in ((1, INK), (0.94, BRASS), (0.82, INK), (0.78, ["#2F7A69", "#16423A"]), (0.5, BRASS), (0.42, ["#1F5A4F", "#12332F"]), (0.18, BRASS)):
        canvas.points(lozenge(width / 2, height / 2, 34 * size, 44 * size)).fill(paint)
    return Picture(canvas.pixels())
