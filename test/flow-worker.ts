import { resolve } from 'node:path';
import { test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { END_OF, LIMIT, takeFlow } from '../tools/testing/flow-queue';
import { keepBrowser } from './program';

// Runs one flow after the other: to start Node and a browser for each would take a sixth of all their time.
const closeBrowser = keepBrowser();
const settings = { ...process.env };
// It fails the whole process, and the runner says why only if that ends by itself.
for (const event of ['unhandledRejection', 'uncaughtExceptionMonitor'])
  process.on(event, failure => console.error('Outside of its test, this failed:', failure));
for (let flow = takeFlow(); flow; flow = takeFlow()) {
  const guard = setTimeout(() => process.exit(1), LIMIT);
  await import(pathToFileURL(resolve(flow)).href);
  // Tests run in the order in which they were written, so this one tells that the flow is over.
  await test(END_OF + flow, () => {
    for (const name of Object.keys(process.env)) if (!(name in settings)) delete process.env[name];
    Object.assign(process.env, settings);
  });
  clearTimeout(guard);
}
// What a flow has left open mustn't hold up the others' results.
setTimeout(() => process.exit(), 10_000).unref();
await closeBrowser();
