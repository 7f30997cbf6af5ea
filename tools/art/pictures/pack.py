"""Renders what changed and writes build/art."""

import contextlib
import fcntl
import gzip
import hashlib
import inspect
import json
import multiprocessing
import multiprocessing.pool
import os
import pathlib
import pickle
import subprocess
import tempfile

import numpy
from PIL import Image

from . import atlas, canvas, dyes, files, images, recipe, scenes
# Their recipes enrol themselves.
from . import arms, carpentry, chapters, countryside, court, dusk, effects, engines, faces, farmland, festival, fields  # noqa: F401
from . import film, forms, frames, houses, quarters, shields, signs, treasures, victory  # noqa: F401

COMMON = (canvas, recipe, images)
NEEDS_PACKAGE = scenes.NEEDS_PACKAGE | {"acre", "countryside", "dusk_land", "dusk_heroes", "engine", "graveyard", "lantern_street", "trodden", "workshop"}

HANDS = pathlib.Path(__file__).resolve().parents[2] / "hands"


def digest(*parts):
    return hashlib.blake2b(json.dumps(parts, sort_keys=True).encode(), digest_size=10).hexdigest()


def source_of(module):
    return pathlib.Path(inspect.getsourcefile(module)).read_text(encoding="utf-8")


def versions():
    """The text of the code that makes each kind of picture: a changed recipe renders its own pictures again."""
    common = [source_of(module) for module in COMMON] + [images.ROOT]
    result = {"file": digest(common, source_of(files))}
    for name, function in recipe.RECIPES.items():
        result[name] = digest(common, *map(source_of, modules_behind(function)))
    return result


def modules_behind(function):
    """Its own, and all here from which that takes something."""
    waiting, found = [function], {}
    while waiting:
        module = inspect.getmodule(waiting.pop())
        if module and module.__package__ == __package__ and module.__name__ not in found:
            found[module.__name__] = module
            waiting += [value for value in vars(module).values() if inspect.ismodule(value) or callable(value)]
    return [found[name] for name in sorted(found)]


def render(work):
    """One piece of work: [(name, entry), ...] of one kind."""
    after = {name: {key: entry.get(key) for key in ("dye", "shrunk")} for name, entry in work}
    work = [(name, {key: value for key, value in entry.items() if key not in ("dye", "shrunk")}) for name, entry in work]
    return [(name, finished(picture, **after[name])) for name, picture in rendered(work)]


def finished(picture, dye, shrunk):
    picture = dyes.dyed(picture, dye) if dye else picture
    if not shrunk:
        return picture
    height, width = picture.pixels.shape[:2]
    share = shrunk / width
    small = Image.frombytes("RGBa", (width, height), picture.pixels.tobytes()).resize((shrunk, round(height * share)), Image.LANCZOS)
    foot = picture.foot and tuple(side * share for side in picture.foot)
    return recipe.Picture(numpy.frombuffer(small.tobytes(), numpy.uint8).reshape(small.height, small.width, 4), foot=foot)


def rendered(work):
    if "draw" not in work[0][1]:
        return list(zip((name for name, _ in work), files.render_files([entry for _, entry in work])))
    made, waiting = [], []
    for name, entry in work:
        result = recipe.RECIPES[entry["draw"]](**{key: value for key, value in entry.items() if key != "draw"})
        if inspect.isgenerator(result):
            waiting.append((name, result, next(result)))
        else:
            made.append((name, result))
    grown = iter(images.enlarge([request for _, _, requests in waiting for request in requests]))
    for name, drawing, requests in waiting:
        try:
            drawing.send([next(grown) for _ in requests])
        except StopIteration as end:
            made.append((name, end.value))
    return made


@contextlib.contextmanager
def alone():
    """Waits until no other work tree of this user draws: together they would need more memory than many machines have."""
    path = pathlib.Path(tempfile.gettempdir()) / f"realm-pictures-{os.getuid()}.lock"
    handle = os.open(path, os.O_RDWR | os.O_CREAT | os.O_NOFOLLOW | os.O_CLOEXEC, 0o600)
    try:
        fcntl.flock(handle, fcntl.LOCK_EX)
        yield
    finally:
        os.close(handle)


def helpers():
    """How many processes draw: more than eight gain nothing."""
    return min(8, int(subprocess.check_output([HANDS, "1100"])))


def pieces(todo):
    """Splits the work so that many processes end at about the same time; big scenes go first, each alone."""
    big = [[item] for item in todo if item[1].get("draw") in scenes.SLOW]
    drawn = [item for item in todo if "draw" in item[1] and item[1]["draw"] not in scenes.SLOW]
    drawn.sort(key=lambda item: item[1]["draw"] not in NEEDS_PACKAGE)
    filed = [item for item in todo if "draw" not in item[1]]
    return big + [part[i : i + size] for part, size in ((drawn, 50), (filed, 150)) for i in range(0, len(part), size)]


def available(entry):
    if "draw" in entry:
        return bool(images.ROOT) or entry["draw"] not in NEEDS_PACKAGE
    names = entry["file"] if isinstance(entry["file"], list) else [entry["file"]]
    return all(images.exists(name) for name in names)


