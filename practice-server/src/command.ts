// Runs the practice server by itself. The build bundles this file first, since Node reads no TypeScript.
import { startPracticeServer } from './practiceServer';

const wanted = process.argv.indexOf('--port');
const {
  close,
  restart: _,
  ...facts
} = await startPracticeServer({ port: wanted < 0 ? 0 : Number(process.argv[wanted + 1]) });

if (process.send) {
  // A program started it, learns all about it and takes it along when it ends, however that happens.
  process.send(facts);
  process.once('disconnect', () => void close());
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => undefined);
} else {
  console.log(`Practice server at ${facts.url}, certificate ${facts.fingerprint256}`);
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void close());
}
