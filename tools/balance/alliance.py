"""What an alliance researches together."""

from tables import LANGUAGES, texts, translated, write

EXPERIENCE = [24000, 48000, 76800, 105600, 144000, 192000, 264000, 336000, 432000, 576000]  # from each level to the next

# Name, what it is good for, the addition that it raises (its own number for rules of the alliance), a level's worth, levels.
RESEARCH = {
    49200: ("Bigger Table", "The alliance takes more members.", 49200, 2, 3),
    49201: ("Strong Hands", "Every helping hand takes off more seconds.", 49201, 6, 10),
    49202: ("Shared Drill", "Infantry attack.", 402, 0.01, 10), 49203: ("Shared Stables", "Cavalry attack.", 403, 0.01, 10),
    49204: ("Shared Targets", "Ranged attack.", 404, 0.01, 10), 49205: ("Shared Workshops", "Siege attack.", 405, 0.01, 10),
    49206: ("Common Shields", "Infantry defence.", 406, 0.01, 10), 49207: ("Common Barding", "Cavalry defence.", 407, 0.01, 10),
    49208: ("Common Cover", "Ranged defence.", 408, 0.01, 10), 49209: ("Common Screens", "Siege defence.", 409, 0.01, 10),
    49210: ("One Kitchen", "Health of troops and traps.", 410, 0.005, 10), 49211: ("One Wall", "Defence of troops and traps.", 411, 0.005, 10),
    49212: ("Good Roads", "March speed.", 421, 0.02, 10), 49213: ("Full Musters", "Larger marches.", 426, 0.01, 10),
    49214: ("Quick Hands", "More help for each request.", 49214, 1, 10), 49215: ("Carpenters' Guild", "Construction speed.", 415, 0.01, 10),
    49216: ("Open Library", "Research speed.", 424, 0.01, 10), 49217: ("Fair Prices", "Silver production.", 425, 0.02, 10),
    49218: ("Strong Backs", "Load of troops.", 420, 0.02, 10), 49219: ("Many Hands", "Gathering speed.", 422, 0.02, 10),
    49220: ("Drums at Dawn", "Training speed.", 401, 0.01, 10), 49221: ("Long Tables", "More room for reinforcements.", 49221, 500, 10),
    49222: ("Field Hospital", "Healing speed.", 433, 0.02, 10), 49223: ("Lean Years", "Less upkeep.", 431, 0.005, 10),
    49224: ("Call to Arms", "More soldiers in a common attack.", 49224, 1000, 10),
}
TASKS = ["Build Something", "Learn Something", "Chase Off Monsters", "Fill the Beds and Empty Them", "Call on Another Lord", "Food for the Table",
         "Wood for the Table", "Stone for the Table", "Ore for the Table", "Silver for the Table", "Train Soldiers", "Build Traps", "Stand by a Friend",
         "Send a Cart", "Lend a Hand", "Use a Speed-up", "Use a Boost", "Buy Something"]
ABOUT = ["Raise any building by a level.", "Finish any research.", "Defeat a monster on the map.", "Heal thirty wounded soldiers.", "Win a battle against another lord.",
         "Gather 25,000 food on the map.", "Gather 25,000 wood on the map.", "Gather 25,000 stone on the map.", "Gather 25,000 ore on the map.", "Gather 25,000 silver on the map.",
         "Train a hundred soldiers.", "Build a hundred traps.", "Reinforce members with five thousand soldiers.", "Send members 20,000 goods from the market.",
         "Help a member who asks.", "Use any speed-up.", "Use any boost.", "Buy anything in the item shop."]


def generate():
    write("L_AllianceTechnology", [
        {"Index": research, "Lv": level, "UpgradeCond": EXPERIENCE[level] if level < top else None,
         "AddBuffProp": [(addition, round(step * level, 4))] if level else None}
        for research, (_, _, addition, step, top) in RESEARCH.items() for level in range(top + 1)])
    found = {}
    for research, (name, about, *_) in RESEARCH.items():
        found |= {f"name.{research}": name, f"des.{research}": about}
    for place, (name, about) in enumerate(zip(TASKS, ABOUT)):
        found |= {f"name.{64000 + place}": name, f"des.{64000 + place}": about}
    for language in LANGUAGES:
        texts("alliance_research", translated(found, language), language)
