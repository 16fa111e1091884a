/*
 * Measures a tablet's register that works from its own database: how soon it is ready with 10,000
 * products and 20,000 orders, and how long a press waits while 500 changed orders come in. The
 * database is filled through the page's bridge, then the page is restarted three times. The first
 * restart fills the cache, the second is timed, and the third brings back the operations that the
 * last measurement calls.
 */
import type { Frame, Page } from 'playwright-core';
import { exposeOperations, provideDatabase } from '../register';
import { ITEMS, tabletWithItems } from './large-catalog';
import { longestWait, type Measure, milliseconds } from './measurement';

const ORDERS = 20_000;
const CHANGED = 500;

const measure: Measure = async bench => {
  const { sandbox, device } = await tabletWithItems(bench);
  try {
    const before = await provideDatabase({ sandbox }, device, 'hendra');
    await before.evaluate(addOldOrders, ORDERS);

    // The page that ships, with its scripts in the browser's cache.
    await device.context().clearCookies({ name: 'operations' });
    await restart(device);
    const { ready } = await restart(device);
    await exposeOperations(device);
    const { register } = await restart(device);
    // The catch-up below is about the local database, so the register must be working from it
    // first.
    await register.waitForFunction(() => globalThis.operations.state.offlineMode.localFirst);

    const body = JSON.stringify({ burst: CHANGED });
    await fetch(`${sandbox.browserUrl}/sandbox/order-events`, { method: 'POST', body });
    // longestWait turns this function into text and runs it in the frame, so it can name only
    // globals of that page, no variables from here.
    const wait = await longestWait(register, async () => {
      await globalThis.operations.offline.catchUpLocalRegister({ manual: true });
    });
    return [
      {
        what: `Register ready from its own database, ${ITEMS} products and ${ORDERS} orders`,
        figure: milliseconds(ready),
        target: '1500 ms',
      },
      {
        what: `Longest wait for a press while ${CHANGED} changed orders come in`,
        figure: milliseconds(wait),
        target: '50 ms',
      },
    ];
  } finally {
    await device.context().close();
    await sandbox.close();
  }
};

/** The register as soon as it is ready, and how long that took. */
async function restart(device: Page): Promise<{ register: Frame; ready: number }> {
  await device.reload();
  const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
  await register
    .locator('#main-content[aria-busy="false"] .rail-open, #main-content[aria-busy="false"]')
    .first()
    .waitFor();
  // The frame's clock starts with its own document, so the time counts from there and not from the
  // reload of the page around it.
  return { register, ready: await register.evaluate(() => performance.now()) };
}

/** On the page: closed orders of the last months, as the service would have told them. */
async function addOldOrders(count: number): Promise<void> {
  const bridge = globalThis.POSBridge!;
  const open = globalThis.operations.state.posData!.orders[0]!;
  const pattern = { ...open, status: 'completed', paid_total: open.grand_total };
  const HOUR = 3_600_000;
  // Orders go over in batches of 1000, each awaited before the next, so 20,000 take 20 messages. A
  // count that is no multiple of 1000 is rounded up.
  for (let id = 1_000_000; id < 1_000_000 + count; id += 1000) {
    const changes = Array.from({ length: 1000 }, (_, index) => {
      // Each order lies six minutes before the one ahead of it: the first 6 minutes before the
      // pattern, the 20,000th about 83 days.
      const time = pattern.create_time - (id + index - 999_999) * (HOUR / 10);
      const value = { ...pattern, id: id + index, create_time: time, update_time: time, closed_time: time };
      return { section: 'data.orders', key: String(value.id), value };
    });
    await bridge.localPosData({ action: 'remote-changes', changes, watermark: Number.MAX_SAFE_INTEGER });
  }
}

export default measure;
