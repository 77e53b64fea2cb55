"""What stands in the levels: trees, houses, bushes and stones, and the grass that grows there."""
from math import cos, pi, sin

from shapes import Shape, add, ball, color, join, mix, tube

W = {}  # nothing here hangs on bones
bark, dark_bark = color('#8a6546'), color('#6b4c35')


def clump(centre, size, shade, light, squash=0.8):
    """Leaves: dark below, light where the sky shines on them."""
    shape = ball(centre, (size, size * squash, size), shade, W, 9, 6)
    shape.colors = [mix(shade, light, min(max(0.5 + 0.62 * n[1] + 0.12 * n[0], 0), 1)) for n in shape.normals]
    return shape


def trunk(height, width, bend=0.0):
    rings = [((bend * t * t, height * t, 0.3 * bend * t), (width * w, width * w), mix(dark_bark, bark, t), W)
             for t, w in ((0, 1.75), (0.08, 1.2), (0.3, 0.95), (0.65, 0.8), (1, 0.6))]
    return tube(rings, 7, closed=False)


def crown(clumps, shade, light):
    return join(*(clump((x, y, z), size, color(shade), color(light)) for x, y, z, size in clumps))


round_crown = [(0, 2.35, 0, 1.05), (0.75, 2.2, 0.3, 0.72), (-0.72, 2.25, 0.25, 0.75), (0.1, 2.15, -0.8, 0.7), (-0.1, 2.75, 0.45, 0.7),
               (0.35, 3.05, -0.1, 0.68), (-0.3, 3.3, 0, 0.5)]
tall_crown = [(0, 1.9, 0, 0.86), (0.45, 2.1, 0.2, 0.6), (-0.45, 2.25, -0.1, 0.62), (0, 2.75, 0.1, 0.74), (0.2, 3.35, 0, 0.6), (-0.05, 3.95, 0, 0.42)]
wide_crown = [(0, 2.5, 0, 0.95), (1.05, 2.3, 0.2, 0.72), (-1.0, 2.4, -0.1, 0.78), (0.25, 2.3, 1.0, 0.7), (-0.2, 2.35, -1.0, 0.72),
              (0.45, 2.9, -0.3, 0.66), (-0.5, 2.95, 0.3, 0.62)]


def fir(tiers, width, height, shade='#2f5f48', light='#6fa36a'):
    """Skirts of branches, each with a frayed edge that hangs; the trunk shows below."""
    parts = []
    for tier in range(tiers):
        share = tier / tiers
        low, high = 0.9 + (height - 0.9) * share, 0.9 + (height - 0.9) * min(share + 1.7 / tiers, 1)
        reach, sides = width * (1 - share) ** 0.8 + 0.12, 14
        skirt = Shape()
        for i in range(sides):
            angle = 2 * pi * (i + tier * 0.5) / sides
            out, drop = (reach, -0.16) if i % 2 else (reach * 0.72, 0.02)
            skirt.places.append((out * cos(angle), low + drop * (1 + width), out * sin(angle)))
        skirt.places += [(0, high, 0), (0, low + 0.25, 0)]
        tones = [mix(color(shade), color(light), 0.35 + 0.65 * (i % 2) * (0.6 + 0.4 * share)) for i in range(sides)]
        skirt.colors = [*tones, mix(color(shade), color(light), 0.25), mix(color(shade), (0, 0, 0), 0.35)]
        skirt.weights = [W] * (sides + 2)
        for i in range(sides):
            skirt.triangles += [(i, sides, (i + 1) % sides), (i, (i + 1) % sides, sides + 1)]
        skirt.finish()
        parts.append(skirt if skirt.normals[sides][1] > 0 else skirt.flipped())
    return join(*parts)


