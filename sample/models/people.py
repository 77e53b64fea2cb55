"""How people are built and how they move."""
from math import cos, pi, sin

from rig import Poser, Rig, Strand, about, aim, back, euler, film, steps, swing, times, turned, whole
from shapes import add, mul, sub


def make_rig():
    rig = Rig()
    rig.bone('root', None, (0, 0, 0))
    rig.bone('Bip001', 'root', (0, 0.64, 0))
    rig.bone('Bip001 Spine', 'Bip001', (0, 0.72, 0))
    rig.bone('Bip001 Spine1', 'Bip001 Spine', (0, 0.86, 0))
    rig.bone('Bip001 Neck', 'Bip001 Spine1', (0, 1.02, 0))
    rig.bone('Bip001 Head', 'Bip001 Neck', (0, 1.08, 0))
    rig.bone('Bip001 HeadNub', 'Bip001 Head', (0, 1.64, 0))
    rig.bone('Bone_hair1', 'Bip001 Head', (0, 1.36, -0.20))
    rig.bone('Bone_hair2', 'Bone_hair1', (0, 1.16, -0.25))
    rig.bone('Bone_cape1', 'Bip001 Spine1', (0, 0.98, -0.11))
    rig.bone('Bone_cape2', 'Bone_cape1', (0, 0.68, -0.16))
    blade = about((1, 0, 0), 78)  # what is held points forward when the arm hangs down
    for side, s in (('L', -1), ('R', 1)):
        rig.bone(f'Bip001 {side} UpperArm', 'Bip001 Spine1', (s * 0.160, 0.965, 0))
        rig.bone(f'Bip001 {side} Forearm', f'Bip001 {side} UpperArm', (s * 0.2625, 0.7875, 0))
        rig.bone(f'Bip001 {side} Hand', f'Bip001 {side} Forearm', (s * 0.360, 0.6186, 0))
        rig.bone(f'guadian_{side.lower()}_hand', f'Bip001 {side} Hand', (s * 0.388, 0.570, 0.012), blade)
        rig.bone(f'guadian_{side.lower()}_talon', f'Bip001 {side} Hand', (s * 0.388, 0.570, 0.0), about((1, 0, 0), 180))
    rig.bone('guadian-shield', 'Bip001 L Forearm', (-0.34, 0.70, 0.03))
    rig.bone('guadian-TransSpell', 'Bip001 Spine1', (0.45, 1.25, 0.1))
    rig.bone('guadian_cb', 'Bip001 Spine1', (0, 0.93, -0.13))
    rig.bone('guadian_back_liandao', 'Bip001 Spine1', (0.05, 0.90, -0.15), about((0, 0, 1), 145))
    rig.bone('x_Weapon_B1', 'Bip001 Spine1', (0.16, 1.14, -0.17), about((0, 0, 1), 150))
    rig.bone('guadian_treasure_l', 'root', (-0.55, 1.35, -0.2))
    rig.bone('guadian_treasure_r', 'root', (0.55, 1.35, -0.2))
    rig.bone('guadian_treasure_l2', 'root', (-0.6, 0.9, -0.3))
    for side, s in (('L', -1), ('R', 1)):
        rig.bone(f'Bip001 {side} Thigh', 'Bip001', (s * 0.088, 0.61, 0))
        rig.bone(f'Bip001 {side} Calf', f'Bip001 {side} Thigh', (s * 0.092, 0.35, 0.012))
        rig.bone(f'Bip001 {side} Foot', f'Bip001 {side} Calf', (s * 0.094, 0.085, 0))
    return rig


bones = make_rig()
held = turned(bones.turn['guadian_r_hand'], (0, 1, 0))  # where a blade points at rest


# --- Poses. Angles in degrees (x: forward, y: to the right, z: to the left side); places in metres. Hands go to
# a place seen from the shoulder, in lengths of the arm: out to the side, up, forward. Feet move from where they
# stand at rest: out, up, forward. `blade` is where a sword points in the model.

stand = {
    'p': (0, -0.012, 0), 'pr': (0, 0, 0), 's': (0, 0, 0), 's1': (0, 0, 0), 'n': (0, 0, 0), 'h': (0, 0, 0),
    'fl': (0.015, 0, 0), 'fr': (0.015, 0, 0), 'tl': (0, -8), 'tr': (0, 8),
    'al': (0.22, -0.95, 0.08), 'ar': (0.22, -0.95, 0.08), 'el': (0.55, -0.1, -1), 'er': (0.55, -0.1, -1),
    'hl': (0, 0, 0), 'hr': (0, 0, 0),
}


