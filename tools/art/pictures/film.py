"""What the opening film tells about, each picture as high as the tallest display."""

import math
import random

import numpy
from PIL import Image, ImageFilter

from . import images
from .canvas import Canvas, colour
from .fields import masonry
from .recipe import recipe
from .scenes import solid

GOLD = ["#FFE9A8", "#D9A548", "#8E5E20"]
DARK_GOLD = ["#C08A36", "#6E4516"]
VELVET = ["#C23C34", "#7E1C1E", "#4C0F14"]


def picture(canvas):
    return Image.fromarray(canvas.pixels(), "RGBa").convert("RGBA")


def arch(left, top, right, bottom, spring):
    """A pointed arch whose sides begin to lean together at `spring`."""
    middle, lift = (left + right) / 2, (spring - top) * 0.55
    return (
        f"M {left} {bottom} L {left} {spring} C {left} {spring - lift} {middle - 16} {top + 22} {middle} {top} "
        f"C {middle + 16} {top + 22} {right} {spring - lift} {right} {spring} L {right} {bottom} Z"
    )


def outlined(canvas, path, paint, width=4):
    canvas.path(path).fill(paint, keep=True).stroke("#1C1008", width)


def seat(canvas, x, top, foot):
    """A high throne. A crown waits on its cushion."""
    back = arch(x - 84, top, x + 84, foot - 60, top + 120)
    outlined(canvas, back, GOLD, 5)
    outlined(canvas, arch(x - 64, top + 38, x + 64, foot - 60, top + 134), VELVET, 3)
    for row in range(5):  # buttons hold the velvet
        for column in range(-2, 3):
            across, down = x + column * 25 + (12 if row % 2 else 0), top + 128 + row * 26
            if abs(across - x) < 56:
                canvas.ellipse(across, down + 1, 4, 4).fill("#3C0A0E")
                canvas.ellipse(across - 1, down - 1, 2.4, 2.4).fill("#E8A050")
    for side in (-1, 1):
        post = x + side * 84
        canvas.points([(post - 11, top + 96), (post + 11, top + 96), (post + 13, foot), (post - 13, foot)])
        canvas.fill(GOLD, keep=True).stroke("#1C1008", 4)
        canvas.ellipse(post, top + 84, 15, 15).fill(GOLD, keep=True).stroke("#1C1008", 4)
        canvas.ellipse(post - 4, top + 79, 4, 4).fill("#FFFBE0")
    canvas.points([(x, top - 34), (x + 20, top - 8), (x, top + 20), (x - 20, top - 8)])
    canvas.fill(["#FF8A70", "#B02420", "#5E0E12"], keep=True).stroke("#FFE9A8", 4)
    outlined(canvas, f"M {x - 74} {foot - 92} L {x + 74} {foot - 92} L {x + 96} {foot - 40} L {x - 96} {foot - 40} Z", VELVET)
    canvas.path(f"M {x - 70} {foot - 88} L {x + 70} {foot - 88} L {x + 74} {foot - 78} L {x - 74} {foot - 78} Z").fill("#E86A54", 0.5)
    outlined(canvas, f"M {x - 98} {foot - 42} L {x + 98} {foot - 42} L {x + 98} {foot + 6} L {x - 98} {foot + 6} Z", GOLD)
    for part in range(-3, 4):
        across = x + part * 26
        canvas.points([(across, foot - 32), (across + 9, foot - 18), (across, foot - 4), (across - 9, foot - 18)]).fill(DARK_GOLD)
    for side in (-1, 1):  # the arms, with a ball at their ends
        canvas.points([(x + side * 70, foot - 138), (x + side * 92, foot - 138), (x + side * 118, foot - 112), (x + side * 94, foot - 112)])
        canvas.fill(GOLD, keep=True).stroke("#1C1008", 4)
        canvas.points([(x + side * 94, foot - 112), (x + side * 118, foot - 112), (x + side * 116, foot + 10), (x + side * 98, foot + 10)])
        canvas.fill(DARK_GOLD, keep=True).stroke("#1C1008", 4)
        canvas.ellipse(x + side * 106, foot - 118, 17, 15).fill(GOLD, keep=True).stroke("#1C1008", 4)
        canvas.ellipse(x + side * 106 - 5, foot - 123, 4, 3).fill("#FFFBE0")
    crown(canvas, x + 4, foot - 74)


