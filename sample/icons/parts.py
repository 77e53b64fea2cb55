#!/usr/bin/env python3
"""Draws what the sample game's windows are made of: panels, buttons, bars. Run it after a change here and commit what it
writes. Sizes are in pixels; the edges of most are not stretched (the border in NAME.sprite.json)."""
import json
import os
from math import atan2, exp, hypot, pi

from draw import path, rgb, save

content = os.path.normpath(os.path.join(os.path.dirname(os.path.abspath(__file__)), '../content'))
common, launcher = 'Assets/GameRoot/UI/Common', 'Resources'  # there, links lead to the pictures
white = (1.0, 1.0, 1.0)


def mix(a, b, share):
    share = min(max(share, 0), 1)
    return tuple(x + (y - x) * share for x, y in zip(a, b))


def cover(distance):
    """How much of a pixel lies within a shape whose edge is so far away."""
    return min(max(0.5 - distance, 0), 1)


def rounded(width, height, radius, inset=0):
    """How far a point lies outside of a box with round corners, negative inside."""
    def distance(x, y):
        dx = abs(x - width / 2) - width / 2 + radius
        dy = abs(y - height / 2) - height / 2 + radius
        return hypot(max(dx, 0), max(dy, 0)) + min(max(dx, dy), 0) - radius + inset
    return distance


def over(low, high):
    """A colour with its alpha laid over another one."""
    (*a, a_alpha), (*b, b_alpha) = low, high
    alpha = b_alpha + a_alpha * (1 - b_alpha)
    if alpha == 0:
        return 0, 0, 0, 0
    return *((y * b_alpha + x * a_alpha * (1 - b_alpha)) / alpha for x, y in zip(a, b)), alpha


def draw(name, width, height, *layers, border=0, folders=(common,)):
    """Each layer tells the colour and alpha of a point; later ones lie over earlier ones."""
    rows = []
    for row in range(height):
        line = bytearray([0])
        for column in range(width):
            color = (0, 0, 0, 0)
            for layer in layers:
                color = over(color, layer(column + 0.5, row + 0.5))
            line += bytes(round(min(max(part, 0), 1) * 255) for part in color)
        rows.append(bytes(line))
    save(f'{content}/{common}/{name}.png', (width, height, b''.join(rows)))
    for folder in folders if border else ():
        sprite = {'class': 'Sprite', 'texture': f'{folder}/{name}.png', 'rect': [0, 0, width, height], 'border': [border] * 4}
        with open(f'{content}/{folder}/{name}.sprite.json', 'w') as file:
            file.write(json.dumps(sprite) + '\n')


def filled(shape, color, alpha=1.0):
    """`color` may depend on the height; so may `alpha`."""
    def layer(x, y):
        tone = color(y) if callable(color) else color
        return *tone, cover(shape(x, y)) * (alpha(y) if callable(alpha) else alpha)
    return layer


def between(top, bottom, first, last):
    """From one colour or number to another, down from the first row to the last."""
    if isinstance(top, float):
        return lambda y: top + (bottom - top) * min(max((y - first) / (last - first), 0), 1)
    return lambda y: mix(top, bottom, (y - first) / (last - first))


def rim(size, radius, outer, inner):
    """A line along the edge, from so far inside to so far inside."""
    outside, inside = rounded(size, size, radius, outer), rounded(size, size, radius, inner)
    return lambda x, y: max(outside(x, y), -inside(x, y))


# A panel: night blue with a thin line of the game's peach.
draw('Frame', 96, 96,
     filled(rounded(96, 96, 28), rgb('#0c1220'), 0.9),
     filled(rounded(96, 96, 28, 2), between(rgb('#f3c9ac'), rgb('#a8795f'), 8, 88)),
     filled(rounded(96, 96, 28, 4), between(rgb('#2c3b5b'), rgb('#1a2338'), 36, 60)),
     filled(rim(96, 28, 4, 6), white, between(0.16, 0.02, 6, 60)), border=36, folders=(common, launcher))


