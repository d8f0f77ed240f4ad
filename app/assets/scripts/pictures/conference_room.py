"""A meeting room before the others arrive: long table, chairs, timber slats."""
from kit import *


def chair(seat, legs):
    cushion(.5, .48, .07, seat, z=.44, puff=.1, square=6)
    with at(0, .24, .5, tip=-10):
        cushion(.48, .05, .48, seat, puff=0, square=6)
    rod((0, 0, .08), (0, 0, .45), .025, legs)
    for i in range(5):
        a = i * 2 * math.pi / 5
        rod((0, 0, .08), (.28 * math.cos(a), .28 * math.sin(a), .03), .014, legs)


def build():
    camera(tilt=-1)
    sky("#EAF2FF", 3)
    oak, chrome, white = wood("#A67C4E"), metal("#BFC2C4", .25), paint("#F1EFEA", .5)
    room(-3.4, 3.2, 7, 2.9, plaster("#D8D4CB"), Material("#8C8F90", .8), white, frame=metal("#3A3D40", .5), back=plaster("#4A5A66"),
         windows=[("left", 2.4, 6.6, .25, 2.7, 330)])
    sun(6, (1, .35, -.55))

    # Slats on the right half of the far wall, a dark screen beside them
    for i in range(34):
        box(.035, .04, 2.9, oak, .95 + i * .066, 6.97, bevel=.003)
    box(1.95, .05, 1.12, Material("#0B0D10", .18), -1.75, 6.95, 1.05, bevel=.01)
    box(2.1, .4, .62, oak, -1.75, 6.75, bevel=.006)

    with at(.1, 4.9):
        box(1.25, 3, .045, oak, z=.72, bevel=.012)
        for y in (-.9, .9):
            box(.5, .08, .72, chrome, y=y)
        for y in (-1.05, -.35, .35, 1.05):
            for side in (-1, 1):
                with at(side * .92, y, turn=-90 * side + random.uniform(-14, 14)):
                    chair(fabric(random.choice(("#51606B", "#51606B", "#C08B4F"))), chrome)
        with at(0, .5, .765):
            bowl(.16, ceramic("#2F3E49"))
    with at(.1, 4.9, 2.9):
        for y in (-1, 0, 1):
            with at(0, y):
                pendant(.85, paint("#23282C", .4), .19, 14)
    with at(2.7, 5.6):
        pot(.22, .45, white)
        with at(z=.4):
            palm(leaf("#42623A"), 16, 1.05)
    with at(-3, 6.1):
        pot(.2, .4, ceramic("#C9BFAF", .5))
        with at(z=.35):
            bushy(1.3, leaf("#466F38"), 90, .24, .45)
    for x in (-1.8, 1.9):
        with at(x, 3.5, 2.88):
            panel_light(30, 1.2, .3, (0, 0, -1), "#FFF2E0")
