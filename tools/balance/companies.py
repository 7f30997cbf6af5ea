"""What a look for marches brings stands in its description, since the shop sells it by that alone."""

import json

import tables


def generate():
    looks = [row for row in tables.read("L_MarchIcon") if row["Buff"]]
    for language in tables.LANGUAGES:
        folder = tables.project / "data/text" / language
        names = json.loads((folder / "additions.json").read_text())
        world = json.loads((folder / "world.json").read_text())
        for row in looks:
            bonuses = [pair.split(":") for pair in row["Buff"].split()]
            if language in ("zh_cn", "cht"):
                gains = "，".join(f"{names['name.' + addition]}+{float(value):.0%}" for addition, value in bonuses)
                world[f"des.{row['MarchID']}"] = f"{world['des.8000']}{gains}。"
            else:
                gains = ("، " if language == "arab" else ", ").join(f"{names['name.' + addition]} +{float(value):.0%}" for addition, value in bonuses)
                world[f"des.{row['MarchID']}"] = f"{world['des.8000']} {gains}."
        tables.texts("world", world, language)
