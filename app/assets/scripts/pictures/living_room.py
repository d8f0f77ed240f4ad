"""A calm living room in the afternoon: sofa and picture to the left, books and a plant to the right."""
from kit import *


def build():
    camera()
    exposure(-.1)
    sky("#E8F1FF", 3)
    white, oak = paint("#EDE7DC", .6), wood("#94693C")
    room(-2.5, 3.4, 5.2, 2.75, plaster("#C9BCA6"), planks("#8F6B48"), paint("#F2EFE8"), skirting=white, frame=white,
         windows=[("left", 2.1, 4.5, .35, 2.4, 260)])
    sun(9, (1, .52, -.42))
    with at(-2.42, 4.3, .03, turn=90):
        curtain(.7, 2.6, sheer("#EFE6D8"))

    with at(-1.1, 4.35):
        sofa(1.9, fabric("#4F5D5C"), [(-.7, fabric("#B4692F")), (-.32, fabric("#D8CBB4"))])
    with at(-1.25, 5.19, 1.45):
        picture(.95, .7, abstract("#E7DAC3", "#C98F5B", "#3E5A63"), oak)
    box(3, 2, .012, fabric("#B9A88D", 120), -1, 3.4, bevel=.005)
    with at(.72, 4.85):
        lamp(1.42)

    with at(2.1, 5.19):
        for x, z, width, height in shelf(2.2, 2.35, 5, oak, uprights=3):
            with at(x, -.14, z):
                books(width, height, full=.78)
    with at(-2.05, 4.95):
        pot(.19, .36, ceramic("#C9BFAF", .5))
        with at(z=.3):
            bushy(1.3, leaf("#466F38"), 110, .27, .5)
