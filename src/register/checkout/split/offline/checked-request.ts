/*
 * Turns a saved split into a fresh request by replaying it on the split screen's own model. The
 * ids and quantities are checked first, then the destination and the lines are put into the model,
 * and payload builds the request from it. Ids made on the device pass only with permission.
 */
import { quantity } from '../../../../shared/quantity';
import type { Order, PosData, SplitRequest } from '../../../../shared/records';
import { BAD_QUANTITY, createModel, setQuantity } from '../split-model';
import { payload } from '../split-request';
import type { Destination } from './destination';
import type { SplitBody, SplitPreviewOptions } from './offline-split-preview';

/** The saved request as the split screen would make it now, after the same checks. */
export function checkedRequest(
  order: Order,
  data: PosData,
  body: SplitBody,
  { channel, type, tableId }: Destination,
  { canSplit, allowLocalIds }: SplitPreviewOptions,
): SplitRequest {
  const lines = (body.lines ?? []).map(({ id, quantity }) => ({ id: Number(id), quantity: Number(quantity) }));
  const ids = new Set(lines.map(({ id }) => id));
  // A set smaller than the list means that a line was named twice. A missing id or quantity has
  // become NaN by now and fails these checks too.
  if (ids.size < lines.length || !lines.every(line => isLineId(line.id, allowLocalIds) && isQuantity(line.quantity)))
    throw new Error(BAD_QUANTITY);

  const model = createModel({ order, channels: [type] });
  const delivery = body.delivery ?? order.delivery ?? {};
  Object.assign(model, { channel, salesTypeId: Number(type.id), tableId, delivery });
  for (const line of lines) {
    // Selected first and given its quantity after, line by line, as the model holds the two apart.
    model.selected.add(line.id);
    setQuantity(model, line.id, line.quantity);
  }
  const { tables = [], orders = [] } = data;
  return payload(model, { order, tables, orders, ...(canSplit === false && { canSplit }) });
}

/** Lines made on the device have negative ids. */
export function isLineId(id: number, allowLocalIds: boolean | undefined): boolean {
  return Number.isSafeInteger(id) && (id > 0 || (id < 0 && allowLocalIds === true));
}

/** No finer than bills keep it. */
export function isQuantity(value: number): boolean {
  return value >= 1e-6 && Math.abs(value - quantity(value)) <= 1e-9;
}
