"""The land around the throne."""

import numpy
from PIL import Image, ImageDraw, ImageFilter

from . import images
from .recipe import recipe
from .scenes import GREEN, Stage, solid, sunlight


@recipe
def court(width=640, height=500):
    """The throne's paved court with a way to each of its four barracks, seen from above. Whatever stands there is the game's."""
    grass = images.ground("grass/green", GREEN, width, height, 1.2, 2, 0.5)
    stones = images.ground("flat/road", GREEN[:4], width, height, 1.1, 3, 0.25)
    paved = Image.new("L", (width, height))
    pen = ImageDraw.Draw(paved)
    middle = (width // 2, round(height * 0.56))
    yards = [(width // 2, 150, 78, 42), (width // 2, 446, 78, 42), (108, middle[1] + 20, 84, 46), (532, middle[1] + 20, 84, 46)]
    for x, y, wide, high in [(*middle, 150, 92), *yards]:
        pen.ellipse((x - wide, y - high, x + wide, y + high), fill=255)
    pen.rectangle((width // 2 - 21, 140, width // 2 + 21, 450), fill=255)
    pen.rectangle((100, middle[1] + 4, 540, middle[1] + 36), fill=255)
    rough = numpy.array(paved.filter(ImageFilter.GaussianBlur(4))).astype(numpy.float32) / 255 - 0.5
    worn = images.mask(rough + (images.noise(width, height, 22, 5) - 0.5) * 0.45, 6, 0.95)
    rim = images.mask(rough + 0.3 + (images.noise(width, height, 22, 5) - 0.5) * 0.4, 5, 0.6)
    earth = images.ground("flat/dirt", GREEN[:5], width, height, 1.2, 3, 0.4)
    base = Image.composite(stones, Image.composite(earth, grass, rim), worn)
    light = (0.84 + 0.3 * images.noise(width, height, 170, 12))[:, :, None]
    stage = Stage(Image.fromarray(numpy.clip(numpy.array(base) * light, 0, 255).astype(numpy.uint8)))
    for name, x, y, scale in (
        ("pine", 30, 60, 1.3), ("pine2", 96, 24, 1.3), ("pine3", 180, 40, 1.2), ("mixed-summer", 10, 150, 1.2),
        ("deciduous-summer2", 460, 34, 1.3), ("deciduous-summer", 540, 64, 1.3), ("deciduous-summer3", 620, 30, 1.3),
        ("mixed-summer2", 626, 150, 1.2), ("pine2", 22, 440, 1.3), ("pine", 90, 486, 1.3), ("mixed-summer", 180, 490, 1.2),
        ("deciduous-summer", 470, 490, 1.3), ("deciduous-summer3", 560, 462, 1.3), ("deciduous-summer2", 632, 420, 1.3),
    ):
        stage.stand("terrain/forest/" + name, x, y, scale, 20, light=0.86)
    for number, x, y in ((1, 196, 196), (2, 444, 196), (3, 200, 372), (4, 440, 372)):
        stage.stand(f"scenery/monolith{number}", x, y, 1.25, 24)
    for x, y in ((230, 216), (410, 216), (230, 350), (410, 350)):
        stage.stand("items/brazier", x, y, 1.3, 14)
    image = sunlight((yield from stage.compose()))
    down, across = numpy.mgrid[0:height, 0:width]
    glow = numpy.exp(-(((across - middle[0]) / 190) ** 2 + ((down - middle[1]) / 130) ** 2))[:, :, None]
    pixels = numpy.array(image).astype(numpy.float32) * (0.86 + glow * numpy.array([0.42, 0.34, 0.16]))
    return solid(Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8)))
