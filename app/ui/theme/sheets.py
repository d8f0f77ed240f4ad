#!/usr/bin/env python3
"""sheets.py THEME OUT: divides the theme into sheets that together say the same. A form feed follows each.

GTK tries each rule of a sheet against all others of it: ten short sheets are read in a third of the time that one long
one takes. Of two rules in a sheet the heavier wins, or else the later one; of two sheets always the later one. So the
rules go into the sheets in just that order.
"""
import re
import sys

RULES_IN_A_SHEET = 100
PART = re.compile(r"\s*(?:(?P<shared>@define-color[^;]*;|@keyframes[^{]*\{(?:[^{}]*\{[^{}]*\})*\s*\})"
                  r"|(?P<selectors>[^{}@;]+)(?P<body>\{[^{}]*\}))\s*")


def weight(selector):
    """How many names, classes with states, and kinds of widgets it asks for, as GTK counts them."""
    plain = re.sub(r"\([^()]*\)", "", re.sub(r":not\(([^()]*)\)", r"\1", selector))
    words = re.findall(r"[#.:]?[a-zA-Z][\w-]*", plain)
    names, states = (sum(word[0] in signs for word in words) for signs in ("#", ".:"))
    return names, states, len(words) - names - states


def divide(theme):
    shared, rules, place = [], [], 0
    theme = re.sub(r"/\*.*?\*/", lambda comment: re.sub(r"[^\n]", " ", comment[0]), theme, flags=re.DOTALL)
    while place < len(theme):
        part = PART.match(theme, place)
        if not part:
            sys.exit(f"theme.css:{theme.count(chr(10), 0, place) + 1}: neither a rule nor a colour nor keyframes")
        if part["shared"]:
            shared.append(part["shared"])
        else:
            rules += [(weight(selector), selector.strip() + " " + part["body"]) for selector in part["selectors"].split(",")]
        place = part.end()
    rules = [rule for _, rule in sorted(rules, key=lambda rule: rule[0])]
    sheets = [rules[start:start + RULES_IN_A_SHEET] for start in range(0, len(rules), RULES_IN_A_SHEET)]
    return "".join("\n".join(sheet) + "\n\f" for sheet in [shared] + sheets)


with open(sys.argv[1], encoding="utf-8") as theme, open(sys.argv[2], "w", encoding="utf-8") as out:
    out.write(divide(theme.read()))
