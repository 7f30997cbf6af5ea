"""Things modelled from a few forms, as res/art/forms/things.json lists them: each form has a height, and one light from the
upper right shades them all. tools/art/README.md says how to write one."""

import functools
import json
import math
import pathlib
import re

import numpy
from PIL import Image

from . import files, images
from .canvas import INK, Canvas, colour
from .recipe import Picture, recipe
from .signs import sign_letters

UNITS, DOTS = 80, 4  # the field's side, and dots a unit
SIDE = UNITS * DOTS
LIGHT = numpy.array([0.46, -0.62, 0.64]) / math.hypot(0.46, 0.62, 0.64)
MIRRORED = (LIGHT + [0, 0, 1]) / numpy.linalg.norm(LIGHT + [0, 0, 1])  # where light would shine straight at us
WARM = numpy.array([1, 0.97, 0.88])
PLAIN = {
    "tone": "#FFFFFF", "strength": 1, "soft": 0, "inside": None, "width": 0, "grain": None, "cuts": (), "glass": 1,
    "bevel": 5, "rise": 1, "tilt": (0, 0), "rough": 0, "bump": 0, "gloss": 0.25, "sharp": 18, "outline": 1.3, "shadow": 0.55,
}  # fmt: skip
OWN = {"form", "paint", "glow", "file", "forms", "part", "at", "name"}  # of a line alone; what it says else holds for all lines in it


@functools.cache
def table():
    return json.loads((pathlib.Path(__file__).resolve().parents[3] / "res/art/forms/things.json").read_text(encoding="utf-8"))


def spelled_out(entry):
    """An entry of the index with its thing's lines written into it, so that it's drawn again when they change."""
    own = {key: value for key, value in entry.items() if key not in ("draw", "thing", "size")}
    thing = with_parts({**table()["things"][entry["thing"]], **own})
    return {"draw": "forms", "thing": thing, "size": entry.get("size", UNITS)}


def with_parts(line):
    if "part" in line:
        line = {**table()["parts"][line["part"]], **line}
    return {**line, "forms": [with_parts(inner) for inner in line["forms"]]} if "forms" in line else line


def named_in(entry):
    """The lines of all things that stand in a scene, so that it's drawn again when they change."""
    return [with_parts(table()["things"][name]) for name in sorted(set(re.findall(r'"forms/(\w+)@', json.dumps(entry))))]


@recipe
def forms(thing, size):
    return Picture(drawn(thing, size))


def drawn(thing, size):
    field = Field()
    field.draw(thing, PLAIN, (0, 0, 1))
    layers = [Image.fromarray(layer).resize((size, size), Image.LANCZOS) for layer in numpy.moveaxis(field.colours, 2, 0)]
    pixels = numpy.stack(layers, axis=2).clip(0, 1)
    pixels[:, :, :3] = numpy.minimum(pixels[:, :, :3], pixels[:, :, 3:])
    return (pixels * 255 + 0.5).astype(numpy.uint8)


def load(name):
    """A picture of the art package, or "forms/THING@64": a thing so many pixels high."""
    if not name.startswith("forms/"):
        return images.load(name)
    thing, height = name.removeprefix("forms/").split("@")
    return as_in_package(thing, int(height))


@functools.cache
def as_in_package(name, height):
    """A thing as coarse and as quiet as the pictures among which it is to stand."""
    thing = with_parts(table()["things"][name])
    whole = Image.frombytes("RGBa", (SIDE, SIDE), drawn(thing, SIDE).tobytes()).convert("RGBA")
    whole = whole.crop(whole.getchannel("A").point(lambda v: 255 * (v > 185)).getbbox())
    small = images.resize(whole, whole.width * height / whole.height, height)
    pixels = numpy.array(images.shade(small, 0.9, 0.86)).astype(numpy.float32)
    grain = numpy.random.RandomState(5).normal(0, 15, pixels.shape[:2])
    pixels[:, :, :3] += (grain * pixels[:, :, :3].mean(2) / 190)[:, :, None]
    pixels[:, :, :3] *= numpy.linspace(0.87, 1.1, small.width)[None, :, None]  # the light comes from the right
    pixels[:, :, :3] = numpy.round(pixels[:, :, :3] / 12) * 12
    pixels[:, :, 3] = 255 * (pixels[:, :, 3] > 185)
    return Image.fromarray(pixels.clip(0, 255).astype(numpy.uint8))


