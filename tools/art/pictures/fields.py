"""The ground of the world map and the battlefields."""

import math
import random

import numpy
from PIL import Image, ImageDraw, ImageEnhance, ImageFilter

from . import images
from .canvas import INK, Canvas, colour, octagon
from .files import melt
from .recipe import Picture, premultiplied, recipe
from .scenes import Stage, solid, sunlight

SIDE = 864  # sixteen columns and twelve rows of hexagons: the pattern meets itself at its edges


def numbers(count):
    return ("", *(str(number) for number in range(2, count + 1)))


@recipe
def meadow(stem, endings, flat, light=1):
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
    return solid(ImageEnhance.Brightness(images.towards_mean(image.convert("RGB"), flat)).enhance(light))


def joined(pixels):
    """The same picture, so that it meets itself at its edges."""
    height, width = pixels.shape[:2]
    across, down = (numpy.sin(numpy.pi * (numpy.arange(size) + 0.5) / size) for size in (width, height))
    inner = numpy.clip(numpy.minimum(across[None, :], down[:, None]) * 3, 0, 1)[:, :, None]
    return pixels * inner + numpy.roll(pixels, (height // 2, width // 2), (0, 1)) * (1 - inner)


@recipe
def sea():
    """Two seas that give way to each other in large waves, or one would see the package's small picture over and over."""
    water = joined(numpy.array(images.towards_mean(images.load("terrain/water/ocean01").convert("RGB"), 0.1)).astype(numpy.float32))
    one = numpy.tile(water, (3, 2, 1))
    other = numpy.roll(one, (water.shape[0] * 2 // 5, water.shape[1] * 3 // 7), (0, 1))
    height, width = one.shape[:2]
    down, across = numpy.mgrid[0:height, 0:width] * 2 * numpy.pi / numpy.array([height, width])[:, None, None]
    swell = numpy.sin(across + 2 * numpy.sin(down)) + numpy.sin(2 * down + 1.5 * numpy.sin(across) + 1)
    share = numpy.clip(swell * 1.5 + 0.5, 0, 1)[:, :, None]
    return solid(Image.fromarray((one * share + other * (1 - share)).astype(numpy.uint8)))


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
        shore=("sand/beach", 8),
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
        shore=("sand/beach", 8),
        path=("flat/dirt", 5),
        trees=["great-tree-dead2", "great-tree-dead3", "great-oak-tree-dead"],
    ),
    "fen": dict(
        ground=("swamp/mud", 3),
        patches=("grass/semi-dry", 6),
        shore=("swamp/mud", 3),
        light=(0.92, 1.04, 0.94),
        path=("flat/dirt", 5),
        trees=["deciduous-winter-sparse", "deciduous-fall-sparse", "deciduous-winter-sparse2", "great-tree-dead3", "pine3"],
    ),
    "steppe": dict(
        ground=("grass/dry", 6),
        patches=("sand/desert", 8),
        shore=("sand/beach", 8),
        path=("flat/dirt", 5),
        trees=["deciduous-fall-sparse", "deciduous-fall-sparse3", "great-oak-tree-dead"],
    ),
    "snow": dict(
        ground=("frozen/snow", 4),
        patches=("frozen/snow", 4),
        shore=("frozen/ice", 6),
        light=(0.8, 0.85, 0.94),
        path=("flat/dirt-dark", 5),
        trees=["snow-forest", "snow-forest2", "snow-forest3", "snow-forest4"],
    ),
    "grave": dict(
        ground=("grass/leaf-litter", 4),
        patches=("flat/dirt-dark", 5),
        shore=("flat/dirt-dark", 5),
        path=("flat/stone-path", 3),
        trees=["great-tree-dead", "pine", "pine3", "great-tree-dead4"],
    ),
    "ice": dict(
        ground=("frozen/ice", 6),
        patches=("frozen/snow", 4),
        shore=("frozen/ice", 6),
        light=(0.78, 0.88, 0.98),
        path=("flat/road-icy", 3),
        trees=["deciduous-winter-snow", "mixed-winter-snow", "deciduous-winter-snow2", "great-tree-snowy", "mixed-winter-snow2"],
    ),
    "moor": dict(
        ground=("grass/semi-dry", 6),
        patches=("flat/dirt-dark", 7),
        shore=("flat/dirt-dark", 5),
        light=(0.74, 0.72, 0.94),
        path=("flat/stone-path", 2),
        trees=["deciduous-winter", "great-tree-dead2", "deciduous-winter2", "great-oak-tree-dead2", "mixed-winter"],
    ),
}


@recipe
def battlefield(land, width=640, height=1136, seed=8):
    """Open ground with a trodden path between two lines of trees. A wider one has its path in the middle, too."""
    look, middle = LANDS[land], (width - 640) / 2

    def texture(stem, count, flat, number):
        there = [ending for ending in numbers(count) if images.exists(f"terrain/{stem}{ending}")]
        return images.ground(stem, there, width, height, 1.35, number, flat)

    ground, patches = texture(*look["ground"], 0.5, 2), texture(*look["patches"], 0.5, 5)
    base = Image.composite(patches, ground, images.mask(images.noise(width, height, 200, 17) - 0.52, 5, 0.88))
    way = [(170, -60), (310, -60), (330, 220), (390, 560), (440, 830), (390, 1240), (230, 1240), (290, 830), (245, 560), (195, 260)]
    way = [(x + middle, y) for x, y in way]
    trodden = images.polygon_mask((width, height), way).filter(ImageFilter.GaussianBlur(34))
    rough = numpy.array(trodden).astype(numpy.float32) / 255 + (images.noise(width, height, 70, 5) - 0.5) * 0.75 - 0.5
    base = Image.composite(
        texture(*look["path"], 0.4, 3), base, images.mask(rough, 4, 0.8).filter(ImageFilter.GaussianBlur(2))
    )
    stage, choose = Stage(base), random.Random(seed)
    trees = [name for name in look["trees"] if images.exists("terrain/forest/" + name)]
    for x, y in [(x, 150 + choose.uniform(-14, 14)) for x in range(15, width + 20, 78) if x != 249] + [
        (width - 30, 930),
        (width - 80, 990),
        (width + 5, 860),
        (20, 960),
        (100, 1000),
        (0, 890),
        (190, 1010),
    ]:
        stage.stand("terrain/forest/" + choose.choice(trees), x, y, 1.35, 16, light=0.88)
    for name, x, y in (("rock2", 45, 250), ("rock1", width - 40, 770), ("rock3", 160, 860)):
        stage.stand("scenery/" + name, x, y, 1.1, 12)
    image = sunlight((yield from stage.compose()))
    down, across = numpy.mgrid[0:height, 0:width]
    shade = 1.1 - 0.45 * numpy.clip(((across - 330 - middle) / (420 + middle)) ** 2 + ((down - 560) / 560) ** 2, 0, 1)
    return solid(Image.fromarray(numpy.clip(numpy.array(image) * shade[:, :, None], 0, 255).astype(numpy.uint8)))

@recipe
def duel(land, way=((320, 591),), beside=(), width=640, height=1136, seed=8):
    """Where heroes fight: trodden ground with woods, rocks and bones around it, in the half-dark. A longer `way` is a long
    clearing, for those who fight their way onwards. `beside` its stops they pass [stop, x, y, file, scale], seen from there."""
    look, choose = LANDS[land], random.Random(seed)

    def texture(stem, count, flat, number):
        there = [ending for ending in numbers(count) if images.exists(f"terrain/{stem}{ending}")]
        return images.ground(stem, there, width, height, 1.1, number, flat)

    across, down = 286, 350
    begin, end = way[0], way[-1]
    run = ((end[0] - begin[0]) / across, (end[1] - begin[1]) / down)
    length = run[0] ** 2 + run[1] ** 2 or 1

    def away(x, y):
        """How far from the way's line, 1 at the edge of the woods."""
        x, y = (x - begin[0]) / across, (y - begin[1]) / down
        part = numpy.clip((x * run[0] + y * run[1]) / length, 0, 1)
        return numpy.hypot(x - part * run[0], y - part * run[1])

    def around(part, angle, distance):
        x, y = (a + (b - a) * part for a, b in zip(begin, end))
        return x + across * distance * math.cos(angle), y + down * distance * math.sin(angle)

    patches = images.mask(images.noise(width, height, 160, 17) - 0.52, 5, 0.88)
    base = Image.composite(texture(*look["patches"], 0.4, 5), texture(*look["ground"], 0.4, 2), patches)
    ys, xs = numpy.mgrid[0:height, 0:width]
    far = away(xs, ys)
    worn = 0.62 - far + (images.noise(width, height, 90, 5) - 0.5) * 0.9
    base = Image.composite(texture(*look["path"], 0.35, 3), base, images.mask(worn, 3, 0.75))
    stage = Stage(base)
    trees = [name for name in look["trees"] if images.exists("terrain/forest/" + name)]
    larger = width * height / (640 * 1136)  # than the clearing of a single fight
    standing = []
    for _ in range(int(1500 * larger)):
        x, y = choose.uniform(0, width), choose.uniform(60, height)
        if away(x, y) ** 2 > 1 + choose.uniform(0, 0.15) and all((x - a) ** 2 + (1.5 * (y - b)) ** 2 > 44**2 for a, b in standing):
            standing.append((x, y))
            stage.stand("terrain/forest/" + choose.choice(trees), x, y, 1.1, 12, light=0.8)
    stops = [number / (len(way) - 1) for number in range(len(way))] if len(way) > 1 else [0]
    for number, stop in enumerate(stops):
        for name, angle, scale in (
            ("scenery/rock1", 0.4, 1.1), ("scenery/rock3", 2.3, 1.1), ("scenery/rock4", 3.6, 1.0),
            ("scenery/rock2", 5.7, 1.0), ("items/bones", 1.4, 0.9), ("items/bones", 5.2, 1.0),
        ):
            x, y = around(stop, angle + 0.5 * number, 0.86)
            if away(x, y) > 0.6 and not any(-170 < x - a < 60 and 60 < y - b < 420 for a, b in way):  # where heroes stand
                stage.stand(name, x, y, scale, 12, light=0.95)
    for stop, x, y, name, scale in beside:
        stage.stand(name, way[stop][0] + x, way[stop][1] + y, scale, 18)
    for _ in range(int(26 * larger)):
        angle, distance = choose.uniform(0, 2 * math.pi), choose.uniform(0.45, 0.95)
        litter = choose.choice(("rocks3", "rocks7", "stones-small4", "stones-small7", "stones-small"))
        x, y = around(choose.choice(stops), angle, distance)
        stage.stand("terrain/embellishments/" + litter, x, y, 1.0, -40)
    image = sunlight((yield from stage.compose()))
    shade = numpy.clip(1.16 - 0.5 * far**2, 0.42, 1.16)[:, :, None] * numpy.array(look.get("light", (1, 1, 1)))
    return solid(Image.fromarray(numpy.clip(numpy.array(image) * shade, 0, 255).astype(numpy.uint8)))


@recipe
def backdrop(file, shift=0.5, light=0.62, saturation=0.75, sky=None, width=640, height=560):
    """A painted landscape, quiet enough to stand behind a hero or a list. `sky` lights it: above, and at the horizon."""
    story = images.load(file).convert("RGB")
    scale = max(height * 1.35 / story.height, width / story.width)
    story = story.resize((round(story.width * scale), round(story.height * scale)), Image.LANCZOS)
    left = round((story.width - width) * shift)
    story = story.crop((left, 0, left + width, height))
    story = ImageEnhance.Brightness(ImageEnhance.Color(story).enhance(saturation)).enhance(light)
    pixels = numpy.array(story).astype(numpy.float32)
    if sky:
        above, horizon = (numpy.array(colour(tone)[:3]) for tone in sky)
        down = numpy.clip(numpy.arange(height) / height / 0.5, 0, 1)[:, None, None]
        pixels *= (above * (1 - down) + horizon * down) * 1.3
        pixels = numpy.clip(pixels, 0, 255)
    fade = numpy.clip((numpy.arange(height) / height - 0.62) * 2.8, 0, 1)[:, None, None]
    return solid(Image.fromarray((pixels * (1 - fade) + numpy.array([20, 36, 42]) * fade).astype(numpy.uint8)))


@recipe
def graveyard(things, above=0, **land):
    """Graves before a painted landscape, each as [file, x, y, scale], with so much more sky `above`."""
    stage = Stage(Image.fromarray(backdrop(**land).pixels))
    for name, x, y, scale in things:
        stage.stand(name, x, y, scale, 20, light=0.72)
    image = (yield from stage.compose()).convert("RGB")
    if not above:
        return solid(image)
    pixels = numpy.array(image).astype(numpy.float32)
    sky = pixels[:3].mean(axis=(0, 1)) * (0.6 + 0.4 * numpy.arange(above) / above)[:, None, None] * numpy.ones((1, image.width, 1))
    return solid(Image.fromarray(numpy.vstack((sky, pixels)).astype(numpy.uint8)))


@recipe
def banner(file, shift=0.5, down=0.5, light=0.8, width=616, height=148, face=None, tall=250, aside=0):
    """A strip of a painted landscape that fades to slate where the text begins, and perhaps somebody before it, whose whole
    portrait would be `tall` and stands so far `aside` of its usual place. Its corners are cut."""
    story = images.load(file).convert("RGB")
    scale = width * 0.8 / min(story.width, story.height * 2.4)
    story = story.resize((round(story.width * scale), round(story.height * scale)), Image.LANCZOS)
    left, top = round(max(story.width - width, 0) * shift), round((story.height - height) * down)
    view = Image.new("RGB", (width, height), (27, 44, 49))
    view.paste(story.crop((left, top, left + min(width, story.width), top + height)), (width - min(width, story.width), 0))
    pixels = numpy.array(ImageEnhance.Color(view).enhance(0.8)).astype(numpy.float32) * light
    across = (numpy.arange(width) / width)[None, :, None]
    clear = numpy.clip((across - 0.34) * 2.4, 0, 1) ** 1.3
    pixels = pixels * clear + numpy.array([29, 47, 53]) * (1 - clear)
    if face:
        pixels = numpy.array(with_face(Image.fromarray(pixels.astype(numpy.uint8)), face, tall, aside)).astype(numpy.float32)
        below_arrow = (numpy.clip((numpy.arange(width) - width + 110) / 110, 0, 1) * 0.75)[None, :, None]
        pixels = pixels * (1 - below_arrow) + numpy.array([20, 34, 40]) * below_arrow
    shape = images.polygon_mask((width, height), octagon(width, height, 1, 14))
    return Picture(premultiplied(images.with_alpha(Image.fromarray(pixels.astype(numpy.uint8)), shape)))


def with_face(view, file, tall, aside):
    portrait = melt(images.load("portraits/" + file))
    portrait = portrait.crop(portrait.getbbox())
    portrait = images.sharpen(images.resize(portrait, portrait.width * tall / portrait.height, tall), 0.8, 50)
    whole = Image.new("RGBA", view.size)
    images.lay(whole, portrait, 484 + aside - portrait.width / 2, 2)
    shadow = whole.getchannel("A").filter(ImageFilter.GaussianBlur(9)).point(lambda v: v * 7 // 10)
    view = Image.composite(Image.new("RGB", view.size, (14, 26, 30)), view.convert("RGB"), shadow).convert("RGBA")
    return Image.alpha_composite(view, whole).convert("RGB")


def masonry(width, height, seed):
    """A wall of large stones in even light."""
    choose = random.Random(seed)
    rough = images.noise(width, height, 26, seed=seed)
    pixels = numpy.zeros((height, width, 3), numpy.float32)
    row_height, stone_width = 92, 168
    for row, top in enumerate(range(0, height, row_height)):
        left = -choose.randrange(40, stone_width)
        while left < width:
            right = left + stone_width + choose.randrange(-34, 35)
            tone = numpy.array([92, 88, 84]) * choose.uniform(0.82, 1.14)
            x0, x1, y0, y1 = max(left, 0), min(right, width), top, min(top + row_height, height)
            if x1 > x0:
                xs, ys = numpy.meshgrid(numpy.arange(x0, x1), numpy.arange(y0, y1))
                edge = numpy.minimum(numpy.minimum(xs - left, right - xs), numpy.minimum(ys - top, top + row_height - ys))
                # Joints are dark, the stones' upper edges catch the light.
                relief = numpy.clip((edge - 1) / 5, 0, 1) * (1.12 - 0.28 * (ys - top) / row_height)
                pixels[y0:y1, x0:x1] = tone * numpy.clip(relief, 0.3, 1.2)[:, :, None]
            left = right
    return pixels * (0.78 + 0.44 * rough[:, :, None])


@recipe
def cellar(width=640, height=560, seed=5):
    """A vault of large stones. A lamp out of sight lights it from one side."""
    pixels = masonry(width, height, seed)
    xs, ys = numpy.meshgrid(numpy.arange(width) / width, numpy.arange(height) / height)
    lamp = numpy.exp(-((xs - 0.86) ** 2 / 0.16 + (ys - 0.34) ** 2 / 0.2))[:, :, None]
    light = 0.3 + lamp * numpy.array([1.35, 1.06, 0.72])
    return solid(Image.fromarray(numpy.clip(pixels * light, 0, 255).astype(numpy.uint8)))


def add_gate(canvas, x, foot):
    """Planks and iron in a pointed arch of stone."""

    def arch(half, top):
        return (
            f"M {x - half} {foot} L {x - half} {top + 130} C {x - half} {top + 60} {x - 30} {top + 20} {x} {top} "
            f"C {x + 30} {top + 20} {x + half} {top + 60} {x + half} {top + 130} L {x + half} {foot} Z"
        )

    canvas.path(arch(122, foot - 330)).fill(["#9A8F80", "#5E554A"], keep=True).stroke("#14100C", 5)
    for side in (-1, 1):  # its stones
        for down in range(30, 200, 42):
            canvas.points([(x + side * 94, foot - down), (x + side * 122, foot - down)], close=False).stroke("#2A231C", 3)
        for turn in (0.15, 0.5, 0.85):
            across, up = math.cos(turn * math.pi / 2), math.sin(turn * math.pi / 2)
            canvas.points([(x + side * 88 * across, foot - 196 - 92 * up), (x + side * 118 * across, foot - 204 - 116 * up)], close=False).stroke("#2A231C", 3)
    canvas.path(arch(94, foot - 296)).fill(["#7A4E28", "#4A2C14"], keep=True).stroke("#14100C", 5)
    for part in range(-2, 3):
        top = foot - 268 + abs(part) * 34
        canvas.points([(x + part * 32 - 1.5, top), (x + part * 32 + 1.5, top), (x + part * 32 + 1.5, foot), (x + part * 32 - 1.5, foot)]).fill("#1E1208")
    for down in (60, 150):
        canvas.points([(x - 92, foot - down - 18), (x + 92, foot - down - 18), (x + 92, foot - down), (x - 92, foot - down)])
        canvas.fill(["#7C8688", "#3E484A"], keep=True).stroke("#14100C", 2.5)
        for part in range(-5, 6, 2):
            canvas.ellipse(x + part * 16, foot - down - 9, 4, 4).fill("#C4CCCC")
    canvas.points([(x - 8, foot - 180), (x + 8, foot - 180), (x + 8, foot - 30), (x - 8, foot - 30)]).fill(["#8A9496", "#48524F"], keep=True).stroke("#14100C", 2)


def add_hearth(canvas, x, foot):
    """An open fire's place below an arch of hewn stones."""

    def arch(half, high):
        top, bow = foot - high, half * 0.5523
        return (
            f"M {x - half} {foot} L {x - half} {top + half} C {x - half} {top + half - bow} {x - bow} {top} {x} {top} "
            f"C {x + bow} {top} {x + half} {top + half - bow} {x + half} {top + half} L {x + half} {foot} Z"
        )

    canvas.path(arch(128, 214)).fill(["#B4A998", "#7C7266"], keep=True).stroke("#14100C", 4)
    middle = foot - 81  # of both half circles
    for number in range(1, 13):
        angle = math.pi * number / 13
        ends = [(x - far * math.cos(angle), middle - far * math.sin(angle)) for far in (94, 130)]
        canvas.points(ends, close=False).stroke("#2A231C", 3)
    for side in (-1, 1):
        for down in (0, 40):
            canvas.points([(x + side * 94, middle + down), (x + side * 128, middle + down)], close=False).stroke("#2A231C", 3)
    canvas.path(arch(94, 170)).fill(["#1A0C08", "#E0701E"], keep=True).stroke("#14100C", 4)


def rough_light(width, height):
    return (0.74 + 0.5 * images.noise(width, height, 7, 4))[:, :, None]


def add_banner(canvas, x, top, cloth=("#3F74C8", "#274C92", "#162C5C")):
    wide, long = 46, 230
    canvas.points([(x - wide, top), (x + wide, top), (x + wide, top + long), (x, top + long + 44), (x - wide, top + long)])
    canvas.fill(list(cloth), keep=True).stroke("#10141E", 3)
    for part in (-0.6, 0.1, 0.66):  # folds
        canvas.points([(x + wide * part, top), (x + wide * part + 9, top), (x + wide * part + 5, top + long), (x + wide * part - 2, top + long)]).fill("#0A1430", 0.35)
    canvas.points([(x, top + 66), (x + 26, top + 108), (x, top + 150), (x - 26, top + 108)]).fill(["#FFE2A0", "#C8963E"])
    canvas.points([(x, top + 86), (x + 13, top + 108), (x, top + 130), (x - 13, top + 108)]).fill(cloth[1])
    canvas.points([(x - wide - 10, top - 7), (x + wide + 10, top - 7), (x + wide + 10, top + 5), (x - wide - 10, top + 5)]).fill(["#F0C46A", "#8E5E20"])


@recipe
def workshop(things, width=640, height=380, floor=150, fire=(320, 130), reach=1.0, gate=False, hearth=None):
    """Below the vault: a place on its floor, lit by one fire. `things` are [file, x, y, scale]. The `gate` stands shut between banners,
    a `hearth` open, its middle so far from the left."""
    wall = Image.fromarray(cellar(width, floor + 30).pixels, "RGBa").convert("RGBA")
    if gate or hearth:
        canvas = Canvas(width, floor + 30)
        if gate:
            add_gate(canvas, width / 2, floor + 30)
            for x in (width / 2 - 210, width / 2 + 210):
                add_banner(canvas, x, 96)
        else:
            add_hearth(canvas, hearth, floor + 30)
        wall.alpha_composite(Image.fromarray(canvas.pixels(), "RGBa").convert("RGBA"))
        wall = Image.fromarray(numpy.clip(numpy.array(wall.convert("RGB")) * rough_light(width, floor + 30), 0, 255).astype(numpy.uint8))
    ground = images.ground("interior/stone-regular", ("", "2", "3", "4"), width, height, 1.6, 3, 0.3)
    ground.paste(wall.convert("RGB").crop((0, 30, width, floor + 30)), (0, 0))
    foot = numpy.clip((numpy.arange(height) - floor) / 46, 0, 1)  # the wall's own shadow
    shadow = numpy.where(numpy.arange(height) < floor, 1, 0.35 + 0.65 * foot**0.6)[:, None, None]
    ground = Image.fromarray((numpy.array(ground) * shadow).astype(numpy.uint8))
    stage = Stage(ground)
    for name, x, y, scale in things:
        stage.stand(name, x, y, scale, 20, "blue" if name.startswith("units") else None)
    pixels = numpy.array((yield from stage.compose()).convert("RGB")).astype(numpy.float32)
    down, across = numpy.mgrid[0:height, 0:width]
    light = numpy.exp(-(((across - fire[0]) / 210 / reach) ** 2 + ((down - fire[1]) / 120 / reach) ** 2))[:, :, None]
    return solid(Image.fromarray(numpy.clip(pixels * (0.32 + light * numpy.array([1.25, 0.95, 0.68])), 0, 255).astype(numpy.uint8)))


@recipe
def iron_bars(width=640, height=620):
    """Four upright bars with two riveted rails; clear between them."""
    canvas = Canvas(width, height)
    steel = [(0, "#1B2224"), (0.3, "#6E7C7E"), (0.5, "#3A4648"), (1, "#0E1415")]

    def bar(x, y, w, h, across):
        for share, tone in steel:
            if across:
                canvas.points([(x, y + h * share), (x + w, y + h * share), (x + w, y + h), (x, y + h)]).fill(tone)
            else:
                canvas.points([(x + w * share, y), (x + w, y), (x + w, y + h), (x + w * share, y + h)]).fill(tone)

    bars = [width * part for part in (0.18, 0.39, 0.6, 0.81)]
    for x in bars:
        bar(x - 8, 0, 16, height, False)
    for y in (58, height - 60):
        bar(0, y - 7, width, 14, True)
        for x in bars:
            canvas.ellipse(x, y, 8, 8).fill("#141B1C")
            canvas.ellipse(x - 1, y - 1, 5, 5).fill("#7E8C8E")
    return Picture(canvas.pixels(), (0, 80, 0, 80))  # the bars grow with the cell, the rivets stay round
