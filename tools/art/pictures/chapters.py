"""The lands of the trials: a road through eighteen places, and who lives beside it."""

import random

import numpy
from PIL import Image, ImageDraw, ImageFilter

from . import images
from .canvas import INK, Canvas
from .carpentry import beam
from .fields import LANDS, numbers
from .houses import settlement
from .recipe import recipe
from .scenes import Stage, add_water, solid, sunlight

# The places from the lower edge upwards; the game has them in app/controllers/trials/TrialsChapterSelectLayer.
PLACES = [
    ((118, 322, 520)[place if row % 2 == 0 else 2 - place], 1330 - 216 * row + (0, -26 if row % 2 == 0 else 26, 0)[place])
    for row in range(6)
    for place in range(3)
]

# What stands between the rows of the road, from below: [file, right, down, scale], one list for each of five gaps. The second gap
# has a stream with a bridge, and what is said of it stands on its bank.
SCENES = {
    "forest": [
        [
            ("terrain/village/camp2", -62, -14, 1.35), ("scenery/leanto", 30, -26, 1.2), ("terrain/misc/fire-A01", -6, 14, 0.9),
            ("items/barrel", 62, 8, 1.0), ("items/box", 84, 16, 1.0), ("units/human-outlaws/thug", -46, 34, 1.15),
            ("units/human-outlaws/poacher", 40, 38, 1.15),
        ],
        [
            ("terrain/village/log-cabin", -74, -46, 1.3), ("items/straw-bale1", -24, -42, 1.0),
            ("units/transport/boat", 56, 6, 1.1),
        ],
        [
            ("scenery/castle-ruins3", -10, 10, 1.5), ("terrain/village/human-cottage-ruin", -66, -16, 1.3),
            ("scenery/castle-ruins", 66, 4, 1.4), ("scenery/rubble", 10, -30, 1.1), ("items/bones", 34, 38, 1.0),
        ],
        [
            ("scenery/mine-abandoned", -40, -10, 1.6), ("scenery/rock1", -104, 2, 1.2), ("scenery/rock3", 18, -30, 1.2),
            ("items/box", 34, 18, 1.1), ("items/gold-coins-small", 60, 28, 0.9), ("scenery/rock4", 74, -8, 1.1),
        ],
        [
            ("scenery/monolith1", -78, -4, 1.3), ("scenery/monolith2", -34, -36, 1.3), ("scenery/monolith3", 36, -36, 1.3),
            ("scenery/monolith4", 80, -4, 1.3), ("items/altar", 0, 4, 1.2), ("terrain/misc/brazier-A01", -44, 34, 1.0),
            ("terrain/misc/brazier-A01", 46, 34, 1.0),
        ],
    ],
    "desert": [
        [
            ("terrain/village/desert-camp", -60, -10, 1.3), ("terrain/village/desert-camp2", 12, -30, 1.3),
            ("terrain/misc/fire-A01", -4, 18, 0.9), ("items/ornate1", 54, 10, 0.9), ("items/straw-bale2", 76, 0, 1.0),
            ("units/dunefolk/rover/rover", 36, 36, 1.15),
        ],
        [
            ("terrain/village/desert4", -80, -48, 1.3), ("terrain/forest/tropical/palm-desert", -14, -58, 1.1),
            ("terrain/forest/tropical/palm-desert-sparse", 66, 52, 1.2),
        ],
        [
            ("terrain/village/desert-ruin", -60, -8, 1.4), ("terrain/village/desert-ruin7", 40, -14, 1.4),
            ("scenery/slab1", -8, 30, 1.2), ("scenery/rubble", 84, 26, 1.1),
        ],
        [
            ("units/monsters/skeletal-dragon/skeletal-dragon", -20, -14, 1.25), ("items/bones", 66, 30, 1.2),
            ("terrain/embellishments/desert-plant4", 92, -10, 1.3),
        ],
        [
            ("terrain/village/desert-oasis-1", -12, 6, 1.9), ("terrain/forest/tropical/palm-desert2", -84, -14, 1.1),
            ("terrain/forest/tropical/palm-desert", 70, -20, 1.1), ("items/dragonstatue", 16, -44, 1.1),
        ],
    ],
    "fen": [
        [
            ("terrain/village/swampwater", -60, -12, 1.4), ("terrain/swamp/reed", 14, -28, 1.3), ("units/transport/boat", 40, 16, 1.1),
            ("items/barrel", 88, -4, 1.0), ("units/human-outlaws/poacher", -20, 36, 1.15),
        ],
        [("terrain/village/log-cabin", -78, -46, 1.3), ("terrain/swamp/reed3", -20, -54, 1.2), ("terrain/swamp/reed5", 60, 54, 1.3)],
        [
            ("scenery/wreck-2", -36, -6, 1.5), ("terrain/swamp/reed2", 56, -24, 1.4), ("items/bones", 40, 32, 1.0),
            ("terrain/swamp/reed4", -92, 26, 1.2),
        ],
        [
            ("terrain/village/swampwater", 44, -14, 1.4), ("terrain/misc/fire-A01", -8, 16, 0.9), ("items/box", -44, 4, 1.1),
            ("terrain/swamp/reed6", -86, -16, 1.3),
        ],
        [
            ("scenery/monolith2", -72, -8, 1.3), ("items/altar", 0, 4, 1.2), ("scenery/monolith4", 70, -8, 1.3),
            ("terrain/swamp/reed", -30, -42, 1.2), ("terrain/swamp/reed3", 34, -44, 1.2),
        ],
    ],
    "steppe": [
        [
            ("terrain/village/camp2", -60, -12, 1.35), ("terrain/village/desert-camp", 24, -26, 1.3), ("items/straw-bale1", 78, 4, 1.0),
            ("terrain/misc/fire-A01", -8, 18, 0.9), ("units/dunefolk/rover/rover", 40, 36, 1.15),
        ],
        [("terrain/village/desert-camp3", -78, -46, 1.3), ("items/straw-bale2", 54, 50, 1.1)],
        [
            ("scenery/monolith1", -70, -10, 1.3), ("scenery/monolith3", -6, -32, 1.3), ("scenery/monolith4", 62, -8, 1.3),
            ("items/bones", 10, 30, 1.1),
        ],
        [
            ("scenery/castle-ruins", -50, -6, 1.5), ("scenery/rubble", 24, -26, 1.2), ("terrain/village/desert-ruin", 62, 4, 1.3),
        ],
        [
            ("scenery/well", 0, 6, 1.3), ("terrain/village/desert4", -70, -14, 1.3), ("terrain/village/desert6", 66, -14, 1.3),
            ("items/box", 34, 34, 1.0),
        ],
    ],
    "snow": [
        [
            ("terrain/village/igloo2", -58, -12, 1.35), ("terrain/village/igloo", 34, -20, 1.3),
            ("terrain/misc/fire-A01", -4, 26, 0.9), ("items/barrel", 78, 18, 1.0),
        ],
        [
            ("terrain/village/log-cabin-snow", -78, -46, 1.3), ("terrain/forest/snow-forest", 40, -60, 1.0),
            ("scenery/icepack-1", 50, 6, 1.0),
        ],
        [
            ("terrain/village/human-city-snow", -50, -20, 1.4), ("terrain/village/human-snow", 26, -8, 1.3),
            ("terrain/village/hut-snow", 82, 10, 1.2), ("scenery/well", -8, 26, 1.1),
        ],
        [
            ("scenery/monolith1", -70, -10, 1.3), ("scenery/monolith3", 64, -14, 1.3), ("items/dragonstatue", -2, -22, 1.3),
            ("items/bones", 30, 30, 1.1), ("scenery/snowbits", -40, 32, 1.3),
        ],
        [
            ("terrain/village/dwarven", -44, -8, 1.5), ("scenery/mine-abandoned", 46, -14, 1.5),
            ("scenery/rock2", -104, 6, 1.2), ("items/anvil", 4, 30, 1.3),
        ],
    ],
    "grave": [
        [
            ("scenery/village-human-burned4", -62, -14, 1.4), ("scenery/village-human-burned2", 24, -24, 1.4),
            ("items/bones", -6, 24, 1.1), ("scenery/trash", 74, 14, 1.2),
        ],
        [("terrain/village/swampwater", -76, -44, 1.4), ("scenery/wreck-2", 52, 6, 1.2)],
        [
            ("scenery/mausoleum01", -6, -12, 1.5), ("items/coffin-closed", -92, 16, 1.1), ("items/coffin-open", 84, 14, 1.1),
            ("items/burial", 44, 36, 1.1),
        ],
        [
            ("items/altar-evil", 0, 2, 1.5), ("terrain/misc/brazier-A01", -46, 14, 1.1),
            ("terrain/misc/brazier-A01", 48, 14, 1.1), ("items/bonestack", -86, -8, 1.2), ("items/cage", 88, -10, 1.2),
            ("scenery/rune1", 0, 40, 1.1),
        ],
        [
            ("scenery/tent-ruin-1", -60, -8, 1.5), ("items/bonestack", 20, -12, 1.3), ("items/burial", 70, 6, 1.2),
            ("scenery/castle-ruins2", 0, 30, 1.4),
        ],
    ],
    "ice": [
        [
            ("terrain/village/orc-snow", -60, -14, 1.35), ("terrain/village/orc-snow2", 30, -24, 1.3),
            ("terrain/misc/fire-A01", -8, 20, 0.9), ("items/barrel", 76, 6, 1.0), ("items/box", 92, 18, 1.0),
        ],
        [
            ("terrain/village/hut-snow2", -78, -46, 1.3), ("scenery/icepack-1", 48, 6, 1.1), ("scenery/snowbits2", -10, -52, 1.2),
        ],
        [
            ("scenery/shipwreck-1", -30, -8, 1.4), ("scenery/icepack-1", 58, 18, 1.2), ("items/bones", 20, 34, 1.0),
            ("scenery/snowbits", -96, 24, 1.2),
        ],
        [
            ("terrain/village/igloo3", -64, -12, 1.3), ("terrain/village/igloo4", 8, -30, 1.3), ("terrain/misc/fire-A01", 4, 20, 0.9),
            ("terrain/village/igloo", 74, -6, 1.3),
        ],
        [
            ("terrain/village/elven-snow", -66, -10, 1.35), ("scenery/rock-cairn", 4, -24, 1.3), ("terrain/village/elven-snow2", 70, -12, 1.3),
            ("items/dragonstatue", 2, 30, 1.1),
        ],
    ],
    "moor": [
        [
            ("terrain/village/human-cottage-ruin3", -62, -14, 1.35), ("scenery/tent-ruin-1", 30, -22, 1.4),
            ("items/burial", -8, 26, 1.1), ("items/scarecrow", 82, 2, 1.1),
        ],
        [("terrain/village/human-hills-ruin", -78, -46, 1.3), ("scenery/wreck-3", 56, 6, 1.1)],
        [
            ("scenery/temple-cracked1", -8, -14, 1.5), ("terrain/misc/brazier-A01", -82, 14, 1.1),
            ("terrain/misc/brazier-A01", 66, 14, 1.1), ("items/burial", 0, 38, 1.1),
        ],
        [
            ("scenery/summoning-circle1", 0, 6, 1.4), ("scenery/monolith1", -84, -8, 1.3), ("scenery/monolith2", -40, -38, 1.3),
            ("scenery/monolith3", 42, -38, 1.3), ("scenery/monolith4", 86, -8, 1.3),
        ],
        [
            ("scenery/castle-ruins", -56, -8, 1.5), ("items/coffin-open", 22, 4, 1.2), ("items/coffin-closed", 74, -10, 1.2),
            ("items/bonestack", 4, 34, 1.2),
        ],
    ],
}
LITTER = {
    "forest": ["flowers-mixed-small", "flowers-mixed-small2", "flower-purple", "stones-small", "stones-small4", "mushroom2", "rocks3"],
    "desert": ["desert-plant", "desert-plant4", "desert-plant5", "desert-plant8", "rocks3", "rocks7", "stones-small4"],
    "fen": ["mushroom2", "mushroom4", "stones-small", "water-lilies", "rocks3"],
    "steppe": ["desert-plant4", "desert-plant8", "stones-small4", "flowers-mixed-small2", "rocks7"],
    "snow": ["snowbits-small", "snowbits-small3", "snowbits-small5", "snowbits-small7", "stones-small4", "stones-small7"],
    "grave": ["mushroom", "mushroom4", "rocks3", "rocks7", "stones-small", "stones-small7", "mushroom-farm-small"],
    "ice": ["snowbits-small", "snowbits-small3", "snowbits-small7", "stones-small7"],
    "moor": ["mushroom2", "rocks3", "rocks7", "stones-small", "stones-small4", "flower-purple"],
}
# Whose castle stands at the end of the road.
LORDS = {
    "forest": "human",
    "fen": "human",
    "desert": "academy",
    "steppe": "academy",
    "snow": "dwarf",
    "ice": "snow",
    "grave": "undead",
    "moor": "undead",
}
HOUSES = {
    "human": ("human-city4", "human-city2"),
    "academy": ("desert6", "desert4"),
    "dwarf": ("dwarven4", "dwarven2"),
    "snow": ("human-city-snow3", "human-snow2"),
    "undead": ("human-city-ruin4", "human-city-ruin2"),
}
CASTLE = (330, 128)


