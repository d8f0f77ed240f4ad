"""Parts to furnish a room with, in metres. The camera stands at the origin and looks along +Y.

Everything is put down with its bottom centre at the current place: `with at(x, y, turn=30): sofa(...)`.
Colours are the hexadecimal ones of the web.
"""
import math
import random
import tempfile
from contextlib import contextmanager

import bpy
import cv2
import numpy as np
from mathutils import Matrix, Vector, noise

LARGEST = 480_000  # bytes of one picture
GRAIN = .6  # in steps of brightness

_place = [Matrix()]


# --- Scene ---------------------------------------------------------------------------------------

def start(seed):
    random.seed(seed)
    bpy.ops.wm.read_factory_settings(use_empty=True)
    scene = bpy.context.scene
    scene.render.engine = "CYCLES"
    cycles = scene.cycles
    cycles.device = "CPU"
    cycles.use_denoising = False  # not every build of Blender has a denoiser
    cycles.use_adaptive_sampling = True
    cycles.adaptive_threshold = .02
    cycles.max_bounces, cycles.diffuse_bounces, cycles.glossy_bounces = 5, 3, 2
    cycles.transparent_max_bounces = 16
    cycles.caustics_reflective = cycles.caustics_refractive = False
    cycles.sample_clamp_indirect = 2
    cycles.blur_glossy = 1
    scene.view_settings.view_transform = "Filmic"
    scene.view_settings.look = "Medium High Contrast"
    scene.world = bpy.data.worlds.new("world")
    scene.world.use_nodes = True
    sky("#BFD4EA", 0)


def camera(height=1.45, lens=30, focus=1.6, aperture=1.0, tilt=0, x=0, pan=0):
    data = bpy.data.cameras.new("camera")
    data.lens = lens
    data.dof.use_dof = True
    data.dof.focus_distance, data.dof.aperture_fstop = focus, aperture
    it = bpy.data.objects.new("camera", data)
    it.location = (x, 0, height)
    it.rotation_euler = (math.radians(90 + tilt), 0, math.radians(-pan))
    bpy.context.collection.objects.link(it)
    bpy.context.scene.camera = it


def exposure(stops):
    bpy.context.scene.view_settings.exposure = stops


def sky(colour, strength, lights=False):
    """What is seen where nothing stands; rooms have lights in their windows instead of its light."""
    bpy.context.scene.world.cycles_visibility.diffuse = lights
    background = bpy.context.scene.world.node_tree.nodes["Background"]
    background.inputs[0].default_value = rgba(colour)
    background.inputs[1].default_value = strength


def render(file, samples, scale, size, sharpness, smoothing):
    """Renders, removes the noise and writes a PNG, or the best JPEG below LARGEST bytes."""
    scene = bpy.context.scene
    scene.cycles.samples = samples
    settings = scene.render
    settings.resolution_x, settings.resolution_y = size
    settings.resolution_percentage = round(scale * sharpness)
    settings.image_settings.file_format = "PNG"
    settings.image_settings.color_depth = "16"
    settings.dither_intensity = 0
    with tempfile.TemporaryDirectory() as folder:
        settings.filepath = f"{folder}/raw.png"
        bpy.ops.render.render(write_still=True)
        raw = cv2.imread(settings.filepath, cv2.IMREAD_COLOR | cv2.IMREAD_ANYDEPTH)
    picture = _without_noise(raw, smoothing)
    if sharpness < 1:
        picture = cv2.GaussianBlur(picture, (0, 0), .7)
        picture = cv2.resize(picture, [round(side * scale / 100) for side in size], interpolation=cv2.INTER_CUBIC)
    # A trace of grain keeps walls and skies free of steps.
    picture += np.random.default_rng(1).normal(0, GRAIN, picture.shape[:2])[..., None]
    picture = np.clip(np.round(picture), 0, 255).astype(np.uint8)
    if file.suffix == ".png":
        cv2.imwrite(str(file), picture)
        return
    for quality in range(93, 70, -2):
        _, data = cv2.imencode(".jpg", picture, [cv2.IMWRITE_JPEG_QUALITY, quality, cv2.IMWRITE_JPEG_PROGRESSIVE, 1])
        if len(data) < LARGEST:
            break
    file.write_bytes(data.tobytes())


def _without_noise(raw, smoothing):
    """Averages over alike places, twice, the more the noisier it is there. As everything behind the focus
    is soft, whatever changes from one pixel to the next is noise."""
    for strength, patch in ((1.2, 5), (2.5, 7)):
        picture = raw.astype(np.float32) / 257
        roughness = picture - cv2.GaussianBlur(picture, (0, 0), 1.2)
        noise_here = np.sqrt(cv2.GaussianBlur((roughness ** 2).mean(2), (0, 0), 12))
        levels = [0, .4, .8, 1.5, 2.7, 5, 9, 16]
        cleaned = [picture] + [cv2.fastNlMeansDenoising(raw, [smoothing * strength * 257 * level], None, patch, 21, cv2.NORM_L1) / 257
                               for level in levels[1:]]
        nearest = np.interp(noise_here, levels, range(len(levels)))
        picture = sum(version * np.clip(1 - abs(nearest - i), 0, 1)[..., None] for i, version in enumerate(cleaned))
        raw = np.clip(picture * 257, 0, 65535).astype(np.uint16)
    return picture


