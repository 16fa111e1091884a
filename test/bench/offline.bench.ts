import { startSandbox } from '../../sandbox/server';
import { exposeOperations, keepOutletCopy, signIn } from '../register';
import { type Measure, milliseconds } from './measurement';

const PRODUCTS = 10_000;

const measure: Measure = async ({ slowPage }) => {
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', items: PRODUCTS });
  try {
    const device = await slowPage({ viewport: { width: 1640, height: 900 } });
    await exposeOperations(device);
    await device.goto(sandbox.tabletUrl);
    const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
    await signIn({ sandbox }, register, 'sari');
    await register.evaluate(keepOutletCopy);
    await device.locator('#no-network').check();
    const { open, blocked } = await register.evaluate(measureInPage);
    return [
      { what: `Open a saved copy of ${PRODUCTS} products`, figure: milliseconds(open), target: '500 ms' },
      { what: 'Longest wait for a press while a change is saved', figure: milliseconds(blocked), target: '50 ms' },
    ];
  } finally {
    await sandbox.close();
  }
};

async function measureInPage(): Promise<{ open: number; blocked: number }> {
  const { offline, state } = globalThis.operations;
  const quiet = () => new Promise(done => setTimeout(done, 1000));
  await quiet();
  state.offlineMode.active = false;
  const started = performance.now();
  if (!(await offline.activateOfflineMode())) throw new Error(state.offlineMode.lastError);
  const open = performance.now() - started;
  await quiet();

  // A press waits as long as something else runs: a timer that comes late tells for how long.
  let blocked = 0;
  let last = performance.now();
  const watch = setInterval(() => {
    blocked = Math.max(blocked, performance.now() - last);
    last = performance.now();
  }, 0);
  if (!(await offline.persistCurrentOfflineSnapshot())) throw new Error('Nothing was saved.');
  await quiet();
  clearInterval(watch);
  return { open, blocked };
}

export default measure;