def pose(base=stand, **changes):
    return {**base, **changes}


def blend(keys, time):
    """Through the keys without stopping at any; `keys`: [(time, pose)]."""
    times_ = [t for t, _ in keys]
    i = max(k for k in range(len(keys)) if times_[k] <= time + 1e-9)
    if i == len(keys) - 1:
        return dict(keys[i][1])
    span = times_[i + 1] - times_[i]
    t = (time - times_[i]) / span
    result = {}
    for part, a in keys[i][1].items():
        b = keys[i + 1][1][part]
        def slope(k, axis):
            if k == 0 or k == len(keys) - 1:
                return 0.0
            before, after = keys[k - 1][1][part][axis], keys[k + 1][1][part][axis]
            here = keys[k][1][part][axis]
            if (here - before) * (after - here) <= 0:
                return 0.0  # a turning point isn't overshot
            return (after - before) / (times_[k + 1] - times_[k - 1])
        values = []
        for axis in range(len(a)):
            m0, m1 = slope(i, axis) * span, slope(i + 1, axis) * span
            values.append((2 * t**3 - 3 * t**2 + 1) * a[axis] + (t**3 - 2 * t**2 + t) * m0 +
                          (3 * t**2 - 2 * t**3) * b[axis] + (t**3 - t**2) * m1)
        result[part] = tuple(values)
    return result


def apply(rig, shape):
    poser = Poser(rig)
    poser.set('root').set('Bip001', euler(*shape['pr']), add(rig.place['Bip001'], shape['p']))
    for bone, part in (('Spine', 's'), ('Spine1', 's1'), ('Neck', 'n'), ('Head', 'h')):
        poser.set(f'Bip001 {bone}', euler(*shape[part]))
    chest = poser.turn['Bip001 Spine1']
    arm = rig.span('Bip001 R UpperArm', 'Bip001 R Forearm') + rig.span('Bip001 R Forearm', 'Bip001 R Hand')
    for side, s in (('L', -1), ('R', 1)):
        low = side.lower()
        out, up, forward = shape['a' + low]
        upper = f'Bip001 {side} UpperArm'
        poser.set(upper)
        target = add(poser.at[upper], turned(chest, (s * out * arm, up * arm, forward * arm)))
        pole = shape['e' + low]
        pole = turned(chest, (s * pole[0], pole[1], pole[2]))
        forearm, hand = f'Bip001 {side} Forearm', f'Bip001 {side} Hand'
        way = poser.limb(upper, forearm, hand, target, pole)
        along = sub(rig.place[hand], rig.place[forearm])
        if 'g' + low in shape:
            poser.set_world(hand, times(chest, whole(shape['g' + low])))
        elif side == 'R' and 'blade' in shape:
            free = poser.turn[forearm]
            poser.set_world(hand, times(swing(turned(free, held), shape['blade']), free))
        else:
            x, y, z = shape['h' + low]
            poser.set_world(hand, times(aim(along, (0, 0, -1), way, pole), euler(x, s * y, s * z)))
    for side, s in (('L', -1), ('R', 1)):
        low = side.lower()
        out, up, forward = shape['f' + low]
        pitch, yaw = shape['t' + low]
        target = add(rig.place[f'Bip001 {side} Foot'], (s * out, up, forward))
        hips = poser.turn['Bip001']
        knee = add(turned(hips, (s * 0.12, 0, 0.5)), turned(euler(0, yaw), (0, 0, 0.5)))
        poser.limb(f'Bip001 {side} Thigh', f'Bip001 {side} Calf', f'Bip001 {side} Foot', target, knee)
        poser.set_world(f'Bip001 {side} Foot', euler(pitch, yaw))
    return poser


def record(rig, name, seconds, at, loops=False, events=None, wind=(0, 0, 0)):
    """at(share of the clip) -> pose."""
    strands = [Strand(rig, ['Bone_hair1', 'Bone_hair2'], 0.2, wind=mul(wind, 0.5)),
               Strand(rig, ['Bone_cape1', 'Bone_cape2'], 0.3, stiffness=0.05, weight=0.004, wind=wind)]
    return film(name, seconds, lambda share: apply(rig, at(share)), strands, loops, events)


