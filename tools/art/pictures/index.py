"""Reads res/art: what each picture name is made of."""

import json
import pathlib

from . import figures

ROOT = pathlib.Path(__file__).resolve().parents[3]


class Index:
    def __init__(self, folder=ROOT / "res" / "art"):
        self.groups = {}  # group -> name -> entry
        self.options = {}  # group -> its settings
        self.same = {}  # further name -> name
        self.motions = []
        for path in sorted(folder.glob("*.json")):
            try:
                self._read(json.loads(path.read_text(encoding="utf-8")), path.stem)
            except (ValueError, KeyError) as error:
                raise SystemExit(f"{path}: {error}") from error
        self.names = {name for entries in self.groups.values() for name in entries}
        self._settle_same()

    def _read(self, sheet, stem):
        group = sheet.get("group", stem)
        entries = self.groups.setdefault(group, {})
        self.options.setdefault(group, {}).update(sheet.get("options", {}))
        defaults = sheet.get("defaults", {})
        for name, entry in sheet.get("pictures", {}).items():
            entry = {"file": entry} if isinstance(entry, (str, list)) else entry
            if "like" in entry:
                entry = {**entries[entry["like"]], **{key: value for key, value in entry.items() if key != "like"}}
            elif "file" in entry:
                entry = {**defaults, **entry}
            entries[name] = entry
        for name, figure in sheet.get("figures", {}).items():
            frames, motions = figures.expand(name, {**defaults, **figure})
            entries.update(frames)
            self.motions += motions
        self.same.update(sheet.get("same", {}))

    def _settle_same(self):
        for name in list(self.same):
            target, seen = self.same[name], {name}
            while target in self.same and target not in seen:
                seen.add(target)
                target = self.same[target]
            if target not in self.names:
                raise SystemExit(f"res/art: {name} is to be the same as {target}, which does not exist")
            self.same[name] = target
