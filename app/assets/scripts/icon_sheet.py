#!/usr/bin/env python3
"""Draws docs/icons.png: every symbol at 48, 24 and 16 px in both styles, on white and on near-black.

Needs rsvg-convert and fonts-inter.
"""
import re
import subprocess
from pathlib import Path

ROOT = Path(__file__).resolve().parents[3]
ICONS = ROOT / "app/assets/icons"
SIZES = (48, 24, 16)
COLUMNS, CELL_WIDTH, CELL_HEIGHT, MARGIN = 4, 262, 74, 24
THEMES = (("#FFFFFF", "#1C2430"), ("#121212", "#F1F3F5"))


def drawing(name):
    svg = (ICONS / f"{name}-symbolic.svg").read_text()
    return re.search(r'viewBox="([^"]+)"', svg)[1], re.search(r"<svg[^>]*>(.*)</svg>", svg, re.S)[1]


def cell(name, styles, x, y):
    parts = [f'<text x="{x}" y="{y + 64}" font-size="10" opacity=".6">{name}</text>']
    for style in styles:
        view_box, body = drawing(style)
        for size in SIZES:
            parts.append(f'<svg x="{x}" y="{y + (48 - size) // 2}" width="{size}" height="{size}" viewBox="{view_box}">{body}</svg>')
            x += size + 10
        x += 6
    return "".join(parts)


names = sorted(file.name.removesuffix("-symbolic.svg") for file in ICONS.glob("*-symbolic.svg"))
symbols = [name for name in names if not name.endswith("-fill")]
rows = -(-len(symbols) // COLUMNS)
width, height = COLUMNS * CELL_WIDTH + 2 * MARGIN, rows * CELL_HEIGHT + 2 * MARGIN
halves = []
for half, (paper, ink) in enumerate(THEMES):
    cells = [cell(name, [style for style in (name, f"{name}-fill") if style in names],
                  half * width + MARGIN + i // rows * CELL_WIDTH, MARGIN + i % rows * CELL_HEIGHT)
             for i, name in enumerate(symbols)]
    halves.append(f'<rect x="{half * width}" width="{width}" height="{height}" fill="{paper}"/>'
                  f'<g fill="{ink}" font-family="Inter">{"".join(cells)}</g>')
sheet = f'<svg xmlns="http://www.w3.org/2000/svg" width="{2 * width}" height="{height}">{"".join(halves)}</svg>'
subprocess.run(["rsvg-convert", "--unlimited", "-o", ROOT / "docs/icons.png"], input=sheet.encode(), check=True)
