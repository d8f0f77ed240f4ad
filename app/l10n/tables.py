#!/usr/bin/env python3
"""Checks the tables of texts and turns them into C++. README.md tells how the tables are written.

  tables.py check [LANGUAGE ...]       what is wrong or missing
  tables.py missing LANGUAGE [COUNT]   the next English texts to translate, as JSON
  tables.py add LANGUAGE FILE ...      take over "key": "text" from JSON files
  tables.py show LANGUAGE [AREA]       key, English and translation side by side
  tables.py build FOLDER               app_localizations.h and .cpp
"""
import json
import os
import re
import sys
from pathlib import Path

HERE = Path(__file__).parent
LANGUAGES = {  # in the order of the settings: its own name, and its plural forms beside "one" and "other"
    "ar": ("العربية", ["two", "few", "many"]),
    "bn": ("বাংলা", []),
    "en": ("English", []),
    "es": ("Español", ["many"]),
    "fr": ("Français", ["many"]),
    "hi": ("हिन्दी", []),
    "ru": ("Русский", ["few", "many"]),
}
WEEKDAYS = ["sunday", "monday", "tuesday", "wednesday", "thursday", "friday", "saturday"]
SECOND_NAMES = {  # what some screens call a text
    "authFullNameLabel": "authName",
    "authPasswordLabel": "authPassword",
    "meeting_inviteRemove": "meeting_inviteeRemove",
    "room_screenSharing": "room_settingsScreenSharing",
}
SPACED = {  # begin or end with a space, because a link or a word follows
    "authAlreadyHaveAccount",
    "authNoAccount",
    "authTermsAnd",
    "meeting_haveAccount",
    "meeting_joinTermsPrefix",
}
PLACEHOLDER = re.compile(r"\{(\w+)(?::(\w+))?\}")


# ---- reading and checking ----------------------------------------------------------------------


def read(language):
    """The areas of a table: {area: {key: text}}."""
    path = HERE / f"{language}.json"
    return parse(path) if path.exists() else {}


def parse(path):
    """The contents of a JSON file, in which no key may stand twice."""

    def unique(pairs):
        keys = [key for key, _ in pairs]
        for key in keys:
            if keys.count(key) > 1:
                sys.exit(f"{path}: {key} stands there twice")
        return dict(pairs)

    try:
        return json.loads(path.read_text("utf-8"), object_pairs_hook=unique)
    except json.JSONDecodeError as error:
        sys.exit(f"{path}:{error.lineno}: {error.msg}")


def flat(areas):
    return {key: text for area in areas.values() for key, text in area.items()}


def forms(text):
    return text if isinstance(text, dict) else {"other": text}


def is_by_weekday(text):
    """Whether it agrees with a weekday, as "First" does with "Wednesday"."""
    return isinstance(text, dict) and "weekday" in text


def arguments(text):
    """Names and types of the arguments, in the order of the English text."""
    if is_by_weekday(text):
        return {"day": "weekday"}
    if isinstance(text, dict):
        return {"count": "int"}
    return dict(PLACEHOLDER.findall(text))


def faults(language, key, english, text):
    """What is wrong with a text, as sentences."""
    if is_by_weekday(text) != is_by_weekday(english):
        yield "depends on the weekday in one language only"
        return
    if isinstance(text, dict) != isinstance(english, dict):
        yield "is a plural in one language only"
        return
    if is_by_weekday(text):
        for form in sorted(text.keys() - {"weekday", *WEEKDAYS}):
            yield f'has a form "{form}", which is no weekday'
        english = {form: english["weekday"] for form in (*text, "other")}
    elif isinstance(text, dict):
        known = {"zero", "one", "other", *LANGUAGES[language][1]}
        needed = {"one", "other"} | ({"zero"} & english.keys())
        if text.get("one") != text.get("other"):  # the word changes
            needed |= {"two", "few"} & known
        for form in sorted(needed - text.keys()):
            yield f'lacks the form "{form}"'
        for form in sorted(text.keys() - known):
            yield f'has a form "{form}", which {language} does not know'
    for form, words in forms(text).items():
        like = forms(english).get(form, forms(english)["other"])
        names = [name for name, _ in PLACEHOLDER.findall(words)]
        wanted = [name for name, _ in PLACEHOLDER.findall(like)]
        if form in ("zero", "one", "two") and not names:
            wanted = []  # "No contacts", "One contact": the number may be a word
        elif isinstance(text, dict):
            wanted = [name for name, _ in PLACEHOLDER.findall(forms(english)["other"])]
        if sorted(names) != sorted(wanted):
            yield f"has the arguments {names}, not {wanted}"
        if re.search("[{}]", PLACEHOLDER.sub("", words)):
            yield "has a brace without its partner"
        if not words.strip():
            yield "is empty"
        if words.count("\n") != like.count("\n"):
            yield "breaks its lines otherwise than the English text"
        if key not in SPACED and words != words.strip():
            yield "begins or ends with a stray space"
        # The Arabic "and" is written together with the word that follows.
        if key in SPACED and words[-1:] != " " and not words.endswith(" و"):
            yield "must end with a space"
        if re.search(r"\s{2}|\t", words):
            yield "has a stray space inside"


