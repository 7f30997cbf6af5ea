"""Pictures of the art package: reading, recolouring, enlarging, and textures made of its tiles."""

import fnmatch
import functools
import os
import random
import re
import subprocess
import tempfile

import numpy
from PIL import Image, ImageChops, ImageColor, ImageDraw, ImageEnhance, ImageFilter

from . import package

ROOT = package.IMAGES

# The shades that the package keeps free for the colour of a side.
TEAM_SHADES = [
    int(code, 16)
    for code in (
        "F49AC1 3F0016 55002A 690039 7B0045 8C0051 9E005D B10069 C30074 D6007F EC008C EE3D96 EF5BA1 F172AC F287B6 F4ADCD "
        "F6C1D9 F8D4E4 FAE5EF"
    ).split()
]
TEAM_COLOURS = {
    "blue": (0x2E, 0x6F, 0xC4),
    "red": (0xC8, 0x32, 0x1E),
    "green": (0x3F, 0xA3, 0x5C),
    "white": (0xD8, 0xD8, 0xD2),
}


# What begins so in newer versions of the package, and how res/art calls it.
MOVED = {
    "portraits/monsters/ant-fire": "portraits/monsters/fire_ant",
    "portraits/monsters/ant-giant": "portraits/monsters/giant_ant",
    "terrain/embellishments/plants/": "terrain/embellishments/",
    "units/bats/": "units/undead/",
    "units/elves-wood/fighter/": "units/elves-wood/",
    "units/nagas/fighter/": "units/nagas/",
    "units/nagas/guardian/": "units/nagas/",
    "units/nagas/mixed/": "units/nagas/",
    "units/undead-spirit/": "units/undead/",
}


def plain_name(file):
    """Without its ending, since one picture is a .png in one version of the package and a .webp in the next."""
    return re.sub(r"\.(png|jpg|webp)$", "", file)


@functools.cache
def pictures():
    """Every picture of the package: its name, as res/art knows it, and its file."""
    files = {}
    for folder, _, names in os.walk(ROOT) if ROOT else ():
        place = os.path.relpath(folder, ROOT)
        files.update((plain_name(f"{place}/{name}"), f"{folder}/{name}") for name in names if plain_name(name) != name)
    for name in sorted(files):
        start = next((start for start in MOVED if name.startswith(start)), None)
        if start:
            files.setdefault(MOVED[start] + name[len(start) :], files.pop(name))
    return files


def path_of(name):
    return pictures()[plain_name(name)]


def exists(name):
    return plain_name(name) in pictures()


def matching(pattern, without=()):
    """Names in one folder, or in all folders of one."""
    pattern = plain_name(pattern)
    names = [name for name in fnmatch.filter(pictures(), pattern) if name.count("/") == pattern.count("/")]
    return sorted(name for name in names if not any(part in name for part in without))


@functools.lru_cache(maxsize=512)
def load(name):
    return Image.open(path_of(name)).convert("RGBA")


def size_of(name):
    """Without reading the pixels."""
    with Image.open(path_of(name)) as image:
        return image.size


def recolour(image, team):
    pixels = numpy.array(image)
    keys = (pixels[:, :, 0].astype(int) << 16) | (pixels[:, :, 1].astype(int) << 8) | pixels[:, :, 2]
    own = numpy.array(TEAM_COLOURS[team], float)
    reference = 197  # mean of the first shade: darker ones are the colour's shadows, lighter ones its lights
    for shade in TEAM_SHADES:
        mean = (((shade >> 16) & 255) + ((shade >> 8) & 255) + (shade & 255)) / 3
        if mean <= reference:
            tone = own * mean / reference
        else:
            share = (255 - mean) / (255 - reference)
            tone = own * share + 255 * (1 - share)
        pixels[keys == shade, :3] = numpy.clip(tone, 0, 255).astype(numpy.uint8)
    return Image.fromarray(pixels)


