"""What people wear: bodies, heads and hair as skins for their bones."""
from math import cos, pi, sin, sqrt

from shapes import add, ball, color, join, mix, mul, tube, unit

head_at, head_size = (0, 1.285, 0.01), (0.208, 0.222, 0.200)
HEAD, SPINE, CHEST, HIPS = 'Bip001 Head', 'Bip001 Spine', 'Bip001 Spine1', 'Bip001'
skin_tones = {'fair': color('#f6cfae'), 'tan': color('#dca27a'), 'pale': color('#ecd9d6')}


def other_side(bone):
    for a, b in ((' L ', ' R '), ('_l_', '_r_')):
        if a in bone:
            return bone.replace(a, b)
        if b in bone:
            return bone.replace(b, a)
    return bone


def both(shape):
    return join(shape, shape.mirrored(other_side))


def on_face(x, y, out=0.0):
    """The place on the face below (x, y), seen from the middle of the head."""
    share = 1 - (x / head_size[0]) ** 2 - (y / head_size[1]) ** 2
    return add(head_at, (x, y, head_size[2] * sqrt(max(share, 0)) + out))


def head(skin, eyes, brows, sex):
    w = {HEAD: 1}
    def chin(way, place):
        x, y, z = place
        low = max(-way[1], 0)
        return (x * (1 - 0.20 * low ** 2), y + 0.012 * low, z + 0.020 * low - 0.012 * max(way[2], 0) * max(way[1], 0))
    blush = mix(skin, color('#f08a78'), 0.55)
    parts = [ball(head_at, head_size, skin, w, 18, 12, change=chin).shaded(1.06, 1.4, 0.90, 1.0)]
    dark = color('#2b2230')
    for s in (-1, 1):
        at = on_face(s * 0.078, -0.022, -0.006)
        tilt = s * 0.012
        def lay(way, place, at=at, tilt=tilt):  # along the curve of the face
            return (place[0], place[1], place[2] - abs(place[0]) * 0.35 + abs(at[0]) * 0.35 + (at[1] - place[1]) * -0.02)
        parts.append(ball(at, (0.030, 0.044, 0.012), dark, w, 12, 8, change=lay))
        parts.append(ball(add(at, (0, -0.012, 0.006)), (0.023, 0.026, 0.009), eyes, w, 10, 6, change=lay))
        parts.append(ball(add(at, (0.009, 0.017, 0.011)), (0.010, 0.012, 0.004), (1, 1, 1), w, 8, 4))
        parts.append(ball(on_face(s * 0.120, -0.078, -0.010), (0.026, 0.015, 0.008), blush, w, 10, 6))
        parts.append(ball(on_face(s * 0.080, 0.048, -0.002), (0.032, 0.006 if sex == 2 else 0.009, 0.010), brows, w, 8, 4,
                          change=lambda way, p, s=s: (p[0], p[1] - (abs(p[0]) - 0.085) ** 2 * 9 + (abs(p[0]) - 0.08) * (0.22 if sex == 1 else 0.05),
                                                        p[2] - abs(p[0]) * 0.3 + 0.024)))
        ear = add(head_at, (s * 0.200, -0.030, -0.005))
        parts.append(ball(ear, (0.024, 0.042, 0.030), mix(skin, color('#e8a088'), 0.25), w, 8, 6))
        if sex == 2:  # lashes
            parts.append(ball(add(at, (s * 0.027, 0.020, -0.004)), (0.014, 0.006, 0.007), dark, w, 6, 4))
    parts.append(ball(on_face(0, -0.060, 0.002), (0.012, 0.010, 0.012), mix(skin, color('#e8937c'), 0.35), w, 8, 6))
    parts.append(ball(on_face(0, -0.112, 0.000), (0.030, 0.008, 0.010), color('#b4524e'), w, 10, 4,
                      change=lambda way, p: (p[0], p[1] + p[0] ** 2 * 9, p[2])))
    neck = tube([((0, 1.00, -0.005), (0.062, 0.058), skin, {CHEST: 0.5, 'Bip001 Neck': 0.5}),
                 ((0, 1.12, 0.0), (0.056, 0.054), skin, {HEAD: 1})], 10)
    return join(*parts, neck.shaded(1.0, 1.14, 0.78, 0.9))


