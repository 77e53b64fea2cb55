"""Animals on four legs, and things without any."""
from math import cos, pi, sin

from people import blend, keyed
from rig import Poser, Rig, Strand, euler, film, step, steps, times, turned
from shapes import add, ball, color, join, mix, mul, tube

legs = (('L F', -1, 1), ('R F', 1, 1), ('L B', -1, -1), ('R B', 1, -1))  # side and end


class Beast:
    """Measures in metres: height of the back, half the length of the trunk, and so on."""

    def __init__(self, back, half, wide, neck, head, tail, seat=False):
        self.back, self.half, self.wide, self.tail = back, half, wide, tail
        self.hip = back * 0.80
        rig = self.rig = Rig()
        rig.bone('root', None, (0, 0, 0))
        rig.bone('Bip001', 'root', (0, back * 0.86, -half * 0.55))
        rig.bone('Bip001 Spine1', 'Bip001', (0, back * 0.88, half * 0.30))
        rig.bone('Bip001 Neck', 'Bip001 Spine1', (0, back * 0.98, half * 0.85))
        rig.bone('Bip001 Head', 'Bip001 Neck', add((0, back * 0.98, half * 0.85), neck))
        self.head = rig.place['Bip001 Head']
        rig.bone('Bip001 HeadNub', 'Bip001 Head', add(self.head, (0, head * 1.9, 0)))
        for side, s in (('L', -1), ('R', 1)):
            rig.bone(f'Bone {side} Ear', 'Bip001 Head', add(self.head, (s * head * 0.55, head * 0.75, -head * 0.1)))
        rig.bone('Bone_tail1', 'Bip001', (0, back * 0.95, -half * 0.98))
        rig.bone('Bone_tail2', 'Bone_tail1', add((0, back * 0.95, -half * 0.98), mul(tail, 0.5)))
        if seat:
            rig.bone('guadian_ride', 'Bip001 Spine1', (0, back * 1.10, -half * 0.02))
        for name, s, end in legs:
            x, z = s * wide * 0.62, half * (0.72 if end > 0 else -0.72)
            rig.bone(f'Bip001 {name} Upper', 'Bip001 Spine1' if end > 0 else 'Bip001', (x, self.hip, z))
            bend = 0.04 if end > 0 else -0.05
            rig.bone(f'Bip001 {name} Lower', f'Bip001 {name} Upper', (x, self.hip * 0.50, z - bend * 0.6 * back))
            rig.bone(f'Bip001 {name} Foot', f'Bip001 {name} Lower', (x, self.hip * 0.10, z))

    def apply(self, shape):
        """b: the trunk's place and turn, c: the chest's turn, n, h: neck and head, e: ears, feet: out, up, forward."""
        poser, rig = Poser(self.rig), self.rig
        poser.set('root').set('Bip001', euler(*shape['br']), add(rig.place['Bip001'], mul(shape['b'], self.back)))
        poser.set('Bip001 Spine1', euler(*shape['c'])).set('Bip001 Neck', euler(*shape['n'])).set('Bip001 Head', euler(*shape['h']))
        for side, s in (('L', -1), ('R', 1)):
            poser.set(f'Bone {side} Ear', euler(shape['e'][0], s * shape['e'][1], -s * shape['e'][1] * 0.5))
        for i, (name, s, end) in enumerate(legs):
            out, up, forward = shape['f'][i * 3:i * 3 + 3]
            foot = f'Bip001 {name} Foot'
            target = add(rig.place[foot], mul((s * out, up, forward), self.back))
            pole = turned(poser.turn['Bip001'], (0, 0, -1.0 if end > 0 else 1.0))
            poser.limb(f'Bip001 {name} Upper', f'Bip001 {name} Lower', foot, target, pole)
            poser.set_world(foot, euler(shape['t'][i], 0))
        return poser

    def record(self, name, seconds, at, loops=False, wind=(0, 0, 0), events=None):
        tail = Strand(self.rig, ['Bone_tail1', 'Bone_tail2'], 0.5 * sum(x * x for x in self.tail) ** 0.5, stiffness=0.30,
                      weight=0.002, wind=wind)
        return film(name, seconds, lambda share: self.apply(at(share)), [tail], loops, events)


four = {'b': (0, -0.02, 0), 'br': (0, 0, 0), 'c': (0, 0, 0), 'n': (0, 0, 0), 'h': (0, 0, 0), 'e': (0, 0), 'f': (0,) * 12, 't': (0,) * 4}


def beast_pose(base=four, **changes):
    return {**base, **changes}


