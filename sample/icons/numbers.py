#!/usr/bin/env python3
"""Draws the digits and signs that fly off whoever is struck, as a font of pictures. White, for the texts to colour."""
import json
import os

from draw import area, ball, join, line, path, picture, save, star

folder = os.path.normpath(os.path.join(os.path.dirname(os.path.abspath(__file__)), '../content/Assets/GameRoot/UI/Hud'))
cell, thick = 64, 0.13


def turned(points):
    return [(-x, -y) for x, y in points]


six = [(0.28, 0.66), (-0.12, 0.5), (-0.36, 0.02), (-0.34, -0.44), (-0.04, -0.74), (0.32, -0.5), (0.32, -0.12), (0.02, 0.08), (-0.32, -0.12)]
strokes = {
    '0': [(-0.35, 0.45), (-0.14, 0.74), (0.14, 0.74), (0.35, 0.45), (0.35, -0.45), (0.14, -0.74), (-0.14, -0.74), (-0.35, -0.45), (-0.35, 0.45)],
    '1': [(-0.2, 0.44), (0.1, 0.74), (0.1, -0.74)],
    '2': [(-0.35, 0.42), (-0.15, 0.74), (0.18, 0.74), (0.36, 0.42), (0.28, 0.08), (-0.36, -0.74), (0.38, -0.74)],
    '3': [(-0.34, 0.58), (-0.04, 0.74), (0.3, 0.56), (0.26, 0.18), (-0.04, 0.04), (0.3, -0.12), (0.34, -0.5), (0, -0.74), (-0.36, -0.56)],
    '4': [(0.16, -0.74), (0.16, 0.74), (-0.4, -0.26), (0.42, -0.26)],
    '5': [(0.34, 0.74), (-0.3, 0.74), (-0.34, 0.1), (0.08, 0.18), (0.36, -0.12), (0.3, -0.56), (0, -0.74), (-0.36, -0.58)],
    '6': six,
    '7': [(-0.36, 0.74), (0.38, 0.74), (-0.06, -0.74)],
    '8': [(0, 0.05), (0.28, 0.22), (0.28, 0.56), (0, 0.74), (-0.28, 0.56), (-0.28, 0.22), (0, 0.05), (0.34, -0.16), (0.34, -0.54), (0, -0.74),
          (-0.34, -0.54), (-0.34, -0.16), (0, 0.05)],
    '9': turned(six),
}
plus = join(line(-0.36, 0, 0.36, 0, thick), line(0, -0.36, 0, 0.36, thick))
signs = {
    'j': [(star(9, 0.86, 0.56), '#ffffff'), (join(line(0, 0.4, 0, -0.06, 0.1), ball(0, -0.36, 0.11)), '#1a1420', False)],  # a heavy blow
    'M': [(plus, '#ffffff')], 'w': [(plus, '#ffffff')],  # health
    'r': [(join(path([(-0.5, -0.3), (-0.1, 0.3)], thick), path([(0.0, -0.3), (0.4, 0.3)], thick)), '#ffffff')],  # a miss
    'c': [(area([(-0.3, -0.3), (0, 0.36), (0.3, -0.3)], 0.08), '#ffffff')],  # by a pet
}


def main():
    pictures = {text: picture([(path(points, thick), '#ffffff')], cell) for text, points in strokes.items()}
    pictures.update({text: picture(layers, cell) for text, layers in signs.items()})
    rows = [b'\0' + b''.join(image[row * (cell * 4 + 1) + 1:(row + 1) * (cell * 4 + 1)] for _, _, image in pictures.values()) for row in range(cell)]
    save(f'{folder}/Numbers.png', (cell * len(pictures), cell, b''.join(rows)))
    letters = []
    for i, text in enumerate(pictures):
        left, width = (12, 40) if text in strokes else (0, 64)
        letters.append({'text': text, 'rect': [i * cell + left, 0, width, cell], 'advance': width - 6, 'offset': [0, -6]})
    with open(f'{folder}/Numbers.font.json', 'w') as file:
        file.write('{ "class": "PictureFont", "texture": "Assets/GameRoot/UI/Hud/Numbers.png", "size": 64, "ascent": 58, "lineHeight": 66,\n  "letters": [\n' +
                   ',\n'.join('    ' + json.dumps(letter) for letter in letters) + ' ] }\n')


main()
