"""Lantern Days: the street of the feast at night, and the lanterns that count its digs."""

import numpy
from PIL import Image

from . import images
from .canvas import INK, Canvas
from .recipe import Picture, recipe
from .scenes import GREEN, Stage, ragged, solid

WIDTH, HEIGHT = 760, 720
PAPER = ("#FFAA38", "#F05C30", "#FFCE5C", "#E24242")
NIGHT, FIRELIGHT = (0.27, 0.35, 0.54), (1.12, 0.80, 0.46)

# Each as [x, y, scale].
HOUSES = {
    "human-city": [(96, 196, 2.5), (600, 186, 2.5), (24, 566, 3.1)],
    "human-city2": [(348, 186, 2.4), (40, 380, 2.9), (742, 580, 3.1)],
    "human-city3": [(226, 168, 2.3), (716, 204, 2.5)],
    "human-city4": [(480, 166, 2.3), (724, 392, 2.9)],
}
FIRES = {"items/brazier-lit2": (170, 350, 1.7), "items/brazier-lit5": (606, 352, 1.7), "items/brazier-lit7": (452, 516, 1.5)}
THINGS = {
    "items/chest-plain-open": (390, 480, 1.9),
    "scenery/rubble": (380, 498, 1.8),
    "scenery/tent-shop-weapons": (150, 476, 1.9),
    "items/barrel": (610, 470, 1.6),
    "items/box": (636, 490, 1.6),
}
PEOPLE = {
    "human-peasants/peasant": (290, 462, 1.9),
    "human-magi/white-mage+female": (478, 456, 1.9),
    "human-peasants/woodsman": (236, 386, 1.7),
    "human-magi/mage+female": (548, 384, 1.7),
    "human-loyalists/spearman": (400, 372, 1.6),
}
# From roof to roof, and one across the street: two ends, how far it sags, its lanterns.
STRINGS = (((60, 120), (300, 110), 34, 6), ((300, 110), (560, 116), 34, 6), ((560, 116), (740, 130), 26, 5), ((64, 262), (704, 268), 46, 12))


def hanging(start, end, sag, part):
    """A point of a string, from 0 to 1."""
    return start[0] + (end[0] - start[0]) * part, start[1] + (end[1] - start[1]) * part + 4 * sag * part * (1 - part)


def lanterns():
    """All on the strings, each a place."""
    return [hanging(start, end, sag, (i + 0.5) / count) for start, end, sag, count in STRINGS for i in range(count)]


def by_night(image):
    """Only what burns lights the street; windows and flames shine by themselves."""
    down, across = numpy.mgrid[0 : image.height, 0 : image.width].astype(numpy.float32)
    light = numpy.zeros(down.shape, numpy.float32)
    for strength, wide, high, below, places in ((0.3, 62, 74, 46, lanterns()), (1.5, 90, 70, 20, [fire[:2] for fire in FIRES.values()])):
        for x, y in places:
            light += strength * numpy.exp(-(((across - x) / wide) ** 2) - ((down - y - below) / high) ** 2)
    light = numpy.minimum(light, 1.5)[:, :, None]
    pixels = numpy.array(image.convert("RGB")).astype(numpy.float32)
    shines = numpy.clip((pixels[:, :, 0] - pixels[:, :, 2] - 110) / 40, 0, 1) * numpy.clip((pixels[:, :, 1] - 100) / 40, 0, 1)
    lit = numpy.array(NIGHT) + light * numpy.array(FIRELIGHT)
    pixels *= numpy.maximum(lit, shines[:, :, None])
    return Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8))


def hang_lanterns(image):
    canvas = Canvas(*image.size)
    for start, end, sag, _ in STRINGS:
        canvas.points([hanging(start, end, sag, i / 24) for i in range(25)], close=False).stroke(INK, 1.6)
    for i, (x, y) in enumerate(lanterns()):
        y += 12
        paper = PAPER[i % len(PAPER)]
        canvas.ellipse(x, y, 24, 26).fill({"glow": [(0, paper + "70"), (1, paper + "00")], "at": (x, y), "radius": 26})
        canvas.points([(x - 4, y - 13), (x + 4, y - 13), (x + 4, y + 13), (x - 4, y + 13)]).fill(INK)
        canvas.ellipse(x, y, 9, 11).fill(paper)
        canvas.ellipse(x, y, 4, 6).fill("#FFF3C8")
    picture = Image.frombytes("RGBa", image.size, canvas.pixels().tobytes()).convert("RGBA")
    return Image.alpha_composite(image.convert("RGBA"), picture)


@recipe
def lantern_street():
    """Where they dig: cobbles between houses with light in their windows, strings of lanterns above."""
    grass = images.ground("grass/green", GREEN, WIDTH, HEIGHT, 1.9, 2, 0.5)
    cobbles = images.ground("flat/road", GREEN[:4], WIDTH, HEIGHT, 2.0, 3, 0.3)
    street = images.polygon_mask((WIDTH, HEIGHT), [(-60, 250), (WIDTH + 60, 250), (WIDTH + 60, HEIGHT + 60), (-60, HEIGHT + 60)])
    stage = Stage(Image.composite(cobbles, grass, ragged(street, 8.5, 30, 5)))
    trees = ("pine2", "deciduous-summer2", "mixed-summer", "pine", "deciduous-summer", "mixed-summer2", "pine3")
    for row, y in enumerate((0, 44, 88)):
        for column in range(9):
            stage.stand("terrain/forest/" + trees[(column * 3 + row) % len(trees)], column * 95 + row % 2 * 46, y, 1.7, -40, light=0.85)
    for house, places in HOUSES.items():
        for x, y, scale in places:
            stage.stand(f"terrain/village/{house}-night", x, y, scale, 30)
    for name, (x, y, scale) in (FIRES | THINGS).items():
        stage.stand(name, x, y, scale)
    for name, (x, y, scale) in PEOPLE.items():
        stage.stand("units/" + name, x, y, scale, 20, "blue", mirror=x > 390)
    return solid(hang_lanterns(by_night((yield from stage.compose()))))


@recipe
def paper_lantern(edge, heart):
    """Round, of five rings, with a number's room in its middle."""
    width, height = 72, 92
    canvas = Canvas(width, height)
    x, y = width / 2, height / 2
    canvas.points([(x, 2), (x, height - 2)], close=False).stroke(INK, 4)
    canvas.points([(x, 2), (x, height - 2)], close=False).stroke(edge, 2)
    canvas.ellipse(x, y, 33, 35).fill(INK)
    canvas.ellipse(x, y, 31.5, 33.5).fill({"glow": [(0, heart), (0.35, heart), (1, edge)], "at": (x, y), "radius": 35})
    for ring in range(5):
        down = (ring - 2) * 12
        half = 31 * (1 - (down / 33.5) ** 2) ** 0.5
        canvas.points([(x - half, y + down), (x, y + down + 2), (x + half, y + down)], close=False).stroke(INK, 1.4, 0.3)
    for end in (-1, 1):
        middle = y + end * 34
        canvas.points([(x - 13, middle - 3), (x + 13, middle - 3), (x + 13, middle + 3), (x - 13, middle + 3)]).fill(INK)
    return Picture(canvas.pixels())