def steps_of(share, phases, reach, lift, on_ground):
    feet, tilt = [], []
    for phase in phases:
        s = (share + phase) % 1
        if s < on_ground:
            feet += [0, 0, reach * (1 - 2 * s / on_ground)]
            tilt.append(0)
        else:
            t = (s - on_ground) / (1 - on_ground)
            ease = t * t * (3 - 2 * t)
            feet += [0, lift * sin(pi * t), reach * (2 * ease - 1)]
            tilt.append(45 * sin(pi * t))
    return {'f': tuple(feet), 't': tuple(tilt)}


def beast_clips(beast, fierce, run, walk=None):
    """`run` and `walk`: seconds for a round, the share of them that a foot stands, and how many metres a second the game
    moves it then. Whoever follows or carries somebody always runs."""
    made = []

    def save(names, seconds, at, loops=False, wind=(0, 0, 0), events=None):
        for name in names.split():
            made.append((name,) + made[-1][1:] if name != names.split()[0] else beast.record(name, seconds, at, loops, wind, events))

    def hooves(seconds):  # two and two; paws are silent
        return None if fierce else steps('Play_hooves', seconds, 0.05, 0.55)

    def idle(t):
        a, b = sin(2 * pi * t), sin(4 * pi * t + 0.7)
        return beast_pose(b=(0.004 * b, -0.02 + 0.008 * a, 0), c=(0.8 * a, 2 * sin(2 * pi * t), 0), n=(2 * a, 5 * sin(2 * pi * t + 0.5), 0),
                          h=(-3 * a, 10 * sin(2 * pi * t + 0.2), 3 * b), e=(6 * max(sin(6 * pi * t), 0), 10 * max(sin(4 * pi * t + 2), 0)))
    save('idle idle-common show-loop ride', 3.2, idle, True)
    crouched = beast_pose(b=(0, -0.10, -0.02), br=(4, 0, 0), c=(6, 0, 0), n=(14, 0, 0), h=(-16, 0, 0), e=(-28, 10),
                          f=(0.04, 0, 0.06, 0.04, 0, 0.06, 0.04, 0, -0.04, 0.04, 0, -0.04)) if fierce else four
    def ready(t):
        a = sin(2 * pi * t)
        shape = dict(crouched)
        shape['b'] = (0.01 * cos(2 * pi * t), shape['b'][1] + 0.012 * a, shape['b'][2])
        shape['n'] = (shape['n'][0] + 2 * a, 4 * cos(2 * pi * t), 0)
        return shape
    save('standby standby-common', 1.2, ready, True)

    def pace(gait, phases, lift):
        seconds, on_ground, speed = gait
        reach = min(seconds * on_ground * speed / 2 / beast.back, 0.55)
        return lambda t: steps_of(t, phases, reach, lift, on_ground)

    def trot(t):
        twice = cos(4 * pi * t)
        return beast_pose(b=(0, -0.03 + 0.02 * twice, 0), br=(1.5 * twice, 2 * sin(2 * pi * t), 2 * sin(2 * pi * t)), c=(-2 * twice, -3 * sin(2 * pi * t), 0),
                          n=(4 + 3 * twice, 0, 0), h=(-4 - 3 * twice, 0, 0), **trotting(t))
    if walk:
        trotting = pace(walk, (0, 0.5, 0.5, 0), 0.12)
        save('run-01 walk', walk[0], trot, True, (0, 0, -0.004), hooves(walk[0]))

    galloping = pace(run, (0.02, 0.14, 0.52, 0.64), 0.24)

    def gallop(t):
        a = sin(2 * pi * t)
        return beast_pose(b=(0, 0.01 + 0.07 * a, 0), br=(11 * sin(2 * pi * t + 1.4), 0, 0), c=(-15 * sin(2 * pi * t + 1.1), 0, 0),
                          n=(16 + 8 * sin(2 * pi * t + 0.9), 0, 0), h=(-14 - 6 * sin(2 * pi * t + 0.6), 0, 0), e=(-30 - 8 * a, 0),
                          **galloping(t))
    save('run-02 run' if walk else 'run-01 run-02 run walk', run[0], gallop, True, (0, 0.002, -0.016), hooves(run[0]))

    back_ = beast_pose(crouched, b=(0, -0.14, -0.16), br=(-4, 0, 0), n=(20, 0, 0), h=(-24, 0, 0))
    leap = beast_pose(crouched, b=(0, 0.06, 0.34), br=(-14, 0, 0), c=(-6, 0, 0), n=(-10, 0, 0), h=(-6, 0, 0),
                      f=(0.04, 0.30, 0.50, 0.04, 0.26, 0.44, 0.04, 0, -0.06, 0.04, 0, -0.06), t=(-20, -20, 30, 30))
    bite = beast_pose(crouched, b=(0, -0.12, 0.30), br=(10, 0, 0), c=(8, 0, 0), n=(20, 8, 0), h=(6, 0, 16),
                      f=(0.04, 0, 0.36, 0.04, 0, 0.32, 0.04, 0, 0.10, 0.04, 0, 0.08))
    save('attack-01 attack-loop', 0.8, keyed((0, crouched), (0.22, back_), (0.36, leap), (0.46, bite), (0.56, bite), (0.8, crouched)))
    rear = beast_pose(crouched, b=(0, 0.16, -0.06), br=(-38, 0, 0), c=(-8, 0, 0), n=(16, 0, 0), h=(18, 0, 0),
                      f=(0.05, 0.62, 0.10, 0.05, 0.55, 0.16, 0.06, 0, 0.06, 0.06, 0, 0.06), t=(50, 40, 0, 0))
    stamp = beast_pose(crouched, b=(0, -0.16, 0.10), br=(10, 0, 0), n=(26, 0, 0), h=(-10, 0, 0))
    save('attack-02 cast-01', 1.0, keyed((0, crouched), (0.4, rear), (0.55, rear), (0.66, stamp), (0.78, stamp), (1.0, crouched)))
    howl = beast_pose(b=(0, -0.05, -0.06), br=(-9, 0, 0), c=(-6, 0, 0), n=(-30, 0, 0), h=(-34, 0, 0), e=(-34, -12))
    if fierce:
        save('attack-03', 1.3, keyed((0, crouched), (0.4, howl), (0.7, beast_pose(howl, h=(-38, 3, 0))), (0.95, howl), (1.3, crouched)))
    save('attack-begin', 0.22, keyed((0, crouched), (0.22, back_)))
    save('attack-end', 0.3, keyed((0, bite), (0.3, crouched)))
    struck = beast_pose(crouched, b=(0.04, -0.08, -0.14), br=(-4, 8, 6), c=(-4, 10, 0), n=(-14, 16, 0), h=(20, 14, 12), e=(-36, 0))
    save('hit-begin hit-loop', 0.35, keyed((0, crouched), (0.09, struck), (0.35, crouched)))
    save('hit-end', 0.3, keyed((0, struck), (0.3, crouched)))
    side = beast_pose(b=(0.10, -0.86 + beast.wide / beast.back * 0.95, 0), br=(0, 0, 84), c=(0, 0, 4), n=(8, 0, 8), h=(8, 0, 8), e=(-20, 0),
                      f=(-0.86, 0.03, 0.12, 0.42, 0.26, 0.06, -0.86, 0.03, -0.06, 0.42, 0.26, -0.14), t=(0, 0, 0, 0))
    high = beast_pose(side, b=(0.05, 0.62, -0.1), br=(-10, 20, 60))
    save('repell repell-common', 1.5, keyed((0, crouched), (0.22, high), (0.56, side), (0.95, side), (1.25, crouched), (1.5, crouched)))
    knees = beast_pose(crouched, b=(0, -0.34, 0), br=(4, 0, 12), n=(20, 0, 0), h=(10, 0, 10))
    save('death', 1.1, keyed((0, crouched), (0.12, struck), (0.42, knees), (0.72, side), (1.1, side)))
    save('dead', 0.5, lambda t: side)
    save('stun', 1.4, lambda t: beast_pose(b=(0.03 * cos(2 * pi * t), -0.08, 0), br=(0, 0, 3 * sin(2 * pi * t)), n=(16 + 6 * sin(2 * pi * t), 0, 0),
                                           h=(8, 14 * cos(2 * pi * t), 12 * sin(2 * pi * t)), e=(-24, 14)), True)
    sniff = beast_pose(b=(0, -0.02, 0), n=(-16, 0, 0), h=(-12, 0, 0), c=(-4, 0, 0), e=(10, 0))
    save('show-begin idleshow', 1.6, keyed((0, four), (0.4, sniff), (1.1, beast_pose(sniff, h=(-12, 24, 10))), (1.6, four)))
    return made


