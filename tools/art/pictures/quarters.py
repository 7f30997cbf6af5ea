"""Where a building has its place: the land behind the city, its wall, cobbles with a house to be put on them, and those who work there."""

import random

import numpy
from PIL import Image, ImageDraw

from . import castle, images
from .recipe import recipe
from .scenes import GREEN, Stage, ragged, solid

WIDTH, HEIGHT = 640, 1280  # by which places are described
BESIDE = 100  # on each side more, for low scenes, which show it all smaller
SIZE = WIDTH + 2 * BESIDE, HEIGHT
HOUSE = 330, 740  # round here the ground is lit, and nothing stands
LANDSCAPE = 532  # how far down one sees the mountains, before the trees
WALL = 690  # the foot of its nearest towers
EDGES = (  # what low scenes show beside it
    ("terrain/forest/mixed-summer-small", -62, 742, 2.0), ("terrain/forest/deciduous-summer-small", 706, 742, 2.0),
    ("terrain/forest/pine-small", -70, 880, 2.1), ("terrain/forest/mixed-summer-small", 708, 880, 2.1),
)  # fmt: skip
TREES = (
    "pine2", "deciduous-summer", "pine", "mixed-summer", "pine3", "deciduous-summer4",
    "mixed-summer2", "deciduous-summer2", "pine4", "mixed-summer", "deciduous-summer3", "pine",
)  # fmt: skip


@recipe
def quarter(things, neighbours=(), shift=0.5, wall=True, behind="mountains-04"):
    """`things` and the `neighbours` at the edges are [file, x, y, scale, {options}], from the upper left: `foot` draws one later, so
    that it lies on another, `cloth` dyes a flag. `shift` chooses the part of the land `behind` it. Without a wall it is a yard in a meadow."""
    stage = Stage(landscape(behind, shift))
    images.lay(stage.image, floor(wall), 0, 0)
    for i in range(-2, len(TREES) + 2):
        stage.stand("terrain/forest/" + TREES[i % len(TREES)], i * 58, 512 + (i * 5 % 3 - 1) * 8, 1.9, -100, light=0.82)
    if wall:
        add_wall(stage)
    for name, x, y, scale in (["terrain/village/" + name, *rest] for name, *rest in neighbours):
        stage.stand(name, x, y, scale, light=0.85)
    add_corners(stage)
    for name, x, y, scale in EDGES:
        stage.stand(name, x, y, scale)
    for name, x, y, scale, *options in things:
        options = options[0] if options else {}
        is_person = name.startswith("units")
        foot = options.get("foot", 20)
        if "cloth" in options:
            stage.things.append((y + foot, images.dye_cloth(images.load(name), options["cloth"]), scale, x, y, 1))
        else:
            stage.stand(name, x, y, scale, foot, "blue" if is_person else None, mirror=is_person and x > WIDTH / 2)
    stage.things = [(foot, picture, scale, x + BESIDE, *rest) for foot, picture, scale, x, *rest in stage.things]
    return solid(lit((yield from stage.compose())))


def landscape(behind, shift):
    story = images.load("story/landscape-" + behind + ".jpg").convert("RGB")
    scale = max(LANDSCAPE * 1.3 / story.height, SIZE[0] / story.width)
    story = story.resize((round(story.width * scale), round(story.height * scale)), Image.LANCZOS)
    left = round((story.width - SIZE[0]) * shift)
    image = Image.new("RGB", SIZE)
    image.paste(story.crop((left, 0, left + SIZE[0], LANDSCAPE)))
    return image


def floor(wall):
    """Cobbles, or trodden earth, that leave by a road below."""
    grass = images.ground("grass/green", GREEN, *SIZE, 2.4, 2, 0.5)
    area = Image.new("L", SIZE)
    pen = ImageDraw.Draw(area)

    def beside(points):
        return [(x + BESIDE, y) for x, y in points]

    if wall:
        stone = images.ground("flat/road", GREEN[:4], *SIZE, 2.5, 3, 0.3)
        pen.polygon(beside([(-180, 540), (820, 540), (820, 860), (450, 1030), (450, 1400), (190, 1400), (190, 1030), (-180, 860)]), fill=255)
    else:
        stone = images.ground("flat/dirt", GREEN[:5], *SIZE, 2.5, 3, 0.4)
        pen.ellipse(beside([(120, 635), (560, 885)]), fill=255)
        pen.polygon(beside([(255, 800), (425, 800), (405, 1400), (235, 1400)]), fill=255)
    ground = Image.composite(stone, grass, ragged(area, 26, 44, 5, 7, 2))
    down = numpy.clip((numpy.arange(HEIGHT) - 512) / 40, 0, 1)[:, None] * numpy.ones((1, SIZE[0]))
    return images.with_alpha(ground, Image.fromarray((down * 255).astype(numpy.uint8)))


def add_wall(stage):
    scale = 2.2
    for point, name, corner in castle.pieces({(column, row): "C" for column in range(10) for row in range(5)}):
        if point[1] <= 50:
            wide, high = images.load(name).size
            x, y = -328 + (corner[0] + wide / 2) * scale, WALL - 150 + (corner[1] + high / 2) * scale
            stage.stand(name, x, y, scale, WALL - 150 + point[1] * scale - 6 - y, light=0.9)


def add_corners(stage):
    """What grows below, left and right of the road."""
    choose = random.Random(7)
    for side in (0, 1):
        for name, x, y, scale in (
            ("terrain/forest/deciduous-summer-small", 20, 970, 2.2),
            ("terrain/forest/pine-small", 84, 1040, 2.1),
            ("terrain/embellishments/flowers-mixed", 130, 1000, 2.0),
            ("terrain/forest/mixed-summer-small", 30, 1110, 2.2),
            ("terrain/embellishments/flowers-mixed3", 120, 1160, 2.1),
        ):
            x += choose.uniform(-14, 14)
            stage.stand(name, WIDTH - x if side else x, y + choose.uniform(-16, 16), scale)


def lit(image):
    """Brightest round the house, dark towards the corners."""
    down, across = numpy.mgrid[0:HEIGHT, -BESIDE : WIDTH + BESIDE]
    light = 1.1 - 0.55 * numpy.clip(((across - 320) / 460) ** 2 + ((down - 740) / 760) ** 2, 0, 1)
    light += 0.16 * numpy.exp(-(((across - HOUSE[0]) / 210) ** 2 + ((down - HOUSE[1]) / 130) ** 2))
    pixels = numpy.array(image.convert("RGB")).astype(numpy.float32) * light[:, :, None]
    return Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8))
