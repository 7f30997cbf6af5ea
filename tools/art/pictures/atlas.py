"""Lays pictures on pages, the highest first."""

import math

import numpy

SIDE = 2048  # the largest page
GAP = 2  # pixels around each picture that repeat its edge


class Placed:
    """A picture with its empty edges cut off, and where it went."""

    def __init__(self, name, picture):
        self.name, self.picture = name, picture
        pixels = picture.pixels
        self.full = pixels.shape[1], pixels.shape[0]
        self.left = self.top = 0
        if not any(picture.slices):
            alpha = pixels[:, :, 3]
            columns, rows = numpy.flatnonzero(alpha.any(axis=0)), numpy.flatnonzero(alpha.any(axis=1))
            if len(columns):  # one empty pixel stays, so that a scaled picture fades out at its edge
                self.left, self.top = max(0, columns[0] - 1), max(0, rows[0] - 1)
                pixels = pixels[self.top : rows[-1] + 2, self.left : columns[-1] + 2]
            else:
                pixels = pixels[:1, :1]
        self.pixels = pixels
        self.height, self.width = pixels.shape[:2]
        self.page = self.x = self.y = 0

    def record(self):
        foot = self.picture.foot or (self.full[0] // 2, self.full[1] // 2)
        places = (self.x, self.y, self.width, self.height, self.left, self.top, *self.full, *self.picture.slices, *foot)
        return [self.name, *(int(number) for number in places)]


def place(pictures, width=SIDE):
    """Gives every picture its page and place, each as high up as it goes; returns the heights of the pages."""
    skylines = []  # per page, how far down each column of 4 pixels is taken
    for item in sorted(pictures, key=lambda item: (-item.height, -item.width, item.name)):
        wide, high = math.ceil((item.width + 2 * GAP) / 4), item.height + 2 * GAP
        for item.page, skyline in enumerate(skylines):
            tops = numpy.lib.stride_tricks.sliding_window_view(skyline, wide).max(axis=1)
            column = int(tops.argmin())
            if tops[column] + high <= SIDE:
                break
        else:
            item.page, column, skyline = len(skylines), 0, numpy.zeros(math.ceil(width / 4), int)
            skylines.append(skyline)
        item.x, item.y = column * 4 + GAP, int(skyline[column : column + wide].max()) + GAP
        skyline[column : column + wide] = item.y - GAP + high
    return [int(skyline.max()) for skyline in skylines]


def height_with_room(filled):
    """The game paints its texts below the pictures; half a page will do for them."""
    return SIDE // 2 if filled <= SIDE // 4 + SIDE // 8 else SIDE


def width_for(pictures):
    """A page no larger than its pictures need, so that small groups stay small: about square, or as wide as the widest."""
    area = sum((item.width + 2 * GAP) * (item.height + 2 * GAP) for item in pictures)
    widest = 4 * math.ceil((max(item.width for item in pictures) + 2 * GAP) / 4)
    square = min(SIDE, max(widest, 64 * math.ceil(math.sqrt(area * 1.06) / 64)))
    heights = {width: place(pictures, width) for width in (square, widest)}
    return widest if len(heights[widest]) == 1 and widest * heights[widest][0] < square * sum(heights[square]) else square


def paint(pictures, number, width, height):
    page = numpy.zeros((height, width, 4), numpy.uint8)
    for item in pictures:
        if item.page == number:
            edged = numpy.pad(item.pixels, ((GAP, GAP), (GAP, GAP), (0, 0)), mode="edge")
            page[item.y - GAP : item.y + item.height + GAP, item.x - GAP : item.x + item.width + GAP] = edged
    return page