def cap(tone, line, grow=1.10, back=-0.16, side=0.02, bangs=0.0):
    """Hair that lies on the head down to `line` in front, lower at the sides and behind."""
    w = {HEAD: 1}
    def shape(way, place):
        x, y, z = sub_head(place)
        front = max(way[2], 0)
        edge = line * front ** 0.7 + (side if way[2] > -0.2 else side) * (1 - abs(way[2])) + back * max(-way[2], 0) ** 0.6
        edge += bangs * sin(way[0] * 9) * front
        if y < edge:  # goes under the skin there
            return add(head_at, mul((x, y, z), 0.84))
        return place
    radii = tuple(r * grow for r in head_size)
    return ball(add(head_at, (0, 0.012, -0.008)), radii, tone, w, 22, 16, change=shape).shaded(1.2, 1.55, 0.82, 1.08)


def sub_head(place):
    return tuple(a - b for a, b in zip(place, head_at))


def lock(points, width, tone, weights=None, depth=0.6):
    """A strand from its root to a pointed tip."""
    count = len(points)
    rings = []
    for i, p in enumerate(points):
        t = i / (count - 1)
        size = width * (0.75 + 0.9 * t - 1.62 * t * t)
        rings.append((p, (max(size, 0.003), max(size * depth, 0.003)), tone, weights(t) if weights else {HEAD: 1}))
    return tube(rings, 7)


def face_lock(x0, x1, top, bottom, width, tone, out=0.024):
    """A strand that lies on the forehead."""
    points = []
    for i in range(5):
        t = i / 4
        x, y = x0 + (x1 - x0) * t, top + (bottom - top) * t
        points.append(on_face(x, y, out + 0.012 * sin(pi * t)))
    return lock(points, width, tone)


def hair_short(tone):
    parts = [cap(tone, 0.125, 1.09, -0.13, 0.0)]
    for x0, x1, bottom, width in ((-0.06, -0.150, 0.030, 0.046), (0.00, -0.070, 0.045, 0.050), (0.05, 0.020, 0.050, 0.050),
                                  (0.08, 0.110, 0.036, 0.046), (0.10, 0.172, 0.000, 0.040)):
        parts.append(face_lock(x0, x1, 0.178, bottom, width, mix(tone, (1, 1, 1), 0.06)))
    for bend, out in ((0.05, 0.085), (-0.02, 0.060)):  # one that never lies down
        top = add(head_at, (0.01, 0.222, -0.03))
        parts.append(lock([top, add(top, (bend * 0.2, out * 0.5, -0.02)), add(top, (bend * 0.7, out * 0.85, -0.045)),
                           add(top, (bend * 1.3, out, -0.08))], 0.034, tone, None, 0.8))
    for x in (-0.10, 0.0, 0.10):  # the nape
        a = add(head_at, (x, -0.07, -0.165 + abs(x) * 0.5))
        parts.append(lock([a, add(a, (0, -0.05, -0.012)), add(a, (0, -0.095, 0.004)), add(a, (0, -0.125, 0.022))], 0.062, tone))
    return join(*parts)


def hair_plain(tone):
    """For whoever wears a hat."""
    parts = [cap(tone, 0.110, 1.06, -0.15, -0.02)]
    for s in (-1, 1):
        parts.append(lock([add(head_at, (s * 0.19, 0.05, 0.07)), add(head_at, (s * 0.205, -0.02, 0.075)),
                           add(head_at, (s * 0.195, -0.09, 0.085))], 0.034, tone))
    return join(*parts)


