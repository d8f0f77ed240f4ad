"""An open office in a former factory floor: concrete, long lights, desks with screens."""
from kit import *


def workplace(top, legs, screen, seat):
    table(1.5, .75, .74, top, legs)
    for x in (-.32, .32):
        with at(x, .12, .74, turn=-12 * (1 if x > 0 else -1)):
            box(.2, .16, .012, legs, bevel=.003)
            box(.035, .03, .2, legs, y=.03)
            box(.58, .025, .34, legs, z=.14, bevel=.006)
            box(.55, .004, .31, screen, y=-.016, z=.155, bevel=0)
    with at(random.uniform(-.2, .2), -.6, turn=random.uniform(150, 210)):
        cushion(.5, .48, .09, seat, z=.45, puff=.1, square=5)
        with at(0, .24, .5, tip=-8):
            cushion(.44, .07, .55, seat, puff=0, square=4)
        rod((0, 0, .05), (0, 0, .46), .03, legs)


def build():
    camera()
    sky("#DDEBFF", 2.6)
    concrete, black = plaster("#A9A7A2"), paint("#23262A", .5)
    oak, white = wood("#B58B5C"), paint("#ECEBE7", .5)
    room(-4.4, 3.6, 10, 3.5, concrete, Material("#7E7C78", .35), paint("#55585C"), frame=black, rows=3, back=plaster("#5A6C74"),
         windows=[("left", 1.6, 4.6, .7, 3.1, 330), ("left", 5.2, 9.2, .7, 3.1, 330)])
    sun(5, (1, .3, -.6))

    for x in (-2.3, 2.5):
        box(.36, .36, 3.5, concrete, x, 7.6, bevel=.02)
    for x in (-1.5, .9):
        for y in (4.2, 6.4, 8.6):
            with at(x, y, 2.85):
                box(.09, 1.7, .06, glow("#FFF3E2", 7), bevel=0)
                box(.1, 1.72, .03, black, z=.06, bevel=0)
                for end in (-.7, .7):
                    rod((0, end, .09), (0, end, .65), .003, black)
                panel_light(34, .1, 1.7, (0, 0, -1), "#FFF1DD")
    rod((-3.4, 0, 3.2), (-3.4, 10, 3.2), .16, metal("#A7ABAE", .35))

    picture_on = Material("#000000", .3, Emission_Strength=1.2)
    picture_on.drive("Emission", picture_on.ramp(picture_on.noise(4, 2), (.35, "#0F1B2D"), (.5, "#23598F"), (.7, "#9CC6EA")))
    seat = fabric("#3C444A")
    for y in (4.6, 6.7, 8.6):
        for x in (-2.35, 2.25):
            with at(x, y, turn=90 if x < 0 else -90):
                workplace(oak, black, picture_on, seat)
    with at(2.75, 9.85):
        for x, z, width, height in shelf(1.5, 2.1, 5, black, uprights=2):
            with at(x, -.14, z):
                books(width, height, full=.5)
    green = leaf("#48683C")
    broad, feathered = lambda: bushy(1.45, green), lambda: palm(green)
    for x, y, plant in ((-2.35, 3.4, broad), (2.2, 3.3, feathered), (-.8, 9.4, broad), (1.5, 9.3, feathered)):
        with at(x, y):
            pot(.21, .42, white)
            with at(z=.36):
                plant()
