"""Pictures in other colours than their own."""

import numpy

from .recipe import Picture

TONES = {
    "red": "#E2564A", "orange": "#F08A3C", "gold": "#F2C24E", "lime": "#B4D85A", "green": "#5CBF6A", "teal": "#4FC4BE",
    "blue": "#5C9CF0", "purple": "#A97BEA", "rose": "#F08CB8", "copper": "#D88A58", "brown": "#A87C58", "silver": "#D8E2E8", "dark": "#6C7C8C",
}


def dyed(picture, tone):
    """In another colour: its shadows stay dark and its lights white."""
    pixels = picture.pixels.astype(float)
    alpha = numpy.maximum(pixels[:, :, 3:4], 1)
    plain = pixels[:, :, :3] / alpha
    light = plain @ (0.3, 0.59, 0.11)
    colour = numpy.array([int(tone[at : at + 2], 16) for at in (1, 3, 5)]) / 255
    ramp = numpy.stack([numpy.interp(light, (0, 0.55, 1), (0, channel, 1)) for channel in colour], axis=2)
    pixels[:, :, :3] = (0.8 * ramp + 0.2 * plain) * alpha
    return Picture(numpy.clip(pixels, 0, 255).astype(numpy.uint8), picture.slices, picture.foot)