@contextmanager
def at(x=0, y=0, z=0, turn=0, tip=0, size=1):
    """Puts what is built inside at this place, turned around the vertical and tipped backwards (degrees)."""
    _place.append(_place[-1] @ Matrix.Translation((x, y, z)) @ Matrix.Rotation(math.radians(turn), 4, "Z")
                  @ Matrix.Rotation(math.radians(tip), 4, "X") @ Matrix.Scale(size, 4))
    yield
    _place.pop()


# --- Light ---------------------------------------------------------------------------------------

def _light(kind, energy, colour, **settings):
    data = bpy.data.lights.new(kind, kind)
    data.energy, data.color = energy, rgba(colour)[:3]
    for name, value in settings.items():
        setattr(data, name, value)
    it = bpy.data.objects.new(kind, data)
    it.visible_camera = False
    bpy.context.collection.objects.link(it)
    return it


def panel_light(energy, width, height, aim, colour="#FFFFFF"):
    """A soft rectangle of light, like a window or a ceiling panel, shining along `aim`."""
    it = _light("AREA", energy, colour, shape="RECTANGLE", size=width, size_y=height)
    it.matrix_world = _place[-1] @ Vector(aim).to_track_quat("-Z", "Y").to_matrix().to_4x4()


def sun(energy, aim, colour="#FFE2BC", softness=1.5):
    it = _light("SUN", energy, colour, angle=math.radians(softness))
    it.rotation_euler = Vector(aim).to_track_quat("-Z", "Y").to_euler()


def bulb(energy, colour="#FFC98A", radius=.05):
    it = _light("POINT", energy, colour, shadow_soft_size=radius)
    it.matrix_world = _place[-1]


# --- Materials -----------------------------------------------------------------------------------

def rgba(colour):
    channels = [int(colour[i:i + 2], 16) / 255 for i in (1, 3, 5)]
    return [c / 12.92 if c <= .04045 else ((c + .055) / 1.055) ** 2.4 for c in channels] + [1]


class Material:
    """A principled material whose inputs can be driven by textures in object space."""

    def __init__(self, colour="#808080", roughness=.6, metallic=0, **inputs):
        self.data = bpy.data.materials.new("material")
        self.data.use_nodes = True
        self.data.cycles.sample_as_light = False  # lamps have a light of their own beside what glows
        self.nodes, self.links = self.data.node_tree.nodes, self.data.node_tree.links
        self.surface = self.nodes["Principled BSDF"]
        self.set(Base_Color=rgba(colour), Roughness=roughness, Metallic=metallic, **inputs)

    def set(self, **inputs):
        for name, value in inputs.items():
            self.surface.inputs[name.replace("_", " ")].default_value = value

    def node(self, kind, *, out=0, **inputs):
        """Adds a node; inputs are values or other nodes' outputs. Answers the output numbered `out`."""
        node = self.nodes.new("ShaderNode" + kind)
        for name, value in inputs.items():
            name = name.replace("_", " ")
            if not any(name == socket.name for socket in node.inputs):
                setattr(node, name.replace(" ", "_"), value)
            elif isinstance(value, bpy.types.NodeSocket):
                self.links.new(value, node.inputs[name])
            else:
                node.inputs[name].default_value = value
        return node.outputs[out]

    def position(self, stretch=(1, 1, 1)):
        """Object space, moved by a random distance for each object so that no two look the same."""
        shift = self.node("VectorMath", operation="SCALE", Scale=50)
        self.links.new(self.node("ObjectInfo", out=5), shift.node.inputs[0])
        moved = self.node("VectorMath", operation="ADD")
        self.links.new(self.node("TexCoord", out=3), moved.node.inputs[0])
        self.links.new(shift, moved.node.inputs[1])
        return self.node("Mapping", Vector=moved, Scale=stretch)

    def noise(self, scale, detail=4, stretch=(1, 1, 1), **inputs):
        return self.node("TexNoise", Vector=self.position(stretch), Scale=scale, Detail=detail, **inputs)

    def ramp(self, factor, *stops):
        """Colours along 0 to 1: (position, colour), ..."""
        output = self.node("ValToRGB", Fac=factor)
        elements = output.node.color_ramp.elements
        while len(elements) < len(stops):
            elements.new(.5)
        for element, (position, colour) in zip(elements, stops):
            element.position, element.color = position, rgba(colour)
        return output

    def drive(self, name, output):
        self.links.new(output, self.surface.inputs[name.replace("_", " ")])
        return self

    def bump(self, height, strength=.3, distance=.01):
        return self.drive("Normal", self.node("Bump", Height=height, Strength=strength, Distance=distance))