def check(language, areas, english):
    """Everything that is wrong with a table, one line each."""
    name = f"{language}.json"
    if not (HERE.parent / "assets/emoji" / name).exists():
        yield f"assets/emoji/{name} is missing: assets/scripts/emoji.py writes it"
    texts = flat(areas)
    if not texts:
        yield f"{name} is missing"
        return
    if sum(map(len, areas.values())) > len(texts):
        yield f"{name}: a key stands in two areas"
    for key, text in english.items():
        if key not in texts:
            yield f"{name}: {key} is missing"
        else:
            for fault in faults(language, key, text, texts[key]):
                yield f"{name}: {key} {fault}"
    for key in texts.keys() - english.keys():
        yield f"{name}: {key} is not in en.json"


# ---- for translators ---------------------------------------------------------------------------


def add(language, files):
    areas = read("en")
    english = flat(areas)
    texts = flat(read(language))
    for file in files:
        for key, text in parse(Path(file)).items():
            if key not in english:
                print(f"{file}: {key} is not in en.json")
                continue
            wrong = list(faults(language, key, english[key], text))
            for fault in wrong:
                print(f"{file}: {key} {fault}")
            if not wrong:
                texts[key] = text
    table = {
        area: {key: texts[key] for key in keys if key in texts} for area, keys in areas.items()
    }
    table = {area: keys for area, keys in table.items() if keys}
    path = HERE / f"{language}.json"
    path.write_text(json.dumps(table, ensure_ascii=False, indent=2) + "\n", "utf-8")
    print(f"{path.name}: {len(texts)} of {len(english)} texts")


def missing(language, count):
    texts = flat(read(language))
    left = {key: text for key, text in flat(read("en")).items() if key not in texts}
    print(json.dumps(dict(list(left.items())[:count]), ensure_ascii=False, indent=2))


def show(language, wanted_area=None):
    texts = flat(read(language))
    for area, keys in read("en").items():
        if wanted_area in (None, area):
            print(f"\n## {area}")
            for key, text in keys.items():
                print(f"{key}\n  {text}\n  {texts.get(key, '-')}")


# ---- C++ ---------------------------------------------------------------------------------------


def literal(text):
    return '"' + text.replace("\\", "\\\\").replace('"', '\\"').replace("\n", "\\n") + '"'


def signature(key, text):
    types = {"int": "std::int64_t", "weekday": "std::chrono::weekday", "": "std::string_view"}
    parameters = ", ".join(f"{types[kind]} {name}" for name, kind in arguments(text).items())
    return f"{key}({parameters})"


def header(areas):
    lines = []
    for area, keys in areas.items():
        lines += ["", f"  // {area}"]
        for key, text in keys.items():
            composed = arguments(text)
            lines.append(f"  static std::string {signature(key, text)};" if composed else f"  static Text {key};")
    lines += ["", "  // Second names"]
    lines += [f"  static Text {name};" for name in SECOND_NAMES]
    return f"""// Generated from en.json.
#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

namespace app {{

/// Every text, in the language of the interface: plain ones as members, those with arguments as functions.
struct AppLocalizations {{
  using Text = const char* const&;
  static Text localeName;  // one of kLanguages
{chr(10).join(lines)}

  /// False if there are no texts in this language.
  static bool use(std::string_view language);
}};

}}  // namespace app
"""


