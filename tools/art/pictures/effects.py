"""Soft white shapes of light and smoke. Effects colour them as they need."""

import random

import numpy

from . import images
from .recipe import Picture, recipe


def plane(width, height):
    """For each pixel its way from the middle, from -1 to 1."""
    x = (numpy.arange(width) + 0.5) / width * 2 - 1
    y = (numpy.arange(height) + 0.5) / height * 2 - 1
    return numpy.meshgrid(x, y)


def white(alpha):
    """White, as strong as `alpha` says, from 0 to 1."""
    value = (numpy.clip(alpha, 0, 1) * 255 + 0.5).astype(numpy.uint8)
    return Picture(numpy.repeat(value[:, :, None], 4, axis=2))


@recipe
def soft_glow(size=128, sharpness=2):
    x, y = plane(size, size)
    return white(numpy.clip(1 - numpy.hypot(x, y), 0, 1) ** sharpness)


@recipe
def soft_ring(size=128, width=0.12):
    x, y = plane(size, size)
    return white(numpy.exp(-(((numpy.hypot(x, y) - (1 - 2.5 * width)) / width) ** 2)))


@recipe
def soft_dome(width=180, height=220):
    """A clear bubble, lit from above and from the right, that fades towards its foot."""
    x, y = plane(width, height)
    far = numpy.hypot(x, y) * 1.08
    lit = 0.45 + 0.55 * numpy.clip(0.5 + (x - y) / 2.8, 0, 1)
    rim = numpy.exp(-(((far - 0.92) / 0.045) ** 2)) * 0.6
    inside = numpy.where(far < 0.92, far**2.6 * 0.5, 0)
    return white((rim + inside) * lit * numpy.clip((1 - y) * 2.2, 0, 1))


@recipe
def soft_rays(size=256, count=12):
    x, y = plane(size, size)
    distance = numpy.hypot(x, y)
    waves = 0.5 + 0.5 * numpy.cos(numpy.arctan2(y, x) * count)
    narrow = waves**3 * (0.75 + 0.25 * numpy.cos(numpy.arctan2(y, x) * count / 2))
    return white(narrow * numpy.clip(1 - distance, 0, 1) ** 0.8 * numpy.clip(distance * 6, 0, 1))


@recipe
def soft_spark(size=48):
    """A star with four points."""
    x, y = plane(size, size)
    cross = numpy.clip(1 - (numpy.abs(x) ** 0.5 + numpy.abs(y) ** 0.5), 0, 1) * 2.2
    return white(cross + numpy.clip(1 - numpy.hypot(x, y) * 3, 0, 1))


@recipe
def soft_puff(size=64):
    """A small cloud: a few soft discs on each other."""
    x, y = plane(size, size)
    alpha = numpy.zeros_like(x)
    for at_x, at_y, radius in (
        (0, 0.1, 0.8),
        (-0.35, 0.25, 0.55),
        (0.35, 0.2, 0.6),
        (0.1, -0.35, 0.55),
        (-0.25, -0.2, 0.5),
    ):
        part = numpy.clip(1 - numpy.hypot(x - at_x, y - at_y) / radius, 0, 1)
        alpha = 1 - (1 - alpha) * (1 - 0.5 * part**1.3)
    return white(alpha * 0.9)


@recipe
def soft_trail(width=64, height=16):
    """Fades to the left and to both sides, with a round head."""
    x, y = plane(width, height)
    return white((x + 1) / 2 * (1 - numpy.abs(y)) ** 1.2 * numpy.clip((1 - x) * 4, 0, 1) ** 0.7)


@recipe
def cloud_bank(width=640, height=680, seed=7):
    """Heaped clouds that fill the picture down to their uneven lower edge."""
    choose = random.Random(seed)
    light, shade = numpy.array([232, 236, 232.0]), numpy.array([128, 148, 158.0])
    down, across = numpy.mgrid[0:height, 0:width].astype(float)
    # What makes heaps of the discs: each pixel looks a little aside, by waves of several lengths.
    for length, way in ((120, 70), (50, 34), (22, 16), (9, 7)):
        down += (images.noise(width, height, length, seed + length) - 0.5) * way
        across += (images.noise(width, height, length, seed + length + 1) - 0.5) * way

    solid = height - 60  # below it only single heaps
    rest = height - numpy.arange(height)[:, None] * numpy.ones(width)
    tone = numpy.empty((height, width, 3))
    tone[:] = shade
    alpha = numpy.clip((rest - height + solid) / 24, 0, 1)
    for row in range(8):
        middle = row * (solid - 30) / 7
        for x in range(-20, width + 80, 100):
            radius = choose.uniform(64, 108) if row < 7 else choose.uniform(56, 92)
            dx = (across - x - choose.uniform(-40, 40)) / radius
            dy = (down - middle - choose.uniform(-26, 20)) / radius
            reach = numpy.hypot(dx, dy)
            cover = numpy.clip((1 - reach) * 3, 0, 1)
            cover = cover * cover * (3 - 2 * cover)
            lit = numpy.clip(0.55 + 0.3 * dx - 0.42 * dy, 0, 1)[:, :, None]
            tone += (shade + (light - shade) * lit - tone) * (cover * 0.85)[:, :, None]
            alpha = numpy.maximum(alpha, cover * numpy.clip(rest / 40, 0, 1))
    pixels = numpy.dstack((tone * alpha[:, :, None], alpha * 255))
    return Picture(numpy.clip(pixels + 0.5, 0, 255).astype(numpy.uint8))


@recipe
def turning_ring(size=64, tone=(247, 227, 174)):
    """A bright head with a tail that fades against the clock, on a dark ground so that it shows on anything."""
    x, y = plane(size, size)
    reach = numpy.hypot(x, y)
    tail = (numpy.arctan2(x, -y) / (2 * numpy.pi)) % 1  # clockwise, from the top
    ring = numpy.clip((0.13 - numpy.abs(reach - 0.68)) * size / 5, 0, 1) * (0.12 + 0.88 * tail**1.5)
    ground = numpy.clip((1 - reach) * 6, 0, 1) * 0.6
    alpha = ring + ground * (1 - ring)
    colour = [ring * part + ground * (1 - ring) * dark for part, dark in zip(tone, (10, 17, 19))]
    return Picture((numpy.dstack((*colour, alpha * 255)) + 0.5).astype(numpy.uint8))


@recipe
def soft_drop(size=48):
    """A drop of rain on its way down: a thin upright line."""
    x, y = plane(size, size)
    return white(numpy.exp(-((x * size / 2) ** 2) / 1.2) * numpy.clip(1 - numpy.abs(y), 0, 1) ** 0.6)