def keyed(*keys):
    end = keys[-1][0]
    return lambda share: blend(keys, share * end)


def gripped(*keys):
    """For people: their hands turn the shortest way from key to key, so each key gets their turns in the chest's frame."""
    made, before = [], {}
    for time, shape in keys:
        poser = apply(bones, shape)
        shape = {part: value for part, value in shape.items() if part != 'blade'}
        for part, side in (('gl', 'L'), ('gr', 'R')):
            turn = times(back(poser.turn['Bip001 Spine1']), poser.turn[f'Bip001 {side} Hand'])
            near = sum(a * b for a, b in zip(turn, before.get(part, turn)))
            shape[part] = before[part] = turn if near >= 0 else tuple(-a for a in turn)
        made.append((time, shape))
    return made


def acted(*keys):
    return keyed(*gripped(*keys))


# --- Walking: each foot is on the ground for a part of the round and swings forward in the rest

def stride(share, on_ground, reach, lift):
    share %= 1
    if share < on_ground:
        t = share / on_ground
        return (reach * (1 - 2 * t), 0.0, -6 + 22 * max(t - 0.6, 0) / 0.4)
    t = (share - on_ground) / (1 - on_ground)
    ease = t * t * (3 - 2 * t)
    return (reach * (2 * ease - 1), lift * sin(pi * t) ** 0.9, 16 + 34 * sin(pi * min(t * 1.4, 1)) - 22 * t)


def gait(on_ground, reach, lift, bounce, lean, swing, arm, sway=1.0, sink=-0.03, armed=False, hold=None):
    def at(share):
        left, right = stride(share, on_ground, reach, lift), stride(share + 0.5, on_ground, reach, lift)
        wave, twice = sin(2 * pi * share + 0.6), cos(4 * pi * (share - on_ground / 2))
        shape = pose(
            p=(0.012 * sway * sin(2 * pi * (share - 0.05)), sink - bounce * twice, 0),
            pr=(lean * 0.4, -7 * sway * wave, 3.0 * sway * sin(2 * pi * share)),
            s=(lean * 0.4, 5 * sway * wave, -2 * sway * sin(2 * pi * share)),
            s1=(lean * 0.3 + 1.5 * twice, 7 * sway * wave, -1.5 * sway * sin(2 * pi * share)),
            n=(-lean * 0.4, -3 * wave, 0), h=(-lean * 0.5 - 1.5 * twice, -2 * wave, 1.5 * sway * wave),
            fl=(-0.02, left[1], left[0]), fr=(-0.02, right[1], right[0]), tl=(left[2], -4), tr=(right[2], 4))
        for side, sign in (('l', -1), ('r', 1)):
            w = sign * wave
            shape['a' + side] = (arm[0], arm[1] + 0.22 * swing * w, arm[2] + 0.55 * swing * w)
            shape['h' + side] = (0, 0, 0)
        if hold:
            shape.update(hold(share))
        return shape
    return at


# Villagers are in no hurry: 1.4 m/s.
amble = gait(0.58, 0.30, 0.09, 0.016, 3, 0.7, (0.30, -0.86, 0.10), sink=-0.055)


def breathe(base, seconds_share, depth=1.0, sway=1.0):
    """Soft life in a standing pose."""
    a, b = sin(2 * pi * seconds_share), sin(2 * pi * seconds_share - 0.9)
    shape = dict(base)
    def plus(part, *change):
        shape[part] = tuple(x + y for x, y in zip(shape[part], change))
    plus('p', 0.006 * sway * cos(2 * pi * seconds_share), 0.007 * depth * a, 0)
    plus('s', -0.6 * depth * a, 0, 0.8 * sway * b)
    plus('s1', -1.8 * depth * a, 0, 0.6 * sway * b)
    plus('h', 1.6 * depth * b, 1.5 * sway * b, -1.2 * sway * b)
    plus('al', 0.015 * depth * a, 0.012 * depth * b, 0.01 * b)
    plus('ar', 0.015 * depth * a, 0.012 * depth * b, 0.01 * b)
    return shape


