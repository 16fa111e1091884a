import { addedLines, type Dish, sameDishes } from '../../../shared/added-dishes';
import { tablesOf } from '../../../shared/order-tables';
import type { LocalPlacement, Order, OrderPayload } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import { ON_ITS_WAY_MS } from '../../../shared/requests/time-limit';
import { sameId } from '../../../shared/row-by-id';
import { lookUp, lookUpBill, type Outcome } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { readOpenOrders } from '../../workspace/messages/message-alerts';
import { keepTicketWhileSent } from '../drafts/ticket-draft';

/*
 * What became of a ticket when no answer came. Two guests with the same coffee are normal: what tells is what wasn't there
 * before, since when, and who made it. The same dishes alone never do.
 */

const NEWEST = 50;

/** Tickets whose answer this page waits for. */
const underWay = new Set<LocalPlacement>();
/** Orders of which this page has heard: none of them is another ticket's. */
const heard = new Set<number>();

/** Until an answer comes, the ticket keeps its name, also when the page goes away. `there` is what it could be taken for. */
export async function whileUnheard(
  placement: LocalPlacement,
  there: readonly { id: number }[],
  send: () => Promise<{ data: Order }>,
): Promise<Order> {
  const wasSent = !!placement.sent;
  placement.sent = true;
  placement.known ??= there.map(({ id }) => id);
  delete placement.ended;
  keepTicketWhileSent();
  underWay.add(placement);
  try {
    const { data } = await send();
    heard.add(data.id);
    return data;
  } catch (failure) {
    // An earlier one that nobody has heard of may still be there.
    if (isRefusal(failure)) placement.sent = wasSent;
    placement.ended = true;
    throw failure;
  } finally {
    underWay.delete(placement);
  }
}

/** What a ticket of which nobody has heard has become; null when nothing, undefined when nobody can tell. */
export async function whatBecameOf(
  placement: LocalPlacement,
  billId: number | null,
): Promise<Order | null | undefined> {
  const { deviceId, clientId, ended, capturedAt } = placement;
  if (deviceId) {
    const identity = { storeId: Number(state.storeId), deviceId, clientId };
    return offline.findSavedOrder(identity).then(
      order => order ?? null,
      () => undefined,
    );
  }
  const found = await (billId ? addedTo(billId, placement) : newBillOf(placement));
  // The page that sent it went away: it may still arrive.
  const mayStillCome = !ended && offline.trustedClockNow() - capturedAt < ON_ITS_WAY_MS;
  return found === null && mayStillCome ? undefined : found;
}

/** The new bill of this very ticket. */
export async function newBillOf(placement: LocalPlacement): Outcome<Order> {
  const form: OrderPayload = JSON.parse(placement.key);
  const isThere = (row: Order) => {
    const tables = tablesOf(row);
    return row.channel === form.channel && (form.table_id ? tables.includes(Number(form.table_id)) : !tables.length);
  };
  const found = await ownNewBill(form.lines, placement, isThere);
  return found && hasTwin(placement, form) ? undefined : found;
}

/** The one bill that this person has made since then, with these dishes. */
export async function ownNewBill(
  lines: readonly Dish[],
  { known = [], capturedAt }: Pick<LocalPlacement, 'known' | 'capturedAt'>,
  isThere: (row: Order) => boolean = () => true,
): Outcome<Order> {
  const isNew = ({ id, create_time }: Order) => !known.includes(id) && !heard.has(id) && !(create_time < capturedAt);
  const isOthers = (bill: Order) => !!makerOf(bill) && !sameId(makerOf(bill), state.boot!.user.id);
  const mayBeIt = (bill: Order) => isThere(bill) && !isOthers(bill) && sameDishes(bill.lines, lines);
  const findAmong = async (rows: Order[]) => {
    const bills = await Promise.all(rows.filter(isNew).map(row => (row.lines ? row : lookUpBill(row.id))));
    const found = bills.filter(bill => !bill || (isNew(bill) && mayBeIt(bill)));
    if (!found.length) return null;
    return found.length === 1 && found[0] && makerOf(found[0]) ? found[0] : undefined;
  };
  const open = await readOpenOrders(state.storeId!, null, { offlineReplay: true }).catch(() => undefined);
  const found = open && (await findAmong(open));
  if (found !== null || offline.trustedClockNow() - capturedAt < ON_ITS_WAY_MS) return found;
  // Somebody may have closed it since. The outlet's whole list only grows; when more have come than a page has, nobody can tell.
  const newest = await lookUp<Order[]>(`/api/orders?store_id=${state.storeId}&flow=all&page=1&page_size=${NEWEST}`);
  const goesFarBack = !!newest && (newest.length < NEWEST || newest.some(row => row.create_time < capturedAt));
  return goesFarBack ? findAmong(newest) : undefined;
}

function makerOf({ assigned_staff_id, operator_id, staff_id }: Order): number | null | undefined {
  return assigned_staff_id ?? operator_id ?? staff_id;
}

/** Another guest's ticket with the same dishes is on its way as well: nobody can tell whose bill it is. */
function hasTwin(placement: LocalPlacement, { channel, table_id, lines }: OrderPayload): boolean {
  return [...underWay].some(({ clientId, key }) => {
    const other: OrderPayload = JSON.parse(key);
    const isThere = other.channel === channel && other.table_id === table_id;
    return clientId !== placement.clientId && isThere && sameDishes(other.lines, lines);
  });
}

/** The bill with the dishes that were sent for it, and what of it is new to the kitchen. */
export async function addedTo(billId: number, placement: LocalPlacement): Outcome<Order> {
  const bill = await lookUpBill(billId);
  return bill && withAdded(bill, placement);
}

function withAdded(bill: Order, placement: LocalPlacement): Order | null | undefined {
  const added = addedLines(bill.lines, placement);
  if (!added.length) return null;
  const { lines }: OrderPayload = JSON.parse(placement.key);
  if (!sameDishes(added, lines)) return undefined;
  return { ...bill, kitchen_print: { mode: 'device', line_ids: added.map(({ id }) => id) } };
}
