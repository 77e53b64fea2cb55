#!/usr/bin/env python3
"""Turns a text file into a C++ source that holds it: embed_text.py TEXT SOURCE NAMESPACE::VARIABLE HEADER"""
import sys
from pathlib import Path

text, source, variable, header = sys.argv[1:]
space, _, name = variable.rpartition('::')
# Compilers limit the length of one literal, so each line is one.
lines = [line.replace('\\', '\\\\').replace('"', '\\"') for line in Path(text).read_text().splitlines()]
Path(source).write_text('\n'.join(
    [f'#include "{header}"', '', f'namespace {space} {{', f'const std::string_view {name} ='] +
    [f'    "{line}\\n"' for line in lines] + [f'    "";', '}', '']))
