"""What people have built in the town, besides their houses."""
from math import pi
from random import Random

from shapes import add, ball, color, join, mix, tube
from things import W, block, spun, turned


def bridge():
    """Over seven metres of brook from west to east, with its middle at the origin and its deck at 0: the deck is a mesh of its
    own, since it is ground to stand on."""
    dice, grey = Random('bridge'), color('#a8a294')
    deck, walls = [], []
    for row in range(15):
        for i in range(4):
            tone = mix(grey, color('#c9c0ac') if dice.random() < 0.6 else color('#8f8a80'), 0.6 * dice.random())
            deck.append(block((-3.5 + row * 0.5, -0.1, -1.28 + i * 0.82 + (0.12 if row % 2 else 0)), (0.47, 0.2, 0.79), tone))
    deck.append(block((0, -0.14, 0), (7.4, 0.2, 3.3), color('#7b766c')))
    for z in (-1.75, 1.75):
        for i in range(13):  # an arch of stones that carries the wall
            x = -3.3 + i * 0.55
            tone = mix(grey, color('#8f8a80'), dice.random())
            low = -0.95 + 0.75 * max(1 - (x / 3.3) ** 2, 0) ** 0.5
            walls.append(block((x, (low + 0.42) / 2, z), (0.53, 0.42 - low, 0.3), tone))
            walls.append(block((x, 0.49, z), (0.54, 0.12, 0.4), mix(tone, (1, 1, 1), 0.25)))
        for x in (-3.75, 3.75):
            walls += [block((x, 0.1, z), (0.46, 1.3, 0.46), grey), block((x, 0.8, z), (0.58, 0.14, 0.58), color('#c9c3b4')),
                      ball((x, 0.98, z), (0.17, 0.17, 0.17), color('#c9c3b4'), W, 10, 6)]
    return join(*deck), join(*walls)


def well():
    dice, wood = Random('well'), color('#7d5a3c')
    parts = []
    for row in range(3):
        for i in range(12):
            a = (i + row % 2 / 2) * pi / 6
            tone = mix(color('#8f8a80'), color('#b8b2a4'), dice.random())
            parts.append(spun(block((0, 0.12 + row * 0.24, 0.72), (0.36, 0.23, 0.24), tone), a))
    parts.append(tube([((0, 0.5, 0), (0.64, 0.64), color('#3f7d90'), W), ((0, 0.52, 0), (0.64, 0.64), color('#3f7d90'), W)], 12))
    parts += [block((x, 1.1, 0), (0.12, 2.2, 0.12), wood) for x in (-0.78, 0.78)]
    parts += [tube([((-0.95, 1.5, 0), (0.06, 0.06), wood, W), ((0.95, 1.5, 0), (0.06, 0.06), wood, W)], 8, forward=(0, 1, 0)),
              tube([((0.1, 1.5, 0), (0.012, 0.012), color('#d8c9a0'), W), ((0.1, 1.02, 0), (0.012, 0.012), color('#d8c9a0'), W)], 5),
              tube([((0.1, 0.78, 0), (0.12, 0.12), wood, W), ((0.1, 1.02, 0), (0.15, 0.15), color('#9a7350'), W)], 9)]
    for way in (-1, 1):
        for row in range(3):
            tile = turned(block((0, 0, 0), (2.1, 0.07, 0.36), mix(color('#8c4a3c'), color('#b0604a'), row % 2)), 38 * way, (0, 0, 0))
            parts.append(tile.moved(lambda p, row=row, way=way: add(p, (0, 2.42 - row * 0.2, way * (0.14 + row * 0.25)))))
    return join(*parts)


