#!/usr/bin/env python3
"""Writes the C++ of the design tables from the .schema files beside this script.

usage: generate.py OUTPUT_FOLDER

Per schema a header, one for its enumerations, and a source file: the rows and records with their fields, the plain
tables, and the type descriptions from which loading, packing, scripts and reports work. The source also describes
the tables written by hand in data/tables, so that only those who read a row are built anew when it gets a column.
A schema is a list of blocks; a block begins at the line's start and goes on indented. '#' begins a comment.

  enum NAME                     members: NAME VALUE; ...
  record NAME                   a value inside rows
  group NAME                    what a table keeps beside its rows; it owns its texts and lists
  row NAME [: BASE] key TYPE    a row class without a table of its own
  table TABLE row ROW [: BASE] [also INTERFACE] key TYPE [handwritten] [like OTHER_ROW]
      handwritten: the table's class is written in C++
      like: with the fields of OTHER_ROW
  centre                        the fields of the static data centre, a line each
      NAME TABLE_CLASS [required PLACE ["NAME IN MESSAGES"]] [else FIELD]
      NAME object [CLASS HEADER], NAME int [= FRESH], NAME template, NAME tables
      required: the place in which it is made ready
      else: the field whose table it takes when its own is empty

  fields     NAME TYPE [= FRESH] [MARK], a line each, where a comment may follow
  types      int float bool string vec2 vec3, an enum, a record, 'ref CLASS' (an asset),
             'list of TYPE [FRESH LENGTH]', in groups also 'row CLASS' (a row of the table)
  marks      @asset (names an asset), @asset? (the same, unless it is empty),
             -> TABLE (an id in that centre field), -> TABLE.FIELD (what stands in that field of a row),
             -> thing (whatever can be owned, by its number)
  member     a C++ declaration; its body is written by hand in data/tables
  constants  NAME VALUE; ... of a row class

A name OWNER::NAME stands inside the class of a row, beside that of a table, or in a namespace.
"""
import re
import sys
from pathlib import Path

PLAIN = {'int': ('int32_t', ' = 0'), 'float': ('float', ' = 0'), 'bool': ('bool', ' = false'),
         'vec2': ('engine::Vec2', '{0, 0}'), 'vec3': ('engine::Vec3', '{0, 0, 0}')}
KEYS = {'int': 'int32_t', 'string': 'std::string'}


class SchemaError(Exception):
    pass


class Block:
    def __init__(self, schema, line, text):
        self.schema, self.line, self.text = schema, line, text
        self.kind = text.split()[0]
        self.comment, self.fields, self.members, self.constants = '', [], [], []
        self.name = self.base = self.table = self.also = self.key = self.like = None
        self.handwritten = False
        self.is_inside = False  # nested in the class of a row
        self.space = ''         # its namespace
        self.cpp = ''           # what C++ calls it

    def fail(self, message, line=None):
        raise SchemaError(f'{self.schema.path}:{line or self.line}: {message}')

    @property
    def short(self):
        return self.name.split('::')[-1]

    @property
    def owner(self):
        return '::'.join(self.name.split('::')[:-1])


class Schema:
    def __init__(self, path):
        self.path, self.name, self.blocks = path, path.stem, []
        self.beside = {}  # the classes in each header of data/tables that stands on this schema


class Field:
    def __init__(self, name, line):
        self.name, self.line = name, line
        self.type = self.element = self.reference = self.fresh = self.link = None
        self.is_list = self.is_row = False
        self.length, self.flags = 0, []


def parse_field(block, text, line):
    words = text.split()
    if len(words) < 2:
        block.fail(f'"{text.strip()}" has no type', line)
    field = Field(words.pop(0), line)
    if words[:2] == ['list', 'of']:
        field.is_list, words = True, words[2:]
    if words and words[0] in ('ref', 'row'):
        field.reference, field.is_row, words = words[0] == 'ref', words[0] == 'row', words[1:]
    if not words:
        block.fail(f'{field.name} has no type', line)
    field.type = words.pop(0)
    while words:
        word = words.pop(0)
        if re.fullmatch(r'\[\d+\]', word) and field.is_list:
            field.length = int(word[1:-1])
        elif word == '=' and words:
            field.fresh = words.pop(0)
        elif word == '->' and words:
            field.link = words.pop(0)
        elif word in ('@asset', '@asset?'):
            field.flags.append('engine::fieldAsset' if word == '@asset' else 'engine::fieldAssetIfSet')
        else:
            block.fail(f'"{word}" after {field.name} is no mark', line)
    return field


