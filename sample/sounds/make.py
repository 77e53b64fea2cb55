#!/usr/bin/env python3
"""Makes the sample game's sounds out of plain tones: make.py FOLDER writes those of the banks there, as .wav.

The music is kept smaller: oggenc -q 2 hero.wav"""

import array
import math
import os
import random
import sys
import wave

RATE = 16000


def note(step):
    """The pitch so many half tones above the middle c."""
    return 261.63 * 2 ** (step / 12)


def tone(samples, begin, seconds, pitch, loudness, fall=4.0, overtones=(1, 0.35, 0.12)):
    """Adds a plucked tone, which goes on from the begin where it reaches the end, so that music can loop."""
    first = int(begin * RATE)
    for i in range(int(seconds * RATE)):
        time = i / RATE
        swell = min(time / 0.008, 1) * math.exp(-fall * time) * min((seconds - time) / 0.02, 1)
        swing = sum(part * math.sin(2 * math.pi * pitch * (n + 1) * time) for n, part in enumerate(overtones))
        samples[(first + i) % len(samples)] += loudness * swell * swing


def save(path, samples):
    os.makedirs(os.path.dirname(path), exist_ok=True)
    loudest = max(1.0, max(abs(sample) for sample in samples))
    with wave.open(path, "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(array.array("h", (int(30000 * sample / loudest) for sample in samples)).tobytes())


def silence(seconds):
    return [0.0] * int(seconds * RATE)


def click():
    samples = silence(0.09)
    tone(samples, 0, 0.09, 1250, 0.5, fall=55)
    return samples


def page():
    """Paper: noise that swells and fades while it gets brighter."""
    chance = random.Random(3)
    samples, last = silence(0.28), 0.0
    for i in range(len(samples)):
        share = i / len(samples)
        last += (chance.uniform(-1, 1) - last) * (0.15 + 0.5 * share)
        samples[i] = 0.45 * last * math.sin(math.pi * share) ** 2
    return samples


def hero():
    """Eight bars on five notes over slow fifths."""
    beat = 0.5
    melody = [7, None, 9, 12, 14, None, 12, 9, 7, None, 4, 7, 9, None, None, None,
              12, None, 14, 16, 14, 12, 9, None, 7, 4, 2, None, 0, None, None, None]
    samples = silence(len(melody) * beat)
    for at, step in enumerate(melody):
        if step is not None:
            tone(samples, at * beat, 1.6, note(step), 0.3, fall=2.6)
    for bar, step in enumerate([0, -3, -5, -3, 0, -3, -5, 0]):
        for above in (0, 7):
            tone(samples, bar * 4 * beat, 3.2, note(step + above - 12), 0.16, fall=0.9)
    return samples


if __name__ == "__main__":
    folder = sys.argv[1]
    save(f"{folder}/UI.bnk/click.wav", click())
    save(f"{folder}/UI.bnk/page.wav", page())
    save(f"{folder}/BGM_Hero.bnk/hero.wav", hero())
