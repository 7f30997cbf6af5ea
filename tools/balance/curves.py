"""Curves that the generators of the city share."""

import math

from things import FOOD, ORE, STONE, WOOD


def pairs(text):
    return {int(key): float(value) for key, value in (pair.split(":") for pair in text.split())}


def nice(value, digits=2):
    """Rounded to a few leading digits: 1234 becomes 1200, 12345 becomes 12000."""
    if value < 10 ** digits:
        return round(value)
    step = 10 ** (math.floor(math.log10(value)) + 1 - digits)
    return int(round(value / step) * step)


def grow(start, ratios):
    """A row of values in which each is the one before times the ratio of its level."""
    values = [start]
    for ratio in ratios:
        values.append(values[-1] * ratio)
    return values


def resources(amount):
    """What buildings cost: the same of food, wood and stone, a little less ore."""
    amount = nice(amount, 3)
    return {FOOD: amount, WOOD: amount, STONE: amount, ORE: nice(amount * 0.8, 3)}
