#!/usr/bin/env python3
"""Makes app/assets/sounds: small bells in a small room.

Needs numpy, and ffmpeg to measure loudness. Notes are (start in seconds, pitch, strength).
"""
import re
import subprocess
import wave
from pathlib import Path

import numpy as np

SOUNDS = Path(__file__).resolve().parents[1] / "sounds"
RATE = 48000
CUE, RING = -21, -18  # highest momentary loudness in LUFS

# Partials of a bell: multiple of the pitch, level, share of the decay. The upper ones die first,
# which is what makes a struck bar sound round.
PARTIALS = ((1, 1, 1), (2, .26, .55), (3.01, .09, .3))

SEMITONES = dict(zip(("C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"), range(12)))

SOUNDS_TO_MAKE = {
    # Two steps up, like a hand that goes up.
    "hand_raise": dict(length=1.0, loudness=CUE, decay=.20, notes=[(0, "E5", .75), (.13, "B5", 1)]),
    # Low and even: something has begun and goes on.
    "recording_on": dict(length=1.1, loudness=CUE, decay=.24, notes=[(0, "G4", .9), (.17, "D5", 1)]),
    "notification": dict(length=1.2, loudness=CUE, decay=.22,
                         notes=[(0, "G5", .8), (.1, "C6", .9), (.2, "E6", .8)]),
    # A call and its answer in two seconds, then two of silence: the loop closes without a click.
    "ringtone": dict(length=2, silence=2, loudness=RING, decay=.22,
                     notes=[(0, "D5", .9), (0, "D4", .5), (.14, "F#5", .8), (.28, "A5", 1),
                            (.56, "B4", .5), (.56, "B5", .9), (.7, "A5", .8), (.84, "F#5", .9),
                            (1.12, "G4", .5), (1.12, "E5", .8), (1.26, "A5", .9)]),
}


def frequency(pitch):
    return 440 * 2 ** ((SEMITONES[pitch[:-1]] - 9) / 12 + int(pitch[-1]) - 4)


def bell(pitch, decay):
    t = np.arange(int(decay * 7 * RATE)) / RATE
    attack = np.sin(np.minimum(t / .006, 1) * np.pi / 2) ** 2
    return attack * sum(level * np.exp(-t / (decay * share)) * np.sin(2 * np.pi * frequency(pitch) * k * t)
                        for k, level, share in PARTIALS)


def room(dry, level=.22, decay=.09):
    """Adds the echo of a small furnished room: noise that fades and loses its treble."""
    t = np.arange(int(decay * 6 * RATE)) / RATE
    echo = np.random.default_rng(7).standard_normal(len(t)) * np.exp(-t / decay)
    echo = np.convolve(echo, np.hanning(24))
    echo *= level / np.sqrt(np.sum(echo ** 2))
    return dry + np.convolve(dry, echo)[:len(dry)]


def play(length, decay, notes, silence=0):
    out = np.zeros(int(length * RATE))
    for start, pitch, strength in notes:
        first = int(start * RATE)
        note = strength * bell(pitch, decay)[:len(out) - first]
        out[first:first + len(note)] += note
    out = room(out)
    fade = int(.2 * RATE)
    out[-fade:] *= np.cos(np.linspace(0, np.pi / 2, fade)) ** 2
    return np.append(out, np.zeros(int(silence * RATE)))


def save(file, samples):
    with wave.open(str(file), "wb") as out:
        out.setparams((1, 2, RATE, 0, "NONE", ""))
        out.writeframes(np.round(samples * 32767).astype("<i2").tobytes())


def loudness(file):
    """Highest momentary loudness; the silence around it lets the first 400 ms count in full."""
    measure = ("adelay=400:all=1,apad=whole_dur=5,ebur128=metadata=1,"
               "ametadata=print:key=lavfi.r128.M:file=-")
    log = subprocess.run(["ffmpeg", "-v", "error", "-i", file, "-af", measure, "-f", "null", "-"],
                         check=True, capture_output=True, text=True).stdout
    return max(float(m) for m in re.findall(r"r128\.M=(-?[\d.]+)", log))


def main():
    SOUNDS.mkdir(exist_ok=True)
    for name, sound in SOUNDS_TO_MAKE.items():
        file = SOUNDS / f"{name}.wav"
        target = sound.pop("loudness")
        samples = play(**sound)
        samples *= .1 / np.abs(samples).max()
        save(file, samples)
        samples *= 10 ** ((target - loudness(file)) / 20)
        save(file, samples)
        print(f"{name:14} {loudness(file):6.1f} LUFS  peak {20 * np.log10(np.abs(samples).max()):5.1f} dBFS")


if __name__ == "__main__":
    main()
