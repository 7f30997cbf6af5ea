"""Houses: put together from pieces of the art package, and painted over where they are shown large."""

import numpy
from PIL import Image, ImageChops, ImageFilter

from . import castle, images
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


def soft(values, times):
    """Mixes every pixel with its neighbours, so many times."""
    for _ in range(times):
        wide = numpy.pad(values, ((1, 1), (1, 1), (0, 0))[: values.ndim], mode="edge")
        rows = wide[:-2] + 2 * wide[1:-1] + wide[2:]
        values = (rows[:, :-2] + 2 * rows[:, 1:-1] + rows[:, 2:]) / 16
    return values


def bend_across(tone):
    """How light bends across the line that runs through each place: above 0 where it is dark, below 0 where it is bright."""
    down, right = numpy.gradient(tone)
    slopes = soft(numpy.stack((right * right, right * down, down * down), 2), 5)
    turn = numpy.arctan2(2 * slopes[:, :, 1], slopes[:, :, 0] - slopes[:, :, 2]) / 2
    aside, upright = numpy.cos(turn), numpy.sin(turn)
    down_down, (right_down, right_right) = numpy.gradient(down, axis=0), numpy.gradient(right)
    return aside * aside * right_right + 2 * aside * upright * right_down + upright * upright * down_down


def painted(picture):
    """At six times its size, as if it had been painted so large: the steps of its pixels are smoothed away, then stroke by
    stroke dark lines and bright faces grow until they meet at a clean edge."""
    size = picture.width * 6, picture.height * 6
    colours = soft(numpy.array(picture.convert("RGBa").resize(size, Image.BICUBIC)).astype(numpy.float32), 7)
    for _ in range(11):
        tone = soft(colours @ numpy.array([0.23, 0.23, 0.23, 0.3], numpy.float32), 2)
        dark = numpy.tanh(1.2 * bend_across(tone))[:, :, None]
        wide = numpy.pad(colours, ((1, 1), (1, 1), (0, 0)), mode="edge")
        near = (colours, wide[:-2, 1:-1], wide[2:, 1:-1], wide[1:-1, :-2], wide[1:-1, 2:])
        colours += 0.35 * abs(dark) * (numpy.where(dark > 0, numpy.minimum.reduce(near), numpy.maximum.reduce(near)) - colours)
    return Image.frombytes("RGBa", size, colours.clip(0, 255).round().astype(numpy.uint8).tobytes()).convert("RGBA")


def seen_closely(things, grown):
    """What has grown more than people do is painted, and has grain where a stone is as large as a head. Castles have many
    pieces of one kind, so each is painted once."""
    ready = {}
    for (_, picture, factor, _, _), enlarged in zip(things, grown):
        if factor > 2.2:
            if id(picture) not in ready:
                ready[id(picture)] = painted(picture)
            enlarged = images.resize(ready[id(picture)], *enlarged.size)
            if factor > 4:
                enlarged = images.weather(enlarged)
        yield enlarged


@recipe
def settlement(parts, size=(300, 320), scale=1.5, zoom=1.0, team=None, castle_of=None, people="human"):
    """Houses and props around a place, each as [file, right, down, scale]; the place itself is the foot.

    `castle_of` puts walls around them: a map of "column,row" to K(eep) or C(astle), one hexagon of 72 x `scale` each.
    """
    image = Image.new("RGBA", (round(size[0] * zoom), round(size[1] * zoom)))
    middle = image.width / 2, image.height / 2
    things = []
    if castle_of:
        kinds = {tuple(int(n) for n in tile.split(",")): kind for tile, kind in castle_of.items()}
        corners = [images.hexagon_place(*tile) for tile in kinds]
        left = (min(x for x, _ in corners) + max(x for x, _ in corners)) / 2 + 36
        top = (min(y for _, y in corners) + max(y for _, y in corners)) / 2 + 36
        keep_floor, castle_floor = castle.STYLES[people][3:]
        for tile, kind in kinds.items():
            x, y = images.hexagon_place(*tile)
            floor = images.load("terrain/" + (keep_floor if kind == "K" else castle_floor))
            things.append((FLOOR, floor, scale, (x + 36 - left) * scale, (y + 36 - top) * scale))
        for point, name, corner in castle.pieces(kinds, people):
            piece = images.load(name)
            things.append(
                (
                    (point[1] - top) * scale,
                    piece,
                    scale,
                    (corner[0] + piece.width / 2 - left) * scale,
                    (corner[1] + piece.height / 2 - top) * scale,
                )
            )
    for name, right, down, *own in parts:
        picture = images.load(name)
        if team:
            picture = images.recolour(picture, team)
        things.append((down + 18, picture, (own[0] if own else scale) * zoom, right * zoom, down * zoom))
    grown = yield [(picture, factor) for _, picture, factor, _, _ in things]
    is_close = zoom > 1.5
    if is_close:
        grown = seen_closely(things, grown)
    else:
        grown = [images.weather(picture) if factor > 2 else picture for (_, _, factor, _, _), picture in zip(things, grown)]
    placed = [
        (order, picture, middle[0] + right - picture.width / 2, middle[1] + down - picture.height / 2)
        for (order, _, _, right, down), picture in sorted(zip(things, grown), key=lambda pair: pair[0][0])
    ]
    shadows = Image.new("L", image.size)
    for order, picture, x, y in placed:
        if order > FLOOR:
            cast_shadow(shadows, picture, x, y)
    shadow = images.with_alpha(Image.new("RGB", image.size, (14, 18, 24)), shadows.filter(ImageFilter.GaussianBlur(2.2 * zoom)))
    for order, picture, x, y in placed:
        if shadow and order > FLOOR:
            image.alpha_composite(shadow)
            shadow = None
        images.lay(image, picture, x, y)
    if is_close:  # as strong in light and shade as the people before it
        image = images.sharpen(image, 2.0, 90)
    left, top, right, bottom = image.getbbox()
    return Picture(
        premultiplied(image.crop((left, top, right, bottom))), foot=(round(middle[0]) - left, round(middle[1]) - top)
    )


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
    )
    houses = Image.fromarray(picture.pixels, "RGBa").convert("RGBA")
    side = min(houses.size) - 40
    left, top = (houses.width - side) // 2, max(0, picture.foot[1] - side * 2 // 3)
    image = Image.new("RGBA", (side, side), (96, 112, 66, 255))
    images.lay(image, houses, -left, -top)
    from .files import cut_corners

    return Picture(premultiplied(cut_corners(images.resize(image, size, size), 0.15)))
