"""What is held in a hand: the grip in the middle, the blade up, its edge forward."""
from math import cos, pi, sin

from shapes import Shape, ball, color, join, mix, tube

steel, bright, gold, leather = color('#c3ccd8'), color('#eef3f8'), color('#e6b450'), color('#6d4636')
W = {'root': 1}


def grip(tone, length=0.13, pommel=gold):
    rings = [((0, y, 0), (r, r), tone if i % 2 else mix(tone, (0, 0, 0), 0.2), W)
             for i, (y, r) in enumerate((-length / 2 + length * k / 6, 0.014 if k % 2 else 0.0155) for k in range(7))]
    return join(tube(rings, 8), ball((0, -length / 2 - 0.012, 0), (0.020, 0.020, 0.020), pommel, W, 8, 6))


def blade(length, width, tone, edge, start=0.085, bend=0.0, wide_at=0.75):
    """A flat rhombus that narrows to its point."""
    rows = 8
    shape = Shape()
    for i in range(rows + 1):
        t = i / rows
        w = width * (1 if t < wide_at else max((1 - t) / (1 - wide_at), 0) ** 0.7) * (0.88 + 0.18 * sin(pi * t))
        z = bend * t * t
        y = start + length * t
        for dx, dz in ((0, w), (0.010 * (1 - t * 0.6), 0), (0, -w), (-0.010 * (1 - t * 0.6), 0)):
            shape.places.append((dx, y, z + dz))
            shape.colors.append(edge if dx == 0 else tone)
            shape.weights.append(W)
    for i in range(rows):
        for s in range(4):
            a, b = i * 4 + s, i * 4 + (s + 1) % 4
            shape.triangles += [(a, b, a + 4), (b, b + 4, a + 4)]
    # Hard edges: every triangle has its own corners.
    flat = Shape()
    for t in shape.triangles:
        for i in t:
            flat.places.append(shape.places[i])
            flat.colors.append(shape.colors[i])
            flat.weights.append(W)
        flat.triangles.append(tuple(range(len(flat.places) - 3, len(flat.places))))
    flat.finish()
    outside = sum(n[0] * p[0] for n, p in zip(flat.normals, flat.places))
    return flat if outside >= 0 else flat.flipped()


def guard(tone, reach, up=0.078):
    return tube([((0, up, -reach), (0.008, 0.008), tone, W), ((0, up + 0.006, -reach * 0.9), (0.015, 0.015), tone, W), ((0, up - 0.006, 0), (0.020, 0.018), tone, W),
                 ((0, up + 0.006, reach * 0.9), (0.015, 0.015), tone, W), ((0, up, reach), (0.008, 0.008), tone, W)], 8, forward=(0, 1, 0))


def short_sword():
    return join(grip(leather), guard(gold, 0.075), blade(0.46, 0.030, steel, bright))


def tide_sword():
    sea, foam = color('#4fa9c8'), color('#d9f6f4')
    wave = [ball((0, 0.095, s * 0.055), (0.016, 0.030, 0.030), sea, W, 8, 6) for s in (-1, 1)]
    return join(grip(color('#2f4f78'), 0.15, foam), guard(foam, 0.095), *wave, blade(0.62, 0.040, sea, foam, bend=0.05, wide_at=0.62),
                ball((0, 0.085, 0), (0.024, 0.024, 0.024), color('#ffd75e'), W, 8, 6))


def claws():
    """Worn over the knuckles; here the fingers point down."""
    dark, red = color('#3b3446'), color('#b8344a')
    parts = [ball((0, 0.010, 0.004), (0.045, 0.040, 0.055), dark, W, 12, 8, 0.8), ball((0, 0.014, 0.048), (0.016, 0.016, 0.012), red, W, 8, 4)]
    for z in (-0.034, 0.0, 0.034):
        parts.append(tube([((0.012, 0.020, z), (0.011, 0.011), steel, W), ((0.024, 0.090, z * 1.15), (0.010, 0.012), steel, W), ((0.018, 0.155, z * 1.25), (0.007, 0.009), bright, W),
                           ((-0.006, 0.215, z * 1.3), (0.001, 0.001), bright, W)], 6))
    return join(*parts)


def staff():
    wood, leaf, gem = color('#8a6243'), color('#7fb069'), color('#9be8c8')
    parts = [tube([((0.01 * sin(y * 9), y, 0.01 * cos(y * 7)), (0.014, 0.014), wood, W) for y in (-0.55, -0.3, -0.05, 0.2, 0.45, 0.62)], 8)]
    for s in (-1, 1):
        parts.append(tube([((0, 0.60, 0), (0.013, 0.013), wood, W), ((s * 0.065, 0.68, 0), (0.011, 0.011), wood, W), ((s * 0.060, 0.78, 0), (0.008, 0.008), wood, W), ((s * 0.015, 0.83, 0), (0.002, 0.002), wood, W)], 7))
        parts.append(ball((s * 0.075, 0.72, 0.0), (0.032, 0.014, 0.020), leaf, W, 8, 4))
    return join(*parts, ball((0, 0.72, 0), (0.034, 0.042, 0.034), gem, W, 8, 6))


def slash():
    """The light that a blade leaves on its way round: a crescent whose first picture coordinate runs along the way."""
    shape, steps = Shape(), 24
    for i in range(steps + 1):
        t = i / steps
        angle, thick = pi * (0.5 + 1.15 * (0.5 - t)), 0.62 * sin(pi * t) ** 0.8
        for radius, across in ((1.35 - thick, 0), (1.35, 1)):
            shape.places.append((radius * cos(angle), radius * sin(angle), 0))
            shape.uvs.append((t, across))
    shape.triangles = [t for i in range(0, 2 * steps, 2) for t in ((i, i + 1, i + 2), (i + 1, i + 3, i + 2))]
    return shape.finish()


def all_weapons():
    return {'ShortSword': short_sword(), 'TideSword': tide_sword(), 'Claws': claws(), 'Staff': staff()}