def dead_tree():
    """Bare since a lightning stroke."""
    grey, pale = color('#6a5f58'), color('#9a8f84')
    parts = [tube([((0.1 * t * t, 3.6 * t, 0), (0.2 * w, 0.2 * w), mix(grey, pale, t), W) for t, w in ((0, 1.8), (0.07, 1.2), (0.4, 0.9), (0.75, 0.6), (1, 0.12))], 7)]
    for low, turn, reach, rise in ((1.5, 0.4, 1.1, 0.8), (2.0, 2.6, 1.2, 1.0), (2.45, 4.4, 0.9, 0.9), (2.8, 1.5, 0.7, 0.8)):
        x, z = cos(turn), sin(turn)
        parts.append(tube([((x * reach * t, low + rise * t ** 1.6, z * reach * t), (0.1 * (1 - 0.85 * t), 0.1 * (1 - 0.85 * t)), mix(grey, pale, t), W)
                           for t in (0, 0.35, 0.7, 1)], 5, forward=(z, 0, -x)))
        parts.append(tube([((x * reach * 0.6 - z * 0.35 * t, low + rise * 0.45 + 0.5 * t, z * reach * 0.6 + x * 0.35 * t), (0.045 * (1 - 0.8 * t), 0.045 * (1 - 0.8 * t)), pale, W)
                           for t in (0, 0.5, 1)], 4, forward=(x, 0, z)))
    return join(*parts)


def log():
    """A trunk that has fallen long ago, from west to east, with moss on it and its rings to be seen."""
    wood, inner = color('#77583f'), color('#c9a878')
    rings = [((x, 0.26 + 0.03 * sin(3 * x), 0.05 * sin(2 * x)), (r, r), wood, W) for x, r in ((-1.5, 0.31), (-1.0, 0.28), (0, 0.27), (0.9, 0.25), (1.5, 0.24))]
    trunk_ = worn(tube(rings, 9, closed=False, forward=(0, 1, 0)), color('#86ad52'))
    ends = [tube([((x * 0.995, 0.26 + 0.03 * sin(3 * x), 0.05 * sin(2 * x)), (r, r), inner, W), ((x, 0.26 + 0.03 * sin(3 * x), 0.05 * sin(2 * x)), (r * 0.5, r * 0.5), color('#a8845a'), W)],
                 9, forward=(0, 1, 0)) for x, r in ((-1.5, 0.3), (1.5, 0.23))]
    branch = tube([((0.4, 0.4, 0), (0.08, 0.08), wood, W), ((0.62, 0.75, 0.18), (0.05, 0.05), inner, W)], 6)
    return join(trunk_, *ends, branch)


def stump():
    wood, inner = color('#7a5a42'), color('#d0ae7c')
    rings = [((0, y, 0), (r, r), tone, W) for y, r, tone in ((-0.1, 0.52, wood), (0.08, 0.38, wood), (0.42, 0.32, wood), (0.45, 0.3, inner), (0.45, 0.2, color('#b08c5e')), (0.45, 0.1, inner))]
    return join(tube(rings, 10), *(ball((0.36 * cos(a), 0.16 + 0.1 * i, 0.36 * sin(a)), (0.13, 0.045, 0.13), color('#e0a050'), W, 8, 4) for i, a in enumerate((0.5, 1.0, 4.4))))


def boulder():
    """As high as a man's chest, with moss on top."""
    grey = color('#85837f')
    parts = [ball(at, size, grey, W, 8, 5, 0.75) for at, size in (((0, 0.35, 0), (0.95, 0.8, 0.75)), ((0.75, 0.15, 0.25), (0.55, 0.45, 0.5)), ((-0.7, 0.1, -0.25), (0.45, 0.35, 0.45)))]
    return worn(join(*parts), color('#7fa552'))


def cave():
    """Where the old wolf sleeps: a heap of rocks with a dark mouth to the south."""
    grey, dark = color('#6f6d70'), color('#17161c')
    rocks = [((-2.3, 0.8, 0.2), (1.5, 1.9, 1.5)), ((2.3, 0.7, 0.3), (1.6, 1.7, 1.5)), ((0, 2.9, 0.7), (2.5, 1.0, 1.7)), ((-1.5, 2.2, 0.9), (1.5, 1.5, 1.5)), ((1.7, 2.3, 1.0), (1.5, 1.4, 1.5)),
             ((0, 1.6, 2.4), (2.9, 2.5, 1.6)), ((-3.7, 0.3, -0.2), (0.9, 0.9, 0.9)), ((3.8, 0.2, -0.3), (0.9, 0.8, 0.8)), ((0.7, 3.9, 1.5), (1.2, 0.9, 1.1))]
    mouth = ball((0, 0.75, 0.75), (1.25, 1.45, 0.3), dark, W, 12, 8)
    return join(worn(join(*(ball(at, size, mix(grey, color('#8d8883'), i % 3 / 2), W, 9, 6, 0.72) for i, (at, size) in enumerate(rocks))), color('#6f9450')), mouth)


