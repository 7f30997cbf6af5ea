"""Where fields, camps and mines stand on the upgrade screen."""

import numpy
from PIL import Image

from . import images
from .recipe import recipe
from .scenes import GREEN, Stage, ragged, solid


@recipe
def countryside():
    """A meadow with a path before the edge of a wood."""
    width, height = 640, 300
    grass = images.ground("grass/green", GREEN, width, height, 1.9, 2, 0.5)
    dirt = images.ground("flat/dirt", GREEN[:4], width, height, 2.0, 3, 0.5)
    path = images.polygon_mask((width, height), [(250, 300), (270, 205), (-40, 190), (-40, 160), (700, 176), (700, 206), (400, 210), (420, 300)])
    stage = Stage(Image.composite(dirt, grass, ragged(path, 8.5, 30, 5)))
    for x, y, name in (
        (10, 40, "pine2"), (70, 22, "pine"), (130, 34, "mixed-summer"), (190, 18, "pine3"), (250, 26, "deciduous-summer4"),
        (315, 14, "mixed-summer2"), (380, 26, "deciduous-summer2"), (440, 16, "deciduous-summer"), (500, 32, "mixed-summer"),
        (560, 20, "deciduous-summer3"), (625, 44, "deciduous-summer2"), (-8, 104, "pine"), (646, 112, "deciduous-summer"),
    ):
        stage.stand("terrain/forest/" + name, x, y, 1.6, 0, light=0.88)
    for name, x, y, size, foot, team in (
        ("items/straw-bale1", 470, 196, 1.5, 12, None),
        ("items/straw-bale2", 512, 214, 1.4, 12, None),
        ("scenery/well", 118, 176, 1.4, 16, None),
        ("units/human-peasants/peasant", 178, 200, 1.35, 20, "blue"),
        ("units/human-peasants/woodsman", 430, 178, 1.35, 20, "blue"),
        ("items/barrel", 62, 212, 1.1, 10, None),
        ("items/box", 36, 228, 1.1, 12, None),
        ("terrain/embellishments/flowers-mixed", 560, 250, 1.4, 0, None),
        ("terrain/embellishments/flowers-mixed3", 90, 262, 1.4, 0, None),
    ):
        stage.stand(name, x, y, size, foot, team)
    pixels = numpy.array((yield from stage.compose()).convert("RGB")).astype(numpy.float32)
    down, across = numpy.mgrid[0:height, 0:width]
    pixels *= (1.08 - 0.55 * numpy.clip(((across - 330) / 400) ** 2 + ((down - 150) / 200) ** 2, 0, 1))[:, :, None]
    return solid(Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8)))