relaxed = {
    1: pose(p=(0, -0.018, 0), fl=(0.045, 0, 0.02), fr=(0.045, 0, -0.01), tl=(0, -14), tr=(0, 16),
            al=(0.27, -0.92, 0.10), ar=(0.27, -0.92, 0.10), s1=(-2, 0, 0)),
    2: pose(p=(0.022, -0.015, 0), pr=(0, 0, -3.5), s=(0, 0, 2.5), s1=(-2, 0, 1.5), h=(0, 0, 2),
            fl=(0.01, 0, 0.03), fr=(-0.005, 0, 0), tl=(0, -10), tr=(0, 12),
            al=(0.30, -0.88, 0.18), ar=(0.22, -0.94, 0.04), hl=(0, 0, 18), hr=(0, 0, 18)),
}
ready = {
    'etSword': pose(p=(0, -0.065, 0.01), pr=(4, -22, 0), s=(5, 6, 0), s1=(4, 8, 0), n=(-4, 4, 0), h=(-5, 6, 0),
                    fl=(0.07, 0, 0.13), fr=(0.07, 0, -0.13), tl=(0, -12), tr=(0, 34),
                    ar=(0.42, -0.42, 0.42), al=(0.30, -0.42, 0.50), er=(0.8, -0.5, -0.8), el=(0.9, -0.5, -0.6),
                    blade=(-0.05, 0.60, 0.80)),
    'etTalon': pose(p=(0, -0.095, 0.02), pr=(14, 16, 0), s=(10, -4, 0), s1=(8, -6, 0), n=(-12, -2, 0), h=(-14, -4, 0),
                    fl=(0.08, 0, -0.13), fr=(0.08, 0, 0.13), tl=(0, -34), tr=(0, 12),
                    ar=(0.50, -0.40, 0.55), al=(0.62, -0.50, 0.22), er=(1, 0.1, -0.6), el=(1, 0.1, -0.6),
                    hr=(-25, 0, 10), hl=(-25, 0, 10)),
}
lying = pose(p=(0, -0.535, -0.12), pr=(-86, 0, 4), s=(-2, 0, 0), s1=(-3, 4, 0), n=(4, 6, 0), h=(6, 22, 0),
             fl=(0.10, 0.0, 0.36), fr=(0.13, 0.02, 0.42), tl=(-62, -30), tr=(-60, 36),
             al=(0.80, -0.52, -0.16), ar=(0.66, 0.62, -0.10), el=(0.2, -1, 0.3), er=(0.4, -1, 0.3))
seated = pose(p=(0, -0.50, 0), pr=(2, 0, 0), s=(2, 0, 0), s1=(1, 0, 0), h=(-3, 0, 0),
              fl=(0.20, -0.42, 0.08), fr=(0.20, -0.42, 0.08), tl=(0, -22), tr=(0, 22),
              al=(0.05, -0.62, 0.62), ar=(0.05, -0.62, 0.62), el=(1, -0.3, -0.4), er=(1, -0.3, -0.4))


