"""Skeletons and how poses turn into rotations. Legs and arms are told where the foot or the hand goes."""
from math import acos, cos, radians, sin, sqrt

from shapes import add, cross, dot, length, mul, sub, unit

still = (0.0, 0.0, 0.0, 1.0)


def times(a, b):
    ax, ay, az, aw = a
    bx, by, bz, bw = b
    return (aw * bx + ax * bw + ay * bz - az * by, aw * by - ax * bz + ay * bw + az * bx,
            aw * bz + ax * by - ay * bx + az * bw, aw * bw - ax * bx - ay * by - az * bz)


def back(q):
    return (-q[0], -q[1], -q[2], q[3])


def whole(q):
    size = sqrt(sum(a * a for a in q))
    return tuple(a / size for a in q)


def turned(q, v):
    x = times(times(q, (v[0], v[1], v[2], 0.0)), back(q))
    return x[:3]


def about(axis, degrees):
    half = radians(degrees) / 2
    return tuple(a * sin(half) for a in axis) + (cos(half),)


def euler(x, y=0.0, z=0.0):
    """z first, then x, then y, as in the game."""
    return times(about((0, 1, 0), y), times(about((1, 0, 0), x), about((0, 0, 1), z)))


def from_axes(x, y, z):
    """The rotation that takes the axes to these."""
    m = (x, y, z)  # columns
    trace = m[0][0] + m[1][1] + m[2][2]
    if trace > 0:
        s = sqrt(trace + 1) * 2
        return ((m[1][2] - m[2][1]) / s, (m[2][0] - m[0][2]) / s, (m[0][1] - m[1][0]) / s, s / 4)
    i = max(range(3), key=lambda k: m[k][k])
    j, k = (i + 1) % 3, (i + 2) % 3
    s = sqrt(max(1 + m[i][i] - m[j][j] - m[k][k], 1e-12)) * 2
    q = [0.0] * 4
    q[i] = s / 4
    q[j] = (m[i][j] + m[j][i]) / s
    q[k] = (m[i][k] + m[k][i]) / s
    q[3] = (m[j][k] - m[k][j]) / s
    return tuple(q)


def basis(along, pole):
    y = unit(along)
    x = unit(cross(y, pole))
    return from_axes(x, y, cross(x, y))


def aim(rest_along, rest_pole, along, pole):
    """Takes one pair of directions to the other, without any further twist."""
    return times(basis(along, pole), back(basis(rest_along, rest_pole)))


def swing(a, b):
    """Takes one direction to the other the shortest way."""
    x, y, z = cross(unit(a), unit(b))
    w = max(1 + dot(unit(a), unit(b)), 1e-6)
    size = sqrt(x * x + y * y + z * z + w * w)
    return (x / size, y / size, z / size, w / size)


def reach(start, target, upper, lower, pole):
    """Where the joint between lies when the end is to be at the target."""
    way = sub(target, start)
    far = min(max(length(way), abs(upper - lower) + 1e-3), (upper + lower) * 0.999)
    along = unit(way)
    share = (upper * upper + far * far - lower * lower) / (2 * upper * far)
    bend = unit(sub(pole, mul(along, dot(pole, along))))
    angle = acos(min(max(share, -1), 1))
    joint = add(start, add(mul(along, upper * cos(angle)), mul(bend, upper * sin(angle))))
    return joint, add(start, mul(along, far))


class Rig:
    """Bones by name, at rest without rotation (sockets may have one)."""

    def __init__(self):
        self.names, self.parent, self.place, self.turn = [], {}, {}, {}

    def bone(self, name, parent, place, turn=still):
        """`place` in the model."""
        self.names.append(name)
        self.parent[name], self.place[name], self.turn[name] = parent, place, turn
        return self

    def bones(self):
        listed = []
        for name in self.names:
            parent = self.parent[name]
            start = self.place[parent] if parent else (0, 0, 0)
            listed.append((name, parent, sub(self.place[name], start), self.turn[name]))
        return listed

    def span(self, a, b):
        return length(sub(self.place[a], self.place[b]))


def rest_matrices(bones):
    """For each bone the way from the mesh to it, by columns, right-handed. Only sockets are turned, and no skin
    hangs on them."""
    places = {}
    for name, parent, place, _ in bones:
        places[name] = add(places[parent] if parent else (0, 0, 0), place)
        x, y, z = places[name]
        yield (1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, -y, -z, 1)


