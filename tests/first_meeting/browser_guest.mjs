// browser_guest.mjs API MEETING PASSCODE PERSON: a guest called Browser in Chromium, with LiveKit's own client,
// shows red and blue in turn, in H264, and sings at 880 Hz. Says five times a second what is seen and heard of the
// person, as "white yellow cyan green magenta red blue, moving, 440 Hz". Does what its input says, and ends with it:
// "hide" turns the camera off, "encrypt" turns it on again, end-to-end encrypted.
import { readFileSync } from 'node:fs';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { launchChromium } from '../../practice/test/chromium.mjs';

const [api, meeting, meetingPassword, person] = process.argv.slice(2);
const library = (file) => readFileSync(new URL(`../../practice/node_modules/livekit-client/dist/${file}`, import.meta.url), 'utf8');

async function join(url, token, person, encrypter) {
  const keyProvider = new LivekitClient.ExternalE2EEKeyProvider();
  const worker = new Worker(URL.createObjectURL(new Blob([encrypter])));
  const room = new LivekitClient.Room({ publishDefaults: { videoCodec: 'h264' }, e2ee: { keyProvider, worker } });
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
  const { Source } = LivekitClient.Track, me = room.localParticipant;
  const show = () => me.publishTrack(shown.canvas.captureStream(20).getVideoTracks()[0], { source: Source.Camera });
  window.hide = () => me.unpublishTrack(me.getTrackPublication(Source.Camera).track);
  window.encrypt = async () => (await keyProvider.setKey('secret'), await room.setE2EEEnabled(true), show());
  await show();
  await me.publishTrack(voice.stream.getAudioTracks()[0], { source: Source.Microphone });
}

const answer = await fetch(`${api}/meetings/${meeting}/livekit/token`, {
  method: 'POST',
  body: JSON.stringify({ guestParticipantId: 'browser', participantName: 'Browser', meetingPassword, takeover: false }),
});
const { token } = await answer.json();
const chromium = await launchChromium();
createInterface({ input: process.stdin })
  .on('line', (order) => page.evaluate(`${order}().then(() => {})`))
  .on('close', async () => (await chromium.close(), process.exit()));
const page = await chromium.open(new URL('/practice', api));
await page.evaluate(library('livekit-client.umd.js'));
await page.run(join, token.wsUrl, token.accessToken, person, library('livekit-client.e2ee.worker.js'));
for (;; await sleep(200)) console.log(await page.run(() => perceive()));
