"""Soft low-poly shapes with colours and bone weights. Left-handed like the game: x right, y up, z forward."""
from math import cos, pi, sin, sqrt


def add(a, b):
    return (a[0] + b[0], a[1] + b[1], a[2] + b[2])


def sub(a, b):
    return (a[0] - b[0], a[1] - b[1], a[2] - b[2])


def mul(a, s):
    return (a[0] * s, a[1] * s, a[2] * s)


def dot(a, b):
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def length(a):
    return sqrt(dot(a, a))


def unit(a):
    size = length(a)
    return mul(a, 1 / size) if size > 1e-9 else (0.0, 0.0, 0.0)


def mix(a, b, t):
    return tuple(x + (y - x) * t for x, y in zip(a, b))


def color(text):
    """'#rrggbb' as three numbers."""
    return tuple(int(text[i:i + 2], 16) / 255 for i in (1, 3, 5))


class Shape:
    """Vertices (place, colour, {bone: weight}) and triangles; normals follow from the triangles."""

    def __init__(self):
        self.places, self.colors, self.weights, self.triangles, self.normals = [], [], [], [], []
        self.uvs = []  # for the picture and the baked light alike

    def join(self, other):
        first = len(self.places)
        self.places += other.places
        self.colors += other.colors
        self.weights += other.weights
        self.normals += other.normals
        self.triangles += [tuple(first + i for i in t) for t in other.triangles]
        return self

    def finish(self):
        """Normals, and corners in the order in which the front is seen."""
        total = [(0.0, 0.0, 0.0)] * len(self.places)
        for a, b, c in self.triangles:
            normal = cross(sub(self.places[c], self.places[a]), sub(self.places[b], self.places[a]))
            for i in (a, b, c):
                total[i] = add(total[i], normal)
        self.normals = [unit(n) for n in total]
        return self

    def flipped(self):
        self.triangles = [(a, c, b) for a, b, c in self.triangles]
        return self.finish()

    def moved(self, change):
        """Another place for every vertex: change(place) -> place."""
        self.places = [change(p) for p in self.places]
        return self.finish()

    def mirrored(self, rename):
        """The same on the other side; `rename` gives each bone's counterpart."""
        other = Shape()
        other.places = [(-p[0], p[1], p[2]) for p in self.places]
        other.colors = list(self.colors)
        other.weights = [{rename(b): w for b, w in each.items()} for each in self.weights]
        other.triangles = [(a, c, b) for a, b, c in self.triangles]
        return other.finish()

    def shaded(self, low, high, dark=0.80, light=1.06):
        """Darker below than above, as if the ground kept some of the light."""
        def tint(place, c):
            t = min(max((place[1] - low) / max(high - low, 1e-6), 0), 1)
            return tuple(min(x * (dark + (light - dark) * t), 1) for x in c)
        self.colors = [tint(p, c) for p, c in zip(self.places, self.colors)]
        return self


def tube(rings, sides=10, closed=True, forward=(0, 0, 1)):
    """Skin over rings: (centre, (width, depth), colour, weights). Ends are closed by a soft tip."""
    shape = Shape()
    count = len(rings)
    for i, (centre, radii, tone, weights) in enumerate(rings):
        before, after = rings[max(i - 1, 0)][0], rings[min(i + 1, count - 1)][0]
        along = unit(sub(after, before))
        side = unit(cross(along, forward))
        if length(side) < 0.5:
            side = (1.0, 0.0, 0.0)
        front = unit(cross(side, along))
        for s in range(sides):
            angle = 2 * pi * s / sides
            shape.places.append(add(centre, add(mul(side, cos(angle) * radii[0]), mul(front, sin(angle) * radii[1]))))
            shape.colors.append(tone)
            shape.weights.append(dict(weights))
    for i in range(count - 1):
        for s in range(sides):
            a, b = i * sides + s, i * sides + (s + 1) % sides
            c, d = a + sides, b + sides
            shape.triangles += [(a, b, c), (b, d, c)]
    if closed:
        for i, base in ((0, 0), (count - 1, (count - 1) * sides)):
            centre, radii, tone, weights = rings[i]
            tip = len(shape.places)
            shape.places.append(centre)
            shape.colors.append(tone)
            shape.weights.append(dict(weights))
            for s in range(sides):
                a, b = base + s, base + (s + 1) % sides
                shape.triangles.append((b, a, tip) if i == 0 else (a, b, tip))
    shape.finish()
    seen = sum(dot(shape.normals[i * sides + s], sub(shape.places[i * sides + s], rings[i][0]))
               for i in range(count) for s in range(sides))
    return shape if seen >= 0 else shape.flipped()


def ball(centre, radii, tone, weights, sides=12, rings=8, square=1.0, change=None):
    """An ellipsoid; `square` below 1 makes it boxier. change(direction, place) may shape it further."""
    def bend(value):
        return (1 if value >= 0 else -1) * abs(value) ** square
    shape = Shape()
    for r in range(rings + 1):
        tilt = pi * r / rings
        for s in range(sides if 0 < r < rings else 1):
            turn = 2 * pi * s / sides
            way = (sin(tilt) * cos(turn), -cos(tilt), sin(tilt) * sin(turn))
            place = add(centre, tuple(bend(w) * q for w, q in zip(way, radii)))
            shape.places.append(change(way, place) if change else place)
            shape.colors.append(tone)
            shape.weights.append(dict(weights))
    def at(r, s):
        return 0 if r == 0 else 1 + (rings - 1) * sides if r == rings else 1 + (r - 1) * sides + s % sides
    for r in range(rings):
        for s in range(sides):
            a, b, c, d = at(r, s), at(r, s + 1), at(r + 1, s), at(r + 1, s + 1)
            if a != b:
                shape.triangles.append((a, b, c))
            if c != d:
                shape.triangles.append((b, d, c))
    return outward(shape.finish(), centre)


def outward(shape, centre):
    """Turns the shape inside out if its triangles look at their own middle."""
    seen = sum(dot(n, sub(p, centre)) for n, p in zip(shape.normals, shape.places))
    return shape if seen >= 0 else shape.flipped()


def join(*shapes):
    whole = Shape()
    for shape in shapes:
        whole.join(shape)
    return whole