def bones():
    """What the wolves have left: ribs, a skull and a few others."""
    white = color('#e6dfcb')
    parts = []
    for i in range(5):
        for way in (-1, 1):
            parts.append(tube([((-0.4 + 0.2 * i, 0.03 + 0.42 * sin(t * pi / 2), way * 0.24 * (1.15 - t * t)), (0.028, 0.028), white, W) for t in (0, 0.3, 0.6, 0.85, 1)], 5, forward=(1, 0, 0)))
    parts += [tube([((-0.6, 0.44, 0), (0.04, 0.04), white, W), ((0.6, 0.42, 0), (0.04, 0.04), white, W)], 6, forward=(0, 1, 0)),
              ball((0.92, 0.14, 0.1), (0.2, 0.15, 0.14), white, W, 9, 6), ball((1.12, 0.09, 0.12), (0.14, 0.08, 0.08), white, W, 8, 5),
              *(ball((1.02, 0.18, 0.1 + dz), (0.04, 0.045, 0.035), color('#3a3436'), W, 6, 4) for dz in (-0.1, 0.1)),
              tube([((-0.9, 0.05, 0.5), (0.035, 0.035), white, W), ((-0.4, 0.05, 0.8), (0.035, 0.035), white, W)], 5), ball((-0.9, 0.05, 0.5), (0.06, 0.05, 0.06), white, W, 6, 4),
              ball((-0.4, 0.05, 0.8), (0.06, 0.05, 0.06), white, W, 6, 4)]
    return join(*parts)


def block(centre, size, tone, top=None):
    """A box with hard edges; its upper side may have another colour."""
    shape = Shape()
    for axis in range(3):
        for side in (-1, 1):
            corners = []
            for a, b in ((-1, -1), (1, -1), (1, 1), (-1, 1)):
                way = [0, 0, 0]
                way[axis], way[(axis + 1) % 3], way[(axis + 2) % 3] = side, a, b
                corners.append(tuple(c + w * s / 2 for c, w, s in zip(centre, way, size)))
            first = len(shape.places)
            shape.places += corners
            shape.colors += [top if top and axis == 1 and side == 1 else tone] * 4
            shape.weights += [W] * 4
            order = (0, 1, 2), (0, 2, 3)
            shape.triangles += [tuple(first + i for i in (t if side < 0 else reversed(t))) for t in order]
    shape.finish()
    seen = sum(sum(n * (p - c) for n, p, c in zip(normal, place, centre)) for normal, place in zip(shape.normals, shape.places))
    return shape if seen >= 0 else shape.flipped()


def turned(shape, degrees, around):
    """About the axis from west to east."""
    s, c = sin(degrees * pi / 180), cos(degrees * pi / 180)

    def turn(place):
        y, z = place[1] - around[1], place[2] - around[2]
        return (place[0], around[1] + y * c - z * s, around[2] + y * s + z * c)
    return shape.moved(turn)


