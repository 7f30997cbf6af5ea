"""Places in the evening: the land behind, a wall or what stands in its stead, ground for those who work there, and the light of their fires."""

import random

import numpy
from PIL import Image, ImageChops, ImageDraw

from . import castle, forms, images
from .recipe import recipe
from .scenes import GREEN, Stage, ragged, solid

WIDTH, HEIGHT = 640, 1280  # by which places are described
BESIDE = 100  # on each side more, for low scenes, which show it all smaller
SIZE = WIDTH + 2 * BESIDE, HEIGHT
LANDSCAPE = 532  # how far down one sees the mountains, before the trees
WALL = 690  # the foot of its nearest towers
PATTERN = 238  # after so much a wall looks the same again
WATER = 540, 600  # before a quay
SHINES = 930  # above this line: below it grow flowers
EDGES = (  # what low scenes show beside it
    ("terrain/forest/mixed-summer-small", -62, 742, 2.0), ("terrain/forest/deciduous-summer-small", 706, 742, 2.0),
    ("terrain/forest/pine-small", -70, 880, 2.1), ("terrain/forest/mixed-summer-small", 708, 880, 2.1),
)  # fmt: skip
TREES = (
    "pine2", "deciduous-summer", "pine", "mixed-summer", "pine3", "deciduous-summer4",
    "mixed-summer2", "deciduous-summer2", "pine4", "mixed-summer", "deciduous-summer3", "pine",
)  # fmt: skip
GROUNDS = {  # how many pictures there are, how large they lie there, and how even
    "flat/road": (4, 2.5, 0.3), "flat/road-clean": (3, 2.5, 0.3), "flat/dirt": (5, 2.5, 0.4), "flat/dirt-dark": (7, 2.5, 0.4),
    "interior/stone-ancient": (6, 2.2, 0.35),
}  # fmt: skip
GRASS = {"green": 8, "semi-dry": 6, "dry": 6}

NIGHT = numpy.array([0.66, 0.76, 0.98], numpy.float32)  # cool rather than dark, or a yard's edge is lost
FIRE = numpy.array([0.95, 0.64, 0.28], numpy.float32)
BRIGHTEST = 1.05  # or the ground outshines the flames
SUN, LAST_SUN = (420, 120, 0.7, 460, 240), numpy.array([0.95, 0.42, 0.18], numpy.float32)
OF_A_HOUSE = ((320, 796, 1.25, 230, 130), (176, 764, 0.35, 90, 60), (470, 764, 0.35, 90, 60))


@recipe
def quarter(
    things, neighbours=(), fires=OF_A_HOUSE, ground=None, grass="green", behind="mountains-04", shift=0.5, wall=True, area=None, corner=0, clear=False
):
    """`things` and the `neighbours` at the edges are [file, x, y, scale, {options}], from the upper left: `foot` draws one later, so
    that it lies on another, `cloth` dyes a flag, people are of the `team` "blue". A fire is [x, y, strength, width, height].

    The `wall` is that of a people; without one it is a yard in a meadow. With "open" it is paved up to the woods, with "water" there is a
    quay. `shift` chooses the part of the land `behind`, and of wall and woods. `area` is what is cut out, [left, top, width, height], with its
    upper corners rounded by `corner`; `clear` leaves only what the fires light.
    """
    wall = "human" if wall is True else wall
    woods = 456 if wall == "water" else 512
    stage = Stage(landscape(behind, shift))
    images.lay(stage.image, floor(ground or ("flat/road" if wall else "flat/dirt"), grass, wall, woods), 0, 0)
    if wall == "water":
        images.lay(stage.image, river(), 0, 0)
    moved = round(shift * PATTERN)
    for i in range(-2, len(TREES) + 6):
        stage.stand("terrain/forest/" + TREES[i % len(TREES)], i * 58 - moved, woods + (i * 5 % 3 - 1) * 8, 1.9, -100, light=0.82)
    if wall in castle.STYLES:
        add_wall(stage, wall, moved)
    for name, x, y, scale in neighbours:
        name = "terrain/village/" + name
        stage.stand(name + "-night" if images.exists(name + "-night") else name, x, y, scale, light=0.85)
    add_corners(stage, shift)
    for name, x, y, scale in EDGES:
        stage.stand(name, x, y, scale)
    for name, x, y, scale, *options in things:
        put(stage, name, x, y, scale, **(options[0] if options else {}))
    stage.things = [(foot, picture, scale, x + BESIDE, *rest) for foot, picture, scale, x, *rest in stage.things]
    image = lit((yield from stage.compose()), fires)
    if clear:
        image.putalpha(Image.fromarray((numpy.clip(1.6 * numpy.sqrt(glow(fires)) - 0.3, 0, 1) * 255).astype(numpy.uint8)))
    if area:
        left, top, width, height = area
        image = image.crop((left + BESIDE, top, left + BESIDE + width, top + height))
    return solid(rounded(image, corner) if corner else image)


def put(stage, name, x, y, scale, foot=20, cloth=None, team="blue"):
    picture, is_person = forms.load(name), name.startswith("units")
    if cloth:
        picture = images.dye_cloth(picture, cloth)
    if is_person:
        picture = images.recolour(picture, team)
        picture = picture.transpose(Image.FLIP_LEFT_RIGHT) if x > WIDTH / 2 else picture  # they look at what is in their midst
    stage.things.append((y + foot, picture, scale, x, y, 1))


def landscape(behind, shift):
    story = images.load("story/landscape-" + behind + ".jpg").convert("RGB")
    scale = max(LANDSCAPE * 1.3 / story.height, SIZE[0] / story.width)
    story = story.resize((round(story.width * scale), round(story.height * scale)), Image.LANCZOS)
    left = round((story.width - SIZE[0]) * shift)
    image = Image.new("RGB", SIZE)
    image.paste(story.crop((left, 0, left + SIZE[0], LANDSCAPE)))
    return image


