// Sends 100,000 letters, whole or not: GET /FRAMING/ENDING[?gzip]; GET /forgotten/whole only when asked again. Takes
// whatever is sent (POST /taken) or refuses it (POST /refused, and then waits for it as nginx does; /refused-late when it
// has all of it). Asked whether it wants the form, POST /deaf never answers, /slow after 1.5 s, and /cross refuses the
// question itself; /unread wants it, but reads nothing for 30 s. Its arguments are files: a key and a certificate. Prints
// three addresses: for HTTP/1.1, the same with TLS, and for HTTP/2.
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import http from 'node:http';
import http2 from 'node:http2';
import https from 'node:https';
import { gzipSync } from 'node:zlib';

let askedInVain = Promise.resolve(); // until the client has closed that connection
let forgotten = false;

function take(request, response) {
  request.on('error', () => {}); // it was stopped
  if (request.url === '/refused') {
    const text = '{"message": "Too large."}';
    request.socket.write(`HTTP/1.1 413 Payload Too Large\r\nContent-Length: ${text.length}\r\n\r\n${text}`);
    return setTimeout(() => request.socket.destroy(), 5000);
  }
  if (request.url === '/unread') {
    response.writeContinue();
    return setTimeout(() => request.socket.destroy(), 30_000);
  }
  if (request.headers.expect) {
    if (request.url === '/cross') return response.writeHead(417).end();
    if (request.url === '/deaf' || request.url === '/slow')
      askedInVain = new Promise((end) => request.socket.on('close', end));
    if (request.url === '/deaf') return;
    setTimeout(() => response.writeContinue(), request.url === '/slow' ? 1500 : 0);
  }
  const refusal = request.url === '/refused-late' && request.headers.expect;
  let size = 0;
  request.on('data', (piece) => (size += piece.length)).on('end', async () => {
    await askedInVain;
    response.writeHead(refusal ? 417 : 200).end(refusal ? '{"message": "Not a film."}' : String(size));
  });
}

function answer(request, response) {
  if (request.method === 'POST') return take(request, response);
  const [, framing, ending, gzip] = request.url.split(/[/?]/);
  if (framing === 'forgotten' && !forgotten) return (forgotten = true);
  const letters = Buffer.from(randomBytes(50_000).toString('hex'));
  const data = gzip ? gzipSync(letters) : letters;
  if (gzip) response.setHeader('Content-Encoding', 'gzip');
  if (framing.startsWith('length')) response.setHeader('Content-Length', data.length);
  if (framing.endsWith('-last') && !request.stream) response.setHeader('Connection', 'close');
  const half = data.length >> 1;
  response.write(data.subarray(0, half), () => setTimeout({
    whole: () => response.end(data.subarray(half)),
    closed: () => connections.get(request.socket.remotePort).end(),
    reset: () => request.stream?.destroy(new Error()) ?? request.socket.destroy(),
    never: () => {},
  }[ending], 10));
}

const identity = { key: readFileSync(process.argv[2]), cert: readFileSync(process.argv[3]) };
const servers = [http.createServer(answer), https.createServer(identity, answer), http2.createSecureServer({ ...identity, allowHTTP1: true }, answer)];
const connections = new Map(); // by the client's port
const addresses = [];
for (const server of servers) {
  const isPlain = server === servers[0];
  server.on('checkContinue', take);
  server.on(isPlain ? 'connection' : 'secureConnection', (socket) => connections.set(socket.remotePort, socket));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  addresses.push(`${isPlain ? 'http' : 'https'}://127.0.0.1:${server.address().port}`);
}
console.log(addresses.join(' '));
