import { takeStaged } from '../../shared/printing/print-hand-off';
import type { KitchenRevision } from '../../shared/records';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo } from '../../shared/requests/service';
import { LONGEST_ANSWER_MS, withinTime } from '../../shared/requests/time-limit';
import type { ReceiptData } from '../document/receipt-data';
import { registerRequest } from './register-request';

/** What the address of the receipt page asks for. */
export interface PageRequest {
  /** 0 for none. */
  orderId: number;
  type: string;
  lineIds: number[];
  routeId: string;
  offlineToken: string;
  selectionToken: string;
  registerKitchen: boolean;
  /** Stands beside the order's own number. */
  kitchenNumber: string;
  autoprint: boolean;
  printToken: string;
  /** Waits for documents that another window sends. */
  preview: boolean;
  /** And prints each of them. */
  popupPrint: boolean;
  /** Stands in the register's preview dialog. */
  posPreview: boolean;
}

export function pageRequest(search: string): PageRequest {
  const parameters = new URLSearchParams(search);
  const text = (name: string) => parameters.get(name)?.trim() ?? '';
  const isOn = (name: string) => text(name) === '1';
  return {
    orderId: Number(text('order')) || 0,
    type: text('type').toLowerCase() || 'bill',
    lineIds: text('line_ids').split(',').filter(Boolean).map(Number),
    routeId: text('route_id'),
    offlineToken: text('offline_token'),
    selectionToken: text('selection_token'),
    registerKitchen: isOn('register_kitchen'),
    kitchenNumber: text('kitchen_number'),
    autoprint: isOn('autoprint'),
    printToken: text('printToken'),
    preview: isOn('preview'),
    popupPrint: isOn('popupprint'),
    posPreview: isOn('pos_preview'),
  };
}

const GONE = 'These dishes are no longer on this bill. Look for them in Orders.';

/** What to print: as the register has left it here, else as the service answers. Nothing without an order. */
export async function readDocument(
  request: PageRequest,
): Promise<{ data: ReceiptData; selection: KitchenRevision | null } | undefined> {
  const selection = request.selectionToken ? stagedSelection(request.selectionToken) : null;
  const staged = request.offlineToken ? stagedData(request.offlineToken) : undefined;
  if (staged) return { data: staged, selection };
  if (!request.orderId) return undefined;
  const { orderId, type, lineIds, routeId, kitchenNumber } = request;
  const query = [
    `type=${encodeURIComponent(type)}`,
    lineIds.length && `line_ids=${lineIds.join()}`,
    routeId && `route_id=${encodeURIComponent(routeId)}`,
    selection?.type === 'change' && 'kitchen_revision=1',
  ];
  const url = `/api/orders/${orderId}/receipt?${query.filter(Boolean).join('&')}`;
  const data = await readData(url);
  // Nobody must take an empty ticket for one that the kitchen has got.
  if (type === 'kitchen' && lineIds.length && !selection && !data.order.lines?.length) throw new Error(GONE);
  const numbers = new Set([data.order.order_number, kitchenNumber].filter(Boolean));
  if (kitchenNumber) data.order.order_number = [...numbers].join(' · ');
  return { data, selection };
}

/** All papers wait behind this one: without an answer it asks once more, and then lets them go. */
async function readData(url: string): Promise<ReceiptData> {
  const ask = (signal: AbortSignal) =>
    registerRequest<ReplyTo<'GET /api/orders/{id}/receipt'>>(url, { unreadable: 'Request failed.', signal });
  for (let isFirst = true; ; isFirst = false) {
    try {
      return (await withinTime(LONGEST_ANSWER_MS, ask)).data;
    } catch (failure) {
      if (!isFirst || isRefusal(failure)) throw new Error(failureSentence(failure));
    }
  }
}

function stagedSelection(token: string): KitchenRevision {
  const selection = JSON.parse(takeStaged('selection', token) ?? 'null') as KitchenRevision | null;
  if (!Array.isArray(selection?.changes)) throw new Error('The kitchen changes could not be loaded.');
  return selection;
}

function stagedData(token: string): ReceiptData | undefined {
  const text = takeStaged('data', token);
  if (text === null) return undefined;
  let data: unknown;
  try {
    data = JSON.parse(text);
  } catch {}
  if (data && typeof data === 'object' && !Array.isArray(data)) return data as ReceiptData;
  throw new Error('The saved offline print data could not be loaded.');
}
