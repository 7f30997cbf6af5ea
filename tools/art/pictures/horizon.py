"""The land that closes a screen: where a short list ends, one sees where one is."""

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


@recipe
def horizon(width=640, height=520, size=0.5):
    """Two ridges and a castle before the last light, in the colours of the ground behind all screens."""
    canvas = Canvas(width * size, height * size)
    canvas.pen.scale(size, size)
    light = {"glow": ["#4C7F7CA8", "#3560645C", "#22404600"], "at": (430, 300), "radius": 300}
    canvas.points([(0, 0), (width, 0), (width, height), (0, height)]).fill(light)
    ridge(canvas, width, height, 352, 104, 8, ["#26424A", "#1B3037"])
    ridge(canvas, width, height, 392, 74, 4, ["#20383F", "#182B31"])
    castle = "#152830"
    canvas.path(f"M180 {height} C260 400 340 352 430 350 C520 352 590 392 660 410 L660 {height} Z").fill(castle)
    for x, foot, wide, high, roof in ((372, 364, 20, 44, False), (398, 358, 16, 66, True), (430, 356, 34, 84, False), (430, 280, 15, 34, True), (464, 358, 18, 72, True), (492, 366, 22, 40, False)):
        tower(canvas, x, foot, wide, high, castle, roof)
    canvas.points([(372, 366), (372, 336), (492, 336), (492, 370)]).fill(castle)
    for x, y in ((424, 300), (437, 300), (430, 262), (398, 316), (465, 312)):
        canvas.points([(x - 1.6, y), (x - 1.6, y - 6), (x + 1.6, y - 6), (x + 1.6, y)]).fill("#F0C56A", 0.5)
    canvas.path(f"M-10 {height} L-10 432 C90 398 200 420 320 446 C440 470 560 452 650 430 L650 {height} Z").fill(["#12222899", "#101C21"])
    luck = random.Random(3)
    for _ in range(46):
        x = luck.uniform(0, width)
        foot, high = 452 + 12 * math.sin(x / 90) + luck.uniform(0, 30), luck.uniform(20, 40)
        canvas.points([(x - high * 0.24, foot), (x, foot - high), (x + high * 0.24, foot)]).fill("#0F1C21")
    canvas.points([(0, 440), (width, 440), (width, height), (0, height)]).fill([(0, "#101C2100"), (1, "#101C21FF")])
    return Picture(canvas.pixels())
