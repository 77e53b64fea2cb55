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


class Model:
    def __init__(self, bones, is_skinned):
        self.out, self.bones, self.is_skinned = Writer(), bones, is_skinned
        self.index = {bone[0]: i for i, bone in enumerate(bones)}
        self.roots = [i for i, bone in enumerate(bones) if not bone[1]]
        self.skins, self.meshes, self.animations = [], [], []
        self.nodes = []
        for name, _, place, turn in bones:
            node = {'name': name, 'translation': rounded((-place[0], place[1], place[2]))}
            if turn != (0, 0, 0, 1):
                node['rotation'] = rounded((turn[0], -turn[1], -turn[2], turn[3]))
            self.nodes.append(node)
        for i, (_, parent, _, _) in enumerate(bones):
            if parent:
                self.nodes[self.index[parent]].setdefault('children', []).append(i)

    def add_skin(self):
        binds = self.out.add('f', 5126, 'MAT4', [rounded(m) for m in rest_matrices(self.bones)])
        self.skins.append({'name': 'bones', 'joints': list(range(len(self.bones))), 'inverseBindMatrices': binds})

    def hang(self, weights):
        """The four bones that move each place most, and by how much."""
        joints, shares = [], []
        for each in weights:
            best = sorted(each.items(), key=lambda pair: (-pair[1], pair[0]))[:4]
            total = sum(w for _, w in best)
            best += [(best[0][0], 0)] * (4 - len(best))
            joints.append([self.index[b] for b, _ in best])
            shares.append(rounded([w / total for _, w in best]))
        return joints, shares

    def add_mesh(self, name, shape):
        out = self.out
        attributes = {
            'POSITION': out.add('f', 5126, 'VEC3', [rounded((-p[0], p[1], p[2])) for p in shape.places], True),
            'NORMAL': out.add('f', 5126, 'VEC3', [rounded((-n[0], n[1], n[2]), 4) for n in shape.normals])}
        if shape.colors:
            attributes['COLOR_0'] = out.add('B', 5121, 'VEC4', [linear(c) for c in shape.colors], None)
        if shape.uvs:
            attributes['TEXCOORD_0'] = out.add('f', 5126, 'VEC2', [rounded((u, 1 - v)) for u, v in shape.uvs])
            attributes['TEXCOORD_1'] = attributes['TEXCOORD_0']
        if self.is_skinned:
            joints, weights = self.hang(shape.weights)
            attributes['JOINTS_0'] = out.add('B', 5121, 'VEC4', joints)
            attributes['WEIGHTS_0'] = out.add('f', 5126, 'VEC4', weights)
        triangles = out.add('H', 5123, 'SCALAR', [i for t in shape.triangles for i in t])
        self.meshes.append({'name': name, 'primitives': [{'attributes': attributes, 'indices': triangles, 'material': 0}]})
        self.roots.append(len(self.nodes))
        self.nodes.append({'name': name, 'mesh': len(self.meshes) - 1, **({'skin': 0} if self.is_skinned else {})})

    def add_clip(self, name, loops, step, turns, places, events, sizes=None):
        animation = {'name': name, 'channels': [], 'samplers': [], 'extras': {'loop': loops}}
        if events:
            animation['extras']['events'] = events
        self.animations.append(animation)
        for bone, values in turns.items():
            if any(value != self.bones[self.index[bone]][3] for value in values):
                self.add_channel(step, bone, 'rotation', 'VEC4', [rounded((q[0], -q[1], -q[2], q[3]), 4) for q in values])
        for bone, values in places.items():
            self.add_channel(step, bone, 'translation', 'VEC3', [rounded((-p[0], p[1], p[2])) for p in values])
        for bone, values in (sizes or {}).items():
            self.add_channel(step, bone, 'scale', 'VEC3', [rounded(s) for s in values])

    def add_channel(self, step, bone, what, kind, values):
        """To the latest clip. What never changes takes one value."""
        if all(v == values[0] for v in values):
            values = values[:1]
        samplers, channels = self.animations[-1]['samplers'], self.animations[-1]['channels']
        times = self.out.add('f', 5126, 'SCALAR', [round(i * step, 5) for i in range(len(values))], True)
        samplers.append({'input': times, 'output': self.out.add('f', 5126, kind, values)})
        channels.append({'sampler': len(samplers) - 1, 'target': {'node': self.index[bone], 'path': what}})

    def save(self, path):
        data = self.out.data + bytes(-len(self.out.data) % 4)
        model = {'asset': {'version': '2.0', 'generator': 'sample/models'}, 'scene': 0, 'nodes': self.nodes,
                 'skins': self.skins, 'materials': [{'name': 'paint'}] if self.meshes else [], 'meshes': self.meshes,
                 'animations': self.animations, 'scenes': [{'nodes': self.roots}], 'accessors': self.out.accessors,
                 'bufferViews': self.out.views, 'buffers': [{'byteLength': len(data)}]}
        model = {key: value for key, value in model.items() if value != []}
        text = json.dumps(model, separators=(',', ':'), ensure_ascii=False).encode()
        text += b' ' * (-len(text) % 4)
        with open(path, 'wb') as file:
            file.write(struct.pack('<III', 0x46546C67, 2, 12 + 8 + len(text) + 8 + len(data)))
            file.write(struct.pack('<II', len(text), 0x4E4F534A) + text)
            file.write(struct.pack('<II', len(data), 0x004E4942) + data)


def write(path, bones, meshes=None, clips=(), is_skinned=True):
    """bones: [(name, parent, place against the parent, rotation)]; meshes: {name: Shape};
    clips: [(name, loops, seconds a step, {bone: [rotation]}, {bone: [place]}, events[, {bone: [size]}])]."""
    model = Model(bones, is_skinned)
    if meshes and is_skinned:
        model.add_skin()
    for name, shape in (meshes or {}).items():
        model.add_mesh(name, shape)
    for clip in clips:
        model.add_clip(*clip)
    model.save(path)
