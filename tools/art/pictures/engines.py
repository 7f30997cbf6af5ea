"""Engines of war with whoever serves them. The art package has none, but their parts lie among its items."""

import functools
import math

from PIL import Image, ImageDraw

from . import images
from .recipe import Picture, premultiplied, recipe

SIZE = 112, 98
CART = 70, 70  # the middle of its box, with somebody short beside it
FINE = 4  # drawn so much larger than painted, so that turned parts stay clean
REST = 12  # how high the end of a thrower's arm lies behind its cart; 90 stands upright
# Picture by picture while it shoots: where the arm is, and how far a barrel has jumped back.
SWING = {"thrower": (6, -4, 30, 62, 96, 104, 100, 60), "ballista": (0, 0, 0, 5, 3, 1), "cannon": (0, 0, 0, 7, 6, 4, 2)}
SWING["mortar"] = SWING["cannon"]
THROWN = 4  # from this picture on the stone is in the air


def shots(engine):
    return len(SWING[engine])


@functools.cache
def part(name, turn=0):
    """An item without its soft shadow; what lies aslant is turned so that it points to the right."""
    image = images.load("items/" + name)
    image = images.with_alpha(image, image.getchannel("A").point(lambda alpha: 255 if alpha > 200 else 0))
    if turn:
        image = image.resize((image.width * 3, image.height * 3), Image.BICUBIC).rotate(turn, Image.BICUBIC)
        image = image.resize((image.width // 3, image.height // 3), Image.LANCZOS)
        image = images.with_alpha(image, image.getchannel("A").point(lambda alpha: 255 if alpha > 120 else 0))
    return image.crop(image.getbbox())


def parts_of(engine, shot, is_undead, roll):
    """[picture, width, height, turn clockwise, right, down], the hindmost first. Without a size it is a factor."""
    wheel, staff = part("buckler"), part("staff-plain", -45)
    back = SWING[engine][shot] if shot is not None and engine != "thrower" else 0
    if engine in ("cannon", "mortar"):
        rise = 14 if engine == "cannon" else 40
        away = -back * math.cos(math.radians(rise)), back * math.sin(math.radians(rise))
        barrel = [part("thunderstick", -45), 50, 14, -rise, 7 + away[0], -8 + away[1]]
        wheels = [[wheel, 0.85, None, roll, 12 - back / 2, 2], [wheel, 1.15, None, roll, -3 - back / 2, 7]]
        return [wheels[0], barrel, wheels[1]]
    cart = [[wheel, 0.62, None, roll, 15, 4], [wheel, 0.62, None, roll, -10, 1], [part("box"), 42, 19, 0, 0, 0]]
    near = [[wheel, 0.9, None, roll, 12, 11], [wheel, 0.9, None, roll, -14, 8]]
    if engine == "ballista":
        return cart + [[part("crossbow"), 1.9, None, 30, 4 - back, -17 + back / 3]] + near
    posts = [[staff, 30, 4, 90 - lean, right, -8] for lean, right in ((14, 9), (-14, -1))]
    angle = SWING[engine][shot] if shot is not None else REST
    away = -math.cos(math.radians(angle)), -math.sin(math.radians(angle))
    pivot, length, before = (4, -18), 54, 12
    arm = [staff, length, 5, angle, *(pivot[i] + away[i] * (length / 2 - before) for i in (0, 1))]
    end = [pivot[i] + away[i] * (length - before - 3) for i in (0, 1)]
    load = [[part("bones" if is_undead else "rock"), 0.6 if is_undead else 1.05, None, 0, end[0], end[1] - 4]]
    return cart + posts[:1] + [arm] + (load if shot is None or shot < THROWN else []) + posts[1:] + near


@recipe
def engine(kind, crew, team, scale, far=0, shot=None, roll=0, falls=0.0):
    """`crew` stands at the left of the cart, `far` further out where it is tall. `falls`: how much of the engine has broken down."""
    parts = parts_of(kind, shot, "undead" in crew, roll)
    man = images.recolour(images.load(crew), team)
    requests = [(picture, FINE * (width if height is None else max(1, width / picture.width))) for picture, width, height, *_ in parts]
    grown = yield [(man, FINE), *requests]
    whole = Image.new("RGBA", (SIZE[0] * FINE, SIZE[1] * FINE))
    middle = [(CART[0] + far * 7 / 13) * FINE, CART[1] * FINE]
    ground = Image.new("RGBA", whole.size)
    across, down = 62 * FINE / 2, 13 * FINE / 2
    low = middle[1] + 13 * FINE
    ImageDraw.Draw(ground).ellipse((middle[0] - across, low - down, middle[0] + across, low + down), fill=(24, 20, 34, 150))
    whole.alpha_composite(ground)
    cart = Image.new("RGBA", whole.size)
    for (_, width, height, turn, right, below), picture in zip(parts, grown[1:]):
        if height is not None:
            picture = images.resize(picture, width * FINE, height * FINE)
        picture = picture.rotate(-turn, Image.BICUBIC, expand=True) if turn else picture
        images.lay(cart, picture, middle[0] + right * FINE - picture.width / 2, middle[1] + below * FINE - picture.height / 2)
    if falls:
        cart = cart.rotate(-9 * falls, Image.BICUBIC, center=(middle[0], low), translate=(0, 3 * falls * FINE))
        cart = images.shade(cart, 1 - 0.45 * falls)
    whole.alpha_composite(cart)
    place = 34 - far * 6 / 13, 51  # the middle of whoever serves it
    images.lay(whole, grown[0], place[0] * FINE - grown[0].width / 2, place[1] * FINE - grown[0].height / 2)
    picture = images.sharpen(images.resize(whole, SIZE[0] * scale, SIZE[1] * scale), 0.8, 40)
    return Picture(premultiplied(picture), foot=(round(56 * scale), round(78 * scale)))