def shade(colour, factor):
    """The colour, darker (below 1) or lighter."""
    return "#" + "".join(f"{min(255, round(int(colour[i:i + 2], 16) * factor)):02X}" for i in (1, 3, 5))


def paint(colour, roughness=.85):
    it = Material(colour, roughness)
    return it.bump(it.noise(60), .08, .002)


def plaster(colour):
    """A wall with the faint clouds that real paint has."""
    it = Material(colour, .9)
    it.drive("Base_Color", it.ramp(it.noise(.8, 5), (.3, shade(colour, .95)), (.7, shade(colour, 1.03))))
    return it.bump(it.noise(25, 6), .15, .004)


def wood(colour, roughness=.42, along=0):
    """Grain runs along axis 0, 1 or 2."""
    stretch = [9.0, 9.0, 9.0]
    stretch[along] = .7
    it = Material(colour, roughness)
    grain = it.noise(2.4, 8, stretch, Distortion=.8)
    it.drive("Base_Color", it.ramp(grain, (.25, shade(colour, .62)), (.5, shade(colour, .95)), (.75, shade(colour, 1.12))))
    return it.bump(grain, .08, .002)


def planks(colour, roughness=.35, width=.14, length=1.6, turn=90):
    """Floor boards, each with its own tone."""
    it = Material(colour, roughness)
    place = it.node("Mapping", Vector=it.node("TexCoord", out=3), Rotation=(0, 0, math.radians(turn)))
    boards = it.node("TexBrick", Vector=place, Scale=1, offset=.37, Color1=rgba(shade(colour, .8)), Color2=rgba(shade(colour, 1.1)),
                     Mortar=rgba(shade(colour, .3)), Mortar_Size=.0015, Mortar_Smooth=.2, Brick_Width=length, Row_Height=width)
    grain = it.node("TexNoise", Scale=3, Detail=8, Distortion=.6,
                    Vector=it.node("Mapping", Vector=place, Scale=(.8, 11, 1)))
    mixed = it.node("MixRGB", blend_type="MULTIPLY", Fac=.55, Color1=boards,
                    Color2=it.ramp(grain, (.3, "#8F8F8F"), (.65, "#FFFFFF")))
    return it.drive("Base_Color", mixed).bump(boards.node.outputs[1], -.3, .003)


def brick(colour, mortar="#B9B0A4"):
    it = Material(colour, .9)
    place = it.node("Mapping", Vector=it.node("TexCoord", out=3), Rotation=(math.radians(90), 0, 0))
    stones = it.node("TexBrick", Vector=place, Scale=1, Color1=rgba(shade(colour, .72)), Color2=rgba(shade(colour, 1.15)),
                     Mortar=rgba(mortar), Mortar_Size=.006, Mortar_Smooth=.3, Brick_Width=.24, Row_Height=.075)
    stained = it.node("MixRGB", blend_type="MULTIPLY", Fac=.7, Color1=stones,
                      Color2=it.ramp(it.noise(3, 8), (.3, "#8A8A8A"), (.65, "#FFFFFF")))
    it.drive("Base_Color", stained)
    rough = it.node("Math", operation="MULTIPLY_ADD")
    it.links.new(it.noise(30, 6), rough.node.inputs[0])
    rough.node.inputs[1].default_value = -.4
    it.links.new(stones.node.outputs[1], rough.node.inputs[2])
    return it.bump(rough, -.7, .012)


def fabric(colour, weave=220):
    it = Material(colour, .95, Sheen=.3, Specular=.1)
    it.drive("Base_Color", it.ramp(it.noise(18, 3), (.3, shade(colour, .93)), (.7, shade(colour, 1.05))))
    return it.bump(it.noise(weave, 1), .35, .003)


def leather(colour):
    it = Material(colour, .42)
    it.drive("Base_Color", it.ramp(it.noise(4, 6), (.3, shade(colour, .8)), (.7, shade(colour, 1.15))))
    return it.bump(it.node("TexVoronoi", Vector=it.position(), Scale=90), .12, .002)


def metal(colour="#C9C6C0", roughness=.3):
    return Material(colour, roughness, 1)


def ceramic(colour, roughness=.3):
    return Material(colour, roughness, Specular=.5)


def glow(colour, strength):
    return Material("#000000", 1, Emission=rgba(colour), Emission_Strength=strength)


def sheer(colour="#FFFFFF", through=.5):
    """Thin cloth that lets light through."""
    it = Material(colour, .95, Specular=0)
    cloth = it.node("MixShader", Fac=through)
    it.links.new(it.surface.outputs[0], cloth.node.inputs[1])
    it.links.new(it.node("BsdfTranslucent", Color=rgba(colour)), cloth.node.inputs[2])
    it.links.new(cloth, it.nodes["Material Output"].inputs[0])
    return it