def hair_tail(tone, ribbon):
    """Combed back into a tail that swings."""
    parts = [cap(tone, 0.120, 1.09, -0.15, 0.01)]
    for x0, x1, bottom, width in ((-0.02, -0.130, 0.030, 0.050), (0.01, 0.060, 0.055, 0.046), (0.04, 0.150, 0.020, 0.046)):
        parts.append(face_lock(x0, x1, 0.180, bottom, width, mix(tone, (1, 1, 1), 0.07)))
    for s in (-1, 1):
        side = [add(head_at, (s * 0.185, 0.04, 0.075)), add(head_at, (s * 0.208, -0.05, 0.080)),
                add(head_at, (s * 0.200, -0.14, 0.080)), add(head_at, (s * 0.175, -0.22, 0.085))]
        parts.append(lock(side, 0.034, tone))
    def hang(t):
        if t < 0.15:
            return {HEAD: 1}
        return {'Bone_hair1': 1} if t < 0.45 else {'Bone_hair1': 0.4, 'Bone_hair2': 0.6} if t < 0.6 else {'Bone_hair2': 1}
    tail = [(0, 1.40, -0.17), (0, 1.38, -0.235), (0, 1.30, -0.275), (0, 1.20, -0.280), (0, 1.08, -0.265), (0, 0.96, -0.240)]
    parts.append(lock(tail, 0.088, tone, hang, 0.85).shaded(0.95, 1.4, 0.86, 1.05))
    parts.append(ball((0, 1.395, -0.215), (0.052, 0.052, 0.026), ribbon, {HEAD: 1}, 10, 6))
    for s in (-1, 1):
        parts.append(ball((s * 0.060, 1.415, -0.222), (0.052, 0.030, 0.016), ribbon, {HEAD: 1}, 8, 6,
                          change=lambda way, p, s=s: (p[0], p[1] + abs(p[0]) * 0.25, p[2])))
    return join(*parts)


def hair_bob(tone, flower):
    parts = [cap(tone, 0.100, 1.11, -0.24, -0.13)]
    for x0, x1, bottom, width in ((-0.03, -0.140, 0.045, 0.050), (-0.01, -0.060, 0.040, 0.050), (0.01, 0.030, 0.040, 0.050),
                                  (0.03, 0.110, 0.044, 0.050)):
        parts.append(face_lock(x0, x1, 0.180, bottom, width, mix(tone, (1, 1, 1), 0.07)))
    for s in (-1, 1):
        side = [add(head_at, (s * 0.190, 0.06, 0.07)), add(head_at, (s * 0.220, -0.05, 0.06)),
                add(head_at, (s * 0.216, -0.16, 0.06)), add(head_at, (s * 0.165, -0.23, 0.09))]
        parts.append(lock(side, 0.050, tone))
    at = add(head_at, (0.165, 0.115, 0.105))
    for i in range(5):
        a = 2 * pi * i / 5
        parts.append(ball(add(at, (0.022 * cos(a), 0.024 * sin(a), 0.006 * cos(a))), (0.017, 0.017, 0.010), flower, {HEAD: 1}, 8, 4))
    parts.append(ball(add(at, (0.008, 0, 0.010)), (0.012, 0.012, 0.010), color('#ffd75e'), {HEAD: 1}, 8, 4))
    return join(*parts)


def hair_old(tone):
    """It lies on the neck."""
    parts = [cap(tone, 0.125, 1.08, -0.24, -0.08)]
    for x in (-0.15, -0.08, 0.0, 0.08, 0.15):
        a = add(head_at, (x, -0.03, -0.175 + abs(x) * 0.5))
        parts.append(lock([a, add(a, (0, -0.09, -0.012)), add(a, (-x * 0.1, -0.18, 0.004)), add(a, (-x * 0.3, -0.26, 0.030))], 0.080, tone))
    return join(*parts).shaded(1.05, 1.5, 0.84, 1.08)


def hair_swept(tone):
    """Long and combed back, with a point on the forehead."""
    parts = [cap(tone, 0.150, 1.08, -0.20, -0.02)]
    parts.append(face_lock(0, 0, 0.19, 0.085, 0.040, tone, 0.014))
    def hang(t):
        return {HEAD: 1} if t < 0.3 else {'Bone_hair1': 1} if t < 0.7 else {'Bone_hair2': 1}
    for x in (-0.13, -0.045, 0.045, 0.13):
        strand = [(x, 1.42, -0.13), (x * 1.1, 1.31, -0.205), (x * 1.1, 1.18, -0.215), (x * 1.0, 1.06, -0.20), (x * 0.8, 0.93, -0.20)]
        parts.append(lock(strand, 0.070, tone, hang, 0.7))
    return join(*parts).shaded(0.95, 1.5, 0.80, 1.10)


# --- Bodies

