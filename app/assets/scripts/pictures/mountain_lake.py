"""A mountain lake in the early morning, spruces on its shores."""
import numpy as np

from kit import *

SHARPNESS, SMOOTHING = .6, .3
SIDE, NEAR, STEP = 110, 4, .22  # the land in front of the camera; ten metres are one here


def height(x, y):
    """Peaks on both sides and behind, with a valley for the lake."""
    bank = max(0, abs(x + math.sin(y * .07) * 4) - 4 - y * .12) / 20
    end = max(0, (y - 46) / 30)
    rise = min(1, max(bank ** 1.2, end))
    ridge = noise.ridged_multi_fractal(Vector((x * .045 + 3, y * .045 + 2, .3)), .95, 2.1, 9, .9, 2.2)
    return -.9 + rise * (1.5 + ridge * 9.5) + noise.fractal(Vector((x * .8, y * .8, 1)), 1, 2, 5) * .14 * rise


def rock():
    it = Material("#6B655F", .95)
    place = it.node("NewGeometry")
    steep = it.node("SeparateXYZ", Vector=place.node.outputs["Normal"], out=2)
    rough = it.node("TexNoise", Vector=place, Scale=1.4, Detail=11)
    level = it.node("Math", operation="MULTIPLY_ADD")
    it.links.new(rough, level.node.inputs[0])
    level.node.inputs[1].default_value = 4
    it.links.new(it.node("SeparateXYZ", Vector=place, out=2), level.node.inputs[2])
    cover = it.ramp(it.node("MapRange", Value=level, From_Min=0, From_Max=19),
                    (.14, "#28351B"), (.3, "#364224"), (.42, "#4A4B4D"), (.54, "#5C5E62"), (.6, "#F2F5FA"))
    bare = it.node("MixRGB", Fac=it.node("MapRange", Value=steep, From_Min=.42, From_Max=.66), Color1=rgba("#3D3F43"), Color2=cover)
    return it.drive("Base_Color", bare).bump(it.node("TexNoise", Vector=place, Scale=1.6, Detail=14, Roughness=.66), 1, .9)


def haze(material, colour, start=14, end=240, most=.75):
    """Distance takes colour and contrast away."""
    far = material.node("MapRange", Value=material.node("CameraData", out=1), From_Min=start, From_Max=end, To_Max=most)
    air = material.node("Emission", Color=rgba(colour), Strength=.62)
    mixed = material.node("MixShader", Fac=far)
    material.links.new(material.surface.outputs[0], mixed.node.inputs[1])
    material.links.new(air, mixed.node.inputs[2])
    material.links.new(mixed, material.nodes["Material Output"].inputs[0])
    return material


def spruce(material, tiers=11):
    points, faces = [], []
    for i in range(tiers):
        low, wide = i / tiers, .2 * (1 - i / tiers) ** .85 + .012
        first = len(points)
        points.append((0, 0, low + 1.9 / tiers))
        for j in range(14):
            a, r = j * math.pi / 7 + i, wide * (1 if j % 2 else .62) * random.uniform(.85, 1.15)
            points.append((r * math.cos(a), r * math.sin(a), low + .04 * (j % 2 == 0)))
        faces += [(first, first + 1 + j, first + 1 + (j + 1) % 14) for j in range(14)]
    return shape(points, faces, material, smooth=False)


def build():
    camera(height=1.5, aperture=5.6, tilt=2.5)
    exposure(.65)
    daylight(19, 112, .1, 6.5, .8)
    air = "#8FAFD8"
    xs, ys = np.arange(-SIDE / 2, SIDE / 2, STEP), np.arange(NEAR, NEAR + SIDE, STEP)
    points = [(x, y, height(x, y)) for y in ys for x in xs]
    row = len(xs)
    shape(points, [(a, a + 1, a + row + 1, a + row) for j in range(len(ys) - 1) for a in range(j * row, j * row + row - 1)],
          haze(rock(), air))
    lake = box(400, 400, .01, water("#0A3038", .02, 2.2, (.4, 1.6, 1)), 0, 190, -.01, bevel=0)
    lake.data.polygons.foreach_set("use_smooth", [False] * 6)

    with at(0, 0, -50):
        trees = [spruce(haze(Material(c, .9), air)) for c in ("#2C4226", "#263A26", "#3A4C28")]
    for _ in range(60000):
        x, y = random.uniform(-SIDE / 2, SIDE / 2), NEAR + 2 + random.random() ** 1.3 * 75
        z = height(x, y)
        slope = abs(height(x + .3, y) - z) + abs(height(x, y + .3) - z)
        if .05 < z < 3.6 - random.random() * 1.6 and slope < .9 and noise.noise(Vector((x * .25, y * .25, 5))) > -.4:
            again(random.choice(trees), x, y, z - .03, size=random.uniform(.45, 1.1))
