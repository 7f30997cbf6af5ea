"""Large composed pictures: the city's ground, the yard of the upgrade screen."""

import random

import numpy
from PIL import Image, ImageChops, ImageDraw, ImageEnhance, ImageFilter

from . import castle, images
from .recipe import Picture, premultiplied, recipe

SLOW = {"dusk_land", "dusk_heroes", "city_ground", "city_distance", "city_floor", "yard", "battlefield", "chapter", "duel", "court", "throne_hall", "hearth", "quarter"}
NEEDS_PACKAGE = SLOW | {"settlement", "mountain", "town", "meadow", "sea", "backdrop", "banner", "vista"}

GREEN = ("", "2", "3", "4", "5", "6", "7", "8")


class Stage:
    """Ground with things standing on it, drawn from back to front."""

    def __init__(self, ground):
        self.image = ground.convert("RGBA")
        self.things = []

    def stand(self, name, x, y, scale=1.5, foot=18, team=None, mirror=False, light=1.0):
        """`x y` is the middle of the picture; it stands `foot` below that."""
        picture = images.load(name)
        if team:
            picture = images.recolour(picture, team)
        if mirror:
            picture = picture.transpose(Image.FLIP_LEFT_RIGHT)
        self.things.append((y + foot, picture, scale, x, y, light))

    def compose(self):
        grown = yield [(picture, scale) for _, picture, scale, *_ in self.things]
        for (_, _, _, x, y, light), picture in sorted(zip(self.things, grown), key=lambda pair: pair[0][0]):
            if light != 1:
                picture = images.shade(picture, light)
            images.lay(self.image, picture, x - picture.width / 2, y - picture.height / 2)
        return self.image


def smooth_line(points, steps=12):
    """Many points on a soft curve through a few."""
    ends = [points[0], *points, points[-1]]
    line = []
    for a, b, c, d in zip(ends, ends[1:], ends[2:], ends[3:]):
        for step in range(steps + 1):
            t = step / steps
            line.append(
                tuple(
                    0.5
                    * (
                        2 * b[i]
                        + (c[i] - a[i]) * t
                        + (2 * a[i] - 5 * b[i] + 4 * c[i] - d[i]) * t * t
                        + (3 * b[i] - a[i] - 3 * c[i] + d[i]) * t**3
                    )
                    for i in (0, 1)
                )
            )
    return line


def road_mask(size, roads):
    mask = Image.new("L", size)
    pen = ImageDraw.Draw(mask)
    for width, points in roads:
        for x, y in smooth_line(points):
            pen.ellipse((x - width / 2, y - width / 2, x + width / 2, y + width / 2), fill=255)
    return mask


def ragged(mask, blur, cell, seed, sharpness=9, soft=1.5):
    """The same area with an edge as nature would leave it."""
    values = numpy.array(mask.filter(ImageFilter.GaussianBlur(blur))).astype(numpy.float32) / 255
    rough = values + (images.noise(*mask.size, cell, seed) - 0.5) * 0.75 - 0.5
    return images.mask(rough, sharpness).filter(ImageFilter.GaussianBlur(soft))


def add_water(base, shape, sand, light=1.25):
    """A lake with sandy shore, shallow edge and foam."""
    blurred = numpy.array(shape.filter(ImageFilter.GaussianBlur(16))).astype(numpy.float32) / 255
    depth = blurred + (images.noise(*base.size, 60, 21) - 0.5) * 0.6 - 0.5
    water = images.tiled("terrain/water/ocean01", *base.size, 0.1)

    def zone(shift, soft):
        return images.mask(depth + shift, 14).filter(ImageFilter.GaussianBlur(soft))

    base = Image.composite(sand, base, zone(0.17, 2))
    base = Image.composite(ImageEnhance.Brightness(water).enhance(light), base, zone(0, 1))
    base = Image.composite(water, base, zone(-0.28, 10))
    foam = (
        ImageChops.subtract(zone(0, 0.8), zone(-0.05, 0.8))
        .filter(ImageFilter.GaussianBlur(1.2))
        .point(lambda v: v * 6 // 10)
    )
    return Image.composite(Image.new("RGB", base.size, (226, 240, 236)), base, foam)


def sunlight(image):
    """Warm from the upper right, cool towards the lower left."""
    height, width = image.height, image.width
    down, across = numpy.mgrid[0:height, 0:width].astype(numpy.float32)
    light = numpy.clip(across / width * 0.55 + (1 - down / height) * 0.45, 0, 1)
    pixels = numpy.array(image.convert("RGB")).astype(numpy.float32) * (0.93 + 0.16 * light)[:, :, None]
    pixels[:, :, 0] *= 1 + 0.03 * light
    pixels[:, :, 2] *= 1.03 - 0.05 * light
    return Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8))