def arm(sleeve, cuff, glove, bulk=1.0, puff=1.0, bare=None):
    up, low, hand = (0.160, 0.965, 0), (0.2625, 0.7875, 0), (0.360, 0.6186, 0)
    U, F, H = 'Bip001 R UpperArm', 'Bip001 R Forearm', 'Bip001 R Hand'
    r = 0.050 * bulk
    def at(t):
        return mix(up, low, t) if t <= 1 else mix(low, hand, t - 1)
    rings = [(add(up, (-0.055, 0.008, 0)), (r * 1.1, r * 1.1), sleeve, {CHEST: 0.85, U: 0.15}),
             (add(up, (-0.012, 0.012, 0)), (r * 1.35 * puff, r * 1.3 * puff), sleeve, {CHEST: 0.4, U: 0.6}),
             (at(0.3), (r * 1.22 * puff, r * 1.2 * puff), sleeve, {U: 1}),
             (at(0.75), (r * 0.98, r * 0.98), sleeve, {U: 0.9, F: 0.1}), (at(1.0), (r * 0.95, r * 0.95), sleeve, {U: 0.5, F: 0.5}),
             (at(1.25), (r * 0.95, r * 0.95), sleeve, {U: 0.1, F: 0.9}), (at(1.62), (r * 0.98, r * 0.98), sleeve, {F: 1})]
    parts = [tube(rings, 10)]
    parts.append(tube([(at(1.56), (r * 1.20, r * 1.20), cuff, {F: 1}), (at(1.62), (r * 1.30, r * 1.30), cuff, {F: 1}),
                       (at(1.84), (r * 1.14, r * 1.14), cuff, {F: 1}), (at(1.90), (r * 0.95, r * 0.95), cuff, {F: 0.8, H: 0.2})], 10))
    palm = (0.384, 0.577, 0.004)
    parts.append(tube([(at(1.82), (r * 0.70, r * 0.70), glove, {F: 0.7, H: 0.3}), (at(2.0), (0.034, 0.036), glove, {H: 1}),
                       (palm, (0.040, 0.048), glove, {H: 1}), ((0.402, 0.545, 0.006), (0.036, 0.044), glove, {H: 1}),
                       ((0.412, 0.522, 0.008), (0.020, 0.026), glove, {H: 1})], 9))
    parts.append(ball((0.372, 0.582, 0.044), (0.015, 0.026, 0.018), glove, {H: 1}, 8, 6))
    return both(join(*parts))


def leg(trousers, boot, sole, bulk=1.0, boot_top=0.26):
    T, C, F = 'Bip001 R Thigh', 'Bip001 R Calf', 'Bip001 R Foot'
    r = 0.066 * bulk
    x = 0.090
    parts = [tube([((x - 0.030, 0.66, 0), (r * 0.80, r * 1.05), trousers, {HIPS: 0.8, T: 0.2}),
                   ((x - 0.010, 0.58, 0), (r * 1.02, r * 1.20), trousers, {HIPS: 0.25, T: 0.75}),
                   ((x, 0.46, 0.004), (r * 1.02, r * 1.08), trousers, {T: 1}), ((x, 0.38, 0.010), (r * 0.90, r * 0.95), trousers, {T: 0.7, C: 0.3}),
                   ((x, 0.32, 0.010), (r * 0.88, r * 0.93), trousers, {T: 0.25, C: 0.75}),
                   ((x, 0.20, 0.002), (r * 0.86, r * 0.90), trousers, {C: 1})], 10)]
    parts.append(tube([((x, boot_top - 0.008, 0.002), (r * 0.95, r * 1.0), boot, {C: 1}), ((x, boot_top, 0.002), (r * 1.16, r * 1.2), boot, {C: 1}),
                       ((x, boot_top - 0.045, 0.002), (r * 1.12, r * 1.16), boot, {C: 1}), ((x, 0.14, 0), (r * 0.88, r * 0.94), boot, {C: 0.9, F: 0.1}),
                       ((x, 0.075, 0.004), (r * 0.90, r * 1.0), boot, {C: 0.2, F: 0.8}), ((x, 0.035, 0.012), (r * 0.9, r * 1.1), boot, {F: 1})], 10))
    def shoe(way, p):
        return (p[0], max(p[1], 0.016), p[2])
    parts.append(ball((x + 0.003, 0.046, 0.042), (0.056, 0.050, 0.098), boot, {F: 1}, 12, 8, 0.92, shoe))
    parts.append(ball((x + 0.003, 0.014, 0.042), (0.060, 0.014, 0.104), sole, {F: 1}, 12, 4, 0.8))
    return both(join(*parts)).shaded(0.0, 0.55, 0.86, 1.04)


