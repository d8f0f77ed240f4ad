// Sends 100,000 letters, whole or not: GET /FRAMING/ENDING[?gzip]. Takes whatever is sent (POST /taken) or refuses it
// (POST /refused). Its arguments are the files of a key and a certificate. Prints three addresses: for HTTP/1.1, the
// same with TLS, and for HTTP/2.
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import http from 'node:http';
import http2 from 'node:http2';
import https from 'node:https';
import { gzipSync } from 'node:zlib';

function take(request, response) {
  if (request.url === '/refused') return response.writeHead(413).end('{"message": "Too large."}');
  if (request.headers.expect) response.writeContinue();
  let size = 0;
  request.on('error', () => {}); // it was stopped
  request.on('data', (piece) => (size += piece.length)).on('end', () => response.end(String(size)));
}

function answer(request, response) {
  if (request.method === 'POST') return take(request, response);
  const [, framing, ending, gzip] = request.url.split(/[/?]/);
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
