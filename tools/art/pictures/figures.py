"""Figures with actions: finds the frames of a unit among the files of the art package."""

import glob
import os
import re

from . import images


def expand(name, figure):
    return {}, []