def clips(rig):
    """All motions by name: for each sex (1, 2) and weapon class, and the shared ones."""
    made = []

    def save(names, seconds, at, loops=False, events=None, wind=(0, 0, 0)):
        first = None
        for name in [names] if isinstance(names, str) else names:
            if first is None:
                first = record(rig, name, seconds, at, loops, events, wind)
                made.append(first)
            else:
                made.append((name,) + first[1:])

    both = ('etSword', 'etTalon')
    # Feet go back over the ground as fast as the game moves people: 5 m/s.
    jog = gait(0.25, 0.30, 0.20, 0.032, 14, 1.1, (0.34, -0.56, 0.16), sink=-0.06)
    walk = gait(0.58, 0.17, 0.075, 0.012, 3, 0.55, (0.30, -0.86, 0.10), sway=0.9)
    stroll = gait(0.58, 0.16, 0.07, 0.012, 1, 0.5, (0.36, -0.84, 0.10), sway=1.7)
    for sex in (1, 2):
        def of(name, classes=both):
            return [f'{name}_{sex}_{c}' for c in classes]
        extra = ['idle'] if sex == 1 else []
        save(of('idle') + extra, 3.2, lambda t: breathe(relaxed[sex], t), True)
        save(of('run-01') + (['run-01', 'run-01-common', 'xpg-vam-run-01-common'] if sex == 1 else []), 0.5,
             jog if sex == 1 else gait(0.25, 0.29, 0.19, 0.030, 12, 1.0, (0.42, -0.56, 0.14), sway=1.2, sink=-0.06),
             True, steps('Play_footstep', 0.5, 0.02, 0.52), (0, 0.002, -0.016))
        save(of('walk') + (['walk', 'walk-common'] if sex == 1 else []), 1.0, walk if sex == 1 else stroll, True,
             steps('Play_footstep', 1.0, 0.02, 0.52), (0, 0, -0.004))

        def greet(base):
            wave_ = [(0.45 + 0.2 * i, pose(base, ar=(0.52 + (0.16 if i % 2 else -0.04), 0.62, 0.25), er=(1, -0.6, -0.2),
                                          hr=(0, 0, -18 if i % 2 else 12), h=(0, 4, -7), s1=(-2, 0, 3))) for i in range(5)]
            return acted((0, base), *wave_, (1.8, base))
        save(of('idleshow') + of('show-begin') + (['show-begin', 'idleshow'] if sex == 1 else []), 1.8, greet(relaxed[sex]))
        save(of('show-loop') + of('pose1') + of('pose2') + (['show-loop', 'pose1', 'pose2'] if sex == 1 else []), 3.2,
             lambda t: breathe(pose(relaxed[sex], al=(0.42, -0.40, 0.10), ar=(0.42, -0.40, 0.10), el=(1, 0, -0.5),
                                    er=(1, 0, -0.5), s1=(-5, 0, 0), h=(-2, 0, 3)), t), True)
        save(of('show-end') + (['show-end'] if sex == 1 else []), 0.5, acted((0, relaxed[sex]), (0.5, relaxed[sex])))
        for c in both:
            base = ready[c]
            def own(name):
                names = [f'{name}_{sex}_{c}']
                if sex == 1 and c == 'etSword':
                    names += [name]
                    if name in ('standby', 'run-02', 'stun', 'repell'):
                        names += [f'{name}-common']
                return names
            save(own('standby') + (['xpg-vam-idle-01-common'] if sex == 1 and c == 'etTalon' else []), 1.6,
                 lambda t: breathe(base, t, 1.5, 0.6), True)
            if c == 'etSword':
                arms = lambda t: {'ar': (0.62, -0.62, -0.30 + 0.06 * sin(4 * pi * t)), 'er': (1, -0.2, -0.8),
                                  'blade': (0.30, -0.25, -0.92), 'al': (0.30, -0.52 + 0.16 * sin(2 * pi * t + 3.7),
                                                          0.26 + 0.40 * sin(2 * pi * t + 3.7))}
            else:
                arms = lambda t: {'ar': (0.62, -0.50, -0.52), 'al': (0.62, -0.50, -0.52), 'er': (1, 0.3, -0.3),
                                  'el': (1, 0.3, -0.3), 'hr': (30, 0, 0), 'hl': (30, 0, 0)}
            save(own('run-02') + (['xpg-vam-run-02-common'] if sex == 1 and c == 'etTalon' else []), 0.5,
                 gait(0.25, 0.31, 0.20, 0.034, 20 if c == 'etSword' else 30, 1.0, (0.34, -0.56, 0.16), sink=-0.07, hold=arms),
                 True, steps('Play_footstep', 0.5, 0.02, 0.52), (0, 0.003, -0.022))
            attacks(save, own, base, c)
            harm(save, own, base)
    gather(save)
    save(['dance_1', 'idle_1_dance_02-common', 'idle_2_dance_02-common'], 2.0, dance, True)
    ride = lambda t: breathe(seated, t, 1.0, 0.5)
    save(['ride-idle', 'ride-idle-02'], 2.4, ride, True)
    save('ride-run', 0.42, lambda t: pose(seated, p=(0, -0.485 + 0.03 * sin(2 * pi * t), 0),
                                         pr=(10 + 4 * sin(2 * pi * t + 1), 0, 0), s1=(4 - 5 * sin(2 * pi * t + 0.4), 0, 0),
                                         h=(-10 + 3 * sin(2 * pi * t), 0, 0)), True, None, (0, 0.003, -0.02))
    return made


