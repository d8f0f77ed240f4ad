"""A loft with brick walls and steel windows: leather, bare bulbs, many plants."""
from kit import *


def build():
    camera(tilt=2)
    sky("#EAF2FF", 3)
    steel, beam, oak = paint("#1E2124", .5), wood("#6E4A2C", .7), wood("#8E6238")
    room(-2.75, 3.5, 5.6, 3.6, brick("#8E5240"), planks("#75553A", width=.2), plaster("#D9D3C8"), frame=steel, rows=4,
         windows=[("left", 1.9, 5.2, .6, 3.3, 420)])
    sun(8, (1, .5, -.5))
    for y in (1.8, 3.4, 5):
        box(7, .2, .24, beam, .2, y, 3.36, bevel=.015)

    with at(-1.25, 4.75):
        sofa(2.1, leather("#7A4528"), [(-.7, fabric("#D9CFBC")), (.55, fabric("#4C5A55"))], legs=steel)
    with at(-1.55, 5.59, 1.55):
        picture(1.15, .8, abstract("#E8E0D0", "#BFA27A", "#2F3A40", "#C4633A"), steel)
    for x, drop in ((.55, .95), (.85, 1.25), (1.15, .8)):
        with at(x, 4.3, 3.55):
            rod((0, 0, 0), (0, 0, -drop), .004, steel)
            turned([(0, -drop - .16), (.045, -drop - .12), (.05, -drop - .08), (.02, -drop)], glow("#FFC27A", 22))
            with at(z=-drop - .22):
                bulb(9)
    with at(2.2, 5.58):
        for x, z, width, height in shelf(2, 2.2, 5, oak, uprights=2):
            with at(x, -.14, z):
                books(width * .62, height, full=.8)
        for x, z, long in ((.62, 1.76, .5), (.66, .9, .35)):
            with at(x, -.15, z + .03):
                pot(.09, .14, ceramic("#D8CDBB", .5))
                with at(z=.12):
                    trailing(long, leaf("#5B8A47"), 14)
        with at(-.5, -.15, 2.22):
            pot(.12, .2, ceramic("#B0623F", .6))
            with at(z=.18):
                palm(leaf("#4B7D40"), 12, .55)
    with at(.82, 4.95):
        pot(.2, .4, ceramic("#3A3D40", .5))
        with at(z=.35):
            bushy(1.5, leaf("#3F6B35"), 110, .28, .5)
    with at(-2.5, 5.25):
        pot(.18, .36, ceramic("#C9BFAF", .5))
        with at(z=.3):
            palm(leaf("#46653A"), 13, .95)
    box(3, 1.9, .012, fabric("#A08D74", 120), -1.2, 3.6, bevel=.004)
