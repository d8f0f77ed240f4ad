"""Frosted glass, and behind it a room with lamps on in the evening."""
from kit import *

SHARPNESS = 2 / 3


def build():
    camera(focus=2.2, aperture=2)
    exposure(.3)
    sky("#20242C", 1)
    walnut, brass, bronze = wood("#7A5233"), metal("#B08A4A", .3), metal("#4A3A2A", .4)
    room(-3.4, 3.4, 6.4, 2.9, plaster("#BFA68A"), planks("#7A5534"), paint("#E8DCC8"))
    with at(0, 2.7):
        partition(5.4, 2.9, 3, bronze, tint="#FFF8EE", roughness=.27)
    with at(0, .5, 2.8):
        panel_light(55, 2.5, 1, (0, .5, -1), "#FFE3C0")

    for x, y, high in ((-2.1, 4.2, 1.5), (1.3, 5, 1.35), (2.7, 4, 1.6)):
        with at(x, y):
            lamp(high, power=30, brightness=9)
    for x, y, drop in ((-.9, 4.8, .7), (-.35, 4.8, .95), (.2, 4.8, .75)):
        with at(x, y, 2.9):
            pendant(drop, brass, .15, 16, 40)
    with at(-.6, 5.6):
        sofa(2.2, leather("#8A4A2A"), [(-.6, fabric("#E0B070"))])
    with at(2.3, 6.38):
        for x, z, width, height in shelf(1.8, 2.3, 5, walnut):
            with at(x, -.14, z):
                books(width, height)
    with at(-2.8, 3.6):
        pot(.2, .4, bronze)
        with at(z=.35):
            bushy(1.5, leaf("#4B7A3A"), 110, .3, .5)