def parse_head(block):
    pattern = {
        'enum': r'enum (?P<name>[\w:]+)',
        'record': r'record (?P<name>[\w:]+)',
        'group': r'group (?P<name>[\w:]+)',
        'row': r'row (?P<name>\w+)(?: : (?P<base>\w+))? key (?P<key>int|string)',
        'table': r'table (?P<table>\w+) row (?P<name>\w+)(?: : (?P<base>\w+))?(?: also (?P<also>[\w<>]+))?'
                 r' key (?P<key>int|string)(?P<handwritten> handwritten)?(?: like (?P<like>\w+))?',
        'centre': r'centre',
    }.get(block.kind)
    found = pattern and re.fullmatch(pattern, block.text)
    if not found:
        block.fail(f'"{block.text}" begins no block')
    for name, value in found.groupdict().items():
        setattr(block, name, bool(value) if name == 'handwritten' else value)


def parse_members(block, text, line):
    for item in filter(None, (item.strip() for item in text.split(';'))):
        found = re.fullmatch(r'(\w+) (-?\d+)', item)
        if not found:
            block.fail(f'"{item}" is no member with its value', line)
        block.fields.append((found[1], int(found[2])))


def parse(path):
    schema, comment, block = Schema(path), [], None
    constants = False
    for number, raw in enumerate(path.read_text(encoding='utf-8').split('\n'), 1):
        text = re.sub(r'(?<=\S)\s+#.*', '', raw).strip()
        if not text:
            comment = []
        elif text.startswith('#'):
            comment.append(text[1:].strip())
        elif not raw[0].isspace():
            block = Block(schema, number, re.sub(r'\s+', ' ', text))
            block.comment, comment, constants = comment, [], False
            parse_head(block)
            schema.blocks.append(block)
        elif not block:
            raise SchemaError(f'{path}:{number}: a field outside a block')
        elif block.kind == 'centre':
            block.fields.append((number, text))
        elif text.startswith('member '):
            block.members.append((comment, text[7:]))
            comment, constants = [], False
        elif text.startswith('constants ') or constants:
            constants = True
            for item in text.removeprefix('constants ').split(';'):
                if item.strip():
                    block.constants.append(item.split())
        else:
            if block.kind == 'enum':
                parse_members(block, text, number)
            else:
                block.fields.append(parse_field(block, text, number))
            comment = []
    return schema


