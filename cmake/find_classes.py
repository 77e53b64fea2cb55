#!/usr/bin/env python3
"""Lists what a library's sources hold, so that nobody has to.

    find_classes.py FUNCTION OUTPUT INCLUDE_FOLDERS ROOM...

INCLUDE_FOLDERS are separated by ":", each ROOM is a folder in one or several of them. Found are
  - classes with a TARN_TYPE, in headers
  - enumerations that TARN_ENUM or one of its like declares, and the values of a TARN_CONSTANTS, in headers
  - functions `void BindXxx(engine::script::Binder& binder)` and `void RegisterXxxKinds()`, in .cpp files
outside of unnamed namespaces, templates and functions. For each room a source is written, ROOM.cpp, which changes
only with the list, and all.cpp with FUNCTION (such as "engine::EngineClasses"), which gives everything.
"""
import pickle
import re
import sys
from pathlib import Path

ENUM = r'TARN_(?:CLASS_)?(?:OPEN_)?ENUM'
NOISE = re.compile(r'//[^\n]*|/\*.*?\*/|"(?:\\.|[^"\\\n])*"|\'(?:\\.|[^\'\\\n])+\'|^[ \t]*#(?:\\\n|[^\n])*', re.S | re.M)
TOKEN = re.compile(rf'[{{}};]|\b(?:TARN_TYPE|TARN_CONSTANTS|{ENUM})\s*\(\s*(\w+)')
CONSTANT = re.compile(r'(?:^|[\s:)])static constexpr [\w:<>* ]+?(\w+)\s*=')
NAMESPACE = re.compile(r'\bnamespace\s*([\w:]*)\s*$')
CLASS = re.compile(r'(?:^|[\s>:])(?:class|struct)\s+(?:\[\[.*?\]\]\s*)?(\w+)(?:\s+final)?\s*(?::(?!:)[^()]*)?$', re.S)
BIND = re.compile(r'^\s*void\s+(Bind\w+)\s*\(\s*(?:[\w:]+::)?Binder\s*&\s*\w*\s*\)\s*$')
DESCRIBED = re.compile(r'^extern template const engine::TypeInfo& engine::TypeOf<([\w:]+)>', re.M)
KINDS = re.compile(r'^\s*void\s+(Register\w+Kinds)\s*\(\s*\)\s*$')

VERSION = Path(__file__).stat().st_mtime_ns


class Found:
    """What one file holds, with the names of what it lies in."""

    def __init__(self, path):
        self.types, self.enums, self.bindings, self.kinds = [], [], [], []
        self.constants = {}  # from the struct's name
        text = path.read_text()
        is_header = path.suffix == '.h'
        self.described = DESCRIBED.findall(text) if is_header else []
        if any(sign in text for sign in (['TARN_'] if is_header else ['Binder&', 'Kinds()'])):
            self.search(NOISE.sub(' ', text), is_header)

    def search(self, text, is_header):
        scopes, begin = [], 0
        for token in TOKEN.finditer(text):
            head, begin_before = text[begin:token.start()], begin
            if token[0] == '{':
                begin = token.end()
                if not is_header and None not in scopes:
                    for pattern, functions in ((BIND, self.bindings), (KINDS, self.kinds)):
                        if function := pattern.match(head):
                            functions.append((scopes[:], function[1]))
                scopes.append(self.scope(head))
            elif token[0] == '}':
                begin = token.end()
                if scopes:
                    scopes.pop()
            elif token[0] == ';':
                begin = token.end()
                if (constant := CONSTANT.search(head)) and None not in scopes and '::'.join(scopes) in self.constants:
                    self.constants['::'.join(scopes)].append(constant[1])
            elif is_header and None not in scopes:
                begin = begin_before
                if token[0].startswith('TARN_CONSTANTS'):
                    self.constants['::'.join(scopes)] = []
                elif token[0].startswith('TARN_TYPE'):
                    self.types.append((scopes[:-1], scopes[-1]))
                else:
                    self.enums.append('::'.join(scopes + [token[1]]))

    @staticmethod
    def scope(head):
        """The name of what begins there; none where nobody from outside gets at it."""
        if space := NAMESPACE.search(head):
            return space[1] or None
        if 'template' in head:
            return None
        name = CLASS.search(head)
        return name[1] if name else None


