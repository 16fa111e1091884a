/*
 * Plays the Android app to a bridge made by `createPosBridge`. A test puts a channel on the global
 * scope, then creates the bridge, finds its requests in `sent` and answers them with `reply` or
 * `receive`; what the page hears gathers in `events`. Timers are mocked, so even an hour passes at
 * once. Afterwards the channels and dialogs are removed, and the next test begins in a plain
 * browser again.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import type { PrinterTarget } from '../bridge-records';
import type { BridgeEventDetail } from './bridge-connection';
import { createPosBridge, type POSBridge } from './pos-bridge';

const LAN_PRINTER: PrinterTarget = { transport: 'tcp', host: '192.168.1.50', port: 9100 };
/**
 * Deleted after each test. A channel left behind would be found by the next bridge, and the
 * browser case would no longer be one.
 */
const INJECTED = [
  '__POSNativeBridge',
  '__KuvoPosCompatibility',
  '__KuvoPosToken',
  'KuvoPosCompatibilityReply',
  '__KuvoPrinterBridge',
  '__KuvoPrinterToken',
  'KuvoPrinterReply',
] as const;

interface SentRequest {
  v: number;
  id: string;
  action: string;
  payload: object;
  /**
   * Sent on the compatibility and printer channels only.
   */
  token?: string;
}

let sent: SentRequest[];
let events: BridgeEventDetail[];
const record = (text: string) => void sent.push(JSON.parse(text));
const listen = (event: Event) => void events.push((event as CustomEvent<BridgeEventDetail>).detail);

/** Opens a bridge to an app with the full channel, past its start-up request. */
async function connect(): Promise<POSBridge> {
  globalThis.__POSNativeBridge = { postMessage: record, onmessage: null };
  const bridge = createPosBridge();
  // Creating the bridge has already sent `getCapabilities`, so this answers it as the latest
  // request.
  reply({ ok: true, result: { bridgeVersion: 7 } });
  await bridge.ready;
  // From here on `sent[0]` is the test's own first request.
  sent.length = 0;
  return bridge;
}

function receive(message: unknown): void {
  // `connect` leaves `onmessage` null; the bridge puts its listener there.
  globalThis.__POSNativeBridge!.onmessage!({ data: message });
}

/**
 * Answers the latest request unless an earlier one is given. The default is looked up at the call,
 * so something must have been sent by then.
 */
function reply(answer: object, { id } = sent.at(-1)!): void {
  receive(JSON.stringify({ v: 1, id, ...answer }));
}

