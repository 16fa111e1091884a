/*
 * Times a receipt from the request to print until its message has gone over the bridge to the app.
 * One paid order of 20 lines is made through the register's own API and printed seven times, one
 * after another. For each print, printOnce wraps the bridge's postMessage to learn when the
 * receipt passes.
 */
import type { Frame } from 'playwright-core';
import { exposeOperations, signIn } from '../register';
import { type Measure, milliseconds, percentile } from './measurement';

const LINES = 20;
const ROUNDS = 7;

/** From the press until the app has the whole receipt; the paper itself takes longer. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const device = await slowPage({ viewport: { width: 1640, height: 900 } });
  // Has to come before the page loads, as placePaidOrder reads the operations inside the register.
  await exposeOperations(device);
  await device.goto(sandbox.tabletUrl);
  const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
  await signIn({ sandbox }, register, 'sari');
  const orderId = await register.evaluate(placePaidOrder, LINES);
  const samples: number[] = [];
  for (let round = 0; round < ROUNDS; round++) samples.push(await printOnce(register, orderId));
  await device.context().close();
  const what = `Press to the last byte of a receipt of ${LINES} lines`;
  return [
    { what, figure: milliseconds(percentile(samples, 0.5)), target: '700 ms' },
    { what: 'The same for the first time', figure: milliseconds(samples[0]!) },
  ];
};

async function placePaidOrder(count: number): Promise<number> {
  const { api, state } = globalThis.operations;
  const { data } = await api<{ data: { id: number }[] }>(`/api/resources/items?store_id=${state.storeId}`);
  // With fewer items than asked for, the order just has fewer lines; nothing checks the count.
  const lines = data.slice(0, count).map(({ id }) => ({
    item_id: id,
    quantity: 1,
    variant_ids: [],
    toppings: [],
    combo_selections: [],
  }));
  const send = async (url: string, body: object) =>
    (await api<{ data: { id: number; grand_total: number } }>(url, { method: 'POST', body: JSON.stringify(body) }))
      .data;
  const order = await send('/api/orders', { store_id: state.storeId, channel: 'dine_in', lines });
  // Paid with the total that the reply to the order gave, so the payment can only follow it.
  await send(`/api/orders/${order.id}/payments`, { method_key: 'cash', amount: order.grand_total });
  return order.id;
}

function printOnce(register: Frame, orderId: number): Promise<number> {
  return register.evaluate(async id => {
    await new Promise(done => setTimeout(done, 1000));
    const channel = globalThis.__POSNativeBridge!;
    const send = channel.postMessage;
    // The message is passed on first and the time taken after that, so the cost of sending counts.
    // Other messages go through untimed, and a second receipt message changes nothing, since a
    // promise settles once.
    const sent = new Promise<number>(done => {
      channel.postMessage = text => {
        send.call(channel, text);
        if (text.includes('"printReceipt"')) done(performance.now());
      };
    });
    const pressed = performance.now();
    globalThis.NalvoPrint!.enqueue(id, 'receipt');
    const took = (await sent) - pressed;
    // Put back after each print, or the next round would wrap the wrapper and each message would
    // go through one more layer.
    channel.postMessage = send;
    return took;
  }, orderId);
}

export default measure;
