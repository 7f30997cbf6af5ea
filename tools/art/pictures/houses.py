"""Houses: put together from pieces of the art package and things made of forms."""

import numpy
from PIL import Image, ImageChops, ImageFilter

from . import castle, forms, images
from .recipe import Picture, premultiplied, recipe


FLOOR = -1000  # what lies below all that stands


def cast_shadow(shadows, picture, x, y, strength=0.65):
    """The light comes from the upper right: to the lower left of its foot everything darkens the ground."""
    alpha = picture.getchannel("A").point(lambda v: 255 if v > 200 else 0)
    box = alpha.getbbox()
    if not box:
        return
    aside, flat = 0.34, 0.2  # how far each step upwards falls to the left, and how much of it is left upwards
    high = box[3] - box[1]
    reach = round(high * aside)
    size = (alpha.width + reach, round(high * flat) + 2)
    foot = size[1] - 1
    # Each point of the ground looks up who stands in its light.
    fallen = alpha.transform(size, Image.AFFINE, (1, -aside / flat, -reach + aside / flat * foot, 0, 1 / flat, box[3] - 1 - foot / flat), Image.BILINEAR)
    fallen = fallen.point(lambda v: round(v * strength))
    whole = Image.new("L", shadows.size)
    whole.paste(fallen, (round(x) - reach, round(y + box[3] - size[1])))
    shadows.paste(ImageChops.lighter(shadows, whole), (0, 0))


class Part:
    """A picture and where its middle lies, seen from the place; whoever has the higher `order` stands before the other."""

    def __init__(self, name, right, down, scale, light=1, options=None, roof=None):
        options = options or {}
        picture = forms.load(name)
        if name.startswith("units/"):
            picture = images.recolour(picture, "blue")
        if "cloth" in options:
            picture = images.dye_cloth(picture, options["cloth"])
        if roof:
            picture = images.dye_roof(picture, roof, name)
        if options.get("mirror"):
            picture = picture.transpose(Image.FLIP_LEFT_RIGHT)
        if options.get("stone"):
            picture = of_stone(picture)
        if "tall" in options:
            picture = taller(picture, *options["tall"])
        self.picture, self.right, self.down, self.scale, self.light = picture, right, down, scale, light
        self.order = down + 18


def of_stone(figure):
    grey = numpy.array(figure.convert("L")).astype(numpy.float32) * 0.72 + 62
    return images.with_alpha(Image.fromarray((grey[:, :, None] * [1, 0.98, 0.93]).astype(numpy.uint8)), figure.getchannel("A"))


def taller(tower, first, last, times):
    """With these rows so many times more below themselves: further storeys."""
    pixels = numpy.array(tower)
    return Image.fromarray(numpy.concatenate([pixels[:last], *[pixels[first:last]] * times, pixels[last:]]))


def walls(castle_of, people, scale, roof):
    kinds = {tuple(int(n) for n in tile.split(",")): kind for tile, kind in castle_of.items()}
    corners = [images.hexagon_place(*tile) for tile in kinds]
    left, top = ((min(side) + max(side)) / 2 + 36 for side in zip(*corners))
    for (tile, kind), (x, y) in zip(kinds.items(), corners):
        floor = Part("terrain/" + castle.STYLES[people][3 if kind == "K" else 4], (x + 36 - left) * scale, (y + 36 - top) * scale, scale)
        floor.order = FLOOR
        yield floor
    for (_, foot), name, (x, y) in castle.pieces(kinds, people):
        wide, high = images.load(name).size
        piece = Part(name, (x + wide / 2 - left) * scale, (y + high / 2 - top) * scale, scale, roof=roof)
        piece.order = (foot - top) * scale
        yield piece


@recipe
def settlement(parts, size=(300, 320), scale=1.5, castle_of=None, people="human", roof=None, in_order=False, light=1):
    """Houses and props around a place, each as [file, right, down, scale, light, {options}]; the place itself is the foot.

    What stands further down stands before the others, or, `in_order`, what comes later. A part's options: `cloth` dyes a flag, `mirror` turns it round,
    `stone` makes a statue of a figure, `tall` is [first row, last row, times] that come once more: storeys of a tower.
    `castle_of` puts walls around them: a map of "column,row" to K(eep) or C(astle), one hexagon of 72 x `scale` each. `roof` dyes red tiles.
    """
    image = Image.new("RGBA", tuple(size))
    middle = image.width / 2, image.height / 2
    things = list(walls(castle_of, people, scale, roof)) if castle_of else []
    for number, (name, right, down, *own) in enumerate(parts):
        part = Part(name, right, down, *(own or [scale]), roof=roof)
        if in_order:
            part.order = 1 + number / 1000  # only the front walls stand before them
        things.append(part)
    grown = yield [(thing.picture, thing.scale) for thing in things]
    placed = []
    for thing, picture in sorted(zip(things, grown), key=lambda pair: pair[0].order):
        picture = images.shade(picture, thing.light * light) if thing.light * light != 1 else picture
        placed.append((thing.order, picture, middle[0] + thing.right - picture.width / 2, middle[1] + thing.down - picture.height / 2))
    shadows = Image.new("L", image.size)
    for order, picture, x, y in placed:
        if order > FLOOR:
            cast_shadow(shadows, picture, x, y)
    shadow = images.with_alpha(Image.new("RGB", image.size, (14, 18, 24)), shadows.filter(ImageFilter.GaussianBlur(2.2)))
    for order, picture, x, y in placed:
        if shadow and order > FLOOR:
            image.alpha_composite(shadow)
            shadow = None
        images.lay(image, picture, x, y)
    left, top, right, bottom = image.getbbox()
    return Picture(premultiplied(image.crop((left, top, right, bottom))), foot=(round(middle[0]) - left, round(middle[1]) - top))


@recipe
def town(size=108):
    """The small picture of the own city on its button."""
    picture = yield from settlement(
        [
            ["terrain/village/human-city4", 0, -44, 2.0],
            ["terrain/village/human-city3", -58, 10, 1.5],
            ["terrain/village/human-city", 60, 8, 1.5],
        ],
        castle_of={"1,0": "K", "0,1": "C", "1,1": "C", "2,1": "C"},
        roof="#3863A8",
    )
    houses = Image.fromarray(picture.pixels, "RGBa").convert("RGBA")
    side = min(houses.size) - 40
    left, top = (houses.width - side) // 2, max(0, picture.foot[1] - side * 2 // 3)
    image = Image.new("RGBA", (side, side), (96, 112, 66, 255))
    images.lay(image, houses, -left, -top)
    from .files import cut_corners

    return Picture(premultiplied(cut_corners(images.resize(image, size, size), 0.15)))
