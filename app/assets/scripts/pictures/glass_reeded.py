"""Reeded glass between two rooms: daylight, plants and colours drawn into stripes."""
from kit import *

SHARPNESS = 2 / 3


def build():
    camera(focus=2.4, aperture=4)
    sky("#EAF2FF", 3)
    black, oak = paint("#25282B", .4), wood("#A67A4C")
    room(-3.4, 3.4, 6.2, 2.9, plaster("#C9CEC6"), planks("#A3835E"), paint("#F3F1EB"), back=plaster("#6F8C86"),
         windows=[("left", 3.2, 5.9, .3, 2.6, 380)])
    sun(5, (1, .25, -.55))
    with at(0, 2.7):
        partition(5.4, 2.9, 3, black, tint="#F4FAF7", roughness=.09, flutes=.06)
    with at(0, .5, 2.8):
        panel_light(45, 2.5, 1, (0, .5, -1), "#FFF4E6")

    with at(-1.3, 5.4):
        sofa(2, fabric("#C27B45"), [(.5, fabric("#EFE3CC"))])
    with at(1.9, 6.18):
        for x, z, width, height in shelf(2.2, 2.2, 5, oak, uprights=3):
            with at(x, -.14, z):
                books(width, height)
    for x, y, size in ((-2.4, 3.9, 1.5), (.45, 4.7, 1.6), (2.75, 4, 1.4)):
        with at(x, y):
            pot(.2, .4, ceramic("#E6DED0"))
            with at(z=.35):
                bushy(size, leaf("#4A8040"), 130, .32, .55)
    with at(.9, 4.6):
        lamp(1.5, power=14)
