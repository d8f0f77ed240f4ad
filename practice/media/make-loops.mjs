// Draws and encodes what the practice participants send: moving pictures in three sizes, and a sound.
// The results are committed. To change them: `node make-loops.mjs [mira|…|slides|hum]`, which needs ffmpeg.
import { spawn } from 'node:child_process';
import { once } from 'node:events';

const WIDTH = 1280;
const HEIGHT = 720;
const SECONDS = 8;
/** By name of the simulcast layer: width, kbit/s. */
const SIZES = { q: [320, 90], h: [640, 220], f: [1280, 520] };

const clamp = (value) => Math.min(1, Math.max(0, value));
/** How much of a pixel is inside, for a distance in pixels to the edge. */
const inside = (distance) => clamp(0.5 - distance);
const wave = (time, turns, phase = 0) => Math.sin(2 * Math.PI * ((turns * time) / SECONDS + phase));
const rgb = (hex) => [16, 8, 0].map((shift) => (hex >> shift) & 255);

const length = (x, y) => Math.sqrt(x * x + y * y); // Math.hypot takes many times as long

// Distances to the edges of shapes, in pixels; negative inside. (x, y) is relative to the middle of the shape.
const ellipse = (x, y, rx, ry) => {
  const k = length(x / rx, y / ry);
  return (k * (k - 1)) / Math.max(1e-6, length(x / (rx * rx), y / (ry * ry)));
};
const box = (x, y, w, h, r) => {
  const [dx, dy] = [Math.abs(x) - w + r, Math.abs(y) - h + r];
  return length(Math.max(dx, 0), Math.max(dy, 0)) + Math.min(Math.max(dx, dy), 0) - r;
};
const ring = (distance, width) => Math.abs(distance) - width;

const PEOPLE = {
  mira: { wall: [0x33566b, 0x1d3443], light: 0xf2c48d, skin: 0xd99a75, hair: 0x2b1d1a, shirt: 0xe8eef2, phase: 0, sizes: ['q', 'h', 'f'] },
  jonas: { wall: [0x7a5a4a, 0x463029], light: 0xf7e3b5, skin: 0xf0c3a2, hair: 0xa8632c, shirt: 0x27485c, phase: 0.3 },
  sade: { wall: [0x4a6b57, 0x263b30], light: 0xd7f0c8, skin: 0x8a5638, hair: 0x17110f, shirt: 0xf0b64a, phase: 0.55 },
  kenji: { wall: [0x595a83, 0x2e2f4c], light: 0xe0c9f5, skin: 0xe9b992, hair: 0x1d1b22, shirt: 0xb4465a, phase: 0.8 },
};

/** A room out of focus: a lit wall, a lamp and a window. */
function drawWall({ wall, light }) {
  const [top, bottom, glow] = [...wall, light].map(rgb);
  const pixels = new Float32Array(WIDTH * HEIGHT * 3);
  for (let y = 0, at = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++) {
      const lamp = Math.exp(-(((x - 1010) / 260) ** 2) - ((y - 190) / 230) ** 2) * 0.55;
      const pane = clamp(0.5 - box(x - 215, y - 235, 130, 170, 20) / 90) * 0.3;
      for (let c = 0; c < 3; c++, at++) {
        const shade = top[c] + (bottom[c] - top[c]) * (y / HEIGHT);
        pixels[at] = shade + (glow[c] - shade) * Math.max(lamp, pane);
      }
    }
  }
  return pixels;
}

