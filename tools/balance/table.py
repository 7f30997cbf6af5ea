"""What all generators share: how a table is written, and how a computed number becomes one that a player likes to read."""

import math
from pathlib import Path

PROJECT = Path(__file__).resolve().parents[2]

SILVER, GOLD, POWER, FOOD, WOOD, STONE, ORE = 341, 342, 345, 357, 358, 359, 360
HERO_EXP = 350


def number(value):
    """A number as the tables write it: no trailing zeros, no exponent."""
    text = f"{value:.4f}".rstrip("0").rstrip(".")
    return text if text != "-0" else "0"


def cell(value):
    if value is None:
        return ""
    if isinstance(value, dict):  # pairs
        return " ".join(f"{key}:{number(amount)}" for key, amount in value.items())
    if isinstance(value, (list, tuple)):  # triples, or plain numbers
        return " ".join(":".join(number(part) for part in entry) if isinstance(entry, tuple) else number(entry)
                        for entry in value)
    return number(value) if isinstance(value, (int, float)) else str(value)


def write(name, rows):
    """Rows are dictionaries; the first one fixes the columns."""
    columns = list(rows[0])
    for row in rows:
        assert list(row) == columns, f"{name}: {row}"
    lines = ["\t".join(columns)] + ["\t".join(cell(row[column]) for column in columns) for row in rows]
    (PROJECT / f"data/table/{name}.tsv").write_text("\n".join(lines) + "\n")


def read(name):
    lines = (PROJECT / f"data/table/{name}.tsv").read_text().splitlines()
    columns = lines[0].split("\t")
    return [dict(zip(columns, line.split("\t"))) for line in lines[1:]]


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