def house():
    """Four metres wide, with its door to the south; the roof is a mesh of its own."""
    plaster, beam, stone, glow, shutter = (color(tone) for tone in ('#efe4cc', '#6e4c34', '#a09b90', '#ffe2a0', '#5f8a7a'))
    parts = [block((0, 0.2, 0), (4.4, 0.4, 3.6), stone, color('#b8b2a4')), block((0, 1.5, 0), (4, 2.2, 3.2), plaster)]
    gable = Shape()
    for x in (-2.0, 2.0):
        first = len(gable.places)
        gable.places += [(x, 2.6, -1.6), (x, 2.6, 1.6), (x, 4.15, 0)]
        gable.colors += [plaster] * 3
        gable.weights += [W] * 3
        gable.triangles.append((first, first + 1, first + 2) if x < 0 else (first, first + 2, first + 1))
    gable.finish()
    parts.append(gable if gable.normals[0][0] < 0 else gable.flipped())
    for x in (-1.98, 1.98):  # corner posts, and beams along the walls
        parts += [block((x, 1.5, z), (0.2, 2.24, 0.2), beam) for z in (-1.58, 1.58)]
        parts += [block((x, y, 0), (0.14, 0.16, 3.2), beam) for y in (0.48, 2.56)]
        parts += [block((x, 3.3, 0), (0.14, 1.5, 0.16), beam)]
        out = 1 if x > 0 else -1
        parts += [turned(block((x, 1.5, z), (0.1, 2.3, 0.13), beam), lean, (x, 1.5, z)) for z, lean in ((-1.0, 24), (1.0, -24))]
        parts += [block((x + 0.03 * out, 1.62, 0), (0.1, 0.84, 0.78), beam), block((x + 0.06 * out, 1.62, 0), (0.1, 0.66, 0.6), glow),
                  block((x + 0.08 * out, 1.62, 0), (0.1, 0.06, 0.6), beam), block((x + 0.08 * out, 1.62, 0), (0.1, 0.66, 0.06), beam)]
        parts += [block((x + 0.09 * out, 1.62, z), (0.07, 0.84, 0.3), shutter) for z in (-0.55, 0.55)]
        parts.append(block((x + 0.13 * out, 1.12, 0), (0.2, 0.14, 0.86), color('#7d5a3c'), color('#7fae5a')))
    for z, way in ((-1.62, -1), (1.62, 1)):
        parts += [block((0, y, z - 0.02 * way), (4, 0.16, 0.12), beam) for y in (0.48, 2.56)]
        parts += [block((x, 1.5, z - 0.02 * way), (0.14, 2.1, 0.1), beam) for x in ((-0.72, 0.72) if way < 0 else (-0.66, 0.66))]
        for x in (-1.32, 1.32):
            parts += [block((x, 1.62, z), (0.78, 0.84, 0.1), beam), block((x, 1.62, z + 0.03 * way), (0.6, 0.66, 0.1), glow),
                      block((x, 1.62, z + 0.05 * way), (0.06, 0.66, 0.1), beam), block((x, 1.62, z + 0.05 * way), (0.6, 0.06, 0.1), beam),
                      block((x, 1.12, z + 0.1 * way), (0.86, 0.14, 0.2), color('#7d5a3c'), color('#7fae5a'))]
    parts += [block((0, 1.2, -1.64), (1.06, 1.7, 0.1), beam), block((0, 1.18, -1.67), (0.86, 1.58, 0.1), color('#8c6240')),
              block((0.3, 1.15, -1.73), (0.08, 0.08, 0.06), color('#e6b450')), block((0, 0.0, -2.1), (1.3, 0.05, 0.6), stone, color("#b8b2a4")),
              block((1.1, 4.1, 0.75), (0.55, 1.7, 0.55), color('#93897c')), block((1.1, 4.98, 0.75), (0.68, 0.14, 0.68), color('#7c7469'))]
    return join(*parts)


def roof():
    """White, for the material to colour: rows of tiles from the ridge down to the eaves."""
    parts = []
    for way in (-1, 1):
        for row in range(6):
            tone = mix((0.80, 0.80, 0.80), (1, 1, 1), (row % 2) * 0.8 + 0.1 * (row / 6))
            tile = block((0, 0, 0), (4.9, 0.13, 0.56), tone)
            tile = turned(tile, 41 * way + 4 * way, (0, 0, 0))
            out = 0.18 + row * 0.355
            parts.append(tile.moved(lambda p, out=out, way=way: add(p, (0, 4.36 - out * 0.97, way * out))))
    parts.append(block((0, 4.4, 0), (5.0, 0.16, 0.26), (0.7, 0.7, 0.7)))
    return join(*parts)


def spun(shape, angle):
    """About the axis that points up."""
    s, c = sin(angle), cos(angle)
    return shape.moved(lambda p: (p[0] * c + p[2] * s, p[1], p[2] * c - p[0] * s))


def fence():
    """Two metres from west to east."""
    wood = color('#9a7350')
    posts = [block((x, 0.42, 0), (0.12, 1.0, 0.12), color('#7d5a3c'), wood) for x in (-0.98, 0)]
    return join(*posts, *(block((0, y, 0.05), (2.0, 0.11, 0.05), wood) for y in (0.42, 0.74)))


def worn(shape, moss=color('#7ea35a')):
    """Old stone: dark below, moss on top."""
    shape.colors = [mix(tone, moss, min(max(n[1] * 1.7 - 0.9, 0), 1)) for tone, n in zip(shape.colors, shape.normals)]
    return shape.shaded(0, 2.6, 0.78, 1.05)


