"""What a recipe gives back, and the list of all recipes."""

from dataclasses import dataclass

import numpy

RECIPES = {}


@dataclass
class Picture:
    pixels: numpy.ndarray  # premultiplied RGBA, height x width x 4, 8 bits
    slices: tuple = (0, 0, 0, 0)  # left, top, right, bottom
    foot: tuple = None  # the point that stands on the picture's place; none means the middle


def recipe(function):
    """A picture with "draw": NAME in the index is made by the function NAME with the entry's other fields.

    A recipe that needs enlarged pictures yields them as [(image, factor), ...] and is sent the results: so the slow filter
    runs once for many recipes.
    """
    RECIPES[function.__name__] = function
    return function


def premultiplied(image):
    """A Pillow image as premultiplied pixels."""
    pixels = numpy.array(image.convert("RGBA"))
    alpha = pixels[:, :, 3:4].astype(numpy.uint16)
    pixels[:, :, :3] = (pixels[:, :, :3] * alpha + 127) // 255
    return pixels
