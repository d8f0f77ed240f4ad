"""A walled garden at noon: palms throw their shadows on a warm white wall."""
from kit import *


def build():
    camera()
    daylight(50, 128, .17, 6.5, .6)
    greens = [leaf(c) for c in ("#4F7F3C", "#6C9A4A", "#3F6E3C", "#86A858")]
    wall_colour, clay = plaster("#E2D3BC"), ceramic("#B5673F", .7)
    stone = Material("#B8AD9B", .85)
    slabs = stone.node("TexBrick", Vector=stone.node("TexCoord", out=3), Scale=1, Color1=rgba("#C4B8A4"), Color2=rgba("#A69A88"),
                       Mortar=rgba("#5E6B3E"), Mortar_Size=.02, Brick_Width=.9, Row_Height=.6)
    stone.drive("Base_Color", slabs).bump(stone.noise(6, 8), .3, .01)
    box(16, 12, .1, stone, 0, 3, -.1, bevel=0)
    box(16, .3, 2.35, wall_colour, 0, 6.2, bevel=.03)
    box(16, .42, .09, paint("#C9B79B"), 0, 6.2, 2.35, bevel=.02)
    box(4.6, .45, .45, wall_colour, .2, 5.8, bevel=.03)  # a low bench along the wall

    with at(0, 0, -50):
        low = [bushy(1.1, greens[0], 130, .36, .7, 6), bushy(.9, greens[3], 150, .24, .7, 7), upright(1, greens[1], 24, .1),
               palm(greens[1], 18, 1, 0, 28, .04)]
        high = [palm(greens[0], 20, 1.7, .5, 34, .06), bushy(2.4, greens[2], 240, .4, 1.3, 9)]
        tree = palm(greens[0], 24, 2.4, 3, 42, .07)
    for side in (-1, 1):
        for i in range(11):
            y = 3.1 + i * .27
            again(random.choice(low), side * (2.15 + i * .1 + random.uniform(-.2, .5)), y, size=random.uniform(.65, 1))
        for x, y in ((3.2, 4.6), (3.7, 5.5), (2.9, 5.7)):
            again(random.choice(high), side * x, y, size=random.uniform(.8, 1.05))
    for i in range(40):  # what grows behind the wall
        again(random.choice(high), -9 + i * .46, 8.4 + random.uniform(-.4, 1.5), size=random.uniform(1.2, 1.7))
    for x, y in ((-4.6, 8), (-1.6, 9), (2.4, 8.4), (5, 9.5), (-7, 10), (3.4, 3), (-3.9, 2.2)):
        again(tree, x, y, size=random.uniform(.85, 1.15))
    for x, size in ((-1.35, 1), (1.75, .8)):
        with at(x, 5.1, size=size):
            pot(.24, .42, clay)
            with at(z=.36):
                upright(.9, greens[1], 20, .07)
    for x, colour in ((-.5, "#D98E4A"), (1, "#E9DFCB")):
        with at(x, 5.75, .45, tip=-12):
            cushion(.46, .15, .44, fabric(colour), puff=0, square=4)