# Its shadow on the world, which reaches 40 beyond it.
def shade(x, y):
    distance = max(rounded(144, 144, 68, 40)(x, y - 6) + 6, 0)
    return 0.02, 0.03, 0.08, 0.6 * exp(-(distance / 17) ** 2)


draw('Shade', 144, 144, shade, border=68)

# Lighter or darker ground within a panel, and the place for an item.
draw('Card', 48, 48, filled(rounded(48, 48, 16), rgb('#0d1424'), 0.5), filled(rim(48, 16, 0, 1.6), rgb('#9fb4dc'), 0.16), border=18)
draw('Slot', 48, 48, filled(rounded(48, 48, 14), rgb('#465982')), filled(rounded(48, 48, 14, 2), between(rgb('#0f1728'), rgb('#18223a'), 16, 34)), border=16)

# White, for whoever gives them a colour: rows and fields, buttons, the line around an item, what fills a bar.
draw('Plate', 40, 40, filled(rounded(40, 40, 14), white), border=15, folders=(common, launcher))
draw('Edge', 40, 40, filled(rim(40, 14, 0, 3), white), border=15)
draw('Button', 64, 64,
     filled(rounded(64, 64, 20), rgb('#8c8c8c')),
     filled(lambda x, y: rounded(64, 60, 20)(x, y), between(rgb('#f4f4f4'), rgb('#d6d6d6'), 22, 38)),
     filled(lambda x, y: max(rounded(64, 60, 20, 1)(x, y), -rounded(64, 60, 20, 1)(x, y - 2)), white, 0.9), border=24, folders=(common, launcher))
draw('Bar', 256, 16, filled(rounded(256, 16, 5), between(rgb('#ffffff'), rgb('#bcbcbc'), 2, 14)), filled(rounded(256, 6, 3, 1), white, 0.35))
draw('Round', 160, 160, filled(rounded(160, 160, 80, 2), white))
draw('Ring', 160, 160, filled(rim(160, 80, 2, 12), white))

# Round buttons over the world.
draw('Disc', 160, 160,
     filled(rounded(160, 160, 80, 2), rgb('#0c1220'), 0.55),
     filled(rounded(160, 160, 80, 5), between(rgb('#f3c9ac'), rgb('#a8795f'), 10, 150), 0.95),
     filled(rounded(160, 160, 80, 10), between(rgb('#3a4c74'), rgb('#172036'), 14, 146)),
     filled(lambda x, y: max(hypot(x - 80, y - 80) - 66, 72 - hypot(x - 80, y - 96)), white, between(0.22, 0.0, 12, 70)))


# What runs once round a skill that is ready again, its head at the top.
def comet(x, y):
    share = (atan2(x - 80, 80 - y) / (2 * pi)) % 1
    return 1, 0.95, 0.8, cover(abs(hypot(x - 80, y - 80) - 73) - 5) * share ** 2.5


draw('Comet', 160, 160, comet)


# The wheel that carries the skills, with a notch every few degrees.
def notches(x, y):
    angle = (atan2(x - 300, 300 - y) / (2 * pi) * 48) % 1
    return 1, 0.9, 0.8, cover(max(abs(hypot(x - 300, y - 300) - 282) - 4, abs(angle - 0.5) * 37 - 1.5)) * 0.5


draw('Wheel', 600, 600, filled(rim(600, 300, 2, 34), rgb('#0f182b'), 0.5), filled(rim(600, 300, 2, 4), rgb('#f3c9ac'), 0.6),
     filled(rim(600, 300, 32, 34), rgb('#f3c9ac'), 0.35), notches)

# The arrow of what can be folded, and the line below a title.
draw('Arrow', 48, 48, filled(path([(10, 17), (24, 31), (38, 17)], 3.6), white))
draw('Line', 480, 16,
     lambda x, y: (*white, cover(abs(y - 8) - 1) * max(1 - abs(x - 240) / 240, 0) ** 1.4 * (abs(x - 240) > 18)),
     filled(lambda x, y: (abs(x - 240) + abs(y - 8) - 7) * 0.7, white))
