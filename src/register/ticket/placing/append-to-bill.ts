import type { Order, OrderLine, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import { api } from '../../../shell/request';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';

const LOOK_UP_MS = 4800;

/** Adds the ticket's lines to a placed bill, and answers the bill. Without the service the device keeps the change. */
export async function appendToBill(billId: number, payload: OrderPayload): Promise<Order> {
  const send = async (noLiveWriteQueue: boolean) => {
    const request = { method: 'POST', body: JSON.stringify(payload), noLiveWriteQueue };
    return (await api<{ data: Order }>(`/api/orders/${billId}/lines`, request)).data;
  };
  try {
    return await send(offline.offlineBridgeAvailable());
  } catch (failure) {
    if (!offline.offlineBridgeAvailable() || !offline.offlineNetworkFailure(failure)) throw failure;
    // Nothing names these lines: sent again, they would stand on the bill twice.
    return (await billThatHas(payload.lines, billId)) ?? send(false);
  }
}

/** The bill, when the lines arrived and only the reply was lost. */
async function billThatHas(sent: OrderPayloadLine[], billId: number): Promise<Order | undefined> {
  const known = new Set(Number(state.order?.id) === billId ? state.order!.lines.map(({ id }) => id) : []);
  const options = { offlineReplay: true, backgroundRead: true, cache: 'no-store', timeoutMs: LOOK_UP_MS } as const;
  const bill = await api<{ data: Order }>(`/api/orders/${billId}`, options).then(
    ({ data }) => data,
    () => undefined,
  );
  const added = bill?.lines.filter(({ id }) => !known.has(id)).slice(-sent.length) ?? [];
  if (added.length < sent.length || !added.every((line, index) => isSame(line, sent[index]!))) return undefined;
  const line_ids = added.filter(({ kitchen_hold }) => !kitchen_hold).map(({ id }) => id);
  return { ...bill!, kitchen_print: { mode: line_ids.length ? 'device' : 'held', line_ids } };
}

function isSame(line: OrderLine, { item_id, combo_id, option_id, quantity, notes }: OrderPayloadLine): boolean {
  return (
    Number(line.item_id) === Number(item_id) &&
    Number(line.combo_id) === Number(combo_id) &&
    Number(line.option_id) === Number(option_id ?? null) &&
    Number(line.quantity) === Number(quantity) &&
    (line.notes || '') === (notes || '')
  );
}
