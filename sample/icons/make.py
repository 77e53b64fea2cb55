#!/usr/bin/env python3
"""Draws the sample game's icons: run it after a change here and commit what it writes."""
import os
from math import cos, pi, sin

from draw import area, ball, box, join, line, moved, oval, path, picture, piece, ring, save, star, turned, within, without

icons = os.path.normpath(os.path.join(os.path.dirname(os.path.abspath(__file__)), '../content/Assets/GameRoot/UI/Icon'))

gold, steel, wood, leather, bone = '#f2c14e', '#c9d6e4', '#9a6a3c', '#a8703f', '#f4ead2'
red, blue, green, purple, night = '#e0483e', '#4f9be8', '#62b35a', '#9a62d8', '#33445f'


def potion(color, size):
    flask = moved(join(ball(0, -0.25, 0.55), box(0, 0.4, 0.17, 0.3)), 0, 0, size)
    liquid = within(moved(ball(0, -0.25, 0.46), 0, 0, size), lambda x, y: y + 0.1)
    return [(flask, '#dbe9ee'), (liquid, color, False), (moved(box(0, 0.72, 0.24, 0.1), 0, 0, size), wood),
            (moved(oval(-0.22, -0.05, 0.08, 0.16), 0, 0, size), '#ffffff', False)]


def sword(blade, guard, wave=0.0):
    left, right = [], []
    for i in range(9):
        y = -0.25 + i * 0.13
        sway = wave * (0.05 if i % 2 else -0.05)
        left.append((-0.13 + sway, y))
        right.append((0.13 + sway, y))
    edge = area(left + [(0, 0.95)] + right[::-1])
    parts = [(edge, blade), (line(0, -0.2, 0, 0.75, 0.02), '#ffffff', False), (box(0, -0.32, 0.36, 0.08), guard),
             (box(0, -0.58, 0.08, 0.22), wood), (ball(0, -0.84, 0.11), guard)]
    return [(turned(shape, -40), *rest) for shape, *rest in parts]


def face(*features, color='#ffd35a'):
    return [(ball(0, 0, 0.8), color), *features]


def eyes(y=0.18, height=0.16):
    return [(oval(side * 0.3, y, 0.09, height), '#3a2a20', False) for side in (-1, 1)]


def smile(depth, y=-0.1, width=0.42):
    points = [(width * t / 4, y - depth * (1 - (t / 4) ** 2)) for t in range(-4, 5)]
    return path(points, 0.05)


def crescent(x, y, size, angle):
    return moved(turned(without(ball(0, 0, 0.8), ball(0.3, -0.22, 0.84)), angle), x, y, size)


def drop(x, y, size):
    return moved(join(ball(0, -0.2, 0.35), area([(-0.3, 0), (0, 0.6), (0.3, 0)])), x, y, size)


gear = join(ball(0, 0, 0.5), *(turned(box(0, 0.6, 0.13, 0.18), angle) for angle in range(0, 360, 45)))
spiral = path([(0.12 * t ** 0.5 * 2 * cos(t), 0.12 * t ** 0.5 * 2 * sin(t)) for t in (i * 0.45 for i in range(1, 26))], 0.09)

