"""Who looks like whom: portraits of heroes and creatures, and which objects borrow another one's picture."""

import json

import tasks
from achievements import BATTLE, BUILD, CHAINS, COLLECT, EQUIP, GENERAL, SOLDIER, TECHNOLOGY
from chapters import CHAPTERS
from goods import PACKS, contents
from equipment import COLOURS, SETS, chains, gems
from leaders import ACTIVE, COMPANY, OWN, SLOT_SKILLS, TREES
from monsters import CAPTAIN_ID, creature_ids
from tables import project, read, write

PORTRAITS = {
    10000: "humans/royal-guard", 10001: "humans/mage-red+female", 10002: "elves/marksman+female", 10003: "humans/mage-arch",
    10004: "humans/mage-white+female", 10010: "humans/grand-knight", 10011: "orcs/sovereign", 10012: "elves/sylph",
    10013: "humans/spearman-2", 10014: "dunefolk/herbalist", 10015: "dwarves/fighter", 10016: "humans/necromancer+female",
    10017: "humans/huntsman", 10018: "orcs/slurbow", 10019: "elves/shaman", 10020: "monsters/jinn", 10021: "dwarves/gryphon-rider",
    10022: "humans/heavy-infantry", 10023: "orcs/grunt-5", 10024: "elves/captain", 10025: "dwarves/thunderer",
    10026: "undead/death-knight", 10027: "trolls/troll-shaman", 10028: "elves/high-lord", 10029: "humans/mage-silver+female",
    10030: "undead/ghoul", 10031: "humans/thief+female", 10032: "trolls/troll-hero", 10033: "dwarves/runemaster",
    10034: "undead/ancient-lich",
}
SUMMONED = {170000: "humans/mage-silver+female", 170001: "undead/skeleton", 170002: "humans/thug"}


# First, last, whose picture, and whether each of them has one of its own from there on. 0: none at all.
FAMILIES = (
    (0, 3, 0, 0), (6000, 6063, 0, 0), (30301, 30305, 30300, 0), (30306, 30311, 30306, 0), (30312, 30317, 30312, 0),
    (30318, 30323, 30318, 0), (30324, 30329, 30324, 0), (30331, 30333, 30331, 0), (40000, 40013, 49000, 1),
    (42917, 42926, 42017, 1), (54104, 54106, 270, 0), (54108, 54118, 270, 0), (57000, 57199, 80000, 1),
    (57200, 57399, 81000, 1), (57400, 57599, 82000, 1), (57600, 57799, 83000, 1), (57900, 57999, 87500, 1),
    (58000, 58499, 10000, 1), (58500, 58999, 10000, 1),
)


def creatures():
    found = dict(SUMMONED)
    for number, chapter in enumerate(CHAPTERS):
        found |= {monster: who[2] for monster, who in zip(creature_ids(number), chapter.creatures)}
        found |= {CAPTAIN_ID + 6 * number + place: who[2] for place, who in enumerate(chapter.captains)}
    return dict(sorted(found.items()))


def write_portraits(name, portraits):
    path = project / "res/art" / f"{name}.json"
    path.write_text(json.dumps({"portraits": {str(who): file for who, file in portraits.items()}}, indent=4) + "\n")


def borrowed():
    """Each object with the one whose picture it shows."""
    found = {thing: icon + step * (thing - first) for first, last, icon, step in FAMILIES for thing in range(first, last + 1)}
    # Goods look like what they give; packs have a badge of their own.
    wares = {good: item for good, (item, _) in contents().items() if good not in PACKS}
    # Equipment of a better colour looks like the white piece, a chain like its first piece, a suit like its armour.
    for kind in range(5):
        for number in range(len(SETS) * (2 if kind == 4 else 1)):
            for colour in COLOURS[1:]:
                found[1000000 + 100000 * kind + 10000 * colour + number] = 1000000 + 100000 * kind + number
    for _, _, _, ids in chains():
        found |= {piece: ids[0] for piece in ids[1:]}
    for row in read("L_EquipmentSuit"):
        found[int(row["SuitID"])] = int(row["EquipID"].split()[2]) % 10000 + 1200000
    first_cut = {gem: gem for gem, level, *_ in gems() if level == 1}
    for gem, _, _, _, _, below in sorted(gems(), key=lambda entry: entry[1]):
        if below:
            first_cut[gem] = found[gem] = first_cut[below]
    found |= {white + 500 * colour: white for white in range(70000, 70028) for colour in COLOURS[1:]}
    # Skills of leaders look like what they raise.
    for tree in TREES.values():
        found |= {skill: addition for skill, (_, addition, _) in tree.items()}
    for skills in (SLOT_SKILLS, COMPANY, ACTIVE):
        found |= {skill: entry[1] for skill, entry in skills.items()}
    found |= {54800 + hero - 10000: addition for hero, (_, addition) in OWN.items()}
    # Tasks look like what they are about, achievements like their kind.
    for row in read("L_Task"):
        _, goods, thing, _ = map(int, row["Target"].split("="))
        found[int(row["TaskID"])] = goods or thing or 30500
    kinds = {GENERAL: 10000, BUILD: 20000, COLLECT: 90000, SOLDIER: 80000, BATTLE: 30500, EQUIP: 1000006, TECHNOLOGY: 20009}
    for _, _, kind, ids, *_ in CHAINS:
        found |= {achievement: kinds[kind] for achievement in ids}
    # Zones show their captain or their first defender, chapters the last captain.
    for row in read("L_PVEZoneChapter"):
        found[int(row["ZoneID"])] = found[int(row["ChapterID"])] = int(row["MonsterIII"].split(":")[0])
    for row in read("L_ZoneChapter"):
        found[int(row["ZoneID"])] = found[int(row["ChapterID"])] = int(row["TroopList"].split(":")[0])
    return found | {good: found.get(item, item) for good, item in wares.items()}


def ranges(found):
    """Neighbours that show the same picture, or neighbouring pictures, share a row."""
    rows = []
    for thing, picture in sorted(found.items()):
        last = rows[-1] if rows else None
        if last and thing == last["Last"] + 1:
            length = thing - last["First"]
            if picture == last["Icon"] and (length == 1 or last["Step"] == 0):
                last |= {"Last": thing, "Step": 0}
                continue
            if picture == last["Icon"] + length and (length == 1 or last["Step"] == 1):
                last |= {"Last": thing, "Step": 1}
                continue
        rows.append({"First": thing, "Last": thing, "Icon": picture, "Step": 0})
    return rows


def generate():
    write_portraits("heroes", PORTRAITS)
    write_portraits("creatures", creatures())
    write("L_BorrowedIcon", ranges(borrowed()))
