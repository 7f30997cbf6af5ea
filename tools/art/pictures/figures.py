"""Figures with actions: finds the frames of a unit among the files of the art package."""

import functools
import hashlib
import os
import re

from . import engines, images

SCALE = 1.2
LARGE = 2.5  # as heroes fight
TEAMS = {"": "blue", "_red": "red"}  # how a figure's name ends when it stands on the other side

# Which words in a file's name tell what the unit does there, the best first, and how long one picture is shown.
ACTIONS = {
    "stand": (("stand", "standing", "idle-loop", "flying", "fly"), 130),
    "walk": (("run", "moving", "walk", "move", "flying", "fly"), 90),
    "attack": (
        ("attack", "melee", "sword", "slash", "pierce", "blade", "bow", "ranged", "strike", "magic", "claw", "bite", "horn"),
        80,
    ),
    "hit": (("defend", "defense"), 160),
    "die": (("die", "death", "dying"), 110),
    "cast": (("magic", "leading", "lead", "heal", "healing", "cast", "summon", "ranged", "attack"), 100),
}
AWAY = re.compile(r"-(n|ne|nw|s|sw|north|ne\d*|n\d*)(-|\d|$)")  # seen from behind or from the front
MOST = 8  # pictures an action needs at most

PEOPLES = {
    "human": ("human-",),
    "elf": ("elves", "woses"),
    "orc": ("orcs", "goblins", "trolls", "ogres", "drakes"),
    "dwarf": ("dwarves",),
    "academy": ("dunefolk",),
    "undead": ("undead",),
}


def people_of(unit):
    unit = unit.split()[-1]
    return next((people for people, starts in PEOPLES.items() if unit.startswith(starts)), "monster")


def exists(unit):
    return images.exists("units/" + unit.split()[-1])


@functools.cache
def all_units():
    """Every picture below units/, by folder."""
    found = {}
    for name in sorted(images.pictures()):
        folder, unit = os.path.split(name)
        if folder.startswith("units/"):
            found.setdefault(folder, []).append(unit)
    return found


def words(name):
    return "".join(sorted(re.findall(r"[a-z]+", name.lower())))


@functools.cache
def unit_of(portrait):
    """The unit that a portrait shows: the same words in its name, in whatever order, rather among its own people."""
    folder, name = portrait.split("/")[-2:]
    name = re.sub(r"-\d+$", "", name)
    female = "+female" in name
    plain = name.replace("+female", "")
    found = []
    for place, names in all_units().items():
        for unit in names:
            if re.search(r"-(attack|defend|die|death|melee|bow|ranged|idle|stand|run|magic)", unit):
                continue
            base = unit.replace("+female", "")
            if "".join(sorted(words(base))) == "".join(sorted(words(plain))):
                same_people = folder.rstrip("s")[:4] in place
                found.append((not same_people, female != ("+female" in unit), len(place), f"{place[6:]}/{unit}"))
    return min(found)[3] if found else None


def frames_of(unit):
    """The files of each action: [base] where the package has nothing of the kind."""
    folder, base = os.path.split("units/" + unit)
    if base.endswith("-1"):  # the first of a row: it flaps its wings whatever else it does
        row = [f"{folder}/{name}" for name in all_units()[folder] if re.fullmatch(re.escape(base[:-1]) + r"\d", name)]
        return {action: row if action in ("stand", "walk") else row[:1] for action in ACTIONS}
    others = [name[len(base) :] for name in all_units().get(folder, ()) if name.startswith(base + "-")]
    result = {}
    for action, (signs, _) in ACTIONS.items():
        series = {}
        for rest in others:
            if AWAY.search(rest) or action not in ("hit", "die") and re.search("defend|die|death", rest):
                continue
            place = next((i for i, sign in enumerate(signs) if re.search(rf"(^|-){sign}(\d|-|$)", rest)), None)
            if place is not None:
                series.setdefault((place, re.sub(r"-?\d+$", "", rest)), []).append(rest)
        # Of two good series the one at close quarters: where both are there, a figure carries the weapon for that.
        best = min(series, key=lambda key: ("crossbow" in key[1], key[0], -len(series[key]), "ranged" in key[1], key[1]), default=None)
        chosen = sorted(series[best], key=lambda rest: [int(n) for n in re.findall(r"\d+", rest)]) if best else []
        if len(chosen) > MOST:
            chosen = [chosen[i * len(chosen) // MOST] for i in range(MOST)]
        result[action] = [f"{folder}/{base}{rest}" for rest in chosen] or [f"{folder}/{base}"]
    if len(result["attack"]) > 1 or result["attack"][0] != f"{folder}/{base}":
        result["attack"] = result["attack"] + [f"{folder}/{base}"]
    return result


@functools.cache
def looks(unit):
    """(actions, files, room for the largest of them, foot, whether it wears a colour) of a unit."""
    actions = frames_of(unit)
    files = sorted({file for frames in actions.values() for file in frames})
    sizes = [images.size_of(file) for file in files]
    room = [max(width for width, _ in sizes), max(height for _, height in sizes)]
    standing = images.load(f"units/{unit}")
    foot = [0.5, ((room[1] - standing.height) / 2 + standing.getbbox()[3] - 3) / room[1]]
    return actions, files, room, foot, standing != images.recolour(standing, "blue")


def figure(name, unit):
    """(pictures, motions) of one unit in both colours; the motions are named after `name`. "thrower dwarves/fighter" is an
    engine with its crew."""
    if " " in unit:
        return manned_engine(name, *unit.split())
    actions, files, room, foot, wears_colour = looks(unit)
    pictures, motions = {}, []
    for ending, team in TEAMS.items():
        look = ending if wears_colour else ""
        for file in files:
            entry = {"file": file, "team": team, "room": room, "scale": SCALE, "smooth": True, "foot": foot}
            pictures.setdefault(frame_name(file, look), entry)
        for action, frames in actions.items():
            motions.append((name + ending, action, ACTIONS[action][1], [frame_name(file, look) for file in frames]))
    return pictures, motions


def manned_engine(name, engine, crew):
    """Whoever serves it walks beside it, stands while it shoots, and falls with it."""
    actions, _, _, _, wears_colour = looks(crew)
    man = images.load("units/" + crew).getbbox()
    far = 13 if man[3] - man[1] > 36 else 0  # tall people stand further out
    base, walk, falls = f"units/{crew}", actions["walk"][:: max(1, len(actions["walk"]) // 4)], actions["die"][-3:]
    plans = {
        "stand": [(base, {})],
        "walk": [(file, {"roll": 24 * i}) for i, file in enumerate(walk)],
        "attack": [(base, {"shot": shot}) for shot in range(engines.shots(engine))],
        "hit": [(actions["hit"][0], {})],
        "die": [(file, {"falls": (i + 1) / len(falls)}) for i, file in enumerate(falls)],
    }
    plans["cast"] = plans["attack"]
    pictures, motions = {}, []
    for ending, team in TEAMS.items():
        look = ending if wears_colour else ""
        for action, frames in plans.items():
            names = []
            for file, state in frames:
                names.append(frame_name(f"{engine} {file} {state}", look))
                pictures[names[-1]] = {"draw": "engine", "kind": engine, "crew": file, "far": far, "team": team, "scale": SCALE, **state}
            motions.append((name + ending, action, ACTIONS[action][1], names))
    return pictures, motions


def frame_name(file, ending):
    """Short, since there are thousands and only motions name them."""
    return "u" + hashlib.blake2b(file.encode(), digest_size=4).hexdigest() + ending[:2]