def attacks(save, own, base, c):
    if c == 'etSword':
        up = pose(base, p=(0, -0.03, -0.03), pr=(-2, 24, 0), s=(-6, 8, 0), s1=(-8, 14, 0), h=(2, -22, 0),
                  ar=(0.42, 0.78, -0.18), er=(1, 0.4, -0.3), blade=(0.05, 0.85, -0.53), al=(0.30, -0.30, 0.62))
        down = pose(base, p=(0, -0.12, 0.10), pr=(12, -26, 0), s=(14, -10, 0), s1=(14, -16, 0), h=(-16, 24, 0),
                    fl=(0.07, 0, 0.24), ar=(0.06, -0.52, 0.72), blade=(-0.15, -0.25, 0.96), al=(0.62, -0.50, -0.30))
        out = pose(base, p=(0, -0.07, 0), pr=(2, -48, 0), s=(2, -14, 0), s1=(0, -20, 0), h=(-4, 50, 0),
                   ar=(-0.42, -0.18, 0.66), blade=(-0.80, 0.25, 0.55), al=(0.50, -0.40, 0.30))
        sweep = pose(base, p=(0, -0.10, 0.06), pr=(6, 34, 0), s=(4, 16, 0), s1=(2, 22, 0), h=(-4, -46, 0),
                     ar=(0.94, -0.10, 0.16), blade=(0.80, -0.05, 0.60), al=(0.62, -0.46, -0.20), fl=(0.07, 0, 0.18))
        drawn = pose(base, p=(0, -0.09, -0.06), pr=(4, 42, 0), s1=(0, 16, 0), h=(-4, -46, 0),
                     ar=(0.46, -0.34, -0.36), blade=(0.75, 0.05, 0.65), al=(0.14, -0.14, 0.82), er=(1, 0.2, -0.8))
        thrust = pose(base, p=(0, -0.13, 0.16), pr=(12, -34, 0), s=(8, -10, 0), s1=(6, -14, 0), h=(-14, 46, 0),
                      ar=(0.10, -0.06, 0.98), blade=(0.15, 0.10, 0.98), al=(0.70, -0.36, -0.44), fl=(0.07, 0, 0.30), fr=(0.07, 0.0, -0.16))
    else:
        up = pose(base, pr=(4, -30, 0), s1=(0, -18, 0), h=(-6, 34, 0), ar=(0.72, 0.50, -0.30), er=(1, 0.3, -0.4))
        down = pose(base, p=(0, -0.12, 0.12), pr=(20, 30, 0), s=(10, 8, 0), s1=(10, 14, 0), h=(-22, -38, 0),
                    ar=(-0.32, -0.52, 0.62), al=(0.72, 0.30, -0.20), fr=(0.08, 0, 0.26))
        out, sweep = down, pose(base, p=(0, -0.12, 0.16), pr=(20, -32, 0), s1=(10, -16, 0), h=(-22, 38, 0),
                                al=(-0.32, -0.50, 0.64), ar=(0.72, -0.20, -0.34), fr=(0.08, 0, 0.26))
        drawn = pose(base, p=(0, -0.17, -0.06), pr=(28, 0, 0), s1=(10, 0, 0), h=(-30, 0, 0),
                     ar=(0.80, -0.10, -0.56), al=(0.80, -0.10, -0.56), er=(1, 0.4, 0), el=(1, 0.4, 0))
        thrust = pose(base, p=(0, -0.08, 0.18), pr=(18, 0, 0), s1=(8, 0, 0), h=(-24, 0, 0),
                      ar=(0.10, -0.10, 0.96), al=(0.10, -0.10, 0.96), fr=(0.08, 0, 0.30))
    save(own('attack-01') + own('attack-loop'), 0.7, acted((0, base), (0.2, up), (0.33, down), (0.42, down), (0.7, base)))
    save(own('attack-02'), 0.7, acted((0, base), (0.18, out), (0.32, sweep), (0.42, sweep), (0.7, base)))
    save(own('attack-03'), 0.8, acted((0, base), (0.26, drawn), (0.38, thrust), (0.5, thrust), (0.8, base)))
    save(own('attack-begin'), 0.2, acted((0, base), (0.2, up)))
    save(own('attack-end'), 0.3, acted((0, down), (0.3, base)))
    gather_power = pose(base, p=(0, -0.10, 0), pr=(6, 0, 0), s1=(10, 0, 0), h=(6, 0, 0), ar=(-0.02, -0.30, 0.50),
                        al=(-0.02, -0.30, 0.50), er=(1, -0.2, -0.2), el=(1, -0.2, -0.2), hr=(-30, 0, 0))
    release = pose(base, p=(0, -0.02, 0.03), pr=(-6, 0, 0), s1=(-10, 0, 0), h=(-10, 0, 0), ar=(0.56, 0.72, 0.34),
                   al=(0.56, 0.72, 0.34), er=(1, -0.4, -0.3), el=(1, -0.4, -0.3), hr=(-40, 0, 0))
    if 'blade' in base:
        release['blade'] = (0.25, 0.95, 0.20)
    save(own('cast-01'), 1.2, acted((0, base), (0.35, gather_power), (0.6, gather_power), (0.75, release), (0.95, release), (1.2, base)))
    save(own('cast-loop'), 1.0, lambda t: breathe(gather_power, t, 2.5, 0.5), True)

    spun = gripped((0, base), (0.15, out), (0.3, sweep), (0.7, sweep), (1, base))

    def whirl(t):
        spin = min(max((t - 0.15) / 0.6, 0), 1)
        spin = spin * spin * (3 - 2 * spin)
        shape = blend(spun, t)
        x, y, z = shape['pr']
        # The feet go round with the body.
        angle = 2 * pi * spin
        for part, s in (('fl', -1), ('fr', 1)):
            o, up_, f = shape[part]
            px, pz = s * (0.094 + o), f
            qx, qz = px * cos(angle) + pz * sin(angle), -px * sin(angle) + pz * cos(angle)
            shape[part] = (s * qx - 0.094, up_ + 0.05 * abs(sin(angle)) * (1 if s > 0 else 0.6), qz)
        shape['pr'] = (x, y + 360 * spin, z)
        shape['tl'] = (shape['tl'][0], shape['tl'][1] + 360 * spin)
        shape['tr'] = (shape['tr'][0], shape['tr'][1] + 360 * spin)
        return shape
    save(own('whirl-01'), 1.0, whirl)