def runes(x, y, z, rows):
    """Signs that glow."""
    glow = color('#8ff0f0')
    strokes = ((0, 0.09, 0.05, 0.03), (-0.03, 0, 0.03, 0.2), (0.05, -0.05, 0.12, 0.03), (0.02, -0.12, 0.03, 0.08))
    return join(*(block((x + dx * way, y - 0.34 * row + dy, z), (wide, high, 0.03), glow)
                  for row in range(rows) for way in (-1, 1)[row % 2:row % 2 + 1] for dx, dy, wide, high in strokes))


def standing_stone():
    """Taller than a man, and never quite upright."""
    grey = color('#8d8a86')
    rings = [((0.05 * y, y, 0.03 * sin(3 * y)), (0.48 - 0.09 * y + 0.03 * sin(5 * y), 0.26 - 0.03 * y), grey, W) for y in (-0.4, 0.1, 0.7, 1.3, 1.9, 2.3)]
    return join(worn(tube(rings, 7, forward=(0, 0, 1))), runes(0.06, 1.5, -0.24, 2))


def stele():
    grey, pale = color('#9a968f'), color('#b3aea2')
    parts = [block((0, 0.12, 0), (1.9, 0.28, 1.2), grey, pale), block((0, 0.36, 0), (1.5, 0.24, 0.85), grey, pale), block((0, 1.4, 0), (1.06, 1.9, 0.34), grey),
             block((0, 2.36, 0), (1.3, 0.16, 0.46), pale), ball((0, 2.42, 0), (0.55, 0.34, 0.2), grey, W, 14, 8, 0.9)]
    eye = ball((0, 2.55, 0.17), (0.13, 0.13, 0.06), color('#8ff0f0'), W, 10, 6)
    return join(worn(join(*parts)), *(runes(x, 1.95, 0.175, 4) for x in (-0.3, 0, 0.3)), eye)


def bush(dice, x, y, z, size):
    shade, light = (color('#3f7040'), color('#8db860')) if dice.random() < 0.7 else (color('#4a6f3a'), color('#a9bf62'))
    return join(*(clump((x + dx * size, y + up * size, z + dz * size), r * size, shade, light, 0.85)
                  for dx, up, dz, r in ((0, 0.38, 0, 0.5), (0.42, 0.25, 0.1, 0.34), (-0.36, 0.27, 0.2, 0.36))))


def stone(dice, x, y, z, size):
    grey = mix(color('#8f8c84'), color('#b3aea2'), dice.random())
    long, turn = 0.7 + 0.5 * dice.random(), dice.random() * pi
    shape = ball((0, 0, 0), (size * long, size * 0.55, size), grey, W, 6, 4, 0.8)
    shape.colors = [mix(mix(grey, (0, 0, 0), 0.25), grey, min(max(0.6 + 0.6 * n[1], 0), 1)) for n in shape.normals]
    return shape.moved(lambda p: (x + p[0] * cos(turn) - p[2] * sin(turn), y + p[1] + size * 0.12, z + p[0] * sin(turn) + p[2] * cos(turn)))


def toadstool(dice, x, y, z, size):
    tone = color(('#c9543f', '#d98a4a', '#e8d2a8')[dice.randrange(3)])
    parts = []
    for _ in range(2 + dice.randrange(3)):
        dx, dz, high = dice.gauss(0, 0.16), dice.gauss(0, 0.16), size * (0.5 + 0.6 * dice.random())
        parts += [tube([((x + dx, y - 0.05, z + dz), (0.12 * high, 0.12 * high), color('#efe6cf'), W), ((x + dx, y + 0.75 * high, z + dz), (0.09 * high, 0.09 * high), color('#d8ccb0'), W)], 5, closed=False),
                  ball((x + dx, y + 0.75 * high, z + dz), (0.42 * high, 0.3 * high, 0.42 * high), tone, W, 8, 5, change=lambda way, p, low=y + 0.72 * high: (p[0], max(p[1], low), p[2]))]
    return join(*parts)