pictures = {
    # what one carries
    'potion_red': potion(red, 0.85), 'potion_big': potion(red, 1.08),
    'scroll': [(box(0, 0, 0.45, 0.6), bone), (box(0, 0.62, 0.6, 0.13), '#dcc79c'), (box(0, -0.62, 0.6, 0.13), '#dcc79c'),
               *((box(0, y, 0.28, 0.03), leather, False) for y in (0.25, 0.05, -0.15, -0.35))],
    'hide': [(area([(-0.75, 0.7), (-0.35, 0.45), (-0.15, 0.8), (0.15, 0.8), (0.35, 0.45), (0.75, 0.7), (0.5, 0.15), (0.5, -0.2),
                    (0.78, -0.65), (0.3, -0.5), (0.06, -0.85), (-0.06, -0.85), (-0.3, -0.5), (-0.78, -0.65), (-0.5, -0.2), (-0.5, 0.15)]), '#8d93a0'),
             (oval(0, 0, 0.26, 0.5), '#b3b9c4', False)],
    'tooth': [(area([(-0.45, 0.7), (0.45, 0.7), (0.4, 0.1), (0.1, -0.85), (-0.25, 0.0)], 0.06), bone), (box(0, 0.68, 0.5, 0.13), gold)],
    'whistle': [(join(ball(0.15, -0.15, 0.45), box(-0.25, 0.12, 0.6, 0.18)), blue), (box(0.05, 0.24, 0.12, 0.09), '#16283d', False),
                (ring(0.62, 0.35, 0.16, 0.05), gold)],
    'bell': [(area([(-0.6, -0.5), (-0.42, -0.2), (-0.35, 0.45), (0, 0.65), (0.35, 0.45), (0.42, -0.2), (0.6, -0.5)], 0.06), gold),
             (ball(0, -0.66, 0.15), '#b98220'), (ring(0, 0.78, 0.11, 0.05), gold)],
    'sword': sword(steel, gold), 'sword_tide': sword('#7cc7f0', '#e8edf4', 1.0),
    'claws': [(moved(turned(area([(-0.1, -0.5), (-0.12, 0.2), (0.1, 0.85), (0.14, -0.5)], 0.02), -12), x, 0.05), steel) for x in (-0.45, 0, 0.45)] +
             [(box(0, -0.55, 0.72, 0.2, 0.1), '#3b3446'), (ball(0, -0.55, 0.12), '#b8344a')],
    'leather': [(area([(-0.75, 0.55), (-0.3, 0.75), (0, 0.55), (0.3, 0.75), (0.75, 0.55), (0.55, 0.1), (0.5, -0.75), (-0.5, -0.75),
                       (-0.55, 0.1)]), leather), (line(0, 0.45, 0, -0.7, 0.04), '#5b3a20', False), (box(0, -0.35, 0.52, 0.08), '#5b3a20')],
    'gold': [(ball(0, 0, 0.75), gold), (ring(0, 0, 0.52, 0.05), '#c98f22', False), (star(4, 0.34, 0.14), '#fff0b0', False)],
    'gem': [(area([(-0.75, 0.25), (-0.4, 0.65), (0.4, 0.65), (0.75, 0.25), (0, -0.75)]), '#46c6ea'),
            (area([(-0.3, 0.2), (0.3, 0.2), (0, -0.6)], 0), '#a8ecfb', False)],
    'exp': [(star(5, 0.82, 0.4), '#9fe3ff'), (star(5, 0.42, 0.2), '#e6f8ff', False)],
    # what one can do
    'skill_cut': [(crescent(0.1, -0.1, 1.05, 0), '#fff2c9')],
    'skill_whirl': [(spiral, '#9fe3ff')],
    'skill_charge': [(area([(-0.2, 0.7), (0.75, 0), (-0.2, -0.7), (0.05, 0)]), gold), *((box(-0.5, y, 0.28, 0.06), '#fff2c9') for y in (0.3, -0.3))],
    'skill_wave': [(crescent(x, y, 0.8, 20), '#8fd6ff') for x, y in ((-0.05, 0.25), (0.3, -0.15))],
    'skill_bite': [(area([(x, 0.75 * s), (x + 0.34, 0.75 * s), (x + 0.17, 0.05 * s)]), '#ffffff') for s in (1, -1) for x in (-0.62, -0.17, 0.28)],
    'skill_mist': [(drop(-0.35, 0.1, 0.75), red), (drop(0.4, 0.3, 0.55), red), (drop(0.2, -0.45, 0.65), red)],
    'skill_arrow': [(turned(join(line(-0.7, 0, 0.3, 0, 0.08), area([(0.2, 0.3), (0.8, 0), (0.2, -0.3)])), 35), '#ff6a5a')],
    'skill_wings': [(moved(join(*(turned(oval(side * 0.42, 0, 0.42, 0.15), side * a) for a in (10, 40, 70) for side in (-1, 1))), 0, -0.1), purple),
                    (ball(0, -0.05, 0.2), '#d9b8ff')],
    'skill_paw': [(join(oval(0, -0.32, 0.46, 0.36), *(oval(x, y, 0.17, 0.23) for x, y in ((-0.6, 0.1), (-0.22, 0.5), (0.22, 0.5), (0.6, 0.1)))), '#b79cff')],
    'skill_howl': [(area([(-0.75, -0.8), (-0.7, -0.2), (-0.5, 0.1), (-0.62, 0.42), (-0.3, 0.26), (0.0, 0.5), (0.22, 0.72), (0.3, 0.52), (0.16, 0.4),
                          (0.36, 0.42), (0.3, 0.26), (0.02, 0.08), (0.05, -0.35), (0.2, -0.8)], 0.03), '#b79cff'),
                   *((within(ring(0.3, 0.5, radius, 0.05), lambda x, y: abs(y - 0.5 - (x - 0.3) * 0.9) - (x - 0.3) * 0.9), '#f0e8ff') for radius in (0.3, 0.52))],
    # what lies on somebody
    'aura_moon': [(turned(without(ball(0, 0, 0.74), ball(0.36, 0.14, 0.62)), 20), '#bfe8ff'), (star(4, 0.26, 0.09), '#ffffff', False)],
    # the buttons of the main window
    'bag': [(join(box(0, -0.2, 0.6, 0.5, 0.2), ball(0, 0.15, 0.42)), leather), (box(0, -0.25, 0.3, 0.22), '#7b4d28'), (ring(0, 0.62, 0.16, 0.06), leather)],
    'quest': [(box(0, 0, 0.5, 0.7), bone), (box(0, 0.15, 0.07, 0.32), red, False), (ball(0, -0.4, 0.09), red, False)],
    'chat': [(join(box(0, 0.15, 0.75, 0.48, 0.3), area([(-0.35, -0.2), (0.05, -0.25), (-0.45, -0.75)])), '#eaf2fa'),
             *((ball(x, 0.15, 0.09), night, False) for x in (-0.32, 0, 0.32))],
    'gear': [(without(gear, ball(0, 0, 0.22)), steel)],
    'role': [(join(ball(0, 0.32, 0.34), within(ball(0, -0.75, 0.72), lambda x, y: -y - 0.78)), '#e8d3b0')],
    'shop': [(box(0, -0.3, 0.6, 0.42), bone), (area([(-0.8, 0.1), (-0.6, 0.65), (0.6, 0.65), (0.8, 0.1)]), red),
             (area([(-0.25, 0.1), (-0.18, 0.65), (0.18, 0.65), (0.25, 0.1)], 0), '#ffffff', False), (box(0, -0.42, 0.18, 0.3), wood)],
    'fight': [(turned(shape, angle), color) for angle in (0, 80) for shape, color, *_ in
              [(turned(area([(-0.1, -0.3), (-0.1, 0.65), (0, 0.88), (0.1, 0.65), (0.1, -0.3)]), -40), steel),
               (turned(box(0, -0.36, 0.28, 0.07), -40), gold), (turned(box(0, -0.6, 0.07, 0.2), -40), wood)]],
    'close': [(join(line(-0.5, -0.5, 0.5, 0.5, 0.13), line(-0.5, 0.5, 0.5, -0.5, 0.13)), '#f4e6d8')],
    'shield': [(area([(-0.66, 0.58), (0, 0.82), (0.66, 0.58), (0.6, -0.15), (0, -0.85), (-0.6, -0.15)], 0.04), steel),
               (area([(0, 0.62), (0.48, 0.45), (0.42, -0.1), (0, -0.62)], 0), '#8fa5bd', False)],
    'energy': [(area([(0.2, 0.85), (-0.52, -0.12), (-0.06, -0.12), (-0.2, -0.85), (0.52, 0.16), (0.06, 0.16)], 0.03), '#7cc7f0')],
    'music': [(join(ball(-0.42, -0.5, 0.24), ball(0.42, -0.34, 0.24), line(-0.24, -0.46, -0.24, 0.52, 0.06),
                    line(0.6, -0.3, 0.6, 0.68, 0.06), line(-0.22, 0.52, 0.58, 0.68, 0.1)), '#e8d3b0')],
    'sound': [(area([(-0.78, 0.24), (-0.48, 0.24), (-0.05, 0.62), (-0.05, -0.62), (-0.48, -0.24), (-0.78, -0.24)], 0.03), '#e8d3b0'),
              *((within(ring(-0.15, 0, radius, 0.06), lambda x, y: abs(y) - x - 0.02), '#e8d3b0') for radius in (0.5, 0.8))],
    'microphone': [(join(box(0, 0.3, 0.26, 0.5, 0.26)), '#e8d3b0'), (within(ring(0, 0.12, 0.52, 0.06), lambda x, y: y - 0.12), '#e8d3b0'),
                   (join(box(0, -0.6, 0.06, 0.2), box(0, -0.8, 0.34, 0.06)), '#e8d3b0')],
    'picture': [(box(0, 0, 0.8, 0.62), '#e8d3b0'), (box(0, 0, 0.66, 0.48, 0.04), '#5a8fc8', False), (ball(0.32, 0.2, 0.13), '#fff0b0', False),
                (within(area([(-0.66, -0.48), (-0.25, 0.2), (0.1, -0.2), (0.3, 0.02), (0.66, -0.48)], 0), box(0, 0, 0.66, 0.48, 0.04)), green, False)],
    # what the maps show
    'map_hero': [(area([(0, 0.85), (0.6, -0.7), (0, -0.36), (-0.6, -0.7)], 0.04), '#ffd95e'), (area([(0, 0.5), (0, -0.22), (-0.36, -0.46)], 0), '#fff3c0', False)],
    'map_dot': [(ball(0, 0, 0.66), '#ffffff')],
    'map_gate': [(join(ball(0, 0.15, 0.66), box(0, -0.35, 0.66, 0.46, 0.04)), '#d8dfe8'), (join(ball(0, 0.15, 0.42), box(0, -0.36, 0.42, 0.44, 0.02)), '#3f9df0', False),
                 (join(ball(0, 0.1, 0.2), box(0, -0.4, 0.2, 0.38, 0.02)), '#a9e2ff', False)],
    'map_quest': [(area([(-0.2, 0.85), (0.2, 0.85), (0.12, -0.2), (-0.12, -0.2)], 0.08), gold), (ball(0, -0.62, 0.2), gold)],
    'map_flag': [(line(-0.42, -0.85, -0.42, 0.8, 0.07), wood), (area([(-0.34, 0.78), (0.7, 0.42), (-0.34, 0.05)], 0.03), red)],
    'map_spark': [(star(4, 0.92, 0.3), '#fff0b0')],
    'map_paw': [(join(oval(0, -0.32, 0.46, 0.36), *(oval(x, y, 0.17, 0.23) for x, y in ((-0.6, 0.1), (-0.22, 0.5), (0.22, 0.5), (0.6, 0.1)))), red)],
    'map_crown': [(area([(-0.7, -0.5), (-0.82, 0.42), (-0.36, 0.02), (0, 0.68), (0.36, 0.02), (0.82, 0.42), (0.7, -0.5)], 0.04), '#ff9d3c'),
                  (box(0, -0.42, 0.66, 0.1, 0.03), red, False)],
    # who leads newcomers: a fox
    'guide': [(area([(x * s, y) for x, y in ((0.82, 0.85), (0.8, 0.05), (0.15, 0.45))], 0.05), '#e8803a') for s in (-1, 1)] +
             [(area([(x * s, y) for x, y in ((0.7, 0.66), (0.68, 0.3), (0.4, 0.45))], 0), '#4a2a1c', False) for s in (-1, 1)] +
             [(area([(-0.84, 0.0), (-0.4, 0.46), (0.4, 0.46), (0.84, 0.0), (0.12, -0.78), (-0.12, -0.78)], 0.06), '#f0913f')] +
             [(area([(x * s, y) for x, y in ((0.84, -0.02), (0.36, 0.08), (0.05, -0.3), (0.1, -0.76))], 0.03), '#fff3e2', False) for s in (-1, 1)] +
             [(oval(s * 0.34, 0.12, 0.085, 0.13), '#2c1a14', False) for s in (-1, 1)] + [(ball(0, -0.68, 0.13), '#2c1a14', False)],
    # what one can say without words
    'face_smile': face(*eyes(), (smile(0.28), '#3a2a20', False)),
    'face_laugh': face((path([(-0.45, 0.12), (-0.3, 0.28), (-0.15, 0.12)], 0.045), '#3a2a20', False),
                       (path([(0.15, 0.12), (0.3, 0.28), (0.45, 0.12)], 0.045), '#3a2a20', False),
                       (within(ball(0, -0.12, 0.45), lambda x, y: y + 0.12), '#7a2a20', False)),
    'face_cry': face(*eyes(), (smile(-0.2, -0.45, 0.34), '#3a2a20', False), (drop(-0.32, -0.25, 0.4), blue)),
    'face_angry': face(*eyes(0.1, 0.12), (line(-0.5, 0.42, -0.15, 0.26, 0.05), '#3a2a20', False), (line(0.5, 0.42, 0.15, 0.26, 0.05), '#3a2a20', False),
                       (smile(-0.18, -0.42, 0.34), '#3a2a20', False), color='#ff8a5a'),
    'face_heart': [(join(ball(-0.33, 0.22, 0.4), ball(0.33, 0.22, 0.4), area([(-0.66, 0.02), (0, -0.75), (0.66, 0.02), (0, 0.3)])), '#f0526a')],
    'face_thumb': [(join(box(0.05, -0.25, 0.45, 0.42, 0.15), line(-0.1, 0.0, 0.05, 0.6, 0.17)), '#ffd35a'), (box(-0.55, -0.25, 0.15, 0.42, 0.05), blue)],
}