def as_shape(clips):
    """Whoever has taken a creature's shape plays its clips by these names."""
    names = {clip[0] for clip in clips}
    return [(f'{name}-common', *rest) for name, *rest in clips if f'{name}-common' not in names and not name.endswith('-common')]


def beast_body(beast, fur, belly, dark, muzzle, ear, head, snout, tuft=0.0, paw=None, legs_wide=1.0, iris='#e8b040', bushy=1.0, brow=None):
    """The common shape; `head` is the size of the skull, `snout` how far it reaches."""
    back, half, wide = beast.back, beast.half, beast.wide
    B, C, N, H = 'Bip001', 'Bip001 Spine1', 'Bip001 Neck', 'Bip001 Head'
    at = beast.head
    def under(shape, least=0.2):  # lighter below
        shape.colors = [mix(c, belly, min(max(-n[1] * 1.6 - least, 0), 1)) for n, c in zip(shape.normals, shape.colors)]
        return shape
    y = back * 0.80
    trunk = tube([((0, y, -half * 1.06), (wide * 0.40, back * 0.10), fur, {B: 1}), ((0, y, -half * 0.90), (wide * 0.82, back * 0.19), fur, {B: 1}),
                  ((0, y, -half * 0.50), (wide * 0.98, back * 0.225), fur, {B: 1}), ((0, y + back * 0.01, 0), (wide * 0.92, back * 0.20), fur, {B: 0.5, C: 0.5}),
                  ((0, y, half * 0.45), (wide * 1.06, back * 0.25), fur, {C: 1}), ((0, y + back * 0.03, half * 0.85), (wide * 0.90, back * 0.22), fur, {C: 0.8, N: 0.2}),
                  ((0, y + back * 0.06, half * 1.08), (wide * 0.45, back * 0.12), fur, {C: 0.5, N: 0.5})], 14, forward=(0, 1, 0))
    start = (0, back * 0.90, half * 0.80)
    neck = tube([(start, (wide * 0.80, wide * 0.95), fur, {C: 0.6, N: 0.4}), (mix(start, at, 0.5), (wide * 0.66, wide * 0.80), fur, {N: 1}),
                 (mix(start, at, 0.92), (head * 0.80, head * 0.84), fur, {N: 0.3, H: 0.7}), (add(at, (0, head * 0.2, 0)), (head * 0.7, head * 0.7), fur, {H: 1})], 12)
    parts = [under(trunk), under(neck)]
    w = {H: 1}
    parts.append(under(ball(add(at, (0, head * 0.18, head * 0.15)), (head, head * 0.92, head * 1.02), fur, w, 14, 10), 0.8))
    nose = add(at, (0, -head * 0.06, head * 0.8))
    face = tube([(nose, (head * 0.66, head * 0.54), fur, w), (add(nose, (0, -head * 0.05, snout * 0.45)), (head * 0.44, head * 0.40), fur, w),
                 (add(nose, (0, -head * 0.09, snout * 0.9)), (head * 0.30, head * 0.27), fur, w),
                 (add(nose, (0, -head * 0.09, snout)), (head * 0.18, head * 0.16), fur, w)], 12, forward=(0, 1, 0))
    face.colors = [mix(muzzle, c, min(max(0.25 + n[1] * 1.4, 0), 1)) for n, c in zip(face.normals, face.colors)]
    parts.append(face)
    parts.append(ball(add(nose, (0, head * 0.08, snout * 0.98)), (head * 0.15, head * 0.11, head * 0.11), color('#2b2230'), w, 10, 6))
    for s in (-1, 1):
        eye = add(at, (s * head * 0.60, head * 0.30, head * 0.92))
        turn = lambda way, p, s=s, eye=eye: (p[0], p[1], p[2] - (p[0] - eye[0]) * s * 0.75)
        parts.append(ball(eye, (head * 0.19, head * 0.25, head * 0.09), color('#2b2230'), w, 10, 8, change=turn))
        parts.append(ball(add(eye, (0, -head * 0.03, head * 0.045)), (head * 0.13, head * 0.16, head * 0.07), color(iris), w, 10, 6, change=turn))
        parts.append(ball(add(eye, (0, -head * 0.03, head * 0.080)), (head * 0.07, head * 0.11, head * 0.055), color('#2b2230'), w, 8, 6, change=turn))
        parts.append(ball(add(eye, (head * 0.05, head * 0.09, head * 0.11)), (head * 0.05, head * 0.05, head * 0.03), (1, 1, 1), w, 6, 4))
        if brow:
            parts.append(ball(add(eye, (0, head * 0.22, head * 0.05)), (head * 0.27, head * 0.075, head * 0.13), brow, w, 10, 6,
                              change=lambda way, p, s=s, eye=eye: (p[0], p[1] + (p[0] - eye[0]) * s * 0.62, p[2] - (p[0] - eye[0]) * s * 0.75)))
        side = 'L' if s < 0 else 'R'
        base = beast.rig.place[f'Bone {side} Ear']
        tip = add(base, (s * ear * 0.35, ear, -ear * 0.05))
        we = {f'Bone {side} Ear': 1}
        parts.append(tube([(add(base, (0, -ear * 0.25, 0)), (ear * 0.30, ear * 0.16), fur, w), (mix(base, tip, 0.3), (ear * 0.32, ear * 0.13), fur, we),
                           (mix(base, tip, 0.7), (ear * 0.20, ear * 0.08), mix(fur, dark, 0.5), we), (tip, (ear * 0.03, ear * 0.02), dark, we)], 8))
        parts.append(tube([(add(mix(base, tip, 0.05), (0, 0, ear * 0.10)), (ear * 0.18, ear * 0.06), muzzle, we),
                           (add(mix(base, tip, 0.6), (0, 0, ear * 0.07)), (ear * 0.12, ear * 0.03), muzzle, we),
                           (add(mix(base, tip, 0.85), (0, 0, ear * 0.03)), (ear * 0.02, ear * 0.01), muzzle, we)], 6))
        if tuft:
            for k in range(3):
                a = add(at, (s * head * 0.85, -head * (0.05 + 0.22 * k), head * 0.1))
                parts.append(tube([(a, (tuft * 0.5, tuft * 0.4), fur, w), (add(a, (s * tuft * 0.7, -tuft * 0.3, -tuft * 0.1)), (tuft * 0.32, tuft * 0.25), belly, w),
                                   (add(a, (s * tuft * 1.35, -tuft * 0.8, -tuft * 0.2)), (0.004, 0.004), belly, w)], 6))
    tail, end = beast.rig.place['Bone_tail1'], add(beast.rig.place['Bone_tail1'], beast.tail)
    thick = wide * 0.42 * bushy
    parts.append(tube([(add(tail, (0, -0.01, 0.03)), (thick * 0.5, thick * 0.5), fur, {B: 1}), (mix(tail, end, 0.25), (thick * 0.9, thick * 0.9), fur, {'Bone_tail1': 1}),
                       (mix(tail, end, 0.55), (thick * 1.12, thick * 1.12), fur, {'Bone_tail1': 0.4, 'Bone_tail2': 0.6}),
                       (mix(tail, end, 0.82), (thick * 0.8, thick * 0.8), belly, {'Bone_tail2': 1}), (end, (0.006, 0.006), belly, {'Bone_tail2': 1})], 10))
    paw = paw or dark
    for name, s, fore in legs:
        U, L, F = (f'Bip001 {name} {part}' for part in ('Upper', 'Lower', 'Foot'))
        body = C if fore > 0 else B
        up, mid, low = (beast.rig.place[b] for b in (U, L, F))
        r = wide * 0.34 * legs_wide
        big = 1.45 if fore < 0 else 1.2
        parts.append(tube([(add(up, (-s * r * 0.5, back * 0.06, 0)), (r * 0.9, r * big), fur, {body: 0.7, U: 0.3}), (add(up, (0, -back * 0.06, 0)), (r * 1.1, r * big * 1.15), fur, {U: 1}),
                           (mix(up, mid, 0.75), (r * 0.82, r * 0.95), fur, {U: 0.8, L: 0.2}), (mix(mid, low, 0.15), (r * 0.66, r * 0.72), fur, {U: 0.2, L: 0.8}),
                           (mix(mid, low, 0.6), (r * 0.56, r * 0.60), mix(fur, paw, 0.5), {L: 1}), (low, (r * 0.60, r * 0.66), paw, {L: 0.4, F: 0.6})], 9))
        size = low[1]
        parts.append(ball(add(low, (0, -size * 0.42, r * 0.35)), (r * 0.80, size * 0.62, r * 1.15), paw, {F: 1}, 10, 6,
                          change=lambda way, p: (p[0], max(p[1], 0.004), p[2])))
    return join(*parts).shaded(0, back * 1.2, 0.84, 1.05)


