"""An office high above a city in the evening: walnut, lit shelves, a leather chair."""
from kit import *


def build():
    camera()
    exposure(.35)
    sky("#6F8DB8", .7)
    walnut, brass, dark = wood("#6E5038", .4, 2), metal("#B08A4A", .3), paint("#2B2E33", .4)
    room(-3.2, 3, 5, 2.9, plaster("#8D8579"), planks("#5E4630"), paint("#DAD6CE"), back=walnut,
         windows=[("back", 1.05, 2.9, .25, 2.7, 90), ("right", 0, 4.7, .3, 2.7, 170)], frame=dark)
    # Panels with fine joints
    for i in range(5):
        box(.006, .012, 2.9, dark, -2.85 + i * .8, 4.995, bevel=0)

    # Lit shelves to the left
    for z in (.75, 1.2, 1.65, 2.1):
        with at(-2, 4.86, z):
            box(1.7, .3, .035, walnut, bevel=.003)
            box(1.64, .012, .008, glow("#FFC98A", 4), y=.12, z=-.01, bevel=0)
            with at(y=.05, z=-.03):
                panel_light(6, 1.6, .03, (0, -.25, -1), "#FFC98A")
            if z < 2.1:
                with at(-.82, .02, .035):
                    books(random.uniform(.8, 1.15), .36, .2, ("#3F4A5A", "#8A4434", "#B09468", "#E6DCC8", "#3A6270", "#6A5244"), .8)
    with at(-1.35, 4.84, 1.235):
        vase(.28, brass, .55)
    with at(-1.4, 4.84, 1.685):
        bowl(.13, ceramic("#E6DED0"))
    with at(-1.45, 4.84, .785):
        turned([(0, 0), (.05, 0), (.012, .03), (.012, .09), (.1, .17), (.12, .26), (.1, .35), (0, .4)], brass)
    box(1.8, .42, .72, walnut, -2, 4.76, bevel=.005)

    with at(-.05, 4.7):
        box(1.9, .4, .6, dark, bevel=.006)
        with at(-.68, 0, .6):
            lamp(.42, radius=.17, stand=brass, power=13)
        with at(.4, 0, .6):
            books(.3, .3, .2, ("#D6CCB8", "#5A2A22", "#2A2F38"), 1)
    with at(1.95, 3.9, turn=-35):
        armchair(leather("#6A3B22"), brass)
    with at(2.5, 4.55):
        pot(.2, .42, dark)
        with at(z=.36):
            bushy(1.45, leaf("#35592F"), 100, .26, .45)
    city(15, 60, 0)
