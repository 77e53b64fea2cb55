"""Draws small pictures out of shapes. A shape is a function that tells how far a point lies outside of it (negative
inside), in a picture from -1 to 1 with y up."""
import os
import struct
import zlib
from math import cos, hypot, pi, sin

outline_width = 0.055


def ball(x, y, radius):
    return lambda px, py: hypot(px - x, py - y) - radius


def oval(x, y, width, height):
    return lambda px, py: (hypot((px - x) / width, (py - y) / height) - 1) * min(width, height)


def line(x0, y0, x1, y1, radius, end=None):
    """A stroke from one point to another, as thick at its end as `end` says."""
    end = radius if end is None else end
    dx, dy = x1 - x0, y1 - y0
    length = dx * dx + dy * dy

    def distance(px, py):
        share = max(0, min(1, ((px - x0) * dx + (py - y0) * dy) / length))
        return hypot(px - x0 - share * dx, py - y0 - share * dy) - radius - (end - radius) * share
    return distance


def path(points, radius):
    return join(*(line(*a, *b, radius) for a, b in zip(points, points[1:])))


def area(points, radius=0.03):
    """What lies within a closed line of points, with rounded corners."""
    edges = list(zip(points, points[1:] + points[:1]))

    def distance(px, py):
        nearest, inside = 9, False
        for (x0, y0), (x1, y1) in edges:
            dx, dy = x1 - x0, y1 - y0
            share = max(0, min(1, ((px - x0) * dx + (py - y0) * dy) / (dx * dx + dy * dy)))
            nearest = min(nearest, hypot(px - x0 - share * dx, py - y0 - share * dy))
            if (y0 > py) != (y1 > py) and px < x0 + (py - y0) * dx / dy:
                inside = not inside
        return (-nearest if inside else nearest) - radius
    return distance


def box(x, y, width, height, radius=0.08):
    def distance(px, py):
        dx, dy = abs(px - x) - width + radius, abs(py - y) - height + radius
        return hypot(max(dx, 0), max(dy, 0)) + min(max(dx, dy), 0) - radius
    return distance


def ring(x, y, radius, width):
    return lambda px, py: abs(hypot(px - x, py - y) - radius) - width


def join(*shapes):
    return lambda px, py: min(shape(px, py) for shape in shapes)


def without(shape, *others):
    return lambda px, py: max(shape(px, py), *(-other(px, py) for other in others))


def within(*shapes):
    return lambda px, py: max(shape(px, py) for shape in shapes)


def turned(shape, degrees, x=0, y=0):
    c, s = cos(degrees * pi / 180), sin(degrees * pi / 180)
    return lambda px, py: shape(x + c * (px - x) + s * (py - y), y - s * (px - x) + c * (py - y))


def moved(shape, x, y, size=1):
    return lambda px, py: shape((px - x) / size, (py - y) / size) * size


def star(points, outer, inner, x=0, y=0):
    corners = []
    for i in range(points * 2):
        radius, angle = (outer if i % 2 == 0 else inner), pi / 2 + pi * i / points
        corners.append((x + radius * cos(angle), y + radius * sin(angle)))
    return area(corners)


def rgb(text):
    return tuple(int(text[i:i + 2], 16) / 255 for i in (1, 3, 5))


def picture(layers, size=96, outline='#1a1420'):
    """The layers lie over each other: (shape, colour), or (shape, colour, False) without a dark line around it. Light comes
    from above left."""
    rows, pixel = [], 2 / size
    edge = rgb(outline)
    for row in range(size):
        line_bytes = bytearray([0])
        for column in range(size):
            x, y = (column + 0.5) * pixel - 1, 1 - (row + 0.5) * pixel
            color, alpha = (0.0, 0.0, 0.0), 0.0
            for shape, tone, *lined in layers:
                distance = shape(x, y)
                width = outline_width if not lined or lined[0] else 0
                if distance > width + pixel:
                    continue
                light = 1.06 + 0.16 * (y - x) / 2 - (0.22 if distance > -0.1 and y < x - 0.1 else 0) if width else 1
                fill = tuple(min(part * light, 1) for part in rgb(tone))
                inside = min(max(0.5 - distance / pixel, 0), 1)
                cover = min(max(0.5 - (distance - width) / pixel, 0), 1)
                mixed = tuple(inside * f + (1 - inside) * (e if width else f) for f, e in zip(fill, edge))
                total = cover + alpha * (1 - cover)
                if total > 0:
                    color = tuple((m * cover + c * alpha * (1 - cover)) / total for m, c in zip(mixed, color))
                alpha = total
            line_bytes += bytes(round(part * 255) for part in (*color, alpha))
        rows.append(bytes(line_bytes))
    return size, size, b''.join(rows)


def piece(image, shape, low, high, edge='#aab3c4', thickness=0.016):
    """What of a picture lies in a shape, between two heights. Where it is cut one sees an edge."""
    width, height, pixels = image
    pixel, length, rows, tone = 2 / width, width * 4 + 1, [], rgb(edge)
    for row in range(round((1 - high) / pixel), round((1 - low) / pixel)):
        line_bytes = bytearray(pixels[row * length:(row + 1) * length])
        for column in range(width):
            place = column * 4 + 1
            distance = shape((column + 0.5) * pixel - 1, 1 - (row + 0.5) * pixel)
            share = min(max((distance + thickness) / pixel + 0.5, 0), 1)
            for part in range(3):
                line_bytes[place + part] = round(line_bytes[place + part] * (1 - share) + tone[part] * 255 * share)
            line_bytes[place + 3] = round(line_bytes[place + 3] * min(max(0.5 - distance / pixel, 0), 1))
        rows.append(bytes(line_bytes))
    return width, len(rows), b''.join(rows)


def save(name, image):
    width, height, pixels = image

    def chunk(kind, data):
        return struct.pack('>I', len(data)) + kind + data + struct.pack('>I', zlib.crc32(kind + data))
    os.makedirs(os.path.dirname(name), exist_ok=True)
    with open(name, 'wb') as file:
        file.write(b'\x89PNG\r\n\x1a\n' + chunk(b'IHDR', struct.pack('>IIBBBBB', width, height, 8, 6, 0, 0, 0)) +
                   chunk(b'IDAT', zlib.compress(pixels, 9)) + chunk(b'IEND', b''))