def torso(cloth, sex, bulk=1.0, collar=None):
    w = 0.150 * bulk if sex == 1 else 0.134 * bulk
    waist = 0.86 if sex == 1 else 0.74
    rings = [((0, 0.60, 0), (w * 0.78, 0.098), cloth, {HIPS: 1}), ((0, 0.66, 0), (w * 0.98, 0.112), cloth, {HIPS: 1}),
             ((0, 0.74, 0), (w * waist, 0.098), cloth, {HIPS: 0.4, SPINE: 0.6}),
             ((0, 0.82, 0.004), (w * (waist + 0.08), 0.100), cloth, {SPINE: 0.7, CHEST: 0.3}),
             ((0, 0.90, 0.008 if sex == 1 else 0.014), (w * 1.04, 0.112), cloth, {CHEST: 1}),
             ((0, 0.97, 0.0), (w * 0.98, 0.096), cloth, {CHEST: 1}), ((0, 1.015, -0.004), (w * 0.62, 0.076), cloth, {CHEST: 1}),
             ((0, 1.04, -0.004), (0.062, 0.058), cloth, {CHEST: 0.8, 'Bip001 Neck': 0.2})]
    parts = [tube(rings, 16).shaded(0.6, 1.0, 0.84, 1.04)]
    if collar:
        parts.append(tube([((0, 1.005, -0.004), (0.092, 0.082), collar, {CHEST: 1}), ((0, 1.030, -0.002), (0.106, 0.098), collar, {CHEST: 1}),
                           ((0, 1.060, 0.000), (0.092, 0.086), collar, {CHEST: 0.7, 'Bip001 Neck': 0.3}),
                           ((0, 1.064, 0.000), (0.060, 0.056), collar, {CHEST: 0.7, 'Bip001 Neck': 0.3})], 14))
    return join(*parts)


def skirt(cloth, hem, bottom, flare, sex, top=0.73):
    """Hangs from the waist and follows the legs."""
    w = 0.142 if sex == 1 else 0.126
    rows, sides = 6, 20
    def ring(t, grow, tone):
        y = top + (bottom - top) * t
        return ((0, y, 0), (w * (0.92 + flare * t ** 0.8) * grow, 0.112 * (0.97 + (flare + 0.14) * 1.05 * t ** 0.8) * grow), tone, {HIPS: 1})
    rings = [ring(i / rows, 1, cloth) for i in range(rows)] + [ring(0.86, 1.01, hem), ring(1, 1.03, hem), ring(1, 0.94, hem), ring(0.86, 0.92, hem)]
    shape = tube(rings, sides, closed=False)
    for i, place in enumerate(shape.places):
        share = min(max((0.71 - place[1]) / 0.14, 0), 0.92)
        right = min(max(0.5 + place[0] / 0.14, 0), 1)
        shape.weights[i] = {HIPS: 1 - share, 'Bip001 R Thigh': share * right + 1e-6, 'Bip001 L Thigh': share * (1 - right) + 1e-6}
    return shape.shaded(bottom, top, 0.86, 1.04)


def belt(tone, buckle, sex, at=0.735):
    w = 0.142 if sex == 1 else 0.122
    weights = {HIPS: 0.5, SPINE: 0.5}
    ring = tube([((0, at - 0.022, 0), (w * 0.9, 0.098), tone, weights), ((0, at - 0.020, 0), (w, 0.112), tone, weights),
                 ((0, at + 0.020, 0), (w, 0.112), tone, weights), ((0, at + 0.022, 0), (w * 0.9, 0.098), tone, weights)], 16)
    return join(ring, ball((0, at, 0.112), (0.026, 0.022, 0.010), buckle, weights, 8, 4, 0.6))


def cape(tone, lining, width=0.15, bottom=0.40):
    """A curved cloth on the back, closed like a flat bag."""
    rows = 7
    rings = []
    for i in range(rows + 1):
        t = i / rows
        y, z = 1.00 + (bottom - 1.00) * t, -0.115 - 0.085 * t ** 0.8
        weights = {CHEST: 1} if t < 0.08 else {'Bone_cape1': 1} if t < 0.40 else \
            {'Bone_cape1': 0.5, 'Bone_cape2': 0.5} if t < 0.55 else {'Bone_cape2': 1}
        rings.append(((0, y, z), (width * (0.82 + 0.55 * t), 0.012), tone, weights))
    shape = tube(rings, 14)
    shape.places = [(x, y, z + x * x * (1.6 - 1.2 * (1 - y)) + 0.010 * sin(x * 38) * (1.0 - y)) for x, y, z in shape.places]
    shape.finish()
    shape.colors = [lining if n[2] > 0.15 else c for n, c in zip(shape.normals, shape.colors)]
    return shape.shaded(bottom, 1.0, 0.84, 1.04)


