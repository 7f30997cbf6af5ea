"""A friend plays in the world of another machine, as the README tells him: two networks with a cable between them.

    friends.py REALM REALM-HOST
"""
import contextlib
import json
import os
import pathlib
import re
import socket
import sqlite3
import subprocess
import sys
import tempfile
import time

from road import Game, expect

HOST = "10.9.8.1"
FRIEND = "10.9.8.2"
NO_NETWORKS = 77  # this system lets nobody make any
OTHER_MACHINE = f"echo here; read cable; ip link set lo up; ip address add {HOST}/24 dev host; ip link set host up; echo ready; read end"
TEXTS = pathlib.Path(__file__).resolve().parents[2] / "data/text/en_us"
HOSTS_PAGE = pathlib.Path(__file__).resolve().parents[2] / "docs/running-a-host.md"


def be_a_machine():
    """Goes on in a network of its own."""
    for way in (["unshare", "--net"], ["unshare", "--map-root-user", "--net"]):
        if subprocess.run([*way, "ip", "link"], stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL).returncode == 0:
            os.execvp(way[0], [*way, sys.executable, *sys.argv, "inside"])
    sys.exit(NO_NETWORKS)


class OtherMachine:
    """Whoever runs the host there: his programs see his network and his files."""

    def __init__(self, program, data):
        self.program, self.data, self.host = program, data, None
        self.machine = subprocess.Popen(["unshare", "--net", "sh", "-c", OTHER_MACHINE], stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True)
        self.machine.stdout.readline()
        for order in (f"link add friend type veth peer name host netns {self.machine.pid}", f"address add {FRIEND}/24 dev friend",
                      "link set friend up"):
            subprocess.run(["ip", *order.split()], check=True)
        self.machine.stdin.write("cable\n")
        self.machine.stdin.flush()
        self.machine.stdout.readline()

    def start(self, *options):
        return subprocess.Popen(["nsenter", f"--net=/proc/{self.machine.pid}/ns/net", self.program, *options],
                                env={**os.environ, "REALM_DATA": self.data})

    def start_host(self):
        self.host = self.start("--address", "0.0.0.0", "--name", HOST, "--grown-city")
        for _ in range(100):
            try:
                return socket.create_connection((HOST, 18081), timeout=1).close()
            except OSError:
                time.sleep(0.1)
        raise SystemExit("the host doesn't listen")

    def order(self, *options):
        expect(self.start(*options).wait() == 0, " ".join(options))

    def stop_host(self):
        self.host.terminate()
        self.host.wait()

    def end(self):
        self.stop_host()
        self.machine.terminate()
        self.machine.wait()


def text_of(name, page):
    return json.loads((TEXTS / f"{page}.json").read_text())[name]


def come_in(realm, data):
    game = Game(realm, data, "--server", HOST)
    game.enter()
    expect("lab_wood" in game.texts(), "a friend from another machine stands in his city")
    return game


def come_with_old_game(realm):
    with tempfile.TemporaryDirectory() as data:
        with contextlib.closing(sqlite3.connect(f"{data}/preferences.db")) as preferences:
            preferences.execute("CREATE TABLE preference (key TEXT PRIMARY KEY, value) WITHOUT ROWID")
            preferences.execute("INSERT INTO preference VALUES ('CUR_GAME_VERSION', '1.0.0')")
            preferences.commit()
        game = Game(realm, data, "--server", HOST)
        game.do("wait 1")
        game.do("tap btn_enter_game")
        game.do("wait 4")
        expect(text_of("tip_update_due", "login") in game.do("tree"), "whoever has an old game is asked to update it")
        game.do("quit")


def use_services(game):
    game.do("open FBSharedController")
    game.do("wait 1")
    shown = game.texts()
    expect(shown["lab_code"], "he has a code for friends of his own")
    expect("Wenmark" in shown["lab_content"], "he can tell them where he is")
    game.do("back")
    game.do("open InvitationCodeController")
    game.do("type field_code welcome")
    game.do("wait 1")
    expect(text_of("invitation_code_success", "settings") in game.do("tree"), "a gift code brings its gift")


def closing():
    """What keeps strangers out, as whoever runs a host reads it."""
    row = next(line for line in HOSTS_PAGE.read_text().splitlines() if line.startswith("| only friends may play"))
    return re.findall(r"--maintain|(?<=--maintain )\d", row)


def main(realm, realm_host):
    os.environ["LC_ALL"] = "en_US.UTF-8"
    with tempfile.TemporaryDirectory() as world, tempfile.TemporaryDirectory() as data:
        other = OtherMachine(realm_host, world)
        try:
            other.start_host()
            game = come_in(realm, data)
            use_services(game)
            game.do("quit")
            come_with_old_game(realm)

            other.order("--let-in", (pathlib.Path(data) / "account").read_text().strip())
            other.order(*closing())
            other.stop_host()
            other.start_host()
            game = come_in(realm, data)
            game.do("quit")
            stranger = Game(realm, world, "--server", HOST)
            stranger.enter()
            expect("lab_wood" not in stranger.texts(), "nobody else enters a closed world")
            stranger.do("quit")
            with contextlib.closing(sqlite3.connect(f"{world}/host.db")) as kept:
                open_doors = kept.execute("SELECT count(*) FROM zone WHERE NOT closed AND status <> 3").fetchone()[0]
            expect(open_doors == 0, "nor does he by another door")
        finally:
            other.end()


if __name__ == "__main__":
    if sys.argv[-1] != "inside":
        be_a_machine()
    main(*sys.argv[1:3])
