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

    def flower(self, dice, x, y, z, tone):
        height, size, turn = 0.20 + 0.12 * dice.random(), 0.075 + 0.03 * dice.random(), dice.random() * pi
        self.blade(x, y, z, 0.03, height, turn, 0, color('#5c8a46'), color('#7fae5a'))
        shape, first = self.shape, len(self.shape.places)
        shape.places += [(x + size * cos(turn + i * pi / 2), y + height + 0.02 * (i % 2), z + size * sin(turn + i * pi / 2)) for i in range(4)]
        shape.colors += [tone, mix(tone, (1, 1, 1), 0.35)] * 2
        shape.uvs += [(height, 1)] * 4
        shape.triangles += [(first, first + 1, first + 2), (first, first + 2, first + 3)]


def all_things():
    greens = ('#3f7343', '#93bf62')
    return {'Trunk': trunk(2.2, 0.16), 'TallTrunk': trunk(2.0, 0.14, 0.06), 'WideTrunk': trunk(2.3, 0.19, -0.1),
            'RoundCrown': crown(round_crown, *greens), 'TallCrown': crown(tall_crown, '#376a48', '#7fb066'),
            'WideCrown': crown(wide_crown, '#4b7a3d', '#a8c765'), 'BlossomCrown': crown(round_crown, '#c9728e', '#fbd3dc'),
            'House': house(), 'Roof': roof(), 'Fence': fence(), 'StandingStone': standing_stone(), 'Stele': stele()}