def source(english, tables):
    plain = [key for key, text in english.items() if not arguments(text)]
    composed = {key: text for key, text in english.items() if arguments(text)}

    def pattern(key, words):
        """Arguments by their place in the English text."""
        places = list(arguments(english[key]))
        return literal(PLACEHOLDER.sub(lambda found: "{%d}" % places.index(found[1]), words))

    def value(key, text):
        if key in plain:
            return literal(text)
        if not isinstance(text, dict):
            return pattern(key, text)
        if is_by_weekday(text):
            return "{%s}" % ", ".join(literal(text.get(day, text["weekday"])) for day in WEEKDAYS)
        named = dict(text)
        if "{count}" in text["other"] and "{count}" not in text["one"]:
            named["exactlyOne"] = named.pop("one")  # "One hour" never stands for 21
        order = ["zero", "exactlyOne", "one", "two", "few", "many", "other"]
        return "{%s}" % ", ".join(f".{f} = {pattern(key, named[f])}" for f in order if f in named)

    lines = [
        "// Generated from the tables.",
        '#include "l10n/compose.h"',
        '#include "l10n/texts.h"',
        "",
        "namespace app {",
        "",
        "struct Table {",
        "  const char *localeName, *languageName;",
    ]
    for key, text in english.items():
        if is_by_weekday(text):
            lines.append(f"  const char* {key}[{len(WEEKDAYS)}];")
        else:
            lines.append(f"  {'PluralForms' if isinstance(text, dict) else 'const char*'} {key};")
    lines += ["};", "constexpr Table kTables[] = {"]
    for language, texts in tables.items():
        name = literal(LANGUAGES[language][0])
        lines += ["    {", f'        .localeName = "{language}",', f"        .languageName = {name},"]
        lines += [f"        .{key} = {value(key, texts[key])}," for key in english]
        lines += ["    },"]
    lines += ["};", f"constinit static Table current = kTables[{list(LANGUAGES).index('en')}];", ""]
    lines += [
        "bool AppLocalizations::use(std::string_view language) {",
        "  for (const Table& table : kTables) {",
        "    if (table.localeName != language) continue;",
        "    current = table;",
        "    return true;",
        "  }",
        "  return false;",
        "}",
        "",
        "const char* languageName(std::string_view language) {",
        "  for (const Table& table : kTables)",
        "    if (table.localeName == language) return table.languageName;",
        '  return "";',
        "}",
        "",
        f"constexpr const char* kCodes[] = {{{', '.join(map(literal, tables))}}};",
        "constinit const std::span<const char* const> kLanguages = kCodes;",
        "",
    ]
    names = {"localeName": "localeName"} | {key: key for key in plain} | SECOND_NAMES
    for name, key in names.items():
        lines.append(f"constinit AppLocalizations::Text AppLocalizations::{name} = current.{key};")
    for key, text in composed.items():
        lines.append(f"std::string AppLocalizations::{signature(key, text)} {{")
        if is_by_weekday(text):
            lines.append(f"  return current.{key}[day.c_encoding()];")
        elif isinstance(text, dict):
            lines.append(f"  return compose(choose(current.{key}, localeName, count), count);")
        else:
            lines.append(f"  return compose(current.{key}, {', '.join(arguments(text))});")
        lines.append("}")
    lines += ["", "}  // namespace app", ""]
    return "\n".join(lines)


def write(path, content):
    """Writes what is new. A header keeps its date, so that nothing is compiled anew: every text is a symbol of its
    own, and whoever still uses one that is gone or takes other arguments is found by the linker."""
    before = path.stat().st_mtime_ns if path.exists() else None
    if before and path.read_text("utf-8") == content:
        return
    path.write_text(content, "utf-8")
    if before and path.suffix == ".h":
        os.utime(path, ns=(before, before))


def build(folder):
    tables = {language: read(language) for language in LANGUAGES}
    english = flat(tables["en"])
    wrong = [line for n, areas in tables.items() for line in check(n, areas, english)]
    wrong += [f"{path.name} is not among LANGUAGES" for path in HERE.glob("*.json") if path.stem not in LANGUAGES]
    if wrong:
        sys.exit("\n".join(wrong))
    write(Path(folder) / "app_localizations.h", header(tables["en"]))
    write(Path(folder) / "app_localizations.cpp", source(english, {n: flat(t) for n, t in tables.items()}))


def main():
    match sys.argv[1:]:
        case ["check", *languages]:
            english = flat(read("en"))
            wrong = [
                line
                for language in languages or LANGUAGES
                for line in check(language, read(language), english)
            ]
            print("\n".join(wrong) or "Nothing wrong")
            sys.exit(bool(wrong))
        case ["add", language, *files] if language in LANGUAGES and files:
            add(language, files)
        case ["missing", language, *count] if language in LANGUAGES and len(count) <= 1:
            missing(language, int(count[0]) if count else None)
        case ["show", language, *area] if language in LANGUAGES and len(area) <= 1:
            show(language, *area)
        case ["build", folder]:
            build(folder)
        case _:
            sys.exit(__doc__)


main()
