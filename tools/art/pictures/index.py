"""Reads res/art: what each picture name is made of."""

import json
import pathlib
import re

from . import dyes, figures, forms, images

HEROES = range(10000, 15000)
FOES = range(180000, 189000)  # of heroes
TROOPS = range(80000, 85000)
ROOT = pathlib.Path(__file__).resolve().parents[3]
OBJECTS = ROOT / "data" / "table" / "L_ObjectIcon.tsv"
PEOPLE = ROOT / "data" / "table" / "L_People.tsv"
EARNED_FACES = ROOT / "data" / "table" / "L_HeadOfAchievement.tsv"


def plain(file):
    """A file's own name in the form of picture names."""
    return re.sub(r"[^a-z0-9]+", "_", pathlib.Path(file).stem.lower())


class Index:
    def __init__(self, folder=ROOT / "res" / "art"):
        self.groups = {}  # group -> name -> entry
        self.options = {}  # group -> its settings
        self.same = {}  # further name -> name
        self.motions = []
        self.ranges = []  # (prefix, first, last, names)
        self.looks = {}  # portrait -> unit, where their names don't tell
        self.portraits = {}  # id -> portrait, or [portrait, unit]
        self.units = {}  # id -> unit
        self.copies = {}  # name -> the picture that lies once more under this name, its group, and its width there
        self.townsfolk = set()  # figures that live in the city
        for path in sorted(folder.glob("*.json")):
            try:
                self._read(json.loads(path.read_text(encoding="utf-8")), path.stem)
            except (ValueError, KeyError) as error:
                raise SystemExit(f"{path}: {error}") from error
        self._add_objects()
        self._add_portraits()
        self._add_lords()
        self._add_figures()
        self._add_finer()
        self._add_copies()
        self.names = {name for entries in self.groups.values() for name in entries}
        self._settle_same()

    def _read(self, sheet, stem):
        group = sheet.get("group", stem)
        entries = self.groups.setdefault(group, {})
        self.options.setdefault(group, {}).update(sheet.get("options", {}))
        defaults = sheet.get("defaults", {})
        for name, entry in self._each(sheet.get("pictures", {})):
            entry = {"file": entry} if isinstance(entry, (str, list)) else entry
            if "like" in entry:
                entry = {**entries[entry["like"]], **{key: value for key, value in entry.items() if key != "like"}}
            elif "file" in entry:
                entry = {**defaults, **entry}
            entries[name] = forms.spelled_out(entry) if entry.get("draw") == "forms" else entry
        for pattern, entry in sheet.get("files", {}).items():  # many files at once: the name has {} for the file's own
            own = {key: value for key, value in entry.items() if key not in ("name", "also", "except")}
            for file in images.matching(pattern, entry.get("except", ())):
                name = entry["name"].replace("{folder}", file.split("/")[-2]).replace("{}", plain(file))
                entries.setdefault(name, {**defaults, **own, "file": file})
                if "also" in entry:
                    self.same.setdefault(entry["also"].replace("{}", plain(file)), name)  # of two with one name the first
        self.looks.update(sheet.get("looks", {}))
        self.portraits.update(sheet.get("portraits", {}))
        self.units.update(sheet.get("units", {}))
        self.copies.update((f"{name}@small", (name, group, width)) for name, width in sheet.get("smaller", {}).items())
        self.townsfolk.update(sheet.get("townsfolk", ()))
        for name, (frames, milliseconds) in sheet.get("sequences", {}).items():  # an effect picture by picture
            before, first, last = re.fullmatch(r"(.*?)(\d+)\.\.(\d+)", frames).groups()
            self.motions.append(
                (name, "play", milliseconds, [f"{before}{number}" for number in range(int(first), int(last) + 1)])
            )
        self.ranges += [self._range(places, names) for places, names in sheet.get("ranges", {}).items()]
        self._call(sheet.get("same", {}).items())

    def _call(self, names):
        for name, picture in names:
            if name in self.same:
                raise ValueError(f"{name} is to be the same as {picture}, and as {self.same[name]}")
            self.same[name] = picture

    def _add_objects(self):
        """Every object is known by its number. Those that look like another one ask for that one's picture."""
        for line in OBJECTS.read_text(encoding="utf-8").splitlines()[1:]:
            first, last, picture, _ = line.split("\t")
            if not picture.isdigit():
                self._call((str(number), picture) for number in range(int(first), int(last) + 1))
                if "@" in picture:
                    self._dye(picture)

    def _dye(self, picture):
        """ "icon_bag@blue" is that picture in another tone, made because an object shows it."""
        plain_one, tone = picture.split("@")
        for entries in list(self.groups.values()):
            if plain_one in entries:
                self.groups.setdefault("dyed", {})[picture] = {**entries[plain_one], "dye": dyes.TONES[tone]}
                self.options.setdefault("dyed", {"shown_small": True})

    def _add_portraits(self):
        """A hero or creature is known by its number: its head, its large picture, and its figure."""
        large = self.groups.setdefault("portraits", {})
        self.options["portraits"] = {"alone": True}
        for number, portrait in self.portraits.items():
            portrait, unit = portrait if isinstance(portrait, list) else (portrait, None)
            name = f"{portrait.split('/')[0]}_{plain(portrait)}"
            is_hero = int(number) in HEROES
            if is_hero:  # creatures are never shown larger than an icon
                large[f"portrait_{name}"] = {"file": f"portraits/{portrait}", "melts": True}
            self.same[f"{number}_circle"] = f"head_{name}"
            self.same[f"portrait_{number}"] = f"{'portrait' if is_hero else 'head'}_{name}"
            unit = unit or self.looks.get(portrait) or figures.unit_of(portrait)
            if unit:
                self.units.setdefault(number, unit)

    def _add_lords(self):
        """On his page a lord is as large as a hero: "portrait_" and the name of his face."""
        faces = {name for name in self.same if name.startswith("player_avatar_")}
        faces.update(line.split("\t")[3] for line in PEOPLE.read_text(encoding="utf-8").splitlines()[1:])
        faces.update(line.split("\t")[0] for line in EARNED_FACES.read_text(encoding="utf-8").splitlines()[1:])
        for face in sorted(faces):
            head = face
            while head in self.same:
                head = self.same[head]
            file = self.groups["heads"].get(head, {}).get("file")
            if file:
                name = head.replace("head_", "portrait_", 1)
                self.groups["portraits"].setdefault(name, {"file": file, "melts": True})
                self.same[f"portrait_{face}"] = name

    def _add_figures(self):
        if images.ROOT:
            for number, unit in self.units.items():
                if not figures.exists(unit):
                    raise SystemExit(f"res/art: {number} is to look like units/{unit}, which the art package lacks")
                pictures, motions = figures.figure(number, unit)
                group = "figures-" + figures.people_of(unit)
                self.groups.setdefault(group, {}).update(pictures)
                self.options.setdefault(group, {})
                self.motions += [self._in_town(*motion, pictures) for motion in motions]

    def _in_town(self, figure, action, milliseconds, frames, pictures):
        """Whoever is seen in the city lies on its own page, or it would hold those of whole peoples."""
        if figure not in self.townsfolk or action not in ("stand", "walk", "attack"):
            return figure, action, milliseconds, frames
        self.copies.update((f"{name}_town", (name, "city", None)) for name in frames)
        return figure, action, milliseconds, [f"{name}_town" for name in frames]

    def _add_finer(self):
        """What is sometimes shown much larger than it is packed has a twin for that, which is read only then."""
        fine = 1.95
        entries = self.groups.setdefault("finer", {})
        self.options["finer"] = {"alone": True}
        for name, entry in self.groups["icons"].items():
            if "file" in entry and "size" in entry:
                larger = {key: round(entry[key] * fine) for key in ("inside",) if key in entry}
                entries[f"{name}@fine"] = {**entry, **larger, "size": [round(side * fine) for side in entry["size"]], "fine": fine, "smooth": False}
            elif entry.get("draw") == "forms":
                entries[f"{name}@fine"] = {**entry, "size": round(entry["size"] * fine)}
        for name, entry in self.groups["map"].items():
            if name.startswith("30000_"):  # a lord's city fills the page about its prosperity
                parts = [[file, 2 * right, 2 * down, *(2 * size for size in own[:1]), *own[1:]] for file, right, down, *own in entry["parts"]]
                entries[f"{name}@fine"] = {**entry, "scale": 2 * entry["scale"], "size": [600, 640], "parts": parts}
        for number, unit in self.units.items():
            kind = int(number) if number.isdigit() else 0
            if all(kind not in known for known in (HEROES, FOES, TROOPS)):
                continue
            for name, entry in figures.figure(number, unit)[0].items():
                if kind in FOES and name.endswith("_r") != figures.looks(unit)[4]:  # they fight in red alone
                    continue
                if kind in TROOPS and name.endswith("_r"):  # one's own are looked at closely
                    continue
                group = "finer-" + unit.replace("/", "-").replace(" ", "-") + ("-red" if entry["team"] == "red" else "")
                self.groups.setdefault(group, {})[f"{name}@fine"] = {**entry, "scale": figures.LARGE, **({"smooth": False} if "file" in entry else {})}
                self.options.setdefault(group, {"drawn_whole": True})

    def _add_copies(self):
        """What a scene needs of a large page lies once more on a page that is there anyway."""
        home = {name: entries for entries in self.groups.values() for name in entries}
        for name, (picture, group, width) in self.copies.items():
            if picture not in home:
                continue
            self.groups.setdefault(group, {})[name] = {**home[picture][picture], **({"shrunk": width} if width else {})}
            self.options.setdefault(group, {})
            if f"{picture}@fine" in home:
                self.same[f"{name}@fine"] = f"{picture}@fine"

    @staticmethod
    def _each(pictures):
        """ "b_lv1..40" stands for forty pictures, with {} for the number."""
        for name, entry in pictures.items():
            series = re.fullmatch(r"(.*?)(\d+)\.\.(\d+)", name)
            for number in range(int(series[2]), int(series[3]) + 1) if series else ():
                yield f"{series[1]}{number}", json.loads(json.dumps(entry).replace("{}", str(number)))
            if not series:
                yield name, entry

    @staticmethod
    def _range(places, names):
        """ "41000..41999" or "20002_1..10": the numbers of these names get the pictures in turn."""
        prefix, first, last = re.fullmatch(r"(.*\D|)(\d+)\.\.(\d+)", places).groups()
        return prefix, int(first), int(last), names.split() if isinstance(names, str) else names

    def _settle_same(self):
        for name in list(self.same):
            target, seen = self.same[name], {name}
            while target in self.same and target not in seen:
                seen.add(target)
                target = self.same[target]
            if target not in self.names:
                if not images.ROOT:
                    del self.same[name]
                    continue
                raise SystemExit(f"res/art: {name} is to be the same as {target}, which does not exist")
            self.same[name] = target
        for prefix, first, last, names in self.ranges:
            for number, name in enumerate(names):
                names[number] = self.same.get(name, name)
                if names[number] not in self.names and images.ROOT:
                    raise SystemExit(f"res/art: {prefix}{first}..{last} names {name}, which does not exist")
