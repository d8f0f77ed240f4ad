// browser_guest.mjs API MEETING PASSCODE PERSON: a guest called Browser in Chromium, with LiveKit's own client,
// shows red and blue in turn and sings at 880 Hz. Says five times a second what is seen and heard of the person,
// as "white yellow cyan green magenta red blue, moving, 440 Hz". Ends with its input.
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { launchChromium } from '../../practice/test/chromium.mjs';

const [api, meeting, meetingPassword, person] = process.argv.slice(2);
const library = new URL('../../practice/node_modules/livekit-client/dist/livekit-client.umd.js', import.meta.url);

async function join(url, token, person) {
  const room = new LivekitClient.Room();
  const sound = new AudioContext();
  const seen = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  Object.assign(seen.canvas, { width: 320, height: 180 });
  const heard = new AnalyserNode(sound, { fftSize: 8192, smoothingTimeConstant: 0 });
  let video;
  room.on('trackSubscribed', (track, _, { name }) => {
    if (name !== person) return;
    const element = track.attach(); // a stream that no element plays is silent
    document.body.append(element);
    if (track.kind === 'video') video = element;
    else sound.createMediaStreamSource(new MediaStream([track.mediaStreamTrack])).connect(heard);
  });

  const colours = { black: [0, 0, 0], white: [1, 1, 1], yellow: [1, 1, 0], cyan: [0, 1, 1], green: [0, 1, 0], magenta: [1, 0, 1], red: [1, 0, 0], blue: [0, 0, 1] };
  const nameOf = (pixel) => Object.keys(colours).find((name) => colours[name].every((on, i) => on === +(pixel[i] > 95)));
  let corner = [];
  window.perceive = () => {
    if (!video) return 'nothing';
    seen.drawImage(video, 0, 0, 320, 180);
    const bars = [0, 1, 2, 3, 4, 5, 6].map((bar) => nameOf(seen.getImageData(((bar + 0.5) * 320) / 7, 60, 1, 1).data));
    const former = corner;
    corner = [...seen.getImageData(280, 150, 30, 20).data];
    const change = corner.reduce((sum, value, i) => sum + Math.abs(value - (former[i] ?? value)), 0) / corner.length;
    const levels = new Float32Array(heard.frequencyBinCount);
    heard.getFloatFrequencyData(levels);
    const loudest = levels.indexOf(Math.max(...levels));
    const pitch = levels[loudest] > -60 ? Math.round((loudest * sound.sampleRate) / heard.fftSize / 20) * 20 : 0;
    return `${bars.join(' ')}, ${change > 5 ? 'moving' : 'still'}, ${pitch} Hz`;
  };

  const shown = document.createElement('canvas').getContext('2d');
  Object.assign(shown.canvas, { width: 640, height: 360 });
  setInterval(() => {
    shown.fillStyle = Date.now() % 2000 < 1000 ? 'red' : 'blue';
    shown.fillRect(0, 0, 640, 360);
  }, 50);
  const voice = new MediaStreamAudioDestinationNode(sound);
  const tone = new OscillatorNode(sound, { frequency: 880 });
  tone.connect(new GainNode(sound, { gain: 0.3 })).connect(voice);
  tone.start();

  await room.connect(url, token);
  const { Source } = LivekitClient.Track;
  await room.localParticipant.publishTrack(shown.canvas.captureStream(20).getVideoTracks()[0], { source: Source.Camera });
  await room.localParticipant.publishTrack(voice.stream.getAudioTracks()[0], { source: Source.Microphone });
}

const answer = await fetch(`${api}/meetings/${meeting}/livekit/token`, {
  method: 'POST',
  body: JSON.stringify({ guestParticipantId: 'browser', participantName: 'Browser', meetingPassword, takeover: false }),
});
const { token } = await answer.json();
const chromium = await launchChromium();
process.stdin.resume().on('end', async () => {
  await chromium.close();
  process.exit();
});
const page = await chromium.open(new URL('/practice', api));
await page.evaluate(readFileSync(library, 'utf8'));
await page.run(join, token.wsUrl, token.accessToken, person);
for (;; await sleep(200)) console.log(await page.run(() => perceive()));