def wolf():
    beast = Beast(0.70, 0.42, 0.175, (0, 0.17, 0.20), 0.185, (0, -0.10, -0.42))
    grey, pale = color('#7d8798'), color('#dfe3e6')
    body = beast_body(beast, grey, pale, color('#4b5262'), pale, 0.18, 0.185, 0.25, 0.12, color('#5d6676'), 1.25, '#f2b83c', 1.6, color('#565e70'))
    mane = []
    for k in range(5):
        a = add(beast.head, (0, 0.08 - 0.07 * k, -0.10 - 0.065 * k))
        mane.append(tube([(a, (0.055, 0.05), color('#565e70'), {'Bip001 Neck': 1}), (add(a, (0, 0.05, -0.05)), (0.034, 0.03), color('#565e70'), {'Bip001 Neck': 1}),
                          (add(a, (0, 0.075, -0.13)), (0.004, 0.004), color('#565e70'), {'Bip001 Neck': 1})], 6))
    return beast, join(body, *mane)


def fox():
    beast = Beast(0.30, 0.20, 0.090, (0, 0.11, 0.08), 0.125, (0, 0.10, -0.30))
    return beast, beast_body(beast, color('#ec8f45'), color('#fff4e2'), color('#6a3a2c'), color('#fff4e2'), 0.15, 0.125, 0.115, 0.07, color('#6a3a2c'), 1.0, '#6ab0a0', 1.7)


