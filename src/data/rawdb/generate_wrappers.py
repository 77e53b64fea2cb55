#!/usr/bin/env python3
"""Writes table_wrappers.h from wrappers.schema beside this script.

usage: generate_wrappers.py OUTPUT_FILE
"""
import sys
from pathlib import Path

# How a column reads: what stands behind its name, the result, the arguments, the wrapper's method
READS = {'int': [('', 'int', '', 'Int(index)')],
         'text': [('', 'std::string', '', 'Text(index)')],
         'object': [('', 'Field::AssetPtr', '', 'Object(index)')],
         'ints': [('Length', 'int', '', 'Length()'), ('At', 'int', 'int i', 'IntAt(index, i)')],
         'texts': [('Length', 'int', '', 'Length()'), ('At', 'std::string', 'int i', 'TextAt(index, i)')]}

HEAD = '''#pragma once
// Made from data/rawdb/wrappers.schema.

#include "data/rawdb/table_wrapper.h"

namespace TarnGame {
'''


def write_pair(table, columns):
    row, wrapper = f'{table}RowWrapper', f'{table}TableWrapper'
    reads = [(name, *read) for name, kind, _ in columns for read in READS[kind]]
    yield f'struct {wrapper};\nstruct {row} {{'
    yield from (f'    {result} {name}{suffix}({arguments}) const;' for name, suffix, result, arguments, _ in reads)
    yield f'    const {wrapper}* owner;\n    int index;\n}};'
    yield f'struct {wrapper} : TableWrapper<{wrapper}, {row}> {{'
    yield f'    explicit {wrapper}(const FieldBasedTable* t) : TableWrapper(t) {{}}'
    yield from (f'    FieldWrapper {name}Field{{target.Get(), "{name}"}};' for name, _, _ in columns)
    yield from (f'    std::optional<std::vector<{row}>> FindGroup{name}(int k) const {{ return FindGroup({name}Field, k); }}'
                for name, _, marks in columns if 'grouped' in marks)
    yield '};'
    yield from (f'inline {result} {row}::{name}{suffix}({arguments}) const {{ return owner->{name}Field.{call}; }}'
                for name, suffix, result, arguments, call in reads)
    yield ''


def main():
    lines = [HEAD]
    for line in Path(__file__).with_name('wrappers.schema').read_text().splitlines():
        if not line or line.startswith('#'):
            continue
        table, _, rest = line.partition(':')
        words = [column.split() for column in rest.split(';') if column.strip()]
        lines += write_pair(table, [(name, kind, marks) for name, kind, *marks in words])
    lines.append('}  // namespace TarnGame\n')
    Path(sys.argv[1]).parent.mkdir(parents=True, exist_ok=True)
    Path(sys.argv[1]).write_text('\n'.join(lines))


main()