def pauldrons(tone, rim):
    def dome(way, p):
        return (p[0], max(p[1], 0.955), p[2])
    at = (0.185, 0.968, 0)
    w = {CHEST: 0.45, 'Bip001 R UpperArm': 0.55}
    return both(join(ball(at, (0.076, 0.060, 0.078), tone, w, 12, 8), ball(add(at, (0.012, -0.014, 0)), (0.086, 0.018, 0.086), rim, w, 12, 4)))


gold, leather, dark_leather = color('#e6b450'), color('#8a5a3c'), color('#5a3b30')


def swordsman(sex, coat=color('#3f78b8'), cloak=color('#c8493f'), lining=color('#8f2f35')):
    trim, cloth = color('#f3e6c8'), color('#e9dcc0')
    parts = [torso(coat, sex, 1, trim), skirt(coat, trim, 0.50 if sex == 1 else 0.47, 0.34 if sex == 1 else 0.52, sex),
             belt(leather, gold, sex), arm(cloth, leather, leather, 1.06 if sex == 1 else 0.90),
             leg(color('#4d5570') if sex == 1 else color('#f0e2cc'), leather, dark_leather, 1.05 if sex == 1 else 0.92),
             pauldrons(color('#c9d3dd'), gold), cape(cloak, lining)]
    parts.append(ball((0, 0.935, 0.112 if sex == 1 else 0.122), (0.020, 0.020, 0.010), gold, {CHEST: 1}, 8, 4))
    return join(*parts)


def vampire(sex, coat=color('#4a3560'), trim=color('#b8344a')):
    cloth = color('#f1ebe6')
    parts = [torso(coat, sex, 0.98, trim), skirt(coat, trim, 0.43, 0.40 if sex == 1 else 0.60, sex), belt(color('#2f2638'), color('#d8dbe4'), sex),
             arm(coat, cloth, skin_tones['pale'], 0.98 if sex == 1 else 0.86, 1.08 if sex == 2 else 1), leg(color('#2f2a3c'), color('#3a2c3a'), color('#1f1a26'), 0.98 if sex == 1 else 0.90, 0.30),
             cape(color('#2d2338'), trim, 0.17, 0.30)]
    parts.append(ball((0, 0.965, 0.098), (0.034, 0.046, 0.020), cloth, {CHEST: 1}, 10, 6))
    parts.append(ball((0, 0.995, 0.104), (0.014, 0.014, 0.010), trim, {CHEST: 1}, 8, 4))
    # A collar that stands up behind the neck
    collar = tube([((0, 1.00, -0.03), (0.120, 0.070), coat, {CHEST: 1}), ((0, 1.07, -0.05), (0.160, 0.085), coat, {CHEST: 1}),
                   ((0, 1.14, -0.07), (0.186, 0.095), coat, {CHEST: 1}), ((0, 1.13, -0.06), (0.166, 0.080), trim, {CHEST: 1}),
                   ((0, 1.02, -0.03), (0.090, 0.055), trim, {CHEST: 1})], 18, closed=False)
    collar.places = [(x, y - max(z + 0.05, 0) * 1.5, z) for x, y, z in collar.places]
    parts.append(collar.finish())
    return join(*parts)


def pilgrim(sex):
    """A long light robe for whoever has a long way to go."""
    robe, trim, sash = color('#f1e8d6'), color('#5f8fa8'), color('#b08450')
    parts = [torso(robe, sex, 1, trim), skirt(robe, trim, 0.28, 0.42 if sex == 1 else 0.66, sex), belt(sash, gold, sex),
             arm(robe, trim, leather, 1.06 if sex == 1 else 0.90, 1.16), leg(color('#8c8272'), leather, dark_leather, 1.0 if sex == 1 else 0.9)]
    parts.append(cape(trim, color('#3d6478'), 0.14, 0.50))
    return join(*parts)