def stag():
    """The mount: tall, patient, with a saddle."""
    beast = Beast(1.08, 0.58, 0.225, (0, 0.40, 0.24), 0.185, (0, 0.02, -0.20), True)
    fur, cream = color('#b98553'), color('#f4e4c6')
    body = beast_body(beast, fur, cream, color('#6a4630'), cream, 0.20, 0.180, 0.20, 0, color('#5a3f30'), 0.95, '#5a3a28', 0.75)
    parts = [body]
    horn, H = color('#efe0bf'), {'Bip001 Head': 1}
    for s in (-1, 1):
        a = add(beast.head, (s * 0.070, 0.155, 0.0))
        trunk = [a, add(a, (s * 0.09, 0.14, -0.06)), add(a, (s * 0.21, 0.27, -0.07)), add(a, (s * 0.25, 0.42, -0.02)), add(a, (s * 0.20, 0.55, 0.05))]
        parts.append(tube([(p, (r, r), horn, H) for p, r in zip(trunk, (0.034, 0.032, 0.028, 0.022, 0.008))], 8))
        for base, way in ((1, (0.02, 0.11, 0.14)), (2, (0.13, 0.12, 0.02)), (3, (0.10, 0.12, -0.04))):
            p = trunk[base]
            parts.append(tube([(p, (0.025, 0.025), horn, H), (add(p, (s * way[0] * 0.6, way[1] * 0.5, way[2] * 0.7)), (0.020, 0.020), horn, H),
                               (add(p, (s * way[0], way[1], way[2])), (0.007, 0.007), horn, H)], 7))
    y, C = beast.back, {'Bip001 Spine1': 0.6, 'Bip001': 0.4}
    cloth, leather, gold = color('#3f78b8'), color('#8a5a3c'), color('#e6b450')
    blanket = tube([((0, y * 0.815, z), (0.232 + g, y * 0.228 + g), t, C) for z, g, t in
                    ((-0.24, -0.02, gold), (-0.24, 0.012, gold), (-0.20, 0.014, gold), (-0.19, 0.012, cloth), (0.17, 0.012, cloth), (0.18, 0.014, gold), (0.22, 0.012, gold), (0.22, -0.02, gold))],
                   18, forward=(0, 1, 0))
    blanket.places = [(x, max(py, y * 0.74), z) for x, py, z in blanket.places]
    parts.append(blanket.finish())
    parts.append(ball((0, y * 1.055, -0.02), (0.135, 0.045, 0.20), leather, C, 14, 8, change=lambda way, p: (p[0], p[1] + 2.2 * (p[2] + 0.02) ** 2, p[2])))
    return beast, join(*parts)


