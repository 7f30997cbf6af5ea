"""Somebody who has never played, before `realm --control`: he taps where the hand points, listens to who speaks, opens the
chest when it holds something, and otherwise follows the strip. Something has to end or open for him all the time.

    newcomer.py REALM PICTURES [--language ar] [--height UNITS] [--disturbed SEED] [--minutes MINUTES] [--days DAYS]

With --days he comes back for 15 minutes on each further morning and evening.
"""
import argparse
import os
import pathlib
import random
import re
import tempfile
import time

from road import Game, expect

LINE = re.compile(r'^( *)(\w+)(?: ([^ "]+))?(?: "([^"]*)")? (-?\d+) (-?\d+) (\d+) (\d+)( tap)?( outside)?$')
STEP = 2
LONGEST_HOLE = 180  # seconds
FIRST_HOUR = 9  # of the day on which every new world begins
# What somebody taps who knows his way: the order itself, then what is short, and the packages that hold it.
ORDERS = ("btn_study", "panel_bottom/btn_upgrade", "img_bottom_bk/btn_build", "btn_use", "btn_next_zone", "btn_attack", "btn_get", "btn_tech",
          "btn_queue_all", "btn_heal", *(f"row_{resource}/btn_getresource" for resource in (341, 357, 358, 359, 360)))
BUILDING = re.compile(r"(row_2\d{4})/.*btn_getresource$")  # what an order asks for first


