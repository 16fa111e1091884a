import type { ReceiptData } from '../../print';
import { PREVIEW_DATA } from '../../shared/printing/print-hand-off';
import type { Order } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { KitchenRevisionJob, KitchenRevisionPlan } from '../../shared/requests/service/printing';
import { toast } from '../../shell/dialogs/notices';
import { api } from '../../shell/request/request';
import { tr } from '../../shell/texts/language';

const NAME = 'nalvo-kitchen-change';
const PAGE = '/receipt.html';
const LOOK_MS = 50;
const AFTER_LOAD_MS = 40;
/** The page may not have listened yet when it got the ticket the first time. */
const AGAIN_MS = 800;

/** In a browser each ticket prints from a window of its own. */
export async function printInWindows(
  order: Order,
  type: string,
  readPlan: () => Promise<KitchenRevisionPlan>,
  reserved: Window | null,
): Promise<void> {
  const first = reserved && !reserved.closed ? reserved : openWindow(NAME);
  if (!first) return toast('Allow pop-ups so the kitchen change ticket can print.', 'error');
  const { enabled, jobs } = await readPlan().catch(failure => {
    first.close();
    throw failure;
  });
  if (!jobs.length) {
    first.close();
    if (enabled)
      toast('No local kitchen print plan matches this change. LAN plans continue in the background.', 'error');
  }
  for (const [index, job] of jobs.entries()) {
    // Under the same name the browser would give the window back in which the ticket before still prints.
    const target = index ? openWindow(`${NAME}-${index + 1}`) : first;
    if (!target) {
      toast('Allow pop-ups to print every custom kitchen plan.', 'error');
      continue;
    }
    try {
      showTicket(target, await readTicket(order, type, job), job);
    } catch (failure) {
      // The other tickets are needed all the same.
      target.close();
      tellTicketMissing(failure);
    }
  }
}

/** The bill is changed all the same: somebody has to tell the kitchen. */
export function tellTicketMissing(failure: unknown): void {
  toast(`${tr('Order saved. Kitchen ticket could not be prepared.')} ${(failure as Error).message}`, 'error');
}

function openWindow(name: string): Window | null {
  return window.open('', name, 'popup,width=520,height=760');
}

async function readTicket(
  { id }: Order,
  type: string,
  { route_id, selection }: KitchenRevisionJob,
): Promise<ReceiptData> {
  const lineIds = selection.changes.map(({ line_id }) => line_id).join();
  const query = `type=${type}&route_id=${encodeURIComponent(route_id)}&line_ids=${lineIds}&kitchen_revision=1`;
  return (await api<ReplyTo<'GET /api/orders/{id}/receipt'>>(`/api/orders/${id}/receipt?${query}`)).data;
}

function showTicket(target: Window, data: ReceiptData, { selection }: KitchenRevisionJob): void {
  // The window may still show the change before this one.
  const before = target.document;
  const isNew = () => target.location.pathname === PAGE && target.document !== before;
  const send = () => {
    if (!target.closed && isNew()) target.postMessage({ type: PREVIEW_DATA, data, selection }, location.origin);
  };
  target.location.href = `${PAGE}?preview=1&popupprint=1`;
  void untilLoaded(target, isNew).then(() => setTimeout(send, AFTER_LOAD_MS));
  setTimeout(send, AGAIN_MS);
}

/** A new window forgets its listeners when it gets its first page: only looking tells when that one is there. */
async function untilLoaded(target: Window, isNew: () => boolean): Promise<void> {
  const isThere = () => isNew() && target.document.readyState === 'complete';
  while (!target.closed && !isThere()) await new Promise(done => setTimeout(done, LOOK_MS));
}
