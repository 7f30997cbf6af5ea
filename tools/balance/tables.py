"""Writes the data tables and texts that the generators work out."""

import json
import re
from functools import cache
from pathlib import Path

project = Path(__file__).resolve().parents[2]


changed = []  # files that the generators would write anew
is_check = False  # then they stay as they are


def put(path, text):
    if not path.exists() or path.read_text() != text:
        changed.append(path.relative_to(project))
        if not is_check:
            path.parent.mkdir(parents=True, exist_ok=True)
            path.write_text(text)


def cell(value):
    """One cell: nothing, a number, a text, a list `1 2 3`, or a list of pairs or triples `357:180 358:240`."""
    if value is None:
        return ""
    if isinstance(value, float):
        return f"{value:.10g}"
    if isinstance(value, dict):
        value = list(value.items())
    if isinstance(value, (list, tuple)):
        return " ".join(":".join(cell(part) for part in entry) if isinstance(entry, tuple) else cell(entry)
                        for entry in value)
    return str(value)


def write(name, rows, columns=None):
    """Writes data/table/NAME.tsv from a list of dictionaries; the first one gives the columns."""
    columns = columns or list(rows[0])
    lines = ["\t".join(columns)]
    for row in rows:
        unknown = set(row) - set(columns)
        assert not unknown, f"{name}: {unknown}"
        lines.append("\t".join(cell(row.get(column)) for column in columns))
    put(project / "data/table" / f"{name}.tsv", "\n".join(lines) + "\n")


def read(name):
    """The rows of a committed table, as dictionaries of texts."""
    lines = (project / "data/table" / f"{name}.tsv").read_text().splitlines()
    columns = lines[0].split("\t")
    return [dict(zip(columns, line.split("\t"))) for line in lines[1:]]


LANGUAGES = ("en_us", "zh_cn", "cht", "arab")


@cache
def phrases():
    """English phrase -> the same in each language, from phrases/FEATURE.tsv. A phrase stands in one of them."""
    found = {}
    for file in sorted((project / "tools/balance/phrases").glob("*.tsv")):
        for line in file.read_text().splitlines()[1:]:
            english, *rest = line.split("\t")
            assert english not in found, f"{file.name}: '{english}' stands in another file"
            found[english] = dict(zip(LANGUAGES, (english, *rest)))
    return found


@cache
def frames():
    """The phrases with a place for others, such as "{} waits here. {}"."""
    return [(re.compile(re.escape(english).replace(r"\{\}", "(.+?)") + "$"), said) for english, said in phrases().items()
            if "{}" in english]


def phrase(english, language):
    """What somebody has written for an English phrase, or for the parts that it is made of; None if nobody has."""
    if language == "en_us":
        return english
    if english in phrases():
        return phrases()[english][language]
    for pattern, said in frames():
        if match := pattern.match(english):
            parts = [phrase(part, language) for part in match.groups()]
            if None not in parts:
                return said[language].format(*parts)
    return None


def translated(found, language):
    """The texts of which there is a translation. For the others the game falls back to English."""
    return {key: said for key, english in found.items() if (said := phrase(english, language))}


def texts(feature, entries, language="en_us"):
    """Writes data/text/LANGUAGE/FEATURE.json, one text a line, so that a change shows as the lines it touches."""
    put(project / "data/text" / language / f"{feature}.json", json.dumps(entries, ensure_ascii=False, indent=4) + "\n")


def fill_gaps():
    """Gives each text that somebody has written in English only its translation, if there is a phrase for it."""
    for file in (project / "data/text/en_us").glob("*.json"):
        english = json.loads(file.read_text())
        for language in LANGUAGES[1:]:
            there = project / "data/text" / language / file.name
            said = json.loads(there.read_text()) if there.exists() else {}
            gaps = translated({key: text for key, text in english.items() if key not in said}, language)
            if gaps:
                all_texts = said | gaps
                texts(file.stem, {key: all_texts.pop(key) for key in english if key in all_texts} | all_texts, language)
