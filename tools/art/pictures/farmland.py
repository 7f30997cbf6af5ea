"""What lies flat on the map's ground around those who live there: acres, trodden earth."""

import random

import numpy
from PIL import Image

from . import images
from .recipe import Picture, premultiplied, recipe
from .scenes import GREEN

# The crop's light and dark side, and how much of each furrow it covers.
CROPS = {
    "wheat": ((196, 164, 84), (158, 124, 56), 0.97),
    "barley": ((164, 156, 82), (122, 114, 54), 0.95),
    "greens": ((98, 134, 48), (60, 92, 32), 0.78),
    "vines": ((74, 112, 42), (44, 72, 26), 0.6),
    "fallow": ((118, 90, 58), (92, 68, 44), 0.5),
}


@recipe
def acre(crop, width=196, height=100, rows=10, turned=False, seed=1):
    """A ploughed lozenge that lies as the map's tiles do, with furrows along one of its edges and a hedge around it."""
    soil = numpy.array(images.ground("flat/dirt", GREEN[:5], width, height, 1.0, seed, 0.5)).astype(numpy.float32) * 0.82
    down, across = numpy.mgrid[0:height, 0:width].astype(numpy.float32)
    x, y = (across - width / 2) / (width / 2 - 1), (down - height / 2) / (height / 2 - 0.5)
    along, over = (x - y, x + y) if turned else (x + y, x - y)
    rough, fine = images.noise(width, height, 26, seed + 3), images.noise(width, height, 4, seed + 5, 1)
    furrow = (over + (rough - 0.5) * 0.05 + 1) / 2 * rows
    ridge = 0.5 - 0.5 * numpy.cos(furrow * 2 * numpy.pi)
    side = numpy.sin(furrow * 2 * numpy.pi) * (1 if turned else -1)  # the light comes from the upper right
    light, dark, cover = CROPS[crop]
    tone = numpy.array(dark) + (numpy.array(light) - numpy.array(dark)) * numpy.clip(0.5 + 0.45 * side + (fine - 0.5) * 0.9, 0, 1)[:, :, None]
    grown = numpy.clip((ridge - (1 - cover) + (fine - 0.5) * 0.6) * 4, cover * 0.6, 1)[:, :, None]
    pixels = soil * (0.86 + 0.2 * ridge[:, :, None]) * (1 - grown) + tone * grown
    pixels *= (0.9 + 0.2 * rough)[:, :, None]
    edge = 1 - numpy.maximum(abs(along), abs(over))
    bush = images.noise(width, height, 7, seed + 7, 1)
    hedge = numpy.clip((0.1 + (bush - 0.5) * 0.16 + (rough - 0.5) * 0.22 - edge) * 14, 0, 1)[:, :, None]
    shadow = numpy.clip(1 - abs(edge - 0.13) * 12, 0, 1)[:, :, None] * 0.3
    leaves = numpy.array((58, 84, 34)) * (0.55 + 0.9 * bush[:, :, None])
    pixels = pixels * (1 - shadow) * (1 - hedge) + leaves * hedge
    image = Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8))
    return Picture(premultiplied(images.with_alpha(image, images.mask(edge + (bush - 0.5) * 0.08 - 0.01, 16, 0.72))))


@recipe
def trodden(width=280, height=250, seed=2):
    """Earth that many feet have worn bare around a town, and the path that leads down from its gate."""
    soil = images.ground("flat/dirt", GREEN[:5], width, height, 1.0, seed, 0.45)
    down, across = numpy.mgrid[0:height, 0:width].astype(numpy.float32)
    middle = (width / 2, height * 0.36)
    court = 1 - numpy.hypot((across - middle[0]) / (width * 0.42), (down - middle[1]) / (height * 0.3))
    bend = middle[0] + 18 * numpy.sin((down - middle[1]) / height * 6)
    path = 0.62 - abs(across - bend) / 34 - numpy.clip((down / height - 0.8) * 5, 0, 2)
    rough = images.noise(width, height, 30, seed + 3) - 0.5
    worn = numpy.maximum(court, numpy.where(down > middle[1], path, -1)) + rough * 0.5
    return Picture(premultiplied(images.with_alpha(soil, images.mask(worn - 0.2, 2.6, 0.82))), foot=(width // 2, round(middle[1])))