def crown(canvas, x, foot):
    canvas.ellipse(x, foot + 3, 44, 9).fill("#2A060A", 0.6)
    outlined(
        canvas,
        f"M {x - 36} {foot} L {x - 44} {foot - 42} L {x - 22} {foot - 22} L {x} {foot - 52} L {x + 22} {foot - 22} L {x + 44} {foot - 42} "
        f"L {x + 36} {foot} C {x + 18} {foot + 8} {x - 18} {foot + 8} {x - 36} {foot} Z",
        ["#FFF3C0", "#F0BE56", "#A87224"], 3.5,
    )
    for across, down in ((-44, -44), (0, -55), (44, -44)):
        canvas.ellipse(x + across, foot + down, 5, 5).fill("#FFF6D0", keep=True).stroke("#1C1008", 2.5)
    for across, tone in ((-20, "#5FB0E8"), (0, "#E85848"), (20, "#5FB0E8")):
        canvas.ellipse(x + across, foot - 8, 5, 5).fill(tone, keep=True).stroke("#5E3A10", 2)


def torn_banner(canvas, x, top, choose):
    width, length = 92, 300
    edge = [(x + width / 2 - width * part / 7, top + length + choose.uniform(-46, 26) - 40 * (part % 2)) for part in range(8)]
    canvas.points([(x - width / 2, top), (x + width / 2, top), *edge]).fill(["#8E2A26", "#6A1A1C", "#3C0E12"], keep=True).stroke("#1A0A0A", 3)
    for part in (0.2, 0.55, 0.84):  # folds
        across = x - width / 2 + width * part
        canvas.points([(across, top), (across + 10, top), (across + 6, top + length - 60), (across - 2, top + length - 60)]).fill("#2A070B", 0.45)
    canvas.points([(x, top + 72), (x + 26, top + 112), (x, top + 152), (x - 26, top + 112)]).fill("#C8963E", 0.85)
    canvas.points([(x, top + 90), (x + 14, top + 112), (x, top + 134), (x - 14, top + 112)]).fill("#6A1A1C")
    canvas.points([(x - width / 2 - 10, top - 6), (x + width / 2 + 10, top - 6), (x + width / 2 + 10, top + 5), (x - width / 2 - 10, top + 5)]).fill(DARK_GOLD)


def floor(width, height, top, choose):
    """Flagstones that run towards the throne."""
    canvas, middle = Canvas(width, height), width / 2
    rows = [top]
    while rows[-1] < height:
        rows.append(rows[-1] + 16 + (rows[-1] - top) * 0.3)
    for above, below in zip(rows, rows[1:]):
        near, far = 0.5 + (below - top) / 330, 0.5 + (above - top) / 330
        shift = choose.choice((0, 0.5))
        for stone in range(-9, 10):
            left, right = (stone + shift) * 92, (stone + 1 + shift) * 92
            tone = choose.randrange(74, 104)
            corners = [(middle + left * far, above), (middle + right * far, above), (middle + right * near, below), (middle + left * near, below)]
            canvas.points(corners).fill(f"#{tone:02X}{tone:02X}{tone + 4:02X}", keep=True).stroke("#1E2022", 2.5)
    return picture(canvas)


def fading(pixels, since):
    """Down to where the film's words stand."""
    down = numpy.clip((numpy.arange(len(pixels)) / len(pixels) - since) * 2.6, 0, 1)[:, None, None]
    return solid(Image.fromarray(numpy.clip(pixels * (1 - down) + numpy.array([20, 36, 42]) * down, 0, 255).astype(numpy.uint8)))