def dye_cloth(image, team):
    """Flags come in pure green, which turns into the colour of a side. Their poles stay as they are."""
    pixels = numpy.array(image).astype(float)
    red, green, blue = (pixels[:, :, i] for i in range(3))
    cloth = green > 1.6 * numpy.maximum(red, blue)
    pixels[cloth, :3] = numpy.clip(numpy.array(TEAM_COLOURS[team]) * (green[cloth] / 190)[:, None], 0, 255)
    return Image.fromarray(pixels.astype(numpy.uint8))


def dye_roof(image, tone, name):
    """Red tiles in another colour. `name` tells what else is red there: the walls of a village, and lamps behind its windows."""
    pixels = numpy.array(image).astype(numpy.float32)
    red, green, blue = (pixels[:, :, i] for i in range(3))
    if name.startswith("terrain/village/"):
        tiles = (red > 1.45 * numpy.maximum(green, blue)) & (green < 2.6 * blue)
    elif name.startswith("terrain/castle/"):
        tiles = red > 1.2 * numpy.maximum(green, blue)
    else:
        return image
    pixels[tiles, :3] = numpy.clip(numpy.array(ImageColor.getrgb(tone)) * ((red[tiles] / 165) ** 0.7)[:, None], 0, 255)
    return Image.fromarray(pixels.astype(numpy.uint8))


def resize(image, width, height):
    """Smooth scaling that doesn't let the colour of transparent pixels bleed into the edge."""
    return image.convert("RGBa").resize((max(1, round(width)), max(1, round(height))), Image.LANCZOS).convert("RGBA")


def with_alpha(rgb, alpha):
    return Image.merge("RGBA", (*rgb.convert("RGB").split()[:3], alpha))


def sharpen(image, radius=0.9, percent=45):
    return with_alpha(image.convert("RGB").filter(ImageFilter.UnsharpMask(radius, percent, 2)), image.getchannel("A"))


