"""Writes binary glTF: one skeleton, meshes that hang on it and motions. glTF is right-handed, so x changes sides."""
import json
import struct

from rig import rest_matrices


def rounded(numbers, digits=5):
    return [round(float(n), digits) + 0.0 for n in numbers]


class Writer:
    def __init__(self):
        self.data = bytearray()
        self.views, self.accessors, self.known = [], [], {}

    def add(self, form, code, kind, rows, bounds=False):
        while len(self.data) % 4:
            self.data.append(0)
        parts = {'SCALAR': 1, 'VEC2': 2, 'VEC3': 3, 'VEC4': 4, 'MAT4': 16}[kind]
        flat = [n for row in rows for n in (row if parts > 1 else (row,))]
        block = struct.pack('<%d%s' % (len(flat), form), *flat)
        key = (form, kind, bounds, block)
        if key in self.known:
            return self.known[key]
        self.known[key] = len(self.accessors)
        self.views.append({'buffer': 0, 'byteOffset': len(self.data), 'byteLength': len(block)})
        self.data += block
        accessor = {'bufferView': len(self.views) - 1, 'componentType': code, 'count': len(rows), 'type': kind}
        if code == 5121 and form == 'B' and kind == 'VEC4' and bounds is None:
            accessor['normalized'] = True
        if bounds:
            columns = list(zip(*[row if parts > 1 else (row,) for row in rows]))
            accessor['min'], accessor['max'] = [min(c) for c in columns], [max(c) for c in columns]
        self.accessors.append(accessor)
        return len(self.accessors) - 1


def linear(tone):
    """Colours are stored in linear light."""
    return [min(max(round(255 * c ** 2.2), 0), 255) for c in tone] + [255]


def write(path, bones, meshes=(), clips=(), is_skinned=True):
    """bones: [(name, parent, place against the parent, rotation)]; meshes: {name: Shape};
    clips: [(name, loops, seconds a step, {bone: [rotation]}, {bone: [place]}, events[, {bone: [size]}])]."""
    out = Writer()
    index = {bone[0]: i for i, bone in enumerate(bones)}
    nodes = []
    for name, parent, place, turn in bones:
        node = {'name': name, 'translation': rounded((-place[0], place[1], place[2]))}
        if turn != (0, 0, 0, 1):
            node['rotation'] = rounded((turn[0], -turn[1], -turn[2], turn[3]))
        nodes.append(node)
    for i, (name, parent, _, _) in enumerate(bones):
        if parent:
            nodes[index[parent]].setdefault('children', []).append(i)
    roots = [i for i, bone in enumerate(bones) if not bone[1]]
    model = {'asset': {'version': '2.0', 'generator': 'sample/models'}, 'scene': 0, 'nodes': nodes}

    if meshes:
        binds = list(rest_matrices(bones)) if is_skinned else []
        if is_skinned:
            model['skins'] = [{'name': 'bones', 'joints': list(range(len(bones))),
                               'inverseBindMatrices': out.add('f', 5126, 'MAT4', [rounded(m) for m in binds])}]
        model['materials'] = [{'name': 'paint'}]
        model['meshes'] = []
        for name, shape in meshes.items():
            joints, weights = [], []
            for each in shape.weights if is_skinned else ():
                best = sorted(each.items(), key=lambda pair: (-pair[1], pair[0]))[:4]
                total = sum(w for _, w in best)
                best += [(best[0][0], 0)] * (4 - len(best))
                joints.append([index[b] for b, _ in best])
                weights.append(rounded([w / total for _, w in best]))
            attributes = {
                'POSITION': out.add('f', 5126, 'VEC3', [rounded((-p[0], p[1], p[2])) for p in shape.places], True),
                'NORMAL': out.add('f', 5126, 'VEC3', [rounded((-n[0], n[1], n[2]), 4) for n in shape.normals])}
            if shape.colors:
                attributes['COLOR_0'] = out.add('B', 5121, 'VEC4', [linear(c) for c in shape.colors], None)
            if shape.uvs:
                attributes['TEXCOORD_0'] = out.add('f', 5126, 'VEC2', [rounded((u, 1 - v)) for u, v in shape.uvs])
                attributes['TEXCOORD_1'] = attributes['TEXCOORD_0']
            if is_skinned:
                attributes['JOINTS_0'] = out.add('B', 5121, 'VEC4', joints)
                attributes['WEIGHTS_0'] = out.add('f', 5126, 'VEC4', weights)
            triangles = [i for t in shape.triangles for i in t]
            model['meshes'].append({'name': name, 'primitives': [
                {'attributes': attributes, 'indices': out.add('H', 5123, 'SCALAR', triangles), 'material': 0}]})
            roots.append(len(nodes))
            nodes.append({'name': name, 'mesh': len(model['meshes']) - 1, **({'skin': 0} if is_skinned else {})})

    if clips:
        model['animations'] = []
    for name, loops, step, turns, places, events, *sizes in clips:
        animation = {'name': name, 'channels': [], 'samplers': [], 'extras': {'loop': loops}}
        if events:
            animation['extras']['events'] = events
        times = {}
        def channel(bone, what, kind, values):
            if all(v == values[0] for v in values):
                values = values[:1]
            if len(values) not in times:
                times[len(values)] = out.add('f', 5126, 'SCALAR', [round(i * step, 5) for i in range(len(values))], True)
            animation['samplers'].append({'input': times[len(values)], 'output': out.add('f', 5126, kind, values)})
            animation['channels'].append({'sampler': len(animation['samplers']) - 1,
                                          'target': {'node': index[bone], 'path': what}})
        for bone, values in turns.items():
            if any(value != bones[index[bone]][3] for value in values):
                channel(bone, 'rotation', 'VEC4', [rounded((q[0], -q[1], -q[2], q[3]), 4) for q in values])
        for bone, values in places.items():
            channel(bone, 'translation', 'VEC3', [rounded((-p[0], p[1], p[2])) for p in values])
        for bone, values in sizes[0].items() if sizes else ():
            channel(bone, 'scale', 'VEC3', [rounded(s) for s in values])
        model['animations'].append(animation)

    model['scenes'] = [{'nodes': roots}]
    model['accessors'], model['bufferViews'] = out.accessors, out.views
    while len(out.data) % 4:
        out.data.append(0)
    model['buffers'] = [{'byteLength': len(out.data)}]
    text = json.dumps(model, separators=(',', ':'), ensure_ascii=False).encode()
    text += b' ' * (-len(text) % 4)
    size = 12 + 8 + len(text) + 8 + len(out.data)
    with open(path, 'wb') as file:
        file.write(struct.pack('<III', 0x46546C67, 2, size))
        file.write(struct.pack('<II', len(text), 0x4E4F534A) + text)
        file.write(struct.pack('<II', len(out.data), 0x004E4942) + bytes(out.data))
