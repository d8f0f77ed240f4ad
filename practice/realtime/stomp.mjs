// STOMP 1.2 frames as text. One WebSocket message holds one frame, or only line feeds (heart-beats).

const ESCAPES = { '\\': '\\\\', '\r': '\\r', '\n': '\\n', ':': '\\c' };
const UNESCAPES = Object.fromEntries(Object.entries(ESCAPES).map(([plain, escaped]) => [escaped, plain]));
/** These two keep their headers unescaped, for the sake of STOMP 1.0. */
const PLAIN = new Set(['CONNECT', 'CONNECTED']);

/** `{ command, headers, body }`; undefined for a heart-beat. Damaged frames throw. */
export function parseFrame(text) {
  const start = text.search(/[^\r\n]/);
  if (start < 0) return undefined;
  const end = text.indexOf('\0', start);
  const split = text.slice(start).match(/\r?\n\r?\n/);
  if (end < 0 || !split) throw new Error('The frame has no end.');
  const bodyAt = start + split.index + split[0].length;
  const [command, ...lines] = text.slice(start, start + split.index).split(/\r?\n/);
  const unescape = (value) => (PLAIN.has(command) ? value : value.replace(/\\./g, (found) => UNESCAPES[found] ?? found));
  const headers = {};
  for (const line of lines) {
    const colon = line.indexOf(':');
    if (colon < 1) throw new Error('A header is damaged.');
    headers[unescape(line.slice(0, colon))] ??= unescape(line.slice(colon + 1)); // the first one counts
  }
  return { command, headers, body: text.slice(bodyAt, end) };
}

export function writeFrame(command, headers = {}, body = '') {
  const escape = (value) => (PLAIN.has(command) ? `${value}` : `${value}`.replace(/[\\\r\n:]/g, (found) => ESCAPES[found]));
  const lines = Object.entries(headers).map(([name, value]) => `${escape(name)}:${escape(value)}\n`);
  return `${command}\n${lines.join('')}\n${body}\0`;
}