def triple(images):
    """All images at three times their size by the xBRZ filter, through one run of the program."""
    width = max(image.width for image in images) + 4
    columns = min(len(images), max(1, 2400 // width))
    rows, places, y = [images[i : i + columns] for i in range(0, len(images), columns)], [], 2
    for row in rows:
        places += [(2 + i * width, y) for i in range(len(row))]
        y += max(image.height for image in row) + 4
    sheet = Image.new("RGBA", (columns * width, y))
    for image, place in zip(images, places):
        sheet.paste(image, place)
    with tempfile.TemporaryDirectory() as folder:
        source, target = folder + "/in.png", folder + "/out.png"
        sheet.save(source, compress_level=0)
        try:
            subprocess.run(
                ["xbrzscale", "3", source, target],
                check=True,
                stdout=subprocess.DEVNULL,
                stderr=subprocess.DEVNULL,
                env={**os.environ, "SDL_VIDEODRIVER": "dummy"},
            )
        except (OSError, subprocess.CalledProcessError):
            return images  # a little softer, but all there
        sheet = Image.open(target).convert("RGBA")
    return [
        sheet.crop((x * 3, y * 3, (x + image.width) * 3, (y + image.height) * 3))
        for image, (x, y) in zip(images, places)
    ]


def enlarge(jobs):
    """Scales (image, factor) pairs: small pixel art is drawn anew by xBRZ and mixed with plain smoothing."""
    results, drawn = {}, {}
    for image, scale in jobs:
        if (id(image), scale) in results:
            continue
        smooth = resize(image, image.width * scale, image.height * scale)
        if scale > 1 and is_solid(image):
            drawn.setdefault(id(image), image)
        elif scale > 1:
            smooth = sharpen(smooth, 1.0, 70)
        results[id(image), scale] = smooth
    tripled = dict(zip(drawn, triple(list(drawn.values())))) if drawn else {}
    for (image, scale), smooth in results.items():
        if scale > 1 and image in tripled:
            big = resize(tripled[image], smooth.width, smooth.height)
            mixed = Image.blend(big.convert("RGB"), smooth.convert("RGB"), 0.45)
            results[image, scale] = sharpen(with_alpha(mixed, big.getchannel("A")))
    return [results[id(image), scale] for image, scale in jobs]


def is_solid(image):
    """Of mostly see-through pictures, such as smoke and shadows, the xBRZ filter would make lumps."""
    alpha = numpy.array(image.getchannel("A"))
    alpha = alpha[alpha > 8]
    return len(alpha) > 0 and numpy.percentile(alpha, 40) >= 200


def shade(image, light=1.0, saturation=1.0, colour=None):
    rgb = image.convert("RGB")
    if saturation != 1:
        rgb = ImageEnhance.Color(rgb).enhance(saturation)
    if light != 1:
        rgb = ImageEnhance.Brightness(rgb).enhance(light)
    if colour:
        rgb = ImageChops.multiply(rgb, Image.new("RGB", rgb.size, colour))
    return with_alpha(rgb, image.getchannel("A"))


def lay(canvas, picture, x, y):
    """Draws a picture that may hang over the edges of the canvas."""
    x, y = round(x), round(y)
    left, top = max(0, -x), max(0, -y)
    right, bottom = min(picture.width, canvas.width - x), min(picture.height, canvas.height - y)
    if left < right and top < bottom:
        canvas.alpha_composite(picture.crop((left, top, right, bottom)), (x + left, y + top))


# Hexagonal tiles: 72 x 72, columns 54 apart, every odd column half a tile lower.


def hexagon_place(column, row):
    return column * 54, row * 72 + (36 if column & 1 else 0)


def towards_mean(image, share):
    if not share:
        return image
    mean = numpy.array(image.convert("RGB")).reshape(-1, 3).mean(0)
    return Image.blend(image.convert("RGB"), Image.new("RGB", image.size, tuple(int(v) for v in mean)), share)


def ground(stem, endings, width, height, scale=1.0, seed=1, flat=0.0):
    """A texture of ground tiles; `flat` pulls it towards its mean colour, so that objects stand out."""
    choose = random.Random(seed)
    wide, high = int(width / scale) + 2, int(height / scale) + 2
    image = Image.new("RGBA", (wide, high))
    tiles = [load(f"terrain/{stem}{ending}") for ending in endings]
    for column in range(-1, wide // 54 + 2):
        for row in range(-1, high // 72 + 2):
            lay(image, choose.choice(tiles), *hexagon_place(column, row))
    return towards_mean(image.convert("RGB"), flat).resize((width, height), Image.LANCZOS)


def tiled(name, width, height, flat=0.0):
    tile = towards_mean(load(name).convert("RGB"), flat)
    image = Image.new("RGB", (width, height))
    for y in range(0, height, tile.height):
        for x in range(0, width, tile.width):
            image.paste(tile, (x, y))
    return image


@functools.lru_cache(maxsize=32)
def noise(width, height, cell, seed=0, octaves=3):
    """Soft random ground from 0 to 1."""
    values = numpy.random.RandomState(seed)
    total, sum_, weight = 0.0, numpy.zeros((height, width), numpy.float32), 1.0
    for octave in range(octaves):
        step = max(2, int(cell / 2**octave))
        grid = values.rand(height // step + 3, width // step + 3).astype(numpy.float32)
        layer = Image.fromarray(grid).resize(((width // step + 3) * step, (height // step + 3) * step), Image.BICUBIC)
        sum_ += numpy.array(layer.crop((step, step, step + width, step + height))) * weight
        total += weight
        weight *= 0.55
    return sum_ / total


def mask(values, sharpness=1.0, strength=1.0):
    """An array around 0 as a mask: below it nothing, above it all."""
    return Image.fromarray((numpy.clip(values * sharpness + 0.5, 0, 1) * 255 * strength).astype(numpy.uint8))


def polygon_mask(size, corners):
    image = Image.new("L", size)
    ImageDraw.Draw(image).polygon([tuple(c) for c in corners], fill=255)
    return image
