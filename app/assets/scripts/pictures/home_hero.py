"""The banner of the home page: the brand's circles and bubbles as pieces on a blue table.

The clock stands at its right end, at its left one in Arabic: both stay empty.
"""
from pieces import *

FILE, SIZE, SHARPNESS = "brand/home_hero.png", (2104, 276), 1


def build():
    from_above(15.2)
    sky("#BFE0FF", .3, lights=True)
    box(60, 30, .1, Material("#0A82EC", .55), z=-.1, bevel=0)
    sun(1.5, (.7, .42, -.6), "#FFF1E0", 9)
    with at(-2.5, 2.5, 5):
        panel_light(420, 5, 2, (.35, -.45, -1), "#DDEFFF")
    white, pale, light, blue, deep = (Material(c, .38) for c in ("#E4EEF7", "#A8DAFA", "#3FB0FA", "#1286EC", "#0A6AD0"))

    # One pair stands out; large ones around it, nearly in the table's colour, run out of the picture.
    for x, y, radius, ring, tail, turn in ((-.22, .08, .66, white, pale, 0), (-2.75, .75, 1.2, blue, light, 14), (1.7, -.72, 1.1, deep, blue, -8),
                                           (3.15, .95, .55, blue, deep, 25)):
        with at(x, y, turn=turn):
            mark(radius, ring, tail)