def stall():
    """A merchant's table below an awning; he stands behind it, to the north."""
    dice, wood, dark = Random('stall'), color('#9a7350'), color('#6e4c34')
    parts = [block((0, 0.86, 0), (2.5, 0.1, 0.9), wood), block((0, 0.44, -0.36), (2.4, 0.78, 0.08), color('#b48a60')),
             *(block((x, 0.44, -0.41), (0.1, 0.8, 0.06), dark) for x in (-1.15, 0, 1.15)),
             *(block((x, 1.15, z), (0.09, 2.3 + 0.3 * (z > 0), 0.09), dark) for x in (-1.2, 1.2) for z in (-0.4, 0.7))]
    for i in range(8):
        cloth = turned(block((0, 0, 0), (0.34, 0.05, 1.6), color('#c8503f') if i % 2 else color('#f4e8cf')), -13, (0, 0, 0))
        parts.append(cloth.moved(lambda p, i=i: add(p, (-1.19 + i * 0.34, 2.42, 0.08))))
        parts.append(block((-1.19 + i * 0.34, 2.13, -0.71), (0.34, 0.22, 0.04), color('#c8503f') if i % 2 else color('#f4e8cf')))
    for x, tone in ((-0.85, '#d8483c'), (-0.3, '#e8b23c'), (0.25, '#7fae4a')):  # fruit in boxes
        parts.append(block((x, 0.97, -0.05), (0.46, 0.14, 0.6), dark))
        parts += [ball((x - 0.13 + 0.13 * (i % 3), 1.05, -0.25 + 0.14 * (i // 3)), (0.075, 0.075, 0.075), mix(color(tone), (1, 1, 1), 0.2 * dice.random()), W, 7, 5) for i in range(12)]
    for x, tone in ((0.72, '#c0405a'), (0.92, '#4a8fc0'), (1.1, '#5fae6a')):
        parts.append(tube([((x, 0.91, 0), (0.06, 0.06), color(tone), W), ((x, 1.05, 0), (0.07, 0.07), color(tone), W), ((x, 1.1, 0), (0.025, 0.025), color('#dfe8ea'), W),
                           ((x, 1.2, 0), (0.03, 0.03), color('#b08450'), W)], 8))
    return join(*parts)


def barrel():
    wood, iron = color('#94693f'), color('#5b5a5e')
    rings = [((0, y, 0), (r, r), tone, W) for y, r, tone in
             ((0, 0.27, wood), (0.14, 0.32, wood), (0.15, 0.335, iron), (0.22, 0.345, iron), (0.23, 0.335, wood), (0.45, 0.355, wood), (0.67, 0.335, wood),
              (0.68, 0.345, iron), (0.75, 0.335, iron), (0.76, 0.32, wood), (0.9, 0.28, wood), (0.9, 0.24, color('#6e4c34')), (0.86, 0.23, color('#b48a60')))]
    return tube(rings, 12)


def crate():
    wood, dark = color('#b48a5c'), color('#8a6242')
    edges = [block((x, y, z), size, dark) for a in (-0.33, 0.33) for b in (-0.33, 0.33)
             for x, y, z, size in ((a, 0.36, b, (0.1, 0.74, 0.1)), (0, 0.36 + a, b, (0.74, 0.1, 0.1)), (a, 0.36 + b, 0, (0.1, 0.1, 0.74)))]
    return join(block((0, 0.36, 0), (0.66, 0.66, 0.66), wood), *edges)


def gate():
    """Whoever walks through comes to another level: posts on stones carry a roof of shingles and a sign."""
    wood, dark, stone = color('#8a5f3f'), color('#5f4230'), color('#a09b90')
    parts = []
    for s in (-1, 1):
        x = 1.8 * s
        parts += [block((x, 0.1, 0), (0.7, 0.9, 0.7), stone, color('#b8b2a4')), block((x, 1.8, 0), (0.32, 3, 0.32), wood),
                  spun(turned(block((0, 0, 0), (0.14, 1.1, 0.14), dark), 45 * s, (0, 0, 0)), pi / 2).moved(lambda p, s=s: add(p, (1.42 * s, 2.75, 0)))]
    parts += [block((0, 3.1, 0), (4.7, 0.26, 0.3), wood), block((0, 3.5, 0), (4.2, 0.16, 0.22), dark), *(block((x, 3.3, 0), (0.16, 0.5, 0.16), dark) for x in (-1.8, -0.6, 0.6, 1.8)),
              *(block((x, 2.82, 0), (0.04, 0.36, 0.04), dark) for x in (-0.6, 0.6)), block((0, 2.45, 0), (1.7, 0.5, 0.1), color('#b48a60')),
              *(block((0, y, 0), (1.8, 0.06, 0.14), dark) for y in (2.2, 2.7))]
    for way in (-1, 1):
        for row in range(3):
            tile = turned(block((0, 0, 0), (5.0 - 0.1 * row, 0.09, 0.4), mix(color('#8c3f35'), color('#b5523f'), row % 2)), 32 * way, (0, 0, 0))
            parts.append(tile.moved(lambda p, row=row, way=way: add(p, (0, 3.86 - row * 0.18, way * (0.14 + row * 0.29)))))
    for x, size in ((-0.45, 0.8), (0, 1), (0.45, 0.8)):  # firs on both sides of the sign
        parts += [tube([((x, 2.27 + up * size, 0), (0.16 * size, 0.07), color('#4f8a54'), W), ((x, 2.27 + (up + 0.2) * size, 0), (0.01, 0.06), color('#7fae5a'), W)], 4)
                  for up in (0, 0.1, 0.2)]
    return join(*parts)


def lantern():
    """A post with an arm; its light hangs at (0.42, 1.9, 0)."""
    wood, iron = color('#7d5a3c'), color('#4a4548')
    parts = [block((0, 0.08, 0), (0.34, 0.3, 0.34), color('#a09b90')), block((0, 1.2, 0), (0.13, 2.4, 0.13), wood), block((0, 2.42, 0), (0.19, 0.08, 0.19), iron),
             block((0.24, 2.24, 0), (0.56, 0.08, 0.08), wood), block((0.42, 2.16, 0), (0.02, 0.12, 0.02), iron),
             tube([((0.42, 2.02, 0), (0.17, 0.17), iron, W), ((0.42, 2.11, 0), (0.04, 0.04), iron, W)], 6),
             tube([((0.42, 1.72, 0), (0.10, 0.10), iron, W), ((0.42, 1.76, 0), (0.13, 0.13), iron, W)], 6)]
    return join(*parts)


def all_built():
    deck, walls = bridge()
    return {'BridgeDeck': deck, 'BridgeWalls': walls, 'Well': well(), 'Stall': stall(), 'Barrel': barrel(), 'Crate': crate(), 'Gate': gate(), 'Lantern': lantern()}