@recipe
def vista(file, left, light, sky, width=720, height=1240):
    """A painted landscape from `left` on, in the light of `sky`: above, and at the horizon."""
    story = images.load(file).convert("RGB")
    scale = 1160 / story.height
    story = story.resize((round(story.width * scale), 1160), Image.LANCZOS).crop((left, 0, left + width, height))
    above, horizon = (numpy.array(colour(tone)[:3]) for tone in sky)
    down = numpy.clip(numpy.arange(height) / 560, 0, 1)[:, None, None]
    return fading(numpy.array(story) * (above * (1 - down) + horizon * down) * light, 0.52)


@recipe
def throne_hall(width=720, height=1240, seed=3):
    """Evening light falls through a broken window on a throne where nobody sits."""
    choose, middle, ground = random.Random(seed), width // 2, 640
    hall = Image.fromarray(numpy.clip(masonry(width, height, seed) * 0.62, 0, 255).astype(numpy.uint8)).convert("RGBA")

    window = (middle - 150, 40, middle + 150, 500, 210)
    shape = Canvas(width, height)
    shape.path(arch(*window)).fill("#FFFFFF")
    rim = Canvas(width, height)
    rim.path(arch(window[0] - 26, window[1] - 34, window[2] + 26, window[3] + 20, window[4])).fill(["#8A8478", "#4A4844"], keep=True).stroke("#16181A", 5)
    hall.alpha_composite(picture(rim))
    sky = images.load("story/landscape-plain.jpg").convert("RGB").crop((420, 30, 420 + width, 590))
    dusk = numpy.linspace(0, 1, sky.height)[:, None, None]
    lit = numpy.array(sky) / 255 * (numpy.array([120, 140, 205]) * (1 - dusk) + numpy.array([255, 196, 128]) * dusk) * 1.15
    outside = Image.new("RGB", (width, height))
    outside.paste(Image.fromarray(numpy.clip(lit, 0, 255).astype(numpy.uint8)), (0, 0))
    hall.paste(outside, (0, 0), picture(shape).getchannel("A"))

    things = Canvas(width, height)
    for x in (middle - 50, middle + 50):  # what is left of the window's stone
        things.points([(x - 7, 92), (x + 7, 92), (x + 7, 520), (x - 7, 520)]).fill("#3A3A3C")
    things.points([(window[0], 262), (window[2], 262), (window[2], 274), (window[0], 274)]).fill("#3A3A3C")
    for x in (86, width - 86):
        torn_banner(things, x + (18 if x < middle else -18), 120, choose)
    hall.alpha_composite(picture(things))

    stones = floor(width, height, ground, choose)
    hall.paste(stones, (0, 0), stones.getchannel("A"))
    things = Canvas(width, height)
    things.points([(middle - 92, ground + 30), (middle + 92, ground + 30), (middle + 330, height), (middle - 330, height)]).fill(["#8E2826", "#4E1216"])
    for side in (-1, 1):
        things.points([(middle + side * 80, ground + 30), (middle + side * 87, ground + 30), (middle + side * 308, height), (middle + side * 280, height)]).fill("#B8863A", 0.8)
    for step, (wide, high) in enumerate(((236, 34), (194, 30), (152, 26))):
        foot = ground + 66 - step * 32
        things.points([(middle - wide, foot - high), (middle + wide, foot - high), (middle + wide, foot), (middle - wide, foot)])
        things.fill(["#6E6A66", "#3E3C3C"], keep=True).stroke("#17191B", 4)
        things.points([(middle - wide + 16, foot - high - 12), (middle + wide - 16, foot - high - 12), (middle + wide, foot - high), (middle - wide, foot - high)])
        things.fill(["#8C877F", "#A39C90"], keep=True).stroke("#17191B", 3)
        things.points([(middle - 74, foot - high - 12), (middle + 74, foot - high - 12), (middle + 80, foot), (middle - 80, foot)]).fill(["#B03630", "#6E1A1C"])
    seat(things, middle, 258, 606)
    hall.alpha_composite(picture(things))

    pixels = numpy.array(hall.convert("RGB")).astype(numpy.float32)
    pixels *= 0.82 + 0.36 * images.noise(width, height, 9, 4)[:, :, None]
    ys, xs = numpy.mgrid[0:height, 0:width]
    glow = numpy.exp(-(((xs - middle) / 270) ** 2 + ((ys - 440) / 360) ** 2))
    pixels *= 0.42 + glow[:, :, None] * numpy.array([0.72, 0.64, 0.54])
    beam = Canvas(width, height)
    for left, right in ((-142, -60), (-40, 40), (60, 142)):
        beam.points([(middle + left, 90), (middle + right, 90), (middle + right * 2 - 130, 980), (middle + left * 2 - 130, 980)])
        beam.fill(["#FFFFFF", "#FFFFFF00"], 0.62)
    light = numpy.array(picture(beam).getchannel("A").filter(ImageFilter.GaussianBlur(12))) / 255
    pixels += (light * (0.45 + 0.8 * images.noise(width, height, 120, 6)))[:, :, None] * numpy.array([120, 96, 62])
    return fading(pixels, 0.56)


