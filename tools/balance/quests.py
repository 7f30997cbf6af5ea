"""Quests that run by themselves: daily chores, alliance chores, and the gifts for staying online."""

from tables import texts, write

SILVER, GOLD, FOOD, WOOD, STONE, ORE, HERO_EXP, LOYALTY, FUND = 341, 342, 357, 358, 359, 360, 350, 362, 364
GOODS = (SILVER, FOOD, WOOD, STONE, ORE)

DAILY = {
    65000: ["Sweep the Square", "Mend the Well Rope", "Count the Geese", "Whitewash the Fountain", "Find the Baker's Cat", "Oil the Gate",
            "Air the Blankets", "Sort the Nails", "Scrub the Steps", "Feed the Pigeons", "Wind the Clock",
            "Collect the Toll", "Pick the Windfalls", "Stack the Firewood", "Clear the Quarry Path", "Sift the Slag",
            "Hem the Awnings", "Bait the Mouse Traps", "Rake the Range", "Polish the Lantern", "Patch the Roof"],
    65500: ["Read to the Guard", "Settle a Fence", "Taste the Cheese", "Walk the Wall", "Measure the Flour", "Judge the Pies",
            "Rename the Bridge", "Teach the Drummer", "Thin the Hedges", "Trace the Drain"],
    66000: ["Receive an Envoy", "Lose at Cards, Politely", "Inspect the Armoury", "Bless the Boats", "Open the Fair",
            "Hear the Bookkeeper", "Audit the Cellar", "Draw the New Map"],
    66500: ["Dine with a Rival", "Find the Old Seal", "Calm the Masons", "Open the Sunken Vault", "Translate the Oath"],
}
ALLIANCE = {
    67000: ["Carry a Letter", "Lend a Cart", "Share a Recipe", "Stand a Watch", "Repair a Milestone", "Shoe a Neighbour's Horse",
            "Plant a Hedge", "Copy a Map", "Fill a Granary", "Borrow a Ladder", "Return a Ladder", "Count the Banners",
            "Sound the Horn", "Light the Beacon"],
    67500: ["Escort a Caravan", "Bridge a Brook", "Feast the Scouts", "Drill Together", "Guard the Wells", "Raise a Barn", "Toast the Absent"],
    68000: ["Break a Siege Ladder", "Found a Market", "Hide the Treasury", "Train the Envoys", "Judge a Quarrel"],
    68500: ["Sign a Charter", "Sink a Raiding Boat", "Crown the May Queen", "Ring All the Bells"],
}


def daily_rows():
    for first, names in DAILY.items():
        for place in range(len(names)):
            quest = first + place
            if first == 65000:
                if place <= 10:
                    reward = [(HERO_EXP, 900), *((good, 500 + 25 * place) for good in GOODS)]
                elif place <= 15:
                    reward = [(HERO_EXP, 900), (GOODS[place - 11], 1200)]
                else:
                    reward = [((70005, 70006, 70007, 75000, 75004)[place - 16], 1), (HERO_EXP, 900), (SILVER, 900 if place < 19 else 500)]
                time = 175 + place
            else:
                rank = (first - 65000) // 500  # green 1, blue 2, purple 3
                time = (0, 900, 2700, 7200)[rank] + 60 * place
                reward = [(HERO_EXP, (0, 2500, 6000, 15000)[rank]), *((good, (0, 1500, 4000, 10000)[rank]) for good in GOODS)]
                reward += [((0, 46002, 46003, 46200)[rank], 1 + place % 2)]
            yield {"Index": quest, "NeedTime": time, "Result": reward}


def alliance_rows():
    for first, names in ALLIANCE.items():
        rank = (first - 67000) // 500
        for place in range(len(names)):
            honour = (500, 2000, 4000, 8000)[rank]
            reward = [(HERO_EXP, (900, 1600, 4000, 9000)[rank]), (LOYALTY, honour), (FUND, honour)]
            if rank == 0 and place >= 10:
                reward.append(((70001, 70008, 75001, 46002)[place - 10], 1))
            else:
                reward += [(good, (500, 1000, 2500, 6000)[rank]) for good in GOODS]
            time = 177 + place // 3 + (place > 11) if rank == 0 else 585 + 3 * place if rank == 1 else (0, 0, 2400, 6000)[rank] + 120 * place
            yield {"Index": first + place, "NeedTime": time, "Result": reward}


def online_rows():
    """A gift every few minutes; the wait grows by half a minute, the gifts go round."""
    given = {0: (90004, 1), 5: (46000, 3), 20: (102001, 1), 75: (93003, 1)}
    round_trip = [(46001, 2), (91001, 1), (46002, 1), (92001, 1), (342, 5), (46000, 3), (93001, 1), (97008, 1), (90002, 1), (46003, 1),
                  (96000, 1), (94002, 1), (102001, 1), (91002, 1), (46002, 2), (92002, 1), (342, 10), (96001, 1), (93002, 1), (100025, 1)]
    for place in range(76):
        yield {"Index": 69000 + place, "NeedTime": 300 + 30 * place, "Result": [given.get(place) or round_trip[place % len(round_trip)]]}


def generate():
    write("L_DailyQuest", list(daily_rows()))
    write("L_AllianceQuest", list(alliance_rows()))
    write("L_OnlineQuest", list(online_rows()))
    names = {f"name.{first + place}": name for group in (DAILY, ALLIANCE) for first, some in group.items()
             for place, name in enumerate(some)}
    names |= {f"name.{69000 + place}": f"Gift {place + 1} for Staying" for place in range(76)}
    texts("quests", names)