# --- A jelly: no bones to speak of, all squeeze and stretch

def jelly():
    rig = Rig()
    rig.bone('root', None, (0, 0, 0)).bone('Bip001', 'root', (0, 0, 0)).bone('Bip001 Head', 'Bip001', (0, 0.34, 0))
    rig.bone('Bip001 HeadNub', 'Bip001 Head', (0, 0.78, 0))
    return rig, jelly_body(), jelly_clips()


def jelly_body():
    green, H = color('#7fd6a8'), {'Bip001 Head': 1}
    def drop(way, p):
        x, y, z = p
        wide = 1.12 - 0.30 * max(y - 0.25, 0) / 0.4
        return (x * wide, max(y, 0.0), z * wide)
    body = ball((0, 0.27, 0), (0.36, 0.34, 0.34), green, H, 22, 16, change=drop)
    body.weights = [{'Bip001': max(1 - p[1] / 0.5, 0.001), 'Bip001 Head': min(p[1] / 0.5, 1)} for p in body.places]
    body.shaded(0, 0.6, 0.70, 1.12)
    parts = [body, tube([((0, 0.55, 0), (0.05, 0.05), green, H), ((0, 0.66, -0.01), (0.03, 0.03), green, H), ((0.03, 0.73, 0.0), (0.012, 0.012), green, H)], 8)]
    def skin_at(x, y, out=0.0):
        up = min(max((y - 0.27) / 0.34, -1), 1)
        wide = 1.12 - 0.30 * max(y - 0.25, 0) / 0.4
        deep = max(1 - up * up - (x / (0.36 * wide)) ** 2, 0) ** 0.5
        return (x, y, 0.34 * deep * wide + out)
    for side in (-1, 1):
        leaf = ball((side * 0.08, 0.735, 0), (0.085, 0.014, 0.045), color('#f2c14e'), H, 10, 6, change=lambda way, p, s=side: (p[0], p[1] + abs(p[0]) * 0.4, p[2]))
        parts.append(leaf)
        e = skin_at(side * 0.115, 0.335, -0.004)
        parts.append(ball(e, (0.040, 0.058, 0.020), color('#23313a'), H, 10, 8))
        parts.append(ball(add(e, (0.012, 0.022, 0.016)), (0.013, 0.016, 0.008), (1, 1, 1), H, 8, 4))
        parts.append(ball(skin_at(side * 0.195, 0.262, -0.003), (0.036, 0.020, 0.014), color('#f29a9a'), H, 8, 4))
    parts.append(ball(skin_at(0, 0.275), (0.032, 0.015, 0.010), color('#23313a'), H, 8, 4))
    parts.append(ball((-0.17, 0.47, 0.17), (0.045, 0.030, 0.02), (1, 1, 1), H, 8, 4))
    return join(*parts)


