"""The shape of a level's ground, and what stands on it."""
import os
import re
from bisect import bisect_right
from math import cos, hypot, pi

from gltf import write
from shapes import Shape, unit

end = 100  # metres from the middle of a level to its edge
beyond = (1.12, 1.35, 1.8)  # how far the land goes on, as multiples of that
# How much room things take on the ground, in metres from their middle.
rooms = {'Tree': 0.25, 'TallTree': 0.25, 'WideTree': 0.25, 'Cherry': 0.25, 'House': 2.2, 'Fence': 0.5, 'Gate': 1.8, 'StandingStone': 0.4, 'Lantern': 0.1,
         'Well': 0.8, 'Stall': 1, 'Barrel': 0.3, 'Crate': 0.4}
place = re.compile(r'("(?:pos|position)": \[)([-\d.]+), [-\d.]+, ([-\d.]+)\]')


def smooth(share):
    """From 0 to 1 without a bend at either end."""
    share = max(0, min(1, share))
    return share * share * (3 - 2 * share)


def mound(x, z, radius, height):
    def at(px, pz):
        share = hypot(px - x, pz - z) / radius
        return height * (cos(pi * share) + 1) / 2 if share < 1 else 0
    return at


def shares(x, z, a, b, c):
    """How much each corner of a triangle has to say about a point."""
    area = (b[0] - a[0]) * (c[1] - a[1]) - (c[0] - a[0]) * (b[1] - a[1])
    to_b = ((x - a[0]) * (c[1] - a[1]) - (c[0] - a[0]) * (z - a[1])) / area
    to_c = ((b[0] - a[0]) * (z - a[1]) - (x - a[0]) * (b[1] - a[1])) / area
    return 1 - to_b - to_c, to_b, to_c


class Ground:
    """Fields between lines from west to east and others from south to north. Those may lean: `lean` tells how far east the
    line through (x, 0) has come a metre farther north."""

    def __init__(self, height, columns=None, lean=lambda x: 0):
        self.height = height
        self.rows = [i * 2.5 - end for i in range(81)]
        self.columns = columns or self.rows
        self.leans = [lean(x) for x in self.columns]
        self.heights = [[height(x, z) for x in self.line(z)] for z in self.rows]

    def line(self, z):
        return [x + lean * z for x, lean in zip(self.columns, self.leans)]

    def at(self, x, z):
        """The height of the mesh, which is a little smoother than the land that it was made from."""
        row = min(max(bisect_right(self.rows, z) - 1, 0), len(self.rows) - 2)
        south, north = self.rows[row:row + 2]
        column = min(max(bisect_right(self.line(z), x) - 1, 0), len(self.columns) - 2)
        (a, b), (c, d) = (zip(self.line(to)[column:column + 2], (to, to), self.heights[i][column:column + 2])
                          for i, to in ((row, south), (row + 1, north)))
        for corners in ((a, b, d), (a, d, c)):
            share = shares(x, z, *corners)
            if min(share) >= -1e-6:
                break
        return sum(part * corner[2] for part, corner in zip(share, corners))

    def save(self, path):
        """Two meshes: the level, and the land beyond its edge."""
        level, land = Shape(), Shape()
        width = len(self.columns)
        for z, heights in zip(self.rows, self.heights):
            for x, y in zip(self.line(z), heights):
                self.add(level, x, y, z)
        for row in range(len(self.rows) - 1):
            for column in range(width - 1):
                self.join(level, row * width + column, row * width + column + 1, width)
        edge = ([(x, -end) for x in self.line(-end)] + [(end, z) for z in self.rows[1:]] +
                [(x, end) for x in reversed(self.line(end)[:-1])] + [(-end, z) for z in reversed(self.rows[:-1])])
        for size in (1, *beyond):
            for x, z in edge:
                self.add(land, x * size, self.height(x * size, z * size), z * size)
        for i in range(len(beyond) * len(edge)):
            if (i + 1) % len(edge):
                self.join(land, i + 1, i, len(edge))
        os.makedirs(os.path.dirname(path), exist_ok=True)
        write(path, [], {'Level': level, 'Beyond': land}, is_skinned=False)

    def add(self, shape, x, y, z):
        step = 1.25
        shape.places.append((x, y, z))
        shape.normals.append(unit((self.height(x - step, z) - self.height(x + step, z), 2 * step,
                                   self.height(x, z - step) - self.height(x, z + step))))
        shape.uvs.append(((x + end) / (2 * end), (z + end) / (2 * end)))

    @staticmethod
    def join(shape, a, b, next_row):
        shape.triangles += [(a, b, b + next_row), (a, b + next_row, a + next_row)]

    def carry(self, path):
        """Puts the things of a scene on the ground, each on a line of its own; those with names of their own too."""
        with open(path) as file:
            lines = file.read().split('\n')
        spots = {}
        for i, text in enumerate(lines):
            kind = re.search(r'/Things/(\w+)\.prefab', text)
            if kind and kind[1] in rooms:
                found = place.search(text)
                x, z = float(found[2]), float(found[3])
                size = re.search(r'"scale": \[?([\d.]+)', text)
                room = rooms[kind[1]] * (float(size[1]) if size else 1)
                y = min(self.at(x + dx, z + dz) for dx in (-room, 0, room) for dz in (-room, 0, room))
                lines[i] = text = text.replace(found[0], f'{found[1]}{found[2]}, {round(y, 2) + 0.0:g}, {found[3]}]')
                number = re.search(r'"instanceId": (\d+)', text)
                if number:
                    spots[int(number[1])] = y
            block = re.search(r'"insIds": \[(.*?)\]', text)
            if block:
                heights = [spots[int(number)] for number in block[1].split(',')]
                low, high = min(heights) - 1, max(heights) + 11
                text = re.sub(r'("center": \[[-\d.]+), [-\d.]+', rf'\g<1>, {(low + high) / 2:.1f}', text)
                lines[i] = re.sub(r'("extents": \[[-\d.]+), [-\d.]+', rf'\g<1>, {(high - low) / 2:.1f}', text)
        with open(path, 'w') as file:
            file.write('\n'.join(lines))