function drawPerson(frame, person, time) {
  const [skin, hair, shirt] = [person.skin, person.hair, person.shirt].map(rgb);
  const dark = hair.map((c) => c * 0.6);
  const [shade, fold] = [skin, shirt].map((colour) => colour.map((c) => c * 0.86));
  const sway = 26 * wave(time, 1, person.phase);
  const nod = 7 * wave(time, 3, person.phase) + 4 * wave(time, 2);
  const tilt = 0.045 * wave(time, 1, person.phase + 0.2);
  const blink = [0.17, 0.46, 0.81].some((at) => Math.abs(time / SECONDS - at) < 0.011) ? 0.12 : 1;
  const smile = 3 + 2.5 * wave(time, 2, person.phase);
  const [sin, cos] = [Math.sin(tilt), Math.cos(tilt)];

  for (let y = 90; y < HEIGHT; y++) {
    for (let x = 280; x < 1000; x++) {
      const at = (y * WIDTH + x) * 3;
      const paint = (colour, amount) => {
        if (amount > 0) for (let c = 0; c < 3; c++) frame[at + c] += (colour[c] - frame[at + c]) * amount;
      };
      const [bx, by] = [x - 640 - 0.45 * sway, y];
      // The head turns about the neck.
      const [hx, hy] = [x - 640 - sway, y - 345 - nod];
      const [u, v] = [hx * cos + (hy - 170) * sin, (hy - 170) * cos - hx * sin + 170];
      const au = Math.abs(u);

      paint(hair, inside(ellipse(u, v + 22, 122, 150)));
      const body = ellipse(bx, by - 765, 320, 258);
      const neck = box(bx - 0.25 * sway, by - 470, 46, 78, 46);
      paint(shirt, inside(body));
      paint(fold, inside(Math.max(ring(neck - 9, 5), body)));
      paint(shade, inside(neck));
      paint(skin, inside(ellipse(u, v, 104, 134)));
      paint(hair, inside(Math.max(ellipse(u, v + 24, 114, 126), 62 + v + 0.0016 * (u + 40) ** 2)));
      // A headset
      paint(dark, inside(Math.max(ring(ellipse(u, v + 14, 126, 150), 6), v + 4)));
      paint(dark, inside(box(au - 118, v - 16, 15, 34, 13)));
      paint(dark, inside(Math.max(ring(ellipse(u - 40, v - 30, 82, 62), 3), -(v - 40), u + 40 > 0 ? -999 : u)) * (u > 38 ? 1 : 0));
      // Eyes, brows, cheeks, mouth
      paint([250, 250, 250], inside(ellipse(au - 40, v + 2, 14, 10 * blink)));
      paint([38, 30, 34], inside(ellipse(au - 40 - 0.06 * sway * Math.sign(u), v + 2, 8, 9 * blink)));
      paint(hair, inside(Math.max(ring(ellipse(au - 40, v + 4, 24, 26), 3), v + 18)));
      paint([224, 92, 82], 0.16 * clamp(1 - ellipse(au - 58, v - 38, 10, 6) / 16));
      paint(shade, inside(Math.max(ring(ellipse(u, v - 18, 13, 11), 2.2), 22 - v)));
      paint([150, 52, 56], inside(Math.max(ellipse(u, v - 56, 33, 14 + smile), 60 - v)));
    }
  }
}

async function encode(args, write) {
  const ffmpeg = spawn('ffmpeg', ['-v', 'error', '-y', ...args], { stdio: ['pipe', 'inherit', 'inherit'] });
  await write(async (bytes) => ffmpeg.stdin.write(bytes) || once(ffmpeg.stdin, 'drain'));
  ffmpeg.stdin.end();
  const [code] = await once(ffmpeg, 'close');
  if (code) throw new Error(`ffmpeg ended with ${code}`);
}

const fileOf = (name) => new URL(`loops/${name}`, import.meta.url).pathname;

/** Encodes what `draw(time)` gives, in each of the sizes. Half a second of pictures hang on one key frame. */
async function makePictures(name, { fps, sizes }, draw) {
  const input = ['-f', 'rawvideo', '-pix_fmt', 'rgb24', '-s', `${WIDTH}x${HEIGHT}`, '-r', `${fps}`, '-i', '-'];
  const outputs = sizes.flatMap((layer) => [
    ...['-vf', `scale=${SIZES[layer][0]}:-2:flags=area`, '-c:v', 'libvpx', '-b:v', `${SIZES[layer][1]}k`],
    ...['-g', `${fps / 2}`, '-keyint_min', `${fps / 2}`, '-quality', 'good', '-cpu-used', '1', '-auto-alt-ref', '0'],
    ...['-error-resilient', '1', '-threads', '4', fileOf(`${name}-${layer}.ivf`)],
  ]);
  await encode([...input, ...outputs], async (send) => {
    for (let i = 0; i < fps * SECONDS; i++) await send(Buffer.from(Uint8ClampedArray.from(draw(i / fps)).buffer));
  });
}