def jelly_clips():
    made = []
    def save(names, seconds, at, loops=False):
        """at(share) -> (height, way up, way forward, lean, turn)"""
        count = max(round(seconds / step), 1)
        frames = [at(i / count) for i in range(count + 1)]
        sizes = [(f[0] ** -0.5, f[0], f[0] ** -0.5) for f in frames]
        track = ({'Bip001': [euler(f[3] * 0.5, f[4], 0) for f in frames], 'Bip001 Head': [euler(f[3], 0, 0) for f in frames]},
                 {'Bip001': [(0, f[1], f[2]) for f in frames]}, None, {'Bip001': sizes})
        for name in names.split():
            made.append((name, loops, step) + track)
    def hop(high, way=0.0):
        """It comes on in the air only, while the game moves it evenly: `way` metres in a round."""
        def at(t):
            air = max(sin(pi * (t - 0.3) / 0.55), 0) if 0.3 < t < 0.85 else 0
            squash = -0.24 * sin(pi * t / 0.3) if t < 0.3 else 0.20 * air if t < 0.85 else -0.20 * sin(pi * (t - 0.85) / 0.15)
            return (1 + squash, high * air, way * (min(max((t - 0.3) / 0.55, 0), 1) - t), 10 * air - 4, 0)
        return at
    def keys(*points):
        end = points[-1][0]
        listed = [(t, {'v': v}) for t, v in points]
        return lambda share: blend(listed, share * end)['v']
    rest = (1, 0, 0, 0, 0)
    save('idle idle-common standby show-loop', 1.6, lambda t: (1 + 0.05 * sin(2 * pi * t), 0, 0, 2 * sin(2 * pi * t + 1), 5 * sin(2 * pi * t)), True)
    save('run-01 walk', 0.7, hop(0.22, 0.84), True)
    save('run-02 run', 0.55, hop(0.32, 1.2), True)
    save('attack-01 attack-loop attack-02 cast-01', 0.8, keys((0, rest), (0.25, (0.62, 0, -0.08, -10, 0)), (0.40, (1.25, 0.30, 0.40, 24, 0)), (0.5, (0.74, 0, 0.44, 10, 0)), (0.8, rest)))
    save('attack-begin', 0.25, keys((0, rest), (0.25, (0.62, 0, -0.08, -10, 0))))
    save('attack-end', 0.3, keys((0, (0.74, 0, 0.44, 10, 0)), (0.3, rest)))
    save('hit-begin hit-loop', 0.35, keys((0, rest), (0.08, (0.70, 0, -0.10, -16, 12)), (0.2, (1.12, 0, -0.04, 4, 0)), (0.35, rest)))
    save('hit-end', 0.3, keys((0, (0.70, 0, -0.10, -16, 12)), (0.3, rest)))
    save('repell repell-common', 1.4, keys((0, rest), (0.25, (1.2, 0.7, -0.1, -60, 0)), (0.55, (0.5, 0, -0.1, 0, 0)), (0.9, (0.6, 0, 0, 0, 0)), (1.1, (1.15, 0, 0, 0, 0)), (1.4, rest)))
    save('stun', 1.2, lambda t: (0.86 + 0.04 * sin(4 * pi * t), 0, 0, 10 * sin(2 * pi * t), 16 * cos(2 * pi * t)), True)
    flat = (0.32, 0, 0, 0, 0)
    save('death', 0.9, keys((0, rest), (0.15, (1.3, 0.1, 0, 0, 0)), (0.45, flat), (0.9, flat)))
    save('dead', 0.5, lambda t: flat)
    save('show-begin idleshow', 1.0, hop(0.35))
    return made