def winding(points, steps=24):
    """A smooth line through all points."""
    for before, here, there, after in zip([points[0], *points], points, points[1:], [*points[2:], points[-1]]):
        for step in range(steps):
            t = step / steps
            yield tuple(
                0.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t)
                for a, b, c, d in zip(before, here, there, after)
            )


def gap(number):
    """The middle of the room between two rows of the road; it is open to the left and to the right in turn."""
    return (246 if number % 2 == 0 else 394), 1330 - 216 * number - 108


def along(size, line, thickness):
    mask = Image.new("L", size)
    pen = ImageDraw.Draw(mask)
    for x, y in line:
        pen.ellipse((x - thickness, y - thickness * 0.8, x + thickness, y + thickness * 0.8), fill=255)
    return mask


def together(*drawings):
    """Several drawings whose pictures are enlarged in one go."""
    wishes = [next(drawing) for drawing in drawings]
    grown = iter((yield [wish for some in wishes for wish in some]))
    results = []
    for drawing, some in zip(drawings, wishes):
        try:
            drawing.send([next(grown) for _ in some])
        except StopIteration as end:
            results.append(end.value)
    return results


def footbridge(width=76, height=112):
    """Planks between two rails, for a road that leads up and down."""
    canvas, choose = Canvas(width, height), random.Random(4)
    canvas.points([(12, 14), (width - 8, 14), (width - 8, height - 4), (12, height - 4)]).fill("#0A1417", 0.45)
    for row in range(11):
        top, tone = 9 + row * 8.6, choose.choice((["#B98A54", "#8A6238"], ["#A87A48", "#7A5530"], ["#C2965E", "#94693C"]))
        canvas.points([(10, top), (width - 10, top), (width - 10, top + 7.6), (10, top + 7.6)]).stroke(INK, 1.8, keep=True).fill(tone)
    for x in (9, width - 9):
        beam(canvas, x, 4, x, height - 10, 4, "#9A6C3C")
        for y in (6, height / 2 - 4, height - 14):
            canvas.points([(x - 4.5, y - 4), (x + 4.5, y - 4), (x + 4.5, y + 12), (x - 4.5, y + 12)]).stroke(INK, 2, keep=True).fill(["#D9B27A", "#7A5530"])
    return Image.fromarray(canvas.pixels(), "RGBa").convert("RGBA")


