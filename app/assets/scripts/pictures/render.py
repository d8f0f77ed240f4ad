"""Renders the pictures: blender -b -t 4 -P render.py -- SCENE [--samples N] [--scale PERCENT] [--out FILE]

SCENE is a file beside this one; its build() sets everything up with the parts of kit.py. The result is
a camera background unless the scene says otherwise with FILE and SIZE. SHARPNESS is the share of that size
which is rendered: a picture that is out of focus loses nothing at half. SMOOTHING
below 1 spares fine detail when the noise is removed.
"""
import argparse
import importlib
import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
sys.path.insert(0, str(HERE))
sys.dont_write_bytecode = True

import kit  # noqa: E402

arguments = argparse.ArgumentParser(prog="render.py")
arguments.add_argument("scene")
arguments.add_argument("--samples", type=int, default=96)
arguments.add_argument("--scale", type=int, default=100)
arguments.add_argument("--out", type=Path)
options = arguments.parse_args(sys.argv[sys.argv.index("--") + 1:])

scene = importlib.import_module(options.scene)
file = getattr(scene, "FILE", f"images/backgrounds/{options.scene}.jpg")
kit.start(seed=options.scene)
scene.build()
kit.render(options.out or HERE.parents[1] / file, options.samples, options.scale,
           getattr(scene, "SIZE", (1920, 1080)), getattr(scene, "SHARPNESS", .5),
           getattr(scene, "SMOOTHING", 1))
