"""Writes the data tables and texts that the generators work out."""

import json
from functools import cache
from pathlib import Path

project = Path(__file__).resolve().parents[2]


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
    (project / "data/table" / f"{name}.tsv").write_text("\n".join(lines) + "\n")


def read(name):
    """The rows of a committed table, as dictionaries of texts."""
    lines = (project / "data/table" / f"{name}.tsv").read_text().splitlines()
    columns = lines[0].split("\t")
    return [dict(zip(columns, line.split("\t"))) for line in lines[1:]]


LANGUAGES = ("en_us", "zh_cn", "cht", "arab")


@cache
def phrases():
    lines = (project / "tools/balance/phrases.tsv").read_text().splitlines()
    return {english: dict(zip(LANGUAGES, (english, *rest))) for english, *rest in (line.split("\t") for line in lines[1:])}


def phrase(english, language):
    """What somebody has written in phrases.tsv for an English phrase; None if nobody has."""
    return english if language == "en_us" else phrases().get(english, {}).get(language)


def translated(found, language):
    """The texts of which there is a translation. For the others the game falls back to English."""
    return {key: said for key, english in found.items() if (said := phrase(english, language))}


def texts(feature, entries, language="en_us"):
    """Writes data/text/LANGUAGE/FEATURE.json, one text a line, so that a change shows as the lines it touches."""
    path = project / "data/text" / language / f"{feature}.json"
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(json.dumps(entries, ensure_ascii=False, indent=4) + "\n")
