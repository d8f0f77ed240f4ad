#!/usr/bin/env python3
"""Writes app/assets/emoji/LANGUAGE.json for the emoji picker: [{"group": NAME, "emojis": [[EMOJI, NAME], ...]}, ...].

Names are read aloud. Run after `npm ci --ignore-scripts` and

    npm install --no-save --ignore-scripts cldr-{annotations,annotations-derived,misc}-full@48.2.0

NEWEST is what the colour emoji font can draw.
"""
import json
from pathlib import Path

ROOT = Path(__file__).resolve().parents[3]
PACKAGES = ROOT / "node_modules"
NEWEST = (15, 1)
GROUPS = {"Smileys & Emotion": "smiley", "People & Body": "person", "Animals & Nature": "animals_nature",
          "Food & Drink": "food_drink", "Travel & Places": "travel_places", "Activities": "activities",
          "Objects": "objects", "Symbols": "symbols", "Flags": "flags"}


def read(path):
    return json.loads((PACKAGES / path).read_text())


def drawable(emoji):
    return tuple(map(int, emoji["emoji_version"].split("."))) <= NEWEST


def write(language, name_of_group, name_of):
    table = [{"group": name_of_group(group["name"]),
              "emojis": [[e["emoji"], name_of(e)] for e in group["emojis"] if drawable(e)]}
             for group in read("unicode-emoji-json/data-by-group.json")]
    (ROOT / f"app/assets/emoji/{language}.json").write_text(
        json.dumps(table, ensure_ascii=False, separators=(",", ":")) + "\n")


write("en", lambda group: group, lambda emoji: emoji["name"])
for language in sorted(table.stem for table in (ROOT / "app/l10n").glob("*.json") if table.stem != "en"):
    labels = read(f"cldr-misc-full/main/{language}/characterLabels.json")["main"][language]["characterLabels"]
    names = {
        **read(f"cldr-annotations-derived-full/annotationsDerived/{language}/annotations.json")["annotationsDerived"]["annotations"],
        **read(f"cldr-annotations-full/annotations/{language}/annotations.json")["annotations"]["annotations"],
    }
    write(language, lambda group: labels[GROUPS[group]].capitalize(),
          lambda emoji: names[emoji["emoji"].replace("\ufe0f", "")]["tts"][0])
