"""The hall in which a player makes his role: a round floor between columns, open towards the evening. Its middle is where
the hero stands; the entrance, from where he is seen, lies in the direction of -z."""
from math import cos, pi, sin

from shapes import Shape, add, ball, color, join, mix, tube

marble, stone, gold, shade = color('#e4dccd'), color('#b9aa9a'), color('#e6b450'), color('#6d6474')
radius, gap, ground, top = 4.9, 28, -0.28, 3.42  # of the columns; the hero's feet are at 0


def around(angle, radius, height=0.0):
    """Degrees from the far end, to the right."""
    turn = angle * pi / 180
    return (sin(turn) * radius, height, cos(turn) * radius)


def band(inner, outer, height, tone, sides=48):
    """A flat ring that is seen from above."""
    shape = Shape()
    for i in range(sides):
        for radius in (inner, outer):
            shape.places.append(around(360 * i / sides, radius, height))
            shape.colors.append(tone)
            shape.weights.append({})
    for i in range(sides):
        a, b = 2 * i, 2 * ((i + 1) % sides)
        shape.triangles += [(a, b, a + 1), (b, b + 1, a + 1)]
    shape.finish()
    return shape if shape.normals[0][1] > 0 else shape.flipped()


def rim(radius, low, high, tone, sides=48):
    """The side of a step."""
    return tube([((0, low, 0), (radius, radius), tone, {}), ((0, high, 0), (radius, radius), tone, {})], sides, closed=False)


def floor():
    parts, height = [], 0.0
    steps = [(1.45, 0.14, marble, color('#7d93b8')), (2.05, 0.14, stone, color('#c9a878'))]
    inner = 0.0
    for outer, rise, tone, inlay in steps:
        parts += [band(inner, outer - 0.24, height, tone), band(outer - 0.24, outer - 0.10, height, inlay),
                  band(outer - 0.10, outer, height, tone), rim(outer, height - rise, height, mix(tone, shade, 0.35))]
        inner, height = outer, height - rise
    for i in range(8):  # a star in the middle
        tip, side = around(45 * i, 0.95, 0.004), 0.20 if i % 2 else 0.30
        ray = Shape()
        ray.places = [(0, 0.004, 0), around(45 * i - 22.5, side, 0.004), tip, around(45 * i + 22.5, side, 0.004)]
        ray.colors, ray.weights = [color('#7d93b8') if i % 2 else gold] * 4, [{}] * 4
        ray.triangles = [(0, 1, 2), (0, 2, 3)]
        ray.finish()
        parts.append(ray if ray.normals[0][1] > 0 else ray.flipped())
    for i, outer in enumerate((3.2, 4.4, 5.6)):
        parts.append(band(inner, outer, height, color('#8f7f80' if i % 2 else '#a89486')))
        inner = outer
    parts.append(rim(inner, height - 0.5, height, shade))
    return join(*parts)


def column(at, height):
    def ring(y, radius, tone=marble):
        return (add(at, (0, y, 0)), (radius, radius), tone, {})
    foot = tube([ring(0, 0.30, stone), ring(0.16, 0.30, stone), ring(0.20, 0.24, stone)], 16)
    shaft = tube([ring(0.18, 0.215), ring(0.30, 0.185), ring(height * 0.4, 0.180), ring(height - 0.30, 0.150)], 16, closed=False)
    head = tube([ring(height - 0.32, 0.155, gold), ring(height - 0.27, 0.185, gold), ring(height - 0.24, 0.165), ring(height - 0.10, 0.270),
                 ring(height, 0.285)], 16)
    return join(foot, shaft.shaded(0, height, 0.82, 1.05), head)


def beam(first, last):
    """Lies on the columns in a bow."""
    shape, steps, depth, low, high = Shape(), 40, 0.30, top, top + 0.34
    corners = [(radius - depth, low), (radius - depth, high), (radius + depth, high), (radius + depth, low)]
    for k in range(4):  # each side has corners of its own, so that the edges are sharp
        start = len(shape.places)
        for i in range(steps + 1):
            for r, y in (corners[k], corners[(k + 1) % 4]):
                shape.places.append(around(first + (last - first) * i / steps, r, y))
                shape.colors.append(mix(marble, stone, 0.4 if k == 3 else 0))
                shape.weights.append({})
        shape.triangles += [t for i in range(steps) for a in [start + 2 * i] for t in ((a, a + 1, a + 2), (a + 1, a + 3, a + 2))]
    shape.finish()
    return shape if shape.normals[0][0] * shape.places[0][0] + shape.normals[0][2] * shape.places[0][2] < 0 else shape.flipped()


def curtain(side):
    """Hangs between two columns and is tied to one; `side` says to which."""
    shape, columns = Shape(), 24
    heights = (0, 0.15, 0.3, 0.42, 0.52, 0.59, 0.60, 0.64, 0.65, 0.72, 0.82, 0.91, 0.97, 0.975, 1)
    for back in (0, 1):  # cloth has two sides
        start = len(shape.places)
        for t in heights:
            wide = 11.0 - 7.5 * sin(pi * t / 1.24) if t < 0.62 else 3.5 + 3.5 * ((t - 0.62) / 0.38) ** 0.7
            for c in range(columns + 1):
                fold = sin(12 * pi * c / columns)
                shape.places.append(around(side * (gap / 2 - 3 - wide * c / columns), radius - 0.05 + 0.045 * fold * (0.5 + 0.5 * t) + 0.006 * back,
                                           top + (0.06 - top) * t))
                light = 0.94 - 0.14 * fold
                shape.colors.append(gold if 0.595 < t < 0.645 or t > 0.972 else tuple(x * light for x in color('#a8404a')))
                shape.weights.append({})
        for r in range(len(heights) - 1):
            for c in range(columns):
                a = start + r * (columns + 1) + c
                b = a + columns + 1
                corners = [(a, b, a + 1), (a + 1, b, b + 1)]
                shape.triangles += corners if back == (side > 0) else [(x, z, y) for x, y, z in corners]
    return shape.finish()


def lamp():
    """A bowl on a thin foot."""
    iron = color('#4a4048')
    def ring(y, radius, tone=iron):
        return ((0, y, 0), (radius, radius), tone, {})
    return join(tube([ring(0, 0.16), ring(0.03, 0.15), ring(0.07, 0.03), ring(1.15, 0.022), ring(1.22, 0.06)], 12),
                tube([ring(1.20, 0.05), ring(1.26, 0.15), ring(1.33, 0.19), ring(1.35, 0.19, gold), ring(1.33, 0.15, gold)], 14))


def meshes():
    """The scene turns columns and curtains around the middle, each in its gap of 28 degrees."""
    hills = [ball((x, -6, z), (wide, high, wide * 0.6), tone, {}, 20, 10) for x, z, wide, high, tone in (
        (-30, 52, 30, 8.5, color('#7f8a58')), (28, 60, 38, 10, color('#8a8a60')), (-6, 95, 70, 16, color('#8a8070')))]
    return {'Floor': floor(), 'Column': column((0, ground, radius), top - ground), 'Beam': beam(-112, 112), 'Curtain': join(curtain(-1), curtain(1)),
            'Lamp': lamp(), 'Hills': join(*hills)}
