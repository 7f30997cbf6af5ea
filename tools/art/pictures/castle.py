"""Castles: which corner piece stands on which corner of a field of hexagons."""

from . import images

# For each corner of a hexagon: where it lies in the 72 x 72 box, and the two neighbours that share it.
CORNERS = {
    "tr": ((54, 0), "n", "ne"),
    "r": ((72, 36), "ne", "se"),
    "br": ((54, 72), "se", "s"),
    "bl": ((18, 72), "s", "sw"),
    "l": ((0, 36), "sw", "nw"),
    "tl": ((18, 0), "nw", "n"),
}

# People: the stems of keep, keep beside castle, and castle pieces; then the floors of keep and castle.
STYLES = {
    "human": ("keep", "keep-castle", "castle", "castle/cobbles-keep", "flat/road"),
    "elf": ("elven/keep", "elven/keep-castle", "elven/castle", "castle/elven/keep", "castle/elven/grounds"),
    "orc": ("orcish/keep", "orcish/keep-fort", "orcish/fort", "castle/orcish/keep", "flat/dirt-dark"),
    "dwarf": ("outside-dwarven/dwarven-castle",) * 3
    + ("castle/cobbles-keep", "castle/outside-dwarven/dwarven-castle-floor"),
    "academy": ("sand/keep", "sand/keep-castle", "sand/castle", "castle/sand/cobbles", "castle/sand/dirt"),
    "undead": ("ruinkeep1", "ruinkeep1-castle", "ruin", "castle/cobbles-keep", "flat/stone-path"),
    "snow": ("snowy/keep", "snowy/keep-castle", "snowy/castle", "castle/snowy/cobbles", "frozen/snow"),
    "camp": ("encampment/tall-keep", "encampment/tall-keep-castle", "encampment/regular", "castle/encampment/tall-keep-tile", "castle/encampment/regular-tile"),
    "sea": ("aquatic-castle/keep", "aquatic-castle/keep-castle", "aquatic-castle/castle", "castle/aquatic-castle/cobbles", "castle/aquatic-castle/cobbles"),
}


def neighbours(column, row):
    odd = column & 1
    return {
        "n": (column, row - 1),
        "s": (column, row + 1),
        "ne": (column + 1, row - 1 + odd),
        "se": (column + 1, row + odd),
        "nw": (column - 1, row - 1 + odd),
        "sw": (column - 1, row + odd),
    }


def corner_name(tile, point):
    x, y = images.hexagon_place(*tile)
    return next(name for name, ((dx, dy), _, _) in CORNERS.items() if (x + dx, y + dy) == point)


def pieces(kinds, people="human"):
    """(point on the ground, picture, upper left corner) for every corner piece; `kinds` says K(eep), C(astle) or B(reached), where no wall
    stands any more, per hexagon."""
    keep, both, castle = STYLES[people][:3]
    found, done = [], set()
    for tile in kinds:
        x, y = images.hexagon_place(*tile)
        around = neighbours(*tile)
        for (dx, dy), first, second in CORNERS.values():
            point = (x + dx, y + dy)
            if point in done:
                continue
            done.add(point)
            tiles = [tile, around[first], around[second]]
            marks = [kinds.get(t) for t in tiles]
            if "B" in marks:
                continue
            names = [corner_name(t, point) for t in tiles]
            keeps, open_ = marks.count("K"), marks.count(None)
            piece = None
            if keeps == 0 and open_ == 2:
                piece = f"{castle}-convex-{names[marks.index('C')]}"
            elif keeps == 0 and open_ == 1:
                piece = f"{castle}-concave-{names[marks.index(None)]}"
            elif keeps == 1:
                own = names[marks.index("K")]
                if open_ == 2:
                    piece = f"{keep}-convex-{own}"
                elif open_ == 0:
                    piece = f"{both}-convex-{own}"
                else:
                    lord = tiles[marks.index("K")]
                    clockwise = kinds.get(neighbours(*lord)[CORNERS[own][1]]) == "C"
                    piece = f"{both}-{'cw' if clockwise else 'ccw'}-{own}"
            elif keeps == 2:
                other = next(i for i, mark in enumerate(marks) if mark != "K")
                piece = f"{keep}-concave-{names[other]}"
                if marks[other] == "C" and images.exists(f"terrain/castle/{both}-concave-{names[other]}"):
                    piece = f"{both}-concave-{names[other]}"
            if piece and images.exists("terrain/castle/" + piece):
                shift = (54, 72) if piece.rsplit("-", 1)[1] in ("tr", "br", "l") else (72, 108)
                found.append((point, "terrain/castle/" + piece, (point[0] - shift[0], point[1] - shift[1])))
    return sorted(found, key=lambda p: (p[0][1], p[0][0]))
