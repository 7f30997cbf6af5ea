"""Plays the first road through `realm --control`: login, city, an upgrade, a killed game, and the world as it was left.

    road.py REALM PICTURES    leaves pictures of the three screens
"""
import os
import pathlib
import re
import subprocess
import sys
import tempfile


class Game:
    def __init__(self, program, data, *options):
        self.process = subprocess.Popen([program, "--control", *options], stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                                        stderr=subprocess.DEVNULL, text=True, env={**os.environ, "REALM_DATA": data})

    def do(self, command):
        self.process.stdin.write(command + "\n")
        self.process.stdin.flush()
        answer = []
        for line in self.process.stdout:
            if line.startswith("ok "):
                return "".join(answer)
            if line.startswith("error "):
                raise SystemExit(f"{command}: {line}")
            answer.append(line)
        raise SystemExit(f"{command}: the game has ended")

    def texts(self):
        return dict(re.findall(r'^ *label (\w+) "([^"]*)"', self.do("tree"), re.MULTILINE))

    def enter(self):
        self.do("wait 1")
        self.do("tap btn_enter_game")
        self.do("wait 4")
        self.close_windows()

    def close_windows(self):
        for _ in range(5):  # the gift of the day, whoever invites a lord, news of the city
            if not re.search(r" (btn_get|panel_window|close_view) ", self.do("tree")):
                break
            self.do("back")
            self.do("wait 1")

    def open_barracks(self):
        self.do("tap btn_ground_29")
        self.do("wait 1")
        self.do("tap btn_upgrade")
        self.do("wait 1")


def expect(condition, what):
    if not condition:
        raise SystemExit(f"not so: {what}")


def seconds(time):
    hours, minutes, rest = map(int, time.split(":"))
    return hours * 3600 + minutes * 60 + rest


def main(program, pictures):
    pathlib.Path(pictures).mkdir(parents=True, exist_ok=True)
    with tempfile.TemporaryDirectory() as data:
        game = Game(program, data, "--grown-city")
        game.do("wait 1")
        game.do(f"shot {pictures}/login.png")
        game.enter()
        game.do(f"shot {pictures}/city.png")
        wood = game.texts()["lab_wood"]

        game.open_barracks()
        game.do(f"shot {pictures}/building.png")
        before = game.texts()
        needed = seconds(before["lab_upgrade_time"])
        game.do("tap btn_upgrade")
        game.do("wait 2")
        shown = game.texts()
        expect(shown["lab_wood"] != wood, "the upgrade takes wood at once")
        expect(needed - 10 < seconds(shown["lab_countdown"]) < needed, "a row counts the upgrade down")

        game.process.kill()
        game.process.wait()
        game = Game(program, data, "--grown-city")
        game.enter()
        expect(needed - 300 < seconds(game.texts()["lab_countdown"]) < needed, "a killed game goes on where it was")
        game.do(f"wait {needed + 60}")
        game.close_windows()
        game.open_barracks()
        expect(game.texts()["lab_build_level"] == f"Level {before['lab_level_next']}", "the upgrade has ended by itself")
        game.do("quit")


if __name__ == "__main__":
    main(*sys.argv[1:])