class Field:
    def __init__(self):
        self.colours = numpy.zeros((SIDE, SIDE, 4), numpy.float32)  # multiplied by their opacity
        self.covers = {}  # of named forms

    def draw(self, line, known, place):
        """`known` are the fields that hold here, `place` is where the line's own 0, 0 lies, and its scale."""
        told = {key: known.get(value, value) if isinstance(value, str) else value for key, value in line.items()}
        looks = {**(PLAIN if "part" in line else known), **{key: value for key, value in told.items() if key not in OWN}}
        for x, y, *scale in line.get("at", [[0, 0]]):
            there = (place[0] + place[2] * x, place[1] + place[2] * y, place[2] * (scale[0] if scale else 1))
            if "forms" in line:
                for inner in line["forms"]:
                    self.draw(inner, looks, there)
            elif "form" in line:
                self.form(told["form"], looks, there, line.get("name"))
            elif "paint" in line:
                cover = soft(self.cover(told["paint"], looks, there), looks["soft"])
                self.lay(looks["tone"], self.within(cover, looks["inside"]) * looks["strength"])
            elif "glow" in line:
                self.glow(told["glow"], looks, there)
            elif images.exists(told["file"]):
                self.file({key: value for key, value in told.items() if key != "at"}, there)

    def lay(self, tone, cover, area=(slice(None), slice(None))):
        """Covers what is there; `tone` is a colour's name, or one for each dot."""
        tone = numpy.array(colour(tone)[:3]) if isinstance(tone, str) else tone
        layer = numpy.dstack([numpy.broadcast_to(tone, (*cover.shape, 3)), numpy.ones_like(cover)])
        self.colours[area] += (layer - self.colours[area]) * cover[:, :, None]

    def within(self, cover, name):
        return cover * self.covers[name] if name else cover

    def cover(self, shape, looks, place):
        """How much of each dot a shape covers: its inside, or its line if it has a width."""
        named = looks.get(shape, shape) if isinstance(shape, str) else [looks.get(part, part) for part in shape]
        return outline(named, looks["width"], place)

    def form(self, shape, looks, place, name):
        cover = self.within(self.cover(shape, looks, place), looks["inside"])
        if name:
            self.covers[name] = cover
        rows, columns = (numpy.flatnonzero(cover.max(axis=axis)) for axis in (1, 0))
        if not len(rows):
            return
        reach = 7 * DOTS  # of the shadow
        area = tuple(slice(max(0, line[0] - reach), line[-1] + reach) for line in (rows, columns))
        cover = cover[area]
        tone = lit(looks, cover, slope_of(looks, cover, area, place), grain_in(looks, area))
        if looks["outline"]:
            self.lay(INK, 0.92 * numpy.maximum(cover, (5 * soft(cover, 0.55 * looks["outline"])).clip(0, 1)), area)
        if looks["shadow"]:
            fallen = soft(moved(cover, -1.6, 2.2), 1.4) * (1 - cover)
            self.colours[area][:, :, :3] *= 1 - looks["shadow"] * fallen[:, :, None]
        self.lay(tone, cover * looks["glass"], area)

    def glow(self, circle, looks, place):
        x, y, radius = circle
        rows, columns = (numpy.mgrid[:SIDE, :SIDE] + 0.5) / DOTS
        way = numpy.hypot(columns - place[0] - place[2] * x, rows - place[1] - place[2] * y) / (place[2] * radius)
        strength = looks["strength"] * (1 - way).clip(0, 1) ** 1.6
        if looks["inside"]:  # it lights up what is there, and nothing beside it
            there = self.colours[:, :, 3:]
            self.colours[:, :, :3] += (numpy.array(colour(looks["tone"])[:3]) * there - self.colours[:, :, :3]) * strength[:, :, None]
        else:
            self.lay(looks["tone"], strength)

    def file(self, entry, place):
        """A picture of the art package in the middle of a square, one unit large."""
        image, _ = files.prepare(entry)
        (image,) = images.enlarge([(image, place[2] * DOTS / max(image.size))])
        whole = Image.new("RGBA", (SIDE, SIDE))
        corner = [at * DOTS + (place[2] * DOTS - side) / 2 for at, side in zip(place, image.size)]
        images.lay(whole, images.shade(image, entry.get("light", 1)), *corner)
        pixels = numpy.array(whole, numpy.float32) / 255
        self.lay(pixels[:, :, :3], pixels[:, :, 3])


def grain_in(looks, area):
    return grain_of(json.dumps(looks["grain"]))[area] if looks["grain"] else numpy.zeros((1, 1))


def slope_of(looks, cover, area, place):
    """Where each dot of a form faces: it rises from its edge, has grain, and grooves are cut into it."""
    bend = (2 * soft(cover, 0.6 * looks["bevel"]) - 1).clip(0, 1)
    height = looks["bevel"] * looks["rise"] * numpy.sqrt(bend * (2 - bend)) + looks["bump"] * grain_in(looks, area)
    for width, depth, *lines in looks["cuts"]:
        groove = numpy.maximum.reduce([outline(line, width, place) for line in lines])[area]
        height = height - depth * soft(groove, 0.22 * width)
    down, right = numpy.gradient(soft(height, 0.35), 1 / DOTS)
    slope = numpy.dstack([looks["tilt"][0] - right, looks["tilt"][1] - down, numpy.ones_like(down)])
    return slope / numpy.linalg.norm(slope, axis=2, keepdims=True)


