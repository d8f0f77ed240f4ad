// What a room tells about people who speak.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { Participant } from '../media/participant.mjs';
import { Room } from '../media/room.mjs';

test('only whose level has changed by a step is told', async () => {
  const room = new Room('test', { report() {}, onClose() {} });
  const told = [];
  const people = Object.fromEntries(
    ['anna', 'ben', 'listener'].map((identity) => {
      const participant = new Participant(room, { identity, permission: {} });
      room.add(participant);
      return [participant.info.sid, participant];
    }),
  );
  const [anna, ben, listener] = Object.values(people);
  listener.send = (name, { speakers }) => {
    if (name === 'speakersChanged') told.push(speakers.map(({ sid, level, active }) => [people[sid].info.identity, level, active]));
  };
  const levels = new Map([[anna, 0], [ben, 0]]);
  for (const who of levels.keys()) who.tracks.set('voice', { info: {}, source: { takeLevel: () => levels.get(who) } });
  for (const [ofAnna, ofBen] of [[0.3, 0], [0.35, 0.5], [0.8, 0.5], [0.01, 0.5], [0.01, 0.01]]) {
    levels.set(anna, ofAnna).set(ben, ofBen);
    await sleep(450);
  }
  assert.deepEqual(told, [
    [['anna', 0.375, true]],
    [['ben', 0.5, true]],
    [['anna', 0.875, true]],
    [['anna', 0, false]],
    [['ben', 0, false]],
  ]);
  room.close();
});
