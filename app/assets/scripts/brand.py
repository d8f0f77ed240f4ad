#!/usr/bin/env python3
"""Draws everything that carries the brand from one file, app/assets/brand/logomark.svg.

Needs python3-fonttools, fonts-inter and rsvg-convert. Letters become outlines, so that no machine
needs the font to show them.
"""
import re
import subprocess
from pathlib import Path

from fontTools.pens.svgPathPen import SVGPathPen
from fontTools.pens.transformPen import TransformPen
from fontTools.ttLib import TTFont

BRAND = Path(__file__).resolve().parents[1] / "brand"
FONT = TTFont("/usr/share/fonts/opentype/inter/InterDisplay-SemiBold.otf")
INK, BLUE = "#0F1B2D", "#0080FF"

MARK = re.search(r"<svg[^>]*>(.*)</svg>", re.sub(r"\s*<!--.*?-->", "", (BRAND / "logomark.svg").read_text()),
                 re.S)[1].strip()


def number(value):
    return f"{value:.2f}".rstrip("0").rstrip(".")


def letters(text, x, baseline, height, colour, width=None, spacing=.02):
    """Capitals of the given height as one path, spaced out to `width` if given; answers their end too."""
    glyphs, names = FONT.getGlyphSet(), FONT.getBestCmap()
    scale = height / FONT["OS/2"].sCapHeight
    advances = [glyphs[names[ord(c)]].width * scale for c in text]
    gap = (width - sum(advances)) / (len(text) - 1) if width else spacing * scale * FONT["head"].unitsPerEm
    pen = SVGPathPen(glyphs, number)
    for character, advance in zip(text, advances):
        glyphs[names[ord(character)]].draw(TransformPen(pen, (scale, 0, 0, -scale, x, baseline)))
        x += advance + gap
    return f'<path fill="{colour}" d="{pen.getCommands()}"/>', x - gap


def picture(width, height, body):
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{number(width)}" height="{number(height)}" '
            f'viewBox="0 0 {number(width)} {number(height)}">\n{body}\n</svg>\n')


def logo():
    """The mark with the name in two lines of equal length beside it."""
    name, end = letters("QARN", 62, 25.4, 20, INK)
    kind, _ = letters("MEETING", 62.6, 46.6, 10.4, BLUE, width=end - 63)
    return picture(end + 2, 51, f'<g transform="scale(.8)">{MARK}</g>\n{name}\n{kind}')


def wordmark():
    name, end = letters("QARN MEETING", 0, 14.2, 13, INK, width=141.6)
    return picture(end, 18, name)


def app_icon():
    """The mark in white on a tile, with the lower edge that icons of today's desktops have."""
    white = re.sub(r"<linearGradient.*</linearGradient>", "", MARK, flags=re.S)
    white = white.replace("url(#circle)", "#FFF").replace("url(#bubble)", "#CDEBFF")
    return picture(256, 256, f"""<linearGradient id="tile" x1="0" y1="0" x2="0" y2="1">
  <stop stop-color="#2BADFF"/>
  <stop offset="1" stop-color="#006FEA"/>
</linearGradient>
<rect x="16" y="20" width="224" height="224" rx="52" fill="#0054BA"/>
<rect x="16" y="12" width="224" height="224" rx="52" fill="url(#tile)"/>
<g transform="translate(47 43) scale(2.5)">{white.strip()}</g>""")


def save(name, svg, png_height=None):
    file = BRAND / name
    if not png_height:
        file.write_text(svg)
        return
    subprocess.run(["rsvg-convert", "-h", str(png_height), "-o", file], input=svg.encode(), check=True)


save("login_logo.svg", logo())
save("hlogo.png", logo(), 88)  # shown 44 high
save("wordmark.svg", wordmark())
save("app_icon.svg", app_icon())
save("app_icon.png", app_icon(), 256)  # GTK drops a window icon of 512
