"""The faces that players show in the chat: six small heads whose eyes, brows and mouth carry the mood, with a sign beside them."""

from .canvas import INK, Canvas
from .recipe import Picture, recipe
from .signs import sign_letters

WHITE = "#FFFFFF"


def line(canvas, shape, paint, width=4.5):
    canvas.path(shape).stroke(INK, width, keep=True).fill(paint)


def round_face(canvas, paint, rx=31, ry=30, y=58):
    canvas.ellipse(52, y, rx, ry).stroke(INK, 4.5, keep=True).fill(paint)
    canvas.ellipse(62, y - ry * 0.45, rx * 0.42, ry * 0.26, 20).fill(WHITE, 0.22)


# The heads: first what lies behind the face, then the face, then what lies over it ----------------------------------------


def knight(canvas):
    round_face(canvas, ["#F6CBA0", "#E0A070"])
    line(canvas, "M58 14 C66 2 84 0 94 8 C90 10 92 16 86 20 C78 24 66 22 58 22 Z", ["#F2604A", "#B92B1A"], 4)
    line(canvas, "M20 50 C20 24 36 14 52 14 C68 14 84 24 84 50 C74 44 62 42 52 42 C42 42 30 44 20 50 Z", ["#E8EFF1", "#A3B1B7", "#6F8088"])
    line(canvas, "M18 52 C28 44 40 41 52 41 C64 41 76 44 86 52 L84 57 C74 50 63 47 52 47 C41 47 30 50 20 57 Z", ["#F7DD94", "#B8832F"], 3)
    canvas.path("M60 20 C70 24 76 31 78 39").stroke(WHITE, 3, 0.8)


def orc(canvas):
    for flip in (1, -1):
        canvas.pen.save()
        canvas.pen.translate(52, 0)
        canvas.pen.scale(flip, 1)
        line(canvas, "M26 48 C34 40 42 38 48 40 C46 50 40 60 29 64 Z", ["#8FCB58", "#4F8A2C"])
        canvas.pen.restore()
    line(canvas, "M42 28 C36 14 46 4 52 6 C60 4 68 14 62 28 Z", ["#4A3A44", "#1F161C"])
    line(canvas, "M43 24 h18 v6 h-18 z", ["#E0503C", "#98301F"], 3)
    round_face(canvas, ["#9AD662", "#5C9A34"])


def tusks(canvas):
    for x, lean in ((39, -1), (65, 1)):
        line(canvas, f"M{x - 4} 78 L{x + lean * 2} 65 L{x + 4} 78 Z", "#FBF3DC", 2.5)


def dwarf(canvas):
    line(canvas, "M20 52 C18 84 32 100 52 100 C72 100 86 84 84 52 Z", ["#F09A3E", "#C0601C"])
    canvas.ellipse(52, 56, 27, 24).fill(["#F6CBA0", "#E0A070"])
    line(canvas, "M24 68 C34 62 42 64 52 67 C62 64 70 62 80 68 C82 84 68 97 52 97 C36 97 22 84 24 68 Z", ["#F4A548", "#C9661F"], 2.5)
    for flip in (1, -1):
        canvas.pen.save()
        canvas.pen.translate(52, 0)
        canvas.pen.scale(flip, 1)
        line(canvas, "M27 40 C38 38 45 28 44 12 C50 24 50 42 32 50 Z", ["#FFF4D6", "#D9BE8C"], 4)
        canvas.pen.restore()
    line(canvas, "M20 48 C20 24 36 16 52 16 C68 16 84 24 84 48 C74 43 62 41 52 41 C42 41 30 43 20 48 Z", ["#A8703F", "#6B4020"])
    line(canvas, "M19 50 C29 43 41 41 52 41 C63 41 75 43 85 50 L84 55 C74 49 63 47 52 47 C41 47 30 49 20 55 Z", ["#C8905A", "#8A5A30"], 2.5)


