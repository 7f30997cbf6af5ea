"""The ground of the world map and the battlefields."""

import random

import numpy
from PIL import Image, ImageEnhance, ImageFilter

from . import images
from .canvas import INK, Canvas
from .recipe import Picture, recipe
from .scenes import Stage, solid, sunlight

SIDE = 864  # sixteen columns and twelve rows of hexagons: the pattern meets itself at its edges


def numbers(count):
    return ("", *(str(number) for number in range(2, count + 1)))


@recipe
def meadow(stem, endings, flat):
    """A piece of ground that can be laid side by side without end."""
    choose = random.Random(3)
    names = [f"terrain/{stem}{ending}" for ending in numbers(endings)]
    tiles = [images.load(name) for name in names if images.exists(name)]
    image = Image.new("RGBA", (SIDE, SIDE))
    for column in range(16):
        for row in range(12):
            tile, (x, y) = choose.choice(tiles), images.hexagon_place(column, row)
            for dx in (0, -SIDE):
                for dy in (0, -SIDE):
                    images.lay(image, tile, x + dx, y + dy)
    return solid(images.towards_mean(image.convert("RGB"), flat))


@recipe
def sea():
    """342 x 180: the size of the package's own water."""
    return solid(images.towards_mean(images.load("terrain/water/ocean01").convert("RGB"), 0.1))


@recipe
def chevron(tone):
    """One of the marks along a march's road; it points to the right."""
    canvas = Canvas(24, 26)
    canvas.points([(6, 4), (18, 13), (6, 22), (11, 13)]).stroke(INK, 4, keep=True).fill(tone)
    return Picture(canvas.pixels())


LANDS = {
    "forest": dict(
        ground=("grass/green", 8),
        patches=("grass/semi-dry", 6),
        path=("flat/dirt", 5),
        trees=[
            "pine",
            "pine2",
            "pine3",
            "mixed-summer",
            "pine4",
            "deciduous-summer2",
            "mixed-summer2",
            "deciduous-summer",
        ],
    ),
    "desert": dict(
        ground=("sand/desert", 8),
        patches=("flat/desert-road", 3),
        path=("flat/dirt", 5),
        trees=["great-tree-dead2", "great-tree-dead3", "great-oak-tree-dead"],
    ),
    "snow": dict(
        ground=("frozen/snow", 4),
        patches=("frozen/snow", 4),
        path=("flat/dirt-dark", 5),
        trees=["snow-forest", "snow-forest2", "snow-forest3", "snow-forest4"],
    ),
    "grave": dict(
        ground=("grass/leaf-litter", 4),
        patches=("flat/dirt-dark", 5),
        path=("flat/stone-path", 3),
        trees=["great-tree-dead", "pine", "pine3", "great-tree-dead4"],
    ),
}


@recipe
def battlefield(land, width=640, height=1136, seed=8):
    """Open ground with a trodden path between two lines of trees."""
    look = LANDS[land]

    def texture(stem, count, flat, number):
        there = [ending for ending in numbers(count) if images.exists(f"terrain/{stem}{ending}")]
        return images.ground(stem, there, width, height, 1.35, number, flat)

    ground, patches = texture(*look["ground"], 0.5, 2), texture(*look["patches"], 0.5, 5)
    base = Image.composite(patches, ground, images.mask(images.noise(width, height, 200, 17) - 0.52, 5, 0.88))
    trodden = images.polygon_mask((width, height), [(215, 205), (345, 205), (440, 960), (290, 960)]).filter(
        ImageFilter.GaussianBlur(34)
    )
    rough = numpy.array(trodden).astype(numpy.float32) / 255 + (images.noise(width, height, 70, 5) - 0.5) * 0.75 - 0.5
    base = Image.composite(
        texture(*look["path"], 0.4, 3), base, images.mask(rough, 4, 0.8).filter(ImageFilter.GaussianBlur(2))
    )
    stage, choose = Stage(base), random.Random(seed)
    trees = [name for name in look["trees"] if images.exists("terrain/forest/" + name)]
    for x, y in [(x, 150 + choose.uniform(-14, 14)) for x in range(15, 660, 78)] + [
        (610, 930),
        (560, 990),
        (645, 860),
        (20, 960),
        (100, 1000),
        (0, 890),
        (190, 1010),
    ]:
        stage.stand("terrain/forest/" + choose.choice(trees), x, y, 1.35, 16, light=0.88)
    for name, x, y in (("rock2", 45, 250), ("rock1", 600, 770), ("rock3", 250, 925)):
        stage.stand("scenery/" + name, x, y, 1.1, 12)
    image = sunlight((yield from stage.compose()))
    down, across = numpy.mgrid[0:height, 0:width]
    shade = 1.1 - 0.45 * numpy.clip(((across - 330) / 420) ** 2 + ((down - 560) / 560) ** 2, 0, 1)
    return solid(Image.fromarray(numpy.clip(numpy.array(image) * shade[:, :, None], 0, 255).astype(numpy.uint8)))


@recipe
def backdrop(file, shift=0.5, light=0.62, saturation=0.55, width=640, height=560):
    """A painted landscape, quiet enough to stand behind a hero or a list."""
    story = images.load(file).convert("RGB")
    scale = max(height * 1.35 / story.height, width / story.width)
    story = story.resize((round(story.width * scale), round(story.height * scale)), Image.LANCZOS)
    left = round((story.width - width) * shift)
    story = story.crop((left, 0, left + width, height))
    story = ImageEnhance.Brightness(ImageEnhance.Color(story).enhance(saturation)).enhance(light)
    pixels = numpy.array(story).astype(numpy.float32)
    fade = numpy.clip((numpy.arange(height) / height - 0.62) * 2.8, 0, 1)[:, None, None]
    return solid(Image.fromarray((pixels * (1 - fade) + numpy.array([20, 36, 42]) * fade).astype(numpy.uint8)))
