"""Entries of the index that are made from a file of the art package."""

import numpy
from PIL import Image, ImageDraw, ImageFilter

from . import images
from .canvas import octagon
from .recipe import Picture, premultiplied


def cut_corners(image, share):
    """Clips an icon to the shape of its frame."""
    size = image.width * 4
    shape = Image.new("L", (size, image.height * 4))
    ImageDraw.Draw(shape).polygon(octagon(size, image.height * 4, 0, size * share), fill=255)
    shape = shape.resize(image.size, Image.BOX)
    return images.with_alpha(
        image, Image.fromarray(numpy.minimum(numpy.array(shape), numpy.array(image.getchannel("A"))))
    )


HOLLOW = ("bow", "sling", "net", "ring", "chakr", "web", "whip", "fork")


def without_ground(image, darkest, hollow=False, fine=1.0):
    """A thing that was painted on black, cut out of it so that what lies behind shines through. Black that the thing
    encloses is its own, such as the slit of a helmet, unless one looks through it, as through a bow. What glows keeps its glow."""
    pixels = numpy.array(image.convert("RGB"))
    dark = numpy.array(image.convert("RGB").filter(ImageFilter.MedianFilter(3))).max(axis=2) < darkest
    if not hollow:
        area = Image.fromarray(numpy.pad(dark, 1, constant_values=True).astype(numpy.uint8)).copy()
        ImageDraw.floodfill(area, (0, 0), 2)
        dark = numpy.array(area)[1:-1, 1:-1] == 2
    thing = Image.fromarray(numpy.where(dark, 0, 255).astype(numpy.uint8))
    shadow = thing.filter(ImageFilter.MaxFilter(2 * round(2 * fine) + 1)).filter(ImageFilter.GaussianBlur(3 * fine))
    solid = numpy.maximum(numpy.array(thing.filter(ImageFilter.GaussianBlur(0.9 * fine)), float), numpy.array(shadow, float) / 2) / 255
    alpha = numpy.clip(numpy.maximum(solid, pixels.max(axis=2) / 80), 0.004, 1)
    colours = numpy.clip(pixels / alpha[:, :, None], 0, 255)
    ways = [numpy.minimum(numpy.arange(size) + 0.5, size - numpy.arange(size) - 0.5) for size in alpha.shape]
    alpha *= numpy.clip(numpy.minimum(ways[0][:, None], ways[1][None, :]) / 6 / fine, 0, 1)  # most paintings are cut there
    alpha *= numpy.array(image.getchannel("A")) / 255
    return images.with_alpha(Image.fromarray(colours.astype(numpy.uint8)), Image.fromarray((alpha * 255).astype(numpy.uint8)))


