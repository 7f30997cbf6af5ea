"""A friend joins the world of another machine, as the README tells him: two networks with a cable between them.

    friends.py REALM REALM-HOST
"""
import os
import socket
import subprocess
import sys
import tempfile
import time

from road import Game, expect

HOST = "10.9.8.1"
FRIEND = "10.9.8.2"
NO_NETWORKS = 77  # this system lets nobody make any
OTHER_MACHINE = f'echo here; read cable; ip link set lo up; ip address add {HOST}/24 dev host; ip link set host up; exec "$@"'


def be_a_machine():
    """Goes on in a network of its own."""
    for way in (["unshare", "--net"], ["unshare", "--map-root-user", "--net"]):
        if subprocess.run([*way, "ip", "link"], stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL).returncode == 0:
            os.execvp(way[0], [*way, sys.executable, *sys.argv, "inside"])
    sys.exit(NO_NETWORKS)


def start_host(program, data):
    host = subprocess.Popen(["unshare", "--net", "sh", "-c", OTHER_MACHINE, "sh", program, "--address", "0.0.0.0", "--name", HOST],
                            stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True, env={**os.environ, "REALM_DATA": data})
    host.stdout.readline()
    for order in (f"link add friend type veth peer name host netns {host.pid}", f"address add {FRIEND}/24 dev friend", "link set friend up"):
        subprocess.run(["ip", *order.split()], check=True)
    host.stdin.write("cable\n")
    host.stdin.flush()
    return host


def wait_for_host():
    for _ in range(100):
        try:
            return socket.create_connection((HOST, 18081), timeout=1).close()
        except OSError:
            time.sleep(0.1)
    raise SystemExit("the host doesn't listen")


def main(realm, realm_host):
    with tempfile.TemporaryDirectory() as world, tempfile.TemporaryDirectory() as data:
        host = start_host(realm_host, world)
        try:
            wait_for_host()
            game = Game(realm, data, "--grown-city", "--server", HOST)
            game.enter()
            expect("lab_wood" in game.texts(), "a friend from another machine stands in his city")
            game.do("quit")
        finally:
            host.terminate()
            host.wait()


if __name__ == "__main__":
    if sys.argv[-1] != "inside":
        be_a_machine()
    main(*sys.argv[1:3])
