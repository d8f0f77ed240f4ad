// Recordings by the service. Whatever was recorded, the film is always the same.
import { readFileSync } from 'node:fs';
import { Refusal, Reply } from '../http.mjs';

const FILM = readFileSync(new URL('recording.mp4', import.meta.url));
const GB = 2 ** 30;

export class CloudRecording {
  #all = []; // newest first: { id, meeting, sessionId, startedAt, endedAt, failed, onTheWeb }

  constructor({ meetings, media, plan, sessions, files }) {
    Object.assign(this, { media, plan, sessions, files });
    meetings.on('started', (meeting) => {
      const isWanted = meeting.plan.autoRecord && meeting.plan.recordingLocation === 'CLOUD';
      if (isWanted && plan.has('cloud_recording')) this.#start(meeting);
    });
    meetings.on('ended', (meeting) => this.#stop(meeting));
  }

  #running(meeting) {
    return this.#all.find((recording) => recording.meeting === meeting && !recording.endedAt);
  }

  #start(meeting) {
    meeting.checkLive();
    if (this.#running(meeting)) throw new Refusal(409, 'This meeting is being recorded.');
    this.plan.require('cloud_recording');
    this.plan.check('recording.storage.gb', Math.ceil(((this.#all.length + 1) * FILM.length) / GB));
    this.media.order('record', meeting.uuid, true);
    return this.add(meeting, this.sessions.running(meeting), { startedAt: Date.now() });
  }

  /** `onTheWeb`: browsers play it; else only clients get it. */
  add(meeting, session, details) {
    const recording = { id: this.#all.length + 1, meeting, sessionId: session?.id, ...details };
    this.#all.unshift(recording);
    session?.recordings.push(recording);
    return recording;
  }

  #stop(meeting) {
    const recording = this.#running(meeting);
    if (!recording) return;
    recording.endedAt = Date.now();
    this.media.order('record', meeting.uuid, false);
  }

  #view({ id, meeting, sessionId, startedAt, endedAt, failed = false, onTheWeb = false }) {
    const status = failed ? 'FAILED' : endedAt ? 'COMPLETED' : 'RECORDING';
    const film = `${this.files.address}/films/recording.mp4`;
    return {
      ...{ id, sessionId, name: meeting.plan.title, status, available: status === 'COMPLETED' },
      ...(onTheWeb && { playbackUrl: film, downloadUrl: `${film}?save=1` }),
      startedAt: new Date(startedAt).toISOString(),
      ...(endedAt && { completedAt: new Date(endedAt).toISOString(), durationSeconds: Math.round((endedAt - startedAt) / 1000), fileSize: FILM.length }),
    };
  }

  pages() {
    return { 'GET /films/recording.mp4': ['anyone', () => film()] };
  }

  routes() {
    return {
      'GET /meetings/{m}/livekit/recording': ['reader', ({ meeting }) => ({
        recordings: this.#all.filter((recording) => recording.meeting === meeting).map((recording) => this.#view(recording)),
      })],
      'POST /meetings/{m}/livekit/recording/start': ['moderator', ({ meeting }) => ({ recording: this.#view(this.#start(meeting)) })],
      'POST /meetings/{m}/livekit/recording/stop': ['moderator', ({ meeting }) => {
        if (!this.#running(meeting)) throw new Refusal(409, 'This meeting is not being recorded.');
        this.#stop(meeting);
      }],
      'GET /meetings/{m}/livekit/recording/{id}/download': ['reader', ({ meeting, params }) => {
        const recording = this.#all.find(({ id }) => String(id) === params.id);
        if (recording?.meeting !== meeting || !recording.endedAt || recording.failed) throw new Refusal(404, 'This recording is not there.');
        return film();
      }],
    };
  }
}

const film = () => new Reply(200, { 'Content-Type': 'video/mp4' }, FILM);
