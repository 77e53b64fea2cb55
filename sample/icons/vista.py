#!/usr/bin/env python3
"""Paints the picture behind the log-in and the loading bar: a mountain lake in the evening. Run it after a change here and commit what it
writes."""
import os
import random
from math import exp, hypot, sin

from draw import rgb, save

content = os.path.normpath(os.path.join(os.path.dirname(os.path.abspath(__file__)), '../content'))
width, height, shore = 1920, 864, 540  # the shore: the row where the water begins
sun_x, sun_y = 905, 384
chance = random.Random(7)


def mix(a, b, share):
    share = min(max(share, 0), 1)
    return tuple(x + (y - x) * share for x, y in zip(a, b))


def ridge(top, depth, step, roughness=0.55):
    """The rows of a mountain range: broken lines, broken again in between."""
    rows, points = [0.0] * width, [chance.random() for _ in range(width // step + 3)]
    size = 1.0
    while step >= 2:
        for x in range(width):
            place = x / step
            a, b = points[int(place)], points[int(place) + 1]
            rows[x] += (a + (b - a) * (place % 1)) * size
        step, size = step // 2, size * roughness
        points = [chance.random() - 0.5 for _ in range(width // max(step, 1) + 3)]
    return [top + depth * (1 - row) for row in rows]


def firs(rows, least, most, gap):
    """Trees along a range: steps that grow wider downwards."""
    rows, x = list(rows), 0
    while x < width + most:
        size = least + (most - least) * chance.random()
        foot = rows[min(max(int(x), 0), width - 1)] + 6
        for column in range(max(int(x - size / 4), 0), min(int(x + size / 4) + 1, width)):
            share = abs(column - x) / (size / 4)  # 0 at the trunk
            rows[column] = min(rows[column], foot - size * (1 - share) + (share * 7 % 1) * size * 0.09)
        x += gap * (0.5 + chance.random())
    return rows


heights = [(0, '#2a3462'), (0.3, '#6a5688'), (0.55, '#c9788a'), (0.78, '#f6ab88'), (1, '#ffd9a4')]
heights = [(share, rgb(color)) for share, color in heights]


def sky(y):
    share = y / shore
    for (low, a), (high, b) in zip(heights, heights[1:]):
        if share <= high:
            return mix(a, b, (share - low) / (high - low))
    return heights[-1][1]


far, middle = ridge(170, 250, 320), ridge(300, 190, 240)
hills = firs(ridge(440, 60, 200, 0.4), 18, 44, 11)
haze, glow = rgb('#f3b296'), rgb('#fff0c8')
ranges = [(far, rgb('#7d6a9a'), 330), (middle, rgb('#564f86'), 260), (hills, rgb('#2f3a63'), 170)]
stars = {(chance.randrange(width), chance.randrange(190)): 0.3 + 0.6 * chance.random() for _ in range(170)}
clouds = [(chance.randrange(width), 150 + chance.randrange(170), 160 + chance.randrange(240), 5 + chance.randrange(9)) for _ in range(16)]


def even(rows, reach=26):
    return [sum(rows[max(x - reach, 0):x + reach + 1]) / len(rows[max(x - reach, 0):x + reach + 1]) for x in range(width)]


slopes = {id(rows): even(rows) for rows in (far, middle)}


def is_lit(rows, x, y, below):
    """Slopes that look to the sun are bright near the top; their edges run down aslant."""
    slope = slopes.get(id(rows))
    if not slope:
        return 0
    side = min(max((x - sun_x) / 60, -1), 1)  # right below the sun they shine to neither
    place = min(max(int(x + sin(y * 0.07) * 7 - below * 0.22 * side), 14), width - 15)
    steepness = (slope[place + 14] - slope[place - 14]) * side
    return min(max(steepness / 14, 0), 1) * max(1 - below / 190, 0)


def land(x, y, plain):
    color = mix(plain, (1, 1, 1), stars.get((x, y), 0))
    for cloud_x, cloud_y, length, thickness in clouds:
        if abs(y - cloud_y) < thickness * 2.5 and abs(x - cloud_x) < length:
            color = mix(color, (1, 0.82, 0.74), 0.5 * exp(-((y - cloud_y) / thickness) ** 2) * (1 - abs(x - cloud_x) / length))
    distance = hypot(x - sun_x, y - sun_y)
    color = mix(color, glow, 0.75 * exp(-distance / 150) * min(y / 160, 1) + min(max(40.5 - distance, 0), 1))
    for rows, tone, depth in ranges:
        below = y - rows[x]
        if below > -1:
            lit = mix(tone, haze, 0.5 * is_lit(rows, x, y, below))
            color = mix(color, mix(lit, haze, below / depth), min(below + 1, 1))
    return color


def scene():
    above = []
    for y in range(shore):
        plain = sky(y)
        above.append([land(x, y, plain) for x in range(width)])
    bank = firs([752 - 130 * (abs(x - width / 2) / (width / 2)) ** 3 + 6 * sin(x / 47) for x in range(width)], 20, 60, 60)
    for first, last in ((-40, 330), (1640, 1960)):  # tall ones frame it
        for x in range(first, last, 46):
            size = 250 + chance.randrange(230) - abs(x - (0 if first < 0 else width)) * 0.5
            for column in range(max(int(x - size / 5), 0), min(int(x + size / 5), width)):
                share = abs(column - x) / (size / 5)
                bank[column] = min(bank[column], 752 - size * (1 - share) + (share * 9 % 1) * size * 0.07)
    deep, dark = rgb('#26305a'), rgb('#141b33')
    for y in range(height):
        row = bytearray([0])
        for x in range(width):
            if y < shore:
                color = above[y][x]
            else:
                down = y - shore
                wave = sin(down * 0.9 + sin(x * 0.013 + down * 0.11) * 2.2)
                mirrored = above[max(int(shore - 1 - down * 1.25 - wave * (1 + down * 0.02)), 0)][min(max(int(x + wave * (2 + down * 0.05)), 0), width - 1)]
                color = mix(mirrored, deep, 0.22 + down * 0.0016)
                shine = exp(-((x - sun_x) / (30 + down * 0.35)) ** 2)
                color = mix(color, glow, 0.6 * shine * max(wave, 0) * max(1 - down / 260, 0))
            color = mix(color, dark, min(y - bank[x] + 1, 1))
            row += bytes((*(round(part * 255) for part in color), 255))
        yield bytes(row)


save(f'{content}/Assets/GameRoot/UI/Main/Loading.png', (width, height, b''.join(scene())))