def lit(looks, cover, slope, grain):
    """The colour of each dot: darker where it turns away from the light, warm and bright where it faces it."""
    light = ((0.34 + 0.95 * (slope @ LIGHT).clip(0, 1)) / (0.34 + 0.95 * LIGHT[2]))[:, :, None]  # 1 on what lies flat
    shade = light.clip(0, 1)
    tone = tones(looks["tone"], cover) * (1 + 2 * looks["rough"] * grain[:, :, None])
    tone = tone * (shade**1.25 * (1 - 0.06 * (1 - shade)) + 0.02)
    tone = tone + (WARM - tone) * 0.75 * (light - 1).clip(0, 1)
    gloss = looks["gloss"] * ((slope @ MIRRORED).clip(0, 1) ** looks["sharp"] - MIRRORED[2] ** looks["sharp"])
    return (tone + gloss.clip(0, 1)[:, :, None]).clip(0, 1)


def outline(shape, width, place):
    """A path, an ellipse [x, y, rx, ry, turn] or a sign [name, size, x, y]. Its line stays as wide at any scale."""
    canvas = Canvas(SIDE, SIDE)
    pen = canvas.pen
    pen.scale(DOTS, DOTS)
    pen.save()
    pen.translate(place[0], place[1])
    pen.scale(place[2], place[2])
    if isinstance(shape, str):
        canvas.path(shape)
    elif isinstance(shape[0], str):
        letter(pen, *shape)
    else:
        canvas.ellipse(*shape)
    pen.restore()
    canvas.stroke(INK, width) if width else canvas.fill(INK)
    return canvas.pixels()[:, :, 3].astype(numpy.float32) / 255


def letter(pen, name, size, x, y):
    """The middle of its ink at x, y. A single character comes from Symbola."""
    pen.select_font_face("Symbola" if len(name) == 1 else "Material Design Icons")
    pen.set_font_size(size)
    text = name if len(name) == 1 else sign_letters()[name]
    left, top, width, height, _, _ = pen.text_extents(text)
    pen.new_path()
    pen.move_to(x - left - width / 2, y - top - height / 2)
    pen.text_path(text)


def tones(tone, cover):
    """One colour, or several from the form's first row to its last."""
    if isinstance(tone, str):
        return numpy.array(colour(tone)[:3])
    rows = numpy.flatnonzero(cover.max(axis=1) > 0.5)
    steps = numpy.linspace(rows[0], rows[-1], len(tone)) if len(rows) else numpy.arange(len(tone))
    channels = zip(*(colour(step)[:3] for step in tone))
    return numpy.stack([numpy.interp(numpy.arange(len(cover)), steps, channel) for channel in channels], axis=1)[:, None]


def moved(values, right, down):
    right, down = round(right * DOTS), round(down * DOTS)
    return numpy.pad(values, ((down, 0), (0, -right)))[: len(values), -right:]


def soft(values, spread):
    """Softened by Gauss; beyond the edges there is nothing. What is softened much is worked out on a coarser grid."""
    spread *= DOTS
    if spread < 0.3:
        return values
    coarse = 2 ** max(0, int(math.log2(spread / 2)))
    image = Image.fromarray(values.astype(numpy.float32))
    image = Image.fromarray(mixed(mixed(numpy.array(image.reduce(coarse)), spread / coarse).T, spread / coarse).T)
    grown = image.resize((image.width * coarse, image.height * coarse), Image.BICUBIC) if coarse > 1 else image
    return numpy.array(grown)[: values.shape[0], : values.shape[1]]


def mixed(rows, spread):
    """Each row with its neighbours."""
    reach = math.ceil(3 * spread)
    weights = numpy.exp(-((numpy.arange(-reach, reach + 1) / spread) ** 2) / 2).astype(numpy.float32)
    around = numpy.pad(rows, ((reach, reach), (0, 0)))
    return sum(weight * around[i : i + len(rows)] for i, weight in enumerate(weights / weights.sum()))


@functools.cache
def grain_of(kind):
    """Noise from -1/2 to 1/2 that belongs to the field: ["speckle", size, seed] is stone, ["streaks", angle, length, seed,
    fineness] wood or hair, and [[weight, "speckle", ...], ...] a mixture."""
    kind, *values = json.loads(kind)
    if isinstance(kind, list):
        return sum(weight * grain_of(json.dumps(part)) for weight, *part in (kind, *values))
    if kind == "speckle":
        size, seed = values
        coarse, fine = int(UNITS / size), int(2 * UNITS / size)
        return 0.6 * noise(seed + 1, coarse, coarse, SIDE) + 0.4 * noise(seed + 2, fine, fine, SIDE)
    angle, length, seed, *fineness = values
    room = SIDE * 3 // 2
    streaks = noise(seed, int(240 * (fineness[0] if fineness else 1)), max(4, int(240 / length)), room)
    edge = (room - SIDE) // 2
    return numpy.array(Image.fromarray(streaks).rotate(angle, Image.BICUBIC))[edge:-edge, edge:-edge]


def noise(seed, rows, columns, side):
    values = numpy.random.RandomState(seed).rand(max(3, rows), max(3, columns)).astype(numpy.float32) - 0.5
    return numpy.array(Image.fromarray(values).resize((side, side), Image.BICUBIC))
