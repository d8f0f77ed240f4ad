#!/usr/bin/env python3
"""icons.py [NAME...]: adds these symbols to app/assets/icons, and draws all others there anew.

Run after `npm ci --ignore-scripts`. NAME-fill is the solid form, for sizes below 20 px and for selected items. Symbols
that point along the reading direction get a mirrored twin, which GTK picks by itself in right-to-left languages.
"""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parents[3]
ICONS = ROOT / "app/assets/icons"
SYMBOLS = ROOT / "node_modules/@material-symbols/svg-400/rounded"
MARKS = ROOT / "node_modules/simple-icons/icons"

MARK_MARGINS = "-2.4 -2.4 28.8 28.8"  # gives them the size of the symbols

MIRRORED = {"arrow_back", "chevron_left", "chevron_right", "reply", "send"}
MIC_LEVEL = re.compile(r"mic_level_(\d)")
MIC_TOP, MIC_BOTTOM = -820, -483  # the hollow of the microphone's capsule


def drawing(file):
    svg = file.read_text()
    view_box = re.search(r'viewBox="([^"]+)"', svg)[1]
    return view_box, "".join(re.findall(r"<path[^>]*/>", svg))


def write(name, view_box, body):
    (ICONS / f"{name}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24" viewBox="{view_box}">'
        f"{body}</svg>\n")


def microphone(level):
    """The outlined microphone, filled from below to `level` fifths."""
    if level == 5:
        return drawing(SYMBOLS / "mic-fill.svg")
    view_box, outline = drawing(SYMBOLS / "mic.svg")
    y = MIC_BOTTOM - (MIC_BOTTOM - MIC_TOP) * level // 5
    return view_box, outline + f'<path d="M430-470h100V{y}H430z"/>'


def main():
    there = {file.name.removesuffix("-symbolic.svg") for file in ICONS.glob("*-symbolic.svg")}
    for name in sorted(there.union(sys.argv[1:])):
        if level := MIC_LEVEL.fullmatch(name):
            write(f"{name}-symbolic", *microphone(int(level[1])))
            continue
        if not (SYMBOLS / f"{name}.svg").exists():
            _, body = drawing(MARKS / f"{name}.svg")
            write(f"{name}-symbolic", MARK_MARGINS, body)
            continue
        view_box, body = drawing(SYMBOLS / f"{name}.svg")
        write(f"{name}-symbolic", view_box, body)
        if name.removesuffix("-fill") in MIRRORED:
            write(f"{name}-symbolic-rtl", view_box, f'<g transform="matrix(-1 0 0 1 960 0)">{body}</g>')


if __name__ == "__main__":
    main()
