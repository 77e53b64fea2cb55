#!/usr/bin/env python3
"""Makes the sample game's sounds out of plain tones: make.py FOLDER writes those of the banks there, as .wav.

The music is kept smaller: oggenc -q 2 FOLDER/BGM_*/*.wav, then without the .wav files"""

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


def noise(samples, begin, seconds, loudness, brightness, fall=0.0):
    """Adds noise from dull (0) to bright (1), which swells and fades, or begins at once when it has a fall."""
    chance = random.Random(begin + seconds + brightness)
    first, count, last = int(begin * RATE), int(seconds * RATE), 0.0
    for i in range(count):
        last += (chance.uniform(-1, 1) - last) * brightness
        shape = math.exp(-fall * i / RATE) if fall else math.sin(math.pi * i / count) ** 2
        samples[first + i] += loudness * last * shape * min((count - i) / 100, 1)


def step(brightness, foot):
    """No two steps are alike."""
    samples = silence(0.12)
    noise(samples, 0, 0.12, 0.8, brightness * (1 + 0.12 * foot), fall=45 - 4 * foot)
    tone(samples, 0, 0.12, 90 + 11 * foot, 0.3, fall=50)
    return samples


def hooves():
    samples = silence(0.2)
    for at, pitch in ((0, 120), (0.075, 95)):
        noise(samples, at, 0.1, 0.6, 0.35, fall=60)
        tone(samples, at, 0.12, pitch, 0.6, fall=45)
    return samples


def chime(*steps):
    """One bright note after the other."""
    samples = silence(0.09 * len(steps) + 0.6)
    for i, above in enumerate(steps):
        tone(samples, i * 0.09, 0.6, note(12 + above), 0.35, fall=7)
    return samples


def tick():
    samples = silence(0.03)
    tone(samples, 0, 0.03, 1900, 0.3, fall=160)
    return samples


def swing():
    samples = silence(0.25)
    noise(samples, 0, 0.25, 0.8, 0.45)
    return samples


def hit():
    samples = silence(0.3)
    noise(samples, 0, 0.15, 0.9, 0.5, fall=35)
    tone(samples, 0, 0.3, 75, 0.9, fall=16)
    return samples


def bite():
    samples = silence(0.2)
    for at in (0, 0.06):
        noise(samples, at, 0.1, 0.8, 0.8, fall=60)
    tone(samples, 0.05, 0.15, 140, 0.4, fall=25)
    return samples


def cast():
    samples = silence(0.9)
    for i, above in enumerate((0, 7, 12, 19)):
        tone(samples, i * 0.07, 0.65, note(above), 0.3, fall=6)
    noise(samples, 0, 0.6, 0.2, 0.3)
    return samples


def death():
    samples = silence(0.9)
    for i, above in enumerate((-5, -8, -12)):
        tone(samples, i * 0.15, 0.55, note(above), 0.5, fall=6)
    noise(samples, 0.35, 0.4, 0.6, 0.15, fall=12)
    return samples


def rain():
    """Many small drops over a soft hiss. It goes on from the begin where it reaches the end."""
    samples, chance, last = silence(3), random.Random(9), 0.0
    for i in range(len(samples)):
        last += (chance.uniform(-1, 1) - last) * 0.5
        samples[i] = 0.25 * last
    for _ in range(260):
        tone(samples, chance.uniform(0, 3), 0.05, chance.uniform(900, 3200), chance.uniform(0.02, 0.16), fall=90)
    return samples


def brook():
    """Water over stones: a soft rush, and bubbles that rise. It goes on from the begin where it reaches the end."""
    samples, chance, last = silence(4), random.Random(5), 0.0
    for i in range(len(samples)):
        last += (chance.uniform(-1, 1) - last) * 0.22
        samples[i] = 0.4 * last * (0.8 + 0.2 * math.sin(2 * math.pi * 3 * i / len(samples)))
    for _ in range(150):
        tone(samples, chance.uniform(0, 4), 0.09, chance.uniform(320, 950), chance.uniform(0.03, 0.14), fall=45, overtones=(1,))
    return samples