/** A slide with a growing chart, and a pointer that moves over it. */
function drawSlide(time) {
  const frame = new Float32Array(WIDTH * HEIGHT * 3).fill(250);
  const bars = [150, 210, 185, 270, 330, 395];
  const pointer = [700 + 330 * wave(time, 1), 400 + 130 * wave(time, 2)];
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++) {
      const at = (y * WIDTH + x) * 3;
      const paint = (colour, amount) => {
        if (amount > 0) for (let c = 0; c < 3; c++) frame[at + c] += (colour[c] - frame[at + c]) * amount;
      };
      if (y < 170) {
        paint([28, 48, 66], inside(box(x - 330, y - 84, 230, 17, 8)));
        paint([150, 164, 176], inside(box(x - 265, y - 134, 165, 8, 6)));
      }
      if (y > 170 && y < 640) {
        const i = Math.floor((x - 100) / 180);
        const grown = clamp(time - 0.5 * i) * (bars[i] ?? 0);
        if (grown > 1) paint(i === 5 ? [11, 107, 203] : [150, 190, 226], inside(box(x - 190 - 180 * i, y - 620 + grown / 2, 58, grown / 2, 8)));
      }
      paint([205, 212, 218], inside(box(x - 640, y - 624, 550, 2, 1)));
      paint([224, 60, 60], 0.85 * inside(length(x - pointer[0], y - pointer[1]) - 11));
    }
  }
  return frame;
}

/** A hummed phrase, then a pause in which only the room is heard. */
async function makeSound() {
  const rate = 48_000;
  const notes = [[0.0, 220], [0.55, 277.2], [1.1, 329.6], [1.9, 293.7], [2.45, 246.9], [3.0, 220]];
  const samples = new Int16Array(rate * SECONDS);
  let phase = 0;
  let noise = 0;
  for (let i = 0; i < samples.length; i++) {
    const time = i / rate;
    const [start, pitch] = notes.findLast(([at]) => at <= time);
    const age = time - start;
    const end = start === 3 ? 1 : 0.6;
    const loudness = clamp(age / 0.06) * clamp((end - age) / 0.12);
    phase += (2 * Math.PI * pitch * (1 + 0.004 * Math.sin(2 * Math.PI * 5 * time))) / rate;
    const hum = Math.sin(phase) + 0.4 * Math.sin(2 * phase) + 0.15 * Math.sin(3 * phase);
    noise += 0.05 * (Math.random() - 0.5 - noise);
    samples[i] = 5200 * loudness * hum + 900 * noise;
  }
  const input = ['-f', 's16le', '-ar', `${rate}`, '-ac', '1', '-i', '-'];
  const output = ['-c:a', 'libopus', '-b:a', '24k', '-application', 'audio', '-frame_duration', '20', fileOf('hum.ogg')];
  await encode([...input, ...output], (send) => send(Buffer.from(samples.buffer)));
}

const only = process.argv[2];
const isWanted = (name) => !only || only === name;
for (const [name, person] of Object.entries(PEOPLE)) {
  if (!isWanted(name)) continue;
  const wall = drawWall(person);
  await makePictures(name, { fps: 30, sizes: person.sizes ?? ['q', 'h'] }, (time) => {
    const frame = wall.slice();
    drawPerson(frame, person, time);
    return frame;
  });
}
if (isWanted('slides')) await makePictures('slides', { fps: 6, sizes: ['f'] }, drawSlide);
if (isWanted('hum')) await makeSound();
