#!/usr/bin/env python3
"""Writes code_page_tables.h, which stands beside this script.

The tables hold the rows of KS X 1001 that the engine knows: symbols and letters (lead bytes 0xA1 to
0xAC) and the common Hangul syllables (0xB0 to 0xC8), without the Hanja.
"""

import pathlib


def characters(first_lead, last_lead):
    for lead in range(first_lead, last_lead + 1):
        for trail in range(0xA1, 0xFF):
            try:
                unit = ord(bytes((lead, trail)).decode("cp949"))
            except UnicodeDecodeError:
                continue
            yield unit, lead << 8 | trail


def rows(entries, per_row):
    for start in range(0, len(entries), per_row):
        yield "    " + ", ".join(entries[start : start + per_row]) + ","


def main():
    pairs = [f"{{0x{unit:04X}, 0x{code:04X}}}" for unit, code in sorted(characters(0xA1, 0xAC))]
    syllables = [f"0x{unit:04X}" for unit, _ in characters(0xB0, 0xC8)]
    assert len(pairs) == 988 and len(syllables) == 2350

    lines = [
        "// Written by make_code_page_tables.py.",
        "",
        "#pragma once",
        "",
        "#include <cstdint>",
        "",
        "// clang-format off",
        "",
        "struct KscPair {",
        "    char16_t unit;",
        "    uint16_t code;  // the lead byte in the high byte",
        "};",
        "",
        "// All characters but the Hangul syllables, by ascending unit.",
        "inline constexpr KscPair KscPairTable[] = {",
        *rows(pairs, 5),
        "};",
        "",
        "// The Hangul syllables in the order of their codes, 94 for each lead byte from 0xB0 on.",
        "inline constexpr char16_t KscHangulSyllables[] = {",
        *rows(syllables, 12),
        "};",
        "",
        "// clang-format on",
    ]
    path = pathlib.Path(__file__).with_name("code_page_tables.h")
    path.write_text("\n".join(lines) + "\n")


if __name__ == "__main__":
    main()
