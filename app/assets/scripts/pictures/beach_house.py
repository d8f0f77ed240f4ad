"""A white wooden house by the sea, its doors wide open."""
from kit import *


def build():
    camera()
    exposure(.2)
    daylight(38, 140, .14, 3.6, .6)
    white, linen, cane = paint("#F1EEE7", .6), fabric("#D9CDB8"), wood("#B58E5E", .6)
    room(-3, 3, 4.8, 2.75, white, planks("#C2A681", width=.16), white, skirting=white, frame=None,
         windows=[("back", -1.5, 2.1, 0, 2.3, 260), ("left", 0, 2, .6, 2.3, 160)])
    joint = paint("#C9C4B9")
    for i in range(18):  # the wall is made of boards
        box(1.5, .008, .008, joint, -2.25, 4.797, .15 * i + .1, bevel=0)
        box(.9, .008, .008, joint, 2.55, 4.797, .15 * i + .1, bevel=0)
    for x in (-1.5, 2.1):
        box(.1, .16, 2.35, white, x, 4.8, bevel=.006)
    box(3.7, .16, .1, white, .3, 4.8, 2.3, bevel=.006)

    # Terrace, beach and sea
    box(9, 3, .1, planks("#B79E7E"), .3, 6.4, -.12, bevel=0)
    for x in (-2.4, -.6, 1.2, 3):
        box(.06, .06, .95, white, x, 7.8, -.02)
    box(9, .07, .05, white, .3, 7.8, .93)
    box(60, 14, .1, Material("#DCC9A2", .95), 0, 15, -2.3, bevel=0)
    box(4000, 3000, .1, water("#0E6C7E", .05, .8), 0, 1522, -2.5, bevel=0)
    with at(3.6, 9, -2):
        palm(leaf("#4B7F3C"), 18, 2.2, 4.4, 34, .07)
    with at(-4, 12, -2.2):
        palm(leaf("#4B7F3C"), 18, 2.4, 5, 34, .07)

    for x, width in ((-1.72, .5), (1.9, .55)):
        with at(x, 4.66, .03):
            curtain(width, 2.42, sheer("#F7F2E8"), 7)
    with at(-2.2, 4.1):
        sofa(1.5, linen, [(-.4, fabric("#4F8290")), (.35, fabric("#E9DFCB"))], legs=cane, seats=1)
    with at(-2.3, 4.79, 1.45):
        picture(.6, .8, abstract("#EFE6D5", "#8FB9BE", "#2F6A78"), cane)
    with at(2.5, 3.9, turn=-40):
        armchair(linen, cane)
    with at(2.6, 4.45):
        pot(.18, .34, fabric("#B99A6B"))
        with at(z=.3):
            palm(leaf("#47783B"), 14, .95)
    with at(.4, 3.9, 2.75):
        pendant(.45, fabric("#C2A273"), .27, 5, 4)
