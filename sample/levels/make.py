#!/usr/bin/env python3
"""Makes the sample game's levels: the shape of the ground, its colours seen from above with north at the top, and what
grows and lies on it. What stands in the scenes comes to stand on it. Run it after a change here or in the scenes, and
commit what it writes."""
import json
import os
import random
import sys
from math import hypot, radians, tan

here = os.path.dirname(os.path.abspath(__file__))
sys.path += [os.path.join(here, '../icons'), os.path.join(here, '../models')]
from built import all_built  # noqa: E402
from draw import ball, join, line, path, rgb, save  # noqa: E402
from gltf import write  # noqa: E402
from ground import Ground, end, mound, smooth  # noqa: E402
from shapes import Shape, color  # noqa: E402
from things import Grass, all_things, bush, sheets, stone, toadstool  # noqa: E402

levels = os.path.normpath(os.path.join(here, '../content/Assets/GameRoot/Level'))
materials = levels + '/Materials'
metres, size = 200, 512


def noise(seed, cells):
    """Soft hills from 0 to 1 that repeat after so many cells."""
    dice = random.Random(seed)
    heights = [[dice.random() for _ in range(cells)] for _ in range(cells)]

    def height(x, y):
        column, row = int(x // 1), int(y // 1)
        x, y = x - column, y - row
        x, y = x * x * (3 - 2 * x), y * y * (3 - 2 * y)
        here, above = heights[row % cells], heights[(row + 1) % cells]
        low = here[column % cells] * (1 - x) + here[(column + 1) % cells] * x
        high = above[column % cells] * (1 - x) + above[(column + 1) % cells] * x
        return low * (1 - y) + high * y
    return height


def mix(a, b, share):
    return tuple(x + (y - x) * share for x, y in zip(a, b))


def paint(name, grass, layers):
    """`grass`: three tones. `layers`: (shape in metres, colour, width of its soft edge), one over the other."""
    patches, tufts = noise(name, 16), noise(name + ' tufts', 64)
    tones, layers = [rgb(tone) for tone in grass], [(shape, rgb(tone), soft) for shape, tone, soft in layers]
    pixel, rows = metres / size, []
    for row in range(size):
        row_bytes = bytearray([0])
        for column in range(size):
            x, z = (column + 0.5) * pixel - metres / 2, metres / 2 - (row + 0.5) * pixel
            across, along = 0.8 * x + 0.6 * z, 0.8 * z - 0.6 * x  # so that the tufts stand in no rows
            share = patches(x / 12.5 + 8, z / 12.5 + 8) * 0.65 + tufts(across / 3.125 + 64, along / 3.125 + 64) * 0.35
            color = mix(tones[0], tones[1], min(share * 2, 1)) if share < 0.5 else mix(tones[1], tones[2], share * 2 - 1)
            for shape, tone, soft in layers:
                cover = min(max(0.5 - shape(x, z) / soft, 0), 1)
                if cover:
                    color = mix(color, mix(tone, color, 0.12), cover)
            row_bytes += bytes(round(part * 255) for part in (*color, 1))
        rows.append(bytes(row_bytes))
    save(f'{materials}/{name}.png', (size, size, b''.join(rows)))


def grain():
    """A small picture that repeats: red is light and dark, green and blue push the edges of ways about."""
    side = 128
    octaves = [(noise(i, cells), cells / side, weight) for i, (cells, weight) in enumerate([(8, 0.2), (32, 0.35), (64, 0.45)])]
    push = [noise(name, 8) for name in 'xz']
    rows = []
    for y in range(side):
        row_bytes = bytearray([0])
        for x in range(side):
            light = sum(height(x * step, y * step) * weight for height, step, weight in octaves)
            row_bytes += bytes(round(part * 255) for part in (light, push[0](x / 16, y / 16), push[1](x / 16, y / 16), 1))
        rows.append(bytes(row_bytes))
    save(f'{materials}/Grain.png', (side, side, b''.join(rows)))


def box(x, z, width, depth, corner):
    def distance(px, pz):
        dx, dz = abs(px - x) - width / 2 + corner, abs(pz - z) - depth / 2 + corner
        return hypot(max(dx, 0), max(dz, 0)) + min(max(dx, dz), 0) - corner
    return distance


def swell(name, metres_high):
    """Low waves that keep the ground from looking ironed."""
    height = noise(name, 12)
    return lambda x, z: (height(x / 18 + 6, z / 18 + 6) - 0.5) * 2 * metres_high


greens = [color(tone) for tone in ('#4c7538', '#5f8741', '#9cc462', '#b9d47a')]  # two at the roots, two at the tips
petals = [color(tone) for tone in ('#f4e27a', '#f6f2ea', '#d8a2d8', '#ee8c72')]


def grow(what, x, z, ground, dice, grass, solid):
    y = ground.at(x, z)
    if what == 'tuft':
        for _ in range(2 + dice.randrange(5)):  # they stand together
            dx, dz = dice.gauss(0, 0.35), dice.gauss(0, 0.35)
            grass.tuft(dice, x + dx, ground.at(x + dx, z + dz), z + dz, 1 + 0.6 * dice.random(), greens[dice.randrange(2)],
                       greens[2 + dice.randrange(2)])
    elif what == 'reed':
        grass.tuft(dice, x, y, z, 2.2 + dice.random(), color('#5a7a48'), color('#b9b06a'), 4)
    elif what == 'fern':
        grass.fern(dice, x, y, z, 0.6 + 0.5 * dice.random())
    elif what == 'toadstool':
        solid.join(toadstool(dice, x, y, z, 0.35 + 0.3 * dice.random()))
    elif what == 'flower':
        tone = petals[int(dice.random() * 4)]
        for _ in range(3):
            dx, dz = dice.random() * 0.8, dice.random() * 0.8
            grass.flower(dice, x + dx, ground.at(x + dx, z + dz), z + dz, tone)
    elif what == 'bush':
        solid.join(bush(dice, x, y, z, 0.7 + 0.6 * dice.random()))
    else:
        solid.join(stone(dice, x, y, z, 0.1 + 0.3 * dice.random() ** 2))


def overgrow(west, south, side, ground, rules, dice):
    """What grows on one square, and what lies there."""
    grass, solid = Grass(), Shape()
    for what, density in rules:
        for _ in range(int(side * side * rules_most)):
            x, z = west + side * dice.random(), south + side * dice.random()
            if dice.random() * rules_most < density(x, z):
                grow(what, x, z, ground, dice, grass, solid)
    return grass.shape, solid


def strew(name, ground, rules, trees=(), others={}):
    """Writes a template with grass, flowers, bushes and stones, in squares of which a camera draws only those in sight.
    `rules`: (what, how many a square metre at a place); `others`: more meshes, each with the material of its name."""
    dice, side = random.Random(name), 25
    meshes, children = {}, []
    for row in range(8):
        for column in range(8):
            grass, solid = overgrow(column * side - 100, row * side - 100, side, ground, rules, dice)
            for kind, shape, material, more in (('Grass', grass, 'Blades', {'castsShadows': False}), ('Solid', solid, 'Paint', {})):
                if shape.places:
                    mesh = f'{kind}{row}{column}'
                    meshes[mesh] = shape
                    renderer = {'mesh': f'Assets/GameRoot/Level/Ground/{name}Growth.{mesh}.mesh',
                                'materials': [f'Assets/GameRoot/Level/Materials/{material}.mat'], **more}
                    children.append({'name': f'{kind.lower()} {row}{column}', 'MeshRenderer': renderer})
    for kind, shape in others.items():
        meshes[kind] = shape
        children.append({'name': kind, 'MeshRenderer': {'mesh': f'Assets/GameRoot/Level/Ground/{name}Growth.{kind}.mesh', 'castsShadows': False,
                                                        'materials': [f'Assets/GameRoot/Level/Materials/{kind}.mat']}})
    for x, z, kind, size, *turn in trees:
        children.append({'name': 'tree', 'like': f'Assets/GameRoot/Level/Things/{kind}.prefab', 'pos': [x, round(ground.at(x, z) - 0.1 if abs(x) < end else ground.height(x, z) - 0.5, 2), z], 'scale': size,
                         **({'rot': [0, turn[0], 0]} if turn else {})})
    write(f'{levels}/Ground/{name}Growth.glb', [], meshes, is_skinned=False)
    with open(f'{levels}/Things/{name}Growth.prefab.json', 'w') as file:
        file.write('{ "children": [\n' + ',\n'.join('    ' + json.dumps(child) for child in children) + ' ] }\n')


rules_most = 0.9  # of one kind on a square metre


def near(distance, full, none):
    """A share that falls from 1 to 0 between two distances."""
    return 1 - smooth((distance - full) / (none - full))


def things():
    write(f'{levels}/Things/Things.glb', [], all_things(), is_skinned=False)
    write(f'{levels}/Things/Town.glb', [], all_built(), is_skinned=False)


def town():
    slope = tan(radians(8))
    brook = (10 - 100 * slope, -100, 10 + 100 * slope, 100)
    west = path([(-5, 0), (-14, -3), (-30, -4), (-60, 3), (-100, 1)], 1.1)
    south = path([(0, -4), (-1, -14), (-6, -28), (-14, -44), (-18, -62), (-15, -80), (-20, -100)], 0.9)
    east = join(path([(4, 0), (16, 0.4), (24, -0.6), (36, 0)], 1.2), path([(16, 0.4), (14, 3)], 0.8))
    paint('TownGround', ('#6f9d4e', '#86b05c', '#9dbd68'), [
        (line(*brook, 3.2), '#ab9e76', 2.0), (line(*brook, 1.7), '#5d7f78', 1.2),
        (join(west, south, east), '#b0966a', 1.0), (box(0, 0, 12, 10, 3), '#b79d72', 1.2), (box(0, 0, 8, 6, 2.5), '#c3ab80', 2.5)])

    stream = line(10 - 300 * slope, -300, 10 + 300 * slope, 300, 0)
    square, inhabited, ridges = box(2, 1, 32, 24, 6), line(-50, 0, 44, 0, 30), noise('town ridges', 12)
    waves = swell('town', 0.5)
    hills = [mound(-38, -3, 17, 2.5), mound(36, 0, 18, 1.8), mound(-25, 23, 15, 2.3), mound(30, -19, 13, 2.2),
             mound(-25, -26, 14, 2.6), mound(-5, 31, 14, 2.0), mound(32, 24, 14, 2.4)]

    def height(x, z):
        water = stream(x, z)
        low = waves(x, z) * smooth(square(x, z) / 12) + sum(hill(x, z) for hill in hills)
        high = smooth(inhabited(x, z) / 30) * (8 + 8 * ridges(x / 25 + 6, z / 25 + 6))
        valley = smooth((water - 4) / 26) * smooth((min(west(x, z), south(x, z)) + 1) / 22)
        return low * smooth((water - 3) / 6) + high * valley - 0.6 * (1 - smooth((water - 0.5) / 2.6))

    # The lines near the brook run along it, and closer to each other.
    columns = [*range(-100, 0, 4), 0, 3, 5, *(6.5 + i * 0.7 for i in range(11)), 15, 17, *range(20, 100, 4), 100]
    ground = Ground(height, columns, lambda x: slope * min(1, (100 - abs(x)) / 85))
    ground.save(levels + '/Ground/Town.glb')
    ground.carry(levels + '/Map/Town/Townexport.scene.json')

    ways, paved = join(west, south, east), join(box(0, 0, 12, 10, 3), box(0, 7, 7.5, 7, 1), box(-7.5, 2, 6, 7, 1), box(16.4, 4, 7, 7, 1), box(10, 0.5, 9, 5, 1))
    bare = join(ways, paved)
    drifts, groves, dice = noise('town drifts', 16), noise('town groves', 16), random.Random('town trees')
    # Groves on the meadows and hills, but none where wolves and herbs are, or between a path and whoever looks on from the south.
    trees = []
    while len(trees) < 70:
        x, z = round(dice.uniform(-95, 85), 1), round(dice.uniform(-70, 78), 1)
        if (groves(x / 14 + 8, z / 14 + 8) > 0.52 and hypot(x, z) > 20 and stream(x, z) > 5 and bare(x, z) > 2.5 and bare(x, z + 5) > 3 and
                min(hypot(x + 6, z + 10), hypot(x + 18, z)) > 9 and all(hypot(x - a, z - b) > 3.2 for a, b, *_ in trees)):
            trees.append((x, z, dice.choice(('Tree', 'Tree', 'TallTree', 'WideTree')), round(1.1 + 0.7 * dice.random(), 1)))

    def meadow(x, z):
        return near(hypot(x, z), 30, 55) * smooth(bare(x, z) / 0.8) * smooth((stream(x, z) - 2.2) / 1.5)
    strew('Town', ground, [
        ('tuft', lambda x, z: meadow(x, z) * (0.02 + 0.26 * near(bare(x, z), 0.4, 6)) * (0.3 + 0.9 * drifts(x / 6 + 20, z / 6 + 20))),
        ('flower', lambda x, z: 0.14 * meadow(x, z) * smooth((drifts(x / 8 + 40, z / 8) - 0.55) / 0.15)),
        ('reed', lambda x, z: 0.8 * near(abs(stream(x, z) - 2.5), 0.2, 0.9) * near(abs(z), 30, 50) * smooth((abs(z - 0.5) - 3) / 1.5) * drifts(x / 3, z / 3 + 60)),
        ('stone', lambda x, z: 0.25 * near(abs(stream(x, z) - 2.7), 0.2, 1.0) * near(abs(z), 40, 60) * smooth((abs(z - 0.5) - 2.4) / 0.5) + 0.006 * meadow(x, z)),
        # More of them around the herbs, so that one finds the place again on the wide lawn.
        ('bush', lambda x, z: (0.02 + 0.08 * near(abs(hypot(x + 18, z) - 9), 0.5, 2.5)) * meadow(x, z) * smooth((bare(x, z) - 2.5) / 2))], trees)


def forest():
    way = path([(-100, -3.4), (-92, -2.9), (-84, -2.0), (-76, -0.2), (-68, 1.7), (-60, 2.9), (-52, 2.8), (-44, 1.5), (-36, -0.4),
                (-28, -2.2), (-20, -3.0), (-12, -2.5), (-4, -1.0), (4, 1.0), (12, 2.6), (20, 4.6), (28, 8.4), (35, 14.5),
                (41, 22.5), (46, 31), (50, 37)], 1.2)
    clearing = join(line(49, 38, 55, 42, 7), line(52, 43, 58, 39, 5))
    litter, earth = noise('forest litter', 16), noise('forest earth', 16)
    paint('ForestGround', ('#46683c', '#5c7f42', '#7d9a4e'), [
        (lambda x, z: 8 * (0.62 - litter(x / 7 + 32, z / 7 + 32)), '#71683f', 2.5), (lambda x, z: 8 * (0.70 - earth(x / 4 + 48, z / 4 + 48)), '#5d6a3a', 2),
        (ball(1, 0, 12), '#4f6640', 8.0), (clearing, '#857f55', 6.0), (way, '#9a8259', 1.6), (line(50, 38, 54, 42, 3), '#a08d62', 4.0)])

    inhabited, ridges, waves = join(line(-120, 0, 50, 0, 24), line(45, 20, 52, 40, 26)), noise('forest ridges', 12), swell('forest', 0.7)
    level = join(ball(52, 40, 12), ball(-94, -3, 4))
    hills = [mound(-52, 3, 17, 2.7), mound(-32, 18, 14, 2.2), mound(0, -17, 14, 2.5), mound(17, 13, 11, 1.2),
             mound(32, -12, 15, 2.6), mound(-72, -16, 13, 2.0), mound(-74, 17, 12, 1.8), mound(-6, 18, 11, 1.6)]

    def height(x, z):
        low = waves(x, z) * smooth(level(x, z) / 8) + sum(hill(x, z) for hill in hills)
        return low + smooth(inhabited(x, z) / 26) * (7 + 8 * ridges(x / 25 + 6, z / 25 + 6))

    ground = Ground(height)
    ground.save(levels + '/Ground/Forest.glb')
    ground.carry(levels + '/Map/Forest/Forestexport.scene.json')

    open_ground, drifts, dice = join(way, clearing), noise('forest drifts', 16), random.Random('forest trees')

    old_stones, fallen = ball(16, 12, 6.5), noise('forest fallen', 16)
    # Where somebody fights or reads, and what lies south of it, so that nothing stands between him and whoever looks on.
    lively = join(clearing, old_stones, box(-20, -8, 24, 24, 4), box(1.6, 3, 15, 15, 4), ball(-50, 5.6, 2), ball(-94, -3, 5))

    def sees(x, z, room):
        return all(min(way(x, z + south), lively(x, z + south)) > room for south in (0, 3, 6, 9))

    def undergrowth(x, z):
        return near(open_ground(x, z), 14, 24) * smooth(open_ground(x, z) / 0.7)

    trees = []

    def plant(count, kinds, room, allowed, smallest):
        wanted = len(trees) + count
        while len(trees) < wanted:
            x, z = round(dice.uniform(-98, 98), 1), round(dice.uniform(-62, 72), 1)
            if allowed(x, z) and all(hypot(x - a, z - b) > room for a, b, *_ in trees):
                trees.append((x, z, dice.choice(kinds), round(smallest + dice.random() * 0.8, 1), dice.randrange(360)))

    woods = ('Fir', 'Fir', 'SlimFir', 'Tree', 'TallTree', 'WideTree')
    plant(170, woods, 3.1, lambda x, z: 2.2 < open_ground(x, z) < 22 and lively(x, z) > 2.2 and clearing(x, z) > 4.5 and sees(x, z, 1.8), 1.2)
    # Deep in the wood, where nobody walks or fights, the trees stand close.
    plant(200, woods, 3.4, lambda x, z: open_ground(x, z) > 19 + 6 * dice.random(), 1.5)
    plant(16, ('Boulder', 'Log', 'Stump', 'Boulder'), 2.2, lambda x, z: 1.8 < way(x, z) < 7 and lively(x, z) > 2.5, 0.7)
    trees += [(52, 49.6, 'Cave', 1.1, 0), (44.5, 50, 'DeadTree', 1.5, 30), (61, 49, 'DeadTree', 1.8, 200), (39.5, 42, 'DeadTree', 1.3, 100), (57, 47, 'Bones', 1, 40), (47.5, 46.5, 'Bones', 0.8, 160),
              (64, 42, 'Boulder', 1.2, 70), (41, 46, 'Boulder', 1.4, 10)]
    # Beyond the edge where one comes in, too.
    for i in range(34):
        trees.append((round(-101 - 16 * dice.random(), 1), round(-26 + 1.8 * i + dice.random(), 1), dice.choice(woods), round(1.6 + dice.random(), 1), dice.randrange(360)))
    drops = [(x, ground.at(x, z) + 0.05, z) for x, z in ((dice.uniform(-13, 15), dice.uniform(-14, 14)) for _ in range(700)) if hypot(x - 1, z) < 14]
    gaps, beams = [(x, z) for x, z in ((dice.uniform(-88, 40), dice.uniform(-2, 26)) for _ in range(4000))
                   if 2.5 < open_ground(x, z) < 9 and hypot(x - 1, z) > 17 and abs(x + 52) > 12 and all(hypot(x - a, z - b) > 1.6 for a, b, *_ in trees)], []
    for x, z in gaps:
        if all(hypot(x - a, z - b) > 9 for a, _, b in beams[::3]):
            beams += [(x + dx, ground.at(x + dx, z), z + 0.5 * dx) for dx in (0, -1.1, 1.3)]
    others = {'RainRings': sheets(drops, lambda: (dice.random(), dice.random(), 0)), 'Sunbeams': sheets(beams, lambda: (dice.random(), dice.random(), 0))}
    strew('Forest', ground, [
        ('tuft', lambda x, z: undergrowth(x, z) * (0.02 + 0.24 * near(open_ground(x, z), 0.4, 6)) * (0.2 + drifts(x / 6 + 20, z / 6 + 20))),
        ('fern', lambda x, z: 0.16 * undergrowth(x, z) * smooth((open_ground(x, z) - 0.8) / 2) * smooth((drifts(x / 5 + 60, z / 5 + 20) - 0.45) / 0.2)),
        ('toadstool', lambda x, z: 0.03 * undergrowth(x, z) * smooth((open_ground(x, z) - 0.5) / 1.5) * smooth((fallen(x / 6 + 20, z / 6 + 20) - 0.5) / 0.2)),
        ('flower', lambda x, z: 0.08 * undergrowth(x, z) * smooth((drifts(x / 8 + 40, z / 8 + 40) - 0.6) / 0.12)),
        ('stone', lambda x, z: 0.03 * undergrowth(x, z) * near(open_ground(x, z), 1, 5) + 0.004 * undergrowth(x, z)),
        ('bush', lambda x, z: 0.024 * undergrowth(x, z) * smooth((open_ground(x, z) - 3) / 3) * smooth(old_stones(x, z)) + 0.01 * near(open_ground(x, z), 16, 30) * smooth((open_ground(x, z) - 12) / 3))], trees, others)


things()
town()
forest()
grain()
