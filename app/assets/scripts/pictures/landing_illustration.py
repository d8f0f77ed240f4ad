"""The welcome picture: marks that have come together on a light table, seen from above."""
from pieces import *

FILE, SIZE, SHARPNESS = "brand/landing_illustration.png", (1080, 720), 1


def build():
    from_above(7.6)
    sky("#FFFFFF", .42, lights=True)
    box(60, 60, .1, Material("#DDEEFF", .7), z=-.1, bevel=0)
    sun(1.3, (.7, .42, -.6), "#FFF3E4", 9)
    with at(-2.5, 2.5, 6):
        panel_light(190, 5, 3, (.35, -.35, -1))
    white, pale, light, blue, deep = (Material(c, .38) for c in ("#F4F9FD", "#A8DAFA", "#3FB0FA", "#0A84F5", "#0A5FC8"))
    for x, y, radius, ring, tail, turn in ((-.25, .1, 1.15, blue, light, 0), (-2.35, .95, .62, white, pale, 24), (1.95, 1.25, .55, light, white, -20),
                                           (2.2, -.95, .72, white, blue, 12), (-2.1, -1.35, .55, deep, pale, -14)):
        with at(x, y, turn=turn):
            mark(radius, ring, tail)
    for x, y, radius, colour in ((-1.05, 2, .17, light), (.75, 2.1, .13, blue), (3.2, .45, .15, pale), (-3.25, -.3, .14, blue), (.45, -2.15, .16, pale)):
        with at(x, y, turn=random.uniform(-40, 40)):
            bubble(radius, colour)