for name, layers in pictures.items():
    save(f'{icons}/{name}.png', picture(layers))

# The stele in the forest: a wolf with a crown under the full moon. It has broken into three pieces.
cracks = [[(-1.1, 0.3), (-0.82, 0.38), (-0.6, 0.27), (-0.3, 0.36), (0.0, 0.25), (0.35, 0.33), (0.6, 0.42), (0.85, 0.31), (1.1, 0.36)],
          [(-1.1, -0.3), (-0.8, -0.4), (-0.5, -0.28), (-0.2, -0.38), (0.15, -0.3), (0.45, -0.41), (0.75, -0.3), (1.1, -0.38)]]


def tree(x, y, size):
    return moved(join(*(area([(-0.5 + t * 0.13, t * 0.42), (0.5 - t * 0.13, t * 0.42), (0, 0.75 + t * 0.42)]) for t in range(3)),
                      box(0, -0.1, 0.09, 0.2)), x, y, size)


wolf = area([(-0.5, -0.62), (-0.46, -0.34), (-0.32, -0.08), (-0.16, 0.08), (-0.1, 0.24), (-0.05, 0.32), (0.0, 0.43), (0.04, 0.33), (0.2, 0.5),
             (0.25, 0.44), (0.17, 0.27), (0.11, 0.16), (0.1, -0.02), (0.12, -0.3), (0.15, -0.56), (0.22, -0.62), (0.02, -0.62), (0.0, -0.4),
             (-0.08, -0.56), (-0.02, -0.62), (-0.3, -0.62), (-0.62, -0.64), (-0.78, -0.5), (-0.74, -0.46)], 0.015)
