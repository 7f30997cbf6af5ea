"""Land outside the walls: behind fields, camps and mines on their own screens, above letters, on pages with nothing to tell."""

import numpy
from PIL import Image

from . import images
from .recipe import Picture, premultiplied, recipe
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


@recipe
def clearing(things, ground="grass/green", zoom=1.35, behind="mountains-03", above=96):
    """A patch of ground in the evening with a few things on it, for pages on which nothing has happened yet. Without `zoom` it
    measures 460 x 230. What one sees `behind` it reaches higher by `above`, and fades into the page."""
    width, height = round(460 * zoom), round(230 * zoom)
    soil = images.ground(ground, GREEN[:4], width, height, 1.5 * zoom, 3, 0.5).convert("RGBA")
    down, across = numpy.mgrid[0:height, 0:width]
    inside = 1 - ((across / width - 0.5) / 0.46) ** 2 - ((down / height - 0.68) / 0.27) ** 2
    soil.putalpha(images.mask(inside + (images.noise(width, height, round(30 * zoom), 4) - 0.5) * 0.9 - 0.25, 2.2))
    image = distance(behind, width, height + above)
    images.lay(image, soil, 0, above)
    stage = Stage(image)
    for i, tree in enumerate(("pine2", "mixed-summer", "pine", "deciduous-summer", "pine3", "mixed-summer2", "pine4", "deciduous-summer2", "pine", "mixed-summer")):
        stage.stand("terrain/forest/" + tree, width * (0.14 + i * 0.08), above + height * 0.4 + i * 5 % 3 * 5, 1.15, -90, light=0.62)
    for name, x, y, scale in things:
        is_person = name.startswith("units")
        stage.stand(name, x * zoom, y * zoom + above, scale * zoom, 20, "blue" if is_person else None, mirror=is_person and x > 230)
    image = yield from stage.compose()
    return Picture(premultiplied(images.shade(image, 0.9, 0.85, (222, 232, 255))))


def distance(behind, width, height):
    """Mountains at dusk, as one sees them over the wood."""
    story = images.load("story/landscape-" + behind + ".jpg").convert("RGB")
    scale = max(height * 0.8 / story.height, width / story.width)
    story = story.resize((round(story.width * scale), round(story.height * scale)), Image.LANCZOS)
    left = (story.width - width) // 2
    image = Image.new("RGBA", (width, height))
    image.paste(story.crop((left, 0, left + width, height)), (0, 0))
    down, across = numpy.mgrid[0:height, 0:width]
    inside = 1 - ((across / width - 0.5) / 0.47) ** 2 - ((down / height - 0.5) / 0.5) ** 2
    image.putalpha(images.mask(numpy.minimum(inside - 0.3, (0.72 - down / height) * 3), 1.8))
    return images.shade(image, 0.85, 0.9, (255, 214, 190))