def harm(save, own, base):
    fallen = pose(lying, blade=(0.75, -0.06, -0.66)) if 'blade' in base else lying
    struck = pose(base, p=(0, -0.05, -0.07), pr=(-10, 10, 0), s=(-6, 0, 0), s1=(-10, 12, 0), n=(8, 0, 0), h=(16, -10, 6),
                  ar=(0.72, -0.46, 0.20), al=(0.66, -0.30, 0.34))
    save(own('hit-begin') + own('hit-loop'), 0.35, acted((0, base), (0.08, struck), (0.35, base)))
    save(own('hit-end'), 0.35, acted((0, struck), (0.35, base)))
    high = pose(p=(0, 0.42, -0.10), pr=(-62, 0, 8), s=(12, 0, 0), s1=(10, 0, 0), h=(20, 0, 0),
                fl=(0.10, 0.56, 0.42), fr=(0.12, 0.66, 0.34), tl=(-40, 0), tr=(-60, 0),
                al=(0.82, 0.30, 0.42), ar=(0.78, 0.36, 0.40))
    landed = pose(fallen, p=(0, -0.53, -0.12))
    rising = pose(p=(0, -0.32, 0), pr=(34, 0, 0), s=(16, 0, 0), s1=(12, 0, 0), h=(-20, 0, 0), fl=(0.04, 0, 0.12),
                  fr=(0.05, 0, -0.16), tr=(34, 10), al=(0.30, -0.80, 0.36), ar=(0.30, -0.80, 0.36))
    save(own('repell'), 1.5, acted((0, base), (0.22, high), (0.42, pose(high, p=(0, 0.24, -0.14), pr=(-78, 0, 6))),
                                   (0.6, landed), (0.95, landed), (1.22, rising), (1.5, base)))
    save(own('stun'), 1.4, lambda t: pose(
        p=(0.02 * cos(2 * pi * t), -0.06, 0.02 * sin(2 * pi * t)), pr=(4, 0, 3 * sin(2 * pi * t)),
        s=(8, 0, 3 * cos(2 * pi * t)), s1=(10, 0, 4 * sin(2 * pi * t)), n=(8, 0, 0),
        h=(12 + 7 * sin(2 * pi * t), 0, 10 * cos(2 * pi * t)), fl=(0.03, 0, 0.05), fr=(0.04, 0, -0.04),
        al=(0.32, -0.88, 0.20 + 0.05 * sin(2 * pi * t)), ar=(0.32, -0.88, 0.20 - 0.05 * sin(2 * pi * t))), True)
    knees = pose(p=(0, -0.24, -0.02), pr=(6, 0, 0), s=(14, 0, 0), s1=(16, 0, 4), h=(24, 0, 6), fl=(0.04, 0, -0.10),
                 fr=(0.04, 0, -0.14), tl=(40, 0), tr=(40, 0), al=(0.30, -0.90, 0.24), ar=(0.30, -0.90, 0.24))
    back_ = pose(knees, p=(0, -0.36, -0.08), pr=(-40, 0, 4), s=(4, 0, 0), s1=(2, 0, 0), fl=(0.08, 0, 0.10),
                 fr=(0.10, 0, 0.16), tl=(-20, -10), tr=(-20, 14), al=(0.80, -0.30, 0.30), ar=(0.80, 0.10, 0.30))
    save(own('death'), 1.4, acted((0, base), (0.14, struck), (0.5, knees), (0.82, back_), (1.05, fallen),
                                  (1.14, pose(fallen, p=(0, -0.52, -0.12))), (1.25, fallen), (1.4, fallen)))
    save(own('dead'), 0.5, lambda t: fallen)


