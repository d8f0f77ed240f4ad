"""Frosted glass in a bright, cool office."""
from kit import *

SHARPNESS = 2 / 3


def build():
    camera(focus=2.4, aperture=3)
    sky("#EAF2FF", 3)
    steel, white = metal("#A9B0B6", .35), paint("#EEF1F3", .5)
    room(-3.4, 3.4, 6.4, 2.9, plaster("#CBD5DC"), Material("#A9B1B6", .5), paint("#F5F7F8"), back=plaster("#9FB4C2"),
         windows=[("right", 3.1, 6.1, .2, 2.7, 420)])
    with at(0, 2.7):
        partition(5.4, 2.9, 3, steel, tint="#EEF7FC", roughness=.24)
        for z in (.95, 1.02, 1.09):
            box(5.6, .004, .03, paint("#FFFFFF", .6), y=-.004, z=z, bevel=0)
    with at(0, .5, 2.8):
        panel_light(50, 2.5, 1, (0, .5, -1), "#F2F7FF")

    for x, y, size in ((-2.5, 3.7, 1.6), (2.4, 4.3, 1.5), (-.3, 5.6, 1.3)):
        with at(x, y):
            pot(.2, .4, white)
            with at(z=.35):
                bushy(size, leaf("#4A8040"), 120, .32, .5)
    with at(-1.2, 5):
        table(2, .8, .74, wood("#B99468"), steel)
        with at(.2, 0, .74):
            box(.62, .03, .37, paint("#1B1E22", .3), z=.13)
    with at(1.3, 6.3):
        box(1.5, .35, 1.5, paint("#5D87A6"), y=-.2)
    for x in (-1.4, 1.2):
        with at(x, 4.6, 2.85):
            box(.12, 2, .04, glow("#FFFFFF", 6), bevel=0)
            panel_light(40, .12, 2, (0, 0, -1))
