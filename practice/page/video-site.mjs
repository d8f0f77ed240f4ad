// Stands in for the site that videos come from, and for the page of the web application that plays them.
// Every id is the same film, but some behave badly: those that begin with "blocked" or "gone" are refused, "silent"
// never starts, and "slow" takes 3 s to load. Two of them fail only for the person who controls the video: with
// "viewers" the player breaks, and "stalled" takes ten minutes.
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { Reply } from '../http.mjs';
import { escapeHtml, page } from './layout.mjs';

const PLAYER = readFileSync(new URL('yt_player.html', import.meta.url), 'utf8');
const PICTURE = readFileSync(new URL('../../app/assets/brand/home_hero.png', import.meta.url));

export const videoSite = ({ sharedMedia, files }) => ({
  'GET /yt_player.html': ['anyone', () => new Reply(200, { 'Content-Type': 'text/html; charset=utf-8' }, PLAYER)],
  'GET /yt_film': ['anyone', async ({ query }) => {
    if (query.has('slow')) await sleep(3000);
    if (query.has('stalled')) await sleep(600_000, null, { ref: false });
    return new Reply(302, { Location: files.url(await sharedMedia.film()) });
  }],
  'GET /oembed': ['anyone', ({ query }) => {
    const id = URL.canParse(query.get('url')) ? new URL(query.get('url')).searchParams.get('v') : '';
    const status = !id || id.startsWith('gone') ? 404 : id.startsWith('blocked') ? 401 : 200;
    return new Reply(status, { 'Content-Type': 'application/json' }, JSON.stringify({ title: 'Film' }));
  }],
  'GET /watch': ['anyone', ({ query }) => page('Film', `<h1>${escapeHtml(query.get('v'))} at ${escapeHtml(query.get('t') ?? '0s')}</h1>`)],
  'GET /vi/{id}/hqdefault.jpg': ['anyone', () => new Reply(200, { 'Content-Type': 'image/png' }, PICTURE)],
});