def elf(canvas):
    for flip in (1, -1):
        canvas.pen.save()
        canvas.pen.translate(52, 0)
        canvas.pen.scale(flip, 1)
        line(canvas, "M26 50 L49 40 C48 54 40 64 27 66 Z", ["#FBDDBB", "#E8B088"])
        canvas.pen.restore()
    line(canvas, "M20 56 C16 24 34 14 52 14 C70 14 88 24 84 56 C86 74 82 86 76 90 L28 90 C22 86 18 74 20 56 Z", ["#FFE38C", "#E0A93A"])
    round_face(canvas, ["#FDE0C2", "#EDB48C"], 27, 28, 60)
    line(canvas, "M24 56 C26 32 42 28 58 30 C48 40 36 44 30 58 Z", ["#FFE896", "#E8B648"], 3)
    line(canvas, "M80 56 C80 38 70 30 56 30 C62 40 72 46 75 58 Z", ["#FFE896", "#E8B648"], 3)
    line(canvas, "M62 22 C66 8 80 4 90 8 C90 20 78 28 62 24 Z", ["#9BE07A", "#3E9A48"], 3.5)
    canvas.path("M65 22 C72 18 78 14 84 11").stroke("#2A6E34", 2)


def skull(canvas):
    line(canvas, "M20 50 C20 26 34 16 52 16 C70 16 84 26 84 50 C84 64 78 70 72 74 L70 90 L34 90 L32 74 C26 70 20 64 20 50 Z", ["#FBF7E6", "#CFC7AC"])
    canvas.path("M62 18 L58 28 L64 32 L60 40").stroke("#8C846C", 2)
    canvas.ellipse(64, 28, 11, 6, 24).fill(WHITE, 0.6)
    canvas.path("M49 70 L52 63 L55 70 Z").fill(INK)


def drake(canvas):
    for flip in (1, -1):
        canvas.pen.save()
        canvas.pen.translate(52, 0)
        canvas.pen.scale(flip, 1)
        line(canvas, "M26 54 L48 44 L43 54 L50 60 L42 64 L45 74 L26 70 Z", ["#FFAE5C", "#D8612A"], 4)
        line(canvas, "M12 32 C20 24 26 14 28 4 C36 16 34 30 24 40 Z", ["#FFF4D6", "#D9BE8C"], 4)
        canvas.pen.restore()
    line(canvas, "M45 26 L52 10 L59 26 Z", ["#FFAE5C", "#D8612A"], 3.5)
    round_face(canvas, ["#FF8A52", "#D24A28"])
    canvas.ellipse(52, 73, 20, 13).fill("#FFD9A0", 0.85)


# Moods --------------------------------------------------------------------------------------------------------------------

def glyph(canvas, name, x, y, size, fill, outline=3.0):
    pen = canvas.pen
    pen.select_font_face("Material Design Icons")
    pen.set_font_size(size)
    letter = sign_letters()[name]
    left, top, width, height, _, _ = pen.text_extents(letter)
    pen.new_path()
    pen.move_to(x - width / 2 - left, y - height / 2 - top)
    pen.text_path(letter)
    if outline:
        canvas.stroke(INK, 2 * outline, keep=True)
    canvas.fill(fill)


def eye(canvas, x, y, kind, side, head):
    dark = INK
    if head == "skull":  # a light in a dark hollow
        canvas.ellipse(x, y, 9.5, 10).fill(INK)
        dark = "#7DF0E0"
    if kind == "arc":
        canvas.path(f"M{x - 6.5} {y + 3} C{x - 4} {y - 5} {x + 4} {y - 5} {x + 6.5} {y + 3}").stroke(dark, 3.6)
    elif kind == "down":
        canvas.path(f"M{x - 6.5} {y - 1} C{x - 4} {y + 5} {x + 4} {y + 5} {x + 6.5} {y - 1}").stroke(dark, 3.6)
    elif kind == "squeezed":
        canvas.path(f"M{x - 5 * side} {y - 5} L{x + 4 * side} {y} L{x - 5 * side} {y + 5}").stroke(dark, 3.6)
    elif kind == "cross":
        canvas.path(f"M{x - 5} {y - 5} L{x + 5} {y + 5} M{x + 5} {y - 5} L{x - 5} {y + 5}").stroke(dark, 3.6)
    elif kind in ("heart", "star", "coin"):
        fill = {"heart": "#F0405A", "star": "#FFD048", "coin": "#FFC23C"}[kind]
        if kind == "coin":
            canvas.ellipse(x, y, 8, 8).stroke(INK, 3, keep=True).fill(["#FFE9A0", "#E09A2A"])
            canvas.path(f"M{x} {y - 4} L{x + 3.4} {y} L{x} {y + 4} L{x - 3.4} {y} Z").fill("#8A5414")
        else:
            glyph(canvas, kind, x, y, 20, fill, 2)
    elif head == "skull":
        shift = {"up": (0, -4), "aside": (4, 0), "low": (0, 4)}.get(kind, (0, 0))
        radius = 5.4 if kind == "wide" else 3.8
        canvas.ellipse(x + shift[0], y + shift[1], radius, radius).fill(dark)
    elif kind in ("wide", "up", "aside", "low"):
        shift = {"wide": (0, 0), "up": (0, -3.4), "aside": (3.6, 0), "low": (0, 3.4)}[kind]
        canvas.ellipse(x, y, 8, 8.6).stroke(INK, 2.6, keep=True).fill(WHITE)
        canvas.ellipse(x + shift[0], y + shift[1], 3.6, 3.9).fill(INK)
    elif kind == "half":
        canvas.path(f"M{x - 5} {y - 1} C{x - 5} {y + 7} {x + 5} {y + 7} {x + 5} {y - 1} Z").fill(dark)
        canvas.path(f"M{x - 7} {y - 2} h14").stroke(INK, 3)
    else:
        canvas.ellipse(x, y, 4.6, 5.6).fill(dark)
        canvas.ellipse(x + 1.6, y - 2, 1.7, 1.7).fill(WHITE)