def healer():
    """Mira, who sells herbs."""
    dress, apron = color('#6fa88a'), color('#fbf3e2')
    parts = [torso(dress, 2, 1, apron), skirt(dress, apron, 0.30, 0.78, 2), belt(color('#c98b52'), gold, 2), arm(apron, dress, skin_tones['fair'], 0.88, 1.22),
             leg(apron, color('#a8704a'), dark_leather, 0.88)]
    bib = skirt(apron, apron, 0.36, 0.70, 2, 0.725)
    bib.places = [(x * 0.62, y, abs(z) * 1.05 + 0.012 if z > 0.02 else 0.02) for x, y, z in bib.places]
    parts.append(bib.finish())
    parts.append(ball((0.135, 0.66, 0.075), (0.040, 0.045, 0.030), color('#c98b52'), {HIPS: 1}, 10, 6))
    return join(*parts)


def merchant():
    """Odo, round and content."""
    coat, vest = color('#b5763a'), color('#7a3f4a')
    parts = [torso(vest, 1, 1.22, color('#f3e6c8')), skirt(coat, gold, 0.48, 0.55, 1), belt(dark_leather, gold, 1, 0.70),
             arm(coat, color('#f3e6c8'), skin_tones['tan'], 1.14, 1.1), leg(color('#6a5a4c'), dark_leather, color('#3a2a26'), 1.1)]
    parts.append(ball((0, 0.79, 0.045), (0.168, 0.125, 0.135), vest, {SPINE: 0.7, CHEST: 0.3}, 16, 10))
    for i in range(3):
        parts.append(ball((0, 0.745 + 0.05 * i, 0.178 - 0.006 * (i - 1) ** 2), (0.011, 0.011, 0.007), gold, {SPINE: 0.7, CHEST: 0.3}, 8, 4))
    return join(*parts)


def elder():
    """A long robe with a wide collar."""
    robe, trim, sash = color('#55617f'), color('#e8dcc0'), color('#a8503f')
    parts = [torso(robe, 1, 1, trim), skirt(robe, trim, 0.07, 0.62, 1), belt(sash, gold, 1), arm(robe, trim, skin_tones['tan'], 1.04, 1.12),
             leg(robe, dark_leather, color('#3a2a26'), 0.95)]
    shawl = tube([((0, 0.860, 0.002), (0.222, 0.136), trim, {CHEST: 1}), ((0, 0.900, 0.002), (0.216, 0.134), trim, {CHEST: 1}),
                  ((0, 0.980, 0.000), (0.178, 0.112), robe, {CHEST: 1}), ((0, 1.035, -0.002), (0.090, 0.080), robe, {CHEST: 1})], 20, closed=False)
    parts.append(shawl.finish())
    return join(*parts)


def beard(tone):
    """From cheek to cheek, and down to the chest."""
    parts = []
    for x in (-0.130, -0.078, -0.026, 0.026, 0.078, 0.130):
        long = 1 - (x / 0.19) ** 2
        root = on_face(x, -0.115 + abs(x) * 0.45, -0.004)
        parts.append(lock([root, add(root, (-x * 0.12, -0.07 * long, 0.030)), add(root, (-x * 0.35, -0.16 * long, 0.034)),
                           add(root, (-x * 0.62, -0.27 * long, 0.022))], 0.056, tone))
    return join(*parts, moustache(tone)).shaded(0.9, 1.25, 0.86, 1.04)


def moustache(tone):
    side = lock([on_face(0.004, -0.085, 0.006), on_face(0.045, -0.098, 0.014), on_face(0.085, -0.088, 0.012), on_face(0.110, -0.062, 0.010)], 0.024, tone)
    return both(side)


def hat(tone, band):
    at = add(head_at, (0, 0.135, -0.01))
    w = {HEAD: 1}
    brim = ball(at, (0.290, 0.022, 0.280), tone, w, 20, 6, change=lambda way, p: (p[0], p[1] + 0.9 * (p[0] ** 2), p[2]))
    crown = ball(add(at, (0, 0.055, -0.01)), (0.190, 0.125, 0.185), tone, w, 16, 8, 0.85)
    ring = tube([(add(at, (0, 0.020, -0.01)), (0.192, 0.188), band, w), (add(at, (0, 0.050, -0.01)), (0.196, 0.190), band, w)], 18)
    return join(brim, crown, ring)