def leaf(colour="#3F6B35"):
    it = Material(colour, .42, Specular=.4)
    tone = it.ramp(it.node("TexNoise", Vector=it.node("TexCoord", out=3), Scale=5, Detail=3),
                   (.3, shade(colour, .6)), (.55, colour), (.8, shade(colour, 1.35)))
    it.drive("Base_Color", tone)
    blade = it.node("MixShader", Fac=.2)
    it.links.new(it.surface.outputs[0], blade.node.inputs[1])
    it.links.new(it.node("BsdfTranslucent", Color=tone), blade.node.inputs[2])
    it.links.new(blade, it.nodes["Material Output"].inputs[0])
    return it


# --- Shapes --------------------------------------------------------------------------------------

def shape(points, faces, material, smooth=True, bevel=0, subdivide=0):
    data = bpy.data.meshes.new("shape")
    data.from_pydata(points, [], faces)
    data.polygons.foreach_set("use_smooth", [smooth] * len(faces))
    data.materials.append(material.data)
    it = bpy.data.objects.new("shape", data)
    it.matrix_world = _place[-1]
    bpy.context.collection.objects.link(it)
    if bevel:
        edge = it.modifiers.new("edge", "BEVEL")
        edge.width, edge.segments = bevel, 3
        data.use_auto_smooth, data.auto_smooth_angle = True, math.radians(40)
    if subdivide:
        it.modifiers.new("fine", "SUBSURF").render_levels = subdivide
    return it


