"""Where the art package lies: the newest one that is installed. The game finds it by a link that `pack` makes beside the pictures."""

import glob
import os

IMAGES = max(glob.glob("/usr/share/games/wesnoth/*/data/core/images"), default="")
FOLDER = os.path.normpath(os.path.join(IMAGES, "../../..")) if IMAGES else ""