def texture(stem, count, scale, seed, flat):
    return images.ground(stem, GREEN[:count], *SIZE, scale, seed, flat)


def floor(ground, grass, wall, top):
    """Paved from wood to wood, or a trodden yard in a meadow; one leaves by a road below."""
    begins = WATER[1] if wall == "water" else 540
    count, scale, flat = GROUNDS[ground]
    area = Image.new("L", SIZE)
    pen = ImageDraw.Draw(area)

    def beside(points):
        return [(x + BESIDE, y) for x, y in points]

    if wall:
        pen.polygon(beside([(-180, begins), (820, begins), (820, 860), (450, 1030), (450, 1400), (190, 1400), (190, 1030), (-180, 860)]), fill=255)
    else:
        pen.ellipse(beside([(120, 635), (560, 885)]), fill=255)
        pen.polygon(beside([(255, 800), (425, 800), (405, 1400), (235, 1400)]), fill=255)
    meadow = texture("grass/" + grass, GRASS[grass], 2.4, 2, 0.5)
    land = Image.composite(texture(ground, count, scale, 3, flat), meadow, ragged(area, 26, 44, 5, 7, 2))
    down = numpy.clip((numpy.arange(HEIGHT) - top) / 40, 0, 1)[:, None] * numpy.ones((1, SIZE[0]))
    return images.with_alpha(land, Image.fromarray((down * 255).astype(numpy.uint8)))


def river():
    """Between the woods and a quay."""
    image, (top, near) = Image.new("RGBA", SIZE), WATER
    far = top + (images.noise(SIZE[0], 1, 70, 4)[0] - 0.5) * 22
    down = numpy.arange(HEIGHT)[:, None]
    water, earth = images.tiled("terrain/water/ocean01", *SIZE, 0.1), Image.new("RGB", SIZE, (52, 44, 34))
    for picture, edge in ((earth, far - 4), (water, far)):
        wet = numpy.clip(down - edge + 0.5, 0, 1) * (down < near)
        image.alpha_composite(images.with_alpha(picture, Image.fromarray((wet * 255).astype(numpy.uint8))))
    images.lay(image, quay(), 0, near - 4)
    return image


def quay(high=30, shadow=8):
    """A row of hewn stones, no two alike, and the shadow at their foot."""
    choose, width = random.Random(8), SIZE[0]
    pixels = numpy.zeros((high + shadow, width, 4), numpy.float32)
    pixels[high:, :, 3] = numpy.linspace(150, 20, shadow)[:, None]
    grain, x = images.noise(width, high, 7, 3), 0
    while x < width:
        long, above, tone = choose.randint(38, 66), choose.randint(0, 3), choose.uniform(118, 150)
        down, across = numpy.mgrid[above:high, 0 : min(long, width - x)]
        edge = numpy.minimum(numpy.minimum(across, long - 1 - across), numpy.minimum(down - above, high - 1 - down))
        light = numpy.where(down < above + 11, 1.22, 0.88) * (0.82 + 0.36 * grain[above:, x : x + long]) * numpy.clip(0.4 + edge * 0.3, 0, 1)
        pixels[above:high, x : x + long, :3] = (light * tone)[:, :, None] * numpy.array([1, 0.98, 0.93])
        pixels[above:high, x : x + long, 3] = 255
        x += long
    return Image.fromarray(pixels.clip(0, 255).astype(numpy.uint8))


def add_wall(stage, people, moved):
    scale = 2.2
    for point, name, corner in castle.pieces({(column, row): "C" for column in range(12) for row in range(5)}, people):
        if point[1] <= 50:
            wide, high = images.load(name).size
            x, y = -328 - moved + (corner[0] + wide / 2) * scale, WALL - 150 + (corner[1] + high / 2) * scale
            stage.stand(name, x, y, scale, WALL - 150 + point[1] * scale - 6 - y, light=0.9)


def add_corners(stage, shift):
    """What grows below, left and right of the road."""
    choose = random.Random(round(shift * 20))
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


def glow(fires):
    """How bright the fires make each place."""
    down, across = numpy.mgrid[0:HEIGHT, -BESIDE : WIDTH + BESIDE].astype(numpy.float32)
    return sum(strength * numpy.exp(-(((across - x) / width) ** 2) - ((down - y) / height) ** 2) for x, y, strength, width, height in fires)


def lit(image, fires):
    """Night, the last of the sun on the mountains, and the fires. What shines by itself keeps its colours."""
    pixels = numpy.array(image.convert("RGB")).astype(numpy.float32)
    light = NIGHT + FIRE * numpy.minimum(glow(fires), BRIGHTEST)[:, :, None] + LAST_SUN * glow([SUN])[:, :, None]
    red, green, blue = (pixels[:, :, i] for i in range(3))
    shines = numpy.clip((red - blue - 110) / 40 + 0.5, 0, 1) * numpy.clip((green - 100) / 40 + 0.5, 0, 1)
    shines[SHINES:] = 0
    light += (numpy.maximum(light, 1) - light) * shines[:, :, None]
    return Image.fromarray(numpy.clip(pixels * light, 0, 255).astype(numpy.uint8))


def rounded(image, corner):
    """Its upper corners, as a window has them."""
    shape = Image.new("L", (image.width * 4, image.height * 4 + corner * 8))
    ImageDraw.Draw(shape).rounded_rectangle((0, 0, shape.width - 1, shape.height - 1), corner * 4, fill=255)
    shape = shape.crop((0, 0, image.width * 4, image.height * 4)).resize(image.size, Image.BOX)
    return images.with_alpha(image, ImageChops.darker(shape, image.convert("RGBA").getchannel("A")))