def howl():
    """A wolf's: it rises, holds, and sinks."""
    samples, turn, seconds = silence(1.9), 0.0, 1.9
    for i in range(len(samples)):
        time = i / RATE
        pitch = 250 + 260 * min(time / 0.45, 1) ** 0.6 - 150 * max(time - 1.2, 0) + 5 * math.sin(2 * math.pi * 5.5 * time)
        turn += 2 * math.pi * pitch / RATE
        swell = min(time / 0.2, 1) * min((seconds - time) / 0.7, 1)
        samples[i] = 0.4 * swell * (math.sin(turn) + 0.35 * math.sin(2 * turn) + 0.12 * math.sin(3 * turn))
    noise(samples, 0, seconds, 0.12, 0.3)
    return samples


def thud():
    samples = silence(0.7)
    for at, loudness in ((0, 0.6), (0.3, 0.9)):
        noise(samples, at, 0.35, loudness, 0.12, fall=14)
        tone(samples, at, 0.35, 55, loudness, fall=14)
    return samples


def music(beat, melody, bass, key=0, fall=2.6):
    """A tune of one note or rest a beat over slow fifths, which last four beats each."""
    samples = silence(len(melody) * beat)
    for at, above in enumerate(melody):
        if above is not None:
            tone(samples, at * beat, 1.6, note(key + above), 0.3, fall=fall)
    for bar, above in enumerate(bass):
        for fifth in (0, 7):
            tone(samples, bar * 4 * beat, 3.2, note(key + above + fifth - 12), 0.16, fall=0.9)
    return samples


REST = None
MUSIC = {
    "Hero": music(0.5, [7, REST, 9, 12, 14, REST, 12, 9, 7, REST, 4, 7, 9, REST, REST, REST,
                        12, REST, 14, 16, 14, 12, 9, REST, 7, 4, 2, REST, 0, REST, REST, REST],
                  [0, -3, -5, -3, 0, -3, -5, 0]),
    "createRole": music(0.6, [0, 4, 7, REST, 9, 7, 4, REST, 2, 4, 7, REST, 4, REST, REST, REST],
                        [0, -3, -5, 0], key=5, fall=2),
    "Town": music(0.36, [4, 7, 9, 7, 12, REST, 9, 7, 4, 2, 4, 7, 2, REST, REST, REST,
                         4, 7, 9, 12, 14, REST, 12, 9, 7, 9, 4, 2, 0, REST, REST, REST],
                  [0, -5, -3, -5, 0, -3, -5, 0], key=2, fall=4),
    "Forest": music(0.7, [0, REST, REST, 3, REST, 7, REST, REST, 10, REST, 7, REST, 3, REST, REST, REST,
                          5, REST, REST, 3, REST, 0, REST, REST, -2, REST, 0, REST, REST, REST, REST, REST],
                    [0, -4, -5, -2, 5, -4, -5, 0], key=-3, fall=1.8),
}

if __name__ == "__main__":
    folder = sys.argv[1]
    save(f"{folder}/UI.bnk/click.wav", click())
    save(f"{folder}/UI.bnk/page.wav", page())
    save(f"{folder}/UI.bnk/tick.wav", tick())
    save(f"{folder}/UI.bnk/gain.wav", chime(7, 12))
    save(f"{folder}/UI.bnk/glory.wav", chime(0, 4, 7, 12, 16))
    for foot in range(4):
        save(f"{folder}/Battle.bnk/grass{foot + 1}.wav", step(0.25, foot))
        save(f"{folder}/Battle.bnk/stone{foot + 1}.wav", step(0.7, foot))
    for name, make in {"hooves": hooves, "swing": swing, "hit": hit, "bite": bite, "cast": cast, "death": death,
                       "howl": howl, "thud": thud}.items():
        save(f"{folder}/Battle.bnk/{name}.wav", make())
    save(f"{folder}/role_show.bnk/show.wav", cast())
    save(f"{folder}/BGM_Forest.bnk/rain.wav", rain())
    save(f"{folder}/BGM_Town.bnk/brook.wav", brook())
    for name, tune in MUSIC.items():
        save(f"{folder}/BGM_{name}.bnk/{name.lower()}.wav", tune)