def head(image):
    """The square around the head of a portrait: as high up as something solid begins, where most of it lies."""
    solid = numpy.array(image.getchannel("A").resize((100, 100), Image.BOX)) > 128
    rows = solid.sum(axis=1)
    top = int(numpy.flatnonzero(rows >= 9)[0]) if (rows >= 9).any() else 0
    columns = solid[top + 3 : top + 24].sum(axis=0).astype(float)
    columns = numpy.convolve(columns, numpy.ones(19), "same")  # a head is wide, a spear or a horn isn't
    middle, side = int(columns.argmax()), 48
    left, top = min(max(middle - side // 2, 0), 100 - side), min(max(top - 4, 0), 100 - side)
    return [round(v * image.width / 100) for v in (left, top, left + side, top + side)]


def melt(image):
    """Lets a figure fade wherever the edge of its picture cuts it."""
    alpha = numpy.array(image.getchannel("A"), float)
    for _ in range(4):
        if (alpha[:3].max(axis=0) > 128).mean() > 0.01:
            reach = len(alpha) // 9
            alpha[:reach] *= numpy.linspace(0, 1, reach)[:, None]
        alpha = numpy.rot90(alpha)
    return images.with_alpha(image, Image.fromarray(alpha.astype("uint8")))


def prepare(entry):
    """The picture in its own size, and the factor by which it is to grow."""
    layers = entry["file"] if isinstance(entry["file"], list) else [entry["file"]]
    image = images.load(layers[0])
    for layer in layers[1:]:
        image = Image.alpha_composite(image, images.load(layer))
    if "room" in entry:  # all pictures of a figure are equally large, so that it doesn't jump about
        whole = Image.new("RGBA", tuple(entry["room"]))
        images.lay(whole, image, (whole.width - image.width) / 2, (whole.height - image.height) / 2)
        image = whole
    if "team" in entry:
        image = images.recolour(image, entry["team"])
    if "cloth" in entry:
        image = images.dye_cloth(image, entry["cloth"])
    if "roof" in entry:
        image = images.dye_roof(image, entry["roof"], layers[0])
    if entry.get("mirror"):
        image = image.transpose(Image.FLIP_LEFT_RIGHT)
    if entry.get("trim"):
        edge = entry["trim"]
        image = image.crop((edge, edge, image.width - edge, image.height - edge))
    if entry.get("painted"):
        box = image.getbbox()
        image = image.crop(box) if box else image
    if entry.get("head"):
        image = image.crop(head(image))
    if "square" in entry:  # [middle, top, side] as shares of the width: the head of a portrait
        middle, top, side = (share * image.width for share in entry["square"])
        image = image.crop([round(v) for v in (middle - side / 2, top, middle + side / 2, top + side)])
    if "crop" in entry:
        image = image.crop(entry["crop"])
    if entry.get("melts"):
        image = melt(image)
    scale = entry.get("scale", 1.0)
    if "inside" in entry:  # small things grow, but not into giants
        scale = min(entry["inside"] / image.width, entry["inside"] / image.height, 2.2 * entry.get("fine", 1))
    elif "size" in entry:
        scale = min(entry["size"][0] / image.width, entry["size"][1] / image.height)
    return image, scale


def finish(entry, image):
    if any(key in entry for key in ("light", "saturation", "colour")):
        image = images.shade(
            image,
            entry.get("light", 1),
            entry.get("saturation", 1),
            tuple(entry["colour"]) if "colour" in entry else None,
        )
    if "size" in entry and tuple(entry["size"]) != image.size:
        whole = Image.new("RGBA", tuple(entry["size"]))
        images.lay(whole, image, (whole.width - image.width) / 2, (whole.height - image.height) / 2)
        image = whole
    if entry.get("on_black"):
        image = without_ground(image, entry["on_black"], any(word in entry["file"] for word in HOLLOW), entry.get("fine", 1))
    if "glow" in entry:
        halo = image.getchannel("A").filter(ImageFilter.GaussianBlur(entry["glow"]))
        whole = Image.new("RGBA", image.size, (12, 26, 28, 0))
        whole.putalpha(halo.point(lambda v: v * 55 // 100))
        image = Image.alpha_composite(whole, image)
    if entry.get("corners"):
        image = cut_corners(image, entry["corners"])
    foot = entry.get("foot")
    return Picture(
        premultiplied(image), foot=(round(image.width * foot[0]), round(image.height * foot[1])) if foot else None
    )


def render_files(entries):
    """All entries of one piece of work together, since the enlarging filter is quickest on many pictures at once."""
    prepared = [prepare(entry) for entry in entries]
    plain = [i for i, entry in enumerate(entries) if entry.get("smooth") or prepared[i][1] <= 1]
    grown = {}
    for i in plain:
        image, scale = prepared[i]
        grown[i] = (
            image
            if scale == 1
            else images.sharpen(images.resize(image, image.width * scale, image.height * scale), 0.8, 40)
        )
    others = [i for i in range(len(entries)) if i not in grown]
    for i, image in zip(others, images.enlarge([prepared[i] for i in others])):
        grown[i] = image
    return [finish(entry, grown[i]) for i, entry in enumerate(entries)]