class Generator:
    def __init__(self, folder, schemas):
        self.folder, self.schemas = folder, schemas
        self.types, self.tables = {}, {}
        for block in (b for s in schemas for b in s.blocks if b.name):
            if block.table:
                if block.table in self.tables:
                    block.fail(f'a second {block.table}')
                self.tables[block.table] = block
            if block.name in self.types:
                if not block.table or block.fields:
                    block.fail(f'a second {block.name}')
                continue  # another table of the same rows
            self.types[block.name] = block
        for block in self.types.values():
            self.find_place(block)
        for block in self.types.values():
            if block.like:
                block.fields = self.types[block.like].fields if block.like in self.types else block.fail(
                    f'unknown row {block.like}')
        centre = next(b for s in schemas for b in s.blocks if b.kind == 'centre')
        self.centre = [self.centre_field(centre, line, text) for line, text in centre.fields]
        self.centre_names = {f['name'] for f in self.centre}
        for path in sorted((folder / '../tables').glob('*.h')):
            self.find_beside(path)

    def find_beside(self, path):
        text = path.read_text(encoding='utf-8')
        used = re.search(r'#include "data/schema/(\w+)\.h"', text)
        schema = next((s for s in self.schemas if used and s.name == used[1]), None)
        if not schema:
            raise SchemaError(f'{path} includes no schema')
        schema.beside[f'data/tables/{path.name}'] = re.findall(r'^ +TARN_TYPE\((\w+),', text, re.M)

    def find(self, block, field):
        """The block of a named type: one of the class itself, one of a namespace, or a global one."""
        for name in (f'{block.name}::{field.type}', field.type):
            if name in self.types:
                return self.types[name]
        for name, found in self.types.items():
            if name.endswith('::' + field.type) and found.owner not in self.types:
                return found
        block.fail(f'unknown type {field.type} of {field.name}', field.line)

    def find_place(self, block):
        """OWNER::NAME stands inside a row's class, beside a table's class, which takes the name in, or in a
        namespace."""
        block.is_inside = block.owner in self.types
        is_beside = block.kind == 'group' or block.owner in self.tables
        block.space = '' if block.is_inside or is_beside else block.owner
        block.cpp = block.short if is_beside else block.name

    def value(self, block, field):
        """The C++ type of one value and how it starts."""
        pooled = block.kind != 'group'
        if field.reference:
            return f'engine::PoolAsset<{field.type}>', ''
        if field.is_row:
            return f'const {field.type}*', ' = nullptr'
        if field.type == 'string':
            return ('engine::PoolText' if pooled else 'std::string'), ''
        if field.type in PLAIN:
            return PLAIN[field.type]
        found = self.find(block, field)
        return found.cpp, '{}' if found.kind == 'enum' else ''

    def declaration(self, block, field):
        kind, start = self.value(block, field)
        if field.is_list:
            if block.kind == 'group':
                return f'std::vector<{kind}> {field.name};'
            fresh = f' = engine::FreshList<{kind}, {field.length}>()' if field.length else ''
            return f'engine::PoolList<{kind}> {field.name}{fresh};'
        if field.fresh:
            start = f' = {field.fresh}'
        return f'{kind} {field.name}{start};'

    def includes(self, schema):
        """The headers of other schemas that this one needs, and the classes it only names."""
        needed, named = set(), set()
        for block in schema.blocks:
            if block.kind in ('enum', 'centre'):
                continue
            used = [block.base, block.like] + ([block.name] if block.table else [])
            for field in block.fields:
                if field.reference or field.is_row:
                    named.add(field.type)
                elif field.type not in PLAIN and field.type != 'string':
                    used.append(self.find(block, field).name)
                if field.link and not self.is_target(field.link):
                    block.fail(f'{field.name} refers to the unknown {field.link}', field.line)
            for name in filter(None, used):
                if name not in self.types:
                    block.fail(f'unknown row {name}')
                found = self.types[name]
                if found.schema is not schema:
                    is_free = found.kind == 'enum' and not found.is_inside
                    needed.add(('enums/' if is_free else '') + found.schema.name)
        return sorted(needed), sorted(n for n in named if n not in self.types)

    # Headers

    def write_enum(self, block, out, indent=''):
        macro = 'TARN_CLASS_ENUM' if block.is_inside else 'TARN_ENUM'
        members = ', '.join(f'{name} = {value}' for name, value in block.fields)
        out.append(f'{indent}{macro}({block.short}, int32_t, {members})')

    def write_record(self, block, out, indent=''):
        for line in block.comment:
            out.append(f'{indent}// {line}')
        out.append(f'{indent}struct {block.short} {{')
        self.write_body(block, out, indent + '    ')
        out.append(f'{indent}}};')

    def write_body(self, block, out, indent):
        for field in block.fields:
            out.append(f'{indent}{self.declaration(block, field)}')
        if block.constants:
            out.append('')
        for name, value in block.constants:
            out.append(f'{indent}static constexpr int32_t {name} = {value};')
        if block.constants:
            pairs = ', '.join(f'{{"{name}", {name}}}' for name, _ in block.constants)
            out.append(f'{indent}static constexpr std::pair<std::string_view, int32_t> constants[] = {{{pairs}}};')
        out.append('')
        for comment, member in block.members:
            out += [f'{indent}// {line}' for line in comment]
            out.append(f'{indent}{member}' + ('' if member.endswith('}') else ';'))
        out.append(f'{indent}static void Describe(engine::TypeBuilder<{block.short}>& type);')

    def row_base(self, block):
        return block.base or f'voskStaticIDData<{KEYS[block.key]}>'

    def reports_assets(self, block):
        """Whether a row or one of its records names assets, and the class doesn't report them by hand."""
        if any('ReportAllAssetsPath' in member for _, member in block.members):
            return False

        def names(of):
            return any(f.flags or (not f.reference and f.type not in PLAIN and f.type != 'string' and
                                   self.find(of, f).kind == 'record' and names(self.find(of, f)))
                       for f in of.fields)
        return names(block)

    def write_row(self, block, out):
        also = f', public {block.also}' if block.also else ''
        for line in block.comment:
            out.append(f'// {line}')
        out.append(f'class {block.name} : public {self.row_base(block)}{also} {{')
        out.append('  public:')
        inside = [b for b in block.schema.blocks if b.is_inside and b.owner == block.name]
        for nested in inside:
            (self.write_enum if nested.kind == 'enum' else self.write_record)(nested, out, '    ')
            out.append('')
        self.write_body(block, out, '    ')
        if self.reports_assets(block):
            out.append('    void ReportAllAssetsPath(AssetPaths& paths) const override {')
            out.append(f'        ReportAssetFields(engine::TypeOf<{block.name}>(), this, paths);')
            out.append('    }')
        out.append('};')

    def write_table(self, block, out):
        base = f'voskStaticIDDataTable<{block.name}, {KEYS[block.key]}>'
        out.append(f'class {block.table} : public {base} {{')
        out.append(f'    TARN_TYPE({block.table}, voskStaticDataTableBase, "{block.table}")')
        for nested in (b for b in block.schema.blocks if b.name and b.owner == block.table):
            out += ['  public:', f'    using {nested.short} = ::{nested.short};']
        out.append('};')

    def header(self, schema):
        needed, named = self.includes(schema)
        out = ['#pragma once', f'// Generated from data/schema/{schema.name}.schema.', '',
               '#include "data/static_data_table.h"']
        out += [f'#include "data/schema/{name}.h"' for name in [f'enums/{schema.name}'] + needed] + ['']
        out += [f'class {name};' for name in named] + ['']
        for block in self.in_order(schema):
            if block.is_inside or block.kind == 'enum':
                continue  # written with its row, or in the header of enumerations
            if block.kind in ('record', 'group'):
                self.write_record(block, out)
            elif self.types[block.name] is block:
                self.write_row(block, out)
            if block.table and not block.handwritten:
                out.append('')
                self.write_table(block, out)
            out.append('')
        # Described in one place each, so that who only names a table isn't built anew with it.
        beside = [name for names in schema.beside.values() for name in names]
        out += [f'class {name};' for name in beside]
        out += [f'extern template const engine::TypeInfo& engine::TypeOf<{name}>();'
                for name in [*self.described(schema), *beside]]
        return out

    def enums(self, schema):
        out = ['#pragma once', f'// Generated from data/schema/{schema.name}.schema.', '',
               '#include "engine/reflect/enum.h"', '']
        for block in schema.blocks:
            if block.kind == 'enum' and not block.is_inside:
                self.write_free_enum(block, out)
        return out

    def write_free_enum(self, block, out):
        out += [f'namespace {block.space} {{'] if block.space else []
        self.write_enum(block, out)
        out += [f'}}  // namespace {block.space}'] if block.space else []

    def described(self, schema):
        for block in schema.blocks:
            if block.kind in ('row', 'table') and self.types[block.name] is block:
                yield block.name
            if block.table and not block.handwritten:
                yield block.table

    def in_order(self, schema):
        """Groups name rows, wherever they stand in the schema."""
        return sorted(schema.blocks, key=lambda b: b.kind == 'group')

    # Sources

    def source(self, schema):
        out = [f'// Generated from data/schema/{schema.name}.schema.',
               f'#include "data/schema/{schema.name}.h"', '#include "data/shared_part.h"',
               '#include "engine/reflect/found_type.h"']
        out += [f'#include "{path}"' for path in schema.beside] + ['']
        for block in schema.blocks:
            if block.kind not in ('enum', 'centre') and self.types[block.name] is block:
                self.write_description(block, out)
        beside = [name for names in schema.beside.values() for name in names]
        described = [*self.described(schema), *beside]
        out += [f'template const engine::TypeInfo& engine::TypeOf<{name}>();' for name in described]
        out += [f'template const engine::TypeInfo& engine::detail::FoundType<{name}>();' for name in described
                if name in self.tables or name in beside]
        out += [f'template const engine::ValueType& engine::ValueTypeOf<SharedPart<{name}>>();'
                for name in self.centre_classes() if name in described]
        if self.links(schema):
            out += ['', f'void FindLinksIn_{schema.name}(FieldLinks& links) {{']
            out += [f'    links.emplace(engine::TypeOf<{block.cpp}>().FindField("{field.name}"), "{field.link}");'
                    for block, field in self.links(schema)]
            out += ['}']
        return out

    def links(self, schema):
        """The fields that hold ids of a table."""
        return [(block, field) for block in schema.blocks if self.types.get(block.name) is block
                and block.kind != 'enum' for field in block.fields if field.link]

    def is_target(self, link):
        table, _, name = link.partition('.')
        kind = next((f['type'] for f in self.centre if f['name'] == table), None)
        return link == 'thing' or bool(kind) and (not name or any(f.name == name for f in self.tables[kind].fields))

    def write_description(self, block, out):
        name = block.cpp
        out.append(f'void {name}::Describe(engine::TypeBuilder<{name}>& type) {{')
        base = f'.Base<{self.row_base(block)}>()' if block.kind in ('row', 'table') else ''
        out.append(f'    type.Name("{block.name.replace("::", ".")}"){base};')
        for field in block.fields:
            flags = ', ' + ' | '.join(field.flags) if field.flags else ''
            out.append(f'    type.Field("{field.name}", &{name}::{field.name}{flags});')
        out += ['}', '']

    # The centre

    def centre_field(self, block, line, text):
        found = re.fullmatch(r'(?P<name>\w+) (?P<type>\w+)(?: (?P<object>[\w:]+) (?P<header>[\w/]+\.h))?'
                             r'(?: = (?P<fresh>-?\d+))?(?: required (?P<place>\d+)'
                             r'(?: "(?P<message>[^"]+)")?)?(?: else (?P<other>\w+))?', text)
        if not found:
            block.fail(f'"{text}" is no field of the centre', line)
        field = found.groupdict()
        if field['place'] and field['type'] not in self.tables:
            block.fail(f'unknown table {field["type"]}', line)
        return field

    def centre_kind(self, field):
        kinds = {'int': 'int32_t', 'object': f'engine::Ref<{field["object"] or "engine::Object"}>',
                 'template': 'std::shared_ptr<engine::Template>', 'tables': 'std::optional<StaticDataTables>'}
        return kinds.get(field['type'], f'SharedPart<{field["type"]}>')

    def centre_classes(self):
        """Those of the tables and of what else the centre shares with its asset."""
        return sorted({f['type'] for f in self.centre if self.centre_kind(f).endswith(f'<{f["type"]}>')})

    def centre_header(self):
        classes = self.centre_classes()
        out = ['#pragma once', '// Generated from data/schema/centre.schema.', '',
               '#include "data/shared_part.h"', '#include "data/static_data_table.h"',
               '#include "engine/scene/template.h"', '']
        classes += sorted({f['object'] for f in self.centre if f['object'] and '::' not in f['object']})
        out += [f'class {name};' for name in classes]
        for name in sorted({f['object'] for f in self.centre if f['object'] and '::' in f['object']}):
            space, _, short = name.rpartition('::')
            out.append(f'namespace {space} {{ class {short}; }}')
        out += ['', '// The fields of the static data centre in their order.', 'struct StaticDataFields {',
                '    StaticDataFields();', '    ~StaticDataFields();', '']
        for field in self.centre:
            fresh = f' = {field["fresh"]}' if field['fresh'] else ''
            out.append(f'    {self.centre_kind(field)} {field["name"]}{fresh};')
        out += ['', '    // The tables that must be there, in the order in which they are made ready.',
                '    struct RequiredTable {', '        std::string_view messageName;',
                '        voskStaticDataTableBase* table;', '    };',
                '    std::vector<RequiredTable> RequiredTables() const;', '',
                '    // Fields that share the table of another field when they have none of their own.',
                '    struct Shared {', '        std::string_view field, other;', '    };',
                '    static std::vector<Shared> SharedTables();', '',
                '    // What the values of a row field name: "mapTable", "spellTable.spellID" or "thing"; often nothing.',
                '    static std::string_view LinkedTable(const engine::FieldInfo& field);', '',
                '  protected:',
                '    static void DescribeFields(engine::TypeBuilder<VoskStaticDataCenter>& type);', '};']
        return out

    def centre_source(self):
        out = ['// Generated from data/schema/centre.schema.', '#include "data/static_data_center.h"', '']
        out += [f'#include "{f["header"]}"' for f in self.centre if f['header']] + ['']
        out += [f'extern template const engine::ValueType& engine::ValueTypeOf<SharedPart<{name}>>();'
                for name in self.centre_classes()]
        linking = [s.name for s in self.schemas if self.links(s)]
        out += [f'void FindLinksIn_{name}(FieldLinks& links);' for name in linking]
        out += ['', 'namespace {', '', 'template <class T>',
                'voskStaticDataTableBase* TableIn(const SharedPart<T>& field) {',
                '    engine::Object* table = engine::ValueTypeOf<SharedPart<T>>().getObject(&field);',
                '    return engine::As<voskStaticDataTableBase>(table);', '}', '', '}  // namespace']
        out += ['', 'StaticDataFields::StaticDataFields() = default;',
                'StaticDataFields::~StaticDataFields() = default;', '',
                'std::vector<StaticDataFields::RequiredTable> StaticDataFields::RequiredTables() const {',
                '    return {']
        for field in sorted((f for f in self.centre if f['place']), key=lambda f: int(f['place'])):
            out.append(f'        {{"{field["message"] or field["name"]}", TableIn({field["name"]})}},')
        out += ['    };', '}', '', 'std::vector<StaticDataFields::Shared> StaticDataFields::SharedTables() {',
                '    return {']
        out += [f'        {{"{f["name"]}", "{f["other"]}"}},' for f in self.centre if f['other']]
        out += ['    };', '}', '',
                'std::string_view StaticDataFields::LinkedTable(const engine::FieldInfo& field) {',
                '    static const FieldLinks links = [] {', '        FieldLinks all;']
        out += [f'        FindLinksIn_{name}(all);' for name in linking]
        out += ['        return all;', '    }();', '    auto found = links.find(&field);',
                '    return found == links.end() ? std::string_view() : found->second;', '}', '',
                'void StaticDataFields::DescribeFields(engine::TypeBuilder<VoskStaticDataCenter>& type) {']
        for field in (f for f in self.centre if f['type'] != 'tables'):
            # The tables come all at once, as one asset.
            runtime = ', engine::fieldRuntime' if field['type'] not in ('int', 'object', 'template') else ''
            out.append(f'    type.Field("{field["name"]}", &VoskStaticDataCenter::{field["name"]}{runtime});')
        out += ['}']
        return out


def write_if_changed(path, lines):
    text = '\n'.join(lines) + '\n'
    if not path.exists() or path.read_text(encoding='utf-8') != text:
        path.write_text(text, encoding='utf-8')


def main(folder, target):
    generator = Generator(folder, [parse(path) for path in sorted(folder.glob('*.schema'))])
    (target / 'enums').mkdir(parents=True, exist_ok=True)
    for schema in generator.schemas:
        centre = schema.name == 'centre'
        if not centre:
            write_if_changed(target / f'enums/{schema.name}.h', generator.enums(schema))
        write_if_changed(target / f'{schema.name}.h',
                         generator.centre_header() if centre else generator.header(schema))
        write_if_changed(target / f'{schema.name}.cpp',
                         generator.centre_source() if centre else generator.source(schema))


if __name__ == '__main__':
    try:
        main(Path(__file__).resolve().parent, Path(sys.argv[1]))
    except SchemaError as error:
        sys.exit(str(error))