class Grass:
    """Blades, reeds and flowers for a shader that wants no normals: how high a corner stands over the ground is in its
    picture's first coordinate."""

    def __init__(self):
        self.shape = Shape()

    def blade(self, x, y, z, width, height, turn, lean, root, tip):
        shape, first = self.shape, len(self.shape.places)
        dx, dz = cos(turn) * width / 2, sin(turn) * width / 2
        shape.places += [(x - dx, y - 0.03, z - dz), (x + dx, y - 0.03, z + dz), (x - sin(turn) * lean, y + height, z + cos(turn) * lean)]
        shape.colors += [root, root, tip]
        shape.uvs += [(0, 1), (0, 1), (height, 1)]
        shape.triangles.append((first, first + 1, first + 2))

    def tuft(self, dice, x, y, z, size, root, tip, blades=3):
        for i in range(blades):
            turn = dice.random() * 2 * pi
            self.blade(x + 0.09 * size * cos(turn), y, z + 0.09 * size * sin(turn), 0.13 * size, (0.22 + 0.18 * dice.random()) * size, turn,
                       0.14 * size * (dice.random() - 0.5), root, mix(tip, root, 0.3 * dice.random()))

    def fern(self, dice, x, y, z, size):
        """Fronds that bow outwards, each a row of leaflets that gets narrow."""
        shape, turn = self.shape, dice.random() * pi
        shade, light = color('#3f7a44'), mix(color('#7fb85a'), color('#a9c85a'), dice.random())
        for frond in range(6):
            angle, reach = turn + frond * pi / 3 + 0.3 * dice.random(), size * (0.8 + 0.4 * dice.random())
            side, first = (-sin(angle), cos(angle)), len(shape.places)
            for step, (out, up, wide) in enumerate(((0, 0, 0.03), (0.3, 0.42, 0.17), (0.65, 0.55, 0.15), (1, 0.4, 0.01))):
                for way in (-1, 1):
                    shape.places.append((x + reach * (out * cos(angle) + way * wide * side[0]), y + reach * up * (1 - 0.12 * abs(way * wide)), z + reach * (out * sin(angle) + way * wide * side[1])))
                    shape.colors.append(mix(shade, light, step / 3))
                    shape.uvs.append((reach * up * 0.6, 1))
            shape.triangles += [(first + a, first + b, first + c) for a, b, c in ((0, 2, 1), (1, 2, 3), (2, 4, 3), (3, 4, 5), (4, 6, 5), (5, 6, 7))]

    def flower(self, dice, x, y, z, tone):
        height, size, turn = 0.20 + 0.12 * dice.random(), 0.075 + 0.03 * dice.random(), dice.random() * pi
        self.blade(x, y, z, 0.03, height, turn, 0, color('#5c8a46'), color('#7fae5a'))
        shape, first = self.shape, len(self.shape.places)
        shape.places += [(x + size * cos(turn + i * pi / 2), y + height + 0.02 * (i % 2), z + size * sin(turn + i * pi / 2)) for i in range(4)]
        shape.colors += [tone, mix(tone, (1, 1, 1), 0.35)] * 2
        shape.uvs += [(height, 1)] * 4
        shape.triangles += [(first, first + 1, first + 2), (first, first + 2, first + 3)]


def sheets(places, tone):
    """Sheets for shaders that lay them out: all four corners are in one place, and their picture's corners tell them apart.
    `tone` gives what else the shader wants to know of each, as a colour."""
    shape = Shape()
    for place in places:
        first, told = len(shape.places), tone()
        shape.places += [place] * 4
        shape.colors += [told] * 4
        shape.uvs += [(0, 0), (1, 0), (1, 1), (0, 1)]
        shape.triangles += [(first, first + 1, first + 2), (first, first + 2, first + 3)]
    return shape


def all_things():
    greens = ('#3f7343', '#93bf62')
    return {'Trunk': trunk(2.2, 0.16), 'TallTrunk': trunk(2.0, 0.14, 0.06), 'WideTrunk': trunk(2.3, 0.19, -0.1),
            'RoundCrown': crown(round_crown, *greens), 'TallCrown': crown(tall_crown, '#376a48', '#7fb066'),
            'WideCrown': crown(wide_crown, '#4b7a3d', '#a8c765'), 'BlossomCrown': crown(round_crown, '#c9728e', '#fbd3dc'),
            'FirCrown': fir(6, 1.25, 5.2), 'SlimFirCrown': fir(5, 0.9, 4.2, '#35694a', '#83b06a'), 'DeadTree': dead_tree(), 'Log': log(), 'Stump': stump(),
            'Boulder': boulder(), 'Cave': cave(), 'Bones': bones(), 'House': house(), 'Roof': roof(), 'Fence': fence(), 'StandingStone': standing_stone(), 'Stele': stele()}
