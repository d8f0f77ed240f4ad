"""A home office in the morning: shelves and a pin board on a green wall, a desk by the window."""
from kit import *


def build():
    camera()
    sky("#EAF2FF", 3)
    white, birch, black = paint("#F0ECE4", .5), wood("#B98D5C"), metal("#26282A", .5)
    room(-3.3, 2.5, 4.4, 2.7, plaster("#7F8E78"), planks("#A3815A"), paint("#F3F1EB"), skirting=white, frame=white,
         windows=[("right", 1.9, 4, .75, 2.35, 230)])
    sun(9, (-1, .6, -.5))

    # Desk with lamp and screen along the wall
    with at(-1.7, 4):
        table(1.7, .7, .74, birch, black)
        with at(-.55, .05, .74):
            lamp(.34, radius=.13, power=9)
        with at(.2, .1, .74, turn=8):
            box(.24, .18, .012, black, bevel=.004)
            box(.04, .03, .16, black, y=.04)
            box(.62, .025, .37, paint("#1B1E22", .3), z=.13, bevel=.008)
        with at(.68, -.02, .74):
            vase(.2, ceramic("#C8734A", .5))
    with at(-1.6, 3.35, turn=160):
        armchair(fabric("#C2A27A"), birch)

    # Shelves on the wall
    for z, load in ((1.58, .9), (2.02, .7)):
        with at(-1.75, 4.28, z):
            box(1.75, .23, .03, birch, bevel=.003)
            with at(-.85, 0, .03):
                books(1.1, .32, .17, full=load)
    with at(-.95, 4.26, 2.05):
        pot(.09, .14, ceramic("#EFE9DD"))
        with at(z=.12):
            trailing(.75, leaf("#5C8A45"), 16)
    with at(-1.2, 4.26, 1.61):
        vase(.24, ceramic("#3C4F5C", .4), .6)

    with at(.68, 4.38, 1.35):
        picture(.62, .86, abstract("#F0E6D2", "#D99A5B", "#7F8E78", "#2F4A40"), birch)
    with at(1.5, 4.38, 1.5):
        picture(.46, .6, abstract("#E9DFCC", "#385466", "#C8734A"), birch)
    with at(.85, 4.2):
        box(1.5, .4, .62, white, bevel=.008)
        with at(-.55, 0, .62):
            books(.6, .34, .2)
        with at(.48, 0, .62):
            pot(.12, .18, ceramic("#D8C7A8", .5))
            with at(z=.16):
                upright(.5, leaf("#4E7B4A"), 16, .05)
    with at(2.2, 4):
        pot(.2, .36, fabric("#A98A60"))
        with at(z=.3):
            palm(leaf("#46653A"), 14, .9)
