"""The land that closes a screen: where a short list ends, one sees where one is. Each has the last light behind it."""

import math
import random

from .canvas import Canvas
from .recipe import Picture, recipe


def ridge(canvas, width, height, base, rise, seed, paint):
    """Mountains from one edge to the other; each peak leans a little."""
    luck = random.Random(seed)
    corners, x = [(-10, height), (-10, base)], -10
    while x < width + 10:
        step = luck.uniform(70, 150)
        corners += [(x + step * luck.uniform(0.35, 0.6), base - rise * luck.uniform(0.45, 1)), (x + step, base - rise * luck.uniform(0, 0.35))]
        x += step
    canvas.points([*corners, (width + 10, height)]).fill(paint)


def tower(canvas, x, foot, width, height, paint, roof):
    canvas.points([(x - width / 2, foot), (x - width / 2, foot - height), (x + width / 2, foot - height), (x + width / 2, foot)]).fill(paint)
    top = foot - height
    if roof:
        canvas.points([(x - width * 0.72, top), (x, top - width * 1.7), (x + width * 0.72, top)]).fill(paint)
        return
    canvas.points([(x - width * 0.7, top), (x - width * 0.7, top - 5), (x + width * 0.7, top - 5), (x + width * 0.7, top)]).fill(paint)
    for side in (-0.55, 0, 0.55):
        canvas.points([(x + width * side - 2.4, top - 4), (x + width * side - 2.4, top - 10), (x + width * side + 2.4, top - 10), (x + width * side + 2.4, top - 4)]).fill(paint)


INK = "#152830"  # whatever stands before the light
LAMP = "#F0C56A"
WIDTH, HEIGHT = 640, 520


def hill(canvas, path):
    canvas.path(f"{path} L{WIDTH + 20} {HEIGHT} L-20 {HEIGHT} Z").fill(INK)


def window(canvas, x, y, wide=1.6, high=6.0):
    canvas.points([(x - wide, y), (x - wide, y - high), (x + wide, y - high), (x + wide, y)]).fill(LAMP, 0.5)


def castle(canvas):
    hill(canvas, f"M180 {HEIGHT} C260 400 340 352 430 350 C520 352 590 392 660 410")
    for x, foot, wide, high, roof in ((372, 364, 20, 44, False), (398, 358, 16, 66, True), (430, 356, 34, 84, False), (430, 280, 15, 34, True), (464, 358, 18, 72, True), (492, 366, 22, 40, False)):
        tower(canvas, x, foot, wide, high, INK, roof)
    canvas.points([(372, 366), (372, 336), (492, 336), (492, 370)]).fill(INK)
    for x, y in ((424, 300), (437, 300), (430, 262), (398, 316), (465, 312)):
        window(canvas, x, y)


def camp(canvas):
    hill(canvas, "M-20 392 C100 372 240 376 340 384 C460 392 560 372 660 380")
    for x, high in ((240, 104), (388, 86), (512, 96)):
        foot, top = 388, 388 - high
        canvas.points([(x - 1.5, foot), (x - 1.5, top), (x + 1.5, top), (x + 1.5, foot)]).fill(INK)
        canvas.path(f"M{x} {top} C{x + 14} {top - 5} {x + 26} {top + 5} {x + 40} {top + 1} L{x + 32} {top + 11} L{x + 40} {top + 21} C{x + 26} {top + 25} {x + 14} {top + 15} {x} {top + 20} Z").fill(INK)
    for x, wide, high in ((96, 74, 46), (186, 96, 66), (292, 70, 42), (452, 84, 54), (556, 66, 40)):
        foot = 386 + 4 * math.sin(x)
        half = wide / 2
        canvas.path(f"M{x - half} {foot} C{x - half * 0.4} {foot - high * 0.3} {x - 3} {foot - high * 0.7} {x} {foot - high} C{x + 3} {foot - high * 0.7} {x + half * 0.4} {foot - high * 0.3} {x + half} {foot} Z").fill(INK)
        canvas.points([(x - 1.5, foot - high), (x - 3, foot - high - 7), (x + 3, foot - high - 7), (x + 1.5, foot - high)]).fill(INK)
        canvas.points([(x, foot - high * 0.55), (x + 6, foot), (x - 5, foot)]).fill([LAMP, "#D98A3A"], 0.4)


def ship(canvas, x, foot, size):
    def at(points):
        return canvas.points([(x + right * size, foot + down * size) for right, down in points])

    at([(-60, -12), (-46, 4), (44, 4), (62, -16), (40, -8), (-40, -8)]).fill(INK)
    for mast, high in ((-24, 96), (20, 112)):
        at([(mast - 1.4, -8), (mast - 1.4, -high), (mast + 1.4, -high), (mast + 1.4, -8)]).fill(INK)
        for low, wide, tall in ((-18, 24, 30), (-54, 19, 26)):
            left, right, top = x + (mast - wide) * size, x + (mast + wide) * size, foot + (low - tall) * size
            bottom, belly = foot + low * size, 7 * size
            canvas.path(f"M{left + belly} {top} L{right - belly} {top} C{right + belly} {top + belly} {right + belly} {bottom - belly} {right} {bottom} C{x + mast * size} {bottom - belly} {x + mast * size} {bottom - belly} {left} {bottom} C{left + belly} {bottom - belly} {left + belly * 2} {top + belly} {left + belly} {top} Z").fill(INK)
    at([(20, -112), (36, -107), (20, -102)]).fill(INK)
    window(canvas, x - 44 * size, foot - 2 * size, 1.6 * size, 4 * size)


