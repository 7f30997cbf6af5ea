"""Vector drawing for the interface: a thin layer over Cairo that thinks in plates with cut corners."""

import math
import re

import cairo
import numpy

INK = "#0A1113"
BRASS = [(0, "#F7E3AE"), (0.35, "#D9AC5B"), (0.7, "#A87733"), (1, "#7A5423")]
SIGN = [(0, "#FDF0C4"), (0.55, "#E8BE6C"), (1, "#B9853B")]


def colour(text, alpha=1.0):
    """'#RRGGBB' or '#RRGGBBAA' as four numbers from 0 to 1."""
    digits = text.lstrip("#")
    parts = [int(digits[i : i + 2], 16) / 255 for i in range(0, len(digits), 2)]
    return (*parts[:3], (parts[3] if len(parts) > 3 else 1.0) * alpha)


def stops(paint):
    """A gradient may be written as bare colours, evenly spread, or as (place, colour) pairs."""
    if isinstance(paint[0], str):
        return [(i / max(1, len(paint) - 1), c) for i, c in enumerate(paint)]
    return [tuple(stop) for stop in paint]


class Canvas:
    def __init__(self, width, height):
        self.width, self.height = width, height
        self.surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, math.ceil(width), math.ceil(height))
        self.pen = cairo.Context(self.surface)
        self.pen.set_line_join(cairo.LINE_JOIN_ROUND)
        self.pen.set_line_cap(cairo.LINE_CAP_ROUND)

    def pixels(self):
        """Premultiplied RGBA."""
        self.surface.flush()
        stride = self.surface.get_stride() // 4
        raw = numpy.frombuffer(self.surface.get_data(), numpy.uint8).reshape(self.surface.get_height(), stride, 4)
        return raw[:, : self.surface.get_width(), [2, 1, 0, 3]].copy()

    # Paths

    def points(self, corners, close=True):
        self.pen.new_path()
        for x, y in corners:
            self.pen.line_to(x, y)
        if close:
            self.pen.close_path()
        return self

    def ellipse(self, x, y, rx, ry, turn=0.0):
        pen = self.pen
        pen.new_path()
        pen.save()
        pen.translate(x, y)
        pen.rotate(math.radians(turn))
        pen.scale(rx, ry)
        pen.arc(0, 0, 1, 0, 2 * math.pi)
        pen.restore()
        pen.close_path()
        return self

    def path(self, text):
        """The few path commands that the hand-drawn icons need: M L H V C Z, capital or small."""
        pen = self.pen
        pen.new_path()
        for command, rest in re.findall(r"([MLHVCZmlhvcz])([^MLHVCZmlhvcz]*)", text):
            numbers = [float(n) for n in re.findall(r"-?\d*\.?\d+", rest)]
            small = command.islower()
            x, y = pen.get_current_point() if small else (0, 0)
            command = command.upper()
            if command == "Z":
                pen.close_path()
            elif command == "H":
                pen.line_to(numbers[0] + x, pen.get_current_point()[1])
            elif command == "V":
                pen.line_to(pen.get_current_point()[0], numbers[0] + y)
            elif command == "C":
                for i in range(0, len(numbers), 6):
                    if small:
                        pen.rel_curve_to(*numbers[i : i + 6])
                    else:
                        pen.curve_to(*numbers[i : i + 6])
            else:
                for i in range(0, len(numbers), 2):
                    if command == "M" and i == 0:
                        pen.move_to(numbers[0] + x, numbers[1] + y)
                    elif small:
                        pen.rel_line_to(*numbers[i : i + 2])
                    else:
                        pen.line_to(*numbers[i : i + 2])
        return self

    # Paint

    def fill(self, paint, alpha=1.0, keep=False):
        self._source(paint, alpha)
        self.pen.fill_preserve() if keep else self.pen.fill()
        return self

    def stroke(self, paint, width, alpha=1.0, keep=False):
        self._source(paint, alpha)
        self.pen.set_line_width(width)
        self.pen.stroke_preserve() if keep else self.pen.stroke()
        return self

    def _source(self, paint, alpha):
        if isinstance(paint, str):
            self.pen.set_source_rgba(*colour(paint, alpha))
            return
        if isinstance(paint, dict):  # a glow: {"glow": [...], "at": (x, y), "radius": r}
            gradient = cairo.RadialGradient(*paint["at"], 0, *paint["at"], paint["radius"])
            paint = paint["glow"]
        else:
            left, top, right, bottom = self.pen.path_extents()
            gradient = cairo.LinearGradient(0, top, 0, bottom)
        for place, tone in stops(paint):
            gradient.add_color_stop_rgba(place, *colour(tone, alpha))
        self.pen.set_source(gradient)


def octagon(width, height, inset, cut, bottom=None):
    """A rectangle with corners cut at 45 degrees; the cut shrinks with the inset so that nested rims stay parallel."""
    cut = max(cut - 0.586 * inset, 0)
    left, top, right = inset, inset, width - inset
    bottom = height - inset if bottom is None else bottom
    return [
        (left + cut, top),
        (right - cut, top),
        (right, top + cut),
        (right, bottom - cut),
        (right - cut, bottom),
        (left + cut, bottom),
        (left, bottom - cut),
        (left, top + cut),
    ]


def hexagon(width, height, inset, point):
    """A flat hexagon, its points left and right."""
    middle = height / 2
    slope = point / middle
    top, bottom = inset, height - inset
    left = inset * math.hypot(1, slope)
    tip = left + slope * (middle - inset)
    return [
        (tip, top),
        (width - tip, top),
        (width - left, middle),
        (width - tip, bottom),
        (tip, bottom),
        (left, middle),
    ]


def lozenge(x, y, rx, ry):
    return [(x, y - ry), (x + rx, y), (x, y + ry), (x - rx, y)]
