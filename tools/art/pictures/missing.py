"""Lists picture names that layouts, styles, tables and texts use and that have no picture."""

import json
import re

from .index import ROOT


def names_in(value):
    """Every picture that a layout or style names."""
    if isinstance(value, dict):
        for key, part in value.items():
            if key in ("picture", "pressed", "disabled", "fill") and isinstance(part, str):
                yield part
            else:
                yield from names_in(part)
    elif isinstance(value, list):
        for part in value:
            yield from names_in(part)


def used():
    """(where, name) for all names that are used."""
    for folder in ("style", "layout", "effect"):
        for path in sorted((ROOT / "res" / folder).rglob("*.json")):
            text = re.sub(r"(^|\s)//.*$", "", path.read_text(encoding="utf-8"), flags=re.M)
            for name in names_in(json.loads(text)):
                yield path.name, name
    for path in sorted((ROOT / "data" / "table").glob("*.tsv")):
        for name in re.findall(r"([\w#/-]+)\.(?:pvr\.ccz|png)", path.read_text(encoding="utf-8")):
            yield path.name, name
    for folder in ("app", "engine"):
        for path in sorted((ROOT / folder).rglob("*.cpp")):
            for name in re.findall(r'"([\w#/-]+)\.(?:pvr\.ccz|png)"', path.read_text(encoding="utf-8")):
                yield path.name, name


def report(index):
    known = index.names | set(index.same)

    def has_picture(name):
        name = re.sub(r"^(\d+)_.*", r"\1", name) if name not in known else name
        number = re.fullmatch(r"(.*\D|)(\d{1,9})", name)
        return (
            name in known
            or number is not None
            and any(prefix == number[1] and first <= int(number[2]) <= last for prefix, first, last, _ in index.ranges)
        )

    missing = {}
    for where, name in used():
        if name.startswith("/"):  # part of an address
            continue
        name = name.split("/")[-1].lstrip("#")
        if name.strip("_") and not name.startswith("_") and not has_picture(name):
            missing.setdefault(name, set()).add(where)
    for name, places in sorted(missing.items()):
        print(f"{name}: {', '.join(sorted(places))}")
    return 1 if missing else 0
