"""Soft white shapes of light and smoke. Effects colour them as they need."""

import numpy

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
    """Fades to the left and to both sides."""
    x, y = plane(width, height)
    return white((x + 1) / 2 * (1 - numpy.abs(y)) ** 1.2)