@recipe
def chapter(land, width=640, height=1500, seed=4):
    """A land seen from above. Woods stand along the edges and keep off the road and off whoever lives beside it."""
    look, choose = LANDS[land], random.Random(seed)

    def texture(stem, count, flat, number):
        there = [ending for ending in numbers(count) if images.exists(f"terrain/{stem}{ending}")]
        return images.ground(stem, there, width, height, 1.2, number, flat)

    base = Image.composite(
        texture(*look["patches"], 0.5, 5),
        texture(*look["ground"], 0.5, 2),
        images.mask(images.noise(width, height, 200, 17) - 0.54, 5, 0.85),
    )
    light = numpy.array(look.get("light", (1, 1, 1))) * (0.84 + 0.3 * images.noise(width, height, 190, 23))[:, :, None]
    base = Image.fromarray(numpy.clip(numpy.array(base) * light, 0, 255).astype(numpy.uint8))
    _, bank = gap(1)
    stream = list(winding([(-40, bank - 20), (130, bank + 14), (330, bank - 10), (500, bank + 18), (690, bank - 12)]))
    base = add_water(base, along(base.size, stream, 28), texture(*look["shore"], 0.4, 4))

    road = list(winding([(322, height + 40), *PLACES, (190, 236), (CASTLE[0], CASTLE[1] + 60)]))
    rough = numpy.array(along(base.size, road, 25).filter(ImageFilter.GaussianBlur(9))).astype(numpy.float32) / 255
    rough += (images.noise(width, height, 46, 5) - 0.5) * 0.5 - 0.5
    base = Image.composite(texture(*look["path"], 0.4, 3), base, images.mask(rough, 5, 0.85).filter(ImageFilter.GaussianBlur(1.5)))

    bridge = footbridge()
    base = base.convert("RGBA")
    images.lay(base, bridge, 118 - bridge.width / 2, bank + 6 - bridge.height / 2)
    stage = Stage(base)
    for number, things in enumerate(SCENES[land]):
        x, y = gap(number)
        for name, right, down, scale in things:
            stage.stand(name, x + right, y + down, scale, 14, "red" if name.startswith(("units/human", "units/dune")) else None)

    trees = [name for name in look["trees"] if images.exists("terrain/forest/" + name)]
    keep_off = [(x, y, 75) for x, y in road[::6]] + [(x, y, 34) for x, y in stream[::4]]
    keep_off += [(*gap(number), 132) for number in range(5)] + [(*CASTLE, 130)]
    standing = []
    for x, y in sorted(((choose.uniform(-20, width + 20), choose.uniform(-10, height + 40)) for _ in range(900)), key=lambda place: place[1]):
        edge = abs(x - width / 2) / (width / 2)
        if choose.random() > 0.12 + 0.88 * edge**4:
            continue
        if any((x - a) ** 2 + (1.3 * (y - b)) ** 2 < off**2 for a, b, off in keep_off):
            continue
        if any((x - a) ** 2 + (y - b) ** 2 < 34**2 for a, b in standing):
            continue
        standing.append((x, y))
        stage.stand("terrain/forest/" + choose.choice(trees), x, y, 1.0, 12, light=0.9)
    for _ in range(90):
        x, y = choose.uniform(0, width), choose.uniform(240, height)
        if all((x - a) ** 2 + (1.3 * (y - b)) ** 2 > (off * 0.75) ** 2 for a, b, off in keep_off):
            stage.stand("terrain/embellishments/" + choose.choice(LITTER[land]), x, y, choose.uniform(0.8, 1.15), -40)
    lord = LORDS[land]
    great, small = (f"terrain/village/{name}" for name in HOUSES[lord])
    walls = {"1,0": "K", "0,1": "C", "1,1": "C", "2,1": "C"}
    castle = settlement([[great, 0, -58], [small, -54, -18], [small, 54, -18]], scale=1.1, castle_of=walls, people=lord)
    image, castle = yield from together(stage.compose(), castle)
    images.lay(image, Image.fromarray(castle.pixels, "RGBa").convert("RGBA"), CASTLE[0] - castle.foot[0], CASTLE[1] - castle.foot[1])

    across = numpy.abs(numpy.arange(width) - width / 2) / (width / 2)
    shade = 1.08 - 0.3 * across**3
    return solid(Image.fromarray(numpy.clip(numpy.array(sunlight(image)) * shade[None, :, None], 0, 255).astype(numpy.uint8)))