def gather(save):
    crouch = pose(p=(0, -0.27, 0), pr=(18, 0, 0), s=(18, 0, 0), s1=(10, 0, 0), n=(-6, 0, 0), h=(4, 0, 0),
                  fl=(0.05, 0, 0.13), fr=(0.05, 0, -0.15), tr=(38, 8), al=(0.05, -0.62, 0.56), ar=(0.02, -0.78, 0.52))
    def work(t):
        a = sin(2 * pi * t)
        return pose(crouch, ar=(0.02 + 0.05 * a, -0.76 + 0.12 * max(a, 0), 0.50 + 0.07 * a),
                    al=(0.08 - 0.04 * a, -0.66 + 0.06 * max(-a, 0), 0.54), s1=(10 + 3 * a, 4 * a, 0), h=(4, -3 * a, 0))
    save(['collect', 'collect-common'], 0.9, work, True)
    save(['collect-begin', 'collect-begin-common'], 0.45, acted((0, relaxed[1]), (0.45, crouch)))
    save(['collect-end', 'collect-end-common'], 0.45, acted((0, crouch), (0.45, relaxed[1])))


def tell(t):
    """Whoever tells a story: one hand opens, then both, and the head goes along."""
    base = pose(relaxed[1], al=(0.16, -0.62, 0.42), ar=(0.16, -0.62, 0.42), el=(1, -0.6, -0.3), er=(1, -0.6, -0.3))
    open_ = pose(base, ar=(0.46, -0.22, 0.62), er=(1, -0.8, -0.2), hr=(-24, 0, -10), h=(-3, -8, 4), s1=(-3, -5, 0))
    wide = pose(base, ar=(0.62, -0.20, 0.50), al=(0.62, -0.20, 0.50), er=(1, -0.8, -0.2), el=(1, -0.8, -0.2), h=(-6, 3, -3), s1=(-6, 2, 0))
    point = pose(base, al=(0.58, 0.02, 0.66), el=(1, -0.8, -0.2), h=(2, 14, -3), s1=(0, 8, 0))
    return blend([(0, base), (0.12, open_), (0.24, open_), (0.36, base), (0.48, wide), (0.60, wide), (0.70, base), (0.80, point), (0.90, point), (1, base)], t)


def dance(t):
    a, b = sin(2 * pi * t), sin(4 * pi * t)
    return pose(p=(0.05 * a, -0.05 + 0.03 * abs(b), 0), pr=(0, 10 * a, -7 * a), s=(0, 0, 6 * a), s1=(0, -10 * a, 5 * a),
                h=(4 * b, 8 * a, 8 * a), fl=(0.05, 0.05 * max(a, 0), 0.02), fr=(0.05, 0.05 * max(-a, 0), 0.02),
                al=(0.50, 0.10 + 0.5 * a, 0.34), ar=(0.50, 0.10 - 0.5 * a, 0.34), el=(1, -0.8, 0), er=(1, -0.8, 0))
