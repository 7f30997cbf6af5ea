"""Somebody who has never played, before `realm --control`: he sees only what `tree` shows and taps only what takes taps.
He follows the pointing hand, else the strip that names the next step, and has a castle of level 6 within an hour of game time.

    newcomer.py REALM PICTURES
"""
import pathlib
import re
import sys
import tempfile
import time

from road import Game, expect

LINE = re.compile(r'^( *)(\w+)(?: ([^ "]+))?(?: "([^"]*)")? (-?\d+) (-?\d+) (\d+) (\d+)( tap)?( outside)?$')
HOUR = 3600
STEP = 2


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
            box = [int(side) for side in (left, top, width, height)]
            self.nodes.append((path, text or "", box, bool(taps and name and not outside)))

    def find(self, path):
        *outer, name = path.split("/")  # "ring/btn_upgrade": somewhere below the ring
        return next((node for node in self.nodes
                     if node[0].split("/")[-1] == name and all(part in node[0].split("/") for part in outer)), None)

    def text(self, path):
        node = self.find(path)
        return node[1] if node else ""

    def touchable_at(self, x, y):
        under = [path for path, _, (left, top, width, height), taps in self.nodes
                 if taps and left <= x <= left + width and top <= y <= top + height and "hand" not in path]
        return under[-1] if under else None


class Newcomer:
    def __init__(self, game):
        self.game = game
        self.tried = False  # the button of the screen that is open

    def tap(self, path):
        self.game.do("tap " + "/".join(path.split("/")[-2:]))

    def act(self, sight):
        was_tried, self.tried = self.tried, False
        ring = sight.find("hand/ring")
        if sight.find("btn_sure"):
            raise SystemExit("a tip stops the player: " + sight.text("lab_tip"))
        if sight.find("img_bottom_get"):
            self.tap("img_bottom_get")
        elif ring and not was_tried:
            left, top, width, height = ring[2]
            target = sight.touchable_at(left + width / 2, top + height / 2)
            if target:
                self.tried = target.endswith("panel_bottom/btn_upgrade")
                self.tap(target)
        elif sight.find("panel_window"):
            self.game.do("back")
        elif sight.find("navigation"):
            if sight.find("btn_upgrade") and not was_tried:
                self.tried = True
                self.tap("btn_upgrade")
            else:
                self.game.do("back")  # it can't be begun yet
        elif sight.find("ring/btn_upgrade"):
            self.tap("ring/btn_upgrade")
        elif not sight.find("row_1"):
            self.tap("recommended_task/img_bk")
        elif sight.text("row_1/btn_state") == "Free":
            self.tap("row_1/btn_state")


def main(program, pictures):
    pathlib.Path(pictures).mkdir(parents=True, exist_ok=True)
    began = time.monotonic()
    with tempfile.TemporaryDirectory() as data:
        game = Game(program, data, "--first-city")
        game.enter()
        player = Newcomer(game)
        for second in range(0, HOUR, STEP):
            sight = Sight(game.do("tree"))
            if "Castle to level 7" in " ".join(text for _, text, _, _ in sight.nodes):
                game.do(f"shot {pictures}/castle-6.png")
                print(f"castle level 6 after {second} s of the game, {time.monotonic() - began:.0f} s of ours")
                game.do("quit")
                return
            player.act(sight)
            game.do(f"wait {STEP}")
        game.do(f"shot {pictures}/castle-6.png")
        expect(False, "a castle of level 6 within an hour\n" + game.do("tree"))


if __name__ == "__main__":
    main(*sys.argv[1:])