class Sight:
    """What is on the screen at one moment."""

    def __init__(self, tree):
        self.nodes = []
        above = []
        for line in tree.splitlines():
            found = LINE.match(line)
            if not found:
                continue
            indent, _, name, text, left, top, width, height, taps, outside = found.groups()
            above = above[:len(indent) // 2] + [name or ""]
            path = "/".join(part for part in above if part)
            self.nodes.append((path, text or "", [int(side) for side in (left, top, width, height)], bool(taps), bool(outside)))

    def find(self, path):
        *outer, name = path.split("/")  # "ring/btn_upgrade": somewhere below the ring
        nodes = reversed(self.nodes) if "panel_window" in outer else self.nodes  # the uppermost window is the one that answers
        return next((node for node in nodes if not node[4] and node[0].split("/")[-1] == name
                     and all(part in node[0].split("/") for part in outer)), None)

    def building_asked_for(self):
        return next((node for node in self.nodes if not node[4] and BUILDING.search(node[0])), None)

    def technology(self, task):
        """The one that a task names, among those on the screen."""
        cell = next((path.split("/") for path, text, *_ in self.nodes if path.endswith("lab_tech_name") and text and text in task), None)
        return cell and self.find(f"{next(part for part in cell if part.startswith('tech_5'))}/btn_tech")

    def troop(self, task):
        """The one that a task names, be it one or many, among those in the barracks or on the wall."""
        rows = [path.split("/")[-2] for path, text, *_ in self.nodes if path.endswith("/lab_name") and "/troop_8" in path and text[:-2] in task]
        return self.find(f"{rows[0]}/img_bk") if rows else None

    def waiting(self):
        """What is ready on the list of things to do."""
        ready = [path.partition("/badge")[0] for path, *_ in self.nodes if "/to_do/" in path and "btn_todo/badge" in path]
        return [node for node in self.nodes if node[0].endswith("btn_todo") and node[0] in ready and not node[4]]

    def place_in_the_middle(self):
        """Where the strip has brought him."""
        middle = [node for node in self.nodes if node[0].split("/")[-1].startswith(("field_", "monster_lv"))
                  and abs(node[2][0] + node[2][2] / 2 - 320) < 60 and abs(node[2][1] + node[2][3] / 2 - 560) < 100]
        return middle[0] if middle else None

    def answer(self):
        """Of the uppermost window: whether to leave, or that the line is back."""
        windows = [place for place, node in enumerate(self.nodes) if node[0].endswith("panel_window")]
        upper = self.nodes[windows[-1]:] if windows else []
        buttons = {node[0].split("/")[-1]: node for node in upper if "/panel_window/" in "/" + node[0]}
        return buttons.get("btn_cancel") or buttons.get("btn_sure")

    def text(self, path):
        node = self.find(path)
        return node[1] if node else ""

    def levels(self):
        return [text for path, text, _, _, _ in self.nodes if path.endswith("lab_level")]


class Newcomer:
    def __init__(self, game, chance):
        self.game, self.chance = game, chance
        self.ordered = set()  # on the screens that he has open
        self.power, self.strips, self.inside = 0, 0, 0
        self.task, self.trees = "", 0  # what the strip said when he followed it; into how many trees of research he has looked
        self.touched = ""
        self.is_led = False  # by the strip, to a place that he hasn't marched to yet
        self.happened, self.last, self.seen, self.story = [], {}, set(), []

    def touch(self, node, down=0.5):
        self.touched = node[0]
        left, top, width, height = node[2]
        self.game.do(f"touch {left + width / 2} {top + height * down}")

    def tell(self, second, what):
        self.happened.append(second)
        self.story.append(f"{second // 60:2}:{second % 60:02} {what}")

    def notice(self, second, sight):
        """What ended or opened since he looked last."""
        for path, what in (("btn_out", "fight"), ("huo_de_wu_pin", "news"), ("window", "window"), ("recommended_task/lab_desc", "next")):
            node = sight.find(path)
            texts = [text for other, text, *_ in sight.nodes if other.startswith(node[0]) and text] if node else []
            now = texts[0] if texts else ""
            isNew = what in ("fight", "news") or now not in self.seen  # a window that he knows is nothing new
            self.seen.add(now)
            if now and isNew and now != self.last.get(path):
                self.tell(second, f"{what}: {' | '.join(texts)[:110]}")
            self.last[path] = now
        power = int(re.sub(r"\D", "", sight.text("lab_power_value")) or 0)
        if power > self.power:  # something stands, or somebody has learnt to march
            self.tell(second, f"power: {power}")
        self.power = power or self.power

    def act(self, sight):
        if self.chance and self.chance.random() < 0.08:
            self.disturb()
        elif answer := sight.answer():
            self.touch(answer)
        elif enter := sight.find("btn_enter_game"):  # after a line that was lost for good
            self.touch(enter)
        elif speaker := sight.find("guide_speaker"):
            self.touch(speaker)
        elif finger := sight.find("guide/hand/ring"):
            self.is_led = self.is_led and not sight.find("battle_prepare_page")
            self.touch(finger)
        elif way_out := sight.find("btn_getreward") or sight.find("btn_out"):  # of a fight that is over
            self.touch(way_out)
        elif onwards := sight.find("hero_battle/btn_next"):
            self.touch(onwards)
        elif gift := sight.find("img_bottom_get"):
            self.touch(gift)
        elif use := sight.find("panel_window/btn_use"):
            self.touch(use)
        elif self.inside < 5 and (march := sight.find("battle_prepare_page/btn_march")):
            self.inside += 1  # there may be nobody at home
            if sight.text("lab_people").startswith("0 "):
                self.touch(sight.find("battle_prepare_page/btn_all"))
                self.game.do("wait 1")
            self.touch(march)
        elif onwards := sight.find("resource_info/btn_occupied") or sight.find("panel_window/btn_attack") or sight.find("panel_window/btn_study"):
            self.touch(onwards)
        elif (order := sight.find("panel_window/btn_join") or sight.find("panel_window/btn_train")) and order[0] != self.touched:
            self.touch(order)  # once: who is busy doesn't answer
        elif close := sight.find("btn_top_close"):
            self.touch(close)
        elif ring := sight.find("ring/btn_upgrade"):  # from here on nobody holds his hand
            self.touch(self.strips % 2 and (sight.find("ring/btn_screen") or sight.find("ring/btn_detail_new")) or ring)
        elif sight.find("navigation") and self.inside > 15:  # he gives up, whatever it was
            self.game.do("back")
        elif sight.find("navigation"):
            self.inside += 1
            order = next((name for name in ORDERS if sight.find(name) and name not in self.ordered), None)
            building = sight.building_asked_for()
            waiting = next((node for node in sight.waiting() if node[0] not in self.ordered), None)
            technology = sight.technology(self.task)
            troop = sight.troop(self.task)
            trees = [node for node in sight.nodes if node[0].endswith("btn_to")]
            if waiting:
                self.ordered.add(waiting[0])
                self.touch(waiting)
            elif technology and "btn_tech" not in self.ordered:
                self.ordered.add("btn_tech")
                self.touch(technology)
            elif troop and "troop" not in self.ordered:
                self.ordered.add("troop")
                self.touch(troop)
            elif trees and "btn_to" not in self.ordered:  # each time he looks into another one
                self.ordered.add("btn_to")
                self.trees += 1
                self.touch(trees[self.trees % len(trees)])
            elif order:
                self.ordered.add(order)
                self.touch(sight.find(order))
            elif building and building[0] not in self.ordered:
                self.ordered = self.looked_into() | {building[0]}
                self.touch(building)
            else:
                self.ordered = set() if sight.find("to_do/list") else self.looked_into()
                self.game.do("back")
        elif sight.text("row_1/btn_state") == "Free":
            self.touch(sight.find("row_1/btn_state"))
        elif sight.find("recommended_task/lab_get"):
            self.touch(sight.find("recommended_task/img_box"))
        elif strip := sight.find("recommended_task/img_bk"):
            self.inside = 0
            self.strips += 1  # every third time he looks what else waits
            self.is_led, self.task = True, sight.text("recommended_task/lab_desc")
            self.touch(self.strips % 3 == 0 and sight.find("btn_to_do") or strip)
        elif self.is_led and (place := sight.place_in_the_middle()):
            self.is_led = False
            self.touch(place, 0.85)  # at the feet: a neighbour's name may hang over the heads
        elif home := sight.find("to_city/btn_home"):  # his army is on its way
            self.touch(home)

    def looked_into(self):
        """Of the list of things to do, which he comes back to from each."""
        return {name for name in self.ordered if name.endswith(("btn_todo", "btn_to", "btn_tech"))}

    def play(self, begin, end):
        """Returns the longest time without anything new, and when it began."""
        first = len(self.happened)
        for second in range(begin, end, STEP):
            sight = Sight(self.game.do("tree"))
            self.notice(second, sight)
            self.act(sight)
            self.game.do(f"wait {STEP}")
        times = [begin, *self.happened[first:], end]
        hole, at = max((later - sooner, sooner) for sooner, later in zip(times, times[1:]))
        self.story.append(f"{len(times) - 2} things in {(end - begin) // 60} minutes, longest hole {hole} s after {at // 60}:{at % 60:02}")
        return hole

    def disturb(self):
        what = self.chance.choice(["back", "open ShopBagviewController", "open MoreHelpController", "drag scroll_ground 200 -150",
                                   "drag scroll_ground -150 250", "cut 4", "background 30", "restart-host"])
        try:
            self.game.do(what)
        except SystemExit:
            pass  # it isn't there just now


def main():
    words = argparse.ArgumentParser()
    words.add_argument("program")
    words.add_argument("pictures")
    words.add_argument("--language", default="en")
    words.add_argument("--height", type=int)
    words.add_argument("--disturbed", type=int)
    words.add_argument("--minutes", type=int, default=60)
    words.add_argument("--days", type=int, default=1)
    given = words.parse_args()
    pathlib.Path(given.pictures).mkdir(parents=True, exist_ok=True)
    began = time.monotonic()
    with tempfile.TemporaryDirectory() as data:
        os.environ["LC_ALL"] = given.language
        game = Game(given.program, data)
        if given.height:
            game.do(f"height {given.height}")
        game.enter()
        player = Newcomer(game, random.Random(given.disturbed) if given.disturbed is not None else None)
        now = given.minutes * 60
        hole = player.play(0, now)
        for day in range(1, given.days):
            for hour in (7, 19):
                begin = (day * 24 + hour - FIRST_HOUR) * 3600
                game.do("quit")
                game.process.wait()  # the world is still in use until then
                player.game = game = Game(given.program, data)
                game.do(f"wait {begin - now}")
                game.enter()
                now = begin + 15 * 60
                player.play(begin, now)
        game.do(f"shot {given.pictures}/newcomer.png")
        (pathlib.Path(given.pictures) / "newcomer.txt").write_text(game.do("tree"))
        game.do("quit")
    print("\n".join(player.story))
    print(f"{time.monotonic() - began:.0f} s of ours")
    expect(hole <= LONGEST_HOLE, f"something happens every {LONGEST_HOLE} s")


if __name__ == "__main__":
    main()
