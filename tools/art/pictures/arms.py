"""Who fights for whom: signs of the arms in the colours of both sides, and what lies under and over their blocks."""

import numpy
from PIL import Image

from .canvas import INK, Canvas, octagon
from .recipe import Picture, premultiplied, recipe

SIDES = {"own": ["#6CB2F2", "#2E6FC4", "#173C74"], "foe": ["#F08A70", "#C03A24", "#6A160E"]}
ARMS = {  # on a field of 40 x 40
    "infantry": ["M 18 25 L 18 9 L 20 4 L 22 9 L 22 25 Z", "M 11 25 L 29 25 L 29 28 L 11 28 Z", "M 18.5 28 L 21.5 28 L 21.5 35 L 18.5 35 Z"],
    "cavalry": ["M 11 34 L 30 34 C 31 25 30 19 28 14 C 26 9 22 7 18 7 L 16 3 L 14 8 C 10 11 8 16 6 21 L 9.5 25 C 13 23 15 22 19 22 C 18 26 11 28 11 34 Z"],
    "ranged": ["M 11 4 C 35 9 35 31 11 36 L 12.5 33 C 28 28 28 12 12.5 7 Z", "M 3 18.8 L 29 18.8 L 29 15.5 L 37 20 L 29 24.5 L 29 21.2 L 3 21.2 Z"],
    "siege": ["M 5 29 L 35 29 L 35 32 L 5 32 Z", "M 9 28 L 26 10 L 29 12 L 14 29 Z", "M 18 29 L 23 17 L 26 29 Z"],
    "trap": ["M 4 33 L 10 12 L 16 33 Z", "M 14 33 L 20 6 L 26 33 Z", "M 24 33 L 30 12 L 36 33 Z"],
    "flight": ["M 4 9 C 16 9 20 16 20 24 C 20 16 24 9 36 9 C 36 16 33 20 28 21 C 29 25 24 29 20 32 C 16 29 11 25 12 21 C 7 20 4 16 4 9 Z"],
}
ROUND = {"siege": [(30, 9, 5), (11, 34, 4), (29, 34, 4)]}


@recipe
def arm(kind, side, size=40):
    canvas = Canvas(size, size)
    light, middle, dark = SIDES[side]
    canvas.points(octagon(size, size, 1.5, 9)).fill(INK)
    canvas.points(octagon(size, size, 3, 8)).fill(["#F7E3AE", "#A87733"])
    canvas.points(octagon(size, size, 5, 7)).fill([middle, dark])
    pen = canvas.pen
    pen.translate(size / 2, size / 2)
    pen.scale(0.66, 0.66)
    pen.translate(-20, -20)
    for draw in (lambda: canvas.stroke(INK, 6), lambda: canvas.fill(["#FFFFFF", "#FDF0C4"])):
        for shape in ARMS[kind]:
            canvas.path(shape)
            draw()
        for x, y, radius in ROUND.get(kind, ()):
            canvas.ellipse(x, y, radius, radius)
            draw()
    return Picture(canvas.pixels())


@recipe
def stand(side, width=220, height=130, strength=0.2):
    """The ground under a block, or under one man: a soft light with a rim."""
    down, across = numpy.mgrid[0:height, 0:width]
    far = numpy.hypot((across - width / 2) / (width / 2 - 4), (down - height / 2) / (height / 2 - 4))
    inside = numpy.clip((1 - far) * 9, 0, 1) * (strength + 0.34 * far**3)
    rim = numpy.exp(-(((far - 0.95) / 0.035) ** 2)) * 0.6
    tone = Image.new("RGB", (width, height), SIDES[side][1])
    tone.putalpha(Image.fromarray((numpy.clip(inside + rim, 0, 1) * 255).astype(numpy.uint8)))
    return Picture(premultiplied(tone))


@recipe
def loss_tag(side, width=48, height=40):
    canvas = Canvas(width, height)
    canvas.points(octagon(width, height, 1, 10)).fill(INK, 0.9)
    canvas.points(octagon(width, height, 3, 9)).fill([SIDES[side][1], SIDES[side][2]], 0.92)
    return Picture(canvas.pixels(), slices=(16, 14, 16, 14))