def solid(image):
    return Picture(premultiplied(image))


# The city: hexagons of 1.5 times their size, the castle's middle one at (640, 832).
CITY_SIZE = (1280, 1920)
CITY_SCALE = 1.5
CITY_CORNER = (343, 400)
CASTLE = (3, 3)


def steps_between(a, b):
    """Distance on the field of hexagons."""
    (ax, ay), (bx, by) = ((c, r - (c - (c & 1)) // 2) for c, r in (a, b))
    return max(abs(ax - bx), abs(ay - by), abs(ax - bx + ay - by))


def city_kinds():
    tiles = [(column, row) for column in range(0, 7) for row in range(-1, 8)]
    return {
        tile: "K" if steps_between(tile, CASTLE) <= 1 else "C" for tile in tiles if steps_between(tile, CASTLE) <= 3
    }


def city_point(x, y):
    return CITY_CORNER[0] + x * CITY_SCALE, CITY_CORNER[1] + y * CITY_SCALE


def stands_before_buildings(point):
    """Wall pieces that hide what stands behind them are figures of their own; the rest is painted on the ground."""
    return city_point(*point)[1] > 832


OUTER_FIELDS = [
    (112, 1260),
    (228, 1260),
    (582, 1350),
    (698, 1350),
    (582, 1450),
    (698, 1450),
    (172, 1560),
    (288, 1560),
    (172, 1660),
    (288, 1660),
    (1042, 1290),
    (1158, 1290),
    (1042, 1390),
    (1158, 1390),
    (982, 1630),
    (1098, 1630),
    (982, 1730),
    (1098, 1730),
]


HORIZON = 372  # where the city's ground begins; before it lies the land behind


def fading_ground(image):
    """The ground with an edge of grass, over which one looks far."""
    width, height = image.size
    edge = HORIZON + (images.noise(width, 1, 180, 9) - 0.5) * 60
    down = numpy.arange(height)[:, None] + (images.noise(width, height, 12, 3) - 0.5) * 22
    return images.with_alpha(image, Image.fromarray((numpy.clip((down - edge) / 26 + 0.5, 0, 1) * 255).astype(numpy.uint8)))


@recipe
def city_distance(width=1280, height=460):
    """The land behind the city: snow on far mountains, and what lies between them and the walls."""
    story = images.load("story/landscape-battlefield_nohumans.jpg").convert("RGB")
    shown = story.crop((0, 0, round(story.width * 0.74), round(story.height * 0.52))).resize((width, 300), Image.LANCZOS)
    top = HORIZON - 246  # so that the mountains' feet stand behind the edge
    image = Image.new("RGB", (width, height), (172, 204, 234))
    clouds = Image.linear_gradient("L").resize(shown.size).point(lambda v: min(255, v * 4))
    image.paste(shown, (0, top), clouds)
    below = top + shown.height
    image.paste(shown.crop((0, shown.height - 2, width, shown.height)).resize((width, height - below)), (0, below))
    haze = numpy.clip((numpy.arange(height) / HORIZON - 0.4) * 0.4, 0, 0.22)[:, None, None]
    pixels = numpy.array(image).astype(numpy.float32) * 0.95 * (1 - haze) + numpy.array([176, 200, 200]) * haze
    # Their feet are green hills, and the last of them is wooded: the meadow before it doesn't end at a line.
    down = numpy.arange(height)[:, None] + (images.noise(width, height, 150, 4) - 0.5) * 90
    green = (numpy.clip((down - HORIZON + 130) / 110, 0, 1) * 0.8)[:, :, None]
    hills = numpy.array([98, 130, 76]) * (0.85 + 0.3 * images.noise(width, height, 60, 7))[:, :, None]
    land = Image.fromarray((pixels * (1 - green) + hills * green).astype(numpy.uint8)).convert("RGBA")
    choose, woods = random.Random(5), images.noise(width, 1, 210, 6)[0]
    pine = images.resize(images.load("terrain/forest/pine-small"), 92, 92)
    for row in range(6):
        hazy = images.shade(pine, 1.1, 0.8, (150 + 14 * row, 190 + 9 * row, 176 - 6 * row))
        for x in range(-60, width, 11):
            if woods[min(max(x + 46, 0), width - 1)] * 9 > 6.5 - row:  # in valleys the meadows go on
                images.lay(land, hazy, x + choose.uniform(0, 11), HORIZON - 100 + row * 10 + choose.uniform(-4, 4))
    return solid(land)


@recipe
def city_ground():
    size = CITY_SIZE
    grass = images.ground("grass/green", GREEN, *size, 1.25, 2, 0.5)
    drier = images.ground("grass/semi-dry", GREEN[:6], *size, 1.25, 5, 0.5)
    base = Image.composite(drier, grass, images.mask(images.noise(*size, 170, 8) - 0.53, 4, 0.78))
    dirt = images.ground("flat/dirt", GREEN[:5], *size, 1.25, 3, 0.35)
    sand = images.ground("flat/desert-road", GREEN[:3], *size, 1.25, 4, 0.6)

    shore = [(400, 1980), (436, 1850), (404, 1782), (460, 1712), (552, 1704), (604, 1650), (694, 1642), (744, 1690), (812, 1694), (866, 1768), (836, 1850)]
    lake = images.polygon_mask(size, [*shore, (880, 1980)])
    pond = images.polygon_mask(size, [(-60, 1360), (30, 1370), (70, 1420), (60, 1490), (-60, 1520)])
    base = add_water(base, ImageChops.lighter(lake, pond), sand)

    roads = [
        (30, [(640, 1230), (642, 1290), (636, 1400), (640, 1500), (604, 1590), (628, 1656)]),
        (24, [(640, 1292), (520, 1300), (400, 1290), (280, 1320), (170, 1322), (60, 1310)]),
        (24, [(640, 1292), (770, 1310), (900, 1330), (1000, 1345), (1100, 1342), (1230, 1330)]),
        (22, [(400, 1292), (330, 1400), (240, 1490), (232, 1610), (230, 1720)]),
        (22, [(900, 1330), (960, 1440), (1040, 1560), (1042, 1680), (1040, 1790)]),
    ]
    base = Image.composite(dirt, base, ragged(road_mask(size, roads), 5, 14, 4).point(lambda v: v * 9 // 10))
    yards = Image.new("L", size)
    pen = ImageDraw.Draw(yards)
    for x, y in OUTER_FIELDS:
        pen.ellipse((x - 52, y - 22, x + 52, y + 34), fill=200)
    base = Image.composite(dirt, base, ragged(yards, 9, 16, 6, 5, 3).point(lambda v: v * 6 // 10))

    stage = Stage(fading_ground(base))
    plant_trees(stage)
    stage.things = [thing for thing in stage.things if thing[0] > HORIZON + 20]
    image = yield from stage.compose()
    return solid(images.with_alpha(sunlight(image), image.getchannel("A")))


FLOOR_AREA = (313, 280, 1033, 1360)


# What grows on the places in the city, between its streets.
GARDENS = {"orc": "grass/dry", "dwarf": "grass/semi-dry", "academy": "grass/semi-dry", "undead": "grass/dry"}
SQUARES = {(640, 508), (640, 1156), (397, 886), (883, 886), (478, 1048), (802, 1048)}  # boards, statue and gate stand on stone

def paving(name, tiles, seed=4):
    """Stone on these hexagons, its edge worn. Some kinds have several stones."""
    choose = random.Random(seed)
    stones = [name + end for end in GREEN[:4] if images.exists(name + end)] if images.exists(name + "2") else [name]
    floor = Image.new("RGBA", (480, 720))
    for column in range(-1, 8):
        for row in range(-2, 9):
            x, y = images.hexagon_place(column, row)
            images.lay(floor, images.load(choose.choice(stones)), x + 20, y + 80)
    covered = Image.new("L", floor.size)
    for tile in tiles:
        x, y = images.hexagon_place(*tile)
        covered.paste(255, (x + 20, y + 80), images.load(name).getchannel("A"))
    return floor, covered


@recipe
def city_floor(people="human"):
    """The city's own ground in its people's stone, with the walls that nothing can stand behind."""
    stage = Stage(Image.new("RGBA", CITY_SIZE))
    kinds = city_kinds()
    keep_floor, castle_floor = castle.STYLES[people][3:]
    floor, city = paving(f"terrain/{castle_floor}", kinds)
    court, inner = paving(f"terrain/{keep_floor}", [tile for tile, kind in kinds.items() if kind == "K"])
    floor = Image.composite(court, floor, ragged(inner, 4, 8, 3, 8, 1))
    floor = images.resize(floor, floor.width * CITY_SCALE, floor.height * CITY_SCALE)
    floor = Image.blend(floor.convert("RGB"), Image.new("RGB", floor.size, (138, 122, 98)), 0.32)
    floor = Image.composite(garden_ground(people, floor.size), floor, gardens(kinds, floor.size))
    floor = images.with_alpha(floor, city.resize(floor.size, Image.LANCZOS))
    images.lay(stage.image, floor, *city_point(-20, -80))
    for _, name, (x, y), order in city_walls(people, front=False):
        stage.stand(name, x, y, CITY_SCALE, order - y)
    image = yield from stage.compose()
    return solid(images.with_alpha(sunlight(image), image.getchannel("A")).crop(FLOOR_AREA))


def garden_ground(people, size):
    stem = GARDENS.get(people, "grass/green")
    grass = images.ground(stem, GREEN[:6], *size, 1.25, 2, 0.5)
    drier = images.ground("grass/semi-dry", GREEN[:6], *size, 1.25, 5, 0.5)
    return Image.composite(drier, grass, images.mask(images.noise(*size, 60, 8) - 0.5, 4, 0.8))


def gardens(kinds, size):
    """Grass round the middle of every place, so that the cobbles between them become streets."""
    mask = Image.new("L", size)
    pen = ImageDraw.Draw(mask)
    left, top = city_point(-20, -80)
    for tile, kind in kinds.items():
        corner = images.hexagon_place(*tile)
        x, y = city_point(corner[0] + 36, corner[1] + 36)
        if kind == "C" and (x, y) not in SQUARES:
            pen.ellipse((x - left - 50, y - top - 26, x - left + 50, y - top + 40), fill=255)
    return ragged(mask, 7, 12, 6, 5, 2).point(lambda v: v * 85 // 100)


def city_walls(people, front):
    """(picture name, file, middle, order) of the wall's pieces: those that stand before buildings, or those behind. The castle has its own."""
    for point, file, corner in castle.pieces(dict.fromkeys(city_kinds(), "C"), people):
        if front != stands_before_buildings(point):
            continue
        picture = images.load(file)
        middle = city_point(corner[0] + picture.width / 2, corner[1] + picture.height / 2)
        name = f"wall_{people}_" + file.removeprefix("terrain/castle/").replace("/", "_").replace("-", "_")
        yield name, file, middle, city_point(*point)[1]


def plant_trees(stage):
    """Forests along the edges and between the fields, never where a building may stand."""
    choose = random.Random(12)
    pines, leaves = ["pine", "pine2", "pine3", "pine4"], [
        "deciduous-summer",
        "deciduous-summer2",
        "deciduous-summer3",
        "deciduous-summer4",
    ]
    mixed = ["mixed-summer", "mixed-summer2"]
    woods = [
        (70, 120, 190, 150, 10, pines),
        (300, 60, 220, 80, 7, pines + mixed),
        (520, 90, 180, 110, 6, mixed),
        (760, 60, 260, 90, 8, leaves),
        (1060, 110, 260, 170, 11, leaves + mixed),
        (1200, 380, 130, 260, 9, leaves),
        (90, 420, 170, 300, 13, pines),
        (130, 780, 190, 260, 11, pines),
        (60, 1060, 130, 190, 7, pines),
        (1130, 760, 180, 240, 9, leaves),
        (1210, 1060, 120, 220, 7, leaves + mixed),
        (1000, 1130, 90, 60, 2, mixed),
        (270, 1120, 100, 70, 3, pines),
        (420, 1430, 110, 110, 4, leaves),
        (850, 1470, 110, 120, 4, leaves),
        (60, 1780, 150, 190, 8, pines),
        (300, 1850, 190, 110, 6, pines + mixed),
        (970, 1870, 150, 70, 4, leaves),
        (1220, 1530, 100, 180, 6, leaves),
        (1220, 1800, 100, 200, 6, leaves + mixed),
        (420, 1590, 90, 70, 2, mixed),
        (840, 1600, 70, 60, 2, leaves),
        (350, 300, 90, 60, 3, pines),
        (945, 215, 120, 60, 4, leaves),
        (290, 620, 50, 120, 3, pines),
        (285, 900, 50, 130, 4, pines + mixed),
        (1000, 560, 50, 130, 4, leaves),
        (1000, 920, 50, 110, 3, leaves + mixed),
        (395, 478, 60, 30, 2, pines),
        (885, 474, 60, 30, 2, mixed),
        (405, 1185, 60, 30, 2, mixed),
        (880, 1180, 60, 30, 2, leaves),
    ]
    for x, y, wide, high, count, kinds in woods:
        for _ in range(count):
            tree_x, tree_y = x + choose.uniform(-0.5, 0.5) * wide, y + choose.uniform(-0.5, 0.5) * high
            if all(abs(tree_x - fx) > 95 or abs(tree_y - fy) > 80 for fx, fy in OUTER_FIELDS):
                stage.stand(
                    "terrain/forest/" + choose.choice(kinds), tree_x, tree_y, choose.choice((1.15, 1.25, 1.35)), 22
                )
    strew_meadows(stage, choose, woods)
    for name, x, y, scale in (
        ("scenery/rock2", 905, 1250, 1.2),
        ("scenery/rock4", 370, 1230, 1.0),
        ("scenery/rock1", 120, 1440, 1.1),
        ("scenery/monolith1", 1180, 1480, 1.2),
        ("scenery/well", 770, 1265, 1.1),
        ("items/straw-bale1", 500, 1255, 1.1),
        ("scenery/signpost", 690, 1262, 1.1),
        ("units/transport/boat", 560, 1800, 1.4),
    ):
        stage.stand(name, x, y, scale, 12, "blue" if name.startswith("units") else None)


def strew_meadows(stage, choose, woods):
    """Flowers and stones wherever the grass is open."""
    small = ("flowers-mixed-small", "flowers-mixed-small2", "flowers-mixed", "flowers-mixed3", "stones-small", "stones-small4", "stones-small7")
    for _ in range(150):
        x, y = choose.uniform(20, CITY_SIZE[0] - 20), choose.uniform(20, CITY_SIZE[1] - 20)
        in_city = abs(x - 640) < 330 and abs(y - 832) < 420
        in_lake = y > 1620 and 380 < x < 900
        in_pond = x < 100 and 1340 < y < 1530
        on_road = 1270 < y < 1360 or abs(x - 640) < 30 and y > 1230
        in_wood = any(abs(x - wx) < wide / 2 + 30 and abs(y - wy) < high / 2 + 30 for wx, wy, wide, high, *_ in woods)
        on_field = any(abs(x - fx) < 80 and abs(y - fy) < 60 for fx, fy in OUTER_FIELDS)
        if not (in_city or in_lake or in_pond or on_road or in_wood or on_field):
            stage.stand("terrain/embellishments/" + choose.choice(small), x, y, choose.choice((1.1, 1.25)), -30)
    for name, x, y in (("water-lilies-small", 470, 1760), ("water-lilies-small", 800, 1800), ("water-lilies-small", 30, 1470)):
        stage.stand("terrain/embellishments/" + name, x, y, 1.2, -30)


@recipe
def yard(things):
    """Where a building stands on its own screen: cobbles before a piece of the city wall. `things` are those of its trade,
    each as [file, x, y, scale], beside the 220 in the middle that the building covers."""
    width, height = 640, 300
    grass = images.ground("grass/green", GREEN, width, height, 1.9, 2, 0.5)
    cobbles = images.ground("flat/road", GREEN[:4], width, height, 2.0, 3, 0.3)
    court = images.polygon_mask((width, height), [(-60, 70), (700, 70), (700, 400), (-60, 400)])
    stage = Stage(Image.composite(cobbles, grass, ragged(court, 8.5, 30, 5)))
    for x, y, name in (
        (20, 20, "pine2"),
        (95, 0, "pine"),
        (570, 10, "deciduous-summer2"),
        (640, 60, "deciduous-summer"),
        (180, 0, "pine3"),
        (280, -6, "mixed-summer"),
        (380, -4, "deciduous-summer4"),
        (480, 0, "mixed-summer2"),
    ):
        stage.stand("terrain/forest/" + name, x, y, 1.6, -40, light=0.85)
    scale = 1.55
    for point, name, corner in castle.pieces({(column, row): "C" for column in range(10) for row in range(5)}):
        if point[1] <= 50:
            wide, high = images.load(name).size
            x, y = -72 + (corner[0] + wide / 2) * scale, 26 + (corner[1] + high / 2) * scale
            stage.stand(name, x, y, scale, point[1] * scale - 6 - y, light=0.9)
    for name, x, y, size in things:
        is_person = name.startswith("units")
        stage.stand(name, x, y, size, 20, "blue" if is_person else None, mirror=is_person and x > 320)
    pixels = numpy.array((yield from stage.compose()).convert("RGB")).astype(numpy.float32)
    down, across = numpy.mgrid[0:height, 0:width]
    pixels *= (1.08 - 0.62 * numpy.clip(((across - 330) / 400) ** 2 + ((down - 150) / 200) ** 2, 0, 1))[:, :, None]
    return solid(Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8)))


@recipe
def mountain(stem, layers=3, scale=1.0):
    """A mountain of the map, its layers laid over one another and its slopes lost in the ground below the ridge."""
    parts = [images.load(f"terrain/mountains/{stem}_{i}") for i in range(1, layers + 1)]
    image = Image.new("RGBA", parts[0].size)
    for part in parts:
        image.alpha_composite(part)
    box = image.getbbox()
    roomy = Image.new("RGBA", (box[2] - box[0] + 24, box[3] - box[1] + 24))
    roomy.paste(image.crop(box), (12, 12))
    (image,) = yield [(roomy, scale)]
    alpha = image.getchannel("A")
    inside = numpy.array(alpha.filter(ImageFilter.MinFilter(9)).filter(ImageFilter.GaussianBlur(11))).astype(numpy.float32) / 255
    slopes = images.mask(inside + (images.noise(*image.size, 14, layers) - 0.5) * 0.5 - 0.7, 2.4)
    solid_pixels = numpy.array(alpha) > 128
    below_ridge = numpy.mgrid[0 : image.height, 0 : image.width][0] - numpy.where(solid_pixels.any(0), solid_pixels.argmax(0), image.height)
    image.putalpha(Image.composite(ImageChops.darker(slopes, alpha), alpha, images.mask(below_ridge / 50 - 0.75, 1.3)))
    return Picture(premultiplied(image), foot=(image.width // 2, image.height - 40))


@recipe
def globe_land(size=88, seed=77):
    """Seas and lands as they pass by on a globe: the left edge goes on from the right one."""
    width = size * 3

    def around(cell, noise_seed):
        values = images.noise(width * 2, size, cell, noise_seed)
        share = numpy.linspace(0, 1, width)[None, :]
        return values[:, :width] * share + values[:, width:] * (1 - share)

    height, forest, hills = around(44, seed), around(16, 5), around(26, 12)
    height = (height - height.mean()) / height.std()
    tones = numpy.zeros((size, width, 3), numpy.float32)
    tones[:] = (20, 74, 104)
    for where, tone in (
        (height > -0.1, (34, 104, 132)),
        (height > 0.1, (206, 184, 128)),
        (height > 0.2, (112, 142, 62)),
        ((height > 0.2) & (forest > 0.52), (62, 106, 48)),
        ((height > 0.9) & (hills > 0.5), (150, 142, 120)),
    ):
        tones[where] = tone
    pole = numpy.abs(numpy.linspace(-1, 1, size))[:, None] + (hills - 0.5) * 0.3
    tones[pole > 0.86] = (232, 240, 240)
    image = Image.fromarray(numpy.clip(tones, 0, 255).astype(numpy.uint8)).filter(ImageFilter.GaussianBlur(0.6))
    return solid(image)


@recipe
def globe_rim(size=108, radius=43):
    """Night round the globe, its light from the upper left, and the shadow on its far side."""
    across, down = numpy.meshgrid(*[numpy.arange(size) - size / 2 + 0.5] * 2)
    far = numpy.hypot(across, down)
    light = numpy.clip(-(across * 0.6 + down * 0.8) / radius, -1, 1)
    shade = numpy.clip((far / radius) ** 4 * 0.5 - light * 0.34 + 0.1, 0, 0.86)
    night = numpy.clip((far - radius) + 0.5, 0, 1)
    glow = numpy.clip(1 - (far - radius) / 9, 0, 1) ** 2
    pixels = numpy.zeros((size, size, 4), numpy.float32)
    pixels[:, :, :3] = (1 - night)[:, :, None] * numpy.array([6, 20, 34]) + night[:, :, None] * (
        numpy.array([12, 30, 42]) * (1 - glow[:, :, None]) + numpy.array([120, 190, 205]) * glow[:, :, None]
    )
    pixels[:, :, 3] = 255 * (shade * (1 - night) + night)
    image = Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8))
    pen, choose = ImageDraw.Draw(image), random.Random(3)
    for _ in range(26):
        x, y = choose.randrange(8, size - 8), choose.randrange(8, size - 8)
        if numpy.hypot(x - size / 2, y - size / 2) > radius + 9:
            pen.point((x, y), (235, 240, 225, 255))
    from .files import cut_corners

    return Picture(premultiplied(cut_corners(image, 0.15)))


@recipe
def chart(size=108, seed=77):
    """The small picture of the world on its button."""
    side = 240
    height, forest = images.noise(side, side, 90, seed), images.noise(side, side, 34, 5)
    hills, dry = images.noise(side, side, 60, 12), images.noise(side, side, 80, 31)
    tones = numpy.zeros((side, side, 3), numpy.float32)
    tones[:] = (104, 132, 58)
    for where, tone in (
        (forest > 0.53, (58, 98, 44)),
        (hills > 0.60, (140, 134, 118)),
        (hills > 0.67, (214, 214, 208)),
        ((dry > 0.60) & (forest <= 0.53) & (hills <= 0.6), (158, 134, 74)),
        ((height >= 0.42) & (height < 0.45), (206, 184, 128)),
        (height < 0.42, (32, 86, 112)),
        (height < 0.35, (20, 62, 88)),
    ):
        tones[where] = tone
    slope = numpy.roll(numpy.roll(height + hills * 0.8, 1, 0), -1, 1) - (height + hills * 0.8)
    tones *= numpy.clip(1 + slope * 9, 0.8, 1.2)[:, :, None]
    image = Image.fromarray(numpy.clip(tones, 0, 255).astype(numpy.uint8)).filter(ImageFilter.GaussianBlur(0.7))
    pen, choose = ImageDraw.Draw(image), random.Random(4)
    for _ in range(16):
        x, y = choose.randrange(20, 220), choose.randrange(20, 220)
        if height[y, x] >= 0.42:
            pen.rectangle((x - 4, y - 4, x + 4, y + 4), fill=(10, 17, 19))
            pen.rectangle(
                (x - 2, y - 2, x + 2, y + 2),
                fill=choose.choice([(245, 240, 225), (245, 240, 225), (120, 205, 255), (240, 110, 90)]),
            )
    image = images.resize(image.convert("RGBA"), size, size)
    from .files import cut_corners

    return Picture(premultiplied(cut_corners(image, 0.15)))


@recipe
def cloud(width=360, height=200, alpha=70):
    """The soft shadow of a cloud that drifts over the city."""
    down, across = numpy.mgrid[-1 : 1 : height * 1j, -1 : 1 : width * 1j]
    body = 1 - (across**2 + down**2) + (images.noise(width, height, width // 5, 9) - 0.5) * 1.6
    pixels = numpy.zeros((height, width, 4), numpy.uint8)
    pixels[:, :, 3] = numpy.clip(body * 2, 0, 1) * numpy.clip((1 - across**2 - down**2) * 4, 0, 1) * alpha
    return Picture(pixels)
