// What the media server offers to a client while tracks come and go.
import assert from 'node:assert/strict';
import { EventEmitter, on } from 'node:events';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { Source } from '../media/forward.mjs';
import { CODECS, Subscriber } from '../media/webrtc.mjs';

const camera = () => new Source({ kind: 'video', codec: CODECS.video[0], rids: [] });

/** One whose client gets every `nextOffer()`, and may `answer` it. */
function newSubscriber() {
  const news = new EventEmitter();
  const offers = on(news, 'offer');
  const subscriber = new Subscriber({ onOffer: (sdp) => news.emit('offer', sdp), onConnected: () => {} });
  const nextOffer = async () => (await offers.next()).value[0];
  const answer = (sdp) =>
    subscriber.acceptAnswer(
      sdp.replaceAll('a=sendonly', 'a=recvonly').replaceAll('a=setup:passive', 'a=setup:active').replace(/a=candidate.*\r\n/g, ''),
    );
  return { subscriber, nextOffer, answer };
}

test('what is wanted is offered, also after a track that was dropped before the client had answered', async () => {
  const { subscriber, nextOffer, answer } = newSubscriber();
  const [anna, ben] = [camera(), camera()];
  subscriber.add(anna, 'anna');
  const first = await nextOffer();
  subscriber.remove(anna);
  await answer(first);
  await answer(await nextOffer());
  subscriber.add(anna, 'anna');
  await answer(await nextOffer());
  subscriber.add(ben, 'ben');
  const last = await nextOffer();
  for (const id of ['anna', 'ben']) assert.match(last, new RegExp(`a=msid:${id} `));
  await subscriber.close();
});

test('who comes back after a loss is offered a new way, whether or not the last offer was answered', async () => {
  const { subscriber, nextOffer, answer } = newSubscriber();
  const ways = new Set();
  subscriber.add(camera(), 'anna');
  for (const isAnswered of [false, true, true]) {
    const offer = await nextOffer();
    ways.add(offer.match(/a=ice-ufrag:(\S+)/)[1]);
    assert.match(offer, /a=msid:anna /);
    if (isAnswered) await answer(offer);
    subscriber.reconnect();
  }
  assert.equal(ways.size, 3);
  await subscriber.close();
});

test('offers don\'t grow while pages are turned and people come and go', async () => {
  const { subscriber, nextOffer, answer } = newSubscriber();
  let offer;
  (async () => {
    for (;;) await answer((offer = await nextOffer()));
  })();
  const pages = [1, 2].map((page) => [1, 2, 3].map((place) => [camera(), `${page}/${place}`]));
  const places = new Set();
  for (let turn = 0; turn < 20; turn++) {
    const [shown, before] = [pages[turn % 2], pages[(turn + 1) % 2]];
    shown[0] = [camera(), `newcomer ${turn}`];
    for (const one of shown) subscriber.add(...one);
    await sleep(20);
    for (const [source] of before) subscriber.remove(source);
    await sleep(20);
    const sections = offer.split(/^m=/m).slice(1);
    assert(sections.length <= 7, `${sections.length} in turn ${turn}`); // those of two pages, and the data's
    for (const [, id] of shown) {
      const section = sections.find((text) => text.includes(`a=msid:${id} `));
      const place = `${id} as ${section.match(/a=mid:(\S+)/)[1]}`;
      assert(!places.has(place), `the native client wouldn't notice ${place}`);
      places.add(place);
    }
  }
  await subscriber.close();
});