class Poser:
    """Collects rotations in the model while a pose is worked out, from the root outwards."""

    def __init__(self, rig):
        self.rig = rig
        self.turn, self.at, self.local = {}, {}, {}

    def set(self, name, local=still, place=None):
        """`place`: where the bone is in the model, if not where its parent takes it."""
        parent = self.rig.parent[name]
        outer = self.turn.get(parent, still)
        offset = sub(self.rig.place[name], self.rig.place[parent] if parent else (0, 0, 0))
        self.at[name] = place or add(self.at.get(parent, (0, 0, 0)), turned(outer, offset))
        self.turn[name] = times(outer, local)
        self.local[name] = local
        return self

    def set_world(self, name, turn, place=None):
        outer = self.turn.get(self.rig.parent[name], still)
        return self.set(name, times(back(outer), turn), place)

    def limb(self, upper, lower, end, target, pole):
        """Two bones that bring `end` to the target; the joint bends towards the pole. Neither turns about itself, so
        they don't flip where the limb comes past the pole. Returns the way of the lower one."""
        rig = self.rig
        self.set(upper)
        start = self.at[upper]
        joint, goal = reach(start, target, rig.span(upper, lower), rig.span(lower, end), pole)
        for bone, after, way in ((upper, lower, sub(joint, start)), (lower, end, sub(goal, joint))):
            self.set(bone)
            rest = turned(self.turn[bone], sub(rig.place[after], rig.place[bone]))
            self.set_world(bone, times(swing(rest, way), self.turn[bone]))
        return sub(goal, joint)


class Strand:
    """A chain of bones that trails behind what it hangs on: hair, a cape, a tail."""

    def __init__(self, rig, names, length_of_last, stiffness=0.10, drag=0.14, weight=0.006, wind=(0, 0, 0)):
        self.rig, self.names, self.last = rig, names, length_of_last
        self.stiffness, self.drag, self.weight, self.wind = stiffness, drag, weight, wind
        self.tips = {}

    def step(self, poser):
        rig = self.rig
        for i, name in enumerate(self.names):
            poser.set(name)
            start, outer = poser.at[name], poser.turn[name]
            if i + 1 < len(self.names):
                rest = sub(rig.place[self.names[i + 1]], rig.place[name])
            else:
                rest = mul(unit(sub(rig.place[name], rig.place[self.names[i - 1]]) if i else (0, -1, 0)), self.last)
            wanted = add(start, turned(outer, rest))
            now, before = self.tips.get(name, (wanted, wanted))
            moved = add(now, mul(sub(now, before), 1 - self.drag))
            moved = add(moved, mul(sub(wanted, moved), self.stiffness))
            moved = add(moved, add((0, -self.weight, 0), self.wind))
            moved = (moved[0], max(moved[1], 0.03), moved[2])  # it comes to lie on the ground
            way = mul(unit(sub(moved, start)), length(rest))
            self.tips[name] = (add(start, way), now)
            poser.set_world(name, times(swing(turned(outer, rest), way), outer))


step = 1 / 20  # seconds


def steps(sound, seconds, *shares):
    """What is heard whenever a foot comes down."""
    return [{'time': round(seconds * share, 3), 'function': 'PostFootWwiseEvent', 'text': sound} for share in shares]


def film(name, seconds, posed, strands, loops=False, events=None):
    """A clip of what posed(share of the clip) does, a Poser, with strands that trail behind it."""
    count = max(round(seconds / step), 1)
    turns, places = {}, {'Bip001': []}
    # What trails behind needs time to settle: a few rounds of a loop, or a moment of standing still.
    warm = 3 * count if loops else 30
    for i in range(-warm, count + 1):
        poser = posed((i % count if loops else max(i, 0)) / count)
        for strand in strands:
            strand.step(poser)
        if i < 0:
            continue
        for bone, local in poser.local.items():
            if bone != 'root':
                turns.setdefault(bone, []).append(local)
        places['Bip001'].append(poser.at['Bip001'])
    if loops:  # no jump where it begins again
        for values in turns.values():
            values[0] = values[-1]
    return (name, loops, step, turns, places, events)
