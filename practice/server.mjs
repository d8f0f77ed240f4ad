// The practice server: `node server.mjs --port 8080 --ready-file FILE`. README.md has the rest.
import { writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { startService } from './service.mjs';

const { values: options } = parseArgs({
  options: {
    port: { type: 'string', default: '0' }, // 0: the system chooses one
    'ready-file': { type: 'string' },
  },
});

const service = await startService({ port: Number(options.port) });
const api = `${service.address}/api`;
const realtime = `${service.address.replace('http', 'ws')}/ws/meetings-native`;
console.log(`ready: api=${api} realtime=${realtime} page=${service.address}/practice accounts=anna:practice,ben:practice`);
if (options['ready-file']) writeFileSync(options['ready-file'], JSON.stringify({ address: service.address, api, realtime }));

for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, () => {
    service.close();
    process.exit(0);
  });
}