def harbour(canvas):
    canvas.points([(0, 388), (WIDTH, 388), (WIDTH, HEIGHT), (0, HEIGHT)]).fill(["#2B4D52", "#14262C"])
    luck = random.Random(6)
    for _ in range(60):  # the light on the water
        x, y, long = luck.gauss(300, 120), 392 + 50 * luck.random() ** 1.6, luck.uniform(8, 34)
        canvas.points([(x, y), (x + long, y), (x + long, y + 1.2), (x, y + 1.2)]).fill("#5F9490", luck.uniform(0.1, 0.4))
    for step in range(24):  # the lamp's beam fades away over the sea
        near, far = 446 - step * 9, 446 - (step + 1) * 9
        canvas.points([(near, 272 - step * 0.8), (far, 272 - (step + 1) * 0.8), (far, 274 + (step + 1) * 0.8), (near, 274 + step * 0.8)]).fill(LAMP, 0.34 * (1 - step / 24) ** 1.5)
    for x, size in ((556, 0.8), (300, 0.66), (150, 1)):
        ship(canvas, x, 392 + 12 * size, size)
    canvas.path(f"M360 {HEIGHT} C376 430 410 376 446 374 C484 376 512 436 540 {HEIGHT} Z").fill(INK)
    tower(canvas, 446, 378, 18, 96, INK, True)
    window(canvas, 446, 277, 4, 8)
    window(canvas, 446, 330)


def house(canvas, x, foot, wide, lamps):
    half, eaves, ridge_top = wide / 2, foot - wide * 0.42, foot - wide * 0.78
    canvas.points([(x - half, foot), (x - half, eaves), (x + half, eaves), (x + half, foot)]).fill(INK)
    canvas.points([(x - half - 5, eaves + 2), (x - half * 0.55, ridge_top), (x + half * 0.55, ridge_top), (x + half + 5, eaves + 2)]).fill(INK)
    canvas.points([(x + half * 0.25, ridge_top + 4), (x + half * 0.25, ridge_top - 11), (x + half * 0.25 + 8, ridge_top - 11), (x + half * 0.25 + 8, ridge_top + 4)]).fill(INK)
    for part in lamps:
        window(canvas, x + half * part, foot - wide * 0.16, 2.4, 7)


def village(canvas):
    hill(canvas, "M-20 404 C90 380 220 376 340 378 C460 380 560 384 660 400")
    canvas.points([(582, 400), (584, 348), (590, 348), (593, 400)]).fill(INK)
    for x, y, size in ((586, 328, 30), (566, 340, 21), (608, 342, 20), (590, 312, 20)):
        canvas.ellipse(x, y, size, size * 0.8).fill(INK)
    for x, wide, lamps in ((112, 74, (-0.4, 0.15)), (190, 56, (-0.1, 0.4)), (258, 68, (-0.35, 0.3)), (420, 60, (-0.3, 0.3)), (492, 74, (-0.45, 0.1))):
        house(canvas, x, 392, wide, lamps)
    canvas.points([(334, 392), (342, 314), (358, 314), (366, 392)]).fill(INK)
    canvas.points([(338, 316), (350, 296), (362, 316)]).fill(INK)
    window(canvas, 350, 360, 2.4, 7)
    for quarter in range(4):
        angle = 0.5 + quarter * math.pi / 2
        along, aside = (math.cos(angle), math.sin(angle)), (-math.sin(angle), math.cos(angle))
        corners = [(8, -1.2), (74, -1.2), (74, 9), (20, 9), (20, 1.2), (8, 1.2)]
        canvas.points([(350 + far * along[0] + side * aside[0], 314 + far * along[1] + side * aside[1]) for far, side in corners]).fill(INK)


LANDS = (castle, camp, harbour, village)


@recipe
def horizon(land="castle", size=1):
    """Two ridges and what stands before the last light, in the colours of the ground behind all screens."""
    number = [draw.__name__ for draw in LANDS].index(land)
    canvas = Canvas(WIDTH * size, HEIGHT * size)
    canvas.pen.scale(size, size)
    light = {"glow": ["#4C7F7CA8", "#3560645C", "#22404600"], "at": (430 - 70 * number, 300), "radius": 300}
    canvas.points([(0, 0), (WIDTH, 0), (WIDTH, HEIGHT), (0, HEIGHT)]).fill(light)
    lower = 12 * number
    ridge(canvas, WIDTH, HEIGHT, 352 + lower, 104, 8 + number, ["#26424A", "#1B3037"])
    ridge(canvas, WIDTH, HEIGHT, 392 + lower, 74, 4 + number, ["#20383F", "#182B31"])
    LANDS[number](canvas)
    canvas.path(f"M-10 {HEIGHT} L-10 432 C90 398 200 420 320 446 C440 470 560 452 650 430 L650 {HEIGHT} Z").fill(["#12222899", "#101C21"])
    luck = random.Random(3 + number)
    for _ in range(46):
        x = luck.uniform(0, WIDTH)
        foot, high = 452 + 12 * math.sin(x / 90) + luck.uniform(0, 30), luck.uniform(20, 40)
        canvas.points([(x - high * 0.24, foot), (x, foot - high), (x + high * 0.24, foot)]).fill("#0F1C21")
    canvas.points([(0, 440), (WIDTH, 440), (WIDTH, HEIGHT), (0, HEIGHT)]).fill([(0, "#101C2100"), (1, "#101C21FF")])
    return Picture(canvas.pixels())
