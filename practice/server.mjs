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

const { close, ...addresses } = await startService({ port: Number(options.port) });
const { address, api, realtime, media } = addresses;
console.log(`ready: page=${address}/practice api=${api} realtime=${realtime} media=${media} accounts=anna:practice,ben:practice`);
if (options['ready-file']) writeFileSync(options['ready-file'], JSON.stringify(addresses));

for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, async () => {
    await close();
    process.exit(0);
  });
}
