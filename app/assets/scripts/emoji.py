#!/usr/bin/env python3
"""Writes app/assets/emoji.json for the emoji picker: [{"group": NAME, "emojis": [[EMOJI, NAME], ...]}, ...].

Run after `npm ci --ignore-scripts`. NEWEST is what the colour emoji font can draw.
"""
import json
from pathlib import Path

ROOT = Path(__file__).resolve().parents[3]
NEWEST = (15, 1)


def drawable(emoji):
    return tuple(map(int, emoji["emoji_version"].split("."))) <= NEWEST


groups = json.loads((ROOT / "node_modules/unicode-emoji-json/data-by-group.json").read_text())
table = [{"group": group["name"],
          "emojis": [[e["emoji"], e["name"]] for e in group["emojis"] if drawable(e)]}
         for group in groups]
(ROOT / "app/assets/emoji.json").write_text(
    json.dumps(table, ensure_ascii=False, separators=(",", ":")) + "\n")
