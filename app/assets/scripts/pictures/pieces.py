"""The brand's mark as solid pieces that lie on a table."""
from kit import *


def mark(radius, circle, tail):
    """A ring, with room for the bubble that is its tail."""
    inner, edge, high = radius * .5, radius * .1, radius * .3
    ring = turned([(inner, 0), (inner, high - edge), (inner + edge * .3, high - edge * .3), (inner + edge, high),
                   (radius - edge, high), (radius - edge * .3, high - edge * .3), (radius, high - edge), (radius, 0), (inner, 0)],
                  circle, segments=128)
    with at(radius * .755, -radius * .755):
        room = turned([(0, -1), (radius * .635, -1), (radius * .635, 1), (0, 1)], circle, segments=96)
        bubble(radius * .51, tail)
    room.hide_render = True
    cut = ring.modifiers.new("cut", "BOOLEAN")
    cut.object, cut.operation = room, "DIFFERENCE"
    ring.data.use_auto_smooth, ring.data.auto_smooth_angle = True, math.radians(35)
    soft = ring.modifiers.new("soft", "BEVEL")
    soft.width, soft.segments, soft.angle_limit = radius * .025, 3, math.radians(50)


def bubble(radius, material):
    """Round with one corner, like the tail of the mark."""
    outline = [(radius * math.cos(t), radius * math.sin(t)) for t in (i * math.pi / 36 for i in range(55))]
    corner = radius * .27
    outline += [(radius - corner + corner * math.cos(t), -radius + corner + corner * math.sin(t))
                for t in (-math.pi / 2 + i * math.pi / 16 for i in range(9))]
    high, n = radius * .55, len(outline)
    points = [(x, y, z) for z in (0, high) for x, y in outline]
    faces = [(i, (i + 1) % n, n + (i + 1) % n, n + i) for i in range(n)]
    shape(points, faces + [tuple(range(n, 2 * n))], material, bevel=radius * .13)


def from_above(width):
    """Looks down at a slant, without perspective; `width` metres fit into the picture."""
    data = bpy.data.cameras.new("camera")
    data.type, data.ortho_scale = "ORTHO", width
    it = bpy.data.objects.new("camera", data)
    it.location, it.rotation_euler = (0, -7, 12), (math.radians(30), 0, 0)
    bpy.context.collection.objects.link(it)
    bpy.context.scene.camera = it
    # The brand's colours as they are, not as film would show them.
    bpy.context.scene.view_settings.view_transform = "Standard"
    bpy.context.scene.view_settings.look = "None"