def brow(canvas, x, y, tilt, side):
    """Positive tilts frown, negative ones worry."""
    canvas.path(f"M{x - 7 * side} {y - tilt} L{x + 7 * side} {y + tilt}").stroke(INK, 3.6)


MOUTHS = {
    "smile": ("M42 70 C46 78 58 78 62 70", None),
    "smirk": ("M44 74 C52 77 58 75 63 68", None),
    "flat": ("M44 74 H60", None),
    "sad": ("M43 78 C47 70 57 70 61 78", None),
    "laugh": ("M39 68 C42 84 62 84 65 68 Z", "tongue"),
    "grin": ("M39 68 C42 80 62 80 65 68 Z", "teeth"),
    "gritted": ("M40 70 H64 V78 H40 Z", "teeth"),
    "oh": ("M52 69 C57 69 58 73 58 76 C58 80 56 83 52 83 C48 83 46 80 46 76 C46 73 47 69 52 69 Z", None),
    "howl": ("M41 82 C42 68 62 68 63 82 Z", "tongue"),
    "kiss": ("M50 69 C57 69 57 74 51 74 C57 74 57 80 50 80", None),
    "tongue": ("M41 69 C46 76 58 76 63 69", "out"),
}


def mouth(canvas, kind, head):
    shape, inside = MOUTHS[kind]
    canvas.path(shape)
    if inside in ("tongue", "teeth") or kind == "oh":
        canvas.fill("#5A1420" if inside != "teeth" else "#FDF8E8", keep=True).stroke(INK, 3)
        if inside == "tongue":
            y = 77 if kind == "laugh" else 80
            canvas.ellipse(52, y, 7, 3.4).fill("#F0707A")
        if inside == "teeth":
            bottom = 78 if kind == "gritted" else 76
            for x in (46, 52, 58):
                canvas.points([(x, 70), (x, bottom)], False).stroke(INK, 1.6)
    else:
        canvas.stroke(INK, 3.6)
    if inside == "out":
        canvas.path("M54 74 C54 84 64 84 63 72 Z").fill("#F0707A", keep=True).stroke(INK, 2.6)


HEADS = {"knight": knight, "orc": orc, "dwarf": dwarf, "elf": elf, "skull": skull, "drake": drake}


@recipe
def face(head, eyes="dot", mood="smile", brows=0, sign=None, tone="#FFD25A", blush=False, tears=False):
    """`eyes`: one kind for both, or two. `brows` frown above 0 and worry below."""
    canvas = Canvas(104, 104)
    HEADS[head](canvas)
    left, right = eyes if isinstance(eyes, list) else (eyes, eyes)
    y = 57
    for x, kind, side in ((41, left, 1), (63, right, -1)):
        eye(canvas, x, y, kind, side, head)
        if brows:
            brow(canvas, x, y - 12, 3.2 * brows, side)
    if blush:
        for x in (33, 71):
            canvas.ellipse(x, 68, 5.5, 3.6).fill("#F0604A", 0.45)
    mouth(canvas, mood, head)
    if head == "orc":
        tusks(canvas)
    if tears:
        for x in (36, 68):
            canvas.path(f"M{x} 62 C{x - 6} 72 {x - 5} 79 {x} 79 C{x + 5} 79 {x + 6} 72 {x} 62 Z").fill(["#BFE8FF", "#4AA8E8"], keep=True).stroke(INK, 2)
    if sign:
        glyph(canvas, sign, 83, 83, 34, tone)
    return Picture(canvas.pixels())