def key(canvas, x, top, length, lean, paint):
    """It hangs from its ring at `x top`."""
    pen = canvas.pen
    pen.save()
    pen.translate(x, top)
    pen.rotate(lean)
    canvas.ellipse(0, 18, 15, 18).stroke("#120C06", 12).ellipse(0, 18, 15, 18).stroke(paint, 7)
    canvas.path(f"M -4 36 L 4 36 L 4 {length - 26} L 22 {length - 26} L 22 {length - 16} L 14 {length - 16} L 14 {length - 9} L 22 {length - 9} L 22 {length} L -4 {length} Z")
    canvas.fill(paint, keep=True).stroke("#120C06", 3)
    pen.restore()


@recipe
def key_wall(width=720, height=1240):
    """Where the steward keeps keys, and a list."""
    wall = masonry(width, height, 5)
    ys, xs = numpy.mgrid[0:height, 0:width]
    lamp = numpy.exp(-(((xs - 560) / 330) ** 2 + ((ys - 330) / 420) ** 2))[:, :, None]
    image = Image.fromarray(numpy.clip(wall * (0.32 + lamp * numpy.array([1.2, 0.98, 0.7])), 0, 255).astype(numpy.uint8)).convert("RGBA")
    shadow, things = Canvas(width, height), Canvas(width, height)
    for canvas, right, down in ((shadow, -10, 12), (things, 0, 0)):
        canvas.pen.translate(right, down)
        canvas.path("M 66 118 L 196 108 L 204 330 C 170 322 140 344 78 336 Z").fill(["#F2E2BC", "#D2B47E"], keep=True).stroke("#4A3418", 3)
        canvas.ellipse(600, 262, 32, 32).stroke("#120C06", 11).ellipse(600, 262, 32, 32).stroke(["#D8DEDC", "#6E7A7C"], 6)
        for x, length, lean, paint in (
            (578, 118, 0.34, ["#F0C46A", "#9A6A24"]), (622, 124, -0.3, ["#C8D0D0", "#5E6A6C"]), (600, 140, 0.02, ["#FFDE8E", "#B07A2C"]),
        ):
            key(canvas, x, 280, length, lean, paint)
        canvas.ellipse(600, 230, 8, 8).fill("#2A2420", keep=True).stroke("#B0A89A", 2)
    for row in range(8):  # what leaks
        top = 146 + row * 22
        things.points([(86, top), (86 + (96, 74, 90, 60, 84, 98, 52, 78)[row], top - 5)], close=False).stroke("#5A4024", 4)
    things.ellipse(131, 120, 7, 7).fill("#A83028", keep=True).stroke("#3A0E0A", 2)
    dark = picture(shadow).getchannel("A").filter(ImageFilter.GaussianBlur(7)).point(lambda value: value * 6 // 10)
    image.paste((10, 8, 6), (0, 0), dark)
    image.alpha_composite(picture(things))
    return fading(numpy.array(image.convert("RGB")).astype(numpy.float32), 0.5)


@recipe
def hearth(width=720, height=1240, seed=8):
    """A fire, and a kettle of soup over it."""
    choose, middle, ground = random.Random(seed), width // 2, 660
    room = Image.fromarray(numpy.clip(masonry(width, height, seed) * 0.72, 0, 255).astype(numpy.uint8)).convert("RGBA")
    stones = floor(width, height, ground, choose)
    room.paste(stones, (0, 0), stones.getchannel("A"))
    things = Canvas(width, height)
    things.path(arch(middle - 236, 168, middle + 236, ground + 8, 330)).fill(["#8C8276", "#5A534C"], keep=True).stroke("#17130F", 5)
    things.path(arch(middle - 236, 168, middle + 236, ground + 8, 330)).pen.clip()
    for part in range(-9, 10):  # the joints between its stones
        lean = part * 0.17
        things.points([(middle, 480), (middle + 600 * math.sin(lean), 480 - 600 * math.cos(lean))], close=False).stroke("#2E2924", 3, 0.7)
    things.pen.reset_clip()
    things.path(arch(middle - 184, 232, middle + 184, ground + 8, 372)).fill(["#120C0A", "#2C120A", "#6E2A0E"], keep=True).stroke("#17130F", 6)
    for top, wide, paint in ((166, 262, ["#6E4824", "#3A2410"]), (146, 282, ["#9A6C3C", "#5A3818"])):
        things.points([(middle - wide, top), (middle + wide, top), (middle + wide, top + 26), (middle - wide, top + 26)]).fill(paint, keep=True).stroke("#17100A", 4)
    room.alpha_composite(picture(things))

    flames = Canvas(width, height)
    for share, tone in ((1.0, "#E2481A"), (0.74, "#FF8C22"), (0.5, "#FFC848"), (0.26, "#FFF4B4")):
        for x, high in ((-112, 120), (-74, 190), (-30, 236), (14, 250), (58, 214), (96, 160), (124, 100)):
            tip, wide = ground - 22 - high * share, 38 * share + 6
            across = middle + x * (0.86 + 0.14 * share)
            flames.path(
                f"M {across - wide} {ground - 20} C {across - wide * 1.3} {ground - 70 * share - 30} {across + wide * 0.3} {tip + 60 * share} {across + wide * 0.2} {tip} "
                f"C {across + wide * 0.6} {tip + 70 * share} {across + wide * 1.4} {ground - 60 * share - 20} {across + wide} {ground - 20} Z"
            ).fill(tone, 0.92)
    room.alpha_composite(picture(flames).filter(ImageFilter.GaussianBlur(2.2)))

    things = Canvas(width, height)
    for x1, y1, x2, y2 in ((-150, 4, 96, -26), (150, 4, -90, -26), (-120, 12, 130, 10)):
        things.points([(middle + x1, ground + y1), (middle + x2, ground + y2)], close=False).stroke("#140A06", 34).points(
            [(middle + x1, ground + y1), (middle + x2, ground + y2)], close=False).stroke("#6A4020", 26)
        things.points([(middle + x1, ground + y1 - 7), (middle + x2, ground + y2 - 7)], close=False).stroke("#E08A3C", 5, 0.8)
    for link in range(11):
        things.ellipse(middle, 262 + link * 15, 5, 9).stroke("#0E0C0C", 7).ellipse(middle, 262 + link * 15, 5, 9).stroke("#8A8078", 3)
    things.path(f"M {middle - 96} 470 C {middle - 70} 400 {middle + 70} 400 {middle + 96} 470").stroke("#0E0C0C", 11).path(
        f"M {middle - 96} 470 C {middle - 70} 400 {middle + 70} 400 {middle + 96} 470").stroke("#7A706A", 5)
    things.path(f"M {middle - 104} 476 C {middle - 150} 560 {middle - 90} 622 {middle} 622 C {middle + 90} 622 {middle + 150} 560 {middle + 104} 476 Z")
    things.fill(["#4A4644", "#23201F", "#3A1C10"], keep=True).stroke("#0A0808", 5)
    things.path(f"M {middle - 112} 520 C {middle - 118} 580 {middle - 70} 610 {middle - 40} 612 C {middle - 84} 590 {middle - 100} 560 {middle - 98} 510 Z").fill("#FF9A44", 0.5)
    things.ellipse(middle, 476, 112, 24).fill(["#5E5852", "#2E2A28"], keep=True).stroke("#0A0808", 5)
    things.ellipse(middle, 478, 94, 16).fill(["#C87A2E", "#F2B45A"])
    for x, y, tone in ((-56, 477, "#F06A3A"), (-22, 483, "#7EB048"), (20, 474, "#F06A3A"), (50, 481, "#FFE6A0"), (-4, 472, "#FFE6A0"), (72, 476, "#7EB048")):
        things.ellipse(middle + x, y, 9, 5).fill(tone, keep=True).stroke("#7A3A14", 1.5)
    things.points([(middle + 46, 474), (middle + 108, 352)], close=False).stroke("#140A06", 15).points([(middle + 46, 474), (middle + 108, 352)], close=False).stroke("#B07A44", 9)
    room.alpha_composite(picture(things))

    things = Canvas(width, height)  # a bench before it
    things.points([(96, 728), (width - 96, 728), (width - 64, 776), (64, 776)]).fill(["#B07C4A", "#82552C"], keep=True).stroke("#17100A", 5)
    things.points([(64, 776), (width - 64, 776), (width - 64, 796), (64, 796)]).fill(["#6A4222", "#3A2210"], keep=True).stroke("#17100A", 5)
    for x in (226, 494):
        things.path(f"M {x - 58} 704 C {x - 54} 752 {x - 28} 758 {x} 758 C {x + 28} 758 {x + 54} 752 {x + 58} 704 Z")
        things.fill(["#D2C6B0", "#8A7A62"], keep=True).stroke("#17100A", 4)
        things.ellipse(x, 704, 58, 14).fill("#E8DEC8", keep=True).stroke("#17100A", 4)
        things.ellipse(x, 706, 47, 9).fill(["#C87A2E", "#F2B45A"])
    things.path("M 306 756 C 300 716 336 704 366 706 C 402 708 426 728 418 756 C 390 764 330 764 306 756 Z").fill(["#E8B468", "#A0642C"], keep=True).stroke("#2A1608", 4)
    for x in (338, 364, 390):
        things.path(f"M {x - 8} 712 C {x} 720 {x + 2} 728 {x - 2} 738").stroke("#FFE2A8", 5)
    room.alpha_composite(picture(things))

    pixels = numpy.array(room.convert("RGB")).astype(numpy.float32)
    pixels *= 0.84 + 0.32 * images.noise(width, height, 9, 4)[:, :, None]
    ys, xs = numpy.mgrid[0:height, 0:width]
    glow = numpy.exp(-(((xs - middle) / 300) ** 2 + ((ys - 560) / 330) ** 2))[:, :, None]
    pixels *= 0.34 + glow * numpy.array([0.95, 0.72, 0.5])
    steam = numpy.exp(-(((xs - middle - 26 * numpy.sin(ys / 46)) / 66) ** 2)) * numpy.clip((470 - ys) / 60, 0, 1) * numpy.clip((ys - 210) / 160, 0, 1)
    pixels += (steam * images.noise(width, height, 60, 9))[:, :, None] * numpy.array([120, 112, 100])
    return fading(pixels, 0.6)