class Packer:
    """A group's pages are written again when anything in it changed. Its pictures come from a cache, so that only the
    changed ones are rendered. Pictures that stand alone need no cache: their page is all there is of them."""

    def __init__(self, index, target):
        self.index, self.target = index, target
        (target / "cache").mkdir(parents=True, exist_ok=True)
        kinds = versions()
        self.keys = {
            group: {name: digest(entry, kinds[entry.get("draw", "file")], *forms.named_in(entry)) for name, entry in entries.items()}
            for group, entries in index.groups.items()
        }

    def run(self):
        written = self._written_groups()
        seals = {group: digest(keys, self.index.options[group], source_of(atlas)) for group, keys in self.keys.items()}
        changed = [group for group in seals if written.get(group, {}).get("seal") != seals[group]]
        ready = {group: self._cached(group) for group in changed}
        pages = {group: self._pages_to_keep(group, written) for group in changed}

        todo = []
        for group in changed:
            there = ready[group].keys() | {page["alone"] for page in pages[group]}
            entries = self.index.groups[group].items()
            todo += [((group, name), entry) for name, entry in entries if name not in there and available(entry)]
        if todo:
            print(f"Drawing {len(todo)} pictures. All of them together take a minute or two.", flush=True)
            with alone(), multiprocessing.Pool(helpers()) as pool:
                for made in pool.imap_unordered(render, pieces(todo)):
                    for (group, name), picture in made:
                        ready[group][name] = picture

        for group in changed:
            pages[group] += self._write_pages(group, seals[group], ready[group])
            written[group] = {"seal": seals[group], "pages": pages[group]}
        self._squeeze([page for group in seals for page in written[group]["pages"] if not self.index.options[group].get("at_hand")])
        self._write_index({group: written[group] for group in seals})
        return len(todo)

    def _stands_alone(self, group):
        return self.index.options[group].get("alone")

    def _written_groups(self):
        try:
            return json.loads((self.target / "pages.json").read_text())
        except (OSError, ValueError):
            return {}

    def _pages_to_keep(self, group, written):
        if not self._stands_alone(group):
            return []
        return [
            page
            for page in written.get(group, {}).get("pages", [])
            if "alone" in page and self.keys[group].get(page["alone"]) == page["key"]
        ]

    def _cached(self, group):
        try:
            stored = pickle.loads((self.target / "cache" / f"{group}.pickle").read_bytes())
        except (OSError, EOFError, pickle.PickleError, AttributeError):
            return {}
        return {name: stored[key] for name, key in self.keys[group].items() if key in stored}

    def _write_pages(self, group, seal, pictures):
        items = [atlas.Placed(name, picture) for name, picture in pictures.items()]
        if self._stands_alone(group):
            return [page for item in items for page in self._write_alone(group, item)]
        if not self.index.options[group].get("drawn_whole"):
            stored = {self.keys[group][name]: picture for name, picture in pictures.items()}
            replace(self.target / "cache" / f"{group}.pickle", pickle.dumps(stored, 5))
        return self._write_set(group, f"{group}-{seal[:8]}", items, self.index.options[group].get("room"))

    def _write_alone(self, group, item):
        """A large picture has a page, and a group, of its own."""
        key = self.keys[group][item.name]
        pages = self._write_set(f"{group}/{item.name}", f"{item.name}-{key[:8]}", [item])
        return [{**page, "alone": item.name, "key": key} for page in pages]

    def _write_set(self, group, file, items, has_room=False):
        if not items:
            return []
        width = atlas.SIDE if has_room else atlas.width_for(items)
        pages = []
        for number, filled in enumerate(atlas.place(items, width)):
            atlas.paint(items, number, width, filled).tofile(self.target / f"{file}-{number}.rgba")
            pages.append(
                {
                    "group": group,
                    "file": f"{file}-{number}.rgba",
                    "size": [width, atlas.height_with_room(filled) if has_room else filled, filled],
                    "frames": [item.record() for item in items if item.page == number],
                }
            )
        return pages

    def _squeeze(self, pages):
        """Two thirds of the room on the disk, for 3 ms more when a page of 1 MB is read."""

        def squeeze(page):
            packed = page["file"] + ".gz"
            replace(self.target / packed, gzip.compress((self.target / page["file"]).read_bytes(), 3, mtime=0))
            page["file"] = packed

        with multiprocessing.pool.ThreadPool(helpers()) as pool:
            pool.map(squeeze, [page for page in pages if page["file"].endswith(".rgba")], 1)

    def _write_index(self, groups):
        pages = [(page, int(self.index.options[name].get("shown_small", False))) for name, group in groups.items() for page in group["pages"]]
        lines, there = [["art", 1]], set()
        for number, (page, is_shown_small) in enumerate(pages):
            lines.append(["page", number, page["file"], page["group"], *page["size"], is_shown_small])
            lines += [["frame", name, number, *places] for name, *places in page["frames"]]
            there.update(name for name, *_ in page["frames"])
        lines += [["same", name, frame] for name, frame in sorted(self.index.same.items()) if frame in there]
        lines += [["range", *ends, *names] for *ends, names in self.index.ranges if there.issuperset(names)]
        lines += [["motion", *action, *names] for *action, names in self.index.motions if there.issuperset(names)]
        text = "".join("\t".join(map(str, line)) + "\n" for line in lines)
        # A game that is open goes on with the pages that it knows, until the new one has been built.
        used = {page["file"] for known in (groups, self._written_groups()) for group in known.values() for page in group["pages"]}
        replace(self.target / "index.txt", text.encode())
        replace(self.target / "pages.json", json.dumps(groups).encode())
        for file in self.target.glob("*.rgba*"):
            if file.name not in used:
                file.unlink()


def replace(path, content):
    """A running game, or one that starts meanwhile, sees the old file or the new one, never half of it."""
    fresh = path.with_name(path.name + ".new")
    fresh.write_bytes(content)
    fresh.replace(path)
