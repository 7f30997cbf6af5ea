"""What a battle's end is written on."""

import math

from .canvas import INK, Canvas, lozenge
from .recipe import Picture, recipe

GOLD = ["#FFF0B8", "#E9B44E", "#96601F"]
CLOTH = {  # its face, the folds behind it, the tails
    "green": (["#3E9080", "#22685E", "#124641"], ["#0F3734", "#08211F"], ["#2C7468", "#123F3B"]),
    "red": (["#A04C42", "#752E2A", "#4A1A1A"], ["#3C1414", "#220A0A"], ["#84382F", "#451716"]),
}


@recipe
def scroll(cloth, width=600, height=116):
    """A band of cloth with swallow tails; its face leaves 62 free on both sides."""
    face, fold, tail = CLOTH[cloth]
    canvas, middle = Canvas(width, height), width / 2

    def both(points, paint, line=4):
        for side in (1, -1):
            canvas.points([(middle + side * (x - middle), y) for x, y in points]).stroke(INK, line, keep=True).fill(paint)

    both([(6, 30), (104, 30), (104, 108), (6, 108), (34, 69)], tail)
    for side in (1, -1):
        for y in (37, 101):
            canvas.points([(middle + side * (x - middle), y) for x in (14, 98)], False).stroke("#D9AC5B", 2.5, 0.9)
    both([(62, 86), (104, 86), (104, 108)], fold)
    canvas.points([(62, 8), (width - 62, 8), (width - 62, 88), (62, 88)]).stroke(INK, 5, keep=True).fill(face)
    for top, high in ((8, 5), (83, 5)):
        canvas.points([(62, top), (width - 62, top), (width - 62, top + high), (62, top + high)]).fill(GOLD)
    canvas.points([(66, 17), (width - 66, 17)], False).stroke("#FFFFFF", 1.5, 0.22)
    for side in (1, -1):
        canvas.points(lozenge(middle + side * 206, 48, 9, 13)).stroke(INK, 3, keep=True).fill(GOLD)
        canvas.points(lozenge(middle + side * 206, 48, 4, 6)).fill(face[2])
    return Picture(canvas.pixels())


def sword(canvas, lean):
    """Its point is up, and it is as long as the wreath is high."""
    pen = canvas.pen
    pen.save()
    pen.translate(canvas.width / 2, canvas.height / 2 + 6)
    pen.rotate(lean)
    canvas.points([(-7, 28), (-7, -58), (0, -74), (7, -58), (7, 28)]).stroke(INK, 5, keep=True).fill("#D8E2E4")
    canvas.points([(0, 28), (0, -74), (7, -58), (7, 28)]).fill("#8C9CA2")
    canvas.points([(-24, 26), (24, 26), (22, 36), (-22, 36)]).stroke(INK, 5, keep=True).fill(GOLD)
    canvas.points([(-5, 36), (5, 36), (5, 58), (-5, 58)]).stroke(INK, 5, keep=True).fill("#7A3A28")
    canvas.ellipse(0, 62, 8, 8).stroke(INK, 5, keep=True).fill(GOLD)
    pen.restore()


@recipe
def laurels(width=230, height=170):
    """Crossed swords in a wreath that is open above."""
    canvas = Canvas(width, height)
    pen = canvas.pen
    for side in (1, -1):
        for step in range(11):
            turn = math.radians(82 - step * 14)  # from the knot upwards
            x, y = width / 2 + side * 84 * math.cos(turn), height / 2 + 72 * math.sin(turn)
            for out, lean, size in ((1, 0.62, 1.0), (-1, -0.62, 0.86)):
                pen.save()
                pen.translate(x, y)
                pen.scale(side, 1)
                pen.rotate(turn - math.pi / 2 + out * lean)
                canvas.path("M 0 3 C -12 -8 -9 -24 0 -34 C 9 -24 12 -8 0 3 Z") if size == 1 else canvas.path("M 0 3 C -10 -7 -8 -20 0 -28 C 8 -20 10 -7 0 3 Z")
                canvas.stroke(INK, 4, keep=True).fill(GOLD)
                canvas.points([(0, 0), (0, -22)], False).stroke("#7A4E18", 1.6)
                pen.restore()
    sword(canvas, 0.62)
    sword(canvas, -0.62)
    return Picture(canvas.pixels())


@recipe
def trophy(width=132, height=124):
    """A golden cup with a lozenge, between two twigs of laurel."""
    canvas = Canvas(width, height)
    pen, middle = canvas.pen, width / 2
    for side in (1, -1):
        for step in range(7):
            turn = math.radians(66 - step * 17)
            pen.save()
            pen.translate(middle + side * 50 * math.cos(turn), 62 + 50 * math.sin(turn))
            pen.scale(side, 1)
            pen.rotate(turn - math.pi / 2 + 0.35)
            canvas.path("M 0 3 C -9 -5 -7 -17 0 -25 C 7 -17 9 -5 0 3 Z").stroke(INK, 3, keep=True).fill(["#B9D88A", "#5E8A44", "#33552A"])
            pen.restore()
        canvas.path(f"M {middle + side * 26} 26 C {middle + side * 52} 24 {middle + side * 48} 58 {middle + side * 18} 60").stroke(INK, 11)
        canvas.path(f"M {middle + side * 26} 26 C {middle + side * 52} 24 {middle + side * 48} 58 {middle + side * 18} 60").stroke(GOLD[1], 5)
    for shape in (
        f"M {middle - 7} 66 L {middle + 7} 66 L {middle + 10} 92 L {middle - 10} 92 Z",
        f"M {middle - 24} 92 L {middle + 24} 92 L {middle + 30} 110 L {middle - 30} 110 Z",
        f"M {middle - 31} 16 L {middle + 31} 16 C {middle + 32} 54 {middle + 18} 72 {middle} 74 C {middle - 18} 72 {middle - 32} 54 {middle - 31} 16 Z",
    ):
        canvas.path(shape).stroke(INK, 5, keep=True).fill(GOLD)
    canvas.path(f"M {middle - 24} 22 C {middle - 24} 44 {middle - 18} 58 {middle - 8} 66 C {middle - 14} 52 {middle - 15} 38 {middle - 14} 22 Z").fill("#FFFFFF", 0.55)
    canvas.ellipse(middle, 17, 31, 6).stroke(INK, 4, keep=True).fill(["#7A4E18", "#C08A36"])
    canvas.points(lozenge(middle + 3, 43, 9, 13)).stroke(INK, 3, keep=True).fill(["#FF8A70", "#B02420"])
    return Picture(canvas.pixels())
