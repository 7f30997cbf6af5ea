"""Land outside the walls: where the trials begin, above a march."""

import numpy
from PIL import Image

from . import images
from .recipe import recipe
from .scenes import GREEN, Stage, ragged, solid


@recipe
def countryside(things, ground="grass/green"):
    """A meadow with a path before the edge of a wood, and on it `things`, each as [file, x, y, scale]."""
    width, height = 640, 300
    grass = images.ground(ground, GREEN[:6], width, height, 1.9, 2, 0.5)
    dirt = images.ground("flat/dirt", GREEN[:4], width, height, 2.0, 3, 0.5)
    path = images.polygon_mask((width, height), [(250, 300), (270, 205), (-40, 190), (-40, 160), (700, 176), (700, 206), (400, 210), (420, 300)])
    stage = Stage(Image.composite(dirt, grass, ragged(path, 8.5, 30, 5)))
    for x, y, name in (
        (10, 40, "pine2"), (70, 22, "pine"), (130, 34, "mixed-summer"), (190, 18, "pine3"), (250, 26, "deciduous-summer4"),
        (315, 14, "mixed-summer2"), (380, 26, "deciduous-summer2"), (440, 16, "deciduous-summer"), (500, 32, "mixed-summer"),
        (560, 20, "deciduous-summer3"), (625, 44, "deciduous-summer2"), (-8, 104, "pine"), (646, 112, "deciduous-summer"),
    ):
        stage.stand("terrain/forest/" + name, x, y, 1.6, 0, light=0.88)
    for name, x, y, size in things:
        is_person = name.startswith("units")
        stage.stand(name, x, y, size, 16, "blue" if is_person else None, mirror=is_person and x > width / 2)
    pixels = numpy.array((yield from stage.compose()).convert("RGB")).astype(numpy.float32)
    down, across = numpy.mgrid[0:height, 0:width]
    pixels *= (1.08 - 0.55 * numpy.clip(((across - 330) / 400) ** 2 + ((down - 150) / 200) ** 2, 0, 1))[:, :, None]
    return solid(Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8)))