# --- The stone guardian stands on people's bones, only larger

def golem():
    stone, moss, glow = color('#8d8a86'), color('#7ea35a'), color('#7fe0e8')
    def rock(at, size, weights, tone=stone, square=0.72, seed=0):
        def chip(way, p):
            k = 1 + 0.055 * sin(way[0] * 7 + seed) * cos(way[1] * 6 + seed * 2) + 0.04 * sin(way[2] * 9 + seed)
            return tuple(a + (b - a) * k for a, b in zip(at, p))
        shape = ball(at, size, tone, weights, 12, 8, square, chip)
        shape.colors = [mix(c, moss, min(max(n[1] * 1.8 - 0.9, 0), 1)) for n, c in zip(shape.normals, shape.colors)]
        return shape
    parts = [rock((0, 0.66, 0), (0.155, 0.10, 0.125), {'Bip001': 1}, seed=1), rock((0, 0.80, 0.01), (0.135, 0.085, 0.115), {'Bip001 Spine': 1}, seed=2),
             rock((0, 0.965, 0.005), (0.265, 0.150, 0.180), {'Bip001 Spine1': 1}, seed=3), rock((0, 1.175, 0.065), (0.115, 0.105, 0.110), {'Bip001 Head': 1}, seed=4),
             ball((0, 0.960, 0.170), (0.062, 0.062, 0.030), glow, {'Bip001 Spine1': 1}, 10, 6, 0.8)]
    for s in (-1, 1):
        parts.append(ball((s * 0.045, 1.190, 0.165), (0.024, 0.015, 0.014), glow, {'Bip001 Head': 1}, 8, 4))
        parts.append(rock((s * 0.050, 1.225, 0.150), (0.042, 0.018, 0.030), {'Bip001 Head': 1}, seed=5))
        side = 'L' if s < 0 else 'R'
        U, F, Ha = (f'Bip001 {side} {b}' for b in ('UpperArm', 'Forearm', 'Hand'))
        parts += [rock((s * 0.235, 1.005, 0), (0.130, 0.115, 0.125), {'Bip001 Spine1': 0.35, U: 0.65}, seed=6 + s),
                  rock((s * 0.228, 0.860, 0), (0.066, 0.085, 0.066), {U: 1}, seed=7 + s), rock((s * 0.310, 0.705, 0), (0.098, 0.118, 0.095), {F: 1}, seed=8 + s),
                  rock((s * 0.392, 0.560, 0), (0.100, 0.092, 0.102), {Ha: 1}, seed=9 + s),
                  rock((s * 0.092, 0.47, 0.0), (0.076, 0.110, 0.080), {f'Bip001 {side} Thigh': 1}, seed=10 + s),
                  rock((s * 0.094, 0.22, 0.0), (0.090, 0.120, 0.095), {f'Bip001 {side} Calf': 1}, seed=11 + s),
                  rock((s * 0.098, 0.055, 0.030), (0.098, 0.055, 0.125), {f'Bip001 {side} Foot': 1}, seed=12 + s)]
    for x, z, h in ((-0.14, -0.05, 0.16), (0.10, -0.09, 0.20), (0.20, 0.0, 0.12)):
        a, w = (x, 1.09, z), {'Bip001 Spine1': 1}
        parts.append(tube([(a, (0.045, 0.045), glow, w), (add(a, (x * 0.1, h * 0.7, -0.02)), (0.036, 0.036), glow, w), (add(a, (x * 0.2, h, -0.04)), (0.003, 0.003), glow, w)], 5))
    return join(*parts).shaded(0, 1.2, 0.82, 1.06)