def box(width, depth, height, material, x=0, y=0, z=0, bevel=.006):
    a, b = width / 2, depth / 2
    points = [(x + i * a, y + j * b, z + k * height) for k in (0, 1) for i, j in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
    faces = [(0, 3, 2, 1), (4, 5, 6, 7), (0, 1, 5, 4), (1, 2, 6, 5), (2, 3, 7, 6), (3, 0, 4, 7)]
    return shape(points, faces, material, bool(bevel), min(bevel, width / 3, depth / 3, height / 3))


def turned(profile, material, x=0, y=0, z=0, segments=40):
    """A body of revolution; the profile lists (radius, height) from the bottom."""
    points = [(x + r * math.cos(t), y + r * math.sin(t), z + h) for r, h in profile
              for t in (2 * math.pi * i / segments for i in range(segments))]
    faces = [(j * segments + i, j * segments + (i + 1) % segments, (j + 1) * segments + (i + 1) % segments, (j + 1) * segments + i)
             for j in range(len(profile) - 1) for i in range(segments)]
    return shape(points, faces, material)


def rod(start, end, radius, material, segments=12):
    start, end = Vector(start), Vector(end)
    across = (end - start).to_track_quat("Z", "Y")
    points = [base + across @ Vector((radius * math.cos(t), radius * math.sin(t), 0)) for base in (start, end)
              for t in (2 * math.pi * i / segments for i in range(segments))]
    faces = [(i, (i + 1) % segments, segments + (i + 1) % segments, segments + i) for i in range(segments)]
    return shape(points, faces + [tuple(range(segments, 2 * segments)), tuple(reversed(range(segments)))], material)


def cushion(width, depth, height, material, x=0, y=0, z=0, puff=.25, square=5):
    """An upholstered block: rounded, fuller in the middle, slightly crumpled."""
    n = 16
    points, faces, index = [], [], {}

    def point(u, v, w):
        key = (round(u, 4), round(v, 4), round(w, 4))
        if key not in index:
            round_off = (abs(u) ** square + abs(v) ** square + abs(w) ** square) ** (-1 / square)
            p = Vector((u, v, w)) * round_off
            p.z *= 1 + puff * (1 - u * u) * (1 - v * v)
            crumple = .006 * noise.noise(Vector((x + u * width * 5, y + v * depth * 5, z + w * 3)))
            index[key] = len(points)
            points.append((x + p.x * width / 2 + crumple, y + p.y * depth / 2 + crumple,
                           z + height / 2 + p.z * height / 2 + crumple))
        return index[key]

    for axis in range(3):
        for side in (-1, 1):
            for i in range(n):
                for j in range(n):
                    corners = []
                    for a, b in ((i, j), (i + 1, j), (i + 1, j + 1), (i, j + 1)):
                        c = [2 * a / n - 1, 2 * b / n - 1]
                        c.insert(axis, side)
                        corners.append(point(*c))
                    faces.append(tuple(corners if (side > 0) ^ (axis == 1) else reversed(corners)))
    return shape(points, faces, material)


# --- The room ------------------------------------------------------------------------------------

def wall(length, height, material, openings=(), thickness=.12):
    """Runs along x from the current place; openings are (from, to, bottom, top)."""
    x = 0
    for start, end, bottom, top in [*sorted(openings), (length, length, 0, height)]:
        for a, b, low, high in ((x, start, 0, height), (start, end, 0, bottom), (start, end, top, height)):
            if b - a > .001 and high - low > .001:
                box(b - a, thickness, high - low, material, (a + b) / 2, thickness / 2, low, bevel=0)
        x = end


def room(left, right, depth, height, walls, floor, ceiling, windows=(), back=None, skirting=None, frame=None, rows=1):
    """Four walls, floor and ceiling; the camera stands two metres before the wall behind it.

    A window is (side, from, to, bottom, top, watts): side is "left", "right" or "back", from and to are
    distances along that wall in the room's own x or y. Watts are the daylight that comes through.
    """
    openings = {side: [w[1:5] for w in windows if w[0] == side] for side in ("left", "right", "back")}
    length = depth + 2
    with at(left, -2, turn=90):
        wall(length, height, walls, [(a + 2, b + 2, low, high) for a, b, low, high in openings["left"]])
    with at(right + .12, -2, turn=90):
        wall(length, height, walls, [(a + 2, b + 2, low, high) for a, b, low, high in openings["right"]])
    with at(left, depth):
        wall(right - left, height, back or walls, [(a - left, b - left, low, high) for a, b, low, high in openings["back"]])
    with at(left, -2.12):
        wall(right - left, height, walls)
    middle = (left + right) / 2
    box(right - left + .5, length + .5, .1, floor, middle, depth / 2 - 1, -.1, bevel=0)
    box(right - left + .5, length + .5, .1, ceiling, middle, depth / 2 - 1, height, bevel=0)
    if skirting:
        box(right - left, .02, .1, skirting, middle, depth - .01, bevel=.004)
    for side, a, b, low, high, watts in windows:
        place = {"left": (left + .03, (a + b) / 2, 90), "right": (right - .03, (a + b) / 2, -90), "back": ((a + b) / 2, depth - .03, 0)}[side]
        with at(*place[:2], (low + high) / 2, turn=place[2]):
            panel_light(watts, b - a, high - low, (0, -1, -.1), "#E6EFFF")
        if frame:
            with at(place[0], place[1], low, turn=place[2]), at(-(b - a) / 2):
                window(b - a, high - low, frame, max(1, round((b - a) / .9)), rows)


def window(width, height, frame, columns=2, rows=1, bar=.045):
    """The frame of a window in the wall plane, from the current place to the right and up."""
    for i in range(columns + 1):
        box(bar, .07, height, frame, i * width / columns, .06)
    for i in range(rows + 1):
        box(width, .07, bar, frame, width / 2, .06, i * height / rows - bar / 2)


def curtain(width, height, material, folds=9, depth=.05):
    steps = folds * 16
    points = []
    for z in (0, height * .5, height):
        for i in range(steps + 1):
            t = i / steps
            wave = math.sin(t * folds * 2 * math.pi + .6 * math.sin(t * 9)) * depth * (1.15 - .3 * z / height)
            points.append((t * width, wave + .012 * noise.noise((t * 9, z, 1)), z))
    row = steps + 1
    return shape(points, [(j * row + i, j * row + i + 1, (j + 1) * row + i + 1, (j + 1) * row + i) for j in (0, 1) for i in range(steps)],
                 material)


# --- Furniture -----------------------------------------------------------------------------------

BOOKS = ("#7A2E22", "#22384F", "#C9B892", "#2F4A40", "#9A6C2F", "#33343A", "#8E5140", "#5E7487",
         "#D8D2C4", "#B08A5A", "#40362F", "#6E7B5F", "#E6E0D2", "#1F2A36")
_book_materials = {}


def books(width, height, depth=.2, colours=BOOKS, full=.8):
    """A shelf's load: books in groups, some lying, some leaning, with air between."""
    x = 0
    while x < width - .05:
        if random.random() > full:
            x += random.uniform(.06, .2)
            continue
        group_end = min(width, x + random.uniform(.18, .5))
        tall = height * random.uniform(.62, .86)
        if random.random() < .2 and group_end - x > .2:
            z = 0
            while z < height * .45:
                thick, long = random.uniform(.02, .045), random.uniform(.19, .25)
                with at(x + .12, 0, z, turn=random.uniform(-6, 6)):
                    box(long, depth * .9, thick, _book(colours), bevel=.003)
                z += thick
            x += .28
            continue
        while x < group_end - .015:
            thick = random.uniform(.014, .046)
            last = x + thick > group_end - .02 and random.random() < .5
            with at(x + thick / 2 + (.03 if last else 0), random.uniform(-.012, .012)):
                book = box(thick, depth * random.uniform(.85, 1), min(height * .93, tall * random.uniform(.86, 1.08)),
                           _book(colours), bevel=.003)
                if last:
                    book.rotation_euler = (0, math.radians(-9), 0)
            x += thick + .0015
        x += random.uniform(.02, .08)


def _book(colours):
    colour = random.choice(colours)
    if colour not in _book_materials:
        it = Material(colour, .6)
        _book_materials[colour] = it.drive("Base_Color", it.ramp(it.node("ObjectInfo", out=5), (0, shade(colour, .75)), (1, shade(colour, 1.2))))
    return _book_materials[colour]


def vase(height, material, belly=.5):
    r = height * belly * .5
    turned([(0, 0), (r * .6, 0), (r * .85, height * .12), (r, height * .38), (r * .8, height * .68),
            (r * .42, height * .88), (r * .46, height), (r * .38, height), (r * .34, height * .88)], material)


def bowl(radius, material):
    turned([(0, 0), (radius * .5, 0), (radius, radius * .55), (radius * .95, radius * .55), (radius * .45, .02), (0, .02)], material)


def pot(radius, height, material):
    turned([(0, 0), (radius * .8, 0), (radius, height), (radius * .93, height), (radius * .9, height * .9)], material)
    turned([(radius * .92, height * .88), (0, height * .9)], Material("#33261C", 1))


def sofa(width, material, cushions=(), legs=None, seats=2, depth=.92):
    box(width, depth, .22, material, z=.14, bevel=.05)
    cushion(width, .24, .68, material, y=depth / 2 - .1, z=.2, puff=.05, square=9)
    for side in (-1, 1):
        cushion(.2, depth, .5, material, side * (width / 2 - .08), z=.14, puff=.06, square=8)
    seat = (width - .34) / seats
    for i in range(seats):
        x = (i + .5 - seats / 2) * seat
        cushion(seat - .01, depth - .24, .2, material, x, -.1, .32, puff=.16, square=8)
        with at(x, depth / 2 - .27, .5, tip=-12):
            cushion(seat - .02, .18, .42, material, puff=0, square=6)
    for x, colour in cushions:
        with at(x, depth / 2 - .4, .5, turn=random.uniform(-14, 14), tip=-24):
            cushion(.46, .15, .44, colour, puff=0, square=4)
    for x in (-1, 1):
        for y in (-1, 1):
            rod((x * (width / 2 - .1), y * (depth / 2 - .1), 0), (x * (width / 2 - .12), y * (depth / 2 - .12), .15), .018, legs or wood("#5A3B22"))


def armchair(material, legs):
    cushion(.66, .66, .2, material, z=.3, puff=.2, square=6)
    with at(0, .3, .34, tip=-14):
        cushion(.68, .16, .62, material, puff=0, square=5)
    for side in (-1, 1):
        cushion(.12, .6, .3, material, side * .36, z=.34, puff=.1, square=5)
        for y in (-.26, .28):
            rod((side * .32, y * 1.1, 0), (side * .28, y, .32), .016, legs)


def picture(width, height, art, frame=None, mat="#F4F1EA"):
    """Hangs on a wall behind it, its lower edge at the current place."""
    box(width, .03, height, frame or wood("#3A2A1E"), y=-.02, bevel=.004)
    box(width - .05, .004, height - .05, paint(mat, .9), y=-.037, z=.025, bevel=0)
    box(width * .66, .003, height * .66, art, y=-.041, z=height * .17, bevel=0)


def abstract(*colours):
    """A painting of soft fields of colour."""
    it = Material(colours[0], .8)
    field = it.noise(2.2, 3, Distortion=1.5)
    stops = [(.3 + .4 * i / (len(colours) - 1), c) for i, c in enumerate(colours)]
    return it.drive("Base_Color", it.ramp(field, *stops))


def lamp(height, shade_colour="#F3DDB8", stand=None, radius=.2, power=14, brightness=3.2):
    """A lamp with a cloth shade: for a table (0.5) or the floor (1.5)."""
    stand = stand or metal("#8C6B3E", .35)
    turned([(0, 0), (radius * .62, 0), (radius * .62, .015), (.012, .03), (.012, height)], stand)
    cloth = Material(shade_colour, .9, Emission=rgba("#FFC27A"), Emission_Strength=brightness)
    turned([(radius, height - .04), (radius * .78, height + radius * 1.25)], cloth)
    with at(z=height + radius * 1.5):
        bulb(power)


def pendant(drop, material, radius=.2, power=16, brightness=14):
    """Hangs from the current place."""
    rod((0, 0, 0), (0, 0, -drop), .004, metal("#222222", .5))
    turned([(radius, -drop - radius * .8), (radius * .8, -drop - radius * .3), (radius * .25, -drop), (.01, -drop + .03)], material)
    turned([(0, -drop - radius * .62), (.045, -drop - radius * .5), (.045, -drop - radius * .4), (0, -drop - radius * .28)],
           glow("#FFD9A0", brightness))
    with at(z=-drop - radius * .85):
        bulb(power)


def table(width, depth, height, top, legs, thickness=.035):
    box(width, depth, thickness, top, z=height - thickness, bevel=.008)
    for x in (-1, 1):
        for y in (-1, 1):
            rod((x * (width / 2 - .04), y * (depth / 2 - .04), 0), (x * (width / 2 - .09), y * (depth / 2 - .09), height - thickness), .018, legs)


def shelf(width, height, levels, material, depth=.3, uprights=2, back=None):
    """An open shelf with its back at the current place. Answers (x, z, width, height) of each space."""
    thick = .03
    if back:
        box(width, .012, height, back, y=-.006, bevel=0)
    step = (height - thick) / levels
    for i in range(levels + 1):
        box(width, depth, thick, material, y=-depth / 2, z=i * step, bevel=.003)
    bay = width / (uprights - 1)
    for i in range(uprights):
        box(thick, depth, height, material, -width / 2 + i * bay, -depth / 2, bevel=.003)
    return [(-width / 2 + i * bay + thick, j * step + thick, bay - 2 * thick, step - thick)
            for j in range(levels) for i in range(uprights - 1)]


# --- Plants --------------------------------------------------------------------------------------

def _blade(points, faces, root, direction, length, width, droop, fold=.25, tip=.75, steps=7):
    """One leaf from `root`: droops along its way, folded along the middle."""
    forward = Vector(direction).normalized()
    side = forward.cross(Vector((0, 0, 1)))
    side = side.normalized() if side.length > .01 else Vector((1, 0, 0))
    at_point, first = Vector(root), len(points)
    for i in range(steps + 1):
        t = i / steps
        half = width / 2 * math.sin(math.pi * min(1, t ** tip * .97 + .015)) ** .8
        up = side.cross(forward)
        points += [at_point - side * half + up * half * fold, at_point.copy(), at_point + side * half + up * half * fold]
        at_point = at_point + forward * (length / steps)
        forward = (forward + Vector((0, 0, -droop / steps))).normalized()
    for i in range(steps):
        a = first + 3 * i
        faces += [(a, a + 1, a + 4, a + 3), (a + 1, a + 2, a + 5, a + 4)]


def _towards(angle, lift):
    return Vector((math.cos(angle) * math.cos(lift), math.sin(angle) * math.cos(lift), math.sin(lift)))


def bushy(height, material, leaves=70, size=.2, spread=.35, stems=4):
    """A house plant with broad leaves on a few bare stems."""
    points, faces = [], []
    bark = wood("#6B5138", .8, 2)
    for s in range(stems):
        angle = 2 * math.pi * s / stems + random.uniform(-.4, .4)
        end = Vector((math.cos(angle) * spread * .5, math.sin(angle) * spread * .5, height * random.uniform(.75, 1)))
        rod((0, 0, 0), end, .009, bark)
        for i in range(leaves // stems):
            t = random.uniform(.35, 1)
            a = i * 2.4 + random.uniform(-.3, .3)
            _blade(points, faces, end * t, _towards(a, random.uniform(.1, .9)), size * random.uniform(.75, 1.3),
                   size * random.uniform(.5, .75), random.uniform(.5, 1.4))
    return shape(points, faces, material, subdivide=1)


def palm(material, fronds=14, length=.8, trunk=0, leaflets=26, width=.03):
    """Feathered fronds arching out of one point."""
    points, faces = [], []
    if trunk:
        rod((0, 0, 0), (0, 0, trunk), .05, wood("#6B5A45", .9, 2))
    for i in range(fronds):
        angle = i * 2.4 + random.uniform(-.2, .2)
        forward = _towards(angle, random.uniform(.55, 1.35))
        place = Vector((0, 0, trunk))
        stretch = length * random.uniform(.8, 1.15)
        droop = random.uniform(1.1, 2.0)
        for j in range(leaflets):
            t = j / leaflets
            place = place + forward * stretch / leaflets
            forward = (forward + Vector((0, 0, -droop / leaflets))).normalized()
            if t < .18:
                continue
            across = forward.cross(Vector((0, 0, 1))).normalized()
            for side in (-1, 1):
                _blade(points, faces, place, across * side + forward * .7, stretch * .42 * math.sin(math.pi * (t * .8 + .18)),
                       width, .7, steps=3)
    return shape(points, faces, material)


def upright(height, material, blades=14, width=.06):
    """Sword-shaped leaves standing straight up."""
    points, faces = [], []
    for i in range(blades):
        angle = i * 2.4
        _blade(points, faces, (math.cos(angle) * .05, math.sin(angle) * .05, 0), _towards(angle, random.uniform(1.3, 1.52)),
               height * random.uniform(.6, 1), width, .05, fold=.4, tip=.6)
    return shape(points, faces, material, subdivide=1)


def trailing(length, material, stems=12, size=.07, spread=.16):
    """Hangs over the edge of a shelf."""
    points, faces = [], []
    for i in range(stems):
        angle = random.uniform(math.pi, 2 * math.pi)
        place, forward = Vector((0, 0, .02)), _towards(angle, .7)
        long = length * random.uniform(.4, 1)
        for j in range(int(long / .035)):
            place = place + forward * .035
            forward = (forward + Vector((random.uniform(-.1, .1), random.uniform(-.05, .05), -.35))).normalized()
            _blade(points, faces, place, _towards(random.uniform(0, 6.28), random.uniform(-.4, .3)), size * random.uniform(.7, 1.2),
                   size * .8, .8, steps=4)
    return shape(points, faces, material)


# --- Outside -------------------------------------------------------------------------------------

def daylight(height, direction, strength=.12, sunshine=3.5, haze=1.5, clouds=.5):
    """A real sky that lights everything, and the sun: its height and where it stands, in degrees from ahead
    to the right."""
    sky("#000000", strength, lights=True)
    tree = bpy.context.scene.world.node_tree
    air = tree.nodes.new("ShaderNodeTexSky")
    air.sky_type, air.sun_disc = "NISHITA", False
    air.sun_elevation, air.sun_rotation, air.dust_density = math.radians(height), math.radians(direction), haze
    # Clouds: flat streaks of noise, lighter than the sky around them.
    stretched, wisps, cover, mixed = (tree.nodes.new("ShaderNode" + kind) for kind in ("Mapping", "TexNoise", "MapRange", "MixRGB"))
    stretched.inputs["Scale"].default_value = (1, 1, 4.5)
    wisps.inputs["Scale"].default_value, wisps.inputs["Detail"].default_value = 2.3, 9
    cover.inputs["From Min"].default_value, cover.inputs["From Max"].default_value = .48, .78
    cover.inputs["To Max"].default_value = clouds
    mixed.inputs["Color2"].default_value = [c * 7 for c in rgba("#FFF3E4")]
    for out, to in ((tree.nodes.new("ShaderNodeTexCoord").outputs["Generated"], stretched.inputs["Vector"]),
                    (stretched.outputs[0], wisps.inputs["Vector"]), (wisps.outputs[0], cover.inputs["Value"]),
                    (cover.outputs[0], mixed.inputs["Fac"]), (air.outputs[0], mixed.inputs["Color1"]),
                    (mixed.outputs[0], tree.nodes["Background"].inputs[0])):
        tree.links.new(out, to)
    up, side = math.radians(height), math.radians(direction)
    sun(sunshine, (-math.sin(side) * math.cos(up), -math.cos(side) * math.cos(up), -math.sin(up)),
        "#FFDDB0" if height < 30 else "#FFF1DC", .6)


def again(it, x, y, z=0, turn=None, size=1):
    """Puts another one of these there, sharing its shape."""
    copy = it.copy()
    turn = random.uniform(0, 360) if turn is None else turn
    copy.matrix_world = (_place[-1] @ Matrix.Translation((x, y, z)) @ Matrix.Rotation(math.radians(turn), 4, "Z")
                         @ Matrix.Scale(size, 4))
    bpy.context.collection.objects.link(copy)
    return copy


def water(colour="#0B3A44", waves=.03, scale=3, stretch=(.5, 2, 1)):
    it = Material(colour, .06, Specular=.7)
    surface = it.node("TexNoise", Vector=it.node("Mapping", Vector=it.node("NewGeometry"), Scale=stretch), Scale=scale, Detail=5)
    return it.bump(surface, 1, waves)


def city(x, y, turn, towers=26):
    """Towers at dusk with some windows lit, far enough to blur into lights."""
    with at(x, y, -30, turn=turn):
        for _ in range(towers):
            wide, high = random.uniform(5, 11), random.uniform(22, 52)
            front = Material("#4A5668", .4)
            grid = front.node("TexBrick", Vector=front.node("Mapping", Vector=front.node("TexCoord", out=3), Rotation=(math.radians(90), 0, 0)),
                              Scale=1, offset=0, Color1=rgba("#000000"), Color2=rgba("#FFFFFF"), Mortar=rgba("#000000"), Mortar_Size=.25, Brick_Width=1.1, Row_Height=1.3)
            lit = front.ramp(grid, (.8, "#000000"), (.92, random.choice(("#FFC078", "#FFD9A8", "#FFF0D8", "#BFD8FF"))))
            front.drive("Emission", lit).set(Emission_Strength=random.uniform(1.5, 4))
            tower = box(wide, wide, high, front, random.uniform(-30, 45), random.uniform(0, 50), bevel=0)
            tower.visible_diffuse = tower.visible_shadow = False


# --- Glass ---------------------------------------------------------------------------------------

def glass(width, height, tint="#FFFFFF", roughness=0, flutes=None):
    """A pane that blurs what is behind it; flutes is the width of one rib of reeded glass."""
    it = Material(tint, roughness, Transmission=1, IOR=1.3, Specular=.3)
    if flutes:
        ribs = it.node("Math", operation="SINE")
        along = it.node("Math", operation="MULTIPLY")
        it.links.new(it.node("SeparateXYZ", Vector=it.node("TexCoord", out=3)), along.node.inputs[0])
        along.node.inputs[1].default_value = 2 * math.pi / flutes
        it.links.new(along, ribs.node.inputs[0])
        it.bump(ribs, 1, flutes * .25)
    pane = box(width, .001, height, it, bevel=0)
    pane.data.polygons.foreach_set("use_smooth", [False] * 6)
    pane.visible_shadow = False
    return pane


def partition(width, height, panes, frame, **kind):
    """A glass wall in a slim frame, centred on the current place."""
    for i in range(panes + 1):
        box(.035, .05, height, frame, -width / 2 + i * width / panes, bevel=.003)
    for z in (0, height - .035):
        box(width, .05, .035, frame, z=z, bevel=.003)
    glass(width, height, **kind)