crown = turned(moved(area([(-0.5, -0.3), (-0.6, 0.4), (-0.25, 0.05), (0, 0.55), (0.25, 0.05), (0.6, 0.4), (0.5, -0.3)]), -0.1, 0.47, 0.15), 28, -0.1, 0.47)
stele = picture([
    (box(0, 0, 0.98, 0.98, 0.12), '#8b93a3', False), (box(0, 0, 0.88, 0.88, 0.08), '#6b7488', False), (box(0, 0, 0.85, 0.85, 0.07), '#2c3a58', False),
    (ball(0.36, 0.4, 0.4), '#3c4e74', False), (ball(0.36, 0.4, 0.32), '#f6ecd0', False), (ball(0.26, 0.5, 0.06), '#e0d3ae', False),
    (ball(0.47, 0.33, 0.08), '#e0d3ae', False), (ball(0.42, 0.56, 0.04), '#e0d3ae', False),
    *((join(oval(x, y, size, size * 0.2), oval(x, y, size * 0.2, size)), '#cfe0ff', False) for x, y, size in
      ((-0.62, 0.66, 0.11), (-0.3, 0.72, 0.07), (-0.7, 0.18, 0.07), (-0.45, 0.5, 0.06), (0.74, -0.05, 0.07), (0.0, 0.74, 0.06))),
    *((within(tree(x, -0.62, size), box(0, 0, 0.85, 0.85, 0.07)), '#4b6d74', False) for x, size in ((-0.72, 0.44), (0.5, 0.36), (0.73, 0.5))),
    (within(oval(-0.1, -1.1, 1.4, 0.52), box(0, 0, 0.85, 0.85, 0.07)), '#1c263b', False), (wolf, '#101728', False), (crown, gold, False),
    *((path(crack, 0.012), '#1a1f2c', False) for crack in cracks)], 600)
above, below = cracks
shapes = [area(above + [(1.1, 1.1), (-1.1, 1.1)], 0), area(above + below[::-1], 0), area(below + [(1.1, -1.1), (-1.1, -1.1)], 0)]
for number, (shape, low, high) in enumerate(zip(shapes, (0.24, -0.42, -1), (1, 0.44, -0.26))):
    save(f'{icons}/../Puzzle/Stele{number + 1}.png', piece(stele, shape, low, high))
