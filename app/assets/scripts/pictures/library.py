"""An old library in the late afternoon: books up to the ceiling, brass lamps, light from the far end."""
from kit import *

OLD = ("#5A2A20", "#6E3B24", "#3B2A20", "#22382F", "#1F2E3D", "#7A5A32", "#8C7448", "#4A1F1C", "#2C2A28", "#A08E68")


def bookcase(width, height, levels, material, full=.93):
    for x, z, space, tall in shelf(width, height, levels, material, uprights=round(width / .95) + 1, depth=.32, back=material):
        with at(x, -.15, z):
            books(space, tall, .2, OLD, full)


def build():
    camera(tilt=1)
    exposure(.25)
    sky("#FFE9C8", 1.1)
    oak, brass = wood("#6B4526", .4), metal("#B48A45", .3)
    room(-2.7, 2.7, 7, 3.5, plaster("#8C7B62"), planks("#7A5534", width=.1), paint("#CFC4AF"), frame=oak, rows=3,
         windows=[("back", 1.05, 2.1, .9, 3.2, 60)])
    with at(0, 3.5, 3.4):
        panel_light(190, 3, 4, (0, .25, -1), "#FFDDB0")
    with at(-.87, 6.98):
        bookcase(3.66, 3.2, 8, oak)
    for side in (-1, 1):
        with at(side * 2.68, 4.2, turn=-90 * side):
            bookcase(5.6, 3.2, 8, oak)
        for y in (3.3, 5.5):
            with at(side * 2.2, y, 2.75):
                rod((0, 0, .2), (side * .14, 0, .3), .012, brass)
                turned([(.075, .1), (.04, .22), (.01, .24)], brass)
                with at(0, 0, .08):
                    bulb(3, "#FFC07A")
    with at(1, 6.3):
        table(1.9, .8, .76, oak, oak, .05)
        for x in (-.6, .6):
            with at(x, 0, .76):
                lamp(.36, "#2F5A45", brass, .15, 10, .5)
        with at(-.2, .05, .76):
            books(.4, .25, .2, OLD, 1)
    with at(-1.55, 4.6, turn=35):
        armchair(leather("#6B3A22"), oak)
    with at(1.6, 4.9, turn=-30):
        armchair(leather("#6B3A22"), oak)
    with at(2.2, 4.6, .02, turn=-90, tip=-9):
        for x in (-.22, .22):
            rod((x, 0, 0), (x, 0, 2.9), .02, oak)
        for i in range(9):
            rod((-.22, 0, .28 + i * .3), (.22, 0, .28 + i * .3), .014, oak)
    box(2.4, 4, .012, fabric("#6E2E28", 120), 0, 5, bevel=.004)
