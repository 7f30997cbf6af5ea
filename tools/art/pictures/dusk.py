"""The login's picture: three heroes before their land at dusk. Fires burn between the two, so each is a picture of its own."""

import random

import numpy
from PIL import Image, ImageEnhance, ImageFilter

from . import images
from .recipe import Picture, premultiplied, recipe
from .scenes import solid

WIDTH, HEIGHT = 640, 1136
HEROES = (("elves/sorceress", 104, 872, 1.10), ("humans/royal-warrior", 338, 915, 1.32), ("dwarves/lord", 566, 912, 1.0))

# The colour of the light from the sky down to the grass, 200 being that of day.
LIGHT = ((0, (44, 66, 104)), (0.22, (88, 90, 122)), (0.4, (218, 140, 118)), (0.52, (250, 164, 104)), (0.64, (136, 100, 86)), (1, (44, 42, 50)))
SUN = (505, 452)  # behind the mountains
WINDOWS = ((383, 546), (402, 543), (413, 543))
EMBER = numpy.array([255, 168, 84])


def plane():
    down, across = numpy.mgrid[0:HEIGHT, 0:WIDTH].astype(numpy.float32)
    return across, down


def darker_below(pixels, ground=(14, 26, 30)):
    """Where the panels stand."""
    share = (numpy.clip((numpy.arange(HEIGHT) / HEIGHT - 0.64) * 6.5, 0, 1) * 0.93)[:, None, None]
    return pixels * (1 - share) + numpy.array(ground) * share


@recipe
def dusk_land():
    story = images.load("story/landscape-mountains-04.jpg").convert("RGB")
    story = story.resize((round(story.width * HEIGHT / story.height), HEIGHT), Image.LANCZOS).crop((560, 0, 560 + WIDTH, HEIGHT))
    pixels = numpy.array(ImageEnhance.Color(story).enhance(0.72)).astype(numpy.float32)
    rows = numpy.arange(HEIGHT) / HEIGHT
    light = numpy.stack([numpy.interp(rows, [place for place, _ in LIGHT], [tone[i] for _, tone in LIGHT]) for i in range(3)], -1)
    pixels *= light[:, None, :] / 200
    across, down = plane()
    far = numpy.hypot((across - SUN[0]) / 330, (down - SUN[1]) / 190)
    pixels += numpy.exp(-(far**2) * 2.2)[:, :, None] * numpy.array([118, 58, 16])
    choose = random.Random(5)
    for _ in range(90):
        x, y = choose.randrange(4, WIDTH - 4), int(300 * choose.random() ** 1.4)
        if pixels[y, x, 2] > 1.5 * pixels[y, x, 0]:  # clear sky, neither cloud nor snow
            pixels[y, x] += choose.uniform(50, 150)
            pixels[y - 1 : y + 2, x - 1 : x + 2] += choose.uniform(6, 26)
    for x, y in WINDOWS:
        glow = numpy.exp(-((across - x) ** 2 + (down - y) ** 2) / 90)[:, :, None]
        pixels += glow * EMBER * 0.5
        pixels[y - 6 : y + 7, x - 2 : x + 3] = (255, 214, 130)
    top = (numpy.clip(1 - rows * 3.2, 0, 1) * 0.3)[:, None, None]  # behind the name
    pixels = darker_below(pixels * (1 - top) + numpy.array([16, 26, 52]) * top)
    return solid(Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8)))


def lit_from_behind(hero):
    """Evening on a figure, and the glow of the fires along its edge."""
    alpha = numpy.array(hero.getchannel("A")).astype(numpy.float32) / 255
    pixels = numpy.array(hero.convert("RGB")).astype(numpy.float32) * numpy.array([0.96, 0.87, 0.84])
    inner = numpy.array(hero.getchannel("A").filter(ImageFilter.MinFilter(5)).filter(ImageFilter.GaussianBlur(4))).astype(numpy.float32) / 255
    edge = numpy.clip(alpha - inner, 0, 1)
    pixels += edge[:, :, None] * EMBER * 0.9
    return images.with_alpha(Image.fromarray(numpy.clip(pixels, 0, 255).astype(numpy.uint8)), hero.getchannel("A"))


@recipe
def dusk_heroes():
    image = Image.new("RGBA", (WIDTH, HEIGHT))
    for name, middle, bottom, scale in HEROES:
        hero = images.load("portraits/" + name)
        hero = lit_from_behind(images.sharpen(images.resize(hero, hero.width * scale, hero.height * scale), 1.2, 50))
        shadow = Image.new("L", image.size)
        shadow.paste(hero.getchannel("A"), (round(middle - hero.width / 2), round(bottom - hero.height)))
        shadow = shadow.filter(ImageFilter.GaussianBlur(12)).point(lambda v: v // 2)
        image.alpha_composite(images.with_alpha(Image.new("RGB", image.size, (16, 18, 30)), shadow))
        images.lay(image, hero, middle - hero.width / 2, bottom - hero.height)
    pixels = darker_below(numpy.array(image.convert("RGB")).astype(numpy.float32))
    foot = numpy.clip((min(bottom for *_, bottom, _ in HEROES) - numpy.arange(HEIGHT)) / 70, 0, 1)[:, None]  # where the first is cut
    alpha = Image.fromarray((numpy.array(image.getchannel("A")) * foot).astype(numpy.uint8))
    return Picture(premultiplied(images.with_alpha(Image.fromarray(pixels.astype(numpy.uint8)), alpha)))