describe('the bridge to the Android app', () => {
  usePage();

  beforeEach(() => {
    sent = [];
    events = [];
    addEventListener('pos-bridge', listen);
    // With `setImmediate` left real, `settled` can still let promises run while the clock stands.
    mock.timers.enable({ apis: ['setTimeout'] });
  });

  afterEach(() => {
    mock.timers.reset();
    removeEventListener('pos-bridge', listen);
    for (const name of INJECTED) Reflect.deleteProperty(globalThis, name);
    document.body.replaceChildren();
  });

  test('in a browser every operation says that it needs the app', async () => {
    const bridge = createPosBridge();
    assert.deepEqual([bridge.isAvailable, bridge.printerAvailable, bridge.appUpdateAvailable], [false, false, false]);
    // Resolves instead of rejecting, so a page can wait for `ready` without knowing where it runs.
    assert.equal(await bridge.ready, null);
    const failure = {
      name: 'POSBridgeError',
      code: 'BRIDGE_UNAVAILABLE',
      message: 'POS hardware is available only inside the Android POS app.',
      recoverable: false,
    };
    await assert.rejects(bridge.printReceipt({ device: LAN_PRINTER, text: 'Hi' }), failure);
    // "camera" is a known name, yet no dialog opens, since there is no app to put the question to.
    assert.equal(bridge.showPermissionDialog({ permissions: ['camera'] }), false);
  });

  test('it starts with the capabilities and tells the page', async () => {
    globalThis.__POSNativeBridge = { postMessage: record, onmessage: null };
    const bridge = createPosBridge();
    // Fixes the order of the fields too, and that this channel sends no token.
    assert.deepEqual(Object.keys(sent[0]!), ['v', 'id', 'action', 'payload']);
    const { v, action, payload } = sent[0]!;
    assert.deepEqual({ v, action, payload }, { v: 1, action: 'getCapabilities', payload: { startup: true } });
    reply({ ok: true, result: { model: 'T2' } });
    assert.deepEqual(await bridge.ready, { model: 'T2' });
    assert.deepEqual(events, [{ type: 'ready', action: 'ready', payload: { model: 'T2' }, source: 'android' }]);
  });

  test('replies find their request in any order, and what is no reply is dropped', async () => {
    const bridge = await connect();
    const status = bridge.getOfflineModeStatus();
    const permissions = bridge.getPermissionStatus();
    const [first, second] = sent;
    // Broken JSON, JSON that is no record, another protocol version and an id nobody waits for.
    // None may throw or disturb the two open requests.
    for (const noise of ['{', 'null', '7', { v: 2, id: first!.id, ok: true }, { v: 1, id: 'unknown', ok: true }])
      receive(noise);
    // The later request is answered first, so only the id can bring the two together.
    reply({ ok: true, result: { camera: { granted: true } } }, second);
    reply({ ok: true, result: null }, first);
    // This request has already succeeded and left the map, so the refusal finds nothing to reject.
    reply({ ok: false }, first);
    assert.deepEqual(await permissions, { camera: { granted: true } });
    assert.deepEqual(await status, {});
  });

  // Each pair holds what the app sends and what the caller gets. Without an error the defaults
  // step in, and a numeric code arrives as text.
  for (const [error, failure] of [
    [undefined, { code: 'BRIDGE_ERROR', message: 'Android could not complete the operation.', recoverable: true }],
    [
      { code: 'UNKNOWN_ACTION', message: 'No.', details: [1], recoverable: false },
      { code: 'UNKNOWN_ACTION', message: 'No.', details: [1], recoverable: false },
    ],
    // Whoever waited for it would wait for good.
    [
      { code: 20, message: 'The database gave up.' },
      { code: '20', message: 'The database gave up.' },
    ],
  ] as const)
    test(`a refusal ${error ? `keeps its code: ${error.code}` : 'without a reason gets one'}`, async () => {
      const bridge = await connect();
      const status = bridge.getOfflineModeStatus();
      reply({ ok: false, error });
      await assert.rejects(status, failure);
    });

  test('a missing permission fails the request and opens the dialog', async () => {
    const bridge = await connect();
    const printed = bridge.printReceipt({ device: LAN_PRINTER, text: 'Hi' });
    // The word PERMISSION in the code is what opens the dialog. "x" has no text there and is left
    // out, so only "localNetwork" is asked for.
    const error = { code: 'LAN_PERMISSION_REQUIRED', message: 'Allow <b>it</b>.', permissions: ['localNetwork', 'x'] };
    reply({ ok: false, error });
    await assert.rejects(printed, { code: 'LAN_PERMISSION_REQUIRED' });
    const dialog = document.getElementById('pos-bridge-modal-root')!;
    // The tags have to appear as written, not as bold text.
    assert.equal(dialog.querySelector('[role=status]')!.textContent, 'Allow <b>it</b>.');
    dialog.querySelector<HTMLButtonElement>('[data-permissions=continue]')!.click();
    // The click sends before anything is awaited, so the question is already the latest request
    // and the next `reply` answers it.
    assert.deepEqual(sent.at(-1)!.payload, { permissions: ['localNetwork'] });
    reply({ ok: true, result: { allGranted: true } });
    // The dialog closes in a promise's continuation, which needs a turn to run.
    await settled();
    assert.equal(document.getElementById('pos-bridge-modal-root'), null);
    assert.equal(events.at(-1)!.type, 'permissions-changed');
  });

  const uncertain = { code: 'PRINT_DELIVERY_UNCERTAIN', recoverable: false, details: { deliveryUncertain: true } };
  const late = { code: 'BRIDGE_TIMEOUT', message: 'Android did not finish getPermissionStatus in time.' };
  const bluetooth: PrinterTarget = { transport: 'bluetooth', address: 'AA:BB:CC:DD:EE:FF' };
  // The limit depends on the action: 15 seconds for a question, 45 for this print, 60 for a drawer
  // opened over Bluetooth. The last two end as uncertain, because the paper or the drawer may have
  // moved before the time ran out.
  for (const [what, limit, send, failure] of [
    ['a question', 15_000, (bridge: POSBridge) => bridge.getPermissionStatus(), late],
    ['a print', 45_000, (bridge: POSBridge) => bridge.printReceipt({ device: LAN_PRINTER }), uncertain],
    ['a Bluetooth drawer', 60_000, (bridge: POSBridge) => bridge.openCashDrawer({ device: bluetooth }), uncertain],
  ] as const)
    test(`${what} waits ${limit / 1000} seconds, and a later reply changes nothing`, async () => {
      const bridge = await connect();
      const outcome: Promise<object> = send(bridge);
      // Keeps the rejection from counting as unhandled before `assert.rejects` takes it up.
      outcome.catch(() => {});
      mock.timers.tick(limit - 1);
      // `settled` needs a turn of the event loop, so an outcome that had already ended would win
      // the race. One millisecond before the limit it is still open.
      assert.equal(await Promise.race([outcome, settled('waiting')]), 'waiting');
      mock.timers.tick(1);
      // Arrives after the timer has taken the request, so the success is dropped and the time-out
      // stands.
      reply({ ok: true });
      await assert.rejects(outcome, failure);
    });

  test("Android's own question waits as long as the person takes", async () => {
    const bridge = await connect();
    const asked = bridge.requestPermissions(['camera']);
    // An hour is far beyond the other limits, so a timer on this request would have fired.
    mock.timers.tick(3_600_000);
    reply({ ok: true, result: { granted: true } });
    assert.deepEqual(await asked, { granted: true });
  });

  test('the 17th request has to wait until a reply arrives', async () => {
    const bridge = await connect();
    // Takes up all 16 places of the full channel.
    const waiting = Array.from({ length: 16 }, () => bridge.getOfflineModeStatus());
    const message = 'The local register is saving data. Retry this operation.';
    await assert.rejects(bridge.getOfflineModeStatus(), { code: 'BRIDGE_BUSY', message, recoverable: true });
    // One reply frees one place.
    reply({ ok: true }, sent[0]);
    await waiting[0];
    void bridge.getOfflineModeStatus();
    // The 16 from before and the one after the reply; the refused request was never sent.
    assert.equal(sent.length, 17);
  });

  test('a channel that throws fails the request and leaves nothing pending', async () => {
    const bridge = await connect();
    const channel = globalThis.__POSNativeBridge!;
    channel.postMessage = () => {
      throw new Error('The web view is gone.');
    };
    // Twenty tries are more than the 16 places. If a failed send left its entry behind, the 17th
    // would be refused with BRIDGE_BUSY instead.
    for (let attempt = 0; attempt < 20; attempt++)
      await assert.rejects(bridge.getOfflineModeStatus(), {
        code: 'BRIDGE_SEND_FAILED',
        message: 'The web view is gone.',
      });
    // A large one is passed on later.
    const saved = bridge.savePosSession({ text: 'x'.repeat(500_000) } as never);
    // Even a timer of 0 ms waits for a tick of the mocked clock.
    mock.timers.tick(0);
    await assert.rejects(saved, { code: 'BRIDGE_SEND_FAILED' });
  });

  test('the compatibility channel sends once its token is there', async () => {
    globalThis.__KuvoPosCompatibility = { request: record };
    const bridge = createPosBridge();
    // The event alone isn't enough: as long as the token is missing, the request stays back.
    dispatchEvent(new Event('kuvo-pos-compat-ready'));
    await settled();
    assert.equal(sent.length, 0);
    // Now the same event releases the waiting request, and the token goes along with it.
    globalThis.__KuvoPosToken = 'secret';
    dispatchEvent(new Event('kuvo-pos-compat-ready'));
    await settled();
    assert.equal(sent[0]!.token, 'secret');
    // On this channel replies come in through a global function, here as an object instead of
    // text.
    globalThis.KuvoPosCompatibilityReply!({ v: 1, id: sent[0]!.id, ok: true, result: { model: 'T1' } });
    assert.deepEqual(await bridge.ready, { model: 'T1' });
  });

  test('the compatibility channel gives up after 15 seconds without a token', async () => {
    globalThis.__KuvoPosCompatibility = { request: record };
    const bridge = createPosBridge();
    mock.timers.tick(15_000);
    // A failed start doesn't reject `ready` either; the reason reaches the page as the payload of
    // an event.
    assert.equal(await bridge.ready, null);
    const message = 'The local register is still starting. Try again in a moment.';
    assert.deepEqual(events[0]!.payload, { code: 'BRIDGE_STARTING', message });
  });

  test('the printer channel carries printing only, and is a browser to the page', async () => {
    globalThis.__KuvoPrinterBridge = { request: record };
    const bridge = createPosBridge();
    // `isAvailable` speaks of the full channel only, so a page with just the printer still counts
    // as outside the app.
    assert.deepEqual([bridge.isAvailable, bridge.printerAvailable, await bridge.ready], [false, true, null]);
    await assert.rejects(bridge.getOfflineModeStatus(), { code: 'BRIDGE_UNAVAILABLE' });

    // No token comes within 8 seconds, so the print fails without having been sent, and with a
    // code that differs from a time-out after sending.
    const tooEarly = bridge.printReceipt({ device: LAN_PRINTER });
    mock.timers.tick(8_000);
    await assert.rejects(tooEarly, { code: 'PRINTER_BRIDGE_STARTING' });

    // Nine prints wait for the token together. Places are counted when they wake, so the first
    // eight are sent and the ninth is refused.
    const prints = Array.from({ length: 9 }, () => bridge.printReceipt({ device: LAN_PRINTER }));
    dispatchEvent(new Event('kuvo-printer-ready'));
    globalThis.__KuvoPrinterToken = 'paper';
    dispatchEvent(new Event('kuvo-printer-ready'));
    await assert.rejects(prints[8]!, { message: 'Wait for the current Android printer operation.' });
    assert.deepEqual(new Set(sent.map(({ token }) => token)), new Set(['paper']));
    globalThis.KuvoPrinterReply!({ v: 1, event: 'bluetooth-connection' });
    const type = 'bluetooth-connection';
    // The only event of the whole test: without the full channel the page gets no "ready", and the
    // source stays "browser".
    assert.deepEqual(events, [{ type, action: type, payload: {}, source: 'browser' }]);
  });

  test('beside the full channel the printer channel stays unused', async () => {
    globalThis.__KuvoPrinterBridge = { request: () => assert.fail('sent through the printer channel') };
    // The printer channel has its token, so it is passed over by choice and not because it
    // couldn't start.
    globalThis.__KuvoPrinterToken = 'paper';
    const bridge = await connect();
    void bridge.printReceipt({ device: LAN_PRINTER });
    assert.equal(sent[0]!.token, undefined);
  });

  test('the page can keep the dialog of a permission event away', async () => {
    await connect();
    const event = { v: 1, event: 'permission-required', payload: { permissions: ['camera'] } };
    // Listens once, so the first event is cancelled and the second, with the same content, opens
    // the dialog.
    addEventListener('pos-bridge', cancel => cancel.preventDefault(), { once: true });
    receive(event);
    assert.equal(document.querySelector('dialog'), null);
    receive(event);
    assert.notEqual(document.querySelector('dialog'), null);
  });

  test("the app's window event reaches the page as a bridge event", async () => {
    await connect();
    dispatchEvent(new CustomEvent('pos-bridge-native'));
    dispatchEvent(new CustomEvent('pos-bridge-native', { detail: { type: 'pos-resumed', payload: { a: 1 } } }));
    // Looked up by type, since `connect` has already left a "ready" event in the list.
    const heard = new Map(events.map(({ type, payload }) => [type, payload]));
    assert.deepEqual([heard.get('native-event'), heard.get('pos-resumed')], [{}, { a: 1 }]);
  });
});
