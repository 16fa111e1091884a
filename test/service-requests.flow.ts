/*
 * Plays both sides of the work a service can ask of a register: handing in a copy of its waiting
 * orders, sending them, and updating the app. Work is posted to one sandbox address and its state
 * read back from there, while the register is made to ask at once. The steps build on each other:
 * a fault first keeps orders waiting so that the copy has something in it, and it has to be
 * cleared before the sync is asked for.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { RequestedWork } from '../sandbox/service/requested-work';
import { useProgram } from './program';
import { openRegister, placeOrder, restart } from './register';

describe('what the service asks of a register', () => {
  const program = useProgram();

  // With an argument this posts new work; without one, options stays undefined and fetch does a
  // plain GET of the current state.
  async function requests(ask?: object): Promise<RequestedWork> {
    const options = ask && { method: 'POST', body: JSON.stringify(ask) };
    return (await fetch(`${program.sandbox.browserUrl}/sandbox/register-requests`, options)).json();
  }
  /** The register asks once a minute; a test need not wait for that. */
  const askNow = (register: Frame) =>
    register.evaluate(async () => {
      const { offline, state } = globalThis.operations;
      state.cart = [];
      const work = state.offlineMode.requestedSyncCheck;
      if (work) work.next = 0;
      await offline.checkRequestedRegisterSync();
    });
  // Runs again before each read and sets no limit of its own. Any falsy value counts as not there
  // yet.
  async function until<Value>(read: () => Promise<Value | undefined | false>, again: () => Promise<unknown>) {
    for (;;) {
      await again();
      const value = await read();
      if (value) return value;
      await new Promise(done => setTimeout(done, 200));
    }
  }

  test('a copy of what waits, then the work itself, then an update once nobody is there', async () => {
    const { device, register } = await openRegister(program, 'sari');
    // No times is given, so this holds until clearFaults and the three orders stay on the
    // register.
    program.sandbox.addFault({ match: '^POST /api/orders$', cut: 'before' });
    const placed = [];
    for (const note of ['one', 'two', 'three']) placed.push(await placeOrder(register, note));
    await requests({ capture: true });
    const capture = await until(
      async () => (await requests()).capture?.document,
      () => askNow(register),
    );
    const handedIn = (capture.orders as { clientId: string }[]).map(({ clientId }) => clientId);
    assert.deepEqual([handedIn, capture.mutations], [placed, []]);

    await device.click('[data-panel=android]');
    await device.click('#offered-version');
    await requests({ update: true });
    await askNow(register);
    const version = () =>
      register.evaluate(async () => (await globalThis.POSBridge!.getAppUpdateStatus()).installedVersion);
    assert.deepEqual([await version(), (await requests()).results], ['1.9.0', []]);

    program.sandbox.clearFaults();
    await requests({ sync: true });
    const results = async () => (await requests()).results;
    await until(
      async () => (await results()).length === 1,
      () => askNow(register),
    );
    const [{ result, synced }] = (await results()) as [Record<string, unknown>];
    // With the fault gone, orders may leave on their own before the sync is picked up. So three
    // sent gives synced, and none left gives nothing_pending; both pass.
    assert.deepEqual([result, Number(synced) <= 3], [Number(synced) ? 'synced' : 'nothing_pending', true]);

    // Left alone, it would update itself without being asked.
    await register.evaluate(() => globalThis.POSBridge!.configureAppUpdates(false));
    // Installed before the restart, so that the page loaded next runs on the controlled clock.
    await device.context().clock.install();
    const left = await restart(device);
    const stages = await until(
      async () => {
        const told = (await results()).flatMap(({ status }) => (status ? [status] : []));
        // Gives false until applied is among the stages, then the whole list.
        return told.includes('applied') && told;
      },
      async () => {
        // A clock that jumps would also end what is on its way.
        await left.waitForFunction(() => !globalThis.operations?.state.offlineMode.requestedSyncCheck?.inFlight);
        await device.context().clock.fastForward('01:05');
      },
    );
    assert.deepEqual(stages, ['applying', 'applied']);
  });
});
