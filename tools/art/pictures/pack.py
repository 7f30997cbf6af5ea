"""Renders what changed and writes build/art."""

import hashlib
import inspect
import json
import multiprocessing
import os
import pathlib
import pickle

from . import atlas, canvas, effects, fields, files, frames, images, recipe, scenes, signs  # noqa: F401  (the recipes enrol themselves)
from .index import ROOT

COMMON = (canvas, recipe, images)


def digest(*parts):
    return hashlib.blake2b(json.dumps(parts, sort_keys=True).encode(), digest_size=10).hexdigest()


def source_of(module):
    return pathlib.Path(inspect.getsourcefile(module)).read_text(encoding="utf-8")


def versions():
    """The text of the code that makes each kind of picture: a changed recipe renders its own pictures again."""
    common = [source_of(module) for module in COMMON] + [images.ROOT]
    result = {"file": digest(common, source_of(files))}
    for name, function in recipe.RECIPES.items():
        result[name] = digest(common, source_of(inspect.getmodule(function)))
    return result


def render(work):
    """One piece of work: [(name, entry), ...] of one kind."""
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


def pieces(todo):
    """Splits the work so that many processes end at about the same time; big scenes go first, each alone."""
    big = [[item] for item in todo if item[1].get("draw") in scenes.SLOW]
    drawn = [item for item in todo if "draw" in item[1] and item[1]["draw"] not in scenes.SLOW]
    drawn.sort(key=lambda item: item[1]["draw"] not in scenes.NEEDS_PACKAGE)
    filed = [item for item in todo if "draw" not in item[1]]
    return big + [part[i:i + size] for part, size in ((drawn, 50), (filed, 150)) for i in range(0, len(part), size)]


def available(entry):
    if "draw" in entry:
        return bool(images.ROOT) or entry["draw"] not in scenes.NEEDS_PACKAGE
    names = entry["file"] if isinstance(entry["file"], list) else [entry["file"]]
    return all(images.exists(name) for name in names)


class Packer:
    def __init__(self, index, target):
        self.index, self.target = index, target
        self.cache = target / "cache"
        self.cache.mkdir(parents=True, exist_ok=True)
        self.versions = versions()

    def run(self):
        keys = {group: {name: digest(entry, self.versions[entry.get("draw", "file")]) for name, entry in entries.items()}
                for group, entries in self.index.groups.items()}
        sealed = {group: digest(names, self.index.options[group], source_of(atlas)) for group, names in keys.items()}
        old = self._old_groups()
        changed = [group for group in keys if old.get(group, {}).get("seal") != sealed[group]]
        ready = {group: self._cached(group, keys[group]) for group in changed}
        todo = []
        for group in changed:
            there = {page[5][0][1]: page[6] for page in old.get(group, {}).get("pages", []) if len(page) > 6}
            for name, entry in self.index.groups[group].items():
                if name not in ready[group] and there.get(name) != keys[group][name]:
                    if available(entry):
                        todo.append(((group, name), entry))
                    else:
                        print(f"no picture for {name}: the art package lacks {entry.get('file', entry.get('draw'))}")
        if todo:
            with multiprocessing.Pool(min(os.cpu_count() or 4, 8)) as pool:
                for made in pool.imap_unordered(render, pieces(todo)):
                    for (group, name), picture in made:
                        ready[group][name] = picture
        for group in changed:
            if self.index.options[group].get("alone"):
                pages = old.get(group, {}).get("pages", [])
                kept = [page for page in pages if keys[group].get(page[5][0][1]) == page[6]]
                pages = kept + self._write_alone(group, keys[group], ready[group])
            else:
                self._store(group, keys[group], ready[group])
                pages = self._write_pages(group, sealed[group], ready[group])
            old[group] = {"seal": sealed[group], "pages": pages}
        self._write_index({group: old[group] for group in keys})
        return len(todo)

    def _old_groups(self):
        try:
            return json.loads((self.target / "groups.json").read_text())
        except (OSError, ValueError):
            return {}

    def _cached(self, group, keys):
        try:
            stored = pickle.loads((self.cache / f"{group}.pickle").read_bytes())
        except (OSError, EOFError, pickle.PickleError, AttributeError):
            return {}
        return {name: stored[key] for name, key in keys.items() if key in stored}

    def _store(self, group, keys, pictures):
        path = self.cache / f"{group}.pickle"
        path.with_suffix(".new").write_bytes(pickle.dumps({keys[name]: picture for name, picture in pictures.items()}, 5))
        path.with_suffix(".new").replace(path)

    def _write_pages(self, group, seal, pictures):
        """Pages as [group, file, width, height, free rows from, frame records]."""
        items = [atlas.Placed(name, picture) for name, picture in pictures.items()]
        if not items:
            return []
        has_room = self.index.options[group].get("room")
        width = atlas.SIDE if has_room else atlas.width_for(items)
        return [self._write_page(items, number, group, f"{group}-{number}-{seal[:8]}", width, height, atlas.SIDE if has_room else height)
                for number, height in enumerate(atlas.place(items, width))]

    def _write_alone(self, group, keys, pictures):
        """Large pictures each have a page, and a group, of their own; the key of the picture is remembered with it."""
        pages = []
        for name, picture in pictures.items():
            item = atlas.Placed(name, picture)
            width = atlas.width_for([item])
            height, = atlas.place([item], width)
            pages.append(self._write_page([item], 0, f"{group}/{name}", f"{name}-{keys[name][:8]}", width, height, height) + [keys[name]])
        return pages

    def _write_page(self, items, number, group, file, width, height, full_height):
        atlas.paint(items, number, width, height).tofile(self.target / f"{file}.rgba")
        records = [[str(field) for field in item.record("{}")] for item in items if item.page == number]
        return [group, f"{file}.rgba", width, full_height, height, records]

    def _write_index(self, groups):
        lines, used, frames_written = ["art\t1"], set(), set()
        pages = [page for group in groups.values() for page in group["pages"]]
        for number, (group, file, width, height, free, records, *_) in enumerate(pages):
            used.add(file)
            lines.append(f"page\t{number}\t{file}\t{group}\t{width}\t{height}\t{free}")
            for record in records:
                frames_written.add(record[1])
                lines.append("\t".join(record).replace("{}", str(number)))
        lines += [f"same\t{name}\t{target}" for name, target in sorted(self.index.same.items()) if target in frames_written]
        for prefix, first, last, names in self.index.ranges:
            if all(name in frames_written for name in names):
                lines.append("\t".join(["range", prefix, str(first), str(last), *names]))
        for figure, action, milliseconds, names in self.index.motions:
            if all(name in frames_written for name in names):
                lines.append("\t".join(["motion", figure, action, str(milliseconds), *names]))
        text = "\n".join(lines) + "\n"
        index = self.target / "index.txt"
        if not index.exists() or index.read_text(encoding="utf-8") != text:
            index.with_suffix(".new").write_text(text, encoding="utf-8")
            index.with_suffix(".new").replace(index)
        state = self.target / "groups.json"
        state.with_suffix(".new").write_text(json.dumps(groups))
        state.with_suffix(".new").replace(state)
        for page in self.target.glob("*.rgba"):
            if page.name not in used:
                page.unlink()
