// The command that starts the practice server; README.md tells about it.
import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { startService } from './service.mjs';

const { values: options } = parseArgs({
  options: {
    port: { type: 'string', default: '0' }, // 0: the system chooses one
    'ready-file': { type: 'string' },
    'key-file': { type: 'string' },
  },
});

/** The key for signing tokens, made when there is none yet. */
function readKey(file) {
  if (!file) return undefined;
  if (!existsSync(file)) writeFileSync(file, randomBytes(32), { mode: 0o600 });
  return readFileSync(file);
}

const { close, ...addresses } = await startService({ port: Number(options.port), key: readKey(options['key-file']) });
const { address, api, realtime, media } = addresses;
console.log(`ready: page=${address}/practice api=${api} realtime=${realtime} media=${media} accounts=anna:practice,ben:practice`);
if (options['ready-file']) writeFileSync(options['ready-file'], JSON.stringify(addresses));

for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, async () => {
    await close();
    process.exit(0);
  });
}