class Room:
    def __init__(self, files):
        """Of FILES, which are (what was found, name) each."""
        self.headers, self.types, self.declared, self.enums = [], [], [], []
        self.bindings, self.kinds = [], []
        self.constants = {}
        # A header may say that classes are described elsewhere; then their names are enough.
        described = {name for file, _ in files for name in file.described}
        for file, name in files:
            types = ['::'.join(scopes + [name]) for scopes, name in file.types]
            self.declared += [at for at, full in zip(file.types, types) if full in described]
            types = [full for full in types if full not in described]
            self.types += types
            self.enums += file.enums
            self.bindings += file.bindings
            self.kinds += file.kinds
            self.constants.update(file.constants)
            if types or file.enums or file.constants:
                self.headers.append(name)

    def source(self, room):
        out = [f'// What the build has found in {room}. Written by cmake/find_classes.py.', '',
               '#include "engine/reflect/found_type.h"']
        out += ['#include "engine/script/binder.h"', ''] if self.constants else ['']
        out += [f'#include "{name}"' for name in self.headers] + ['']
        for scopes, name in self.declared:
            out.append(self.within(scopes, f'class {name};'))
            out.append(f'extern template const engine::TypeInfo& engine::TypeOf<{"::".join(scopes + [name])}>();')
        out += [self.within(scopes, f'void {name}(engine::script::Binder&);') for scopes, name in self.bindings]
        out += [self.within(scopes, f'void {name}();') for scopes, name in self.kinds]
        out += [f'template const engine::TypeInfo& engine::detail::FoundType<{name}>();' for name in self.types]
        types = self.types + ['::'.join(scopes + [name]) for scopes, name in self.declared]
        out += ['', f'void {function_of(room)}(engine::FoundClasses& found) {{']
        out += [f'    found.types.push_back(engine::TypeOf<{name}>);' for name in types]
        out += [f'    found.enumerations.push_back(engine::EnumOf<{name}>);' for name in self.enums]
        out += [f'    found.bindings.push_back({"::".join(scopes + [name])});' for scopes, name in self.bindings]
        out += [f'    found.kinds.push_back({"::".join(scopes + [name])});' for scopes, name in self.kinds]
        for struct, names in self.constants.items():
            members = ', '.join(f'&{struct}::{name}' for name in names)
            out += ['    found.bindings.push_back([](engine::script::Binder& binder) {',
                    f'        binder.Class<{struct}>().Fields<{members}>();', '    });']
        return out + ['}', '']

    @staticmethod
    def within(scopes, line):
        return f'namespace {"::".join(scopes)} {{ {line} }}' if scopes else line


def function_of(room):
    return 'FindClassesIn_' + re.sub(r'\W', '_', room)


def load(path):
    """What the last run found in each file, so that only changed ones are read."""
    try:
        version, known = pickle.loads(path.read_bytes())
        return known if version == VERSION else {}
    except Exception:  # whatever another version has left there
        return {}


def write(path, lines):
    text = '\n'.join(lines)
    if not path.exists() or path.read_text() != text:
        path.write_text(text)


def main(function, output, folders, *rooms):
    output = Path(output)
    output.mkdir(parents=True, exist_ok=True)
    functions = []
    before, known = load(output / 'found'), {}
    for room in rooms:
        files = []
        for folder in map(Path, folders.split(':')):
            for path in sorted((folder / room).rglob('*')):
                if path.suffix in ('.h', '.cpp'):
                    state = path.stat()
                    key = (str(path), state.st_mtime_ns, state.st_size)
                    known[key] = before.get(key) or Found(path)
                    files.append((known[key], path.relative_to(folder).as_posix()))
        found = Room(files)
        # The linker would take one of them from the library and leave out the other without a word.
        for scopes, name in found.bindings + found.kinds:
            if (scopes, name) in functions:
                sys.exit(f'{"::".join(scopes + [name])} is there twice')
            functions.append((scopes, name))
        write(output / (room.replace('/', '_') + '.cpp'), found.source(room))
    space, _, name = function.rpartition('::')
    out = ['// Written by cmake/find_classes.py.', '', '#include "engine/reflect/found_classes.h"', '']
    out += [f'void {function_of(room)}(engine::FoundClasses& found);' for room in rooms]
    out += ['', f'namespace {space} {{' if space else '', f'const engine::FoundClasses& {name}() {{',
            '    static const engine::FoundClasses all = [] {', '        engine::FoundClasses found;']
    out += [f'        {function_of(room)}(found);' for room in rooms]
    out += ['        return found;', '    }();', '    return all;', '}', '}' if space else '', '']
    write(output / 'all.cpp', out)
    (output / 'found').write_bytes(pickle.dumps((VERSION, known)))


if __name__ == '__main__':
    main(*sys.argv[1:])
